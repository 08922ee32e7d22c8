/*
 * Drives the mounted Styles page through its visible controls and checks the outcome in the page,
 * the style store and the host's mocks. One page and one store serve all the tests, and
 * `beforeEach` empties the store between them, while `addStyles`, `openTab` and `choose` bring the
 * page to a starting point. Saving and analysis run in the background, so results that arrive late
 * are awaited with `eventually`, `expectTexts` or `expectStored`. A plain `expect` marks something
 * that must already hold at that moment.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { slideLibrary } from "../../composition/library/slideLibrary";
import { newDeck } from "../../deck/model/factories";
import { styleStore } from "../../deck/storage/styleStore";
import { isInStyle } from "../../deck/style/applyStyle";
import { deckFromStyle, newStyle } from "../../deck/style/newStyle";
import type { Style } from "../../deck/style/styleSchema";
import { HOUSE, houseDeck } from "../../testing/houseDecks";
import {
  controlsNamed,
  dropFiles,
  enabledControl,
  enterText,
  eventually,
  expectTexts,
  pressButton,
  textsOf,
} from "../../testing/pageControls";
import { templateOf } from "../../testing/slideTemplates";
import { pickedDeck } from "../runs/droppedDecks";
import { saveOnboardingDecks } from "../runs/onboardingDecks";
import { queueStyleRuns, setStyleRunPaused } from "../runs/styleRunQueue";
import { setPendingDecks, tabRun } from "../runs/tabRuns";
import { mountStylesPage, type StylesPageHost } from "./stylesPage";
import "../pipeline/learnStyle"; // a run loads it late, which no wait should have to cover

const store = styleStore();
/**
 * Replaced by `applyToDeck` and read afresh by `isDeckInStyle`, so the page sees a deck that
 * really changes when a style is used on it.
 */
let deck = newDeck();
const host = {
  toast: vi.fn<StylesPageHost["toast"]>(),
  isDeckInStyle: (style: Style) => isInStyle(deck, style),
  applyToDeck: vi.fn((style: Style) => {
    deck = deckFromStyle(style);
  }),
  newDeck: vi.fn(),
  useTemplate: vi.fn(),
  // The empty name stands for a fact the website doesn't give, and the website test relies on it
  // to show that a company name typed before survives.
  buildFromSite: () => async () => ({ industry: "Ports", name: "", tone: ["direct"] }),
};
const page = mountStylesPage(host);
// The helpers look controls up in the document, and the page redraws its list only while it is
// connected.
document.body.append(page.el);

const CARDS = ".pvs-st-card-s .pvs-hm-deck-title";
/**
 * Runs the action of the latest toast and does nothing if that toast has none. Another toast in
 * between would take the place of the one to undo.
 */
const undo = () => host.toast.mock.lastCall?.[1]?.run();

async function addStyles(...fields: Partial<Style>[]): Promise<string[]> {
  // The dates rise with the position, 2020-01-01 for the first and 2020-01-02 for the second, so
  // the page lists the styles in the order of the arguments. `more` comes last and may replace the
  // date.
  const styles = fields.map((more, i) => newStyle({ createdAt: `2020-01-0${i + 1}`, ...more }));
  // Stored last to first, so a list that merely kept the order of storing would come out wrong.
  for (const style of styles.toReversed()) await store.put(style);
  store.setActive(styles[0].id);
  return styles.map(({ id }) => id);
}

/**
 * Stores one style, which is also the default, and opens it at the named tab. The tab has to be
 * pressed because `show` starts a page at its overview.
 */
async function openTab(label: string, fields: Partial<Style> = {}) {
  const [id] = await addStyles(fields);
  await page.show(id);
  await pressButton(label, ".pvs-tabs");
  /** Waits until the stored style has these fields. */
  const expectStored = (expected: object) =>
    eventually(async () => expect(await store.get(id)).toMatchObject(expected));
  return { id, expectStored };
}

async function choose(item: string, within?: string) {
  await pressButton("Style actions", within);
  // Looked up inside the menu, as a "Delete" may also stand elsewhere on the page.
  await pressButton(item, ".pvs-menu");
}

beforeEach(async () => {
  for (const { id } of await store.all()) await store.remove(id);
  host.toast.mockClear();
});

describe("the list", () => {
  test("the last style can't be deleted", async () => {
    await addStyles({ name: "Only", slideTemplates: [templateOf([])] });
    await page.show();
    expect(textsOf(".pvs-st-card-meta")).toEqual(["1 slide template · 0 deck templates · 0 source decks"]);
    await choose("Delete");
    expect(host.toast).toHaveBeenCalledWith("Keep at least one style");
    expect(await store.all()).toHaveLength(1);
  });

  test("the default style is deleted right after an edit, and comes back with it as the default", async () => {
    const [a, b] = await addStyles({ name: "A" }, { name: "B" }, { name: "C" });
    await page.show(a);
    await enterText("Style name", "Edited");
    // Nothing waits for the edit to be saved, so deleting has to write it first; otherwise undo
    // would bring back "A" instead of "Edited".
    await choose("Delete");
    await expectTexts(CARDS, ["B", "C"]);
    expect(store.activeId()).toBe(b);
    undo();
    await expectTexts(CARDS, ["Edited", "B", "C"]);
    await eventually(() => expect(store.activeId()).toBe(a));
  });

  test("a copy and a new style open their page, and the default stays", async () => {
    const [a] = await addStyles({ name: "A" });
    await page.show(a);
    await enterText("Style name", "Harbour");
    await choose("Duplicate");
    await eventually(() => expect(controlsNamed("Style name")[0].value).toBe("Harbour copy"));
    await pressButton("Styles");
    await pressButton("New style");
    // Two styles exist by now, the original and its copy, so the new one is number 3. The focus
    // shows that its name is ready for typing.
    await eventually(() => expect(document.activeElement).toHaveProperty("value", "Style 3"));
    expect(store.activeId()).toBe(a);
  });

  test("a deck gets the style with the edits just made", async () => {
    await openTab("Theme & elements");
    await enterText("Footer", "Confidential");
    await pressButton("Use on this deck");
    await eventually(() => expect(controlsNamed("Use on this deck")[0].disabled).toBe(true));
    expect(host.applyToDeck.mock.lastCall?.[0].theme.footer).toBe("Confidential");
    await enterText("Footer", "Draft");
    // The deck still has the footer "Confidential", so this edit makes page and deck differ again
    // and the button comes back at once.
    expect(controlsNamed("Use on this deck")[0].disabled).toBe(false);
  });
});

describe("the tabs", () => {
  test("a website replaces only the facts it gives", async () => {
    const { expectStored } = await openTab("Overview");
    await pressButton("Build from website");
    expect(host.toast).toHaveBeenCalledWith("Add a website first");
    await enterText("Company name", "Nordhavn");
    await enterText("Website", "nordhavn.example");
    await pressButton("Build from website");
    await expectTexts(".pvs-chip.is-on", ["direct"]);
    // This tone is already there and must not be added twice, while " Dry " below is stored
    // without its spaces.
    await enterText("Add a tone", "direct");
    await enterText("Add a tone", " Dry ");
    await expectStored({ company: { name: "Nordhavn", industry: "Ports", tone: ["direct", "Dry"] } });
  });

  test("a deleted rule returns to its place, and an emptied example is dropped", async () => {
    const { id, expectStored } = await openTab("Writing");
    const { rules } = newStyle().writing;
    await pressButton("Delete rule", "[data-rule=one-number]");
    await expectStored({ writing: { rules: rules.toSpliced(1, 1) } });
    undo();
    await enterText("Bad example", "", "[data-rule=one-number]");
    const { bad: _, ...rest } = rules[1];
    // The strict comparison also fails on a `bad` key that is present but undefined, so the key
    // itself has to be gone.
    await eventually(async () =>
      expect((await store.get(id))?.writing.rules).toStrictEqual(rules.with(1, rest)),
    );
  });

  test("series colours reach the theme only where it has one, and sizes out of range are refused", async () => {
    const { expectStored } = await openTab("Theme & elements");
    const { theme } = newStyle();
    const { series } = theme.colors;
    // Presses until the page disables the button, which the stored list below shows to happen at
    // ten colours.
    while (!controlsNamed("Add series colour")[0].disabled) await pressButton("Add series colour");
    await enterText("Series 2", "#111111");
    await enterText("Series 10", "#222222");
    // A size of 50 is refused, so the stored title size is still the default, whereas 7 is
    // accepted for the source text.
    await enterText("Title size", "50");
    await enterText("Source", "7");
    await expectStored({
      theme: { titleSize: theme.titleSize, colors: { series: series.with(1, "#111111") } },
      elements: {
        chart: { seriesColors: expect.objectContaining({ length: 10, 1: "#111111", 9: "#222222" }) },
        text: { source: { fontSize: 7 } },
      },
    });
  });

  test("a deleted slide template leaves its steps, which can still be moved, and returns to its place", async () => {
    const slideTemplates = ["a", "b", "c"].map((id) => templateOf([], { id, name: id.toUpperCase() }));
    const sequence = ["a", "b"].map((templateId) => ({ templateId, purpose: "" }));
    const deckTemplates = [{ id: "story", name: "Story", usage: "", sections: [], sequence }];
    const { expectStored } = await openTab("Slide templates", { slideTemplates, deckTemplates });
    document.querySelector<HTMLElement>("[data-template=b]")?.click();
    const remove = await enabledControl("Delete");
    remove.click();
    // The second click comes before anything can redraw and must not take another template along:
    // A and C both remain.
    remove.click();
    expect(textsOf(".pvs-st-tpl-name")).toEqual(["A", "C"]);

    await pressButton("Deck templates");
    await pressButton("Move earlier");
    (await enabledControl("Move later")).focus();
    await pressButton("Move later");
    expect(textsOf(".pvs-st-strip-item > b")).toEqual(["1. Removed template", "2. A"]);
    // The focus has to follow the moved step to the second place, although the strip is drawn
    // anew.
    expect(document.activeElement).toBe(controlsNamed("Move later")[1]);
    await enterText("Sections", "A, , B ,");
    // Undo restores only the template. The new order of the steps and the sections typed since
    // then stay, with the blank sections dropped.
    undo();
    await expectStored({
      slideTemplates,
      deckTemplates: [{ sections: ["A", "B"], sequence: sequence.toReversed() }],
    });
  });
});

describe("sources and analysis", () => {
  // Hides the outer `deck` within this group and makes a picked deck to analyse.
  const deck = (name: string) => pickedDeck(houseDeck(name, ["Market"]));
  const STATUSES = ".pvs-ln-deck .pvs-ln-pill";

  test("a run outlives its page, spares the edits made meanwhile, and leaves the decks it wasn't given", async () => {
    const { id, expectStored } = await openTab("Sources & analysis");
    expect(controlsNamed("Analyse")[0].disabled).toBe(true);
    setPendingDecks(id, [deck("Review")]);
    dropFiles(".pvs-ln-drop", new File([""], "notes.txt"));
    await expectTexts(STATUSES, ["Queued", "Not a .pptx"]);
    await pressButton("Analyse");
    // Clicked directly, without waiting, so that the run is held before its deck is analysed; the
    // status further down is still "Waiting".
    controlsNamed("Pause")[0].click();

    await page.show();
    await page.show(id);
    await enterText("Industry", "Shipping");
    await pressButton("Sources & analysis");
    await eventually(() => expect(textsOf("[role=log] > div")).toContain("paused"));
    expect(textsOf(STATUSES)).toEqual(["Waiting", "Not a .pptx"]);
    await pressButton("Resume");
    await expectTexts(STATUSES, ["Analysed", "Not a .pptx"]);
    await expectStored({
      company: { industry: "Shipping" },
      theme: { fontHeading: HOUSE.heading },
      pipeline: { status: "done" },
    });

    await pressButton("Mapping");
    await expectTexts(".pvs-st-map-cap > b", ["1", "2", "3", "4", "5"]);
    await pressButton("Sources & analysis");
    await pressButton("Remove Review");
    await expectStored({ sources: [] });
    expect((await slideLibrary().list()).filter(({ styleId }) => styleId === id)).toEqual([]);
  });

  test("a run of the wizard's queue holds the tab, and its result reaches the page", async () => {
    const { id } = await openTab("Sources & analysis");
    setPendingDecks(id, [deck("Later")]);
    await saveOnboardingDecks(id, [deck("Review")]);
    // Paused before anything is queued, so the run is still unfinished when the next lines look at
    // the tab.
    setStyleRunPaused(true);
    queueStyleRuns([id], () => null);
    expect(controlsNamed("Analyse")[0].disabled).toBe(true);
    await pressButton("Resume");
    // Only the deck handed to the queue is analysed; the one pending in the tab keeps its place.
    await expectTexts(STATUSES, ["Analysed", "Queued"]);
    await pressButton("Theme & elements", ".pvs-sp-links");
    expect((await enabledControl("Heading font")).value).toBe(HOUSE.heading);
  });

  test("deleting a style ends its paused run, which doesn't bring it back", async () => {
    await addStyles({ name: "Other" });
    const { id } = await openTab("Sources & analysis");
    setPendingDecks(id, [deck("Review")]);
    await pressButton("Analyse");
    controlsNamed("Pause")[0].click();
    await choose("Delete");
    await eventually(() => expect(tabRun(id)).toBeUndefined());
    await page.show();
    // `show` saves the remaining drafts first, so a draft or run that outlived the deletion would
    // have put the style back by now.
    expect(textsOf(CARDS)).toEqual(["Other"]);
  });
});
