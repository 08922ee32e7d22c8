// Charts as an agent would make them now. Where the stored one looks the same, nobody has changed it by hand.

import { samePlain } from "../../base/plainCopy";
import type { ChartArgsResult } from "../../chartInput/chartArgsResult";
import { parseCreateChartInput } from "../../chartInput/chartInput";
import type { ChartInput, ChartInputData } from "../../chartInput/chartInputTypes";
import type { Fields } from "../../chartInput/inputChecks";
import {
  type Annotation,
  type ChartModel,
  type ChartSpec,
  pointKeyIndex,
  pointKeySeriesId,
} from "../../kernel/model/chartModel";
import { setOrRemove } from "../../kernel/model/specOverrides";
import { ganttRowItems } from "../../kernel/values/ganttItems";
import { followTable } from "../../kernel/values/tableMoves";
import { firstKeys, movesBetween } from "../../sheetGrid/chartTable/tableKeys";
import { toldAnnotations } from "./presentInput";
import { isSameAnnotation } from "./sentAnnotations";

/** Makes a chart of an input, in the style and frame of the stored one. */
export type Build = (input: ChartInput) => ChartArgsResult;

/**
 * The chart that arguments make, with the places of the stored one, and its annotations where none are sent. `args`
 * describe the stored chart.
 */
export function builtLike(
  model: ChartModel,
  args: Fields & ChartInputData,
  build: Build,
  changed: Fields = args,
  annotations?: unknown,
): ChartArgsResult {
  const input = parseCreateChartInput({ ...changed, annotations }, args);
  if (input.chart_type !== "custom") input.annotations ??= toldAnnotations(model);
  const result = build(input);
  return { ...result, spec: withStoredPlaces(model, result) };
}

/** The spec of a built chart with the ids and places that its data has in the stored one. */
function withStoredPlaces({ table, spec }: ChartModel, built: ChartModel): ChartSpec {
  const moves = movesBetween([built.table, firstKeys(built.table)], [table, firstKeys(table)]);
  const itemKey = (key: string) => {
    const row = built.table.series.findIndex(({ id }) => id === pointKeySeriesId(key));
    const kind = built.spec.gantt?.columns?.[pointKeyIndex(key)]?.kind === "milestone" ? "milestone" : "bar";
    return ganttRowItems(table, spec.gantt, row).find((item) => item.kind === kind)?.key;
  };
  const now = followTable(built.spec, spec.type === "gantt" ? { ...moves, point: itemKey } : moves);
  const series = Object.entries(now.series ?? {}).map(([id, each]) => [moves.series(id) ?? id, each]);
  return { ...now, ...(now.series && { series: Object.fromEntries(series) }) };
}

/** The part of a spec that an input decides. */
export function builtPart({
  annotations: _annotations,
  size: _size,
  chosen: _chosen,
  former: _former,
  ...spec
}: ChartSpec): ChartSpec {
  return spec;
}

/**
 * Changes the spec in place: from a figure that is now negative, a change is no percentage, and in another unit it is
 * printed otherwise.
 */
export function updateArrows(
  { annotations = [], formats }: ChartSpec,
  before: Annotation[] = [],
  after: Annotation[] = [],
): void {
  for (const each of annotations) {
    const [old, now] = [before, after].map((built) => {
      const twin = built.find((other) => isSameAnnotation(each, other));
      return twin?.type === "delta" ? twin : undefined;
    });
    if (each.type !== "delta" || !now) continue;
    if (now.mode === "abs" && old?.mode !== "abs") each.mode = "abs";
    // Where labels print the cells as they were typed, so do arrows.
    if (formats?.value === "sheet") continue;
    if (old && each.label && samePlain(each.label.format, old.label?.format))
      setOrRemove(each.label, "format", now.label?.format);
  }
}
