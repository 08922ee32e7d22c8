/*
 * Checks shape markup as plain strings, without a page. `draw` fills in a red rect without a
 * stroke, and each case overrides only what it is about. The expected numbers follow from the box
 * size and the stroke width, so a change to a proportion in the drawing code shows up here.
 */
import { describe, expect, test } from "vitest";
import type { ShapeElement } from "../../deck/model/schemas";
import { dashAttribute, gradientMarkup, paintAttribute, shapeSvgMarkup } from "./shapeSvg";

function draw(w: number, h: number, more: Partial<ShapeElement>): string {
  const frame = { id: "s", x: 0, y: 0, w, h };
  return shapeSvgMarkup({
    kind: "shape",
    shape: "rect",
    fill: "red",
    stroke: "#000",
    strokeWidth: 0,
    ...frame,
    ...more,
  });
}

// The corner radius is 0.18 of the shorter side, up to 8: a height of 20 gives 3.6, while a height
// of 100 would give 18 and is held at 8.
test.each<[string, number, number, Partial<ShapeElement>, string]>([
  ["keeps its stroke inside the box", 100, 50, { strokeWidth: 4 }, 'x="2" y="2" width="96" height="46"'],
  ["has no stroke without a width", 100, 50, {}, 'stroke="none"'],
  ["rounds its corners by its size", 200, 20, { shape: "roundRect" }, 'rx="3.6"'],
  ["rounds its corners by at most 8", 200, 100, { shape: "roundRect" }, 'rx="8"'],
  [
    "draws its preset first",
    100,
    50,
    { preset: "diamond", path: "M0 0 Z" },
    'd="M50 0 L100 25 L50 50 L0 25 Z"',
  ],
  [
    "draws its path where the preset is unknown",
    100,
    50,
    { preset: "gear6", path: "M0 0 L500 1000 Z" },
    'd="M0 0 L50 50 Z"',
  ],
  ["escapes what it is filled with", 10, 10, { fill: '"><script>' }, 'fill="&quot;&gt;&lt;script&gt;"'],
])("a shape %s", (_, w, h, more, markup) => expect(draw(w, h, more)).toContain(markup));

describe("lines", () => {
  test("an arrow's shaft stops inside its head", () => {
    // With a stroke of 2 the head is 8 long and 4 to each side. The shaft ends 0.6 × 8 = 4.8
    // before the tip, at 115.2.
    const arrow = draw(120, 10, { shape: "arrow", strokeWidth: 2 });
    expect(arrow).toContain('x1="0" y1="5" x2="115.2" y2="5"');
    expect(arrow).toContain('d="M112 9 L120 5 L112 1"');
  });

  test("filled ends cover the line's own ends", () => {
    // A stroke of 1 falls back to the smallest end, 6 long. Each end covers 0.6 × 6 = 3.6 of the
    // line, and the oval's centre lies 3 from the edge.
    const line = draw(100, 10, { shape: "line", strokeWidth: 1, headEnd: "oval", tailEnd: "triangle" });
    expect(line).toContain('x1="3.6" y1="5" x2="96.4" y2="5"');
    expect(line).toContain('<ellipse cx="3" cy="5" rx="3" ry="3"');
    expect(line).toContain('points="100 5 94 8 94 2"');
  });

  test("ends of a bent line point along its last leg", () => {
    // The last leg runs straight down, so the base of the triangle lies 6 above the tip at (100,
    // 50) and reaches 3 to the left and right.
    const line = draw(100, 50, { shape: "line", path: "M0 0 L1000 0 L1000 1000", tailEnd: "triangle" });
    expect(line).toContain('points="100 50 97 44 103 44"');
  });
});

test("translucent colours become a colour and an opacity", () => {
  expect(paintAttribute("stroke", "rgba(255, 0, 0, 0.5)")).toBe('stroke="#ff0000" stroke-opacity="0.5"');
  expect(paintAttribute("fill", "RGBA(255,0,0,1)")).toBe('fill="#ff0000"');
  expect(paintAttribute("fill", "red")).toBe('fill="red"');
});

test("gradients run at their angle, dashes grow with the stroke", () => {
  const stops = [
    { at: 0, color: "#fff" },
    { at: 1, color: "#000" },
  ];
  const linear = (angle: number) => gradientMarkup("g", { kind: "linear", angle, stops }, 200, 100);
  expect(linear(0)).toContain('x1="0" y1="50" x2="200" y2="50"');
  expect(linear(90)).toContain('x1="100" y1="0" x2="100" y2="100"');
  // The line through the top left corner that is square to the gradient meets its start.
  expect(linear(45)).toContain('x1="25" y1="-25" x2="175" y2="125"');
  // Each part of the pattern 4, 1.8, 1, 1.8 is multiplied by the stroke width of 2.
  expect(dashAttribute({ dash: "dashDot" }, 2)).toBe(' stroke-dasharray="8 3.6 2 3.6"');
});

test("pictures, gradients and shadows refer to definitions of their own shape", () => {
  const look = {
    fillImage: "data:image/png;base64,AA==",
    shadow: { dx: 0, dy: 30, blur: 4, color: "rgba(0, 0, 0, 0.4)" },
  };
  // The same look is drawn twice because ids must differ even between identical shapes. Each
  // drawing defines two: a clip for the picture and a filter for the shadow.
  const [first, second] = [draw(100, 10, look), draw(100, 10, look)];
  const ids = (markup: string) => [...markup.matchAll(/ id="([^"]+)"/g)].map(([, id]) => id);
  expect(ids(first)).toHaveLength(2);
  for (const id of ids(first)) {
    expect(first).toContain(`url(#${id})`);
    expect(second).not.toContain(`"${id}"`);
  }
  // The filter's area has room for the whole shadow of a flat shape.
  expect(first).toContain('x="-36" y="-36" width="172" height="82"');
});
