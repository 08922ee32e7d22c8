/*
 * Checks symbolGlyph character by character for each font's alphabet, and withSymbols on whole
 * texts, where letters within words must stay as they are.
 */
import { expect, test } from "vitest";
import { symbolGlyph, withSymbols } from "./symbolFonts";

/**
 * join writes undefined as an empty string, so a character without a replacement shows up as a gap
 * in the result.
 */
const glyphs = (text: string, typeface: string) =>
  Array.from(text, (char) => symbolGlyph(char, typeface)).join("");

test("symbol fonts have alphabets of their own", () => {
  expect(glyphs("mlD\uf0b3\uf0a3\uf044\uf0b1\uf0de~\uf0fe", "Symbol")).toBe("µλΔ≥≤Δ±⇒∼⎭");
  expect(glyphs("lK\uf0e7\uf0f3\uf0ec\uf0fe", "Wingdings")).toBe("●😐⇐⇔↗☑");
  expect(glyphs("P\uf04f\uf097", "Wingdings 2")).toBe("✓✗●");
  expect(glyphs("pq\uf075", "Wingdings 3")).toBe("▲▼►");
  expect(glyphs("an\uf072", "Webdings")).toBe("✓●✗");
});

test.each([
  ["Wingdings", "für \uf0e7 à façade", "für ⇐ → façade"],
  // Whoever typed this unit didn't mean the letter of the other font.
  ["Symbol", "5 µg \uf0b3 3 µg", "5 µg ≥ 3 µg"],
])("words keep their letters where %s is for symbols alone", (typeface, text, shown) => {
  expect(withSymbols(text, typeface)).toBe(shown);
});
