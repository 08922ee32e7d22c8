/*
 * Checks how decks are saved, listed, copied, deleted and moved to an account, mostly through the
 * functions of deckStorage. Before each test a device without a user is bound, so decks go to
 * localStorage until a test calls `signedIn`, which binds a device of the user "me" instead. Tests
 * write rows and blobs straight into `server` to play another device, then read the outcome
 * through the same functions that the app uses. The maps in deckImages outlive a single test, so
 * tests that need a picture nobody has loaded yet use a hash of their own.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { createMemoryCache } from "../../platform/cloud/localCache";
import type { CloudStore } from "../../platform/cloud/syncTypes";
import { CloudServer } from "../../testing/cloudServer";
import { newDeck, newSlide } from "../model/factories";
import { newStorylineSlide } from "../model/planningSlides";
import type { Deck, ImageElement } from "../model/schemas";
import { conflictTitle } from "./cloudDecks";
import { migrateLocalDecks } from "./deckMigration";
import {
  bindDeckCloud,
  type DeckFork,
  deckExists,
  deleteDeck,
  duplicateDeck,
  lastDeckId,
  listDecks,
  loadDeckCover,
  loadDeckRecord,
  onDeckFork,
  onDecksChanged,
  rememberLastDeck,
  saveDeckRecord,
} from "./deckStorage";

let server: CloudServer;

/**
 * The binding replaces the signed-out one, so decks saved earlier in the same test stay behind in
 * localStorage. A test passes its own cache to make this device's storage fail.
 */
async function signedIn(cache = createMemoryCache()): Promise<CloudStore> {
  const cloud = server.device("me", cache);
  bindDeckCloud(cloud);
  await cloud.ready();
  return cloud;
}

/**
 * The time changes with the title because versions are told apart by `updatedAt`: "Mine" gets
 * "Mine time", which no earlier save has put into a basis.
 */
const titled = (deck: Deck, title: string): Deck => ({ ...deck, title, updatedAt: `${title} time` });
/**
 * A single letter becomes 3000 bytes, so 4000 base64 characters, which is long enough to be stored
 * apart from the deck. The same letter gives the same picture, another letter a different one.
 */
const picture = (mark: string): string => `data:image/png;base64,${btoa(mark.padEnd(3000, mark))}`;
const deckWith = (src: string): Deck => {
  const image: ImageElement = { kind: "image", id: "i", x: 0, y: 0, w: 9, h: 9, fit: "cover", src };
  return newDeck({ slides: [newSlide({ elements: [image] })] });
};
const pictureOf = (id: string) => {
  const element = loadDeckRecord(id)?.deck.slides[0]?.elements[0];
  return element?.kind === "image" ? element.src : undefined;
};
/**
 * The order follows `updatedAt`, newest first, so tests with several decks sort the titles before
 * they compare them.
 */
const titles = () => listDecks().map(({ title }) => title);

beforeEach(async () => {
  localStorage.clear();
  server = new CloudServer();
  bindDeckCloud(server.device(null));
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
});

// Runs once with localStorage and once with the cloud store, since `loadDeckCover` reads each
// through a different loader.
test.each([false, true])(
  "the slide with the brief is neither counted nor a deck's cover (signed in: %s)",
  async (hasCloud) => {
    if (hasCloud) await signedIn();
    const deck = newDeck();
    const brief = newStorylineSlide(deck.theme, {}, "A deck on sales");
    const slides = [brief, newSlide({ id: "first" }), newSlide()];
    await saveDeckRecord({ deck: { ...deck, slides }, versions: [] });
    // Three slides are stored with the brief in front: two count, and the cover is the second one.
    expect([listDecks()[0].slides, loadDeckCover(deck.id)?.slide.id]).toEqual([2, "first"]);
    // A deck whose planning has just begun has nothing else to show.
    await saveDeckRecord({ deck: { ...deck, mode: "flow", slides: [brief] }, versions: [] });
    // Without the brief no slide is left, so the count is 0 and the cover falls back to the first
    // visible slide.
    expect([listDecks()[0].slides, loadDeckCover(deck.id)?.slide.id]).toEqual([0, brief.id]);
  },
);

describe("decks of this page", () => {
  test("a picture is stored once for all decks, and one that is lost doesn't make its deck unreadable", async () => {
    const [one, other] = [deckWith(picture("p")), deckWith(picture("p"))];
    for (const deck of [one, other]) await saveDeckRecord({ deck, versions: [] });
    const images = Object.keys(localStorage).filter((key) => key.startsWith("pvs:img:"));
    expect([images.length, pictureOf(one.id)]).toEqual([1, picture("p")]);
    // Both decks refer to this one entry. Without it the other deck still loads, with the bare
    // reference as its picture's address.
    localStorage.removeItem(images[0]!);
    expect(pictureOf(other.id)).toMatch(/^pv-img:/);
  });

  // The sizes decide the outcome: three versions of 1 million characters, 0.6 million of unused
  // picture and 2.3 million of foreign data make 5.9 million. Without the picture 5.3 million
  // remain, still too many for a limit of about 5.2 million; without v1 it is 4.3 million, which
  // fits. Changing one size can change which versions survive.
  test("a full storage gives up unused pictures, then old versions one by one, and never pretends", async () => {
    const deck = deckWith("x");
    const versions = ["v1", "v2", "v3"].map((id) => ({
      id,
      label: id,
      at: id,
      deck: { ...deck, title: id.repeat(5e5) },
    }));
    localStorage.setItem("pvs:img:v1:abc-3000", "unused".repeat(1e5));
    localStorage.setItem("other", "o".repeat(2.3e6));
    const lostVersions = vi.fn();
    expect(await saveDeckRecord({ deck, versions }, { lostVersions })).toBe(true);
    expect(localStorage.getItem("pvs:img:v1:abc-3000")).toBeNull();
    expect(loadDeckRecord(deck.id)?.versions.map(({ id }) => id)).toEqual(["v2", "v3"]);
    expect(lostVersions.mock.calls).toEqual([[1]]);
    // This title alone exceeds the limit, so nothing that could be given up would help. The save
    // must resolve to false and leave the deck stored before as it was.
    expect(await saveDeckRecord({ deck: titled(deck, "t".repeat(6e6)), versions: [] })).toBe(false);
    expect(loadDeckRecord(deck.id)?.deck.title).toBe("Untitled deck");
  });

  test("a copy stands beside its deck, which stays the one to reopen; a deleted deck can be put back", async () => {
    const deck = titled(newDeck(), "Plan");
    await saveDeckRecord({ deck, versions: [] });
    // `duplicateDeck` stores the copy without calling `rememberLastDeck`, which is why the
    // original is still the one to reopen.
    await duplicateDeck(deck.id);
    expect([titles().sort(), lastDeckId()]).toEqual([["Plan", "Plan copy"], deck.id]);
    const undo = deleteDeck(deck.id);
    // The remembered id is no longer listed, so `lastDeckId` falls back to the newest deck that is
    // left.
    expect([titles(), lastDeckId() === deck.id]).toEqual([["Plan copy"], false]);
    undo();
    expect(loadDeckRecord(deck.id)?.deck).toEqual(deck);
  });

  test("decks are found again when their index is damaged", async () => {
    await saveDeckRecord({ deck: titled(newDeck(), "Plan"), versions: [] });
    // A lone brace isn't valid JSON, so the list has to be rebuilt from the entries of the decks
    // themselves.
    localStorage.setItem("pvs:decks:v1", "{");
    expect(titles()).toEqual(["Plan"]);
  });
});

describe("decks in the cloud", () => {
  test("pictures go apart, once, and one that arrives late is told", async () => {
    const cloud = await signedIn();
    const deck = deckWith(picture("a"));
    expect(await saveDeckRecord({ deck, versions: [] })).toBe(true);
    // Saving only stores the deck on this device; the rows of the server can be checked once the
    // flush has sent it.
    await cloud.flush();
    const text = JSON.stringify(server.rows.get(`deck/${deck.id}`)?.data);
    expect([text.includes("data:image"), server.blobs.size]).toEqual([false, 1]);

    const hash = "0".repeat(64);
    server.put("deck", "late", { deck: { ...deckWith(`pv-blob:${hash}`), id: "late" }, title: "Late" });
    const heard = vi.fn();
    const stop = onDecksChanged(heard);
    // The blob isn't on the server yet, so the deck is readable but holds the reference.
    expect(pictureOf("late")).toBe(`pv-blob:${hash}`);
    server.blobs.set(`me/${hash}`, new Blob([new Uint8Array([137, 80, 1])]));
    // An attempt that comes too early is repeated after 1000 * 2 ** 0 = 1000 ms, so the poll needs
    // more than its default of one second.
    await expect.poll(() => heard.mock.calls, { timeout: 3000 }).toEqual([["late"]]);
    // The blob has no media type; its first bytes, 137 and 80, make it a PNG. The three bytes 137,
    // 80, 1 are "iVAB" in base64.
    expect(pictureOf("late")).toBe("data:image/png;base64,iVAB");
    stop();
  });

  // A photo gets a small copy behind a `blob:` address, while a drawing takes the path of
  // `awaitImage` and arrives as a data URL. The bytes of "<svg/>" match no known signature, so its
  // type falls through to SVG.
  test.each([
    ["photo", "\x89PNG cover", /^blob:/, /^data:image\/png/],
    ["drawing", "<svg/>", /^data:image\/svg/, /^data:image\/svg/],
  ])("a %s on a cover is told, and the deck itself holds its bytes", async (kind, bytes, shown, held) => {
    await signedIn();
    const hash = (kind === "photo" ? "a" : "b").repeat(64);
    // Each character becomes one byte, so "\x89P" turns into 137 and 80.
    server.blobs.set(`me/${hash}`, new Blob([Uint8Array.from(bytes, (each) => each.charCodeAt(0))]));
    server.put("deck", kind, { deck: { ...deckWith(`pv-blob:${hash}`), id: kind }, title: kind });
    const coverPicture = () => {
      const element = loadDeckCover(kind)?.slide.elements[0];
      return element?.kind === "image" && element.src;
    };
    const heard = vi.fn();
    const stop = onDecksChanged(heard);
    expect(coverPicture()).toBe(`pv-blob:${hash}`);
    await expect.poll(() => heard.mock.calls).toEqual([[kind]]);
    expect(coverPicture()).toMatch(shown);
    // `loadDeckRecord` doesn't use the addresses of covers, so the photo may have to be read again
    // in full; until then this gives the reference.
    await expect.poll(() => pictureOf(kind)).toMatch(held);
    stop();
  });

  test("an unchanged deck isn't written again", async () => {
    const cloud = await signedIn();
    const deck = deckWith(picture("b"));
    await saveDeckRecord({ deck, versions: [] });
    await cloud.flush();
    // The clone is equal but shares no object with the saved deck, so the comparison has to go by
    // content.
    await saveDeckRecord({ deck: structuredClone(deck), versions: [] });
    expect(cloud.pending()).toBe(0);
  });

  test.each([
    ["changed", false, ["Mine (conflicted copy)", "Theirs"]],
    ["deleted", true, ["Mine (conflicted copy)"]],
  ])(
    "an open deck that was %s elsewhere goes on as a copy, if it has edits of its own",
    async (_how, isDeleted, expected) => {
      const cloud = await signedIn();
      const deck = newDeck();
      // All saves of the open deck share this set. "Theirs time" never gets into it, which marks
      // the server's version as foreign.
      const basis = new Set<string>();
      await saveDeckRecord({ deck, versions: [] }, { basis });
      await cloud.flush();
      const theirs = titled(deck, "Theirs");
      server.put(
        "deck",
        deck.id,
        { deck: theirs, title: "Theirs" },
        { deleted_at: isDeleted ? "2026-01-01" : null },
      );
      await cloud.pull();

      const forks: DeckFork[] = [];
      const stop = onDeckFork((fork) => forks.push(fork));
      // Without edits of its own, the open deck neither forks nor brings a deleted deck back.
      await saveDeckRecord({ deck, versions: [] }, { basis });
      expect([forks, deckExists(deck.id)]).toEqual([[], !isDeleted]);
      await saveDeckRecord({ deck: titled(deck, "Mine"), versions: [] }, { basis });
      expect(forks).toMatchObject([{ id: deck.id, title: "Mine (conflicted copy)" }]);
      expect(titles().sort()).toEqual(expected);
      // The new id and title must be in the copy's deck itself, not just in the list.
      expect(loadDeckRecord(forks[0]!.copyId)?.deck).toMatchObject({
        id: forks[0]!.copyId,
        title: forks[0]!.title,
      });
      stop();
    },
  );

  test("a deck that is open when the session ends stays with its account", async () => {
    // The device gets a function instead of a fixed user, so the session can end and resume on the
    // same store.
    let user: string | null = "me";
    const cloud = server.device(() => user);
    bindDeckCloud(cloud);
    await cloud.ready();
    const deck = newDeck();
    await saveDeckRecord({ deck, versions: [] });
    user = null;
    await cloud.pull();
    // `deckCloud` gives nothing now, but `cloudOfDeck` finds the deck in the bound store and not
    // in localStorage, so the edit goes to the account. The list, which reads localStorage while
    // signed out, stays empty.
    expect(await saveDeckRecord({ deck: titled(deck, "Later"), versions: [] })).toBe(true);
    expect(titles()).toEqual([]);
    user = "me";
    await cloud.pull();
    expect(titles()).toEqual(["Later"]);
  });

  // The step from 9 to 10 shows that the number is raised as a whole, not digit by digit.
  test.each([
    ["Plan", "Plan (conflicted copy)"],
    ["Plan (conflicted copy)", "Plan (conflicted copy 2)"],
    ["Plan (conflicted copy 9)", "Plan (conflicted copy 10)"],
  ])("the copy of %s has a title of its own", (title, expected) => {
    expect(conflictTitle(title)).toBe(expected);
  });

  test("a deck that this device couldn't keep is tried again, though it hasn't changed", async () => {
    const cache = createMemoryCache();
    let isFull = true;
    const putDoc = cache.putDoc;
    cache.putDoc = (doc) => (isFull ? Promise.reject(new Error("full")) : putDoc(doc));
    await signedIn(cache);
    server.isUp = false;
    const deck = newDeck();
    const save = () => saveDeckRecord({ deck, versions: [] });
    // The second save has the same content as the first. It must not pass for unchanged and
    // resolve to true, because neither the cache nor the server has the deck.
    expect([await save(), await save()]).toEqual([false, false]);
    isFull = false;
    expect(await save()).toBe(true);
  });
});

describe("decks that were made before signing in", () => {
  // Call it before `signedIn`, or the decks go straight to the cloud.
  async function madeLocally(...decks: Deck[]) {
    for (const deck of decks) await saveDeckRecord({ deck, versions: [] });
  }

  test("move to the cloud; what can't be read stays, and what the cloud has otherwise becomes a copy", async () => {
    const [plan, both, same] = ["Plan", "Both", "Same"].map((title) =>
      titled(deckWith(picture(title[0]!)), title),
    );
    await madeLocally(plan!, both!, same!);
    // The deck lacks nearly all its fields, so it can't be parsed and the migration skips it.
    localStorage.setItem("pvs:deck:v1:broken", '{"deck":{"title":"Broken"}}');
    // Each save remembers its own deck, so "Same" would be the last one; choosing "Plan" shows
    // that the migration carries the choice over.
    rememberLastDeck(plan!.id);
    // "Both" has the same id but other content in the cloud, so it becomes a copy. "Same" is
    // identical there and must not.
    server.put("deck", both!.id, { deck: titled(both!, "Theirs"), title: "Theirs" });
    server.put("deck", same!.id, { deck: same, title: "Same" });
    await signedIn();
    // The titles are read again only when a listener is called, so the test also fails if the
    // migration tells nobody.
    let listed = titles();
    const unsubscribe = onDecksChanged(() => {
      listed = titles();
    });
    await migrateLocalDecks();
    unsubscribe();
    expect(listed.sort()).toEqual(["Both (conflicted copy)", "Plan", "Same", "Theirs"]);
    expect([lastDeckId(), pictureOf(plan!.id)]).toEqual([plan!.id, picture("P")]);
    const left = Object.keys(localStorage).filter((key) => /^pvs:(deck|img):/.test(key));
    expect(left).toEqual(["pvs:deck:v1:broken"]);
  });

  test("stay on this device until the server has them", async () => {
    await madeLocally(titled(newDeck(), "Plan"));
    const cloud = await signedIn();
    server.isUp = false;
    // Awaiting this here would never end: the migration settles only after the local decks are
    // cleaned up, which waits for the server.
    const moving = migrateLocalDecks();
    await expect.poll(titles).toEqual(["Plan"]);
    expect(Object.keys(localStorage).some((key) => key.startsWith("pvs:deck:"))).toBe(true);
    server.isUp = true;
    await cloud.pull();
    await moving;
    expect(Object.keys(localStorage).some((key) => key.startsWith("pvs:deck:"))).toBe(false);
  });
});
