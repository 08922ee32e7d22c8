/*
 * Checks the agenda edits on small outlines written as text. `agendaOf` builds a model from such a
 * text and `outline` writes a model back, so an edit can be judged by comparing two strings. One
 * table of cases covers edits that change something, another those that must return the very same
 * object. The remaining tests look at what an outline can't show: drop places, settings, numbers,
 * hidden chapters and merged tables.
 */
import { expect, test } from "vitest";
import type { AgendaLevel, AgendaSpec, ChartModel } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import {
  agendaDropIndex,
  agendaDropSlot,
  deletableAgendaItemIds,
  insertAgendaItemAfter,
  insertChapterAfterItem,
  mergeAgendaTable,
  moveAgendaItem,
  removeAgendaItems,
  renameAgendaItem,
  setAgendaCellValue,
  setAgendaNumber,
  shiftAgendaLevel,
  toggleAgendaHideOthers,
} from "./agendaItems";

/** "A -a --x B": each dash is one level deeper. Ids and names are the same. */
function agendaOf(items: string, settings: Partial<AgendaSpec> = {}): ChartModel {
  const words = items.split(" ");
  const ids = words.map((word) => word.replaceAll("-", ""));
  // "-a" is at level 2 and "--x" at level 3. Words without a dash get no entry in `levels`, which
  // means level 1.
  const levelOf = (word: string): AgendaLevel => (word.startsWith("--") ? 3 : 2);
  const levels = Object.fromEntries(
    words.flatMap((word, row) => (word[0] === "-" ? [[ids[row], levelOf(word)]] : [])),
  );
  const { table, spec } = chartOf(
    "agenda",
    ids.map((id) => [`of ${id}`]),
    { agenda: { source: "manual", levels, ...settings } },
  );
  // The series are replaced so that ids and names are known; the cells still say which item they
  // were made for.
  return { table: { ...table, series: ids.map((id) => ({ id, name: id })) }, spec };
}

/**
 * The reverse of `agendaOf`: an item without a stored level counts as 1 and gets no dash, one at
 * level 3 gets two.
 */
const outline = ({ table, spec }: ChartModel) =>
  table.series.map(({ id }) => "-".repeat((spec.agenda?.levels?.[id] ?? 1) - 1) + id).join(" ");

// New items take the first free id, so `i1` appears in most insertions, but `i2` where `i1` is
// already there. A chapter dropped before `-b` lands after it, because `b` would otherwise become
// its sub-item.
test.each<[string, string, (model: ChartModel) => ChartModel, string]>([
  ["inserting after a sub-item", "A -a B", (m) => insertAgendaItemAfter(m, "a").model, "A -a -i1 B"],
  [
    "inserting after an item with sub-items",
    "A -a B",
    (m) => insertAgendaItemAfter(m, "A").model,
    "A -i1 -a B",
  ],
  ["inserting after nothing", "i1 -a", (m) => insertAgendaItemAfter(m, undefined).model, "i1 -a i2"],
  ["inserting a chapter", "A -a -b B", (m) => insertChapterAfterItem(m, "a").model, "A -a -b i1 B"],
  ["removing a chapter", "A -a --x B", (m) => removeAgendaItems(m, ["A"]), "B"],
  [
    "removing the first item alone",
    "A -a --x B",
    (m) => removeAgendaItems(m, ["A"], { withSubItems: false }),
    "a -x B",
  ],
  ["outdenting", "A -a --x", (m) => shiftAgendaLevel(m, ["a"], -1), "A a -x"],
  ["indenting two items", "A B C", (m) => shiftAgendaLevel(m, ["C", "B"], 1), "A -B -C"],
  ["dropping a chapter before a sub-item", "A -a B -b C", (m) => moveAgendaItem(m, 0, 1), "B -b A -a C"],
  ["moving a sub-item to the top", "A -a", (m) => moveAgendaItem(m, 1, 0), "a A"],
])("%s of %s", (_, before, edit, after) => {
  const model = agendaOf(before);
  const edited = edit(model);
  expect(outline(edited)).toBe(after);
  // The edit must leave the model that it was given as it was.
  expect(outline(model)).toBe(before);
  // Cells have to move along with their items. An inserted item has an empty name, and `name &&`
  // then expects an empty cell.
  expect(edited.table.values).toEqual(edited.table.series.map(({ id, name }) => [name && `of ${id}`]));
});

// Identity matters here, not just equal content. In this outline B's block already reaches level 3
// with `x`, `b` is already deeper than B, and only one row is left without B's block, so place 2
// is past the end.
test.each<[string, (model: ChartModel) => ChartModel]>([
  ["removing everything", (m) => removeAgendaItems(m, ["A", "B"])],
  ["indenting the first item", (m) => shiftAgendaLevel(m, ["A"], 1)],
  ["indenting what is already deeper", (m) => shiftAgendaLevel(m, ["b"], 1)],
  ["indenting a block that reaches level 3", (m) => shiftAgendaLevel(m, ["B"], 1)],
  ["moving to the same place", (m) => moveAgendaItem(m, 1, 1)],
  ["moving past the end", (m) => moveAgendaItem(m, 1, 2)],
  ["writing outside the table", (m) => setAgendaCellValue(m, "A", 1, "x")],
  ["renaming what is no item", (m) => renameAgendaItem(m, "Z", "x")],
])("%s returns the same model", (_, edit) => {
  const model = agendaOf("A B -b --x");
  expect(edit(model)).toBe(model);
});

test("the drop marker is counted in the full list, and a drop goes before or after the nearest row", () => {
  // The block A, a has 2 items, so target 3 is place 1 among B, b. That is before the deeper `b`,
  // so the end is taken: 2 without the block, 4 in the full list.
  expect(agendaDropSlot(agendaOf("A -a B -b"), 0, 3)).toEqual({ to: 2, slot: 4 });
  // The rows have their centres at y 10 and 30. A point at 25 is nearest to the second and above
  // its centre, so it gives 1; one at 35 is below it and gives 2.
  const rects = [0, 20].map((y) => ({ x: 0, y, width: 100, height: 20 }));
  expect([5, 25, 35].map((y) => agendaDropIndex(rects, { x: 0, y }, "y"))).toEqual([0, 1, 2]);
});

test("settings go with their items, and only chapters stay highlighted", () => {
  const model = agendaOf("A B C", { highlight: ["B", "C"], span: { C: 2 }, labels: { A: "1", C: "3" } });
  // C takes its highlight, span and label with it. B stops being a chapter when it is indented, so
  // the highlight ends up empty and is removed altogether.
  const { agenda } = shiftAgendaLevel(removeAgendaItems(model, ["C"]), ["B"], 1).spec;
  expect(agenda).toEqual({ source: "manual", columns: [{}], labels: { A: "1" }, levels: { B: 2 } });
});

test("an agenda that follows the deck keeps its highlighted chapters", () => {
  expect(deletableAgendaItemIds(agendaOf("A B", { source: "deck", highlight: ["A"] }), ["A", "B"])).toEqual([
    "B",
  ]);
});

test("a typed number leaves the other numbers as they look", () => {
  // P would show "B" as the second chapter. The sub-item shows no number and keeps that as an
  // empty label.
  const { agenda } = setAgendaNumber(agendaOf("I -s P", { numbering: "letter" }), "P", "X").spec;
  expect(agenda).toMatchObject({ numbering: "custom", labels: { I: "A", s: "", P: "X" } });
});

test("hiding the others highlights the item's chapter, which stays when they return", () => {
  // `b` is a sub-item, so its chapter B gets the highlight.
  const hidden = toggleAgendaHideOthers(agendaOf("A B -b"), "b");
  expect(hidden.spec.agenda).toMatchObject({ highlight: ["B"], hideOthers: true });
  // Called for A, which isn't highlighted: while hiding is on, it can be switched off from any
  // item.
  const shown = toggleAgendaHideOthers(hidden, "A");
  expect([shown.spec.agenda?.highlight, shown.spec.agenda?.hideOthers]).toEqual([["B"], undefined]);
  // Now B is highlighted and hiding is off, so A can't switch it on and the model comes back
  // untouched.
  expect(toggleAgendaHideOthers(shown, "A")).toBe(shown);
});

test("items from the datasheet are known by name, then by id; columns by their header", () => {
  const model = agendaOf("A -a B", { columns: [{ place: "below" }] });
  // The first row has A's id but B's name, and the name wins. "Renamed" matches no name and keeps
  // its id `a`. The last row's id B is taken by then, so it gets the new id `i1`.
  const merged = mergeAgendaTable(model, {
    categories: ["Page", " a "],
    series: [
      { id: "A", name: "B" },
      { id: "a", name: "Renamed" },
      { id: "B", name: "New" },
    ],
    values: [[3]],
  });
  // `a` moves up to level 1 because A, the first item and its chapter, is gone.
  expect(outline(merged)).toBe("B a i1");
  expect(merged.table.values[0]).toEqual(["3", ""]);
  expect(merged.spec.agenda?.columns).toEqual([{ place: "page" }, { place: "below" }]);
});
