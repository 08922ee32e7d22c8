// "Apply to": how far the number format of one label may reach.
import type { LabelFormatScope } from "../../chartToolbar/host";
import { isLabelFamily, labelNodeParts } from "../../chartToolbar/properties/labelPaths";
import type { ModelPath } from "../../chartView/chartViewState";
import type { ChartModel, ChartSpec, FormatValue, LabelFamily } from "../../kernel/model/chartModel";
import { labelItemEntries, patchLabelItem } from "../../kernel/model/labelItems";
import { labelFormatRole } from "../../kernel/model/numberFormat";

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

/** Changes the draft in place. A format for a kind or the chart takes the place of the narrower ones. */
export function applyLabelFormat(
  { table, spec }: ChartModel,
  path: ModelPath,
  scope: LabelFormatScope,
  format: FormatValue,
): void {
  const { kind, seriesId } = labelNodeParts(spec, path) ?? {};
  if (!isLabelFamily(kind) || !spec.labels) return;
  if (scope === "series" && seriesId) {
    // The points of a scatter chart have no categories.
    const points = table.values[table.series.findIndex(({ id }) => id === seriesId)]?.length ?? 0;
    for (let i = 0; i < (table.categories.length || points); i++) {
      patchLabelItem(spec, `${kind}:${seriesId}:${i}`, { format: structuredClone(format) });
    }
    return;
  }
  for (const family of setRoleFormat(spec, kind, scope, format)) clearFormats(spec, family);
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
    // A share stands in no cell.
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
  for (const [key, label] of labelItemEntries(spec)) {
    if (key.startsWith(`${family}:`) && label.format) patchLabelItem(spec, key, { format: undefined });
  }
}
