import { samePlain } from "../../base/plainCopy";
import { chartOfType } from "../../kernel/factory/chartOfType";
import { migrateChartModel } from "../../kernel/migrations/migrateChartModel";
import type { ChartModel, ChartType } from "../../kernel/model/chartModel";
import { hasSameForm, withEdits } from "./withEdits";

export interface TypedChart extends ChartModel {
  /** The chart in its earlier types, the oldest first, as far as that can't be derived from the present one. */
  formerTypes?: ChartModel[];
}

/**
 * The chart in another type. In one that it has had, it is as it was then, with all that was edited since; in a new
 * one, it also has what its present type doesn't show.
 */
export function changedType({ formerTypes = [], ...chart }: TypedChart, type: ChartType): TypedChart {
  const { table, spec } = migrateChartModel(chart).model;
  // The size follows the frame.
  const { size: _, ...looks } = spec;
  const present: ChartModel = { table, spec: looks };
  /** The former chart in one of its types, with the edits that the present one differs by. */
  const upToDate = (former: ChartModel, as: ChartType) =>
    withEdits(inType(former, as), inType(former, spec.type), present);

  const others = formerTypes
    .map((former) => migrateChartModel(former).model)
    .map((former) => upToDate(former, former.spec.type));
  const known = others.find((other) => other.spec.type === type);
  const next = known ?? (others[0] ? upToDate(others[0], type) : inType(present, type));
  const followsFromNext = (other: ChartModel) =>
    hasSameForm(other, next) && samePlain(inType(next, other.spec.type), other);
  const kept = [...others.filter((other) => other !== known), present].filter(
    (other) => !followsFromNext(other),
  );
  return { ...next, ...(kept.length > 0 && { formerTypes: kept }) };
}

const inType = (chart: ChartModel, type: ChartType) =>
  chart.spec.type === type ? chart : chartOfType(chart, type);
