// "Apply to": how far the number format of one label may reach.

import type { LabelFormatScope } from "../../chartToolbar/host";
import { totalLabelRefs, valueLabelRefs } from "../../chartToolbar/items/valueLabels";
import type { FormatChange } from "../../chartToolbar/numberFormat/formatSteps";
import { newFormat, printedNumber } from "../../chartToolbar/numberFormat/printedNumbers";
import { isLabelFamily, labelNodeParts } from "../../chartToolbar/properties/labelPaths";
import type { ModelPath } from "../../chartView/chartViewState";
import type { ChartModel, ChartSpec, FormatValue, LabelFamily } from "../../kernel/model/chartModel";
import { labelFormatRole } from "../../kernel/model/inheritedFormat";
import { labelItemEntries, labelItemPath, patchLabelItem } from "../../kernel/model/labelItems";
import { areInSameUnit } from "../../kernel/model/numberFormat";
import { seriesLabelKind } from "../../kernel/model/seriesSettings";
import { isEmptyRecord, patchSeriesSpec, withoutUnset } from "../../kernel/model/specOverrides";
import { writePath } from "./modelPaths";

export function labelFormatScopes(
  spec: ChartSpec,
  path: ModelPath,
  editPaths: readonly ModelPath[],
): LabelFormatScope[] {
  const node = labelNodeParts(spec, path);
  if (!node || node.kind === "categories") return [];
  if (editPaths.length > 1) return ["label", "chart"];
  if (!node.single) return ["kind", "chart"];
  return node.seriesId ? ["label", "series", "kind", "chart"] : ["label", "kind", "chart"];
}

/**
 * Changes the spec in place. A format for a series, a kind or the chart takes the place of the narrower ones. A change
 * starts from the format of the label at the path; labels in other units keep these, changed in the same way.
 */
export function applyLabelFormat(
  model: ChartModel,
  path: ModelPath,
  scope: LabelFormatScope,
  chosen: FormatValue | FormatChange,
): void {
  if (typeof chosen !== "function") {
    setLabelFormat(model.spec, path, scope, chosen);
    return;
  }
  const { spec, table } = model;
  const formatAt = (label: ModelPath) => printedNumber(model, [...label, "format"]).format;
  const first = formatAt(path);
  const labels = [
    ...valueLabelRefs(spec, table),
    ...totalLabelRefs(spec, table, table.categories.keys()),
  ].map(({ key, seriesId }) => ({ key, seriesId, own: formatAt(labelItemPath(key)) }));
  setLabelFormat(spec, path, scope, chosen(first));
  for (const seriesId of [undefined, ...table.series.map(({ id }) => id)]) {
    const group = labels.filter((label) => label.seriesId === seriesId);
    const lost = group.filter(
      ({ key, own }) => !areInSameUnit(own, first) && !areInSameUnit(own, formatAt(labelItemPath(key))),
    );
    if (lost.length === 0) continue;
    const [{ own }] = lost;
    if (lost.length < group.length || !lost.every((label) => areInSameUnit(label.own, own))) {
      for (const label of lost) patchLabelItem(spec, label.key, { format: chosen(label.own) });
    } else if (seriesId === undefined) {
      spec.formats = { ...spec.formats, total: chosen(own) };
    } else {
      const values = { ...spec.series?.[seriesId]?.values, format: chosen(own) };
      patchSeriesSpec(spec, seriesId, { values });
    }
  }
}

/** Changes the number format of every selected part, each from its own. `paths` are those of the formats. */
export function changeFormats(draft: ChartModel, paths: readonly ModelPath[], change: FormatChange): void {
  for (const path of paths) {
    const format = newFormat(draft, path, change);
    if (format) writePath(draft, path, format);
  }
}

function setLabelFormat(
  spec: ChartSpec,
  path: ModelPath,
  scope: LabelFormatScope,
  chosen: FormatValue,
): void {
  const { kind, seriesId } = labelNodeParts(spec, path) ?? {};
  if (!isLabelFamily(kind) || !spec.labels) return;
  // An empty format would count as not chosen, and be replaced when decimals are typed later.
  const format = chosen !== "sheet" && isEmptyRecord(chosen) ? { decimals: 0 } : chosen;
  if (scope === "series" && seriesId) {
    patchSeriesSpec(spec, seriesId, { values: { ...spec.series?.[seriesId]?.values, format } });
    clearItemFormats(spec, `${kind}:${seriesId}:`);
    return;
  }
  for (const family of setRoleFormat(spec, kind, scope, format)) clearFormats(spec, family);
  // The steps of a bridge may have a plus that its totals do without.
  if (spec.type === "waterfall" && kind === "segments" && format !== "sheet" && format.sign === "always") {
    spec.labels.segments = { ...spec.labels.segments, format };
    spec.formats = { ...spec.formats, value: { ...format, sign: "negative" } };
  }
}

/** Returns the families that the format is now meant for. */
function setRoleFormat(
  spec: ChartSpec,
  kind: LabelFamily,
  scope: LabelFormatScope,
  format: FormatValue,
): LabelFamily[] {
  spec.formats ??= {};
  const role = labelFormatRole(spec, kind);
  if (role === "share") {
    // A share is computed: no cell of the datasheet has a format for it.
    if (format !== "sheet") spec.formats.share = format;
    return [kind];
  }
  if (scope === "chart") {
    spec.formats.value = format;
    delete spec.formats.total;
    return FAMILIES.filter((family) => labelFormatRole(spec, family) !== "share");
  }
  spec.formats[role] = format;
  return role === "total" ? ["totals"] : ["segments", "points"];
}

const FAMILIES: readonly LabelFamily[] = ["segments", "points", "totals"];

function clearFormats(spec: ChartSpec, family: LabelFamily): void {
  delete spec.labels?.[family]?.format;
  clearItemFormats(spec, `${family}:`);
  for (const [id, { values }] of Object.entries(spec.series ?? {})) {
    if (!values?.format || seriesLabelKind(spec, id) !== family) continue;
    const others = withoutUnset({ ...values, format: undefined });
    patchSeriesSpec(spec, id, { values: isEmptyRecord(others) ? undefined : others });
  }
}

function clearItemFormats(spec: ChartSpec, keyStart: string): void {
  for (const [key, label] of labelItemEntries(spec)) {
    if (key.startsWith(keyStart) && label.format) patchLabelItem(spec, key, { format: undefined });
  }
}
