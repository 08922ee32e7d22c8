import { select } from "d3-selection";
import { growRect, type Rect, rectCentre } from "../../base/rect";
import { BOUNDS_ATTRIBUTE, EDITOR_ONLY_CLASS } from "../../chart/draw/layers";
import { type DrawableLegendBlock, LEGEND_HIT_PADDING_PX } from "../../chart/draw/legend";
import { createSvgElement } from "../../chart/draw/svgElements";
import type { LineSegment } from "../../chart/labels/labelGeometry";
import type { ChartViewState } from "../chartViewState";
import { editorOverlayGroup, SELECTION_COLOR } from "./overlayGroup";

export interface LegendDockInput {
  /** The area of the chart after the drop. */
  canvas: Rect;
  plot: Rect;
  ghost: Rect;
  /** Rotation in degrees about its top left corner: a floating legend stays upright beside a turned chart. */
  ghostRotation?: number;
  drawEntries?: DrawableLegendBlock["draw"];
  /** The id of the dragged group, which is dimmed. */
  leaving?: string;
  /** The side at which the legend would dock. */
  arrow?: LineSegment;
  guide?: LineSegment;
}

const CANVAS_CLASS = "pv-legend-dock-canvas";
const OUTLINE = { fill: "none", stroke: "#A3A3A3", "stroke-width": 1 };
const BLUE_LINE = { stroke: SELECTION_COLOR, "stroke-width": 1.5 };
const ARROW_GAP_PX = 4;
const HEAD_LENGTH_PX = 6;
const HEAD_HALF_WIDTH_PX = 3;

/** Shows where a dragged legend would land. Null takes all of it away. */
export function renderLegendDock({ layers }: Pick<ChartViewState, "layers">, input: LegendDockInput | null) {
  const dock = editorOverlayGroup(layers.focus, "pv-legend-dock").raise().node();
  dock?.replaceChildren();
  layers.root.selectChildren(`g.${CANVAS_CLASS}`).remove();
  for (const group of layers.root.selectAll<SVGGElement, unknown>("g.pv-legend-group")) {
    group.style.opacity = input?.leaving === group.dataset.pvLegendGroup ? "0.3" : "";
  }
  if (!input) return;

  const { canvas, plot, guide, arrow } = input;
  layers.root.node()?.prepend(canvasCard(canvas));
  dock?.append(
    createSvgElement("rect", { ...canvas, ...OUTLINE }),
    createSvgElement("rect", { ...plot, ...OUTLINE }),
  );
  if (dock) drawGhost(dock, input);
  if (guide) {
    const look = { class: "pv-legend-dock-guide", stroke: "#E5484D", "stroke-width": 1 };
    dock?.append(createSvgElement("line", { ...guide, ...look }));
  }
  if (arrow) {
    const look = { class: "pv-legend-dock-arrow", fill: "none", ...BLUE_LINE };
    dock?.append(createSvgElement("path", { d: doubleArrowPath(arrow, canvas), ...look }));
  }
}

/** Lies under all layers, and so outside those that exports leave out. */
function canvasCard(canvas: Rect): SVGGElement {
  const card = createSvgElement("g", {
    class: `${CANVAS_CLASS} ${EDITOR_ONLY_CLASS}`,
    [BOUNDS_ATTRIBUTE]: "ignore",
    "pointer-events": "none",
  });
  card.style.filter = "drop-shadow(0 1px 4px rgba(0,0,0,0.18))";
  card.append(createSvgElement("rect", { ...canvas, fill: "#fff" }));
  return card;
}

function drawGhost(dock: SVGGElement, { ghost, ghostRotation, drawEntries }: LegendDockInput) {
  const transform = ghostRotation ? `rotate(${ghostRotation},${ghost.x},${ghost.y})` : undefined;
  dock.append(
    createSvgElement("rect", {
      class: "pv-legend-dock-ghost",
      ...growRect(ghost, LEGEND_HIT_PADDING_PX),
      transform,
      fill: "rgba(37,99,235,0.06)",
      "stroke-dasharray": "4 3",
      ...BLUE_LINE,
    }),
  );
  if (!drawEntries) return;
  const entries = createSvgElement("g", { class: "pv-legend-dock-entries", opacity: 0.75, transform });
  drawEntries(select(dock.appendChild(entries)), ghost.x, ghost.y);
}

/** Along the whole side of the canvas that is nearest to `side`, just outside it. */
function doubleArrowPath(side: LineSegment, canvas: Rect): string {
  const isVertical = side.x1 === side.x2;
  const centre = rectCentre(canvas);
  const outer = growRect(canvas, ARROW_GAP_PX);
  const across = isVertical
    ? outer.x + (side.x1 > centre.x ? outer.width : 0)
    : outer.y + (side.y1 > centre.y ? outer.height : 0);
  const start = isVertical ? canvas.y : canvas.x;
  const end = start + (isVertical ? canvas.height : canvas.width);
  const point = (along: number, aside = 0) =>
    isVertical ? [across + aside, along] : [along, across + aside];
  const head = (tip: number, back: number) =>
    `M${point(back, -HEAD_HALF_WIDTH_PX)}L${point(tip)}L${point(back, HEAD_HALF_WIDTH_PX)}`;
  return `M${point(start)}L${point(end)}${head(start, start + HEAD_LENGTH_PX)}${head(end, end - HEAD_LENGTH_PX)}`;
}
