// The parts that a click with Shift selects.

import type { GraphicId } from "../../chart/graphicId";
import type { GraphicContext } from "../../chartView/chartViewState";
import type { ChartSpec, ChartType } from "../../kernel/model/chartModel";
import type { SelectedPart, Selection } from "../core/editorCore";
import { selectedPart } from "../core/selectedParts";
import { labelRangeSubtype } from "./focusTargets";

export const STACKED_TYPES: readonly ChartType[] = ["stackedBar", "stackedBar100", "mekko"];

/** The start of a range to this part; undefined if there can be none. */
export function resolveRangeAnchor(
  { focused }: Pick<Selection, "focused">,
  anchorId: GraphicId | undefined,
  target: GraphicContext,
): SelectedPart | undefined {
  // The remembered part comes first if it is still selected, then the first selected one. A part
  // that cannot form a range with the target is passed over, so with only a bar selected a label
  // gets undefined.
  return [focused.find(({ id }) => id === anchorId), focused.at(0)].find(
    (part) => part && isRangeSelectable(part.context, target),
  );
}

/** Between two cells of the table the range is a block; between other parts, a run in painting order. */
export function computeRangeSelection(
  { parts }: Pick<Selection, "parts">,
  spec: ChartSpec,
  anchor: SelectedPart,
  target: SelectedPart,
): SelectedPart[] {
  // The order of the map is kept here; run depends on it as the painting order.
  const candidates = [...parts]
    .filter(([, { context }]) => isRangeSelectable(anchor.context, context))
    .map(([id, { context }]) => selectedPart(id, context));
  const [from, to] = [cellOf(anchor), cellOf(target)];
  const range = from && to ? block(candidates, spec, from, to) : run(candidates, anchor, target);
  return range.length > 0 ? range : [target];
}

/**
 * Labels must also be of the same kind, so a range of totals takes in no other labels.
 */
const isRangeSelectable = (a: GraphicContext, b: GraphicContext) =>
  a.selectionCategory === b.selectionCategory &&
  (a.selectionCategory !== "label" || labelRangeSubtype(a) === labelRangeSubtype(b));

interface Cell {
  part: SelectedPart;
  category: number;
  series: number;
}

function cellOf(part: SelectedPart): Cell | undefined {
  const { categoryIndex: category, seriesIndex: series } = part.context;
  return category === undefined || series === undefined ? undefined : { part, category, series };
}

/** Counts places in each stack, not series: a stack may lack some of them. */
function block(candidates: readonly SelectedPart[], spec: ChartSpec, from: Cell, to: Cell): SelectedPart[] {
  // With the first series at the bottom, sorting the series downwards makes the places count from
  // the top of a stack.
  const direction = STACKED_TYPES.includes(spec.type) && spec.stackOrder === "firstAtBottom" ? -1 : 1;
  const cells = candidates
    .flatMap((part) => cellOf(part) ?? [])
    .filter(({ category }) => isBetween(category, from.category, to.category))
    .sort((a, b) => a.category - b.category || direction * (a.series - b.series));
  const stacks = new Map<number, number[]>();
  for (const { category, series } of cells) {
    const stack = stacks.get(category) ?? [];
    // Sorting has put equal series of a category side by side, so a look at the last entry is
    // enough to give parts that share a cell a single place.
    if (stack.at(-1) !== series) stack.push(series);
    stacks.set(category, stack);
  }
  const placeOf = ({ category, series }: Cell) => stacks.get(category)?.indexOf(series) ?? -1;
  // Say category 0 holds series 0, 1 and 2, and category 1 only 0 and 2. From series 1 in the
  // first to series 2 in the second, both ends are at place 1, so the range is just those two
  // cells.
  const [first, last] = [placeOf(from), placeOf(to)];
  // If either end has no place, the whole span of categories is taken.
  return cells
    .filter((cell) => first < 0 || last < 0 || isBetween(placeOf(cell), first, last))
    .map(({ part }) => part);
}

function run(
  candidates: readonly SelectedPart[],
  anchor: SelectedPart,
  target: SelectedPart,
): SelectedPart[] {
  const group = anchor.context.selectionGroup;
  // Two ends that both lack a group also count as being in the same one.
  const members =
    group === target.context.selectionGroup
      ? candidates.filter(({ context }) => context.selectionGroup === group)
      : candidates;
  const [first, last] = [anchor, target].map((end) => members.findIndex(({ id }) => id === end.id));
  // An end that is not found gives an empty run, which computeRangeSelection turns into the target
  // alone.
  return first < 0 || last < 0 ? [] : members.filter((_, i) => isBetween(i, first, last));
}

/**
 * Both ends count, and a may be larger than b, so a range works backwards too.
 */
const isBetween = (value: number, a: number, b: number) => value >= Math.min(a, b) && value <= Math.max(a, b);
