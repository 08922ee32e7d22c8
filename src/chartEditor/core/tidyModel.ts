import type { ChartModel, ChartSpec, Table } from "../../kernel/model/chartModel";
import { pruneLegendGroups } from "../../kernel/model/legendGroups";
import { seriesLabelPlace, setSeriesLabelPlace } from "../../kernel/model/seriesSettings";
import { normalizeGanttSpec } from "../../models/gantt/gantt";

/**
 * Changes the model in place so that its settings match its data. The size is removed, since it follows the frame and
 * isn't part of an edit.
 */
export function tidyModel({ table, spec }: ChartModel) {
  const seriesIds = table.series.map(({ id }) => id);
  delete spec.size;
  if (spec.type === "gantt") {
    spec.gantt = normalizeGanttSpec(table, spec.gantt);
    enforceGanttNoLegend(spec, seriesIds);
  }
  if (spec.type === "harveyBall") raiseFullBallValue(table, spec);
  pruneLegendGroups(spec, seriesIds);
}

function enforceGanttNoLegend(spec: ChartSpec, seriesIds: readonly string[]) {
  const named = seriesIds.filter((id) => seriesLabelPlace(spec, id) !== "hidden");
  setSeriesLabelPlace(spec, named, "hidden");
}

function raiseFullBallValue(table: Table, { harveyBall }: ChartSpec) {
  if (!harveyBall?.maxOverride || !(harveyBall.maxOverride > 0)) return;
  const values = table.values.flat().map(Number).filter(Number.isFinite);
  harveyBall.maxOverride = values.reduce((most, value) => Math.max(most, value), harveyBall.maxOverride);
}
