import {
  type ChartModel,
  type ChartSpec,
  type PointKey,
  pointKey,
  pointKeyIndex,
  pointKeySeriesId,
} from "../../kernel/model/chartModel";
import { ganttRowItems } from "../../kernel/values/ganttItems";
import { hasPointX } from "../../kernel/values/pointTable";
import { followTable } from "../../kernel/values/tableMoves";
import { storedPointKey } from "./newPoints";

/** The spec of a built chart with the ids and places that its data has in a stored chart. */
export function inTermsOf(stored: ChartModel, built: ChartModel): ChartSpec {
  const rows = new Map(built.table.series.map(({ id }, row) => [id, row]));
  const idOf = (id: string) => stored.table.series[rows.get(id) ?? -1]?.id;
  const spec = followTable(built.spec, {
    category: (index) => index,
    row: (index) => index,
    series: idOf,
    point: (key) => storedKey(stored, built, rows.get(pointKeySeriesId(key)) ?? -1, pointKeyIndex(key)),
  });
  const series = Object.entries(spec.series ?? {}).flatMap(([id, each]) => {
    const storedId = idOf(id);
    return storedId === undefined ? [] : [[storedId, each] as const];
  });
  return { ...spec, ...(spec.series && { series: Object.fromEntries(series) }) };
}

function storedKey(stored: ChartModel, built: ChartModel, row: number, index: number): PointKey | undefined {
  const { table, spec } = stored;
  if (hasPointX(table)) return storedPointKey(table, built.table, spec.type === "bubble", row, index);
  if (spec.type === "gantt") {
    const kind = built.spec.gantt?.columns?.[index]?.kind === "milestone" ? "milestone" : "bar";
    return ganttRowItems(table, spec.gantt, row).find((item) => item.kind === kind)?.key;
  }
  const id = table.series[row]?.id;
  return id === undefined ? undefined : pointKey(id, index);
}
