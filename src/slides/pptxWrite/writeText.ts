// Texts with their runs, paragraphs and bullets.
import type PptxGenJS from "pptxgenjs";
import { fitTextScale } from "../../deck/components/textFit";
import { LINE_SEPARATOR, parseBulletLine } from "../../deck/model/bullets";
import type { ShapeElement, TextBoxStyle, TextElement, Theme } from "../../deck/model/schemas";
import { parseRichText, type RichTextRun } from "../../deck/richText";
import { PathBuilder } from "../geometry/shapePath";
import { shapeTextArea } from "../geometry/shapePresets";
import { insetForLines, USUAL_LINE_HEIGHT } from "../lineSpacing";
import { bulletLook, numberStarts, plainLineLook } from "./bulletLooks";
import { customGeometryXml, roundRectXml, solidFillXml } from "./drawingXml";
import { type BulletLook, CAPITALS_MARK, noteShape, type SlideSheet } from "./exportRecords";
import { exportTypeface, pptxFrame, toPptxColor } from "./pptxUnits";
import { type TextLook, textElementLook } from "./textLooks";

type TextOptions = PptxGenJS.TextPropsOptions;

export function writeTextElement(sheet: SlideSheet, element: TextElement) {
  const { theme } = sheet;
  const look = textElementLook(element, theme);
  const { w, h } = element;
  const objectName = noteShape(sheet, element, {
    // LibreOffice breaks the lines of all titles, also of text boxes that became one here.
    isTitle: element.role === "title" && (look.style.wrap !== false || element.ph !== undefined),
    properties: `${roundRectXml(look.cornerRadius, w, h)}${solidFillXml(look.style.fill)}<a:ln><a:noFill/></a:ln>`,
    fontScale: fontScale(element, look.style),
  });
  sheet.slide.addText(paragraphRuns(element.text, look, theme, sheet.bulletLooks), {
    ...pptxFrame(element),
    ...textOptions(look),
    isTextBox: true,
    objectName,
  });
  if (element.role === "callout" && look.cornerRadius > 0) writeCalloutBar(sheet, element, look.cornerRadius);
}

/** The accent along a callout's left edge, which follows its rounded corners. */
function writeCalloutBar(sheet: SlideSheet, element: TextElement, radius: number) {
  const width = 3;
  const { x, y, w, h, rotation = 0 } = element;
  // The angle that the corner's arc covers up to the bar's right edge.
  const sweep = Math.acos(1 - width / radius);
  const top = radius - radius * Math.sin(sweep);
  const path = new PathBuilder(width, h)
    .M(width, top)
    .arc(radius, radius, radius, radius, Math.PI + sweep, -sweep)
    .L(0, h - radius)
    .arc(radius, h - radius, radius, radius, Math.PI, -sweep)
    .Z();
  const fill = solidFillXml(sheet.theme.colors.accent);
  const properties = `${customGeometryXml(path.done(), width, h)}${fill}<a:ln><a:noFill/></a:ln>`;
  // The bar turns about the callout's centre, not its own.
  const angle = (rotation * Math.PI) / 180;
  const way = (w - width) / 2;
  const frame = { x: x + way * (1 - Math.cos(angle)), y: y - way * Math.sin(angle), w: width, h };
  sheet.slide.addShape("rect", {
    ...pptxFrame({ ...element, ...frame }),
    objectName: noteShape(sheet, element, { properties }),
  });
}

/** How much smaller a text is drawn, where its box shrinks it. */
export function fontScale(element: TextElement | ShapeElement, style: TextBoxStyle): number | undefined {
  if (style.autofit !== "shrink") return undefined;
  if (element.kind === "text") return fitTextScale({ ...element, style });
  const [left, top, right, bottom] = shapeTextArea(element) ?? [0, 0, element.w, element.h];
  const room = { w: right - left, h: bottom - top, shape: "rect" } as const;
  return fitTextScale({ ...element, ...room, textStyle: style });
}

/** The options of a whole text box. */
export function textOptions({ style, isHeading, cornerRadius }: TextLook): TextOptions {
  const { fontFamily, autofit, color, lineHeight, inset, letterSpacing, vertical } = style;
  const options: TextOptions = {
    fontSize: style.fontSize ?? 12,
    align: style.align ?? "left",
    valign: style.valign ?? "top",
    wrap: style.wrap !== false,
    margin: 0,
  };
  // The theme's heading font; other texts take its body font by themselves.
  if (fontFamily) options.fontFace = exportTypeface(fontFamily);
  else if (isHeading) options.fontFace = "+mj-lt";
  if (autofit === "shrink" || autofit === "resize") options.fit = autofit;
  if ((style.fontWeight ?? 400) >= 600) options.bold = true;
  if (style.italic) options.italic = true;
  const textColor = toPptxColor(color);
  if (textColor) options.color = textColor.color;
  if (lineHeight) options.lineSpacingMultiple = Math.round((lineHeight / USUAL_LINE_HEIGHT) * 100) / 100;
  if (letterSpacing) options.charSpacing = Math.round(letterSpacing * 10) / 10;
  if (vertical) options.vert = vertical === "up" ? "vert270" : "vert";
  if (inset) {
    // Rounded corners push text inwards by themselves.
    const sides = inset.map((side) => Math.max(0, side - 0.29 * cornerRadius)) as typeof inset;
    const [left, top, right, bottom] = vertical ? sides : insetForLines(sides, style, true);
    options.margin = [left, right, bottom, top];
  }
  return options;
}

/** The runs of all paragraphs. */
export function paragraphRuns(
  text: string,
  { style, lead }: TextLook,
  theme: Theme,
  looks: Map<string, BulletLook>,
): PptxGenJS.TextProps[] {
  const isBulleted = style.bullets === true;
  const lines = text.split("\n").filter((line) => !isBulleted || line.trim() !== "");
  const defaultGap = isBulleted ? Math.round((style.fontSize ?? 12) * 6) / 10 : 0;
  const gap = style.paraSpacing || defaultGap;
  if (lines.length === 0) lines.push("");
  const items = lines.map(isBulleted ? parseBulletLine : unmarkedLine);
  const starts = numberStarts(items, style);
  return items.flatMap(({ level, text: words, plain }, i) => {
    const isLast = i === lines.length - 1;
    const options: TextOptions = {};
    if (isBulleted || style.hanging) {
      const isPlain = plain || style.bulletStyle === "none";
      const { code } = isPlain
        ? plainLineLook(looks, style, level)
        : bulletLook(looks, style, level, theme, starts[i]);
      options.bullet = { indent: style.indent || 12, characterCode: code };
    }
    if (level > 0) options.indentLevel = level;
    if (style.spaceBefore && i > 0) options.paraSpaceBefore = style.spaceBefore;
    if (gap && !isLast) options.paraSpaceAfter = gap;
    const own = level > 0 ? style.levels?.[level - 1] : undefined;
    const { color = style.color, fontSize } = own ?? {};
    const look: RunLook = { uppercase: style.uppercase, color, fontSize };
    if (lead && i === 0) Object.assign(look, lead, { isBold: true });
    return textRuns(words, look, options, isLast);
  });
}

const unmarkedLine = (text: string) => ({ level: 0, text, plain: true });

/** The look of a paragraph's runs without markup. */
export interface RunLook {
  color?: string;
  fontSize?: number;
  isBold?: boolean;
  uppercase?: boolean;
}

/** The runs of one paragraph; the first carries the paragraph's options, the last ends it. */
export function textRuns(
  text: string,
  look: RunLook,
  paragraphOptions: TextOptions,
  isLast: boolean,
): PptxGenJS.TextProps[] {
  const runs = parseRichText(text).flatMap((run, index) =>
    run.text.split(LINE_SEPARATOR).flatMap((piece, line): PptxGenJS.TextProps[] => {
      // The builder breaks lines before a run, never before a paragraph's first: that one may be empty.
      if (piece === "" && line === 0 && index > 0) return [];
      const options = runOptions(run, look);
      if (line > 0) options.softBreakBefore = true;
      return [{ text: look.uppercase ? CAPITALS_MARK + piece : piece, options }];
    }),
  );
  Object.assign(runs[0].options!, paragraphOptions);
  if (!isLast) runs[runs.length - 1].options!.breakLine = true;
  return runs;
}

function runOptions(run: RichTextRun, look: RunLook): TextOptions {
  const options: TextOptions = {};
  const fontSize = run.size ?? look.fontSize;
  const color = toPptxColor(run.color ?? look.color);
  if (run.bold || look.isBold) options.bold = true;
  if (run.italic) options.italic = true;
  if (fontSize) options.fontSize = fontSize;
  if (run.font) options.fontFace = exportTypeface(run.font);
  if (run.sup) options.superscript = true;
  if (run.sub) options.subscript = true;
  return Object.assign(options, color);
}
