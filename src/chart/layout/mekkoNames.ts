import { LABEL_GAP_PX, TICK_LINE_HEIGHT_EM } from "../../kernel/text/categoryLabels";
import { wrapWithEllipsis } from "../../kernel/text/ellipsis";
import { widestLineWidth, widestWordWidth, wrapText } from "../../kernel/text/textMeasure";
import { packVertically } from "../labels/packVertically";
import { smallerFontSizes } from "../textDefaults";
import { axisLabelFontSize } from "./axisParts";
import { categoryNames, MOST_BEFORE_CUTS, mostDepthPx } from "./categoryNames";
import { mekkoColumnsBetween } from "./mekkoColumns";
import { memoByLength } from "./memoByModel";
import type { RenderModel } from "./renderModel";

/** The names under the columns of a mekko chart, each of which has a width of its own. */
export interface MekkoNameLayout {
  fontSize: number;
  /** Names are turned by 90 degrees because they don't fit side by side. */
  isTurned: boolean;
  names: readonly MekkoName[];
  /** How far they reach down. */
  depthPx: number;
}

export interface MekkoName {
  index: number;
  /** The middle, from the left edge of the plot. */
  x: number;
  lines: readonly string[];
}

/** Names under thin columns may stand this far beside them. */
const MOST_DRIFT_PX = 14;

/** Side by side, each in the width of its column or of what its neighbours leave, or turned where that is too narrow. */
export const layoutMekkoNames = memoByLength(fitNames);

function fitNames(model: RenderModel, plotWidthPx: number): MekkoNameLayout {
  const names = categoryNames(model);
  const columns = mekkoColumnsBetween(model, 0, plotWidthPx)
    .map(({ x, width }, index) => ({ index, name: names[index], x: x + width / 2, width }))
    .filter(({ name, width }) => name !== "" && width > 0);
  const sizes = smallerFontSizes(axisLabelFontSize(model.spec.axes?.x));
  const readable = sizes.slice(0, 3);
  for (const fontSize of readable) {
    const layout = sideBySide(columns, fontSize);
    if (layout) return layout;
  }
  const turned = (fontSize: number, splitsWords = false, share?: number) =>
    turnedNames(columns, fontSize, { plotWidthPx, mostPx: mostDepthPx(model, share), splitsWords });
  return (
    sizes.map((size) => turned(size)).find(({ isComplete }) => isComplete) ??
    readable.map((size) => turned(size, true)).find(({ isComplete }) => isComplete) ??
    sizes.map((size) => turned(size, true, MOST_BEFORE_CUTS)).find(({ isComplete }) => isComplete) ??
    turned(sizes[sizes.length - 1], false, MOST_BEFORE_CUTS)
  );
}

interface NamedColumn {
  index: number;
  name: string;
  /** The middle. */
  x: number;
  width: number;
}

function sideBySide(columns: readonly NamedColumn[], fontSize: number): MekkoNameLayout | undefined {
  const names = columns.map(({ index, name, x, width }) => {
    const roomPx = Math.max(width - 2 * LABEL_GAP_PX, widestWordWidth(name, fontSize));
    const lines = wrapText(name, roomPx, fontSize);
    return { index, x, lines, width: widestLineWidth(lines, fontSize) };
  });
  const touch = names.some((name, i) => {
    const before = names[i - 1];
    return before && name.x - before.x < (name.width + before.width) / 2 + LABEL_GAP_PX;
  });
  if (touch) return undefined;
  const lineCount = Math.max(1, ...names.map(({ lines }) => lines.length));
  return { fontSize, isTurned: false, names, depthPx: 1.2 * fontSize * lineCount };
}

interface TurnedRoom {
  plotWidthPx: number;
  /** For each line. */
  mostPx: number;
  splitsWords: boolean;
}

/** Turned names, in as many lines as fit the width of a column. */
function turnedNames(
  columns: readonly NamedColumn[],
  fontSize: number,
  { plotWidthPx, mostPx, splitsWords }: TurnedRoom,
): MekkoNameLayout & { isComplete: boolean } {
  const lineHeightPx = TICK_LINE_HEIGHT_EM * fontSize;
  const blocks = columns.map(({ name, x, width }) => {
    const mostLineCount = Math.max(1, Math.floor(width / lineHeightPx));
    const whole = wrapText(name, mostPx, fontSize, splitsWords);
    const fits = splitsWords && whole.length <= mostLineCount;
    const lines = fits ? whole : wrapWithEllipsis(name, mostPx, fontSize, mostLineCount);
    return { lines, height: lines.length * lineHeightPx, wantedCentre: x };
  });
  const places = packVertically(blocks, 0, 0, plotWidthPx);
  const lines = blocks.flatMap((block) => block.lines);
  const isNear = columns.every(({ x }, i) => Math.abs(places[i] - x) <= MOST_DRIFT_PX);
  return {
    fontSize,
    isTurned: true,
    names: columns.map(({ index }, i) => ({ index, x: places[i], lines: blocks[i].lines })),
    depthPx: widestLineWidth(lines, fontSize),
    isComplete: isNear && !lines.some((line) => line.endsWith("…")),
  };
}
