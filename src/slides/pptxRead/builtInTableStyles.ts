// PowerPoint's built-in table styles, by id. Files from other programs refer to them without including them.
import { parseXml, type XmlElement } from "../geometry/xmlTree";

/** The default look, by the theme colour that it is in. */
const BANDED_STYLE_COLORS: Readonly<Record<string, string>> = {
  "{073A0DAA-6AF3-43AB-8588-CEC1D06C72B9}": "dk1",
  "{5C22544A-7EE6-4342-B048-85BDC9FD1C3A}": "accent1",
  "{21E4AEA4-8DFA-4A89-87EB-49C32662AFE0}": "accent2",
  "{F5AB1C69-6EDB-4FF4-983F-18BD219EF322}": "accent3",
  "{00A15C55-8517-42AA-B614-E9B94910E393}": "accent4",
  "{7DF18680-E054-41AD-8BC1-D1AEF772440D}": "accent5",
  "{93296810-A885-4BE3-A3E7-6D5BEEA58F35}": "accent6",
};
const GRID_STYLE = "{5940675A-B579-460E-94D1-54222C63F5DA}";

export function builtInTableStyle(id: string): XmlElement | undefined {
  if (id === GRID_STYLE)
    return parseXml(`<tblStyle>${part("wholeTbl", "tx1", "", borders(ALL_SIDES, "tx1", 1))}</tblStyle>`);
  const color = Object.hasOwn(BANDED_STYLE_COLORS, id) ? BANDED_STYLE_COLORS[id] : undefined;
  if (!color) return undefined;
  const strong = (name: string, edge = "") =>
    part(name, "lt1", fill(color), edge && borders([edge], "lt1", 3), true);
  return parseXml(
    `<tblStyle>${[
      part("wholeTbl", "dk1", fill(color, 20), borders(ALL_SIDES, "lt1", 1)),
      part("band1H", "", fill(color, 40)),
      part("band1V", "", fill(color, 40)),
      strong("lastCol"),
      strong("firstCol"),
      strong("lastRow", "top"),
      strong("firstRow", "bottom"),
    ].join("")}</tblStyle>`,
  );
}

const ALL_SIDES = ["left", "right", "top", "bottom", "insideH", "insideV"];

function part(name: string, textColor: string, fillXml: string, bordersXml = "", isBold = false): string {
  const text =
    textColor && `<tcTxStyle${isBold ? ' b="on"' : ""}><schemeClr val="${textColor}"/></tcTxStyle>`;
  return `<${name}>${text}<tcStyle>${bordersXml}${fillXml}</tcStyle></${name}>`;
}

function fill(color: string, tintPercent?: number): string {
  const tint = tintPercent ? `<tint val="${tintPercent * 1000}"/>` : "";
  return `<fill><solidFill><schemeClr val="${color}">${tint}</schemeClr></solidFill></fill>`;
}

function borders(sides: readonly string[], color: string, points: number): string {
  const line = `<ln w="${points * 12_700}"><solidFill><schemeClr val="${color}"/></solidFill></ln>`;
  return `<tcBdr>${sides.map((side) => `<${side}>${line}</${side}>`).join("")}</tcBdr>`;
}
