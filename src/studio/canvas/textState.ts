// A text under edit as plain data: its paragraphs or bullets and the selection. Every change gives a new state.
import {
  bulletLine,
  LINE_SEPARATOR,
  MAX_BULLET_LEVEL,
  PLAIN_LINE_MARK,
  parseBulletLine,
} from "../../deck/model/bullets";

export interface TextItem {
  /** With "\n" where a line breaks inside the item. */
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
  items: readonly TextItem[];
  /** Never after `end`; the same point for a caret. */
  start: TextPoint;
  end: TextPoint;
}

/** Never an empty list. */
export function itemsOfText(text: string, bulleted: boolean): TextItem[] {
  const lines = text.split("\n").map((line) => line.replaceAll(LINE_SEPARATOR, "\n"));
  if (!bulleted) return lines.map((line) => ({ text: line, level: 0, plain: false }));
  const items = lines.filter((line) => line.trim() !== "").map(parseBulletLine);
  return items.length > 0 ? items : [{ text: "", level: 0, plain: false }];
}

export function textOfItems(items: readonly TextItem[], bulleted: boolean): string {
  const kept = bulleted ? items.filter(({ text }) => text.trim() !== "") : items;
  return kept
    .map(({ text, level, plain }) =>
      bulletLine(level, (plain ? PLAIN_LINE_MARK : "") + text.replaceAll("\n", LINE_SEPARATOR)),
    )
    .join("\n");
}

export function caretAt(items: readonly TextItem[], item: number, offset: number): TextState {
  return { items, start: { item, offset }, end: { item, offset } };
}

export function isCaret({ start, end }: TextState): boolean {
  return start.item === end.item && start.offset === end.offset;
}

export function spansItems({ start, end }: TextState): boolean {
  return start.item !== end.item;
}

/** Takes the place of what is selected. */
export function insertText({ items, start, end }: TextState, text: string): TextState {
  const first = items[start.item];
  const joined = first.text.slice(0, start.offset) + text + items[end.item].text.slice(end.offset);
  const changed = items.toSpliced(start.item, end.item - start.item + 1, { ...first, text: joined });
  return caretAt(changed, start.item, start.offset + text.length);
}

/** The new item looks like the one it comes from. */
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
    const unmarked = bulleted ? line.replace(/^(\t*)\s*[-*•▪◦–]\s+/, "$1") : line;
    const { level, text } = bulleted
      ? parseBulletLine(unmarked)
      : { level: 0, text: unmarked.replace(PLAIN_LINE_MARK, "") };
    if (i > 0) result = splitItem(result);
    if (bulleted && (i > 0 || result.items[result.start.item].text === "")) {
      result = withLevels(result, () => level);
    }
    result = insertText(result, text.replaceAll(LINE_SEPARATOR, "\n"));
  }
  return result;
}

/** What is selected, as text that `pasteLines` reads back. */
export function selectedText({ items, start, end }: TextState, bulleted: boolean): string {
  const selected = items.slice(start.item, end.item + 1).map((item, i, all) => ({
    ...item,
    text: item.text.slice(i === 0 ? start.offset : 0, i === all.length - 1 ? end.offset : item.text.length),
  }));
  return selected.length > 1 ? textOfItems(selected, bulleted) : selected[0].text;
}

/** Puts a marker of the text's markup around what is selected in each item, or takes it away again. */
export function toggleMarker(state: TextState, marker: "**" | "*"): TextState {
  if (isCaret(state)) return state;
  const { start, end } = state;
  const size = marker.length;
  const parts = state.items.map(({ text }, i) => {
    const from = i === start.item ? start.offset : 0;
    const to = i === end.item ? end.offset : text.length;
    const isSelected = i >= start.item && i <= end.item && to > from;
    return { before: text.slice(0, from), inside: text.slice(from, to), after: text.slice(to), isSelected };
  });
  const isMarked = parts.every(
    ({ before, after, isSelected }) => !isSelected || (before.endsWith(marker) && after.startsWith(marker)),
  );
  const items = state.items.map((item, i) => {
    const { before, inside, after, isSelected } = parts[i];
    if (!isSelected) return item;
    const text = isMarked
      ? before.slice(0, -size) + inside + after.slice(size)
      : before + marker + inside + marker + after;
    return { ...item, text };
  });
  const moved = (item: number) => (parts[item].isSelected ? (isMarked ? -size : size) : 0);
  return {
    items,
    start: { item: start.item, offset: start.offset + moved(start.item) },
    end: { item: end.item, offset: end.offset + moved(end.item) },
  };
}

function withLevels(state: TextState, levelOf: (level: number) => number): TextState {
  const { items, start, end } = state;
  const changed = items.map((item, i) =>
    i >= start.item && i <= end.item ? { ...item, level: levelOf(item.level) } : item,
  );
  return { ...state, items: changed };
}

function mergeWithNext(items: readonly TextItem[], index: number): TextState {
  const { text } = items[index];
  const merged = { ...items[index], text: text + items[index + 1].text };
  return caretAt(items.toSpliced(index, 2, merged), index, text.length);
}
