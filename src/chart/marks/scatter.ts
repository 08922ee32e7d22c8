/*
 * Draws the points of scatter and bubble charts as rounded rects and puts their names and values
 * beside or inside them. Both painters take the points from scatterPoints and the labels from
 * scatterPointLabels, which has to draw nothing itself and so can also be asked for places alone.
 * The labels are laid out in one look after another, from NAME_LOOKS, until leastFaulty settles on
 * a layout by counting crowded or too wide names as faults. Labels that stay crowded become
 * ghosts, which drawPointNames keeps apart from the shown ones. pointLabelBase decides what the
 * labels contain, for painting as well as for dragging, so both build on the same settings.
 */
import { type Label, pointKey } from "../../kernel/model/chartModel";
import { specFormat } from "../../kernel/model/inheritedFormat";
import { formatFigure } from "../../kernel/model/numberFormat";
import { wrapText } from "../../kernel/text/textMeasure";
import { annotationObstacleSegments } from "../annotations/annotationLines";
import { layoutTrendlines } from "../annotations/trendlines";
import { drawGhostLabels } from "../draw/ghostLabels";
import { joinLabelGroups } from "../draw/labels";
import type { ChartLayer } from "../draw/layers";
import { joinByKey } from "../draw/transitions";
import { GRAPHIC_ID_ATTRIBUTE, graphicId } from "../graphicId";
import { type CrowdedLook, labelIn, leastFaulty, SMALLER_LOOKS } from "../labels/crowdedLooks";
import { labelTextColor } from "../labels/labelColors";
import type { LabelDatum } from "../labels/labelDatum";
import {
  labelFontSize,
  labelOffset,
  labelRect,
  leaderVector,
  scaleByFontSize,
} from "../labels/labelGeometry";
import {
  LABEL_SIDES,
  type LabelPlace,
  labelPlacementAt,
  measureText,
  placeInPlot,
} from "../labels/labelPlacement";
import { hasChosenPlace, isLabelVisible, labelText, resolveItemLabel } from "../labels/labelText";
import { memoByModel } from "../layout/memoByModel";
import type { ChartScales, PlotRect, RenderModel, Viewport } from "../layout/renderModel";
import { scatterPointAttributes } from "./markAttrs";
import { dashArray, edgeOutline } from "./markPaint";
import { type PointLabelPlace, placePointLabels } from "./pointLabelSearch";
import { type PlacedPoint, scatterPoints } from "./scatterPoints";

interface NameLook extends CrowdedLook {
  /** The width at which names are wrapped, as a share of the plot's. */
  widthShare: number;
}

/** Each size with names as wide as the plot, then with narrow ones of several lines. */
const NAME_LOOKS = SMALLER_LOOKS.flatMap((look): NameLook[] => [
  { ...look, widthShare: 1 },
  { ...look, widthShare: 0.3 },
]);
/** More names than this can't be read however small they are. */
const MOST_SHRINKING = 60;
/** How much wider than estimated a text of small letters is. */
const MOST_WIDTH_RATIO = 1.07;
/** Distance between a point and its label. */
const LABEL_GAP_PX = 4;

export function paintScatter(marks: ChartLayer, model: RenderModel, scales: ChartScales) {
  const roundness = markerRoundness(model);
  joinByKey(
    marks,
    "rect.pv-scatter-pt",
    scatterPoints(model, scales),
    ({ key, x, y, radius, fill, outline }) =>
      scatterPointAttributes({
        key,
        cx: x,
        cy: y,
        rx: radius * roundness,
        fill,
        stroke: outline?.color || "none",
        strokeWidth: outline?.width ?? 0,
        dash: dashArray(outline),
      }),
  );
  drawPointNames(marks, "scatter", scatterPointLabels(model, scales), model.ground);
}

/** Small bubbles lie on large ones. */
export function paintBubbles(marks: ChartLayer, model: RenderModel, scales: ChartScales) {
  const roundness = markerRoundness(model);
  // Bubbles without a radius are dropped from the drawing here, but scatterPointLabels reads the
  // unfiltered points, so they can still have a name.
  const bubbles = scatterPoints(model, scales)
    .filter(({ radius }) => radius > 0)
    .toSorted((a, b) => b.radius - a.radius);
  // An empty outline colour falls back to that of edgeOutline, while an outline width of 0 is
  // kept, since only a missing width falls back.
  joinByKey(marks, "rect.pv-bubble-pt", bubbles, ({ x, y, radius, fill, outline, series, index }) => ({
    x: x - radius,
    y: y - radius,
    width: 2 * radius,
    height: 2 * radius,
    rx: radius * roundness,
    ry: radius * roundness,
    fill,
    stroke: outline?.color || edgeOutline(model).color,
    "stroke-width": outline?.width ?? edgeOutline(model).width,
    "stroke-dasharray": dashArray(outline),
    [GRAPHIC_ID_ATTRIBUTE]: graphicId.mark("bubble", series.id, index),
  }));
  drawPointNames(marks, "bubble", scatterPointLabels(model, scales), model.ground);
}

/**
 * The family goes into the class names, so scatter and bubble labels have groups of their own.
 */
function drawPointNames(
  marks: ChartLayer,
  family: "scatter" | "bubble",
  labels: readonly LabelDatum[],
  ground: string,
) {
  const ghosts = labels.filter(({ ghost }) => ghost);
  // Has to come before the call of lower(), which can only move a group that is already there.
  drawGhostLabels(marks, `pv-${family}-ghosts`, `pv-${family}-ghost`, ghosts);
  // The pointer reaches the points first.
  marks.select(`g.pv-${family}-ghosts`).lower();
  const shown = labels.filter(({ ghost }) => !ghost);
  joinLabelGroups(marks, `pv-${family}-labels`, `pv-${family}-label`, shown, ground);
}

/** The names of the points, in scatter charts also their values. */
export const scatterPointLabels = memoByModel((model, scales): LabelDatum[] => {
  // Undefined means that neither names nor values are shown, which saves the whole search.
  const family = pointLabelBase(model);
  if (!family) return [];
  const points = scatterPoints(model, scales);
  const plotWidthPx = scales.plot.right - scales.plot.left;
  // Runs once per look that is tried, because font size, gap, wrapping and measured size all
  // depend on it.
  const labelledPoints = (look: NameLook) =>
    points.flatMap((point) => {
      const usual = resolveItemLabel(model, family.base, "points", point.series.id, point.index);
      // The text comes from the settings before shrinking, so a look changes how a label is set
      // but not what it says.
      const line = isLabelVisible(usual) ? pointLabelText(usual, point, family) : "";
      // Points without a text drop out, so positions in this list differ from those in points.
      if (line === "") return [];
      const label = labelIn(look, usual, model);
      const fontSize = labelFontSize(label.style);
      const gap = scaleByFontSize(fontSize, LABEL_GAP_PX);
      // The gap is taken off the wrapping width. In a plot 400 px wide, a share of 0.3 and a gap
      // of 4 wrap names at 116 px.
      const text = wrapText(line, look.widthShare * plotWidthPx - gap, fontSize).join("\n");
      const offset = labelOffset(label);
      const position = label.position === "auto" ? "right" : (label.position ?? "right");
      const place = labelPlacementAt(position, point, point.radius + gap);
      // A place chosen by the user is the chosen side plus the dragged offset. Undefined leaves
      // the point to the search.
      const fixedPlace = hasChosenPlace(label)
        ? { ...place, x: place.x + offset.dx, y: place.y + offset.dy }
        : undefined;
      return [{ ...point, label, text, size: measureText(text, fontSize), gap, offset, fixedPlace }];
    });

  const trendlines = layoutTrendlines(model, scales);
  // Built once for all looks, since neither trendlines nor annotations depend on the size of the
  // names.
  const obstacles = {
    boxes: trendlines.flatMap(({ label }) => (label ? [labelRect(label)] : [])),
    lines: [
      ...annotationObstacleSegments(model, scales),
      ...trendlines.map((line) => ({ ...line, width: 1 })),
    ],
  };
  const layOut = (look: NameLook) => {
    const labelled = labelledPoints(look);
    // All points are passed as the second argument, also those without a label, so that names keep
    // off them too.
    const places = placePointLabels(labelled, points, scales.plot, obstacles);
    // Relies on the places coming back in the order of labelled. Matching them against points
    // would mix up names once a point without a text has dropped out.
    return places.map((place, position) => ({ place, ...labelled[position] }));
  };
  // All names shrink alike before one is left out or reaches beyond the plot.
  const placed = leastFaulty(
    points.length > MOST_SHRINKING ? NAME_LOOKS.slice(0, 1) : NAME_LOOKS,
    layOut,
    ({ place, size }) => place.isCrowded || size.width > plotWidthPx,
  );
  // What remains in point is its position, size and place. The x and y of the label come from
  // place, so the two pairs must not be confused below.
  return placed.map(({ key, series, index, fill, label, text, offset, ...point }): LabelDatum => {
    const place = insideFrame(point, scales.plot);
    const { x, y, textAnchor, verticalAnchor, isInside, hasLeader, isCrowded } = place;
    // The text colour takes the bubble's fill into account only where the name stands inside it. A
    // leader runs from the label to the centre of the point: a label at 240, 180 for a point at
    // 200, 200 gets dx -40 and dy 20. Without a leader from the search, one may still come from
    // the dragged offset.
    return {
      key: `label:${key}`,
      graphicId: graphicId.pointLabel(series.id, index),
      text,
      x,
      y,
      textAnchor,
      verticalAnchor,
      color: labelTextColor(label.style, "#000", isInside ? fill : undefined),
      background: label.style?.background ?? (label.fill ? (isInside ? fill : model.ground) : undefined),
      style: label.style,
      leader: hasLeader ? { dx: point.x - x, dy: point.y - y } : leaderVector(label, offset),
      ...(isCrowded && { ghost: true, restoreKey: `points:${key}` }),
    };
  });
});

/** Keeps long names, which may be wider than estimated, off the frame; those beside their points keep off these. */
function insideFrame(
  { place, size, fixedPlace }: { place: PointLabelPlace; size: Viewport; fixedPlace?: LabelPlace },
  plot: PlotRect,
): PointLabelPlace {
  // Labels placed by hand stay where they were put. One that starts or ends beside its point,
  // without a leader, stays too, as a shift could push it over the point.
  if (fixedPlace || (place.textAnchor !== "middle" && !place.hasLeader)) return place;
  // Allows for wide letters: a name estimated at 150 px is treated as 160.5 px wide. Its height
  // stays as measured.
  const drawn = { ...size, width: MOST_WIDTH_RATIO * size.width };
  return placeInPlot(place, drawn, plot, { across: 1, down: 0 });
}

/**
 * What the labels of all points have in common: the settings that those of a single point build
 * on, and which of the two parts the text has.
 */
interface PointLabelBase {
  base: Label;
  showsNames: boolean;
  showsValues: boolean;
}

/**
 * Names are shown unless switched off, values only if switched on and only in scatter charts. With
 * both, the look comes from the settings of the names and the number format from those of the
 * values. Without any label settings the result is names alone, on an empty base.
 */
export function pointLabelBase({ spec }: RenderModel): PointLabelBase | undefined {
  const { categories, points } = spec.labels ?? {};
  const showsNames = categories?.visible !== false;
  const showsValues = spec.type === "scatter" && points?.visible === true;
  if (!showsNames && !showsValues) return undefined;
  if (!showsNames) return { base: points ?? {}, showsNames, showsValues };
  const format = points?.format ?? specFormat(spec, "value");
  const base = showsValues ? { ...categories, format } : (categories ?? {});
  return { base, showsNames, showsValues };
}

/**
 * A text or template of the label's own replaces the usual parts. Otherwise "Ulm" with 50 gives
 * "Ulm 50", and an empty name leaves "40" without a leading space. An empty result means that the
 * point gets no label.
 */
function pointLabelText(
  label: Label,
  { series, index }: PlacedPoint,
  { showsNames, showsValues }: PointLabelBase,
): string {
  const name = series.pointLabels?.[index] ?? "";
  const value = series.values[index];
  if (label.text || label.template) {
    return labelText(label, { value, seriesName: series.name, categoryName: name });
  }
  const parts = [
    showsNames ? name : "",
    showsValues ? formatFigure(value, label.format, { forceZero: true }) : "",
  ];
  return parts.filter((part) => part !== "").join(" ");
}

/** Where the label of a point would stand at each position, for dragging it there. */
export function scatterLabelTargets(
  model: RenderModel,
  scales: ChartScales,
  seriesId: string,
  index: number,
) {
  const family = pointLabelBase(model);
  const key = pointKey(seriesId, index);
  const point = scatterPoints(model, scales).find((each) => each.key === key);
  // There are no targets where labels are switched off, or for a point that scatterPoints left
  // out, such as one beyond the plot.
  if (!family || !point) return undefined;
  // This is the style before any shrinking, so the distance can differ from that in a crowded
  // chart whose names are drawn smaller.
  const { style } = resolveItemLabel(model, family.base, "points", seriesId, index);
  const distance = point.radius + scaleByFontSize(labelFontSize(style), LABEL_GAP_PX);
  return {
    itemKey: `points:${key}`,
    base: family.base,
    labelType: "points" as const,
    targets: LABEL_SIDES.map((position) => {
      const { x, y } = labelPlacementAt(position, point, distance);
      return { position, x, y };
    }),
  };
}

/**
 * As a share of the radius: 1, also the default, makes a circle and 0 a square. With 0.5 a marker
 * of radius 10 has corners of 5, and a setting of 3 counts as 1.
 */
const markerRoundness = ({ spec }: RenderModel) => Math.min(1, Math.max(0, spec.markerRadius ?? 1));
