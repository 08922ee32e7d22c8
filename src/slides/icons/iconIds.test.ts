/*
 * Checks how icon ids, colours and descriptors are read from text. Valid input comes back in one
 * normal form, and anything else gives null rather than a partial result.
 */
import { expect, test } from "vitest";
import { hexToCssColor, normalizeHexColor, parseIconDescriptor, parseIconId } from "./iconIds";

test("icon ids name a known library and a plain name", () => {
  expect(parseIconId("tb:arrow-up")).toEqual({ library: "tb", name: "arrow-up" });
  for (const text of ["tb:Arrow-Up", "xx:arrow-up", "tb:", "arrow-up", "tb:a:b", ":home", ""])
    expect(parseIconId(text), text).toBeNull();
});

// Channels are clamped and rounded: 300 becomes ff, -5 becomes 00, and an alpha of 0.5 is 127.5,
// so 80. A full alpha of ff is dropped. An empty channel is refused, though Number("") would be 0.
test.each([
  ["#ABC", "#aabbcc"],
  [" aabbccff ", "#aabbcc"],
  ["#aabbcc80", "#aabbcc80"],
  ["rgba(255, 0, 0, 0.5)", "#ff000080"],
  ["rgb(300, -5, 10)", "#ff000a"],
  ["rgb(1, 2)", null],
  ["rgb(1, , 3)", null],
  ["red", null],
  ["", null],
  [7, null],
])("the colour %s is %s", (value, hex) => {
  expect(normalizeHexColor(value)).toBe(hex);
});

test("colours with an alpha are written as rgba", () => {
  // Hex 80 is 128, and 128 / 255 rounds to 0.502, so the 0.5 it came from isn't restored exactly.
  expect(hexToCssColor("#ff000080")).toBe("rgba(255,0,0,0.502)");
  expect(hexToCssColor("#1f6feb")).toBe("#1f6feb");
  expect(hexToCssColor(null)).toBeNull();
});

test("descriptors are read whole or not at all", () => {
  expect(parseIconDescriptor("PlovintaIcon/1:tb:home:filled:1f6feb:ab12")).toEqual({
    library: "tb",
    name: "home",
    style: "filled",
    color: "#1f6feb",
    nonce: "ab12",
  });
  // Flags have neither style nor colour, so both fields must be empty.
  expect(parseIconDescriptor("PlovintaIcon/1:fl:de:::ab12")).toMatchObject({ style: null, color: null });
  for (const text of [
    "PlovintaIcon/2:tb:home:filled:1f6feb:ab12",
    "PlovintaIcon/1:fl:de::1f6feb:ab12",
    "PlovintaIcon/1:si:zoom:filled:1f6feb:ab12",
    "PlovintaIcon/1:tb:home:filled:1f6feb:AB12",
    "PlovintaIcon/1:tb:home:filled:1f6feb",
    "A picture of a house",
    "",
  ])
    expect(parseIconDescriptor(text), text).toBeNull();
});
