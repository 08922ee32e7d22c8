// One typical business chart of every type, as people build them for a deck.

import type { Annotation, AxesSpec, ChartModel, ChartSpec, ChartType } from "../src/kernel/model/chartModel";
import { chart, named, spec } from "./sampleChart";

/**
 * These two small objects are shared by reference across the axes and labels of nearly all charts
 * below. Writing to one at runtime would change many charts at once, so a special case needs an
 * object of its own.
 */
const shown = { visible: true };
const hidden = { visible: false };
/**
 * The bar charts get this axis through bareAxes, while the line chart pairs it with a visible
 * value axis. An edit here therefore restyles both groups.
 */
const categoryAxis = {
  line: { visible: true, style: { color: "#333333", width: 1 } },
  ticks: hidden,
  labels: shown,
};
/**
 * With line, ticks, grid and labels of the value axis off, figures can be read only from the bars
 * themselves. Each chart that uses these axes therefore switches segment labels on; without them
 * it would show no numbers.
 */
const bareAxes: AxesSpec = {
  x: categoryAxis,
  y: { line: hidden, ticks: hidden, grid: hidden, labels: hidden },
};
/**
 * Totals suit charts whose columns differ in sum. The 100 % chart asks for segments only, because
 * each of its columns adds up to 100, as in 2025 with 55 + 20 + 25.
 */
const valuesAndTotals = { segments: shown, totals: shown };

/**
 * The Record type makes the compiler demand a sample for each ChartType. Titles state findings, so
 * figures and titles must change together: the EBIT steps take 182 to 215, and prices at +31
 * outweigh wages and energy at −28. Annotations and point keys count categories from 0: "s1:4" is
 * Wages, and the delta at index 2 compares the United Kingdom's plan of 140 with its actual 122.
 * Inserting a category shifts them all. In hand-built tables, values holds one row per series and
 * one entry per category. The custom chart reads its value by the id s1, not by the series name.
 */
export const BUSINESS_CHARTS: Record<ChartType, ChartModel> = {
  stackedBar: chart(
    "stackedBar",
    ["2021", "2022", "2023", "2024", "2025"],
    {
      Services: [62, 81, 108, 141, 187],
      Maintenance: [118, 121, 127, 126, 131],
      Licences: [94, 92, 88, 83, 79],
    },
    {
      title: { text: "Services carry the growth" },
      subtitle: { text: "Revenue by line of business, € million" },
      footnote: { text: "Source: annual reports" },
      axes: bareAxes,
      labels: valuesAndTotals,
      annotations: [growth(0, 4)],
    },
  ),
  stackedBar100: chart(
    "stackedBar100",
    ["2019", "2021", "2023", "2025"],
    { Online: [18, 37, 46, 55], Partners: [27, 24, 22, 20], Branches: [55, 39, 32, 25] },
    {
      title: { text: "More than half of all sales are online" },
      subtitle: { text: "Sales by channel, %" },
      footnote: { text: "Source: controlling" },
      axes: bareAxes,
      labels: { segments: shown },
    },
  ),
  clusteredBar: chart(
    "clusteredBar",
    ["Germany", "France", "United Kingdom", "Nordics", "Iberia"],
    { Plan: [210, 165, 140, 95, 70], Actual: [228, 171, 122, 104, 78] },
    {
      title: { text: "All countries but one beat their plan" },
      subtitle: { text: "Order intake 2025, € million" },
      footnote: { text: "Source: order book, 31 December 2025" },
      axes: bareAxes,
      labels: { segments: shown },
      annotations: [
        {
          type: "delta",
          from: { categoryIndex: 2, seriesId: "s1" },
          to: { categoryIndex: 2, seriesId: "s2" },
          mode: "pct",
        },
      ],
    },
  ),
  waterfall: chart(
    "waterfall",
    ["EBIT 2024", "Volume", "Price", "Product mix", "Wages", "Energy", "One-offs", "EBIT 2025"],
    { EBIT: [182, 24, 31, 12, -19, -9, -6, "e"] },
    {
      title: { text: "Higher prices more than pay for wages and energy" },
      subtitle: { text: "EBIT bridge, € million" },
      footnote: { text: "Source: management accounts" },
      axes: bareAxes,
      labels: valuesAndTotals,
      points: {
        "s1:0": { fill: { accent: 4 } },
        "s1:7": { fill: { accent: 4 } },
        "s1:4": { fill: "#F4A58A" },
        "s1:5": { fill: "#F4A58A" },
        "s1:6": { fill: "#F4A58A" },
      },
      annotations: [
        { type: "level", from: { categoryIndex: 0 }, to: { categoryIndex: 7 }, mode: "pct", lane: "right" },
      ],
    },
  ),
  mekko: chart(
    "mekko",
    ["Automotive", "Machinery", "Energy", "Medical"],
    {
      "Market leader": [420, 180, 90, 75],
      "Our share": [230, 240, 145, 110],
      Challenger: [160, 130, 115, 45],
      "Smaller firms": [90, 110, 60, 70],
    },
    {
      title: { text: "We lead in every industry but automotive" },
      subtitle: { text: "Market shares by industry, width by market size in € million" },
      footnote: { text: "Source: industry association" },
      axes: bareAxes,
      labels: valuesAndTotals,
    },
  ),
  line: chart(
    "line",
    ["Q1 24", "Q2 24", "Q3 24", "Q4 24", "Q1 25", "Q2 25", "Q3 25", "Q4 25"],
    {
      Enterprise: [62, 66, 71, 79, 84, 92, 97, 108],
      "Mid-market": [48, 51, 50, 55, 57, 61, 60, 64],
      "Small business": [39, 37, 36, 34, 33, 31, 31, 29],
    },
    {
      title: { text: "Enterprise customers drive recurring revenue" },
      subtitle: { text: "Monthly recurring revenue by segment, € million" },
      footnote: { text: "Source: billing system" },
      axes: { x: categoryAxis, y: { line: shown, ticks: shown, labels: shown } },
      annotations: [{ type: "refLine", y: 60, label: { text: "Target" } }],
    },
  ),
  scatter: points("scatter", {
    title: { text: "Stores with more staff sell more per square metre" },
    subtitle: { text: "34 stores, 2025" },
    annotations: [{ type: "trendline", seriesId: "s1", rSquared: true }],
  }),
  bubble: points("bubble", {
    title: { text: "Large stores are not the most productive" },
    subtitle: { text: "34 stores, 2025; bubble size by floor space" },
  }),
  donut: {
    table: {
      categories: [""],
      series: ["Personnel", "Materials", "Logistics", "IT", "Other"].map(named),
      values: [[412], [268], [121], [74], [55]],
    },
    spec: spec("donut", {
      title: { text: "Personnel is the largest block of cost" },
      subtitle: { text: "Operating cost 2025, € million" },
      footnote: { text: "Source: management accounts" },
      donut: { holePercent: 50, sliceLabels: "inside", centerText: "total" },
      labels: { segments: shown },
      formats: { share: { magnitude: -2, suffix: "%" } },
    }),
  },
  harveyBall: chart(
    "harveyBall",
    ["Functions", "Price", "Service", "Security", "Roadmap"],
    {
      "Supplier A": [75, 50, 100, 100, 75],
      "Supplier B": [100, 25, 75, 75, 100],
      "Supplier C": [50, 100, 50, 25, 50],
      "Supplier D": [25, 75, 0, 50, 25],
    },
    { harveyBall: { maxOverride: 100 } },
  ),
  gantt: {
    table: {
      corner: "Workstream",
      categories: ["Start", "End", "Milestone"],
      textColumns: [0, 1, 2],
      series: [
        "Diagnosis",
        "Target picture",
        "Pilot site",
        "Roll-out wave 1",
        "Roll-out wave 2",
        "Handover",
      ].map(named),
      values: [
        ["2026-01-12", "2026-02-06", ""],
        ["2026-02-02", "2026-03-06", "2026-03-06"],
        ["2026-03-02", "2026-04-17", ""],
        ["2026-04-13", "2026-05-29", ""],
        ["2026-05-18", "2026-06-26", ""],
        ["", "", "2026-06-30"],
      ],
    },
    spec: spec("gantt", {
      axes: { x: { labels: shown } },
      labels: { categories: shown, points: shown },
      gantt: {
        columns: [{ kind: "start" }, { kind: "end" }, { kind: "milestone" }],
        calendar: { start: "2026-01-01", end: "2026-07-01" },
        inclusiveEnds: true,
      },
    }),
  },
  agenda: {
    table: {
      corner: "Item",
      categories: ["Description"],
      textColumns: [0],
      series: [
        "Where we stand",
        "What the market asks for",
        "Strategic options",
        "Recommendation and roadmap",
        "Next steps",
      ].map(named),
      values: [
        ["Results 2025 and outlook"],
        ["Customers, competitors, regulation"],
        ["Three paths and what they cost"],
        [""],
        ["Decisions for today"],
      ],
    },
    spec: spec("agenda", {
      labels: { categories: { visible: true, style: { fontSize: 18 } }, points: shown },
      agenda: { source: "manual", columns: [{ place: "below" }], accent: "#2563EB", highlight: ["s3"] },
    }),
  },
  custom: chart(
    "custom",
    ["Mon", "Tue", "Wed", "Thu", "Fri"],
    { "Support tickets": [182, 141, 133, 128, 96] },
    {
      title: { text: "Mondays need twice the staff of Fridays" },
      subtitle: { text: "Support tickets by weekday" },
      custom: {
        grammar: "vega-lite",
        rows: { key: "Weekday" },
        spec: {
          data: { name: "table" },
          mark: { type: "bar", cornerRadiusEnd: 4 },
          encoding: {
            x: { field: "Weekday", type: "nominal", title: null, axis: { labelAngle: 0 } },
            y: { field: "s1", type: "quantitative", title: null },
          },
        },
      },
    },
  ),
};

/**
 * The table above calls this function, points and, through it, round while the module is still
 * loading. That works because function declarations are hoisted; as const arrow functions they
 * would throw there. The arguments are category positions, so growth(0, 4) spans 2021 to 2025,
 * where the column sums go from 274 to 397, about 9.7 % a year.
 */
function growth(from: number, to: number): Annotation {
  return { type: "cagr", from: { categoryIndex: from }, to: { categoryIndex: to } };
}

/** Two groups of stores: staff per 100 m², sales per m² and floor space. */
function points(type: "scatter" | "bubble", settings: Partial<ChartSpec>): ChartModel {
  // Stands in for random scatter but depends on n alone, so a store keeps its figures from one
  // load to the next. The result stays between −0.5 and 0.5.
  const wobble = (n: number) => Math.sin(n * 12.9898) * 0.5;
  // Staff, sales and space read the wobble at n, n + 7 and n + 3. With one common offset, their
  // deviations would move in step and the cloud would look artificial.
  const store = (n: number, isCity: boolean) => {
    // The remainder gives 17 levels, 0.16 apart, and the wobble adds at most 0.2 either way, so
    // staff lies between about 1 and 4. For n = 1 that is 1.2 + 0.16 + 0.08, shown as 1.4.
    const staff = 1.2 + (n % 17) * 0.16 + wobble(n) * 0.4;
    // Sales rise with the unrounded staff figure, more steeply in the city, and the wobble shifts
    // them by up to 0.8. For n = 1 this gives 4.6 in the city and 3.8 in a retail park. The
    // positive slopes are what bears out the scatter chart's title.
    const sales = 2.1 + staff * (isCity ? 1.9 : 1.3) + wobble(n + 7) * 1.6;
    // Rounding waits until here so that it does not feed into sales. Space is a whole number from
    // 400 to 1600, since the absolute wobble never exceeds 0.5.
    return {
      staff: round(staff),
      sales: round(sales),
      space: 400 + Math.round(Math.abs(wobble(n + 3)) * 2400),
    };
  };
  // The city group must come first, because the names and the C and P prefixes below are picked by
  // index. Seeds advance by 3 or 5, neither of which shares a factor with 17, so 17 stores land on
  // 17 different staff levels. Two groups of 17 make the 34 stores that the scatter subtitle
  // names.
  const groups = [true, false].map((isCity) =>
    Array.from({ length: type === "bubble" ? 7 : 17 }, (_, n) => store(n * (isCity ? 3 : 5) + 1, isCity)),
  );
  // Both axes of these charts carry measures, so each needs a title and visible numbers, unlike
  // the bare value axis of the bar charts.
  const title = (text: string) => ({ line: shown, ticks: hidden, labels: shown, title: { text } });
  // The horizontal position comes from x on each series and the vertical one from values, hence no
  // categories. The arrays x, sizes, pointLabels and the matching row of values belong together by
  // position; sorting or filtering one alone would mix up stores. Settings are spread last and not
  // merged in depth, so a caller that passes axes or series replaces the whole default.
  return {
    table: {
      categories: [],
      series: groups.map((stores, index) => ({
        ...named(["City centre", "Retail park"][index], index),
        x: stores.map(({ staff }) => staff),
        sizes: stores.map(({ space }) => space),
        pointLabels: stores.map((_, n) => `${index === 0 ? "C" : "P"}${n + 1}`),
      })),
      values: groups.map((stores) => stores.map(({ sales }) => sales)),
    },
    spec: spec(type, {
      footnote: { text: "Source: store reporting" },
      axes: { x: title("Staff per 100 m²"), y: title("Sales per m², € thousand") },
      series: { s1: { label: { place: "legend" } }, s2: { label: { place: "legend" } } },
      ...settings,
    }),
  };
}

/**
 * Keeps one decimal, for example 1.442 becomes 14.42, then 14, then 1.4.
 */
function round(value: number) {
  return Math.round(value * 10) / 10;
}
