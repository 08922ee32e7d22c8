import { expect, test } from "vitest";
import { type Rect, rectsOverlap } from "../../base/rect";
import { nudgeLabelClear, separateBoxes, separateFromObstacles } from "./boxSeparation";

const box = (x: number, y: number, width = 40, height = 20): Rect => ({ x, y, width, height });

test("boxes on one spot spread around it; boxes that touch stay", () => {
  expect(separateBoxes([box(0, 0), box(10, 0), box(5, 0)], [], "y")).toEqual([-20, 0, 20]);
  expect(separateBoxes([box(0, 0), box(0, 20), box(40, 0)], [], "y")).toEqual([0, 0, 0]);
});

test("a box gives way when the others would have to go too far", () => {
  const shifts = separateBoxes(
    Array.from({ length: 7 }, () => box(0, 0)),
    [],
    "y",
    { maxShift: 40 },
  );
  expect(shifts.filter(Number.isNaN)).toHaveLength(2);
  expect(shifts.filter((shift) => !Number.isNaN(shift)).sort((a, b) => a - b)).toEqual([-40, -20, 0, 20, 40]);
});

test("whatever the crowd, nothing overlaps afterwards", () => {
  let seed = 7;
  const random = (max: number) => {
    seed = (seed * 16807) % 2147483647;
    return (seed / 2147483647) * max;
  };
  for (let round = 0; round < 200; round++) {
    const axis = round % 2 ? "x" : "y";
    const boxes = Array.from({ length: 12 }, () => box(random(200), random(120), 10 + random(50), 14));
    const obstacles = Array.from({ length: 4 }, () => box(random(200), random(120), random(60), random(30)));
    const shifts = separateBoxes(boxes, obstacles, axis, round % 3 ? {} : { maxShift: 40 });
    const placed = boxes
      .map((each, i) => ({ ...each, [axis]: each[axis] + shifts[i] }))
      .filter((each) => !Number.isNaN(each[axis]));
    placed.forEach((each, i) => {
      const others = [...placed.slice(i + 1), ...obstacles];
      expect(others.filter((other) => rectsOverlap(each, other))).toEqual([]);
    });
  }
});

test("a box takes the shorter way off an obstacle", () => {
  expect(separateFromObstacles(box(0, 0), [box(0, 17, 40, 23)], "y")).toBe(-3);
  expect(separateFromObstacles(box(0, 0), [box(0, 17, 40, 23), box(0, -21)], "y")).toBe(40);
});

test("a crowded label slides sideways before it drifts along the axis, and stays when it is clear", () => {
  const options = {
    bounds: box(0, 0, 100, 100),
    footprint: box(0, 0, 100, 100),
    axis: "y",
    maxDrift: 40,
  } as const;
  expect(nudgeLabelClear(box(30, 40), [], options)).toEqual({ dx: 0, dy: 0 });
  expect(nudgeLabelClear(box(30, 40), [box(20, 40, 14, 20)], options)).toEqual({ dx: 8, dy: 0 });
  expect(nudgeLabelClear(box(30, 40), [box(0, 0, 100, 100)], options)).toBeUndefined();
});
