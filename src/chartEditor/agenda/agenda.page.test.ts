/*
 * Drives agendas in a mounted editor with keys, pointer and menus, and checks the outline and the
 * undo history that come out. `open` mounts a small agenda and returns the editor with helpers
 * that read its document; `type` plays a string of keys and words into whatever has the focus.
 * Outlines are written as one string, so a test can state the order, titles and levels of all
 * items at once, and what each undo gives back.
 */
import { expect, test, vi } from "vitest";
import { agendaChartSpec } from "../../kernel/factory/chartDefaults";
import type { AgendaSpec } from "../../kernel/model/chartModel";
import { agendaLevel } from "../../models/agenda/agendaModel";
import { centreOf, contextClick, mountEditor, press, pressKey } from "../../testing/mountEditor";
import { setFocused } from "../core/selectedParts";
import type { ChartMountOptions } from "../mountOptions";

/**
 * What `open` mounts by default: chapters A, C and D at level 1, and B at level 2 below A.
 */
const OUTLINE = "A -B C D";

/**
 * Takes bare item ids such as `c` and focuses their graphics after mounting; the first key of a
 * test then acts on them.
 */
function open(
  selected: string[] = [],
  agenda: Partial<AgendaSpec> = {},
  options?: Partial<ChartMountOptions>,
) {
  // Ids are lower case and titles upper case, so text typed by a test stands out: `Cx` is C with
  // an x added.
  const series = ["a", "b", "c", "d"].map((id) => ({ id, name: id.toUpperCase() }));
  const table = { categories: [], series, values: series.map(() => []) };
  const spec = agendaChartSpec({ source: "manual", levels: { b: 2 }, ...agenda });
  const mounted = mountEditor({ table, spec }, options);
  const { core } = mounted;
  setFocused(
    core.selection,
    selected.map((id) => `agenda-item:${id}`),
  );
  // Looked up at each call, since edits and undos change what the document holds.
  const settings = () => core.document.sheet.spec.agenda;
  /** The titles, with a dash for each level below a chapter. */
  const outline = () =>
    core.document.sheet.table.series
      .map(({ id, name }) => "-".repeat(agendaLevel(settings() ?? {}, id) - 1) + name)
      .join(" ");
  return {
    ...mounted,
    settings,
    outline,
    /** The outline after each undo, until there is none. */
    undoAll() {
      // Uses up the history, so whatever a test wants to know about the edited state must be read
      // before.
      const outlines: string[] = [];
      while (core.history.canUndo) {
        core.history.undo();
        outlines.push(outline());
      }
      return outlines;
    },
  };
}

/** Lower-case words are typed, all else is a key. */
async function type(keys: string) {
  // `x` is inserted as text, while `Enter` and `shift+Tab` go to the focused element, which
  // changes as titles open and close.
  for (const key of keys.split(" ")) {
    if (/^[a-z]+$/.test(key)) document.execCommand("insertText", false, key);
    else pressKey(key, document.activeElement ?? document.body);
    // Lets promise callbacks that are already waiting run before the next key.
    await Promise.resolve();
  }
}

// Each row holds the keys, the outline they give and the outlines after each undo. In the row with
// three Tabs, C goes to level 2, then 3; the third Tab changes nothing and adds no step, and
// shift+Tab returns to 2. That makes three undo steps. An insert and the title typed into it are
// one step, and a blank item that is left again adds none.
test.each<[string, string, string[]]>([
  ["Enter x Escape", "A -B Cx D", [OUTLINE]],
  ["Enter Enter Enter", OUTLINE, []],
  ["Enter Enter x Enter y Enter Enter", "A -B C x y D", ["A -B C x D", OUTLINE]],
  ["Enter Enter x Tab y Escape", "A -B C -xy D", [OUTLINE]],
  ["Enter Enter Tab Escape", OUTLINE, []],
  ["Enter Enter Backspace x Escape", "A -B Cx D", [OUTLINE]],
  ["mod+alt+ArrowDown x Escape", "A -B C x D", [OUTLINE]],
  ["Tab Tab Tab shift+Tab", "A -B -C D", ["A -B --C D", "A -B -C D", OUTLINE]],
  ["Delete", "A -B D", [OUTLINE]],
])("on a selected item, %s gives %s", async (keys, outline, undone) => {
  const agenda = open(["c"]);
  await type(keys);
  // The array is evaluated from left to right, so the outline is read before the undos change it.
  expect([agenda.outline(), agenda.undoAll()]).toEqual([outline, undone]);
});

test("Backspace in the emptied first title goes on at the end of the second", async () => {
  const agenda = open();
  agenda.chart.editAgendaItem("a");
  document.execCommand("delete");
  await type("Backspace x Escape");
  // B loses its dash: with A gone it is the first item and becomes a chapter.
  expect(agenda.outline()).toBe("Bx C D");
});

test("a host that saves in the middle of an insert gets no blank item", async () => {
  const agenda = open(["c"]);
  // Leaves a blank item after C with its title still open, the state in which the host steps in.
  await type("Enter Enter");
  agenda.chart.endTyping();
  expect([agenda.outline(), agenda.chart.hasUnsavedChanges()]).toEqual([OUTLINE, false]);
});

test("custom numbers are typed from chapter to chapter, also where none is drawn", async () => {
  const agenda = open([], { numbering: "custom", labels: { c: "" } });
  agenda.editor.commands.agendaPick("numbering", "custom");
  // Enter and Tab both go on to the next chapter and pass over B, which is a sub-item. shift+Tab
  // returns from D to C, where w replaces the y typed before.
  await type("x Enter y Tab z shift+Tab w Escape");
  expect(agenda.settings()?.labels).toEqual({ a: "x", c: "w", d: "z" });
  // Polled, as the focus may get back to the bar's item only after the key has been handled.
  await expect
    .poll(() => document.activeElement)
    .toBe(agenda.editor.bar.itemElement("agenda-menu:numbering"));
});

// Where the expected outline is the unchanged one, the entry must also be disabled. In the first
// row B is not selected but goes with A, which leaves D alone.
test.each<[string, string[], Partial<AgendaSpec>, string]>([
  ["a chapter takes its sub-items along", ["a", "c"], {}, "D"],
  ["the last item stays", ["a", "c", "d"], {}, OUTLINE],
  ["a highlighted section of the deck stays", ["c"], { source: "deck", highlight: ["c"] }, OUTLINE],
])("Delete item: %s", (_, selected, settings, outline) => {
  const agenda = open(selected, settings);
  contextClick(agenda.part("agenda-item:c"));
  // Index 2 is the third entry of the menu, after Insert item and Hide others.
  const entry = document.querySelectorAll<HTMLButtonElement>(
    '[aria-label="Agenda item"] .pv-ui-menu-item',
  )[2];
  expect(entry.disabled).toBe(outline === OUTLINE);
  entry.click();
  expect(agenda.outline()).toBe(outline);
});

test("an undo closes the menu of the item that it takes away", async () => {
  const agenda = open(["c"]);
  await type("Enter Enter x Escape");
  // The item typed as x, which was given the id `i1`.
  contextClick(agenda.part("agenda-item:i1"));
  const openMenu = () => document.querySelector('[aria-label="Agenda item"].is-open');
  expect(openMenu()).not.toBeNull();
  agenda.undoAll();
  await expect.poll(openMenu).toBeNull();
});

test("a chapter is dragged with its sub-items; the bar shows only where it would move", async () => {
  const agenda = open();
  // From the middle of A to 10 px below the middle of C, far enough for A to change places with
  // it.
  const dy = centreOf(agenda.part("agenda-item:c")).y - centreOf(agenda.part("agenda-item:a")).y + 10;
  const count = (selector: string) => document.querySelectorAll(selector).length;
  const cancelled = press(agenda.part("agenda-item:a"));
  await cancelled.moveBy(0, 5);
  // Two parts are dragged, A and its sub-item B, but 5 px lead to no new place and so to no bar.
  expect([count(".pv-agenda-dragging"), count(".pv-agenda-drop.is-shown")]).toEqual([2, 0]);
  await cancelled.moveBy(0, dy);
  expect(count(".pv-agenda-drop.is-shown")).toBe(1);
  // Pressed while the button is still down; the release after it must not drop anything.
  pressKey("Escape");
  cancelled.release();
  expect([agenda.outline(), count(".pv-agenda-dragging, .pv-agenda-drop")]).toEqual([OUTLINE, 0]);

  const pointer = press(agenda.part("agenda-item:a"));
  await pointer.moveBy(0, dy);
  pointer.release();
  expect([agenda.outline(), agenda.core.selection.primary?.id]).toEqual(["C A -B D", "agenda-item:a"]);
  expect(agenda.undoAll()).toEqual([OUTLINE]);
});

test("a grip widens its tile column by column in one undo step; Escape puts the width back", async () => {
  const agenda = open(["a"], { layout: "blocks", grid: { columns: 3 } });
  // Looked up anew for each press, since the tiles may have been drawn again in between.
  const grip = () => agenda.mount.querySelector(".pv-agenda-grip.is-shown") ?? agenda.mount;
  const pointer = press(grip());
  await pointer.moveBy(320, 0);
  expect(agenda.settings()?.span).toEqual({ a: "row" });
  // Offsets count from the press: 320 px filled the row of three columns, and 160 px takes the
  // tile back to two.
  await pointer.moveBy(160, 0);
  pointer.release();
  const cancelled = press(grip());
  await cancelled.moveBy(-160, 0);
  // One column is the usual width and is stored as no entry at all.
  expect(agenda.settings()?.span).toBeUndefined();
  pressKey("Escape");
  cancelled.release();
  expect([agenda.settings()?.span, agenda.undoAll().length]).toEqual([{ a: 2 }, 1]);
});

test("an agenda that follows the deck takes up a new section when it opens", async () => {
  // A, C and D are linked to sections below, so E alone is new. B has no link and must survive the
  // update as a manual sub-item.
  const sections = ["A", "C", "D", "E"].map((title, page) => ({
    slideId: title,
    title,
    page,
    untitled: false,
  }));
  const links = Object.fromEntries(
    ["A", "C", "D"].map((title) => [title.toLowerCase(), { slideId: title, deckTitle: title }]),
  );
  const readAgendaSections = vi.fn(async () => sections);
  const agenda = open([], { source: "deck", links }, { readAgendaSections });
  await expect
    .poll(() => document.body.textContent)
    .toContain("Agenda updated: 1 added, 0 removed, 0 retitled");
  expect(readAgendaSections).toHaveBeenCalledWith({ interactive: false });
  expect([agenda.outline(), agenda.undoAll()]).toEqual([`${OUTLINE} E`, [OUTLINE]]);
});
