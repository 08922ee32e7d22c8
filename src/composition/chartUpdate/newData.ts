import { plainCopy, samePlain } from "../../base/plainCopy";
import { withChange } from "../../base/withChange";
import { ringNotes } from "../../chartInput/chartArgsToModel";
import { parseCreateChartInput } from "../../chartInput/chartInput";
import { CHART_INPUT_TYPES, type ChartInputData } from "../../chartInput/chartInputTypes";
import type { Fields } from "../../chartInput/inputChecks";
import { mergeChartArgs, modelToChartArgs } from "../../chartInput/modelToChartArgs";
import { chartOfType } from "../../kernel/factory/chartOfType";
import {
  type ChartModel,
  type ChartSpec,
  type ChartType,
  isAnchoredAnnotation,
} from "../../kernel/model/chartModel";
import { defaultSeriesSlot, type Palette } from "../../kernel/model/palette";
import { patchSeriesSpec, setOrRemove, withoutUnset } from "../../kernel/model/specOverrides";
import { movedAnnotation, NO_MOVES, type TableMoves } from "../../kernel/values/tableMoves";
import { applyTableToChart } from "../../sheetGrid/chartTable/applyTable";
import { firstKeys, movesBetween } from "../../sheetGrid/chartTable/tableKeys";
import { type Build, builtLike, builtPart, updateArrows } from "./builtChart";
import { sentTable } from "./sentTable";

/** A chart with its new data, in its old looks. */
export interface FilledChart extends ChartModel {
  /** What would make this chart anew. */
  args: Fields & ChartInputData;
  moves: TableMoves;
  notes: string[];
}

export interface UpdateOptions {
  build: Build;
  palette: Palette;
}

/** The chart in the type and with the data of an update. `input` is what it was made from. */
export function withNewData(
  stored: ChartModel,
  update: Fields,
  options: UpdateOptions,
  input?: Fields,
): FilledChart {
  const wanted = update.chart_type ?? (update.vega_lite ? "custom" : stored.spec.type);
  const type = CHART_INPUT_TYPES.find((each) => each === wanted);
  const isNewType = type !== stored.spec.type;
  if (!type || (isNewType && takesOtherData(stored, type, update))) {
    const charted = modelToChartArgs(stored, input);
    const merged = mergeChartArgs(charted, update);
    const built = options.build(parseCreateChartInput(merged, charted));
    return { ...built, args: modelToChartArgs(built, merged), moves: NO_MOVES };
  }
  const retyped = isNewType ? ofType(stored, type, options.build, input) : stored;
  const notes = isNewType ? ringNotes(type, retyped.table) : [];
  if (!["table", "gantt", "records", "sort"].some((name) => update[name] !== undefined))
    return { ...retyped, args: modelToChartArgs(retyped, input), moves: NO_MOVES, notes };

  const filled = withTypedData(retyped, update, options, input);
  // Figures that an agent has set would be overwritten by those of the linked sheet.
  if (filled.spec.data?.kind === "gsheet" && !samePlain(filled.table.values, stored.table.values)) {
    filled.spec.data = { kind: "embedded" };
    notes.push(
      "the chart had its figures from a linked Google Sheet; it has now its own, and the link is gone",
    );
  }
  return { ...filled, notes };
}

/** Whether the data has a form of its own in one of the two types, so that the chart is made anew. */
function takesOtherData({ table, spec }: ChartModel, type: ChartType, update: Fields): boolean {
  if ([spec.type, type].some((each) => each === "gantt" || each === "custom")) return true;
  if (spec.type === "bubble") return type !== "scatter";
  return type === "donut" && update.table !== undefined && table.series.length > 1;
}

/**
 * As by the menu of chart types, in the same frame. Looks that nobody has changed by hand are then those of a new chart,
 * and target lines stay.
 */
function ofType(stored: ChartModel, type: ChartType, build: Build, input?: Fields): ChartModel {
  const builtLooks = (chart: ChartModel) =>
    builtPart(builtLike(chart, modelToChartArgs(chart, input), build).spec);
  const isAsBuilt = samePlain(builtPart(stored.spec), builtLooks(stored));
  const withLooks = (chart: ChartModel): ChartModel => {
    const { annotations = [] } = chart.spec;
    const levels = (stored.spec.annotations ?? []).filter(
      (each) => !isAnchoredAnnotation(each) && !annotations.some((other) => samePlain(each, other)),
    );
    const looks = isAsBuilt ? builtLooks(chart) : chart.spec;
    const all = [...annotations, ...levels];
    return { ...chart, spec: { ...looks, annotations: all.length > 0 ? all : undefined } };
  };
  const { table, spec } = chartOfType(stored, type, withLooks);
  // The slices of a ring are a series without a name.
  if (stored.spec.type === "donut" && !stored.table.categories[0])
    table.series = table.series.map((series) => ({ ...series, name: "" }));
  return { table, spec: withoutUnset({ ...spec, size: stored.spec.size }) };
}

/** New data is typed into the datasheet. Looks that nobody has changed by hand are then those of a new chart. */
function withTypedData(
  stored: ChartModel,
  update: Fields,
  { build, palette }: UpdateOptions,
  input?: Fields,
): Omit<FilledChart, "notes"> {
  const typed = applyTableToChart(stored, sentTable(stored, update, build, input), palette);
  const moves = movesBetween([stored.table, firstKeys(stored.table)], [typed.table, typed.known]);
  const table = { ...typed.table };
  const model = { table, spec: typed.spec ?? stored.spec };
  const [charted, args] = [stored, model].map((chart) => modelToChartArgs(chart, input));
  const before = builtLike(stored, charted, build).spec;
  const after = builtLike(model, args, build).spec;

  // New series would change the colours of the others, and a new name those that were sent for the old one.
  const isRecolored =
    table.series.length > stored.table.series.length ||
    !samePlain([charted.highlight, charted.colors], [args.highlight, args.colors]);
  const isAsBuilt = !isRecolored && samePlain(builtPart(stored.spec), builtPart(before));
  const { size, annotations } = model.spec;
  const looks = isAsBuilt ? builtPart(after) : withFormats(plainCopy(model.spec), before, after);
  const spec = withoutUnset({ ...looks, size, annotations: plainCopy(annotations) });
  if (isAsBuilt && !stored.table.formats) delete table.formats;
  const arrows = (before.annotations ?? []).flatMap((each) => movedAnnotation(each, moves) ?? []);
  updateArrows(spec, arrows, after.annotations);
  // A lone series of points is named nowhere.
  if (spec.type === "scatter" && stored.table.series.length === 1 && table.series.length > 1) {
    setOrRemove(spec, "legend", after.legend);
    for (const { id } of table.series) patchSeriesSpec(spec, id, { label: after.series?.[id]?.label });
  }
  // Series that move keep the colours of the places at which they stood.
  for (const [row, { id }] of table.series.entries()) {
    const place = stored.table.series.findIndex((each) => each.id === id);
    if (place < 0 || place === row) continue;
    patchSeriesSpec(spec, id, {
      color: stored.spec.series?.[id]?.color ?? { accent: defaultSeriesSlot(stored.spec, place) },
    });
  }
  return { table, spec, args, moves };
}

/** Number formats that the user hasn't changed have the decimals of the new figures. */
function withFormats(stored: ChartSpec, before: ChartSpec, after: ChartSpec): ChartSpec {
  const [own, old, now] = [stored, before, after].map(({ formats, labels }) => ({ formats, labels }));
  const options = { keepsOwn: true, addsNone: true, wholes: ["formats", "format"] };
  return { ...stored, ...withChange(own, old, now, options) };
}
