import { widestWordWidth } from "../../kernel/text/textMeasure";
import { detailLineHeight, titleLineHeight } from "./agendaMetrics";
import type { AgendaPlan, AgendaRowPlan } from "./agendaPlan";
import {
  type AgendaTextStyle,
  agendaTitleLines,
  type DetailLine,
  effectiveFontSize,
  firstDetailLines,
  scaledDetailStyle,
  scaledTextStyle,
} from "./agendaText";

/** A row's title and the details below it. */
export interface RowTexts {
  title: AgendaTextStyle;
  detail: AgendaTextStyle;
  titleLines: string[];
  detailLines: DetailLine[];
  /** Height of everything below the first line of the title. */
  heightBelow: number;
}

interface RowRoom {
  titleWidth: number;
  detailWidth: number;
  /** Height of everything below the first line of the title. */
  heightBelow: number;
  /** Table columns that stand below the title. */
  columns: readonly number[];
  detailGap: number;
  maxDetailLines: number;
}

/** Down to this scale texts are set smaller rather than that a title is cut or one of its words split. */
export const WHOLE_TITLES_SCALE = 0.6;
/** Sizes in px that differ by less are the same. */
export const TOLERANCE = 0.01;
const MAX_TITLE_LINES = 8;

/** Cuts the texts of a row to its room, the details first; `wantedBelow` is the height they would need. */
export function fitRowTexts(
  { table }: AgendaPlan,
  scale: number,
  row: AgendaRowPlan,
  room: RowRoom,
): { texts: RowTexts; wantedBelow: number } {
  const title = scaledTextStyle(row.title, scale);
  const detail = scaledDetailStyle(row.detail, row.title, scale);
  const titleHeight = titleLineHeight(title);
  const detailHeight = detailLineHeight(detail);
  const titleLinesWithin = (most: number) =>
    agendaTitleLines(row.name, room.titleWidth, effectiveFontSize(title), most);
  const detailLinesWithin = (most: number) =>
    firstDetailLines(table, row.index, room.columns, room.detailWidth, detail, most);
  const detailsHeight = (lines: readonly DetailLine[]) =>
    lines.length > 0 ? room.detailGap + lines.length * detailHeight : 0;

  const allTitleLines = titleLinesWithin(MAX_TITLE_LINES);
  const allDetailLines = detailLinesWithin(room.maxDetailLines);
  const wantedTitleLines = scale > WHOLE_TITLES_SCALE ? allTitleLines.length : 1;

  const height = room.heightBelow + TOLERANCE;
  const titleCount = 1 + Math.max(0, Math.floor(height / titleHeight));
  const titleLines = titleCount < allTitleLines.length ? titleLinesWithin(titleCount) : allTitleLines;
  const titleBelow = (titleLines.length - 1) * titleHeight;
  const detailCount = Math.floor((height - titleBelow - room.detailGap) / detailHeight);
  const detailLines = detailCount < allDetailLines.length ? detailLinesWithin(detailCount) : allDetailLines;
  return {
    texts: { title, detail, titleLines, detailLines, heightBelow: titleBelow + detailsHeight(detailLines) },
    wantedBelow: (wantedTitleLines - 1) * titleHeight + detailsHeight(allDetailLines),
  };
}

/** By how many px the longest word of a title exceeds its line. */
export const wordExcess = ({ name }: AgendaRowPlan, title: AgendaTextStyle, width: number) =>
  widestWordWidth(name, effectiveFontSize(title)) - width;

/** The same, but 0 once texts can't shrink any further. The added tolerance makes even a tiny excess count. */
export function shrinkingWordExcess(
  row: AgendaRowPlan,
  title: AgendaTextStyle,
  width: number,
  scale: number,
): number {
  const excess = wordExcess(row, title, width);
  return scale > WHOLE_TITLES_SCALE && excess > 0 ? excess + 2 * TOLERANCE : 0;
}
