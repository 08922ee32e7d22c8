// Lines, points and rings that are hard to label well.

import type { ChartModel, ChartSpec, ChartType } from "../src/kernel/model/chartModel";
import { chart, named } from "./sampleChart";

/**
 * One object shared by reference across the chart specs below, so changing a property of it at run
 * time would alter axes and labels in many charts at once. Spread it, as `{ ...shown, format }`
 * does, to add a setting in one place.
 */
const shown = { visible: true };
/**
 * Twelve entries, and the rows charted against them hold twelve values each, matched by position.
 * Dropping a value in the middle of a row would shift the later months.
 */
const MONTHS = "Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec".split(" ");
/**
 * Sets the x axis alone. A chart that needs a further axis spreads this and adds it, as the
 * stacked bars do with `y2`.
 */
const categoryAxis = { x: { line: shown, labels: shown } };
const fullAxes = {
  x: { line: shown, ticks: shown, labels: shown },
  y: { line: shown, ticks: shown, labels: shown, grid: shown },
};

/**
 * Partial, so a lookup by chart type can give undefined. The models are built once, when the
 * module loads: `names`, `ring` and `points` can be called here because function declarations are
 * hoisted, while the constants above must stay above. Keys such as `s6` count the series from one
 * in the order written. `Operating margin` is the sixth row of the stacked bars, so a row inserted
 * before it would take over its line shape and second axis. In the long tail, `Product 1` is 300 /
 * 2 = 150 and `Product 14` is 300 / 15 = 20.
 */
export const DEMANDING_POINT_CHARTS: Partial<Record<ChartType, ChartModel[]>> = {
  line: [
    chart(
      "line",
      MONTHS,
      {
        Online: [31, 33, 36, 34, 38, 41, 40, 44, 47, 52, 61, 58],
        "Branches and partners": [42, 41, 41, 39, 38, 38, 36, 35, 36, 37, 41, 43],
        Telephone: [12, 12, 11, 13, 12, 10, 9, 9, 10, 9, 8, 8],
      },
      {
        title: { text: "Online sales overtook the branches in May" },
        subtitle: { text: "Orders, thousand" },
        axes: categoryAxis,
        labels: { points: shown },
        series: { s1: { marker: "circle", outline: { width: 2.5 } }, s2: { marker: "square" } },
      },
    ),
    chart(
      "line",
      MONTHS,
      {
        Solar: [2, 4, 9, 14, 18, 21, 22, 19, 13, 8, 3, 2],
        Wind: [28, 26, 24, "", "", 14, 13, 15, 19, 23, 27, 30],
      },
      {
        title: { text: "Sun and wind complement each other" },
        subtitle: { text: "Production, GWh; wind meter out of order in April and May" },
        axes: fullAxes,
        lineFill: true,
        lineGaps: "break",
        series: { s1: { color: "#F59E0B" }, s2: { color: "#0EA5E9" } },
      },
    ),
    chart(
      "line",
      ["2019", "2020", "2021", "2022", "2023", "2024", "2025"],
      Object.fromEntries(
        ["Germany", "France", "Italy", "Spain", "Poland", "Sweden", "Austria", "Belgium"].map((name, i) => [
          name,
          [0, 1, 2, 3, 4, 5, 6].map((year) => Math.round(100 + year * (i - 2) + 6 * Math.sin(i + year))),
        ]),
      ),
      {
        title: { text: "Eight countries, closely together" },
        subtitle: { text: "2019 = 100" },
        axes: fullAxes,
      },
    ),
  ],
  stackedBar: [
    chart(
      "stackedBar",
      ["2021", "2022", "2023", "2024", "2025"],
      {
        Subscriptions: [180, 214, 260, 318, 391],
        Services: [96, 102, 99, 108, 112],
        Hardware: [12, 11, 9, 6, 4],
        Training: [8, 9, 7, 9, 10],
        Licences: [5, 4, 3, 2, 1],
        "Operating margin": [0.11, 0.12, 0.14, 0.15, 0.18],
      },
      {
        title: { text: "Small lines of business hardly count" },
        subtitle: { text: "Revenue, € million, and margin" },
        axes: { ...categoryAxis, y2: {} },
        labels: {
          segments: shown,
          totals: shown,
          points: { ...shown, format: { magnitude: -2, suffix: "%" } },
        },
        series: { s6: { shape: "line", axis: "y2", marker: "circle", color: "#F97316" } },
      },
    ),
  ],
  clusteredBar: [
    chart(
      "clusteredBar",
      MONTHS,
      {
        "2023": [1210, 1180, 1320, 1290, 1350, 1400, 1280, 1190, 1380, 1420, 1510, 1620],
        "2024": [1250, 1230, 1350, 1330, 1390, 1450, 1340, 1240, 1420, 1490, 1580, 1710],
        "2025": [1310, 1290, 1400, 1410, 1440, 1520, 1390, 1300, 1490, 1560, 1660, 1790],
      },
      {
        title: { text: "Every month beats the year before" },
        subtitle: { text: "Orders" },
        axes: categoryAxis,
        labels: { segments: { ...shown, format: { grouping: true } } },
      },
    ),
  ],
  mekko: [
    chart(
      "mekko",
      ["Germany", "France", "Benelux", "Malta", "Nordics", "Cyprus"],
      {
        Own: [410, 260, 140, 4, 120, 6],
        "Competitor A": [300, 210, 90, 3, 70, 2],
        "Competitor B": [22, 9, 6, 1, 4, 1],
        Others: [18, 8, 7, 1, 5, 1],
      },
      {
        title: { text: "We lead in every market, however small" },
        axes: categoryAxis,
        labels: { segments: shown, totals: shown },
      },
    ),
  ],
  scatter: [
    points("scatter", 60, "Company", {
      title: { text: "Larger companies do not grow more slowly" },
      axes: {
        x: { line: shown, labels: shown, title: { text: "Revenue, € million" }, log: true },
        y: { line: shown, labels: shown, title: { text: "Growth, %" } },
      },
    }),
    points("scatter", 2000, "No.", { title: { text: "Two thousand points" }, axes: fullAxes }),
  ],
  bubble: [
    points("bubble", 12, "Market", {
      title: { text: "The largest markets grow least" },
      axes: {
        x: { line: shown, labels: shown, title: { text: "Market share, %" } },
        y: { line: shown, labels: shown, title: { text: "Growth, %" } },
      },
    }),
  ],
  donut: [
    ring(
      { Cloud: 46, Consulting: 27, Maintenance: 15, "Education and training": 7, Licences: 3, Other: 2 },
      {
        title: { text: "Cloud makes up almost half of the business" },
        donut: { holePercent: 55, centerLabel: { value: "€ 1.2 bn", caption: "revenue 2025" } },
        series: names("end", 6),
      },
    ),
    ring(
      { Rent: 31, Energy: 24, Staff: 22, Insurance: 9, Repairs: 6, Cleaning: 4, Postage: 2, Software: 2 },
      {
        title: { text: "Rent, energy and staff make up most of the cost" },
        donut: { sliceLabels: "callout" },
        series: names("end", 8),
      },
    ),
    ring(
      { Yes: 61, "Rather yes": 21, Undecided: 9, "Rather no": 6, No: 3 },
      {
        title: { text: "Four of five would buy again" },
        donut: { sliceLabels: "outside", rotation: { seriesId: "s1", edge: "start", angle: 90 } },
        points: { "s1:0": { exploded: true } },
      },
    ),
    ring(
      Object.fromEntries(
        Array.from({ length: 14 }, (_, i) => [`Product ${i + 1}`, Math.round(300 / (i + 2))]),
      ),
      { title: { text: "A long tail of small products" }, donut: { holePercent: 40 } },
    ),
  ],
  harveyBall: [
    chart(
      "harveyBall",
      [
        "Range of functions",
        "Price over five years",
        "Availability of consultants",
        "Data protection",
        "Roadmap",
        "References",
      ],
      {
        "Build it in our own department": [100, 25, 50, 100, 75, 0],
        "Extend the present system": [50, 75, 75, 50, 25, 50],
        "Buy a standard package and adapt it to our processes": [75, 50, 100, 75, 100, 100],
      },
      { title: { text: "A standard package serves us best" }, footnote: { text: "Source: project team" } },
    ),
  ],
};

/**
 * Builds the same label setting for `s1` up to `s` plus `count`; a count of 2 gives keys `s1` and
 * `s2`. The count is passed by hand, so it has to follow the number of slices when a ring gains or
 * loses one.
 */
function names(place: "end", count: number): ChartSpec["series"] {
  return Object.fromEntries(Array.from({ length: count }, (_, i) => [`s${i + 1}`, { label: { place } }]));
}

/**
 * Turns slices into a donut in which each slice is a series of its own with a single value. That
 * is why single slices are styled through `series` in the settings.
 */
function ring(slices: Record<string, number>, settings: Partial<ChartSpec>): ChartModel {
  // `{ Rent: 31 }` becomes `{ Rent: [31] }`, one value for the one category. Slices keep the order
  // in which the object lists them.
  const rows = Object.fromEntries(Object.entries(slices).map(([name, value]) => [name, [value]]));
  // The settings come last and are merged only at the top level: a ring that passes its own
  // `labels` or `formats` replaces the default object whole, and would have to repeat `segments`
  // or `share` to keep it.
  return chart("donut", [""], rows, {
    labels: { segments: shown },
    formats: { share: { magnitude: -2, suffix: "%" } },
    ...settings,
  });
}

/** The same points on every visit. */
function points(
  type: "scatter" | "bubble",
  count: number,
  name: string,
  settings: Partial<ChartSpec>,
): ChartModel {
  // Local to the call, so each chart starts from the same seed, whatever was built before it. Two
  // charts therefore begin with the same coordinates and sizes and differ in count and names. The
  // seed must not be 0, since multiplying would then give 0 for good.
  let seed = 7;
  // A Lehmer generator in place of `Math.random`, which cannot be seeded. Its results lie strictly
  // between 0 and 1.
  const random = () => {
    // The product stays below 2 ** 31 * 16,807, about 3.6e13, well within the integers a double
    // holds exactly, so the remainder is exact. The first step gives 7 * 16,807 = 117,649.
    seed = (seed * 16_807) % 2_147_483_647;
    return seed / 2_147_483_647;
  };
  // Three draws per point, in the order x, y, size; adding or reordering a draw changes the points
  // that follow. x spreads evenly over the powers of ten from 10 to 1000, so it suits a
  // logarithmic axis and is never 0. y runs from 0 to 20 in tenths. Squaring the draw makes small
  // sizes more frequent within 5 to 100. The first point comes out as x 10, y 18.4, size 13.
  const all = Array.from({ length: count }, (_, i) => ({
    name: `${name} ${i + 1}`,
    x: Math.round(10 ** (1 + 2 * random())),
    y: Math.round(200 * random()) / 10,
    size: Math.round(5 + 95 * random() ** 2),
  }));
  // x, sizes and labels are parallel arrays: index i means the same point in each, and in the row
  // of y values below. Sizes are filled in for scatter charts too.
  const series = {
    ...named("All", 0),
    x: all.map(({ x }) => x),
    sizes: all.map(({ size }) => size),
    pointLabels: all.map((point) => point.name),
  };
  // Called without categories or rows, for the settings alone; the table is put in afterwards.
  const model = chart(type, [], {}, settings);
  // Replaces the whole table and keeps the rest of the model. `values` has one row, for the one
  // series, and that row holds the y values.
  return { ...model, table: { categories: [], series: [series], values: [all.map(({ y }) => y)] } };
}
