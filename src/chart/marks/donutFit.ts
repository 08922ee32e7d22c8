import { type Extent, extentOf, type Point, unionExtent } from "../../base/rect";
import { wrapText } from "../../kernel/text/textMeasure";
import { measureText } from "../labels/labelPlacement";
import { fixedPlotSize } from "../layout/fixedPlotSize";
import { memoByRenderModel } from "../layout/memoByModel";
import type { RenderModel, Viewport } from "../layout/renderModel";
import { lineHeightPx } from "../textDefaults";
import {
  type DonutSlice,
  donutSliceLabelFontSize,
  donutSlices,
  isSliceNameInside,
  isSliceValueOutside,
  pointAtAngle,
  sliceLabelText,
  sliceLabelVisible,
  sliceNameFontSize,
  sliceNameShown,
} from "./donutSlices";

// How large a donut can be with its labels around it. Places are relative to its centre.

const RIM_GAP_PX = 4;
/** Distance between labels side by side. */
const SIDE_GAP_PX = 6;
/** Letters leave part of their line free, so lines may come a little nearer to each other. */
const LINE_OVERLAP_SHARE = 0.2;
/** Labels this near to 12 and 6 o'clock (by the sine of their angle) may also be moved sideways. */
const NEAR_VERTICAL = 0.1;
const TOLERANCE = 1e-6;
const MIN_RADIUS_PX = 4;
const BISECTIONS = 30;
/** Longer names are wrapped, by the width of the chart or of the donut. */
const NAME_WIDTH_SHARE = 0.25;
const FIXED_NAME_WIDTH_SHARE = 0.6;
const MIN_NAME_EM = 6;

/** The radius at which labels are tried, by the smaller side of the chart. */
const USUAL_RADIUS_SHARE = 0.35;
/** How many lines a label may be moved from its usual place. */
const MOST_DRIFT_LINES = 1.5;
/** Distance between a name and its value on one line. */
const INLINE_GAP_PX = 8;

/** Distances of a callout's line from the rim to its bend, from there to its end, and on to the text. */
export const CALLOUT_BEND_PX = 16;
const CALLOUT_REACH_PX = 10;
export const CALLOUT_TEXT_GAP_PX = 4;

/** The texts beside the donut for one slice: its name, its value below it, or one of them. */
export interface OutsideLabel extends Viewport {
  slice: DonutSlice;
  name?: OutsideText;
  value?: OutsideText;
  /** Line height of its smaller text. */
  lineHeight: number;
  /** A line leads to it. */
  isCallout: boolean;
  /** Name and value stand on one line. */
  isInline?: boolean;
}

export interface OutsideText extends Viewport {
  text: string;
}

/**
 * The labels around a donut. Where thin slices push each other's labels away, they become one line each, which a line
 * joins to its slice.
 */
export const sliceLabelBoxes = memoByRenderModel((model): OutsideLabel[] => {
  const labels = usualLabels(model);
  const radius = USUAL_RADIUS_SHARE * Math.min(model.width, model.height);
  const places = placeSliceLabels(labels, radius);
  const isCrowded = labels.some((label, index) => {
    const home = sliceLabelOffset(label, radius);
    return (
      Math.hypot(places[index].x - home.x, places[index].y - home.y) > MOST_DRIFT_LINES * label.lineHeight
    );
  });
  return isCrowded ? labels.map(asLine) : labels;
});

function asLine(label: OutsideLabel): OutsideLabel {
  const { name, value } = label;
  if (!name || !value) return { ...label, isCallout: true };
  const width = name.width + INLINE_GAP_PX + value.width;
  return { ...label, width, height: Math.max(name.height, value.height), isCallout: true, isInline: true };
}

function usualLabels(model: RenderModel): OutsideLabel[] {
  const { spec } = model;
  const isCallout = spec.donut?.sliceLabels === "callout";
  return donutSlices(model).slices.flatMap((slice): OutsideLabel[] => {
    const { id } = slice.series;
    const hasName = sliceNameShown(model, slice) && !isSliceNameInside(spec, id);
    const hasValue = sliceLabelVisible(model, slice) && isSliceValueOutside(model, id);
    const nameSize = sliceNameFontSize(model);
    const valueSize = donutSliceLabelFontSize(model, id);
    const name = hasName ? outsideText(model, slice.series.name, nameSize) : undefined;
    const value = hasValue ? outsideText(model, sliceLabelText(model, slice), valueSize) : undefined;
    const texts = [name, value].flatMap((text) => text ?? []);
    if (texts.length === 0) return [];
    return [
      {
        slice,
        name,
        value,
        width: Math.max(...texts.map(({ width }) => width)),
        height: texts.reduce((sum, { height }) => sum + height, 0),
        lineHeight: lineHeightPx(Math.min(name ? nameSize : valueSize, value ? valueSize : nameSize)),
        isCallout: isCallout && hasValue,
      },
    ];
  });
}

function outsideText(model: RenderModel, text: string, fontSize: number): OutsideText {
  const fixed = fixedPlotSize(model.spec)?.width;
  const room = fixed ? FIXED_NAME_WIDTH_SHARE * fixed : NAME_WIDTH_SHARE * model.width;
  const wrapped = wrapText(text, Math.max(MIN_NAME_EM * fontSize, room), fontSize).join("\n");
  return { text: wrapped, ...measureText(wrapped, fontSize) };
}

/** The centre of a label that has room at its slice. It grows outward, sideways or up and down. */
export function sliceLabelOffset(
  { slice: { midAngle }, width, height, isCallout }: OutsideLabel,
  radius: number,
): Point {
  if (isCallout) {
    const bend = pointAtAngle(midAngle, radius + CALLOUT_BEND_PX);
    const side = calloutSide(midAngle);
    return { x: bend.x + side * (CALLOUT_REACH_PX + CALLOUT_TEXT_GAP_PX + width / 2), y: bend.y };
  }
  const rim = pointAtAngle(midAngle, radius + RIM_GAP_PX);
  return {
    x: rim.x + (clampToUnit(3 * Math.sin(midAngle)) * width) / 2,
    y: rim.y + (clampToUnit(-1.3 * Math.cos(midAngle)) * height) / 2,
  };
}

/** 1 for labels to the right of the donut. */
export const calloutSide = (angle: number): -1 | 1 => (Math.sin(angle) >= 0 ? 1 : -1);

/**
 * The centres of the labels around a donut, without overlaps. Those farthest to the side keep their place; the others
 * are moved up or down, near 12 and 6 o'clock also sideways.
 */
export function placeSliceLabels(labels: readonly OutsideLabel[], radius: number): Point[] {
  const centres = labels.map((label) => sliceLabelOffset(label, radius));
  const order = labels.map((_, index) => index);
  const turns = labels.map(({ slice }) => Math.sin(slice.midAngle));
  const rank = (index: number) => {
    const turn = Math.abs(turns[index]);
    return turn < NEAR_VERTICAL && !labels[index].isCallout ? 1 + turn : -turn;
  };
  order.sort((a, b) => rank(a) - rank(b));

  const placed: number[] = [];
  for (const index of order) {
    const { width, height, isCallout } = labels[index];
    const home = { ...centres[index] };
    const centre = centres[index];
    const vertical = home.y < 0 ? -1 : 1;
    const sideways = turns[index] < 0 ? 1 : -1;
    const minDx = (other: number) => (width + labels[other].width) / 2;
    const minDy = (other: number) =>
      (height + labels[other].height) / 2 -
      LINE_OVERLAP_SHARE * Math.min(labels[index].lineHeight, labels[other].lineHeight);
    for (;;) {
      const met = placed.filter(
        (other) =>
          Math.abs(centre.x - centres[other].x) < minDx(other) + SIDE_GAP_PX - TOLERANCE &&
          Math.abs(centre.y - centres[other].y) < minDy(other) - TOLERANCE,
      );
      if (met.length === 0) break;
      const clearY = vertical * Math.max(...met.map((other) => vertical * centres[other].y + minDy(other)));
      const clearX =
        sideways * Math.max(...met.map((other) => sideways * centres[other].x + minDx(other) + SIDE_GAP_PX));
      const goesSideways =
        !isCallout &&
        Math.abs(turns[index]) < NEAR_VERTICAL &&
        Math.abs(clearX - home.x) < Math.abs(clearY - home.y);
      if (goesSideways) centre.x = clearX;
      else centre.y = clearY;
    }
    placed.push(index);
  }
  return centres;
}

/** The largest donut that fits with its labels into a box, and its centre in there. */
export interface DonutFit {
  radius: number;
  cx: number;
  cy: number;
  /** Size of donut and labels together. */
  block: Viewport;
}

export function fitDonutRadius(
  labels: readonly OutsideLabel[],
  { width, height }: Viewport,
  fixedDiameter?: number,
): DonutFit {
  const radius = fixedDiameter ? fixedDiameter / 2 : largestRadius(labels, { width, height });
  const { minX, maxX, minY, maxY } = donutExtent(labels, radius);
  const block = { width: maxX - minX, height: maxY - minY };
  return {
    radius,
    cx: (width - block.width) / 2 - minX,
    cy: (height - block.height) / 2 - minY,
    block,
  };
}

function largestRadius(labels: readonly OutsideLabel[], { width, height }: Viewport): number {
  let low = MIN_RADIUS_PX;
  let high = Math.max(MIN_RADIUS_PX, Math.min(width, height) / 2);
  if (labels.length === 0) return high;
  for (let round = 0; round < BISECTIONS && high - low > 0.01; round++) {
    const middle = (low + high) / 2;
    const { minX, maxX, minY, maxY } = donutExtent(labels, middle);
    if (maxX - minX <= width && maxY - minY <= height) low = middle;
    else high = middle;
  }
  return low;
}

function donutExtent(labels: readonly OutsideLabel[], radius: number): Extent {
  const circle = { minX: -radius, maxX: radius, minY: -radius, maxY: radius };
  const blocks = placeSliceLabels(labels, radius).map(({ x, y }, index) => {
    const { width, height } = labels[index];
    return extentOf({ x: x - width / 2, y: y - height / 2, width, height });
  });
  return unionExtent([circle, ...blocks]) ?? circle;
}

const clampToUnit = (value: number) => Math.min(1, Math.max(-1, value));
