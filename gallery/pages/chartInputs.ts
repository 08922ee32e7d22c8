/*
 * Sends sample tool arguments through the same steps for two sets of style rules and draws the
 * results with their messages. Every input is plain data in snake case. It is parsed, turned into
 * a chart model under the given rules and frame, and handed to the figure. Since both sections use
 * the same inputs in the same order, a difference between them comes from the rules alone.
 */
import { chartArgsToModel } from "../../src/chartInput/chartArgsToModel";
import { parseCreateChartInput } from "../../src/chartInput/chartInput";
import type { ChartStyleRules } from "../../src/deck/style/chartRules";
import { DEFAULT_PALETTE } from "../../src/kernel/model/palette";
import { injectStyle } from "../../src/ui/style/injectStyle";
import { chartFigure } from "../chartFigure";

const SIZE = { width: 480, height: 270 };

const CSS = `
body { margin: 0; background: #f5f6f8; }
#host { max-width: 1640px; margin: 0 auto; padding: 20px; }
h2 { margin: 20px 0 12px; font-size: 15px; font-weight: 600; color: #0f172a; }
.sheet { display: grid; grid-template-columns: repeat(3, 1fr); gap: 16px; }
figure { margin: 0; padding: 12px; background: #fff; border: 1px solid #e2e5ea; border-radius: 8px; }
figure > svg { display: block; margin: 0 auto; }
figcaption { margin-top: 8px; font-size: 11px; line-height: 1.5; color: #475569; white-space: pre-wrap; }
`;

/** A deck without a style has its theme's palette alone. */
const THEME: ChartStyleRules = {
  series: [...DEFAULT_PALETTE],
  text: "#111827",
  axis: "#6b7280",
  font: "Calibri",
};

/**
 * Sets many more rules than the plain theme, so that their effect shows in comparison. Software is
 * pinned to a colour that is also fourth in the series list, which lets one see whether the name
 * or the position decided.
 */
const COMPANY: ChartStyleRules = {
  series: ["#0f4c5c", "#e36414", "#9a031e", "#5f0f40", "#fb8b24"],
  ownRamp: true,
  text: "#1f2933",
  axis: "#7b8794",
  font: "Georgia",
  fontSize: 11,
  highlight: "#e36414",
  muted: "#b8c4ce",
  legend: "bottom",
  labelPosition: "outside",
  valueAxis: true,
  gridlines: true,
  gapWidth: 60,
  numberFormat: { thousands: true, decimals: 1 },
  singleColor: "#0f4c5c",
  namedColors: { Software: "#5f0f40" },
};

/** Names of rows with their cells. */
type Rows = Record<string, (number | string)[]>;

const YEARS = ["2021", "2022", "2023", "2024"];
const REGIONS = ["Germany", "France", "Other", "Italy"];
/**
 * The totals run from 132 in 2021 to 203 in 2024, about 15.4% compound growth a year. Services
 * alone go from 40 to 75, about 23.3%.
 */
const SEGMENTS: Rows = { Services: [40, 52, 60, 75], Software: [80, 88, 99, 120], Other: [12, 11, 9, 8] };

/** The arguments as agents send them. */
function input(chart_type: string, categories: string[], rows: Rows, more: object = {}): object {
  // Names and values are read from the same object, so they stay in step. The result is typed as a
  // bare object on purpose of the parser, which gets it unchecked; `more` is spread last and could
  // replace the table.
  const series = Object.keys(rows).map((name) => ({ name }));
  return { chart_type, table: { categories, series, values: Object.values(rows) }, ...more };
}

/**
 * Both ends share one series. Without an index the key is undefined, as for growth between whole
 * stacks; anchors(0, 3, 0) follows the first series from the first category to the fourth.
 */
function anchors(from: number, to: number, series_index?: number): object {
  return { from: { category_index: from, series_index }, to: { category_index: to, series_index } };
}

/**
 * Dates appear in two notations, with month names for activities and in ISO form for shades and
 * lines, so both have to be understood. The milestone has a single date instead of start and end.
 */
const PLAN = {
  activities: [
    { name: "Design", start: "5 Jan 2026", end: "30 Jan 2026", progress: 60 },
    { name: "Build", start: "2 Feb 2026", end: "27 Mar 2026", planned: true },
    { name: "Launch", milestone: "1 Apr 2026" },
  ],
  shades: [{ from: "2026-02-16", to: "2026-02-20", label: "Freeze" }],
  dateLines: [{ date: "2026-03-01", label: "SteerCo" }],
};

/**
 * The numbers are chosen to be checked by eye. The waterfall runs 120 + 20 + 15 - 25 = 130 before
 * its "total" cell, the donut's 5 + 9 + 4 + 7 matches the 25 in its centre, and each year of the
 * 100% stack adds up to 100. Another stack has a single non-zero segment per bar. The axis break
 * gives no range, and the scatter chart passes its x values as category strings.
 */
const INPUTS: object[] = [
  input("stackedBar", YEARS, SEGMENTS, {
    unit: "EUR m",
    annotations: [
      { kind: "cagr", ...anchors(0, 3) },
      { kind: "refLine", value: 150, label: "Plan" },
    ],
  }),
  input("stackedBar", YEARS, SEGMENTS, {
    annotations: [{ kind: "cagr", ...anchors(0, 3, 0) }],
    highlight: { series: ["Services"] },
  }),
  input(
    "stackedBar100",
    YEARS,
    { A: [30, 35, 40, 45], B: [50, 45, 40, 35], C: [20, 20, 20, 20] },
    {
      unit: "%",
      annotations: [{ kind: "delta", ...anchors(0, 3, 0) }],
    },
  ),
  input("clusteredBar", REGIONS, { Revenue: [5, 9, 20, 7] }, { highlight: { categories: ["France"] } }),
  input(
    "clusteredBar",
    ["Q1", "Q2", "Q3"],
    { Volume: [40, 60, 70], Margin: [5.1, 5.4, 6] },
    { line_series: ["Margin"] },
  ),
  input(
    "clusteredBar",
    ["A", "B", "C"],
    { Old: [1, 2, 50], New: [2, 3, 48] },
    {
      orientation: "horizontal",
      annotations: [{ kind: "axisBreak" }],
    },
  ),
  input("stackedBar", ["North", "South", "East", "West"], {
    A: [10, 0, 0, 0],
    B: [0, 20, 0, 0],
    C: [0, 0, 14, 0],
    D: [0, 0, 0, 9],
  }),
  input(
    "line",
    YEARS,
    { Us: [90, 95, 93, 100], Them: [88, 89, 92, 94] },
    {
      unit: "%",
      annotations: [{ kind: "band", from: 85, to: 95 }],
    },
  ),
  input(
    "waterfall",
    ["2023", "Price", "Volume", "Cost", "2024"],
    { EBIT: [120, 20, 15, -25, "total"] },
    {
      unit: "EUR m",
      annotations: [{ kind: "delta", ...anchors(0, 4) }],
    },
  ),
  input("donut", REGIONS, { Revenue: [5, 9, 4, 7] }, { center_label: { value: "25", caption: "EUR m" } }),
  input(
    "mekko",
    ["EU", "US", "Asia"],
    { A: [30, 35, 10], B: [50, 45, 40], C: [20, 20, 20] },
    { unit: "EUR m" },
  ),
  input(
    "bubble",
    ["Alpha", "Beta", "Gamma"],
    { Share: [10, 25, 40], Growth: [4, 9, 6], Revenue: [100, 300, 50] },
    {
      unit: "%",
      x_unit: "%",
      size_unit: "EUR m",
    },
  ),
  input(
    "scatter",
    ["20", "30", "45", "60"],
    { Men: [10, 25, 40, 32], Women: [14, 29, 36, 50] },
    {
      x_axis_title: "Age",
      y_axis_title: "Spend",
    },
  ),
  input("harveyBall", ["Speed", "Cost", "Fit"], { Build: [25, 50, 100], Buy: [75, 75, 50] }),
  { chart_type: "gantt", gantt: PLAN },
];

/** Charts as agents describe them, with the notes that agents get: in the deck's theme, then in a company's style. */
export function show(host: HTMLElement) {
  injectStyle("gallery-chart-inputs", CSS);
  for (const [name, rules] of Object.entries({ Theme: THEME, "Company style": COMPANY })) {
    host.appendChild(document.createElement("h2")).textContent = name;
    const sheet = host.appendChild(document.createElement("div"));
    sheet.className = "sheet";
    for (const args of INPUTS) {
      const figure = sheet.appendChild(document.createElement("figure"));
      const frame = { w: SIZE.width, h: SIZE.height };
      // Parsed again for each style, so no section works on a model made under the other's rules.
      // The frame uses w and h where the figure takes width and height.
      const chart = chartArgsToModel(parseCreateChartInput(args), rules, frame);
      chartFigure(figure, SIZE)(chart);
      // Notes come first and are marked with an exclamation mark to set them apart from the facts.
      // The line breaks show because the caption's style preserves them.
      const said = [...chart.notes.map((note) => `! ${note}`), ...chart.facts];
      figure.appendChild(document.createElement("figcaption")).textContent = said.join("\n");
    }
  }
}
