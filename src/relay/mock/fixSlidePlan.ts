/*
 * Turns the notes on a slide into a plan of changes, by words found in each note. The plan is only
 * returned; applying it is up to the caller. Each change carries the id of the note it answers,
 * and a note that matches nothing appears in no list.
 */
import { fieldsOf } from "../../base/fieldsOf";
import { type Fields, recordsOf, textOf } from "../outsideData";

/** Resolves notes on a Google slide that ask for a title, for alignment, or for delta lines. */
export function fixSlidePlan(slide: Fields) {
  const elements = recordsOf(slide.elements);
  const changes: Fields[] = [];
  const resolved: unknown[] = [];
  for (const note of recordsOf(slide.notes)) {
    const own = changesFor(textOf(note.text), elements);
    if (!own) continue;
    changes.push(...own.map((change) => ({ ...change, notes: [note.id] })));
    resolved.push(note.id);
  }
  return { changes, resolved, notFeedback: [] };
}

/**
 * The first match wins: "Align the title" sets the title's text if the slide has one, and aligns
 * nothing.
 */
function changesFor(note: string, elements: Fields[]): Fields[] | undefined {
  const title = elements.find(({ role }) => role === "TITLE");
  if (/title/i.test(note) && title) return [{ op: "text", id: title.id, text: "Mock title" }];
  if (/align/i.test(note)) return alignLeft(elements);
  return /delta/i.test(note) ? cagrToDelta(elements) : undefined;
}

function alignLeft(elements: Fields[]): Fields[] {
  const texts = elements.filter(({ kind, x }) => kind === "text" && typeof x === "number");
  // Texts at 40 and 30 both move to 30. Charts have no say in the edge, even if they lie further
  // left.
  const left = Math.min(...texts.map(({ x }) => Number(x)));
  return texts.map(({ id, y, w, h }) => ({ op: "rect", id, x: left, y, w, h }));
}

function cagrToDelta(elements: Fields[]): Fields[] | undefined {
  const annotationsOf = ({ model }: Fields) => recordsOf(fieldsOf(fieldsOf(model).spec).annotations);
  const chart = elements.find((element) => annotationsOf(element).some(({ type }) => type === "cagr"));
  if (!chart) return undefined;
  // The operation replaces the whole list, so annotations of other types must be passed along
  // unchanged.
  const value = annotationsOf(chart).map((annotation) =>
    annotation.type === "cagr" ? { type: "delta", from: annotation.from, to: annotation.to } : annotation,
  );
  const args = { ops: [{ op: "replace", path: "/spec/annotations", value }] };
  return [{ op: "chart", id: chart.id, tool: "chart_patch", args, label: "CAGR lines to delta lines" }];
}
