/** The settings of an agenda. Rows are the table's series, and every map here is keyed by their ids. */
export interface AgendaSpec {
  /** One entry per table column; a list of another length is ignored. */
  columns?: AgendaColumn[];
  /** "deck": the rows follow the sections of the deck. */
  source: "deck" | "manual";
  links?: Record<string, AgendaLink>;
  layout?: "list" | "blocks";
  grid?: AgendaGridSize;
  /** Blocks: how many grid columns a chapter takes, 2 or more, or the whole row. */
  span?: Record<string, number | "row">;
  numbering?: AgendaNumbering;
  /** The chapter numbers of "custom" numbering. */
  labels?: Record<string, string>;
  marker?: "text" | "circle" | "square";
  style?: "plain" | "boxes";
  accent?: string;
  boxFill?: string;
  /** Absent: the default rules; null: none. */
  rowSeparators?: AgendaSeparators | null;
  /** Ids of the highlighted rows. */
  highlight?: string[];
  /** Draws the highlighted rows alone. */
  hideOthers?: boolean;
  levels?: Record<string, AgendaLevel>;
}

export type AgendaNumbering = "padded" | "decimal" | "letter" | "roman" | "bullet" | "none" | "custom";

/** 1 is a chapter, 2 and 3 belong to the chapter above. */
export type AgendaLevel = 1 | 2 | 3;

/** The fixed dimension of the grid; the other follows from the number of chapters. */
export type AgendaGridSize = { columns: number; rows?: undefined } | { rows: number; columns?: undefined };

export interface AgendaColumn {
  /** "page" is the column of page numbers; absent reads as "right". */
  place?: "page" | "left" | "below" | "right";
  hidden?: boolean;
}

/** The section slide a row stands for, and the section title it last took over. */
export interface AgendaLink {
  slideId: string;
  deckTitle: string;
}

export interface AgendaSeparators {
  color?: string;
  width?: number;
  dash?: number[];
}
