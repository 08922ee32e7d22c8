import type { Rect } from "../../base/rect";
import type { AgendaSeparators } from "../../kernel/model/chartModel";
import type { GraphicId } from "../graphicId";
import type { TextAnchor } from "../labels/labelDatum";
import type { AgendaTextStyle } from "./agendaText";

/** Space kept free on every side of an agenda. */
export const AGENDA_MARGIN = 8;

/** Everything of an agenda that is drawn, in chart coordinates. */
export interface AgendaLayout {
  /** In drawing order; in a block its chapter comes first. */
  rows: AgendaRowLayout[];
  separators: AgendaSeparatorLine[];
  /** Without the margins. */
  height: number;
  /** 1: all texts have the size that is set for them. */
  scale: number;
  /** Blocks: from the left edge of one grid column to that of the next. */
  columnPitch?: number;
}

export interface AgendaRowLayout {
  id: string;
  /** Index of the table's series. */
  index: number;
  /** The slide that the row leads to. */
  link?: string;
  isHighlighted: boolean;
  /** Faded, as another row is highlighted. */
  isMuted: boolean;
  /** Texts are cut where this ends. */
  bounds: { x: number; width: number };
  shapes: AgendaShape[];
  lines: AgendaTextLine[];
}

export interface AgendaShape extends Rect {
  /**
   * Circles and squares hold a number, tiles lie under a chapter, hit areas are invisible and only take the pointer.
   */
  kind: "circle" | "square" | "tile" | "hit";
  fill: string;
  graphicId: GraphicId;
  /** Absent: what is usual for the kind. */
  radius?: number;
  outline?: AgendaSeparators;
}

export interface AgendaTextLine {
  role: "number" | "title" | "cell";
  text: string;
  x: number;
  /** The middle of the line. */
  y: number;
  anchor: TextAnchor;
  style: AgendaTextStyle;
  graphicId: GraphicId;
}

export interface AgendaSeparatorLine {
  x1: number;
  x2: number;
  y: number;
  style: AgendaSeparators;
}

/** An agenda at one text scale. */
export interface ScaledAgenda {
  layout: AgendaLayout;
  /** By how many px a text exceeds its room; 0 or less when all fit. */
  overflow: number;
}
