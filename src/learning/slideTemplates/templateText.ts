// A text box of a template: its words, size, height and place.

import { clamp } from "../../base/clamp";
import { samePlain } from "../../base/plainCopy";
import { roundToStep } from "../../base/roundToStep";
import { framesMostlyOverlap, matchLayoutPlaceholder } from "../../composition/templates/learnedLayouts";
import {
  commentLines,
  KICKER_TEXT,
  PLACEHOLDER_TEXTS,
  SHORTER_TEXTS,
} from "../../composition/templates/placeholderTexts";
import { withFontSize } from "../../deck/components/elementWords";
import { isSymbolOnly } from "../../deck/components/fromElements";
import { frameOf, frameOverlap } from "../../deck/components/geometry";
import { fitElementText, neededTextHeight } from "../../deck/components/textFit";
import {
  type Frame,
  type LayoutPlaceholder,
  SLIDE_HEIGHT,
  type SlideElement,
  type TextElement,
  type TextRole,
} from "../../deck/model/schemas";
import { elementPlainText, elementsOfKind } from "../../deck/model/slideReads";
import { richTextPlain } from "../../deck/richText";
import type { StyleLayout } from "../../deck/style/styleSchema";
import type { MasterChrome } from "../chrome/masterChrome";
import { median, shareWhere } from "../statistics";
import { usualBulletLevels } from "./bulletLevels";
import type { TemplatePart } from "./counterparts";
import { isRuleLine } from "./similarity";

export interface TextSetting {
  /** The box has the same text on most slides, so the template keeps it. */
  isConstant: boolean;
  chromeRole: ReturnType<MasterChrome["roleOf"]>;
  /** All parts of the template. */
  parts: readonly TemplatePart[];
  /** The template's elements on the master layer. */
  chromeElements: readonly SlideElement[];
  layout: StyleLayout | undefined;
}

const GROWING_ROLES: readonly TextRole[] = ["title", "bullets", "body", "callout"];
const SNAPPING_ROLES: readonly TextRole[] = ["title", "subtitle", "body", "bullets"];
const FRAMING_ROLES: readonly TextRole[] = ["title", "subtitle", "tracker", "source", "footer"];
const MOST_GROWTH = 2.5;
/** A line may touch the inner margin below a title. */
const RULE_TOLERANCE = 4;
/** A narrower box that doesn't wrap holds a label; a wider one holds lines that its author broke by hand. */
const LEAST_WRAPPING_WIDTH = 240;

/** `original` is the part's element. */
export function templateText(original: TextElement, part: TemplatePart, setting: TextSetting): TextElement {
  const { isConstant, chromeRole, parts, layout } = setting;
  const keepsWords = isConstant || isSymbolOnly(elementPlainText(original));
  let box: TextElement = { ...original, ...part.frame, ...chromeRole };
  // Headings among its points make a list look like body text to the import.
  if (box.role === "body" && box.style.bullets && !part.owner && !keepsWords) box.role = "bullets";
  if (!keepsWords) box.text = chromeRole?.name === "kicker" ? KICKER_TEXT : placeholderText(box);
  if (part.owner) return box;

  const counterparts = elementsOfKind(part.counterparts, "text");
  const sizes = counterparts.flatMap(({ style }) => style.fontSize ?? []);
  if (sizes.length > 0) box = withFontSize(box, roundToStep(median(sizes), 0.5));
  const band = bandFrame(original, setting);
  if (band) {
    box = { ...box, ...band };
  } else {
    const others = parts.filter((other) => other !== part).map(({ frame }) => frame);
    box.h = grownHeight(box, counterparts, others);
    if (layout) box = snappedToLayout(box, counterparts, layout);
    if (box.role === "title") box = aboveRule(box, setting.chromeElements);
  }
  if (keepsWords) return box;
  if (box.style.bullets) {
    const placeholder = layout && box.ph && matchLayoutPlaceholder(layout, box);
    box.style = { ...box.style, levels: usualBulletLevels(box, counterparts, placeholder?.style) };
  }
  if (box.style.wrap === false && box.w >= LEAST_WRAPPING_WIDTH) box.style = { ...box.style, wrap: true };
  if (!band) box = belowEmptyLines(box, original.text);
  return { ...box, text: fittingText(box) };
}

/** Whether it is one of the texts around a slide's content. */
export function isFramingText(element: SlideElement): boolean {
  return element.kind === "text" && FRAMING_ROLES.includes(element.role);
}

/** A layout may hold a placeholder without any size. */
export function placeholderFrame({ frame }: LayoutPlaceholder): Frame {
  return { ...frame, w: Math.max(1, frame.w), h: Math.max(1, frame.h) };
}

function placeholderText({ role, text, style }: TextElement): string {
  if (role !== "bullets") return PLACEHOLDER_TEXTS[role];
  return commentLines(style.bullets ? clamp(text.split("\n").length, 2, 5) : 1);
}

/** A box with a fill and an outline is imported as a shape and a text of the same frame, which must stay together. */
function bandFrame(text: TextElement, { parts, chromeElements }: TextSetting): Frame | undefined {
  const isBand = (element: SlideElement) => element.kind === "shape" && frameOverlap(element, text) > 0.99;
  if (chromeElements.some(isBand)) return frameOf(text);
  return parts.find(({ element }) => isBand(element))?.frame;
}

/** Longer titles must not run through a line of the master that those of one line stand above. */
export function aboveRule(box: TextElement, chromeElements: readonly SlideElement[]): TextElement {
  const { x, y, w, h, style } = box;
  const { valign = "top" } = style;
  if (valign === "bottom") return box;
  const wordsHeight = neededTextHeight(box, "x");
  const wordsEnd = valign === "middle" ? y + (h + wordsHeight) / 2 : y + wordsHeight;
  const rules = chromeElements.filter(
    (rule) =>
      rule.kind === "shape" &&
      isRuleLine(rule) &&
      rule.h < rule.w &&
      rule.x < x + w &&
      rule.x + rule.w > x &&
      rule.y >= wordsEnd - RULE_TOLERANCE &&
      rule.y < y + h,
  );
  if (rules.length === 0) return box;
  if (valign === "top") return { ...box, h: Math.min(...rules.map((rule) => rule.y)) - y };
  // A single line of words stays in its place, and others go above it.
  return { ...box, h: roundToStep(wordsEnd - y, 0.1), style: { ...style, valign: "bottom" } };
}

/** Some texts are moved down by empty lines above them, which nobody would type again. */
function belowEmptyLines(box: TextElement, text: string): TextElement {
  const words = text.split("\n");
  while (words.length > 1 && richTextPlain(words[0]).trim() === "") words.shift();
  const drop = neededTextHeight(box, text) - neededTextHeight(box, words.join("\n"));
  if (drop <= 0) return box;
  const h = clamp(neededTextHeight(box, "x"), box.h - drop, box.h);
  return { ...box, y: roundToStep(box.y + box.h - h, 0.1), h: roundToStep(h, 0.1) };
}

/** Texts often run out of their boxes; the template makes room for the longest. */
function grownHeight(
  box: TextElement,
  counterparts: readonly TextElement[],
  others: readonly Frame[],
): number {
  const { role, x, y, w, h } = box;
  if (!GROWING_ROLES.includes(role)) return h;
  const needed = Math.max(...counterparts.map(({ text }) => neededTextHeight(box, text)));
  const grown = roundToStep(Math.min(needed, MOST_GROWTH * h, SLIDE_HEIGHT - y), 0.1);
  const isInTheWay = (other: Frame) =>
    other.x < x + w &&
    other.x + other.w > x &&
    other.y > y + h / 2 &&
    other.y < y + grown &&
    other.y + other.h > y + h;
  return role === "title" && others.some(isInTheWay) ? h : Math.max(h, grown);
}

/**
 * If a box is mostly in the layout's place, it takes the layout's frame and look, except for properties that most
 * slides override.
 */
function snappedToLayout(
  box: TextElement,
  counterparts: readonly TextElement[],
  layout: StyleLayout,
): TextElement {
  const placeholder = box.ph && SNAPPING_ROLES.includes(box.role) && matchLayoutPlaceholder(layout, box);
  if (!placeholder || !framesMostlyOverlap(counterparts, placeholder.frame)) return box;
  const isUsual = ([key, value]: [string, unknown]) =>
    shareWhere(counterparts, ({ style }) => samePlain(Reflect.get(style, key), value)) > 0.5;
  const overrides = Object.entries(box.style).filter(isUsual);
  // Authors pick a size for each slide's text: though no size is usual, the layout's may be rare. Long texts shrink by
  // themselves, so the template has the size of the shorter ones.
  const { fontSize: layoutSize = 0 } = placeholder.style;
  const sizes = counterparts.map(({ style }) => style.fontSize ?? layoutSize).sort((a, b) => a - b);
  const isResized = shareWhere(sizes, (size) => size !== layoutSize) > 0.5;
  const look = { ...placeholder.style, ...Object.fromEntries(overrides) };
  const fontSize = isResized ? sizes[Math.floor(0.75 * sizes.length)] : look.fontSize;
  const { style: sized } = fontSize ? withFontSize(box, fontSize) : box;
  const style = { ...sized, ...look, fontSize, levels: sized.levels, bullets: box.style.bullets };
  return { ...box, ...placeholderFrame(placeholder), style };
}

function fittingText(box: TextElement): string {
  const texts = [box.text, ...(SHORTER_TEXTS[box.role] ?? [])];
  const style = { ...box.style, autofit: "none" as const };
  return texts.find((text) => !fitElementText({ ...box, style, text }).overflow) ?? texts[texts.length - 1];
}
