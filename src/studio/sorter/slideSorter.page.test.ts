/*
 * Runs the sorter in a real browser page, with a real controller and deck store, and checks what
 * its cards do and say. Each test goes through `open`, which mounts an active sorter on a deck and
 * returns helpers that read the page and the store afresh at each call. Input comes as keys,
 * clicks or synthetic drag events, and results are read from the deck, the controller's state or
 * the cards' text. The view switch is not mounted, so opening a slide changes the state while the
 * grid stays in place. Where a result comes later, as pictures do, the test polls for it.
 */
import { afterEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { DeckStore } from "../../deck/deckStore";
import { newDeck, newSlide } from "../../deck/model/factories";
import type { Deck, Slide, TextElement } from "../../deck/model/schemas";
import { elementsOfKind } from "../../deck/model/slideReads";
import { styleStore } from "../../deck/storage/styleStore";
import { newStyle } from "../../deck/style/newStyle";
import { closePopover } from "../../ui/popups/popover";
import { newTextElement } from "../elements/elementFactories";
import { StudioController } from "../studioController";
import { injectStudioStyles } from "../styles/studioStyles";
import { mountSlideSorter } from "./slideSorter";

const disposals: (() => void)[] = [];
// `splice(0)` empties the list as it hands over the entries, so no cleanup runs again after the
// next test.
afterEach(() => {
  closePopover();
  for (const dispose of disposals.splice(0)) dispose();
});

function open(slides: Partial<Slide>[], fields: Partial<Deck> = {}) {
  injectStudioStyles();
  const root = document.body.appendChild(document.createElement("div"));
  root.className = "pvs-root";
  const deck = newDeck({ slides: slides.map(newSlide), ...fields });
  const controller = new StudioController(root, new DeckStore(deck));
  const sorter = mountSlideSorter(controller);
  root.append(sorter.el);
  // An inactive sorter paints nothing, so without this there would be no cards.
  sorter.setActive(true);
  disposals.push(() => {
    sorter.dispose();
    root.remove();
  });
  const card = (id: string) => root.querySelector<HTMLElement>(`[data-slide="${id}"]`)!;
  const order = () => controller.deck.slides.map(({ id }) => id).join(" ");
  const chips = (id: string) =>
    [...card(id).querySelectorAll(".pvs-chip, .pvs-gen-line")].map((c) => c.textContent);
  return { root, controller, card, order, chips };
}

test("a dropped card takes the place of the one beneath, whatever slides are hidden", () => {
  const { card, order, controller } = open([
    { id: "brief", kind: "storyline" },
    { id: "a" },
    { id: "b" },
    { id: "c" },
  ]);
  const dataTransfer = new DataTransfer();
  // The listeners are on the grid, so events sent to a card have to bubble.
  const fire = (type: string, id: string) =>
    card(id).dispatchEvent(new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer }));
  const drag = (from: string, to: string) => {
    fire("dragstart", from);
    fire("dragover", to);
    fire("drop", to);
    fire("dragend", from);
  };
  // The place of "c" is counted among all the deck's slides, storyline included: index 3. Moving
  // "a" there gives "brief b c a".
  drag("a", "c");
  expect(order()).toBe("brief b c a");
  // A drop on the card itself applies nothing, so the single undo below takes back the first move.
  drag("b", "b");
  expect(order()).toBe("brief b c a");
  controller.undo();
  expect(order()).toBe("brief a b c");
});

test("Enter opens the card that has the focus; the last slide can't be deleted", async () => {
  const { card, order, controller, root } = open([{ id: "a" }, { id: "b" }]);
  card("a").focus();
  await userEvent.keyboard("{ArrowRight}{Enter}");
  expect(controller.state).toMatchObject({ slideId: "b", view: "slide" });
  // The two deletions run in turn: "a" goes, then "b" is the last one and is refused with a toast.
  for (const id of ["a", "b"]) card(id).querySelector<HTMLElement>(".pvs-card-del")?.click();
  expect(order()).toBe("b");
  expect(root.textContent).toContain("A deck needs at least one slide");
});

test("arrows reach the tile that adds a slide", async () => {
  const { card } = open([{ id: "a" }, { id: "b", status: "built" }]);
  card("a").focus();
  await userEvent.keyboard("{ArrowRight}{ArrowRight}");
  expect(document.activeElement?.ariaLabel).toBe("Add slide");
});

test("a new slide has the colours of its deck's style", async () => {
  const style = newStyle();
  style.elements.text.title = { color: "#c00000" };
  style.elements.chart.seriesColors = ["#5f1920", "#d9a9af"];
  // The menu only peeks into the style store when a layout is chosen, so the style has to be there
  // before.
  await styleStore().put(style);
  const { controller } = open([{}], { styleId: style.id });
  await page.getByRole("button", { name: "Add slide" }).click();
  await page.getByText("Full-width chart").click();
  // The layout takes the place of the empty slide, so the new slide is again at index 0. The menu
  // does not wait for the insertion, hence the poll.
  await expect.poll(() => controller.deck.slides[0].elements.length).toBeGreaterThan(0);
  const { elements } = controller.deck.slides[0];
  expect(elements.find(({ kind }) => kind === "text")).toMatchObject({ style: { color: "#c00000" } });
  const { spec } = elementsOfKind(elements, "chart")[0];
  // Sorted, since it matters which colours the series have and not which series has which.
  expect(
    Object.values(spec.series ?? {})
      .map(({ color }) => color)
      .toSorted(),
  ).toEqual(["#5f1920", "#d9a9af"]);
});

test("chips tell what is happening to a slide", () => {
  const text = newTextElement(newDeck().theme, { x: 0, y: 0, w: 100, h: 30 });
  const { controller, chips } = open([
    { id: "blank" },
    { id: "drawn", elements: [text], archetype: "bridge" },
    { id: "built", status: "built" },
    { id: "planned", status: "wireframe" },
  ]);
  expect(["blank", "drawn", "built", "planned"].map(chips)).toEqual([
    ["Empty"],
    ["Bridge"],
    ["Done"],
    ["Wireframe"],
  ]);
  // A busy text of its own becomes a note beside the chip, while "Queued" is the whole message.
  controller.setBusy("built", true, "Reading deck");
  controller.setBusy("planned", true, "Queued");
  expect(["built", "planned"].map(chips)).toEqual([["Updating", "Reading deck"], ["Queued"]]);
  let retries = 0;
  for (const id of ["built", "planned"]) {
    controller.setBusy(id, false);
    controller.setIssue(id, { label: "Failed", detail: "No answer", retry: () => retries++ });
  }
  // Both slides have the same issue, but the built one goes on saying "Done".
  expect(["built", "planned"].map(chips)).toEqual([["Done"], ["Failed", "Retry"]]);
  document.querySelector<HTMLElement>(".pvs-chip--choice")?.click();
  expect([retries, controller.state.view]).toEqual([1, "slide"]);
});

test("a slide without a title is named by its own largest words, not by its page number", () => {
  // `more` is spread last and wins, and `style` replaces the factory's style as a whole instead of
  // being merged with it.
  const words = (text: string, fontSize: number, more: Partial<TextElement> = {}) => ({
    ...newTextElement(newDeck().theme, { x: 0, y: 0, w: 100, h: 30 }),
    ...{ text, style: { fontSize }, ...more },
  });
  const page = words("2 {page}", 40, { layer: "master" });
  const footer = words("March", 40, { role: "footer" });
  // Both slides carry the master text at size 40. It must lose to "Large" at size 20, and leave
  // the slide that has nothing else untitled.
  const { card } = open([
    { id: "bare", elements: [page, footer] },
    { id: "drawn", elements: [page, words("Small", 9), words("**Large**", 20)] },
  ]);
  expect(["bare", "drawn"].map((id) => card(id).ariaLabel)).toEqual(["Slide 1: Untitled", "Slide 2: Large"]);
});

async function add(name: string) {
  await userEvent.click(document.querySelector(".pvs-card-add")!);
  const items = [...document.querySelectorAll<HTMLElement>(".pvs-pop-item")];
  // Layout items also have a hint with their number of blocks, so only the start of the text is
  // compared.
  items.find(({ textContent }) => textContent?.startsWith(name))?.click();
}

// With no slide at first there is none to replace, and "Blank" never replaces one, so both
// additions count.
test("a deck without slides gets new ones", async () => {
  const { controller } = open([]);
  await add("Title");
  await add("Blank");
  expect(controller.deck.slides).toHaveLength(2);
});

test("a layout from the menu is a slide to start from, with its right page number", async () => {
  const { controller } = open([{ id: "a" }]);
  await add("Title");
  expect(controller.deck.slides).toMatchObject([{ archetype: "title" }]); // in place of the empty one
  await add("Chart and comments");
  const [, slide] = controller.deck.slides;
  expect(slide).toMatchObject({ archetype: "chart-comments", status: "empty" });
  expect(controller.state.slideId).toBe(slide.id);
  const page = () => document.querySelector(`[data-slide="${slide.id}"] [data-el-id="page"]`)?.textContent;
  // Pictures are drawn in slices over several frames, so the number may come later than the card.
  await expect.poll(page).toBe("2");
  // Moving the slide to the front turns its page number from 2 into 1, and that difference alone
  // is enough to have the picture redrawn.
  controller.store.apply([{ op: "moveSlide", slideId: slide.id, index: 0 }]);
  await expect.poll(page).toBe("1");
});
