// The runs of a text under edit: they are cut and joined by the offsets of their characters.
import { looksLike, OPEN, type RichTextRun, readAttributes } from "../../../deck/richText";

export interface EditedRun extends RichTextRun {
  /** The run holds asterisks or braces that were typed during this edit: see `applyTypedMarkers`. */
  typed?: true;
}

export function plainText(runs: readonly EditedRun[]): string {
  return runs.map(({ text }) => text).join("");
}

/** An empty run with the format of the character before the offset, or of the first character. */
export function lookAt(runs: readonly EditedRun[], offset: number): EditedRun {
  let end = 0;
  const at = runs.find(({ text }) => {
    end += text.length;
    return end >= offset;
  });
  const { typed, ...look } = at ?? runs[runs.length - 1];
  return { ...look, text: "" };
}

/** The format of text that is typed at the offset. Behind a raised or lowered sign, writing goes on as usual. */
export function lookAround(runs: readonly EditedRun[], offset: number): EditedRun {
  const before = lookAt(runs, offset);
  const isInside =
    offset > 0 && offset < plainText(runs).length && looksLike(before, lookAt(runs, offset + 1));
  const { sup, sub, ...look } = before;
  return isInside ? before : look;
}

/** Returns at least one run: an empty part has the format for text that is typed there. */
export function sliceRuns(runs: readonly EditedRun[], from: number, to = Number.POSITIVE_INFINITY) {
  const part: EditedRun[] = [];
  let start = 0;
  for (const run of runs) {
    const text = run.text.slice(Math.max(0, from - start), Math.max(0, to - start));
    if (text) part.push({ ...run, text });
    start += run.text.length;
  }
  return part.length > 0 ? part : [lookAt(runs, from)];
}

/** Never empty. */
export function joinRuns(...parts: readonly (readonly EditedRun[])[]): EditedRun[] {
  const joined: EditedRun[] = [];
  for (const run of parts.flat()) {
    const last = joined.at(-1);
    if (last && looksLike(last, run) && last.typed === run.typed) last.text += run.text;
    else if (run.text) joined.push({ ...run });
  }
  return joined.length > 0 ? joined : [parts[0][0]];
}

/** Asterisks within words and beside blanks are signs: "2*3*4", "* estimated". */
const MARKED_WORDS = /(?<![\p{L}\p{N}*])(\*{1,3})(?![\s*])(.+?)(?<![\s*])\1(?![\p{L}\p{N}*])/u;

/** Braces with attributes, "{^:2}" or "{#c00000:rise}", around words that may have such braces too. */
const BRACED_WORDS = new RegExp(`${OPEN.source}((?:[^{}]|\\{[^{}]*\\})+)\\}`);

/**
 * Words between typed asterisks, "**bold**" or "*italic*", get that format, or lose it if they had it. Those in typed
 * braces get their attributes. The asterisks and braces are removed.
 */
export function applyTypedMarkers(runs: readonly EditedRun[]): readonly EditedRun[] {
  if (!runs.some(({ typed }) => typed)) return runs;
  // Signs from before the edit are literal: they are hidden from the patterns.
  const text = runs.map((run) => (run.typed ? run.text : run.text.replace(/[*{}]/g, "-"))).join("");
  const braced = BRACED_WORDS.exec(text);
  if (braced) {
    const [whole, attributes, words] = braced;
    const end = braced.index + whole.length;
    const marked = sliceRuns(runs, end - 1 - words.length, end - 1).map((run) => ({
      ...run,
      ...readAttributes(attributes),
    }));
    return applyTypedMarkers(joinRuns(sliceRuns(runs, 0, braced.index), marked, sliceRuns(runs, end)));
  }
  const match = MARKED_WORDS.exec(text);
  if (!match) return runs;
  const [whole, marker, words] = match;
  const from = match.index + marker.length;
  const changesBold = marker !== "*";
  const changesItalic = marker !== "**";
  const marked = sliceRuns(runs, from, from + words.length).map(({ bold, italic, ...run }): EditedRun => {
    const isBold = changesBold !== Boolean(bold);
    const isItalic = changesItalic !== Boolean(italic);
    return { ...run, ...(isBold && { bold: true }), ...(isItalic && { italic: true }) };
  });
  const after = sliceRuns(runs, match.index + whole.length);
  return applyTypedMarkers(joinRuns(sliceRuns(runs, 0, match.index), marked, after));
}
