// Gives each icon that still shows the sample one that fits the words beside it.

import { createPause } from "../../base/pause";
import type { DeckOp } from "../../deck/deckOps";
import type { Deck, Slide } from "../../deck/model/schemas";
import { elementsOfKind, slideTitle } from "../../deck/model/slideReads";
import type { IconIndexEntry } from "../../slides/icons/iconIds";
import { searchIconIndex } from "../../slides/icons/iconSearch";
import { iconItemText, sampleIconElements } from "../archetypes/iconContext";
import type { ChoiceQuestion, Judge } from "../judge/judgeTypes";
import { askChoices } from "./askChoices";

/**
 * One sample icon to replace, with the words beside it and the icons that may take its place, best
 * search hit first.
 */
interface IconItem {
  slide: Slide;
  elementId: string;
  title: string;
  context: string;
  candidates: IconIndexEntry[];
}

const MOST_CANDIDATES = 12;
/**
 * The whole text gives fewer hits than a keyword, so it has no part in the last two ranks when the
 * hits are mixed.
 */
const HITS_OF_TEXT = 4;
const HITS_OF_KEYWORD = 6;
const STOP_WORDS = new Set(
  "the and for with our your from into over that this all are its per new key main more most across".split(
    " ",
  ),
);
/**
 * Offered only when the search finds nothing at all; those that the index doesn't hold are
 * skipped.
 */
const DEFAULT_ICONS = [
  "tb:chart-bar",
  "tb:target",
  "tb:bulb",
  "tb:users",
  "tb:building",
  "tb:settings",
  "tb:rocket",
  "tb:shield-check",
  "tb:world",
  "tb:coin",
  "tb:clock",
  "tb:briefcase",
];
const TASK =
  "Which icon best illustrates this item of a slide? Judge by what the item is about, not by wording alone.";

/** An icon is used only once on a slide while there are other candidates. */
export async function chooseIcons(
  deck: Deck,
  entries: readonly IconIndexEntry[],
  judge?: Judge,
): Promise<Extract<DeckOp, { op: "updateElement" }>[]> {
  const items = await iconItems(deck, entries);
  // With fewer than two candidates there is nothing to decide, so the judge isn't asked.
  const open = items.filter(({ candidates }) => candidates.length >= 2);
  const questions = new Map(open.map((item) => [questionId(item), iconQuestion(item)]));
  const answers = await askChoices(judge, { deck: deck.title }, questions);
  // Starts with the icons already on each slide, including the samples about to be replaced. The
  // key is the slide object itself, which the items share with the deck.
  const taken = new Map(
    deck.slides.map((slide) => [slide, elementsOfKind(slide.elements, "icon").map(({ iconId }) => iconId)]),
  );
  return items.flatMap((item) => {
    const { slide, elementId, candidates } = item;
    // Without an answer all probabilities are 0, and the stable sort leaves the candidates in
    // search order. That is the default when there is no judge or it fails.
    const probabilities = answers.get(questionId(item))?.probabilities ?? {};
    const ranked = candidates
      .map(({ i }) => i)
      .sort((a, b) => (probabilities[b] ?? 0) - (probabilities[a] ?? 0));
    const onSlide = taken.get(slide) ?? [];
    // If every candidate is already on the slide, the best one is repeated. With no candidates at
    // all, no change is made and the icon stays.
    const iconId = ranked.find((id) => !onSlide.includes(id)) ?? ranked.at(0);
    if (!iconId) return [];
    // Changes the list held in the map, so later icons of the same slide see this choice. The
    // items must therefore be handled one after another.
    onSlide.push(iconId);
    return [{ op: "updateElement", slideId: slide.id, elementId, patch: { iconId } }];
  });
}

async function iconItems({ slides }: Deck, entries: readonly IconIndexEntry[]): Promise<IconItem[]> {
  const pause = createPause();
  const items: IconItem[] = [];
  for (const slide of slides) {
    for (const icon of sampleIconElements(slide)) {
      const words = iconItemText(icon, slide);
      // An icon without a title of its own is searched by the title of its slide.
      const candidates = await iconCandidates(words.title || slideTitle(slide), entries, pause);
      items.push({ slide, elementId: icon.id, ...words, candidates });
    }
  }
  return items;
}

/** The best hit of the whole text and of each keyword, then their second best, and so on. */
async function iconCandidates(
  text: string,
  entries: readonly IconIndexEntry[],
  pause: () => Promise<void>,
): Promise<IconIndexEntry[]> {
  // Words of three letters or more, accented ones included, each taken once. Text without such a
  // word gives null, which makes an empty set, and then only the whole text is searched.
  const keywords = [...new Set(text.toLowerCase().match(/\p{L}{3,}/gu))].filter(
    (word) => !STOP_WORDS.has(word),
  );
  const hitLists = [searchIconIndex(entries, text, { limit: HITS_OF_TEXT, libraries: ["tb"] })];
  for (const keyword of keywords) {
    await pause();
    hitLists.push(searchIconIndex(entries, keyword, { limit: HITS_OF_KEYWORD, libraries: ["tb"] }));
  }
  // Reads the hit lists rank by rank. With hits a, b for the text and c, a for a keyword, the
  // order is a, c, b, a, and the set below reduces it to a, c, b. So each word gets its best hit
  // in before any list gives its second.
  const byRank = Array.from({ length: HITS_OF_KEYWORD }, (_, rank) =>
    hitLists.flatMap((hits) => hits[rank] ?? []),
  );
  const found = [...new Set(byRank.flat())].slice(0, MOST_CANDIDATES);
  return found.length > 0 ? found : DEFAULT_ICONS.flatMap((id) => entries.find(({ i }) => i === id) ?? []);
}

/**
 * Used both to ask and to look up the answer, so the two must be built alike.
 */
function questionId({ slide, elementId }: IconItem): string {
  return `${slide.id}:${elementId}`;
}

/**
 * The criteria are keyed by icon id, and the ranking looks the probabilities up by the same ids.
 * Of an entry's `t` only the first ten words are sent, to keep the question short.
 */
function iconQuestion({ slide, title, context, candidates }: IconItem): ChoiceQuestion {
  const describe = ({ d, t }: IconIndexEntry) => (t ? `${d}; ${t.split(" ").slice(0, 10).join(" ")}` : d);
  return {
    type: "choice",
    instructions: { task: TASK, item: { title, text: context, slide: slideTitle(slide) } },
    criteria: Object.fromEntries(candidates.map((entry) => [entry.i, describe(entry)])),
  };
}
