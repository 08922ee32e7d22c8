import type { LabelPosition, TextStyle } from "../../kernel/model/chartModel";
import { shrunkFontSize } from "../textDefaults";
import type { LabelDatum } from "./labelDatum";
import { labelFontSize } from "./labelGeometry";

/** How labels look that find no room as they are. */
export interface CrowdedLook {
  /** Font size relative to the usual one. */
  share: number;
  isTurned?: boolean;
  /** In place of the position that all labels share. */
  position?: LabelPosition;
}

/** The usual look first, then smaller ones. */
export const SMALLER_LOOKS: readonly CrowdedLook[] = [1, 0.85, 0.7, 0.57].map((share) => ({ share }));

export function crowdedStyle(
  style: TextStyle | undefined,
  { share, isTurned }: CrowdedLook,
): TextStyle | undefined {
  if (share === 1 && !isTurned) return style;
  return {
    ...style,
    fontSize: shrunkFontSize(labelFontSize(style), share),
    rotation: style?.rotation ?? (isTurned ? 90 : undefined),
  };
}

/** Texts get smaller only where that shows nearly all of them: of a crowd, a few large ones say more. */
const MOST_HIDDEN_SHARE = 0.2;

/** The labels in the look that turns the fewest of them into ghosts. */
export const fewestHidden = (
  looks: readonly CrowdedLook[],
  layOut: (look: CrowdedLook) => Iterable<LabelDatum>,
) => leastFaulty(looks, layOut, ({ ghost }) => ghost === true, MOST_HIDDEN_SHARE);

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
