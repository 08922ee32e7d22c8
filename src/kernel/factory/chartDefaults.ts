import { appVersion } from "../migrations/versions";
import {
  type AgendaSpec,
  type AxesSpec,
  type AxisSpec,
  type ChartModel,
  type ChartSize,
  type ChartSpec,
  type ChartType,
  type CustomChartSpec,
  chartTypeTraits,
  type GanttSpec,
  type HarveyBallSpec,
  type LabelsSpec,
  type NumberFormat,
  type Table,
} from "../model/chartModel";
import { PERCENT_FORMAT, smallFigureDecimals } from "../model/numberFormat";
import { defaultSeriesPlace } from "../model/seriesSettings";
import { agendaColumns } from "../values/agendaColumns";
import { defaultGanttCalendar, fitGanttCalendar, ganttColumnKinds } from "../values/ganttItems";

const DEFAULT_AXIS_COLOR = "rgba(51,51,51,1)";
export const DEFAULT_ACCENT_COLOR = "#2563EB";

export interface ChartBlocks {
  size?: ChartSize;
  harveyBall?: HarveyBallSpec;
  custom?: CustomChartSpec;
}

/** What a new chart of the type looks like over this table. */
export function defaultChartSpec(type: ChartType, table: Table, blocks: ChartBlocks = {}): ChartSpec {
  const traits = chartTypeTraits(type);
  const format = magnitudeFormat(table.values.flat());
  const base: ChartSpec = {
    version: appVersion(),
    type,
    ...(blocks.size && { size: blocks.size }),
    axes: categoryAxisDefaults(),
    legend: defaultSeriesPlace(type) === "hidden" ? {} : { label: { visible: true } },
    labels: {
      segments: { visible: traits.values },
      totals: { visible: traits.totals },
      points: { visible: false },
      categories: { visible: true },
    },
    data: { kind: "embedded" },
  };
  const formats = { value: usualValueFormat(table) };
  const axes: AxesSpec = { ...base.axes, y: valueAxisConfig(format, traits.valueAxis) };

  switch (type) {
    case "stackedBar":
      return { ...base, stackOrder: "firstOnTop", axes, formats, annotations: [] };
    case "stackedBar100":
      return { ...base, stackOrder: "firstOnTop", formats };
    case "waterfall":
      return { ...base, stackOrder: "firstOnTop", axes, formats };
    case "clusteredBar":
    case "line":
      return { ...base, axes, formats };
    case "scatter":
    case "bubble":
      return { ...base, axes: pointAxes(format), formats };
    case "donut":
      return {
        ...base,
        axes: {},
        labels: withoutCategories(base.labels),
        donut: { holePercent: 50, sliceLabels: "inside", centerText: "none" },
        formats: { share: PERCENT_FORMAT },
      };
    case "mekko":
      return {
        ...base,
        stackOrder: "firstOnTop",
        mekko: { gapPx: 0, rowGapPx: 0 },
        axes: { ...base.axes, y: shareAxis() },
      };
    case "gantt":
      return { ...base, ...ganttDefaults(ganttBlock(table)) };
    case "agenda":
      return agendaChartSpec({
        columns: agendaColumns(table),
        source: "manual",
        accent: DEFAULT_ACCENT_COLOR,
      });
    case "harveyBall":
      return blockSpec(type, { harveyBall: blocks.harveyBall ?? harveyBallStarter().spec });
    case "custom":
      return blockSpec(type, { custom: blocks.custom ?? customChartStarter() });
  }
}

/** How the values of a table are printed unless a chart says otherwise. */
export function usualValueFormat({ values }: Table): NumberFormat {
  const decimals = smallFigureDecimals(values.flat().filter((cell) => typeof cell === "number"));
  return decimals > 0 ? { decimals } : magnitudeFormat(values.flat());
}

/** Large numbers are shown in thousands, millions or billions. */
export function magnitudeFormat(values: Iterable<unknown>): NumberFormat {
  let largest = 0;
  for (const value of values) {
    if (typeof value === "number" && Number.isFinite(value)) largest = Math.max(largest, Math.abs(value));
  }
  const scaled = (magnitude: number, suffix: string) => ({ magnitude, decimals: 1, trim: true, suffix });
  if (largest >= 1e9) return scaled(9, "B");
  if (largest >= 1e6) return scaled(6, "M");
  return largest >= 1e4 ? scaled(3, "k") : {};
}

function valueAxisConfig(format: NumberFormat, visible: boolean): AxisSpec {
  return visible
    ? { line: { visible }, ticks: { visible }, labels: { format } }
    : { line: { visible }, ticks: { visible }, grid: { visible }, labels: { format, visible } };
}

function categoryAxisDefaults(): AxesSpec {
  return {
    x: {
      line: { visible: true, style: axisLineStyle() },
      ticks: { visible: false },
      grid: { visible: false },
      labels: { visible: true },
    },
  };
}

/** The spec holds `agenda` itself, not a copy. */
export function agendaChartSpec(agenda: AgendaSpec): ChartSpec {
  return {
    version: appVersion(),
    type: "agenda",
    labels: { categories: { visible: true, style: { fontSize: 18 } }, points: { visible: true } },
    agenda,
    data: { kind: "embedded" },
  };
}

export function ganttModel(gantt: GanttSpec, table: Table, extra: Partial<ChartSpec> = {}): ChartModel {
  const spec: ChartSpec = {
    version: appVersion(),
    type: "gantt",
    data: { kind: "embedded" },
    ...ganttDefaults(gantt),
    ...extra,
  };
  return { table, spec };
}

/** One three-quarter ball, and the settings of a Harvey ball chart. */
export function harveyBallStarter(): { table: Table; spec: HarveyBallSpec } {
  return {
    table: { categories: ["Rating"], series: [{ id: "A", name: "Rating" }], values: [[3]] },
    spec: {
      showXAxis: false,
      showYAxis: false,
      gapPx: 12,
      defaultFill: "#1E3A8A",
      defaultStroke: "#1E3A8A",
      defaultStrokeWidth: 1.6,
      maxOverride: 4,
      ballPx: 72,
    },
  };
}

/** A heat map of the table. */
export function customChartStarter(): CustomChartSpec {
  // Without `sort`, both axes would stand in alphabetical order instead of that of the datasheet.
  const names = { type: "nominal", title: null, sort: null };
  return {
    grammar: "vega-lite",
    spec: {
      data: { name: "table" },
      mark: { type: "rect", tooltip: true },
      encoding: {
        x: { field: "category", ...names, axis: { labelAngle: 0 } },
        y: { field: "series", ...names },
        color: {
          field: "value",
          type: "quantitative",
          scale: { scheme: "plovinta" },
          legend: { title: "Value" },
        },
      },
    },
  };
}

function pointAxes(format: NumberFormat): AxesSpec {
  const labels = { visible: true, ...(format.magnitude && { format }) };
  const axis = (title: string): AxisSpec => ({
    line: { visible: true },
    ticks: { visible: false },
    labels: { visible: true },
    title: { text: title },
  });
  return { x: axis("X Axis"), y: { ...axis("Y Axis"), labels } };
}

function shareAxis(): AxisSpec {
  return {
    line: { visible: false, style: axisLineStyle() },
    ticks: { visible: false },
    grid: { visible: false },
    labels: { visible: false, format: PERCENT_FORMAT },
  };
}

function axisLineStyle() {
  return { color: DEFAULT_AXIS_COLOR, width: 1 };
}

function withoutCategories({ categories: _, ...labels }: LabelsSpec = {}): LabelsSpec {
  return labels;
}

function ganttBlock(table: Table): GanttSpec {
  const gantt: GanttSpec = {
    columns: ganttColumnKinds(table).map((kind) => ({ kind })),
    calendar: defaultGanttCalendar(),
    inclusiveEnds: true,
  };
  return { ...gantt, calendar: fitGanttCalendar(table, gantt) };
}

function ganttDefaults(gantt: GanttSpec): Partial<ChartSpec> {
  const shown = { visible: true };
  return { labels: { categories: shown, points: shown }, axes: { x: { labels: shown } }, gantt };
}

function blockSpec(type: ChartType, block: Partial<ChartSpec>): ChartSpec {
  return { version: appVersion(), type, ...block, data: { kind: "embedded" } };
}
