import { contrastRatio, readableTextColor, relativeLuminance } from "../../base/color";
import { PICKED_BLACK, type TextStyle } from "../../kernel/model/chartModel";
import { AUTO_TEXT_COLOR } from "../textDefaults";

/** Red and green count as light colours, but from this contrast on they can be read on a paler backdrop. */
const MIN_CONTRAST = 2;

/** Colour of the box behind a label, if it has one. */
export const labelBackground = (style: TextStyle | undefined): string | undefined =>
  style?.background?.trim() || undefined;

/**
 * The text colour of a label. An automatic one, or one that would drown, becomes readable on the label's own
 * box or on `surface`, the fill that it stands on.
 */
export function labelTextColor(style: TextStyle | undefined, fallback = "#000", surface?: string): string {
  const color = style?.color;
  const backdrop = labelBackground(style) ?? surface;
  if (!backdrop) return color || fallback;
  const readable = readableTextColor(backdrop);
  if (!color || color === AUTO_TEXT_COLOR) return readable;
  if (readableTextColor(color) !== readable) return color;
  const isOnPaler = readable !== "#fff" && relativeLuminance(backdrop) > relativeLuminance(color);
  const mayStay = isOnPaler || color === PICKED_BLACK;
  return mayStay && contrastRatio(color, backdrop) >= MIN_CONTRAST ? color : readable;
}
