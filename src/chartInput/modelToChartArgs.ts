import type { ChartModel, ChartSpec, Table } from "../kernel/model/chartModel";
import { isTotalMarker } from "../kernel/model/chartModel";
import { hasSecondaryAxis } from "../kernel/model/seriesSettings";
import { donutToSeriesTable } from "../kernel/values/donutTable";
import { cellOrEmpty, hasPointX, isScatterLike, scatterToCategoryTable } from "../kernel/values/pointTable";
import { tableToVegaRows } from "../models/custom/customRows";
import { type ChartInputTable, LINE_SERIES_TYPES } from "./chartInputTypes";
import { ganttToInput } from "./ganttToInput";
import { type Fields, isObjectLike } from "./inputChecks";

/**
 * The arguments that make this chart again, before anybody has checked them. What can be read off the chart counts
 * more than what it was made from: its user may have changed it since.
 */
export function modelToChartArgs({ table, spec }: ChartModel, storedInput?: Fields): Fields {
  const lines = table.series.filter(({ id }) => spec.series?.[id]?.shape === "line");
  const hasLines = lines.length > 0 && lines.length < table.series.length;
  const rows = spec.custom?.rows;
  const isGantt = spec.type === "gantt";
  return {
    ...storedInput,
    line_series: hasLines ? lines.map(({ name }) => name) : undefined,
    secondary_axis: hasLines ? hasSecondaryAxis(table, spec) : undefined,
    orientation: spec.orientation === "right" ? "horizontal" : "vertical",
    sort: "none",
    title: spec.title?.text,
    ...captionArgs(spec, storedInput),
    chart_type: spec.type,
    ...(spec.custom && { vega_lite: spec.custom.spec, label: spec.custom.label }),
    records: rows && {
      key: rows.key,
      fields: table.series.map(({ id, name }) => ({ id, name })),
      rows: tableToVegaRows(table, { rows }),
    },
    gantt: isGantt ? ganttToInput({ table, spec }) : undefined,
    table: rows || isGantt ? undefined : chartTableToInput(table, spec, storedInput),
  };
}

/** The data as `parseCreateChartInput` takes it. */
export function chartTableToInput(stored: Table, spec: ChartSpec, storedInput?: Fields): ChartInputTable {
  const table = spec.type === "donut" ? donutToSeriesTable(stored) : stored;
  if (isScatterLike(spec.type) && hasPointX(table)) {
    const byCategory = scatterToCategoryTable(table);
    return spec.type === "bubble" ? bubbleInput(table, byCategory, storedInput) : inputTable(byCategory);
  }
  return inputTable(table);
}

/** The arguments after an update that names only what changes. */
export function mergeChartArgs(previous: Fields, update: Fields): Fields {
  const merged: Record<string, unknown> = { ...previous, ...update };
  const drop = (name: string) => {
    if (!(name in update)) delete merged[name];
  };
  if ("vega_lite" in update && !("chart_type" in update)) merged.chart_type = "custom";
  if ("gantt" in update) drop("table");
  if ("table" in update) {
    // What was said about the old data needn't hold for the new.
    for (const name of ["sort", "records", "gantt"]) drop(name);
    const names = seriesNames(update.table);
    const lines = Array.isArray(merged.line_series) ? merged.line_series : [];
    if (!lines.every((name) => names.includes(name))) drop("line_series");
  }
  // Types refuse what only others can show, and the sender of the new type never sent it.
  if (merged.chart_type !== "donut") drop("center_label");
  if (!LINE_SERIES_TYPES.some((type) => type === merged.chart_type)) drop("line_series");
  return merged;
}

/** A small frame may have left out the captions that the chart was made with; those stay. */
function captionArgs({ type, subtitle, footnote }: ChartSpec, storedInput?: Fields): Fields {
  // Units and axes are told by a subtitle of the program's own, which the next chart writes anew.
  const isDerived =
    type === "bubble"
      ? /^x: .+ {2}· {2}y: /.test(subtitle?.text ?? "")
      : subtitle?.text === storedInput?.unit;
  return {
    ...(subtitle?.text && !(storedInput && isDerived) && { subtitle: subtitle.text }),
    ...(footnote?.text && { footnote: footnote.text }),
  };
}

function inputTable({ categories, series, values }: Table): ChartInputTable {
  return {
    categories: [...categories],
    series: series.map(({ name }) => ({ name })),
    values: values.map((row) => row.map((cell) => (isTotalMarker(cell) ? "total" : cell))),
  };
}

/** A bubble chart has one series of points, where its input has one series for each of x, y and size. */
function bubbleInput(table: Table, byCategory: Table, storedInput?: Fields): ChartInputTable {
  const [first] = table.series;
  const { categories, values } = byCategory;
  const stored = seriesNames(storedInput?.table);
  const names = stored.length === 3 ? stored : ["x", first?.name || "y", "size"];
  const sizes = first?.sizes ?? categories.map(() => 1);
  return {
    categories,
    series: names.map((name) => ({ name: String(name) })),
    values: [first?.x ?? [], values[0] ?? [], sizes].map((row) => row.map(cellOrEmpty)),
  };
}

/** The names in a table that nobody has checked. */
function seriesNames(table: unknown): unknown[] {
  const series = isObjectLike(table) ? table.series : undefined;
  return Array.isArray(series) ? series.map((each) => (isObjectLike(each) ? each.name : each)) : [];
}
