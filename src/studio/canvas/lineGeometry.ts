// Straight lines lie flat in their frames and are drawn turned about their centres.
import type { Point } from "../../base/rect";
import type { Frame } from "../../deck/model/schemas";
import { roundTenth } from "./boxGeometry";

export type TurnedLine = Frame & { rotation: number };

/** Height of a line's frame. */
const LINE_HEIGHT = 2;
/** Lines that are almost level or upright become so. */
const LEVEL_DEGREES = 1.5;

/** `isStepped` keeps to eighths of a turn; the line then ends beside `end`. */
export function lineBetween(start: Point, end: Point, isStepped = false): TurnedLine {
  const across = end.x - start.x;
  const down = end.y - start.y;
  const angle = (Math.atan2(down, across) * 180) / Math.PI;
  const step = isStepped ? 45 : 90;
  const stepped = Math.round(angle / step) * step;
  const degrees = isStepped || Math.abs(angle - stepped) <= LEVEL_DEGREES ? stepped : roundTenth(angle);
  const { x, y } = direction(degrees);
  const w = Math.max(1, across * x + down * y);
  const centre = { x: start.x + (x * w) / 2, y: start.y + (y * w) / 2 };
  return {
    x: centre.x - w / 2,
    y: centre.y - LINE_HEIGHT / 2,
    w,
    h: LINE_HEIGHT,
    rotation: roundTenth((degrees + 360) % 360),
  };
}

export function lineEnds({ x, y, w, h, rotation = 0 }: Frame & { rotation?: number }): [Point, Point] {
  const along = direction(rotation);
  const end = (side: -1 | 1) => ({
    x: x + w / 2 + (side * along.x * w) / 2,
    y: y + h / 2 + (side * along.y * w) / 2,
  });
  return [end(-1), end(1)];
}

function direction(degrees: number): Point {
  const angle = (degrees * Math.PI) / 180;
  return { x: Math.cos(angle), y: Math.sin(angle) };
}
