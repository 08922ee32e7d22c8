import { fontSubstitute } from "../text/fontSubstitutes";
import type { ChartSpec, TextStyle } from "./chartModel";

/** Changes the spec in place: every text takes the font, also those that get their settings later. */
export function applyChartFont(spec: ChartSpec, font: string): void {
  // The same stand-in as on the rest of a slide.
  const families = font === "Arial" ? ["Arial"] : [font, fontSubstitute(font), "Arial"];
  const fontFamily = [...families.filter(Boolean), "sans-serif"].join(", ");
  for (const label of styledLabels(spec)) label.style = { ...label.style, fontFamily };
  spec.text = { ...spec.text, family: fontFamily };
  for (const { title } of axes(spec)) if (title) title.style = { ...title.style, fontFamily };
}

/** Changes the spec in place: the same texts take the size, axis titles apart. */
export function applyChartFontSize(spec: ChartSpec, fontSize: number): void {
  for (const label of styledLabels(spec)) label.style = { ...label.style, fontSize };
}

/** The label groups, axis labels and legend that the spec has. */
function styledLabels(spec: ChartSpec): { style?: TextStyle }[] {
  const { totals, segments, points, categories } = spec.labels ?? {};
  if (spec.legend) spec.legend.label ??= {};
  const labels = [totals, segments, points, categories, ...axes(spec).map((axis) => axis.labels)];
  return [...labels, spec.legend?.label].filter((label) => label !== undefined);
}

function axes({ axes }: ChartSpec) {
  return [axes?.x, axes?.y, axes?.y2].filter((axis) => axis !== undefined);
}
