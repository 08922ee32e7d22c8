import { readableTextColor } from "../../base/color";
import { growRect, type Point, type Rect, rectsOverlap } from "../../base/rect";
import { type Label, pointKey } from "../../kernel/model/chartModel";
import { shareFormatOf } from "../../kernel/model/inheritedFormat";
import { isPercentFormat } from "../../kernel/model/numberFormat";
import { fillPatternOf } from "../draw/fillPatterns";
import { graphicId } from "../graphicId";
import { PAPER } from "../inks";
import { isHorizontalChart, pointAcrossAxes } from "../layout/barGeometry";
import type { ChartScales, RenderModel, RenderSeries } from "../layout/renderModel";
import { markPaint } from "../marks/markPaint";
import { labelBackground, labelTextColor } from "./labelColors";
import type { LabelDatum, Offset } from "./labelDatum";
import { applyLabelOffset, labelFontSize, labelRect, leaderVector, tightBox } from "./labelGeometry";
import { measureText } from "./labelPlacement";
import { type ItemLabel, isLabelVisible, labelText, resolveItemLabel } from "./labelText";
import { DIGIT_AIR_EM, fitsOnBar, type SegmentBar, type SegmentLabelPlace } from "./segmentPlacement";
import { barSurfaceFills, type SurfaceFillAt } from "./surfaceFills";

/** The label of one bar or segment before it is moved off others. */
export interface SegmentLabel {
  series: RenderSeries;
  categoryIndex: number;
  label: ItemLabel;
  text: string;
  /** The solid colour of the segment. */
  fill: string;
  /** The fill has a pattern, whose lines would run through the text. */
  isPatterned: boolean;
  bar: SegmentBar;
  place: SegmentLabelPlace;
}

/** How crowding changed a label's place. */
export interface SegmentLabelMove {
  offset: Offset;
  /** End of the leader line of a label beside its bar. */
  besideTarget?: Point;
}

const UNMOVED: SegmentLabelMove = { offset: { dx: 0, dy: 0 } };

/** The settings of a segment's label; nothing when it is hidden. */
export function visibleSegmentLabel(
  model: RenderModel,
  seriesId: string,
  categoryIndex: number,
): ItemLabel | undefined {
  const family = model.spec.labels?.segments;
  const label = family && resolveItemLabel(model, family, "segments", seriesId, categoryIndex);
  return label && isLabelVisible(label) ? label : undefined;
}

export const segmentSurface = (model: RenderModel, series: RenderSeries, categoryIndex: number) => ({
  fill: markPaint(model, series, categoryIndex).fill,
  isPatterned: fillPatternOf(model.spec, series.id, categoryIndex) !== undefined,
});

export interface SegmentValue {
  value: number;
  /** 0..1 of its column. */
  share?: number;
  /** Charts in percent show the share, unless a format is set that can't print one. */
  showsShare?: boolean;
  isZeroCell?: boolean;
}

export function segmentLabelText(
  { spec, categories }: RenderModel,
  label: Label,
  { name: seriesName }: RenderSeries,
  categoryIndex: number,
  { value, share, showsShare = false, isZeroCell = false }: SegmentValue,
): string {
  const hasName = label.showSeriesName && !label.template && seriesName;
  // Names only belong to segments that can be seen.
  if (hasName && isZeroCell) return "";
  const shareFormat = shareFormatOf(spec);
  const format = showsShare ? (label.format ?? shareFormat) : label.format;
  const isShare = showsShare && isPercentFormat(format);
  const text = labelText(
    { ...label, format },
    {
      value: isShare ? (share ?? 0) : value,
      share,
      shareFormat,
      seriesName,
      categoryName: categories[categoryIndex],
    },
    isZeroCell,
  );
  return hasName && text ? `${seriesName}\n${text}` : text;
}

/** The label at its final place, in a colour that can be read on what it stands on. */
export function finishSegmentLabel(
  model: RenderModel,
  scales: ChartScales,
  { series, categoryIndex, label, text, fill, isPatterned, bar, place }: SegmentLabel,
  { offset: crowdingOffset, besideTarget = place.leaderTo }: SegmentLabelMove = UNMOVED,
): LabelDatum {
  const surfaceFillAt = barSurfaceFills(model, scales);
  const { style } = label;
  const { textAnchor, verticalAnchor } = place;
  const shape = { text, style, textAnchor, verticalAnchor };
  const offset = applyLabelOffset(label, place, shape, scales.plot, crowdingOffset);
  const at = { x: place.x + offset.dx, y: place.y + offset.dy };
  const rect = labelRect({ text, style, textAnchor, verticalAnchor, x: at.x, y: at.y });

  const isMoved = offset.dx !== 0 || offset.dy !== 0;
  const isOnBar = !place.isOutside && (!isMoved || fitsOnBar(scales, at, bar, text, label));
  const centre = { x: rect.x + rect.width / 2, y: rect.y + rect.height / 2 };
  const surface = isOnBar ? fill : surfaceFillAt(centre.x, centre.y);
  const isOffColumn = place.isOutside && !place.isBeside;
  const ownBox = labelBackground(style) ?? (label.fill ? (isOffColumn ? model.ground : fill) : undefined);
  const patternBox = isPatterned && isOnBar ? PAPER : undefined;
  const leader = offset.leader ?? crowdingLeader(scales, label, bar, at, rect, crowdingOffset, besideTarget);
  // Without a line or a box, the label of a thin segment would pass for that of the segment it stands on.
  const isOnNeighbour = () => !leader && (surfaceFillAt(centre.x, centre.y) ?? fill) !== fill;
  const overflows =
    isTooFlat(scales, bar, rect, place, shape) ||
    (!place.isOutside &&
      (isOnNeighbour() || (isHorizontalChart(scales) && isOnMixedGround(surfaceFillAt, tightBox(rect))))) ||
    (surface === fill && isDark(fill) !== isDark(model.ground) && isWiderThanBar(scales, bar, shape));
  const box = ownBox ?? patternBox ?? (overflows ? fill : undefined);

  return {
    key: pointKey(series.id, categoryIndex),
    graphicId: graphicId.segmentLabel(series.id, categoryIndex),
    text,
    style,
    textAnchor,
    verticalAnchor,
    x: at.x,
    y: at.y,
    color: labelTextColor(style, "#000", box ?? surface),
    background: box,
    // A box that only sets the text off from its neighbours takes no more of them than it must.
    isBoxTight: ownBox === undefined,
    surface: label.fill === undefined ? (surface ?? model.ground) : undefined,
    leader,
  };
}

/** Digits that reach over the ends of a thin segment would run into its neighbours. */
function isTooFlat(
  scales: ChartScales,
  { centre, thickness, range }: SegmentBar,
  rect: Rect,
  place: SegmentLabelPlace,
  { text, style }: Pick<LabelDatum, "text" | "style">,
): boolean {
  if (isHorizontalChart(scales) || place.isOutside) return false;
  const isOverBar = rect.x < centre + thickness / 2 && rect.x + rect.width > centre - thickness / 2;
  const fontSize = labelFontSize(style);
  const { height } = measureText(text, fontSize);
  const drift = Math.abs(rect.y + rect.height / 2 - range.mid);
  return isOverBar && range.size + 1 < height && range.size < height - DIGIT_AIR_EM * fontSize + 2 * drift;
}

/** No one text colour reads on several segments, or half on a bar and half on paper. */
function isOnMixedGround(surfaceFillAt: SurfaceFillAt, box: Rect): boolean {
  const { x, y, width, height } = growRect(box, -LETTER_INSET_PX);
  const groundsAt = (down: number) =>
    [x, x + width / 2, x + width].map((across) => surfaceFillAt(across, down));
  const edges = new Set([...groundsAt(y), ...groundsAt(y + height)]);
  // Both edges of a text on a thin bar may lie on paper.
  return edges.size > 1 || new Set(groundsAt(y + height / 2)).size > 1;
}

/** Distance from a label's tight box to its letters. */
const LETTER_INSET_PX = 3;

/** A text that reaches beyond its bar vanishes there if the bar is dark and the slide light, or the other way round. */
const isDark = (fill: string) => readableTextColor(fill) === "#fff";

function isWiderThanBar(
  scales: ChartScales,
  { thickness }: SegmentBar,
  { text, style }: Pick<LabelDatum, "text" | "style">,
): boolean {
  return !isHorizontalChart(scales) && measureText(text, labelFontSize(style)).width > thickness + 1;
}

function crowdingLeader(
  scales: ChartScales,
  label: Label,
  bar: SegmentBar,
  at: Point,
  rect: Rect,
  offset: Offset,
  besideTarget: Point | undefined,
): Offset | undefined {
  if (besideTarget) {
    return label.leaderLine === false ? undefined : { dx: besideTarget.x - at.x, dy: besideTarget.y - at.y };
  }
  return rectsOverlap(rect, segmentRect(scales, bar)) ? undefined : leaderVector(label, offset);
}

export function segmentRect(scales: ChartScales, { centre, thickness, range }: SegmentBar): Rect {
  const start = pointAcrossAxes(scales, centre - thickness / 2, range.mid - range.size / 2);
  return isHorizontalChart(scales)
    ? { ...start, width: range.size, height: thickness }
    : { ...start, width: thickness, height: range.size };
}
