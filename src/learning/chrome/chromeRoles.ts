// Finds the role of a recurring text: by its words, its place, the judge's answer, and finally by its neighbours.

import { maxBy } from "../../base/lists";
import { askMany, type JudgeItem } from "../../composition/judge/askMany";
import type { ChoiceQuestion, Judge } from "../../composition/judge/judgeTypes";
import { SLIDE_HEIGHT, SLIDE_WIDTH, type SlideElement } from "../../deck/model/schemas";
import { mostCommon, shareWhere } from "../statistics";
import { fontSizeOf, isSamePlace, isTextBearing, isTitleText, plainText } from "./chromeTraits";
import { type ChromeRole, groupElements, groupTexts, type RecurringGroup } from "./recurringGroups";

/** A group whose role can't be derived from its words, with the number of its deck's reference slides. */
export interface DoubtfulGroup {
  group: RecurringGroup;
  deckSize: number;
}

const MOST = 0.6;
const LEAST_PROBABILITY = 0.35;
const PAGE_NUMBER = /^(?:page\s*)?(\d+|\{page\})(?:\s*(?:\/|of)\s*(?:\d+|\{pages\}))?$/i;
const SHARED_ACROSS_DECKS: readonly (ChromeRole | undefined)[] = ["tracker", "kicker", "source", "footnote"];

const CHROME_QUESTION =
  "A piece of text recurs at the same place on many slides of a deck, with changing words. What is it for? A headline sentence at the top that states the slide's message is the title; answer content only for ordinary body text, labels or captions.";

const CHROME_ROLE_CRITERIA: readonly (readonly [option: string, role: ChromeRole, description: string])[] = [
  [
    "page-number",
    "page",
    "The printed number of the slide in the deck, small, in a corner or along the bottom.",
  ],
  [
    "title",
    "title",
    "The slide's headline, usually a sentence stating its message, in the largest type near the top.",
  ],
  [
    "kicker",
    "kicker",
    "A small label, question or topic set above the title that frames what the slide answers.",
  ],
  [
    "tracker",
    "tracker",
    "A section or chapter tag (a breadcrumb or tab) showing where in the deck the slide sits.",
  ],
  [
    "source",
    "source",
    "A source line, note or footnote at the bottom of the slide (often starting with Source, Note or an asterisk) that credits where data comes from or explains a figure.",
  ],
  [
    "footnote",
    "footnote",
    "Small repeated print such as a confidentiality line, legal text, footer or copyright.",
  ],
  [
    "content",
    "content",
    "Ordinary slide content (a label, bullet, heading or caption) that only happens to sit at the same place.",
  ],
];

const ROLE_QUESTION: ChoiceQuestion = {
  type: "choice",
  instructions: CHROME_QUESTION,
  criteria: Object.fromEntries(CHROME_ROLE_CRITERIA.map(([option, , description]) => [option, description])),
};

/** Whether the group is a text that recurs often enough to have a role. */
export function deservesRole(group: RecurringGroup, deckSize: number): boolean {
  const { size } = group.byslide;
  if (size < Math.max(3, Math.round(deckSize / 10)) || !isTextBearing(group.first)) return false;
  return groupTexts(group).length / size >= MOST;
}

/** The role that the group's texts give away, if they do. */
export function evidentRole(group: RecurringGroup): ChromeRole | undefined {
  const numbered = shareWhere([...group.byslide], ([{ index }, element]) =>
    ["{page}", String(index + 1)].includes(PAGE_NUMBER.exec(plainText(element))?.[1] ?? ""),
  );
  if (numbered >= MOST) return "page";
  const usualText = mostCommon(groupTexts(group));
  if (shareWhere(groupElements(group), (element) => plainText(element) === usualText) >= MOST) return "tag";
  return isTrueTitle(group) ? "title" : undefined;
}

export function guessChromeRole(element: SlideElement): ChromeRole {
  const { y } = element;
  const fontSize = fontSizeOf(element);
  if (y > 470 && /^(?:sources?|note)\b/i.test(plainText(element))) return "source";
  if (y > 480 && fontSize <= 10) return "footnote";
  if (y < 50 && fontSize <= 14) return "tracker";
  return y < 140 && fontSize >= 18 ? "title" : "content";
}

/** Gives the groups the judge's roles, where it is sure enough of one that fits the place. Rejects when asking fails. */
export async function judgeRoles(judge: Judge, doubtful: readonly DoubtfulGroup[]): Promise<void> {
  const answers = await askMany(judge, doubtful.map(judgeItem));
  for (const { group } of doubtful) {
    const answer = answers.get(String(group.id));
    if (answer?.type !== "choice") continue;
    const fitting = Object.entries(answer.probabilities).flatMap(([option, probability]) => {
      const role = CHROME_ROLE_CRITERIA.find(([name]) => name === option)?.[1];
      return role && roleFitsPlace(role, group.first) ? { role, probability } : [];
    });
    const best = maxBy(fitting, ({ probability }) => probability);
    if (best && best.probability >= LEAST_PROBABILITY) group.role = best.role;
  }
}

/** Mends the roles that look wrong beside those of the other groups and decks. */
export function correctRoles(groups: readonly RecurringGroup[]): void {
  const labelled = groups.filter(({ role }) => role !== undefined);
  demoteSecondTitles(labelled.filter(({ role }) => role === "title"));
  for (const group of labelled) {
    if (group.role === "content") group.role = lookAlikeRole(group, labelled) ?? "content";
  }
  for (const group of labelled) {
    if (group.role === "tracker" && shareWhere(groupTexts(group), readsLikeKicker) >= 0.4)
      group.role = "kicker";
  }
}

function isTrueTitle(group: RecurringGroup): boolean {
  return shareWhere(groupElements(group), isTitleText) >= MOST;
}

function judgeItem({ group, deckSize }: DoubtfulGroup): JudgeItem {
  const { first } = group;
  const span = (start: number, length: number, whole: number) =>
    `${Math.round((start / whole) * 100)}-${Math.round(((start + length) / whole) * 100)}%`;
  const state = {
    recurring: { onSlides: group.byslide.size, of: deckSize },
    at: `${span(first.x, first.w, SLIDE_WIDTH)} across, ${span(first.y, first.h, SLIDE_HEIGHT)} down`,
    shape: first.kind === "shape" ? first.shape : "text box",
    fontPt: fontSizeOf(first),
    ...(first.kind === "text" && { bold: (first.style.fontWeight ?? 400) >= 600 }),
    samples: [...new Set(groupTexts(group))].slice(0, 6),
  };
  return { id: String(group.id), state, question: ROLE_QUESTION };
}

function roleFitsPlace(role: ChromeRole, element: SlideElement): boolean {
  const { y } = element;
  const fontSize = fontSizeOf(element);
  switch (role) {
    case "title":
      return element.kind === "text" && fontSize >= 16 && y < 200;
    case "kicker":
    case "tracker":
      return y < 90 && fontSize <= 16;
    case "source":
    case "footnote":
      return y > 380;
    case "content":
      return y < 470 || fontSize > 10;
    default:
      // Templates replace such a text by the slide's number, so a wrong answer would delete its words.
      return /^\D{0,12}\d.{0,12}$/.test(plainText(element));
  }
}

/** Large text near the top isn't the title on slides that have a real one. */
function demoteSecondTitles(titles: readonly RecurringGroup[]): void {
  const trueTitles = titles.filter(isTrueTitle);
  for (const group of titles) {
    if (groupElements(group).some(isTitleText)) continue;
    const slides = [...group.byslide.keys()];
    const isBesideTitle = trueTitles.some(
      ({ byslide }) => shareWhere(slides, (slide) => byslide.has(slide)) >= 0.5,
    );
    if (isBesideTitle) group.role = "content";
  }
}

function lookAlikeRole(group: RecurringGroup, groups: readonly RecurringGroup[]): ChromeRole | undefined {
  return groups.find(
    (other) =>
      SHARED_ACROSS_DECKS.includes(other.role) &&
      other.firstSlide.source !== group.firstSlide.source &&
      other.signature === group.signature &&
      isSamePlace(other.first, group.first),
  )?.role;
}

function readsLikeKicker(text: string): boolean {
  return text.endsWith("?") || text.split(" ").length >= 5;
}
