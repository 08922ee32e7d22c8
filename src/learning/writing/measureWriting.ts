// How a company writes its slides: `measureWriting` counts, `writingRules` makes rules of the counts or reads the
// agent's, and `writingStage` puts them into the style.

import { collapseSpaces, splitWords } from "../../base/words";
import type { SlideDescription } from "../../composition/classify/describeSlide";
import { elementsOfKind } from "../../deck/model/slideReads";
import { parseRichText, richTextPlain } from "../../deck/richText";
import { meanOf, sampleEvenly, shareWhere } from "../statistics";
import { isActionVerb } from "./actionVerbs";

/** Titles are those of content slides. What isn't a count or a number of words is a share from 0 to 1. */
export interface WritingMeasurements {
  titles: number;
  titleWordsMean: number;
  titleWordsP90: number;
  verbFirst: number;
  /** Titles with a verb anywhere. */
  sentence: number;
  withNumber: number;
  titleCase: number;
  bullets: number;
  bulletWordsMean: number;
  bulletWordsP90: number;
  bulletPeriod: number;
  boldLeadIn: number;
  sourceLine: number;
}

export interface WritingSamples {
  titles: string[];
  bullets: string[];
}

const MOST_SAMPLES = 40;

export const wordCount = (text: string) => splitWords(text).length;
export const hasVerb = (text: string) => splitWords(text).some(isActionVerb);
export const startsWithVerb = (text: string) => isActionVerb(splitWords(text)[0] ?? "");
export const hasNumber = (text: string) => /\d/.test(text);

export function measureWriting(slides: readonly SlideDescription[]): WritingMeasurements {
  const content = slides.filter(isContentSlide);
  const titles = content.map(({ title }) => title);
  const bullets = slides.flatMap((slide) => slide.bullets);
  const titleWords = titles.map(wordCount);
  const bulletWords = bullets.map(wordCount);
  return {
    titles: titles.length,
    titleWordsMean: meanOf(titleWords),
    titleWordsP90: ninetiethPercentile(titleWords),
    verbFirst: shareWhere(titles, startsWithVerb),
    sentence: shareWhere(titles, hasVerb),
    withNumber: shareWhere(titles, hasNumber),
    titleCase: shareWhere(titles, isTitleCase),
    bullets: bullets.length,
    bulletWordsMean: meanOf(bulletWords),
    bulletWordsP90: ninetiethPercentile(bulletWords),
    bulletPeriod: shareWhere(bullets, (bullet) => bullet.endsWith(".")),
    boldLeadIn: slides.flatMap(boldLedBullets).length / (bullets.length || 1),
    sourceLine: shareWhere(content, ({ hasSource }) => hasSource),
  };
}

export function writingSamples(slides: readonly SlideDescription[]): WritingSamples {
  const sample = (texts: string[]) => sampleEvenly([...new Set(texts.map(collapseSpaces))], MOST_SAMPLES);
  return {
    titles: sample(slides.filter(isContentSlide).map(({ title }) => title)),
    bullets: sample(slides.flatMap(({ bullets }) => bullets)),
  };
}

export function hasBoldLeadIns({ bullets, boldLeadIn }: WritingMeasurements): boolean {
  return bullets >= 5 && boldLeadIn >= 0.25;
}

function isContentSlide({ signature: { archetype }, title }: SlideDescription): boolean {
  return archetype !== "title" && archetype !== "divider" && wordCount(title) >= 3;
}

/** By nearest rank, so that it is one of the values. */
function ninetiethPercentile(values: readonly number[]): number {
  return [...values].sort((a, b) => a - b)[Math.ceil((values.length * 9) / 10) - 1] ?? 0;
}

function isTitleCase(title: string): boolean {
  const longWords = splitWords(title)
    .slice(1)
    .filter((word) => word.length > 3 && /^[a-z]/i.test(word));
  return longWords.length >= 2 && shareWhere(longWords, (word) => /^[A-Z]/.test(word)) >= 0.6;
}

/** A description's bullets are plain texts; which of them open in bold is read from the slide's own lines. */
function boldLedBullets({ slide, bullets }: SlideDescription): string[] {
  const boldLed = elementsOfKind(slide.elements, "text")
    .flatMap(({ text }) => text.split("\n"))
    .filter((line) => line.includes("**") && parseRichText(line).find((run) => run.text.trim() !== "")?.bold)
    .map((line) => richTextPlain(line).trim());
  return bullets.filter((bullet) => boldLed.includes(bullet));
}
