import { describe, expect, test } from "vitest";
import type { ChartOrientation, ChartType } from "../../kernel/model/chartModel";
import { estimateTextWidth, widestLineWidth } from "../../kernel/text/textMeasure";
import { buildRenderModel } from "./buildRenderModel";
import { layoutCategoryNames } from "./categoryNames";
import { layoutMekkoNames } from "./mekkoNames";

const DEPARTMENTS = [
  "Digital portal and customer service",
  "Kraftfahrzeugversicherung",
  "Research and development",
  "Logistics",
];
const MONTHS = ["2024", "2025"].flatMap((year) =>
  ["Jan", "Apr", "Jul", "Oct"].map((month) => `${month} ${year}`),
);

function modelOf(
  type: ChartType,
  categories: string[],
  orientation: ChartOrientation = "bottom",
  weights = [1, 1, 1, 1],
) {
  const values = [categories.map((_, i) => weights[i] ?? 1)];
  const spec = {
    version: "2.0.0",
    type,
    data: { kind: "embedded" as const },
    orientation,
    axes: { x: { labels: {} } },
  };
  return buildRenderModel({ categories, series: [{ id: "S1", name: "Sales" }], values }, spec, {
    width: 320,
    height: 240,
  });
}

describe("Names of categories", () => {
  test.each([
    ["bottom", 60],
    ["bottom", 24],
    ["right", 40],
    ["right", 14],
  ] as const)("are whole beside an axis at the %s with slots of %i px", (orientation, slotPx) => {
    const { lines, fontSize, rotation } = layoutCategoryNames(
      modelOf("stackedBar", DEPARTMENTS, orientation),
      slotPx,
    );
    expect(lines.map((name) => name.join(" ").replaceAll("- ", ""))).toEqual(DEPARTMENTS);
    expect(fontSize).toBeGreaterThanOrEqual(8);
    if (rotation || orientation === "right") {
      expect(Math.max(...lines.map(({ length }) => length)) * fontSize).toBeLessThan(slotPx);
    }
  });

  test.each([
    [["Kraftfahrzeugversicherung", "Geschäftskundenbetreuung"], "level", 10],
    [["Kraftfahrzeugversicherung", "Unfallversicherungsgesellschaft"], "turned", 14],
  ])("%j stand %s under columns, %i px high", (categories, stance, expected) => {
    const { rotation, fontSize } = layoutCategoryNames(modelOf("stackedBar", categories), 130);
    expect([rotation === 0 ? "level" : "turned", fontSize]).toEqual([stance, expected]);
  });

  test("that readers can fill in are left out before they are set smaller", () => {
    const { lines, fontSize } = layoutCategoryNames(modelOf("stackedBar", MONTHS), 14);
    expect(fontSize).toBe(14);
    expect(lines.filter(({ length }) => length > 0).length).toBeLessThan(MONTHS.length);
  });

  test("of a set size are turned where that leaves out fewer", () => {
    const model = modelOf("stackedBar", DEPARTMENTS);
    const axes = { x: { labels: { style: { fontSize: 20 } } } };
    const { lines, rotation } = layoutCategoryNames({ ...model, spec: { ...model.spec, axes } }, 18);
    expect([rotation, lines.filter(({ length }) => length > 0).length]).toEqual([90, 2]);
  });

  test.each([
    ["as usual in the default font, whose letters are narrow", undefined, 0],
    ["earlier in a wider one", "Arial", 90],
  ])("that are bold are turned %s", (_, fontFamily, rotation) => {
    const model = modelOf("stackedBar", ["Netherlands", "Great Britain", "Netherlands"]);
    const axes = { x: { labels: { style: { fontFamily, fontWeight: "bold" as const } } } };
    expect(layoutCategoryNames({ ...model, spec: { ...model.spec, axes } }, 77).rotation).toBe(rotation);
  });

  test("are turned at their size where they don't fit, and only under the thin columns of a mekko", () => {
    const countries = ["Germany", "France", "United Kingdom", "Netherlands", "Malta"];
    const { rotation, fontSize } = layoutCategoryNames(modelOf("stackedBar", countries), 60);
    expect([rotation, fontSize]).toEqual([90, 14]);
    const model = modelOf("mekko", countries, "bottom", [30, 1, 25, 25, 20]);
    const { names, fontSize: mekkoSize } = layoutMekkoNames(model, 250);
    expect(names.map(({ isTurned }) => isTurned)).toEqual([false, true, false, false, false]);
    expect(mekkoSize).toBe(14);
  });

  test("that find no room under the thin columns of a mekko leave it to the wide ones", () => {
    const model = modelOf("mekko", MONTHS, "bottom", [9, 1, 9, 1, 9, 1, 9, 1]);
    const { names } = layoutMekkoNames(model, 40);
    expect(names.every(({ x }) => x > 0 && x < 40)).toBe(true);
    expect(names.every(({ index }) => index % 2 === 0)).toBe(true);
  });

  test("stand under the thinnest columns of a mekko too", () => {
    const model = modelOf("mekko", DEPARTMENTS, "bottom", [60, 1, 20, 19]);
    const { names, depthPx } = layoutMekkoNames(model, 300);
    expect(names.map(({ lines }) => lines.join(" "))).toEqual(DEPARTMENTS);
    expect(depthPx).toBeLessThan(0.5 * 240);
  });

  test("stand further apart than words under the narrow columns of a mekko", () => {
    const regions = ["Austria", "Bavaria", "Switzerland", "South Tyrol", "Slovenia"];
    const { names, fontSize } = layoutMekkoNames(
      modelOf("mekko", regions, "bottom", [915, 870, 580, 86, 88]),
      840,
    );
    const [left, right] = names.slice(-2).map(({ x, lines, isTurned }) => {
      const width = isTurned ? fontSize : widestLineWidth(lines, fontSize);
      return { start: x - width / 2, end: x + width / 2 };
    });
    expect(right.start - left.end).toBeGreaterThan(estimateTextWidth(" ", fontSize));
  });
});
