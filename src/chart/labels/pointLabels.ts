import { readableTextColor } from "../../base/color";
import type { Rect } from "../../base/rect";
import { type Anchor, pointKey, seriesValuesHidden } from "../../kernel/model/chartModel";
import { isOnLine, showsAnnotation } from "../../kernel/values/anchorValues";
import { graphicId } from "../graphicId";
import { isHorizontalChart } from "../layout/barGeometry";
import { memoByModel } from "../layout/memoByModel";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { seriesLabelRects } from "../marks/seriesLabels";
import { lineHeightPx } from "../textDefaults";
import { keepOffValueAxes } from "./besideAxes";
import { BoxGrid } from "./boxGrid";
import { lineBox, runsThrough } from "./crossingLines";
import { labelBackground, labelTextColor } from "./labelColors";
import type { LabelDatum } from "./labelDatum";
import { applyLabelOffset, labelFontSize, scaleByFontSize, unpaddedRect } from "./labelGeometry";
import { LABEL_SIDES, type LabelPlace, labelPlacementAt, textRect } from "./labelPlacement";
import { isCategoryExcluded, isDrawableLabel, resolveItemLabel } from "./labelText";
import { type LineDot, lineDots, linePieces, visibleLinePoint } from "./lineDots";
import { type PointItem, pointItems, pointLabelFamily } from "./pointItems";
import { cheapestPlace, POINT_GAP_PX, usualPlace } from "./pointPlaces";
import { segmentLabels } from "./segmentLabels";
import { type BarAt, barsUnderLabels } from "./surfaceFills";
import { totalLabels } from "./totalLabels";
import { totalAnchor } from "./totalPlacement";

/** Space kept free beside each label. */
const LABEL_GAP_PX = 3;
/** Half the width kept free for an arrow; two that end at a column stand beside each other. */
const STEM_HALF_PX = 6;
/** Where digits begin, as a share of their line's height. */
const DIGITS_TOP = 0.2;

/** The values of line charts and of lines among bars. Those without room are ghosts. */
export const pointLabels = memoByModel((model, scales): LabelDatum[] => {
  const items = pointItems(model, scales);
  if (items.length === 0) return [];
  const dots = new BoxGrid(lineDots(model, scales));
  const pieces = new BoxGrid(linePieces(model, scales));
  const columnLabels = [...segmentLabels(model, scales), ...totalLabels(model, scales)]
    .filter(({ ghost }) => !ghost)
    .map((label) => ({ ...spacedBox(unpaddedRect(label)), anchorY: label.y }));
  const compared = comparedAnchors(model);
  const stems = arrowStems(model, scales, compared);
  const taken = new BoxGrid([...columnLabels, ...seriesLabelRects(model, scales)]);
  const room = roomForValues(model, scales, columnLabels);
  // Without columns, values leave the plot only where a line would run through them.
  const usualRoom = columnLabels.length > 0 ? room : scales;
  const labels = new Map<PointItem, LabelDatum>();
  const finish = (item: PointItem, place: LabelPlace, shift?: number) => {
    const datum = keepOffValueAxes(
      pointLabel(model, scales, item, place, shift ?? 0, dots, taken),
      model,
      scales,
    );
    labels.set(
      item,
      shift === undefined ? { ...datum, ghost: true, restoreKey: `points:${item.key}` } : datum,
    );
    if (shift !== undefined) taken.add(spacedBox(textRect(datum, item.size)));
  };

  for (const item of items) {
    if (item.isManual) finish(item, usualPlace(item, usualRoom), 0);
  }
  // The values of a category stand in the order of its points: otherwise each reads as the other line's.
  const lastMiddles = new Map<number, number>();
  const automatic = items.filter(({ isManual }) => !isManual);
  for (const item of automatic.toSorted((a, b) => a.point.y - b.point.y || a.point.x - b.point.x)) {
    const { categoryIndex } = item;
    const usual = usualPlace(item, usualRoom);
    const placeAmong = (boxes: Pick<BoxGrid, "meeting">) =>
      cheapestPlace(item, usual, room, boxes, dots, pieces, lastMiddles.get(categoryIndex));
    const behind = isHorizontalChart(scales) ? [] : behindFigures(item, columnLabels, compared, model.height);
    // A value without a place there stands on the other side of a figure or at an arrow, rather than nowhere.
    const found =
      placeAmong(taken.with([...stems, ...behind])) ?? placeAmong(taken.with(stems)) ?? placeAmong(taken);
    finish(item, found?.place ?? usual, found?.shift);
    if (found) lastMiddles.set(categoryIndex, found.middle);
  }
  return items.flatMap((item) => labels.get(item) ?? []).filter(isDrawableLabel);
});

interface ColumnLabel extends Rect {
  /** The end of the column, or the middle of the segment, that it belongs to. */
  anchorY: number;
}

/**
 * The figures of a point's column and all that lies behind each of them, seen from the point: its value stands on the same
 * side of them as the point itself, or over them if an arrow ends there. Otherwise each reads as the other.
 */
function behindFigures(
  { series, categoryIndex, point }: PointItem,
  figures: readonly ColumnLabel[],
  compared: readonly Anchor[],
  chartHeight: number,
): Rect[] {
  const isCompared = compared.some(
    (anchor) => anchor.seriesId === series.id && anchor.categoryIndex === categoryIndex,
  );
  return figures
    .filter(({ x, width }) => x <= point.x && point.x <= x + width)
    .map(({ anchorY, ...box }) =>
      isCompared || point.y < anchorY
        ? { ...box, height: chartHeight - box.y }
        : { ...box, y: 0, height: box.y + box.height },
    );
}

/** The plot, with the row over it where no label of the columns stands. */
function roomForValues(model: RenderModel, scales: ChartScales, columnLabels: readonly Rect[]): ChartScales {
  const { plot, orientation } = scales;
  const isFree = columnLabels.every(({ y, height }) => y + height / 2 >= plot.top);
  if (!isFree || orientation !== "bottom") return scales;
  const fontSize = labelFontSize(model.spec.labels?.points?.style);
  const rowPx = lineHeightPx(fontSize) + 2 * scaleByFontSize(fontSize, POINT_GAP_PX);
  return { ...scales, plot: { ...plot, top: plot.top - rowPx } };
}

/** Where arrows come down to stacked columns. A value of a line there would be read as one that they compare. */
function arrowStems(model: RenderModel, scales: ChartScales, compared: readonly Anchor[]): Rect[] {
  if (model.spec.type !== "stackedBar" || isHorizontalChart(scales)) return [];
  return compared.flatMap((anchor) => {
    const end = !isOnLine(model.spec, anchor) && totalAnchor(model, scales, anchor.categoryIndex);
    return end ? [{ x: end.x - STEM_HALF_PX, y: 0, width: 2 * STEM_HALF_PX, height: end.y }] : [];
  });
}

/** The ends of arrows. */
const comparedAnchors = ({ table, spec }: RenderModel): Anchor[] =>
  (spec.annotations ?? [])
    .filter((each) => each.type === "delta" || each.type === "cagr")
    .flatMap((each) => (showsAnnotation(table, spec, each) ? [each.from, each.to] : []));

const spacedBox = (box: Rect): Rect => ({
  ...box,
  x: box.x - LABEL_GAP_PX,
  width: box.width + 2 * LABEL_GAP_PX,
});

function pointLabel(
  model: RenderModel,
  scales: ChartScales,
  { key, series, categoryIndex, label, text, size, point }: PointItem,
  place: LabelPlace,
  shift: number,
  dots: BoxGrid<LineDot>,
  taken: BoxGrid,
): LabelDatum {
  const { style } = label;
  const { textAnchor, verticalAnchor } = place;
  const shape = { text, style, textAnchor, verticalAnchor };
  const crowding = isHorizontalChart(scales) ? { dx: shift, dy: 0 } : { dx: 0, dy: shift };
  const offset = applyLabelOffset(label, place, shape, scales.plot, crowding);
  const at = { x: place.x + offset.dx, y: place.y + offset.dy };
  const box = textRect({ ...at, textAnchor, verticalAnchor }, size);

  const bar = barUnder(box, barsUnderLabels(model, scales), model.ground);
  const isOnDot = dots.meeting(box).some((dot) => dot.seriesId !== series.id);
  const fill = label.fill ? (isOnDot && !bar ? series.color : model.ground) : undefined;
  const background = labelBackground(style) ?? fill;
  const surface = bar === "edge" ? undefined : bar;
  const wayBack = lineBox({ x1: at.x, y1: at.y, x2: point.x, y2: point.y, width: 1 });
  const isLed =
    Math.abs(shift) > size.height &&
    !taken.meeting(wayBack).some((other) => runsThrough(wayBack.line, other));
  return {
    key: `${key}:points`,
    graphicId: graphicId.pointLabel(series.id, categoryIndex),
    ...shape,
    ...at,
    color: labelTextColor(style, "#000", background ?? surface),
    background,
    // Half on a bar, a text needs a bright rim.
    halo: bar === "edge" && !background,
    surface: label.fill === undefined ? (surface ?? model.ground) : undefined,
    leader: offset.leader ?? (isLed ? { dx: point.x - at.x, dy: point.y - at.y } : undefined),
  };
}

/**
 * The colour of the bar that a text stands on; "edge" where no one colour can be read on all that lies under the text:
 * half on a bar, or on a pattern.
 */
function barUnder({ x, y, width, height }: Rect, barAt: BarAt, ground: string): string | undefined {
  const bars = [x, x + width / 2, x + width].map((across) => barAt(across, y + height / 2));
  const fill = bars[0]?.fill;
  if (bars.some((bar) => bar?.fill !== fill || bar?.pattern)) return "edge";
  const inkAt = (share: number) =>
    readableTextColor(barAt(x + width / 2, y + share * height)?.fill ?? ground);
  return inkAt(DIGITS_TOP) === inkAt(0.5) && inkAt(1 - DIGITS_TOP) === inkAt(0.5) ? fill : "edge";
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
  const gap = scaleByFontSize(labelFontSize(style), POINT_GAP_PX);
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
