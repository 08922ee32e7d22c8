/*
 * Draws the grips around a plot and resizes the plot by them. The function that plotHandle returns
 * runs at each redraw and either draws the grips, with the label boxes they must respect, or
 * removes them. A press starts a drag in which each move derives a size from the starting box,
 * squares it for a doughnut, caps it to the slide and shows it as a live edit. The drop commits
 * that edit.
 */
import type { Rect } from "../../base/rect";
import { type ResizeHandle, withSize } from "../../base/resizeRect";
import { annotationLabelRects } from "../../chart/annotations/annotationExtents";
import { unpaddedRect } from "../../chart/labels/labelGeometry";
import { totalLabels } from "../../chart/labels/totalLabels";
import { supportsFixedPlotSize } from "../../chart/layout/fixedPlotSize";
import { donutGeometry } from "../../chart/marks/donut";
import { seriesLabelRects } from "../../chart/marks/seriesLabels";
import type { ChartViewState } from "../../chartView/chartViewState";
import {
  movesSideways,
  movesUpOrDown,
  plotBox,
  resizePlotRect,
  squarePlotRect,
} from "../../chartView/drag/plotRect";
import { renderPlotHandle } from "../../chartView/overlay/plotHandle";
import type { ClientPoint, Drag, EditorCore, PlotSides, Stage } from "../core/editorCore";
import { beginLiveEdit, HandleDrags, travelSince } from "./handleDrag";

const MIN_PLOT_PX = 24;

export function plotHandle(core: EditorCore): () => void {
  const { stage } = core;
  const drags = new HandleDrags(core);
  const onPointerDown = (handle: ResizeHandle, press: PointerEvent) =>
    drags.track(press, () => beginPlotDrag(core, handle, press));
  return () => {
    const plot = offersPlotGrips(core) && !drags.isOtherRunning ? stage.plotRect() : undefined;
    // Null removes grips drawn earlier, so this must run even when there is nothing to show.
    if (!plot) return renderPlotHandle(stage.chart.view, null);
    const contentBounds = stage.chart.getContentBounds();
    const { view } = stage.chart;
    const gaps = edgeTextBoxes(view);
    // The dragged grip stays, whatever labels it passes.
    const { renderModel: model, scales } = view;
    const annotated = model && scales && !drags.isRunning ? annotationLabelRects(model, scales) : [];
    // During a drag no label can displace a grip, but the gaps are still passed on below, so the
    // plot's line stays clear of names and totals.
    const labels = drags.isRunning ? [] : [...gaps, ...annotated];
    renderPlotHandle(view, { plot, contentBounds, gaps, labels, onPointerDown });
  };
}

export const offersPlotGrips = ({ selection, stage, document }: EditorCore) =>
  selection.focused.length === 0 && !stage.plotFrameDismissed && supportsFixedPlotSize(document.drawn.spec);

/**
 * Series names and totals are close to their bars and lines, and so may cross the plot's edge. Taken from the layout, as
 * measuring the drawing after each paint takes the browser long.
 */
function edgeTextBoxes({ renderModel: model, scales }: ChartViewState): Rect[] {
  if (!model || !scales) return [];
  const names = model.spec.type === "donut" ? donutGeometry(model).names : [];
  // Ghost labels leave no gap in the line.
  const labels = [...names, ...totalLabels(model, scales)].filter(({ ghost }) => !ghost);
  return [...seriesLabelRects(model, scales), ...labels.map(unpaddedRect)];
}

/** The sides opposite the handle stay where they are on screen, and the frame follows the plot. */
function beginPlotDrag(core: EditorCore, handle: ResizeHandle, press: ClientPoint): Drag | undefined {
  const { stage, document } = core;
  const plot = stage.plotRect();
  if (!plot) return undefined;
  // Taken once. Sizes are derived from this box and the whole travel, so the path of the pointer
  // does not matter.
  const start = plotBox(plot);
  const { type, layout: startLayout } = document.drawn.spec;
  const isSquare = type === "donut";
  // Dragging "nw" keeps the right and bottom sides. An axis that the handle does not move keeps
  // its left or top.
  const sides: PlotSides = {
    x: handle.includes("w") ? "right" : "left",
    y: handle.includes("n") ? "bottom" : "top",
  };
  const edit = beginLiveEdit(core, () => stage.keepPlotSides(sides));
  return {
    move(to) {
      const resized = resizePlotRect(start, handle, travelSince(stage, press, to), MIN_PLOT_PX);
      const wanted = isSquare ? squarePlotRect(start, resized, handle) : resized;
      const { width, height } = capPlotToSlide(stage, wanted, start, handle, isSquare);
      const [plotWidthPx, plotHeightPx] = [Math.round(width), Math.round(height)];
      // Both sizes are rounded before they are compared, as the starting box may have fractions:
      // 300.4 and 300 count as equal. Back at the start nothing is written, so a plot without a
      // fixed size does not get one by a drag that returns.
      const isStartSize =
        plotWidthPx === Math.round(start.width) && plotHeightPx === Math.round(start.height);
      edit.show((spec) => {
        if (!isStartSize) spec.layout = { plotWidthPx, plotHeightPx };
      });
    },
    drop() {
      // The layouts before and after are kept with the sides that stayed. The first is undefined
      // if the plot had no fixed size.
      stage.rememberPlotResize({ layouts: [startLayout, document.drawn.spec.layout], sides });
      edit.commit();
    },
    cancel: edit.cancel,
  };
}

/** The plot grows until the frame reaches the slide's edge. A turned frame has no such limit, as in its own resize. */
function capPlotToSlide(
  stage: Stage,
  wanted: Rect,
  start: Rect,
  handle: ResizeHandle,
  isSquare: boolean,
): Rect {
  const slide = stage.dragBounds();
  const plot = stage.plotRect();
  if (!slide || !plot || stage.box.getRotation() !== 0) return wanted;
  const frame = stage.box.getRect();
  // The limit is the present plot plus the room the present frame has left. The two must be read
  // together, since the frame follows the plot; the starting box would not match the frame after
  // the first move.
  const present = plotBox(plot);
  const capped = (axis: "x" | "y", side: "width" | "height", growsBackwards: boolean) => {
    // With the slide's left edge at 70 and the frame's at 100, a "w" handle has 30 px of room,
    // which at scale 1.5 is 20 plot pixels.
    const room = growsBackwards
      ? frame[axis] - slide[axis]
      : slide[axis] + slide[side] - frame[axis] - frame[side];
    // A frame already past the edge has no room, so the plot may keep its present size or shrink
    // but not grow. Rounding down keeps the growth within the room.
    return Math.min(wanted[side], present[side] + Math.floor(Math.max(0, room) / stage.scale));
  };
  // A square plot grows on both axes even from a side handle, so both are capped.
  const width = isSquare || movesSideways(handle) ? capped("x", "width", handle.includes("w")) : wanted.width;
  const height =
    isSquare || movesUpOrDown(handle) ? capped("y", "height", handle.includes("n")) : wanted.height;
  // The tighter axis decides for a square: 320 by 300 becomes 300 by 300.
  const side = Math.min(width, height);
  return withSize(start, handle, isSquare ? { width: side, height: side } : { width, height });
}
