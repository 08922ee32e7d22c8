import type { Point, Rect } from "../../base/rect";
import type { LabelPosition } from "../../kernel/model/chartModel";
import { estimateTextWidth } from "../../kernel/text/textMeasure";
import type { PlotRect, Viewport } from "../layout/renderModel";
import { lineHeightPx } from "../textDefaults";
import type { TextAnchor, VerticalAnchor } from "./labelDatum";
import { textLines } from "./labelGeometry";

/** An anchor point, and the side of it on which a label lies. */
export interface LabelPlace extends Point {
  textAnchor: TextAnchor;
  verticalAnchor: VerticalAnchor;
}

export const LABEL_SIDES = ["above", "below", "left", "right"] as const satisfies readonly LabelPosition[];

/** Beside a point, at a distance from it; any other position is centred on the point. */
export function labelPlacementAt(
  position: LabelPosition | undefined,
  { x, y }: Point,
  distance: number,
): LabelPlace {
  switch (position) {
    case "above":
      return { x, y: y - distance, textAnchor: "middle", verticalAnchor: "bottom" };
    case "below":
      return { x, y: y + distance, textAnchor: "middle", verticalAnchor: "top" };
    case "left":
      return { x: x - distance, y, textAnchor: "end", verticalAnchor: "middle" };
    case "right":
      return { x: x + distance, y, textAnchor: "start", verticalAnchor: "middle" };
    default:
      return { x, y, textAnchor: "middle", verticalAnchor: "middle" };
  }
}

/** Estimated size of a text of one or more lines. */
export const measureText = (text: string, fontSize: number): Viewport => ({
  width: estimateTextWidth(text, fontSize),
  height: lineHeightPx(fontSize) * textLines(text).length,
});

/** The bare box of a text; `labelRect` gives the padded one that is drawn behind it. */
export function textRect(
  { x, y, textAnchor, verticalAnchor }: Point & Partial<LabelPlace>,
  { width, height }: Viewport,
): Rect {
  const before = textAnchor === "start" ? 0 : textAnchor === "end" ? 1 : 0.5;
  const above = verticalAnchor === "top" ? 0 : verticalAnchor === "bottom" ? 1 : 0.5;
  return { x: x - before * width, y: y - above * height, width, height };
}

export function overlapArea(a: Rect, b: Rect): number {
  const width = Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x);
  const height = Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y);
  return width > 0 && height > 0 ? width * height : 0;
}

/** How far labels keep from the sides of the plot, and from its top and bottom. */
export interface PlotInset {
  across: number;
  down: number;
}

/** Moves a label until it keeps its distance from the edges of the plot, as far as it fits in there. */
export function placeInPlot<Place extends LabelPlace>(
  place: Place,
  size: Viewport,
  plot: PlotRect,
  inset: PlotInset,
): Place {
  if (!hasArea(plot)) return place;
  const { left, right, top, bottom } = overflow(textRect(place, size), plot, inset);
  return {
    ...place,
    x: place.x + (left > 0 ? left : -Math.max(0, right)),
    y: place.y + (top > 0 ? top : -Math.max(0, bottom)),
  };
}

/** How much of a label lies outside the plot, or too near to its edges. */
export function areaOutsidePlot(rect: Rect, plot: PlotRect, inset: PlotInset): number {
  if (!hasArea(plot)) return 0;
  const { left, right, top, bottom } = overflow(rect, plot, inset);
  return (
    (Math.max(0, left) + Math.max(0, right)) * rect.height +
    (Math.max(0, top) + Math.max(0, bottom)) * rect.width
  );
}

/** How far a box reaches past each edge; negative where there is room left. */
const overflow = (rect: Rect, plot: PlotRect, inset: PlotInset) => ({
  left: plot.left + inset.across - rect.x,
  right: rect.x + rect.width - plot.right + inset.across,
  top: plot.top + inset.down - rect.y,
  bottom: rect.y + rect.height - plot.bottom + inset.down,
});

const hasArea = ({ left, right, top, bottom }: PlotRect) => right > left && bottom > top;
