// Annotations on every chart type that takes them, turned to all sides.
import { DEFAULT_THEME, newSlide } from "../../src/deck/model/factories";
import type {
  Annotation,
  Cell,
  ChartModel,
  ChartOrientation,
  ChartSpec,
  ChartType,
} from "../../src/kernel/model/chartModel";
import { renderSlide } from "../../src/slides/render/slideRenderer";
import { injectStyle } from "../../src/ui/style/injectStyle";
import { chartFigure } from "../chartFigure";

/**
 * Builds named chart models in memory and draws them side by side, so that the placing of
 * annotations can be judged by eye. Two builders turn compact data into models, one for charts
 * over categories and one for point clouds, and both feed a single array that is filled while the
 * module loads. The entry function filters that array by the page address and sends each model to
 * a chart figure or, for the size check, to the slide renderer. Orientation is added to a copy of
 * the spec at drawing time, so the shared models stay unchanged between figures.
 */
const shown = { visible: true };
const hidden = { visible: false };
/**
 * The default axes in chart(): without a value axis, the numbers are read from the labels of
 * segments, totals and points.
 */
const bare = { x: { line: shown, labels: shown }, y: { line: hidden, ticks: hidden, labels: hidden } };
/**
 * For examples where the value scale itself matters, such as most of those with an axis break.
 */
const full = {
  x: { line: shown, ticks: hidden, labels: shown },
  y: { line: shown, ticks: shown, labels: shown },
};

/**
 * Series ids come from the position of the row, not from its name: in `orders`, Plan becomes s1
 * and Actual s2. Annotations name these ids, so changing the order of the rows changes what they
 * point at. The table holds one array of values per series, with one cell per category.
 */
function chart(
  type: ChartType,
  categories: string[],
  rows: Record<string, Cell[]>,
  annotations: Annotation[],
  spec: Partial<ChartSpec> = {},
): ChartModel {
  // The caller's spec is spread last and only one level deep. A key given there replaces the
  // default as a whole: `axes: full` drops `bare` entirely instead of merging with it.
  return {
    table: {
      categories,
      series: Object.keys(rows).map((name, i) => ({ id: `s${i + 1}`, name })),
      values: Object.values(rows),
    },
    spec: {
      version: "2.0.0",
      type,
      data: { kind: "embedded" },
      axes: bare,
      annotations,
      labels: { segments: shown, totals: { visible: type !== "clusteredBar" }, points: shown },
      ...spec,
    },
  };
}

/**
 * The index counts from zero, so at(4) is 2025 in `years`. Anchors without a series leave seriesId
 * undefined, as in the stacked examples, while those in clusters and lines mostly name one.
 */
const at = (categoryIndex: number, seriesId?: string) => ({ categoryIndex, seriesId });
const years = ["2021", "2022", "2023", "2024", "2025"];
/**
 * The stacks add up to 274, 294, 323, 350 and 397. Their mean is 327.6, and compound growth from
 * the first to the last is about 9.7% a year over four steps, which helps in checking the drawn
 * labels.
 */
const revenue = {
  Services: [62, 81, 108, 141, 187],
  Maintenance: [118, 121, 127, 126, 131],
  Licences: [94, 92, 88, 83, 79],
};
/**
 * Germany has 210 against 228, a difference of 18 or about 8.6%.
 */
const orders = { Plan: [210, 165, 140, 95, 70], Actual: [228, 171, 122, 104, 78] };
/**
 * The last cell is the marker "e" instead of a number. The seven cells before it run up from 182
 * to 249 and down again to 215. None of these running sums falls below 182, so the break from 20
 * to 160 cuts no floating step.
 */
const bridge = { EBIT: [182, 24, 31, 12, -19, -9, -6, "e"] };
/**
 * One label for each cell of `bridge`; the two must keep the same length, and at(7) must remain
 * the closing bar.
 */
const steps = ["2024", "Volume", "Price", "Mix", "Wages", "Energy", "One-offs", "2025"];

/**
 * Names matter because `only` compares their beginnings: "clusters" also shows "clusters with a
 * break". Breaks are set where no bar ends. In the wavy one, the other stacks reach 318 at most
 * and the tall one has its first boundary at 1062, so 340 to 950 is free. The losses use `abs`
 * because a percentage from -40 to 60 would cross zero and say little; the difference is 100. In
 * the shares, each column adds up to 100. Changed data needs the breaks and anchors checked again.
 */
const examples: [string, ChartModel][] = [
  [
    "growth and deltas",
    chart("stackedBar", years, revenue, [
      { type: "cagr", from: at(0), to: at(4) },
      { type: "delta", from: at(2), to: at(3) },
      { type: "delta", from: at(3), to: at(4) },
    ]),
  ],
  [
    "deltas from one bar, nested",
    chart("stackedBar", years, revenue, [
      { type: "delta", from: at(0), to: at(2) },
      { type: "delta", from: at(0), to: at(4), mode: "abs" },
      { type: "delta", from: at(1), to: at(3) },
    ]),
  ],
  [
    "growth in two steps",
    chart("stackedBar", years, revenue, [
      { type: "cagr", from: at(0), to: at(2) },
      { type: "cagr", from: at(2), to: at(4) },
      { type: "cagr", from: at(0), to: at(4) },
    ]),
  ],
  [
    "level and mean",
    chart("stackedBar", years, revenue, [
      { type: "level", from: at(0), to: at(4) },
      { type: "refLine", y: 0, source: "mean" },
      { type: "refLine", y: 200, labelLane: 0 },
    ]),
  ],
  [
    "clusters",
    chart("clusteredBar", ["Germany", "France", "Britain", "Nordics", "Iberia"], orders, [
      { type: "delta", from: at(0, "s1"), to: at(0, "s2") },
      { type: "delta", from: at(0, "s2"), to: at(3, "s2") },
      { type: "level", from: at(2, "s1"), to: at(2, "s2"), lane: 2.5 },
      { type: "connector", from: at(3, "s2"), to: at(4, "s1") },
    ]),
  ],
  [
    "clusters with a break",
    chart(
      "clusteredBar",
      ["Germany", "France", "Britain", "Nordics", "Iberia"],
      { Plan: [1210, 165, 140, 95, 70], Actual: [1328, 171, 122, 104, 78] },
      [
        { type: "axisBreak", from: 240, to: 1100 },
        { type: "delta", from: at(0, "s1"), to: at(0, "s2") },
      ],
      { axes: full },
    ),
  ],
  [
    "stack with a wavy break",
    chart(
      "stackedBar",
      years,
      { A: [1062, 81, 108, 141, 187], B: [118, 121, 127, 126, 131] },
      [
        { type: "axisBreak", from: 340, to: 950, style: "wave" },
        { type: "cagr", from: at(1), to: at(4) },
      ],
      { axes: full },
    ),
  ],
  [
    "waterfall",
    chart("waterfall", steps, bridge, [
      { type: "delta", from: at(0), to: at(7) },
      { type: "level", from: at(0), to: at(7) },
      { type: "axisBreak", from: 20, to: 160 },
    ]),
  ],
  [
    "waterfall connector",
    chart("waterfall", steps, bridge, [
      { type: "connector", from: { ...at(3), at: "end" }, to: { ...at(7), at: "end" } },
      { type: "delta", from: at(0), to: at(3) },
      { type: "delta", from: at(3), to: at(7) },
    ]),
  ],
  [
    "lines",
    chart(
      "line",
      years,
      revenue,
      [
        { type: "cagr", from: at(0, "s1"), to: at(4, "s1") },
        { type: "delta", from: at(0, "s3"), to: at(4, "s3") },
        { type: "refLine", y: 100 },
        { type: "axisBreak", from: 10, to: 50 },
      ],
      { axes: full },
    ),
  ],
  [
    "losses",
    chart("clusteredBar", years, { Profit: [-40, -25, 10, 35, 60] }, [
      { type: "delta", from: at(0), to: at(4), mode: "abs" },
      { type: "delta", from: at(0), to: at(1), mode: "abs" },
      { type: "level", from: at(0), to: at(4), mode: "abs" },
    ]),
  ],
  [
    "shares",
    chart(
      "stackedBar100",
      ["2019", "2021", "2023", "2025"],
      { Online: [18, 37, 46, 55], Partners: [27, 24, 22, 20], Branches: [55, 39, 32, 25] },
      [
        { type: "level", from: at(0, "s3"), to: at(3, "s3") },
        {
          type: "connector",
          from: { ...at(0, "s3"), corner: "topRight" },
          to: { ...at(1, "s3"), corner: "topLeft" },
        },
        { type: "refLine", y: 50 },
      ],
    ),
  ],
];

/**
 * Each point is an [x, y] pair. The two series differ in length, which works because every series
 * carries its own x values.
 */
const shares = Object.entries({
  Plants: [
    [2, 14],
    [5, 22],
    [9, 31],
    [14, 40],
    [19, 47],
  ],
  Depots: [
    [3, 40],
    [8, 33],
    [15, 22],
    [22, 12],
  ],
});
/**
 * Splits the pairs: x goes to the series, y to the row of values at the same position. The first
 * point of Plants, [2, 14], becomes x 2 in s1 and 14 in the first row. There are no categories, so
 * annotations here refer to a series id or to axis values.
 */
const scatter = (type: ChartType, annotations: Annotation[]): ChartModel => ({
  table: {
    categories: [],
    series: shares.map(([name, points], i) => ({ id: `s${i + 1}`, name, x: points.map(([x]) => x) })),
    values: shares.map(([, points]) => points.map(([, y]) => y)),
  },
  spec: {
    version: "2.0.0",
    type,
    data: { kind: "embedded" },
    axes: {
      x: { line: shown, ticks: shown, labels: shown },
      y: { line: shown, ticks: shown, labels: shown },
    },
    annotations,
  },
});
// Added here because `shares` and `scatter` are constants that do not exist yet when the first
// list is evaluated. The break on x from 10 to 13 lies between the points at 9 and 14, and the one
// from 2 to 11 ends below the lowest y, which is 12.
examples.push(
  [
    "trendlines",
    scatter("scatter", [
      { type: "trendline", seriesId: "s1", equation: true, rSquared: true },
      { type: "trendline", seriesId: "s2", rSquared: true, labelAt: "mid" },
      { type: "refLine", y: 30 },
    ]),
  ],
  [
    "x axis break",
    scatter("scatter", [
      { type: "axisBreak", axis: "x", from: 10, to: 13 },
      { type: "axisBreak", from: 2, to: 11 },
    ]),
  ],
  [
    "titled",
    chart(
      "stackedBar",
      years,
      revenue,
      [
        { type: "refLine", y: 0, source: "mean" },
        { type: "level", from: at(0), to: at(4) },
        { type: "delta", from: at(0), to: at(4) },
      ],
      {
        title: { text: "Services carry the growth" },
        subtitle: { text: "Revenue, € million" },
        footnote: { text: "Source: annual reports" },
        axes: full,
      },
    ),
  ],
  [
    "titled clusters, long labels",
    chart(
      "clusteredBar",
      ["Germany", "France", "Britain", "Nordics", "Iberia"],
      orders,
      [
        {
          type: "delta",
          from: at(0, "s1"),
          to: at(0, "s2"),
          label: { template: [{ kind: "percent" }, { kind: "text", text: " against plan" }] },
        },
        { type: "cagr", from: at(0), to: at(4) },
        { type: "delta", from: at(3, "s1"), to: at(3, "s2") },
        { type: "delta", from: at(4, "s1"), to: at(4, "s2") },
      ],
      { title: { text: "Germany is ahead" }, footnote: { text: "Source: order book" } },
    ),
  ],
);

/**
 * The order counts: scatter charts take just the first entry, and the slide view takes the first
 * two, one upright and one sideways.
 */
const ORIENTATIONS: ChartOrientation[] = ["bottom", "right", "top", "left"];
const SIZE = { width: 560, height: 320 };

const CSS = `
body { margin: 0; background: #f5f6f8; }
#host { max-width: 1400px; margin: 0 auto; padding: 12px 32px 48px; }
h2 { margin: 28px 0 12px; font-size: 15px; font-weight: 600; color: #0f172a; }
.sheet { display: grid; grid-template-columns: repeat(auto-fill, minmax(640px, 1fr)); gap: 20px; }
figure { margin: 0; padding: 28px 40px; background: #fff; border: 1px solid #e2e5ea; border-radius: 8px; }
`;

/** `?only=clusters` shows the examples whose names begin like this, `?sizes` each as slides draw it in five sizes. */
export function show(host: HTMLElement) {
  injectStyle("gallery-annotations", CSS);
  const parameters = new URLSearchParams(location.search);
  const only = parameters.get("only") ?? "";
  for (const [name, { table, spec }] of examples.filter(([name]) => name.startsWith(only))) {
    const heading = host.appendChild(document.createElement("h2"));
    heading.textContent = name;
    const sheet = host.appendChild(document.createElement("div"));
    // The switch carries no value, so its presence is tested. This branch leaves before the grid
    // class is set, since the slides bring their own flex layout.
    if (parameters.has("sizes")) {
      showOnSlides(sheet, { table, spec });
      continue;
    }
    sheet.className = "sheet";
    for (const orientation of spec.type === "scatter" ? ORIENTATIONS.slice(0, 1) : ORIENTATIONS) {
      const figure = sheet.appendChild(document.createElement("figure"));
      // A fresh spec for every figure keeps the orientation of one from reaching the next.
      chartFigure(figure, SIZE)({ table, spec: { ...spec, orientation } });
    }
  }
}

/**
 * Width and height in pixels, from a wide chart to narrow and very flat ones, where labels and
 * annotations compete for room.
 */
const SIZES_ON_SLIDES = [
  [880, 400],
  [540, 310],
  [430, 360],
  [290, 340],
  [430, 200],
];

/**
 * Gives each combination a slide of its own with one chart at the origin: ten slides for an
 * example, five for a scatter chart.
 */
function showOnSlides(host: HTMLElement, { table, spec }: ChartModel) {
  host.style.cssText = "display:flex; flex-wrap:wrap; gap:12px";
  for (const orientation of spec.type === "scatter" ? ORIENTATIONS.slice(0, 1) : ORIENTATIONS.slice(0, 2)) {
    for (const [w, h] of SIZES_ON_SLIDES) {
      // `as const` keeps `kind` as the literal "chart", which a plain object would widen to
      // string. The fixed id causes no clash, as each slide holds a single element.
      const chart = {
        kind: "chart",
        id: "c",
        x: 0,
        y: 0,
        w,
        h,
        table,
        spec: { ...spec, orientation },
      } as const;
      const slide = renderSlide(newSlide({ elements: [chart] }), DEFAULT_THEME, { mode: "static" });
      // Shrinks the slide to the chart's own size. Appending to the style keeps what the renderer
      // has set inline, and the later width and height win.
      slide.style.cssText += `width:${w}px; height:${h}px`;
      host.append(slide);
    }
  }
}
