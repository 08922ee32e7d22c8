// The labels of a file's values as labels of the chart. What most labels of a family have in common is set for the
// family, so that it can be changed for all of them at once; only what is special about a label is set for it alone.
import { samePlain } from "../../base/plainCopy";
import {
  type ChartSpec,
  type Label,
  type LabelFamily,
  type LabelItemKey,
  type LabelPart,
  type LabelPosition,
  type NumberFormat,
  pointKey,
  type TextStyle,
} from "../../kernel/model/chartModel";
import { patchLabelItems } from "../../kernel/model/labelItems";
import {
  formatNumber,
  isPercentFormat,
  PERCENT_FORMAT,
  typedDecimals,
} from "../../kernel/model/numberFormat";
import { isEmptyRecord, patchSeriesSpec, withoutUnset } from "../../kernel/model/specOverrides";
import { swapCategorySeriesTokens } from "../../kernel/values/donutTable";
import { inUnits } from "./chartAxes";
import { type DataLabels, dataLabelAt } from "./dataLabels";
import { GENERAL_FORMAT, isLeftOut, numberFormatFromCode } from "./formatCodes";
import { weightedMode } from "./textChains";

/** The data of a series that its labels are read with. */
export interface LabelledSeries {
  name: string;
  /** Nothing where a cell is empty. */
  values: readonly (number | undefined)[];
  /** How each cell is formatted in the workbook. */
  formatCodes: readonly (string | undefined)[];
  /** The power of ten that its numbers are divided by, as on its axis. */
  magnitude: number;
  labels: DataLabels;
  /** Nothing of it can be seen, except perhaps its labels. */
  isHidden: boolean;
}

export interface LabelPlan {
  /** Maps a point of the file to its place in the table. */
  position: (index: number) => number;
  /** The sum of the bars or slices at a point. */
  sumAt: (index: number) => number;
  /** The look of labels that have none of their own, and the place of those of bars. */
  text: TextStyle;
  usualPos?: string;
}

export function showsSomeLabel(series: LabelledSeries): boolean {
  return series.values.some((_, i) => isLabelled(series, i));
}

function isLabelled(series: LabelledSeries, index: number): boolean {
  const value = series.values[index];
  const { content, formatCode = series.formatCodes[index] } = dataLabelAt(series.labels, index);
  // Zeros that a format leaves out have labels, which come with another figure.
  return value !== undefined && content.length > 0 && (value === 0 || !isLeftOut(formatCode, value));
}

/** Whether the chart's own totals would say the same as the labels of the series. */
export function showsSums(series: LabelledSeries, { sumAt }: Pick<LabelPlan, "sumAt">): boolean {
  return series.values.every((value, i) => {
    const format = printedFormat(series, i);
    return !isLabelled(series, i) || formatNumber(value, format) === formatNumber(sumAt(i), format);
  });
}

/** Changes the spec in place: a family of value labels as the file shows them, point by point. */
export function applySeriesLabels(
  spec: ChartSpec,
  family: "segments" | "points",
  series: readonly (LabelledSeries & { id: string })[],
  { position: positionOf, sumAt, text, usualPos }: LabelPlan,
): void {
  const labelled = series.filter(showsSomeLabel);
  const groups = labelled.map((each): LabelGroup => {
    const likeCells = printsLikeCells(each);
    const labels = each.values.flatMap((value, i): PlacedLabel[] => {
      if (value === undefined) return [];
      const key = `${family}:${pointKey(each.id, positionOf(i))}`;
      if (!isLabelled(each, i)) return [{ key }];
      const whole = spec.type === "stackedBar100" ? sumAt(i) : undefined;
      const label = pointLabel(each, i, text, shareOfWhole(whole));
      const { formatCode, pos = family === "segments" ? usualPos : undefined } = dataLabelAt(each.labels, i);
      // Figures of an invisible line only have to keep clear of others.
      const isFree = family === "points" && each.isHidden;
      const position = isFree ? undefined : labelPosition(spec, pos);
      const format = formatCode === undefined && likeCells ? "sheet" : label.format;
      return [{ key, label: { ...label, format, position } }];
    });
    return { seriesId: each.id, labels };
  });
  applyLabels(spec, family, groups);
  if (labelled.length === 0) return;
  for (const each of series) {
    if (!showsSomeLabel(each)) patchSeriesSpec(spec, each.id, { values: { visible: false } });
  }
}

/** Changes the spec in place: the labels of one series over the stacks take the place of their totals. */
export function applyTotalLabels(
  spec: ChartSpec,
  series: LabelledSeries,
  { position, sumAt, text }: LabelPlan,
): void {
  const indexes = series.values.map((_, i) => i);
  const unlabelled = indexes.filter((i) => !isLabelled(series, i)).map(position);
  const labels = indexes.flatMap((i): PlacedLabel[] => {
    if (!isLabelled(series, i)) return [];
    const label = pointLabel(series, i, text, () => sumAt(i));
    return [{ key: `totals::${position(i)}`, label }];
  });
  applyLabels(spec, "totals", [{ labels }]);
  if (unlabelled.length === 0) return;
  const exclude = { categories: unlabelled.sort((a, b) => a - b) };
  spec.labels = { ...spec.labels, totals: { ...spec.labels?.totals, exclude } };
}

/** Changes the spec in place. `slices` are the series of the donut, in the order of the points in the file. */
export function applySliceLabels(
  spec: ChartSpec,
  slices: readonly string[],
  series: LabelledSeries,
  { sumAt, text }: LabelPlan,
): void {
  const labels = slices.map((id, i): PlacedLabel => {
    const key = `segments:${pointKey(id, 0)}`;
    if (!isLabelled(series, i)) return { key };
    const position = slicePosition(dataLabelAt(series.labels, i).pos);
    const label = pointLabel(series, i, text, shareOfWhole(sumAt(i)));
    return { key, label: { ...swapCategorySeriesTokens(label), position } };
  });
  const places = labels.flatMap(({ label }) => (label ? [label.position] : []));
  const areOutside = places.every((position) => position === "outside");
  applyLabels(spec, "segments", [{ labels }]);
  // Beside names, shares have the chart's own format.
  const share = labels.map(({ label }) => label?.template && label.format).find(isPercentFormat);
  if (share) spec.formats = { ...spec.formats, share };
  spec.donut = {
    ...spec.donut,
    sliceLabels: places.length === 0 ? "off" : areOutside ? "outside" : "inside",
  };
}

/** Returns the number that the chart prints for a value. */
type Printing = (value: number, format: NumberFormat) => number;

/** In a chart of shares, a percent format prints the share of the whole. */
function shareOfWhole(whole: number | undefined): Printing {
  return (value, format) => (whole && isPercentFormat(format) ? value / whole : value);
}

function printedFormat(
  { values, formatCodes, magnitude, labels }: LabelledSeries,
  index: number,
): NumberFormat {
  const { formatCode = formatCodes[index] } = dataLabelAt(labels, index);
  const format = numberFormatFromCode(formatCode, values[index]) ?? GENERAL_FORMAT;
  return inUnits(isLeftOut(formatCode, 0) ? { ...format, showZero: false } : format, magnitude);
}

/**
 * Whether labels that follow the datasheet would say the same, also with next month's figures. There, cells show all
 * their digits, large numbers have thousands separators, and typed figures neither have a plus nor leave out zeros.
 */
function printsLikeCells(series: LabelledSeries): boolean {
  if (series.magnitude !== 0) return false;
  return series.values.every((value = 0, i) => {
    const { decimals = 0, magnitude = 0, grouping, sign, showZero } = printedFormat(series, i);
    if (sign || showZero === false) return false;
    const isRounded = typedDecimals(value / 10 ** magnitude) > decimals;
    return !isRounded && (Math.abs(value) < 1000 || grouping !== false);
  });
}

/** The settings of a label, but for its position. */
function pointLabel(series: LabelledSeries, index: number, text: TextStyle, printing: Printing): Label {
  const { content, formatCode, style } = dataLabelAt(series.labels, index);
  const look = { style: { ...text, ...style } };
  const format = printedFormat(series, index);
  if (content.length === 1 && content[0].kind === "percent") {
    const ownFormat = formatCode !== undefined && isPercentFormat(format) ? format : PERCENT_FORMAT;
    return { ...look, format: ownFormat };
  }
  const value = series.values[index] ?? 0;
  const number = formatNumber(value, format);
  const isOwn = formatNumber(printing(value, format), format) === number;
  const parts = content.map((part): LabelPart => {
    return part.kind === "value" && !isOwn ? { kind: "text", text: number } : part;
  });
  return { ...look, format, ...labelContent(parts) };
}

function labelContent(parts: readonly LabelPart[]): Pick<Label, "text" | "template"> {
  if (parts.length === 1 && parts[0].kind === "value") return {};
  const texts = parts.flatMap((part) => (part.kind === "text" ? [part.text] : []));
  return texts.length === parts.length ? { text: texts.join("").trim() } : { template: [...parts] };
}

interface PlacedLabel {
  key: LabelItemKey;
  /** Nothing for a label that is hidden. */
  label?: Label;
}

interface LabelGroup {
  /** Settings that its labels share are kept with this series. */
  seriesId?: string;
  labels: readonly PlacedLabel[];
}

function applyLabels(spec: ChartSpec, family: LabelFamily, groups: readonly LabelGroup[]): void {
  const shownOf = (labels: readonly PlacedLabel[]) => labels.flatMap(({ label }) => label ?? []);
  const shown = groups.flatMap(({ labels }) => shownOf(labels));
  const stored = spec.labels?.[family];
  if (shown.length === 0) {
    spec.labels = { ...spec.labels, [family]: { ...stored, visible: false } };
    return;
  }
  const ofFamily = commonSettings(shown);
  const style = { ...stored?.style, ...ofFamily.style };
  spec.labels = { ...spec.labels, [family]: { ...stored, ...ofFamily, style, visible: true } };

  for (const { seriesId, labels } of groups) {
    const special = seriesId === undefined ? {} : ownSettings(commonSettings(shownOf(labels)), ofFamily);
    if (seriesId !== undefined && !isEmptyRecord(special))
      patchSeriesSpec(spec, seriesId, { values: special });
    const usual = { ...ofFamily, ...special, style: { ...ofFamily.style, ...special.style } };
    const byKey = new Map(labels.map(({ key, label }) => [key, label]));
    patchLabelItems(spec, [...byKey.keys()], (_, key) => {
      const label = byKey.get(key);
      return label ? ownSettings(label, usual) : { visible: false };
    });
  }
}

const LABEL_FIELDS = ["format", "position", "template"] as const;
const STYLE_FIELDS = ["color", "fontSize", "fontWeight"] as const;

/** Field by field what most of the labels have. */
function commonSettings(labels: readonly Label[]): Label {
  const styles = labels.map(({ style = {} }) => style);
  return { ...commonFields(labels, LABEL_FIELDS), style: commonFields(styles, STYLE_FIELDS) };
}

/** The settings of a label that differ from the common ones. */
function ownSettings(label: Label, common: Label): Label {
  const { text } = label;
  const template: LabelPart[] = [text === undefined ? { kind: "value" } : { kind: "text", text }];
  const own = differingFields(label, common, { position: "auto", template }, LABEL_FIELDS);
  const style = differingFields(label.style ?? {}, common.style ?? {}, PLAIN_STYLE, STYLE_FIELDS);
  return {
    ...own,
    ...(text !== undefined && !own.template && { text }),
    ...(!isEmptyRecord(style) && { style }),
  };
}

const PLAIN_STYLE: TextStyle = { color: "#000000", fontWeight: "normal" };

function commonFields<T extends object, K extends keyof T>(
  records: readonly T[],
  names: readonly K[],
): Partial<Pick<T, K>> {
  const common: Partial<Pick<T, K>> = {};
  for (const name of names) {
    // Equal values count as one. There may be a label for each of thousands of points.
    const first = new Map<string, T[K]>();
    const keys = records.map((record) => JSON.stringify(record[name]) ?? "");
    keys.forEach((key, i) => {
      if (!first.has(key)) first.set(key, records[i][name]);
    });
    common[name] = first.get(weightedMode(keys.map((key) => [key, 1])) ?? "");
  }
  return withoutUnset(common);
}

/** `plain` has the values that absent common fields mean. */
function differingFields<T extends object, K extends keyof T>(
  record: T,
  common: Partial<Pick<T, K>>,
  plain: T,
  names: readonly K[],
): Partial<Pick<T, K>> {
  const own: Partial<Pick<T, K>> = {};
  for (const name of names) {
    if (!samePlain(record[name], common[name])) own[name] = record[name] ?? plain[name];
  }
  return withoutUnset(own);
}

/** Bars have their labels outside by themselves, and then leave room for them. */
function labelPosition({ type, orientation }: ChartSpec, pos: string | undefined): LabelPosition | undefined {
  switch (pos) {
    case "ctr":
    case "inEnd":
    case "inBase":
      return "middle";
    case "outEnd":
      if (type === "clusteredBar") return "auto";
      return orientation === "right" ? "right" : "above";
    case "t":
      return "above";
    case "b":
      return "below";
    case "l":
      return "left";
    case "r":
      return "right";
    default:
      return undefined;
  }
}

function slicePosition(pos: string | undefined): LabelPosition | undefined {
  if (pos === "outEnd" || pos === "bestFit") return "outside";
  return pos === "ctr" ? "middle" : undefined;
}
