/*
 * Paints legend groups, from a computed block of placed entries down to swatch, marker and text.
 * Attached groups are drawn at their origin beside the plot; detached ones are drawn at zero and
 * carry their stored place as attributes. Both get areas that catch the pointer. A single group
 * can also be had as a drawable block or as an SVG of its own, and these go straight to the shared
 * entry painter, without such areas.
 */
import { type Selection, select } from "d3-selection";
import type { Point } from "../../base/rect";
import { annotationExtents } from "../annotations/annotationExtents";
import { GRAPHIC_ID_ATTRIBUTE, graphicId } from "../graphicId";
import {
  type LegendBlockLayout,
  layoutLegendBlock,
  legendMeasures,
  type PlacedLegendEntry,
} from "../layout/legendBlock";
import { attachedLegendLayouts } from "../layout/legendLayout";
import { attachedLegendOrigin } from "../layout/legendPlacement";
import { legendViews } from "../layout/legendViews";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { legendFont } from "../layout/sideSeriesLabels";
import { dashArray, markerPath } from "../marks/markPaint";
import { fillPatternOf, patternFill } from "./fillPatterns";
import type { ChartLayer } from "./layers";
import { createSvgElement, ensurePart, translation } from "./svgElements";
import { setMultilineText } from "./svgText";
import { joinByKey, setAttributes, transitionsRun } from "./transitions";

/** Around a legend, a press still takes hold of it. */
export const LEGEND_HIT_PADDING_PX = 6;
const DOT_RADIUS = 4;
const POINT_MARKER_RADIUS = 3;
const LINE_WIDTH = 2;

/** A legend group that can be drawn anywhere, as a drag shows it. */
export interface DrawableLegendBlock {
  width: number;
  height: number;
  /** Present position of an attached group. */
  origin?: Point;
  /**
   * The position given here counts, not `origin`, so the same block can be drawn repeatedly at
   * different places.
   */
  draw(group: Selection<SVGGElement, unknown, null, undefined>, x: number, y: number): void;
}

interface LegendDrawing {
  key: string;
  block: LegendBlockLayout;
  origin: Point;
  /** Stored place of a detached group, from which the view positions it on screen. */
  mount?: Point;
}

/** Draws the groups around the plot. */
export function drawLegends(overlays: ChartLayer, model: RenderModel, scales: ChartScales) {
  const layouts = attachedLegendLayouts(model);
  drawLegendGroups(
    overlays,
    model,
    layouts.map((layout) => ({
      key: layout.view.id,
      block: layout.block,
      origin: attachedLegendOrigin(model, layout, scales.plot, annotationExtents(model, scales)),
    })),
  );
}

/**
 * Entries start at zero because the stored place travels separately, as the mount attributes on
 * the group.
 */
export function drawDetachedLegends(legends: ChartLayer, model: RenderModel) {
  const { fontSize } = legendFont(model);
  const drawings = legendViews(model).flatMap((view) => {
    const { detached } = view.spec;
    if (!detached) return [];
    const block = layoutLegendBlock(model, view, fontSize);
    return [{ key: view.id, block, origin: { x: 0, y: 0 }, mount: { x: detached.xPx, y: detached.yPx } }];
  });
  drawLegendGroups(legends, model, drawings);
}

/**
 * Looks among the attached groups first, whose block is laid out already, and lays out a block
 * itself only for other views. Without a view of this id the result is undefined; for a group that
 * is not attached, only `origin` is.
 */
export function legendBlock(
  model: RenderModel,
  groupId: string,
  scales: ChartScales,
): DrawableLegendBlock | undefined {
  const attached = attachedLegendLayouts(model).find(({ view }) => view.id === groupId);
  const view = attached?.view ?? legendViews(model).find(({ id }) => id === groupId);
  if (!view) return undefined;
  const block = attached?.block ?? layoutLegendBlock(model, view, legendFont(model).fontSize);
  return {
    width: block.width,
    height: block.height,
    origin: attached && attachedLegendOrigin(model, attached, scales.plot, annotationExtents(model, scales)),
    draw: (group, x, y) => drawEntries(group, model, block, { x, y }),
  };
}

/** One legend group as an SVG of its own. */
export function legendBlockSvg(
  model: RenderModel,
  groupId: string,
): { svg: SVGSVGElement; width: number; height: number } | undefined {
  const view = legendViews(model).find(({ id }) => id === groupId);
  if (!view) return undefined;
  // The view is laid out as a detached one even when it is attached, so its place at the plot has
  // no say here.
  const block = layoutLegendBlock(model, { ...view, detached: true }, legendFont(model).fontSize);
  const svg = createSvgElement("svg");
  drawEntries(select(svg).append("g"), model, block, { x: 0, y: 0 });
  // Measured only after drawing, because real text can reach further than the layout reckoned. The
  // larger extent wins and is rounded up: a block 80.2 wide whose drawing ends at 83.4 gives 84.
  // The minimum of 1 keeps the viewBox valid for an empty legend, since a side of zero would turn
  // off rendering.
  const drawn = drawnSize(svg);
  const width = Math.max(1, Math.ceil(Math.max(block.width, drawn.width)));
  const height = Math.max(1, Math.ceil(Math.max(block.height, drawn.height)));
  setAttributes(svg, { width, height, viewBox: `0 0 ${width} ${height}`, overflow: "visible" });
  return { svg, width, height };
}

function drawLegendGroups(layer: ChartLayer, model: RenderModel, drawings: readonly LegendDrawing[]) {
  joinByKey(layer, "g.pv-legend-group", drawings, ({ key, mount }) => ({
    "data-pv-legend-group": key,
    [GRAPHIC_ID_ATTRIBUTE]: graphicId.legendGroup(key),
    "data-pv-mount-x": mount?.x,
    "data-pv-mount-y": mount?.y,
  })).each(function ({ block, origin }) {
    // Made before the entries, so it lies beneath them and gets only the presses that miss an
    // entry. A transparent fill still catches the pointer, which "none" would not. A block of 100
    // by 40 at (10, 20) gets a rectangle of 112 by 52 at (4, 14).
    setAttributes(ensurePart(this, "rect", "pv-legend-group-hit"), {
      x: origin.x - LEGEND_HIT_PADDING_PX,
      y: origin.y - LEGEND_HIT_PADDING_PX,
      width: block.width + 2 * LEGEND_HIT_PADDING_PX,
      height: block.height + 2 * LEGEND_HIT_PADDING_PX,
      fill: "transparent",
      stroke: "none",
    });
    const entries = select<SVGGElement, unknown>(ensurePart(this, "g", "pv-legend-entries"));
    drawEntries(entries, model, block, origin, true);
  });
}

/** Entries that can be clicked carry the id of their series. */
function drawEntries(
  group: Selection<SVGGElement, unknown, null, undefined>,
  model: RenderModel,
  block: LegendBlockLayout,
  origin: Point,
  canBeClicked = false,
) {
  const animated = transitionsRun();
  joinByKey(group, "g.pv-legend-attached-item", block.entries, (entry) => ({
    "data-pv-series": entry.key,
  })).each(function (entry) {
    // A group of its own, since drags write the item's transform.
    const isNew = !this.firstChild;
    // Whether the item is new has to be read before this call, which gives it a first child. A new
    // cell appears at its place at once; one that was there before may glide to it.
    const cell = ensurePart(this, "g", "pv-legend-cell");
    const place = { x: origin.x + entry.x, y: origin.y + entry.top };
    setAttributes(cell, { transform: translation(place) }, animated && !isNew);
    drawEntry(cell, entry, model, block.fontSize);
    if (canBeClicked) drawEntryHit(cell, entry, block.fontSize);
  });
}

/** Draws swatch, marker and text relative to the entry's cell. */
function drawEntry(cell: SVGGElement, entry: PlacedLegendEntry, model: RenderModel, fontSize: number) {
  const { fontFamily, fontWeight } = legendFont(model);
  const { swatchWidth, swatchGap, entryHeight, baselineShift } = legendMeasures(fontSize);
  // The cell stands at the entry's top, so the swatch needs its offset within the row. With y 30,
  // top 24 and an entry height of 12, it starts at 6 and its middle is at 12.
  const top = entry.y - entry.top;
  const midX = swatchWidth / 2;
  const midY = top + entryHeight / 2;

  const { outline, swatch, fill, marker } = entry;
  const pattern = swatch === "rect" ? fillPatternOf(model.spec, entry.key, 0) : undefined;
  // All three swatch kinds are written to the same path element, so a change of kind needs no new
  // element. An outline of width 0 counts as none.
  const paint =
    swatch === "line"
      ? { d: `M0,${midY}H${swatchWidth}`, fill: "none", stroke: fill, "stroke-width": LINE_WIDTH }
      : {
          d:
            swatch === "dot"
              ? markerPath("circle", midX, midY, DOT_RADIUS)
              : `M0,${top}h${swatchWidth}v${entryHeight}h${-swatchWidth}Z`,
          fill: pattern ? patternFill(cell, pattern, fill) : fill,
          stroke: outline?.width ? (outline.color ?? "#000") : null,
          "stroke-width": outline?.width || null,
          "stroke-dasharray": outline?.width ? dashArray(outline) : null,
        };
  setAttributes(ensurePart(cell, "path", "pv-legend-attached-marker"), paint);

  // Without a marker, the path stays in the cell with empty data and draws nothing, which also
  // clears a marker drawn earlier.
  const hasPoint = swatch === "line" && marker !== undefined && marker !== "none";
  setAttributes(ensurePart(cell, "path", "pv-legend-attached-pt"), {
    d: hasPoint ? markerPath(marker, midX, midY, POINT_MARKER_RADIUS) : "",
    fill,
  });

  const x = swatchWidth + swatchGap;
  const text = ensurePart(cell, "text", "pv-legend-attached-label");
  setAttributes(text, {
    x,
    y: midY + baselineShift,
    "dominant-baseline": "middle",
    "font-family": fontFamily,
    "font-size": fontSize,
    "font-weight": fontWeight,
    fill: model.spec.legend?.label?.style?.color || "#000",
  });
  // The x is passed on as well because each span of a text with several lines needs its own;
  // otherwise a line would begin where the one before ended.
  setMultilineText(text, { text: entry.text, size: fontSize, x });
}

function drawEntryHit(cell: SVGGElement, entry: PlacedLegendEntry, fontSize: number) {
  const { swatchWidth, swatchGap } = legendMeasures(fontSize);
  // Added last, so it lies over swatch and text and takes their presses. It starts at zero because
  // the cell already stands at the row's top. With a swatch of 20, a gap of 6 and a text width of
  // 100, it is 131 wide.
  setAttributes(ensurePart(cell, "rect", "pv-legend-entry-hit"), {
    x: 0,
    y: 0,
    width: swatchWidth + swatchGap + 1.05 * entry.textWidth,
    height: entry.rowHeight,
    fill: "transparent",
    [GRAPHIC_ID_ATTRIBUTE]: graphicId.legendEntry(entry.key),
  });
}

/** Right and bottom end of what an SVG outside the page draws. */
function drawnSize(svg: SVGSVGElement): { width: number; height: number } {
  // The browser gives a bounding box only for what it lays out, so the SVG has to be in the page
  // for a moment. Hidden visibility keeps the layout, where `display: none` would drop it.
  const host = document.createElement("div");
  host.style.cssText = "position:absolute;left:-10000px;top:0;visibility:hidden";
  host.append(svg);
  document.body.append(host);
  const box = svg.getBBox();
  // Taken out again, so that the caller gets an SVG without a parent and the page is left as it
  // was.
  svg.remove();
  host.remove();
  // Counted from zero rather than from the box's own edge, as the viewBox starts there: a box at x
  // 2 with width 80 ends at 82.
  return { width: box.x + box.width, height: box.y + box.height };
}
