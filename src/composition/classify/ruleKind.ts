// Finds a slide's kind by rules alone, and excludes impossible answers of a judge.

import { frameArea } from "../../deck/components/geometry";
import { type Frame, SLIDE_HEIGHT, SLIDE_WIDTH, type TextElement } from "../../deck/model/schemas";
import { elementPlainText } from "../../deck/model/slideReads";
import type { SlideKindId } from "../slideKinds";
import {
  type SlideContent,
  type SlideDescription,
  slideBackgroundTone,
  slideContent,
  wordsIn,
} from "./describeSlide";

export interface KindReading {
  kind: SlideKindId;
  /** 0 to 1. */
  confidence: number;
}

const HEADER_BOTTOM = 110;
/** Not "Drivers of the college completion agenda", which is about one. */
const AGENDA_TITLE = /^(?:\S+\s+){0,2}(?:agenda|contents|outline)\b/;
/** A picture that is no higher than this may be a logo. */
const LOGO_HEIGHT = 70;
/** If pictures cover at least this share of the slide, they are its content. */
const VISUAL_SHARE = 0.15;

export function ruleKind(record: SlideDescription): KindReading {
  const content = slideContent(record.slide);
  const words = wordsIn(content.texts);
  if (record.index === 0 && words < 40) return { kind: "cover", confidence: 0.5 };
  const kind = frameKind(record, content, words) ?? contentKind(record, content, words);
  return kind ? { kind, confidence: 0.4 } : { kind: "other", confidence: 0.2 };
}

/** Whether the kind can be right for the slide at all. */
export function kindPlausible(
  record: SlideDescription,
  kind: string,
  content = slideContent(record.slide),
): boolean {
  const visuals = content.charts.length + content.tables.length + content.placeholders.length;
  const hasVisual = visuals > 0 || content.pictureShare >= VISUAL_SHARE;
  switch (kind) {
    case "statement":
    case "text-page":
      return !hasVisual;
    case "chart-with-comments":
    case "full-width-chart":
      return hasVisual || content.shapes.length >= 6;
    case "cover":
      return record.index <= 2;
    case "end":
    case "disclaimer":
    case "contact":
      return record.deckSlides > 0 && record.index >= record.deckSlides / 2;
    case "section-divider":
    case "appendix-divider":
      return visuals === 0 && wordsIn([...content.texts, ...content.labelledShapes]) <= 60;
    default:
      return true;
  }
}

export function hasChartOrTable({ charts, tables }: SlideContent): boolean {
  return charts.length + tables.length > 0;
}

function frameKind(record: SlideDescription, content: SlideContent, words: number): SlideKindId | undefined {
  const title = record.title.toLowerCase();
  const isLast = record.deckSlides > 0 && record.index === record.deckSlides - 1;
  if (AGENDA_TITLE.test(title) && words < 120) return "agenda";
  if (/thank|questions\??$/.test(title) && words < 20) return "end";
  if (/disclaimer|legal notice/.test(title)) return "disclaimer";
  if (hasChartOrTable(content)) return undefined;
  if (isLast && words > 60 && content.texts.every(({ style }) => (style.fontSize ?? 12) <= 11))
    return "disclaimer";
  if (/appendix|backup/.test(title) && words < 40) return "appendix-divider";
  if (words >= 14 || hasBodyUnderHeading(content) || showsMoreThanATitle(content)) return undefined;
  if (content.elements.length <= 4) return isLast ? "end" : "section-divider";
  return slideBackgroundTone(record.slide, record.theme) === "light" ? undefined : "section-divider";
}

/** A screenshot, a drawing or a terse list under a heading has as few words as a divider. */
function hasBodyUnderHeading({ texts, labelledShapes, pictures }: SlideContent): boolean {
  const heading = texts.find(({ role, y }) => role === "title" && y < HEADER_BOTTOM);
  if (!heading) return false;
  const isBelow = ({ y }: Frame) => y >= heading.y + heading.h / 2;
  const lines = [...texts.filter(({ role }) => role === "bullets" || role === "body"), ...labelledShapes]
    .filter(isBelow)
    .flatMap((box) => elementPlainText(box).trim().split("\n"));
  return lines.length >= 2 || pictures.some((picture) => isBelow(picture) && isMoreThanALogo(picture));
}

/** A divider has a title, and at most one large picture beside it. */
function showsMoreThanATitle({ texts, labelledShapes, pictures, placeholders }: SlideContent): boolean {
  const isLarge = (picture: Frame) => frameArea(picture) >= VISUAL_SHARE * SLIDE_WIDTH * SLIDE_HEIGHT;
  const hasTitle = texts.some(({ role }) => role !== "footer") || labelledShapes.length > 0;
  if (!hasTitle && pictures.some(isMoreThanALogo)) return true;
  return placeholders.some(isLarge) || pictures.filter(isLarge).length > 1 || wordsIn(labelledShapes) >= 14;
}

function isMoreThanALogo({ h }: Frame): boolean {
  return h > LOGO_HEIGHT;
}

function contentKind(
  record: SlideDescription,
  content: SlideContent,
  words: number,
): SlideKindId | undefined {
  const { texts, charts, tables, pictures, shapes } = content;
  if (tables.length > 0 && words < 80) return "table";
  if (charts.length > 0) {
    return wordsIn(bodyTexts(texts)) >= 6 ? "chart-with-comments" : "full-width-chart";
  }
  if (pictures.some(isMoreThanALogo) && words < 40) return "screenshot";
  if (record.title.toLowerCase().includes("summary")) return "executive-summary";
  const columns = columnCount(bodyTexts(texts));
  if (columns >= 2) return columns === 2 ? "two-column" : "three-column";
  return tables.length === 0 && shapes.length <= 4 && words > 80 ? "text-page" : undefined;
}

/** Texts without those that surround the content of every slide, such as its page number. */
function bodyTexts(texts: readonly TextElement[]): TextElement[] {
  return texts.filter(({ role }) => !["title", "tracker", "source", "footer"].includes(role));
}

function columnCount(texts: readonly TextElement[]): number {
  const narrow = texts.filter(({ y, w }) => y > HEADER_BOTTOM && w < 0.45 * SLIDE_WIDTH);
  return new Set(narrow.map(({ x }) => Math.round(x / 60))).size;
}
