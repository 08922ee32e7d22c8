import type { AnnotationInput, ChartInputTable } from "../../chartInput/chartInputTypes";
import { chartTableToInput } from "../../chartInput/chartTableToInput";
import type { Fields } from "../../chartInput/inputChecks";
import { modelToChartArgs } from "../../chartInput/modelToChartArgs";
import type { ChartElement } from "../../deck/model/schemas";
import { migrateChartModel } from "../../kernel/migrations/migrateChartModel";
import {
  type Anchor,
  type Cell,
  type ChartModel,
  isNumericCell,
  type NumberFormat,
  type Table,
  takesAnnotations,
} from "../../kernel/model/chartModel";
import { hasUnit, labelFormatRole, labelKindFormat } from "../../kernel/model/inheritedFormat";
import { isPercentFormat, PERCENT_FORMAT } from "../../kernel/model/numberFormat";
import { seriesLabelKind } from "../../kernel/model/seriesSettings";
import { isEmptyRecord, withoutUnset } from "../../kernel/model/specOverrides";
import { showsAnnotation } from "../../kernel/values/anchorValues";
import { donutToSeriesTable } from "../../kernel/values/donutTable";
import { isScatterLike } from "../../kernel/values/pointTable";
import { pointAxesOf } from "../../sheetGrid/chartTable/pointAxes";
import { figureText } from "../../sheetGrid/chartTable/sheetData";
import { times } from "../../sheetGrid/units";

/**
 * Describes a chart in its present state, in the form in which an agent sends changes. The figures of doughnuts and
 * Harvey balls are stored in another form. Undefined for an agenda.
 */
export function presentInput({ chartInput, ...chart }: ChartElement): Fields | undefined {
  const { model } = migrateChartModel(chart);
  if (model.spec.type === "agenda") return undefined;
  const { colors, ...others } = withoutUnset(modelToChartArgs(model, chartInput));
  const factor = levelsInPercent(model) ? 100 : 1;
  const annotations = toldAnnotations(model).map((each) => scaledAnnotation(each, factor));
  return {
    ...others,
    ...(others.table && { table: toldTable(model, chartInput) }),
    ...(!isEmptyRecord(Object(colors)) && { colors }),
    annotations: annotations.length > 0 ? annotations : undefined,
  };
}

/** The table of a chart for agents. A cell with a unit of its own is told as its text. */
export function toldTable(chart: ChartModel, storedInput?: Fields): ChartInputTable {
  const told = chartTableToInput(chart.table, chart.spec, storedInput);
  const { type } = chart.spec;
  if (type === "harveyBall") return told;
  const read = readTable(chart);
  const { formats = [] } = type === "donut" ? donutToSeriesTable(read) : read;
  // Points have one format for each axis.
  const { xFormat } = isScatterLike(type) ? pointAxesOf(chart.spec) : {};
  const ofPoints = type === "bubble" ? [xFormat, formats[0]?.[0]] : formats.map(([format]) => format);
  const text = <T extends Cell>(cell: T, format?: NumberFormat | null) =>
    format && hasUnit(format) && isNumericCell(cell) ? figureText(Number(cell), format) : cell;
  return {
    ...told,
    categories: type === "scatter" ? told.categories.map((x) => text(x, xFormat)) : told.categories,
    values: told.values.map((row, r) =>
      row.map((cell, c) => text(cell, isScatterLike(type) ? ofPoints[r] : formats[r]?.[c])),
    ),
  };
}

/** The chart's table with its cells as agents read them: a figure whose label prints percent is a percentage. */
export function readTable(chart: ChartModel): Table {
  const { series, values, formats } = chart.table;
  const inPercent = series.map(({ id }) => isPercentFormat(labelFormat(chart, id)));
  if (!inPercent.includes(true)) return chart.table;
  const read = (row: number, own: NumberFormat | null = null) =>
    inPercent[row] && !(own && hasUnit(own)) ? PERCENT_FORMAT : own;
  const rows = values.map((cells, row) => cells.map((_, column) => read(row, formats?.[row]?.[column])));
  return { ...chart.table, formats: rows };
}

/** How the labels of a series print its figures. Where they show shares, the chart's totals print them. */
export function labelFormat({ spec }: ChartModel, id: string): NumberFormat | undefined {
  const family = seriesLabelKind(spec, id);
  const format =
    labelFormatRole(spec, family) === "share" ? spec.formats?.value : labelKindFormat(spec, family, id);
  return typeof format === "object" ? format : undefined;
}

/** Whether target lines, bands and axis breaks are told in percent, as the figures beside them are. */
export function levelsInPercent(chart: ChartModel): boolean {
  return (
    chart.spec.type !== "stackedBar100" && (readTable(chart).formats?.flat().every(isPercentFormat) ?? false)
  );
}

/** The chart's annotations in the form in which an agent would send them, if the input has one. */
export function toldAnnotations({ table, spec }: ChartModel): AnnotationInput[] {
  if (!takesAnnotations(spec)) return [];
  const told = ({ categoryIndex: category_index }: Anchor, id?: string) => {
    const series_index = table.series.findIndex((series) => series.id === id);
    return series_index < 0 ? { category_index } : { category_index, series_index };
  };
  return (spec.annotations ?? []).flatMap((annotation): AnnotationInput[] => {
    const label = "label" in annotation ? annotation.label?.text : undefined;
    if (annotation.type === "refLine")
      return annotation.source ? [] : [withoutUnset({ kind: "refLine", value: annotation.y, label })];
    if (annotation.type === "axisBreak")
      return annotation.axis === "x" ? [] : [{ kind: "axisBreak", from: annotation.from, to: annotation.to }];
    if (annotation.type !== "delta" && annotation.type !== "cagr" && annotation.type !== "level") return [];
    if (isScatterLike(spec.type) || !showsAnnotation(table, spec, annotation)) return [];
    const compared = "comparedSeriesId" in annotation ? annotation.comparedSeriesId : undefined;
    const [from, to] = [annotation.from, annotation.to].map((end) => told(end, compared ?? end.seriesId));
    if (annotation.type === "level") return [withoutUnset({ kind: "level", from, to, label })];
    if (annotation.type === "cagr") return [{ kind: "cagr", from, to }];
    return [{ kind: "delta", from, to, mode: annotation.mode ?? "pct" }];
  });
}

/** The annotation with its place on the axis in another unit. */
export function scaledAnnotation(annotation: Fields, factor: number): Fields {
  const scaled = (value: unknown) => (typeof value === "number" ? times(value, factor) : value);
  return Object.fromEntries(Object.entries(annotation ?? {}).map(([name, value]) => [name, scaled(value)]));
}
