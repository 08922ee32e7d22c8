// What people set in a chart for the figures that it has.
import { ticks } from "d3-array";
import { maxBy } from "../../src/base/lists";
import type { AxisSpec, ChartModel, NumberFormat } from "../../src/kernel/model/chartModel";
import { axisValueStops } from "../../src/kernel/values/axisStops";

/** Changes the chart in place. */
type Choose = (chart: ChartModel) => void;

const EURO_MILLIONS: NumberFormat = { prefix: "€", suffix: "m" };

export const CHOICES: Record<string, Choose> = {
  "a unit of all values": ({ spec }) => {
    spec.formats = { ...spec.formats, value: EURO_MILLIONS };
  },
  "a unit of the totals": ({ spec }) => {
    spec.labels = { ...spec.labels, totals: { ...spec.labels?.totals, format: EURO_MILLIONS } };
  },
  "a unit of one series": ({ table, spec }) => {
    const [{ id }] = table.series;
    spec.series = { ...spec.series, [id]: { ...spec.series?.[id], values: { format: EURO_MILLIONS } } };
  },
  "figures in thousands": ({ spec }) => {
    spec.formats = { ...spec.formats, value: { magnitude: 3, suffix: "k", decimals: 1 } };
  },
  "no decimals": ({ spec }) => {
    spec.formats = { ...spec.formats, value: { decimals: 0 } };
  },
  "the end of the axis": (chart) => setAxis(chart, { max: 1.2 * highest(chart) }),
  "both ends of the axis": (chart) => setAxis(chart, { min: 0, max: nextTick(chart) }),
  "a tick step": (chart) => setAxis(chart, { ticks: { step: stepOf(chart) } }),
  "an end and a step": (chart) => setAxis(chart, { max: nextTick(chart), ticks: { step: stepOf(chart) } }),
  "an axis break"({ table, spec }) {
    const stops = axisValueStops(spec, table);
    const end = maxBy(stops.slice(1).keys(), (i) => stops[i + 1] - stops[i]) ?? 0;
    const [low, high] = [stops[end], stops[end + 1]];
    const margin = 0.1 * (high - low);
    spec.annotations = [{ type: "axisBreak", from: low + margin, to: high - margin }];
  },
  "a reference line": (chart) => {
    chart.spec.annotations = [{ type: "refLine", y: Math.round(0.7 * highest(chart)) }];
  },
};

const highest = ({ table, spec }: ChartModel) => axisValueStops(spec, table).at(-1)!;

const ticksOf = (chart: ChartModel) => ticks(0, highest(chart), 9);
const stepOf = (chart: ChartModel) => ticksOf(chart)[1];
const nextTick = (chart: ChartModel) => ticksOf(chart).at(-1)! + stepOf(chart);

function setAxis({ spec }: ChartModel, axis: AxisSpec): void {
  const { y } = spec.axes ?? {};
  spec.axes = { ...spec.axes, y: { ...y, ...axis, labels: { ...y?.labels, visible: true } } };
}
