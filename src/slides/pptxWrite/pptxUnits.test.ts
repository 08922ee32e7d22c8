/*
 * Pins the conversions of fonts, colours and frames that the PowerPoint writer relies on,
 * including the inputs that give no colour or no turn.
 */
import { expect, test } from "vitest";
import { exportFont, pptxFrame, toPptxColor } from "./pptxUnits";

test.each([
  ["Inter", "Arial"],
  [" calibri ", "calibri"],
  ["Calibri Light", "Calibri Light"],
  ["JetBrains Mono", "Courier New"],
  ["Monotype Corsiva", "Monotype Corsiva"],
  ["Gill Sans MT", "Gill Sans MT"],
  ["Arial Black", "Arial Black"],
  ["Roboto Light", "Arial"],
  ["Source Serif Pro", "Georgia"],
])("%s goes out as %s", (family, exported) => expect(exportFont(family)).toBe(exported));

// Hex 80 is 128/255, about 0.502 opaque, so 49.8 percent transparent, rounded to 50.
test.each([
  ["#abc", { color: "AABBCC" }],
  ["#0f766e80", { color: "0F766E", transparency: 50 }],
  ["rgba(0, 0, 0, 0.25)", { color: "000000", transparency: 75 }],
  ["rgba(10, 20, 30, 0)", undefined],
  ["none", undefined],
  ["accent", undefined],
])("the colour %s", (text, color) => expect(toPptxColor(text)).toEqual(color));

test("elements turn clockwise from 0 to 360 degrees", () => {
  const frame = { id: "a", x: 72, y: 36, w: 144, h: 72 };
  // -15 % 360 stays -15 in JavaScript; adding 360 gives 345. Lengths divide by 72.
  expect(pptxFrame({ ...frame, rotation: -15 })).toEqual({ x: 1, y: 0.5, w: 2, h: 1, rotate: 345 });
  expect(pptxFrame({ ...frame, rotation: 360 })).not.toHaveProperty("rotate");
});
