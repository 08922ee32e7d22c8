// Converts a text body to one text with markup and one style for its box. The look of most characters becomes the
// style, and only differences are marked in the text.

import { bulletLine, PLAIN_LINE_MARK } from "../../deck/model/bullets";
import type { TextBoxStyle } from "../../deck/model/schemas";
import { looksLike, type RichTextRun, serializeRichText } from "../../deck/richText";
import { roundTo } from "../../kernel/model/numberFormat";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { xmlAttr, xmlChild, xmlNumAttr } from "../geometry/ooxmlXml";
import { clampValue } from "../geometry/shapePath";
import type { XmlElement } from "../geometry/xmlTree";
import { insetForLines, USUAL_LINE_HEIGHT } from "../lineSpacing";
import { type BoxLook, boxLook, sizesDiffer, stageSize, usualTextColor } from "./boxLook";
import { emuToStage, type ImportContext } from "./importContext";
import { hangingLines, layOutList, sharedIndent } from "./listLayout";
import { writtenBullets } from "./numbering";
import { type Paragraph, readParagraphs, sampleParagraph } from "./paragraphs";
import {
  autofitOf,
  inherited,
  inheritedNumber,
  type TextChains,
  type TextClass,
  type TextContext,
  textChains,
  textContext,
  weightedMode,
} from "./textChains";

export interface ConvertedText {
  /** Markup, one line for each paragraph. */
  text: string;
  style: TextBoxStyle;
  isBulleted: boolean;
  hasText: boolean;
}

/** `inheritedShapes`: the placeholders that the body inherits from, nearest first. */
export function convertTextBody(
  body: XmlElement | null,
  inheritedShapes: readonly XmlElement[],
  textClass: TextClass,
  context: TextContext,
): ConvertedText {
  const chains = textChains(body, inheritedShapes, textClass, context);
  return condense(readParagraphs(body, chains, context), chains, context);
}

/** How text would look that is typed into an empty table cell. */
export function emptyCellStyle(body: XmlElement | null, context: TextContext): TextBoxStyle {
  const chains = textChains(body, [], "other", context);
  return condense([sampleParagraph(0, chains, context, xmlChild(body, "p"))], chains, context).style;
}

/** How text would look in a placeholder, whatever prompt it holds. */
export function placeholderTextStyle(
  shape: XmlElement | null,
  inheritedShapes: readonly XmlElement[],
  textClass: TextClass,
  importContext: ImportContext,
): TextBoxStyle {
  const context = textContext(importContext);
  const chains = textChains(xmlChild(shape, "txBody"), inheritedShapes, textClass, context);
  return condense([sampleParagraph(0, chains, context)], chains, context).style;
}

function condense(paragraphs: readonly Paragraph[], chains: TextChains, context: TextContext): ConvertedText {
  const visible = paragraphs.filter(({ isVisible }) => isVisible);
  const indent = sharedIndent(visible, context);
  const isList = indent === undefined;
  const look = boxLook(paragraphs, isList, context);
  const labels = writtenBullets(paragraphs);
  const list = isList ? layOutList(paragraphs, labels, look, chains, context) : undefined;
  const style: TextBoxStyle = {
    fontSize: look.fontSize,
    fontWeight: look.isBold ? 700 : 400,
    italic: look.isItalic || undefined,
    color: look.color,
    fontFamily: look.fontFamily,
    uppercase: look.isUpperCase || undefined,
    hanging: hangingLines(visible, context),
    ...paragraphStyle(paragraphs, visible, look, context),
    ...boxStyle(chains, context),
    ...list?.style,
  };
  if (style.inset && indent && !style.vertical) style.inset[0] += indent;
  if (style.inset && !style.vertical) {
    style.inset = insetForLines(style.inset, style, false).map((side) =>
      roundTo(side, 1),
    ) as typeof style.inset;
  }
  // Left-aligned text whose block is centred in its box.
  if (!isList && style.align === "left" && isCentredBlock(chains)) style.align = "center";
  // Lists have a distance between their items unless the file sets one.
  if (isList) style.paraSpacing ??= 0.1;
  const lines = paragraphs.map((paragraph, i) => {
    const level = list?.levels.get(paragraph) ?? 0;
    const own = level > 0 ? style.levels?.[level - 1] : undefined;
    const levelSize = own?.fontSize ?? look.fontSize;
    if (!paragraph.isVisible) return blankLine(paragraph, level, levelSize, isList, context);
    const markup = paragraphMarkup(
      paragraph,
      levelSize,
      { ...look, color: own?.color ?? look.color },
      context,
    );
    if (!isList) return markup;
    // At the start of a list's line, tabs would set its level.
    const text = markup.replace(/^\t+/, (tabs) => "\u2003".repeat(2 * tabs.length));
    const { bullet } = paragraph;
    // No line of such a list has a bullet until the user gives it some.
    if (style.bulletStyle === "none") return bulletLine(level, text);
    if (list?.marked.has(paragraph)) return bulletLine(level, text);
    const color = bullet?.color === look.color ? undefined : bullet?.color;
    const label = labels[i] && `${serializeRichText([withoutUnset({ text: labels[i], color })])} `;
    return bulletLine(level, PLAIN_LINE_MARK + (label ?? "") + text);
  });
  return {
    text: lines.join("\n"),
    style: withoutUnset(style),
    isBulleted: visible.filter(({ bullet }) => bullet).length * 2 > visible.length,
    hasText: visible.length > 0,
  };
}

/** Alignment and distances of lines and paragraphs. */
function paragraphStyle(
  paragraphs: readonly Paragraph[],
  visible: readonly Paragraph[],
  { fontSize }: BoxLook,
  { stage }: TextContext,
): TextBoxStyle {
  const most = <T>(read: (paragraph: Paragraph) => T) =>
    weightedMode(visible.map((paragraph) => [read(paragraph), paragraph.length] as const));
  const lineHeight = ({ chain }: Paragraph) => {
    const spacing = inherited(chain, (properties) => xmlChild(properties, "lnSpc"));
    const percent = xmlNumAttr(xmlChild(spacing, "spcPct"), "val");
    const points = xmlNumAttr(xmlChild(spacing, "spcPts"), "val");
    if (percent !== undefined) return (percent / 100_000) * USUAL_LINE_HEIGHT;
    if (points !== undefined) return ((points / 100) * stage.pointFactor) / fontSize;
    return USUAL_LINE_HEIGHT;
  };
  const distance = ({ chain, runs }: Paragraph, side: "spcBef" | "spcAft") => {
    const spacing = inherited(chain, (properties) => xmlChild(properties, side));
    const points = xmlNumAttr(xmlChild(spacing, "spcPts"), "val");
    if (points !== undefined) return (points / 100) * stage.pointFactor;
    const size = runs.length > 0 ? Math.max(...runs.map((run) => run.size)) * stage.pointFactor : fontSize;
    return ((xmlNumAttr(xmlChild(spacing, "spcPct"), "val") ?? 0) / 100_000) * size * USUAL_LINE_HEIGHT;
  };
  const mean = (values: readonly number[]) => {
    const value = values.reduce((sum, each) => sum + each, 0) / values.length;
    return value > 0.1 ? roundTo(value, 1) : undefined;
  };
  const letterSpacing = weightedMode(
    visible.flatMap(({ runs }) => runs.map((run) => [run.letterSpacing, run.text.length] as const)),
  );
  return {
    align: alignment(most(({ chain }) => inherited(chain, (properties) => xmlAttr(properties, "algn")))),
    lineHeight: clampValue(0.8, roundTo(most(lineHeight) ?? USUAL_LINE_HEIGHT, 2), 3),
    letterSpacing: roundTo((letterSpacing ?? 0) * stage.pointFactor, 2),
    spaceBefore: mean(paragraphs.slice(1).map((paragraph) => distance(paragraph, "spcBef"))),
    paraSpacing: mean(paragraphs.slice(0, -1).map((paragraph) => distance(paragraph, "spcAft"))),
  };
}

function alignment(name: string | undefined): TextBoxStyle["align"] {
  if (name === "ctr") return "center";
  if (name === "r") return "right";
  return name === "just" || name === "dist" ? "justify" : "left";
}

function isCentredBlock({ body }: TextChains): boolean {
  return /^(?:1|true)$/.test(inherited(body, (properties) => xmlAttr(properties, "anchorCtr")) ?? "");
}

/** How text lies in its box. */
function boxStyle(chains: TextChains, { stage }: TextContext): TextBoxStyle {
  const { body } = chains;
  const setting = (name: string) => inherited(body, (properties) => xmlAttr(properties, name));
  const margin = (name: string, usual: number) =>
    roundTo(emuToStage(inheritedNumber(body, name) ?? usual, stage), 1);
  const anchor = setting("anchor");
  return {
    autofit: autofitOf(chains),
    valign: anchor === "ctr" ? "middle" : anchor === "b" ? "bottom" : "top",
    inset: [margin("lIns", 91_440), margin("tIns", 45_720), margin("rIns", 91_440), margin("bIns", 45_720)],
    wrap: setting("wrap") === "none" ? false : undefined,
    vertical: textDirection(setting("vert")),
  };
}

/** The direction that a body or a table cell names for its text. */
export function textDirection(name: string | undefined): TextBoxStyle["vertical"] {
  if (name === "vert270") return "up";
  return name === "vert" || name === "eaVert" ? "down" : undefined;
}

/** Keeps the distance that a blank paragraph makes. Lists leave out lines without a character. */
function blankLine(
  { blankSize }: Paragraph,
  level: number,
  levelSize: number,
  isBulleted: boolean,
  context: TextContext,
): string {
  const size = stageSize(blankSize, context);
  const markup = serializeRichText([{ text: "\u00a0", ...(sizesDiffer(size, levelSize) && { size }) }]);
  if (isBulleted) return bulletLine(level, PLAIN_LINE_MARK + markup);
  return sizesDiffer(size, levelSize) ? markup : "";
}

function paragraphMarkup(
  { runs }: Paragraph,
  levelSize: number,
  look: BoxLook,
  context: TextContext,
): string {
  const marked: RichTextRun[] = [];
  for (const run of runs) {
    const size = stageSize(run.size, context);
    const color = run.color ?? usualTextColor(context);
    const next: RichTextRun = withoutUnset({
      text: run.caps && !look.isUpperCase ? capitals(run.text) : run.text,
      bold: (run.bold && !look.isBold) || undefined,
      italic: (run.italic && !look.isItalic) || undefined,
      // Markup has no translucent colours.
      color: color !== look.color && color.startsWith("#") ? color : undefined,
      sup: run.sup || undefined,
      sub: run.sub || undefined,
      size: sizesDiffer(size, levelSize) ? size : undefined,
      font: look.fontFamily && run.font !== look.fontFamily ? run.font : undefined,
    });
    const last = marked.at(-1);
    if (last && looksLike(last, next)) last.text += next.text;
    else marked.push(next);
  }
  return serializeRichText(marked);
}

/** Page numbers stay what they are. */
export function capitals(text: string): string {
  return text.toUpperCase().replace(/\{PAGES?\}/g, (token) => token.toLowerCase());
}
