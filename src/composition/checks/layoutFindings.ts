// The findings of the layout check, and the operations that correct them.

import { isRecord } from "../../base/fieldsOf";
import { textStylePatch } from "../../deck/components/elementWords";
import type { DeckOp } from "../../deck/deckOps";
import type { Slide, SlideElement, TextBoxStyle } from "../../deck/model/schemas";

export interface LayoutFinding {
  kind: "edge" | "overlap" | "bounds" | "peers" | "contrast";
  ids: string[];
  /** Agents read this sentence as it stands. */
  detail: string;
  /** Absent where the agent must decide. */
  fix?: DeckOp[];
}

type Update = Extract<DeckOp, { op: "updateElement" }>;

/** One operation for each element. Where fixes disagree the first wins; a removal wins over all. */
export function mergeFixOps(findings: readonly LayoutFinding[]): DeckOp[] {
  const updates = new Map<string, Update>();
  const removals = new Map<string, DeckOp>();
  for (const op of findings.flatMap(({ fix }) => fix ?? [])) {
    if (op.op !== "updateElement" && op.op !== "removeElement") continue;
    const key = JSON.stringify([op.slideId, op.elementId]);
    if (op.op === "removeElement") removals.set(key, op);
    else updates.set(key, { ...op, patch: mergePatches(updates.get(key)?.patch ?? {}, op.patch) });
  }
  for (const key of removals.keys()) updates.delete(key);
  return [...updates.values(), ...removals.values()];
}

export function updateOp(slide: Slide, element: SlideElement, patch: Update["patch"]): DeckOp {
  return { op: "updateElement", slideId: slide.id, elementId: element.id, patch };
}

/** Sets these fields of an element's text style and keeps the others. */
export function restyleOp(slide: Slide, element: SlideElement, fields: TextBoxStyle): DeckOp {
  return updateOp(slide, element, textStylePatch(element, fields));
}

function mergePatches(first: Update["patch"], later: Update["patch"]): Update["patch"] {
  const merged = { ...later, ...first };
  for (const key of ["style", "textStyle"]) {
    if (isRecord(first[key]) && isRecord(later[key])) merged[key] = { ...later[key], ...first[key] };
  }
  return merged;
}
