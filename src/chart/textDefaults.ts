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

/** All texts of a chart that find no room at their own size are tried in these steps, relative to it. */
export const TEXT_SHARES = [1, 0.85, 0.7, 0.57] as const;

/** Smaller text can't be read on a slide. */
const LEAST_FONT_SIZE = 8;

/** This share of a font size in half pixels, but no size too small to read. */
export const shrunkFontSize = (fontSize: number, share: number) =>
  share === 1
    ? fontSize
    : Math.max(Math.round(2 * share * fontSize) / 2, Math.min(fontSize, LEAST_FONT_SIZE));

/** The usual size of a text and smaller ones. */
export const smallerFontSizes = (fontSize = DEFAULT_FONT_SIZE): readonly number[] => [
  ...new Set(TEXT_SHARES.map((share) => shrunkFontSize(fontSize, share))),
];
