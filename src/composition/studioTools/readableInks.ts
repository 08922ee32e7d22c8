import { isRecord } from "../../base/fieldsOf";
import { applyOps, type DeckOp } from "../../deck/deckOps";
import { type Deck, newId, type Slide } from "../../deck/model/schemas";
import { findSlide } from "../../deck/model/slideReads";
import { checkContrast } from "../checks/contrastCheck";
import type { LayoutFinding } from "../checks/layoutFindings";

/**
 * The operations, and after them a colour for words that can't be read once they are done, such as dark ones in a new
 * dark box. Words whose colour the agent has `sent` keep it.
 */
export function withReadableInks(given: readonly DeckOp[], sent: readonly DeckOp[], deck: Deck): DeckOp[] {
  const ops = given.map(withElementId);
  const after = applyOps(deck, ops).deck;
  const colored = new Set<unknown>(ops.flatMap((op, i) => (setsColor(sent[i]) ? changedElementId(op) : [])));
  const fixes = after.slides.flatMap((slide) => {
    const before = findSlide(deck, slide.id);
    if (slide === before) return [];
    const known = new Set(before && unreadable(before, deck).flatMap(({ ids }) => ids));
    const isNew = ({ ids: [id] }: LayoutFinding) => !known.has(id) && !colored.has(id);
    return unreadable(slide, after)
      .filter(isNew)
      .flatMap(({ fix = [] }) => fix);
  });
  return [...ops, ...fixes];
}

/** Also looks at what the user has made: it is the agent who changes the ground under it. */
function unreadable(slide: Slide, { theme }: Deck): LayoutFinding[] {
  const elements = slide.elements.map(({ edited: _, ...element }) => element);
  return checkContrast({ ...slide, elements }, theme.colors.text);
}

function withElementId(op: DeckOp): DeckOp {
  if (op.op !== "addElement" || op.element.id) return op;
  return { ...op, element: { ...op.element, id: newId(String(op.element.kind).slice(0, 2)) } };
}

function setsColor(op: DeckOp): boolean {
  const fields = op.op === "addElement" ? op.element : op.op === "updateElement" ? op.patch : {};
  return [fields.style, fields.textStyle].some((style) => isRecord(style) && style.color !== undefined);
}

function changedElementId(op: DeckOp): unknown {
  return op.op === "addElement" ? op.element.id : "elementId" in op && op.elementId;
}
