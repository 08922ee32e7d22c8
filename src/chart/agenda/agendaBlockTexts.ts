import { type AgendaMetrics, detailLineHeight, titleLineHeight } from "./agendaMetrics";
import type { AgendaGroupPlan, AgendaPlan, AgendaRowPlan } from "./agendaPlan";
import {
  fitRowTexts,
  type RowTexts,
  shrinkingWordExcess,
  TOLERANCE,
  WHOLE_TITLES_SCALE,
  wordExcess,
} from "./agendaRowTexts";
import {
  type AgendaTextStyle,
  agendaCellText,
  agendaTextWidth,
  agendaTitleLines,
  cellLines,
  type DetailLine,
  effectiveFontSize,
  scaledDetailStyle,
  scaledTextStyle,
} from "./agendaText";

/** Measures that all blocks share, in px. */
export interface BlockFrame {
  height: number;
  /** The band over the titles that holds the chapter numbers; 0 without one. */
  bandHeight: number;
  headNumber: AgendaTextStyle;
  /** Distance between a title, its details and the rows below them. */
  textGap: number;
}

/** The texts of one block, cut to the room it has. */
export interface BlockTexts {
  /** Distance between the edges of the block and its texts. */
  inset: number;
  /** Height from the inset to the first title. */
  headRoom: number;
  head?: BlockHead;
  subs: BlockSub[];
  /** How many px of height or width the texts lack; 0 or less when they fit. */
  overflow: number;
}

export interface BlockHead extends RowTexts {
  row: AgendaRowPlan;
  /** Room for a bullet before the title. */
  indent: number;
  page?: DetailLine;
}

export interface BlockSub {
  row: AgendaRowPlan;
  title: AgendaTextStyle;
  detail: AgendaTextStyle;
  indent: number;
  titleLines: string[];
  /** The line below the title: the row's cells, and its page at the right. */
  meta?: DetailLine;
  page?: DetailLine;
}

const MAX_SUB_LINES = 6;

export function fitBlockTexts(
  plan: AgendaPlan,
  metrics: AgendaMetrics,
  frame: BlockFrame,
  { rows }: AgendaGroupPlan,
  width: number,
): BlockTexts {
  const inset = Math.min(plan.hasBoxes ? metrics.boxInset : 16 * metrics.scale, 0.1 * width);
  const innerWidth = Math.max(2 * metrics.title.size, width - 2 * inset);
  const headRoom = frame.bandHeight > 0 ? frame.bandHeight + 0.75 * inset : 0;
  const headRow = rows[0].level === 1 ? rows[0] : undefined;
  const headIndent = headRow && plan.numbering === "bullet" ? metrics.indent : 0;

  const subs = rows
    .slice(headRow ? 1 : 0)
    .map((row) => fitSub(metrics, row, headIndent + (row.level - 1) * metrics.indent, innerWidth));
  const subGaps = subs.length > 0 ? (subs.length - 1) * metrics.itemGap + (headRow ? frame.textGap : 0) : 0;
  const subHeight = subs.reduce((sum, { title }) => sum + titleLineHeight(title), subGaps);
  const room = frame.height - 2 * inset - headRoom - subHeight;
  const head = headRow && fitHead(plan, metrics, frame, headRow, headIndent, innerWidth, room);
  return {
    inset,
    headRoom,
    head: head?.texts,
    subs: fillSubs(plan, subs, head ? head.roomLeft : room),
    overflow: Math.max(
      (head ? head.overflow : -room) + subs.reduce((sum, { missingHeight }) => sum + missingHeight, 0),
      ...subs.map(({ missingWidth }) => missingWidth),
    ),
  };
}

/** `room` is the height for the chapter's own texts when every row below it has one line. */
function fitHead(
  plan: AgendaPlan,
  { scale, markerWidth }: AgendaMetrics,
  { textGap, bandHeight, headNumber }: BlockFrame,
  row: AgendaRowPlan,
  indent: number,
  innerWidth: number,
  room: number,
): { texts: BlockHead; roomLeft: number; overflow: number } {
  const title = scaledTextStyle(row.title, scale);
  const page = firstText(plan, row, plan.columns.page);
  const pageWidth = page
    ? agendaTextWidth(page.text, scaledDetailStyle(row.detail, row.title, scale)) + 16 * scale
    : 0;
  const width = Math.max(2 * title.size, innerWidth - indent);
  // Without a band the page stands beside the title.
  const titleWidth = bandHeight > 0 ? width : Math.max(2 * title.size, width - pageWidth);
  const heightBelow = room - titleLineHeight(title);
  const { texts, wantedBelow } = fitRowTexts(plan, scale, row, {
    titleWidth,
    detailWidth: width,
    heightBelow,
    columns: detailColumns(plan),
    detailGap: textGap,
    maxDetailLines: 4,
  });
  const numberWidth = row.marker?.isDrawn ? markerWidth : agendaTextWidth(row.number, headNumber);
  const bandWidth = bandHeight > 0 ? numberWidth + pageWidth : 0;
  const isTooNarrow = wordExcess(row, title, titleWidth) > 0 || bandWidth > innerWidth + TOLERANCE;
  return {
    texts: { ...texts, row, indent, page },
    roomLeft: heightBelow - texts.heightBelow,
    overflow: isTooNarrow ? Number.POSITIVE_INFINITY : wantedBelow - heightBelow,
  };
}

interface UnfilledSub extends BlockSub {
  /** Width of the title. */
  width: number;
  /**
   * How far the longest word exceeds the width, and the height of the title's further lines. Both are 0 once texts
   * can't shrink.
   */
  missingWidth: number;
  missingHeight: number;
}

/** Fits a sub-row with as many title lines as it needs. */
function fitSub(
  { scale }: AgendaMetrics,
  row: AgendaRowPlan,
  indent: number,
  innerWidth: number,
): UnfilledSub {
  const title = scaledTextStyle(row.title, scale);
  const width = Math.max(2 * title.size, innerWidth - indent);
  const titleLines = agendaTitleLines(row.name, width, effectiveFontSize(title), MAX_SUB_LINES);
  return {
    row,
    title,
    detail: scaledDetailStyle(row.detail, row.title, scale),
    indent,
    width,
    titleLines,
    missingWidth: shrinkingWordExcess(row, title, width, scale),
    missingHeight: scale > WHOLE_TITLES_SCALE ? (titleLines.length - 1) * titleLineHeight(title) : 0,
  };
}

/** Spends the room that is left: further title lines first, one row after the other, then the details. */
function fillSubs(plan: AgendaPlan, subs: readonly UnfilledSub[], room: number): BlockSub[] {
  const counts = subs.map(() => 1);
  let left = room + TOLERANCE;
  for (let round = 1; round < MAX_SUB_LINES; round++) {
    subs.forEach(({ title, titleLines }, i) => {
      const height = titleLineHeight(title);
      if (counts[i] >= titleLines.length || height > left) return;
      counts[i] += 1;
      left -= height;
    });
  }
  return subs.map((sub, i) => {
    const { row, title, detail, indent, width } = sub;
    const titleLines = agendaTitleLines(row.name, width, effectiveFontSize(title), counts[i]);
    const filled = { row, title, detail, indent, titleLines };
    const meta = metaText(plan, row);
    const page = firstText(plan, row, plan.columns.page);
    if (!(meta || page) || detailLineHeight(detail) > left) return filled;
    left -= detailLineHeight(detail);
    return { ...filled, meta, page };
  });
}

/** The first lines of a row's cells, as one text that belongs to the first of them. */
function metaText(plan: AgendaPlan, row: AgendaRowPlan): DetailLine | undefined {
  const parts = detailColumns(plan).flatMap((column) => firstText(plan, row, [column]) ?? []);
  return parts[0] && { column: parts[0].column, text: parts.map(({ text }) => text).join(" · ") };
}

function firstText(
  { table }: AgendaPlan,
  { index }: AgendaRowPlan,
  columns: readonly number[],
): DetailLine | undefined {
  for (const column of columns) {
    const [text] = cellLines(agendaCellText(table, index, column));
    if (text) return { column, text };
  }
  return undefined;
}

/** In a block every column but that of the pages stands below the title. */
const detailColumns = ({ columns }: AgendaPlan) =>
  [...columns.left, ...columns.below, ...columns.right].toSorted((a, b) => a - b);
