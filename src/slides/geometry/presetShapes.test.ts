/*
 * Checks the preset shapes by the paths they produce. Most tests turn a path into points in the
 * units of the box and compare corners or extremes; others compare path strings, layers or text
 * areas directly. Many expectations pick corners by index, so they also fix the order in which a
 * shape is drawn.
 */
import { expect, test } from "vitest";
import {
  PRESET_NAMES,
  presetDrawing,
  presetShapePath,
  presetShapePathFromAdj,
  presetTextArea,
} from "./presetShapes";
import { type PathPoint, parsePath, pathPoints, scalePath } from "./shapePath";

/** The corners of a preset in its own box. */
function corners(preset: string, w: number, h: number, adj?: Record<string, number>): PathPoint[] {
  // An unknown preset becomes an empty path here, so it shows up as missing corners.
  const path = scalePath(presetShapePathFromAdj(preset, adj, w, h) ?? "", w, h);
  return parsePath(path).flatMap(pathPoints);
}

test("all 141 presets draw something in wide, tall and flat boxes", () => {
  // The set drops duplicates, so a name listed twice fails too.
  expect(new Set(PRESET_NAMES).size).toBe(141);
  for (const preset of PRESET_NAMES) {
    for (const [w, h] of [
      [300, 40],
      [40, 300],
      [100, 0],
    ]) {
      const path = presetShapePathFromAdj(preset, undefined, w, h);
      // The allowed characters leave out letters as in NaN, Infinity or 1e-7, which catches
      // divisions by zero in the flat box.
      expect(path, preset).toMatch(/^M[-\d. MLCQZ]+$/);
    }
  }
});

// "constructor" is a name that plain objects inherit, so a bare lookup in a record would find
// something.
test.each(["gear6", "bentConnector3", "constructor", ""])("%s isn't a preset shape", (name) => {
  expect(presetShapePathFromAdj(name, undefined, 100, 100)).toBeUndefined();
});

// The callout's tip is the centre (60, 50) moved by 0 and by -80% of the height, which gives (60,
// -30).
test("adjust values move corners and stay within their limits", () => {
  expect(corners("roundRect", 200, 100)[0]).toEqual([16.66, 0]);
  // The value asks for a radius of 100 but gets 50, half the shorter side.
  expect(corners("roundRect", 200, 100, { adj: 100000 })[0]).toEqual([50, 0]);
  expect(corners("rightArrow", 100, 50, { adj2: 200000 })[1][0]).toBe(0);
  expect(corners("triangle", 100, 50, { adj: 0 })[0]).toEqual([0, 0]);
  // The wedge leaves the side that its tip lies on, in the nearer half.
  expect(corners("wedgeRectCallout", 120, 100, { adj1: 0, adj2: -80000 }).slice(1, 4)).toEqual([
    [20, 0],
    [60, -30],
    [50, 0],
  ]);
});

test.each(["star5", "star7", "heptagon", "decagon"])("%s touches all four edges", (preset) => {
  const points = corners(preset, 200, 100);
  const range = (values: number[]) => [Math.min(...values), Math.max(...values)];
  expect(range(points.map(([x]) => x))).toEqual([0, 200]);
  expect(range(points.map(([, y]) => y))).toEqual([0, 100]);
});

test("presets that mirror another one combine with the shape's own flips", () => {
  // This reader ignores names and returns the default of each adjust value.
  const draw = (name: string, w: number, h: number, flipX = false) =>
    presetShapePath(name, (_, value) => value, w, h, flipX);
  expect(draw("curvedLeftArrow", 100, 60, true)).toBe(draw("curvedRightArrow", 100, 60));
  expect(corners("upDownArrow", 100, 300)[0]).toEqual([50, 0]);
  expect(corners("leftArrow", 100, 50)[3]).toEqual([0, 25]);
});

test("open lines enclose an area that can be filled, and solids have a dark side", () => {
  const bracket = presetDrawing("leftBracket", undefined, 50, 100);
  expect([bracket?.area.includes("Z"), bracket?.lines.includes("Z")]).toEqual([true, false]);
  // Top first and lighter, then the side, which is darker.
  const shades = presetDrawing("cube", undefined, 100, 100)?.faces.map(({ shade }) => shade > 0);
  expect(shades).toEqual([false, true]);
});

// Areas are left, top, right, bottom; undefined means no area of its own. The ellipse's starts at
// 100 - 70.7 = 29.3, rounded to 29.
test.each<[string, number[] | undefined]>([
  ["rect", undefined],
  ["triangle", [50, 50, 150, 100]],
  ["ellipse", [29, 15, 171, 85]],
  ["leftArrow", [25, 25, 200, 75]],
  ["upArrow", [50, 25, 150, 100]],
])("text in a shape of kind %s has its own room", (preset, area) => {
  expect(presetTextArea(preset, undefined, 200, 100)?.map(Math.round)).toEqual(area);
});

test("a hole runs the other way round than its outline, so that nothing fills it", () => {
  const area = (polygon: PathPoint[]) =>
    polygon.reduce((sum, [x, y], i) => {
      const [nextX, nextY] = polygon[(i + 1) % polygon.length];
      // The sum is twice the signed area. As y points down, it is positive for a clockwise
      // polygon.
      return sum + x * nextY - nextX * y;
    }, 0);
  const frame = corners("frame", 100, 100);
  // The first four corners are the outer rectangle and the rest the hole, in the order that the
  // frame draws them.
  expect(area(frame.slice(0, 4))).toBeGreaterThan(0);
  expect(area(frame.slice(4))).toBeLessThan(0);
});
