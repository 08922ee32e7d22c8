// How much room a text takes, estimated from its characters: nothing is drawn, so agents, exports and pages agree.

import { groupBy } from "../../base/lists";
import { charWidthEm, relativeFontWidth, widestWordWidth } from "../../kernel/text/textMeasure";
import { bulletLevelStyle, LINE_SEPARATOR, parseBulletLine } from "../model/bullets";
import type { ShapeElement, SlideElement, TextBoxStyle, TextElement } from "../model/schemas";
import { parseRichText, richTextPlain } from "../richText";
import { withFontSize } from "./elementWords";

export interface TextBoxMetrics {
  style: TextBoxStyle | undefined;
  /** The width that lines can use. */
  inner: number;
  /** The height that lines can use. */
  room: number;
  bold: boolean;
  size: number;
  /** A multiple of the font size. */
  lineHeight: number;
}

/** Widths of an average character, in font sizes. */
const CHAR_WIDTH = 0.5;
const BOLD_CHAR_WIDTH = 0.56;
/** How much wider capitals are than other letters. */
const CAPITALS = 1.25;
const SMALLEST_SCALE = 0.7;
const WIDTH_RESERVE = 1.05;
/** How much wider bold words are. */
const BOLD_WORD_WIDTH = 1.07;
/** Fonts differ, and a word that is a little too wide is broken. */
const WORD_RESERVE = 1.06;
/** A word that is broken in two reads worse than a small one. */
const SMALLEST_WORD_SCALE = 0.5;
/** By how much texts in wide fonts, or in capitals, may be wider than estimated. */
const AMPLE_WIDTH = 1.5;
const DRAWN_LINE_HEIGHT = 1.5;
/** In characters. Longer words are addresses, which may be broken anywhere. */
const LONGEST_WORD = 24;

export interface FittedElement<T extends SlideElement = SlideElement> {
  el: T;
  /** The text is still too tall, or a word too wide. */
  overflow: boolean;
  /** The font size was reduced. */
  shrunk: boolean;
}

/** The element with a font size, down to 70 %, at which its text fits and no word is broken in two. */
export function fitElementText<T extends SlideElement>(element: T): FittedElement<T>;
export function fitElementText(element: SlideElement): FittedElement {
  const unchanged = { el: element, overflow: false, shrunk: false };
  if (!hasText(element)) return unchanged;
  const metrics = textBoxMetrics(element);
  const grows = metrics.style?.autofit === "resize";
  const isLow = (scale: number) => grows || estimateTextHeight(element.text, metrics, scale) <= metrics.room;
  const [left, , right] = metrics.style?.inset ?? [0, 0, 0, 0];
  const wordRoom = element.kind === "shape" ? metrics.inner - left - right : metrics.inner;
  const wordScale = scaleForWords(element.text, metrics, wordRoom);
  if (isLow(1) && wordScale === 1) return unchanged;
  if (metrics.style?.autofit === "none") return { ...unchanged, overflow: true };
  const heightScale = [1, 0.95, 0.9, 0.85, 0.8, 0.75].find(isLow) ?? SMALLEST_SCALE;
  const fontSize = Math.max(
    4,
    wordScale < heightScale
      ? Math.floor(metrics.size * Math.max(wordScale, SMALLEST_WORD_SCALE) * 2) / 2
      : Math.round(metrics.size * heightScale * 2) / 2,
  );
  const overflow = !isLow(heightScale) || wordScale < SMALLEST_SCALE;
  return { el: withFontSize(element, fontSize), overflow, shrunk: true };
}

/** The scale from 0.5 to 1 at which a text fits its box, in steps of 0.025. */
export function fitTextScale(element: SlideElement): number {
  if (!hasText(element)) return 1;
  const metrics = textBoxMetrics(element);
  for (let step = 40; step > 20; step--) {
    if (estimateTextHeight(element.text, metrics, step / 40) <= metrics.room) return step / 40;
  }
  return 0.5;
}

/** Whether a text has so much room that it needn't be measured, whatever its font. */
export function hasAmpleRoom(element: TextElement | ShapeElement): boolean {
  const { text = "" } = element;
  const metrics = textBoxMetrics(element);
  const { style, size, inner, room } = metrics;
  // Without a size of its own, a text has the theme's, which isn't known here.
  if (!style?.fontSize) return false;
  const wide = { ...metrics, inner: inner / AMPLE_WIDTH, lineHeight: style.lineHeight ?? DRAWN_LINE_HEIGHT };
  const isList = style.bullets || (element.kind === "text" && element.role === "bullets");
  const gaps = isList ? 0.6 * size * text.split("\n").length : 0;
  return estimateTextHeight(text, wide) + gaps <= room + 0.5;
}

export function textBoxMetrics(element: TextElement | ShapeElement): TextBoxMetrics {
  const style = element.kind === "text" ? element.style : element.textStyle;
  const [left, top, right, bottom] = style?.inset ?? [0, 0, 0, 0];
  const { w, h } = element;
  let inner = w - left - right;
  let room = h - top - bottom;
  if (element.kind === "shape") {
    // Labels of shapes keep off the outline; those of chevrons off the slanted ends.
    inner = element.shape === "chevron" ? w - 2 * Math.min(h / 2, 0.3 * w) - 8 : w - 12;
    room -= 4;
  }
  return {
    style,
    inner,
    room,
    bold: (style?.fontWeight ?? 400) >= 600,
    size: style?.fontSize ?? 12,
    lineHeight: style?.lineHeight ?? 1.3,
  };
}

/** The height that a text takes in a box of these measures, with its font size scaled. */
export function estimateTextHeight(text: string, metrics: TextBoxMetrics, scale = 1): number {
  const { style } = metrics;
  const bullets = style?.bullets === true;
  const lines = text.split("\n").filter((line) => !bullets || line.trim() !== "");
  const spacing = (style?.paraSpacing ?? 0) + (style?.spaceBefore ?? 0);
  const heights = lines.map((line) => {
    const {
      level,
      text: words,
      plain,
    } = bullets ? parseBulletLine(line) : { level: 0, text: line, plain: true };
    const look = bulletLevelStyle(style, level);
    const indent = bullets ? look.bullet + (plain ? 0 : look.hang) : 0;
    return lineHeight(
      words,
      metrics,
      (look.fontSize ?? metrics.size) * scale,
      Math.max(1, metrics.inner - indent),
    );
  });
  return heights.reduce((sum, height) => sum + height, 0) + spacing * Math.max(0, lines.length - 1);
}

/** How many lines, and characters in all, a box holds at its font size. */
export function textCapacity(element: TextElement | ShapeElement): { lines: number; chars: number } {
  const { style, inner, room, bold, size, lineHeight } = textBoxMetrics(element);
  const { bullet, hang } = bulletLevelStyle(style, 0);
  const width = inner - (style?.bullets ? bullet + hang : 0);
  const lines = Math.max(1, Math.floor(room / (size * lineHeight)));
  const perLine = Math.max(1, Math.floor(width / (size * charWidth(style, bold))));
  return { lines, chars: perLine * lines };
}

/** The height the element needs to hold the text at its font size. */
export function neededTextHeight(element: TextElement | ShapeElement, text: string): number {
  const metrics = textBoxMetrics(element);
  return estimateTextHeight(text, metrics) + element.h - metrics.room;
}

function hasText(element: SlideElement): element is TextElement | (ShapeElement & { text: string }) {
  return (element.kind === "text" || element.kind === "shape") && Boolean(element.text?.trim());
}

/** Width of an average character, relative to the font size. */
function charWidth(style: TextBoxStyle | undefined, isBold = false): number {
  return (
    (isBold ? BOLD_CHAR_WIDTH : CHAR_WIDTH) *
    relativeFontWidth(style?.fontFamily) *
    (style?.uppercase ? CAPITALS : 1)
  );
}

/** The scale, at most 1, at which no word is broken. Those of a list's deeper levels have less room. */
function scaleForWords(text: string, metrics: TextBoxMetrics, room: number): number {
  const { style } = metrics;
  if (!style?.bullets) return Math.min(1, room / widestWord(text, metrics));
  const levels = groupBy(text.split("\n").map(parseBulletLine), ({ level }) => level);
  const scales = [...levels].map(([level, lines]) => {
    const { bullet, hang, fontSize: size = metrics.size } = bulletLevelStyle(style, level);
    const words = lines.map((line) => line.text).join("\n");
    return Math.max(1, room - bullet - hang) / widestWord(words, { ...metrics, size });
  });
  return Math.min(1, ...scales);
}

/** The width that a text needs for its longest word at its font size; 0 where it doesn't wrap. */
function widestWord(text: string, { style, size, bold }: TextBoxMetrics): number {
  if (style?.wrap === false || style?.vertical) return 0;
  const words = withFilledGaps(richTextPlain(text))
    .split(/\s+/)
    .filter(({ length }) => length > 1 && length <= LONGEST_WORD)
    .join(" ");
  if (words === "") return 0;
  const width =
    relativeFontWidth(style?.fontFamily) *
    widestWordWidth(style?.uppercase ? words.toUpperCase() : words, size);
  return WORD_RESERVE * (bold ? (width * BOLD_CHAR_WIDTH) / CHAR_WIDTH : width);
}

/** One paragraph, wrapped to the width. */
function lineHeight(words: string, metrics: TextBoxMetrics, fontSize: number, width: number): number {
  let height = 0;
  for (const segment of words.split(LINE_SEPARATOR)) {
    const runs = parseRichText(segment);
    const tallest = Math.max(fontSize, ...runs.map(({ size }) => size ?? 0));
    const pieces = runs.flatMap((run) => {
      const em = wordWidth(metrics.style, metrics.bold || run.bold) * (run.size || fontSize);
      return (withFilledGaps(run.text).match(/\S+|\s+/g) ?? []).map((piece) => ({
        isSpace: piece.trim() === "",
        width: em * textWidthEm(metrics.style?.uppercase ? piece.toUpperCase() : piece),
      }));
    });
    height += wrappedLines(pieces, width) * tallest * metrics.lineHeight;
  }
  return height;
}

/** No-break spaces hold words together, so that they are measured as one. */
function withFilledGaps(text: string): string {
  return text.replaceAll("\u00a0", "i");
}

/** Spaces at a line's end take no room, and words wider than the line are broken. */
function wrappedLines(pieces: readonly { isSpace: boolean; width: number }[], width: number): number {
  let lines = 1;
  let end = 0;
  for (const piece of pieces) {
    if (!piece.isSpace && end > 0 && end + piece.width > width) {
      lines += 1;
      end = 0;
    }
    end += piece.width;
    if (piece.isSpace || end <= width) continue;
    const more = Math.ceil(end / width) - 1;
    lines += more;
    end -= more * width;
  }
  return lines;
}

function textWidthEm(text: string): number {
  let width = 0;
  for (const character of text) width += charWidthEm(character);
  return width;
}

/** By how much words may be wider than the sum of their characters' usual widths. */
function wordWidth(style: TextBoxStyle | undefined, isBold = false): number {
  return WIDTH_RESERVE * relativeFontWidth(style?.fontFamily) * (isBold ? BOLD_WORD_WIDTH : 1);
}
