/*
 * Fits the title, details and side texts of one row into its share of the height. The item holds
 * the texts as cut, and its height is that of the cut texts, whereas its overflow is measured on
 * what the uncut texts want. So a layout can be drawn even when the scale turns out too large.
 */
import type { ListFrame, PlacedSideColumn } from "./agendaListFrame";
import { type AgendaMetrics, detailLineHeight, titleLineHeight } from "./agendaMetrics";
import type { AgendaPlan, AgendaRowPlan } from "./agendaPlan";
import { fitRowTexts, type RowTexts, shrinkingWordExcess, TOLERANCE } from "./agendaRowTexts";
import { agendaCellText, cellLines, scaledTextStyle } from "./agendaText";

/** The texts of one row of a list, cut to the room it has. */
export interface ListItem extends RowTexts {
  row: AgendaRowPlan;
  indent: number;
  firstLineHeight: number;
  sideLines: { side: PlacedSideColumn; lines: string[] }[];
  height: number;
  /** By how many px the texts exceed their room; they are cut by as much. */
  overflow: number;
}

/** Distance between a title and its details, in px at full size. */
export const DETAIL_GAP = 3;

export function fitListItem(
  plan: AgendaPlan,
  metrics: AgendaMetrics,
  frame: ListFrame,
  row: AgendaRowPlan,
): ListItem {
  const { scale } = metrics;
  const title = scaledTextStyle(row.title, scale);
  const isChapter = row.level === 1;
  const indent = (row.level - 1) * metrics.indent;
  const width = Math.max(0, frame.titleWidth - indent);
  const firstLineHeight = Math.max(
    titleLineHeight(title),
    isChapter && plan.hasMarkers ? metrics.markerHeight : 0,
  );
  // The gaps come off here, as the shares of all rows together make up the whole slot.
  const room = row.sizeFactor * frame.chapterHeight - (isChapter ? frame.groupGap : metrics.itemGap);
  const { texts, wantedBelow } = fitRowTexts(plan, scale, row, {
    titleWidth: width,
    detailWidth: width,
    heightBelow: room - firstLineHeight,
    columns: plan.columns.below,
    detailGap: DETAIL_GAP * scale,
    maxDetailLines: 3,
  });

  const lineHeight = detailLineHeight(texts.detail);
  // With room 80, a first line of 35 and detail lines of 18.2, two more lines fit, so 3 are kept
  // and end at 71.4. Five lines wanted would need 107.8, an overflow of 27.8. One line stays even
  // without room.
  const mostSideLines = Math.max(1, 1 + Math.floor((room + TOLERANCE - firstLineHeight) / lineHeight));
  const allSideLines = frame.sides.map(({ column }) =>
    cellLines(agendaCellText(plan.table, row.index, column)),
  );
  const longestSide = Math.max(1, ...allSideLines.map((lines) => lines.length));
  const sideHeight = (count: number) => firstLineHeight + (count - 1) * lineHeight;
  // Less than two title sizes of width counts as no fit at all, however much height is free.
  const isTooNarrow = width < 2 * title.size - TOLERANCE;
  return {
    ...texts,
    row,
    indent,
    firstLineHeight,
    sideLines: frame.sides.map((side, i) => ({ side, lines: allSideLines[i].slice(0, mostSideLines) })),
    height: Math.max(firstLineHeight + texts.heightBelow, sideHeight(Math.min(longestSide, mostSideLines))),
    overflow: isTooNarrow
      ? Number.POSITIVE_INFINITY
      : Math.max(
          firstLineHeight + wantedBelow - room,
          sideHeight(longestSide) - room,
          shrinkingWordExcess(row, title, width, scale),
        ),
  };
}
