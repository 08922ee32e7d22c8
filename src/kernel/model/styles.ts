/** A colour as the chart document stores it: any CSS colour, or a slot of the active palette. */
export type ColorValue = string | AccentRef;

/**
 * The black that a user picked. It stays black on any ground; other blacks may be defaults, and are light on a dark
 * one.
 */
export const PICKED_BLACK = "black";

/** Slot `accent` of the active palette, counted from 1. */
export interface AccentRef {
  accent: number;
}

export interface LineStyle {
  color?: string;
  /** px */
  width?: number;
  /** Lengths of dashes and gaps in turn, px. */
  dash?: number[];
}

export interface TextStyle {
  /** px */
  fontSize?: number;
  fontFamily?: string;
  fontWeight?: "normal" | "bold";
  color?: string;
  /** Colour of the box behind a filled label. */
  background?: string;
  /** Degrees. */
  rotation?: number;
}

/** How a number is printed; absent fields mean no decimals, no scaling, grouped thousands, hidden zeros. */
export interface NumberFormat {
  decimals?: number;
  /**
   * The value is divided by 10 to this power. Percentages are stored in two ways: a typed "12%" is 0.12 with −2 here
   * (`isPercentFormat`), but a 12 that an agent sends in percent stays 12, with only the suffix "%" (`addsPercentSign`).
   */
  magnitude?: number;
  sign?: "negative" | "always" | "never";
  prefix?: string;
  suffix?: string;
  /** False leaves out the thousands separators. */
  grouping?: boolean;
  /** Drops trailing zeros of the fraction. */
  trim?: boolean;
  /**
   * Prints a value that rounds to zero, which is otherwise an empty text. False leaves it out also where other formats
   * print it: with decimals, and in the label of a zero that somebody typed.
   */
  showZero?: boolean;
  /** Nobody chose the decimals: a cell that was typed with more of them shows these. */
  followsCells?: boolean;
}

/** "sheet": every number is printed as its cell was typed. */
export type FormatValue = NumberFormat | "sheet";

export const FILL_PATTERN_KINDS = ["diagonal", "antidiagonal", "dots", "horizontal", "vertical"] as const;
export type FillPatternKind = (typeof FILL_PATTERN_KINDS)[number];

export interface LineStroke {
  stroke: string;
  strokeWidth: number;
  /** The text of a `stroke-dasharray`, null for a solid line. */
  strokeDasharray: string | null;
}

export function lineStroke(style?: LineStyle | null, defaultWidth = 1.5): LineStroke {
  return {
    stroke: style?.color || "#333",
    strokeWidth: style?.width ?? defaultWidth,
    strokeDasharray: style?.dash?.length ? style.dash.join(" ") : null,
  };
}
