import {
  isZeroCell,
  type Label,
  type LabelPosition,
  pointKey,
  seriesValuesHidden,
} from "../../kernel/model/chartModel";
import { graphicId } from "../graphicId";
import { isHorizontalChart } from "../layout/barGeometry";
import type { ChartScales, PlotRect, RenderModel, RenderSeries, Viewport } from "../layout/renderModel";
import { growRect, type Point, type Rect } from "../rect";
import { BoxGrid } from "./boxGrid";
import { MAX_LABEL_DRIFT, separateFromObstacles } from "./boxSeparation";
import { type LineBox, lineTouchesRect } from "./crossingLines";
import { labelBackground, labelTextColor } from "./labelColors";
import type { LabelDatum } from "./labelDatum";
import {
  applyLabelOffset,
  hasManualPlacement,
  labelFontSize,
  labelOffset,
  scaleByFontSize,
} from "./labelGeometry";
import {
  areaOutsidePlot,
  LABEL_SIDES,
  type LabelPlace,
  labelPlacementAt,
  measureText,
  overlapArea,
  placeInPlot,
  textRect,
} from "./labelPlacement";
import {
  isCategoryExcluded,
  isDrawableLabel,
  isLabelVisible,
  labelText,
  resolveItemLabel,
} from "./labelText";
import { type LineDot, lineDots, linePieces, visibleLinePoint } from "./lineDots";
import { memoByModel } from "./memoByModel";
import { segmentLabels } from "./segmentLabels";
import { plotWalls } from "./stackedLabels";
import { barSurfaceFills, LABEL_SURFACE_WHITE, type SurfaceFill, surfaceFillAt } from "./surfaceFills";
import { totalLabels } from "./totalLabels";

/** From a point to its label, and from the label to the edge of the plot. */
const GAP_PX = 8;
/** What an overlap costs per square pixel: with a label, with a point, and beyond the plot. */
const LABEL_COST = 1;
const DOT_COST = 0.5;
const OUTSIDE_COST = 0.4;
/** For each line that runs through the label. */
const LINE_COST = 45;
/** What it costs to leave the usual side of the point. */
const SIDE_COST = 40;
/** Kept free beside each label. */
const LABEL_GAP_PX = 3;

/** The values of line charts and of lines among bars. Those without room are ghosts. */
export const pointLabels = memoByModel((model, scales): LabelDatum[] => {
  const items = pointItems(model, scales);
  if (items.length === 0) return [];
  const surfaces = barSurfaceFills(model, scales);
  const dots = new BoxGrid(lineDots(model, scales));
  const pieces = new BoxGrid(linePieces(model, scales));
  const taken = new BoxGrid(
    [...segmentLabels(model, scales), ...totalLabels(model, scales)]
      .filter(({ ghost }) => !ghost)
      .map((label) => spacedBox(textRect(label, measureText(label.text, labelFontSize(label.style))))),
  );
  const labels = new Map<PointItem, LabelDatum>();
  const finish = (item: PointItem, place: LabelPlace, shift?: number) => {
    const datum = pointLabel(item, place, shift ?? 0, scales, dots, surfaces);
    labels.set(
      item,
      shift === undefined ? { ...datum, ghost: true, restoreKey: `points:${item.key}` } : datum,
    );
    if (shift !== undefined) taken.add(spacedBox(textRect(datum, item.size)));
  };

  for (const item of items) {
    if (item.isManual) finish(item, usualPlace(item, scales), 0);
  }
  const automatic = items.filter(({ isManual }) => !isManual);
  for (const item of automatic.toSorted((a, b) => a.point.y - b.point.y || a.point.x - b.point.x)) {
    const place = cheapestPlace(item, scales, taken, dots, pieces);
    finish(item, place, clearingShift(item, place, scales, taken, dots));
  }
  return items.flatMap((item) => labels.get(item) ?? []).filter(isDrawableLabel);
});

const spacedBox = (box: Rect): Rect => ({
  ...box,
  x: box.x - LABEL_GAP_PX,
  width: box.width + 2 * LABEL_GAP_PX,
});

interface PointItem {
  key: string;
  series: RenderSeries;
  categoryIndex: number;
  label: Label;
  text: string;
  size: Viewport;
  point: Point;
  isManual: boolean;
}

function pointItems(model: RenderModel, scales: ChartScales): PointItem[] {
  const { spec, table, categories } = model;
  return model.series.flatMap((series, row) => {
    const family = pointLabelFamily(model, series);
    if (!family || seriesValuesHidden(spec, series.id)) return [];
    return categories.flatMap((categoryName, index): PointItem[] => {
      const point = visibleLinePoint(model, scales, series, index);
      if (!point || isCategoryExcluded(spec.labels?.[family], index)) return [];
      const label = resolveItemLabel(model, spec.labels?.[family] ?? {}, family, series.id, index);
      if (!isLabelVisible(label)) return [];
      const value = series.values[index];
      const isZero = isZeroCell(table.values[row]?.[index]);
      const text = labelText(label, { value, seriesName: series.name, categoryName }, isZero);
      return [
        {
          key: pointKey(series.id, index),
          series,
          categoryIndex: index,
          label,
          text,
          size: measureText(text, labelFontSize(label.style)),
          point,
          isManual: hasManualPlacement(label, labelOffset(label)),
        },
      ];
    });
  });
}

/** A line among bars follows the settings of the bars' labels until it gets its own. */
function pointLabelFamily({ spec }: RenderModel, { shape }: RenderSeries): "points" | "segments" | undefined {
  const { points, segments } = spec.labels ?? {};
  if (shape !== "line" || spec.type === "scatter" || spec.type === "bubble") return undefined;
  if (points?.visible === true) return "points";
  if (spec.type === "line" || points?.visible === false) return undefined;
  return segments?.visible === true ? "segments" : undefined;
}

const gapOf = ({ label }: PointItem) => scaleByFontSize(labelFontSize(label.style), GAP_PX);

const usualPlace = (item: PointItem, scales: ChartScales) =>
  pointAutoPlacement(
    scales.plot,
    isHorizontalChart(scales),
    item.size,
    item.point,
    gapOf(item),
    item.label.position,
  );

/** Above the point, or to its right in horizontal charts; on the other side where the plot ends. */
export function pointAutoPlacement(
  plot: PlotRect,
  isHorizontal: boolean,
  { width, height }: Viewport,
  point: Point,
  gap: number,
  position: LabelPosition = "auto",
): LabelPlace {
  if (position !== "auto") return labelPlacementAt(position, point, gap);
  const side = isHorizontal
    ? point.x + gap + width > plot.right - gap
      ? "left"
      : "right"
    : point.y - height < plot.top + gap
      ? "below"
      : "above";
  return placeInPlot(
    labelPlacementAt(side, point, gap),
    { width, height },
    plot,
    edgeInset(isHorizontal, gap),
  );
}

/** The first and last point of a line stand on the edges of the plot, and so do their labels. */
const edgeInset = (isHorizontal: boolean, gap: number) =>
  isHorizontal ? { across: gap, down: 0 } : { across: 0, down: gap };

function cheapestPlace(
  item: PointItem,
  scales: ChartScales,
  taken: BoxGrid,
  dots: BoxGrid<LineDot>,
  pieces: BoxGrid<LineBox>,
): LabelPlace {
  const { size, point, key } = item;
  const { plot } = scales;
  const gap = gapOf(item);
  const inset = edgeInset(isHorizontalChart(scales), gap);
  const costOf = (place: LabelPlace) => {
    const box = textRect(place, size);
    const overlaps = (boxes: readonly Rect[]) =>
      boxes.reduce((sum, other) => sum + overlapArea(box, other), 0);
    return (
      OUTSIDE_COST * areaOutsidePlot(box, plot, inset) +
      LABEL_COST * overlaps(taken.meeting(box)) +
      DOT_COST * overlaps(dots.meeting(box).filter((dot) => dot.key !== key)) +
      LINE_COST * pieces.meeting(box).filter(({ line }) => lineTouchesRect(line, growRect(box, -2))).length
    );
  };
  let best = usualPlace(item, scales);
  let least = costOf(best);
  for (const side of LABEL_SIDES) {
    if (least <= SIDE_COST) break;
    const place = placeInPlot(labelPlacementAt(side, point, gap), size, plot, inset);
    const cost = SIDE_COST + costOf(place);
    if (cost < least) [best, least] = [place, cost];
  }
  return best;
}

/** How far the label must still move along the value axis; nothing when a free place is too far away. */
function clearingShift(
  { size, key }: PointItem,
  place: LabelPlace,
  scales: ChartScales,
  taken: BoxGrid,
  dots: BoxGrid<LineDot>,
): number | undefined {
  const axis = isHorizontalChart(scales) ? "x" : "y";
  const box = textRect(place, size);
  const reach =
    axis === "x"
      ? { ...box, x: box.x - MAX_LABEL_DRIFT, width: box.width + 2 * MAX_LABEL_DRIFT }
      : { ...box, y: box.y - MAX_LABEL_DRIFT, height: box.height + 2 * MAX_LABEL_DRIFT };
  const obstacles = [
    ...taken.meeting(reach),
    ...dots.meeting(reach).filter((dot) => dot.key !== key),
    ...plotWalls(scales.plot, axis),
  ];
  const shift = separateFromObstacles(box, obstacles, axis);
  return Math.abs(shift) <= MAX_LABEL_DRIFT ? shift : undefined;
}

function pointLabel(
  { key, series, categoryIndex, label, text, size, point }: PointItem,
  place: LabelPlace,
  shift: number,
  scales: ChartScales,
  dots: BoxGrid<LineDot>,
  surfaces: readonly SurfaceFill[],
): LabelDatum {
  const { style } = label;
  const { textAnchor, verticalAnchor } = place;
  const shape = { text, style, textAnchor, verticalAnchor };
  const crowding = isHorizontalChart(scales) ? { dx: shift, dy: 0 } : { dx: 0, dy: shift };
  const offset = applyLabelOffset(label, place, shape, scales.plot, crowding);
  const at = { x: place.x + offset.dx, y: place.y + offset.dy };
  const box = textRect({ ...at, textAnchor, verticalAnchor }, size);

  const bar = barUnder(box, surfaces);
  const isOnDot = dots.meeting(box).some((dot) => dot.seriesId !== series.id);
  const fill = label.fill ? (isOnDot && !bar ? series.color : LABEL_SURFACE_WHITE) : undefined;
  const background = labelBackground(style) ?? fill;
  const surface = bar && bar !== "edge" ? bar : isOnDot ? series.color : undefined;
  const hasDrifted = Math.abs(shift) > size.height;
  return {
    key: `${key}:points`,
    graphicId: graphicId.pointLabel(series.id, categoryIndex),
    ...shape,
    ...at,
    color: labelTextColor(style, "#000", background ?? surface),
    background,
    // Half on a bar, a text needs a bright rim.
    halo: bar === "edge" && !background,
    surface: label.fill === undefined ? (surface ?? LABEL_SURFACE_WHITE) : undefined,
    leader: offset.leader ?? (hasDrifted ? { dx: point.x - at.x, dy: point.y - at.y } : undefined),
  };
}

/** The colour of the bar that a text stands on; "edge" where it stands on it only in part. */
function barUnder(box: Rect, surfaces: readonly SurfaceFill[]): string | undefined {
  const y = box.y + box.height / 2;
  const fills = [box.x, box.x + box.width / 2, box.x + box.width].map((x) => surfaceFillAt(surfaces, x, y));
  if (fills.every((fill) => fill === fills[0])) return fills[0];
  return "edge";
}

/** Where the label of a point would stand at each position, for dragging it there. */
export function pointLabelTargets(
  model: RenderModel,
  scales: ChartScales,
  seriesId: string,
  categoryIndex: number,
) {
  const series = model.series.find(({ id }) => id === seriesId);
  const family = series && pointLabelFamily(model, series);
  const point = family && visibleLinePoint(model, scales, series, categoryIndex);
  if (!point || seriesValuesHidden(model.spec, seriesId)) return undefined;
  const base = model.spec.labels?.[family] ?? {};
  if (isCategoryExcluded(base, categoryIndex)) return undefined;
  const { style } = resolveItemLabel(model, base, family, seriesId, categoryIndex);
  const gap = scaleByFontSize(labelFontSize(style), GAP_PX);
  return {
    itemKey: `points:${pointKey(seriesId, categoryIndex)}`,
    base,
    labelType: "points" as const,
    targets: LABEL_SIDES.map((position) => {
      const { x, y } = labelPlacementAt(position, point, gap);
      return { position, x, y };
    }),
  };
}
