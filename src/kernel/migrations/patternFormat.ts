import type { NumberFormat } from "../model/chartModel";

/** A number format as a text of digit placeholders with what stands around them: "+#,##0.0%". */
export interface PatternFormat {
  pattern: string;
  /** The value is divided by it. */
  scale?: number;
}

export function isPatternFormat(value: unknown): value is PatternFormat {
  return (
    typeof value === "object" && value !== null && "pattern" in value && typeof value.pattern === "string"
  );
}

/** Nothing for a pattern without digits: it was a text in place of a number. */
export function numberFormatFromPattern({ pattern, scale }: PatternFormat): NumberFormat | undefined {
  const text = pattern.trim();
  const digits = /[0#X]+(?:[.,][0#X]+)*/.exec(text);
  if (!digits) return undefined;
  const [whole, ...fractionParts] = digits[0].split(".");
  const fraction = fractionParts.join("").replaceAll(",", "");
  const decimals = fraction.length;
  const before = text.slice(0, digits.index);
  const isSigned = before.startsWith("+");
  const prefix = isSigned ? before.slice(1) : before;
  const suffix = text.slice(digits.index + digits[0].length);
  const magnitude = Number.isFinite(scale) && Number(scale) > 0 ? Math.round(Math.log10(Number(scale))) : 0;
  const trims = decimals > fraction.replaceAll("#", "").length;
  const hasFixedDecimals = decimals > 0 && !trims;
  return {
    ...(decimals > 0 && { decimals }),
    ...(magnitude !== 0 && { magnitude }),
    ...(isSigned && { sign: "always" }),
    ...(prefix && { prefix }),
    ...(suffix && { suffix }),
    ...(!whole.includes(",") && { grouping: false }),
    ...(trims && { trim: true }),
    ...(/[0X]/.test(digits[0]) && !hasFixedDecimals && { showZero: true }),
  };
}
