import { plainCopy, samePlain } from "../../base/plainCopy";
import { withChange } from "../../base/withChange";
import { axisLabelsVisible } from "../../chart/layout/axisParts";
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
  type Table,
} from "../../kernel/model/chartModel";
import { defaultSeriesSlot, type Palette, seriesColor } from "../../kernel/model/palette";
import { patchSeriesSpec, setOrRemove, withoutUnset } from "../../kernel/model/specOverrides";
import { tellNewSeriesApart } from "../../kernel/values/newSeriesColors";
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

  const filled = withTypedData(retyped, update, options, input, stored.spec.type);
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
 * As by the menu of chart types, in the same frame. A chart that an agent has made looks like a new one of its next type,
 * with what was changed by hand in single series and points. Target lines stay.
 */
function ofType(stored: ChartModel, type: ChartType, build: Build, input?: Fields): ChartModel {
  const built = (chart: ChartModel) => {
    // Columns without an axis have their values as labels. Lines that they become have an axis, unless they have these, too.
    const isLineOnAxis = chart.spec.type === "line" && axisLabelsVisible(chart.spec.axes?.y);
    const hasAxis = isLineOnAxis && (chart === stored || !input?.value_labels);
    const made = hasAxis ? { ...input, value_axis: undefined } : input;
    return builtLike(chart, modelToChartArgs(chart, made), build).spec;
  };
  const before = built(stored);
  const withLooks = (chart: ChartModel, plain: ChartModel): ChartModel => {
    const { annotations = [] } = chart.spec;
    const levels = (stored.spec.annotations ?? []).filter(
      (each) => !isAnchoredAnnotation(each) && !annotations.some((other) => samePlain(each, other)),
    );
    const all = plainCopy([...annotations, ...levels]);
    const after = built(chart);
    // What was changed by hand in the present type, or in a former one.
    const hasOwn = !samePlain(singleLooks(stored.spec), singleLooks(before));
    const cameBack = !samePlain(singleLooks(chart.spec), singleLooks(plain.spec));
    const spec = withoutUnset({
      ...(isAsBuilt(stored.spec, before) ? after : chart.spec),
      ...(cameBack && { series: { ...after.series, ...chart.spec.series } }),
      ...(hasOwn && singleLooks(chart.spec)),
      annotations: all.length > 0 ? all : undefined,
    });
    updateArrows(spec, before.annotations, after.annotations);
    return { ...chart, spec };
  };
  const { table, spec } = chartOfType(stored, type, withLooks);
  // The slices of a ring are a series without a name.
  if (stored.spec.type === "donut" && !stored.table.categories[0])
    table.series = table.series.map((series) => ({ ...series, name: "" }));
  return { table, spec: withoutUnset({ ...spec, size: stored.spec.size }) };
}

/** What differs from series to series, and from point to point. */
const singleLooks = ({ series, points }: ChartSpec) => ({ series, points });
/** Whether a chart looks like a new one, but for single series and points. */
const isAsBuilt = (spec: ChartSpec, built: ChartSpec) =>
  samePlain({ ...builtPart(spec), ...singleLooks(built) }, builtPart(built));

/** New data is typed into the datasheet. Looks that nobody has changed by hand are then those of a new chart. */
function withTypedData(
  stored: ChartModel,
  update: Fields,
  { build, palette }: UpdateOptions,
  input: Fields | undefined,
  formerType: ChartType,
): Omit<FilledChart, "notes"> {
  const typed = applyTableToChart(stored, sentTable(stored, update, build, input), palette);
  const moves = movesBetween([stored.table, firstKeys(stored.table)], [typed.table, typed.known]);
  const table = { ...typed.table };
  const model = { table, spec: typed.spec ?? stored.spec };
  const [charted, args] = [stored, model].map((chart) => modelToChartArgs(chart, input));
  const before = builtLike(stored, charted, build).spec;
  const after = builtLike(model, args, build).spec;
  const isNewType = formerType !== stored.spec.type;
  // Slices are no series: a chart that becomes a ring, or was one, has only new ones.
  const isRetypedRing = isNewType && [formerType, stored.spec.type].includes("donut");
  const known = isRetypedRing ? [] : stored.table.series;

  // New series would change the colours of the others, and a new name those that were sent for the old one. A highlight
  // whose place has left the data goes with it.
  const sizeOf = ({ series, categories }: Table) => series.length * categories.length;
  const isRecolored =
    (known.length > 0 && table.series.length > known.length) ||
    !samePlain(singleLooks(stored.spec), singleLooks(before)) ||
    (sizeOf(table) >= sizeOf(stored.table) &&
      !samePlain([charted.highlight, charted.colors], [args.highlight, args.colors]));
  const wasBuilt = isAsBuilt(stored.spec, before);
  const isBuilt = wasBuilt && !isRecolored;
  const { size, annotations } = model.spec;
  const looks = {
    ...(isBuilt ? builtPart(after) : withFormats(model.spec, before, after)),
    ...(wasBuilt && { axes: after.axes }),
  };
  const spec = plainCopy(withoutUnset({ ...looks, size, annotations }));
  if (isBuilt && !stored.table.formats) delete table.formats;
  const arrows = (before.annotations ?? []).flatMap((each) => movedAnnotation(each, moves) ?? []);
  updateArrows(spec, arrows, after.annotations);
  // A lone series of points is named nowhere.
  if (spec.type === "scatter" && stored.table.series.length === 1 && table.series.length > 1) {
    setOrRemove(spec, "legend", after.legend);
    for (const { id } of table.series) patchSeriesSpec(spec, id, { label: after.series?.[id]?.label });
  }
  // Series that move keep the colours of the places at which they stood. In a new type, they take those of their new places,
  // unless one of them would look like a line over the columns.
  const colors = table.series.map(({ id }) => seriesColor(spec, table, id, palette));
  const areApart = new Set(colors).size === colors.length;
  for (const [row, { id }] of isNewType && areApart ? [] : table.series.entries()) {
    const place = known.findIndex((each) => each.id === id);
    if (place < 0 || place === row) continue;
    patchSeriesSpec(spec, id, {
      color: stored.spec.series?.[id]?.color ?? { accent: defaultSeriesSlot(stored.spec, place) },
    });
  }
  if (charted.highlight !== undefined && (!isNewType || spec.type === "donut"))
    paleNewSeries(spec, table, known, after);
  tellNewSeriesApart({ table, spec }, known, palette);
  return { table, spec, args, moves };
}

/** Beside a highlighted series, new ones are as pale as in a new chart, each in a grey of its own. */
function paleNewSeries(spec: ChartSpec, { series }: Table, known: Table["series"], usual: ChartSpec): void {
  const pale = series.map(({ id }) => usual.series?.[id]?.color);
  const taken = known.map(({ id }) => spec.series?.[id]?.color);
  for (const [row, { id }] of series.entries()) {
    if (!pale[row] || known.some((each) => each.id === id)) continue;
    const color = [pale[row], ...pale].find((each) => !taken.some((other) => samePlain(each, other)));
    patchSeriesSpec(spec, id, { color });
    taken.push(color);
  }
}

/** Number formats that the user hasn't changed have the decimals of the new figures. */
function withFormats(stored: ChartSpec, before: ChartSpec, after: ChartSpec): ChartSpec {
  const [own, old, now] = [stored, before, after].map(({ formats, labels }) => ({ formats, labels }));
  const options = { keepsOwn: true, addsNone: true, wholes: ["formats", "format"] };
  return { ...stored, ...withChange(own, old, now, options) };
}
