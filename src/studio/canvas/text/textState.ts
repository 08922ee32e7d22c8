// A text under edit as plain data: its paragraphs or bullets and the selection. Every change gives a new state.
import {
  bulletLine,
  LINE_SEPARATOR,
  MAX_BULLET_LEVEL,
  PLAIN_LINE_MARK,
  parseBulletLine,
} from "../../../deck/model/bullets";

export interface TextItem {
  /** Markup as it is typed, with "\n" where a line breaks inside the item. */
  text: string;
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

export function itemsOfText(markup: string, bulleted: boolean): TextItem[] {
  const lines = markup.split("\n");
  const items = bulleted
    ? lines.filter((line) => line.trim() !== "").map(parseBulletLine)
    : lines.map((text) => ({ text, level: 0, plain: false }));
  if (items.length === 0) return [{ text: "", level: 0, plain: false }];
  return items.map(({ text, level, plain }) => ({
    text: text.replaceAll(LINE_SEPARATOR, "\n"),
    level,
    plain,
  }));
}

/** A list loses its blank bullets. Its blank lines without a bullet stay: they keep others apart. */
export function markupOfItems(items: readonly TextItem[], bulleted: boolean): string {
  const hasWords = ({ text }: TextItem) => text.trim() !== "";
  if (bulleted && !items.some(hasWords)) return "";
  const kept = bulleted ? items.filter((item) => item.plain || hasWords(item)) : items;
  return kept.map((item) => lineOf(item, item.text)).join("\n");
}

export function caretAt(items: readonly TextItem[], item: number, offset: number): TextState {
  return { items, start: { item, offset }, end: { item, offset } };
}

export function isCaret({ start, end }: Pick<TextState, "start" | "end">): boolean {
  return start.item === end.item && start.offset === end.offset;
}

/** Replaces what is selected. */
export function insertText({ items, start, end }: TextState, inserted: string): TextState {
  const first = items[start.item];
  const text = first.text.slice(0, start.offset) + inserted + items[end.item].text.slice(end.offset);
  const changed = items.toSpliced(start.item, end.item - start.item + 1, { ...first, text });
  return caretAt(changed, start.item, start.offset + inserted.length);
}

/** The new item has the level of the one it comes from. */
export function splitItem(state: TextState): TextState {
  const { items, start } = insertText(state, "");
  const item = items[start.item];
  const halves = [
    { ...item, text: item.text.slice(0, start.offset) },
    { ...item, text: item.text.slice(start.offset) },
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
  if (!isCaret(state) || start.offset < items[start.item].text.length) return undefined;
  return start.item < items.length - 1 ? mergeWithNext(items, start.item) : state;
}

export function shiftLevels(state: TextState, by: 1 | -1): TextState {
  return withLevels(state, (level) => Math.min(Math.max(level + by, 0), MAX_BULLET_LEVEL));
}

/** Each pasted line becomes an item; a list takes the levels and leaves list markers out. */
export function pasteLines(state: TextState, pasted: string, bulleted: boolean): TextState {
  const lines = pasted.replace(/\r\n?/g, "\n").replace(/\n+$/, "").split("\n");
  let result = insertText(state, "");
  for (const [i, line] of lines.entries()) {
    const unmarked = line.replace(/^(\t*)\s*[-*•▪◦–]\s+/, "$1");
    const { level, text } = bulleted ? parseBulletLine(unmarked) : { level: 0, text: line };
    if (i > 0) result = splitItem(result);
    if (bulleted && (i > 0 || result.items[result.start.item].text === "")) {
      result = withLevels(result, () => level);
    }
    result = insertText(result, text.replaceAll(LINE_SEPARATOR, "\n").replaceAll(PLAIN_LINE_MARK, ""));
  }
  return result;
}

/** The selected text in a form that `pasteLines` can read. */
export function selectedText({ items, start, end }: TextState): string {
  if (start.item === end.item) return items[start.item].text.slice(start.offset, end.offset);
  const lines = items.slice(start.item, end.item + 1).map((item, i, all) => {
    const text = item.text.slice(0, i === all.length - 1 ? end.offset : undefined);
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
  const merged = { ...item, text: item.text + items[index + 1].text };
  return caretAt(items.toSpliced(index, 2, merged), index, item.text.length);
}
