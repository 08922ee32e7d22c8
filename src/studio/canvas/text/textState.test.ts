import { describe, expect, test } from "vitest";
import {
  backspaceAtStart,
  caretAt,
  deleteAtEnd,
  insertText,
  itemsOfText,
  markupOfItems,
  pasteLines,
  selectedText,
  shiftLevels,
  splitItem,
  type TextPoint,
  type TextState,
} from "./textState";

const PLAIN = "\u2060";

/** A bulleted text with "|" at the caret or at both ends of the selection. */
function list(marked: string): TextState {
  const points = itemsOfText(marked, true).flatMap((line, item) =>
    [...line.text.matchAll(/\|/g)].map(({ index }, i) => ({ item, offset: index - i })),
  );
  const items = itemsOfText(marked.replaceAll("|", ""), true);
  return { items, start: points[0], end: points.at(-1) ?? points[0] };
}

/** The same notation back. */
function shown({ items, start, end }: TextState): string {
  const marked = [...items];
  const mark = ({ item, offset }: TextPoint) => {
    const { text } = marked[item];
    marked[item] = { ...marked[item], text: `${text.slice(0, offset)}|${text.slice(offset)}` };
  };
  mark(end);
  if (start.item !== end.item || start.offset !== end.offset) mark(start);
  return markupOfItems(marked, true);
}

test.each([
  ["blank lines between bullets", `One\n${PLAIN} \nTwo\n${PLAIN}\n\tThree`, true],
  ["bullets with levels, plain lines and line breaks", `One\n\t\tTwo\n${PLAIN}Three\u2028four`, true],
  ["paragraphs, empty ones too", "One\n\n\tTwo", false],
  ["looks and page numbers", "{page} of **{pages}** {#0f766e,14:5 \\* 3}", false],
])("%s come back as they were", (_, text, bulleted) => {
  expect(markupOfItems(itemsOfText(text, bulleted), bulleted)).toBe(text);
});

test("a list without words is empty, whatever stood on its lines", () => {
  expect(markupOfItems(itemsOfText(`${PLAIN} \n${PLAIN}`, true), true)).toBe("");
});

const type = (text: string) => (state: TextState) => insertText(state, text);

describe("keys", () => {
  test.each<[string, (state: TextState) => TextState | undefined, string, string | undefined]>([
    ["Enter splits and keeps the level", splitItem, "One\n\tTw|o", "One\n\tTw\n\t|o"],
    ["Enter replaces the selection", splitItem, "On|e\nT|wo", "On\n|wo"],
    ["typing over several items joins them", type("x"), "On|e\n\tT|wo", "Onx|wo"],
    ["markup stays as it is typed", type("**b**"), "a |", "a **b**|"],
    ["Backspace lowers the level first", backspaceAtStart, "One\n\t|Two", "One\n|Two"],
    ["then joins the item above", backspaceAtStart, "One\n|Two", "One|Two"],
    ["and keeps the first item", backspaceAtStart, "|One", "|One"],
    ["Backspace within an item is left alone", backspaceAtStart, "O|ne", undefined],
    ["Delete takes the next item in", deleteAtEnd, "\tOne|\nTwo", "\tOne|Two"],
    ["Tab moves all selected items", (state) => shiftLevels(state, 1), "|One\n\tTwo|", "\t|One\n\t\tTwo|"],
  ])("%s", (_, change, before, after) => {
    const result = change(list(before));
    expect(result && shown(result)).toBe(after);
  });
});

describe("pasting", () => {
  test("a list takes levels and drops markers; its last line feed adds nothing", () => {
    const state = pasteLines(caretAt(itemsOfText("", true), 0, 0), "- One\r\n\t• Two\n", true);
    expect(shown(state)).toBe("One\n\tTwo|");
  });

  test("between words, the rest follows the last line", () => {
    expect(shown(pasteLines(list("\tab|cd"), "x\ny", true))).toBe("\tabx\ny|cd");
  });

  test("paragraphs keep markers and tabs", () => {
    const state = pasteLines(caretAt(itemsOfText("", false), 0, 0), "- One\n\t• Two", false);
    expect(markupOfItems(state.items, false)).toBe("- One\n\t• Two");
  });

  test("what was copied from a list comes with its levels, a part of a word without", () => {
    expect(selectedText(list("O|ne\n\tTw|o"))).toBe("ne\n\tTw");
    expect(selectedText(list("\t|One\nTwo|"))).toBe("\tOne\nTwo");
    expect(selectedText(list("\tO|n|e"))).toBe("n");
  });
});
