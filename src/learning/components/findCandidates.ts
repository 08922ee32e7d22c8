// Proposes every group of a slide's elements that could be one reusable part. The groups overlap freely.

import { groupBy } from "../../base/lists";
import { createPause } from "../../base/pause";
import { center, frameArea, inReadingOrder, SLIDE_AREA, sharedArea } from "../../deck/components/geometry";
import { detectRepeat, type Repeat } from "../../deck/components/repeats";
import {
  type Frame,
  SLIDE_HEIGHT,
  SLIDE_WIDTH,
  type Slide,
  type SlideElement,
} from "../../deck/model/schemas";
import { elementsOfKind } from "../../deck/model/slideReads";
import { isTitleText, plainText } from "../chrome/chromeTraits";
import {
  allText,
  elementsFrame,
  hasText,
  isHairlineRule,
  isPainted,
  isPlainLine,
  rotatedBounds,
} from "./elementTraits";
import {
  AXES,
  alignedCongruentSets,
  clusterOf,
  clusterRows,
  type ElementCluster,
  pictureRows,
  proximityClusters,
} from "./groupings";

/** How a candidate was found. A "pair" is a line with a marker on it, an "idiom" a single element. */
export type CandidateOrigin = "group" | "repeat" | "row" | "cluster" | "container" | "pair" | "idiom";

export interface ComponentCandidate {
  /**
   * The slide's `ref`, a # and a running number, as in s1#0. Two slides given the same `ref` would
   * get clashing ids.
   */
  id: string;
  /** Library id of the slide. */
  ref: string;
  slide: Slide;
  title: string;
  /** In reading order. */
  els: SlideElement[];
  box: Frame;
  origin: CandidateOrigin;
  /**
   * Doesn't depend on `origin`: a container or cluster whose elements repeat has one too. It is
   * null if no repeat is detected or if all elements are texts.
   */
  rep: Repeat | null;
}

/**
 * Compared with the group as it was found, so separating rules that are added afterwards can take
 * a candidate above this.
 */
const MOST_ELEMENTS = 60;
/**
 * In characters, and only for a single text in a body or bullets role: 90 still pass, 91 don't.
 */
const LONGEST_LONE_TEXT = 90;

/** A set of elements that is found in several ways keeps the first origin. */
export async function findComponentCandidates(
  ref: string,
  slide: Slide,
  title: string,
  pause = createPause(),
): Promise<ComponentCandidate[]> {
  const eligible = slide.elements.filter(isCandidateElement);
  // Rotated rules are left out because `withSeparatingRules` reads the plain x, y, w and h of a
  // rule, which don't show a rotated one's real extent.
  const rules = eligible.filter((element) => isHairlineRule(element) && !element.rotation);
  const candidates = new Map<string, ComponentCandidate>();
  // The order of the sources matters, since the first one to find a set of elements gives it its
  // origin, and the origin counts when candidates are ranked.
  for (const [origin, groups] of candidateSources(eligible)) {
    await pause();
    for (const group of groups) {
      await pause();
      if (group.length > MOST_ELEMENTS) continue;
      // The rules are added before the key is built, so a list found without its rules and the
      // same list found with them end up as one candidate.
      const { els, rep } = withSeparatingRules(inReadingOrder(group), rules);
      // Sorting makes the key independent of order. It works on the new array of ids, so `els`
      // stays in reading order.
      const key = JSON.stringify(els.map(({ id }) => id).sort());
      const box = elementsFrame(els);
      const isProse = els.length === 1 && isLongBodyText(els[0]);
      if (candidates.has(key) || frameArea(box) > 0.55 * SLIDE_AREA || isProse) continue;
      // The size is read before the entry is added, so numbers start at 0 and groups that were
      // skipped leave no holes.
      candidates.set(key, { id: `${ref}#${candidates.size}`, ref, slide, title, els, box, origin, rep });
    }
  }
  return [...candidates.values()];
}

function isCandidateElement(element: SlideElement): boolean {
  // These kinds, and what the master draws, can't be part of any candidate, not even as the
  // content of a container.
  if (element.layer === "master" || ["placeholder", "chart", "table"].includes(element.kind)) return false;
  if (element.kind === "text" && (isTitleText(element) || !hasText(element))) return false;
  const { x, y, w, h } = rotatedBounds(element);
  // Drops what lies wholly off the slide. An element that only touches an edge from outside, with
  // x + w = 0 for instance, counts as off.
  if (x + w <= 0 || y + h <= 0 || x >= SLIDE_WIDTH || y >= SLIDE_HEIGHT) return false;
  if (element.kind === "image") return w * h <= 0.1 * SLIDE_AREA;
  if (element.kind === "shape" && !isPainted(element) && !hasText(element)) return false;
  // A vertical rule is measured against the slide's width too.
  if (isHairlineRule(element) && Math.max(w, h) > 0.6 * SLIDE_WIDTH) return false;
  return w * h > 0 && w * h <= 0.45 * SLIDE_AREA;
}

/** Generators all, so that the caller can pause between the steps. */
function* candidateSources(eligible: SlideElement[]): Generator<[CandidateOrigin, Iterable<SlideElement[]>]> {
  const grouped = groupBy(
    eligible.filter(({ groupId }) => groupId),
    ({ groupId }) => groupId,
  );
  yield ["group", [...grouped.values()].filter((group) => group.length >= 2)];

  // Two passes: a gap of 3 joins what practically touches, such as a badge and its box, while 12
  // also joins a heading and the text below it.
  const touching = proximityClusters(eligible, 3);
  yield* repeatsAmong(touching);
  const near = proximityClusters(eligible, 12);
  yield* repeatsAmong(near);
  const shapes = eligible.filter(isSolidShape);
  yield ["repeat", alignedCongruentSets(shapes.map((shape) => clusterOf([shape])))];

  yield ["row", pictureRows(elementsOfKind(eligible, "image"))];
  yield ["row", clusterRows(near)];
  yield [
    "cluster",
    [...touching, ...near].map(({ elements }) => elements).filter(({ length }) => length >= 2),
  ];
  yield ["container", containers(eligible)];
  yield ["pair", markersOnLines(eligible)];
  // Texts made of digits or signs alone are no idiom, but they can still be part of larger groups.
  const hasLetters = (element: SlideElement) => element.kind === "text" && /\p{L}/u.test(plainText(element));
  yield [
    "idiom",
    eligible.filter((element) => isSolidShape(element) || hasLetters(element)).map((one) => [one]),
  ];
}

function* repeatsAmong(clusters: readonly ElementCluster[]): Generator<["repeat", Iterable<SlideElement[]>]> {
  // A single element counts as an item only if it is a solid shape that holds text or isn't a
  // plain rectangle. Bare rectangles are left to the second pass, so that they don't mix with real
  // items.
  const isItem = ({ elements: [first, second] }: ElementCluster) =>
    second !== undefined ||
    (first.kind === "shape" && isSolidShape(first) && (hasText(first) || first.shape !== "rect"));
  yield ["repeat", alignedCongruentSets(clusters.filter(isItem))];
  const lone = clusters.filter(({ elements }) => elements.length === 1 && !allText(elements));
  yield ["repeat", alignedCongruentSets(lone)];
}

function* containers(eligible: readonly SlideElement[]): Generator<SlideElement[]> {
  const placed = withBounds(eligible);
  for (const { element, box } of placed) {
    if (!isPainted(element) || isPlainLine(element) || frameArea(box) < 0.008 * SLIDE_AREA) continue;
    // Demanding a smaller area keeps an element out of itself and stops two equal boxes from
    // containing each other. Content may stick out: a label of 100 by 20 that reaches 20 beyond
    // the edge has 1600 of its 2000 inside, which is enough.
    const inside = placed.filter(
      (other) => frameArea(other.box) < frameArea(box) && liesIn(other.box, box, 0.7),
    );
    if (inside.length > 0) yield [element, ...inside.map((other) => other.element)];
  }
}

/** Each line with a small shape that sits on it, and with what that shape holds. */
function* markersOnLines(eligible: readonly SlideElement[]): Generator<SlideElement[]> {
  const placed = withBounds(eligible);
  const markers = placed.filter(
    ({ element, box }) => isSolidShape(element) && frameArea(box) <= 0.03 * SLIDE_AREA,
  );
  // What a marker holds is worked out once, even if the marker sits on several lines.
  const contents = new Map<SlideElement, SlideElement[]>();
  for (const line of placed.filter(({ element }) => isPlainLine(element) || isHairlineRule(element))) {
    for (const { element: marker, box } of markers) {
      if (marker === line.element || !sitsOn(box, line.box)) continue;
      const held =
        contents.get(marker) ??
        placed.flatMap((other) =>
          other.element !== marker && liesIn(other.box, box, 0.6) ? other.element : [],
        );
      contents.set(marker, held);
      // A short line can itself lie mostly within the marker and must not be listed twice.
      const others = held.filter((element) => element !== line.element);
      // An empty marker needs at least 12 on its shorter side, so the tiny dots of an axis give no
      // pairs.
      if (others.length > 0 || Math.min(box.w, box.h) >= 12) yield [line.element, marker, ...others];
    }
  }
}

function sitsOn(marker: Frame, line: Frame): boolean {
  const axis = line.h > line.w ? "y" : "x";
  const { length, cross, breadth } = AXES[axis];
  const [ours, theirs] = [center(marker), center(line)];
  return (
    Math.abs(ours[cross] - theirs[cross]) <= marker[breadth] / 2 + 4 &&
    Math.abs(ours[axis] - theirs[axis]) <= line[length] / 2 + 4
  );
}

/** The rules between the items of a repeat belong to it. */
function withSeparatingRules(
  els: SlideElement[],
  rules: readonly SlideElement[],
): Pick<ComponentCandidate, "els" | "rep"> {
  const rep = allText(els) ? null : detectRepeat(els);
  if (!rep) return { els, rep };
  const { axis } = rep;
  const { length, cross, breadth } = AXES[axis];
  // Rules that already belong to an item are ignored here, since they would stretch its frame into
  // the gap where separating rules are looked for.
  const items = rep.members.map((item) => elementsFrame(item.filter((element) => !isHairlineRule(element))));
  const separates = (rule: SlideElement) => {
    const middle = center(rule)[axis];
    // The last item has no successor, so leaving it out keeps `items[i + 1]` defined. If one item
    // ends at 230 and the next starts at 260, the middle of the rule must lie between 228 and 262.
    return items
      .slice(0, -1)
      .some(
        (item, i) =>
          middle > item[axis] + item[length] - 2 &&
          middle < items[i + 1][axis] + 2 &&
          Math.abs(rule[cross] - item[cross]) <= 12,
      );
  };
  // A rule must span most of an item: at least 120 between cards that are 200 high.
  const added = rules.filter(
    (rule) => rule[breadth] >= 0.6 * items[0][breadth] && !els.includes(rule) && separates(rule),
  );
  if (added.length === 0) return { els, rep };
  const whole = inReadingOrder([...els, ...added]);
  // The earlier repeat doesn't know the added rules, so it is detected anew from the whole list.
  return { els: whole, rep: detectRepeat(whole) };
}

function isSolidShape(element: SlideElement): boolean {
  return element.kind === "shape" && !isHairlineRule(element);
}

function isLongBodyText(element: SlideElement): boolean {
  const isBody = element.kind === "text" && (element.role === "body" || element.role === "bullets");
  return isBody && plainText(element).length > LONGEST_LONE_TEXT;
}

function withBounds(elements: readonly SlideElement[]): { element: SlideElement; box: Frame }[] {
  return elements.map((element) => ({ element, box: rotatedBounds(element) }));
}

/**
 * The share refers to `inner` alone, so swapping the two frames changes the result.
 */
function liesIn(inner: Frame, outer: Frame, share: number): boolean {
  return sharedArea(inner, outer) >= share * frameArea(inner);
}
