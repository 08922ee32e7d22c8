/*
 * Drives the whole Studio in a real browser page: each test mounts a deck of its own, acts through
 * clicks, keys or the store, and then reads the deck or the DOM. The mounted Studio sits in the
 * shared `studio` variable, which is disposed of after each test, so a test has to call `mount`
 * before it does anything with it. Storage is off, so decks aren't kept and Home stays closed.
 * What arrives late is polled, while the deck is mostly read straight after the action.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { newDeck, newSlide } from "../../deck/model/factories";
import type { TextElement } from "../../deck/model/schemas";
import { styleStore } from "../../deck/storage/styleStore";
import { newStyle } from "../../deck/style/newStyle";
import { chartOf } from "../../testing/chartOf";
import { openDialog } from "../../ui/popups/dialog";
import { mountStudio } from "./mountStudio";
import type { StudioApi } from "./studioApi";
import "../chartEditing/slideChartEditor"; // loaded late, which no wait should have to cover

let studio: StudioApi;

/**
 * The text doubles as the element's id, so two titles with the same text would share one.
 */
const title = (text: string): TextElement => ({
  kind: "text",
  id: text,
  role: "title",
  x: 40,
  y: 40,
  w: 400,
  h: 40,
  text,
  style: {},
});

/**
 * Each title makes one slide that has the title as its id: `mount("a", "b", "c")` gives the slides
 * "a", "b" and "c". The root is put into the document first, because layout and focus don't work
 * in a detached element.
 */
function mount(...titles: string[]) {
  const slides = titles.map((text) => newSlide({ id: text, elements: [title(text)] }));
  const root = document.body.appendChild(document.createElement("div"));
  studio = mountStudio(root, { deck: newDeck({ title: "Plan", slides }), storage: false });
  return root;
}

// Some tests change the size of the window and leave it so, hence the reset before each one.
beforeEach(() => page.viewport(1300, 800));

// The Studio is disposed of while its elements are still in the page. Local storage is emptied
// because a folded chat is remembered there and would be left for the next test.
afterEach(() => {
  studio.dispose();
  document.body.replaceChildren();
  localStorage.clear();
});

/**
 * Without `exact` a short name such as "Fit" would also match longer names that contain it.
 */
const button = (name: string) => page.getByRole("button", { name, exact: true });
const count = () => document.querySelector(".pvs-pager-label")?.textContent;

test("the pager goes through the slides; a single slide has none", async () => {
  mount("a", "b", "c");
  await userEvent.click(button("Next slide"));
  await userEvent.click(button("Next slide"));
  expect([studio.currentSlideId(), count()]).toEqual(["c", "3 / 3"]);
  await expect.element(button("Next slide")).toBeDisabled();
  // This removes the current slide along with the first one, so that only "b" is left and there is
  // nothing to go through.
  studio.store.apply([
    { op: "removeSlide", slideId: "a" },
    { op: "removeSlide", slideId: "c" },
  ]);
  expect(button("Next slide").elements()).toEqual([]);
});

test("the grid takes the focus from the tools that it hides", async () => {
  mount("One", "Two");
  // The focus has to be on a tool before the grid opens. If it stayed there, the next keys would
  // go to a hidden button.
  button("Rectangle").element().focus();
  await userEvent.keyboard("g");
  expect(document.activeElement?.classList).toContain("pvs-card");
});

test("an outline opens the grid, but not while a text is being typed", async () => {
  mount("One");
  const layer = () => document.querySelector<HTMLElement>(".pvs-root")?.dataset.layer;
  await userEvent.dblClick(page.getByText("One").first());
  // The double-click has opened the title for typing, and the phase changes in the middle of that.
  studio.store.apply([{ op: "setDeck", patch: { phase: "outline" } }], "agent");
  // The "g" would open the grid if it reached the shortcuts. It has to end up in the text instead,
  // which turns "One" into "One go".
  await userEvent.keyboard("{End} go{Escape}");
  expect([layer(), studio.store.deck.slides[0].elements[0]]).toMatchObject(["slide", { text: "One go" }]);
  // No text is open any more, so this change of phase opens the grid at once.
  studio.store.apply([{ op: "setDeck", patch: { phase: "wireframe" } }], "agent");
  expect(layer()).toBe("grid");
});

test("the deck is renamed in the top bar; keys typed there are no commands, and Escape takes them back", async () => {
  mount("a");
  const field = page.getByLabelText("Deck title");
  // The spaces around the title are dropped when Enter commits it.
  await userEvent.fill(field, "  Plan v2  ");
  await userEvent.keyboard("{Enter}");
  expect(studio.store.deck.title).toBe("Plan v2");
  await userEvent.click(field);
  await userEvent.keyboard("g{Escape}");
  await expect.element(field).toHaveValue("Plan v2");
  await userEvent.clear(field);
  // The click outside the field commits it, and an emptied title is stored as "Untitled deck".
  await userEvent.click(button("Zoom in"));
  expect(studio.store.deck.title).toBe("Untitled deck");
  expect(document.querySelector<HTMLElement>(".pvs-root")?.dataset.layer).toBe("slide");
});

test("a narrow window folds the chat away, and brings back what it folded", async () => {
  const root = mount("a");
  const column = root.querySelector(".pvs-chat")!;
  expect(column.clientWidth).toBe(0); // nothing is mounted in it
  // Content in the slot is what gives the column its width. The textarea is also what the chat's
  // shortcut can focus further down.
  studio.chatSlot.append(document.createElement("textarea"));
  expect(column.clientWidth).toBe(379);
  await page.viewport(900, 600);
  await expect.poll(() => column.classList).toContain("is-collapsed");
  // The shortcut works although the chat is folded: it puts the focus into the textarea, so that
  // "chart" is typed there and doesn't run as commands.
  await userEvent.keyboard("{Control>}k{/Control}chart");
  expect(document.activeElement).toHaveProperty("value", "chart");
  // A click outside the chat folds it again while the window is still narrow.
  await userEvent.click(button("Fit"));
  expect(column.classList).toContain("is-collapsed");
  await page.viewport(1300, 800);
  await expect.poll(() => column.classList).not.toContain("is-collapsed");
  // This time the user folds it and not the width, and that is remembered in storage.
  await userEvent.click(button("Collapse chat"));
  expect(localStorage.getItem("pvs:chat:collapsed")).toBe("1");
});

test("a restored version is undone by its message, but not the work that came after it", async () => {
  mount("a");
  // Takes the last entry of the list, which brings slide "a" back in this test.
  const restore = async () => {
    await userEvent.click(button("Versions"));
    await userEvent.click(button("Restore").last());
  };
  studio.store.apply([{ op: "removeSlide", slideId: "a" }]);
  await restore();
  expect(studio.store.deck.slides).toHaveLength(1);
  // Other Undo buttons can be on the page; the last one belongs to the message. It takes the deck
  // from one slide back to none.
  await userEvent.click(button("Undo").last());
  expect(studio.store.deck.slides).toHaveLength(0);
  await restore();
  // An edit made after the restore. The message's Undo must then leave both alone: the new title
  // and the slide that came back.
  studio.store.apply([{ op: "setDeck", patch: { title: "Later" } }]);
  await userEvent.click(button("Undo").last());
  expect(studio.store.deck).toMatchObject({ title: "Later", slides: [{ id: "a" }] });
});

test("a double-click on a tile of an empty slide does no more than a click", async () => {
  mount("a");
  studio.store.apply([{ op: "setElements", slideId: "a", elements: [] }]);
  // The first of the two clicks already inserts a table, so the second may land on it. It must
  // neither insert another one nor open the table for editing.
  await userEvent.dblClick(document.querySelector(".pvs-empty")!.getElementsByTagName("button")[4]);
  expect(studio.store.deck.slides[0].elements).toMatchObject([{ kind: "table" }]);
  expect(document.querySelector(".is-editing")).toBeNull();
});

test("a double-click on Home's blank slide inserts nothing into it", async () => {
  const root = mount("a");
  studio.store.apply([{ op: "setElements", slideId: "a", elements: [] }]);
  const app = root.querySelector<HTMLElement>(".pvs-app")!;
  const tile = document.querySelector(".pvs-empty")!.getElementsByTagName("button")[4];
  app.inert = true; // as while Home covers it
  // The first release lifts `inert`, so the double-click begins on a covered slide and ends on an
  // open one, as when Home goes away between the two clicks.
  document.addEventListener("pointerup", () => app.removeAttribute("inert"), { once: true });
  // `force` skips the check that the tile can receive the click, which an inert tile would fail.
  await userEvent.dblClick(tile, { force: true });
  expect(studio.store.deck.slides[0].elements).toEqual([]);
});

test("a question over the Studio keeps its keys from the slide", async () => {
  mount("a");
  await userEvent.click(document.querySelector(".pvs-surface [data-el-id]")!);
  const question = openDialog({ title: "Helper wants to connect", content: [], actions: [] });
  // The title below the question is still selected, so a Backspace that got through would delete
  // it, as the one after `close` does.
  await userEvent.keyboard("{Backspace}h");
  expect(studio.store.deck.slides[0].elements).toHaveLength(1);
  question.close();
  await userEvent.keyboard("{Backspace}");
  expect(studio.store.deck.slides[0].elements).toHaveLength(0);
});

test("a double-click on Export opens the dialog, and a press beside it closes it", async () => {
  mount("a");
  // The second click comes when the dialog is already opening, and must not count as a press
  // beside it.
  await userEvent.dblClick(button("Export"));
  await expect.element(page.getByRole("dialog")).toBeVisible();
  await userEvent.click(document.querySelector(".pvs-sheet-scrim")!, { position: { x: 5, y: 5 } });
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
});

test("Export first writes the chart that is being edited", async () => {
  const root = mount("a");
  const element = {
    kind: "chart",
    id: "c",
    x: 200,
    y: 150,
    w: 500,
    h: 300,
    ...chartOf("stackedBar", [[1, 2]]),
  };
  studio.store.apply([{ op: "addElement", slideId: "a", element }]);
  studio.openChartEditor("c");
  await expect.poll(() => root.classList).toContain("has-chart-editor");
  // In the open editor this key changes the order of the categories. Nobody presses Apply, so the
  // change is still to be written when Export is clicked.
  await userEvent.keyboard("a");
  await userEvent.click(button("Export"));
  await expect.element(page.getByRole("radio", { name: "PDF" })).toBeVisible();
  // The slide's title is element 0, and the added chart is element 1.
  expect(studio.store.deck.slides[0].elements[1]).toMatchObject({ spec: { categoryOrder: "descending" } });
});

test("the context bar is back above a chart when its editor has closed", async () => {
  const root = mount("a");
  const element = { kind: "chart", id: "c", x: 200, y: 250, w: 500, h: 200, ...chartOf("line", [[1, 2]]) };
  studio.store.apply([{ op: "addElement", slideId: "a", element }]);
  studio.openChartEditor("c");
  await userEvent.click(button("Apply"));
  const box = (selector: string) => root.querySelector(selector)!.getBoundingClientRect();
  expect(box(".pvs-ctx").height).toBeGreaterThan(0);
  // The bar ends above the chart's upper edge, so it covers nothing of the chart.
  expect(box(".pvs-ctx").bottom).toBeLessThan(box(".pvs-surface .pvr-chart").top);
});

test("in a small window the tool palette stays in sight above the bar of a chart at the slide's top", async () => {
  await page.viewport(1280, 720);
  const root = mount("a");
  // With `y: 0` the chart touches the slide's top edge, so its bar and the tool palette have to
  // share the space above it.
  const element = { kind: "chart", id: "c", x: 200, y: 0, w: 500, h: 200, ...chartOf("line", [[1, 2]]) };
  studio.store.apply([{ op: "addElement", slideId: "a", element }]);
  studio.openChartEditor("c");
  const box = (selector: string) => root.querySelector(selector)!.getBoundingClientRect();
  await expect.poll(() => root.querySelector(".pv-fbar.is-placed")).not.toBeNull();
  await expect.element(page.getByRole("toolbar", { name: "Tools" })).toBeVisible();
  // Both have arrived, whichever was there first.
  await expect.poll(() => Math.round(box(".pv-fbar").top - box(".pvs-toolbar").bottom)).toBe(8);
});

test("a click on the deck's own style keeps a theme that was changed by hand", async () => {
  // Stored before the mount, so that the list of styles already has "Blue" in it.
  await styleStore().put(newStyle({ id: "blue", name: "Blue" }));
  mount("a");
  const choose = async () => {
    await userEvent.click(button("Deck style"));
    await userEvent.click(page.getByRole("menuitem", { name: "Blue" }));
  };
  await choose();
  // This differs from what the style gave the theme. If the second choice applied "Blue" again,
  // the 41 would be lost.
  studio.store.apply([{ op: "setTheme", patch: { titleSize: 41 } }]);
  await choose();
  expect(studio.store.deck).toMatchObject({ styleId: "blue", theme: { titleSize: 41 } });
});
