import type { ChartSpec, PointKey } from "../../kernel/model/chartModel";
import { isEmptyRecord, setOrRemove } from "../../kernel/model/specOverrides";

/**
 * What moved contents mean for settings that are kept by cell: whose settings a cell has from now on, none where
 * that is undefined. Cells that aren't named keep their own.
 */
export type CellSources = ReadonlyMap<PointKey, PointKey | undefined>;

/** The settings after the move; nothing when none is left. */
export function followCells<T>(
  settings: Readonly<Record<PointKey, T>> | undefined,
  sources: CellSources,
): Record<PointKey, T> | undefined {
  const moved = { ...settings };
  for (const [key, source] of sources) {
    const taken = source === undefined ? undefined : settings?.[source];
    if (taken === undefined) delete moved[key];
    else moved[key] = taken;
  }
  return isEmptyRecord(moved) ? undefined : moved;
}

/** Changes the spec in place: bars and milestones keep their colours, outlines and labels. */
export function movePointSettings(spec: ChartSpec, sources: CellSources): void {
  setOrRemove(spec, "points", followCells(spec.points, sources));
}
