import type { TextStyle } from "../../kernel/model/chartModel";
import { LEAST_FONT_SIZE } from "../textDefaults";
import type { LabelDatum } from "./labelDatum";
import { labelFontSize } from "./labelGeometry";

/** How labels look that find no room as they are. */
export interface CrowdedLook {
  /** Font size relative to the usual one. */
  share: number;
  isTurned?: boolean;
}

/** The usual look first, then smaller ones. */
export const SMALLER_LOOKS: readonly CrowdedLook[] = [1, 0.85, 0.7, 0.57].map((share) => ({ share }));

export function crowdedStyle(
  style: TextStyle | undefined,
  { share, isTurned }: CrowdedLook,
): TextStyle | undefined {
  if (share === 1 && !isTurned) return style;
  const fontSize = labelFontSize(style);
  return {
    ...style,
    fontSize: Math.max(share * fontSize, Math.min(fontSize, LEAST_FONT_SIZE)),
    rotation: style?.rotation ?? (isTurned ? 90 : undefined),
  };
}

/** Returns the result with the fewest faults, the first of equal ones. Stops at a look without faults. */
export function leastFaulty<Result>(
  looks: readonly CrowdedLook[],
  layOut: (look: CrowdedLook) => Result,
  countFaults: (result: Result) => number,
): Result {
  const [first, ...others] = looks;
  let best = layOut(first);
  let leastFaults = countFaults(best);
  for (const look of others) {
    if (leastFaults === 0) break;
    const result = layOut(look);
    const faults = countFaults(result);
    if (faults < leastFaults) [best, leastFaults] = [result, faults];
  }
  return best;
}

/** Texts get smaller only where that shows nearly all of them: of a crowd, a few large ones say more. */
const MOST_HIDDEN_SHARE = 0.2;

export function countHidden(labels: readonly LabelDatum[]): number {
  const hidden = labels.filter(({ ghost }) => ghost).length;
  return hidden <= MOST_HIDDEN_SHARE * labels.length ? hidden : labels.length;
}
