import { expect, test } from "vitest";
import { parseXml, type XmlElement } from "../geometry/xmlTree";
import {
  applyColorMapOverride,
  readPalette,
  resolveOoxmlColor,
  toOpaqueHex,
  withPlaceholderColor,
} from "./colors";

function parse(content: string): XmlElement {
  return parseXml(`<a:root xmlns:a="urn:a">${content}</a:root>`);
}

const theme = parse(`<a:themeElements>
  <a:clrScheme>
    <a:dk1><a:sysClr val="windowText" lastClr="101010"/></a:dk1>
    <a:lt1><a:srgbClr val="fefefe"/></a:lt1>
    <a:accent1><a:srgbClr val="4472C4"/></a:accent1>
  </a:clrScheme>
  <a:fontScheme><a:majorFont><a:latin typeface="Georgia"/></a:majorFont></a:fontScheme>
</a:themeElements>`);
const palette = readPalette(theme, parse(""));

test.each([
  ['<a:schemeClr val="accent1"/>', "#4472c4"],
  ['<a:schemeClr val="tx1"/>', "#101010"],
  ['<a:schemeClr val="accent1"><a:lumMod val="75000"/></a:schemeClr>', "#2f5597"],
  ['<a:schemeClr val="accent1"><a:lumMod val="40000"/><a:lumOff val="60000"/></a:schemeClr>', "#b4c7e7"],
  ['<a:srgbClr val="000000"><a:alpha val="25000"/></a:srgbClr>', "rgba(0,0,0,0.25)"],
  ['<a:schemeClr val="phClr"/>', "#fefefe"],
  ['<a:prstClr val="orange"/>', "#ffa500"],
  ['<a:srgbClr val="0066CC"><a:gamma/><a:shade val="50000"/><a:invGamma/></a:srgbClr>', "#003366"],
  ['<a:scrgbClr r="100000" g="0" b="50000"/>', "#ff0080"],
  ['<a:schemeClr val="accent9"/>', undefined],
  ["<a:noFill/>", undefined],
])("%s is %s", (color, expected) => {
  const inStyle = withPlaceholderColor(palette, parse('<a:schemeClr val="bg1"/>'));
  expect(resolveOoxmlColor(parse(color), inStyle)).toBe(expected);
});

test("a slide may map the names of colours its own way", () => {
  const slide = parse('<a:clrMapOvr><a:overrideClrMapping tx1="lt1"/></a:clrMapOvr>');
  const mapped = applyColorMapOverride(palette, slide);
  expect(resolveOoxmlColor(parse('<a:schemeClr val="tx1"/>'), mapped)).toBe("#fefefe");
  expect(applyColorMapOverride(palette, parse(""))).toBe(palette);
  expect(palette.fonts).toEqual({ major: "Georgia" });
  expect(toOpaqueHex("rgba(255,0,0,0.2)")).toBe("#ff0000");
});
