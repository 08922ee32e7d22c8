/*
 * Runs the studio's deck lifecycle in a real page against a simulated cloud server, and checks
 * what is stored, shown and said. A test opens a studio, edits through the controller, and lets
 * another device act by putting rows on the server. Opening a second studio stands for a restart,
 * as it closes the first and picks its deck from storage again. The server, controller and
 * lifecycle are shared variables, set anew per test or per opened studio, so the helpers act on
 * the latest one.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { newDeck, newSlide } from "../../deck/model/factories";
import type { Deck } from "../../deck/model/schemas";
import { deckBrief, elementsOfKind } from "../../deck/model/slideReads";
import {
  bindDeckCloud,
  deleteDeck,
  listDecks,
  loadDeckRecord,
  onDecksChanged,
  saveDeckRecord,
} from "../../deck/storage/deckStorage";
import { forgetUnsavedEdits, recoverUnsavedEdits } from "../../deck/storage/unsavedEdits";
import { newStyle } from "../../deck/style/newStyle";
import { createMemoryCache } from "../../platform/cloud/localCache";
import { CloudServer } from "../../testing/cloudServer";
import { newTextElement } from "../elements/elementFactories";
import { StudioController } from "../studioController";
import { type DeckLifecycle, firstDeck, startDeckLifecycle } from "./deckLifecycle";
import { createHomeActions } from "./homeActions";

let server: CloudServer;
let controller: StudioController;
let lifecycle: DeckLifecycle | undefined;
const hooks = { startTextEdit: vi.fn(), openProfile: vi.fn() };

beforeEach(() => {
  localStorage.clear();
  document.body.replaceChildren();
  server = new CloudServer();
  bindDeckCloud(server.device(null));
  vi.clearAllMocks();
});

afterEach(async () => {
  // Saving comes before closing, so that no edit is still waiting for its timer when the next test
  // begins.
  await lifecycle?.saveNow();
  closeStudio();
  await new Promise((resolve) => setTimeout(resolve));
  // Notes of unsaved edits are dropped deck by deck, or a later test that recovers them could
  // bring back a deck of this one.
  await Promise.all(listDecks().map(({ id }) => forgetUnsavedEdits(id)));
});

function closeStudio() {
  lifecycle?.dispose();
  lifecycle = undefined;
}

function openStudio(): DeckLifecycle {
  closeStudio();
  const first = firstDeck();
  // Controller and lifecycle get the same store, so an edit made through one is what the other
  // saves.
  controller = new StudioController(document.body, first.store, first.maxPhase);
  lifecycle = startDeckLifecycle(controller, first, hooks);
  return lifecycle;
}

async function signedIn(deck: Deck, cache = createMemoryCache()) {
  const cloud = server.device("me", cache);
  server.put("deck", deck.id, { deck, title: deck.title });
  bindDeckCloud(cloud);
  // The server's deck must have arrived before the studio opens, since the first deck is chosen at
  // that point.
  await cloud.ready();
  return openStudio();
}

function fillStorage() {
  // The lengths run 4194304, 2097152 and so on down to 1, and each one that still fits is kept,
  // which leaves next to no room.
  for (let length = 2 ** 22; length >= 1; length /= 2) {
    try {
      localStorage.setItem(`full ${length}`, "x".repeat(length));
    } catch {
      // The next one is half as long.
    }
  }
}

const rename = (title: string) => controller.apply([{ op: "setDeck", patch: { title } }]);
/**
 * 50 ms lets storage work finish but stays below the autosave pause of 400 ms, so an edit made
 * just before is noted and not yet saved.
 */
const moment = () => new Promise((resolve) => setTimeout(resolve, 50));
const titles = () => listDecks().map(({ title }) => title);
const said = () => document.querySelector(".pv-snackbar")?.textContent ?? "";
/**
 * The id stays the same, so this replaces the deck; the other updatedAt tells the two states
 * apart.
 */
const theirs = (deck: Deck): Deck => ({ ...deck, title: "Theirs", updatedAt: "2026-03-01" });

test("a new deck is stored once it's edited, and is found again with its versions", async () => {
  openStudio();
  // Longer than the 400 ms pause, so a save would have happened by now if the untouched deck had
  // been scheduled for one.
  await new Promise((resolve) => setTimeout(resolve, 450));
  expect(titles()).toEqual([]);
  rename("Plan");
  await expect.poll(titles).toEqual(["Plan"]);
  openStudio();
  expect([controller.deck.title, controller.store.versions.map(({ label }) => label)]).toEqual([
    "Plan",
    ["Start"],
  ]);
});

test("what was undone before the last save doesn't come back at the next start", async () => {
  const studio = openStudio();
  rename("Plan");
  await studio.saveNow();
  await moment();
  rename("Draft");
  // The undo returns to the state saved last, while the note of unsaved edits still holds Draft.
  // The next save has to drop that note, or the recovery below would bring Draft back.
  controller.undo();
  await studio.saveNow();
  await moment();
  await recoverUnsavedEdits();
  expect(titles()).toEqual(["Plan"]);
});

test("an edit that follows many undone ones is brought back into its deck", async () => {
  const studio = await signedIn(newDeck({ title: "Plan" }));
  const draftCount = 21;
  for (let i = 0; i < draftCount; i++) {
    rename(`Draft ${i}`);
    await studio.saveNow();
  }
  // Takes the deck back to its state before the 21 saved drafts, so the late edit follows from an
  // early state and not from the draft saved last.
  for (let i = 0; i < draftCount; i++) controller.undo();
  await studio.saveNow();
  await moment();
  rename("Late edit");
  // Too short for an autosave, so the late edit can only come back from its note. A single title
  // at the end shows that it went into its deck and not into a copy.
  await moment();
  await recoverUnsavedEdits();
  expect(titles()).toEqual(["Late edit"]);
});

test("another device's change arrives in the open deck; with edits of one's own, one goes on in a copy", async () => {
  const deck = newDeck({ title: "Plan" });
  await signedIn(deck);
  server.put("deck", deck.id, { deck: theirs(deck), title: "Theirs" });
  await expect.poll(() => controller.deck.title).toBe("Theirs");

  // This edit is still unsaved when the next change arrives; the change before it met no edits and
  // simply replaced the open deck.
  rename("Mine");
  server.put("deck", deck.id, { deck: { ...theirs(deck), updatedAt: "2026-04-01" }, title: "Theirs" });
  await expect.poll(titles).toEqual(expect.arrayContaining(["Theirs", "Mine (conflicted copy)"]));
  expect(controller.deck.title).toBe("Mine (conflicted copy)");
  expect(said()).toContain("also changed on another device");
  // The undo history must not lead from the copy back into the deck that now holds the other
  // device's version.
  controller.undo();
  expect(controller.deck.id).not.toBe(deck.id);
});

test("a version that was just restored isn't lost to another device's change", async () => {
  const deck = newDeck({ title: "Plan" });
  const studio = await signedIn(deck);
  const version = await controller.afterEditing((whole) => whole.snapshot("Saved version"));
  rename("Mistake");
  await studio.saveNow();
  await controller.afterEditing((whole) => whole.restore(version!.id));
  // Put without a save after the restore, so the restored state exists only in the open deck. It
  // has the title Plan again, and the copy is named after that.
  server.put("deck", deck.id, { deck: theirs(deck), title: "Theirs" });
  await expect.poll(titles).toEqual(expect.arrayContaining(["Theirs", "Plan (conflicted copy)"]));
});

test("a picture that arrives during a save leaves the edits that are made meanwhile", async () => {
  const cache = createMemoryCache();
  const { putDoc } = cache;
  // Each write to the cache now takes at least 50 ms, which leaves time for an edit while a save
  // is under way.
  cache.putDoc = async (doc) => {
    await moment();
    await putDoc(doc);
  };
  const hash = "1".repeat(64);
  const place = { x: 0, y: 0, w: 9, h: 9 };
  // The picture is referred to by its hash, and the server gets the blob only after the first
  // edit.
  const image = { kind: "image", id: "i", ...place, fit: "cover", src: `pv-blob:${hash}` } as const;
  await signedIn(newDeck({ slides: [newSlide({ elements: [image] })] }), cache);
  const arrived = vi.fn();
  const stop = onDecksChanged(arrived);
  rename("First edit");
  server.blobs.set(`me/${hash}`, new Blob([new Uint8Array([137, 80, 1])]));
  // Yields one task at a time instead of waiting a fixed time, so the second edit comes right
  // after the picture's arrival.
  while (arrived.mock.calls.length === 0) await new Promise((resolve) => setTimeout(resolve));
  rename("Second edit");
  // Two moments, 100 ms together, outlast the delayed write of 50 ms, so its end can't go
  // unnoticed.
  await moment();
  await moment();
  expect(controller.deck.title).toBe("Second edit");
  stop();
});

test("a deck that is deleted elsewhere gives way to a new one", async () => {
  const deck = newDeck({ title: "Plan" });
  await signedIn(deck);
  server.put("deck", deck.id, { deck }, { deleted_at: "2026-03-01" });
  await expect.poll(said).toBe("This deck was deleted on another device");
  // The list is empty although a deck is open, because the new one hasn't been edited.
  expect([controller.deck.title, titles()]).toEqual(["Untitled deck", []]);
});

test("a deck that the user deletes isn't stored again by what was still to be saved", async () => {
  const studio = openStudio();
  rename("Plan");
  await studio.saveNow();
  const { id } = controller.deck;
  // Leaves a save waiting for its pause while the deck is deleted; the 450 ms further down outlast
  // that pause.
  rename("Late edit");
  deleteDeck(id);
  studio.deckDeleted(id);
  await new Promise((resolve) => setTimeout(resolve, 450));
  expect([titles(), controller.deck.title]).toEqual([[], "Untitled deck"]);
});

test("a deck that can't be stored keeps a mark until it can", async () => {
  const studio = openStudio();
  fillStorage();
  rename("Plan");
  await studio.saveNow();
  expect([studio.saveMark.textContent, said()]).toEqual([
    "Not saved",
    "Browser storage is full, this deck is not saved",
  ]);
  // Makes room again; saving by hand then spares the test the 5 seconds until the autosave's own
  // retry.
  localStorage.clear();
  await studio.saveNow();
  expect([studio.saveMark.hidden, titles()]).toEqual([true, ["Plan"]]);
});

test("a style's Undo takes back the style and nothing that came after it", async () => {
  const studio = openStudio();
  const press = () => document.querySelector<HTMLElement>(".pv-snackbar__action")?.click();
  studio.applyStyle(newStyle({ id: "a", name: "Blue" }));
  // The text of the snackbar includes its action button, hence the Undo right after the name.
  expect(said()).toBe("Style: BlueUndo");
  press();
  expect(controller.deck.styleId).not.toBe("a");
  studio.applyStyle(newStyle({ id: "b" }));
  rename("Later");
  // The rename came after the style, so this Undo changes nothing: both the later title and style
  // b remain.
  press();
  expect([controller.deck.title, controller.deck.styleId]).toEqual(["Later", "b"]);
});

test("a style that was corrected since can be applied again", () => {
  const studio = openStudio();
  const style = newStyle({ id: "a" });
  studio.applyStyle(style);
  const { deck } = controller;
  studio.applyStyle(style);
  // The very same object, so applying an unchanged style makes no new deck state.
  expect(controller.deck).toBe(deck);
  const colors = { ...style.theme.colors, text: "#ffffff" };
  // The id is still a, so comparing ids alone would wrongly take this style for the one in force.
  studio.applyStyle({ ...style, theme: { ...style.theme, colors } });
  expect(controller.deck.theme.colors.text).toBe("#ffffff");
});

test("words on a light picture can be read after a dark style was applied", async () => {
  const studio = openStudio();
  const canvas = document.createElement("canvas");
  // A canvas is 300 by 150 by default, so the whole picture becomes white.
  Object.assign(canvas.getContext("2d")!, { fillStyle: "#ffffff" }).fillRect(0, 0, 300, 150);
  const frame = { x: 0, y: 0, w: 960, h: 540 };
  const ground = { ...frame, id: "ground", kind: "image", src: canvas.toDataURL(), fit: "cover" } as const;
  const words = { ...newTextElement(controller.deck.theme, frame), id: "words", text: "Quay 4" };
  const slideId = controller.deck.slides[0].id;
  // Both elements have the same frame, and the words are added last, so they lie on the picture.
  controller.apply([ground, words].map((element) => ({ op: "addElement", slideId, element })));
  const style = newStyle({ id: "dark" });
  Object.assign(style.theme.colors, { background: "#004690", text: "#ffff00" });
  await studio.applyStyle(style);
  expect(controller.deck.styleId).toBe("dark");
  // The style's yellow suits its dark background but not the white picture. The pattern rules out
  // both yellow and white, as each begins with ff.
  expect(elementsOfKind(controller.deck.slides[0].elements, "text")).toMatchObject([
    { style: { color: expect.not.stringMatching(/^#ff/i) } },
  ]);
});

test("an imported presentation is named after its file and stored at once", async () => {
  const studio = openStudio();
  // Stands in for the file dialog: a click on the input picks a file at once and reports the
  // change.
  const input = vi.spyOn(HTMLInputElement.prototype, "click").mockImplementation(function (
    this: HTMLInputElement,
  ) {
    const files = new DataTransfer();
    files.items.add(new File(["x"], "Board review.PPTX"));
    this.files = files.files;
    this.dispatchEvent(new Event("change"));
  });
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  const deck = newDeck({ title: "Imported deck", slides: [newSlide(), newSlide()] });
  await studio.importPresentation(async () => ({ deck, warnings: ["a", "b"] }));
  expect(said()).toBe("Imported 2 slides, 2 warnings");
  expect(controller.deck.title).toBe("Board review");
  // Found without a call to save, and under the id that the imported deck came with.
  expect(loadDeckRecord(deck.id)?.versions[0]?.label).toBe("Imported");
  await studio.importPresentation(() =>
    Promise.reject(new Error("This file is not a PowerPoint (.pptx) presentation")),
  );
  expect([said(), controller.deck.title]).toEqual([
    "This file is not a PowerPoint (.pptx) presentation",
    "Board review",
  ]);

  // The clock is held at 0 and then set to 5000, so the import counts as a long one and shows its
  // progress without real waiting.
  const now = vi.spyOn(performance, "now").mockReturnValue(0);
  const reading = studio.importPresentation(async (_, { onProgress, signal }) => {
    now.mockReturnValue(5000);
    onProgress(1, 40);
    // Two slides are done, so the message speaks of slide 3.
    onProgress(2, 40);
    // Settles only when the signal aborts, which the snackbar's action brings about below.
    await new Promise((_, reject) => signal.addEventListener("abort", () => reject(signal.reason)));
    throw new Error("Not stopped");
  });
  await expect.poll(said).toContain("Importing slide 3 of 40");
  document.querySelector<HTMLElement>(".pv-snackbar__action")?.click();
  // Must resolve, not reject: stopping an import is no error for the caller, and the open deck
  // stays.
  await reading;
  expect(controller.deck.title).toBe("Board review");
  now.mockRestore();
  input.mockRestore();
});

test("a deck flow starts with the profile once, then with a storyline to write", async () => {
  openStudio();
  controller.openDeckFlow();
  expect([hooks.openProfile.mock.calls.length, controller.deck.mode]).toEqual([1, "playground"]);
  // The first call used up the one visit to the profile, a mark kept in the local storage that is
  // cleared before each test. The second call therefore starts the flow.
  controller.openDeckFlow();
  // One slide, because the empty slide of the new deck is removed when the storyline slide is
  // added.
  expect([controller.deck.mode, controller.slide()?.kind, controller.slides().length]).toEqual([
    "flow",
    "storyline",
    1,
  ]);
  // Polled, as the text edit starts on a timer, 80 ms after the slide was added.
  await expect.poll(() => hooks.startTextEdit.mock.calls).toEqual([["notes"]]);
});

test("Home hands a brief to an agent that is ready, else to the deck flow", () => {
  let isReady = false;
  const lifecycle = openStudio();
  const home = createHomeActions({ controller, lifecycle, isAgentReady: () => isReady, leaveHome: vi.fn() });
  const drafts: unknown[] = [];
  controller.chatDraftListeners.add((draft) => drafts.push(draft));
  // A brief skips the visit to the profile, even the first time.
  home.buildDeck("Fleet");
  expect([controller.deck.mode, deckBrief(controller.deck)]).toEqual(["flow", "Fleet"]);
  isReady = true;
  home.buildDeck("Margins");
  expect(controller.deck.mode).toBe("playground");
  // Both briefs reach the chat as drafts, but only the one for a ready agent is marked to be sent.
  expect(drafts).toEqual([{ draft: "Fleet" }, { draft: "Margins", send: true, origin: "home" }]);
});

test("a deck that can't be read stays stored, and the open one stays open", async () => {
  const studio = openStudio();
  await saveDeckRecord({ deck: newDeck({ id: "broken" }), versions: [] });
  // Valid JSON with nothing but an id, so it is the reading of the deck that fails and not the
  // parsing.
  localStorage.setItem("pvs:deck:v1:broken", '{"deck":{"id":"broken"}}');
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  const { id } = controller.deck;
  // The array is evaluated from left to right, so the id and the message are read after the
  // attempt to open.
  expect([studio.openStoredDeck("broken"), controller.deck.id, said()]).toEqual([
    false,
    id,
    "That deck could not be opened",
  ]);
});
