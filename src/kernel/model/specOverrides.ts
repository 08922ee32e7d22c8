import type { ChartSpec, PointKey, PointSpec, SeriesSpec } from "./chartModel";

/**
 * The map with a patch laid over one entry, field by field. Fields, entries and maps without content
 * disappear, so that equal charts have equal documents.
 */
export function patchOverrideMap<T extends object>(
  map: Record<string, T> | undefined,
  key: string,
  patch: Partial<T>,
): Record<string, T> | undefined {
  const { [key]: old, ...others } = map ?? {};
  const entry = withoutUnset({ ...old, ...patch } as T);
  if (!isEmptyRecord(entry)) return { ...map, [key]: entry };
  return isEmptyRecord(others) ? undefined : (others as Record<string, T>);
}

/** Changes the spec in place. A field set to undefined is removed. */
export function patchSeriesSpec(spec: ChartSpec, seriesId: string, patch: Partial<SeriesSpec>): void {
  setOrRemove(spec, "series", patchOverrideMap(spec.series, seriesId, patch));
}

/** Changes the spec in place. A field set to undefined is removed. */
export function patchPointSpec(spec: ChartSpec, key: PointKey, patch: Partial<PointSpec>): void {
  setOrRemove(spec, "points", patchOverrideMap(spec.points, key, patch));
}

/** Like `patchPointSpec` for each entry, but in linear time. */
export function patchPointSpecs(
  spec: ChartSpec,
  patches: Iterable<readonly [PointKey, Partial<PointSpec>]>,
): void {
  const points = { ...spec.points };
  for (const [key, patch] of patches) {
    const point = withoutUnset({ ...points[key], ...patch });
    setOrRemove(points, key, isEmptyRecord(point) ? undefined : point);
  }
  setOrRemove(spec, "points", isEmptyRecord(points) ? undefined : points);
}

/** Stores a field, or takes it off the record when there is nothing to store. */
export function setOrRemove<T extends object, K extends keyof T>(record: T, key: K, value: T[K] | undefined) {
  if (value === undefined) delete record[key];
  else record[key] = value;
}

/** A copy without the fields that hold nothing. */
export function withoutUnset<T extends object>(record: T): T {
  return Object.fromEntries(Object.entries(record).filter(([, value]) => value != null)) as T;
}

export function isEmptyRecord(record: object | null | undefined): boolean {
  for (const _ in record) return false;
  return true;
}
