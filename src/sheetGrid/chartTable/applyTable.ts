import { plainCopy, samePlain } from "../../base/plainCopy";
import { leaveEndsBehind, leaveLinesBehind } from "../../kernel/factory/chartOfType";
import {
  type Cell,
  type ChartModel,
  type ChartSpec,
  type DataRef,
  pointKey,
  type SeriesLabelSpec,
  type SeriesSpec,
  type Table,
  type TableSeries,
} from "../../kernel/model/chartModel";
import { defaultSeriesColor, type Palette } from "../../kernel/model/palette";
import { seriesShape, setSeriesShape, supportsComboSeries } from "../../kernel/model/seriesSettings";
import { isEmptyRecord, patchPointSpec, setOrRemove, withoutUnset } from "../../kernel/model/specOverrides";
import { isForecast } from "../../kernel/values/categories";
import { renameGrowth } from "../../kernel/values/growthTexts";
import { tellNewSeriesApart } from "../../kernel/values/newSeriesColors";
import { hasPointX, isScatterLike, toPointTable } from "../../kernel/values/pointTable";
import { followTable, type TableMoves } from "../../kernel/values/tableMoves";
import { inPercentOfChart, useSheetFormats, withKeptFormats, withoutComputedDigits } from "./applyFormats";
import { applyGanttTable } from "./applyGanttTable";
import { followFigures } from "./followFigures";
import { showGivenNames } from "./harveyNames";
import { withBallShares } from "./harveyShares";
import { followPointAxes } from "./pointAxes";
import type { SheetTable } from "./readBack";
import { followCentre } from "./ringCentre";
import { sheetTable } from "./sheetData";
import { recognisedTable } from "./sheetReading";
import { firstKeys, type KnownTable, movesBetween, type TableKeys } from "./tableKeys";
import { withUnshownData } from "./unshownData";
import { carryTotalFill, hideStepSums, keepReported, keepTotals } from "./waterfallTotals";

/**
 * Fits a table from the datasheet or a linked range to a chart in sheet order. Returns a complete spec, but only if it
 * has to change. The inputs stay unchanged. `known` are the keys of the chart's present table; the result has those of
 * the new one.
 */
export function applyTableToChart(
  model: ChartModel,
  { sheetLayout: _, footerDates, replacesContent, keys, pointAxes, reported = [], ...typed }: SheetTable,
  palette: Palette,
  dataRef?: DataRef,
  known: TableKeys = firstKeys(model.table),
): { table: Table; spec?: ChartSpec; known: TableKeys } {
  const { type } = model.spec;
  const { sheetLayout: layout } = sheetTable(model);
  let table = withoutComputedDigits(typed);
  if (isScatterLike(type) && !hasPointX(table)) table = toPointTable(table, type, model.spec);
  const before: KnownTable = [model.table, known];
  const read: KnownTable = keys
    ? [table, keys]
    : recognisedTable(sheetTable(model), table, dataRef !== undefined);
  const now = dataRef ? read : withUnshownData(before, read, layout);
  const isRing = layout === "slices" && model.table.categories.length === 1;
  const moves = movesBetween(before, now, isRing);
  [table] = now;

  const spec = followTable(model.spec, moves);
  for (const { id, name } of model.table.series) {
    const now = table.series.find((each) => each.id === moves.series(id));
    if (now) renameGrowth(spec, { id: now.id, name }, now.name);
  }
  setOrRemove(spec, "series", carrySeriesSpecs(model, table, moves, palette));
  hideNewValues(spec, model, table, moves);
  hatchNewSeries(spec, model.table, table, moves);
  standAlone(spec, model, table);
  const keepsColor = ({ id }: TableSeries) => moves.series(id) === id || spec.series?.[id]?.color;
  if (type !== "gantt") tellNewSeriesApart({ table, spec }, table.series.filter(keepsColor), palette);
  if (dataRef) spec.data = { ...dataRef };
  if (pointAxes) followPointAxes(spec, pointAxes);
  table = withKeptFormats(model.table, table, moves);
  if (type === "harveyBall") {
    table = withBallShares(spec, table);
    showGivenNames(spec, model.table, table);
  } else table = inPercentOfChart(spec, table);
  useSheetFormats(spec, table);
  followCentre(spec, model.table, table, moves);
  if (type === "waterfall") {
    const written = table;
    table = keepTotals(model.table, written, moves);
    keepReported(spec, written, table, reported);
    carryTotalFill(spec, model, table, moves);
    hideStepSums(spec, model, table);
  }
  followFigures(spec, model, table, moves);
  if (type === "gantt") table = applyGanttTable(spec, model, table, moves, { footerDates, replacesContent });
  return { table, ...(!samePlain(spec, model.spec) && { spec }), known: now[1] };
}

/** The overrides of the series that remain. A new series is labelled like those before it. */
function carrySeriesSpecs(
  { table: previous, spec }: ChartModel,
  table: Table,
  moves: TableMoves,
  palette: Palette,
): Record<string, SeriesSpec> | undefined {
  const overrides = new Map(Object.entries(spec.series ?? {}));
  const isSameRow = ({ id }: { id: string }, row: number) =>
    moves.series(id) === id && table.series[row]?.id === id;
  if (previous.series.length === table.series.length && previous.series.every(isSameRow)) {
    return plainCopy(spec.series);
  }

  const positions = new Map(previous.series.map(({ id }, position) => [moves.series(id), position]));
  const formerSpecs = previous.series.map(({ id }) => overrides.get(id));
  const place = formerSpecs.at(-1)?.label?.place;
  // Nobody names a lone series, but several must be told apart.
  const wasLone = previous.series.length === 1 && table.series.length > 1 && place === "hidden";
  const withoutValues = formerSpecs.filter((former) => former?.values?.visible === false).length;
  const showsOneAlone = withoutValues > 0 && withoutValues >= previous.series.length - 1;
  const allShowFew =
    previous.series.length > 0 &&
    previous.series.every(({ id }, row) => hidesMostValues(spec, id, previous.values[row]));
  const likeOthers: SeriesSpec = {
    label: place && !wasLone ? { place } : undefined,
    values: showsOneAlone || allShowFew ? { visible: false } : undefined,
  };
  const carried = table.series.flatMap(({ id }) => {
    const position = positions.get(id) ?? -1;
    const former = formerSpecs[position];
    const own = wasLone && former ? { ...former, label: withoutPlace(former.label) } : former;
    const override = plainCopy(withoutUnset(position < 0 ? likeOthers : (own ?? {})));
    // A colour that only repeats the default of its position wasn't chosen, so the new default replaces it. In a
    // doughnut it may have been chosen for bars, whose defaults differ.
    const mayBeDefault = position >= 0 && spec.type !== "donut" && palette.length > 0;
    const usual = mayBeDefault && defaultSeriesColor(spec, palette, position).toLowerCase();
    if (typeof override.color === "string" && override.color.toLowerCase() === usual) delete override.color;
    return isEmptyRecord(override) ? [] : [[id, override] as const];
  });
  return carried.length > 0 ? Object.fromEntries(carried) : undefined;
}

/** Changes the spec in place: where the user shows only some of a series' values, new columns don't show theirs. */
function hideNewValues(
  spec: ChartSpec,
  { table: previous, spec: stored }: ChartModel,
  table: Table,
  moves: TableMoves,
): void {
  const known = new Set(previous.categories.map((_, index) => moves.category(index)));
  const added = [...table.categories.keys()].filter((index) => !known.has(index));
  for (const [row, { id }] of previous.series.entries()) {
    const present = moves.series(id);
    if (present === undefined || !hidesMostValues(stored, id, previous.values[row])) continue;
    for (const index of added) patchPointSpec(spec, pointKey(present, index), { label: { visible: false } });
  }
}

/** Changes the spec in place: in a forecast where all other series are hatched, so are new ones. */
function hatchNewSeries(
  spec: ChartSpec,
  previous: Table,
  { categories, series }: Table,
  moves: TableMoves,
): void {
  const kept = new Set(previous.series.map(({ id }) => moves.series(id)));
  const [others, added] = [true, false].map((isKept) => series.filter(({ id }) => kept.has(id) === isKept));
  for (const [index, name] of categories.entries()) {
    const patterns = new Set(others.map(({ id }) => spec.points?.[pointKey(id, index)]?.pattern));
    const [pattern] = patterns;
    if (!isForecast(name) || patterns.size !== 1 || !pattern) continue;
    for (const { id } of added) patchPointSpec(spec, pointKey(id, index), { pattern });
  }
}

/** Changes the spec in place: lines over columns become columns themselves when these are deleted. */
function standAlone(spec: ChartSpec, before: ChartModel, { series }: Table): void {
  const hasBars = (chart: ChartSpec, among: readonly TableSeries[]) =>
    among.some(({ id }) => seriesShape(chart, id) === "bar");
  const isLeft = series.length > 0 && hasBars(before.spec, before.table.series) && !hasBars(spec, series);
  if (!supportsComboSeries(spec) || !isLeft) return;
  for (const { id } of series) setSeriesShape(spec, id, undefined);
  leaveLinesBehind(spec, before.spec);
  // The axis was that of the deleted columns.
  leaveEndsBehind(spec);
}

/** True where the user shows only some of a series' values. */
function hidesMostValues({ points }: ChartSpec, seriesId: string, cells: readonly Cell[]): boolean {
  const hidden = cells.filter((_, index) => points?.[pointKey(seriesId, index)]?.label?.visible === false);
  return hidden.length > cells.length / 2;
}

function withoutPlace({ place: _, ...label }: SeriesLabelSpec = {}): SeriesLabelSpec | undefined {
  return isEmptyRecord(label) ? undefined : label;
}
