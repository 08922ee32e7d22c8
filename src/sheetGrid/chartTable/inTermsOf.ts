import type { NumberFormat } from "../../kernel/model/chartModel";
import { formatNumber, typedDecimals } from "../../kernel/model/numberFormat";
import { parseSheetCell, typedNumber } from "../typedCells";

/**
 * The text to write into a cell for one that was typed over another. A plain number is meant like the one that it
 * replaces: in euro, in percent, and where a label is typed over, also in thousands and without its minus.
 */
export function inTermsOf(before: string, entered: string, label?: NumberFormat): string {
  const text = label?.magnitude ? entered : withThousands(before, entered);
  const full = label && writtenOut(text, label);
  if (full) return inTermsOf(before, full, { ...label, magnitude: 0 });
  const { value: old, format } = parseSheetCell(before);
  const { value: typed } = parseSheetCell(text);
  const isPlain = /^[+-]?[\d.,\s'’]+$/.test(text.trim());
  if (!isPlain || typeof typed !== "number") return text;
  const former = typeof old === "number" ? old : 0;
  const hidesMinus = label?.sign === "never" && former < 0 && /^\d/.test(text.trim());
  const scaled = inScaleOf(typed, Math.abs(former), format?.magnitude ?? label?.magnitude ?? 0);
  const meant = hidesMinus ? -scaled : scaled;
  if (!(format?.prefix || format?.suffix)) return meant === typed ? text : String(meant);

  const ownDecimals = (figure: number) => typedDecimals(figure / 10 ** (format.magnitude ?? 0));
  // "11.5%" and "€12.00" show how many decimals such figures have; "€12.5" has them only because of its value.
  const fixed = format.decimals ?? 0;
  const isFixed = Boolean(format.magnitude) || fixed > ownDecimals(former);
  const decimals = Math.max(isFixed ? fixed : 0, ownDecimals(meant));
  // A number below 1,000 doesn't show whether the figures have thousands separators.
  const grouping = Math.abs(former) < 1000 ? !format.magnitude : format.grouping;
  const formatted = formatNumber(meant, { ...format, decimals, grouping }, { forceZero: true });
  return typedNumber(formatted)?.toPrecision(12) === meant.toPrecision(12) ? formatted : text;
}

/** Over 980,000, the point of "990.000" separates thousands; over 100, that of "98.125" doesn't. */
function withThousands(before: string, text: string): string {
  const grouped = text.replace(/^([^\d=]*[1-9]\d{0,2})\.(\d{3}\D*)$/, "$1,$2");
  const former = typedNumber(before) ?? 0;
  const distance = (figure: string) => Math.abs(Math.log(Math.abs((typedNumber(figure) ?? 0) / former)));
  return distance(grouped) < distance(text) ? grouped : text;
}

/** "5.2m" over a label in "m" and "5.2 Mio." over one in "Mio. €" are 5200000, though "m" may be metres elsewhere. */
function writtenOut(text: string, { magnitude = 0, suffix = "" }: NumberFormat): string | undefined {
  const [, digits = "", unit = ""] = /^(.*\d)\s*(\D+)$/.exec(text.trim()) ?? [];
  const count = typedNumber(digits);
  if (magnitude <= 0 || count === undefined || !suffix.trim().startsWith(unit)) return undefined;
  return String(Number((count * 10 ** magnitude).toPrecision(15)));
}

/** Where 15,300 shows as "15", both 16 and 16,000 may be meant, and over "11%" both 0.14 and 14: the nearer one is. */
function inScaleOf(typed: number, former: number, magnitude: number): number {
  const scaled = Number((typed * 10 ** magnitude).toPrecision(15));
  const size = Math.abs(typed);
  if (magnitude === 0 || size === 0) return typed;
  if (magnitude < 0 && size >= 1) return scaled;
  if (former === 0) return magnitude > 0 && size < 10 ** magnitude ? scaled : typed;
  const distance = (figure: number) => Math.abs(Math.log(Math.abs(figure) / former));
  return distance(scaled) < distance(typed) ? scaled : typed;
}
