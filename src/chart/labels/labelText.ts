import type { ChartSpec, Label, LabelFamily, NumberFormat, Table } from "../../kernel/model/chartModel";
import { isTotalMarker } from "../../kernel/model/chartModel";
import { labelItem } from "../../kernel/model/labelItems";
import {
  figureFormat,
  formatFigure,
  formatNumber,
  labelFormatRole,
  PERCENT_FORMAT,
  resolveNumberFormat,
} from "../../kernel/model/numberFormat";
import type { LabelDatum } from "./labelDatum";

/** The values of the tokens in a label's template. */
export interface LabelTextContext {
  value: number;
  /** 0..1 */
  share?: number;
  shareFormat?: NumberFormat;
  seriesName?: string;
  categoryName?: string;
  /** Texts for the date tokens of Gantt items, from `dateTokenTexts`. */
  dates?: DateTokenTexts;
}

/** The texts of the date tokens in a template. */
export type DateTokenTexts = Partial<Record<"start" | "end" | "range" | "duration", string>>;

/**
 * The settings of one label: its own over those of its series over `base`, those of its family. The format
 * is the one to print with. Totals have the series id "".
 */
export function resolveItemLabel(
  { spec, table }: { spec: ChartSpec; table?: Table },
  base: Label,
  family: LabelFamily,
  seriesId: string,
  categoryIndex: number,
): Label {
  const item = labelItem(spec, `${family}:${seriesId}:${categoryIndex}`);
  const ofSeries = family === "totals" ? undefined : spec.series?.[seriesId]?.values;
  const own = item || ofSeries ? ownSettings(ofSeries, item) : undefined;
  const isLevel =
    spec.type === "waterfall" &&
    ((family === "totals" && spec.waterfallTotals === "running") ||
      table?.values.some((cells) => isTotalMarker(cells[categoryIndex])) === true);
  const cell = { table, seriesId: seriesId || undefined, categoryIndex, isLevel };
  const chosen = own?.format ?? base.format;
  const format = chosen
    ? resolveNumberFormat(chosen, table, cell.seriesId, categoryIndex)
    : figureFormat(spec, labelFormatRole(spec, family), cell);
  if (!own || Object.keys(own).length === 0) return format === base.format ? base : { ...base, format };
  const style = { ...base.style, ...ofSeries?.style, ...item?.style };
  return { ...base, ...own, format, ...(Object.keys(style).length > 0 && { style }) };
}

function ownSettings({ visible: _, ...ofSeries }: Label = {}, item: Label | undefined): Label {
  return { ...ofSeries, ...item };
}

/** `forceZero` prints a zero that its format would leave out. */
export function labelText(label: Label, context: LabelTextContext, forceZero = false): string {
  const number = () => formatFigure(context.value, label.format, { forceZero });
  if (!label.template) return label.text || number();

  const { share } = context;
  return label.template
    .map((part) => {
      switch (part.kind) {
        case "text":
          return part.text;
        case "value":
          return number();
        case "percent":
          return share === undefined ? "" : formatNumber(share, context.shareFormat ?? PERCENT_FORMAT);
        case "series":
          return context.seriesName ?? "";
        case "category":
          return context.categoryName ?? "";
        case "start":
        case "end":
        case "range":
        case "duration":
          return context.dates?.[part.kind] ?? "";
        default:
          return "";
      }
    })
    .join("");
}

export const isLabelVisible = (label: Label | undefined) => label?.visible !== false;

export const isCategoryExcluded = (
  family: { exclude?: { categories?: readonly number[] } } | undefined,
  categoryIndex: number,
) => family?.exclude?.categories?.includes(categoryIndex) ?? false;

export const isDrawableLabel = ({ text, x, y }: LabelDatum) =>
  text !== "" && Number.isFinite(x) && Number.isFinite(y);
