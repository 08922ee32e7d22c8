// What a tool has changed, in the words in which its user would tell it. Every answer of a tool that writes ends with
// this list, so that an agent can't take a wish without effect for done, nor overlook what else has changed.

import { isRecord } from "../../base/fieldsOf";
import { samePlain } from "../../base/plainCopy";
import { collapseSpaces, countNoun, cutText } from "../../base/words";
import type { Deck, Slide, SlideElement } from "../../deck/model/schemas";
import { elementPlainText, slideTitle, visibleSlides } from "../../deck/model/slideReads";

/**
 * Lets fields be read by a name that is only known at run time.
 */
type Fields = Readonly<Record<string, unknown>>;

/** Above these numbers, the list says only how many there are. */
const MOST = { slides: 12, elements: 8 };
/**
 * Limit for the words quoted as the name of a slide or element, and for the new words of a text.
 */
const LONGEST_NAME = 60;
/** In points. */
const SMALLEST_MOVE = 0.5;
/** Bookkeeping that no user sees. */
const UNSEEN = ["id", "kind", "name", "edited", "chartInput", "groupName", "updatedAt", "autofit"];
/**
 * Elements are compared one by one in slideChanges. Without their name here, a change in one of
 * them would be told a second time as a changed field of the slide.
 */
const UNSEEN_OF_SLIDE = [...UNSEEN, "elements", "styleChecked", "templateConfidence", "points"];
/**
 * Slides have lines of their own for the same reason.
 */
const UNSEEN_OF_DECK = [...UNSEEN, "slides"];
const FIELD_NAMES: Readonly<Record<string, string>> = {
  table: "figures",
  rows: "words in cells",
  cells: "looks of cells",
  colWidths: "column widths",
  rowHeights: "row heights",
  stickers: "notes of reviewers",
  notes: "speaker notes",
  groupId: "group",
  series: "looks of series",
  points: "looks of single values",
  fontSize: "font size",
};

/** Empty if the decks look alike. */
export function deckChanges(before: Deck, after: Deck): string[] {
  // Slides are matched by id and not by position, so a moved slide counts neither as removed nor
  // as added.
  const gone = before.slides.filter(({ id }) => !after.slides.some((slide) => slide.id === id));
  const added = after.slides.filter(({ id }) => !before.slides.some((slide) => slide.id === id));
  const changed = after.slides.flatMap((slide) => {
    const old = before.slides.find(({ id }) => id === slide.id);
    // The same object in both decks can't differ, which spares comparing its fields. A new object
    // with equal content still gives no line, because the comparison below goes by values.
    return old && old !== slide
      ? slideChanges(old, slide).map((line) => `${slideName(after, slide)}: ${line}`)
      : [];
  });
  const fields = changedFields(before, after, UNSEEN_OF_DECK);
  // Removed, added and changed slides are summed up separately: 13 removals shrink to one line,
  // while 12 additions beside them are still named.
  return [
    ...summed(
      gone.map((slide) => `${slideName(before, slide)} removed`),
      "slide",
      "removed",
    ),
    ...summed(
      added.map((slide) => `${slideName(after, slide)} added`),
      "slide",
      "added",
    ),
    ...movedSlides(before, after),
    ...summed(changed, "further change", "on slides"),
    ...(fields.length > 0 ? [`the deck's ${fields.join(", ")}`] : []),
  ];
}

/**
 * The slide must be the very object that the deck holds, since its number is found by identity.
 * Removed slides are therefore named from the deck before, all others from the deck after.
 */
export function slideName(deck: Deck, slide: Slide): string {
  const number = visibleSlides(deck).indexOf(slide) + 1;
  const title = shortWords(slideTitle(slide));
  // A slide that isn't among the visible ones has index -1 and so number 0, which gives way to the
  // words. An empty title adds no quotes.
  return `slide ${number || "of the storyline"}${title && ` "${title}"`}`;
}

const shortWords = (text: string) => cutText(collapseSpaces(text), LONGEST_NAME);

/**
 * Exactly 12 lines are still listed; from 13 on, one line with their number replaces them.
 */
function summed(lines: readonly string[], noun: string, happened: string): readonly string[] {
  return lines.length > MOST.slides ? [`${countNoun(lines.length, noun)} ${happened}`] : lines;
}

/** Slides that only make room for a moved one aren't named. */
function movedSlides(before: Deck, after: Deck): string[] {
  // Both lists hold just the slides that both decks have, so that an added or removed slide
  // doesn't make those after it look moved.
  const left = after.slides.filter(({ id }) => before.slides.some((slide) => slide.id === id));
  const order = before.slides.map(({ id }) => id).filter((id) => left.some((slide) => slide.id === id));
  const moved: string[] = [];
  const shiftOf = ({ id }: Slide) => Math.abs(order.indexOf(id) - left.findIndex((slide) => slide.id === id));
  // Takes out the slide farthest from its old place until the rest stand in the old order. With A,
  // B, C turned into B, C, A, the shifts are 1, 1 and 2: A is named and taken out of both lists,
  // and B and C then match. Each round shortens both lists, so the loop ends.
  while (left.some((slide) => shiftOf(slide) > 0)) {
    // Sorts a copy, because the order of the list itself is what is being compared. Of two swapped
    // neighbours, which are equally far off, the one that now comes first is named.
    const [slide] = [...left].sort((a, b) => shiftOf(b) - shiftOf(a));
    moved.push(`${slideName(after, slide)} moved to this place`);
    left.splice(left.indexOf(slide), 1);
    order.splice(order.indexOf(slide.id), 1);
  }
  return moved;
}

function slideChanges(before: Slide, after: Slide): string[] {
  const oldOnes = new Map(before.elements.map((element) => [element.id, element]));
  const gone = before.elements.filter(({ id }) => !after.elements.some((element) => element.id === id));
  const added = after.elements.filter(({ id }) => !oldOnes.has(id));
  const changed = after.elements.flatMap((element) => {
    const old = oldOnes.get(element.id);
    // A new object may differ in nothing that a user sees. Its list is then empty, and the element
    // gets no line.
    const changes = old && old !== element ? elementChanges(old, element) : [];
    // The old element gives the name, so a reworded title is introduced by the words it had
    // before.
    return changes.length > 0 ? [`${elementName(old ?? element)} ${changes.join(", ")}`] : [];
  });
  // Elements in both slides, in their old order. The same elements in their new order must give
  // the same ids place by place; additions and removals are left out of both, as they would shift
  // the rest.
  const kept = before.elements.filter((element) => !gone.includes(element));
  const isReordered = kept.some(
    ({ id }, i) => after.elements.filter((each) => !added.includes(each))[i].id !== id,
  );
  const fields = changedFields(before, after, UNSEEN_OF_SLIDE);
  const lines = [
    ...gone.map((element) => `${elementName(element)} removed`),
    ...added.map((element) => `${elementName(element)} added`),
    ...changed,
  ];
  // Above 8 lines, only the three counts are told, zeros included. A new order and changed fields
  // of the slide follow in either case.
  return [
    ...(lines.length > MOST.elements
      ? [`${gone.length} elements removed, ${added.length} added, ${changed.length} changed`]
      : lines),
    ...(isReordered ? ["elements in another order from back to front"] : []),
    ...(fields.length > 0 ? [fields.join(", ")] : []),
  ];
}

/**
 * A chart is known by the names of its series, and by its plain text if they are empty. Without
 * any words, the kind alone is the name.
 */
export function elementName(element: SlideElement): string {
  const isTitle = element.kind === "text" && element.role === "title";
  const words = element.kind === "chart" ? element.table.series.map(({ name }) => name).join(", ") : "";
  const name = shortWords(words || elementPlainText(element));
  const kind = isTitle ? "title" : element.kind === "shape" ? "box" : element.kind;
  return name ? `${kind} "${name}"` : kind;
}

function elementChanges(before: SlideElement, after: SlideElement): string[] {
  // A difference of exactly half a point isn't told yet.
  const differs = (field: "x" | "y" | "w" | "h") => Math.abs(before[field] - after[field]) > SMALLEST_MOVE;
  const size = ({ w, h }: SlideElement) => `${Math.round(w)} x ${Math.round(h)}`;
  const changes: string[] = [];
  if ("text" in after && (!("text" in before) || before.text !== after.text)) {
    changes.push(`now says "${shortWords(elementPlainText(after))}"`);
  }
  if (differs("w") || differs("h")) changes.push(`has the size ${size(after)} instead of ${size(before)}`);
  if (differs("x") || differs("y")) changes.push("stands elsewhere");
  // These fields have been told in words of their own above and would otherwise appear twice.
  const fields = changedFields(before, after, [...UNSEEN, "text", "x", "y", "w", "h"]);
  return fields.length > 0 ? [...changes, `has other ${fields.join(", ")}`] : changes;
}

/** Records such as styles are named by what differs in them. */
function changedFields(before: object, after: object, unseen: readonly string[]): string[] {
  const [old, now]: Fields[] = [{ ...before }, { ...after }];
  // Names from both sides, so that a field which was added or dropped counts as changed too.
  const names = [...new Set([...Object.keys(old), ...Object.keys(now)])].filter(
    (name) => !unseen.includes(name) && !samePlain(old[name], now[name]),
  );
  return names.flatMap((name) => {
    const [from, to] = [old[name], now[name]];
    if (["style", "textStyle", "spec"].includes(name) && (isRecord(from) || isRecord(to))) {
      // Object turns a missing record into an empty one, so a style that is new is told by its
      // fields. The names skipped here replace the caller's list, which doesn't reach into the
      // record.
      return changedFields(Object(from), Object(to), ["version", "autofit", "size", "chosen", "former"]);
    }
    const words = FIELD_NAMES[name] ?? name;
    // Numbers are short enough to show both values: a font size going from 24 to 20 reads "font
    // size (20 instead of 24)". Other values are named without their content.
    return typeof from === "number" && typeof to === "number" ? `${words} (${to} instead of ${from})` : words;
  });
}
