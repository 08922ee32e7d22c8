/*
 * Turns measured legend blocks into positions on the chart, and a dropped legend box back into a
 * docking place. For an attached group, the position along the plot's edge comes from its `along`
 * share, and the distance from the chart's edge from the inset of the groups before it. Only then
 * is it moved away from annotations, and how far depends on the side. Dropping works the other way
 * round: the box's centre picks the edge, and its offset gives the share and the nearest slot.
 */
import { type Extent, type Point, type Rect, unionExtent } from "../../base/rect";
import type { LegendPosition } from "../../kernel/model/chartModel";
import type { LineSegment } from "../labels/labelGeometry";
import { captionBlockHeight, footnoteBlockHeight } from "./captionLayout";
import { LEGEND_EDGE_PX, LEGEND_SIDE_MARGIN_PX, type LegendBlockLayout, legendMeasures } from "./legendBlock";
import type { AttachedLegendLayout } from "./legendLayout";
import { isSideLegend, legendAlong } from "./legendViews";
import type { PlotRect, RenderModel } from "./renderModel";

/** Distance between a legend and the labels of annotations. */
const OBSTACLE_GAP_PX = 6;
/**
 * How near, in pixels, a dropped box must be to the start, middle or end of an edge to take
 * exactly that place.
 */
const SNAP_PX = 6;

/** Where a legend that is dropped on the chart would dock. */
export interface LegendDockTarget {
  position: LegendPosition;
  /** 0..1 along the edge. */
  along: number;
  /** The side of the chart's content at that edge. */
  arrow: LineSegment;
}

/**
 * Top-left corner of a legend group beside its edge of the plot, clear of the obstacles (the boxes of
 * annotations).
 */
export function attachedLegendOrigin(
  model: RenderModel,
  layout: AttachedLegendLayout,
  plot: PlotRect,
  obstacles: readonly Extent[],
): Point {
  const { view, block, inset } = layout;
  const top = topLimit(model);
  if (isSideLegend(view)) return sideLegendOrigin(model, layout, plot, obstacles);

  const isBottom = view.position[0] === "b";
  // If caption and footnotes together exceed the height, bottom falls back to top instead of lying
  // above it.
  const bottom = Math.max(top, model.height - footnoteBlockHeight(model.spec, model.width));
  const x = alongOffset(legendAlong(view.spec), plot, block.width, model.width);
  // The inset moves later groups towards the plot from either edge.
  const y = isBottom ? bottom - block.height - inset : top + inset;
  // Columns above or below the plot stay where they are, whatever the obstacles.
  if (view.spec.layout === "column") return { x, y };

  const met = unionExtent(reachedAcross(obstacles, x, block));
  if (!met) return { x, y };
  const { entryHeight } = legendMeasures(block.fontSize);
  if (isBottom) {
    // The last row is what has to clear the obstacles, so its offset is taken off. With one row it
    // is 0: an obstacle ending at 295 gives y = 301. Math.max means the legend can only move
    // towards the chart's edge.
    const lastRowOffset = Math.max(0, ...block.entries.map((entry) => entry.top));
    return { x, y: Math.max(y, met.maxY + OBSTACLE_GAP_PX - lastRowOffset) };
  }
  const raised = Math.min(y, met.minY - OBSTACLE_GAP_PX - entryHeight);
  // A caption block taller than the edge room limits the move upwards; otherwise the legend may
  // use the edge room as well.
  return { x, y: top > LEGEND_EDGE_PX ? Math.max(top, raised) : raised };
}

/** Left edge of a legend at `along` of the plot's width that still lies inside the chart. */
export function alongOffset(
  along: number,
  plot: Pick<PlotRect, "left" | "right">,
  blockWidth: number,
  chartWidth: number,
): number {
  // A block wider than the plot has no free room, so `along` loses its effect. For a plot from 100
  // to 600 and a block of 100, a share of 0.5 gives 100 + 0.5 * 400 = 300.
  const free = Math.max(0, plot.right - plot.left - blockWidth);
  return Math.max(0, Math.min(plot.left + along * free, chartWidth - blockWidth));
}

/** Where a dragged legend box docks: at the plot edge nearest to its centre. */
export function legendDropTarget(dragged: Rect, plot: PlotRect, content: Rect): LegendDockTarget {
  const centreX = dragged.x + dragged.width / 2;
  const centreY = dragged.y + dragged.height / 2;
  const distances = {
    l: Math.abs(centreX - plot.left),
    r: Math.abs(centreX - plot.right),
    t: Math.abs(centreY - plot.top),
    b: Math.abs(centreY - plot.bottom),
  };
  const nearest = Math.min(...Object.values(distances));
  // On a tie the earlier edge in this list wins, so left and right go before top and bottom.
  const side = (["l", "r", "t", "b"] as const).find((edge) => distances[edge] === nearest) ?? "r";

  const isUpright = side === "l" || side === "r";
  const free = isUpright ? plot.bottom - plot.top - dragged.height : plot.right - plot.left - dragged.width;
  const start = isUpright ? dragged.y - plot.top : dragged.x - plot.left;
  // A box that fills the edge or exceeds it has no share to measure and counts as centred.
  const share = free > 0 ? Math.min(1, Math.max(0, start / free)) : 0.5;
  const third = share < 1 / 3 ? 0 : share > 2 / 3 ? 2 : 1;
  // The difference in shares is turned into pixels, so snapping feels the same on short and long
  // edges.
  const isAtSlot = Math.max(0, free) * Math.abs(share - third / 2) <= SNAP_PX;
  return {
    position: isUpright
      ? (`${side}${"tmb"[third]}` as LegendPosition)
      : (`${side}${"lcr"[third]}` as LegendPosition),
    along: isAtSlot ? third / 2 : share,
    arrow: edgeLine(content, side),
  };
}

const topLimit = (model: RenderModel) =>
  Math.max(LEGEND_EDGE_PX, captionBlockHeight(model.spec, model.width));

/** Beside the plot: past obstacles upwards or downwards where there is room. */
function sideLegendOrigin(
  model: RenderModel,
  { view, block, inset }: AttachedLegendLayout,
  plot: PlotRect,
  obstacles: readonly Extent[],
): Point {
  const isLeft = view.position[0] === "l";
  const top = topLimit(model);
  const bottom = Math.max(top, model.height - LEGEND_EDGE_PX);
  const rightmost = model.width - LEGEND_SIDE_MARGIN_PX - block.width;
  // A block too wide for the chart keeps the left margin and runs over on the right.
  const x = isLeft ? LEGEND_SIDE_MARGIN_PX + inset : Math.max(LEGEND_SIDE_MARGIN_PX, rightmost - inset);
  const along = legendAlong(view.spec);
  const wanted = plot.top + along * Math.max(0, plot.bottom - plot.top - block.height);
  // The top limit is applied last, so a block that is too tall still starts below the caption.
  const y = Math.max(top, Math.min(wanted, bottom - block.height));

  // The obstacles in reach count as one box, so a gap between two of them is not used.
  const met = unionExtent(reachedAcross(obstacles, x, block));
  if (!met || met.minY >= y + block.height + OBSTACLE_GAP_PX || met.maxY <= y - OBSTACLE_GAP_PX)
    return { x, y };

  const below = met.maxY + OBSTACLE_GAP_PX;
  const above = met.minY - OBSTACLE_GAP_PX - block.height;
  // Legends near the top go down and those near the bottom go up. In the middle third, they move
  // away from the obstacles' centre.
  const prefersBelow = along < 1 / 3 || (along <= 2 / 3 && (met.minY + met.maxY) / 2 <= y + block.height / 2);
  const isMiddle = along >= 1 / 3 && along <= 2 / 3;
  const places = prefersBelow ? [below, above] : [above, below];
  // Only a legend in the middle tries the second direction. If nothing fits, it keeps its place
  // and overlaps the obstacles.
  const fitting = places
    .slice(0, isMiddle ? 2 : 1)
    .find((place) => place >= top && place + block.height <= bottom);
  return { x, y: fitting ?? y };
}

/**
 * Compares horizontal extents only, widened by the gap on both sides; the vertical position is
 * left to the callers.
 */
const reachedAcross = (obstacles: readonly Extent[], x: number, { width }: LegendBlockLayout) =>
  obstacles.filter((each) => each.maxX > x - OBSTACLE_GAP_PX && each.minX < x + width + OBSTACLE_GAP_PX);

function edgeLine({ x, y, width, height }: Rect, side: "l" | "r" | "t" | "b"): LineSegment {
  if (side === "l") return { x1: x, y1: y, x2: x, y2: y + height };
  if (side === "r") return { x1: x + width, y1: y, x2: x + width, y2: y + height };
  const edge = side === "t" ? y : y + height;
  return { x1: x, y1: edge, x2: x + width, y2: edge };
}
