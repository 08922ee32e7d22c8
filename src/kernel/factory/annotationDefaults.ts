import type { Annotation, ChartSpec, TextStyle } from "../model/chartModel";

/** Line colour of dashed connectors. */
export const DEFAULT_MUTED_COLOR = "#6b7280";

const FONT_SIZE = 14;

/** Fills in, on the annotation itself, what a new one of its kind looks like and what isn't set yet. */
export function withAnnotationDefaults<T extends Annotation>(annotation: T, spec: ChartSpec): T {
  const { totals, segments } = spec.labels ?? {};
  const style: TextStyle = {
    fontSize: totals?.style?.fontSize ?? segments?.style?.fontSize ?? FONT_SIZE,
    color: "#000000",
  };
  switch (annotation.type) {
    case "refLine":
      annotation.line ??= { color: "rgb(0, 0, 0)", width: 1, dash: [4, 4] };
      annotation.label = {
        ...annotation.label,
        style: annotation.label?.style ?? { ...style, fontWeight: "normal" },
      };
      break;
    case "delta":
    case "level":
    case "cagr":
      if (annotation.type !== "cagr") annotation.mode ??= "pct";
      annotation.label = {
        ...annotation.label,
        style: annotation.label?.style ?? { ...style, background: "#ffffff" },
      };
      break;
    case "connector":
    case "trendline":
    case "axisBreak":
      break;
    default:
      annotation satisfies never;
  }
  return annotation;
}
