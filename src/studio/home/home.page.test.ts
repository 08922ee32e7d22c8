/*
 * Tests Home in a real browser, with the whole Studio mounted on a simulated cloud server. `start`
 * fills the server, connects a device to it, binds the deck storage and only then mounts, so the
 * decks are known when Home appears. The tests then act through accessible names and keys, and
 * poll wherever a result arrives later. The cleanup after each test disposes the Studio before it
 * empties the page and the local storage.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { newDeck, newSlide } from "../../deck/model/factories";
import { deckBrief } from "../../deck/model/slideReads";
import { bindDeckCloud, listDecks } from "../../deck/storage/deckStorage";
import { ensureActiveStyle, styleStore } from "../../deck/storage/styleStore";
import type { CloudStore } from "../../platform/cloud/syncTypes";
import { getAgentModel, getStudioSettings } from "../../platform/userState";
import { CloudServer } from "../../testing/cloudServer";
import { table } from "../../testing/slideElements";
import { element } from "../../ui/element";
import { relativeTimeLabel } from "../relativeTime";
import { mountStudio, type StudioMountOptions } from "../shell/mountStudio";
import type { StudioApi } from "../shell/studioApi";
import type { StyleLearning } from "./homeHost";

let studio: StudioApi | undefined;
let server: CloudServer;
let cloud: CloudStore;

/**
 * Writes straight to the server, past the device, so a deck stored after the start looks like one
 * from elsewhere. The title is repeated in the slide's table, which lets a test recognise the
 * cover.
 */
function storeDeck(title: string, minutesAgo: number) {
  const updatedAt = new Date(Date.now() - minutesAgo * 60_000).toISOString();
  const slides = [newSlide({ elements: [table("t", [40, 40, 400, 80], [[`Cover of ${title}`]])] })];
  const deck = newDeck({ title, updatedAt, slides });
  server.put("deck", deck.id, { deck, title });
}

/** The first title is the newest deck, which is open under Home. */
async function start(titles: string[] = [], options: StudioMountOptions = {}): Promise<StudioApi> {
  server = new CloudServer();
  // The decks are 5, 6, 7 and so on minutes old, so the list order, newest first, equals the order
  // of `titles`.
  for (const [i, title] of titles.entries()) storeDeck(title, 5 + i);
  cloud = server.device();
  bindDeckCloud(cloud);
  await cloud.ready();
  studio = mountStudio(document.body.appendChild(document.createElement("div")), options);
  return studio;
}

beforeEach(() => page.viewport(1300, 900));
afterEach(() => {
  studio?.dispose();
  studio = undefined;
  vi.unstubAllGlobals();
  document.body.replaceChildren();
  localStorage.clear();
});

const overlay = () => document.querySelector<HTMLElement>(".pvs-hm")!;
/**
 * Takes the last match, as a name may occur more than once on the page; `exact` keeps longer names
 * out.
 */
const press = (name: string) => userEvent.click(page.getByRole("button", { name, exact: true }).last());
const card = (name: string) => page.getByRole("group", { name, exact: true });
/**
 * Reads the cards in document order and leaves out those that the search has hidden.
 */
const titles = () =>
  [...document.querySelectorAll(".pvs-hm-deck:not([hidden])")].map(({ ariaLabel }) => ariaLabel);
/**
 * Polls, because Home fades out before it is hidden.
 */
const isClosed = () => expect.poll(() => overlay().hidden).toBe(true);

async function choose(title: string, action: string) {
  await userEvent.click(card(title), { button: "right" });
  await userEvent.click(page.getByRole("menuitem", { name: action }));
}

test("a deck is found and opened; while Home covers it, keys leave its slide alone", async () => {
  const api = await start(["Plan", "Board review"]);
  // The text is the cover, the title and the details run together, without spaces between the
  // elements.
  await expect.element(card("Plan")).toHaveTextContent("Cover of PlanPlan1 slide · 5 min ago");
  await userEvent.fill(page.getByLabelText("Search decks"), "none");
  await expect.element(page.getByText("No matches")).toBeVisible();
  // The spaces and capitals check that the search ignores both.
  await userEvent.fill(page.getByLabelText("Search decks"), " BOARD ");
  expect(titles()).toEqual(["Board review"]);
  await userEvent.click(card("Board review"));
  await isClosed();
  expect(document.querySelector(".pvs-surface")?.textContent).toContain("Cover of Board review");

  // Selects everything on the slide, then brings Home back. The search still applies there, so
  // only one card is listed.
  await userEvent.keyboard("{Control>}a{/Control}{Control>}{Shift>}h{/Shift}{/Control}");
  expect([api.selectedElementIds(), titles()]).toEqual([["t"], ["Board review"]]);
  await press("Settings");
  // The table is still selected under Home, so a Delete that got through would remove it.
  await userEvent.keyboard("{Delete}");
  expect(api.store.deck.slides[0].elements).toHaveLength(1);
});

test("many decks are all listed once the first have been painted", async () => {
  const stored = Array.from({ length: 45 }, (_, i) => `Deck ${i}`);
  await start(stored);
  // Right after the start only part of the 45 cards exists; the rest has to follow without any
  // user action.
  expect(titles().length).toBeLessThan(stored.length);
  await expect.poll(titles).toEqual(stored);
});

test("decks are renamed and duplicated, open or not; Escape and an empty name rename nothing", async () => {
  const api = await start(["Plan", "Budget"]);
  // Escape drops "Lost", Delete empties the preselected name, and only the third round renames,
  // with its spaces trimmed. Each round looks the card up as "Plan", so it fails if an earlier one
  // has renamed it.
  for (const keys of ["Lost{Escape}", "{Delete}{Enter}", " Plan 2 {Enter}"]) {
    await choose("Plan", "Rename");
    await userEvent.keyboard(keys);
  }
  await choose("Budget", "Rename");
  // Tab leaves the field, which saves like Enter.
  await userEvent.keyboard("Costs{Tab}");
  // A rename counts as a change, so the deck renamed last comes first.
  await expect.poll(titles).toEqual(["Costs", "Plan 2"]);
  await choose("Plan 2", "Duplicate");
  await expect.poll(titles).toEqual(["Plan 2 copy", "Costs", "Plan 2"]);
  // "Plan" is the open deck, so its new name must reach the editor's store too, while Home stays
  // open.
  expect([api.store.deck.title, overlay().hidden]).toEqual(["Plan 2", false]);
});

test("the open deck is deleted and brought back with its last edit, also after a visit elsewhere", async () => {
  const api = await start(["Plan"]);
  // This edit is made just before the deletion; the two slides expected at the end show that it
  // wasn't lost.
  api.store.apply([{ op: "addSlide", slide: newSlide() }]);
  await choose("Plan", "Delete");
  await expect.element(page.getByText("No decks yet")).toBeVisible();
  // Deleting the open deck leaves a blank one in the editor.
  expect(api.store.deck.title).toBe("Untitled deck");
  // Under the pointer it stays until a busy machine has shown the settings.
  document.querySelector(".pv-snackbar")?.dispatchEvent(new PointerEvent("pointerenter"));
  await press("Settings");
  await press("Home");
  await userEvent.click(page.elementLocator(document.querySelector(".pv-snackbars")!).getByText("Undo"));
  await expect.poll(titles).toEqual(["Plan"]);
  await userEvent.click(card("Plan"));
  expect([api.store.deck.slides.length, listDecks().length]).toEqual([2, 1]);
});

test("a deck from another device appears without interrupting the brief, which then starts the deck builder", async () => {
  const api = await start();
  // Enter on a blank brief submits nothing and adds no line break. The leading space is trimmed at
  // the end.
  await userEvent.keyboard(" {Enter}Fleet");
  storeDeck("From the laptop", 0);
  await cloud.pull();
  await expect.poll(titles).toEqual(["From the laptop"]);
  // Typed without another click: the new card mustn't have taken the caret from the composer.
  // Shift+Enter adds the line break that the brief is expected to contain.
  await userEvent.keyboard("{Shift>}{Enter}{/Shift}costs");
  await press("Settings");
  // The page is left and shown again, and both the unsent text and the caret have to be back for
  // Enter to submit.
  await press("Home");
  await userEvent.keyboard("{Enter}");
  await isClosed();
  expect([api.store.deck.mode, deckBrief(api.store.deck)]).toEqual(["flow", "Fleet\ncosts"]);
});

test("an account whose decks can't be asked for isn't told that it has none", async () => {
  server = new CloudServer();
  // Down before the device connects, so it never gets a list of decks to show.
  server.isUp = false;
  storeDeck("Plan", 5);
  cloud = server.device();
  bindDeckCloud(cloud);
  await cloud.ready();
  studio = mountStudio(document.body.appendChild(document.createElement("div")));
  await expect.element(page.getByText("Your decks can't be read now")).toBeVisible();
  // Nothing here asks for the decks again; Home has to recover by itself.
  server.isUp = true;
  await expect.poll(titles).toEqual(["Plan"]);
  await expect.element(page.getByText("Your decks can't be read now")).not.toBeInTheDocument();
});

test("a deck template of the active style is a tile with its first slides", async () => {
  const api = await start();
  const style = await ensureActiveStyle();
  const slide = newSlide({ elements: [table("t", [0, 0, 99, 99])] });
  // Four slides in the sequence, but the tile shows three of them, while the new deck gets all
  // four.
  const sequence = Array.from({ length: 4 }, () => ({ templateId: "s", purpose: "" }));
  // The name contains characters that are special in HTML and has to appear as plain text.
  await styleStore().put({
    ...style,
    slideTemplates: [
      { id: "s", name: "", usage: "", archetype: "custom", grid: "", referenceIds: [], slide },
    ],
    deckTemplates: [{ id: "d", name: "Q&A <pack>", usage: "", sections: [], sequence }],
  });
  await expect.poll(() => document.querySelectorAll(".is-fan .pvs-thumb")).toHaveLength(3);
  await press("New Q&A <pack>");
  expect([api.store.deck.title, api.store.deck.slides.length]).toEqual(["Q&A <pack>", 4]);
  await styleStore().put(style);
});

test("settings are stored; the model is Claude's alone", async () => {
  const setOpenAtLogin = vi.fn(async () => undefined);
  await start();
  // Set before Settings is opened, so that the page finds the desktop functions. The switch starts
  // as on, and the click therefore sends false.
  vi.stubGlobal("plovintaDesktop", { relay: { getOpenAtLogin: async () => true, setOpenAtLogin } });
  await press("Settings");
  await press("Opus");
  await press("Codex");
  // The model choice is gone while Codex is selected, yet the one made for Claude stays stored, as
  // the last check shows.
  expect(page.getByRole("button", { name: "Opus" }).elements()).toEqual([]);
  await userEvent.selectOptions(page.getByLabelText("Default font"), "Georgia");
  await userEvent.fill(page.getByLabelText("Default accent"), "#112233");
  await userEvent.click(page.getByRole("switch", { name: "Open at login" }));
  expect([getAgentModel("claude"), getStudioSettings(), setOpenAtLogin.mock.calls]).toEqual([
    "opus",
    { font: "Georgia", accent: "#112233" },
    [[false]],
  ]);
});

test("Home stays open when it is asked for while fading out, and its sidebar key works only then", async () => {
  const api = await start();
  const dispose = vi.fn();
  api.setRelaySetupMount(() => ({ dispose }));
  // The tile starts to close Home, and the next line asks for it again while it is still on its
  // way out.
  overlay().querySelector<HTMLElement>(".pvs-hm-tile")?.click();
  api.openRelaySetup();
  // Gives the interrupted fade time to do harm, if it were still running.
  await new Promise((resolve) => setTimeout(resolve, 300));
  await userEvent.keyboard("{Control>}\\{/Control}");
  await press("Home");
  await press("Blank slide");
  await isClosed();
  await userEvent.keyboard("{Control>}\\{/Control}");
  // The sidebar key was pressed once with Home open and once after it closed. The stored "1" is
  // the first press; a second toggle would have changed it. The relay setup is disposed once.
  expect([localStorage.getItem("pvs:nav:collapsed"), dispose.mock.calls.length]).toEqual(["1", 1]);
});

test("style learning is loaded after Home has appeared, and leads a new user to Setup once", async () => {
  const stylesPage = { el: element("div", "", "All styles"), show: vi.fn(), leave: vi.fn() };
  const learning: StyleLearning = {
    mountStylesPage: () => stylesPage,
    mountOnboarding(container, host) {
      container.appendChild(element("button", "", "Leave setup")).addEventListener("click", host.exit);
      return { dispose: vi.fn() };
    },
    mountSetupBanner: () => ({ el: element("p", "", "Finish setup"), dispose: vi.fn() }),
    reopenOnboarding: vi.fn(),
    // Not settled, so the start leads to the onboarding instead of staying on Home.
    isOnboardingSettled: () => false,
    isStyleAnalysisActive: () => false,
  };
  const loadLearning = vi.fn(async () => learning);
  await start([], { loadLearning });
  // `start` has already mounted Home here, and the loading must not have begun with it.
  expect(loadLearning).not.toHaveBeenCalled();
  await press("Leave setup");
  await expect.element(page.getByText("Finish setup")).toBeVisible();

  // The first deck without a brief leads to the company profile.
  await press("Build a deck");
  await expect.element(page.getByText("All styles")).toBeVisible();
  // The styles page is shown once, for the active style.
  expect(stylesPage.show.mock.calls).toEqual([[styleStore().activeId()]]);
  await press("Setup");
  // One visit to Setup leaves the styles page once and reopens the onboarding once, and all of it
  // took a single load.
  expect(
    [stylesPage.leave, learning.reopenOnboarding, loadLearning].map(
      (each) => vi.mocked(each).mock.calls.length,
    ),
  ).toEqual([1, 1, 1]);
});

// Labels are rounded: 100 seconds are 1.67 minutes and give 2, and 90 minutes give 2 hours. After
// 48 hours the date is shown instead.
test.each([
  [30, "Just now"],
  [100, "2 min ago"],
  [90 * 60, "2 h ago"],
  [48 * 3600, new Date(2030, 0, 8).toLocaleDateString(undefined, { month: "short", day: "numeric" })],
])("%i seconds ago is %s", (seconds, label) => {
  // A fixed noon keeps the date independent of the day of the run; 48 hours earlier is 8 January.
  const now = new Date(2030, 0, 10, 12).getTime();
  expect(relativeTimeLabel(new Date(now - seconds * 1000).toISOString(), now)).toBe(label);
});

test("Enter on a card gives the keyboard to the slide, and doesn't edit the text that is selected there", async () => {
  const api = await start(["Plan"], { home: false });
  const words = {
    kind: "text",
    role: "body",
    text: "Margins",
    style: {},
    x: 40,
    y: 200,
    w: 400,
    h: 60,
  } as const;
  const slideId = api.store.deck.slides[0].id;
  api.store.apply([{ op: "setElements", slideId, elements: [{ ...words, id: "words" }] }]);
  // The new text is selected on the slide before Home covers it, so an Enter that reached the
  // slide would start editing it.
  await userEvent.keyboard("{Control>}a{/Control}{Control>}{Shift>}h{/Shift}{/Control}");
  card("Plan").element().focus();
  await userEvent.keyboard("{Enter}");
  await isClosed();
  expect(api.selectedElementIds()).toEqual(["words"]);
  // The focus has left the card for the slide's own keyboard field.
  expect(document.activeElement).toHaveClass("pvs-field");
});
