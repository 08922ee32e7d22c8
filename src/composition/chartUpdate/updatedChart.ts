// An agent's change of a chart. Two charts are built from its description, one from the old arguments and one from
// the new ones, and the stored chart takes over only what differs between them: all that its user has formatted by
// hand stays, whether or not an agent can say it.

import { plainCopy, samePlain } from "../../base/plainCopy";
import { withChange } from "../../base/withChange";
import type { ChartArgsResult } from "../../chartInput/chartArgsResult";
import { parseCreateChartInput } from "../../chartInput/chartInput";
import { CHART_INPUT_SCHEMA } from "../../chartInput/chartInputSchema";
import { CHART_INPUT_TYPES, type ChartInput, type ChartInputData } from "../../chartInput/chartInputTypes";
import { chartTableToInput } from "../../chartInput/chartTableToInput";
import { type Fields, fail } from "../../chartInput/inputChecks";
import { mergeChartArgs, modelToChartArgs } from "../../chartInput/modelToChartArgs";
import { sortCategoriesByValue } from "../../chartInput/valueSort";
import { forgetShareFormat } from "../../kernel/factory/chartOfType";
import { migrateChartModel } from "../../kernel/migrations/migrateChartModel";
import { followChartFontSize } from "../../kernel/model/chartFont";
import type { ChartModel, ChartSpec, GanttSpec, Table } from "../../kernel/model/chartModel";
import type { Palette } from "../../kernel/model/palette";
import { isEmptyRecord, patchSeriesSpec, setOrRemove, withoutUnset } from "../../kernel/model/specOverrides";
import { cutSides, widenedGanttCalendar, withRoomForMoved } from "../../kernel/values/ganttItems";
import { withComputedGrowth } from "../../kernel/values/growthTexts";
import { tellNewSeriesApart } from "../../kernel/values/newSeriesColors";
import { hasPointX } from "../../kernel/values/pointTable";
import { followTable, NO_MOVES } from "../../kernel/values/tableMoves";
import { notationFactor } from "../../sheetGrid/chartTable/notationChange";
import { keepTotals } from "../../sheetGrid/chartTable/waterfallTotals";
import { inTermsOf } from "./builtTerms";
import { annotationsToInput, keptAnnotations, withoutFormat } from "./keptAnnotations";
import { alignLooks, keepSeriesColors, removeFills, setSentColors, takeBackColors } from "./keptColors";
import { matchNames } from "./matches";
import { overNewData } from "./overNewData";
import {
  levelsInPercent,
  printsPercents,
  scaledAnnotation,
  withHeldPercents,
  withoutPercents,
} from "./percentages";
import { withNewNames } from "./renamedArgs";
import { sentAnnotations } from "./sentAnnotations";

export interface ChartUpdate extends ChartArgsResult {
  /** The chart's arguments after the update, for the next one. */
  args: Fields;
}

interface Refigured extends ChartUpdate {
  /** The new figures as they were sent. */
  sentValues: Table["values"];
}

interface UpdateOptions {
  /** Makes a chart of an input, in the style and frame of the stored one. */
  build(input: ChartInput): ChartArgsResult;
  palette: Palette;
}

/** Throws a sentence for the agent when the update can't be used. `storedInput` is what the chart was made from. */
export function updatedChart(
  chart: ChartModel,
  storedInput: Fields | undefined,
  update: Fields,
  options: UpdateOptions,
): ChartUpdate {
  const stored = withComputedGrowth(migrateChartModel(chart).model);
  if (stored.spec.type === "agenda") return updatedAgenda(stored, storedInput, update);
  const data = withoutUnset(Object.fromEntries(DATA_FIELDS.map((name) => [name, update[name]])));
  const looks = Object.fromEntries(Object.entries(update).filter(([name]) => !(name in data)));
  // Applied as two changes: manual formatting overrides the looks that new figures bring, but not those that the update
  // asks for.
  const refigured = isEmptyRecord(data)
    ? undefined
    : withNewFigures(withoutPercents(stored, update.table && update.unit), storedInput, data, options);
  if (Array.isArray(looks.annotations)) {
    const factor = levelsInPercent(refigured ?? stored) ? 0.01 : refigured ? sentFactor(refigured) : 1;
    looks.annotations = looks.annotations.map((each) => scaledAnnotation(each, factor));
  }
  const withLooks = (wanted: Fields) =>
    isEmptyRecord(wanted)
      ? refigured
      : withNewLooks(refigured ?? stored, refigured?.args ?? storedInput, wanted, options);
  const changed = withLooks(looks);
  if (!changed) fail("say what to change, for example title or table");
  const notes = changed === refigured ? changed.notes : [...(refigured?.notes ?? []), ...changed.notes];
  const withoutEffect: Record<string, unknown> = {};
  for (const name of Object.keys(looks)) {
    const isExplained = !(name in CHART_INPUT_SCHEMA.properties) || notes.some((note) => note.includes(name));
    if (isExplained) continue;
    const { [name]: _, ...others } = looks;
    const { table, spec } = withLooks(others) ?? stored;
    if (!samePlain([table, spec], [changed.table, changed.spec])) continue;
    notes.push(noEffectNote(name, update, changed.spec.subtitle?.text));
    // Or it would come with a later update that is about something else.
    withoutEffect[name] = storedInput?.[name];
  }
  const sort = update.sort ?? (storedInput ? storedInput.sort : "none");
  return { ...changed, notes: [...new Set(notes)], args: { ...changed.args, ...withoutEffect, sort } };
}

/** What the chart has multiplied the sent figures by: it may hold them in another unit, as 0.12 for 12%. */
function sentFactor({ table, spec, sentValues }: Refigured): number {
  const sent = { ...table, values: table.values.map((cells, row) => sentValues[row] ?? cells) };
  // The axis of a 100% chart counts in percent, whatever its cells hold.
  return hasPointX(table) || spec.type === "stackedBar100" ? 1 : notationFactor(spec, sent, table, NO_MOVES);
}

const DATA_FIELDS = ["chart_type", "table", "gantt", "records", "vega_lite", "label", "sort"];

function withNewFigures(
  stored: ChartModel,
  storedInput: Fields | undefined,
  update: Fields,
  { build, palette }: UpdateOptions,
): Refigured {
  const charted = modelToChartArgs(stored, storedInput);
  const before = buildFrom(stored, charted, charted, build);
  const isAsBuilt = samePlain(builtPart(stored.spec), builtPart(inTermsOf(stored, before)));
  const args = mergedArgs(stored, storedInput ?? (isAsBuilt ? {} : undefined), charted, update);
  const sent = buildFrom(stored, charted, args, build);
  const after = update.table ? withHeldPercents(stored, sent, update.table) : sent;

  const { moves, ...chart } = overNewData(stored, after, palette);
  keepSeriesColors(chart, stored);
  const old = { table: stored.table, spec: followTable(inTermsOf(stored, before), moves) };
  const now = { table: chart.table, spec: inTermsOf(chart, after) };
  alignLooks(chart.spec, old.spec, now.spec);
  chart.spec = isAsBuilt
    ? { ...now.spec, ...withoutUnset({ size: stored.spec.size }) }
    : refiguredSpec(chart.spec, old.spec, now.spec);
  if (isAsBuilt && !stored.table.formats) delete chart.table.formats;
  // Or the labels that only the new type has would be of another size than those that stay.
  if (!isAsBuilt && chart.spec.type !== stored.spec.type) followChartFontSize(chart.spec, stored.spec);
  const notes = after.notes.filter((note) => !before.notes.includes(note));
  if (stored.spec.annotations) {
    const kept = keptAnnotations(stored, moves, old, now);
    chart.spec.annotations = kept.annotations;
    notes.push(...kept.notes);
  }
  tellNewSeriesApart(chart, stored.table.series, palette);
  notes.push(...unlinked(chart, stored));
  showWholePlan(chart, stored);
  forgetShareFormat(chart.spec, stored.spec);
  return { ...chart, notes, facts: after.facts, args, sentValues: sent.table.values };
}

function withNewLooks(
  stored: ChartModel,
  storedInput: Fields | undefined,
  update: Fields,
  { build }: UpdateOptions,
): ChartUpdate {
  const charted = modelToChartArgs(stored, storedInput);
  const args = mergeChartArgs(charted, update);
  const after = buildFrom(stored, charted, args, build, update.annotations);
  // Figures that print as percentages have that unit already.
  const unit = update.unit === "%" && printsPercents(stored).some(Boolean) ? "%" : charted.unit;
  const before = buildFrom(stored, charted, { ...charted, unit, ...contraryLooks(update) }, build);

  const own = plainCopy(stored.spec);
  const [old, now] = [before, after].map((built) => inTermsOf(stored, built));
  const highlights = [charted.highlight, update.highlight];
  if (update.highlight !== undefined)
    for (const spec of [own, old]) removeFills(spec, stored.table, highlights);
  if (samePlain(update.colors, {})) takeBackColors(own, old, now, charted.colors);
  alignLooks(own, old, now);
  const spec = withChange(own, builtPart(old), builtPart(now));
  setSentColors(spec, inTermsOf(stored, after), update);
  if (own.formats?.value === "sheet" && update.unit === undefined) keepLabelFormats(spec, own);
  const notes = newNotes(after.notes, before.notes, update);
  if (update.annotations !== undefined) {
    const built = now.annotations ?? [];
    const printed = printsPercents(stored).every(Boolean) ? built.map(withoutFormat) : built;
    const sent = sentAnnotations(spec.annotations ?? [], printed);
    setOrRemove(spec, "annotations", sent.length > 0 ? sent : undefined);
  } else if (stored.spec.annotations) {
    const charts = [old, now].map((each) => ({ table: stored.table, spec: each }));
    spec.annotations = keptAnnotations(stored, NO_MOVES, charts[0], charts[1]).annotations;
  }
  return { table: stored.table, spec, notes, facts: after.facts, args };
}

/** Changes the spec in place: labels that print the cells as they were typed go on doing so. */
function keepLabelFormats(spec: ChartSpec, { labels }: ChartSpec): void {
  for (const family of ["totals", "segments", "points"] as const) {
    const label = spec.labels?.[family];
    if (label) setOrRemove(label, "format", labels?.[family]?.format);
  }
}

function noEffectNote(name: string, { value_axis, gridlines }: Fields, subtitle?: string): string {
  if (name === "unit" && subtitle) {
    return `unit changes nothing beside the subtitle "${subtitle}": send subtitle if that names another unit`;
  }
  if (name === "gridlines" && gridlines === true && !value_axis) {
    return "gridlines has no effect on this chart without value_axis: true";
  }
  return `${name} changes nothing on this chart: it looks like that already, or can't`;
}

/** Annotations that aren't sent are those of the stored chart. */
function buildFrom(
  stored: ChartModel,
  charted: ChartInputData,
  args: Fields,
  build: UpdateOptions["build"],
  annotations?: unknown,
): ChartArgsResult {
  const input = parseCreateChartInput({ ...args, annotations }, charted);
  if (input.chart_type === "waterfall" && input.table !== charted.table) {
    const columns = matchNames(stored.table.categories, input.table.categories);
    input.table = keepTotals(stored.table, input.table, { category: (index) => columns.indexOf(index) });
  }
  if (input.chart_type !== "custom") input.annotations ??= annotationsToInput(stored, input);
  return build(input);
}

/** Agents can't build agendas: what these say are the deck's sections. */
function updatedAgenda({ table, spec }: ChartModel, args: Fields = {}, update: Fields): ChartUpdate {
  const captions = { title: spec.title, subtitle: spec.subtitle, footnote: spec.footnote };
  for (const [name, text] of Object.entries(update)) {
    if (!(name in captions))
      fail(
        `an agenda shows the deck's sections; update_chart changes only its ${Object.keys(captions).join(", ")}`,
      );
    if (typeof text !== "string") fail(`${name} must be a string`);
  }
  const changed = Object.entries(captions).map(([name, caption]) => [
    name,
    name in update ? { ...caption, text: update[name] } : caption,
  ]);
  return {
    table,
    spec: { ...spec, ...withoutUnset(Object.fromEntries(changed)) },
    notes: [],
    facts: [],
    args,
  };
}

/** The chart's arguments after the update, including those that only the stored chart shows. */
function mergedArgs(
  stored: ChartModel,
  storedInput: Fields | undefined,
  charted: Fields & ChartInputData,
  update: Fields,
): Fields {
  const args: Record<string, unknown> = { ...mergeChartArgs(withNewNames(charted, update), update) };
  const type = CHART_INPUT_TYPES.find((each) => each === args.chart_type);
  const isConverted = type !== undefined && type !== stored.spec.type && type !== "gantt";
  const hasData = ["table", "gantt", "records"].some((name) => name in update);
  if (isConverted && !hasData && stored.spec.type !== "gantt") {
    args.table = chartTableToInput(stored.table, stored.spec, storedInput, type);
    args.records = undefined;
  }
  if ("table" in update && !("sort" in update) && !isSortedByValue(charted, storedInput)) args.sort = "none";
  return args;
}

/** Whether new figures should be sorted again. A chart in any other order has it from its user. */
function isSortedByValue(charted: Fields & ChartInputData, storedInput: Fields | undefined): boolean {
  if (!storedInput || storedInput.sort === "none" || !charted.table) return false;
  const input = parseCreateChartInput(
    { ...charted, sort: storedInput.sort, annotations: undefined },
    charted,
  );
  if (input.chart_type === "gantt" || input.chart_type === "custom") return false;
  return sortCategoriesByValue(input) === input;
}

/**
 * Looks for the rebuilt old chart: an axis that the update shows is hidden there, whatever the stored arguments
 * contain, as the user may have hidden it since.
 */
function contraryLooks({ value_axis, gridlines, value_labels, legend }: Fields): Fields {
  const contrary = (flag: unknown) => (typeof flag === "boolean" ? !flag : undefined);
  return withoutUnset({
    value_axis: contrary(value_axis),
    gridlines: contrary(gridlines),
    value_labels: contrary(value_labels),
    legend: legend && (legend === "none" ? "right" : "none"),
  });
}

/** New figures alone change no look that the user has chosen, and bring none that the chart hasn't. */
function refiguredSpec(stored: ChartSpec, before: ChartSpec, after: ChartSpec): ChartSpec {
  const [old, now] = [before, after].map(builtPart);
  // Number formats that the user hasn't changed have the decimals of the new figures.
  const wholes = ["formats", "format"];
  const spec = withChange(stored, old, now, { keepsOwn: true, addsNone: before.type === after.type, wholes });
  // New series and points do need looks, and the marks of a plan are sent with its dates.
  for (const name of ["series", "points", "gantt"] as const) {
    // Where the user's totals look like the steps between them, so do new ones.
    const addsNone = name === "points" && !stored.points && old.points !== undefined;
    setOrRemove(spec, name, withChange(stored[name], old[name], now[name], { keepsOwn: true, addsNone }));
  }
  // The name of a new series stands where those of the others do.
  for (const [id, { shape }] of Object.entries(now.series ?? {})) {
    const others = Object.keys(old.series ?? {}).filter((other) => now.series?.[other]?.shape === shape);
    if (others.length === 0 || old.series?.[id] || before.type !== after.type) continue;
    const labels = others.map((other) => spec.series?.[other]?.label);
    patchSeriesSpec(spec, id, { label: labels.findLast((label) => label?.place !== "hidden") });
  }
  return spec;
}

/** The part of a spec that an input decides. If nobody has changed any of it, the updated chart equals a new one. */
function builtPart({ annotations: _annotations, size: _size, ...spec }: ChartSpec): ChartSpec {
  return spec;
}

/** Leaves out notes that the old chart had too, unless the update is about them. */
function newNotes(notes: readonly string[], old: readonly string[], update: Fields): string[] {
  const isAbout = (note: string) => Object.keys(update).some((name) => note.includes(name));
  return notes.filter((note) => !old.includes(note) || isAbout(note));
}

/** Changes the spec in place: figures that an agent has set would be overwritten by those of the linked sheet. */
function unlinked({ table, spec }: ChartModel, stored: ChartModel): string[] {
  if (spec.data?.kind !== "gsheet" || samePlain(table.values, stored.table.values)) return [];
  spec.data = { kind: "embedded" };
  return ["the chart had its figures from a linked Google Sheet; it has now its own, and the link is gone"];
}

/** Changes the spec in place: where the calendar had room for every activity, it has so for new ones and new marks. */
function showWholePlan({ table, spec: { gantt } }: ChartModel, stored: ChartModel): void {
  if (!gantt?.calendar) return;
  const before = { ...stored.spec.gantt, calendar: gantt.calendar };
  const { start, end } = gantt.calendar;
  const known = markedDays(before);
  const showsMarks = markedDays(gantt).every((day) => known.includes(day) || (day >= start && day <= end));
  gantt.calendar = showsMarks
    ? withRoomForMoved(table, gantt, { table: stored.table, gantt: before }).calendar
    : widenedGanttCalendar(table, gantt, cutSides(stored.table, before));
}

/** The days of date lines and shades. */
function markedDays({ footer, shades = [] }: GanttSpec): string[] {
  const lines = footer?.milestones ?? [];
  return [...lines.map(({ date }) => date), ...shades.flatMap(({ from, to }) => [from, to])];
}
