import type { DeltaAnno } from "../../kernel/model/chartModel";
import {
  ARROW_ROOM_PX,
  annotationLabelRadii,
  isLabelShown,
  labelPoint,
  STEM_GAP_PX,
} from "./annotationParts";
import type { Arrow } from "./arrows";
import { type BarTop, highestTop, liftAboveLabels } from "./barTops";

/** Natural height of the line over the higher of its two ends. */
const RISE_PX = 12;
/** Distance between the line and the highest thing under it. */
const OBSTACLE_GAP_PX = 6;
/** Distance between the label of one group and the line of the next. */
const GROUP_GAP_PX = 6;
/** Distance between two labels, one above the other. */
const LABEL_GAP_PX = 2;

export type Delta = Arrow<DeltaAnno>;

/** Heights of one delta in an upright view. */
export interface DeltaPlace {
  y: number;
  /** Level at which its start clears the label on the bar. */
  fromTop: number;
  toTop: number;
  /** The label lies between this x and the arrow. */
  labelFromX: number;
  /** Runs on one line with others, of which it draws only its own part. */
  isShared: boolean;
}

interface MeasuredDelta {
  /** Position in the list of deltas. */
  position: number;
  delta: Delta;
  fromTop: number;
  toTop: number;
  /** The height that it would take alone. */
  y: number;
  labelHalfHeight: number;
  labelHalfWidth: number;
}

/** Deltas that leave the same bar in the same direction share one line, if their labels have room beside each other. */
interface DeltaGroup {
  members: MeasuredDelta[];
  left: number;
  right: number;
  y: number;
  labelHalfHeight: number;
}

/** Wider groups lie over the narrower ones that they cover. */
export function placeDeltas(deltas: readonly Delta[], tops: readonly BarTop[]): DeltaPlace[] {
  const groups = groupDeltas(deltas.map((delta, position) => measureDelta(delta, position, tops)));
  groups.sort((a, b) => a.right - a.left - (b.right - b.left) || b.y - a.y);
  const places: DeltaPlace[] = [];
  groups.forEach((group, i) => {
    for (const lower of groups.slice(0, i)) {
      if (lower.left < group.right - 0.5 && group.left < lower.right - 0.5) {
        group.y = Math.min(group.y, lower.y - lower.labelHalfHeight - GROUP_GAP_PX);
      }
      const labelsPx = lower.labelHalfHeight + group.labelHalfHeight + LABEL_GAP_PX;
      if (Math.abs(group.y - lower.y) < labelsPx && haveLabelsOverEachOther(group, lower)) {
        group.y = lower.y - labelsPx;
      }
    }
    // A line that the user has dragged away from the others is whole.
    const [offset, ...others] = group.members.map(({ delta }) => delta.annotation.offsetPx ?? 0);
    const isShared = others.every((other) => other === offset);
    let labelFromX = group.members[0].delta.from.x;
    for (const { position, delta, fromTop, toTop } of nearestFirst(group.members)) {
      places[position] = { y: group.y, fromTop, toTop, labelFromX, isShared };
      labelFromX = delta.to.x;
    }
  });
  return places;
}

function measureDelta(delta: Delta, position: number, tops: readonly BarTop[]): MeasuredDelta {
  const { from, to, text, annotation } = delta;
  const topAt = (end: "from" | "to") => {
    const { x, y } = delta[end];
    return ((annotation[end].at ?? "top") === "top" ? liftAboveLabels(x, y, tops) : y) - STEM_GAP_PX;
  };
  const fromTop = topAt("from");
  const toTop = topAt("to");
  let y = Math.min(Math.min(fromTop, toTop) - RISE_PX, highestTop(tops, from.x, to.x) - OBSTACLE_GAP_PX);
  let labelHalfHeight = 0;
  let labelHalfWidth = 0;
  if (isLabelShown(text, annotation.label)) {
    const { rx, ry } = annotationLabelRadii({ text, label: annotation.label });
    const { x } = labelPoint({ start: from, end: to }, annotation.labelAt);
    y = Math.min(y, highestTop(tops, x - rx, x + rx) - ry - STEM_GAP_PX);
    if (Math.abs(to.x - x) < rx) y = Math.min(y, toTop - ry - ARROW_ROOM_PX);
    [labelHalfWidth, labelHalfHeight] = [rx, ry];
  }
  return { position, delta, fromTop, toTop, y, labelHalfHeight, labelHalfWidth };
}

function groupDeltas(deltas: readonly MeasuredDelta[]): DeltaGroup[] {
  const groups: DeltaGroup[] = [];
  for (const each of nearestFirst(deltas)) {
    const { from, to } = each.delta;
    const ends = { left: Math.min(from.x, to.x), right: Math.max(from.x, to.x) };
    const group = groups.find(
      ({ members }) => startTogether(members[0], each) && hasRoomBehind(members[members.length - 1], each),
    );
    if (!group) {
      groups.push({ members: [each], ...ends, y: each.y, labelHalfHeight: each.labelHalfHeight });
      continue;
    }
    group.members.push(each);
    group.left = Math.min(group.left, ends.left);
    group.right = Math.max(group.right, ends.right);
    group.y = Math.min(group.y, each.y);
    group.labelHalfHeight = Math.max(group.labelHalfHeight, each.labelHalfHeight);
  }
  return groups;
}

const startTogether = (a: MeasuredDelta, b: MeasuredDelta) =>
  Math.abs(a.delta.from.x - b.delta.from.x) <= 0.5 &&
  Math.abs(a.fromTop - b.fromTop) <= 0.5 &&
  Math.sign(a.delta.to.x - a.delta.from.x) === Math.sign(b.delta.to.x - b.delta.from.x);

const haveLabelsOverEachOther = (a: DeltaGroup, b: DeltaGroup) =>
  a.members.some((one) =>
    b.members.some(
      (other) => Math.abs(labelX(one) - labelX(other)) < one.labelHalfWidth + other.labelHalfWidth,
    ),
  );

/** The middle of the label on the line, or on the part of the line that begins at `fromX`. */
const labelX = ({ delta: { from, to, annotation } }: MeasuredDelta, fromX = from.x) =>
  labelPoint({ start: { ...from, x: fromX }, end: to }, annotation.labelAt).x;

/** The label of a farther arrow stands on its own part of the line, between the nearer arrow and its own. */
function hasRoomBehind(nearer: MeasuredDelta, farther: MeasuredDelta): boolean {
  if (Math.abs(farther.delta.to.x - nearer.delta.to.x) <= 0.5) return false;
  const distance = Math.abs(labelX(farther, nearer.delta.to.x) - labelX(nearer));
  return distance >= nearer.labelHalfWidth + farther.labelHalfWidth;
}

const nearestFirst = (members: readonly MeasuredDelta[]) =>
  [...members].sort((a, b) => spanOf(a) - spanOf(b));

const spanOf = ({ delta: { from, to } }: MeasuredDelta) => Math.abs(to.x - from.x);
