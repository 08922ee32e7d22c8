import { LABEL_GAP_PX, TICK_LINE_HEIGHT_EM } from "../../kernel/text/categoryLabels";
import { wrapWithEllipsis } from "../../kernel/text/ellipsis";
import { widestLineWidth, widestWordWidth, wrapText } from "../../kernel/text/textMeasure";
import { packVertically } from "../labels/packVertically";
import { categoryNames, MOST_BEFORE_CUTS, measuringNames, mostDepthPx } from "./categoryNames";
import { mekkoColumnsBetween } from "./mekkoColumns";
import { memoByLength } from "./memoByModel";
import type { RenderModel } from "./renderModel";
import { fontSizesToTry } from "./smallText";

/** The names under the columns of a mekko chart, each of which has a width of its own. */
export interface MekkoNameLayout {
  fontSize: number;
  names: readonly MekkoName[];
  /** How far they reach down. */
  depthPx: number;
}

export interface MekkoName {
  index: number;
  /** The middle, from the left edge of the plot. */
  x: number;
  lines: readonly string[];
  /** By 90 degrees, as its column is too thin. */
  isTurned: boolean;
}

/** Names under thin columns may stand this far beside them. */
const MOST_DRIFT_PX = 14;

/** Where more names than this are turned, the others are, too. */
const MOST_TURNED_SHARE = 0.34;

/** Side by side, each in the width of its column or of what its neighbours leave. Those without room there are turned. */
export const layoutMekkoNames = memoByLength((model, plotWidthPx) =>
  measuringNames(model, () => fitNames(model, plotWidthPx)),
);

function fitNames(model: RenderModel, plotWidthPx: number): MekkoNameLayout {
  const names = categoryNames(model);
  const columns = mekkoColumnsBetween(model, 0, plotWidthPx)
    .map(({ x, width }, index) => ({ index, name: names[index], x: x + width / 2, width }))
    .filter(({ name, width }) => name !== "" && width > 0);
  const sizes = fontSizesToTry(model, model.spec.axes?.x?.labels?.style);
  const readable = sizes.slice(0, 3);
  const usual = sideBySide(columns, sizes[0], mostDepthPx(model));
  if (usual) return usual;
  const turned = (fontSize: number, splitsWords = false, share?: number, named = columns) =>
    turnedNames(named, fontSize, { plotWidthPx, mostPx: mostDepthPx(model, share), splitsWords });
  return (
    sizes.map((size) => turned(size)).find(({ isComplete }) => isComplete) ??
    readable.map((size) => turned(size, true)).find(({ isComplete }) => isComplete) ??
    sizes.map((size) => turned(size, true, MOST_BEFORE_CUTS)).find(({ isComplete }) => isComplete) ??
    turned(sizes[sizes.length - 1], false, MOST_BEFORE_CUTS, widestColumns(columns, sizes, plotWidthPx))
  );
}

/** As many columns as have room for a turned name each. */
function widestColumns(columns: readonly NamedColumn[], sizes: readonly number[], plotWidthPx: number) {
  const count = Math.floor(plotWidthPx / (TICK_LINE_HEIGHT_EM * sizes[sizes.length - 1]));
  const widestFirst = columns.toSorted((a, b) => b.width - a.width);
  return widestFirst.slice(0, Math.max(1, count)).sort((a, b) => a.index - b.index);
}

interface NamedColumn {
  index: number;
  name: string;
  /** The middle. */
  x: number;
  width: number;
}

function sideBySide(
  columns: readonly NamedColumn[],
  fontSize: number,
  mostPx: number,
): MekkoNameLayout | undefined {
  const names = columns.map(({ index, name, x, width }) => {
    const roomPx = Math.max(width - 2 * LABEL_GAP_PX, widestWordWidth(name, fontSize));
    const lines = wrapText(name, roomPx, fontSize);
    const takenPx = widestLineWidth(lines, fontSize) + 2 * LABEL_GAP_PX;
    return { index, name, x, lines, isTurned: false, takenPx, overhangPx: takenPx - width };
  });
  const places = () =>
    packVertically(
      names.map(({ x, takenPx }) => ({ wantedCentre: x, height: takenPx })),
      0,
      Number.NEGATIVE_INFINITY,
      Number.POSITIVE_INFINITY,
    );
  for (let turnedCount = 0; !areNear(places(), columns); turnedCount++) {
    const widest = names.reduce((most, name) => (name.overhangPx > most.overhangPx ? name : most));
    const isWhole = widestLineWidth([widest.name], fontSize) <= mostPx;
    if (widest.isTurned || !isWhole || turnedCount >= MOST_TURNED_SHARE * names.length) return undefined;
    const takenPx = TICK_LINE_HEIGHT_EM * fontSize;
    Object.assign(widest, { isTurned: true, lines: [widest.name], takenPx, overhangPx: 0 });
  }
  const depths = names.map(({ name, lines, isTurned }) =>
    isTurned ? widestLineWidth([name], fontSize) : 1.2 * fontSize * lines.length,
  );
  const placed = places().map((x, i) => ({ ...names[i], x }));
  return { fontSize, names: placed, depthPx: Math.max(1.2 * fontSize, ...depths) };
}

const areNear = (places: readonly number[], columns: readonly NamedColumn[]) =>
  columns.every(({ x }, i) => Math.abs(places[i] - x) <= MOST_DRIFT_PX);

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
  return {
    fontSize,
    names: columns.map(({ index }, i) => ({ index, x: places[i], lines: blocks[i].lines, isTurned: true })),
    depthPx: widestLineWidth(lines, fontSize),
    isComplete: areNear(places, columns) && !lines.some((line) => line.endsWith("…")),
  };
}
