/*
 * Checks the colour logic without a page: conversions, recent colours, the offered options and the
 * entries of a swatch grid. The session and the theme are module state, so tests name their own
 * session, and the one that sets a theme clears it again.
 */
import { expect, test } from "vitest";
import { parseColor } from "../../base/color";
import { colorOptions, setEditorThemeColors } from "./colorOptions";
import { hsvOf, hsvToRgb, normalizeHex, rgbToHex } from "./hsv";
import { recordRecentColor, sessionRecentColors, useColorSession } from "./recentColors";
import { type ColorEntry, swatchEntries } from "./swatchEntries";

test.each(["#FF0000", "#00FF80", "#1E3A8A", "#808080", "#000000", "#FF000080", "#2563EBFC"])(
  "%s survives the way through hue, saturation and value",
  (hex) => {
    // Greys and black have no hue of their own, and FC is an alpha of 0.988, just low enough to
    // keep its two digits.
    expect(rgbToHex(hsvToRgb(hsvOf(hex)!))).toBe(hex);
  },
);

test("both ends of the hue slider are red, and no colour is fully transparent black", () => {
  const hues = [0, 360].map((hue) => rgbToHex(hsvToRgb({ hue, saturation: 1, value: 1, alpha: 1 })));
  expect(hues).toEqual(["#FF0000", "#FF0000"]);
  expect(rgbToHex(parseColor("transparent")!)).toBe("#00000000");
  expect(["#abc ", "#12345", "red"].map(normalizeHex)).toEqual(["#ABC", undefined, undefined]);
});

test("recent colours are kept apart by session, newest first, for the latest sessions only", () => {
  useColorSession("chart-A");
  // The repeated red moves to the front instead of appearing twice, and text that is no colour is
  // dropped.
  for (const color of ["#ff0000", "#00ff00", "#ff0000", "not-a-color"]) recordRecentColor(color);
  expect(sessionRecentColors()).toEqual(["#FF0000", "#00FF00"]);
  useColorSession("chart-B");
  expect(sessionRecentColors()).toEqual([]);
  // Thirteen colours, from #000010 to #000022, go in; twelve stay.
  for (let i = 10; i < 23; i++) recordRecentColor(`#0000${i}`);
  expect(sessionRecentColors()).toHaveLength(12);
  // With these, 25 sessions have been used. B survives and A, the oldest, doesn't, so 24 are kept.
  for (let i = 0; i < 23; i++) useColorSession(`other-${i}`);
  useColorSession("chart-B");
  expect(sessionRecentColors()).toHaveLength(12);
  useColorSession("chart-A");
  expect(sessionRecentColors()).toEqual([]);
});

test("theme colours are offered as they are now, as colours or as references to their slots", () => {
  setEditorThemeColors({ accent3: "#abcdef", accent4: "no colour" });
  const values = (slots: boolean) => colorOptions({ slots }).map(({ value }) => value);
  expect(values(false).slice(2, 4)).toEqual(["#ABCDEF", expect.stringMatching(/^#[\dA-F]{6}$/)]);
  expect(values(true).slice(0, 2)).toEqual([{ accent: 1 }, { accent: 2 }]);
  setEditorThemeColors({});
});

test("a grid offers no colour twice", () => {
  useColorSession("grid");
  for (const color of ["#123456", "#ef4444", "#654321"]) recordRecentColor(color);
  const entries = swatchEntries({
    deck: ["#123456", "#EF4444", "#22C55E"],
    recents: ["#654321"],
    hints: ["1"],
  });
  const added = entries.filter((entry): entry is ColorEntry => "source" in entry);
  // #123456 is also a recent colour but counts as the document's; the red and green are presets
  // already, whatever their case.
  expect(added.map(({ color, source }) => [color, source])).toEqual([
    ["#123456", "document"],
    ["#654321", "recent"],
  ]);
  expect([entries[0], entries[1]].map((entry) => "hint" in entry)).toEqual([true, false]);
  expect(entries.at(-1)).toHaveProperty("picker");
});
