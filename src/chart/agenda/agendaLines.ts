/*
 * Builds the text lines that an agenda draws, each with its role, anchor and the graphic id that
 * ties it to a row, a number or a cell. Position and style come from the caller; nothing here
 * wraps, cuts or measures a text.
 */
import { graphicId } from "../graphicId";
import type { TextAnchor } from "../labels/labelDatum";
import type { AgendaTextLine } from "./agendaLayoutTypes";
import { titleLineHeight } from "./agendaMetrics";
import type { AgendaRowPlan } from "./agendaPlan";
import type { AgendaTextStyle, DetailLine } from "./agendaText";

/** The lines of a title, from its top downwards. */
export function titleTexts(
  row: AgendaRowPlan,
  style: AgendaTextStyle,
  lines: readonly string[],
  x: number,
  top: number,
): AgendaTextLine[] {
  // At size 28 a line is 35 high, so a title with its top at 100 has its lines at 117.5 and 152.5.
  return lines.map((text, i) => ({
    role: "title",
    text,
    x,
    y: top + (i + 0.5) * titleLineHeight(style),
    anchor: "start",
    style,
    graphicId: graphicId.agendaItem(row.id),
  }));
}

/** The bullet beside the first line of a title. */
export const bulletLine = (
  row: AgendaRowPlan,
  title: AgendaTextStyle,
  x: number,
  titleTop: number,
): AgendaTextLine => ({
  role: "number",
  text: "•",
  x,
  y: titleTop + titleLineHeight(title) / 2,
  anchor: "start",
  style: { ...title, color: row.numberStyle.color },
  graphicId: graphicId.agendaNumber(row.id),
});

/**
 * Takes the middle of the line as y, while the two functions above take the top of the title.
 */
export const cellLine = (
  row: AgendaRowPlan,
  { column, text }: DetailLine,
  style: AgendaTextStyle,
  x: number,
  y: number,
  anchor: TextAnchor,
): AgendaTextLine => ({
  role: "cell",
  text,
  x,
  y,
  anchor,
  style,
  graphicId: graphicId.agendaCell(row.id, column),
});
