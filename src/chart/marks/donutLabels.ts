/*
 * Works out where the names and values of a donut's slices stand, how they are coloured, and which
 * lines lead to them. Labels within the ring are measured and placed first, then those beside it,
 * and both passes add to the same three lists. Places are found relative to the centre of the
 * ring; the centre of the individual slice is added last, which carries labels and lines along
 * with an exploded slice. The results are plain data in chart coordinates, and nothing is drawn
 * here.
 */
import type { Point } from "../../base/rect";
import { graphicId } from "../graphicId";
import { labelBackground, labelTextColor } from "../labels/labelColors";
import type { LabelDatum } from "../labels/labelDatum";
import { labelOffset, leaderVector } from "../labels/labelGeometry";
import { measureText } from "../labels/labelPlacement";
import type { RenderModel } from "../layout/renderModel";
import {
  CALLOUT_BEND_PX,
  CALLOUT_TEXT_GAP_PX,
  calloutSide,
  type OutsideLabel,
  placeSliceLabels,
  sliceLabelBoxes,
  sliceLabelOffset,
} from "./donutFit";
import {
  type DonutSlice,
  donutSliceLabelFontSize,
  donutSlices,
  isSliceNameInside,
  isSliceValueOutside,
  pointAtAngle,
  sliceLabelConfig,
  sliceLabelText,
  sliceLabelVisible,
  sliceNameFontSize,
  sliceNameShown,
  sliceValuePosition,
} from "./donutSlices";
import { type DonutRing, type InsideLabel, labelFitsInSlice, placeInsideLabels } from "./insideSliceLabels";
import { markPaint } from "./markPaint";

/**
 * Gap between the rim and the start of a callout line.
 */
const CALLOUT_START_PX = 4;

export interface DonutLabels {
  values: LabelDatum[];
  names: LabelDatum[];
  /** Lines from the rim to the labels beside the donut. */
  callouts: DonutCallout[];
}

export interface DonutCallout {
  key: string;
  points: readonly Point[];
}

/** All labels of a donut. `centreOf` gives the centre that a slice is drawn around. */
export function donutLabels(
  model: RenderModel,
  ring: DonutRing,
  centreOf: (slice: DonutSlice) => Point,
): DonutLabels {
  const labels: DonutLabels = { values: [], names: [], callouts: [] };
  addInsideLabels(labels, model, ring, centreOf);
  const outside = sliceLabelBoxes(model);
  // Places come back in the order of `outside`, whatever order they were settled in, so the index
  // joins each place to its label.
  placeSliceLabels(outside, ring.outerRadius).forEach((place, index) => {
    addOutsideLabel(labels, model, ring, outside[index], place, centreOf(outside[index].slice));
  });
  return labels;
}

function addInsideLabels(
  labels: DonutLabels,
  model: RenderModel,
  ring: DonutRing,
  centreOf: (slice: DonutSlice) => Point,
) {
  const inside = donutSlices(model).slices.flatMap((slice) => insideLabel(model, ring, slice) ?? []);
  placeInsideLabels(inside, ring).forEach((place, index) => {
    const { slice, name, value, width, height } = inside[index];
    const { fill } = markPaint(model, slice.series, 0);
    // The fit is tested before the slice's centre is added, as ring and place share the same
    // origin. A label that doesn't fit gets a box in the slice's colour.
    const fits = labelFitsInSlice(slice, place, { width, height }, ring);
    const text = { fill, background: fits ? undefined : fill, isCrowded: place.isCrowded };
    const centre = centreOf(slice);
    const x = centre.x + place.x;
    // Name and value are stacked around the place: heights of 14 and 16 put the top at -15, the
    // middle of the name at -8 and that of the value at 7.
    const top = centre.y + place.y - height / 2;
    if (name)
      labels.names.push(nameLabel(model, slice, slice.series.name, { x, y: top + name.height / 2 }, text));
    if (value) {
      const y = top + (name?.height ?? 0) + value.height / 2;
      labels.values.push(valueLabel(model, slice, sliceLabelText(model, slice), { x, y }, text));
    }
  });
}

interface InsideSliceLabel extends InsideLabel {
  name?: { height: number };
  value?: { height: number };
}

function insideLabel(model: RenderModel, ring: DonutRing, slice: DonutSlice): InsideSliceLabel | undefined {
  const { id, name: seriesName } = slice.series;
  // The inside tests here and on the next line are the reverse of those for labels beside the
  // donut, so no text appears in both places.
  const hasName = sliceNameShown(model, slice) && isSliceNameInside(model.spec, id);
  const hasValue = sliceLabelVisible(model, slice) && !isSliceValueOutside(model, id);
  const fontSize = hasValue ? donutSliceLabelFontSize(model, id) : sliceNameFontSize(model);
  const name = hasName ? measureText(seriesName, sliceNameFontSize(model)) : undefined;
  const value = hasValue ? measureText(sliceLabelText(model, slice), fontSize) : undefined;
  if (!name && !value) return undefined;
  const size = {
    width: Math.max(name?.width ?? 0, value?.width ?? 0),
    height: (name?.height ?? 0) + (value?.height ?? 0),
  };
  const middle = pointAtAngle(slice.midAngle, (ring.outerRadius + ring.innerRadius) / 2);
  // A name without a value asks for the middle of the ring; a value does so only if its position
  // says so. Either wish holds only where the whole block fits.
  const prefersMiddle = !hasValue || sliceValuePosition(model, id) === "middle";
  const wantsMiddle = prefersMiddle && labelFitsInSlice(slice, middle, size, ring);
  return { slice, name, value, ...size, fontSize, wantsMiddle };
}

function addOutsideLabel(
  labels: DonutLabels,
  model: RenderModel,
  { outerRadius }: DonutRing,
  label: OutsideLabel,
  place: Point,
  centre: Point,
) {
  const { slice, name, value, width, height, isCallout, isInline = false } = label;
  const x = centre.x + place.x;
  const y = centre.y + place.y;
  const home = sliceLabelOffset(label, outerRadius);
  const rim = pointAtAngle(slice.midAngle, outerRadius);
  // Only a move up or down counts, and it must exceed the height of the name, or of the value if
  // there is no name. Callouts have their own line instead.
  const hasDrifted = !isCallout && Math.abs(place.y - home.y) > (name ?? value ?? label).height;
  const leaderFrom = (at: Point) =>
    hasDrifted ? { dx: centre.x + rim.x - at.x, dy: centre.y + rim.y - at.y } : undefined;

  if (name) {
    // On one line the name takes the left end and the value the right. Widths of 40 and 52 in a
    // box of 100 put their middles at -30 and 24, which leaves a gap of 8.
    const at = isInline ? { x: x - (width - name.width) / 2, y } : { x, y: y - height / 2 + name.height / 2 };
    labels.names.push({ ...nameLabel(model, slice, name.text, at), leader: leaderFrom(at) });
  }
  if (value) {
    const at = isInline
      ? { x: x + (width - value.width) / 2, y }
      : { x, y: y + height / 2 - value.height / 2 };
    const datum = valueLabel(model, slice, value.text, at);
    // The drift leader is given once: to the name if there is one, otherwise to the value, unless
    // that already has a leader of its own.
    labels.values.push(name || datum.leader ? datum : { ...datum, leader: leaderFrom(at) });
  }

  const { dx, dy } = labelOffset(sliceLabelConfig(model, slice.series.id));
  // A value with an offset no longer stands at the place found for it, so the line to that place
  // is left out.
  if (!isCallout || (value && (dx !== 0 || dy !== 0))) return;
  const side = calloutSide(slice.midAngle);
  const textEdge = place.x - side * (width / 2 + CALLOUT_TEXT_GAP_PX);
  const bend = pointAtAngle(slice.midAngle, outerRadius + CALLOUT_BEND_PX);
  // The bend takes its height from the label and not from the angle, so the last part stays level
  // when the label was moved up or down.
  const line = [
    pointAtAngle(slice.midAngle, outerRadius + CALLOUT_START_PX),
    { x: bend.x, y: place.y },
    { x: textEdge, y: place.y },
  ];
  labels.callouts.push({
    key: slice.key,
    points: line.map((point) => ({ x: centre.x + point.x, y: centre.y + point.y })),
  });
}

interface InsideText {
  fill: string;
  /** A box in the colour of the slice, for labels that reach beyond it. */
  background: string | undefined;
  isCrowded: boolean;
}

/** Names keep their place; only values can be dragged freely. */
function nameLabel(
  { spec }: RenderModel,
  { key, position }: DonutSlice,
  text: string,
  at: Point,
  inside?: InsideText,
): LabelDatum {
  const style = spec.labels?.categories?.style;
  return {
    key,
    graphicId: graphicId.sliceName(position),
    text,
    ...at,
    style,
    color: labelTextColor(style, "#000", inside?.fill),
    background: labelBackground(style) ?? inside?.background,
    isBoxTight: !labelBackground(style),
  };
}

function valueLabel(
  model: RenderModel,
  { key, series }: DonutSlice,
  text: string,
  { x, y }: Point,
  inside?: InsideText,
): LabelDatum {
  const label = sliceLabelConfig(model, series.id);
  const { style } = label;
  const offset = labelOffset(label);
  // Once a value is moved by its offset, the slice's fill no longer decides its text colour or
  // gives it a box.
  const isMoved = offset.dx !== 0 || offset.dy !== 0;
  // A crowded value becomes a ghost only while its settings hold no offset; `restoreKey` names the
  // slice it belongs to.
  return {
    key,
    graphicId: graphicId.segmentLabel(series.id, 0),
    text,
    x: x + offset.dx,
    y: y + offset.dy,
    style,
    color: labelTextColor(style, "#333", isMoved ? undefined : inside?.fill),
    background: labelBackground(style) ?? (isMoved ? undefined : inside?.background),
    isBoxTight: !labelBackground(style),
    leader: leaderVector(label, offset),
    ...(inside?.isCrowded && !label.offset && { ghost: true, restoreKey: `segments:${key}` }),
  };
}
