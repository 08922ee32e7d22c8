// An agent's change of a chart, in two steps. `newData.ts` changes its type as by the menu, and types new data into its
// datasheet. For new looks, `newLooks.ts` builds two charts, one without them and one with them, and the stored chart
// takes over only what differs between them: all that its user has formatted by hand stays, whether or not an agent can
// say it.
// `npm run counts -- agentCharts` tells how many changes come out as they are meant: run it before and after yours.

import { samePlain } from "../../base/plainCopy";
import type { ChartArgsResult } from "../../chartInput/chartArgsResult";
import { parseCreateChartInput } from "../../chartInput/chartInput";
import { CHART_INPUT_SCHEMA } from "../../chartInput/chartInputSchema";
import type { ChartInputData } from "../../chartInput/chartInputTypes";
import { NOTHING_TO_COMPARE } from "../../chartInput/growthAnnotations";
import { type Fields, fail, optionalText } from "../../chartInput/inputChecks";
import { modelToChartArgs } from "../../chartInput/modelToChartArgs";
import { migrateChartModel } from "../../kernel/migrations/migrateChartModel";
import {
  type Annotation,
  type ChartModel,
  isAnchoredAnnotation,
  takesAnnotations,
} from "../../kernel/model/chartModel";
import { isEmptyRecord } from "../../kernel/model/specOverrides";
import { showsAnnotation } from "../../kernel/values/anchorValues";
import { withComputedGrowth } from "../../kernel/values/growthTexts";
import { isScatterLike } from "../../kernel/values/pointTable";
import { movedAnnotation } from "../../kernel/values/tableMoves";
import { unitIn } from "../../sheetGrid/units";
import { type Build, builtLike } from "./builtChart";
import { type FilledChart, type UpdateOptions, withNewData } from "./newData";
import { withNewLooks } from "./newLooks";
import { levelsInPercent, scaledAnnotation, toldAnnotations, toldTable } from "./presentInput";
import { inSentUnit } from "./sentUnit";

export interface ChartUpdate extends ChartArgsResult {
  /** The chart's arguments after the update, for the next one. */
  args: Fields;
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
  const { build } = options;
  const stored = withComputedGrowth(migrateChartModel(chart).model);
  if (stored.spec.type === "agenda") return updatedAgenda(stored, storedInput, given);
  if (isEmptyRecord(given)) fail("say what to change, for example title or table");
  const [target, update] = inSentUnit(stored, given, storedInput);
  const filled = withNewData(target, update, options, storedInput);
  const looks = looksIn(update, filled);
  const changed = withNewLooks(filled, looks, options);

  const charted = modelToChartArgs(stored, storedInput);
  const known = builtLike(stored, charted, build).notes;
  const isNews = (note: string) =>
    !known.includes(note) || Object.keys(looks).some((name) => note.includes(name));
  const notes = [...filled.notes, ...droppedNotes(stored, filled), ...changed.notes.filter(isNews)];
  const sort = update.sort ?? (storedInput ? storedInput.sort : "none");
  const args: Record<string, unknown> = { ...changed.args, sort };
  const subtitle = changed.spec.subtitle?.text;
  for (const name of Object.keys(looks)) {
    const isExplained = !(name in CHART_INPUT_SCHEMA.properties) || notes.some((note) => note.includes(name));
    if (isExplained || name === "gantt") continue;
    const { [name]: _, ...others } = looks;
    if (samePlain(withNewLooks(filled, others, options).spec, changed.spec)) {
      if (name in given) notes.push(noEffectNote(name, update, subtitle));
      // Or it would come with a later update that is about something else. The unit of new figures is true, also unseen.
      if (name !== "unit" || !update.table) args[name] = storedInput?.[name];
    } else if (name === "unit" && subtitle && ![looks.unit, looks.subtitle].includes(subtitle))
      notes.push(`the subtitle "${subtitle}" stays: send subtitle if that names another unit`);
  }
  if (update.unit && !update.table && isUnitRenamed(stored, changed))
    notes.push(
      `the same figures are now called ${update.unit}: if they should be converted, send them in table, too`,
    );
  return { ...changed, facts: factsOf(changed, filled.args, build), notes: [...new Set(notes)], args };
}

/** Whether the subtitle names, for example, thousands in place of millions, while the figures are the same. */
function isUnitRenamed(stored: ChartModel, changed: ChartModel): boolean {
  const subtitles = [stored, changed].map(({ spec }) => spec.subtitle?.text ?? "");
  const [was, is] = subtitles.map(unitIn);
  const isOtherPower = subtitles[0] !== "" && was.sign === is.sign && was.power !== is.power;
  return isOtherPower && samePlain(stored.table.values, changed.table.values);
}

/** What an update says of the looks, with levels on the axis in the unit of the figures. */
function looksIn(update: Fields, chart: ChartModel): Fields {
  const looks = Object.fromEntries(Object.entries(update).filter(([name]) => !DATA_FIELDS.includes(name)));
  const { annotations } = looks;
  if (!Array.isArray(annotations) || !levelsInPercent(chart)) return looks;
  return { ...looks, annotations: annotations.map((each) => scaledAnnotation(each, 0.01)) };
}

/** What an agent is told of the figures. It reads percentages in percent. */
function factsOf(chart: ChartUpdate, charted: ChartInputData, build: Build): string[] {
  if (!levelsInPercent(chart)) return chart.facts;
  const told = { table: toldTable(chart), annotations: toldAnnotations(chart), unit: "%" };
  return build(parseCreateChartInput({ ...chart.args, ...told }, charted)).facts;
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
    const areStored = spec.annotations?.length === annotations.length;
    const fate = areStored ? "hidden until it has another type" : "dropped";
    const note = `annotations do not apply to a ${spec.type} chart; ${fate}`;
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
