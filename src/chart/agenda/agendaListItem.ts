import { widestWordWidth } from "../../kernel/text/textMeasure";
import type { ListFrame, PlacedSideColumn } from "./agendaListFrame";
import { type AgendaMetrics, detailLineHeight, titleLineHeight } from "./agendaMetrics";
import type { AgendaPlan, AgendaRowPlan } from "./agendaPlan";
import {
  type AgendaTextStyle,
  agendaCellText,
  agendaTitleLines,
  cellLines,
  type DetailLine,
  effectiveFontSize,
  firstDetailLines,
  scaledTextStyle,
} from "./agendaText";

/** The texts of one row of a list, cut to the room it has. */
export interface ListItem {
  row: AgendaRowPlan;
  title: AgendaTextStyle;
  detail: AgendaTextStyle;
  indent: number;
  firstLineHeight: number;
  titleLines: string[];
  detailLines: DetailLine[];
  sideLines: { side: PlacedSideColumn; lines: string[] }[];
  /** Of title and details. */
  contentHeight: number;
  height: number;
  /** By how many px the texts lack room before they are cut. */
  overflow: number;
}

/** From a title to its details, in px at full size. */
export const DETAIL_GAP = 3;
/** Below this scale words are split rather than set smaller still. */
export const WHOLE_WORDS_SCALE = 0.6;

const MAX_DETAIL_LINES = 3;
const MAX_TITLE_LINES = 8;
const TOLERANCE = 0.01;

export function fitListItem(
  plan: AgendaPlan,
  metrics: AgendaMetrics,
  frame: ListFrame,
  row: AgendaRowPlan,
): ListItem {
  const { scale } = metrics;
  const title = scaledTextStyle(row.title, scale);
  const detail = scaledTextStyle(row.detail, scale);
  const titleHeight = titleLineHeight(title);
  const detailHeight = detailLineHeight(detail);
  const detailGap = DETAIL_GAP * scale;
  const indent = (row.level - 1) * metrics.indent;
  const width = Math.max(0, frame.titleWidth - indent);
  const isChapter = row.level === 1;
  const firstLineHeight = Math.max(titleHeight, isChapter && plan.hasMarkers ? metrics.markerHeight : 0);
  const share = row.sizeFactor * frame.chapterHeight;
  const gap = isChapter ? frame.groupGap : metrics.itemGap;
  const room = Math.max(0, share - gap);

  const detailLinesWithin = (most: number) =>
    firstDetailLines(plan.table, row.index, plan.columns.below, width, detail, most);
  const heightOf = (lines: readonly DetailLine[]) =>
    lines.length > 0 ? detailGap + lines.length * detailHeight : 0;
  const sideHeight = (count: number) => firstLineHeight + (Math.max(1, count) - 1) * detailHeight;

  let detailLines = detailLinesWithin(MAX_DETAIL_LINES);
  const sideLines = frame.sides.map((side) => ({
    side,
    lines: cellLines(agendaCellText(plan.table, row.index, side.column)),
  }));
  const longestSide = Math.max(0, ...sideLines.map(({ lines }) => lines.length));
  let overflow = Math.max(firstLineHeight + heightOf(detailLines), sideHeight(longestSide)) + gap - share;
  if (width < 2 * title.size - TOLERANCE) overflow = Number.POSITIVE_INFINITY;
  const wordExcess = widestWordWidth(row.name, effectiveFontSize(title)) - width;
  if (scale > WHOLE_WORDS_SCALE && wordExcess > 0) overflow = Math.max(overflow, wordExcess + 2 * TOLERANCE);

  if (firstLineHeight + heightOf(detailLines) > room) {
    const fitting = Math.floor((room - firstLineHeight - detailGap) / detailHeight);
    detailLines = detailLinesWithin(Math.min(MAX_DETAIL_LINES, fitting));
  }
  const left = room + TOLERANCE - firstLineHeight;
  const keptSideLines = Math.max(1, Math.floor(left / detailHeight) + 1);
  const extraTitleLines = Math.max(0, Math.floor((left - heightOf(detailLines)) / titleHeight));
  const titleLines = agendaTitleLines(
    row.name,
    width,
    effectiveFontSize(title),
    Math.min(MAX_TITLE_LINES, 1 + extraTitleLines),
  );
  const contentHeight = firstLineHeight + (titleLines.length - 1) * titleHeight + heightOf(detailLines);
  return {
    row,
    title,
    detail,
    indent,
    firstLineHeight,
    titleLines,
    detailLines,
    sideLines: sideLines.map(({ side, lines }) => ({ side, lines: lines.slice(0, keptSideLines) })),
    contentHeight,
    height: Math.max(contentHeight, sideHeight(Math.min(longestSide, keptSideLines))),
    overflow,
  };
}
