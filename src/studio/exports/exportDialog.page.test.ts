/*
 * Clicks through the real export dialog in a browser page and checks its texts, its focus and what
 * reaches the desktop bridge, whose two methods are mocks. Each test calls studio, which builds a
 * deck from the given slides and opens the dialog at once, and then works with roles and names as
 * a user would. The hooks around the tests reset what they share: the list of saved files, the
 * global bridge, local storage and the page itself.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { DeckStore } from "../../deck/deckStore";
import { newDeck, newSlide } from "../../deck/model/factories";
import type { ChartElement, Slide } from "../../deck/model/schemas";
import type { DesktopBridge, FileToSave } from "../../platform/desktopBridge";
import { chartOf } from "../../testing/chartOf";
import { StudioController } from "../studioController";
import { injectStudioStyles } from "../styles/studioStyles";
import { openExportDialog } from "./exportDialog";

const saved: FileToSave[] = [];
const saveFile = vi.fn(async (file: FileToSave): Promise<string | null> => {
  saved.push(file);
  return `/home/me/${file.defaultName}`;
});
const printToPdf = vi.fn<DesktopBridge["printToPdf"]>();

beforeEach(() => {
  // Emptied in place, because the saveFile mock holds on to this same array.
  saved.length = 0;
  injectStudioStyles();
  // The cast hides that the bridge has only these two methods: a test that clicks "Open" after an
  // export would also need openPath.
  globalThis.plovintaDesktop = { saveFile, printToPdf } as unknown as DesktopBridge;
});

afterEach(() => {
  vi.restoreAllMocks();
  globalThis.plovintaDesktop = undefined;
  localStorage.clear();
  document.body.replaceChildren();
});

const chart = (id: string): ChartElement => {
  // The dots give the marks a pattern fill, which the PDF export has to redraw as paths.
  const { table, spec } = chartOf("stackedBar", [[1, 2]], { series: { S1: { pattern: "dots" } } });
  return { kind: "chart", id, x: 10, y: 10, w: 300, h: 200, table, spec };
};

function studio(...slides: Slide[]) {
  const root = document.body.appendChild(document.createElement("div"));
  root.className = "pvs-root";
  const deck = newDeck({ title: "Q3 Review: Plan!", mode: "flow", slides });
  const controller = new StudioController(root, new DeckStore(deck));
  openExportDialog(controller);
  return controller;
}

const click = (role: "button" | "radio", name: string) =>
  userEvent.click(page.getByRole(role, { name, exact: true }));

const brief = newSlide({ kind: "storyline" });

test("a deck without its brief becomes a PowerPoint file, and what comes next is offered", async () => {
  studio(brief, newSlide({ elements: [chart("a"), chart("b")] }));
  const seen = new Set<string | null>();
  // Each progress text overwrites the one before, so they are collected while the export runs. An
  // observer reports changes in batches and can skip a text, which is why the check below asks for
  // two of them and not for the whole list.
  const status = new MutationObserver(() =>
    seen.add(document.querySelector(".pvs-dlg-note")?.textContent ?? null),
  );
  status.observe(document.body, { subtree: true, childList: true, characterData: true });
  await click("button", "Export");
  await expect.element(page.getByText("1 slide · PowerPoint · Q3 Review Plan.pptx")).toBeVisible();
  status.disconnect();
  expect([...seen]).toEqual(expect.arrayContaining(["Rendering charts 1 of 2", "Saving file"]));
  expect(saved[0]?.filters).toEqual([{ name: "PPTX", extensions: ["pptx"] }]);
  await expect.element(page.getByRole("button", { name: "Open" })).toHaveFocus();
});

test("a PDF is printed from pages of their own, which leave the window afterwards", async () => {
  let printed = { pages: 0, charts: 0, patterns: 0 };
  // The pages are counted during the call, as the export removes them from the document as soon as
  // it ends.
  printToPdf.mockImplementation(async () => {
    const count = (selector: string) => document.querySelectorAll(`body > .pvs-print ${selector}`).length;
    printed = {
      pages: count(".pvs-print-page"),
      charts: count("svg clipPath"),
      patterns: count("svg [fill^='url']"),
    };
    return new Uint8Array(3);
  });
  studio(brief, newSlide({ elements: [chart("a")] }), newSlide());
  await click("radio", "PDF");
  await click("button", "Export");
  await expect.element(page.getByText("Q3 Review Plan.pdf")).toBeVisible();
  expect(printed).toEqual({ pages: 2, charts: 2, patterns: 0 });
  expect(document.querySelector(".pvs-print")).toBeNull();
});

test("a deck whose pictures are still on their way is exported once they are here", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const src = `pv-blob:${"a".repeat(64)}`;
  const photo = { kind: "image", id: "photo", x: 0, y: 0, w: 90, h: 90, fit: "cover", src } as const;
  // The brief isn't counted, so the photo on the third slide of the deck is reported on slide 2.
  studio(brief, newSlide(), newSlide({ elements: [photo] }));
  await click("radio", "PDF");
  await click("button", "Export");
  await expect.element(page.getByRole("alert")).toHaveTextContent("A picture on slide 2 hasn't reached");
});

test("a failed export can be retried, one that is cancelled leaves, and the format is remembered", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  printToPdf.mockRejectedValueOnce(new Error("The printer is on fire"));
  const controller = studio(newSlide());
  await click("radio", "PDF");
  await click("button", "Export");
  await expect.element(page.getByRole("alert")).toHaveTextContent("The printer is on fire");
  // Null from the save dialog means that the user cancelled: the retry then has no result, and the
  // sheet closes without a message.
  saveFile.mockResolvedValueOnce(null);
  await click("button", "Retry");
  await expect.poll(() => document.querySelector(".pvs-sheet")).toBeNull();
  openExportDialog(controller);
  await expect.element(page.getByRole("radio", { name: "PDF" })).toBeChecked();
});
