import { isRecord } from "../base/fieldsOf";
import { unlessEmpty } from "../base/lists";
import { type ChartModel, type ChartSpec, isHorizontalSpec } from "../kernel/model/chartModel";
import { hasSecondaryAxis, supportsComboSeries } from "../kernel/model/seriesSettings";
import { isEmptyRecord, withoutUnset } from "../kernel/model/specOverrides";
import { tableToVegaRows } from "../models/custom/customRows";
import { type ChartInputData, LINE_SERIES_TYPES } from "./chartInputTypes";
import { chartTableToInput, seriesNames } from "./chartTableToInput";
import { ganttToInput } from "./ganttToInput";
import { type Fields, isObjectLike } from "./inputChecks";

/**
 * The arguments that make this chart again, before anybody has checked them. What can be read off the chart counts
 * more than what it was made from: its user may have changed it since.
 */
export function modelToChartArgs(model: ChartModel, storedInput?: Fields): Fields & ChartInputData {
  const { table, spec } = model;
  const lines = table.series.filter(({ id }) => spec.series?.[id]?.shape === "line");
  const hasLines = supportsComboSeries(spec) && lines.length > 0 && lines.length < table.series.length;
  const center = spec.type === "donut" ? spec.donut?.centerLabel : undefined;
  const data = inputData(model, storedInput);
  const args = {
    ...storedInput,
    line_series: hasLines ? lines.map(({ name }) => name) : undefined,
    secondary_axis: hasLines ? hasSecondaryAxis(table, spec) : undefined,
    orientation: isHorizontalSpec(spec) ? "horizontal" : "vertical",
    sort: "none",
    title: spec.title?.text,
    ...captionArgs(spec, storedInput),
    x_axis_title: spec.axes?.x?.title?.text,
    y_axis_title: spec.axes?.y?.title?.text,
    center_label: center && { value: center.value, caption: center.caption },
    chart_type: spec.type,
    ...(spec.custom && { vega_lite: spec.custom.spec, label: spec.custom.label }),
    ...data,
  };
  return { ...args, ...knownNames(args) };
}

function inputData({ table, spec }: ChartModel, storedInput?: Fields): ChartInputData {
  if (spec.type === "gantt")
    return { gantt: ganttToInput({ table, spec }), table: undefined, records: undefined };
  const rows = spec.custom?.rows;
  if (!rows)
    return { gantt: undefined, table: chartTableToInput(table, spec, storedInput), records: undefined };
  const fields = table.series.map(({ id, name }) => ({ id, name }));
  const records = { key: rows.key, fields, rows: tableToVegaRows(table, { rows }) };
  return { gantt: undefined, table: undefined, records };
}

/** The arguments after an update that names only what changes. */
export function mergeChartArgs(previous: Fields, update: Fields): Fields {
  const merged: Record<string, unknown> = { ...previous, ...update };
  const drop = (name: string) => {
    if (!(name in update)) delete merged[name];
  };
  if (isRecord(previous.gantt) && isRecord(update.gantt))
    merged.gantt = mergePlans(previous.gantt, update.gantt);
  if ("vega_lite" in update && !("chart_type" in update)) merged.chart_type = "custom";
  if ("gantt" in update) drop("table");
  if ("table" in update) {
    // Arguments about the old data needn't be right for the new.
    for (const name of ["sort", "records", "gantt"]) drop(name);
    const names = seriesNames(update.table);
    const lines = Array.isArray(merged.line_series) ? merged.line_series : [];
    if (lines.length >= names.length || !lines.every((name) => names.includes(name))) drop("line_series");
  }
  // Arguments that the new chart type rejects are dropped: they came from the old chart.
  if (merged.chart_type !== "donut") drop("center_label");
  if (!LINE_SERIES_TYPES.some((type) => type === merged.chart_type)) drop("line_series");
  const { highlight, colors } = {
    ...previous,
    ...knownNames({ ...merged, highlight: previous.highlight, colors: previous.colors }),
  };
  if (!("highlight" in update)) merged.highlight = highlight;
  const { colors: sent = {} } = update;
  // An empty record takes all colours back.
  const isReset = isRecord(update.colors) && isEmptyRecord(update.colors);
  if (isRecord(colors) && isRecord(sent) && !isReset) merged.colors = { ...colors, ...sent };
  return merged;
}

/** Activities come as a whole list, in which those that stay needn't say again how far they are. */
function mergePlans(previous: Fields, update: Fields): Fields {
  const merged = { ...previous, ...update };
  if (!Array.isArray(previous.activities) || !Array.isArray(update.activities)) return merged;
  const known = new Map(previous.activities.filter(isRecord).map((activity) => [activity.name, activity]));
  const activities = update.activities.map((activity: unknown) => {
    if (!isRecord(activity)) return activity;
    const { progress, planned } = known.get(activity.name) ?? {};
    return { ...withoutUnset({ progress, planned }), ...activity };
  });
  return { ...merged, activities };
}

/** `highlight` and `colors` without the names that the table doesn't have, or no longer. */
function knownNames({ chart_type: type, table, highlight, colors }: Fields): Fields {
  const series = seriesNames(table);
  const categories: unknown[] =
    isObjectLike(table) && Array.isArray(table.categories) ? table.categories : [];
  if (series.length === 0 || categories.length === 0) return {};
  const known: Record<string, unknown> = {};
  if (isRecord(highlight)) {
    const kept = (names: unknown, among: unknown[]) =>
      Array.isArray(names) ? unlessEmpty(names.filter((name: unknown) => among.includes(name))) : names;
    const names = withoutUnset({
      series: kept(highlight.series, series),
      categories: kept(highlight.categories, categories),
    });
    known.highlight = isEmptyRecord(names) ? undefined : names;
  }
  if (isRecord(colors)) {
    // The slices of a donut and the bubbles of a bubble chart are categories here.
    const colored = type === "donut" ? [] : type === "bubble" ? series.slice(0, 1) : series;
    const isOneSeries = type === "donut" || type === "bubble" || series.length === 1;
    const names = [...colored, ...(isOneSeries ? categories : [])];
    known.colors = Object.fromEntries(Object.entries(colors).filter(([name]) => names.includes(name)));
  }
  return known;
}

/** A small frame may have left out the captions that the chart was made with; those stay. */
function captionArgs({ type, subtitle, footnote }: ChartSpec, storedInput?: Fields): Fields {
  // The program derives this subtitle from units and axes, and writes it anew for the next chart.
  const isDerived =
    type === "bubble"
      ? /^x: .+ {2}· {2}y: /.test(subtitle?.text ?? "")
      : subtitle?.text === storedInput?.unit;
  return {
    ...(subtitle?.text && !(storedInput && isDerived) && { subtitle: subtitle.text }),
    ...(footnote?.text && { footnote: footnote.text }),
  };
}
