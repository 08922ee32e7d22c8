import { type LineStyle, pointKey } from "../../kernel/model/chartModel";
import { resolveColor } from "../../kernel/model/palette";
import type { RenderModel, RenderSeries } from "../layout/renderModel";

/** Default outline of marks that touch each other: a gap that shows the ground. */
export const edgeOutline = ({ ground }: Pick<RenderModel, "ground">) => ({ color: ground, width: 0.75 });

export interface MarkPaint {
  fill: string;
  outline?: LineStyle;
}

/** Fill and outline of one mark: the point's own settings over those of its series. */
export function markPaint(
  model: RenderModel,
  series: RenderSeries,
  index: number,
  key = pointKey(series.id, index),
): MarkPaint {
  const point = model.spec.points?.[key];
  const seriesOutline = model.spec.series?.[series.id]?.outline;
  const fill = resolveColor(point?.fill, model.palette) ?? series.color;
  if (!seriesOutline && !point?.outline) return { fill };
  return { fill, outline: { ...seriesOutline, ...point?.outline } };
}

/** The dashes of a line as SVG writes them; null takes the attribute away. */
export function dashArray(style: LineStyle | undefined): string | null {
  return style?.dash?.length ? style.dash.join(" ") : null;
}

/**
 * Path of a marker around (cx, cy) that reaches r px to each side. `roundness` 0 to 1 turns the square of
 * circle and square markers into a circle; without it, each has the shape of its name.
 */
export function markerPath(
  shape: string,
  cx: number,
  cy: number,
  r: number,
  roundness = shape === "square" ? 0 : 1,
): string {
  if (shape === "diamond") return `M${cx},${cy - r}L${cx + r},${cy}L${cx},${cy + r}L${cx - r},${cy}Z`;
  if (shape === "triangle") {
    const side = 1.15 * r;
    const base = cy + 0.8 * side;
    return `M${cx},${cy - side}L${cx + side},${base}L${cx - side},${base}Z`;
  }
  const corner = r * Math.min(1, Math.max(0, roundness));
  const straight = 2 * r - 2 * corner;
  const arc = (dx: number, dy: number) => (corner > 0 ? `a${corner},${corner} 0 0 1 ${dx},${dy}` : "");
  return [
    `M${cx - r + corner},${cy - r}h${straight}`,
    arc(corner, corner),
    `v${straight}`,
    arc(-corner, corner),
    `h${-straight}`,
    arc(-corner, -corner),
    `v${-straight}`,
    arc(corner, -corner),
    "Z",
  ].join("");
}
