import type { Cell, ChartModel, ChartSpec, ChartType, Table, TableSeries } from "../model/chartModel";
import { agendaStarterModel } from "./agendaStarter";
import { buildChartModel } from "./buildChartModel";
import { harveyBallStarter } from "./chartDefaults";
import { ganttSampleModel } from "./ganttSample";

/** A kind of chart that people can start from, with sample data. */
export interface ChartStarter {
  readonly id: string;
  readonly label: string;
  /** The name of an interface icon. */
  readonly icon: StarterIcon;
  readonly badge?: string;
  /** A new document on every call. */
  build(): ChartModel;
}

type StarterIcon =
  `chartType${"Bar" | "Column" | "Bar100" | "Line" | "Area" | "Scatter" | "ClusteredBar" | "Donut" | "Pie" | "Waterfall" | "Mekko" | "Bubble" | "HarveyBalls" | "Gantt" | "Agenda"}`;

/** In the order of the gallery. */
export const chartStarters: readonly ChartStarter[] = [
  starter("bar", "Stacked bar chart", "chartTypeBar", () => sample("stackedBar", yearsTable())),
  {
    id: "column",
    label: "Bar chart",
    icon: "chartTypeColumn",
    build: () =>
      sample(
        "clusteredBar",
        rows(["Jan", "Feb", "Mar", "Apr", "May", "Jun"], { Sales: [42, 55, 48, 63, 71, 66] }),
        {
          series: { A: { label: { place: "hidden" } } },
        },
      ),
  },
  starter("bar100", "100% stacked bar chart", "chartTypeBar100", () => sample("stackedBar100", yearsTable())),
  starter("line", "Line chart", "chartTypeLine", () => sample("line", yearsTable())),
  starter("area", "Area chart", "chartTypeArea", () => sample("line", yearsTable(), { lineFill: true })),
  starter("scatter", "Scatter chart", "chartTypeScatter", () => sample("scatter", pointsTable())),
  starter("clusteredBar", "Clustered bar chart", "chartTypeClusteredBar", () =>
    sample("clusteredBar", rows(REGIONS, { Alpha: [8, 5, 6, 7], Beta: [4, 6, 5, 3], Gamma: [6, 4, 7, 5] })),
  ),
  starter("donut", "Doughnut chart", "chartTypeDonut", donutSampleModel),
  starter("pie", "Pie chart", "chartTypePie", () => {
    const { table, spec } = donutSampleModel();
    return { table, spec: { ...spec, donut: { ...spec.donut, holePercent: 0 } } };
  }),
  starter("waterfall", "Waterfall chart", "chartTypeWaterfall", () =>
    sample(
      "waterfall",
      rows(["Fixed Costs", "Variable Costs", "Total Cost"], { "Series 1": [40, 25, "e"] }),
      oneColor(),
    ),
  ),
  starter("mekko", "Mekko chart", "chartTypeMekko", () =>
    sample("mekko", rows(REGIONS, { Alpha: [12, 8, 18, 6], Beta: [9, 14, 11, 7], Gamma: [6, 5, 9, 4] })),
  ),
  starter("bubble", "Bubble chart", "chartTypeBubble", () => sample("bubble", bubblesTable(), oneColor())),
  starter("harveyBall", "Harvey balls", "chartTypeHarveyBalls", () => {
    const { table, spec: harveyBall } = harveyBallStarter();
    const { spec } = buildChartModel({ chartType: "harveyBall", table, harveyBall });
    const labels = (fontSize: number) => ({ labels: { style: { fontSize } } });
    return { table, spec: { ...spec, axes: { x: labels(13), y: labels(14) } } };
  }),
  starter("gantt", "Gantt chart", "chartTypeGantt", ganttSampleModel, "New"),
  starter("agenda", "Agenda", "chartTypeAgenda", agendaStarterModel, "New"),
];

/** Menus without an agenda entry of their own ask for one here. */
export function chartStartersFor({ menuAgenda = false } = {}): readonly ChartStarter[] {
  return menuAgenda ? chartStarters : chartStarters.filter(({ id }) => id !== "agenda");
}

export function donutSampleModel(): ChartModel {
  const slices: [name: string, value: number, accent: number][] = [
    ["North America", 38, 3],
    ["Europe", 27, 2],
    ["Asia", 22, 4],
    ["LATAM", 8, 1],
  ];
  const table: Table = {
    categories: [""],
    series: slices.map(([name], i) => ({ id: `S${i + 1}`, name })),
    values: slices.map(([, value]) => [value]),
  };
  const colors = slices.map(([, , accent], i) => [`S${i + 1}`, { color: { accent } }]);
  const model = sample("donut", table, { series: Object.fromEntries(colors) });
  delete model.spec.axes;
  return model;
}

const REGIONS = ["North", "South", "East", "West"];

function starter(
  id: string,
  label: string,
  icon: StarterIcon,
  build: () => ChartModel,
  badge?: string,
): ChartStarter {
  return { id, label, icon, build, ...(badge && { badge }) };
}

function sample(chartType: ChartType, table: Table, changes?: Partial<ChartSpec>): ChartModel {
  const model = buildChartModel({ chartType, table });
  Object.assign(model.spec, changes);
  return model;
}

function oneColor(): Partial<ChartSpec> {
  return { series: { A: { color: { accent: 3 } } } };
}

function rows(categories: string[], cells: Record<string, Cell[]>): Table {
  return { categories: [...categories], series: named(Object.keys(cells)), values: Object.values(cells) };
}

function yearsTable(): Table {
  return rows(["2022", "2023", "2024", "2025"], {
    Alpha: [4, 6, 7, 9],
    Beta: [3, 4, 5, 6],
    Gamma: [10, 12, 15, 18],
  });
}

function pointsTable(): Table {
  const [alpha, beta] = named(["Alpha", "Beta"]);
  return {
    categories: [],
    series: [
      { ...alpha, x: [1.5, 2.5, 3.5, 4.5], pointLabels: ["North", "South", "East", "West"] },
      { ...beta, x: [1, 2, 3, 4], pointLabels: ["Nord", "Süd", "Ost", "West"] },
    ],
    values: [
      [4, 6, 5, 8],
      [2, 3, 4.5, 4],
    ],
  };
}

function bubblesTable(): Table {
  const pointLabels = ["Alpha", "Beta", "Gamma", "Delta", "Epsilon", "Zeta"];
  const [series] = named(["Series 1"]);
  return {
    categories: [],
    series: [{ ...series, x: [2, 4, 6, 8, 10, 12], sizes: [10, 30, 18, 45, 22, 60], pointLabels }],
    values: [[3, 8, 5, 10, 6, 12]],
  };
}

function named(names: string[]): TableSeries[] {
  return names.map((name, i) => ({ id: String.fromCharCode(65 + i), name }));
}
