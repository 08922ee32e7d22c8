import {
  type ChartSpec,
  type Label,
  type LabelItemKey,
  labelItemPointKey,
  pointKeySeriesId,
} from "./chartModel";
import { seriesLabelKind } from "./seriesSettings";
import { isEmptyRecord, patchPointSpec, patchPointSpecs, withoutUnset } from "./specOverrides";

/** What was set for one label alone. */
export function labelItem(spec: ChartSpec, key: LabelItemKey): Label | undefined {
  // A layout asks for every label several times, and most charts have none set.
  if (!spec.points && !spec.labels?.items) return undefined;
  const point = labelItemPointKey(key);
  return point === undefined ? spec.labels?.items?.[key] : spec.points?.[point]?.label;
}

/** Changes the spec in place. Without a label, or with an empty one, the override is removed. */
export function setLabelItem(spec: ChartSpec, key: LabelItemKey, label?: Label): void {
  const stored = isEmptyRecord(label) ? undefined : label;
  const point = labelItemPointKey(key);
  if (point !== undefined) {
    patchPointSpec(spec, point, { label: stored });
    return;
  }
  if (!stored && !spec.labels?.items) return;
  const { items, ...families } = spec.labels ?? {};
  const { [key]: _, ...others } = items ?? {};
  const next = stored ? { ...items, [key]: stored } : others;
  spec.labels = isEmptyRecord(next) ? families : { ...families, items: next };
}

/** Changes the spec in place, field by field. A field set to undefined is removed. */
export function patchLabelItem(spec: ChartSpec, key: LabelItemKey, patch: Partial<Label>): void {
  setLabelItem(spec, key, withoutUnset({ ...labelItem(spec, key), ...patch }));
}

/** Like `patchLabelItem` for many labels at once; `patchOf` receives the present settings of each. */
export function patchLabelItems(
  spec: ChartSpec,
  keys: readonly LabelItemKey[],
  patchOf: (label: Label | undefined, key: LabelItemKey) => Partial<Label>,
): void {
  const pointPatches = keys.flatMap((key) => {
    const present = labelItem(spec, key);
    const label = withoutUnset({ ...present, ...patchOf(present, key) });
    const point = labelItemPointKey(key);
    if (point !== undefined) return [[point, { label: isEmptyRecord(label) ? undefined : label }] as const];
    setLabelItem(spec, key, label);
    return [];
  });
  patchPointSpecs(spec, pointPatches);
}

/** Where in the chart model the override is stored. */
export function labelItemPath(key: LabelItemKey): string[] {
  const point = labelItemPointKey(key);
  return point === undefined ? ["spec", "labels", "items", key] : ["spec", "points", point, "label"];
}

export function labelItemEntries(spec: ChartSpec): [LabelItemKey, Label][] {
  const entries: [LabelItemKey, Label][] = Object.entries(spec.labels?.items ?? {});
  for (const [point, { label }] of Object.entries(spec.points ?? {})) {
    if (label) entries.push([`${seriesLabelKind(spec, pointKeySeriesId(point))}:${point}`, label]);
  }
  return entries;
}
