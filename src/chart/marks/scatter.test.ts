/*
 * Checks which points of a scatter or bubble chart are placed, how large they are, what their
 * labels say and where these stand. The first tests send one small chart through the layout and
 * compare pixels or texts. Those on crowding skip the chart and hand made-up points straight to
 * the label search. The last test goes through the chart again, with one long name near the frame.
 */
import { expect, test } from "vitest";
import { growRect, rectsOverlap } from "../../base/rect";
import type { ChartSpec } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { textRect } from "../labels/labelPlacement";
import { buildRenderModel } from "../layout/buildRenderModel";
import { scalesInPlot } from "../layout/scales";
import { type LabelledPoint, placePointLabels } from "./pointLabelSearch";
import { scatterPointLabels } from "./scatter";
import { scatterPoints } from "./scatterPoints";

/**
 * With axes from 0 to 100 this plot gives 4 px per unit, and y runs downward: a value of 40 lies
 * at 400 - 160 = 240.
 */
const PLOT = { left: 0, right: 400, top: 0, bottom: 400 };
const AXES = { x: { min: 0, max: 100 }, y: { min: 0, max: 100 } };

/**
 * The four points cover one case each: a plain one, one without an x value, one whose value of 150
 * is beyond the axis, and one without a name. Expected lists therefore hold at most points 0 and
 * 3.
 */
function laidOut(type: "scatter" | "bubble", sizes?: (number | string)[], spec: Partial<ChartSpec> = {}) {
  const { table, spec: whole } = chartOf(type, [[50, 20, 150, 40]], { axes: AXES, ...spec });
  const [series] = table.series;
  Object.assign(series, { x: [50, "", 50, 90], pointLabels: ["Ulm", "Bonn", "Kiel", ""], sizes });
  const model = buildRenderModel({ ...table, categories: [] }, whole, { width: 400, height: 400 });
  return [model, scalesInPlot(model, PLOT)] as const;
}

test("Points without an x value or off the axes are left out", () => {
  expect(scatterPoints(...laidOut("scatter")).map(({ key, x, y }) => [key, x, y])).toEqual([
    ["S1:0", 200, 200],
    ["S1:3", 360, 240],
  ]);
});

// Point 3 has a quarter of the size of point 0, so half its radius: 25 against 50. Sizes of 0
// still give entries, with a radius of 0.
test.each([
  ["with sizes", [4, 1, 1, 1], [50, 25]],
  ["without any sizes", undefined, [25, 25]],
  ["with sizes of 0", [0, 0, 0, 0], [0, 0]],
])("The area of a bubble follows its size, %s", (_, sizes, radii) => {
  expect(scatterPoints(...laidOut("bubble", sizes)).map(({ radius }) => radius)).toEqual(radii);
});

// Point 3 has no name, so it gets no label when names stand alone and just "40" when values are
// shown too.
test.each([
  [{}, ["Ulm"]],
  [{ points: { visible: true } }, ["Ulm 50", "40"]],
  [{ categories: { visible: false }, points: { visible: true } }, ["50", "40"]],
  [{ categories: { visible: false } }, []],
])("Points are labelled with names and values as %j says", (labels, texts) => {
  expect(scatterPointLabels(...laidOut("scatter", undefined, { labels })).map(({ text }) => text)).toEqual(
    texts,
  );
});

const labelAt = (x: number, y: number, more: Partial<LabelledPoint> = {}): LabelledPoint => ({
  x,
  y,
  radius: 4,
  gap: 4,
  size: { width: 40, height: 17 },
  ...more,
});
const place = (labels: LabelledPoint[]) => placePointLabels(labels, labels, PLOT);

// The bubble is 90 px across, enough for a label of 40 by 17. The second label starts at 200 + 4 +
// 4 = 208. The third would reach 380 + 8 + 40 = 428, beyond 400, so it ends at 380 - 8 = 372
// instead.
test("A label stands in a bubble that has room for it, else beside its point and inside the plot", () => {
  const [bubble, point, atEdge] = place([
    labelAt(100, 100, { radius: 45 }),
    labelAt(200, 200),
    labelAt(380, 300),
  ]);
  expect(bubble).toMatchObject({ x: 100, y: 100, isInside: true });
  expect(point).toMatchObject({ x: 208, y: 200, textAnchor: "start" });
  expect(atEdge).toMatchObject({ x: 372, textAnchor: "end" });
});

test("In a crowd labels cover neither points nor each other, and give way to one placed by hand", () => {
  // Points 14 px apart with labels 40 px wide can't all have their label next to them.
  const crowd = Array.from({ length: 25 }, (_, i) =>
    labelAt(180 + (i % 5) * 14, 180 + Math.floor(i / 5) * 14),
  );
  const byHand = { x: 170, y: 200, textAnchor: "end", verticalAnchor: "middle" } as const;
  crowd[0] = { ...crowd[0], fixedPlace: byHand };
  const places = place(crowd);
  expect(places[0]).toMatchObject({ ...byHand, isCrowded: false });
  // Crowded labels have no proper place and are left out. The others shrink by 1 px, so that boxes
  // that just touch don't count as overlapping.
  const boxes = places.flatMap((each, i) =>
    each.isCrowded ? [] : [growRect(textRect(each, crowd[i].size), -1)],
  );
  expect(boxes.length).toBeGreaterThan(10);
  expect(places.some(({ hasLeader }) => hasLeader)).toBe(true);
  for (const [i, box] of boxes.entries()) {
    expect(boxes.slice(i + 1).some((other) => rectsOverlap(box, other))).toBe(false);
    expect(crowd.some(({ x, y }) => rectsOverlap(box, { x: x - 2, y: y - 2, width: 4, height: 4 }))).toBe(
      false,
    );
  }
});

// The names are 70 px wide and the bubbles 60, so no name fits into its own bubble.
test("no name is left out of a plot with room for it", () => {
  const crowd = Array.from({ length: 10 }, (_, i) =>
    labelAt(50 + 9 * (i % 4), 110 + 30 * Math.floor(i / 4), { radius: 30, size: { width: 70, height: 17 } }),
  );
  expect(place(crowd).filter(({ isCrowded }) => isCrowded)).toEqual([]);
});

test("a long name under a point near the frame stays inside it, also where its letters are wide", () => {
  const [model, scales] = laidOut("scatter");
  const name = "Geschäftskundenbetreuung";
  const series = model.series.map((each) => ({ ...each, pointLabels: ["", "", "", name] }));
  // The point lies at 360, just 40 px from the frame. A centred name of 169 px reaches 84.5 px to
  // the right, so its x has to be below 315.5.
  const [{ x, textAnchor }] = scatterPointLabels(
    { ...model, series },
    { ...scales, plot: { ...PLOT, left: 200 } },
  );
  // As wide as in Arial.
  expect([textAnchor, x + 169 / 2 < PLOT.right]).toEqual(["middle", true]);
});
