import { numberFormatFromPattern } from "../../kernel/migrations/patternFormat";
import type { NumberFormat, TextStyle } from "../../kernel/model/chartModel";
import { formatGanttDate } from "../../models/gantt/ganttDates";
import { type XmlNode, xmlAttr, xmlChild, xmlDescendants, xmlNumAttr } from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import { type OoxmlPalette, resolveOoxmlColor } from "./colors";

// What chart parts write in the same way everywhere: flags, cached cells, number formats and text looks.

/** What every reader of one chart needs. */
export interface ChartContext {
  palette: OoxmlPalette;
  /** Stage points in a point of the file. */
  pointFactor: number;
  /** The look of texts that have none of their own. */
  text: TextStyle;
}

type TextContext = Omit<ChartContext, "text">;

/** More points than any chart can show; a larger index is a broken file. */
const MAX_POINTS = 32_000;

/** Nothing without the element; without a value, the element alone says yes. */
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

/** The cells that the file remembers of its workbook, by index; those it knows nothing about are empty. */
export function readCachedPoints(reference: XmlNode): string[] {
  const texts: string[] = [];
  for (const point of xmlDescendants(reference, "pt")) {
    const index = xmlNumAttr(point, "idx") ?? texts.length;
    if (index >= 0 && index < MAX_POINTS) texts[Math.floor(index)] = xmlChild(point, "v")?.textContent ?? "";
  }
  return Array.from(texts, (text) => text ?? "");
}

/** Labels of several levels become one text each, dates are written out. */
export function readCategories(reference: XmlNode): string[] {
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
  const pattern = datePattern(sourceFormatCode(reference));
  if (!pattern) return texts;
  const is1904 = readChartFlag(reference?.root, "date1904") === true;
  return texts.map((text) => {
    const days = Number(text);
    if (text.trim() === "" || !Number.isFinite(days)) return text;
    return formatGanttDate(
      new Date(Date.UTC(is1904 ? 1904 : 1899, is1904 ? 0 : 11, (is1904 ? 1 : 30) + days)),
      pattern,
    );
  });
}

/** How the cells were formatted in the workbook. */
export function sourceFormatCode(reference: XmlNode): string | undefined {
  return xmlDescendants(reference, "formatCode")[0]?.textContent ?? undefined;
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

/** The part for positive numbers of a spreadsheet's number format; nothing for the general one. */
export function numberFormatFromCode(code: string | undefined): NumberFormat | undefined {
  if (!code || /^\s*general\s*$/i.test(code)) return undefined;
  const [positive] = code.split(";");
  // "[$€-407]" is a euro sign; "_x" keeps the width of a character free, "*x" fills a cell with it.
  const plain = positive
    .replace(/\[\$([^\]-]*)[^\]]*\]/g, "$1")
    .replace(/\[[^\]]*\]|_.|\*./g, "")
    .replaceAll("?", "#");
  const isPercent = plain.replace(/"[^"]*"|\\./g, "").includes("%");
  const text = plain.replace(/[\\"]/g, "").trim();
  if (!/[0#]/.test(text)) return undefined;
  // Commas behind the digits leave out three digits each.
  const [, thousands = ""] = /[0#](,+)(?![0#,])/.exec(text) ?? [];
  const pattern = text.replace(/([0#]),+(?![0#,])/, "$1");
  return numberFormatFromPattern({ pattern, scale: isPercent ? 0.01 : 1000 ** thousands.length });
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
