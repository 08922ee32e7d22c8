// The record types of a chart document, as far as the property panels edit them. It describes and never rejects:
// fields that aren't listed here stay in the document, and are typed by their values.

import type { AnnotationNodeType } from "../../chartView/chartViewState";
import type { AnnotationType, NumberFormat } from "../../kernel/model/chartModel";

/**
 * Describes one field of a record type. The path typing in modelTyping.ts reads `type` by its
 * spelling: a final "[]" marks an array, and "record<string,T>" gives T for every text key. The
 * "?" of the short notation must therefore be gone by the time it is stored here, since both tests
 * look at the end of the text.
 */
export interface ModelPropertySchema {
  /** A primitive, "any", the name of a type, "T[]" or "record<string,T>". */
  readonly type: string;
  /**
   * Comes from the trailing "?" in the short notation: "number[]?" becomes type "number[]" with
   * `optional` true. Fields made by `between` are optional too.
   */
  readonly optional: boolean;
  /**
   * Only `between` sets the two limits, as the short notation has no place for them: 0 to 2 for
   * the indent of a GanttRow, 0 to 100 for the progress of a GanttBar.
   */
  readonly min?: number;
  readonly max?: number;
}

/**
 * Describes either a record, through `properties`, or a union, through `discriminator` and
 * `variants`. An entry may also have nothing but a default, as AgendaItem does, whose values are
 * plain text. Without `createDefault`, `defaultValueFor` falls back to a new empty object.
 */
export interface ModelTypeSchema {
  /** In the order in which a section shows them. */
  readonly properties?: Readonly<Record<string, ModelPropertySchema>>;
  /** The initial value of a section without a stored one. */
  readonly createDefault?: () => unknown;
  /** For a union: the field that distinguishes its variants, and the type for each of its values. */
  readonly discriminator?: string;
  /**
   * The values are names of other entries in `chartModelSchema`. A tag that isn't listed, or a
   * missing value, leaves the node with the name of the union itself, which has no properties, so
   * the fields below it are typed by their values.
   */
  readonly variants?: Readonly<Record<string, string>>;
}

/**
 * LineStyle and AgendaSeparators share these fields but not their defaults: a new LineStyle starts
 * with width 1, new separators start empty.
 */
const LINE = { color: "string?", width: "number?", dash: "number[]?" };
/**
 * The fields that all four kinds of chart label begin with. They are spread first, so they also
 * come first in a section, followed by what each kind adds. A field added here appears in
 * TotalsLabel, SegmentsLabel, CategoryLabel and Label alike.
 */
const LABEL = {
  visible: "boolean?",
  text: "string?",
  format: "NumberFormat?",
  style: "TextStyle?",
  position: "string?",
};
/**
 * For annotations that run from one anchor to another. `type` is required because it is the tag by
 * which the Annotation union finds the variant.
 */
const BETWEEN_ANCHORS = { type: "string", from: "Anchor", to: "Anchor" };
/**
 * Spread last, so that line and label close the section. TrendlineAnno writes both out itself,
 * because its `equation` and `rSquared` stand between them.
 */
const LINE_AND_LABEL = { line: "LineStyle?", label: "Label?" };

/**
 * The key type demands an entry for each annotation node type, so a new one doesn't compile until
 * it is described here and, if it has a tag of its own, listed in the variants of Annotation. None
 * of these has a default, which makes `defaultValueFor` return an empty object without a `type`.
 */
const ANNOTATION_SCHEMAS: Readonly<Record<AnnotationNodeType, ModelTypeSchema>> = {
  AxisBreakAnno: record({
    type: "string",
    from: "number",
    to: "number",
    gap: "number?",
    style: "string?",
    line: "LineStyle?",
  }),
  DeltaAnno: record({ ...BETWEEN_ANCHORS, comparedSeriesId: "string?", mode: "string?", ...LINE_AND_LABEL }),
  CAGRAnno: record({ ...BETWEEN_ANCHORS, comparedSeriesId: "string?", ...LINE_AND_LABEL }),
  LevelAnno: record({ ...BETWEEN_ANCHORS, mode: "string?", ...LINE_AND_LABEL }),
  RefLineAnno: record({ type: "string", y: "number", source: "string?", ...LINE_AND_LABEL }),
  ConnectorAnno: record({ ...BETWEEN_ANCHORS, ...LINE_AND_LABEL }),
  TrendlineAnno: record({
    type: "string",
    seriesId: "string",
    line: "LineStyle?",
    equation: "boolean?",
    rSquared: "boolean?",
    label: "Label?",
  }),
};

/**
 * Typing a path starts at ChartModel and looks up one key at a time. For spec, points, "S1:0",
 * label, style the types are ChartSpec, record<string,PointSpec>, PointSpec, Label and TextStyle.
 * A declared type wins over what the value looks like, even when it is "any". A name may be used
 * without an entry, as GanttItemStyle and LabelPart are: the node keeps that name, and its fields
 * are typed by their values. Renaming an entry means changing every text that mentions it, as the
 * compiler checks few of these names.
 */
export const chartModelSchema: Readonly<Record<string, ModelTypeSchema>> = {
  ChartModel: record({ table: "Table", spec: "ChartSpec" }),
  Table: record({ categories: "string[]", series: "TableSeries[]", values: "number[][]" }),
  TableSeries: record({ id: "string", name: "string" }, { id: "", name: "" }),
  ChartSpec: record({
    version: "string",
    type: "string",
    orientation: "string?",
    size: "ChartSize?",
    layout: "ChartLayout?",
    series: "record<string,SeriesSpec>?",
    points: "record<string,PointSpec>?",
    background: "string?",
    axes: "ChartAxes?",
    legend: "LegendSpec?",
    title: "ChartCaptionSpec?",
    subtitle: "ChartCaptionSpec?",
    footnote: "ChartCaptionSpec?",
    bars: "BarsSpec?",
    donut: "DonutSpec?",
    mekko: "MekkoSpec?",
    bubble: "BubbleSpec?",
    harveyBall: "HarveyBallSpec?",
    gantt: "GanttSpec?",
    agenda: "AgendaSpec?",
    waterfallConnectors: "string?",
    waterfallConnectorStyle: "LineStyle?",
    waterfallTotals: "string?",
    stackOrder: "string?",
    categoryOrder: "string?",
    cornerRadius: "number?",
    markerRadius: "number?",
    lineFill: "boolean?",
    lineGaps: "string?",
    labels: "LabelsSpec?",
    annotations: "Annotation[]?",
    data: "DataRef",
  }),
  ChartSize: record({ widthPx: "number", heightPx: "number" }),
  ChartLayout: record({ plotWidthPx: "number?", plotHeightPx: "number?" }),
  SeriesSpec: record(
    {
      color: "string?",
      outline: "LineStyle?",
      pattern: "string?",
      areaFill: "string?",
      shape: "string?",
      axis: "string?",
      marker: "string?",
      label: "SeriesLabelSpec?",
      values: "Label?",
    },
    { color: "", outline: {} },
  ),
  SeriesLabelSpec: record({ place: "string?" }, {}),
  PointSpec: record(
    { fill: "string?", outline: "LineStyle?", pattern: "string?", label: "Label?" },
    { fill: "", outline: {} },
  ),
  LineStyle: record(LINE, { color: "", width: 1, dash: [] }),

  ChartAxes: record({ x: "AxisSpec?", y: "AxisSpec?" }, { x: {}, y: {} }),
  AxisSpec: record(
    {
      scale: "string?",
      log: "boolean?",
      min: "number?",
      max: "number?",
      line: "AxisLine?",
      ticks: "AxisTicks?",
      grid: "AxisGrid?",
      labels: "AxisLabels?",
      title: "AxisTitleSpec?",
    },
    {},
  ),
  AxisLine: record({ visible: "boolean?", style: "LineStyle?" }, { visible: true, style: {} }),
  AxisTicks: record({ visible: "boolean?", count: "number?", step: "number?" }, { visible: true, count: 5 }),
  AxisGrid: record({ visible: "boolean?", style: "LineStyle?" }, { visible: false, style: {} }),
  AxisLabels: record(
    { visible: "boolean?", style: "TextStyle?", format: "NumberFormat?" },
    { visible: true, style: {} },
  ),
  LegendLabel: record(
    { visible: "boolean?", text: "string?", style: "TextStyle?" },
    { visible: true, style: {} },
  ),
  LegendSpec: record({ label: "LegendLabel?" }, {}),
  AxisTitleSpec: record(
    { text: "string", style: "TextStyle?", position: "string?", rotation: "number?" },
    { text: "" },
  ),
  ChartCaptionSpec: record(
    { text: "string", fontSize: "number?", color: "string?", align: "string?" },
    { text: "" },
  ),

  BarsSpec: record({ gapWidth: "number?", seriesGap: "number?" }),
  DonutSpec: record(
    { holePercent: "number", sliceLabels: "string?", centerText: "string?" },
    { holePercent: 50, sliceLabels: "inside", centerText: "none" },
  ),
  MekkoSpec: record({ gapPx: "number", rowGapPx: "number?" }, { gapPx: 0, rowGapPx: 0 }),
  BubbleSpec: record({ maxRadiusPx: "number?" }, {}),
  HarveyBallSpec: record(
    {
      showYAxis: "boolean?",
      showXAxis: "boolean?",
      ballPx: "number?",
      gapPx: "number?",
      defaultFill: "string?",
      defaultStroke: "string?",
      defaultStrokeWidth: "number?",
      maxOverride: "number?",
    },
    { showXAxis: true, showYAxis: true, gapPx: 12 },
  ),
  HarveyBallCell: record(
    { fill: "string?", stroke: "string?", strokeWidth: "number?" },
    { fill: "", stroke: "", strokeWidth: 1.6 },
  ),

  GanttSpec: record(
    {
      columns: "any[]",
      calendar: "GanttCalendar",
      rows: "record<string,GanttRow>",
      items: "record<string,GanttItemStyle>",
      cellSpans: "any?",
      cellKinds: "any?",
      shades: "GanttShade[]",
      brackets: "GanttBracket[]?",
      footer: "any?",
      dateFormat: "string?",
      barWeight: "number?",
      labelColumnPx: "number?",
    },
    { columns: [], calendar: { start: "", end: "" } },
  ),
  GanttCalendar: record(
    {
      start: "date",
      end: "date",
      weekStartsOn: "number?",
      weekends: "string?",
      separators: "any?",
      rowSeparators: "LineStyle?",
    },
    { start: "", end: "" },
  ),
  GanttScale: record({ show: "boolean?", format: "string?", label: "string?" }, {}),
  GanttSeparators: record({ primary: "LineStyle?", secondary: "LineStyle?" }, {}),
  GanttRow: record({ separatorAbove: "boolean?", shade: "string?", indent: between(0, 2) }, {}),
  GanttBar: record({ form: "string?", marker: "string?", progress: between(0, 100) }, { form: "box" }),
  GanttMilestone: record({ marker: "string?" }, { marker: "triangle" }),
  GanttShade: record(
    { from: "date", to: "date", fill: "string?", label: "Label?" },
    { from: "", to: "", fill: "rgba(0,0,0,0.09)" },
  ),
  GanttBracket: record({ row: "string?", from: "date", to: "date", label: "Label?" }, { from: "", to: "" }),
  GanttFooterMilestone: record(
    { date: "date", label: "Label?", marker: "string?", line: "LineStyle?" },
    { date: "", marker: "triangle" },
  ),

  AgendaSpec: record(
    {
      columns: "any[]",
      source: "string",
      links: "any?",
      layout: "string?",
      numbering: "string?",
      marker: "string?",
      style: "string?",
      hideOthers: "boolean?",
      levels: "any?",
      accent: "string?",
      boxFill: "string?",
      active: "string?",
      rowSeparators: "LineStyle?",
    },
    { columns: [], source: "manual" },
  ),
  AgendaSeparators: record(LINE, {}),
  AgendaItem: { createDefault: () => "" },

  LabelsSpec: record(
    {
      totals: "TotalsLabel?",
      segments: "SegmentsLabel?",
      points: "Label?",
      categories: "CategoryLabel?",
      items: "record<string,Label>?",
    },
    {},
  ),
  TotalsLabel: record({ ...LABEL, exclude: "LabelExclude?" }, { visible: true }),
  SegmentsLabel: record(
    { ...LABEL, showSeriesName: "boolean?", exclude: "LabelExclude?" },
    { visible: true },
  ),
  CategoryLabel: record({ ...LABEL, values: "string[]?" }, { visible: true, values: [] }),
  Label: record(
    { ...LABEL, showSeriesName: "boolean?", template: "LabelPart[]?", fill: "boolean?" },
    { visible: true, text: "" },
  ),
  LabelExclude: record({ categories: "number[]?" }, { categories: [] }),
  NumberFormat: record(
    {
      decimals: "number?",
      magnitude: "number?",
      sign: "string?",
      prefix: "string?",
      suffix: "string?",
      grouping: "boolean?",
      trim: "boolean?",
      showZero: "boolean?",
      followsCells: "boolean?",
    } satisfies Record<keyof NumberFormat, string>,
    {},
  ),
  TextStyle: record(
    {
      fontSize: "number?",
      fontFamily: "string?",
      fontWeight: "string?",
      color: "string?",
      background: "string?",
    },
    { fontSize: 12, fontFamily: "Inter, sans-serif", fontWeight: "normal" },
  ),

  Annotation: {
    discriminator: "type",
    variants: {
      delta: "DeltaAnno",
      cagr: "CAGRAnno",
      level: "LevelAnno",
      refLine: "RefLineAnno",
      connector: "ConnectorAnno",
      axisBreak: "AxisBreakAnno",
      trendline: "TrendlineAnno",
    } satisfies Record<AnnotationType, AnnotationNodeType>,
  },
  ...ANNOTATION_SCHEMAS,
  Anchor: record({ seriesId: "string?", categoryIndex: "number", at: "string?", corner: "string?" }),

  DataRef: { discriminator: "kind", variants: { embedded: "EmbeddedDataRef", gsheet: "GSheetDataRef" } },
  EmbeddedDataRef: record({ kind: "string" }),
  GSheetDataRef: record({ kind: "string", fileId: "string", sheet: "string", range: "string" }),
};

/** A type that ends in "?" is that of an optional property. */
function record(types: Record<string, string | ModelPropertySchema>, empty?: object): ModelTypeSchema {
  // Only a "?" at the very end counts, so "record<string,PointSpec>?" keeps its brackets whole. A
  // ready-made schema object, such as that of `between`, passes through as it is. The entries keep
  // the order in which they were written, and that is the order a section shows.
  const entries = Object.entries(types).map(([name, type]): [string, ModelPropertySchema] => [
    name,
    typeof type === "string" ? { type: type.replace(/\?$/, ""), optional: type.endsWith("?") } : type,
  ]);
  // The clone gives each caller its own value, nested objects and arrays included. Without it,
  // editing one new section would change the default of the next. An empty object passed as
  // `empty` is truthy and still yields a `createDefault`; only leaving it out omits the function.
  return {
    properties: Object.fromEntries(entries),
    ...(empty && { createDefault: () => structuredClone(empty) }),
  };
}

/**
 * Stands in for the short notation where a number has limits. A required number with limits can't
 * be written this way, since `optional` is fixed.
 */
function between(min: number, max: number): ModelPropertySchema {
  // The type has to be the bare "number", without "?", because `record` doesn't parse objects. The
  // default for that type is 0, which lies within both ranges in use.
  return { type: "number", optional: true, min, max };
}
