import { type ActionResult, textResult } from "../../agent/tools/toolTypes";
import { unlessEmpty } from "../../base/lists";
import { samePlain } from "../../base/plainCopy";
import {
  applyPointLooks,
  applySeriesLooks,
  orderStackSeries,
  seriesOrderFromNotes,
} from "../../chartInput/carriedLooks";
import { parseCreateChartInput } from "../../chartInput/chartInput";
import { CHART_INPUT_SCHEMA } from "../../chartInput/chartInputSchema";
import type { ChartInput } from "../../chartInput/chartInputTypes";
import { type Fields, fail } from "../../chartInput/inputChecks";
import { frameOverlap, roundedFrame } from "../../deck/components/geometry";
import type { DeckOp } from "../../deck/deckOps";
import { type ChartElement, newId, type Slide } from "../../deck/model/schemas";
import { elementsOfKind, findElement } from "../../deck/model/slideReads";
import type { ChartModel, ChartSpec } from "../../kernel/model/chartModel";
import { updatedChart } from "../chartUpdate/updatedChart";
import { coverNotes, freeContentArea } from "./freeContentArea";
import { givenText, parseFrame, requireText, withoutFields } from "./toolArguments";
import type { ToolCall } from "./toolCall";
import { alignValueChips } from "./valueChips";

/** In points. A smaller frame was probably meant in other units. */
const SMALLEST_CHART = { w: 80, h: 50 };
/** If the overlap is at least this, the placeholder is a sketch of the chart. */
const PLACEHOLDER_OVERLAP = 0.5;

export async function addChart(call: ToolCall): Promise<ActionResult> {
  const style = await call.style();
  const slide = call.slide();
  const given = parseFrame(call.args.frame);
  const places = elementsOfKind(slide.elements, "placeholder").filter(({ intent }) => intent === "chart");
  const isGiven = given !== undefined && given.w >= SMALLEST_CHART.w && given.h >= SMALLEST_CHART.h;
  const frame = isGiven ? given : roundedFrame(places[0] ?? freeContentArea(slide));
  const sketch = places.find((place) => frameOverlap(place, frame) >= PLACEHOLDER_OVERLAP);
  const chartInput = withoutFields(call.args, "slideId", "frame");
  const input = orderStackSeries(parseCreateChartInput(chartInput), seriesOrderFromNotes(sketch?.notes));
  const { table, spec, notes, facts } = call.buildChart(input, style, frame);
  applySeriesLooks(spec, table, sketch?.chartLook, colorsOf(input));
  applyPointLooks(spec, table, sketch?.chartLook, sketch?.chartItems);

  const chart: ChartElement = { id: newId("ch"), kind: "chart", ...frame, table, spec, chartInput };
  const chips = alignValueChips(slide, chart, givenText(chartInput.unit));
  call.apply([
    { op: "addElement", slideId: slide.id, element: chart },
    // Otherwise the sketch would be visible behind the chart.
    ...(sketch ? [{ op: "removeElement", slideId: slide.id, elementId: sketch.id } as const] : []),
    ...chips.ops,
  ]);
  const others = slide.elements.filter((other) => other !== sketch);
  const covered = isGiven ? [] : coverNotes("chart", frame, others);
  return textResult({
    elementId: chart.id,
    frame,
    replaced: sketch?.id,
    ...report([...covered, ...unknownFieldNotes(chartInput), ...notes], chips.note, facts),
  });
}

export async function updateChart(call: ToolCall): Promise<ActionResult> {
  const style = await call.style();
  const slide = call.slide();
  const elementId = requireText(call.args.elementId, "elementId");
  const old = findElement(slide, elementId);
  if (old?.kind !== "chart") fail(`"${elementId}" is not a chart on slide "${slide.id}"`);
  const update = withoutFields(call.args, "slideId", "elementId");
  const { args, notes, facts, ...chart } = updatedChart(old, old.chartInput, update, {
    build: (input) => call.buildChart(input, style, old),
    palette: call.deck.theme.colors.series,
  });
  const legend = ownLegend(slide, old, chart);
  const patch = {
    table: chart.table,
    spec: legend.spec,
    chartInput: withoutFields(args, ...CHARTED_FIELDS),
  };
  const hasNewFigures = "unit" in update || !samePlain(old.table, chart.table);
  const chips = alignValueChips(slide, { ...old, ...patch }, givenText(args.unit), hasNewFigures);
  call.apply([{ op: "updateElement", slideId: slide.id, elementId, patch }, ...legend.ops, ...chips.ops]);
  return textResult({ elementId, ...report([...unknownFieldNotes(update), ...notes], chips.note, facts) });
}

/** Fields that can be read off the chart itself. A stored copy would become outdated. */
const CHARTED_FIELDS = ["chart_type", "table", "gantt", "records", "vega_lite", "annotations"];

/**
 * A legend that stands beside its chart is a picture of the series. Where these look otherwise now, the chart draws
 * its legend itself again.
 */
function ownLegend(
  slide: Slide,
  old: ChartElement,
  { table, spec }: ChartModel,
): { spec: ChartSpec; ops: DeckOp[] } {
  const { legendElementIds = {}, id } = old;
  const pictured = (chart: ChartModel) => [
    chart.table.series.map(({ name }) => name),
    chart.spec.series,
    chart.spec.legend,
    chart.spec.type,
  ];
  const ids = Object.values(legendElementIds).filter((elementId) => findElement(slide, elementId));
  if (ids.length === 0 || samePlain(pictured(old), pictured({ table, spec }))) return { spec, ops: [] };
  const groups = spec.legend?.groups?.map(({ detached: _, ...group }) => group);
  return {
    spec: { ...spec, legend: { ...spec.legend, ...(groups && { groups }) } },
    ops: [
      { op: "updateElement", slideId: slide.id, elementId: id, patch: { legendElementIds: null } },
      ...ids.map((elementId): DeckOp => ({ op: "removeElement", slideId: slide.id, elementId })),
    ],
  };
}

function colorsOf(input: ChartInput) {
  return input.chart_type === "custom" ? undefined : input.colors;
}

function report(notes: readonly string[], chipNote: string | undefined, facts: readonly string[]) {
  return { notes: unlessEmpty(chipNote ? [...notes, chipNote] : notes), facts: unlessEmpty(facts) };
}

/** Without these notes, an agent would report that it has done what the field asks for. */
function unknownFieldNotes(input: Fields): string[] {
  const unknown = Object.keys(input).filter((name) => !(name in CHART_INPUT_SCHEMA.properties));
  return unknown.map((name) => `${name} ignored: charts have no such field`);
}
