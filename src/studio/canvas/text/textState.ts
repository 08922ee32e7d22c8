// A text under edit as plain data: its paragraphs or bullets and the selection. Every change gives a new state.
import {
  bulletLine,
  LINE_SEPARATOR,
  MAX_BULLET_LEVEL,
  PLAIN_LINE_MARK,
  parseBulletLine,
} from "../../../deck/model/bullets";
import { parseRichText, serializeRichText } from "../../../deck/richText";
import {
  applyTypedMarkers,
  type EditedRun,
  joinRuns,
  lookAround,
  lookAt,
  plainText,
  sliceRuns,
} from "./textRuns";

export interface TextItem {
  /** At least one. In an empty item, its run holds the format for the next typed text. */
  runs: readonly EditedRun[];
  level: number;
  /** A line of a list that has no bullet. */
  plain: boolean;
}

export interface TextPoint {
  item: number;
  offset: number;
}

export interface TextState {
  /** Never empty. */
  items: readonly TextItem[];
  /** Never after `end`; the same point for a caret. */
  start: TextPoint;
  end: TextPoint;
}

/** Stored in empty lines that have their own font size, and in empty list items without a bullet. */
const BLANK = "\u00a0";

export function itemsOfText(markup: string, bulleted: boolean): TextItem[] {
  const lines = markup.split("\n");
  const items = bulleted
    ? lines.filter((line) => line.trim() !== "").map(parseBulletLine)
    : lines.map((text) => ({ text, level: 0, plain: false }));
  if (items.length === 0) return [{ runs: [{ text: "" }], level: 0, plain: false }];
  return items.map(({ text, level, plain }) => {
    const runs = parseRichText(text);
    const isBlank = plainText(runs) === BLANK;
    return { runs: isBlank ? [{ ...runs[0], text: "" }] : runs, level, plain };
  });
}

/** A list loses its blank bullets. Its blank lines without a bullet stay: they keep others apart. */
export function markupOfItems(items: readonly TextItem[], bulleted: boolean): string {
  const hasWords = (item: TextItem) => itemText(item).trim() !== "";
  if (!items.some(hasWords)) return "";
  const kept = bulleted ? items.filter((item) => item.plain || hasWords(item)) : items;
  return kept.map((item) => lineOf(item, markupOf(item))).join("\n");
}

function markupOf({ runs, plain }: TextItem): string {
  const written = joinRuns(applyTypedMarkers(runs).map(({ typed, ...run }) => run));
  const [{ text, size }] = written;
  if (text === "" && (size || plain)) return serializeRichText([{ text: BLANK, ...(size && { size }) }]);
  return serializeRichText(written);
}

/** The text without its formats; "{page}" stands for the slide's number. */
export function itemText({ runs }: TextItem): string {
  return plainText(runs);
}

export function caretAt(items: readonly TextItem[], item: number, offset: number): TextState {
  return { items, start: { item, offset }, end: { item, offset } };
}

export function isCaret({ start, end }: Pick<TextState, "start" | "end">): boolean {
  return start.item === end.item && start.offset === end.offset;
}

/** Replaces the selection. The text gets the format of the selection or of the text around the caret. */
export function insertText(state: TextState, inserted: string): TextState {
  // Whole items are deleted with their line break. A deleted last line of an item leaves the next one alone.
  const deletesBreak = inserted === "" && (state.start.offset === 0 || state.end.offset > 0);
  const replaced = deletesBreak ? state : withoutLastBreak(state);
  const run = { ...typingLook(state), text: inserted };
  return insertRuns(replaced, [/[*{}]/.test(inserted) ? { ...run, typed: true } : run]);
}

/**
 * What text replaces. Three clicks select a line up to the start of the next one, which is to stay a line of its own.
 */
export function withoutLastBreak(state: TextState): TextState {
  const { items, start, end } = state;
  if (isCaret(state) || isWhole(state) || !beginsLine(items, start) || !beginsLine(items, end)) return state;
  if (end.offset > 0) return { items, start, end: { ...end, offset: end.offset - 1 } };
  const item = end.item - 1;
  return { items, start, end: { item, offset: itemText(items[item]).length } };
}

/** Whether all of the text is selected, an empty last line too. */
function isWhole({ items, start, end }: TextState): boolean {
  const last = items.length - 1;
  return start.item + start.offset === 0 && end.item === last && end.offset === itemText(items[last]).length;
}

function beginsLine(items: readonly TextItem[], { item, offset }: TextPoint): boolean {
  return offset === 0 || itemText(items[item])[offset - 1] === LINE_SEPARATOR;
}

function typingLook(state: TextState): EditedRun {
  const { offset, item } = state.start;
  const { runs } = state.items[item];
  return isCaret(state) ? lookAround(runs, offset) : lookAt(runs, offset + 1);
}

function insertRuns(state: TextState, inserted: readonly EditedRun[]): TextState {
  const { items, start, end } = state;
  const [first, last] = [items[start.item], items[end.item]];
  const runs = joinRuns(sliceRuns(first.runs, 0, start.offset), inserted, sliceRuns(last.runs, end.offset));
  // The item behind deleted ones keeps its level.
  const keepsLast = start.offset + end.offset === 0 && plainText(inserted) === "" && !isWhole(state);
  const item = { ...(keepsLast ? last : first), runs };
  const changed = items.toSpliced(start.item, end.item - start.item + 1, item);
  return caretAt(changed, start.item, start.offset + plainText(inserted).length);
}

/** Applies the text that an input method has written into an item. Characters that stay keep their formats. */
export function withTextOfItem(state: TextState, item: number, text: string): TextState {
  const before = itemText(state.items[item]);
  if (text === before) return state;
  let start = 0;
  while (start < Math.min(text.length, before.length) && text[start] === before[start]) start++;
  let rest = 0;
  const longestRest = Math.min(text.length, before.length) - start;
  while (rest < longestRest && text.at(-1 - rest) === before.at(-1 - rest)) rest++;
  const replaced = { start: { item, offset: start }, end: { item, offset: before.length - rest } };
  return insertText({ items: state.items, ...replaced }, text.slice(start, text.length - rest));
}

/** The new item has the level of the one it comes from. */
export function splitItem(state: TextState): TextState {
  const { items, start } = insertText(state, "");
  const item = items[start.item];
  const halves = [
    { ...item, runs: sliceRuns(item.runs, 0, start.offset) },
    { ...item, runs: sliceRuns(item.runs, start.offset) },
  ];
  return caretAt(items.toSpliced(start.item, 1, ...halves), start.item + 1, 0);
}

/** Backspace where an item begins: a level up, then into the item above. Nothing elsewhere in the text. */
export function backspaceAtStart(state: TextState): TextState | undefined {
  const { items, start } = state;
  if (!isCaret(state) || start.offset > 0) return undefined;
  const { level } = items[start.item];
  if (level > 0) return withLevels(state, () => level - 1);
  return start.item > 0 ? mergeWithNext(items, start.item - 1) : state;
}

/** Delete where an item ends takes the next one in. Nothing elsewhere in the text. */
export function deleteAtEnd(state: TextState): TextState | undefined {
  const { items, start } = state;
  if (!isCaret(state) || start.offset < itemText(items[start.item]).length) return undefined;
  return start.item < items.length - 1 ? mergeWithNext(items, start.item) : state;
}

export function shiftLevels(state: TextState, by: 1 | -1): TextState {
  return withLevels(state, (level) => Math.min(Math.max(level + by, 0), MAX_BULLET_LEVEL));
}

/**
 * Bullets and numbers as programs copy them. Word sets a tab behind them, mails several blanks; its second bullet is an
 * "o".
 */
const LIST_MARKER = /^(\t*)\s*(?:[-*•·▪◦–]\s|(?:[o§➢❖❑]|(?:[\d.]*\d|[a-z]|[ivx]+)[.)])(?:\t|\s\s))\s*/;

/**
 * Each pasted line becomes an item. A list takes the levels, and gives lines with a marker a bullet in its place. In a
 * part of a sentence that is pasted behind words, the same sign is a dash or a minus.
 */
export function pasteLines(state: TextState, pasted: string, bulleted: boolean): TextState {
  const lines = pasted
    .replace(/\r\n?|\u2029/g, "\n")
    .replace(/\n+$/, "")
    .split("\n");
  const isPart = lines.length === 1 && state.start.offset > 0;
  let result = insertText(withoutLastBreak(state), "");
  for (const [i, line] of lines.entries()) {
    const unmarked = isPart ? line : line.replace(LIST_MARKER, "$1");
    const { level, text } = bulleted ? parseBulletLine(unmarked) : { level: 0, text: line };
    const beginsItem = takesLevel(state, i, bulleted);
    result = pasteItem(result, i > 0, beginsItem ? level : undefined);
    if (beginsItem && unmarked !== line) result = withPlain(result, false);
    result = insertRuns(result, [{ ...typingLook(result), text: text.replaceAll(PLAIN_LINE_MARK, "") }]);
  }
  return result;
}

/** Pastes text that was copied in the Studio, with its formats. */
export function pasteMarkup(state: TextState, markup: string, bulleted: boolean): TextState {
  let result = insertText(withoutLastBreak(state), "");
  const target = result.items[result.start.item];
  const lines = markup.split("\n").map(parseBulletLine);
  for (const [i, line] of lines.entries()) {
    const { text } = line;
    // The item before which whole items are pasted keeps its level.
    const isRest = i > 0 && i === lines.length - 1 && text === "";
    const { level, plain } = isRest ? target : line;
    const beginsItem = takesLevel(state, i, bulleted);
    result = pasteItem(result, i > 0, beginsItem ? level : undefined);
    if (beginsItem) result = withPlain(result, plain);
    result = insertRuns(result, parseRichText(text));
  }
  return result;
}

/** A pasted line brings its level, unless it goes into words that have one. */
function takesLevel({ items, start }: TextState, line: number, bulleted: boolean): boolean {
  return bulleted && (line > 0 || itemText(items[start.item]) === "");
}

/** Starts a new item for each pasted line but the first. */
function pasteItem(state: TextState, isNext: boolean, level: number | undefined): TextState {
  const result = isNext ? splitItem(state) : state;
  return level === undefined ? result : withLevels(result, () => level);
}

function withPlain(state: TextState, plain: boolean): TextState {
  const { items, start } = state;
  return { ...state, items: items.with(start.item, { ...items[start.item], plain }) };
}

/** The selected text in a form that `pasteLines` can read. */
export function selectedText(state: TextState): string {
  const items = state.items.map((item) => ({ ...item, plain: false }));
  return selectedLines({ ...state, items }, plainText);
}

/** The selected text with its formats, for `pasteMarkup`. */
export function selectedMarkup(state: TextState): string {
  return selectedLines(state, serializeRichText);
}

function selectedLines({ items, start, end }: TextState, write: (runs: readonly EditedRun[]) => string) {
  const lines = items.slice(start.item, end.item + 1).map((item, i, all) => {
    const from = i === 0 ? start.offset : 0;
    const text = write(sliceRuns(item.runs, from, i === all.length - 1 ? end.offset : undefined));
    // A part of a line has no level.
    return from > 0 || all.length === 1 ? text : lineOf(item, text);
  });
  return lines.join("\n");
}

function lineOf({ level, plain }: Pick<TextItem, "level" | "plain">, text: string): string {
  return bulletLine(level, (plain ? PLAIN_LINE_MARK : "") + text);
}

function withLevels(state: TextState, levelOf: (level: number) => number): TextState {
  const { items, start, end } = state;
  const last = end.offset === 0 ? Math.max(start.item, end.item - 1) : end.item;
  const changed = items.map((item, i) =>
    i >= start.item && i <= last ? { ...item, level: levelOf(item.level) } : item,
  );
  return { ...state, items: changed };
}

function mergeWithNext(items: readonly TextItem[], index: number): TextState {
  const item = items[index];
  const merged = { ...item, runs: joinRuns(item.runs, items[index + 1].runs) };
  return caretAt(items.toSpliced(index, 2, merged), index, itemText(item).length);
}
