import { center } from "../../deck/components/geometry";
import type { SlideElement } from "../../deck/model/schemas";
import { rotationOf } from "./elementTraits";

/** Thicker lines would no longer count as rules once they are rectangles. */
const MOST_STROKE_WIDTH = 2.5;

/**
 * A vertical line is stored as a level one that is turned, so its frame lies across what is seen. Components are
 * measured and scaled by frames; for them, a plain vertical line becomes a thin rectangle that looks the same.
 */
export function withUprightFrame(element: SlideElement): SlideElement {
  if (element.kind !== "shape" || element.shape !== "line" || rotationOf(element) % 180 !== 90)
    return element;
  const { rotation: _rotation, path, dash, headEnd, tailEnd, ...line } = element;
  if (path || dash || headEnd || tailEnd || line.strokeWidth > MOST_STROKE_WIDTH) return element;
  const { x, y } = center(line);
  const w = Math.max(1, line.strokeWidth);
  const frame = { x: x - w / 2, y: y - line.w / 2, w, h: line.w };
  return { ...line, ...frame, shape: "rect", fill: line.stroke, stroke: "transparent", strokeWidth: 0 };
}
