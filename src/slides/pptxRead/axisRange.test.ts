import { expect, test } from "vitest";
import { axisRange } from "./axisRange";

test.each<[number[], number | undefined, [number, number]]>([
  [[12, 18], undefined, [0, 20]],
  [[40, 100], undefined, [0, 120]],
  [[40, 100], 25, [0, 125]],
  [[-12, 20], undefined, [-15, 25]],
  [[-40, -10], undefined, [-45, 0]],
  // Close values have an axis of their own.
  [[96, 100], undefined, [94, 101]],
  [[0, 0], undefined, [0, 0]],
])("an automatic axis for %j with steps of %s", (values, step, [low, high]) => {
  expect(axisRange(values, { step })).toMatchObject({ low, high });
});

test("an axis that begins above all its values still has a step", () => {
  expect(axisRange([40], { min: 50 })).toMatchObject({ low: 50, high: 42, step: 1 });
});
