import { maxBy } from "../../base/lists";
import { distanceBetween, type Point, rectCentre } from "../../base/rect";
import type { SlotBox } from "../../chartView/overlay/anchorDots";

/** A place that a dragged part may take. */
export interface Slot extends Point {
  box?: SlotBox;
}

export const slotCenter = (slot: Slot): Point => (slot.box ? rectCentre(slot.box) : slot);

/** Compares the slots' own points. Of equally close slots, here and below, the first one wins. */
export const nearestSlot = <Target extends Point>(targets: readonly Target[], to: Point) =>
  maxBy(targets, (target) => -distanceBetween(target, to));

/** Compares the centres of their boxes. */
export const nearestBox = <Target extends Slot>(targets: readonly Target[], to: Point) =>
  maxBy(targets, (target) => -distanceBetween(slotCenter(target), to));
