// Text boxes that do the same job side by side must look the same.

import { groupBy, maxBy } from "../../base/lists";
import { hasWords, isFixable } from "../../deck/components/elementWords";
import type { Slide, TextBoxStyle, TextElement } from "../../deck/model/schemas";
import { elementsOfKind, findElement } from "../../deck/model/slideReads";
import { isComponentElement } from "../templates/templateParts";
import { SMALL_PRINT } from "../templates/textBudgets";
import { isAligned, type SlideLayout } from "./layoutBoxes";
import { type LayoutFinding, restyleOp } from "./layoutFindings";
import { textBlockFrame } from "./wordChecks";

/**
 * Each property is judged by itself, so one box can be odd in size and in colour and get a finding
 * for each.
 */
const SIBLING_PROPERTIES = ["fontSize", "fontWeight", "align", "valign", "color"] as const;
type SiblingProperty = (typeof SIBLING_PROPERTIES)[number];

/** Of two boxes that differ, neither can be called the wrong one. */
const FEWEST_PEERS = 3;
const LOWEST_COLUMN = 60;
/**
 * A spread of exactly this much still passes.
 */
const LARGEST_FIRST_LINE_SPREAD = 6;

/**
 * Runs three rules over the same texts: siblings of one role and size, labels that were alike
 * before, and columns whose first lines should start level. A sibling set counts as soon as one
 * member has changed, and its fix may then restyle members that haven't. Without an earlier slide
 * the label rule is skipped.
 */
export function checkPeers({ slide, isChanged }: SlideLayout, before: Slide | undefined): LayoutFinding[] {
  const texts = elementsOfKind(slide.elements, "text").filter(
    (text) => isFixable(text) && text.role !== "title" && !SMALL_PRINT.includes(text.role) && hasWords(text),
  );
  return [
    ...siblingSets(texts)
      .filter((set) => set.some(isChanged))
      .flatMap((set) =>
        SIBLING_PROPERTIES.flatMap((property) =>
          oddOnesOut(slide, set, property, (count) => `its ${count} sibling boxes'`),
        ),
      ),
    ...(before ? labelSets(texts, before) : []).flatMap((set) =>
      oddOnesOut(slide, set, "fontSize", (count) => `the ${count} labels the layout sets with it at`),
    ),
    ...sideBySideSets(texts).flatMap((set) => checkFirstLines(slide, set)),
  ];
}

/** Columns and rows of boxes of one role and size. */
function siblingSets(texts: readonly TextElement[]): TextElement[][] {
  // Each text yields its column and its row, itself included, so the same set turns up once per
  // member. Sizes are compared with that text, not with the whole set: of widths 100, 102 and 104,
  // the middle one finds all three and the outer ones two.
  const sets = texts.flatMap((text) => {
    const alike = texts.filter(
      ({ role, w, h }) => role === text.role && Math.abs(w - text.w) <= 2 && Math.abs(h - text.h) <= 2,
    );
    return [alike.filter(({ x }) => isAligned(x, text.x)), alike.filter(({ y }) => isAligned(y, text.y))];
  });
  return distinctSets(sets, FEWEST_PEERS);
}

/** The members of a group that had one size and weight before the agent's pass. */
function labelSets(texts: readonly TextElement[], before: Slide): TextElement[][] {
  // A text that can't be a label is its own key, so it ends up alone in a set and is dropped as
  // too small.
  const sets = groupBy(texts, (text) => {
    const earlier = findElement(before, text.id);
    if (!text.groupId || isComponentElement(text) || earlier?.kind !== "text") return text;
    // Uses the earlier size, not the present one, so a label that has since been resized stays
    // with its former peers and shows up as odd.
    return JSON.stringify([text.groupId, earlier.style.fontSize, earlier.style.fontWeight]);
  });
  return [...sets.values()].filter((set) => set.length >= FEWEST_PEERS);
}

/**
 * Heights may differ by a quarter of the larger: 120 goes with 90 but not with 89. Two members are
 * enough, since all are set to the top and none has to be called the odd one.
 */
function sideBySideSets(texts: readonly TextElement[]): TextElement[][] {
  const sets = texts.map((text) =>
    texts.filter(
      ({ role, y, h }) =>
        role === text.role &&
        isAligned(y, text.y) &&
        h >= LOWEST_COLUMN &&
        Math.abs(h - text.h) <= Math.max(h, text.h) / 4,
    ),
  );
  return distinctSets(sets, 2);
}

function distinctSets(sets: readonly TextElement[][], fewest: number): TextElement[][] {
  const large = sets.filter((set) => set.length >= fewest);
  // Sets keep the order of the texts, so equal members give equal keys. A smaller set inside a
  // larger one has its own key and stays.
  return [...new Map(large.map((set) => [JSON.stringify(set.map(({ id }) => id)), set])).values()];
}

/** Brings a set's minority into line, where more than half of it agree. */
function oddOnesOut(
  slide: Slide,
  set: readonly TextElement[],
  property: SiblingProperty,
  nameMajority: (count: number) => string,
): LayoutFinding[] {
  const byValue = groupBy(set, ({ style }) => style[property]);
  const majority = maxBy(byValue.values(), ({ length }) => length) ?? [];
  // Of 14, 12, 14 two agree, more than 1.5, so 12 is odd; of 14, 12, 14, 12 two are not more than
  // 2. Past this line the majority has at least one member.
  if (byValue.size === 1 || majority.length <= set.length / 2) return [];
  const odd = set.filter((text) => !majority.includes(text));
  const shown = ({ style }: TextElement) => JSON.stringify(style[property] ?? null);
  const detail =
    `${named(odd)} ${property} ${odd.map(shown).join("/")} differs from ` +
    `${nameMajority(majority.length)} ${shown(majority[0])}`;
  // The majority's value may be undefined, and the field is passed on even so, to clear the odd
  // setting.
  return [restyled(slide, odd, detail, { [property]: majority[0].style[property] })];
}

function checkFirstLines(slide: Slide, set: readonly TextElement[]): LayoutFinding[] {
  // Centred both ways, words stand in the middle of their card, however long they are.
  const isOffTop = ({ style }: TextElement) =>
    style.valign === "bottom" || (style.valign === "middle" && style.align !== "center");
  if (!set.every(isOffTop)) return [];
  const starts = set.map(firstLineStart);
  if (Math.max(...starts) - Math.min(...starts) <= LARGEST_FIRST_LINE_SPREAD) return [];
  const detail =
    `${named(set)} stand side by side with ${set[0].style.valign}-set words of different lengths, ` +
    "so their first lines start at different heights";
  return [restyled(slide, set, detail, { valign: "top" })];
}

function firstLineStart(text: TextElement): number {
  // Measured as if set to the top, so the space below the words is all the free height. In a 120
  // high box at y=200, words 20 high leave 100 and start at 250 when set to the middle; words 60
  // high start at 230. Without a measured block the whole frame counts as words.
  const words = textBlockFrame({ ...text, style: { ...text.style, valign: "top" } }) ?? text;
  const freeHeight = text.y + text.h - (words.y + words.h);
  return text.y + (text.style.valign === "middle" ? freeHeight / 2 : freeHeight);
}

function restyled(
  slide: Slide,
  texts: readonly TextElement[],
  detail: string,
  fields: TextBoxStyle,
): LayoutFinding {
  const fix = texts.map((text) => restyleOp(slide, text, fields));
  return { kind: "peers", ids: texts.map(({ id }) => id), detail, fix };
}

function named(texts: readonly TextElement[]): string {
  return texts.map(({ role, id }) => `${role} ${id}`).join(", ");
}
