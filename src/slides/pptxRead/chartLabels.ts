import {
  type ChartSpec,
  type FormatValue,
  type Label,
  type LabelPosition,
  type NumberFormat,
  pointKey,
  type TextStyle,
} from "../../kernel/model/chartModel";
import { patchLabelItem } from "../../kernel/model/labelItems";
import { patchSeriesSpec } from "../../kernel/model/specOverrides";
import { xmlAttr, xmlChild, xmlChildren, xmlDescendants } from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import {
  type ChartContext,
  chartNumber,
  chartValue,
  numberFormatFromCode,
  readChartFlag,
  readRichText,
  readTextStyle,
} from "./chartValues";

/** What the file says about the labels of a series, or of a whole plot. */
export interface DataLabelInfo {
  /** Points have labels unless `show` says otherwise. */
  on: boolean;
  show: ReadonlyMap<number, boolean>;
  /** Words in place of a number. */
  texts: ReadonlyMap<number, string>;
  /** What the labels hold. */
  percent: boolean;
  seriesName: boolean;
  categoryName: boolean;
  /** As the file names it: "ctr", "outEnd", … */
  pos?: string;
  format?: NumberFormat;
  style: TextStyle;
  /** Every label shown alone was dragged away from its place. */
  moved: boolean;
}

/** Labels moved by less of the chart's size are where they belong. */
const MOVED_SHARE = 0.015;

export function readDataLabels(
  element: XmlElement | null,
  fallback: DataLabelInfo | undefined,
  context: ChartContext,
): DataLabelInfo {
  if (!element) return fallback ?? NO_LABELS;
  const own = readLabelSettings(element, context);
  const info = { ...own, show: new Map<number, boolean>(), texts: new Map<number, string>(), moved: false };
  let shownCount = 0;
  let movedCount = 0;
  for (const label of xmlChildren(element, "dLbl")) {
    const index = chartNumber(label, "idx");
    if (index === undefined) continue;
    const single = readLabelSettings(label, context);
    info.show.set(index, single.on);
    if (!single.on) continue;
    const words = xmlChild(label, "tx", "rich");
    // A field stands for the value, which changes with the data.
    if (words && xmlDescendants(words, "fld").length === 0) info.texts.set(index, readRichText(words));
    shownCount++;
    if (isMoved(label)) movedCount++;
    info.format ??= single.format;
    info.pos ??= single.pos;
    info.style = { ...single.style, ...info.style };
    info.percent ||= single.percent;
  }
  info.moved = shownCount > 0 && movedCount === shownCount;
  return info;
}

const NO_LABELS: DataLabelInfo = {
  on: false,
  show: new Map(),
  texts: new Map(),
  percent: false,
  seriesName: false,
  categoryName: false,
  style: {},
  moved: false,
};

function readLabelSettings(element: XmlElement, context: ChartContext) {
  const isDeleted = readChartFlag(element, "delete") === true;
  const shows = (name: string) => !isDeleted && readChartFlag(element, name) === true;
  const hasValue = shows("showVal");
  const hasShare = shows("showPercent");
  const isLinked = chartValueOf(element, "sourceLinked") === "1";
  return {
    on: hasValue || hasShare,
    percent: hasShare && !hasValue,
    seriesName: shows("showSerName"),
    categoryName: shows("showCatName"),
    pos: chartValue(element, "dLblPos"),
    format: isLinked ? undefined : numberFormatFromCode(chartValueOf(element, "formatCode")),
    style: readTextStyle(element, context),
  };
}

function chartValueOf(element: XmlElement, attribute: string): string | undefined {
  return xmlAttr(xmlChild(element, "numFmt"), attribute);
}

function isMoved(label: XmlElement): boolean {
  const layout = xmlChild(label, "layout", "manualLayout");
  return ["x", "y"].some((name) => Math.abs(chartNumber(layout, name) ?? 0) > MOVED_SHARE);
}

/** A series of the chart with what the file says about its labels. */
export interface LabelledSeries extends SeriesLabels {
  id: string;
}

interface SeriesLabels {
  isHidden: boolean;
  labels: DataLabelInfo;
}

export interface LabelPlan {
  /** Points of every series. */
  count: number;
  /** Where a point of the file stands in the table. */
  position: (index: number) => number;
  /** How the cells were formatted in the workbook. */
  sourceFormat?: NumberFormat;
  /** The look of labels that have none of their own. */
  text: TextStyle;
}

function showsLabel({ labels, isHidden }: SeriesLabels, index: number): boolean {
  return !isHidden && (labels.show.get(index) ?? labels.on);
}

export function showsSomeLabel(series: SeriesLabels, count: number): boolean {
  return Array.from({ length: count }, (_, i) => i).some((i) => showsLabel(series, i));
}

/** One look for all of them: the first series that says something decides. */
function mergeLabelInfo(series: readonly LabelledSeries[]): DataLabelInfo {
  const speaking = series
    .map(({ labels }) => labels)
    .filter(({ on, show }) => on || [...show.values()].includes(true));
  const [first = NO_LABELS] = speaking;
  return {
    ...first,
    on: speaking.some(({ on }) => on),
    pos: speaking.find(({ pos }) => pos)?.pos,
    format: speaking.find(({ format }) => format)?.format,
    style: Object.assign({}, ...speaking.map(({ style }) => style).reverse()),
  };
}

/** Changes the spec in place: a family of value labels as the file shows them, point by point. */
export function applySeriesLabels(
  spec: ChartSpec,
  family: "segments" | "points",
  series: readonly LabelledSeries[],
  plan: LabelPlan,
): void {
  const { count, position } = plan;
  const visible = series.some((each) => showsSomeLabel(each, count));
  const merged = mergeLabelInfo(series);
  const stored = spec.labels?.[family];
  const label = visible ? { ...stored, ...labelLook(spec, merged, plan, stored?.style) } : stored;
  spec.labels = { ...spec.labels, [family]: { ...label, visible } };
  if (!visible) return;
  for (const each of series) {
    if (!showsSomeLabel(each, count)) {
      patchSeriesSpec(spec, each.id, { values: { visible: false } });
      continue;
    }
    for (let i = 0; i < count; i++) {
      const text = each.labels.texts.get(i);
      const key = `${family}:${pointKey(each.id, position(i))}`;
      if (!showsLabel(each, i)) patchLabelItem(spec, key, { visible: false });
      else if (text) patchLabelItem(spec, key, { text });
    }
  }
}

/** Changes the spec in place: one labelled series over a stack says how high the whole stack is. */
export function applyTotalLabels(spec: ChartSpec, series: SeriesLabels, plan: LabelPlan): void {
  const { count, position } = plan;
  const unlabelled = Array.from({ length: count }, (_, i) => i).filter((i) => !showsLabel(series, i));
  spec.labels = {
    ...spec.labels,
    totals: {
      ...spec.labels?.totals,
      ...labelLook(spec, series.labels, plan, spec.labels?.totals?.style),
      position: undefined,
      visible: true,
      ...(unlabelled.length > 0 && {
        exclude: { categories: unlabelled.map(position).sort((a, b) => a - b) },
      }),
    },
  };
}

/** Changes the spec in place. `slices` are the series of the donut, in the order of the points in the file. */
export function applySliceLabels(
  spec: ChartSpec,
  slices: readonly string[],
  labels: DataLabelInfo,
  plan: LabelPlan,
): void {
  const series = { isHidden: false, labels };
  const names = { ...plan.text, ...labels.style };
  if (labels.categoryName) spec.labels = { ...spec.labels, categories: { visible: true, style: names } };
  if (!slices.some((_, i) => showsLabel(series, i))) {
    spec.donut = { ...spec.donut, sliceLabels: "off" };
    return;
  }
  const isOutside = labels.pos === "outEnd" || labels.pos === "bestFit";
  spec.donut = { ...spec.donut, sliceLabels: isOutside ? "outside" : "inside" };
  const { segments } = spec.labels ?? {};
  const { position: _, ...look } = labelLook(spec, labels, plan, segments?.style);
  spec.labels = { ...spec.labels, segments: { ...segments, ...look, visible: true } };
  slices.forEach((id, i) => {
    const text = labels.texts.get(i);
    if (!showsLabel(series, i)) patchSeriesSpec(spec, id, { values: { visible: false } });
    else if (text) patchLabelItem(spec, `segments:${pointKey(id, 0)}`, { text });
  });
}

/** Labels without a format of their own print their cells as they were typed. */
function labelFormat({ format, percent }: DataLabelInfo, sourceFormat?: NumberFormat): FormatValue {
  if (percent) return { magnitude: -2, suffix: "%", ...(format?.decimals && { decimals: format.decimals }) };
  return format ?? sourceFormat ?? "sheet";
}

function labelLook(
  spec: ChartSpec,
  info: DataLabelInfo,
  { sourceFormat, text }: LabelPlan,
  style: TextStyle | undefined,
): Label {
  const position = labelPosition(spec, info.pos);
  return {
    format: labelFormat(info, sourceFormat),
    style: { ...style, ...text, ...info.style },
    ...(position && { position }),
    ...(info.seriesName && { showSeriesName: true }),
  };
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
