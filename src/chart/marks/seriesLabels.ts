/*
 * Names series beside the plot, next to their marks in the first or last column. For one side,
 * sideLabels takes the marks from seriesMarks, finds one common x in labelEdge and lets
 * packVertically spread the names so that they don't overlap. A name that ends up away from its
 * mark gets a leader line. Painting, the occupied rects and the slots for dragging all rest on
 * this one layout, so a change to it shows in all three.
 */
import type { Rect } from "../../base/rect";
import type { SeriesPlace } from "../../kernel/model/chartModel";
import { widestLineWidth } from "../../kernel/text/textMeasure";
import { type ChartLayer, ensureLayerGroup } from "../draw/layers";
import { ensurePart } from "../draw/svgElements";
import { setMultilineText } from "../draw/svgText";
import { joinByKey, setAttributes, transitionsRun } from "../draw/transitions";
import { GRAPHIC_ID_ATTRIBUTE, graphicId } from "../graphicId";
import { type LineSegment, labelFontSize, labelRect, tightBox } from "../labels/labelGeometry";
import { manualSegmentLabelBoxes } from "../labels/manualSegmentLabels";
import { packVertically } from "../labels/packVertically";
import { segmentLabelBox, stackedSegmentLabelCandidates } from "../labels/stackedSegments";
import { totalLabels } from "../labels/totalLabels";
import { valueAxisBandPx } from "../layout/axisBands";
import { memoByModel } from "../layout/memoByModel";
import type { ChartScales, RenderModel, RenderSeries } from "../layout/renderModel";
import {
  legendFont,
  legendFontSize,
  seriesAtPlace,
  showsSideSeriesLabels,
  wrapSeriesLabel,
} from "../layout/sideSeriesLabels";
import { hundredMarkerBottom } from "./hundredMarker";
import { type SeriesMark, seriesMarks } from "./seriesMarks";

const GROUP_CLASS = "pv-series-labels";
const LEADER_LOOK = { stroke: "#7F7F7F", "stroke-width": 0.75, fill: "none" };
/**
 * Sets the height of a block, and also how far a name may move from a line's point before it gets
 * a leader.
 */
const LINE_HEIGHT_EM = 1.2;
/** Distance between names one below the other. */
const LABEL_GAP_EM = 0.35;
/** Distance between a name and its leader line. */
const LEADER_GAP_EM = 0.2;

/**
 * The places of a series that lie beside the plot.
 */
type Side = Extract<SeriesPlace, "start" | "end">;

/** The name of a series beside the plot, next to its mark in the first or last column. */
export interface SeriesLabel {
  /** The series id. */
  key: string;
  /**
   * The name after wrapping, one entry per line of text.
   */
  lines: readonly string[];
  /** Edge of the text that is nearest to the plot, and its vertical centre. */
  x: number;
  y: number;
  /**
   * Opposite to the side: names left of the plot end at x, those right of it start there.
   */
  anchor: "start" | "end";
  width: number;
  /**
   * Of all lines together, centred on y.
   */
  height: number;
  /** Drawn where the name had to leave its mark. */
  leader?: LineSegment;
}

export function paintSeriesLabels(overlays: ChartLayer, model: RenderModel, scales: ChartScales) {
  const labels = seriesLabels(model, scales);
  // Without this removal the names of an earlier painting would stay when the last one is switched
  // off.
  if (labels.length === 0) {
    overlays.select(`g.${GROUP_CLASS}`).remove();
    return;
  }
  const { fontFamily, fontSize, fontWeight } = legendFont(model);
  const color = model.spec.legend?.label?.style?.color ?? "#000";
  const animated = transitionsRun();
  joinByKey(ensureLayerGroup(overlays, GROUP_CLASS), "g.pv-series-label", labels, ({ key }) => ({
    [GRAPHIC_ID_ATTRIBUTE]: graphicId.seriesLabel(key),
  })).each(function ({ leader, lines, x, y, anchor }) {
    // Undefined without a leader. The path element is kept either way, so a name can gain or lose
    // its leader between paintings.
    const d = leader && `M${leader.x1},${leader.y1}L${leader.x2},${leader.y2}`;
    setAttributes(ensurePart(this, "path", "pv-series-label-leader"), { d, ...LEADER_LOOK }, animated);
    const text = ensurePart(this, "text", "pv-series-label-text");
    const look = {
      "dominant-baseline": "middle",
      fill: color,
      "font-family": fontFamily,
      "font-size": fontSize,
      "font-weight": fontWeight,
    };
    setAttributes(text, { x, y, "text-anchor": anchor, ...look }, animated);
    setMultilineText(text, { text: lines.join("\n"), size: fontSize, x });
  });
}

/** Donuts name their slices themselves. */
export const seriesLabels = memoByModel((model, scales): SeriesLabel[] => {
  if (model.spec.type === "donut" || !showsSideSeriesLabels(model)) return [];
  return (["start", "end"] as const).flatMap((side) =>
    sideLabels(model, scales, side, seriesAtPlace(model, side)),
  );
});

/** The room that each name takes. */
export const seriesLabelRects = (model: RenderModel, scales: ChartScales): Rect[] =>
  seriesLabels(model, scales).map(seriesLabelRect);

/**
 * With the anchor "end", x is the right edge: x 100 and width 40 give a rect from 60 to 100.
 */
export const seriesLabelRect = ({ x, y, anchor, width, height }: SeriesLabel): Rect => ({
  x: anchor === "start" ? x : x - width,
  y: y - height / 2,
  width,
  height,
});

/** Where the name of one series would stand on either side, for dragging it there. */
export function seriesLabelSlots(model: RenderModel, scales: ChartScales, seriesId: string) {
  // Empty for an unknown id, and then neither side has a slot.
  const dragged = model.series.filter(({ id }) => id === seriesId);
  return (["start", "end"] as const).flatMap((position) => {
    // The series is taken out first and added again below, so it counts once on either side,
    // whether or not its name stands there now.
    const others = seriesAtPlace(model, position).filter(({ id }) => id !== seriesId);
    const label = sideLabels(model, scales, position, [...others, ...dragged]).find(
      ({ key }) => key === seriesId,
    );
    // A side where the series has no mark offers no slot.
    return label ? [{ ...label, position }] : [];
  });
}

function sideLabels(
  model: RenderModel,
  scales: ChartScales,
  side: Side,
  series: readonly RenderSeries[],
): SeriesLabel[] {
  // Series are compared by identity, so they must be objects of this same model. A series without
  // a mark on this side drops out here.
  const marks = seriesMarks(model, scales, side).filter((mark) => series.includes(mark.series));
  if (marks.length === 0) return [];
  const fontSize = legendFontSize(model);
  const x = labelEdge(model, scales, side, marks);
  const blocks = marks
    .map((mark) => {
      const lines = wrapSeriesLabel(model, mark.series.name || mark.series.id);
      const height = lines.length * LINE_HEIGHT_EM * fontSize;
      // A name wants to stand at the middle of its mark. At a font size of 10, two lines make a
      // block 24 high.
      return { mark, lines, height, wantedCentre: (mark.top + mark.bottom) / 2 };
    })
    .sort((a, b) => a.wantedCentre - b.wantedCentre || a.mark.rank - b.mark.rank);
  // Names start below the hundred marker if there is one, as it would otherwise be covered.
  const top = Math.max(scales.plot.top, hundredMarkerBottom(model, scales, side) ?? 0);
  // Labels of reference lines take part as blocks without a name, only to keep their room free.
  // Sorting is stable and the names come first, so names at the same height keep their order by
  // rank.
  const places = [...blocks, ...(side === "end" ? lineLabelPlaces(model, scales) : [])].sort(
    (a, b) => a.wantedCentre - b.wantedCentre,
  );
  const packed = packVertically(places, LABEL_GAP_EM * fontSize, top, scales.plot.bottom);
  // Finds each name's centre by the identity of its block, which leaves out the centres of the
  // reference lines.
  const centres = blocks.map((block) => packed[places.indexOf(block)]);

  const edges = marks.map(({ edgeX }) => edgeX);
  // The outermost edge among the marks, against which shorter lines are measured.
  const farthestX = side === "start" ? Math.min(...edges) : Math.max(...edges);
  return blocks.map(({ mark, lines, height, wantedCentre }, index): SeriesLabel => {
    const y = centres[index];
    // A line may end at an earlier category than others.
    const isFar = Math.abs(mark.edgeX - farthestX) > scales.xCatBandwidth() / 2;
    // A point has no height, so its name may move by one line of text before it needs a leader: 12
    // px at a font size of 10. A bar's name needs one as soon as its centre is above or below the
    // segment, which for a segment of no height is at the slightest shift.
    const hasLeft = mark.isPoint
      ? isFar || Math.abs(y - wantedCentre) > LINE_HEIGHT_EM * fontSize
      : y < mark.top || y > mark.bottom;
    // The leader starts a little off the text, toward the plot: to the right of names on the left,
    // and the other way round.
    const leaderStart = x + (side === "start" ? LEADER_GAP_EM : -LEADER_GAP_EM) * fontSize;
    // Ends at the height within the mark that is nearest to the name. For a mark from 100 to 140
    // and a name at 150 that is 140.
    const leaderEnd = Math.min(mark.bottom, Math.max(mark.top, y));
    return {
      key: mark.series.id,
      lines,
      x,
      y,
      anchor: side === "start" ? "end" : "start",
      width: widestLineWidth(lines, fontSize),
      height,
      leader: hasLeft ? { x1: leaderStart, y1: y, x2: mark.edgeX, y2: leaderEnd } : undefined,
    };
  });
}

/** Names leave room for the labels of reference lines, which would otherwise stand far from their lines. */
const lineLabelPlaces = ({ spec }: RenderModel, { plot, toPixel }: ChartScales) =>
  (spec.annotations ?? []).flatMap((annotation) => {
    // A hidden label needs no room.
    if (annotation.type !== "refLine" || annotation.label?.visible === false) return [];
    const { labelLane = "right", label, y } = annotation;
    const wantedCentre = toPixel(0, y);
    // Only labels in the right lane compete with names, and only if their line lies within the
    // plot.
    const isBeside = labelLane === "right" && wantedCentre >= plot.top && wantedCentre <= plot.bottom;
    return isBeside ? [{ wantedCentre, height: LINE_HEIGHT_EM * labelFontSize(label?.style) }] : [];
  });

/** Clear of the marks, of labels that the user put beside them, and of a value axis on the same side. */
function labelEdge(
  model: RenderModel,
  scales: ChartScales,
  side: Side,
  marks: readonly SeriesMark[],
): number {
  // The marks must not be empty, or the minimum and maximum below would be infinite. sideLabels
  // returns early in that case.
  const gap = legendFontSize(model);
  const { plot } = scales;
  const edges = marks.map(({ edgeX }) => edgeX);
  const axisPx = valueAxisBandPx(model, side === "start" ? "y" : "y2");
  // Ghosts don't push the names outward.
  const totals = totalLabels(model, scales).filter(({ ghost }) => !ghost);
  const column = side === "start" ? 0 : model.categories.length - 1;
  // Of the value labels, those in the outer column count, and there only where the segment is at
  // least as large as the font size.
  const values = stackedSegmentLabelCandidates(model, scales).filter(
    ({ bar, label, categoryIndex }) =>
      categoryIndex === column && bar.range.size >= labelFontSize(label.style),
  );
  const labels = [
    ...manualSegmentLabelBoxes(model, scales),
    // They may be wider than their column.
    ...values.map((label) => tightBox(segmentLabelBox(label, scales))),
    ...totals.map((label) => tightBox(labelRect(label))),
  ];
  if (side === "start") {
    // With edges at 60, a label reaching out to 52 and a gap of 12, names end at 40. A value axis
    // band of 30 beside a plot starting at 50 moves them on to 50 - 30 - 12 = 8.
    const beside = Math.min(...edges, ...labels.map(({ x }) => x)) - gap;
    return axisPx > 0 ? Math.min(beside, plot.left - axisPx - gap) : beside;
  }
  // The mirror image of the other side: here the right edges of the labels count, so their width
  // is added.
  const beside = Math.max(...edges, ...labels.map(({ x, width }) => x + width)) + gap;
  return axisPx > 0 ? Math.max(beside, plot.right + axisPx + gap) : beside;
}
