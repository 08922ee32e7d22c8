const ROMAN_SIGNS: readonly [value: number, sign: string][] = [
  [1000, "M"],
  [900, "CM"],
  [500, "D"],
  [400, "CD"],
  [100, "C"],
  [90, "XC"],
  [50, "L"],
  [40, "XL"],
  [10, "X"],
  [9, "IX"],
  [5, "V"],
  [4, "IV"],
  [1, "I"],
];

/** In capitals; empty for a number below 1. */
export function romanNumeral(number: number): string {
  let rest = number;
  let text = "";
  for (const [value, sign] of ROMAN_SIGNS) {
    const count = Math.floor(rest / value);
    text += sign.repeat(count);
    rest -= count * value;
  }
  return text;
}
