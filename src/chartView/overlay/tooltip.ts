import type { Point } from "../../base/rect";
import { BOUNDS_ATTRIBUTE, type ChartLayer, ensureLayerGroup } from "../../chart/draw/layers";
import { createSvgElement, screenRotation, translation } from "../../chart/draw/svgElements";
import { setAttributes } from "../../chart/draw/transitions";

/** A hint that belongs to a point of the chart. */
export interface TooltipInput extends Point {
  lines: readonly string[];
}

const FONT_PX = 12;
const LINE_PX = 15;
const DESCENT_PX = 3;
const PADDING = { x: 7, y: 5 };
const DISTANCE_PX = 14;
const GUESSED_LETTER_EM = 0.6;

/** A chart has one tooltip, over all else. No tip, or one without lines, takes it away. */
export function drawTooltip(layer: ChartLayer, tip: TooltipInput | undefined) {
  const group = ensureLayerGroup(layer, "pv-tooltip");
  group.node()?.replaceChildren();
  if (!tip || tip.lines.length === 0) return;
  group.attr("pointer-events", "none").attr(BOUNDS_ATTRIBUTE, "ignore").raise();

  const box = createSvgElement("rect", { rx: 2, fill: "#1f1f1f", stroke: "#3f3f3f" });
  const text = createSvgElement("text", {
    fill: "#ffffff",
    "font-size": FONT_PX,
    "font-weight": 700,
    "font-family": "system-ui, -apple-system, Segoe UI, sans-serif",
  });
  const spans = tip.lines.map((line, i) => {
    const span = createSvgElement("tspan", { x: 0, dy: i === 0 ? FONT_PX : LINE_PX });
    span.textContent = line;
    return span;
  });
  text.append(...spans);
  group.node()?.append(box, text);

  const width = Math.max(...spans.map(widthOf)) + 2 * PADDING.x;
  const height = FONT_PX + LINE_PX * (spans.length - 1) + DESCENT_PX + 2 * PADDING.y;
  const svg = group.node()?.ownerSVGElement;
  // In a turned chart the tip stays upright, and isn't kept within the frame.
  const degrees = svg ? screenRotation(svg) : 0;
  group.attr("transform", degrees ? `rotate(${-degrees},${tip.x},${tip.y})` : null);
  const shown = degrees ? undefined : svg?.viewBox.baseVal;
  const x = placeBeside(tip.x, width, shown?.x, shown?.width);
  const y = placeBeside(tip.y, height, shown?.y, shown?.height);
  setAttributes(box, { x, y, width, height });
  text.setAttribute("transform", translation({ x: x + PADDING.x, y: y + PADDING.y }));
}

/** After the point; before it where the frame would cut the box off and there is room on that side. */
function placeBeside(point: number, length: number, shownFrom = 0, shownLength = 0): number {
  const after = point + DISTANCE_PX;
  const before = point - DISTANCE_PX - length;
  return shownLength > 0 && after + length > shownFrom + shownLength && before >= shownFrom ? before : after;
}

/** A text that isn't laid out measures 0. */
const widthOf = (span: SVGTSpanElement) =>
  span.getComputedTextLength() || span.textContent.length * FONT_PX * GUESSED_LETTER_EM;
