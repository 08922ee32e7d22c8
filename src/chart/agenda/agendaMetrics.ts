/*
 * Derives the sizes of an agenda from its plan and a text scale. Most follow the title size, so
 * that spacing shrinks along with the texts.
 */
import type { AgendaPlan } from "./agendaPlan";
import { type AgendaTextStyle, agendaTextWidth, scaledDetailStyle, scaledTextStyle } from "./agendaText";

/** Sizes at one text scale, in px. */
export interface AgendaMetrics {
  scale: number;
  title: AgendaTextStyle;
  detail: AgendaTextStyle;
  number: AgendaTextStyle;
  markerNumber: AgendaTextStyle;
  markerWidth: number;
  markerHeight: number;
  /** Distance between the bullets of two levels. */
  indent: number;
  /** Distance between a box and its texts. */
  boxInset: number;
  boxGap: number;
  /** Distance between the rows of a chapter. */
  itemGap: number;
}

export const titleLineHeight = ({ size }: AgendaTextStyle) => 1.25 * size;
export const detailLineHeight = ({ size }: AgendaTextStyle) => 1.3 * size;

export function agendaMetrics(plan: AgendaPlan, scale: number): AgendaMetrics {
  const title = scaledTextStyle(plan.title, scale);
  const detail = scaledDetailStyle(plan.detail, plan.title, scale);
  const markerNumber: AgendaTextStyle = { ...detail, weight: "bold" };
  const height = titleLineHeight(title);
  const numberWidth = widestNumber(plan, markerNumber);
  const isDot = plan.numbering === "none";
  // Title size 28 gives a line of 35. With detail size 20, a number 30 wide gets a marker of 42 by
  // 42. One 40 wide is wider than the line is high, so its marker is stretched to 52 by 35.
  const markerWidth = isDot ? 0.45 * title.size : Math.max(height, numberWidth + 0.6 * detail.size);
  return {
    scale,
    title,
    detail,
    number: { ...title, weight: "bold" },
    markerNumber,
    markerWidth,
    markerHeight: !isDot && numberWidth > height ? height : markerWidth,
    indent: (18 / 28) * title.size,
    boxInset: (11.25 / 28) * title.size,
    boxGap: plan.boxGapEm * title.size,
    itemGap: 2 * scale,
  };
}

/**
 * Measures numbers of level 1 only, as lower rows show a bullet instead. Without any number the
 * result is 0.
 */
export function widestNumber({ groups }: AgendaPlan, style: AgendaTextStyle): number {
  const widths = groups.flatMap(({ rows }) =>
    rows.map(({ level, number }) => (level === 1 && number ? agendaTextWidth(number, style) : 0)),
  );
  return Math.max(0, ...widths);
}
