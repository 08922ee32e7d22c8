import { expect, test } from "vitest";
import { type Rect, sameRect } from "../../base/rect";
import { withAnnotationDefaults } from "../../kernel/factory/annotationDefaults";
import type { ChartModel } from "../../kernel/model/chartModel";
import { setSeriesLabelPlace } from "../../kernel/model/seriesSettings";
import { EDITABLE_CHARTS } from "../../testing/editableCharts";
import { mountEditor } from "../../testing/mountEditor";

const FRAMES: readonly Rect[] = [
  { x: 40, y: 100, width: 858, height: 324 },
  { x: 61.3, y: 92.7, width: 417.4, height: 289.9 },
];

/** Opens the chart in its frame as the Studio does at this zoom, edits it, and returns what a slide would keep. */
function applied(model: ChartModel, frame: Rect, zoom: number, edit: (model: ChartModel) => unknown) {
  const { x, y, width, height } = frame;
  const { chart, core } = mountEditor(model, {
    rect: { x: x * zoom, y: y * zoom, width: width * zoom, height: height * zoom },
    designReferenceSize: { width, height },
    hostView: { x: 0, y: 0, zoom },
  });
  core.document.edit(edit);
  chart.flushPendingLayout();
  const rect = chart.getRect();
  const result = { model: chart.getModel(), frame: rect };
  chart.dispose();
  result.frame = { x: rect.x / zoom, y: rect.y / zoom, width: rect.width / zoom, height: rect.height / zoom };
  return result;
}

const withFixedPlot = (): ChartModel => {
  const { table, spec } = EDITABLE_CHARTS.clusteredBar();
  return { table, spec: { ...spec, layout: { plotWidthPx: 300, plotHeightPx: 150 } } };
};

test.each(Object.entries({ ...EDITABLE_CHARTS, "chart with a fixed plot": withFixedPlot }))(
  "a %s that is opened and applied again and again stays in its frame",
  (_, make) => {
    for (const first of FRAMES) {
      let state = { model: make(), frame: first };
      for (let round = 0; round < 6; round++) {
        const zoom = [1, 0.83, 1.27][round % 3];
        state = applied(state.model, state.frame, zoom, ({ spec }) => {
          spec.recentColors = [`#12345${round}`];
        });
      }
      for (const side of ["x", "y", "width", "height"] as const) {
        expect(state.frame[side], `${side} of ${JSON.stringify(first)}`).toBeCloseTo(first[side], 2);
      }
    }
  },
);

test.each([
  { arrows: ["cagr"], column: 1, frame: { x: 48, y: 120, width: 420, height: 360 } },
  { arrows: ["delta", "cagr"], column: 3, frame: FRAMES[1] },
] as const)("a waterfall with $arrows keeps its frame while a figure changes to and fro", (each) => {
  const { table, spec } = EDITABLE_CHARTS.waterfall();
  table.categories = ["2023", "Price", "Volume", "Mix", "Costs", "2024"];
  table.values = [[120, 14, 22, -3, -8, "e"]];
  const ends = { from: { categoryIndex: 0 }, to: { categoryIndex: 5 } };
  spec.annotations = each.arrows.map((type) => withAnnotationDefaults({ type, ...ends }, spec));
  const heights: number[] = [];
  let state = { model: { table, spec }, frame: each.frame as Rect };
  for (let round = 0; round < 6; round++) {
    for (const figure of [123, 3]) {
      state = applied(state.model, state.frame, 1, (model) => {
        model.table.values[0][each.column] = figure;
      });
    }
    heights.push(state.frame.height);
  }
  expect(Math.max(...heights) - Math.min(...heights)).toBeLessThan(0.5);
});

const SLIDE: Rect = { x: 0, y: 0, width: 960, height: 540 };
const EDITS: Readonly<Record<string, (model: ChartModel) => unknown>> = {
  legend: ({ table, spec }) =>
    setSeriesLabelPlace(
      spec,
      table.series.map(({ id }) => id),
      "legend",
    ),
  arrows: ({ spec }) => {
    const ends = { from: { categoryIndex: 0 }, to: { categoryIndex: 2 } };
    spec.annotations = [
      { type: "cagr", ...ends },
      { type: "delta", ...ends },
    ];
  },
  title: ({ spec }) => Object.assign(spec, { title: { text: "Sales", fontSize: 40 } }),
};

test.each(
  ["stackedBar100", "clusteredBar", "waterfall", "line", "mekko", "horizontalBar"].flatMap((name) =>
    Object.keys(EDITS).map((edit) => [name, edit] as const),
  ),
)(
  "a %s in a frame as large as the slide stays on it with its %s, and has its size again without",
  (name, edit) => {
    const model = EDITABLE_CHARTS[name]();
    const rect = { x: 10, y: 5, width: 940, height: 525 };
    const { chart, core } = mountEditor(model, { rect, designReferenceSize: rect, growthRoom: () => SLIDE });
    const drawn = core.document.drawn;
    for (let round = 0; round < 3; round++) {
      core.document.edit(EDITS[edit], { atOnce: true });
      const { x, y, width, height } = chart.getRect();
      const { chart: view, scale } = core.stage;
      expect(Math.min(x, y, 960 - x - width, 540 - y - height)).toBeGreaterThanOrEqual(-0.01);
      expect(view.getContentBounds().width * scale).toBeLessThan(width + 1);
      expect(view.getContentBounds().height * scale).toBeLessThan(height + 1);
      core.document.edit((draft) => Object.assign(draft, structuredClone(drawn)), { atOnce: true });
    }
    const after = chart.getRect();
    for (const side of ["x", "y", "width", "height"] as const) expect(after[side]).toBeCloseTo(rect[side], 1);
  },
);

test.each([
  "clusteredBar",
  "stackedBar",
  "waterfall",
  "line",
  "horizontalBar",
  "barsAndLine",
  "stackedBar100",
])("a figure beyond the fixed end of a %s's axis leaves the chart its frame", (name) => {
  const model = EDITABLE_CHARTS[name]();
  model.spec.axes = { ...model.spec.axes, y: { ...model.spec.axes?.y, max: 100 } };
  const rect = { x: 40, y: 76, width: 858, height: 440 };
  const { chart, core } = mountEditor(model, { rect, designReferenceSize: rect, growthRoom: () => SLIDE });
  const type = (figure: number) =>
    core.document.edit(
      ({ table }) => {
        table.values[0][1] = figure;
      },
      { atOnce: true },
    );
  const first = Number(model.table.values[0][1]);
  for (const [figure, tolerancePx] of [
    [5000, 50],
    [first, 0.1],
  ]) {
    type(figure);
    expect(
      sameRect(chart.getRect(), rect, tolerancePx),
      `${figure}: ${JSON.stringify(chart.getRect())}`,
    ).toBe(true);
  }
});

test("balls that outgrew their room return to the same places with redo", () => {
  const { core } = mountEditor(EDITABLE_CHARTS.harveyBall(), { growthRoom: (frame) => frame });
  const grid = () => {
    core.flush();
    const balls = core.stage.chart.findGraphicElements("harveyBall:1:2");
    return JSON.stringify([core.stage.box.getRect(), balls.map((ball) => ball.getBoundingClientRect())]);
  };
  core.document.edit(({ spec }) => Object.assign(spec, { harveyBall: { ...spec.harveyBall, ballPx: 160 } }));
  const grown = grid();
  core.history.undo();
  expect(grid()).not.toBe(grown);
  core.history.redo();
  expect(grid()).toBe(grown);
});
