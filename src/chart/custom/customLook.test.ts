/*
 * Checks how a chart spec is made ready for drawing: sized to its area, coloured from a palette
 * and given a category order. The spec cases share one datasheet of five weekdays, and
 * hasLevelNames judges a plot that withSize has already sized. The palette cases need no spec and
 * check order, count and luminance.
 */
import { expect, test } from "vitest";
import { relativeLuminance } from "../../base/color";
import { DEFAULT_PALETTE } from "../../kernel/model/palette";
import { PAPER } from "../inks";
import { categoricalPalette, rampColors } from "./customColors";
import { hasLevelNames, withSize } from "./facetSizes";
import { prepareSpec } from "./prepareSpec";

const rows = ["Mon", "Tue", "Wed", "Thu", "Fri"].map((day, n) => ({ day, n }));

test.each([
  ["one plot", {}, { width: 600, height: 400, autosize: { type: "fit", contains: "padding" } }],
  [
    "panels in two columns",
    { facet: { field: "day" }, columns: 2, spec: {} },
    { spec: { width: 256, height: 69 }, autosize: { type: "pad" } },
  ],
  ["panels side by side", { encoding: { column: { field: "day" } } }, { width: 72, height: 344 }],
  [
    "panels one above the other",
    { facet: { row: { field: "day" } }, spec: {} },
    { spec: { width: 562, height: 30 } },
  ],
])("%s fit into the chart", (_, spec, sized) => {
  expect(withSize(spec, rows, 600, 400)).toMatchObject(sized);
});

test.each([
  ["one plot", 600, {}, true],
  ["a narrow plot", 150, {}, false],
  ["layers", 600, { encoding: {}, layer: [{ encoding: { x: { field: "day" } } }] }, true],
  [
    "panels",
    600,
    { facet: { field: "day" }, columns: 5, spec: { encoding: { x: { field: "day" } } } },
    false,
  ],
])("short names stand level where they fit side by side: %s", (_, width, spec, isLevel) => {
  // A case's own encoding replaces this one, so in the layers case the x field stands only inside
  // the layer.
  const plot = withSize({ encoding: { x: { field: "day" } }, ...spec }, rows, width, 400);
  expect(hasLevelNames(plot, rows)).toBe(isLevel);
});

test("neighbouring categories differ, and a company's own colours come before ours", () => {
  const blues = categoricalPalette(DEFAULT_PALETTE);
  expect(blues.slice(0, 3)).toEqual(["#172554", "#93C5FD", "#2563EB"]);
  const own = categoricalPalette(["#FFF7AA", "#8A1C1C", "#E4572E"]);
  expect([own[0], own[1], own.at(-1)]).toEqual(["#8A1C1C", "#E4572E", "#FFF7AA"]);
  const spelledOtherwise = categoricalPalette(DEFAULT_PALETTE.map((color) => color.toLowerCase()));
  // Of the 11, three are own colours and eight come from the defaults. The defaults lie at
  // distance 0 from their lower-case copies, so they add nothing and the count stays 10.
  expect([blues, own, spelledOtherwise].map(({ length }) => length)).toEqual([10, 11, 10]);
});

// The last two palettes hold fewer than three shades near their main colour, so they get the pair
// of a light tint and the main colour.
test.each([[DEFAULT_PALETTE], [["#8A1C1C", "#0B7A75", "#D7C9AA"]], [["#1e6fff"]]])(
  "shades for amounts go from light to dark: %o",
  (palette) => {
    const light = rampColors(palette).map(relativeLuminance);
    expect(light.length).toBeGreaterThan(1);
    expect(light).toEqual([...light].sort((a, b) => b - a));
  },
);

test("shades for amounts have no grey among them", () => {
  // The grey's hue is within 25 degrees of the main blue; only its saturation, about 0.2 against
  // the required 0.35, keeps it out.
  expect(rampColors(["#1E3A8A", "#2563EB", "#60A5FA", "#BFDBFE", "#94A3B8"])).not.toContain("#94A3B8");
});

test("tokens become colours, and categories keep the order of the datasheet", () => {
  // With three colours, token 4 wraps round to the first, red. The ink depends on the ground:
  // light on the dark one, dark on paper.
  const spec = {
    mark: { fill: "pv:4", stroke: "pv:ink" },
    encoding: {
      x: { field: "day", type: "nominal", scale: { scheme: "plovinta", zero: false } },
      y: { field: "n", type: "ordinal" },
      color: { field: "day", type: "nominal", sort: "descending" },
    },
  };
  const colors = ["red", "green", "blue"];
  expect(prepareSpec(spec, { colors, ground: "#101828" }, rows).mark).toEqual({
    fill: "red",
    stroke: expect.stringMatching(/^#[EF]/),
  });
  expect(prepareSpec(spec, { colors, ground: PAPER }, rows)).toEqual({
    mark: { fill: "red", stroke: "#0F172A" },
    encoding: {
      x: { field: "day", type: "nominal", scale: { zero: false }, sort: ["Mon", "Tue", "Wed", "Thu", "Fri"] },
      y: { field: "n", type: "ordinal" },
      color: { field: "day", type: "nominal", sort: "descending" },
    },
  });
});
