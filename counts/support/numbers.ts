/** The digits of a figure without its sign, such as "1.234,5" with "." between thousands and "," before decimals. */
export function digitsOf(figure: number, decimals: number, thousands: string, decimalSign: string): string {
  const [whole, fraction] = Math.abs(figure).toFixed(decimals).split(".");
  return whole.replace(/\B(?=(\d{3})+$)/g, thousands) + (fraction ? decimalSign + fraction : "");
}

/** The number that a chart prints, and the words around it: -1234.5 and "€ M" for "-€1,234.5M". */
export function printedNumber(text: string) {
  const [, before, digits, after] = text.match(/^(\D*)(\d[\d,]*(?:\.\d+)?)(.*)$/) ?? [];
  if (!digits) return undefined;
  const size = Number(digits.replaceAll(",", ""));
  return {
    value: /[-−–(]/.test(before) ? -size : size,
    decimals: digits.split(".")[1]?.length ?? 0,
    words: `${before.replace(/[-−–]/, "")} ${after}`.trim(),
  };
}
