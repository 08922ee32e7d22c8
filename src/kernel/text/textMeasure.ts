// Text is sized by estimate, without asking the document for font metrics: a layout is known before anything is drawn,
// and is the same in every process. Widths and font sizes are in px.

import { splitWords } from "../../base/words";

const NARROW_CHARACTERS = "iljtfrI!|.,:;'`";
const WIDE_CHARACTERS = "mwMW";
/** Chinese, Japanese and Korean letters and their punctuation. */
const FULL_WIDTH =
  /[\u1100-\u115f\u2e80-\u303e\u3041-\ua4cf\uac00-\ud7a3\uf900-\ufaff\ufe30-\ufe4f\uff01-\uff60\uffe0-\uffe6\u{20000}-\u{3fffd}]/u;
/** No line begins with the first, and none ends with the second. */
const CLOSING_MARKS = /[、。，．：；！？）」』】〕〉》・ーぁぃぅぇぉっゃゅょァィゥェォッャュョ々,.:;!?)%]/;
const OPENING_MARKS = /[（「『【〔〈《(]/;

/** Widths are estimated for Arial. By their family in lower case, how wide the texts of other fonts are beside it. */
const FONT_WIDTHS = new Map([
  ["times new roman", 0.92],
  ["calibri", 0.92],
  ["cambria", 0.92],
  ["bookman old style", 1.1],
  ["verdana", 1.13],
  ["dejavu sans", 1.13],
  ["courier new", 1.3],
]);
/** How wide bold texts are beside regular ones. */
export const BOLD_WIDTH = 1.1;
let measuredFontWidth = 1;

/** How wide texts are in the first family of a font list, relative to the estimate. */
export function relativeFontWidth(fontFamily = ""): number {
  const family = fontFamily.split(",", 1)[0].replace(/["']/g, "").trim();
  return FONT_WIDTHS.get(family.toLowerCase()) ?? 1;
}

/** Within `work`, texts in a wide or bold font are estimated at their width. `work` must not wait for anything. */
export function measuringFor<T>(fontFamily: string | undefined, work: () => T, isBold = false): T {
  const outerWidth = measuredFontWidth;
  measuredFontWidth = Math.max(1, relativeFontWidth(fontFamily) * (isBold ? BOLD_WIDTH : 1));
  try {
    return work();
  } finally {
    measuredFontWidth = outerWidth;
  }
}

/** Width of one character in parts of the font size. */
export function charWidthEm(character: string): number {
  const width = ASCII_WIDTHS_EM[character.charCodeAt(0)];
  if (width !== undefined) return width * measuredFontWidth;
  if (character === "…") return measuredFontWidth;
  return FULL_WIDTH.test(character) ? 1 : 0.55 * measuredFontWidth;
}

/** Layouts ask for millions of widths. */
const ASCII_WIDTHS_EM: readonly number[] = Array.from({ length: 128 }, (_, code) =>
  asciiWidthEm(String.fromCharCode(code)),
);

function asciiWidthEm(character: string): number {
  if (character === " ") return 0.28;
  if (NARROW_CHARACTERS.includes(character)) return 0.3;
  if (WIDE_CHARACTERS.includes(character)) return 0.85;
  if (character === "%") return 0.89;
  if (character >= "A" && character <= "Z") return 0.67;
  if (character >= "a" && character <= "z") return 0.5;
  return 0.55;
}

/** Width of the widest line of a text. */
export function estimateTextWidth(text: string, fontSize: number): number {
  if (text === "") return 0;
  let widestEm = 0.5;
  let lineEm = 0;
  for (const character of text) {
    if (character === "\n") {
      lineEm = 0;
      continue;
    }
    lineEm += charWidthEm(character);
    if (lineEm > widestEm) widestEm = lineEm;
  }
  return fontSize * widestEm;
}

export function widestLineWidth(texts: readonly string[], fontSize: number): number {
  return texts.reduce((widest, text) => Math.max(widest, estimateTextWidth(text, fontSize)), 0);
}

export function widestWordWidth(text: string, fontSize: number): number {
  return widestLineWidth(splitWords(text).flatMap(unbreakablePieces), fontSize);
}

/** Below this width long words are no longer split. */
export function minHyphenWidth(fontSize: number): number {
  return estimateTextWidth("mmm-", fontSize);
}

/**
 * Breaks a text into lines no wider than `widthPx`; a width of 0 keeps only its own line breaks. A word
 * that is too wide stays whole on a line of its own, unless long words are split with hyphens.
 */
export function wrapText(text: string, widthPx: number, fontSize: number, splitLongWords = false): string[] {
  return text.split("\n").flatMap((line) => wrapLine(line.trim(), widthPx, fontSize, splitLongWords));
}

/** Splits a text into the characters that a reader sees: accents and joined emoji stay with their base. */
export function splitCharacters(text: string): string[] {
  // Latin texts need no segmenter, which is slow.
  if (/^[\x20-\x7e\u00a0-\u024f…]*$/.test(text)) return text.split("");
  characterSegmenter ??= new Intl.Segmenter(undefined, { granularity: "grapheme" });
  return Array.from(characterSegmenter.segment(text), ({ segment }) => segment);
}

let characterSegmenter: Intl.Segmenter | undefined;

/** Lines may break before and after a full-width character, without a hyphen. */
function unbreakablePieces(word: string): string[] {
  if (!FULL_WIDTH.test(word)) return [word];
  const pieces: string[] = [];
  let before = "";
  for (const character of splitCharacters(word)) {
    const mayBreak =
      FULL_WIDTH.test(before + character) && !CLOSING_MARKS.test(character) && !OPENING_MARKS.test(before);
    if (mayBreak || before === "") pieces.push(character);
    else pieces[pieces.length - 1] += character;
    before = character;
  }
  return pieces;
}

function wrapLine(line: string, widthPx: number, fontSize: number, splitLongWords: boolean): string[] {
  const fits = (part: string) => estimateTextWidth(part, fontSize) <= widthPx;
  if (line === "" || !(widthPx > 0) || fits(line)) return [line];

  const lines: string[] = [];
  let current = "";
  const closeLine = () => {
    if (current !== "") lines.push(current);
  };
  const words = splitWords(line).flatMap((word) =>
    unbreakablePieces(word).map((piece, i) => ({ word: piece, space: i === 0 ? " " : "" })),
  );
  for (const { word, space } of words) {
    if (splitLongWords && !fits(word) && !FULL_WIDTH.test(word)) {
      closeLine();
      const pieces = splitAtHyphens(word, fits);
      current = pieces.pop() ?? "";
      lines.push(...pieces);
      continue;
    }
    const joined = current === "" ? word : current + space + word;
    if (current === "" || fits(joined)) {
      current = joined;
    } else {
      closeLine();
      current = word;
    }
  }
  closeLine();
  return lines;
}

/** Splits a word at its own hyphens where that is enough, and inside its parts where it isn't. */
function splitAtHyphens(word: string, fits: (part: string) => boolean): string[] {
  const pieces: string[] = [];
  let current = "";
  for (const part of word.match(/[^-]+-*|-+/g) ?? []) {
    if (current !== "" && fits(current + part)) {
      current += part;
      continue;
    }
    if (current !== "") pieces.push(current);
    const cuts = splitEvenly(part, fits);
    current = cuts.pop() ?? "";
    pieces.push(...cuts);
  }
  if (current !== "") pieces.push(current);
  return pieces;
}

/** Cuts into the fewest pieces of even length that fit, each but the last with a hyphen. */
function splitEvenly(part: string, fits: (part: string) => boolean): string[] {
  const characters = splitCharacters(part);
  for (let count = 1; count < characters.length; count++) {
    const pieces = cutEvenly(characters, count, fits);
    if (pieces) return pieces;
  }
  return characters.map((character, i) => (i < characters.length - 1 ? `${character}-` : character));
}

function cutEvenly(
  characters: readonly string[],
  count: number,
  fits: (part: string) => boolean,
): string[] | undefined {
  const edge = (i: number) => Math.round((i * characters.length) / count);
  const pieces: string[] = [];
  for (let i = 0; i < count; i++) {
    const piece = characters.slice(edge(i), edge(i + 1)).join("") + (i < count - 1 ? "-" : "");
    if (!fits(piece)) return undefined;
    pieces.push(piece);
  }
  return pieces;
}
