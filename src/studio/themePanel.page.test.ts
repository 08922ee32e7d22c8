/*
 * Checks the theme panel against a real controller and deck store: what is typed or picked in its
 * fields must reach the deck's theme, the elements that follow it and the undo history. Each test
 * starts with an open panel and a deck of one slide holding one line. Fields are found by their
 * `aria-label`, so renaming a label breaks these tests.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { archetypeStarter } from "../composition/archetypes/newSlides";
import { SLIDE_ARCHETYPES } from "../composition/archetypes/slideArchetypes";
import { DeckStore } from "../deck/deckStore";
import { DEFAULT_THEME, newDeck, newSlide } from "../deck/model/factories";
import { accentTint } from "../deck/themeOps";
import { newShapeElement } from "./elements/elementFactories";
import { StudioController } from "./studioController";
import { mountThemePanel, type ThemePanel } from "./themePanel";

let controller: StudioController;
let panel: ThemePanel;
const control = <Control extends HTMLElement = HTMLInputElement>(label: string) =>
  controller.root.querySelector<Control>(`[aria-label="${label}"]`)!;
const theme = () => controller.deck.theme;

beforeEach(() => {
  const root = document.body.appendChild(document.createElement("div"));
  const line = newShapeElement("line", DEFAULT_THEME, { x: 0, y: 0, w: 50, h: 2 });
  const deck = newDeck({ slides: [newSlide({ elements: [line] })] });
  // A font the panel doesn't list by itself, for the test of the font menu.
  deck.theme.fontHeading = "Aptos";
  controller = new StudioController(root, new DeckStore(deck));
  panel = mountThemePanel(controller, root);
  panel.toggle();
});
afterEach(() => controller.root.remove());

/**
 * Imitates a colour picker: an `input` event for each colour passed over, then a single `change`
 * on release, which ends the undo step.
 */
const drag = (...colors: string[]) => {
  const input = control("Accent");
  for (const color of colors) {
    input.value = color;
    input.dispatchEvent(new Event("input"));
  }
  input.dispatchEvent(new Event("change"));
};

test("a drag through colours is one step, and only what had the old colour follows", () => {
  const before = controller.deck;
  // The first colour equals the theme's muted one. Were each move to recolour whatever matches the
  // accent of that moment, muted would be caught here and dragged on to red and green.
  drag("#64748b", "#ff0000", "#00aa00");
  drag("#0000aa");
  expect(theme().colors.muted).toBe("#64748b");
  expect(controller.slide()?.elements[0]).toMatchObject({ stroke: "#0000aa" });
  controller.undo();
  expect(theme().colors.accent).toBe("#00aa00");
  expect(control("Accent").value).toBe("#00aa00");
  controller.undo();
  // `toBe` asks for the very same deck object, so two drags must have left exactly two steps.
  expect(controller.deck).toBe(before);
});

test("sizes out of range are refused; a font from elsewhere is offered first", async () => {
  const size = control("Title size");
  // 50 is refused and the size stays 21; 20.4 is rounded to 20. The field must show the applied
  // number as well.
  for (const [typed, applied] of [
    ["50", 21],
    ["20.4", 20],
  ] as const) {
    await userEvent.fill(size, typed);
    // Leaving the field is what fires its `change`.
    await userEvent.tab();
    expect([theme().titleSize, size.value]).toEqual([applied, String(applied)]);
  }
  const fonts = control<HTMLSelectElement>("Heading font");
  expect([fonts.value, fonts.options[0].value]).toEqual(["Aptos", "Aptos"]);
});

test("another deck closes the panel and gets nothing that was typed for the one before", async () => {
  // The field isn't left, so its change is still pending when the deck is swapped.
  await userEvent.type(control("Footer text"), "Confidential");
  controller.setStore(new DeckStore(newDeck()));
  expect(panel.isOpen()).toBe(false);
  expect(theme().footer).toBe("");
});

test("undo reaches the deck from a field whose change was made", async () => {
  const before = controller.deck;
  await userEvent.fill(control("Title size"), "30");
  // Enter makes the change but keeps the focus in the field, so the Ctrl+Z below is pressed there
  // and must still undo the deck's step.
  await userEvent.keyboard("{Enter}");
  expect(theme().titleSize).toBe(30);
  await userEvent.keyboard("{Control>}z{/Control}");
  expect(controller.deck).toBe(before);
  expect(control("Title size").value).toBe(String(before.theme.titleSize));
});

test("the pale cards of a layout follow a new accent", () => {
  // One slide for every archetype, built with the old accent, so that the pale fills of all
  // layouts are put to the test.
  const slides = SLIDE_ARCHETYPES.map(({ id }) => archetypeStarter(id, theme()));
  controller.store.apply(slides.map((slide) => ({ op: "addSlide", slide })));
  drag("#ea580c");
  const fills = controller.deck.slides
    .flatMap(({ elements }) => elements)
    .map((one) => one.kind === "shape" && one.fill);
  // The pale fills are tints computed from the accent, not the accent itself, so they have to be
  // matched and replaced separately. Elements other than shapes give `false` in `fills`, which
  // affects neither check.
  expect(fills).toContain(accentTint("#ea580c"));
  expect(fills).not.toContain(accentTint(DEFAULT_THEME.colors.accent));
});
