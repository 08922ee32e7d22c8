// Number formats as spreadsheets write them: sections for positive numbers, for negative ones and for zero, or
// sections that name the numbers they are for.
import { numberFormatFromPattern } from "../../kernel/migrations/patternFormat";
import type { NumberFormat } from "../../kernel/model/chartModel";

/** Numbers without a format are written out as they are. */
export const GENERAL_FORMAT: NumberFormat = { decimals: 6, trim: true, grouping: false, showZero: true };

/**
 * How the code prints numbers such as `value`. Nothing for the general format, and for dates, fractions and powers of
 * ten, which are printed like it.
 */
export function numberFormatFromCode(code: string | undefined, value = 1): NumberFormat | undefined {
  if (!code) return undefined;
  const sections = codeSections(code);
  const isConditional = hasConditions(sections);
  const plain = visiblePart(isConditional ? sectionFor(sections, value) : sections[0]).replaceAll("?", "#");
  const symbols = plain.replace(/"[^"]*"|\\./g, "");
  if (!/[0#]/.test(symbols) || /e[+-]|[0#]\s*\/|[0#]\s+[0#]/i.test(symbols)) return undefined;
  const text = plain.replace(/[\\"]/g, "").trim();
  // Commas behind the digits leave out three digits each.
  const [, thousands = ""] = /[0#](,+)(?![0#,])/.exec(text) ?? [];
  const format = numberFormatFromPattern({
    pattern: text.replace(/([0#]),+(?![0#,])/, "$1"),
    scale: symbols.includes("%") ? 0.01 : 1000 ** thousands.length,
  });
  // A section of their own prints negative numbers with the sign that it holds, or without one.
  const negative = isConditional ? "" : visiblePart(sections[1] ?? "");
  const isUnsigned = /[0#]/.test(negative) && !/[-–−(]/.test(negative);
  return format && { ...format, decimals: format.decimals ?? 0, ...(isUnsigned && { sign: "never" }) };
}

/** Whether the code leaves the value out, as "0;-0;" does with zeros. */
export function isLeftOut(code: string | undefined, value: number): boolean {
  if (!code?.includes(";")) return false;
  return visiblePart(sectionFor(codeSections(code), value)).trim() === "";
}

/** A semicolon in quotation marks ends no section. */
function codeSections(code: string): string[] {
  return code.split(/;(?=(?:[^"]*"[^"]*")*[^"]*$)/);
}

const CONDITION = /\[([<>]=?|=|<>)\s*(-?[\d.]+)\]/;

function hasConditions(sections: readonly string[]): boolean {
  return sections.some((section) => CONDITION.test(section));
}

function sectionFor(sections: readonly string[], value: number): string {
  const [positive, negative = positive, zero = positive] = sections;
  if (!hasConditions(sections)) return value < 0 ? negative : value === 0 ? zero : positive;
  return sections.find((section) => meetsCondition(section, value)) ?? sections[sections.length - 1];
}

function meetsCondition(section: string, value: number): boolean {
  const [, comparison, text] = CONDITION.exec(section) ?? [];
  const limit = Number(text);
  switch (comparison) {
    case "<":
      return value < limit;
    case "<=":
      return value <= limit;
    case ">":
      return value > limit;
    case ">=":
      return value >= limit;
    case "=":
      return value === limit;
    case "<>":
      return value !== limit;
    default:
      return true;
  }
}

/** "[$€-407]" is a euro sign; "_x" keeps the width of a character free, "*x" fills a cell with it. */
function visiblePart(section: string): string {
  return section.replace(/\[\$([^\]-]*)[^\]]*\]/g, "$1").replace(/\[[^\]]*\]|_.|\*./g, "");
}
