// An agent's change of a chart, in two steps. Its type changes as by the menu, new data is typed into its datasheet. For
// new looks, two charts are built, one without them and one with them, and the stored chart takes over only what
// differs between them: all that its user has formatted by hand stays, whether or not an agent can say it.
// `npm run counts -- agentCharts` tells how many changes come out as they are meant: run it before and after yours.

import { fieldsOf } from "../../base/fieldsOf";
import { plainCopy, samePlain } from "../../base/plainCopy";
import { withChange } from "../../base/withChange";
import type { ChartArgsResult } from "../../chartInput/chartArgsResult";
import { ringNotes } from "../../chartInput/chartArgsToModel";
import { parseCreateChartInput } from "../../chartInput/chartInput";
import { CHART_INPUT_SCHEMA } from "../../chartInput/chartInputSchema";
import { CHART_INPUT_TYPES, type ChartInput, type ChartInputData } from "../../chartInput/chartInputTypes";
import { NOTHING_TO_COMPARE } from "../../chartInput/growthAnnotations";
import { type Fields, fail, optionalText } from "../../chartInput/inputChecks";
import { mergeChartArgs, modelToChartArgs } from "../../chartInput/modelToChartArgs";
import { chartOfType } from "../../kernel/factory/chartOfType";
import { migrateChartModel } from "../../kernel/migrations/migrateChartModel";
import {
  type Annotation,
  type ChartModel,
  type ChartSpec,
  type ChartType,
  cellNumber,
  isAnchoredAnnotation,
  pointKeyIndex,
  pointKeySeriesId,
  type Table,
  takesAnnotations,
} from "../../kernel/model/chartModel";
import { smallFigureDecimals } from "../../kernel/model/numberFormat";
import { defaultSeriesSlot, type Palette } from "../../kernel/model/palette";
import { isSecondaryLineSeries } from "../../kernel/model/seriesSettings";
import {
  isEmptyRecord,
  patchPointSpec,
  patchSeriesSpec,
  setOrRemove,
  withoutUnset,
} from "../../kernel/model/specOverrides";
import { showsAnnotation } from "../../kernel/values/anchorValues";
import { cutSides, ganttRowItems, widenedGanttCalendar } from "../../kernel/values/ganttItems";
import { withComputedGrowth } from "../../kernel/values/growthTexts";
import { isScatterLike } from "../../kernel/values/pointTable";
import { followTable, movedAnnotation, NO_MOVES, type TableMoves } from "../../kernel/values/tableMoves";
import { applyTableToChart } from "../../sheetGrid/chartTable/applyTable";
import { figuresOf } from "../../sheetGrid/chartTable/figures";
import { notationFactor } from "../../sheetGrid/chartTable/notationChange";
import { firstKeys, movesBetween } from "../../sheetGrid/chartTable/tableKeys";
import { levelsInPercent, scaledAnnotation, toldAnnotations, toldTable } from "./presentInput";
import { isSameAnnotation, sentAnnotations } from "./sentAnnotations";
import { sentTable } from "./sentTable";
import { inSentUnit } from "./sentUnit";

export interface ChartUpdate extends ChartArgsResult {
  /** The chart's arguments after the update, for the next one. */
  args: Fields;
}

interface UpdateOptions {
  /** Makes a chart of an input, in the style and frame of the stored one. */
  build(input: ChartInput): ChartArgsResult;
  palette: Palette;
}

/** The looks of a plan come with its data, in `gantt`. */
const DATA_FIELDS = ["chart_type", "table", "records", "sort"];

/** Throws a sentence for the agent when the update can't be used. `storedInput` is what the chart was made from. */
export function updatedChart(
  chart: ChartModel,
  storedInput: Fields | undefined,
  given: Fields,
  options: UpdateOptions,
): ChartUpdate {
  const stored = withComputedGrowth(migrateChartModel(chart).model);
  if (stored.spec.type === "agenda") return updatedAgenda(stored, storedInput, given);
  if (isEmptyRecord(given)) fail("say what to change, for example title or table");
  const [target, update] = inSentUnit(stored, given, storedInput);
  const charted = modelToChartArgs(stored, storedInput);
  const known = builtLike(stored, charted, charted, options.build).notes;

  const filled = withNewData(target, update, options, storedInput);
  const looks = Object.fromEntries(Object.entries(update).filter(([name]) => !DATA_FIELDS.includes(name)));
  if (Array.isArray(looks.annotations) && levelsInPercent(filled))
    looks.annotations = looks.annotations.map((each) => scaledAnnotation(each, 0.01));
  const changed = withNewLooks(filled, looks, options.build);
  const isNews = (note: string) =>
    !known.includes(note) || Object.keys(looks).some((name) => note.includes(name));
  const notes = [...filled.notes, ...droppedNotes(stored, filled), ...changed.notes.filter(isNews)];

  const sort = update.sort ?? (storedInput ? storedInput.sort : "none");
  const next: Record<string, unknown> = { ...changed.args, sort };
  for (const name of Object.keys(looks)) {
    const isExplained = !(name in CHART_INPUT_SCHEMA.properties) || notes.some((note) => note.includes(name));
    if (isExplained || name === "gantt") continue;
    const { [name]: _, ...others } = looks;
    const subtitle = changed.spec.subtitle?.text;
    if (samePlain(withNewLooks(filled, others, options.build).spec, changed.spec)) {
      if (name in given) notes.push(noEffectNote(name, update, subtitle));
      // Or it would come with a later update that is about something else.
      next[name] = storedInput?.[name];
    } else if (name === "unit" && subtitle && ![looks.unit, looks.subtitle].includes(subtitle))
      notes.push(`the subtitle "${subtitle}" stays: send subtitle if that names another unit`);
  }
  const facts = factsOf(changed, filled.args, options.build);
  return { ...changed, facts, notes: [...new Set(notes)], args: next };
}

/** A chart with its new data, in its old looks. */
interface FilledChart extends ChartModel {
  /** What would make this chart anew. */
  args: Fields & ChartInputData;
  moves: TableMoves;
  notes: string[];
}

/** The first step. */
function withNewData(
  stored: ChartModel,
  update: Fields,
  { build, palette }: UpdateOptions,
  input?: Fields,
): FilledChart {
  const wanted = update.chart_type ?? (update.vega_lite ? "custom" : stored.spec.type);
  const type = CHART_INPUT_TYPES.find((each) => each === wanted);
  const isNewType = type !== stored.spec.type;
  // Their data has a form of its own, which other types can't take over cell by cell.
  const isOfMany = stored.spec.type !== "donut" && stored.table.series.length > 1;
  const ownForms = ["gantt", "custom", update.table && isOfMany ? "donut" : ""];
  const hasOwnForm = ownForms.some((each) => each === type || each === stored.spec.type);
  const arePoints = stored.spec.type === "bubble" && type !== "scatter";
  if (!type || (isNewType && (hasOwnForm || arePoints))) {
    const charted = modelToChartArgs(stored, input);
    const merged = mergeChartArgs(charted, update);
    const built = build(parseCreateChartInput(merged, charted));
    return { ...built, args: modelToChartArgs(built, merged), moves: NO_MOVES };
  }
  const retyped = isNewType ? ofType(stored, type) : stored;
  const notes = isNewType ? ringNotes(type, retyped.table) : [];
  if (!["table", "gantt", "records", "sort"].some((name) => update[name] !== undefined))
    return { ...retyped, args: modelToChartArgs(retyped, input), moves: NO_MOVES, notes };

  const filled = withTypedData(retyped, update, { build, palette }, input);
  // Figures that an agent has set would be overwritten by those of the linked sheet.
  if (filled.spec.data?.kind === "gsheet" && !samePlain(filled.table.values, stored.table.values)) {
    filled.spec.data = { kind: "embedded" };
    notes.push(
      "the chart had its figures from a linked Google Sheet; it has now its own, and the link is gone",
    );
  }
  return { ...filled, notes };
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
  const before = builtLike(stored, charted, charted, build).spec;
  const after = builtLike(model, args, args, build).spec;

  // New series would change the colours of the others, and a new name those that were sent for the old one.
  const isRecolored =
    table.series.length > stored.table.series.length ||
    !samePlain([charted.highlight, charted.colors], [args.highlight, args.colors]);
  const isAsBuilt = !isRecolored && samePlain(builtPart(stored.spec), builtPart(before));
  const { size, annotations } = model.spec;
  const looks = isAsBuilt ? builtPart(after) : withFormats(plainCopy(model.spec), before, after);
  const spec = withoutUnset({ ...looks, size, annotations: plainCopy(annotations) });
  if (isAsBuilt && !stored.table.formats) delete table.formats;
  if (!isAsBuilt) followDecimals(spec, stored, table);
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

/** As by the menu of chart types, in the same frame. */
function ofType(stored: ChartModel, type: ChartType): ChartModel {
  const { table, spec } = chartOfType(stored, type);
  // The slices of a ring are a series without a name.
  if (stored.spec.type === "donut" && !stored.table.categories[0])
    table.series = table.series.map((series) => ({ ...series, name: "" }));
  const { size, annotations = [] } = stored.spec;
  const arrows = (spec.annotations ?? []).filter(isAnchoredAnnotation);
  // Target lines and breaks that an axis of shares can't show are kept for the way back.
  const kept = [...arrows, ...annotations.filter((each) => !isAnchoredAnnotation(each))];
  return { table, spec: withoutUnset({ ...spec, size, annotations: kept.length > 0 ? kept : undefined }) };
}

/** The chart that the arguments make, with the places of the given one, and its annotations where none are sent. */
function builtLike(
  model: ChartModel,
  charted: ChartInputData,
  args: Fields,
  build: UpdateOptions["build"],
  annotations?: unknown,
): ChartArgsResult {
  const input = parseCreateChartInput({ ...args, annotations }, charted);
  if (input.chart_type !== "custom") input.annotations ??= toldAnnotations(model);
  const result = build(input);
  return { ...result, spec: withStoredPlaces(model, result) };
}

/** The second step. */
function withNewLooks(
  { table, spec, args }: FilledChart,
  looks: Fields,
  build: UpdateOptions["build"],
): ChartUpdate {
  const chart = { table, spec };
  const merged = mergeChartArgs(args, looks);
  const after = builtLike(chart, args, merged, build, looks.annotations);
  const contrary = builtLike(chart, args, { ...args, ...contraryLooks(looks, args, chart) }, build);
  return { ...after, table, spec: restyled(chart, contrary.spec, after.spec, looks), args: merged };
}

/** What an agent is told of the figures. It reads percentages in percent. */
function factsOf(chart: ChartUpdate, charted: ChartInputData, build: UpdateOptions["build"]): string[] {
  if (!levelsInPercent(chart)) return chart.facts;
  const told = { table: toldTable(chart), annotations: toldAnnotations(chart), unit: "%" };
  return build(parseCreateChartInput({ ...chart.args, ...told }, charted)).facts;
}

/** The spec of a built chart with the ids and places that its data has in the stored one. */
function withStoredPlaces({ table, spec }: ChartModel, built: ChartModel): ChartSpec {
  const moves = movesBetween([built.table, firstKeys(built.table)], [table, firstKeys(table)]);
  const itemKey = (key: string) => {
    const row = built.table.series.findIndex(({ id }) => id === pointKeySeriesId(key));
    const kind = built.spec.gantt?.columns?.[pointKeyIndex(key)]?.kind === "milestone" ? "milestone" : "bar";
    return ganttRowItems(table, spec.gantt, row).find((item) => item.kind === kind)?.key;
  };
  const now = followTable(built.spec, spec.type === "gantt" ? { ...moves, point: itemKey } : moves);
  const series = Object.entries(now.series ?? {}).map(([id, each]) => [moves.series(id) ?? id, each]);
  return { ...now, ...(now.series && { series: Object.fromEntries(series) }) };
}

/**
 * Changes the spec in place: from a figure that is now negative, a change is no percentage, and in another unit it is
 * printed otherwise.
 */
function updateArrows(
  { annotations = [], formats }: ChartSpec,
  before: Annotation[] = [],
  after: Annotation[] = [],
): void {
  for (const each of annotations) {
    const [old, now] = [before, after].map((built) => {
      const twin = built.find((other) => isSameAnnotation(each, other));
      return twin?.type === "delta" ? twin : undefined;
    });
    if (each.type !== "delta" || !now) continue;
    if (now.mode === "abs" && old?.mode !== "abs") each.mode = "abs";
    // Where labels print the cells as they were typed, so do arrows.
    if (formats?.value === "sheet") continue;
    if (old && each.label && samePlain(each.label.format, old.label?.format))
      setOrRemove(each.label, "format", now.label?.format);
  }
}

/** Changes the spec in place: with fixed decimals, labels would print 4,745 as "5" when it comes in thousands. */
function followDecimals(spec: ChartSpec, before: ChartModel, table: Table): void {
  const factor = notationFactor(figuresOf(spec, before.table).y, figuresOf(spec, table).y);
  const rows = table.values.filter((_, row) => !isSecondaryLineSeries(spec, table.series[row].id));
  const needed = smallFigureDecimals(rows.flat().map(cellNumber));
  const { formats, labels, series = {} } = spec;
  const ofSeries = Object.values(series).map(({ values }) => values?.format);
  for (const format of factor === 1 ? [] : [formats?.value, labels?.segments?.format, ...ofSeries]) {
    if (typeof format !== "object" || format.decimals === undefined || format.magnitude) continue;
    format.decimals = factor < 1 ? Math.max(format.decimals, needed) : Math.min(format.decimals, needed);
  }
}

/** The looks of a chart after an update. `before` and `after` are those of the charts built without and with it. */
function restyled(chart: ChartModel, before: ChartSpec, after: ChartSpec, looks: Fields): ChartSpec {
  const { table, spec: own } = chart;
  const [stored, old, now] = [own, before, after].map(plainCopy);
  // What is asked for now is meant for the present figures.
  if (!isEmptyRecord(looks)) delete stored.chosen;
  // A new highlight is made of fills, which any others would paint over.
  for (const each of looks.highlight === undefined ? [] : [stored, old])
    for (const key of Object.keys(each.points ?? {})) patchPointSpec(each, key, { fill: undefined });
  // Where the other series have no colours of their own, one that is taken back leaves none.
  if (samePlain(looks.colors, {}) && table.series.some(({ id }) => !own.series?.[id]?.color))
    for (const each of Object.values(now.series ?? {})) delete each.color;
  // Figures that print as they were typed, and labels that print them as the chart does, go on doing so.
  const printsCells = own.formats?.value === "sheet" && looks.unit === undefined;
  const keepsFormat = (family: "totals" | "segments" | "points") =>
    printsCells || (!own.labels?.[family]?.format && looks.line_series === undefined);
  // An axis without a record of its labels doesn't show any, and would with one.
  const isHidden = !own.axes?.y?.labels;
  for (const { formats, axes, labels } of [old, now]) {
    if (printsCells) delete formats?.value;
    if (printsCells || (isHidden && !looks.value_axis)) delete axes?.y?.labels?.format;
    for (const family of ["totals", "segments", "points"] as const)
      if (keepsFormat(family)) delete labels?.[family]?.format;
  }
  const spec = withChange(stored, builtPart(old), builtPart(now), { wholes: ["share"] });
  const { gantt, axes } = spec;
  if (printsCells && isHidden && axes?.y?.labels) axes.y.labels.format = "sheet";
  if (gantt?.calendar && !samePlain(gantt.footer, own.gantt?.footer))
    gantt.calendar = widenedGanttCalendar(table, gantt, cutSides(table, own.gantt ?? {}));
  if (looks.annotations !== undefined) {
    const sent = sentAnnotations(own.annotations, now.annotations, levelsInPercent(chart));
    setOrRemove(spec, "annotations", sent.length > 0 ? sent : undefined);
  }
  updateArrows(spec, before.annotations, after.annotations);
  return spec;
}

/** The part of a spec that an input decides. */
function builtPart({
  annotations: _annotations,
  size: _size,
  chosen: _chosen,
  former: _former,
  ...spec
}: ChartSpec): ChartSpec {
  return spec;
}

/** Differs from every colour that a chart is given. */
const NO_COLOR = "#010203";

/**
 * Looks for the chart built without the update: an axis that the update shows is hidden there, whatever the stored
 * arguments contain, as the user may have hidden it since.
 */
function contraryLooks(looks: Fields, args: Fields & ChartInputData, chart: ChartModel): Fields {
  const contrary = (flag: unknown) => (typeof flag === "boolean" ? !flag : undefined);
  // The slices of a ring are categories for agents.
  const series = chart.table.series.map(({ name }) => name).filter(Boolean);
  const highlights = [args.highlight, looks.highlight].map(fieldsOf);
  const named = highlights.flatMap((each) => [each.series, each.categories].flat());
  const isRecolored = looks.highlight !== undefined && series.some((name) => named.includes(name));
  const colored = [...Object.keys(fieldsOf(looks.colors)), ...(isRecolored ? series : [])];
  const others = Object.fromEntries(colored.map((name) => [name, NO_COLOR]));
  return withoutUnset({
    value_axis: contrary(looks.value_axis),
    gridlines: contrary(looks.gridlines),
    value_labels: contrary(looks.value_labels),
    legend: looks.legend && (looks.legend === "none" ? "right" : "none"),
    colors: colored.length > 0 ? { ...fieldsOf(args.colors), ...others } : undefined,
  });
}

function noEffectNote(name: string, { value_axis, gridlines }: Fields, subtitle?: string): string {
  if (name === "unit" && subtitle)
    return `unit changes nothing beside the subtitle "${subtitle}": send subtitle if that names another unit`;
  if (name === "gridlines" && gridlines === true && !value_axis)
    return "gridlines has no effect on this chart without value_axis: true";
  return `${name} changes nothing on this chart: it looks like that already, or can't`;
}

/** Agents can't build agendas: what these say are the deck's sections. */
function updatedAgenda({ table, spec }: ChartModel, args: Fields = {}, update: Fields): ChartUpdate {
  const next = { ...spec };
  for (const [name, text] of Object.entries(update)) {
    const caption =
      (["title", "subtitle", "footnote"] as const).find((each) => each === name) ??
      fail("an agenda shows the deck's sections; update_chart changes only its title, subtitle, footnote");
    next[caption] = { ...spec[caption], text: optionalText(text, name) };
  }
  return { table, spec: next, notes: [], facts: [], args };
}

/** A note for each annotation that has no place on the new data, or isn't shown by the new type. */
function droppedNotes(stored: ChartModel, { table, spec, moves }: FilledChart): string[] {
  const { annotations = [] } = stored.spec;
  if (!takesAnnotations(spec)) {
    const note = `annotations do not apply to a ${spec.type} chart; hidden until it has another type`;
    return annotations.length > 0 && takesAnnotations(stored.spec) ? [note] : [];
  }
  return annotations.flatMap((annotation) => {
    const isAnchored = isAnchoredAnnotation(annotation);
    const ends = isAnchored ? [annotation.from, annotation.to] : [];
    const place = ends.map(({ categoryIndex }) => stored.table.categories[categoryIndex]).join("→");
    const name = `${annotation.type} annotation (${place || "axis"})`;
    const moved = movedAnnotation(annotation, moves);
    if (!moved)
      return `Dropped ${name}: its series or category is not in the new data. Send annotations to place it anew.`;
    const isDrawn = (chart: ChartModel, each: Annotation) =>
      !(isAnchored && isScatterLike(chart.spec.type)) && showsAnnotation(chart.table, chart.spec, each);
    if (!isDrawn(stored, annotation) || isDrawn({ table, spec }, moved)) return [];
    return `Hidden ${name}: ${isScatterLike(spec.type) ? `${spec.type} charts don't draw it.` : NOTHING_TO_COMPARE}`;
  });
}
