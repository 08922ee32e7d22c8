/*
 * Feeds small pieces of presentation XML to the readers of free-form outlines and connectors and
 * compares the path strings they return. The results are scaled to 1000 × 1000 whatever the
 * shape's size, so the expected numbers are thousandths of width and height.
 */
import { expect, test } from "vitest";
import { connectorPath, customGeometryPath } from "./customGeometry";
import { readAdjustValues, xmlChild, xmlDescendants, xmlNumAttr } from "./ooxmlXml";
import { parseXml, type XmlElement } from "./xmlTree";

const NAMESPACE = 'xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"';

function parse(xml: string): XmlElement {
  return parseXml(`<root ${NAMESPACE}>${xml}</root>`);
}

function geometry(paths: string): XmlElement {
  return parse(`<a:pathLst>${paths}</a:pathLst>`);
}

const pt = (x: number | string, y: number | string) => `<a:pt x="${x}" y="${y}"/>`;

test("free-form outlines share one box, whatever their own sizes are", () => {
  const outline = geometry(
    `<a:path w="100" h="100"><a:moveTo>${pt(0, 0)}</a:moveTo><a:lnTo>${pt(50, 100)}</a:lnTo><a:close/></a:path>
     <a:path w="2000" h="1000"><a:moveTo>${pt(2000, 0)}</a:moveTo>
       <a:quadBezTo>${pt(1000, 500)}${pt("hc", 1000)}</a:quadBezTo></a:path>
     <a:path><a:moveTo>${pt(30, 20)}</a:moveTo></a:path>`,
  );
  // The second path measures 2000 × 1000, but hc is half the shape's width of 300, and 150 / 2000
  // gives 75. The third has no size of its own and uses 300 × 200, which turns 30, 20 into 100,
  // 100.
  expect(customGeometryPath(outline, 300, 200)).toBe("M0 0 L500 1000 Z M1000 0 Q500 500 75 1000 M100 100");
  expect(customGeometryPath(parse(""), 300, 200)).toBeUndefined();
});

test("an outline may be computed from the size of its shape", () => {
  const guide = (name: string, formula: string) => `<a:gd name="${name}" fmla="${formula}"/>`;
  const shape = parse(`<a:xfrm><a:ext cx="4000" cy="2000"/></a:xfrm><a:custGeom>
    <a:avLst>${guide("adj", "val 25000")}</a:avLst>
    <a:gdLst>${guide("x", "*/ w adj 100000")}${guide("y", "+- b 0 ssd4")}${guide("z", "?: x 500 0")}${guide("far", "pin l 9999 wd2")}</a:gdLst>
    <a:pathLst><a:path><a:moveTo>${pt("x", "t")}</a:moveTo><a:lnTo>${pt("r", "y")}</a:lnTo><a:lnTo>${pt("far", "z")}</a:lnTo></a:path></a:pathLst>
  </a:custGeom>`);
  // Guides count in the written 4000 × 2000, not in 40 × 20: x = 4000 × 25000 / 100000 = 1000, y =
  // 2000 − 500 = 1500, z = 500 because x is positive, and far is capped at 2000, half the width.
  expect(customGeometryPath(xmlChild(shape, "custGeom"), 40, 20)).toBe("M250 0 L1000 750 L500 250");
});

test.each([
  ["a quarter", 'wR="200" hR="100" stAng="0" swAng="5400000"', /^M400 100 C\S+ \S+ \S+ \S+ 200 200 L0 0$/],
  ["a full turn", 'wR="200" hR="100" stAng="0" swAng="21600000"', /^M400 100 (C[\d .]+){4}L0 0$/],
  ["nothing without a radius", 'wR="200" hR="0" stAng="0" swAng="5400000"', /^M400 100 L0 0$/],
])("an arc draws %s from where the pen stands", (_, arc, path) => {
  // A start angle of 0 means that the pen stands at the ellipse's right end. The centre is
  // therefore (200, 100), and a quarter turn ends below it at (200, 200).
  const outline = geometry(
    `<a:path w="1000" h="1000"><a:moveTo>${pt(400, 100)}</a:moveTo><a:arcTo ${arc}/><a:lnTo>${pt(0, 0)}</a:lnTo></a:path>`,
  );
  expect(customGeometryPath(outline, 10, 10)).toMatch(path);
});

test.each([
  ["bentConnector2", "M0 0 L1000 0 L1000 1000"],
  ["bentConnector3", "M0 0 L-200 0 L-200 1000 L1000 1000"],
  ["curvedConnector5", "M0 0 C-100 0 -200 250 -200 500 C-200 750 400 1000 1000 1000"],
  ["straightConnector1", undefined],
])("%s is drawn through its bends", (name, path) => {
  // −20000 of 100000 puts the first bend at −200, left of the box. bentConnector2 has no bend to
  // adjust.
  const adjust = readAdjustValues(parse('<a:gd name="adj1" fmla="val -20000"/>'));
  expect(connectorPath(name, adjust, 100, 50, false, false)).toBe(path);
});

test("presentation XML is read by local names, and missing nodes are no error", () => {
  const shape = parse('<a:spPr><a:ln w="12700.5emu"/><a:gd name="adj" fmla="*/ w 1 2"/></a:spPr>');
  expect(xmlNumAttr(xmlChild(shape, "spPr", "ln"), "w")).toBe(12700.5);
  expect(xmlNumAttr(xmlChild(shape, "style", "ln"), "w")).toBeUndefined();
  expect(xmlDescendants(shape, "ln")).toHaveLength(1);
  // The formula is not a plain val, so the default comes back.
  expect(readAdjustValues(xmlChild(shape, "spPr"))("adj", 25000)).toBe(25000);
});
