// Edges and tops that miss each other by a few points were meant to line up.

import { maxBy, pairsOf } from "../../base/lists";
import { frameArea } from "../../deck/components/geometry";
import type { DeckOp } from "../../deck/deckOps";
import type { Frame, Slide } from "../../deck/model/schemas";
import { isAligned, type LayoutBox, mostlyOverlap, overlapSize, type SlideLayout } from "./layoutBoxes";
import { type LayoutFinding, updateOp } from "./layoutFindings";

/**
 * Reports boxes whose edges or tops narrowly miss something they could line up with. For edges,
 * each changed and unpinned box goes through `checkBoxEdges`, which asks `guideFor` about the left
 * side before the right and yields at most one finding. Tops are compared in pairs of boxes that
 * share a row. Both checks express their fixes as deck operations, computed from the offset to the
 * guide or anchor.
 */
type Side = "left" | "right";

/** An edge to line up with. */
interface Guide {
  x: number;
  /** The owner of the edge, as a possessive. */
  source: string;
}

/**
 * Inclusive: an edge exactly 8 away is still a guide, one further off is ignored.
 */
const LARGEST_SNAP = 8;
const LARGEST_ROW_OFFSET = 6;

export function checkEdges(layout: SlideLayout): LayoutFinding[] {
  const solids = layout.boxes.filter((box) => !box.line && box !== layout.title);
  return solids
    .filter(({ pinned, changed }) => changed && !pinned)
    .flatMap((box) => {
      // A box that mostly overlaps this one, such as a label on its card, is no guide, or the
      // small inset between the two would read as a near miss.
      const others = solids.filter((other) => other !== box && !mostlyOverlap(other, box));
      return checkBoxEdges(box, others, layout) ?? [];
    });
}

export function checkRowTops({ slide, boxes, title, referenceBoxes }: SlideLayout): LayoutFinding[] {
  const isAtTemplateTop = (box: LayoutBox) => referenceBoxes.some(({ y }) => isAligned(y, box.y));
  // Boxes that already have a finding. Without it, a box in a row of three could get two competing
  // moves.
  const moved = new Set<LayoutBox>();
  return pairsOf(boxes.filter(({ line }) => !line)).flatMap(([a, b]): LayoutFinding[] => {
    if (!(a.changed || b.changed) || !isUnevenRow(a, b)) return [];
    const fixedTops = [a, b].filter(isAtTemplateTop);
    if (fixedTops.length === 2) return [];
    // A top that matches the template stays put. Otherwise the larger box is the anchor, and `a`
    // on a tie.
    const anchor = fixedTops[0] ?? (frameArea(b) > frameArea(a) ? b : a);
    const box = anchor === a ? b : a;
    if (box === title || box.pinned || moved.has(box)) return [];
    moved.add(box);
    const offset = anchor.y - box.y;
    const detail =
      `${box.label} top y=${Math.round(box.y)} sits ${Math.round(Math.abs(offset))} px off ` +
      `${anchor.label} top y=${Math.round(anchor.y)} in the same row`;
    return [{ kind: "edge", ids: box.ids, detail, fix: moveOps(slide, box, "y", offset) }];
  });
}

/**
 * A near miss on the left moves the whole box, and the right side waits, since the move shifts it
 * too. If the left is aligned, only the width may change. If the left has no guide, the box moves
 * to suit its right edge.
 */
function checkBoxEdges(box: LayoutBox, others: LayoutBox[], layout: SlideLayout): LayoutFinding | undefined {
  const { slide } = layout;
  const left = guideFor(box, "left", others, layout);
  if (left && left !== "aligned")
    return edgeFinding(box, "left", left, moveOps(slide, box, "x", left.x - box.x));
  const right = guideFor(box, "right", others, layout);
  if (!right || right === "aligned") return undefined;
  const offset = right.x - edgeOf(box, "right");
  if (!left) return edgeFinding(box, "right", right, moveOps(slide, box, "x", offset));
  // A width can only be set on a box of one element, and must stay at least 1. With x=100, w=200
  // and a guide at 305, the offset is 5 and the new width 205. Otherwise the finding has no fix.
  const canResize = box.els.length === 1 && box.w + offset >= 1;
  const resize = canResize ? [updateOp(slide, box.els[0], { w: box.w + offset })] : undefined;
  return edgeFinding(box, "right", right, resize);
}

/** The edge that one side of a box just misses; undefined where none is near. */
function guideFor(
  box: LayoutBox,
  side: Side,
  others: readonly LayoutBox[],
  { title, referenceBoxes }: SlideLayout,
): Guide | "aligned" | undefined {
  const distance = (other: Frame) => Math.abs(edgeOf(other, side) - edgeOf(box, side));
  const guides = (boxes: readonly LayoutBox[], source?: string) =>
    boxes
      .filter((other) => distance(other) <= LARGEST_SNAP)
      .map((other) => ({ x: edgeOf(other, side), source: source ?? `${other.label}'s` }));
  const isShared = (one: LayoutBox) =>
    others.some((other) => other !== one && isAligned(edgeOf(other, side), edgeOf(one, side)));
  // The first list that isn't empty supplies the guide, even if a later one holds a nearer edge. A
  // changed box counts only if another box shares its edge.
  const byPriority = [
    guides(title ? [title] : [], "the title's"),
    guides(referenceBoxes, "the template's"),
    guides(
      others.filter((other) => distance(other) <= LARGEST_SNAP && isShared(other)),
      "the other boxes'",
    ),
    guides(others.filter(({ changed }) => !changed)),
  ];
  const own = edgeOf(box, side);
  // Being aligned with a guide from whichever list is enough, so this comes before the priorities.
  if (byPriority.flat().some(({ x }) => isAligned(x, own))) return "aligned";
  return maxBy(byPriority.find((list) => list.length > 0) ?? [], ({ x }) => -Math.abs(x - own));
}

function edgeFinding(box: LayoutBox, side: Side, guide: Guide, fix: DeckOp[] | undefined): LayoutFinding {
  const own = edgeOf(box, side);
  const detail =
    `${box.label} ${side} edge x=${Math.round(own)} sits ${Math.round(Math.abs(guide.x - own))} px off ` +
    `${guide.source} ${side} edge x=${Math.round(guide.x)}`;
  return { kind: "edge", ids: box.ids, detail, ...(fix && { fix }) };
}

function isUnevenRow(a: LayoutBox, b: LayoutBox): boolean {
  return (
    !isAligned(a.y, b.y) &&
    Math.abs(a.y - b.y) <= LARGEST_ROW_OFFSET &&
    overlapSize(a, b).h >= Math.min(a.h, b.h) / 2 &&
    !mostlyOverlap(a, b)
  );
}

function edgeOf({ x, w }: Frame, side: Side): number {
  return side === "left" ? x : x + w;
}

function moveOps(slide: Slide, { els }: LayoutBox, axis: "x" | "y", offset: number): DeckOp[] {
  // Each element shifts from its own position by the same offset, which keeps their arrangement
  // within the box.
  return els.map((element) => updateOp(slide, element, { [axis]: element[axis] + offset }));
}
