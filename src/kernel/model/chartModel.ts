// The chart document as it is stored: its data (`Table`) and its settings (`ChartSpec`). This file has what most
// charts use and exports the records of the files beside it.
// A new field is optional: charts stored before lack it, and must look as they did. To change or rename a field, write
// a step in `../migrations/migrationTable.ts`. What is stored by the index of a series or category must move with the
// table: see `../values/tableMoves.ts`. What is stored in the
// unit of the figures must be scaled in copies that others see: see `chartEditor/templates/sharingScrub.ts`.

import type { AgendaSpec } from "./agendaSpec";
import type { Annotation } from "./annotationSpec";
import type { AxesSpec } from "./axesSpec";
import type { Cell } from "./cells";
import type { ChosenSpec } from "./chosenSettings";
import type { GanttSpec } from "./ganttSpec";
import type { Label, LabelsSpec } from "./labelSpec";
import type { LegendSpec } from "./legendSpec";
import type { ColorValue, FillPatternKind, FormatValue, LineStyle, NumberFormat } from "./styles";

export * from "./agendaSpec";
export * from "./annotationSpec";
export * from "./axesSpec";
export * from "./cells";
export * from "./chosenSettings";
export * from "./ganttSpec";
export * from "./labelSpec";
export * from "./legendSpec";
export * from "./styles";

/**
 * A chart: its data and everything else about it, as one plain document. An absent field means its default,
 * and fields that are not named here are carried along.
 */
export interface ChartModel {
  table: Table;
  spec: ChartSpec;
}

export interface Table {
  /** Empty for point tables (scatter and bubble). */
  categories: string[];
  series: TableSeries[];
  /** One row per series, one cell per category; in point tables the y value of each point. */
  values: Cell[][];
  /** The format each cell was typed with, in the shape of `values`. */
  formats?: (NumberFormat | null)[][];
  /** The 100 % base of each category, for charts in percent; an empty text where the column's sum is meant. */
  totals?: Cell[];
  /** Indexes of the categories whose cells are texts by nature. */
  textColumns?: number[];
  /** Header of the datasheet's first column. */
  corner?: string;
  /** How the datasheet lays the table out; absent: series as rows. */
  sheetLayout?: SheetLayout;
  sheetFlipped?: boolean;
}

export type SheetLayout = "total" | "slices" | "points" | "bubbles";

export interface TableSeries {
  /** Never changes; every override of the series is keyed by it. */
  id: string;
  name: string;
  /** Point tables: x value, name and bubble size of each point; read x and sizes with `numberOrNaN`. */
  x?: Cell[];
  pointLabels?: string[];
  sizes?: Cell[];
}

export const CHART_TYPES = [
  "stackedBar",
  "stackedBar100",
  "clusteredBar",
  "line",
  "scatter",
  "waterfall",
  "donut",
  "mekko",
  "bubble",
  "harveyBall",
  "gantt",
  "agenda",
  "custom",
] as const;
export type ChartType = (typeof CHART_TYPES)[number];

export interface ChartSpec {
  /** The application version that wrote the document last. */
  version: string;
  type: ChartType;
  data: DataRef;
  /** Read it with `chartOrientation`. */
  orientation?: ChartOrientation;
  size?: ChartSize;
  layout?: ChartLayout;
  series?: Record<string, SeriesSpec>;
  points?: Record<PointKey, PointSpec>;
  axes?: AxesSpec;
  legend?: LegendSpec;
  title?: ChartCaptionSpec;
  subtitle?: ChartCaptionSpec;
  footnote?: ChartCaptionSpec;
  labels?: LabelsSpec;
  annotations?: Annotation[];
  formats?: Partial<Record<FormatRole, FormatValue>>;
  bars?: BarsSpec;
  donut?: DonutSpec;
  mekko?: MekkoSpec;
  bubble?: BubbleSpec;
  harveyBall?: HarveyBallSpec;
  gantt?: GanttSpec;
  agenda?: AgendaSpec;
  custom?: CustomChartSpec;
  stackOrder?: "firstOnTop" | "firstAtBottom";
  categoryOrder?: CategoryOrder;
  waterfallConnectors?: "auto" | "off";
  waterfallConnectorStyle?: LineStyle;
  /** "running": total labels show where each column ends instead of its own change. */
  waterfallTotals?: "step" | "running";
  /** px, of bars and donut slices. */
  cornerRadius?: number;
  /** 0 (square) to 1 (round). */
  markerRadius?: number;
  lineFill?: boolean;
  /** "break" leaves a gap at an empty cell. */
  lineGaps?: "skip" | "interpolate" | "break";
  hundredMarker?: boolean;
  plotBox?: boolean;
  text?: ChartText;
  /** At most 8 upper-case hex colours, newest first. */
  recentColors?: string[];
  chosen?: ChosenSpec;
  /** By the types that the chart had: what they would lack now. */
  former?: Partial<Record<ChartType, LostLooks>>;
}

/** Where a change of type and back would end, and how the chart was; each with only the fields that differ. */
export interface LostLooks {
  without: Partial<ChartSpec>;
  had: Partial<ChartSpec>;
  /** The id of its first series, which the slices of a ring don't keep. */
  seriesId?: string;
  /** The cells of a waterfall with the markers of its totals, which are figures elsewhere. */
  totals?: Cell[][];
  /** Of the figures that this was for: with others, axis ends and lines would be wrong. */
  digest: string;
}

/** The side the category axis stands on: "left" and "right" are horizontal bars, axis right and left of them. */
export type ChartOrientation = "bottom" | "top" | "right" | "left";

export type CategoryOrder = "sheet" | "reverse" | "descending" | "ascending";

/** What a number stands for; each role may have its own format. */
export type FormatRole = "value" | "total" | "share" | "change" | "cagr" | "x";

export type DataRef =
  | { kind: "embedded" }
  /** A range of a linked spreadsheet; the table holds the values read last. */
  | { kind: "gsheet"; fileId: string; sheet: string; gid?: number | string; range: string };

export interface ChartSize {
  widthPx: number;
  heightPx: number;
}

/** A fixed size of the plot. */
export interface ChartLayout {
  plotWidthPx?: number;
  plotHeightPx?: number;
}

export interface ChartCaptionSpec {
  text?: string;
  /** px */
  fontSize?: number;
  color?: string;
  align?: "left" | "center" | "right";
}

/** Defaults for every text of the chart. */
export interface ChartText {
  /** px */
  size?: number;
  family?: string;
  color?: string;
}

export interface SeriesSpec {
  color?: ColorValue;
  outline?: LineStyle;
  pattern?: FillPatternKind;
  /** Under a line, when `lineFill` is on. */
  areaFill?: ColorValue;
  /** Makes a line of a series in a bar chart. */
  shape?: SeriesShape;
  /** The series has the second value axis; lines only. */
  axis?: "y2";
  marker?: "none" | "circle" | "square" | "diamond" | "triangle";
  label?: SeriesLabelSpec;
  /** The value labels of the series. */
  values?: Label;
}

export type SeriesShape = "bar" | "line";

/** Where the name of a series stands. */
export interface SeriesLabelSpec {
  /** Absent: as the chart type has it. */
  place?: SeriesPlace;
  /** Id of the legend group, when it isn't the default one. */
  group?: string;
}

export type SeriesPlace = "start" | "end" | "legend" | "hidden";

export interface PointSpec {
  fill?: ColorValue;
  outline?: LineStyle;
  pattern?: FillPatternKind;
  label?: Label;
  /** A donut slice moved out of the ring. */
  exploded?: boolean;
  /** A waterfall's total as it was written, where the rounded steps come to another sum. It counts while they do. */
  reported?: { total: number; sum: number };
}

export interface BarsSpec {
  /** Distance between categories, in percent of a bar; 80 when absent. */
  gapWidth?: number;
  /** Distance between the bars of a cluster, in percent of a bar. */
  seriesGap?: number;
}

export interface DonutSpec {
  /** Radius of the hole in percent of the whole; 0 when absent. */
  holePercent?: number;
  sliceLabels?: "inside" | "outside" | "callout" | "off";
  centerText?: "none" | "total" | "pct";
  centerLabel?: DonutCenterLabel;
  rotation?: DonutRotation;
  /** What only slices have, by their names, while the chart has another type. */
  slices?: [name: string, look: SeriesSpec][];
}

export interface DonutCenterLabel {
  value: string;
  caption?: string;
  color?: string;
}

/** Holds one edge of a slice at an angle, in degrees clockwise from 12 o'clock. */
export interface DonutRotation {
  seriesId: string;
  edge: "start" | "end";
  angle: number;
}

export interface MekkoSpec {
  /** Distance between columns. */
  gapPx?: number;
  /** Distance between the segments of a column. */
  rowGapPx?: number;
}

export interface BubbleSpec {
  maxRadiusPx?: number;
}

export interface HarveyBallSpec {
  showYAxis?: boolean;
  showXAxis?: boolean;
  /** Fixed diameter; absent: as large as fits. */
  ballPx?: number;
  /** Set while the balls are smaller than their user made them, for lack of room. */
  shrunk?: { fromPx: number; toPx: number };
  gapPx?: number;
  defaultFill?: string;
  defaultStroke?: string;
  defaultStrokeWidth?: number;
  /** The value of a full ball; absent: the largest of the table. */
  maxOverride?: number;
  /** Keyed by series index, a colon and category index. */
  cellStyles?: Record<string, HarveyBallCell>;
}

export interface HarveyBallCell {
  fill?: string | null;
  stroke?: string | null;
  strokeWidth?: number | null;
}

/** A chart drawn from a Vega-Lite specification over the chart's table. */
export interface CustomChartSpec {
  grammar: "vega-lite";
  spec: Record<string, unknown>;
  /** The data comes as one record per category, with the category under `key`. */
  rows?: { key: string };
  label?: string;
  history?: { at: string; prompt: string }[];
}

export interface ChartTypeTraits {
  seriesPlacement: SeriesPlace;
  /** What a new chart of the type shows. */
  valueAxis: boolean;
  values: boolean;
  totals: boolean;
  axisTitles: boolean;
  /** Palette slot of the first series; the others follow. */
  firstSlot: number;
  /** The one slot that every series takes. */
  seriesAccent?: number;
}

const PLAIN_TRAITS: ChartTypeTraits = {
  seriesPlacement: "hidden",
  valueAxis: false,
  values: false,
  totals: false,
  axisTitles: false,
  firstSlot: 1,
};
const STACK_TRAITS: ChartTypeTraits = {
  ...PLAIN_TRAITS,
  seriesPlacement: "start",
  values: true,
  totals: true,
  firstSlot: 2,
};
const POINT_TRAITS: ChartTypeTraits = { ...PLAIN_TRAITS, valueAxis: true, axisTitles: true };

const CHART_TYPE_TRAITS: Readonly<Record<ChartType, Readonly<ChartTypeTraits>>> = {
  stackedBar: STACK_TRAITS,
  stackedBar100: STACK_TRAITS,
  mekko: { ...STACK_TRAITS, firstSlot: 1 },
  clusteredBar: { ...PLAIN_TRAITS, seriesPlacement: "legend", values: true },
  waterfall: { ...PLAIN_TRAITS, values: true, totals: true },
  line: { ...PLAIN_TRAITS, seriesPlacement: "end", valueAxis: true, firstSlot: 2 },
  donut: { ...PLAIN_TRAITS, seriesPlacement: "legend", values: true },
  scatter: POINT_TRAITS,
  bubble: POINT_TRAITS,
  gantt: { ...PLAIN_TRAITS, seriesAccent: 3 },
  harveyBall: PLAIN_TRAITS,
  agenda: PLAIN_TRAITS,
  custom: PLAIN_TRAITS,
};

/** Documents of a later version may be of a type that isn't known here. */
export function chartTypeTraits(type: ChartType): Readonly<ChartTypeTraits> {
  return CHART_TYPE_TRAITS[type] ?? PLAIN_TRAITS;
}

/** Width in px of a series drawn as a line, unless its outline says otherwise. */
export const LINE_SERIES_WIDTH = 1.5;

/** Series id, a colon and the category index (point tables: the index of the point). */
export type PointKey = string;

export function pointKey(seriesId: string, index: number): PointKey {
  return `${seriesId}:${index}`;
}

/** Series ids may hold colons themselves. */
export function pointKeySeriesId(key: PointKey): string {
  return key.slice(0, Math.max(0, key.lastIndexOf(":")));
}

export function pointKeyIndex(key: PointKey): number {
  return Number(key.slice(key.lastIndexOf(":") + 1));
}

/** The point that a "segments:" or "points:" label belongs to. */
export function labelItemPointKey(itemKey: string): PointKey | undefined {
  const isOfPoint = itemKey.startsWith("segments:") || itemKey.startsWith("points:");
  return isOfPoint ? itemKey.slice(itemKey.indexOf(":") + 1) : undefined;
}

/** Also reads the "horizontal" of old documents. */
export function chartOrientation(spec: Pick<ChartSpec, "orientation">): ChartOrientation {
  const stored: string | undefined = spec.orientation;
  if (stored === "top" || stored === "left" || stored === "right") return stored;
  return stored === "horizontal" ? "right" : "bottom";
}

export function isHorizontalSpec(spec: ChartSpec): boolean {
  const orientation = chartOrientation(spec);
  return orientation === "left" || orientation === "right";
}

export function isTopOriented(spec: ChartSpec): boolean {
  return chartOrientation(spec) === "top";
}

export function isLeftOriented(spec: ChartSpec): boolean {
  return chartOrientation(spec) === "left";
}

export function isLineSpec(spec: ChartSpec): boolean {
  return spec.type === "line";
}

function isStacked100Spec(spec: ChartSpec): boolean {
  return spec.type === "stackedBar100";
}

export function showsHundredMarker(spec: ChartSpec): boolean {
  return isStacked100Spec(spec) && spec.hundredMarker !== false && chartOrientation(spec) === "bottom";
}

/** Scatter and bubble charts have a frame around the plot. */
export function showsPlotBox(spec: ChartSpec): boolean {
  return (spec.type === "scatter" || spec.type === "bubble") && spec.plotBox !== false;
}

/** Axis breaks and annotations need a value axis, and categories of one width. */
export function takesAnnotations({ type }: ChartSpec): boolean {
  return !["donut", "mekko", "harveyBall", "gantt", "agenda", "custom"].includes(type);
}

export function seriesColorValue(spec: ChartSpec, seriesId: string): ColorValue | undefined {
  return spec.series?.[seriesId]?.color;
}

export function pointFillValue(spec: ChartSpec, key: PointKey): ColorValue | undefined {
  return spec.points?.[key]?.fill;
}

export function seriesValuesHidden(spec: ChartSpec, seriesId: string): boolean {
  return spec.series?.[seriesId]?.values?.visible === false;
}

/** One series over named categories: not the form in which a donut has one series per slice. */
export function isSingleSeriesTable(table: Table): boolean {
  const isDonutForm = table.categories.length === 1 && table.categories[0] === "";
  return table.series.length === 1 && !isDonutForm;
}
