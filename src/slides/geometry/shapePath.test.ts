/*
 * Checks the path text that the drawing code produces and the readers that work on it. Builders
 * turn drawings into text in a box of 1000, and the tests compare that text directly or parse it
 * again to count curves and find end points. Scaling, transforming, end directions and hit tests
 * start from handwritten paths instead. No state is shared between tests.
 */
import { describe, expect, test } from "vitest";
import {
  PathBuilder,
  parsePath,
  pathEndTangents,
  pointInPath,
  scalePath,
  shapeStrokeMargin,
  transformPath,
} from "./shapePath";

// In the last case a height of 0 sets the vertical scale to 0, so y = 5 becomes 0, and the tiny
// negative x is written as "0", not "-0".
test("a drawing in any unit becomes a path in a box of 1000, mirrored when asked", () => {
  const drawing = () => new PathBuilder(200, 100).rect(0, 0, 200, 100);
  expect(drawing().done()).toBe("M0 0 L1000 0 L1000 1000 L0 1000 Z");
  expect(drawing().done(200, 100, true)).toBe("M1000 0 L0 0 L0 1000 L1000 1000 Z");
  expect(new PathBuilder(3, 0).M(1, 5).L(-0.0001, 5).done()).toBe("M333.3 0 L0 0");
});

test("arcs take one curve for each quarter turn and end where their angle says", () => {
  const curves = (sweep: number) => parsePath(new PathBuilder(2, 2).M(2, 1).arc(1, 1, 1, 1, 0, sweep).done());
  expect(curves(2 * Math.PI)).toHaveLength(5);
  expect(curves(Math.PI / 2 + 1e-12)).toHaveLength(2);
  expect(curves(Math.PI / 2).at(-1)).toMatchObject({ x: 500, y: 1000 });
  expect(curves(-Math.PI / 2).at(-1)).toMatchObject({ x: 500, y: 0 });
});

test("paths are read leniently, scaled and turned", () => {
  expect(parsePath("M10 20 L30")).toEqual([{ c: "M", x: 10, y: 20 }]);
  expect(parsePath("m10 20")).toEqual([]);
  expect(scalePath("M500 500 Q0 0 333 1000 Z", 100, 50)).toBe("M50 25 Q0 0 33.3 50 Z");
  expect(transformPath("M100 200 L300 0", true, false, true)).toBe("M200 900 L0 700");
});

test("line ends follow the direction in which a path starts and stops", () => {
  const ends = pathEndTangents("M0 0 L0 0 C500 0 1000 0 1000 1000", 100, 50);
  expect(ends).toEqual({ start: [0, 0, 1, 0], end: [100, 50, 0, 1] });
  expect(pathEndTangents("M5 5 Z", 100, 50)).toBeUndefined();
});

describe("pointInPath", () => {
  const frame = "M0 0 L1000 0 L1000 1000 L0 1000 Z M250 250 L750 250 L750 750 L250 750 Z";
  const dome = "M0 1000 Q500 -1000 1000 1000 Z";
  test.each([
    [frame, 100, 500, true],
    [frame, 500, 500, false],
    [frame, 1100, 500, false],
    [dome, 500, 100, true],
    [dome, 50, 100, false],
  ])("%s at %d, %d", (path, x, y, inside) => expect(pointInPath(path, x, y)).toBe(inside));
});

// The third margin is the stroke of 3 plus a shadow reach of 4 + 3 × 1.5 = 8.5, and 11.5 is
// rounded up to 12.
test.each([
  [{ strokeWidth: 1 }, 2],
  [{ strokeWidth: 1, tailEnd: "arrow" as const }, 6],
  [{ strokeWidth: 3, shadow: { dx: -4, dy: 2, blur: 3, color: "#000" } }, 12],
])("a picture of %o keeps %d around it", (shape, margin) => expect(shapeStrokeMargin(shape)).toBe(margin));
