/*
 * Checks the names of presets in Google Slides and the choice between a native shape and a
 * picture. The picture cases each lay a few fields over one plain rectangle.
 */
import { expect, test } from "vitest";
import type { ShapeElement } from "../deck/model/schemas";
import { SLIDES_SHAPE_TYPES, shapeNeedsPicture } from "./googleShapes";

const shape: ShapeElement = {
  kind: "shape",
  id: "s",
  x: 0,
  y: 0,
  w: 10,
  h: 10,
  shape: "rect",
  fill: "red",
  stroke: "none",
  strokeWidth: 0,
};

test("preset shapes have their Google Slides names", () => {
  const names = ["star10", "leftRightArrow", "flowChartMultidocument", "snip2DiagRect", "uturnArrow"];
  expect(names.map((name) => SLIDES_SHAPE_TYPES.get(name))).toEqual([
    "STAR_10",
    "LEFT_RIGHT_ARROW",
    "FLOW_CHART_MULTIDOCUMENT",
    "SNIP_2_DIAGONAL_RECTANGLE",
    "UTURN_ARROW",
  ]);
  // A Map keeps one entry per key, so a preset that is dropped, or replaced by a repeated one,
  // changes the count.
  expect(SLIDES_SHAPE_TYPES.size).toBe(131);
});

test.each<[Partial<ShapeElement>, boolean]>([
  [{ radius: 4, shape: "roundRect" }, false],
  [{ preset: "rightArrow", shadow: { dx: 1, dy: 1, blur: 1, color: "#000" } }, false],
  [{ preset: "rect", adj: {} }, false],
  [{ preset: "rect", adj: { adj: 16667 } }, true],
  [{ preset: "gear6" }, true],
  [{ path: "M0 0 Z" }, true],
])("%o travels as a picture: %s", (look, isPicture) =>
  expect(shapeNeedsPicture({ ...shape, ...look })).toBe(isPicture),
);
