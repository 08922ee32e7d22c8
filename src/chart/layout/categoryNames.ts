import { isHorizontalSpec } from "../../kernel/model/chartModel";
import {
  blankHiddenCategories,
  categoryLabelRotation,
  fitLabelStride,
  labelStride,
  labelStrideIndices,
  lineGapPx,
  TICK_LINE_HEIGHT_EM,
  wrapCategoryLabels,
} from "../../kernel/text/categoryLabels";
import { wrapWithEllipsis } from "../../kernel/text/ellipsis";
import { measuringFor, minHyphenWidth, widestLineWidth, wrapText } from "../../kernel/text/textMeasure";
import { categoriesArePeriods } from "../../kernel/values/categories";
import { textLines } from "../labels/labelGeometry";
import { aboveTitleRoom } from "./axisTitles";
import { captionBlockHeight, footnoteBlockHeight } from "./captionLayout";
import { legendSideExtent } from "./legendLayout";
import { memoByLength } from "./memoByModel";
import { roomBesidePlot } from "./plotBudget";
import type { RenderModel } from "./renderModel";
import { fontSizesToTry } from "./smallText";

/** The names of the categories as they are laid out along their axis. */
export interface CategoryNameLayout {
  fontSize: number;
  /** Turn in degrees, as documents store it. */
  rotation: 0 | 90 | 270;
  /** Lines of each category's name; empty if the name is left out. */
  lines: readonly (readonly string[])[];
  /** How far the names reach away from the plot. */
  depthPx: number;
}

/** Names take at most this share of the room that captions and legends leave, or the larger one before any is cut. */
const MOST_OF_ROOM = 0.4;
export const MOST_BEFORE_CUTS = 0.55;
/** However little is left for the plot, names may take this share of that room. */
const LEAST_SHARE = 0.25;

/** The names that the category axis shows. */
export const categoryNames = ({ categories, spec }: RenderModel) =>
  blankHiddenCategories(categories, spec.axes?.x?.labels?.hidden);

/**
 * The names in slots of this size. They are wrapped, then turned under columns, then set smaller; finally the plot
 * gets smaller. Only in a row of years or months, which readers can complete, names are left out.
 */
export const layoutCategoryNames: (model: RenderModel, slotPx: number) => CategoryNameLayout = memoByLength(
  (model, slotPx) => measuringNames(model, () => fitNames(model, slotPx)),
);

/** Within `work`, texts are as wide as in the font of the names. */
export function measuringNames<T>({ spec }: RenderModel, work: () => T): T {
  const { fontFamily = spec.text?.family, fontWeight } = spec.axes?.x?.labels?.style ?? {};
  // The bold letters of the default font are as narrow as the regular ones of others.
  return measuringFor(fontFamily, work, fontWeight === "bold" && fontFamily !== undefined);
}

/** The room in which one attempt places the names. */
interface NameRoom {
  slotPx: number;
  fontSize: number;
  /** Away from the plot. */
  depthPx: number;
  splitsWords: boolean;
}

interface NameAttempt extends CategoryNameLayout {
  /** No name is cut or left out. */
  isComplete: boolean;
}

function fitNames(model: RenderModel, slotPx: number): NameAttempt {
  const names = categoryNames(model);
  const sizes = fontSizesToTry(model, model.spec.axes?.x?.labels?.style);
  const attempt = (fontSize: number, share: number, splitsWords = false) => {
    const room = { slotPx, fontSize, depthPx: mostDepthPx(model, share), splitsWords };
    return isHorizontalSpec(model.spec)
      ? namesAwayFromAxis(names, room)
      : namesUnderColumns(model, names, room);
  };
  const usual = attempt(sizes[0], MOST_OF_ROOM);
  const isCut = usual.lines.some((lines, i) => lines.at(-1)?.endsWith("…") && !names[i].endsWith("…"));
  if (usual.isComplete || (areSequence(names) && !isCut)) return usual;

  const readable = sizes.slice(0, 3);
  let last = usual;
  for (const [fontSize, share, splitsWords] of [
    ...readable.flatMap((size) => [
      [size, MOST_OF_ROOM, false] as const,
      [size, MOST_BEFORE_CUTS, false] as const,
    ]),
    ...sizes.map((size) => [size, MOST_BEFORE_CUTS, true] as const),
  ]) {
    last = attempt(fontSize, share, splitsWords);
    if (last.isComplete) return last;
  }
  return last;
}

/** How far names may reach away from the plot: at most this share of the room that others leave. */
export function mostDepthPx(model: RenderModel, share = MOST_OF_ROOM): number {
  const roomPx = roomForNames(model);
  const chartPx = isHorizontalSpec(model.spec) ? model.width : model.height;
  return Math.min(share * roomPx, Math.max(LEAST_SHARE * roomPx, roomBesidePlot(chartPx, chartPx - roomPx)));
}

/** Width or height that captions and legends leave, in the direction away from the axis. */
function roomForNames(model: RenderModel): number {
  const { spec, width } = model;
  return isHorizontalSpec(spec)
    ? width - legendSideExtent(model, "left") - legendSideExtent(model, "right")
    : model.height -
        captionBlockHeight(spec, width) -
        footnoteBlockHeight(spec, width) -
        legendSideExtent(model, "top") -
        legendSideExtent(model, "bottom") -
        aboveTitleRoom(model);
}

/** Years, dates and months. */
const areSequence = (names: readonly string[]) =>
  names.every((name) => /\d/.test(name) || name === "") || categoriesArePeriods(names);

function namesUnderColumns(model: RenderModel, names: readonly string[], room: NameRoom): NameAttempt {
  const { slotPx, fontSize } = room;
  const stored = model.spec.axes?.x?.labels?.style?.rotation;
  const rotation = categoryLabelRotation(stored, names, slotPx, fontSize);
  if (rotation) return { ...namesAwayFromAxis(names, room), rotation };

  const isKeptFlat = stored === 0;
  const stride = isKeptFlat
    ? labelStride(minHyphenWidth(fontSize), slotPx)
    : fitLabelStride(names, slotPx, fontSize);
  // More of them have room when they are turned, and readers can't complete other names than periods.
  if (stride > 1 && !isKeptFlat && !areSequence(names)) {
    return { ...namesAwayFromAxis(names, room), rotation: 90 };
  }
  const lines = wrapCategoryLabels(names, slotPx, stride, fontSize, model.wrapMaxWidthHint, isKeptFlat);
  const depthPx = fontSize * 1.2 * mostLines(lines);
  return { fontSize, rotation, lines, depthPx, isComplete: stride === 1 && depthPx <= room.depthPx };
}

/** Names that run away from the plot, beside lying bars or turned under columns, have lines as slots have room. */
function namesAwayFromAxis(
  names: readonly string[],
  { slotPx, fontSize, depthPx, splitsWords }: NameRoom,
): NameAttempt {
  const lineHeightPx = fontSize * TICK_LINE_HEIGHT_EM;
  const gapPx = lineGapPx(fontSize);
  const mostLineCount = Math.max(1, Math.floor((slotPx - gapPx) / lineHeightPx));
  let isComplete = true;
  const all = names.map((name) => {
    const own = textLines(name);
    const fits = (lines: readonly string[]) => widestLineWidth(lines, fontSize) <= depthPx;
    const lines = fits(own) ? own : wrapText(name, depthPx, fontSize, splitsWords);
    if (fits(lines) && lines.length <= mostLineCount) return lines;
    isComplete = false;
    return wrapWithEllipsis(name, depthPx, fontSize, mostLineCount, mostLineCount > 1);
  });
  const stride = labelStride(mostLines(all) * lineHeightPx, slotPx, gapPx);
  const shown = new Set(labelStrideIndices(names.length, stride));
  return {
    fontSize,
    rotation: 0,
    lines: all.map((lines, index) => (shown.has(index) ? lines : [])),
    depthPx: widestLineWidth(all.flat(), fontSize),
    isComplete: isComplete && stride === 1,
  };
}

const mostLines = (names: readonly (readonly string[])[]) =>
  Math.max(1, ...names.map((lines) => lines.length));
