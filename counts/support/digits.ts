/** The digits of a figure without its sign, such as "1.234,5" with "." between thousands and "," before decimals. */
export function digitsOf(figure: number, decimals: number, thousands: string, decimalSign: string): string {
  const [whole, fraction] = Math.abs(figure).toFixed(decimals).split(".");
  return whole.replace(/\B(?=(\d{3})+$)/g, thousands) + (fraction ? decimalSign + fraction : "");
}
