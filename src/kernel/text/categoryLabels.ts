import { widestLineWidth, widestWordWidth, wrapText } from "./textMeasure";

/** Space kept free between neighbouring category labels. */
export const LABEL_GAP_PX = 4;
/** Names don't get smaller than this. */
const SMALLEST_FONT_PX = 8;
/** Space between the lines of neighbouring labels. The smallest may touch before one is left out. */
export const lineGapPx = (fontSize: number) => (fontSize > SMALLEST_FONT_PX ? LABEL_GAP_PX : 0);
/** Distance between the lines of a tick label. */
export const TICK_LINE_HEIGHT_EM = 1.1;
/** Distance from the ticks of a category axis under the plot to its labels. */
const CATEGORY_TICK_PADDING_PX = 6;
/** The same for any font size: the labels of a value axis hang down into the corner by half a line. */
export const categoryTickPadding = (fontSize: number) => Math.max(CATEGORY_TICK_PADDING_PX, fontSize / 2 - 1);

const WRAP_WIDTH_STEP_PX = 8;
const DESCENDING_CHARACTERS = /[gjpqyQ,;(){}[\]]/;

/** The categories as their axis shows them: hidden ones are empty. */
export function blankHiddenCategories(
  categories: readonly string[],
  hidden: readonly number[] | undefined,
): readonly string[] {
  if (!hidden?.length) return categories;
  return categories.map((category, i) => (hidden.includes(i) ? "" : category));
}

/** How many category slots one label needs. */
export function labelStride(labelWidthPx: number, slotWidthPx: number, gapPx = LABEL_GAP_PX): number {
  if (slotWidthPx <= 0) return 1;
  return Math.max(1, Math.ceil((labelWidthPx + gapPx) / slotWidthPx));
}

/** Which labels show when only every stride-th does. */
export function labelStrideIndices(count: number, stride: number): number[] {
  const step = Math.max(1, Math.floor(stride));
  return Array.from({ length: Math.max(0, Math.ceil(count / step)) }, (_, i) => i * step);
}

/** The smallest stride at which the wrapped labels don't run into each other. */
export function fitLabelStride(labels: readonly string[], slotWidthPx: number, fontSize: number): number {
  if (slotWidthPx <= 0 || labels.length === 0) return 1;
  for (let stride = 1; stride < labels.length; stride++) {
    if (strideFits(labels, slotWidthPx, stride, fontSize)) return stride;
  }
  return labels.length;
}

/** True when flat labels crowd, and turned by 90 degrees all of them have room. */
function rotatedLabelsFit(labels: readonly string[], slotWidthPx: number, fontSize: number): boolean {
  if (slotWidthPx <= 0 || labels.length < 2) return false;
  if (strideFits(labels, slotWidthPx, 1, fontSize)) return false;
  const lineCount = Math.max(...labels.map((label) => wrapText(label, 0, fontSize).length));
  return labelStride(lineCount * fontSize * TICK_LINE_HEIGHT_EM, slotWidthPx, lineGapPx(fontSize)) === 1;
}

/** In degrees. A stored rotation wins, 0 too; otherwise labels turn when that makes room for them. */
export function categoryLabelRotation(
  storedRotation: number | undefined,
  labels: readonly string[],
  slotWidthPx: number,
  fontSize: number,
): 0 | 90 | 270 {
  if (storedRotation === 0 || storedRotation === 90 || storedRotation === 270) return storedRotation;
  return rotatedLabelsFit(labels, slotWidthPx, fontSize) ? 90 : 0;
}

/** Distance from the ticks of a category axis above the plot to its labels; larger for letters with descenders. */
export function topAxisTickPadding(labels: readonly string[], fontSize: number): number {
  return labels.some((label) => DESCENDING_CHARACTERS.test(label)) ? 4 + Math.ceil(fontSize * 0.25) : 4;
}

/** Holds on to the previous wrap width while the width changes little, so that labels don't flicker. */
export function snapWrapWidth(widthPx: number, previousPx: number | undefined): number {
  const snapped = Math.round(widthPx / WRAP_WIDTH_STEP_PX) * WRAP_WIDTH_STEP_PX;
  if (previousPx !== undefined && Math.abs(snapped - previousPx) <= WRAP_WIDTH_STEP_PX) return previousPx;
  return snapped;
}

/**
 * The lines of each category label; none for a label left out by the stride. The neighbours of a label
 * with a word wider than its room are wrapped narrower, so that the word can reach into their slots.
 */
export function wrapCategoryLabels(
  labels: readonly string[],
  slotWidthPx: number,
  stride: number,
  fontSize: number,
  previousWrapWidthPx?: number,
  splitLongWords = false,
): string[][] {
  const spanPx = slotWidthPx * stride;
  const wrapWidthPx = Math.min(
    snapWrapWidth(spanPx, previousWrapWidthPx),
    Math.max(0.01, spanPx - LABEL_GAP_PX),
  );
  const shown = labelStrideIndices(labels.length, stride);
  const lines: string[][] = labels.map(() => []);
  for (const i of shown) lines[i] = wrapText(labels[i], wrapWidthPx, fontSize, splitLongWords);
  if (splitLongWords) return lines;

  for (const [i, allowancePx] of neighbourAllowances(labels, lines, shown, slotWidthPx, spanPx, fontSize)) {
    if (widestLineWidth(lines[i], fontSize) > allowancePx) {
      lines[i] = wrapText(labels[i], Math.max(0.01, allowancePx), fontSize);
    }
  }
  return lines;
}

/** The room left to each label that stands beside a too wide one. */
function neighbourAllowances(
  labels: readonly string[],
  lines: readonly string[][],
  shown: readonly number[],
  slotWidthPx: number,
  spanPx: number,
  fontSize: number,
): Map<number, number> {
  const allowances = new Map<number, number>();
  const tooWide = shown.map((i) => isTooWide(labels[i], spanPx, fontSize));
  for (let k = 1; k < shown.length; k++) {
    if (tooWide[k - 1] === tooWide[k]) continue;
    const left = shown[k - 1];
    const right = shown[k];
    const [wide, narrow] = tooWide[k] ? [right, left] : [left, right];
    const distancePx = slotWidthPx * (right - left);
    const allowancePx = 2 * (distancePx - LABEL_GAP_PX) - widestLineWidth(lines[wide], fontSize);
    allowances.set(narrow, Math.min(allowances.get(narrow) ?? Number.POSITIVE_INFINITY, allowancePx));
  }
  return allowances;
}

function strideFits(
  labels: readonly string[],
  slotWidthPx: number,
  stride: number,
  fontSize: number,
): boolean {
  const spanPx = slotWidthPx * stride;
  const shown = labelStrideIndices(labels.length, stride);
  const tooWide = shown.map((i) => isTooWide(labels[i], spanPx, fontSize));
  if (tooWide[0] || tooWide.at(-1)) return false;
  if (!tooWide.includes(true)) return true;

  const lines = wrapCategoryLabels(labels, slotWidthPx, stride, fontSize);
  const widths = shown.map((i) => widestLineWidth(lines[i], fontSize));
  return shown.every((index, k) => {
    if (k === 0 || !(tooWide[k - 1] || tooWide[k])) return true;
    const distancePx = slotWidthPx * (index - shown[k - 1]);
    return (widths[k - 1] + widths[k]) / 2 + LABEL_GAP_PX <= distancePx;
  });
}

function isTooWide(label: string, spanPx: number, fontSize: number): boolean {
  return widestWordWidth(label, fontSize) + LABEL_GAP_PX > spanPx;
}
