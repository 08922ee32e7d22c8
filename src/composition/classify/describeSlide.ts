// The record of a slide under classification, and what can be read off it without a judge.

import { collapseSpaces } from "../../base/words";
import type { AgendaLook } from "../../deck/components/agendaLook";
import { CHROME_ROLES } from "../../deck/components/agendaTracker";
import { frameArea, isOnSlide, SLIDE_AREA } from "../../deck/components/geometry";
import { parseBulletLine } from "../../deck/model/bullets";
import type { Slide, SlideElement, Theme } from "../../deck/model/schemas";
import { elementPlainText, elementsOfKind, slideTitle } from "../../deck/model/slideReads";
import { type SlideSignature, slideChartTypes, slideSignature } from "../library/slideSignature";
import type { SlideKindId } from "../slideKinds";

export interface SlideDescription {
  /** The name of the slide's deck. */
  source: string;
  /** Its index in that deck. */
  index: number;
  slide: Slide;
  theme: Theme;
  title: string;
  /** The lines of its body that read like sentences. */
  bullets: string[];
  chartTypes: string[];
  tracker: string;
  hasSource: boolean;
  signature: SlideSignature;
  /** 0 when it isn't known. */
  deckSlides: number;
  /** The indexes of the near-duplicates that were folded into this record. */
  also: number[];
  /** The highlighted agenda row of each of those, by index. */
  agendaCurrent: Record<string, string>;
  agendaLook?: AgendaLook;
  /** A record that has a kind isn't classified again. */
  kind?: SlideKindId;
  kindConfidence?: number;
}

const BACKGROUND_AREA = 0.85 * SLIDE_AREA;

export function describeSlide(
  slide: Slide,
  theme: Theme,
  source: string,
  index: number,
  deckSlides = 0,
): SlideDescription {
  const texts = elementsOfKind(slide.elements, "text");
  const tracker = texts.find(({ role }) => role === "tracker");
  return {
    source,
    index,
    slide,
    theme,
    title: collapseSpaces(slideTitle(slide)),
    bullets: texts
      .filter(({ role }) => !CHROME_ROLES.includes(role))
      .flatMap((text) => elementPlainText(text).split("\n"))
      .map((line) => parseBulletLine(line).text.trim())
      .filter((line) => line.length >= 10 && pieceCount(line) >= 3 && line !== line.toUpperCase()),
    chartTypes: slideChartTypes(slide),
    tracker: tracker ? collapseSpaces(elementPlainText(tracker)) : "",
    hasSource: texts.some((text) => text.role === "source" && elementPlainText(text).trim().length > 8),
    signature: slideSignature(slide),
    deckSlides,
    also: [],
    agendaCurrent: {},
  };
}

/** The elements of the slide itself, without those of the master, backgrounds, and elements beside the slide. */
export function judgeElements(slide: Slide): SlideElement[] {
  return slide.elements.filter(
    (element) => isOnSlide(element) && element.layer !== "master" && frameArea(element) < BACKGROUND_AREA,
  );
}

export type SlideContent = ReturnType<typeof slideContent>;

/** The `judgeElements` by kind. Blank texts are left out. */
export function slideContent(slide: Slide) {
  const elements = judgeElements(slide);
  const hasText = (element: SlideElement) => elementPlainText(element).trim() !== "";
  const shapes = elementsOfKind(elements, "shape");
  const pictures = elementsOfKind(elements, "image");
  return {
    elements,
    texts: elementsOfKind(elements, "text").filter(hasText),
    shapes,
    labelledShapes: shapes.filter((shape) => shape.shape !== "line" && hasText(shape)),
    charts: elementsOfKind(elements, "chart"),
    tables: elementsOfKind(elements, "table"),
    icons: elementsOfKind(elements, "icon"),
    placeholders: elementsOfKind(elements, "placeholder"),
    pictures,
    /** The pictures' area over the slide's. */
    pictureShare: pictures.reduce((sum, picture) => sum + frameArea(picture), 0) / SLIDE_AREA,
  };
}

/** The words in these texts or shapes. */
export function wordsIn(elements: readonly SlideElement[]): number {
  return elements.reduce((sum, element) => sum + pieceCount(elementPlainText(element)), 0);
}

export function slideBackgroundTone(slide: Slide, theme: Theme): "photo" | "dark" | "light" {
  const cover = slide.elements.find(
    (element) =>
      frameArea(element) >= BACKGROUND_AREA &&
      (element.kind === "image" || (element.kind === "shape" && element.shape !== "line")),
  );
  const panel = cover?.kind === "shape" ? cover : undefined;
  if (cover?.kind === "image" || panel?.fillImage) return "photo";
  const [red, green, blue] = colorChannels(panel?.fill ?? slide.background ?? theme.colors.background);
  return (0.299 * red + 0.587 * green + 0.114 * blue) / 255 < 0.4 ? "dark" : "light";
}

function pieceCount(text: string): number {
  return text.split(/\s+/).length;
}

/** White for a colour that is written in another way. */
function colorChannels(color: string): number[] {
  const hex = /^#([0-9a-f]{2})([0-9a-f]{2})([0-9a-f]{2})/i.exec(color);
  if (hex) return hex.slice(1).map((pair) => Number.parseInt(pair, 16));
  return /^rgba?\((\d+),\s*(\d+),\s*(\d+)/.exec(color)?.slice(1).map(Number) ?? [255, 255, 255];
}
