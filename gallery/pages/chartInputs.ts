import { chartPaletteFromTheme } from "../../src/deck/style/chartRules";
import { parseCreateChartInput } from "../../src/agent/chartInput";
import { chartArgsToModel } from "../../src/agent/chart/chartArgsToModel";
import { chartFigure } from "../chartFigure";
import { injectStyle } from "../../src/ui/injectStyle";

const CSS = `
body { margin: 0; background: #f5f6f8; }
#host { max-width: 1640px; margin: 0 auto; padding: 20px; display: grid; grid-template-columns: repeat(3, 1fr); gap: 16px; }
figure { margin: 0; padding: 12px; background: #fff; border: 1px solid #e2e5ea; border-radius: 8px; font-size: 11px; }
figure > svg { display: block; margin: 0 auto; }
pre { white-space: pre-wrap; margin: 8px 0 0; color: #475569 }
`;
const years = ["2021", "2022", "2023", "2024"];
const t = (categories: string[], series: Record<string, (number | string)[]>) => ({
  categories, series: Object.keys(series).map((name) => ({ name })), values: Object.values(series),
});
const a = (c: number, s?: number) => ({ category_index: c, ...(s !== undefined && { series_index: s }) });
const INPUTS: Record<string, unknown>[] = [
  { chart_type: "stackedBar", unit: "EUR m", table: t(years, { Services: [40, 52, 60, 75], Software: [80, 88, 99, 120], Other: [12, 11, 9, 8] }), annotations: [{ kind: "cagr", from: a(0), to: a(3) }, { kind: "refLine", value: 150, label: "Plan" }] },
  { chart_type: "stackedBar", table: t(years, { Services: [40, 52, 60, 75], Software: [80, 88, 99, 120] }), annotations: [{ kind: "cagr", from: a(0, 0), to: a(3, 0) }], highlight: { series: ["Services"] } },
  { chart_type: "stackedBar100", unit: "%", table: t(years, { A: [30, 35, 40, 45], B: [50, 45, 40, 35], C: [20, 20, 20, 20] }), annotations: [{ kind: "delta", from: a(0, 0), to: a(3, 0) }] },
  { chart_type: "clusteredBar", unit: "EUR m", table: t(["Germany", "France", "Other", "Italy"], { Revenue: [5, 9, 20, 7] }), highlight: { categories: ["France"] } },
  { chart_type: "clusteredBar", table: t(["Q1", "Q2", "Q3"], { Volume: [40, 60, 70], Margin: [5.1, 5.4, 6] }), line_series: ["Margin"] },
  { chart_type: "line", unit: "%", table: t(years, { Us: [90, 95, 93, 100], Them: [88, 89, 92, 94] }), annotations: [{ kind: "band", from: 40, to: 95 }] },
  { chart_type: "waterfall", unit: "EUR m", table: t(["2023", "Price", "Volume", "Cost", "2024"], { EBIT: [120, 20, 15, -25, "total"] }), annotations: [{ kind: "delta", from: a(0), to: a(4) }] },
  { chart_type: "donut", table: t(["Germany", "France", "Other", "Italy"], { Revenue: [5, 9, 4, 7] }), center_label: { value: "25", caption: "EUR m" } },
  { chart_type: "donut", table: t(["Germany", "France", "Other", "Italy"], { Revenue: [5, 9, 4, 7] }), highlight: { categories: ["Italy"] }, legend: "bottom" },
  { chart_type: "mekko", unit: "EUR m", table: t(["EU", "US", "Asia"], { A: [30, 35, 10], B: [50, 45, 40], C: [20, 20, 20] }) },
  { chart_type: "bubble", unit: "%", x_unit: "%", size_unit: "EUR m", table: t(["Alpha", "Beta", "Gamma"], { Share: [10, 25, 40], Growth: [4, 9, 6], Revenue: [100, 300, 50] }) },
  { chart_type: "scatter", x_axis_title: "Age", y_axis_title: "Spend", table: t(["20", "30", "45", "60"], { Men: [10, 25, 40, 32], Women: [14, 29, 36, 50] }) },
  { chart_type: "harveyBall", table: t(["Speed", "Cost", "Fit"], { Build: [25, 50, 100], Buy: [75, 75, 50] }) },
  { chart_type: "gantt", gantt: { activities: [{ name: "Design", start: "5 Jan 2026", end: "30 Jan 2026", progress: 60 }, { name: "Build", start: "2 Feb 2026", end: "27 Mar 2026", planned: true }, { name: "Launch", milestone: "1 Apr 2026" }], shades: [{ from: "2026-02-16", to: "2026-02-20", label: "Freeze" }], dateLines: [{ date: "2026-03-01", label: "SteerCo" }] } },
  { chart_type: "clusteredBar", orientation: "horizontal", table: t(["A", "B", "C"], { Old: [1, 2, 50], New: [2, 3, 48] }), annotations: [{ kind: "axisBreak" }], value_axis: true, gridlines: true },
  { chart_type: "clusteredBar", table: t(["A", "B", "C"], { Old: [1, 2, 50], New: [2, 3, 48] }), annotations: [{ kind: "axisBreak" }, { kind: "level", from: a(0, 0), to: a(1, 0) }], },
  { chart_type: "stackedBar", table: t(["North", "South", "East", "West"], { A: [10, 0, 0, 0], B: [0, 20, 0, 0], C: [0, 0, 14, 0], D: [0, 0, 0, 9] }) },
  { chart_type: "line", value_labels: true, table: t(["Jan", "Feb", "Mar"], { Sales: [1200, 1500, 1350] }), y_axis_title: "Units" },
];
const theme = { fontHeading: "Aptos", fontBody: "Aptos", colors: { background: "#fff", text: "#111827", muted: "#6B7280", accent: "#2563EB", rule: "#ddd", series: ["#BFDBFE", "#60A5FA", "#2563EB", "#1E3A8A", "#DBEAFE", "#3B82F6", "#93C5FD", "#1D4ED8", "#172554", "#1E40AF"] }, titleSize: 24, bodySize: 14, footer: "" };

export function show(host: HTMLElement) {
  injectStyle("gallery-chart-inputs", CSS);
  for (const args of INPUTS) {
    const figure = host.appendChild(document.createElement("figure"));
    const made = chartArgsToModel(parseCreateChartInput(args), chartPaletteFromTheme(theme), { w: 480, h: 270 });
    chartFigure(figure, { width: 480, height: 270 })(made);
    figure.appendChild(document.createElement("pre")).textContent = [...made.notes.map((n) => `! ${n}`), ...made.facts].join("\n");
  }
}
