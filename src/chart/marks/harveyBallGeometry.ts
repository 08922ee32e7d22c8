import { clamp } from "../../base/clamp";
import type { ChartSpec, HarveyBallSpec, Table, TextStyle } from "../../kernel/model/chartModel";
import { wrapWithEllipsis } from "../../kernel/text/ellipsis";
import { minHyphenWidth, wrapText } from "../../kernel/text/textMeasure";
import { captionBlockHeight, footnoteBlockHeight } from "../layout/captionLayout";
import type { Viewport } from "../layout/renderModel";
import { lineHeightPx } from "../textDefaults";

// How large the balls of a Harvey-ball chart are, where they stand, and how a filled ball is drawn.

/** The empty part of a ball. */
export const BALL_BACKGROUND = "#E2E8F0";
const HARVEY_DEFAULT_FILL = "#1E3A8A";
const DEFAULT_STROKE = "#1E3A8A";
const DEFAULT_STROKE_WIDTH = 1.6;
/** Distance between neighbouring balls. */
const HARVEY_DEFAULT_GAP_PX = 12;
/** Around the grid, on every side. */
export const HARVEY_MARGIN_PX = 12;
/** Distance between the names and the balls. */
export const HARVEY_LABEL_GAP_PX = 10;

/** Distance between the names of neighbouring columns. */
const NAME_GAP_PX = 3;
/** How much wider half bold letters are than estimated. */
const BOLD_RATIO = 1.1;

const MIN_BALL_PX = 8;
const MAX_BALL_PX = 400;
/** Longer row names are wrapped. */
const MAX_ROW_NAME_EM = 14;
/** Names take at most this share of the chart's width, and in low rows at most the second. */
const NAMES_SHARE = 0.45;
const MOST_NAMES_SHARE = 0.58;

export interface HarveyFontSizes {
  row: number;
  column: number;
}

const DEFAULT_FONT_SIZES: HarveyFontSizes = { row: 12, column: 11 };

/** The room around a grid of balls, and the largest diameter that fits into it. */
export interface HarveyBallFit {
  rowCount: number;
  columnCount: number;
  gap: number;
  /** Room for the row names, and for the column names; 0 when they are hidden. */
  leftGutter: number;
  topGutter: number;
  rowNames: string[][];
  columnNames: string[][];
  diameter: number;
}

/** The value that fills a ball; without one of its own, a chart takes the largest of its values. */
export function fullBallValue(spec: HarveyBallSpec | undefined, values: readonly number[]): number {
  const own = spec?.maxOverride;
  if (typeof own === "number" && own > 0) return own;
  const largest = values.reduce((most, value) => (Number.isFinite(value) ? Math.max(most, value) : most), 0);
  return largest > 0 ? largest : 1;
}

export function fitHarveyBalls(
  size: Viewport,
  spec: HarveyBallSpec | undefined,
  table: Table,
  fontSizes = DEFAULT_FONT_SIZES,
): HarveyBallFit {
  const headPx = spec?.showXAxis === false ? 0 : columnNameHeight(1, fontSizes.column) + HARVEY_LABEL_GAP_PX;
  const rowPx = (size.height - 2 * HARVEY_MARGIN_PX - headPx) / Math.max(1, table.series.length);
  const grid = rowGrid(spec, table, fontSizes.row, rowPx, size.width);
  const { rowCount, columnCount, gap, leftGutter } = grid;
  const across = (size.width - 2 * HARVEY_MARGIN_PX - leftGutter - gap * (columnCount - 1)) / columnCount;
  // Balls of a fixed size stand apart as far as they need, even where the chart is too narrow for them.
  const columnPx = Math.max(across, fixedDiameter(spec) ?? 0) + gap;
  const columns = columnHeads(spec, table, fontSizes.column, columnPx - NAME_GAP_PX);
  const down = (size.height - 2 * HARVEY_MARGIN_PX - columns.topGutter - gap * (rowCount - 1)) / rowCount;
  return {
    ...grid,
    ...columns,
    diameter: clamp(Math.min(across, down), MIN_BALL_PX, MAX_BALL_PX),
  };
}

/** The size of a chart around balls of fixed size; nothing when they follow the chart. */
export function harveyBallFrameSize(spec: ChartSpec, table: Table): Viewport | undefined {
  const diameter = fixedDiameter(spec.harveyBall);
  if (diameter === undefined) return undefined;
  const fontSizes = harveyFontSizes(spec);
  const { rowCount, columnCount, gap, leftGutter } = rowGrid(
    spec.harveyBall,
    table,
    fontSizes.row,
    diameter + harveyGap(spec.harveyBall),
  );
  const { topGutter } = columnHeads(spec.harveyBall, table, fontSizes.column, diameter + gap - NAME_GAP_PX);
  const width = 2 * HARVEY_MARGIN_PX + leftGutter + columnCount * diameter + gap * (columnCount - 1);
  const height =
    Math.max(HARVEY_MARGIN_PX, captionBlockHeight(spec, width)) +
    Math.max(HARVEY_MARGIN_PX, footnoteBlockHeight(spec, width)) +
    topGutter +
    rowCount * diameter +
    gap * (rowCount - 1);
  return { width, height };
}

/** How a ball is painted: as set for itself, else for all balls. `key` is its row, a colon and its column. */
export function harveyBallPaint(spec: HarveyBallSpec | undefined, key: string) {
  const own = spec?.cellStyles?.[key];
  return {
    fill: own?.fill ?? spec?.defaultFill ?? HARVEY_DEFAULT_FILL,
    stroke: own?.stroke ?? spec?.defaultStroke ?? DEFAULT_STROKE,
    strokeWidth: own?.strokeWidth ?? spec?.defaultStrokeWidth ?? DEFAULT_STROKE_WIDTH,
  };
}

/** The diameter as drawn: the chart's own, else the fitted one. */
export const harveyBallSize = (spec: HarveyBallSpec | undefined, fit: Pick<HarveyBallFit, "diameter">) =>
  fixedDiameter(spec) ?? fit.diameter;

/**
 * Start of the first of `count` items along a length, and the step to the next. They are spread from end to end;
 * without enough room they keep the gap and overflow on both ends.
 */
export function harveyBallSpacing(length: number, count: number, size: number, gap: number) {
  const step = count > 1 ? Math.max((length - size) / (count - 1), size + gap) : 0;
  return { start: (length - (size + step * Math.max(0, count - 1))) / 2, step };
}

/** The filled part of a ball, clockwise from the top; empty for a ball without one. */
export function harveyFillPath(cx: number, cy: number, r: number, fraction: number): string {
  if (!(fraction > 0.001)) return "";
  return fraction >= 0.999 ? harveyCirclePath(cx, cy, r) : harveyWedgePath(cx, cy, r, fraction);
}

export function harveyWedgePath(cx: number, cy: number, r: number, fraction: number): string {
  const angle = fraction * 2 * Math.PI;
  const end = `${cx + r * Math.sin(angle)},${cy - r * Math.cos(angle)}`;
  return `M${cx},${cy}L${cx},${cy - r}A${r},${r} 0 ${fraction > 0.5 ? 1 : 0} 1 ${end}Z`;
}

export const harveyCirclePath = (cx: number, cy: number, r: number) =>
  `M${cx - r},${cy}a${r},${r} 0 1 0 ${2 * r},0a${r},${r} 0 1 0 ${-2 * r},0Z`;

/** Row names take the text style of the y axis, column names that of the x axis. */
export const harveyFontSizes = ({ axes }: ChartSpec): HarveyFontSizes => ({
  row: clampLabelFontSize(axes?.y?.labels?.style?.fontSize, DEFAULT_FONT_SIZES.row),
  column: clampLabelFontSize(axes?.x?.labels?.style?.fontSize, DEFAULT_FONT_SIZES.column),
});

export const clampLabelFontSize = (size: number | undefined, fallback: number) =>
  isPositive(size) ? clamp(size, 6, 72) : fallback;

/** Names are half bold unless their style says otherwise. */
export function fontWeightValue(weight: TextStyle["fontWeight"]): number {
  if (weight === "bold") return 700;
  return weight === "normal" ? 400 : 600;
}

const harveyGap = ({ gapPx }: HarveyBallSpec = {}) =>
  gapPx !== undefined && Number.isFinite(gapPx) ? Math.max(0, gapPx) : HARVEY_DEFAULT_GAP_PX;

/** Row names are wrapped as far as the rows are high enough, then they get wider, then they are cut. */
function rowHeads({ series }: Table, fontSize: number, rowPx: number, chartPx?: number): string[][] {
  const longPx = MAX_ROW_NAME_EM * fontSize;
  const sharePx = chartPx === undefined ? longPx : NAMES_SHARE * chartPx;
  const mostPx =
    chartPx === undefined ? longPx : Math.max(sharePx, Math.min(longPx, MOST_NAMES_SHARE * chartPx));
  const lineCount = Math.max(1, Math.floor(rowPx / lineHeightPx(fontSize)));
  const usual = series.map(({ name }) => wrapText(name, Math.min(longPx, sharePx), fontSize, true));
  if (usual.every(({ length }) => length <= lineCount)) return usual;
  return series.map(({ name }) => wrapWithEllipsis(name, mostPx, fontSize, lineCount, true));
}

function rowGrid(
  spec: HarveyBallSpec | undefined,
  table: Table,
  fontSize: number,
  rowPx: number,
  chartPx?: number,
) {
  const rowNames = spec?.showYAxis === false ? [] : rowHeads(table, fontSize, rowPx, chartPx);
  return {
    rowCount: Math.max(1, table.series.length),
    columnCount: Math.max(1, table.categories.length),
    gap: harveyGap(spec),
    rowNames,
    leftGutter:
      spec?.showYAxis === false ? 0 : maxLabelWidth(rowNames.flat(), fontSize) + HARVEY_LABEL_GAP_PX,
  };
}

/** Column names, wrapped to the room that each column has. */
function columnHeads(spec: HarveyBallSpec | undefined, table: Table, fontSize: number, roomPx: number) {
  if (spec?.showXAxis === false) return { columnNames: [], topGutter: 0 };
  const width = Math.max(roomPx / BOLD_RATIO, minHyphenWidth(fontSize));
  const columnNames = table.categories.map((name) => wrapText(name, width, fontSize, true));
  const lineCount = Math.max(1, ...columnNames.map((lines) => lines.length));
  return {
    columnNames,
    topGutter: columnNameHeight(lineCount, fontSize) + HARVEY_LABEL_GAP_PX,
  };
}

export const columnNameHeight = (lineCount: number, fontSize: number) =>
  Math.ceil(1.4 * fontSize) + (lineCount - 1) * lineHeightPx(fontSize);

/** A quick estimate, as the names only need room. */
const maxLabelWidth = (texts: readonly string[], fontSize: number) =>
  texts.reduce(
    (widest, { length }) =>
      length > 0 ? Math.max(widest, 0.5 * fontSize, 0.55 * fontSize * length) : widest,
    0,
  );

const fixedDiameter = (spec: HarveyBallSpec | undefined) =>
  isPositive(spec?.ballPx) ? clamp(spec.ballPx, MIN_BALL_PX, MAX_BALL_PX) : undefined;

const isPositive = (value: number | undefined): value is number =>
  typeof value === "number" && Number.isFinite(value) && value > 0;
