import type { ChartSpec, PointKey } from "../../kernel/model/chartModel";
import { isEmptyRecord, setOrRemove } from "../../kernel/model/specOverrides";

/**
 * After cells have moved, maps each changed cell to the one whose settings it takes over, or to undefined when it has
 * none. Cells that aren't in the map keep their own.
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
