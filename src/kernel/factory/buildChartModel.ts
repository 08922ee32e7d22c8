// Makes new charts. `chartDefaults.ts` has the look of each type, `chartStarters.ts` the gallery's charts with sample
// data, and `chartOfType.ts` turns a chart into another type.

import type { ChartModel, ChartType, Table } from "../model/chartModel";
import { normalizeDonut } from "../values/donutTable";
import { hasPointX, isScatterLike, scatterToCategoryTable, toPointTable } from "../values/pointTable";
import { type ChartBlocks, defaultChartSpec } from "./chartDefaults";
import {
  type LooseTable,
  normalizeAgendaTable,
  normalizeChartTable,
  normalizeGanttTable,
} from "./chartTables";

export interface NewChart extends ChartBlocks {
  chartType: ChartType;
  table: LooseTable;
}

/** A new chart over this data, with the default look of its type. The data takes the form that the type needs. */
export function buildChartModel({ chartType, table, ...blocks }: NewChart): ChartModel {
  const prepared = tableFor(chartType, table);
  return normalizeDonut({ table: prepared, spec: defaultChartSpec(chartType, prepared, blocks) });
}

function tableFor(type: ChartType, table: LooseTable): Table {
  if (type === "gantt") return normalizeGanttTable(table);
  if (type === "agenda") return normalizeAgendaTable(table);
  const normalized = normalizeChartTable(table);
  const hasPoints = hasPointX(normalized);
  if (!isScatterLike(type)) return hasPoints ? scatterToCategoryTable(normalized) : normalized;
  if (hasPoints || normalized.series.length === 0) return normalized;
  return toPointTable(normalized, type, { version: "", type, data: { kind: "embedded" } });
}
