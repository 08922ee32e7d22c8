// A text under edit as plain data: its paragraphs or bullets and the selection. Every change gives a new state.
import {
  bulletLine,
  LINE_SEPARATOR,
  MAX_BULLET_LEVEL,
  PLAIN_LINE_MARK,
  parseBulletLine,
} from "../../../deck/model/bullets";
import type { RichTextRun } from "../../../deck/richText";
import {
  joinRuns,
  lookAt,
  markupOfRuns,
  runsOfMarkup,
  sliceRuns,
  type TextLook,
  textOfRuns,
} from "./textRuns";

export interface TextItem {
  /** With "\n" where a line breaks inside the item. */
  runs: readonly RichTextRun[];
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
  /** How the next letter looks, as long as the caret stays; otherwise as its neighbour. */
  typing?: TextLook;
}

export function itemsOfText(markup: string, bulleted: boolean): TextItem[] {
  const runsOf = (line: string) => runsOfMarkup(line.replaceAll(LINE_SEPARATOR, "\n"));
  const lines = markup.split("\n");
  if (!bulleted) return lines.map((line) => ({ runs: runsOf(line), level: 0, plain: false }));
  const bullets = lines.filter((line) => line.trim() !== "").map(parseBulletLine);
  if (bullets.length === 0) return [{ runs: [], level: 0, plain: false }];
  return bullets.map(({ text, level, plain }) => ({ runs: runsOf(text), level, plain }));
}

export function markupOfItems(items: readonly TextItem[], bulleted: boolean): string {
  const kept = bulleted ? items.filter(({ runs }) => textOfRuns(runs).trim() !== "") : items;
  return kept.map((item) => lineOf(item, markupOfRuns(item.runs))).join("\n");
}

export function itemText({ runs }: TextItem): string {
  return textOfRuns(runs);
}

export function caretAt(items: readonly TextItem[], item: number, offset: number): TextState {
  return { items, start: { item, offset }, end: { item, offset } };
}

export function isCaret({ start, end }: Pick<TextState, "start" | "end">): boolean {
  return start.item === end.item && start.offset === end.offset;
}

/** Takes the place of what is selected, and its look. */
export function insertText(state: TextState, text: string): TextState {
  const { items, start, end } = state;
  const first = items[start.item];
  const look = state.typing ?? lookAt(first.runs, isCaret(state) ? start.offset : start.offset + 1);
  const runs = joinRuns(
    sliceRuns(first.runs, 0, start.offset),
    [{ ...look, text }],
    sliceRuns(items[end.item].runs, end.offset),
  );
  const changed = items.toSpliced(start.item, end.item - start.item + 1, { ...first, runs });
  return { ...caretAt(changed, start.item, start.offset + text.length), typing: look };
}

/** The new item looks like the one it comes from. */
export function splitItem(state: TextState): TextState {
  const { items, start, typing } = insertText(state, "");
  const item = items[start.item];
  const halves = [
    { ...item, runs: sliceRuns(item.runs, 0, start.offset) },
    { ...item, runs: sliceRuns(item.runs, start.offset) },
  ];
  return { ...caretAt(items.toSpliced(start.item, 1, ...halves), start.item + 1, 0), typing };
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

/** For what is selected, or for what is typed next. */
export function toggleLook(state: TextState, name: "bold" | "italic"): TextState {
  const { items, start } = state;
  if (isCaret(state)) {
    const { [name]: isOn, ...look } = state.typing ?? lookAt(items[start.item].runs, start.offset);
    return { ...state, typing: isOn ? look : { ...look, [name]: true } };
  }
  const isOn = selectedRuns(state).every((run) => run[name]);
  return restyleSelected(state, ({ [name]: _, ...run }) => (isOn ? run : { ...run, [name]: true as const }));
}

/** Gives the selected letters another look. */
export function restyleSelected(state: TextState, change: (run: RichTextRun) => RichTextRun): TextState {
  const { items, start, end } = state;
  const changed = items.map((item, i) => {
    const { before, selected, after } = partsOf(state, item, i);
    return { ...item, runs: joinRuns(before, selected.map(change), after) };
  });
  return { items: changed, start, end };
}

function selectedRuns(state: TextState): RichTextRun[] {
  return state.items.flatMap((item, i) => partsOf(state, item, i).selected);
}

function partsOf({ start, end }: TextState, { runs }: TextItem, i: number) {
  const isOutside = i < start.item || i > end.item;
  const from = i === start.item ? start.offset : 0;
  const to = isOutside ? 0 : i === end.item ? end.offset : Number.POSITIVE_INFINITY;
  return {
    before: sliceRuns(runs, 0, from),
    selected: sliceRuns(runs, from, to),
    after: sliceRuns(runs, to),
  };
}

/** Words typed between double asterisks become bold once the last one is there. */
export function readBoldMarks(state: TextState): TextState {
  const { items, start } = state;
  const item = items[start.item];
  const typed = itemText(item).slice(0, start.offset);
  const marked = /\*\*[^\s*](?:[^*]*[^\s*])?\*\*$/.exec(typed);
  if (!marked) return state;
  const from = marked.index;
  const words = sliceRuns(item.runs, from + 2, start.offset - 2).map((run) => ({
    ...run,
    bold: true as const,
  }));
  const runs = joinRuns(sliceRuns(item.runs, 0, from), words, sliceRuns(item.runs, start.offset));
  const { bold, ...typing } = lookAt(item.runs, from);
  return { ...caretAt(items.with(start.item, { ...item, runs }), start.item, start.offset - 4), typing };
}

/** Each pasted line becomes an item; a list takes the levels and leaves list markers out. */
export function pasteLines(state: TextState, pasted: string, bulleted: boolean): TextState {
  const lines = pasted.replace(/\r\n?/g, "\n").replace(/\n+$/, "").split("\n");
  let result = insertText(state, "");
  for (const [i, line] of lines.entries()) {
    const unmarked = line.replace(/^(\t*)\s*[-*•▪◦–]\s+/, "$1");
    const { level, text } = bulleted ? parseBulletLine(unmarked) : { level: 0, text: line };
    if (i > 0) result = splitItem(result);
    if (bulleted && (i > 0 || itemText(result.items[result.start.item]) === "")) {
      result = withLevels(result, () => level);
    }
    result = insertText(result, text.replaceAll(LINE_SEPARATOR, "\n").replaceAll(PLAIN_LINE_MARK, ""));
  }
  return result;
}

/** What is selected, without its looks, as text that `pasteLines` reads back. */
export function selectedText({ items, start, end }: TextState): string {
  if (start.item === end.item) return itemText(items[start.item]).slice(start.offset, end.offset);
  const lines = items.slice(start.item, end.item + 1).map((item, i, all) => {
    const text = itemText(item).slice(0, i === all.length - 1 ? end.offset : undefined);
    return i === 0 && start.offset > 0 ? text.slice(start.offset) : lineOf({ ...item, plain: false }, text);
  });
  return lines.join("\n");
}

function lineOf({ level, plain }: TextItem, text: string): string {
  return bulletLine(level, (plain ? PLAIN_LINE_MARK : "") + text.replaceAll("\n", LINE_SEPARATOR));
}

function withLevels(state: TextState, levelOf: (level: number) => number): TextState {
  const { items, start, end } = state;
  const changed = items.map((item, i) =>
    i >= start.item && i <= end.item ? { ...item, level: levelOf(item.level) } : item,
  );
  return { ...state, items: changed };
}

function mergeWithNext(items: readonly TextItem[], index: number): TextState {
  const item = items[index];
  const merged = { ...item, runs: joinRuns(item.runs, items[index + 1].runs) };
  return caretAt(items.toSpliced(index, 2, merged), index, itemText(item).length);
}
