import { isRecord } from "../../base/fieldsOf";
import type {
  AgendaColumn,
  AgendaSpec,
  Annotation,
  AxisLabels,
  AxisName,
  AxisSpec,
  AxisTitleSpec,
  BarsSpec,
  ChartModel,
  ChartSpec,
  ColorValue,
  DetachedLegendRect,
  FormatValue,
  GanttCalendar,
  GanttSpec,
  Label,
  LabelFamily,
  LegendSpec,
  LineStyle,
  SeriesPlace,
  SeriesShape,
  SeriesSpec,
  Table,
} from "../model/chartModel";
import type { PatternFormat } from "./patternFormat";

/** A chart document of any earlier version: what the migrations read and rewrite, in place. */
export interface OldModel {
  table: OldTable;
  spec: OldSpec;
}

export interface ChartMigration extends MigrationStep {
  /** The step is for documents that an older version than this one wrote. */
  below: string;
}

export interface MigrationStep {
  /** Asked of the document as it was stored, before any step has run. */
  applies?(model: OldModel): boolean;
  run(model: OldModel): void;
}

export interface OldTable extends Table {
  formatHint?: unknown;
  percentHint?: unknown;
  percentDecimals?: unknown;
}

type Changed = "orientation" | "axes" | "labels" | "legend" | "annotations" | "bars" | "gantt" | "agenda";

export interface OldSpec extends Omit<ChartSpec, Changed> {
  orientation?: ChartSpec["orientation"] | "horizontal";
  axes?: { [name in AxisName]?: OldAxis };
  labels?: OldLabels;
  legend?: OldLegend;
  annotations?: OldAnnotation[];
  bars?: BarsSpec & { gapCategories?: string | number; gapSeries?: string | number };
  gantt?: OldGantt;
  agenda?: OldAgenda;
  trendline?: unknown;
  background?: unknown;
  colors?: { series?: Record<string, ColorValue | null>; items?: Record<string, ColorValue | null> };
  styles?: { series?: Record<string, OldMarkStyle>; items?: Record<string, OldMarkStyle> };
  seriesType?: Record<string, SeriesShape>;
  independentScales?: boolean;
  lineMarkers?: boolean;
}

export type OldFormat = FormatValue | PatternFormat;

export interface OldMarkStyle extends Pick<SeriesSpec, "outline" | "pattern" | "areaFill"> {
  fill?: ColorValue | null;
}

export interface OldLabel extends Omit<Label, "format"> {
  format?: OldFormat;
}

export interface OldLabelFamily extends OldLabel {
  exclude?: { categories?: number[]; seriesIds?: string[]; series?: string[] };
}

export type OldLabels = { [family in LabelFamily | "categories"]?: OldLabelFamily } & {
  items?: Record<string, OldLabel>;
};

export interface OldAxis extends Omit<AxisSpec, "labels" | "title"> {
  labels?: Omit<AxisLabels, "format"> & { format?: OldFormat };
  title?: Omit<AxisTitleSpec, "position"> & {
    position?: AxisTitleSpec["position"] | "start" | "middle" | "end";
  };
}

export interface OldLegend extends LegendSpec {
  mode?: string;
  box?: string;
  attachedPosition?: string;
  attachedAlong?: number;
  layout?: "column";
  width?: number;
  height?: number;
  detached?: DetachedLegendRect;
  seriesLabelSide?: SeriesPlace;
  seriesPlacement?: Record<string, SeriesPlace>;
}

type WithOldLabel<Kind> = Kind extends Annotation
  ? Omit<Kind, "label"> & { label?: OldLabel; compression?: unknown }
  : never;
export type OldAnnotation = WithOldLabel<Annotation>;

export interface OldAgenda extends Omit<AgendaSpec, "layout" | "grid" | "columns"> {
  columns?: (AgendaColumn & { kind?: string })[];
  layout?: AgendaSpec["layout"] | "twoColumn";
  grid?: { columns?: number; rows?: number };
  active?: string;
}

/** Places and lengths are in weeks from the start date. */
export interface OldGantt extends Omit<GanttSpec, "rows"> {
  startDate?: string;
  months?: { name?: string }[];
  years?: { name?: string }[];
  showWeekNumbers?: boolean;
  showMonthRow?: boolean;
  showYearRow?: boolean;
  headerOrder?: unknown;
  header?: { showYear?: boolean; showMonth?: boolean; showWeek?: boolean };
  scales?: GanttCalendar["scales"];
  autoGrowth?: { baseWeeks?: number };
  weeks?: number;
  rows?: OldGanttRow[];
  milestones?: OldGanttMilestone[];
  bands?: (OldGanttMark & { start: number; end: number })[];
  dateLines?: (OldGanttMark & { week: number })[];
  today?: OldGanttMark;
  reviewMarks?: { id: string; week: number; label?: string }[];
  gridLines?: { visible?: boolean };
  labelColWidthPx?: number;
  phaseLabel?: string;
}

export interface OldGanttRow {
  id: string;
  name: string;
  bars?: OldGanttBar[];
}

export interface OldGanttBar {
  start: number;
  len: number;
  color?: string;
  outline?: LineStyle;
  form?: string;
  progressPct?: number;
  showLabel?: boolean;
  label?: string;
}

export interface OldGanttMilestone {
  rowId: string;
  week: number;
  color?: string;
  shape?: string;
  name?: string;
  labelPosition?: Label["position"];
  labelAnchor?: string;
}

/** A band, a date line or the today marker. */
export interface OldGanttMark {
  id?: string;
  color?: string;
  dashed?: boolean;
  line?: LineStyle;
  label?: string;
  labelPosition?: Label["position"];
  labelAnchor?: string;
}

/**
 * The document for functions that read today's form. They may only look at what has that form by now; all
 * else is carried along.
 */
export function asCurrent(model: OldModel): ChartModel {
  return model as ChartModel;
}

export function asCurrentSpec(spec: OldSpec): ChartSpec {
  return spec as ChartSpec;
}

/** Visits every record in the tree. List entries are named after the list. */
export function forEachRecord(
  value: unknown,
  visit: (record: Record<string, unknown>, name: string, parentName: string) => void,
  name = "",
  parentName = "",
): void {
  if (Array.isArray(value)) {
    for (const entry of value) forEachRecord(entry, visit, name, parentName);
  } else if (isRecord(value)) {
    visit(value, name, parentName);
    for (const [field, child] of Object.entries(value)) forEachRecord(child, visit, field, name);
  }
}

/** Compares JSON texts, so fields must have the same order. */
export function sameJson(a: unknown, b: unknown): boolean {
  return JSON.stringify(a) === JSON.stringify(b);
}

/** Same fields with the same values, in any order. */
export function hasExactly(record: object | undefined, fields: object): boolean {
  const sorted = (each: object) => Object.entries(each).sort(([a], [b]) => (a < b ? -1 : 1));
  return record !== undefined && sameJson(sorted(record), sorted(fields));
}

/** Whether the record has no fields but these. */
export function hasOnly(record: object | undefined, ...names: string[]): boolean {
  return Object.keys(record ?? {}).every((name) => names.includes(name));
}
