/** How chart text looks where neither the document nor its style says otherwise. */
export const DEFAULT_FONT_SIZE = 14;
export const DEFAULT_FONT_FAMILY = "Aptos, Calibri, Arial, sans-serif";
export const DEFAULT_FONT_WEIGHT = "normal";

/** A label colour with exactly this value counts as automatic and adapts to what lies under it. */
export const AUTO_TEXT_COLOR = "rgba(0,0,0,1)";
/** Titles and axis titles. */
export const TEXT_BLACK = "rgba(0,0,0,1)";
/** Subtitles and footnotes. */
export const TEXT_MUTED = "rgba(0,0,0,0.65)";

/** Distance between the lines of a text block. */
export const lineHeightPx = (fontSize: number) => Math.ceil(1.2 * fontSize);
