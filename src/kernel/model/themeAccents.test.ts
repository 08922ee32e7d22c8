/*
 * Checks that outside colours are filtered by slot and format, and that incomplete sets are filled
 * up to ten.
 */
import { expect, test } from "vitest";
import { completeThemeColors, normalizeThemeColors, themeColorsFromTheme } from "./themeAccents";

test("only colours of known slots are kept", () => {
  // Only accent1 and accent4 pass: the others are a number, a three-digit colour and an eleventh
  // slot.
  const colors = {
    accent1: " #1e3a8a ",
    accent2: 5,
    accent3: "#123",
    accent4: "#ff000080",
    accent11: "#00ff00",
  };
  expect(normalizeThemeColors(colors)).toEqual({ accent1: "#1E3A8A", accent4: "#FF000080" });
  expect(normalizeThemeColors(null)).toEqual({});
});

test("slots without a colour have their default, and a short theme repeats", () => {
  expect(completeThemeColors({ accent2: "#000000" })).toMatchObject({
    accent1: "#BFDBFE",
    accent2: "#000000",
  });
  // The tenth slot takes index 9 % 3 = 0, so "a" again.
  const filled = Object.values(themeColorsFromTheme({ series: ["a", "b", "c"] }));
  expect(filled.join("")).toBe("abcabcabca");
});
