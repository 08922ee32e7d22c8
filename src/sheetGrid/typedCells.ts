import type { Cell, NumberFormat, Table, TableSeries } from "../kernel/model/chartModel";
import { powerOf } from "./magnitudes";

/** A text typed into a cell, taken apart. */
export interface ParsedCellValue {
  /** A number, "e" for a waterfall total, or an empty text for what is neither. */
  value: Cell;
  /** The value has been divided by 100. */
  percent: boolean;
  prefix: string;
  suffix: string;
  /** Typed with a plus, as growth rates are. */
  plus: boolean;
  /** Typed with thousands separators. */
  grouping: boolean;
  decimals: number;
}

/** A cell's value and format for the chart's table. The format is present only if the text shows one. */
export interface TypedCellValue {
  value: Cell;
  format?: NumberFormat;
}

const EMPTY_CELL: Readonly<ParsedCellValue> = {
  value: "",
  percent: false,
  prefix: "",
  suffix: "",
  plus: false,
  grouping: false,
  decimals: 0,
};

/** What a cell multiplies by itself. Case-sensitive: "m" isn't a million. */
const MAGNITUDE_SUFFIXES = ["k", "K", "M", "B", "bn"];

/** Numbers as people write them in reports: "1,200", "12,5 %", "€1.234,50", "2bn". */
export function parseSheetCell(raw: string | undefined): TypedCellValue {
  const text = (raw ?? "").trim();
  // A large sheet is read after each edit, and most of its cells are plain.
  if (/^-?\d{1,15}$/.test(text)) return { value: Number(text) };
  const cell = parseCellValue(toDotDecimal(text));
  const format = formatOfCell({ ...cell, grouping: cell.grouping || DOT_GROUPED.test(text) });
  return format ? { value: cell.value, format } : { value: cell.value };
}

/** The number in a typed text; undefined if there is none. */
export function typedNumber(raw: string | undefined): number | undefined {
  const { value } = parseCellValue(toDotDecimal((raw ?? "").trim()));
  return typeof value === "number" ? value : undefined;
}

/** A chart's table from a sheet: categories in its first row, the names of the series in its first column. */
export function buildTableFromValues(
  values: readonly (readonly string[])[],
  readCell: (raw: string | undefined) => TypedCellValue = parseSheetCell,
): Table {
  const [header, ...rows] = values.filter((row) => Array.isArray(row) && row.some((cell) => cell?.trim()));
  if (!header) return { categories: [], series: [], values: [] };
  const categories = header.slice(1).map((name) => (name ?? "").trim());
  const cells = rows.map((row) => categories.map((_, i) => readCell(row[i + 1])));
  const formats = tableFormats(cells.map((row) => row.map((cell) => cell.format)));
  return {
    categories,
    series: rows.map((row, i): TableSeries => ({ id: `S${i + 1}`, name: (row[0] ?? "").trim() })),
    values: cells.map((row) => row.map((cell) => cell.value)),
    ...(formats && { formats }),
  };
}

/** The `formats` of a table; nothing when no cell has one. */
export function tableFormats(
  rows: readonly (readonly (NumberFormat | null | undefined)[])[],
): (NumberFormat | null)[][] | undefined {
  if (!rows.some((row) => row.some(Boolean))) return undefined;
  return rows.map((row) => row.map((format) => format ?? null));
}

/** Reads points as decimal points and commas as separators of thousands. */
function parseCellValue(raw: string | undefined): ParsedCellValue {
  const text = withPlainMinus((raw ?? "").trim());
  // The only error text of a formula that holds a digit.
  if (text === "" || text === "#DIV/0!") return { ...EMPTY_CELL };
  if (text.toLowerCase() === "e") return { ...EMPTY_CELL, value: "e" };
  const [, prefix, whole, fraction = "", suffix = ""] = NUMBER_IN_TEXT.exec(text) ?? [];
  // Remarks may stand behind the sign: "13.1%*", "3.7 % p.a."
  const percent = suffix.trim().startsWith("%");
  const typed = numberOf(whole === undefined ? text : whole + fraction);
  if (typed === undefined) return { ...EMPTY_CELL };
  // 2.9 / 100 is a little less than 0.029 in floating point.
  const number = percent ? Number((typed / 100).toPrecision(15)) : typed;
  if (whole === undefined) return { ...EMPTY_CELL, value: number, percent };

  const decimals = Math.max(0, fraction.length - 1);
  const plus = whole.startsWith("+");
  if (percent) return { ...EMPTY_CELL, value: number, percent, suffix: suffix.trim(), plus, decimals };
  const grouping = /\d[,\s]\d{3}/.test(whole);
  const word = suffix.replace(/[*†¹²³]+$/, "").trim();
  const power = MAGNITUDE_SUFFIXES.includes(word) ? powerOf(word) : undefined;
  if (power === undefined) return { value: number, percent, prefix, suffix, plus, grouping, decimals };
  // 1.1 × 1,000,000 is a little more than 1,100,000 in floating point.
  const value = Number((number * 10 ** power).toPrecision(15));
  // The value is printed in full, so the decimals of "€1.2M" aren't its own.
  return { ...EMPTY_CELL, value, prefix, plus, grouping: grouping || prefix !== "" };
}

/**
 * Negative figures also come as "−5", "– 5", "▼ 5", "(5)", "(5) €", "-$5", "(EUR 5)" and "5-". Financial statements may have the
 * closing bracket in a cell of its own. The sign is moved directly before the digits.
 */
function withPlainMinus(text: string): string {
  return text
    .replace("−", "-")
    .replace(/^[-–‑▼]\s*(?=(?:Fr\.|[A-Z]{0,3}\p{Sc}?)\s*\d)/u, "-")
    .replace(
      /^(\p{Sc}?|[A-Z]{3} ?)\s*\(((?:Fr\.|[A-Z]{0,3}\p{Sc}?)\s*)(\d[^()]*)\)?([^\d()]*)$/u,
      "$1$2-$3$4",
    )
    .replace(/^([+-])(?=[A-Z\p{Sc}])((?:Fr\.|[A-Z]{0,3}\p{Sc}?)\s*)(?=\d)/u, "$2$1")
    .replace(/^(\d(?:[\d.,\s]*\d)?)\s*-$/, "-$1");
}

/** A number with digits before its point, between texts without digits. */
const NUMBER_IN_TEXT = /^([^\d+-]*)([+-]?\d(?:[\d,\s]*\d)?)(\.\d+)?(\D*)$/;

/** Groups separated by points. Only a second group or a decimal comma distinguishes them from a fraction. */
const DOT_GROUPED = /^\D*-?\d{1,3}(?:(?:\.\d{3}){2,}(?:,\d+)?|(?:\.\d{3})+,\d+)\D*$/;

/**
 * Turns "1.234,5", "12,5" and "0,125" into "1234.5", "12.5" and "0.125", and "1’234" into "1,234". Only marks between
 * digits count: the points of "1,4 Mio. €" and "Fr. 5" are none. Only "$.75" begins with one, and becomes "$0.75".
 */
function toDotDecimal(text: string): string {
  return text
    .replace(/(?<=^(?:\D*[^\p{L}\d.,])?)(?=[.,]\d)/u, "0")
    .replace(/\d(?:[\d.,'’\s]*\d)?/, (digits) => dotDecimal(digits.replace(/['’](?=\d{3}(?!\d))/g, ",")));
}

function dotDecimal(digits: string): string {
  if (/^\d{1,3}(?:\.\d{3}){2,}(?:,\d+)?$/.test(digits)) return digits.replaceAll(".", "").replace(",", ".");
  const comma = digits.lastIndexOf(",");
  if (comma < 0 || comma < digits.lastIndexOf(".")) return digits;
  const [before, after] = [digits.slice(0, comma), digits.slice(comma + 1)];
  const isSeparator = /^\d{3}(?!\d)/.test(after) && !digits.includes(".") && before !== "0";
  return isSeparator ? digits : `${before.replace(/[.,]/g, "")}.${after}`;
}

/** How to print the value as it was typed; nothing for what was typed without any format. */
function formatOfCell(cell: ParsedCellValue): NumberFormat | undefined {
  const { value, percent, prefix, suffix, plus, grouping, decimals } = cell;
  if (typeof value !== "number") return undefined;
  const format: NumberFormat = {
    ...(percent && { magnitude: -2 }),
    ...(prefix && { prefix }),
    ...(suffix && { suffix }),
    ...(decimals > 0 && { decimals }),
    ...(plus && (percent || prefix || suffix) && { sign: "always" }),
  };
  if (grouping) return { ...format, grouping };
  return Object.keys(format).length > 0 ? { ...format, grouping } : undefined;
}

/** Commas and white space are skipped. */
export function numberOf(text: string): number | undefined {
  const digits = text.replace(/[,\s]/g, "");
  const number = digits === "" ? Number.NaN : Number(digits);
  return Number.isFinite(number) ? number : undefined;
}
