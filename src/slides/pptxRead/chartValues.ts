import type { TextStyle } from "../../kernel/model/chartModel";
import { formatNumber } from "../../kernel/model/numberFormat";
import { addDays } from "../../kernel/values/dates";
import { formatGanttDate } from "../../models/gantt/ganttDates";
import { type XmlNode, xmlAttr, xmlChild, xmlDescendants, xmlNumAttr } from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import { type OoxmlPalette, resolveOoxmlColor } from "./colors";
import { GENERAL_FORMAT, numberFormatFromCode } from "./formatCodes";

// The elements that all chart parts have in common: flags, cached cells, number formats and text looks.

/** The data that every reader of a chart needs. */
export interface ChartContext {
  palette: OoxmlPalette;
  /** Stage points in a point of the file. */
  pointFactor: number;
  /** The look of texts that have none of their own. */
  text: TextStyle;
  /** The deck's palette: accents of the same colour stay slots of it. */
  deckColors: readonly string[];
  /** A pie or doughnut: labels may show shares. */
  isRing: boolean;
}

/** The part of the context that is known before the chart is read. */
export type ChartSurroundings = Pick<ChartContext, "palette" | "pointFactor" | "deckColors">;

type TextContext = Pick<ChartContext, "palette" | "pointFactor">;

/** More points than any chart can show; a larger index is a broken file. */
const MAX_POINTS = 32_000;

/** Undefined when the element is missing; true when it has no `val`. */
export function readChartFlag(element: XmlNode, name: string): boolean | undefined {
  const flag = xmlChild(element, name);
  if (!flag) return undefined;
  const value = xmlAttr(flag, "val");
  return value !== "0" && value !== "false";
}

export function chartValue(element: XmlNode, ...path: string[]): string | undefined {
  return xmlAttr(xmlChild(element, ...path), "val");
}

export function chartNumber(element: XmlNode, ...path: string[]): number | undefined {
  return xmlNumAttr(xmlChild(element, ...path), "val");
}

/** The workbook's cells that are cached in the file, by index; missing ones are empty. */
export function readCachedPoints(reference: XmlNode): string[] {
  const texts: string[] = [];
  for (const point of xmlDescendants(reference, "pt")) {
    const index = xmlNumAttr(point, "idx") ?? texts.length;
    if (index >= 0 && index < MAX_POINTS) texts[Math.floor(index)] = xmlChild(point, "v")?.textContent ?? "";
  }
  return Array.from(texts, (text) => text ?? "");
}

/** Labels of several levels become one text each; numbers and dates are written as the axis shows them. */
export function readCategories(reference: XmlNode, axisFormatCode: string | undefined): string[] {
  const levels = xmlDescendants(reference, "lvl").map(readCachedPoints);
  if (levels.length > 1) {
    const [inner, ...outer] = levels;
    const count = Math.max(...levels.map((level) => level.length));
    // A group has its name at its first category only.
    const names = outer.reverse().map((level) => {
      let current = "";
      return Array.from({ length: count }, (_, i) => {
        current = level[i] || current;
        return current;
      });
    });
    return Array.from({ length: count }, (_, i) =>
      [...names.map((level) => level[i]), inner[i]].filter(Boolean).join(" "),
    );
  }
  const texts = readCachedPoints(reference);
  if (xmlDescendants(reference, "strCache").length > 0) return texts;
  const codes = readFormatCodes(reference, texts.length);
  const is1904 = readChartFlag(reference?.root, "date1904") === true;
  return texts.map((text, i) => {
    const value = Number(text);
    const code = axisFormatCode ?? codes[i];
    const pattern = datePattern(code);
    if (text.trim() === "" || !Number.isFinite(value)) return text;
    if (!pattern) return formatNumber(value, numberFormatFromCode(code, value) ?? GENERAL_FORMAT);
    const start = is1904 ? Date.UTC(1904, 0, 1) : Date.UTC(1899, 11, 30);
    return formatGanttDate(addDays(new Date(start), value), pattern);
  });
}

/** How each of the first `count` cells was formatted in the workbook. */
export function readFormatCodes(reference: XmlNode, count: number): (string | undefined)[] {
  const usual = xmlDescendants(reference, "formatCode")[0]?.textContent;
  const codes = Array.from({ length: count }, () => usual);
  for (const point of xmlDescendants(reference, "pt")) {
    const [index, code] = [xmlNumAttr(point, "idx") ?? -1, xmlAttr(point, "formatCode")];
    if (code !== undefined && Object.hasOwn(codes, index)) codes[index] = code;
  }
  return codes;
}

/** A spreadsheet's date format in the letters of ours; nothing for formats of numbers. */
function datePattern(code: string | undefined): string | undefined {
  const letters = (code ?? "")
    .split(";")[0]
    .replace(/\[[^\]]*\]|["\\]/g, "")
    .toLowerCase();
  if (!/[dmy]/.test(letters) || /[0#hs]|general/.test(letters)) return undefined;
  return letters.replace(/m+/g, (run) => run.toUpperCase().slice(0, 4)).replace(/d{3,}/g, "EEE");
}

/** The text look that an axis, a legend or labels have for all their texts. */
export function readTextStyle(element: XmlNode, context: TextContext): TextStyle {
  return textStyleOf(xmlDescendants(xmlChild(element, "txPr"), "defRPr")[0], context);
}

/** The look of the words of a title: what its first words add to the usual look. */
export function readTitleStyle(title: XmlNode, context: ChartContext): TextStyle {
  const [usual] = xmlDescendants(title, "defRPr");
  const [own] = xmlDescendants(title, "rPr");
  return { ...textStyleOf(usual, context), ...textStyleOf(own, context) };
}

function textStyleOf(look: XmlElement | undefined, { palette, pointFactor }: TextContext): TextStyle {
  const size = xmlNumAttr(look, "sz");
  const color = resolveOoxmlColor(xmlChild(look, "solidFill"), palette);
  const bold = xmlAttr(look, "b");
  return {
    ...(size && { fontSize: Math.round((size / 100) * pointFactor * 10) / 10 }),
    ...(color && { color }),
    ...(bold !== undefined && { fontWeight: bold === "1" || bold === "true" ? "bold" : "normal" }),
  };
}

/** The words of a title or a label, a line for each paragraph. */
export function readRichText(element: XmlNode): string {
  const paragraphs = xmlDescendants(element, "p").map((paragraph) =>
    xmlDescendants(paragraph, "t")
      .map((run) => run.textContent ?? "")
      .join(""),
  );
  return paragraphs.join("\n").trim();
}
