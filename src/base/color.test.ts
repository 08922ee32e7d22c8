/*
 * Checks the colour functions from text to text, with parsing covered through `colorText`, which
 * gives different notations one comparable form.
 */
import { expect, test } from "vitest";
import { colorText, mixColor, parseColor, readableTextColor, relativeLuminance, withAlpha } from "./color";

// An alpha of 80 is 128 / 255, rounded to 0.502; an opacity of 1 gives the hex form.
test.each([
  ["#25e", "#2255EE"],
  [" #2563EB80 ", "rgba(37,99,235,0.502)"],
  ["rgba(0,0,0,1)", "#000000"],
  ["rgb(100% 0% 0% / 50%)", "rgba(255,0,0,0.5)"],
  ["hsl(120, 100%, 25%)", "#008000"],
  ["SteelBlue", "#4682B4"],
])("%s reads as %s", (text, expected) => {
  expect(colorText(parseColor(text)!)).toBe(expected);
});

test("what is no colour is left as it is", () => {
  // "constructor" guards the name lookup against inherited object members.
  expect(["#12", "constructor", "rgb(1,2)", "rgb(a,b,c)", "url(#x)"].map(parseColor)).toEqual(
    new Array(5).fill(null),
  );
  expect([withAlpha("url(#x)", 0.5), readableTextColor("url(#x)")]).toEqual(["url(#x)", "#111827"]);
});

test("text is white on fills where white has the higher contrast", () => {
  // The last fill is nearly transparent black, which over white is a light grey and so takes dark
  // ink.
  const fills = ["#1E3A8A", "#2563EB", "#60A5FA", "#BFDBFE", "rgba(0,0,0,0.1)"];
  expect(fills.map(readableTextColor)).toEqual(["#fff", "#fff", "#111827", "#111827", "#111827"]);
  expect([relativeLuminance("#fff"), relativeLuminance("black")]).toEqual([1, 0]);
});

test("colours mix and fade", () => {
  // Halfway, 127.5 rounds to 128, hex 80; the ends return their input unchanged, hence "red".
  expect([0, 0.5, 1].map((t) => mixColor("red", "#0000ff", t))).toEqual(["red", "#800080", "#0000ff"]);
  expect(withAlpha("#2563EB", 0.35)).toBe("rgba(37,99,235,0.35)");
});
