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

/** Smaller text can't be read on a slide. */
const LEAST_FONT_SIZE = 8;

/** This share of a font size, but no size too small to read. */
export const shrunkFontSize = (fontSize: number, share: number) =>
  Math.max(share * fontSize, Math.min(fontSize, LEAST_FONT_SIZE));

/** The sizes at which a text is tried that finds no room at its own, which is the first. */
export const smallerFontSizes = (fontSize: number): readonly number[] => [
  fontSize,
  ...[0.85, 0.7, 0.55]
    .map((share) => Math.round(2 * share * fontSize) / 2)
    .filter((size) => size > LEAST_FONT_SIZE),
  ...(fontSize > LEAST_FONT_SIZE ? [LEAST_FONT_SIZE] : []),
];
