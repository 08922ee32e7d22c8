import { type ActionResult, textResult } from "../../agent/tools/toolTypes";
import { unlessEmpty } from "../../base/lists";
import { samePlain } from "../../base/plainCopy";
import {
  applyPointLooks,
  applySeriesLooks,
  orderStackSeries,
  seriesOrderFromNotes,
} from "../../chartInput/carriedLooks";
import type { ChartArgsResult } from "../../chartInput/chartArgsResult";
import { parseCreateChartInput } from "../../chartInput/chartInput";
import type { ChartInput, ChartInputData } from "../../chartInput/chartInputTypes";
import { type Fields, fail } from "../../chartInput/inputChecks";
import { mergeChartArgs, modelToChartArgs } from "../../chartInput/modelToChartArgs";
import { frameOverlap } from "../../deck/components/geometry";
import type { DeckOp } from "../../deck/deckOps";
import { type ChartElement, newId, type Slide } from "../../deck/model/schemas";
import { elementsOfKind, findElement } from "../../deck/model/slideReads";
import type { Style } from "../../deck/style/styleSchema";
import { annotationsToRebuild, carryAnnotations } from "./carriedAnnotations";
import { carrySeriesLooks } from "./chartLooks";
import { freeContentArea } from "./freeContentArea";
import { givenText, parseFrame, requireText, withoutFields } from "./toolArguments";
import type { ToolCall } from "./toolCall";
import { alignValueChips } from "./valueChips";

/** In points. A smaller frame was probably meant in other units. */
const SMALLEST_CHART = { w: 80, h: 50 };
/** From this overlap on, a chart is the one that a placeholder sketches. */
const PLACEHOLDER_OVERLAP = 0.5;

export async function addChart(call: ToolCall): Promise<ActionResult> {
  const style = await call.style();
  const slide = call.slide();
  const given = parseFrame(call.args.frame);
  const frame =
    given && given.w >= SMALLEST_CHART.w && given.h >= SMALLEST_CHART.h ? given : freeContentArea(slide);
  const sketch = elementsOfKind(slide.elements, "placeholder").find(
    (placeholder) =>
      placeholder.intent === "chart" && frameOverlap(placeholder, frame) >= PLACEHOLDER_OVERLAP,
  );
  const chartInput = withoutFields(call.args, "slideId", "frame");
  const input = orderStackSeries(parseCreateChartInput(chartInput), seriesOrderFromNotes(sketch?.notes));
  const { table, spec, notes, facts } = call.buildChart(input, style, frame);
  applySeriesLooks(spec, table, sketch?.chartLook, colorsOf(input));
  applyPointLooks(spec, table, sketch?.chartLook, sketch?.chartItems);

  const chart: ChartElement = { id: newId("ch"), kind: "chart", ...frame, table, spec, chartInput };
  const chips = alignValueChips(slide, chart, givenText(chartInput.unit));
  call.apply([{ op: "addElement", slideId: slide.id, element: chart }, ...chips.ops]);
  return textResult({ elementId: chart.id, frame, ...report(notes, chips.note, facts) });
}

export async function updateChart(call: ToolCall): Promise<ActionResult> {
  const style = await call.style();
  const slide = call.slide();
  const elementId = requireText(call.args.elementId, "elementId");
  const old = findElement(slide, elementId);
  if (old?.kind !== "chart") fail(`"${elementId}" is not a chart on slide "${slide.id}"`);
  const charted = modelToChartArgs(old, old.chartInput);
  const merged = mergeChartArgs(charted, withoutFields(call.args, "slideId", "elementId"));
  const { table, spec, notes, facts } = rebuildChart(call, old, charted, merged, style);

  // The stored anchors count in the old table, and would mislead the agent that reads them.
  const isStale = call.args.annotations === undefined && !samePlain(spec.annotations, old.spec.annotations);
  const unstored = ["chart_type", "table", "vega_lite", "records", ...(isStale ? ["annotations"] : [])];
  const patch = { table, spec, chartInput: withoutFields(merged, ...unstored), legendElementIds: null };
  const chips = alignValueChips(slide, { ...old, table, spec }, givenText(merged.unit));
  call.apply([
    { op: "updateElement", slideId: slide.id, elementId, patch },
    ...legendRemovals(slide, old),
    ...chips.ops,
  ]);
  return textResult({ elementId, ...report(notes, chips.note, facts) });
}

/** The chart of the merged arguments, with the looks, annotations, size and stack order of the old one. */
function rebuildChart(
  call: ToolCall,
  old: ChartElement,
  charted: ChartInputData,
  merged: Fields,
  style: Style | undefined,
): ChartArgsResult {
  const keepsAnnotations = call.args.annotations === undefined;
  const input = parseCreateChartInput(
    keepsAnnotations ? withoutFields(merged, "annotations") : merged,
    charted,
  );
  if (keepsAnnotations && input.chart_type !== "custom") input.annotations = annotationsToRebuild(old, input);
  const rebuilt = call.buildChart(input, style, old);
  carrySeriesLooks(old, rebuilt, {
    colors: colorsOf(input),
    keepsFills: call.args.highlight === undefined,
    palette: call.deck.theme.colors.series,
  });
  const { spec } = rebuilt;
  if (keepsAnnotations && old.spec.annotations) {
    const { annotations, notes } = carryAnnotations(old, rebuilt);
    spec.annotations = annotations;
    rebuilt.notes.push(...notes);
  }
  if (old.spec.size) spec.size = old.spec.size;
  if (old.spec.stackOrder && spec.stackOrder) spec.stackOrder = old.spec.stackOrder;
  return rebuilt;
}

/** A detached legend is a picture of the old series; the rebuilt chart draws its own. */
function legendRemovals(slide: Slide, { legendElementIds = {} }: ChartElement): DeckOp[] {
  return Object.values(legendElementIds)
    .filter((elementId) => findElement(slide, elementId))
    .map((elementId) => ({ op: "removeElement", slideId: slide.id, elementId }));
}

function colorsOf(input: ChartInput) {
  return input.chart_type === "custom" ? undefined : input.colors;
}

function report(notes: readonly string[], chipNote: string | undefined, facts: readonly string[]) {
  return { notes: unlessEmpty(chipNote ? [...notes, chipNote] : notes), facts: unlessEmpty(facts) };
}
