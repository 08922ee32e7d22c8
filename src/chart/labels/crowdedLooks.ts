import type { LabelPosition } from "../../kernel/model/chartModel";
import type { RenderModel } from "../layout/renderModel";
import { storedFontSize } from "../layout/smallText";
import { shrunkFontSize, TEXT_SHARES } from "../textDefaults";
import type { LabelDatum } from "./labelDatum";
import { labelFontSize } from "./labelGeometry";
import type { ItemLabel } from "./labelText";

/** How labels look that find no room as they are. */
export interface CrowdedLook {
  /** Font size relative to the usual one. */
  share: number;
  isTurned?: boolean;
  /** Half the usual space between two figures is enough. */
  isClose?: boolean;
  /** The labels leave the position that all of them share for their usual one. */
  leavesSharedPosition?: boolean;
}

/** The usual look first, then smaller ones. */
export const SMALLER_LOOKS: readonly CrowdedLook[] = TEXT_SHARES.map((share) => ({ share }));

/** The settings of a label in a look. A size that the document stores stays. */
export function labelIn(look: CrowdedLook, label: ItemLabel, model: RenderModel): ItemLabel {
  const { share, isTurned, leavesSharedPosition } = look;
  const leaves = leavesSharedPosition && label.position !== undefined && !label.hasOwnPosition;
  const placed = leaves ? { ...label, position: undefined } : label;
  if (share === 1 && !isTurned) return placed;
  const { style } = label;
  return {
    ...placed,
    style: {
      ...style,
      fontSize: storedFontSize(model, style) ?? shrunkFontSize(labelFontSize(style), share),
      rotation: style?.rotation ?? (isTurned ? 90 : undefined),
    },
  };
}

/** Texts get smaller only where that shows nearly all of them: of a crowd, a few large ones say more. */
const MOST_HIDDEN_SHARE = 0.2;

/** Labels shrink no further to keep the position that they share. */
const LEAST_SHARE_AT_SHARED = 0.85;

/**
 * The labels in the look that turns the fewest of them into ghosts. The position that all of a family share is a rule
 * that yields to crowding: it holds where all of them find room there, hardly smaller than usual.
 */
export function fewestHidden(
  looks: readonly CrowdedLook[],
  shared: LabelPosition = "auto",
  layOut: (look: CrowdedLook) => Iterable<LabelDatum>,
): LabelDatum[] {
  for (const look of shared === "auto" ? [] : looks) {
    const labels = look.share >= LEAST_SHARE_AT_SHARED && withFewerFaults(layOut(look), isGhost, 1);
    if (labels) return labels;
  }
  const leaving = looks.map((look) => ({ ...look, leavesSharedPosition: true }));
  return leastFaulty(leaving, layOut, isGhost, MOST_HIDDEN_SHARE);
}

const isGhost = ({ ghost }: LabelDatum) => ghost === true;

/**
 * Lays items out in the look with the fewest faulty ones, the first of equal looks. Looks after the usual one, which is
 * the first, count only up to a share of faulty items. Each is given up as soon as it is no better than one before:
 * `layOut` may yield its items one by one.
 */
export function leastFaulty<Item, Look extends CrowdedLook>(
  looks: readonly Look[],
  layOut: (look: Look) => Iterable<Item>,
  isFaulty: (item: Item) => boolean,
  mostFaultyShare = 1,
): Item[] {
  const [usual, ...others] = looks;
  let best = [...layOut(usual)];
  let faultCount = Math.min(best.filter(isFaulty).length, Math.floor(mostFaultyShare * best.length) + 1);
  for (const look of others) {
    if (faultCount === 0) break;
    const better = withFewerFaults(layOut(look), isFaulty, faultCount);
    if (better) [best, faultCount] = [better, better.filter(isFaulty).length];
  }
  return best;
}

function withFewerFaults<Item>(
  items: Iterable<Item>,
  isFaulty: (item: Item) => boolean,
  faultCount: number,
): Item[] | undefined {
  const result: Item[] = [];
  let found = 0;
  for (const item of items) {
    if (isFaulty(item) && ++found === faultCount) return undefined;
    result.push(item);
  }
  return result;
}
