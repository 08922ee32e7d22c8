// The colours, fonts and sizes that the slides really use, whatever their files' themes declare.

import { clamp } from "../../base/clamp";
import { contrastRatio, mixColor, readableInk } from "../../base/color";
import { maxBy, sumOf } from "../../base/lists";
import { plainCopy } from "../../base/plainCopy";
import type { SlideDescription } from "../../composition/classify/describeSlide";
import { isFrameKind } from "../../composition/slideKinds";
import { layoutUseCount } from "../../composition/templates/learnedLayouts";
import { frameArea, SLIDE_AREA } from "../../deck/components/geometry";
import { parseBulletLine } from "../../deck/model/bullets";
import type { Frame, ShapeElement, TextElement, TextRole, Theme } from "../../deck/model/schemas";
import { elementPlainText, elementsOfKind } from "../../deck/model/slideReads";
import { parseRichText } from "../../deck/richText";
import type { StyleLayout } from "../../deck/style/styleSchema";
import { isFullSlide } from "../chrome/chromeTraits";
import { mostCommon, shareWhere, WeightedCounter, wholeMedian } from "../statistics";
import {
  COLORFUL,
  countAsOne,
  distinctColors,
  hexColor,
  isReadableOn,
  isShadeOf,
  lightness,
  saturation,
  standsOutFrom,
} from "./colorTraits";

type ThemeType = Partial<Pick<Theme, "fontHeading" | "fontBody" | "titleSize" | "bodySize">>;

/** Inks with at least this saturation are colours, though pale ones. PowerPoint's own blue-greys have slightly less. */
const LEAST_TINT = 0.22;
const LEAST_MUTED_CONTRAST = 2;
const LEAST_SERIES_CONTRAST = 1.5;
/** The share of all slides' area from which a fill is more than a single mark. */
const LEAST_FILL_SHARE = 0.0005;
/** The share of the slides from which a fill is more than that of a few drawings. */
const LEAST_SLIDES = 0.1;
/** The share of all written characters from which a colour is more than the mark of a single word. */
const LEAST_INK_SHARE = 0.03;
/** The share of the texts from which a font or size of the layouts counts as used. */
const LEAST_USE = 1 / 3;
/** In characters. */
const LINE_LENGTH = 40;

/** The theme that most of the slides were drawn with. */
export function commonTheme(slides: readonly SlideDescription[]): Theme | undefined {
  const keys = slides.map(({ theme }) => JSON.stringify(theme));
  const usual = mostCommon(keys);
  return usual === undefined ? undefined : slides[keys.indexOf(usual)].theme;
}

/** The different themes of the slides' decks. */
export function sourceThemes(slides: readonly SlideDescription[]): Theme[] {
  return [...new Map(slides.map(({ theme }) => [JSON.stringify(theme), theme])).values()];
}

/** Properties that can't be measured are taken from `base`. */
export function measureTheme(slides: readonly SlideDescription[], base: Theme): Theme {
  const pages = contentSlides(slides);
  const background = mostCommon((pages.length > 0 ? pages : slides).map(groundOf)) ?? base.colors.background;
  const [text = base.colors.text, ...otherInks] = textColors(slides, background);
  const texts = textsOf(slides);
  const titles = texts.filter(({ role }) => role === "title");
  const fills = shapeFills(slides, background);
  const greys = fills.filter((fill) => saturation(fill) < COLORFUL);
  // Pale colours suit panels, but are hardly seen as thin bars or lines.
  const isPale = (color: string) => contrastRatio(color, background) < LEAST_SERIES_CONTRAST;
  const withPaleLast = (colors: readonly string[]) =>
    colors.toSorted((a, b) => Number(isPale(a)) - Number(isPale(b)));
  // A file's own palette often holds the colour of the ground, in which a series would be invisible.
  const declared = base.colors.series
    .flatMap((color) => hexColor(color) ?? [])
    .filter((color) => standsOutFrom(background, color));
  const brandFills = fills.filter(isBrandColor);
  const measured = withPaleLast(usualFirst(brandFills, slides));
  // Charts take up the colours of the company's palette in its own order, whichever covers most of the slides.
  const isPaletteInUse = isDrawnIn(slides, brandFills, declared);
  const seen = [...brandFills, ...brandInks(slides)];
  const used = withPaleLast([base.colors.accent.toLowerCase(), ...declared]).filter((color) =>
    seen.some((other) => countAsOne(other, color)),
  );
  const [accent = base.colors.accent] = isPaletteInUse ? used : measured;
  const series = distinctColors(
    isPaletteInUse ? declared : withPaleLast([...measured, ...greys, ...declared]),
  );
  const isBaseMutedVisible = contrastRatio(base.colors.muted, background) >= LEAST_MUTED_CONTRAST;
  const isTextNeutral = saturation(text) < COLORFUL;
  // Mixed with the ground, yellow words on blue would turn green.
  const neutralInk = isTextNeutral ? text : readableInk(background, ["#000000", "#ffffff"]);
  const muted =
    isBaseMutedVisible && isTextNeutral ? base.colors.muted : mixColor(neutralInk, background, 0.3);

  const isMutedInk = (color: string) =>
    color === hexColor(base.colors.muted) ||
    (saturation(color) < LEAST_TINT && contrastRatio(color, background) < contrastRatio(text, background));

  const content = textsOf(pages);
  const usualFont = (list: TextElement[]) =>
    mostCommon(list.map(({ style }) => style.fontFamily || undefined));
  const titleSizes = content.filter(({ role }) => role === "title").map(({ style }) => style.fontSize);
  const bodyLines = content
    .filter(({ role, layer }) => (role === "body" || role === "bullets") && layer !== "master")
    .flatMap(linesOf)
    .map(({ style }) => style.fontSize);
  return {
    fontHeading: usualFont(titles) ?? base.fontHeading,
    fontBody: usualFont(texts.filter(({ role }) => role !== "title")) ?? base.fontBody,
    colors: {
      background,
      text,
      muted: otherInks.find(isMutedInk) ?? muted,
      accent,
      rule: base.colors.rule,
      series: series.length > 0 ? series : [...base.colors.series],
    },
    titleSize: wholeMedian(titleSizes, 8, 80) ?? base.titleSize,
    bodySize: wholeMedian(bodyLines, 6, 40) ?? base.bodySize,
    footer: usualFooter(texts, slides.length) ?? base.footer,
  };
}

/** The fonts and sizes of the layouts' title and body placeholders, weighted by how often each layout was used. */
export function themeFromLayouts(layouts: readonly StyleLayout[]): ThemeType | undefined {
  const mostUsed = maxBy(layouts, layoutUseCount);
  if (!mostUsed) return undefined;
  function usual<Field extends "fontFamily" | "fontSize">(role: TextRole, field: Field) {
    const counter = new WeightedCounter<NonNullable<TextElement["style"][Field]>>();
    for (const layout of layouts) {
      const ofRole = layout.placeholders.filter((placeholder) => placeholder.role === role);
      const value = maxBy(ofRole, ({ frame }) => frameArea(frame))?.style[field];
      if (value) counter.add(value, layoutUseCount(layout));
    }
    return counter.ranked().at(0);
  }
  const fontHeading = usual("title", "fontFamily") ?? mostUsed.fontHeading;
  const fontBody = usual("body", "fontFamily") ?? mostUsed.fontBody;
  const titleSize = usual("title", "fontSize");
  const bodySize = usual("body", "fontSize");
  return {
    ...(fontHeading && { fontHeading }),
    ...(fontBody && { fontBody }),
    ...(titleSize && { titleSize: clamp(titleSize, 8, 80) }),
    ...(bodySize && { bodySize: clamp(bodySize, 6, 40) }),
  };
}

/** Leaves out a font or size that the slides hardly use: many decks override a layout's defaults on every slide. */
export function typeInUse(declared: ThemeType, slides: readonly SlideDescription[]): ThemeType {
  const texts = textsOf(contentSlides(slides));
  const titles = texts.filter(({ role }) => role === "title");
  const bodies = texts.filter(({ role }) => role === "body" || role === "bullets");
  function inUse<T>(value: T, list: readonly TextElement[], field: "fontFamily" | "fontSize") {
    // Measured in placeholders where there are any: the labels of drawings say nothing about a layout.
    const placed = list.filter(({ ph }) => ph);
    const samples = placed.length > 0 ? placed : list;
    const share = shareWhere(samples, ({ style }) => (style[field] ?? value) === value);
    return samples.length === 0 || share >= LEAST_USE ? value : undefined;
  }
  return plainCopy({
    fontHeading: inUse(declared.fontHeading, titles, "fontFamily"),
    fontBody: inUse(declared.fontBody, bodies, "fontFamily"),
    titleSize: inUse(declared.titleSize, titles, "fontSize"),
    bodySize: inUse(declared.bodySize, bodies, "fontSize"),
  });
}

/** For a gradient over the whole slide, the colour half-way. */
function groundOf({ slide: { background, elements }, theme }: SlideDescription): string {
  const [ground] = elements;
  const stops = (ground?.kind === "shape" && isFullSlide(ground) && ground.gradient?.stops) || [];
  const [first, last] = [stops[0], stops.at(-1)].map((stop) => hexColor(stop?.color));
  if (first && last) return mixColor(first, last, 0.5);
  return hexColor(background) ?? hexColor(theme.colors.background) ?? "#ffffff";
}

/** Without covers, agendas, dividers and closing slides, whose type is larger. */
export function contentSlides(slides: readonly SlideDescription[]): SlideDescription[] {
  return slides.filter(({ kind }) => !isFrameKind(kind));
}

/** The text once for each of its lines, or a few short captions would outweigh the text of a page. */
export function linesOf(text: TextElement): TextElement[] {
  return Array.from({ length: Math.ceil(text.text.length / LINE_LENGTH) }, () => text);
}

export function textsOf(slides: readonly SlideDescription[]): TextElement[] {
  return slides.flatMap(({ slide }) => elementsOfKind(slide.elements, "text"));
}

/** The shapes that are neither backgrounds nor rules. */
export function panelsOf(slides: readonly SlideDescription[]): ShapeElement[] {
  return slides.flatMap(({ slide }) => elementsOfKind(slide.elements, "shape")).filter(isPanel);
}

/** The fills of shapes and text boxes that differ from the background, sorted by the area that they cover. */
export function shapeFills(slides: readonly SlideDescription[], background: string): string[] {
  const counter = new WeightedCounter<string>();
  for (const box of filledBoxes(slides)) {
    const fill = hexColor(box.fill);
    if (fill) counter.add(fill, frameArea(box));
  }
  const leastArea = LEAST_FILL_SHARE * slides.length * SLIDE_AREA;
  return counter
    .ranked()
    .filter((fill) => counter.weightOf(fill) >= leastArea && standsOutFrom(background, fill));
}

/** What only one or two drawings are filled with comes after the colours that stand, or are written in, throughout. */
function usualFirst(fills: readonly string[], slides: readonly SlideDescription[]): string[] {
  const inks = brandInks(slides);
  const drawn = slides.map((slide) => filledBoxes([slide]).map(({ fill }) => hexColor(fill)));
  const isUsual = (fill: string) =>
    inks.some((ink) => countAsOne(ink, fill)) ||
    shareWhere(drawn, (all) => all.includes(fill)) > LEAST_SLIDES;
  return fills.toSorted((a, b) => Number(isUsual(b)) - Number(isUsual(a)));
}

/** Whether most of what is filled in `fills` has a colour of the palette, or a lighter or darker shade of one. */
function isDrawnIn(
  slides: readonly SlideDescription[],
  fills: readonly string[],
  palette: readonly string[],
): boolean {
  const areaOf = (colors: readonly string[]) =>
    sumOf(filledBoxes(slides).map((box) => (colors.includes(hexColor(box.fill) ?? "") ? frameArea(box) : 0)));
  const own = fills.filter((fill) => palette.some((color) => isShadeOf(fill, color)));
  // Companies that draw in colours of their own leave the palette as it came, and some resemble it.
  const isUsed = fills.some((fill) => palette.includes(fill));
  return isUsed && areaOf(own) > areaOf(fills) / 2;
}

function filledBoxes(slides: readonly SlideDescription[]): (Frame & { fill?: string })[] {
  const texts = textsOf(slides).map(({ style, ...box }) => ({ ...box, fill: style.fill }));
  return [...panelsOf(slides), ...texts].filter(isPanel);
}

function isPanel(box: Frame): boolean {
  return Math.min(box.w, box.h) > 3 && frameArea(box) <= 0.7 * SLIDE_AREA;
}

function isBrandColor(color: string): boolean {
  return saturation(color) >= COLORFUL && lightness(color) > 0.08 && lightness(color) < 0.9;
}

/** The colours of text boxes that can be read on the background, those of most running text first. */
function textColors(slides: readonly SlideDescription[], background: string): string[] {
  const counter = new WeightedCounter<string>();
  for (const { slide, theme } of slides) {
    for (const text of elementsOfKind(slide.elements, "text")) {
      counter.add(
        hexColor(text.style.color) ?? hexColor(theme.colors.text) ?? "#000000",
        isRunningText(text) ? elementPlainText(text).length : 0,
      );
    }
  }
  return counter.ranked().filter((color) => isReadableOn(color, background));
}

/** In decks full of charts, titles and the master's small print say more than all other words. */
const isRunningText = ({ role, layer }: TextElement) =>
  layer !== "master" && role !== "title" && role !== "footer" && role !== "source";

/** The strong colours of words, wherever a box, a bullet level or a mark in the text sets them. */
function brandInks(slides: readonly SlideDescription[]): string[] {
  const counter = new WeightedCounter<string | undefined>();
  for (const { text, style } of textsOf(slides)) {
    for (const line of text.split("\n").map(parseBulletLine)) {
      const usual = style.levels?.[line.level - 1]?.color ?? style.color;
      for (const run of parseRichText(line.text)) counter.add(hexColor(run.color ?? usual), run.text.length);
    }
  }
  const colors = counter.ranked();
  const least = LEAST_INK_SHARE * sumOf(colors.map((color) => counter.weightOf(color)));
  return colors
    .filter((color) => color !== undefined)
    .filter((color) => counter.weightOf(color) >= least && isBrandColor(color));
}

function usualFooter(texts: readonly TextElement[], slideCount: number): string | undefined {
  // Each slide has its own number, wherever it stands.
  const footers = texts
    .filter(({ role, text }) => role === "footer" && !text.includes("{page}"))
    .map(({ text }) => text.trim());
  const usual = mostCommon(footers.filter(Boolean));
  return footers.filter((footer) => footer === usual).length >= Math.max(2, 0.3 * slideCount)
    ? usual
    : undefined;
}
