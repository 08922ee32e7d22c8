/*
 * Works out how much room captions, legends, axes, names, labels and annotations take on each side
 * of a chart, and from that where its plot stands. The parts are added up first, then widened for
 * levels and reference lines at the ends of the category axis, and room for arrows comes last, on
 * one side. That last step is a search over trial layouts, so it runs only when the exact insets
 * are asked for, while the rough functions estimate from the parts and scales kept per model. A
 * donut takes its plot from bounds of its own instead.
 */
import { clamp } from "../../base/clamp";
import { samePlain } from "../../base/plainCopy";
import { chartOrientation, isHorizontalSpec, takesAnnotations } from "../../kernel/model/chartModel";
import { reachBesidePlot } from "../annotations/annotationExtents";
import { arrowsReach } from "../annotations/arrowLayouts";
import { hasArrows } from "../annotations/arrows";
import { annotationHeadroom, outwardSide } from "./annotationHeadroom";
import {
  categoryAxisBandHeight,
  categoryAxisBandWidth,
  PLOT_MARGIN_PX,
  TOP_MARGIN_PX,
  topTickOverhang,
  valueAxisBandHeight,
  valueAxisBandWidth,
} from "./axisBands";
import { aboveTitleRoom, axisTitleBand, endTitleRoom } from "./axisTitles";
import { captionBlockHeight, footnoteBlockHeight } from "./captionLayout";
import { donutBounds, donutInsets } from "./donutPlot";
import { fixedPlotSize } from "./fixedPlotSize";
import {
  aboveAxisLabelRoom,
  belowAxisLabelRoom,
  endLabelOverhang,
  labelsOverColumns,
  topLabelHeadroom,
} from "./labelRows";
import { clearanceBesideBars, clearanceBesideColumns } from "./legendClearance";
import { hasLegendOnSide, legendSideExtent } from "./legendLayout";
import { roomBesidePlot } from "./plotBudget";
import type { ChartScales, PlotInsets, PlotRect, RenderModel, Viewport } from "./renderModel";
import { scalesInPlot } from "./scales";
import { sideSeriesLabelWidth } from "./sideSeriesLabels";

/**
 * What one viewport size yields for a model. The scales belong to exactly these parts, so neither
 * may be replaced without the other.
 */
interface RoomAroundPlot {
  viewport: Viewport;
  /** What all but arrows over the bars take. */
  parts: PlotInsets;
  /** As the chart would be without room for these arrows. */
  scales: ChartScales;
  /**
   * Empty until the exact insets are first asked for; the rough functions never fill it.
   */
  insets?: PlotInsets;
}

/**
 * One entry per model, for the last viewport size asked for: another size replaces it. The key is
 * the object itself, so a model changed in place would still get its old room.
 */
const computed = new WeakMap<RenderModel, RoomAroundPlot>();

/** Everything drawn around the plot, added up side by side. */
export function computePlotInsets(viewport: Viewport, model: RenderModel): PlotInsets {
  const room = roomAroundPlot(viewport, model);
  room.insets ??= withArrowHeadroom(room, model);
  return room.insets;
}

/** About how much of the insets arrows beyond the bars will take: the exact search for it takes far longer. */
export function roughArrowHeadroomPx(viewport: Viewport, model: RenderModel): number {
  if (!hasArrows(model)) return 0;
  const room = roomAroundPlot(viewport, model);
  // Taken in one step from scales without headroom, although the headroom itself may shrink the
  // plot and so shorten the arrows' reach. The cap is the one that the exact search gets.
  return clamp(arrowsReach(model, room.scales), 0, mostHeadroomPx(room, model));
}

/** About where the plot will stand. */
export function roughPlotRect(viewport: Viewport, model: RenderModel): PlotRect {
  const { parts } = roomAroundPlot(viewport, model);
  const side = outwardSide(model.spec);
  return rectInside(viewport, model, {
    ...parts,
    [side]: parts[side] + roughArrowHeadroomPx(viewport, model),
  });
}

function roomAroundPlot(viewport: Viewport, model: RenderModel): RoomAroundPlot {
  const last = computed.get(model);
  // Compared by size rather than identity, so that a new viewport object of equal size still finds
  // the entry.
  if (last && last.viewport.width === viewport.width && last.viewport.height === viewport.height) return last;
  const parts = insetsWithAnnotations(viewport, model);
  const room = { viewport, parts, scales: scalesInPlot(model, rectInside(viewport, model, parts)) };
  computed.set(model, room);
  return room;
}

/** Where the plot stands in a viewport. */
export function plotRect(viewport: Viewport, model: RenderModel): PlotRect {
  return model.spec.type === "donut"
    ? donutBounds(viewport, model)
    : rectInside(viewport, model, computePlotInsets(viewport, model));
}

/** The room a donut and its outside labels may fill. */
export function donutPlotRect(viewport: Viewport, model: RenderModel): PlotRect {
  const { left, right, top, bottom } = donutInsets(model);
  return {
    left,
    top,
    right: Math.max(left + 1, viewport.width - right),
    bottom: Math.max(top + 1, viewport.height - bottom),
  };
}

function rectInside(
  viewport: Viewport,
  model: RenderModel,
  { left, right, top, bottom }: PlotInsets,
): PlotRect {
  const fixed = fixedPlotSize(model.spec);
  // A fixed width or height counts from the left or top inset and ignores the opposite one, so the
  // plot may end beyond the viewport. Otherwise at least 1 px remains: in 100 px with insets of 70
  // and 40, the right edge is 71, not 60.
  return {
    left,
    top,
    right: fixed?.width ? left + fixed.width : Math.max(left + 1, viewport.width - right),
    bottom: fixed?.height ? top + fixed.height : Math.max(top + 1, viewport.height - bottom),
  };
}

/**
 * Runs in two passes, because the room for names depends on the length of the category axis, which
 * annotations at its ends shorten. Where they add nothing, the first pass stands.
 */
function insetsWithAnnotations(viewport: Viewport, model: RenderModel): PlotInsets {
  const parts = insetsOfParts(viewport, model);
  const insets = withAnnotationsBeside(parts, viewport, model);
  if (samePlain(insets, parts)) return insets;
  // Along a shorter category axis, names may take more lines or be turned.
  const isHorizontal = isHorizontalSpec(model.spec);
  const lengthPx = isHorizontal
    ? viewport.height - insets.top - insets.bottom
    : viewport.width - insets.left - insets.right;
  const { left, right, top, bottom } = insetsOfParts(viewport, model, Math.max(1, lengthPx));
  // The ends of the category axis keep the insets that gave this length, and just the two sides
  // across it come from the second pass. Taking all four from there would lose the room for the
  // annotations.
  return isHorizontal ? { ...insets, left, right } : { ...insets, top, bottom };
}

/** Levels and the labels of reference lines need room at both ends of the category axis. */
function withAnnotationsBeside(insets: PlotInsets, viewport: Viewport, model: RenderModel): PlotInsets {
  const { spec } = model;
  const reachesOut = spec.annotations?.some(({ type }) => type === "level" || type === "refLine");
  if (!reachesOut || !takesAnnotations(spec)) return insets;
  const reach = reachBesidePlot(model, scalesInPlot(model, rectInside(viewport, model, insets)));
  const [before, behind] = isHorizontalSpec(spec)
    ? (["top", "bottom"] as const)
    : (["left", "right"] as const);
  const outerPx = {
    left: 0,
    right: 0,
    top: captionBlockHeight(spec, viewport.width),
    bottom: footnoteBlockHeight(spec, viewport.width),
  };
  /** Captions and legends lie farther out. */
  const roomFor = (side: typeof before | typeof behind, reachPx: number) =>
    Math.max(insets[side], Math.ceil(reachPx) + outerPx[side] + legendSideExtent(model, side));
  // The larger one counts, not the sum, as annotations may use room that the insets already hold.
  // With an inset of 40, a reach of 12.3 and a caption of 20 need 13 + 20 = 33, so 40 stays.
  return { ...insets, [before]: roomFor(before, reach.before), [behind]: roomFor(behind, reach.behind) };
}

function withArrowHeadroom({ viewport, parts, scales }: RoomAroundPlot, model: RenderModel): PlotInsets {
  const side = outwardSide(model.spec);
  const raised = (headroomPx: number) => ({ ...parts, [side]: parts[side] + headroomPx });
  // Each headroom tried gets the scales of the plot that it leaves. For 0 these are the kept ones,
  // which saves a layout.
  const scalesAt = (headroomPx: number) =>
    headroomPx === 0 ? scales : scalesInPlot(model, rectInside(viewport, model, raised(headroomPx)));
  return raised(annotationHeadroom(model, mostHeadroomPx({ viewport, parts }, model), scalesAt));
}

/**
 * The upper limit for arrows. In a height of 400 with 150 taken, the plot's least share leaves 300
 * - 150 = 150, which is below half the height, so 150 is the limit. A plot of fixed size doesn't
 * give way to arrows, so there the limit is half of the chart or plot length, whichever is larger,
 * and what is taken doesn't count.
 */
function mostHeadroomPx(
  { viewport, parts }: Pick<RoomAroundPlot, "viewport" | "parts">,
  model: RenderModel,
): number {
  const length = isHorizontalSpec(model.spec) ? "width" : "height";
  const fixedPx = fixedPlotSize(model.spec)?.[length];
  const takenPx = length === "height" ? parts.top + parts.bottom : parts.left + parts.right;
  return fixedPx
    ? Math.max(viewport[length], fixedPx) / 2
    : Math.min(viewport[length] / 2, roomBesidePlot(viewport[length], takenPx));
}

/** `axisPx` is the length of the category axis, where it is known. */
function insetsOfParts(viewport: Viewport, model: RenderModel, axisPx?: number): PlotInsets {
  const { spec } = model;
  const top = TOP_MARGIN_PX + captionBlockHeight(spec, viewport.width);
  const bottom = footnoteBlockHeight(spec, viewport.width);
  // Donuts and custom charts return before legends and axes are measured, so neither adds to their
  // insets here.
  if (spec.type === "donut") return donutInsets(model);
  if (spec.type === "custom") {
    return { left: PLOT_MARGIN_PX, right: PLOT_MARGIN_PX, top, bottom: PLOT_MARGIN_PX + bottom };
  }
  const orientation = chartOrientation(spec);
  const around = {
    top: top + legendSideExtent(model, "top"),
    bottom: bottom + legendSideExtent(model, "bottom"),
  };
  return orientation === "left" || orientation === "right"
    ? horizontalInsets(viewport, model, orientation, around, axisPx)
    : verticalInsets(viewport, model, orientation, around, axisPx);
}

/** `around` is what captions and legends take at the top and the bottom. */
function horizontalInsets(
  viewport: Viewport,
  model: RenderModel,
  orientation: "left" | "right",
  around: { top: number; bottom: number },
  axisPx?: number,
): PlotInsets {
  const top =
    around.top + valueAxisBandHeight(model, "y2") + axisTitleBand(model, "y2") + aboveTitleRoom(model);
  const bottom = around.bottom + valueAxisBandHeight(model, "y") + axisTitleBand(model, "y");
  // Needs the top and bottom first, as the width of the names depends on the height of the plot. A
  // fixed height wins over the length from the second pass, and that over what the viewport
  // leaves.
  const plotHeightPx =
    fixedPlotSize(model.spec)?.height ?? axisPx ?? Math.max(1, viewport.height - top - bottom);
  const categoryBandPx = categoryAxisBandWidth(model, plotHeightPx) + axisTitleBand(model, "x");
  const isLeft = orientation === "left";
  // Where names share the side with this title, the larger of the two counts: 60 for names and 45
  // for the title take 60, not 105.
  const titlePx = endTitleRoom(model);
  return {
    left:
      (isLeft ? PLOT_MARGIN_PX : categoryBandPx) +
      legendSideExtent(model, "left") +
      clearanceBesideBars(model, "left"),
    right:
      // A title at the end of the value axis stands under the names of the categories.
      (isLeft ? Math.max(categoryBandPx, titlePx) : PLOT_MARGIN_PX + titlePx) +
      legendSideExtent(model, "right") +
      clearanceBesideBars(model, "right"),
    top,
    bottom,
  };
}

function verticalInsets(
  viewport: Viewport,
  model: RenderModel,
  orientation: "top" | "bottom",
  around: { top: number; bottom: number },
  axisPx?: number,
): PlotInsets {
  const partsPx = {
    left:
      valueAxisBandWidth(model, "y") +
      axisTitleBand(model, "y") +
      legendSideExtent(model, "left") +
      sideSeriesLabelWidth(model, "start"),
    right:
      valueAxisBandWidth(model, "y2") +
      axisTitleBand(model, "y2") +
      legendSideExtent(model, "right") +
      sideSeriesLabelWidth(model, "end") +
      endTitleRoom(model),
  };
  // The order matters: the clearance needs a plot width, and the names need the width that is left
  // after the clearance. With 400 px and sides of 50 and 30, the clearance is found for 320; if it
  // takes 20, the names are laid out along 300.
  const widestPlotPx = Math.max(1, viewport.width - partsPx.left - partsPx.right);
  const left = partsPx.left + clearanceBesideColumns(model, "left", widestPlotPx);
  const right = partsPx.right + clearanceBesideColumns(model, "right", widestPlotPx);
  const plotWidthPx = axisPx ?? Math.max(1, viewport.width - left - right);
  const categoryBandPx = categoryAxisBandHeight(model, plotWidthPx) + axisTitleBand(model, "x");
  if (orientation === "top") {
    // The overhang of end labels counts only if a legend stands below, where they could run into
    // it.
    return {
      left,
      right,
      top: around.top + roomOverColumns(model) + categoryBandPx + aboveAxisLabelRoom(model),
      bottom:
        around.bottom +
        belowAxisLabelRoom(model) +
        PLOT_MARGIN_PX +
        (hasLegendOnSide(model, "bottom") ? endLabelOverhang(model) : 0),
    };
  }
  const top = around.top + roomOverColumns(model);
  return { left, right, top, bottom: around.bottom + belowAxisLabelRoom(model) + categoryBandPx };
}

/** Labels at the top of the plot, and the titles of axes over them. */
function roomOverColumns(model: RenderModel): number {
  const { spec, width } = model;
  const labelsPx = topLabelHeadroom(model) + topTickOverhang(model);
  const titlePx = aboveTitleRoom(model);
  // Arrows lie over the labels, and have room of their own.
  const isUnderCaption = captionBlockHeight(spec, width) > 0 && !hasArrows(model);
  // With 10 for the labels at the top and 18 for those over columns, a chart without title or
  // caption takes 10, one with a caption and no arrows 18, and one with a title of 14 takes 14 +
  // 18 = 32.
  return titlePx + (titlePx > 0 || isUnderCaption ? Math.max(labelsPx, labelsOverColumns(model)) : labelsPx);
}
