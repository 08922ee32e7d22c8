import type { Table, TextStyle } from "../../kernel/model/chartModel";
import { wrapWithEllipsis } from "../../kernel/text/ellipsis";
import { estimateTextWidth } from "../../kernel/text/textMeasure";
import { labelTextColor } from "../labels/labelColors";
import { DEFAULT_FONT_FAMILY, DEFAULT_FONT_SIZE, DEFAULT_FONT_WEIGHT } from "../textDefaults";

export interface AgendaTextStyle {
  size: number;
  family: string;
  weight: "normal" | "bold";
  color: string;
}

const TEXT_COLOR = "#111827";
/** Texts are measured with a reserve, since an agenda has no other protection against an overflow. */
const SPARE = 1.1;
const BOLD_WIDENING = 1.08;

export const agendaTextStyle = (style: TextStyle | undefined): AgendaTextStyle => ({
  size: style?.fontSize ?? DEFAULT_FONT_SIZE,
  family: style?.fontFamily ?? DEFAULT_FONT_FAMILY,
  weight: style?.fontWeight ?? DEFAULT_FONT_WEIGHT,
  color: labelTextColor(style, TEXT_COLOR),
});

export const scaledTextStyle = (style: AgendaTextStyle, scale: number): AgendaTextStyle => ({
  ...style,
  size: style.size * scale,
});

/** Cells that can still be read shrink only together with the title beside them. */
const READABLE_SIZE = 9;

/** The style of cells beside a title, whose style is given at full size. */
export function scaledDetailStyle(
  detail: AgendaTextStyle,
  { size: titleSize }: AgendaTextStyle,
  scale: number,
): AgendaTextStyle {
  const least = Math.min(detail.size, titleSize * scale, READABLE_SIZE);
  return { ...detail, size: Math.max(detail.size * scale, least) };
}

type FontMeasure = Pick<AgendaTextStyle, "size" | "weight">;

/** The font size to wrap and cut texts with, so that the result fits the widths of `agendaTextWidth`. */
export const effectiveFontSize = ({ size, weight }: FontMeasure): number =>
  size * SPARE * (isBoldWeight(weight) ? BOLD_WIDENING : 1);

export function agendaTextWidth(text: string, style: FontMeasure): number {
  const [first, ...others] = text.split("…");
  const em = effectiveFontSize(style);
  return estimateTextWidth([first, ...others].join(""), em) + others.length * em;
}

/** Documents from elsewhere may hold weights as numbers. */
const isBoldWeight = (weight: string | number) => weight === "bold" || Number(weight) >= 600;

/** At least one line, which is empty for a row without a name. */
export const agendaTitleLines = (text: string, width: number, fontSize: number, maxLines: number): string[] =>
  wrapWithEllipsis(text, width, fontSize, maxLines, width >= 4 * fontSize);

export interface DetailLine {
  /** The table column that it comes from. */
  column: number;
  text: string;
}

/** The first lines of a row's cells, one cell after the other. */
export function firstDetailLines(
  table: Table,
  row: number,
  columns: readonly number[],
  width: number,
  style: FontMeasure,
  maxLines: number,
): DetailLine[] {
  const shown: DetailLine[] = [];
  for (const column of columns) {
    const lines = agendaDetailLines(
      agendaCellText(table, row, column),
      width,
      style,
      maxLines - shown.length,
    );
    shown.push(...lines.map((text) => ({ column, text })));
  }
  return shown;
}

function agendaDetailLines(text: string, width: number, style: FontMeasure, maxLines: number): string[] {
  const lines = cellLines(text);
  if (lines.length === 0 || maxLines <= 0) return [];
  return wrapWithEllipsis(lines.join("\n"), width, effectiveFontSize(style), maxLines);
}

export const agendaCellText = (table: Table, row: number, column: number): string =>
  String(table.values[row]?.[column] ?? "").trim();

/** The lines that the user has set, without empty ones. */
export const cellLines = (text: string): string[] =>
  text
    .split("\n")
    .map((line) => line.trim())
    .filter((line) => line !== "");
