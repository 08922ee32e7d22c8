import { typedNumber } from "./typedCells";

/** What may stand before the digits of an amount. Any other word there makes the text a name, such as "Q1". */
const CURRENCY =
  /^(?:[A-Z]{0,3}\p{Sc}|T?EUR|USD|GBP|CHF|S?Fr\.?|JPY|CNY|RMB|INR|Rs\.?|AUD|CAD|NZD|HKD|SGD|KRW|BRL|MXN|ZAR|RUB|TRY|THB|AED|SAR|ILS|SEK|NOK|DKK|[Kk]r\.?|PLN|CZK|HUF|RON)$/u;

/**
 * Numbers that only name something: "01", "1. Quartal", "2nd", "1H", "65+", "12.2025" and "> 5 years". Ranges, dates
 * and "2024/25" can't be read as numbers at all.
 */
const NUMBERED_NAME =
  /^\D*0\d|^\d+\.\s*\p{L}|^\d(?:st|nd|rd|th|[QH])\b|\d\s*\+$|^1[0-2]\.20\d\d$|^[<>≤≥]\s*[\d.,]+\s*\p{L}/u;

/** Tells figures from names. "e" is a total in a waterfall chart. */
export function isFigure(text: string | undefined): boolean {
  const trimmed = (text ?? "").trim();
  if (trimmed.toLowerCase() === "e") return true;
  if (typedNumber(trimmed) === undefined || NUMBERED_NAME.test(trimmed)) return false;
  const [before] = /^\D*/.exec(trimmed) ?? [""];
  return !/\p{L}/u.test(before) || CURRENCY.test(before.replace(/[\s()+−-]/g, ""));
}

/** The header "2025", also as "2025E" or "2025 Plan". */
export const isYear = (text: string): boolean =>
  /^(?:19|20)\d\d\s?(?:[aefbp]|pf|fc|ytd|act|est|ist|soll|plan|budget|actual|forecast)?\*?$/i.test(
    text.trim(),
  );

/** "Subtotal", "Zwischensumme" and "Gesamtumsatz" as well. */
export const SUM_NAME = /Σ|gesamt|\bsum\b|(?:total|summe)\b/i;
