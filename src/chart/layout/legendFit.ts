import { smallerFontSizes } from "../textDefaults";
import { type LegendBlockLayout, layoutLegendBlock, type NameBreaks } from "./legendBlock";
import { isSideLegend, type LegendView } from "./legendViews";
import type { RenderModel } from "./renderModel";
import { fontSizesToTry } from "./smallText";

/** Up to these shares of the chart's width, names beside the plot stay on one line, and words whole. */
const WHOLE_NAMES_SHARE = 0.33;
const WHOLE_WORDS_SHARE = 0.4;

/** A legend with texts of a set size may take this much more than its share. */
const MOST_OVERRUN = 1.3;

/**
 * Lays out a group so that it takes at most `maxPx` from its side of the plot; `bandPx` measures that. Names are
 * wrapped first, then set smaller, then long words are split. If the group is still too large, it is drawn all the
 * same and the plot shrinks.
 */
export function fitLegendBlock(
  model: RenderModel,
  view: LegendView,
  maxPx: number,
  bandPx: (block: LegendBlockLayout) => number,
): LegendBlockLayout {
  const sizes = fontSizesToTry(model, model.spec.legend?.label?.style);
  const wholeWords: [fontSize: number, NameBreaks, mostPx: number][] = sizes.flatMap((fontSize) => [
    [fontSize, "none", WHOLE_NAMES_SHARE * model.width],
    [fontSize, "words", WHOLE_WORDS_SHARE * model.width],
  ]);
  const splitWords = sizes.map((fontSize) => [fontSize, "anywhere", maxPx] as const);
  const attempts = [...(isSideLegend(view) ? wholeWords : []), ...splitWords];
  for (const [fontSize, breaks, mostPx] of attempts) {
    const block = layoutLegendBlock(model, view, fontSize, breaks);
    if (bandPx(block) <= Math.min(maxPx, mostPx)) return block;
  }
  // Names of a size that the user has set get smaller only before they leave no room for the chart itself.
  const [usual, ...smaller] = smallerFontSizes(sizes[sizes.length - 1]).map((size) =>
    layoutLegendBlock(model, view, size),
  );
  if (bandPx(usual) <= MOST_OVERRUN * maxPx) return usual;
  return smaller.find((block) => bandPx(block) <= maxPx) ?? smaller.at(-1) ?? usual;
}
