import type { Anchor, Annotation, ChartSpec, Table } from "../kernel/model/chartModel";
import { axisValueStops } from "../kernel/values/axisStops";
import type { AnchorInput, AnnotationInput } from "./chartInputTypes";

/** One annotation of an input as the chart document has it; a band takes two. */
export function annotationToSpec(
  annotation: AnnotationInput,
  spec: ChartSpec,
  table: Table,
  unit: string | undefined,
): Annotation[] {
  const anchors = ({ from, to }: { from: AnchorInput; to: AnchorInput }) => ({
    from: anchorOf(from, table),
    to: anchorOf(to, table),
  });
  const label = (text: string | undefined) => (text ? { label: { text } } : {});
  switch (annotation.kind) {
    case "delta":
      return [{ type: "delta", ...anchors(annotation), ...(annotation.mode && { mode: annotation.mode }) }];
    case "cagr":
      return [{ type: "cagr", ...anchors(annotation) }];
    case "level":
      return [{ type: "level", ...anchors(annotation), ...label(annotation.label) }];
    case "refLine":
      return [{ type: "refLine", y: annotation.value, ...label(annotation.label) }];
    case "band": {
      const { from, to } = annotation;
      const text = annotation.label ?? `${from}–${to}${unit === "%" ? "%" : ""}`;
      return [
        { type: "refLine", y: Math.min(from, to), label: { visible: false } },
        { type: "refLine", y: Math.max(from, to), label: { text } },
      ];
    }
    case "axisBreak": {
      const { from, to } = annotation;
      const isGiven = from !== undefined && to !== undefined;
      const range = isGiven ? { from, to } : autoAxisBreakRange(spec, table);
      return range ? [{ type: "axisBreak", ...range, line: { color: "#222", width: 1 } }] : [];
    }
  }
}

/** An index without a series means the whole category. */
function anchorOf({ category_index, series_index }: AnchorInput, table: Table): Anchor {
  const series = series_index === undefined ? undefined : table.series[series_index];
  return { categoryIndex: category_index, ...(series && { seriesId: series.id }) };
}

const KEPT_GAP = 0.1;

/** The largest gap between the ends of bars or points, without a margin on both sides. */
function autoAxisBreakRange(spec: ChartSpec, table: Table): { from: number; to: number } | undefined {
  const levels = axisValueStops(spec, table);
  let range: { low: number; high: number } | undefined;
  levels.slice(1).forEach((high, i) => {
    const low = levels[i];
    if (!range || high - low > range.high - range.low) range = { low, high };
  });
  if (!range) return undefined;
  const rest = KEPT_GAP * (range.high - range.low);
  return { from: range.low + rest, to: range.high - rest };
}
