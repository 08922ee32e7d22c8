import { growRect, type Rect } from "../../base/rect";
import type { LabelDatum } from "./labelDatum";
import { type LineSegment, labelFontSize, labelRect, tightBox, unpaddedRect } from "./labelGeometry";

/** Above and below the digits of a line of text. */
const DIGITS_AIR_EM = 0.24;
const EDGE_PX = 2;

/** A line that an annotation draws, and that labels have to stay readable on. */
export interface CrossingLine extends LineSegment {
  /** Stroke width in px. */
  width: number;
}

/** A line with its room, to be found among many. */
export interface LineBox extends Rect {
  line: CrossingLine;
}

export const lineBox = (line: CrossingLine): LineBox => ({
  x: Math.min(line.x1, line.x2) - line.width / 2,
  y: Math.min(line.y1, line.y2) - line.width / 2,
  width: Math.abs(line.x2 - line.x1) + line.width,
  height: Math.abs(line.y2 - line.y1) + line.width,
  line,
});

/**
 * The colour for a box behind a label that a line runs through; `fill` is what the label stands on. For
 * labels that have no box of their own.
 */
export function crossingBackdrop(
  label: LabelDatum,
  lines: readonly CrossingLine[],
  fill: string,
): string | undefined {
  return labelCrossedBySegments(label, lines) ? fill : undefined;
}

/** Whether a line touches a label, even where it leaves the digits readable. */
export function labelCrossedBySegments(label: LabelDatum, lines: readonly CrossingLine[]): boolean {
  if (lines.length === 0 || label.text === "") return false;
  const rect = tightBox(labelRect(label));
  return lines.some((line) => segmentHitsRect(line, rect));
}

/** Whether a line runs through the digits of a figure. One that only touches the air around them leaves it readable. */
export function isStruckThrough(label: LabelDatum, lines: readonly CrossingLine[]): boolean {
  const box = unpaddedRect(label);
  const air = DIGITS_AIR_EM * labelFontSize(label.style);
  const digits = { ...box, y: box.y + air, height: box.height - 2 * air };
  return lines.some((line) => segmentHitsRect(line, digits));
}

/** Whether a line runs through a text, and doesn't only touch the edge of its box. */
export const runsThrough = (line: CrossingLine, box: Rect) => segmentHitsRect(line, growRect(box, -EDGE_PX));

/** How many of the figures have no room, or a line in their way. */
export const unreadableCount = (labels: readonly LabelDatum[], isCrossed: (label: LabelDatum) => boolean) =>
  labels.filter((label) => label.ghost || isCrossed(label)).length;

export function segmentHitsRect(line: CrossingLine, rect: Rect): boolean {
  const { x, y, width, height } = growRect(rect, (line.width > 0 ? line.width : 1) / 2);
  const { x1, y1, x2, y2 } = line;
  // Most lines are nowhere near.
  if ((x1 < x && x2 < x) || (y1 < y && y2 < y)) return false;
  if ((x1 > x + width && x2 > x + width) || (y1 > y + height && y2 > y + height)) return false;
  return segmentInRect(line, { left: x, right: x + width, top: y, bottom: y + height }) !== undefined;
}

interface Edges {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

/** The part of a line inside a rectangle; touching it counts. */
export function segmentInRect({ x1, y1, x2, y2 }: LineSegment, edges: Edges): LineSegment | undefined {
  const dx = x2 - x1;
  const dy = y2 - y1;
  let enter = 0;
  let leave = 1;
  const sides = [
    [-dx, x1 - edges.left],
    [dx, edges.right - x1],
    [-dy, y1 - edges.top],
    [dy, edges.bottom - y1],
  ];
  for (const [speed, room] of sides) {
    if (speed === 0 && room < 0) return undefined;
    if (speed < 0) enter = Math.max(enter, room / speed);
    if (speed > 0) leave = Math.min(leave, room / speed);
  }
  if (!(enter <= leave)) return undefined;
  return { x1: x1 + enter * dx, y1: y1 + enter * dy, x2: x1 + leave * dx, y2: y1 + leave * dy };
}
