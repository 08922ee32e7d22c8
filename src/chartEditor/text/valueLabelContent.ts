// The text of a value label, token by token, read from the laid-out chart in the same way as the painters do.

import { ganttLabelText } from "../../chart/gantt/ganttTexts";
import type { GraphicPart } from "../../chart/graphicId";
import { resolveItemLabel } from "../../chart/labels/labelText";
import { pointLabelFamily } from "../../chart/labels/pointItems";
import { blockValue } from "../../chart/labels/stepLabels";
import { totalAnchor } from "../../chart/labels/totalPlacement";
import { mekkoCategoryTotals } from "../../chart/layout/mekkoColumns";
import type { ChartScales, RenderModel, RenderSeries } from "../../chart/layout/renderModel";
import { donutSlices } from "../../chart/marks/donutSlices";
import { pointLabelBase } from "../../chart/marks/scatter";
import type { Label, LabelPart, NumberFormat } from "../../kernel/model/chartModel";
import { resolveNumberFormat, shareFormatOf } from "../../kernel/model/inheritedFormat";
import { formatFigure, formatNumber, isPercentFormat } from "../../kernel/model/numberFormat";
import { ganttRowItems } from "../../kernel/values/ganttItems";
import { isScatterLike } from "../../kernel/values/pointTable";
import { hundredPercentBases, shareOf } from "../../kernel/values/stacks";
import { defaultGanttItemLabel } from "../../models/gantt/ganttLabels";
import type { LabelContent } from "./labelEditOptions";

export type ValueLabelPart = Extract<GraphicPart, { kind: "valueLabel" }>;

/**
 * `template` is what the label shows now, `defaultTemplate` what it would show without settings of
 * its own, so the two can be compared.
 */
export interface ValueLabelContent extends LabelContent {
  label: Label;
  /**
   * Undefined for Gantt items, and where neither the label nor the chart type gives a format.
   */
  format: NumberFormat | undefined;
  /** The number that the value token prints: the share, where it shows one. */
  numericValue?: number;
  showsShare?: boolean;
}

const VALUE: LabelPart = { kind: "value" };

/**
 * The label's settings are resolved before its value, because both the value of a waterfall block
 * and the choice between value and share depend on the label's format. Without a value there is no
 * content, and the result is undefined.
 */
export function valueLabelContent(
  model: RenderModel,
  scales: ChartScales,
  part: ValueLabelPart,
): ValueLabelContent | undefined {
  const { spec, categories } = model;
  const { family, seriesId, index } = part;
  // For an id that isn't found the row is -1 and `series` is undefined, which is read below as the
  // total of the category.
  const row = model.series.findIndex(({ id }) => id === seriesId);
  const series: RenderSeries | undefined = model.series[row];
  if (spec.gantt && spec.type === "gantt") return ganttItemContent(model, part, row);

  const points = isScatterLike(spec.type) ? pointLabelBase(model) : undefined;
  // Labels of points may take their settings from another family than the one the part names.
  const settingsFamily = (series && pointLabelFamily(model, series)) ?? family;
  const base = points?.base ?? spec.labels?.[settingsFamily] ?? {};
  const label = resolveItemLabel(model, base, settingsFamily, seriesId, index);
  const value = series ? seriesValue(model, row, index, label) : totalAnchor(model, scales, index)?.value;
  if (value === undefined) return undefined;
  const share = family === "segments" ? segmentShare(model, seriesId, index, value) : undefined;
  // In these two types the share format is the default, so a label without a format takes it,
  // while a label format that isn't a percentage brings back the value itself. A donut has no such
  // default and prints a share when its label has a percent format.
  const isShareChart = share !== undefined && (spec.type === "stackedBar100" || spec.type === "mekko");
  const format = resolveNumberFormat(label.format) ?? (isShareChart ? shareFormatOf(spec) : undefined);
  const showsShare = isPercentFormat(format) && (isShareChart || spec.type === "donut");
  const numericValue = showsShare ? share : value;

  // The content of a label that has neither template nor text. With names and values on, a point
  // reads category, space, value; a donut names its series until its label gets a format.
  let plain = [VALUE];
  if (points?.showsNames) plain = [{ kind: "category" }, ...(points.showsValues ? [text(" "), VALUE] : [])];
  else if (spec.type === "donut") plain = label.format ? [VALUE] : [{ kind: "series" }];
  else if (family === "segments" && label.showSeriesName) plain = [{ kind: "series" }, text("\n"), VALUE];
  // Leaves out the item's own settings: the base and the series are merged, and the series wins
  // where both set a key.
  const defaultTemplate = contentOf({ ...base, ...spec.series?.[seriesId]?.values }) ?? plain;
  return {
    label,
    format,
    numericValue,
    showsShare,
    defaultTemplate,
    template: contentOf(label) ?? plain,
    fieldText: {
      value: formatFigure(numericValue, format, { forceZero: true }),
      percent:
        share === undefined ? undefined : formatNumber(share, shareFormatOf(spec), { forceZero: true }),
      series: series?.name || undefined,
      category: (points ? series?.pointLabels?.[index] : categories[index]) || undefined,
    },
  };
}

/**
 * Items of a Gantt chart have no number to format, so the result carries finished texts for the
 * tokens and leaves `numericValue` out.
 */
function ganttItemContent(
  model: RenderModel,
  { seriesId, index }: ValueLabelPart,
  row: number,
): ValueLabelContent | undefined {
  const { gantt, labels } = model.spec;
  const item =
    row < 0 ? undefined : ganttRowItems(model.table, gantt, row).find((each) => each.categoryIndex === index);
  if (!gantt || !item) return undefined;
  const base = defaultGanttItemLabel(item, labels?.points?.style ?? labels?.segments?.style);
  const label = resolveItemLabel(model, base, "points", seriesId, index);
  // Each kind passes through the label function as a template of one token, which gives the text
  // of that token alone.
  const dates = (["start", "end", "range", "duration"] as const).map((kind) => [
    kind,
    ganttLabelText(gantt, { template: [{ kind }] }, item),
  ]);
  return {
    label,
    format: undefined,
    defaultTemplate: base.template ?? [],
    template: label.template ?? [],
    fieldText: Object.fromEntries(dates),
  };
}

/**
 * Expects a row that exists, so the caller asks for totals elsewhere. A waterfall block also
 * depends on whether the format always shows the sign.
 */
function seriesValue(model: RenderModel, row: number, index: number, { format }: Label): number | undefined {
  if (model.spec.type !== "waterfall") return model.series[row].values[index];
  return blockValue(model, row, index, resolveNumberFormat(format)?.sign === "always");
}

function segmentShare(
  model: RenderModel,
  seriesId: string,
  index: number,
  value: number,
): number | undefined {
  const { table, spec } = model;
  // A slice already carries its share, so `value` and `index` play no part for a donut.
  if (spec.type === "donut")
    return donutSlices(model).slices.find(({ series }) => series.id === seriesId)?.share;
  const bases = spec.type === "mekko" ? mekkoCategoryTotals(model) : hundredPercentBases(table, spec);
  // A base of 0 or a missing one becomes 1, so a category that adds up to nothing brings no zero
  // divisor.
  return shareOf(value, bases[index] || 1);
}

/**
 * A template wins over a text, even when it is an empty list. An empty text counts as none and
 * lets the caller's fallback through.
 */
const contentOf = (label: Label) => label.template ?? (label.text ? [text(label.text)] : undefined);

const text = (content: string): LabelPart => ({ kind: "text", text: content });
