import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { newDeck, newSlide } from "../../deck/model/factories";
import type { Deck } from "../../deck/model/schemas";
import { sticker } from "../../testing/slideElements";
import { mountStudio } from "../shell/mountStudio";
import type { StudioApi } from "../shell/studioApi";
import { deckTypeOptions } from "./deckTypePicker";
import { continueLabel, NO_NOTES_HINT, nextFlowAction } from "./flowLabels";

let studio: StudioApi | undefined;

function mount(fields: Partial<Deck>) {
  const root = document.body.appendChild(document.createElement("div"));
  studio = mountStudio(root, { deck: newDeck(fields), storage: false });
  return studio;
}

beforeEach(() => page.viewport(1300, 800));
afterEach(() => {
  studio?.dispose();
  studio = undefined;
  document.body.replaceChildren();
});

const button = (name: string) => page.getByRole("button", { name, exact: true });
const step = (name: string) => page.getByRole("tab", { name });
const NOTES = [{}, { include: false }, { text: " " }, { resolved: true }].map((fields, i) =>
  sticker({ id: `n${i}`, ...fields }),
);

test.each([
  [{ phase: "storyline", brief: "  " }, "storyline", "Storyline"],
  [{ phase: "storyline", brief: "Fleet" }, "outline", "Outline"],
  [{ phase: "outline" }, "wireframe", "Wireframe"],
  [{ phase: "wireframe" }, "generate", "Generate"],
  [{ phase: "deck" }, "iterate", "Apply notes"],
] as const)("%j continues with %s", (fields, action, label) => {
  expect([nextFlowAction(newDeck(fields)), continueLabel(newDeck(fields))]).toEqual([action, label]);
});

test("the stepper offers the phases reached so far; its badge also counts notes that aren't applied", async () => {
  const { store, onFlowAction } = mount({
    mode: "flow",
    phase: "wireframe",
    slides: [newSlide({ stickers: NOTES })],
  });
  const run = vi.fn();
  onFlowAction(run);
  await userEvent.click(step("Outline"));
  expect(store.deck.phase).toBe("outline");
  await expect.element(step("Wireframe")).toBeEnabled();
  await expect.element(step("Deck")).toBeDisabled();
  expect(document.querySelector(".is-current .pvs-chev-badge")?.textContent).toBe("3");
  await userEvent.click(button("Apply 1 note"));
  await userEvent.click(button("Wireframe"));
  expect(run.mock.calls).toEqual([["iterate"], ["wireframe"]]);
  await userEvent.click(button("Close deck builder"));
  expect([...button("Apply 1 note").elements(), ...step("Outline").elements()]).toEqual([]);
});

test("a finished deck waits for notes; a running step shows its progress and can be stopped", async () => {
  const { onFlowStop, setFlowRun } = mount({ mode: "flow", phase: "deck" });
  const stop = vi.fn();
  onFlowStop(stop);
  await expect.element(button("Apply notes")).toBeDisabled();
  await expect.element(button("Apply notes")).toHaveAttribute("title", NO_NOTES_HINT);
  setFlowRun({ action: "generate", label: "Generating", done: 3, total: 8 });
  await expect.element(button("Generating 3 of 8…")).toBeDisabled();
  await userEvent.click(button("Close deck builder"));
  await userEvent.click(button("Stop"));
  expect(stop).toHaveBeenCalledOnce();
  setFlowRun(null);
  expect(button("Stop").elements()).toEqual([]);
});

test("the deck type is chosen and cleared in a small window, whose bars don't overlap", async () => {
  await page.viewport(900, 600);
  const { store } = mount({ title: "A rather long title for a deck", slides: [newSlide(), newSlide()] });
  await userEvent.click(button("Build a deck"));
  store.apply([{ op: "addSlide", slide: newSlide({ stickers: NOTES }) }]);
  const choose = async (name: string) => {
    await userEvent.click(button("Deck type"));
    await userEvent.click(page.getByRole("menuitem", { name }));
    return store.deck.archetype;
  };
  expect(await choose("Auto")).toBeUndefined();
  expect(await choose("Vendor due diligence")).toBe("vdd");
  const overlaps = (bar: string) => {
    const parts = [...document.querySelectorAll(`${bar} > * > *`)].map((part) =>
      part.getBoundingClientRect(),
    );
    return parts
      .filter(({ width }) => width > 0)
      .some((box, i, all) => box.right > (all[i + 1]?.left ?? 900));
  };
  await expect.poll(() => [overlaps(".pvs-top"), overlaps(".pvs-bottom")]).toEqual([false, false]);
  expect(await choose("Auto")).toBeUndefined();
});

test("a style's deck templates replace the built-in types; a deleted one counts as none", () => {
  const templates = [{ id: "t", name: "M&A <review>" }];
  const shown = (deckTemplateId: string) =>
    deckTypeOptions({ deckTemplateId }, templates).map(({ name, on }) => [name, on]);
  expect(shown("t")).toEqual([
    ["Auto", false],
    ["M&A <review>", true],
  ]);
  expect(shown("gone")[0]).toEqual(["Auto", true]);
});
