import { expect, test } from "vitest";
import { estimateTextWidth, wrapText } from "./textMeasure";

test.each([
  ["", 0],
  ["I", 5],
  ["Mm", 17],
  ["ab\ncdeg", 20],
  ["ab\ncdef", 18],
  ["\n\n", 5],
  ["😀😀", 11],
])("%j is estimated at %d px in a 10 px font", (text, widthPx) => {
  expect(estimateTextWidth(text, 10)).toBeCloseTo(widthPx);
});

test.each([
  ["a\n\nb", 0, false, ["a", "", "b"]],
  ["   ", 50, false, [""]],
  ["Gross  margin", 200, false, ["Gross  margin"]],
  ["Gross  margin before tax", 80, false, ["Gross margin", "before tax"]],
  ["Telecommunications", 80, false, ["Telecommunications"]],
  ["Telecommunications", 80, true, ["Telecommu-", "nications"]],
  ["Telecommunications", 40, true, ["Telec-", "ommu-", "nicat-", "ions"]],
  ["cost-of-sales revenue", 40, true, ["cost-", "of-", "sales", "revenue"]],
  ["👩‍💻👩‍💻👩‍💻", 30, true, ["👩‍💻-", "👩‍💻-", "👩‍💻"]],
])("%j wraps at %d px (splitting long words: %s)", (text, widthPx, splitLongWords, lines) => {
  expect(wrapText(text, widthPx, 12, splitLongWords)).toEqual(lines);
});

test.each([
  ["売上高の推移と見通し", ["売上高の", "推移と見", "通し"]],
  ["国内市場、海外（北米）", ["国内市", "場、海外", "（北米）"]],
  ["매출 성장률 EBIT率", ["매출 성", "장률", "EBIT率"]],
])("%s breaks between its full-width characters, without hyphens", (text, lines) => {
  expect(wrapText(text, 42, 10, true)).toEqual(lines);
});
