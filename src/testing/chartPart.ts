// Chart parts of presentation files, made of small pieces.
import type { Theme } from "../deck/model/schemas";
import type { ChartModel } from "../kernel/model/chartModel";
import { parseXml, type XmlElement } from "../slides/geometry/xmlTree";
import { chartFromXml } from "../slides/pptxRead/chartXml";
import type { OoxmlPalette } from "../slides/pptxRead/colors";

/**
 * Each accent is a different colour, so a colour in the result tells which accent it came from.
 */
export const CHART_ACCENTS = ["#111111", "#222222", "#333333", "#444444", "#555555", "#666666"];
export const CHART_THEME: Theme = {
  fontHeading: "Arial",
  fontBody: "Arial",
  colors: {
    background: "#fff",
    text: "#000",
    muted: "#777",
    accent: "#111111",
    rule: "#ccc",
    series: CHART_ACCENTS,
  },
  titleSize: 24,
  bodySize: 14,
  footer: "",
};
/**
 * Maps "accent1" to "#111111" and so on up to "accent6". "tx1" has no colour of its own: it leads
 * through `clrMap` to "dk1" and so to black.
 */
export const CHART_PALETTE: OoxmlPalette = {
  scheme: new Map([
    ...CHART_ACCENTS.map((color, i): [string, string] => [`accent${i + 1}`, color]),
    ["dk1", "#000000"],
  ]),
  clrMap: new Map([["tx1", "dk1"]]),
  fonts: {},
};

export const FRAME = { w: 400, h: 300 };
export const CHART_SURROUNDINGS = { palette: CHART_PALETTE, pointFactor: 1, deckColors: CHART_ACCENTS };

/**
 * Declares the two prefixes that the pieces below use; without them their elements would have no
 * namespace. `before` goes into the chart space ahead of the chart itself.
 */
export function chartPart(chart: string, before = ""): XmlElement {
  const names = 'xmlns:c="urn:c" xmlns:a="urn:a"';
  return parseXml(`<c:chartSpace ${names}>${before}<c:chart>${chart}</c:chart></c:chartSpace>`);
}

/**
 * Throws if the reader returns nothing, so tests get a model without checking for it themselves.
 */
export function readChart(chart: string): ChartModel {
  const model = chartFromXml(chartPart(chart), CHART_THEME, FRAME, CHART_SURROUNDINGS);
  if (!model) throw new Error("The chart wasn't read.");
  return model;
}

/**
 * Indexes count from 0 in the order given. Cells go into the XML unescaped, so a name with an
 * ampersand must arrive escaped.
 */
export const points = (cells: (string | number)[]) =>
  cells.map((cell, i) => `<c:pt idx="${i}"><c:v>${cell}</c:v></c:pt>`).join("");
export const cat = (names: string[]) =>
  `<c:cat><c:strRef><c:strCache>${points(names)}</c:strCache></c:strRef></c:cat>`;
const CATEGORIES = cat(["A", "B", "C"]);

/** `more` comes before the data: fill, labels, single points. */
export function series(
  name: string,
  values: (string | number)[],
  more = "",
  categories = CATEGORIES,
  formatCode = "General",
): string {
  // The format code sits in the number cache, ahead of the points that it applies to.
  const cells = `<c:numRef><c:numCache><c:formatCode>${formatCode}</c:formatCode>${points(values)}</c:numCache></c:numRef>`;
  return `<c:ser><c:tx><c:strRef><c:strCache>${points([name])}</c:strCache></c:strRef></c:tx>${more}${categories}<c:val>${cells}</c:val></c:ser>`;
}

/**
 * The bars name the axes 1 and 2; a test that needs these axes adds them through `plot`.
 */
export const bars = (grouping: string, content: string, direction = "col") =>
  `<c:barChart><c:barDir val="${direction}"/><c:grouping val="${grouping}"/>${content}<c:axId val="1"/><c:axId val="2"/></c:barChart>`;
export const plot = (content: string, more = "") => `<c:plotArea>${content}</c:plotArea>${more}`;
/**
 * `color` is a complete colour element, such as an `a:schemeClr`, and not a hex string.
 */
export const fill = (color: string) => `<c:spPr><a:solidFill>${color}</a:solidFill></c:spPr>`;
export const NO_FILL = "<c:spPr><a:noFill/></c:spPr>";
