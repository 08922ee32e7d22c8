// The letters of one paragraph under edit, in runs that look the same.
import {
  looksLike,
  parseRichText,
  type RichTextAttributes,
  type RichTextRun,
  serializeRichText,
} from "../../../deck/richText";

export type TextLook = RichTextAttributes & Pick<RichTextRun, "bold" | "italic">;

/** Page numbers stand in texts as "{page}" and "{pages}", whose braces are no markup: they pass as one letter. */
const TOKENS = [
  ["{pages}", "\uE001"],
  ["{page}", "\uE000"],
] as const;

export function runsOfMarkup(markup: string): RichTextRun[] {
  const letters = TOKENS.reduce((text, [token, letter]) => text.replaceAll(token, letter), markup);
  const runs = parseRichText(letters).filter(({ text }) => text !== "");
  return runs.map((run) => ({
    ...run,
    text: TOKENS.reduce((text, [token, letter]) => text.replaceAll(letter, token), run.text),
  }));
}

export function markupOfRuns(runs: readonly RichTextRun[]): string {
  if (runs.length === 0) return "";
  const letters = runs.map((run) => ({
    ...run,
    text: TOKENS.reduce((text, [token, letter]) => text.replaceAll(token, letter), run.text),
  }));
  return TOKENS.reduce((text, [token, letter]) => text.replaceAll(letter, token), serializeRichText(letters));
}

export function textOfRuns(runs: readonly RichTextRun[]): string {
  return runs.map(({ text }) => text).join("");
}

export function sliceRuns(runs: readonly RichTextRun[], from: number, to = Number.POSITIVE_INFINITY) {
  let start = 0;
  return runs.flatMap((run) => {
    const text = run.text.slice(Math.max(0, from - start), Math.max(0, to - start));
    start += run.text.length;
    return text ? [{ ...run, text }] : [];
  });
}

export function joinRuns(...parts: (readonly RichTextRun[])[]): RichTextRun[] {
  const joined: RichTextRun[] = [];
  for (const run of parts.flat()) {
    const last = joined.at(-1);
    if (run.text === "") continue;
    if (last && looksLike(last, run)) last.text += run.text;
    else joined.push({ ...run });
  }
  return joined;
}

/** How a letter typed at the offset looks: as the one before it, or as the first. */
export function lookAt(runs: readonly RichTextRun[], offset: number): TextLook {
  const before = sliceRuns(runs, 0, Math.max(offset, 1)).at(-1);
  if (!before) return {};
  const { text, ...look } = before;
  return look;
}

/** The runs once their text has become another one; what is new looks like the letters before it. */
export function retypeRuns(runs: readonly RichTextRun[], typed: string): RichTextRun[] {
  const text = textOfRuns(runs);
  const shorter = Math.min(text.length, typed.length);
  let start = 0;
  while (start < shorter && text[start] === typed[start]) start++;
  let end = 0;
  while (end < shorter - start && text.at(-1 - end) === typed.at(-1 - end)) end++;
  const inserted = { ...lookAt(runs, start), text: typed.slice(start, typed.length - end) };
  return joinRuns(sliceRuns(runs, 0, start), [inserted], sliceRuns(runs, text.length - end));
}
