// Sorts the candidates of all slides into classes of the same construction, so that one question settles a class.

import { groupBy, maxBy } from "../../base/lists";
import { createPause } from "../../base/pause";
import { frameArea, isNear } from "../../deck/components/geometry";
import type { Frame, SlideElement } from "../../deck/model/schemas";
import {
  elementFontSize,
  elementTypeCode,
  hasText,
  isBoldText,
  paintKey,
  rotatedBounds,
  typeCodes,
} from "./elementTraits";
import type { ComponentCandidate } from "./findCandidates";

export interface CongruenceClass {
  id: number;
  members: ComponentCandidate[];
  /** Number of slides that have a member. */
  slides: number;
  rep: ComponentCandidate;
}

/** An element's bounds, measured from the corner of its candidate or item. */
interface Piece extends Frame {
  /** A key that is the same for all congruent elements. */
  look: string;
  /** Text boxes have one; their own size doesn't count. */
  fontSize: number | undefined;
  /** A flat shape with text: its width follows its words. */
  isPill: boolean;
}

interface Construction {
  box: Frame;
  isLoneText: boolean;
  /** If the candidate repeats, the pieces of its first item. */
  pieces: Piece[];
}

/** The classes of one `candidateKey` are numbered in a run. */
export async function congruenceClasses(
  candidates: readonly ComponentCandidate[],
): Promise<CongruenceClass[]> {
  const pause = createPause();
  const memberLists: ComponentCandidate[][] = [];
  for (const bucket of groupBy(candidates, candidateKey).values()) {
    // Only classes whose pieces have the same looks have to be compared by their measures.
    const classesByLooks = new Map<string, { first: Construction; members: ComponentCandidate[] }[]>();
    for (const candidate of bucket) {
      await pause();
      const construction = constructionOf(candidate);
      const looks = construction.pieces
        .map(({ look }) => look)
        .sort()
        .join();
      const classes = classesByLooks.get(looks) ?? [];
      classesByLooks.set(looks, classes);
      const fitting = classes.find(({ first }) => areCongruent(first, construction));
      const members = fitting?.members ?? [];
      members.push(candidate);
      if (fitting) continue;
      classes.push({ first: construction, members });
      memberLists.push(members);
    }
  }
  return memberLists.map((members, id) => ({
    id,
    members,
    slides: distinctRefs(members).length,
    rep: classRepresentative(members),
  }));
}

/** Of the candidates with the most frequent number of items, the one of median size. The list must not be empty. */
export function classRepresentative<T extends ComponentCandidate>(candidates: readonly T[]): T {
  const byCount = [...groupBy(candidates, itemCount)].sort(([a], [b]) => b - a).map(([, group]) => group);
  const usual = maxBy(byCount, ({ length }) => length) ?? [];
  return usual.sort((a, b) => frameArea(a.box) - frameArea(b.box))[Math.floor((usual.length - 1) / 2)];
}

export function itemCount({ rep }: ComponentCandidate): number {
  return rep?.count ?? 1;
}

export function distinctRefs(candidates: readonly ComponentCandidate[]): string[] {
  return [...new Set(candidates.map(({ ref }) => ref))];
}

/** The first item of a repeat, measured from its corner; else all elements. */
export function unitElements({ rep, els }: ComponentCandidate): SlideElement[] {
  return rep?.item.elements ?? els;
}

/** The number of items is no part of it: a row of three cards is built like a row of four. */
function candidateKey(candidate: ComponentCandidate): string {
  const { rep } = candidate;
  return `${rep ? `R${rep.axis}${rep.rest.length}` : "S"}|${typeCodes(unitElements(candidate))}`;
}

function constructionOf(candidate: ComponentCandidate): Construction {
  const { rep, els, box } = candidate;
  const origin = rep ? { x: 0, y: 0 } : box;
  const pieces = unitElements(candidate).map((element) => {
    const { x, y, w, h } = rotatedBounds(element);
    return {
      x: x - origin.x,
      y: y - origin.y,
      w,
      h,
      look: lookOf(element),
      fontSize: element.kind === "text" ? elementFontSize(element) : undefined,
      isPill: element.kind === "shape" && hasText(element) && w >= 2.2 * h,
    };
  });
  return { box, isLoneText: els.length === 1 && els[0].kind === "text", pieces };
}

function lookOf(element: SlideElement): string {
  const code = elementTypeCode(element);
  if (element.kind === "text") return `${code}|${isBoldText(element)}`;
  if (element.kind !== "shape") return code;
  return [code, paintKey(element.fill), paintKey(element.stroke) !== "", hasText(element)].join("|");
}

/** Both have the same key. */
function areCongruent(a: Construction, b: Construction): boolean {
  if (a.isLoneText && !isSameTextBox(a.box, b.box)) return false;
  const taken: Piece[] = [];
  for (const piece of a.pieces) {
    const twin = b.pieces.find((other) => congruentPieces(piece, other) && !taken.includes(other));
    if (!twin) return false;
    taken.push(twin);
  }
  return true;
}

/** A single text has no construction, so only its place on the slide identifies it. */
function isSameTextBox(a: Frame, b: Frame): boolean {
  return (
    Math.abs(a.x - b.x) <= 6 &&
    Math.abs(a.y - b.y) <= 6 &&
    isNear(a.w, b.w, 0.1, 6) &&
    isNear(a.h, b.h, 0.3, 4)
  );
}

function congruentPieces(a: Piece, b: Piece): boolean {
  if (a.look !== b.look) return false;
  if (a.isPill && b.isPill) return isNear(a.h, b.h, 0.12, 2.5);
  const isSameSize =
    a.fontSize !== undefined && b.fontSize !== undefined
      ? Math.abs(a.fontSize - b.fontSize) <= 1.5
      : isNear(a.w, b.w, 0.1, 2.5) && isNear(a.h, b.h, 0.1, 2.5);
  return isSameSize && isSameOffset(a.x, a.w, b.x, b.w) && isSameOffset(a.y, a.h, b.y, b.h);
}

/** Either the starts or the middles agree. */
function isSameOffset(start: number, length: number, otherStart: number, otherLength: number): boolean {
  return (
    isNear(start, otherStart, 0.08, 4) || isNear(start + length / 2, otherStart + otherLength / 2, 0.08, 4)
  );
}
