import { clamp } from "../../base/clamp";
import { extentOf, growRect, movedBy, type Rect, rectOf, unionExtent } from "../../base/rect";
import { type DrawableLegendBlock, legendBlock } from "../../chart/draw/legend";
import type { LineSegment } from "../../chart/labels/labelGeometry";
import { isHorizontalChart } from "../../chart/layout/barGeometry";
import { alongOffset, type LegendDockTarget, legendDropTarget } from "../../chart/layout/legendPlacement";
import type { PlotRect } from "../../chart/layout/renderModel";
import {
  isSideLegendPosition,
  legendGroups,
  putLegendGroup,
  relocateLegendGroup,
} from "../../kernel/model/legendGroups";
import type { ChartViewState } from "../chartViewState";
import { chartContentBox, legendGroupSelector } from "./legendBoxes";
import { type LaidOutChart, trialLayout } from "./trialLayout";

/** The place at which a dragged legend would be dropped. */
export interface LegendDrop {
  ghost: Rect;
  /** None for a legend that would float beside the chart. */
  dock?: LegendDockTarget;
  /** The zero line, while the dragged box has snapped to it. */
  guide?: LineSegment;
  /** The area of the chart after the drop. */
  canvas: Rect;
  drawEntries?: DrawableLegendBlock["draw"];
}

/** The chart as a legend drag finds it: measured once, since the drag's preview changes the drawing. */
export interface LegendSurroundings extends LaidOutChart {
  /** The dragged group; none while a series label is dragged out into a new one. */
  groupId: string | undefined;
  /** Without legends and series labels. */
  content: Rect;
  /** The drawing without the dragged group. */
  drawn: Rect;
}

const ZERO_SNAP_PX = 4;
/** Nearer to the chart than this, a legend docks even where it might float. */
const DOCK_REACH_PX = 58;
const CANVAS_MARGIN_PX = 1;
const CANVAS_SNAP_PX = 2;

export function legendSurroundings(view: ChartViewState, groupId?: string): LegendSurroundings | undefined {
  const { renderModel: model, scales } = view;
  if (!model || !scales) return undefined;
  const skip = groupId === undefined ? undefined : legendGroupSelector(groupId);
  const content = chartContentBox(view, scales.plot);
  return {
    model,
    scales,
    groupId,
    content,
    drawn: chartContentBox(view, scales.plot, { legends: true, skip }),
  };
}

/** `free` lets a legend float that is dragged far enough away. */
export function legendDrop(chart: LegendSurroundings, dragged: Rect, free: boolean): LegendDrop {
  const { content, drawn, scales } = chart;
  const { box, guide } = snapToZeroLine(chart, dragged);
  const docks = !free || gapBetween(box, content) <= DOCK_REACH_PX;
  const dock = docks ? legendDropTarget(box, scales.plot, content) : undefined;
  const landed = laidOutGroup(chart, box, dock) ?? { ghost: dock ? alongEdge(chart, box, dock) : box };
  return {
    ...landed,
    dock,
    guide,
    canvas: canvasAround(dock ? [drawn, landed.ghost] : [drawn], scales.plot),
  };
}

function snapToZeroLine(
  { model, scales, content }: LegendSurroundings,
  box: Rect,
): { box: Rect; guide?: LineSegment } {
  if (isHorizontalChart(scales) || model.spec.type === "donut") return { box };
  const zeroY = clamp(scales.toPixel(0, 0), scales.plot.top, scales.plot.bottom);
  const y = [zeroY - box.height, zeroY].find((top) => Math.abs(top - box.y) <= ZERO_SNAP_PX);
  if (y === undefined) return { box };
  const x1 = Math.min(content.x, box.x);
  const x2 = Math.max(content.x + content.width, box.x + box.width);
  return { box: { ...box, y }, guide: { x1, y1: zeroY, x2, y2: zeroY } };
}

/** The larger of the gaps in x and in y. */
const gapBetween = (a: Rect, b: Rect) =>
  Math.max(0, b.x - a.x - a.width, a.x - b.x - b.width, b.y - a.y - a.height, a.y - b.y - b.height);

/** The group as it would be drawn: beside the plot its entries stand in a column, above and below it in rows. */
function laidOutGroup(
  chart: LegendSurroundings,
  box: Rect,
  dock: LegendDockTarget | undefined,
): Pick<LegendDrop, "ghost" | "drawEntries"> | undefined {
  const group = legendGroups(chart.model.spec).find(({ id }) => id === chart.groupId);
  if (!group) return undefined;
  const moved = relocateLegendGroup(group, dock, box);
  if (!dock) moved.detached = { xPx: 0, yPx: 0, width: box.width, height: box.height };
  const trial = trialLayout(chart, (spec) => putLegendGroup(spec, moved));
  const block = legendBlock(trial.model, group.id, trial.scales);
  const origin = dock ? block?.origin && movedBy(block.origin, trial.shift) : box;
  if (!block || !origin) return undefined;
  const { width, height, draw } = block;
  return { ghost: { x: origin.x, y: origin.y, width, height }, drawEntries: draw };
}

function alongEdge({ model, scales: { plot } }: LaidOutChart, box: Rect, dock: LegendDockTarget): Rect {
  return isSideLegendPosition(dock.position)
    ? { ...box, y: plot.top + dock.along * Math.max(0, plot.bottom - plot.top - box.height) }
    : { ...box, x: alongOffset(dock.along, plot, box.width, model.width) };
}

/** If nothing reaches out of the plot on a side, the canvas ends at the plot. */
function canvasAround([first, ...others]: readonly Rect[], plot: PlotRect): Rect {
  const grown = (box: Rect) => extentOf(growRect(box, CANVAS_MARGIN_PX));
  const { minX, minY, maxX, maxY } = unionExtent([first, ...others].map(grown)) ?? grown(first);
  return rectOf({
    minX: minX >= plot.left - CANVAS_SNAP_PX ? plot.left : minX,
    minY: minY >= plot.top - CANVAS_SNAP_PX ? plot.top : minY,
    maxX: maxX <= plot.right + CANVAS_SNAP_PX ? plot.right : maxX,
    maxY: maxY <= plot.bottom + CANVAS_SNAP_PX ? plot.bottom : maxY,
  });
}
