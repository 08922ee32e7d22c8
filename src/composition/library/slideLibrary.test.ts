/*
 * Follows a library entry from its making to its use. Entries are taken from a deck, sent through
 * JSON and parsed again, kept by a library over an in-memory backend, searched, and merged with
 * entries of the server. The tests share one small deck and derive their entries from its only
 * filled slide, changing just the fields that matter to them.
 */
import { expect, test, vi } from "vitest";
import { text } from "../../deck/components/samples";
import { newDeck, newSlide } from "../../deck/model/factories";
import { newStorylineSlide } from "../../deck/model/planningSlides";
import { memoryCollection } from "../../platform/cloud/localCollection";
import { libraryEntriesFromDeck, parseLibraryEntry, type SlideLibraryEntry } from "./libraryEntry";
import { mergeLibraryResults, searchLibrary } from "./librarySearch";
import { SlideLibrary } from "./slideLibrary";

const sticker = {
  id: "n",
  x: 0,
  y: 0,
  text: "Private",
  author: "user",
  include: true,
  resolved: false,
  createdAt: "",
} as const;
const slide = newSlide({
  elements: [text("t", 48, 40, 800, 50, "**Hello**", { role: "title" })],
  stickers: [sticker],
});
/**
 * The empty title leads to the name "Untitled deck". The blank first slide is skipped, so the
 * first entry comes from the slide with the title "Hello".
 */
const deck = newDeck({ title: "", slides: [newSlide(), slide] });
const entry = (id: string, more: Partial<SlideLibraryEntry> = {}) => ({
  ...libraryEntriesFromDeck(deck)[0],
  id,
  ...more,
});
const ids = (entries: readonly SlideLibraryEntry[]) => entries.map(({ id }) => id);

test("a deck gives copies of its filled slides, without their notes and its brief", () => {
  const brief = newStorylineSlide(deck.theme, {}, "A deck on sales");
  const entries = libraryEntriesFromDeck({ ...deck, slides: [brief, ...deck.slides] });
  expect(entries).toMatchObject([{ deckName: "Untitled deck", title: "Hello", slide: { stickers: [] } }]);
  // Checks identity, not content: an entry that shared its elements with the deck would change
  // with it.
  expect(entries[0].slide.elements[0]).not.toBe(slide.elements[0]);
});

test("what style learning adds to an entry comes back from the cloud", () => {
  const learned = entry("a", {
    slideNo: 2,
    deckSlides: 9,
    also: [4],
    agendaCurrent: { 4: "Plan" },
    agendaLook: { dim: { color: "#ffffff", alpha: 0.7 } },
  });
  expect(parseLibraryEntry(JSON.parse(JSON.stringify(learned)))).toEqual(learned);
  expect(() => parseLibraryEntry({ ...learned, slide: {} })).toThrow();
});

test("the library lists the newest first, and tells of changes here and elsewhere but not of failed ones", async () => {
  // The mock records the callback that the library registers in its constructor, so the test can
  // later report a change made elsewhere.
  const backend = { ...memoryCollection<SlideLibraryEntry>(), onChange: vi.fn() };
  const library = new SlideLibrary(backend);
  const listener = vi.fn();
  library.onChange(listener);
  await library.add([entry("old", { addedAt: "2024" }), entry("new", { addedAt: "2026" })]);
  expect(ids(await library.list())).toEqual(["new", "old"]);

  await backend.remove(["new"]);
  // The library has kept its list since the call above. Without this report it would still find
  // the removed entry.
  backend.onChange.mock.calls[0][0]();
  expect(await library.get("new")).toBeUndefined();

  backend.remove = () => Promise.reject(new Error("full"));
  await expect(library.remove(["old"])).rejects.toThrow("full");
  // One call comes from the add and one from the reported change. The failed removal rejects
  // before the library gets to tell its listeners.
  expect(listener).toHaveBeenCalledTimes(2);
});

const entries = [
  entry("body", { title: "Costs", text: "Revenue revenue revenue revenue, prerevenue slides" }),
  entry("title", { title: "Revenue by région", text: "", styleId: "own" }),
  entry("chart", { title: "Bridge", text: "rev", chartTypes: ["waterfall"] }),
];

// The rows fix how words match: "rev" finds only the entry with that very word, while the longer
// "reven" also matches the start of "Revenue". "venue" doesn't match inside a word, and case is
// ignored for accented letters too. "make my slides" returns the first two entries in their given
// order.
test.each([
  ["build a waterfall slide", {}, ["chart"]],
  ["rev", {}, ["chart"]],
  ["reven", {}, ["title", "body"]],
  ["RÉGION", {}, ["title"]],
  ["venue slid", {}, []],
  ["talent by quarter chart", {}, ["title"]],
  ["revenue", { styleId: "own" }, ["title"]],
  ["revenue", { archetype: "kpis" }, []],
  ["make my slides", { limit: 2 }, ["body", "title"]],
])("a search for %s with %o", (query, options, found) => {
  expect(ids(searchLibrary(entries, query, options))).toEqual(found);
});

test("a local slide that says the same as one of the server is left out", () => {
  // The title differs from the server's only in case and spacing, and the text only in case, which
  // still counts as saying the same.
  const local = [entry("same", { title: " sales  PLAN", text: "x" }), entry("other", { title: "Costs" })];
  const merged = mergeLibraryResults([entry("sl:1", { title: "Sales plan", text: "X" })], local);
  expect(merged).toMatchObject([{ id: "sl:1" }, { id: "other", origin: "studio" }]);
});
