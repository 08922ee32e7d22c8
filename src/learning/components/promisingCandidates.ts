// Chooses the candidates that are worth a question.

import { groupBy } from "../../base/lists";
import { frameArea, SLIDE_AREA } from "../../deck/components/geometry";
import type { CongruenceClass } from "./congruence";
import { allText, isPainted, isPlainLine } from "./elementTraits";
import type { CandidateOrigin, ComponentCandidate } from "./findCandidates";

export interface ClassedCandidate<Class extends CongruenceClass = CongruenceClass>
  extends ComponentCandidate {
  cls: Class;
}

const MAX_CLASSES_PER_SLIDE = 36;
/** The lower, the likelier such a candidate is a component. */
const ORIGIN_RANK: Record<CandidateOrigin, number> = {
  repeat: 0,
  group: 1,
  container: 2,
  pair: 3,
  row: 4,
  cluster: 5,
  idiom: 6,
};

/** Leaves out what is too rare to be reusable, and the classes that are among the best of no slide. The order stays. */
export function promisingCandidates<Class extends CongruenceClass>(
  candidates: readonly ComponentCandidate[],
  classes: readonly Class[],
): ClassedCandidate<Class>[] {
  const classOf = new Map(classes.flatMap((cls) => cls.members.map((member) => [member, cls] as const)));
  const frequent = candidates
    .flatMap((candidate) => {
      const cls = classOf.get(candidate);
      return cls ? { ...candidate, cls } : [];
    })
    .filter((candidate) => !isTooRare(candidate));
  const kept = new Set([...groupBy(frequent, ({ ref }) => ref).values()].flatMap(bestClasses));
  return frequent.filter(({ cls }) => kept.has(cls));
}

function isTooRare(candidate: ClassedCandidate): boolean {
  if (allText(candidate.els)) return candidate.cls.slides < 3;
  // The connectors of one drawing form countless groups, none of which is anything without its boxes.
  if (candidate.els.every(isPlainLine)) return candidate.cls.slides < 2;
  return isSmallIdiom(candidate) && !isRecurring(candidate);
}

function bestClasses(ofSlide: readonly ClassedCandidate[]): CongruenceClass[] {
  const ranked = ofSlide
    .map((candidate) => ({
      cls: candidate.cls,
      priority: priorityOf(candidate),
      area: frameArea(candidate.box),
    }))
    .sort((a, b) => a.priority - b.priority || b.area - a.area);
  return [...new Set(ranked.map(({ cls }) => cls))].slice(0, MAX_CLASSES_PER_SLIDE);
}

/** Lower is better. Small idioms that don't recur were left out before. */
function priorityOf(candidate: ClassedCandidate): number {
  if (isSmallIdiom(candidate)) return 11;
  const rank = ORIGIN_RANK[isBigPaintedShape(candidate) ? "container" : candidate.origin];
  return 2 * rank + (isRecurring(candidate) ? 0 : 1) - (candidate.rep ? 1 : 0);
}

function isRecurring({ cls }: ClassedCandidate): boolean {
  return cls.slides >= 2 || cls.members.length >= 3;
}

function isSmallIdiom(candidate: ComponentCandidate): boolean {
  return candidate.origin === "idiom" && !isBigPaintedShape(candidate);
}

function isBigPaintedShape({ els, box }: ComponentCandidate): boolean {
  return els.length === 1 && isPainted(els[0]) && frameArea(box) >= 0.02 * SLIDE_AREA;
}
