import { isFormula } from "./parse";

/** Both count from 0: A1 is row 0, column 0. */
export interface CellRef {
  row: number;
  col: number;
}

/** Inclusive, with `r1 <= r2` and `c1 <= c2`. */
export interface CellRange {
  r1: number;
  c1: number;
  r2: number;
  c2: number;
}

/** Character positions in a formula; `end` is exclusive. */
export interface RefSpan {
  start: number;
  end: number;
}

const REF_TOKEN = /\b[A-Za-z]+\d+\b/g;
const REF_OR_RANGE = /\b([A-Za-z]+\d+)(?:\s*:\s*([A-Za-z]+\d+))?\b/g;
const REF_TOKEN_AT_END = /[A-Za-z]+\d+(?::[A-Za-z]+\d+)?$/;
const POINT_TRIGGER_CHARS = new Set("=+-*/(,");

/** A, B, … Z, AA, AB, … */
export function colName(index: number): string {
  let name = "";
  for (let rest = index; rest >= 0; rest = Math.floor(rest / 26) - 1) {
    name = String.fromCharCode(65 + (rest % 26)) + name;
  }
  return name;
}

export const toA1 = (row: number, col: number): string => `${colName(col)}${row + 1}`;

export function parseA1(text: string): CellRef | undefined {
  const [, letters, digits] = /^([A-Za-z]+)(\d+)$/.exec(text.trim()) ?? [];
  if (!letters || Number(digits) < 1) return undefined;
  const column = [...letters.toUpperCase()].reduce((sum, letter) => sum * 26 + letter.charCodeAt(0) - 64, 0);
  return { row: Number(digits) - 1, col: column - 1 };
}

/** Two corners in any order, such as "B3:A1". */
export function parseRange(text: string): CellRange | undefined {
  const corners = text.split(":").map(parseA1);
  const [from, to] = corners;
  if (corners.length !== 2 || !from || !to) return undefined;
  return {
    r1: Math.min(from.row, to.row),
    c1: Math.min(from.col, to.col),
    r2: Math.max(from.row, to.row),
    c2: Math.max(from.col, to.col),
  };
}

/** The formula as it reads `dr` rows and `dc` columns further on. A reference that leaves the sheet becomes "#REF!". */
export function shiftRefs(raw: string, dr: number, dc: number): string {
  if (!isFormula(raw)) return raw;
  return raw.replace(REF_TOKEN, (text) => {
    const ref = parseA1(text);
    if (!ref) return text;
    const [row, col] = [ref.row + dr, ref.col + dc];
    return row < 0 || col < 0 ? "#REF!" : toA1(row, col);
  });
}

/**
 * The formula that reads the same cells after `count` lines were inserted at `at`, or deleted there when it is
 * negative. Ranges grow and shrink; a reference with no cell left becomes "#REF!".
 */
export function followLines(raw: string, axis: keyof CellRef, at: number, count: number): string {
  if (!isFormula(raw)) return raw;
  const [first, last] = axis === "row" ? (["r1", "r2"] as const) : (["c1", "c2"] as const);
  return raw.replace(REF_OR_RANGE, (text, from: string, to: string | undefined) => {
    const range = parseRange(`${from}:${to ?? from}`);
    if (!range || range[last] < at) return text;
    if (range[first] >= at) range[first] = Math.max(at, range[first] + count);
    range[last] = Math.max(at - 1, range[last] + count);
    if (range[last] < range[first]) return "#REF!";
    return toA1(range.r1, range.c1) + (to ? `:${toA1(range.r2, range.c2)}` : "");
  });
}

/** The reference or range that ends at the caret, where pointing at another cell replaces it. */
export function refAtCaret(text: string, caret: number): RefSpan | undefined {
  const start = REF_TOKEN_AT_END.exec(text.slice(0, caret))?.index;
  return start && POINT_TRIGGER_CHARS.has(text[start - 1]) ? { start, end: caret } : undefined;
}

/** Whether pointing at a cell puts its reference into the formula. */
export function isPointPosition(text: string, caret: number): boolean {
  const lastChar = text.slice(0, caret).trimEnd().slice(-1);
  return POINT_TRIGGER_CHARS.has(lastChar) || refAtCaret(text, caret) !== undefined;
}
