/*
 * Checks the edits of a text as plain data, without a page. Most cases write a state as one string
 * with bars for the caret or selection: `list` reads it, the edit under test changes it, and
 * `shown` writes it back for a comparison of strings. Both helpers treat the text as a list, so
 * cases about paragraphs call `itemsOfText` and `markupOfItems` themselves with `false`.
 */
import { describe, expect, test } from "vitest";
import {
  backspaceAtStart,
  caretAt,
  deleteAtEnd,
  insertText,
  itemsOfText,
  itemText,
  markupOfItems,
  pasteLines,
  pasteMarkup,
  selectedMarkup,
  selectedText,
  shiftLevels,
  splitItem,
  type TextState,
  withTextOfItem,
} from "./textState";

/**
 * Stands before a line without a bullet and has to equal `PLAIN_LINE_MARK`. It is written as an
 * escape because the character is invisible.
 */
const PLAIN = "\u2060";

/** A bulleted text with "|" at the caret or at both ends of the selection. */
function list(marked: string): TextState {
  // Offsets count characters without markup, so the bars are looked up in the parsed text. Each
  // bar also shifts those behind it in its item: in "O|n|e" they are found at 1 and 3, which gives
  // the offsets 1 and 2.
  const points = itemsOfText(marked, true).flatMap((line, item) =>
    [...itemText(line).matchAll(/\|/g)].map(({ index }, i) => ({ item, offset: index - i })),
  );
  // A bar alone on a line works only if it is the whole text. Elsewhere that line is blank without
  // its bar and is dropped here, so the points would name the wrong item.
  const items = itemsOfText(marked.replaceAll("|", ""), true);
  return { items, start: points[0], end: points.at(-1) ?? points[0] };
}

/** The same notation back. */
function shown({ items, start, end }: TextState): string {
  // The end gets its bar first, since a bar at the start would shift the end's offset in the same
  // item. Bars are typed like other text and take the look of the place, so they fall inside the
  // markup around them.
  let marked = insertText(caretAt(items, end.item, end.offset), "|").items;
  if (start.item !== end.item || start.offset !== end.offset)
    marked = insertText(caretAt(marked, start.item, start.offset), "|").items;
  // A bar counts as a word, so an empty bullet that holds the caret isn't dropped here.
  return markupOfItems(marked, true);
}

// A blank line is stored as a no-break space but read as an empty run that keeps its size. In
// paragraphs, a tab is part of the text and not a level.
test.each([
  ["blank lines between bullets", `One\n${PLAIN}{8:\u00a0}\nTwo\n${PLAIN}\u00a0\n\tThree`, true],
  ["bullets with levels, plain lines and line breaks", `One\n\t\tTwo\n${PLAIN}Three\u2028four`, true],
  ["paragraphs, empty ones too", "One\n\n\tTwo\n{8:\u00a0}\nThree", false],
  ["looks and page numbers", "{page} of **{pages}** {#0f766e,14:5 \\* 3}", false],
])("%s come back as they were", (_, text, bulleted) => {
  expect(markupOfItems(itemsOfText(text, bulleted), bulleted)).toBe(text);
});

// Trimming doesn't remove the mark, so both lines become items; the markup is empty because no
// item has words, which is decided before plain lines are kept.
test("a list without words is empty, whatever stood on its lines", () => {
  expect(markupOfItems(itemsOfText(`${PLAIN} \n${PLAIN}`, true), true)).toBe("");
});

/**
 * Takes the text first, so that it fits the tables' column of changes; `type("")` deletes the
 * selection.
 */
const type = (text: string) => (state: TextState) => insertText(state, text);

describe("keys", () => {
  // In "|One\n\tTwo\n|Three" the selection ends at offset 0 of the third item. Typing moves that
  // end back to offset 3 of the second, so "Three" stays apart; deleting leaves it there, and the
  // line breaks go too.
  test.each<[string, (state: TextState) => TextState | undefined, string, string | undefined]>([
    ["Enter splits and keeps the level", splitItem, "One\n\tTw|o", "One\n\tTw\n\t|o"],
    ["Enter replaces the selection", splitItem, "On|e\nT|wo", "On\n|wo"],
    ["typing over several items joins them", type("x"), "On|e\n\tT|wo", "Onx|wo"],
    ["typing over whole lines leaves the next one alone", type("x"), "|One\n\tTwo\n|Three", "x|\nThree"],
    ["so does pasting", (state) => pasteLines(state, "x\ny", true), "\t|One\n|Two", "\tx\ny|\nTwo"],
    [
      "typing over a line of an item leaves the item's next line alone",
      type("x"),
      "|One\u2028|two",
      "x|\u2028two",
    ],
    [
      "typing over its last line leaves the next item alone",
      type("x"),
      "One\u2028|two\n|Three",
      "One\u2028x|\nThree",
    ],
    ["so does deleting that line", type(""), "One\u2028|two\n|Three", "One\u2028|\nThree"],
    ["typing over everything leaves no empty line", type("x"), "|One\n\tTwo\u2028|", "x|"],
    ["deleting takes the lines out", type(""), "|One\n\tTwo\n|Three", "|Three"],
    ["the next one keeps its level", type(""), "\t|One\n|Two", "|Two"],
    ["Backspace lowers the level first", backspaceAtStart, "One\n\t|Two", "One\n|Two"],
    ["then joins the item above", backspaceAtStart, "One\n|Two", "One|Two"],
    ["and keeps the first item", backspaceAtStart, "|One", "|One"],
    ["Backspace within an item is left alone", backspaceAtStart, "O|ne", undefined],
    ["Delete takes the next item in", deleteAtEnd, "\tOne|\nTwo", "\tOne|Two"],
    ["Tab moves all selected items", (state) => shiftLevels(state, 1), "|One\n\tTwo|", "\t|One\n\t\tTwo|"],
    ["but none that isn't selected yet", (state) => shiftLevels(state, 1), "O|ne\n|Two", "\tO|ne\n|Two"],
  ])("%s", (_, change, before, after) => {
    // An edit that doesn't apply at the caret gives undefined, unlike Backspace in the first item,
    // which gives the state back unchanged.
    const result = change(list(before));
    expect(result && shown(result)).toBe(after);
  });
});

describe("pasting", () => {
  test("a list takes levels and drops markers; its last line feed adds nothing", () => {
    const state = pasteLines(caretAt(itemsOfText("", true), 0, 0), "- One\r\n\t• Two\no\tThree\n", true);
    expect(shown(state)).toBe("One\n\tTwo\nThree|");
  });

  // Letters, numbers and "§" are markers only before a tab or two blanks, so the single blank in
  // "3. Mai" keeps it as text.
  test.each([
    ["§\tOne\n➢\tTwo\n·  Three", "One\nTwo\nThree"],
    ["1.\tOne\n1.2.\tTwo\na)\tThree\niv.\tFour", "One\nTwo\nThree\nFour"],
    ["o   One\n§\u00a0 Two\n1.       Three", "One\nTwo\nThree"],
    ["§ 7 BGB\n3. Mai\n1.204,5\t3", "§ 7 BGB\n3. Mai\n1.204,5\t3"],
  ])("a list takes %j as %j", (pasted, taken) => {
    expect(shown(pasteLines(list("|"), pasted, true))).toBe(`${taken}|`);
  });

  // "Steps" is split off the plain first item and stays plain; the marker before "One" is what
  // turns the bullet on.
  test("lines with markers have bullets, also behind a line without one", () => {
    const state = pasteLines(list(`${PLAIN}Plan|`), ":\nSteps\n• One", true);
    expect(shown(state)).toBe(`${PLAIN}Plan:\n${PLAIN}Steps\nOne|`);
  });

  // A sign is kept only if a single line is pasted behind words. The paragraph separator in the
  // last case makes two lines, so both markers go.
  test.each([
    ["Saved: |", "- 12 %", "Saved: - 12 %|"],
    ["Lunch | for all", "– and fruit –", "Lunch – and fruit –| for all"],
    ["Steps: |", "• One\u2029• Two", "Steps: One\nTwo|"],
  ])("behind the words %j, %j gives %j", (before, pasted, after) => {
    expect(shown(pasteLines(list(before), pasted, true))).toBe(after);
  });

  // "x" goes into words that have a level, while "y" brings its own level 0 in place of the one
  // copied by the split.
  test("between words, the rest follows the last line", () => {
    expect(shown(pasteLines(list("\tab|cd"), "x\ny", true))).toBe("\tabx\ny|cd");
  });

  test("paragraphs keep markers and tabs", () => {
    const state = pasteLines(caretAt(itemsOfText("", false), 0, 0), "- One\n\t• Two", false);
    expect(markupOfItems(state.items, false)).toBe("- One\n\t• Two");
  });

  // The tab is left out if the selection begins within the first line or covers just one item.
  test("what was copied from a list comes with its levels, a part of a word without", () => {
    expect(selectedText(list("O|ne\n\tTw|o"))).toBe("ne\n\tTw");
    expect(selectedText(list("\t|One\nTwo|"))).toBe("\tOne\nTwo");
    expect(selectedText(list("\tO|n|e"))).toBe("n");
  });
});

describe("looks", () => {
  // A caret takes the look of the character before it, a selection that of its first character.
  // Raised writing goes on only if the characters on both sides of the caret look alike.
  test.each<[string, string, string, (state: TextState) => TextState]>([
    ["typed letters look like those before them", "**On|e** two", "**Onx|e** two", type("x")],
    ["or like the first one", "|**One**", "**x|One**", type("x")],
    ["or like what they replace", "a **|One|** b", "a **x|** b", type("x")],
    ["an emptied line keeps its look", "A\n|{8:One}|", "A\n{8:x|}", (state) => type("x")(type("")(state))],
    ["a blank line gives its height", `A\n${PLAIN}{8:|\u00a0}`, `A\n${PLAIN}{8:x|}`, type("x")],
    ["behind a raised sign writing goes on as usual", "m{^:2|}", "m{^:2}x|", type("x")],
    ["on the next line too", "m{^:2|}", "m{^:2}\nx|", (state) => type("x")(splitItem(state))],
    ["between raised signs it is raised", "m{^:1|2}", "m{^:1x|2}", type("x")],
    ["a raised sign is replaced by one", "m{^:|2|}", "m{^:3}|", type("3")],
    ["both halves of a line keep theirs", "*a {14:b|c}*", "*a {14:b}*\n*{14:|c}*", splitItem],
    [
      "copied words keep theirs",
      "{14:a|b|}c",
      "{14:ab|}c",
      (state) => pasteMarkup(state, selectedMarkup(state), true),
    ],
  ])("%s", (_, before, after, change) => {
    expect(shown(change(list(before)))).toBe(after);
  });

  // The ten characters of " to {page}" match from the end, so only offsets 0 to 5 are replaced, in
  // the bold of the first letter.
  test("an input method replaces only what it has changed", () => {
    const state = withTextOfItem(list("**nihon** to {page}|"), 0, "日本 to {page}");
    expect(markupOfItems(state.items, true)).toBe("**日本** to {page}");
  });
});

// The target line is empty, so it takes the kind of the first pasted line and loses its own mark.
test("copied bullets and lines without one keep their kind wherever they are pasted", () => {
  const copied = selectedMarkup(list(`|One\n\tTwo\n${PLAIN}Three|`));
  expect(shown(pasteMarkup(list(`${PLAIN}Head\n${PLAIN}|`), copied, true))).toBe(
    `${PLAIN}Head\nOne\n\tTwo\n${PLAIN}Three|`,
  );
});

// The copy ends in an empty line because the selection stops before "Two". "B" is split off for
// that line and keeps level 1 instead of taking the empty line's 0.
test("the item before which a whole one is pasted keeps its level", () => {
  const copied = selectedMarkup(list("\t|One\n|Two"));
  expect(shown(pasteMarkup(list("\tA\n\t|B"), copied, true))).toBe("\tA\n\tOne\n\t|B");
});

// Typed signs stay in the runs until the markup is written. Braces are resolved before asterisks
// and from the outside in, so "c" gets its own colour but keeps the outer size 14.
test.each([
  ["a **b** *c* ***d***!", "a **b** *c* ***d***!"],
  ["**b *c* d**", "**b *c* d**"],
  ["2*3*4 and 2 * 3 * 4", "2\\*3\\*4 and 2 \\* 3 \\* 4"],
  ["* estimated, * restated", "\\* estimated, \\* restated"],
  ["m{^:2} of CO{_:2}, {page}", "m{^:2} of CO{_:2}, {page}"],
  ["{#C00000,14:a *b* {#00aa00:c}} d", "{#c00000,14:a }*{#c00000,14:b}*{#c00000,14: }{#00aa00,14:c} d"],
  ["{x} {14:", "{x} {14:"],
])("typed: %s", (typed, markup) => {
  const state = [...typed].reduce(insertText, caretAt(itemsOfText("", false), 0, 0));
  expect(markupOfItems(state.items, false)).toBe(markup);
  expect(markupOfItems(itemsOfText(markup, false), false)).toBe(markup);
});

// The selection ends where a line begins, but covers everything, so its end isn't moved back;
// otherwise an empty paragraph would stay behind "x".
test("typing over all paragraphs takes an empty last one out", () => {
  const items = itemsOfText("One\n", false);
  const all = { items, start: { item: 0, offset: 0 }, end: { item: 1, offset: 0 } };
  expect(markupOfItems(insertText(all, "x").items, false)).toBe("x");
});

// Only the second asterisk is marked as typed. The first is hidden from the patterns, so the two
// don't pair up and make "a" italic.
test("asterisks that a text had stay signs", () => {
  const state = insertText(caretAt(itemsOfText("*a", false), 0, 2), "*");
  expect(markupOfItems(state.items, false)).toBe("\\*a\\*");
});
