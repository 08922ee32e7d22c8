// Shared by the rules of `displayDefaults`.
import { LINE_INK } from "../../chart/inks";
import {
  type AxisSpec,
  type ChartModel,
  type ChartSpec,
  secondaryAxisSpec,
} from "../../kernel/model/chartModel";
import { type Palette, seriesColor } from "../../kernel/model/palette";
import { ganttColumnKinds } from "../../kernel/values/ganttItems";

export interface ShownChart extends ChartModel {
  palette: Palette;
}

/** Rules are listed by their path under the spec, with "/" between keys. `key` is the one that matches "*". */
export type DisplayRule = (chart: ShownChart, key: string) => unknown;

/** Grey for a series that the table doesn't have. */
export function shownSeriesColor({ table, spec, palette }: ShownChart, seriesId: string): string {
  return seriesColor(spec, table, seriesId, palette) ?? "#888";
}

export function shownAxis(spec: ChartSpec, axis: string): AxisSpec | undefined {
  if (axis === "x" || axis === "y") return spec.axes?.[axis];
  return secondaryAxisSpec(spec.axes);
}

/** Rules and markers of a Gantt chart take the colour of its header. */
export function ganttInk(spec: ChartSpec): string {
  return spec.axes?.x?.labels?.style?.color || spec.text?.color || LINE_INK;
}

export function isGanttMilestone({ table, spec }: ChartModel, key: string): boolean {
  const column = Number(key.slice(key.lastIndexOf(":") + 1));
  return spec.type === "gantt" && ganttColumnKinds(table, spec.gantt)[column] === "milestone";
}
