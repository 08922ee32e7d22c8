// Chooses, from a slide's overlapping candidates, those that are instances of a component.

import { frameArea, sharedArea } from "../../deck/components/geometry";
import { getKind } from "../../deck/components/kinds";
import type { ClassedCandidate } from "./promisingCandidates";
import type { JudgedClass } from "./settleKinds";

/**
 * Candidates of one class must share one `cls` object, since `mayStandIn` compares classes by
 * identity.
 */
export type JudgedCandidate = ClassedCandidate<JudgedClass>;

const OVERLAP_SHARE = 0.6;

/**
 * Greedy: candidates are taken from strongest to weakest, and each is accepted unless an accepted
 * one already covers it. Earlier choices are revised only when a whole list replaces its pieces.
 */
export function slideInstances(
  ofSlide: readonly JudgedCandidate[],
  log: (line: string) => void,
): JudgedCandidate[] {
  const usable = ofSlide
    .filter(({ cls }) => isUsableKind(cls.kind))
    .sort((a, b) => strengthOf(b) - strengthOf(a));
  let accepted: JudgedCandidate[] = [];
  for (const candidate of usable) {
    // This has to come before the search for a rival, otherwise a piece accepted earlier could
    // block the list that contains it.
    accepted = accepted.filter((other) => !isWholeListOf(candidate, other));
    const rival = overlapping(candidate, accepted);
    if (!rival || mayStandIn(candidate, rival, accepted)) {
      accepted.push(candidate);
    } else {
      const { ref, cls } = candidate;
      log(`slide ${ref}: class ${cls.id} (${cls.kind}) overlaps class ${rival.cls.id}, dropped`);
    }
  }
  return accepted;
}

function isUsableKind(kind: string): boolean {
  return getKind(kind) !== undefined && kind !== "none" && kind !== "decoration";
}

/**
 * Recurrence adds 0.15 for the second slide and again for the third, then no more; size adds a
 * little. A class on 3 slides with confidence 0.8 and 8 elements gets 0.8 + 0.3 + 0.06 = 1.16, and
 * so goes ahead of one on a single slide with 0.9 and 4 elements, at 0.94.
 */
function strengthOf({ cls, els }: JudgedCandidate): number {
  const recurrence = 0.15 * (Math.min(cls.slides, 3) - 1);
  return cls.confidence + recurrence + 0.02 * Math.log2(els.length);
}

/** A whole list takes the place of its own pieces, however sure the judge was of them. */
function isWholeListOf(list: JudgedCandidate, piece: JudgedCandidate): boolean {
  const { kind } = list.cls;
  if (!list.rep || piece.cls.kind !== kind || getKind(kind)?.repeat === "none") return false;
  return piece.els.length < list.els.length && liesWithin(piece, list);
}

function overlapping(
  candidate: JudgedCandidate,
  accepted: readonly JudgedCandidate[],
): JudgedCandidate | undefined {
  const { els, box, cls } = candidate;
  // The share is measured against the candidate's own elements. A candidate with 3 of its 5
  // elements in an accepted one is covered, but a large candidate of 10 isn't blocked by a small
  // accepted part that holds 2 of them.
  const sharesElements = (other: JudgedCandidate) =>
    els.filter((element) => other.els.includes(element)).length >= OVERLAP_SHARE * els.length;
  const sharesPlace = (other: JudgedCandidate) =>
    other.cls.kind === cls.kind &&
    sharedArea(box, other.box) >= OVERLAP_SHARE * Math.min(frameArea(box), frameArea(other.box));
  // Shared elements are looked for first. A rival found only by place has the same kind as the
  // candidate, so `mayStandIn` would refuse it anyway.
  return accepted.find(sharesElements) ?? accepted.find(sharesPlace);
}

/** A small part that is used elsewhere too, like the tag on a card, is an instance inside a large one: once. */
function mayStandIn(
  part: JudgedCandidate,
  whole: JudgedCandidate,
  accepted: readonly JudgedCandidate[],
): boolean {
  return (
    part.cls.slides >= 2 &&
    part.cls.kind !== whole.cls.kind &&
    whole.els.length >= 5 &&
    frameArea(part.box) <= 0.4 * frameArea(whole.box) &&
    !accepted.some((other) => other.cls === part.cls && liesWithin(other, whole))
  );
}

/**
 * Elements are compared by identity, so both candidates must hold the same element objects of the
 * slide.
 */
function liesWithin(part: JudgedCandidate, whole: JudgedCandidate): boolean {
  return part.els.every((element) => whole.els.includes(element));
}
