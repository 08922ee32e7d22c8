import type { Rect } from "../../base/rect";

export type Axis = "x" | "y";

export const sizeOn = (axis: Axis) => (axis === "x" ? "width" : "height");

const TOLERANCE = 1e-6;

/** A box along the axis of movement; obstacles don't move. */
interface Slider {
  start: number;
  length: number;
  crossStart: number;
  crossEnd: number;
  isFixed: boolean;
  /** Sliders before this one that it could run into. */
  earlier: Slider[];
  block: Block;
  /** Start relative to the block. */
  offset: number;
}

/** Sliders that touch and therefore move as one. */
interface Block {
  at: number;
  members: Slider[];
  isFixed: boolean;
}

/**
 * The shifts that part the boxes from each other and from the obstacles, in their order along the axis and
 * each as near to its place as the others let it. Where obstacles leave too little room between them, a box
 * may still overlap one.
 */
export function spreadBoxes(boxes: readonly Rect[], obstacles: readonly Rect[], axis: Axis): number[] {
  const sliders = boxes.map((box) => makeSlider(box, axis, false));
  const ordered = [...sliders, ...obstacles.map((obstacle) => makeSlider(obstacle, axis, true))].sort(
    (a, b) => a.start + a.length / 2 - (b.start + b.length / 2),
  );
  ordered.forEach((slider, index) => {
    slider.earlier = ordered
      .slice(0, index)
      .filter((other) => !(slider.isFixed && other.isFixed) && meetAcross(slider, other));
    for (let met = worstOverlap(slider.block); met; met = worstOverlap(slider.block)) joinBlocks(met);
  });
  return sliders.map((slider) => placeOf(slider) - slider.start);
}

function makeSlider(box: Rect, axis: Axis, isFixed: boolean): Slider {
  const cross = axis === "x" ? "y" : "x";
  const block: Block = { at: box[axis], members: [], isFixed };
  const slider: Slider = {
    start: box[axis],
    length: box[sizeOn(axis)],
    crossStart: box[cross],
    crossEnd: box[cross] + box[sizeOn(cross)],
    isFixed,
    earlier: [],
    block,
    offset: 0,
  };
  block.members.push(slider);
  return slider;
}

const placeOf = (slider: Slider) => slider.block.at + slider.offset;

const meetAcross = (a: Slider, b: Slider) =>
  a.crossStart < b.crossEnd - TOLERANCE && b.crossStart < a.crossEnd - TOLERANCE;

interface Overlap {
  before: Slider;
  after: Slider;
}

/** The pair that overlaps most, of one slider in the block and one before it in another block. */
function worstOverlap(block: Block): Overlap | undefined {
  let worst: Overlap | undefined;
  let size = TOLERANCE;
  for (const after of block.members) {
    for (const before of after.earlier) {
      if (before.block === block || (before.block.isFixed && block.isFixed)) continue;
      const overlap = placeOf(before) + before.length - placeOf(after);
      if (overlap <= size) continue;
      size = overlap;
      worst = { before, after };
    }
  }
  return worst;
}

/** Puts the later block right behind the earlier one, and both together where their members are best off. */
function joinBlocks({ before, after }: Overlap) {
  const joined = before.block;
  const added = after.block;
  const shift = before.offset + before.length - after.offset;
  for (const slider of added.members) {
    slider.offset += shift;
    slider.block = joined;
    joined.members.push(slider);
  }
  joined.isFixed ||= added.isFixed;
  const anchors = joined.isFixed ? joined.members.filter((slider) => slider.isFixed) : joined.members;
  joined.at = anchors.reduce((sum, slider) => sum + slider.start - slider.offset, 0) / anchors.length;
}
