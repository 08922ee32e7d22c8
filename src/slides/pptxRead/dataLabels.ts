// Reads the settings of value labels: those of a whole plot, of a series, and of single points.
import type { LabelPart, TextStyle } from "../../kernel/model/chartModel";
import { flattenLabelParts, joinTextParts } from "../../kernel/values/labelTemplates";
import { xmlAttr, xmlChild, xmlChildren, xmlDescendants, xmlLocalName } from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import { ownFormatCode } from "./chartAxes";
import {
  type ChartContext,
  chartNumber,
  chartValue,
  readCachedPoints,
  readChartFlag,
  readTextStyle,
} from "./chartValues";

/** The label of one point. */
export interface DataLabel {
  /** The content in order; a label without any isn't shown. */
  content: readonly LabelPart[];
  /** The position as the file names it: "ctr", "outEnd", … */
  pos?: string;
  /** Absent: its number is printed like its cell. */
  formatCode?: string;
  style: TextStyle;
  /** The user has dragged it from its place. */
  isMoved: boolean;
}

export interface DataLabels {
  usual: DataLabel;
  /** Labels that are described by themselves. */
  single: ReadonlyMap<number, DataLabel>;
}

const NO_LABEL: DataLabel = { content: [], style: {}, isMoved: false };

/** Whether every label that is shown by itself was dragged away from its place. */
export function areDragged({ single }: DataLabels): boolean {
  const shown = [...single.values()].filter(({ content }) => content.length > 0);
  return shown.length > 0 && shown.every(({ isMoved }) => isMoved);
}

export function dataLabelAt({ usual, single }: DataLabels, index: number): DataLabel {
  return single.get(index) ?? usual;
}

/** `fallback` are the labels of the whole plot, for a series without settings of its own. */
export function readDataLabels(
  element: XmlElement | null,
  fallback: DataLabels | undefined,
  context: ChartContext,
): DataLabels {
  if (!element) return fallback ?? { usual: NO_LABEL, single: new Map() };
  const cellTexts = readCachedPoints(xmlDescendants(element.parentElement, "dlblRangeCache")[0]);
  const usual = readDataLabel(element, NO_LABEL, "", context);
  const single = new Map(cellTexts.map((text, i) => [i, readDataLabel(element, NO_LABEL, text, context)]));
  for (const label of xmlChildren(element, "dLbl")) {
    const index = chartNumber(label, "idx");
    if (index !== undefined) single.set(index, readDataLabel(label, usual, cellTexts[index] ?? "", context));
  }
  return { usual, single };
}

/** `cellText` is the text of a cell beside the data, which labels may show for this point. */
function readDataLabel(
  element: XmlElement,
  usual: DataLabel,
  cellText: string,
  context: ChartContext,
): DataLabel {
  const parts = readChartFlag(element, "delete") === true ? [] : chosenParts(element, cellText, context);
  const words = xmlChild(element, "tx", "rich");
  return {
    content: words && parts.length > 0 ? writtenParts(words, cellText) : withSeparators(element, parts),
    pos: chartValue(element, "dLblPos") ?? usual.pos,
    formatCode: xmlChild(element, "numFmt") ? ownFormatCode(element) : usual.formatCode,
    style: { ...usual.style, ...readTextStyle(element, context) },
    isMoved: isMoved(element),
  };
}

function chosenParts(element: XmlElement, cellText: string, { isRing }: ChartContext): LabelPart[] {
  const [cells] = xmlDescendants(xmlChild(element, "extLst"), "showDataLabelsRange");
  const shown = (name: string, part: LabelPart) => (readChartFlag(element, name) === true ? [part] : []);
  return [
    ...(xmlAttr(cells, "val") === "1" && cellText ? [{ kind: "text", text: cellText } as const] : []),
    ...shown("showSerName", { kind: "series" }),
    ...shown("showCatName", { kind: "category" }),
    ...shown("showVal", { kind: "value" }),
    ...(isRing ? shown("showPercent", { kind: "percent" }) : []),
  ];
}

/** Without a separator of its own, a label has its numbers below its names. */
function withSeparators(element: XmlElement, parts: readonly LabelPart[]): LabelPart[] {
  const own = xmlChild(element, "separator")?.textContent;
  const isNumber = ({ kind }: LabelPart) => kind === "value" || kind === "percent";
  return parts.flatMap((part, i): LabelPart[] => {
    if (i === 0) return [part];
    const usual = isNumber(part) && !isNumber(parts[i - 1]) ? "\n" : "; ";
    return [{ kind: "text", text: own ?? usual }, part];
  });
}

const FIELD_PARTS: Readonly<Record<string, LabelPart>> = {
  VALUE: { kind: "value" },
  YVALUE: { kind: "value" },
  PERCENTAGE: { kind: "percent" },
  SERIESNAME: { kind: "series" },
  CATEGORYNAME: { kind: "category" },
};

/** The words typed into a label, with the values of its fields. */
function writtenParts(words: XmlElement, cellText: string): LabelPart[] {
  const parts = xmlChildren(words, "p").flatMap((paragraph, i): LabelPart[] => [
    ...(i > 0 ? [{ kind: "text", text: "\n" } as const] : []),
    ...xmlChildren(paragraph).flatMap((run) => writtenPart(run, cellText) ?? []),
  ]);
  return joinTextParts(flattenLabelParts(parts));
}

function writtenPart(run: XmlElement, cellText: string): LabelPart | undefined {
  const name = xmlLocalName(run);
  const type = name === "fld" ? (xmlAttr(run, "type") ?? "") : "";
  if (type === "CELLRANGE") return { kind: "text", text: cellText };
  if (Object.hasOwn(FIELD_PARTS, type)) return FIELD_PARTS[type];
  if (name === "br") return { kind: "text", text: "\n" };
  const text = xmlChild(run, "t")?.textContent;
  return text ? { kind: "text", text } : undefined;
}

/** Labels moved by less of the chart's size are where they belong. */
const MOVED_SHARE = 0.015;

function isMoved(label: XmlElement): boolean {
  const layout = xmlChild(label, "layout", "manualLayout");
  return ["x", "y"].some((name) => Math.abs(chartNumber(layout, name) ?? 0) > MOVED_SHARE);
}
