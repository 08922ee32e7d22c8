// Finds boxes that overlap each other, the slide's edge or its chrome. Only an agent can decide which one to move.

import { pairsOf } from "../../base/lists";
import { hasWords } from "../../deck/components/elementWords";
import { frameArea, frameOverlap, sharedArea } from "../../deck/components/geometry";
import { type Frame, SLIDE_HEIGHT, SLIDE_WIDTH } from "../../deck/model/schemas";
import {
  elementBoxes,
  frameText,
  isAligned,
  isLineShape,
  type LayoutBox,
  mostlyOverlap,
  overlapShare,
  overlapSize,
  overlapsByMoreThan,
  ownElements,
  type SlideLayout,
} from "./layoutBoxes";
import type { LayoutFinding } from "./layoutFindings";

/** An overlap of this many points isn't reported. */
const SLACK = 2;
/**
 * Only for these kinds does `edgeThroughWords` treat the sides of the frame as visible edges. A
 * round shape's frame has sides where nothing is drawn.
 */
const FRAME_KINDS = ["shape:rect", "shape:roundRect", "shape:line", "shape:arrow"];

/**
 * Works on single elements, not on the layout's own boxes. Backdrops are dropped first, or
 * everything standing on them would collide.
 */
export function checkOverlaps({ slide, referenceBoxes, isChanged }: SlideLayout): LayoutFinding[] {
  const boxes = elementBoxes(ownElements(slide), isChanged).filter((box) => !isBackdrop(box));
  return pairsOf(boxes).flatMap(([a, b]): LayoutFinding[] => {
    if (!(a.changed || b.changed) || sharedArea(a, b) === 0) return [];
    if (belongTogether(a, b) || templateOverlapsToo(a, b, referenceBoxes)) return [];
    // The edge test isn't symmetric, so it runs both ways. The first description found wins, which
    // leaves one finding per pair.
    const detail = edgeThroughWords(a, b) ?? edgeThroughWords(b, a) ?? collision(a, b);
    return detail ? [{ kind: "overlap", ids: [...a.ids, ...b.ids], detail }] : [];
  });
}

/**
 * One box can yield several findings: one for leaving the slide, and one for each piece of chrome
 * that it covers.
 */
export function checkBounds({
  slide,
  boxes,
  title,
  referenceBoxes,
  isChanged,
}: SlideLayout): LayoutFinding[] {
  const rulesAndTexts = slide.elements.filter(
    (element) =>
      element.layer === "master" && (isLineShape(element) || (element.kind === "text" && hasWords(element))),
  );
  const chrome = elementBoxes(rulesAndTexts, isChanged);
  return boxes
    .filter((box) => box.changed && box !== title)
    .flatMap((box) => {
      const originals = originalsOf(box, referenceBoxes);
      // A backdrop may cover chrome but is still held to the slide's bounds. Chrome that the box's
      // counterpart in the template also sits on is accepted.
      const covered = (isBackdrop(box) ? [] : chrome).filter(
        (part) => sitsOn(box, part) && !originals.some((original) => sitsOn(original, part)),
      );
      const faults = [
        ...(leavesSlide(box) ? [`extends past the ${SLIDE_WIDTH}x${SLIDE_HEIGHT} slide`] : []),
        ...covered.map((part) => `sits on the slide's ${placed(part)}`),
      ];
      return faults.map(
        (fault): LayoutFinding => ({ kind: "bounds", ids: box.ids, detail: `${placed(box)} ${fault}` }),
      );
    });
}

function isBackdrop(box: LayoutBox): boolean {
  const isSurface = box.kind === "image" || box.kind.startsWith("shape:");
  // The share is of the area: 100% by 85% of the slide is a backdrop, 90% by 85% gives 76.5% and
  // isn't.
  return isSurface && frameArea(box) >= 0.8 * SLIDE_WIDTH * SLIDE_HEIGHT;
}

/** Members of one group, or the interlocking steps of a process. */
function belongTogether(a: LayoutBox, b: LayoutBox): boolean {
  const { groupId } = a.els[0];
  // Two elements without a group both have undefined here, which must not count as a shared group.
  if (groupId !== undefined && groupId === b.els[0].groupId) return true;
  return a.kind === "shape:chevron" && b.kind === "shape:chevron" && isAligned(a.y, b.y);
}

function templateOverlapsToo(a: LayoutBox, b: LayoutBox, referenceBoxes: readonly LayoutBox[]): boolean {
  const seconds = originalsOf(b, referenceBoxes);
  // Both boxes may resemble the same original, which would trivially overlap itself, hence the
  // test for two different ones.
  return originalsOf(a, referenceBoxes).some((first) =>
    seconds.some((second) => second !== first && sharedArea(first, second) > 0),
  );
}

function originalsOf(box: LayoutBox, referenceBoxes: readonly LayoutBox[]): LayoutBox[] {
  // Ids play no part: the same kind and an overlap of at least half are enough, so a box can have
  // several originals.
  return referenceBoxes.filter(
    (original) => original.kind === box.kind && frameOverlap(original, box) >= 0.5,
  );
}

function edgeThroughWords(frame: LayoutBox, words: LayoutBox): string | undefined {
  const [shape] = frame.els;
  const isBare = shape.kind === "shape" && !shape.path && !frame.words && FRAME_KINDS.includes(frame.kind);
  if (!isBare || !words.words) return undefined;
  const overlap = overlapSize(frame, words);
  // Tells whether one of the frame's two sides on this axis falls inside the words' box. For words
  // at x=100 with w=200, an edge at 150 cuts, but one at 101 doesn't, as it must lie beyond 102.
  const cuts = (start: "x" | "y", length: "w" | "h") =>
    [frame[start], frame[start] + frame[length]].some(
      (edge) => edge > words[start] + SLACK && edge < words[start] + words[length] - SLACK,
    );
  // The boxes must also overlap on the other axis, or the edge passes above, below or beside the
  // words.
  const isCut = (cuts("x", "w") && overlap.h > SLACK) || (cuts("y", "h") && overlap.w > SLACK);
  // A small shape inside a text's box is a marker or a highlight.
  const isMarker = !frame.line && mostlyOverlap(frame, words) && frameArea(frame) < frameArea(words);
  if (!isCut || isMarker) return undefined;
  return `${placed(frame)} has an edge running through the words of ${placed(words)}`;
}

function collision(a: LayoutBox, b: LayoutBox): string | undefined {
  // A box lying mostly on another counts as placed there on purpose, like text on a card, and
  // lines are left to `edgeThroughWords`.
  if (a.line || b.line || !overlapsByMoreThan(a, b, 1) || mostlyOverlap(a, b)) return undefined;
  const wordsTouch = a.words && b.words && overlapsByMoreThan(a, b, 3);
  // Two boxes with words collide once they overlap by more than 3. Other pairs need a share above
  // 0.12.
  if (!wordsTouch && overlapShare(a, b) <= 0.12) return undefined;
  const { w, h } = overlapSize(a, b);
  return `${placed(a)} overlaps ${placed(b)} by ${Math.round(w)}x${Math.round(h)}`;
}

function sitsOn(box: Frame, part: Frame): boolean {
  return overlapsByMoreThan(box, part, SLACK);
}

function leavesSlide({ x, y, w, h }: Frame): boolean {
  // An overhang of exactly 2 passes, so x=-2 is accepted and x=-3 is not.
  return x < -SLACK || y < -SLACK || x + w > SLIDE_WIDTH + SLACK || y + h > SLIDE_HEIGHT + SLACK;
}

function placed(box: LayoutBox): string {
  return `${box.label} ${frameText(box)}`;
}
