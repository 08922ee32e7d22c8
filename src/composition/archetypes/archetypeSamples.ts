// Sample content for every archetype, all about one invented case: a freight company that changes its prices.
import type { ChartInput } from "../../chartInput/chartInputTypes";
import type { ArchetypeContent } from "./slideArchetypes";

/**
 * One row of `values` for each series, one column for each category. The third column gives 201 +
 * 83 = 284, the revenue in `kpis`, and the first 64 + 182 = 246; two years from 246 to 284 are
 * about 7 % a year, the growth named there. Spot is highest in that third column, as the titles
 * say. Three samples share this chart, so a changed number has to fit the words of each.
 */
const volumeByLane: ChartInput = {
  chart_type: "stackedBar",
  table: {
    categories: ["2022", "2023", "2024", "2025E", "2026E"],
    series: [{ name: "Contract" }, { name: "Spot" }],
    values: [
      [182, 194, 201, 214, 232],
      [64, 71, 83, 78, 70],
    ],
  },
  footnote: "Source: management accounts, 2025 and 2026 estimated",
};

/**
 * The last bar holds "total" instead of a number: 18 + 11 + 6 - 4 = 31, the figure in the title of
 * `bridge`. The gain of 13 is also the one in `summary3` and `options-table`. Set against the
 * volumes, 18 of 284 is 6.3 % and 31 of 302 about 10 %, the margins that the title of `summary3`
 * rounds to.
 */
const marginBridge: ChartInput = {
  chart_type: "waterfall",
  table: {
    categories: ["EBIT 2024", "Repricing", "Network", "Wages", "EBIT 2026"],
    series: [{ name: "EBIT" }],
    values: [[18, 11, 6, -4, "total"]],
  },
};

/**
 * The labels carry the values, as the axis is switched off. The line loses 9.4 - 6.3 = 3.1 points,
 * the "three points" of `summary3`, and its last value is the margin shown in `kpis`.
 */
const marginTrend: ChartInput = {
  chart_type: "line",
  table: {
    categories: ["2021", "2022", "2023", "2024"],
    series: [{ name: "EBIT margin" }],
    values: [[9.4, 8.7, 7.5, 6.3]],
  },
  unit: "%",
  value_labels: true,
  value_axis: false,
};

/**
 * Here a series is an option and a category is a criterion, so each row scores one option. The
 * first row is the highest in every column, which the title of `harvey-matrix` relies on. All
 * scores are multiples of 25, the quarters of a Harvey ball.
 */
const optionScores: ChartInput = {
  chart_type: "harveyBall",
  table: {
    categories: ["Impact", "Speed", "Risk"],
    series: [{ name: "Reprice lanes" }, { name: "Cut depots" }, { name: "Sell spot unit" }],
    values: [
      [100, 75, 75],
      [50, 25, 50],
      [25, 50, 25],
    ],
  },
};

/**
 * Takes `gantt` in place of a table. The activities follow each other without overlap: each ends
 * on a Friday and the next starts on the Monday after. The last entry has one day as its
 * `milestone` instead of a start and an end.
 */
const programme: ChartInput = {
  chart_type: "gantt",
  gantt: {
    activities: [
      { name: "Analyse lanes", start: "2026-01-12", end: "2026-02-20" },
      { name: "Negotiate prices", start: "2026-02-23", end: "2026-05-29" },
      { name: "Roll out tariffs", start: "2026-06-01", end: "2026-08-28" },
      { name: "New tariffs in force", milestone: "2026-09-01" },
    ],
  },
};

/**
 * Several samples hold this very array, so changing it in place would show in all of them;
 * `two-charts` takes a copy of the first two. The first line fits `volumeByLane`, where contracts
 * add 50 of the 56 gained.
 */
const COMMENTS = [
  "Contract volume carries the growth",
  "Spot prices fell by a fifth",
  "Repricing restores three margin points",
];

/** Keyed by the id of the archetype. */
export const ARCHETYPE_SAMPLES: Readonly<Record<string, ArchetypeContent>> = {
  title: {
    title: "Restoring the freight margin",
    subtitle: "Diagnosis, options and plan for the steering committee",
    meta: "March 2026 · Project team",
  },
  divider: { title: "Diagnosis", subtitle: "Where the margin has gone since 2021" },
  summary3: {
    title: "Repricing 40 loss-making lanes lifts the margin from 6 to 10 % by 2026",
    source: "Source: management accounts, project team",
    block1: "Every third lane is priced below its cost, and the margin has fallen by three points.",
    block2: "Reprice 40 lanes with their next contract, largest losses first.",
    block3: "EUR 13 million more EBIT a year, from the third quarter of 2026.",
  },
  "chart-full": {
    title: "Contract freight grows steadily while spot volume has passed its peak",
    chart: volumeByLane,
  },
  "chart-comments": {
    title: "Contract freight grows steadily while spot volume has passed its peak",
    chart: volumeByLane,
    comments: COMMENTS,
  },
  "two-charts": {
    title: "Revenue is growing, but every year less of it is left as margin",
    chartLeft: volumeByLane,
    chartRight: marginTrend,
    comments: COMMENTS.slice(0, 2),
  },
  bridge: {
    title: "Repricing brings most of the way from EUR 18 million to 31 million EBIT",
    chart: marginBridge,
    comments: COMMENTS,
  },
  "matrix-2x2": {
    title: "Large lanes at a loss are repriced first, small ones leave the network",
    source: "Source: lane profitability 2024",
    yAxis: "Volume",
    xAxis: "Margin",
    topLeft: "Reprice\nLarge lanes below cost",
    topRight: "Protect\nLarge lanes with a healthy margin",
    bottomLeft: "Leave\nSmall lanes below cost",
    bottomRight: "Grow\nSmall lanes with a healthy margin",
  },
  "harvey-matrix": {
    title: "Repricing wins on impact and on speed",
    chart: optionScores,
    comments: COMMENTS,
  },
  "options-table": {
    title: "Repricing pays back within a year and needs no investment",
    table: {
      rows: [
        ["", "Reprice lanes", "Cut depots", "Sell spot unit"],
        ["EBIT effect", "EUR 13 m", "EUR 7 m", "EUR 3 m"],
        ["Time to effect", "6 months", "18 months", "12 months"],
      ],
    },
    callout: "Start with the 40 lanes whose contracts end before September.",
  },
  process: {
    title: "Four steps lead from the lane analysis to new tariffs",
    steps: [
      "Analyse\nCost and margin of every lane",
      "Prioritise\nLargest losses first",
      "Negotiate\nNew prices with each renewal",
      "Track\nMonthly margin by lane",
    ],
  },
  timeline: { title: "New tariffs are in force by September", chart: programme },
  kpis: {
    title: "The business is growing, but earns less than its peers",
    kpis: [
      { value: "€284 m", label: "Revenue 2024" },
      { value: "+7 %", label: "Growth a year since 2022" },
      { value: "6.3 %", label: "EBIT margin, peers at 9 %" },
      { value: "34 %", label: "Share of lanes below cost" },
    ],
    comments: COMMENTS,
  },
  "icon-list": {
    title: "Five conditions make the repricing work",
    items: [
      "Sales leads with one price list",
      "Every lane has a known cost",
      "Key accounts hear it first",
      "Renewals are spread over the year",
      "Results are reviewed every month",
    ],
    icons: ["tb:users", "tb:calculator", "tb:phone", "tb:calendar", "tb:chart-line"],
    takeaway: "Prices follow cost from now on, lane by lane.",
  },
};
