import { applyOps, type DeckOp } from "../../deck/deckOps";
import type { Deck } from "../../deck/model/schemas";
import { findElement, findSlide } from "../../deck/model/slideReads";
import { themeChangeOps } from "../../deck/themeOps";

/**
 * A change of the theme together with what follows it on the slides, as when the user changes it. The theme alone is
 * only seen in what is made later.
 */
export function withThemeFollowers(ops: readonly DeckOp[], deck: Deck): readonly DeckOp[] {
  if (!ops.some(({ op }) => op === "setTheme")) return ops;
  // A fault is named here, by its place in the shorter list that the agent knows.
  applyOps(deck, ops);
  let current = deck;
  return ops.flatMap((op) => {
    const all =
      op.op === "setTheme" ? themeChangeOps(current, op.patch).filter((each) => isKnown(each, deck)) : [op];
    current = applyOps(current, all).deck;
    return all;
  });
}

/** What the same list adds may get another id once it is applied for good. */
function isKnown(op: DeckOp, deck: Deck): boolean {
  if (op.op !== "updateElement") return true;
  const slide = findSlide(deck, op.slideId);
  return slide !== undefined && findElement(slide, op.elementId) !== undefined;
}
