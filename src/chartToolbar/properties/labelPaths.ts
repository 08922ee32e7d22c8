import type { ModelPath } from "../../chartView/chartViewState";
import { type ChartSpec, type LabelFamily, pointKeySeriesId } from "../../kernel/model/chartModel";
import { seriesLabelKind } from "../../kernel/model/seriesSettings";

/** Which labels a path addresses. */
export interface LabelNodeParts {
  /** "totals", "segments", "points", "categories" or another key of the labels. */
  kind: string;
  /** True for one label alone, false for all of the kind. */
  single: boolean;
  /** Id of one label's series; a total has none. */
  seriesId?: string;
  categoryIndex?: number;
}

/** Nothing for a path that doesn't lead to or into a data label. */
export function labelNodeParts(spec: ChartSpec, path: ModelPath): LabelNodeParts | undefined {
  const [root, block, third, fourth] = path;
  if (root !== "spec" || typeof third !== "string") return undefined;
  if (block === "points" && fourth === "label") {
    return labelItemParts(`${seriesLabelKind(spec, pointKeySeriesId(third))}:${third}`);
  }
  if (block !== "labels") return undefined;
  return third === "items" && typeof fourth === "string"
    ? labelItemParts(fourth)
    : { kind: third, single: false };
}

/** Series ids may hold colons themselves. */
function labelItemParts(key: string): LabelNodeParts {
  const [, kind = key, seriesId, index] = /^([^:]*):(.*?)(?::(\d+))?$/s.exec(key) ?? [];
  return {
    kind,
    single: true,
    ...(seriesId && { seriesId }),
    ...(index && { categoryIndex: Number(index) }),
  };
}

/** The kinds of labels that show numbers. */
export function isLabelFamily(kind: string | undefined): kind is LabelFamily {
  return kind === "totals" || kind === "segments" || kind === "points";
}
