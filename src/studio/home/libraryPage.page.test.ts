/*
 * Drives the mounted studio in a real browser page, as a user would, by pressing buttons and
 * reading what is displayed. Each test gets a newly mounted studio, while the library and the
 * styles sit in stores outside it, so the library is emptied after each test. The page reloads
 * asynchronously after a store changes, which is why many checks poll or wait for an element
 * before the next plain expect reads the document. The last test calls the import function
 * directly and checks its messages and the stored entries.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { libraryEntriesFromDeck } from "../../composition/library/libraryEntry";
import { slideLibrary } from "../../composition/library/slideLibrary";
import { newDeck, newSlide } from "../../deck/model/factories";
import type { SlideElement } from "../../deck/model/schemas";
import { saveDeckRecord } from "../../deck/storage/deckStorage";
import { ensureActiveStyle, styleStore } from "../../deck/storage/styleStore";
import { newStyle } from "../../deck/style/newStyle";
import { exportPptx } from "../../slides/pptxWrite/exportPptx";
import { chart } from "../../testing/slideElements";
import { mountStudio } from "../shell/mountStudio";
import type { StudioApi } from "../shell/studioApi";
import { addPresentations } from "./libraryImport";

const PIXEL = "data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=";
const FRAME = { x: 40, y: 40, w: 400, h: 60 };
/**
 * The role doubles as the element id, so a slide should hold at most one text of each role.
 */
const text = (role: "title" | "bullets" | "footer", words: string): SlideElement => ({
  ...{ kind: "text", id: role, role, text: words, style: {}, ...FRAME },
});
const deckOf = (title: string, ...elements: SlideElement[]) =>
  newDeck({ title, slides: [newSlide({ elements })] });

let studio: StudioApi;

beforeEach(async () => {
  await page.viewport(1300, 900);
  // The style must exist before mounting: the tests count on a "Default" style to which slides are
  // added.
  await ensureActiveStyle();
  studio = mountStudio(document.body.appendChild(document.createElement("div")));
});

afterEach(async () => {
  // The studio is disposed before the library is emptied, so the old page is gone when the entries
  // are removed.
  studio.dispose();
  await slideLibrary().remove((await slideLibrary().list()).map(({ id }) => id));
  document.body.replaceChildren();
});

const press = (name: string) => userEvent.click(page.getByRole("button", { name, exact: true }));
/**
 * Returns a function and not the list, so that expect.poll can query the document afresh on each
 * try.
 */
const texts = (selector: string) => () =>
  [...document.querySelectorAll(selector)].map(({ textContent }) => textContent);
const shown = texts(".pvs-lp-card:not([hidden]) .pvs-hm-deck-title");
const chips = texts(".pvs-lp-chips button");

test("the slides of a stored deck are added, and one gives the open slide its layout", async () => {
  const box: SlideElement = {
    kind: "shape",
    id: "s",
    shape: "rect",
    fill: "#eee",
    stroke: "none",
    strokeWidth: 0,
    text: "12%",
    ...FRAME,
  };
  const logo: SlideElement = { kind: "image", id: "l", src: PIXEL, fit: "cover", layer: "master", ...FRAME };
  const content = [
    logo,
    text("bullets", "Price"),
    text("footer", "Confidential"),
    chart("c", [0, 0, 300, 200]),
    box,
  ];
  // One element of each sort, so the expected list below shows what becomes of each: the title
  // turns into a prompt, bullets and chart into placeholders, while logo and footer keep their
  // content.
  const deck = deckOf("Plan", text("title", "Margins"), ...content);
  deck.slides[0].background = "#102040";
  await saveDeckRecord({ deck, versions: [] });
  await press("Library");
  await expect.element(page.getByText("No reference slides yet")).toBeVisible();
  await press("Add a deck from this app");
  await press("Add slides");
  await expect.element(page.getByText("Added 1 slide to Default").first()).toBeVisible();
  await press("Use in current deck");
  const { status, elements, background } = studio.store.deck.slides[0];
  expect(background).toBe("#102040");
  expect(status).toBe("empty"); // outside the deck flow, a wireframe would stay grey for ever
  expect(elements).toMatchObject([
    { kind: "text", text: "Action title that states the message" },
    { kind: "image", src: PIXEL, layer: "master" },
    { kind: "placeholder", label: "Bullets", tone: "ghost" },
    { kind: "text", text: "Confidential" },
    { kind: "placeholder", intent: "chart", tone: "blue", w: 300 },
    { kind: "shape", fill: "#eee" },
  ]);
  // toMatchObject ignores extra properties, so the loss of the "12%" text needs a check of its
  // own.
  expect(elements[5]).not.toHaveProperty("text");
  await expect.poll(() => document.querySelector(".pvs-hm[hidden]")).not.toBeNull();
});

test("slides are narrowed by style and text; those of a deleted style become unassigned", async () => {
  const brand = newStyle({ name: "Brand" });
  await styleStore().put(brand);
  await slideLibrary().add([
    ...libraryEntriesFromDeck(deckOf("Plan", text("title", "Margins")), "Plan", brand.id),
    ...libraryEntriesFromDeck(
      deckOf("Board", text("title", "Risks")),
      "Board",
      styleStore().activeId() ?? "",
    ),
  ]);
  await press("Library");
  // The texts join label and count: "Brand1" is the Brand chip with one slide.
  await expect.poll(chips).toEqual(["All2", "Default1", "Brand1"]);
  // press() asks for the exact name, but this chip's name also holds its count, so a partial match
  // is used.
  await userEvent.click(page.getByRole("button", { name: "Brand" }));
  expect(shown()).toEqual(["Margins"]);
  await userEvent.fill(page.getByLabelText("Search reference slides"), "board");
  // The search does match the deck "Board", but the Brand filter is still on and that slide
  // belongs to another style.
  await expect.element(page.getByText("No matches")).toBeVisible();
  await styleStore().remove(brand.id);
  await expect.poll(chips).toEqual(["All2", "Default1", "Unassigned1"]);
  // Removing the style resets the filter to All, while the search for "board" stays, so just the
  // Risks slide is left.
  expect(shown()).toEqual(["Risks"]);
  await press("Remove from library");
  // Default stays with a count of 0, since the chip of a style is shown even when it has no
  // slides.
  await expect.poll(chips).toEqual(["All1", "Default0", "Unassigned1"]);
});

test("a file that can't be read doesn't stop the import of the others", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  const presentation = await exportPptx(deckOf("Plan", text("title", "Margins")), { chartPng: vi.fn() });
  const toast = vi.fn();
  await addPresentations(
    [new File(["words"], "notes.pptx"), new File([new Uint8Array(presentation)], "Q3.PPTX")],
    undefined,
    toast,
  );
  // The messages come in the order of the files, and the second file is imported although the
  // first failed.
  expect(toast.mock.calls.flat()).toEqual([
    "This file is not a PowerPoint (.pptx) presentation",
    "Added 1 slide to Unassigned",
  ]);
  expect(await slideLibrary().list()).toMatchObject([{ deckName: "Q3" }]);
});
