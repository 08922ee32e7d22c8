import { describe, expect, test } from "vitest";
import { DeckOpError } from "./deckOps";
import { DeckStore } from "./deckStore";
import { newDeck, newSlide } from "./model/factories";

const titled = (title: string) => [{ op: "setDeck" as const, patch: { title } }];

function storeWithTwoSlides(): DeckStore {
  return new DeckStore(newDeck({ slides: [newSlide({ id: "s-1" }), newSlide({ id: "s-2" })] }));
}

describe("history", () => {
  test("keeps sixty steps, and a new change drops what was undone", () => {
    const store = storeWithTwoSlides();
    for (let n = 0; n <= 60; n++) store.apply(titled(`Plan ${n}`));
    let undone = 0;
    while (store.undo()) undone++;
    expect(undone).toBe(60);
    expect(store.deck.title).toBe("Plan 0");
    store.apply(titled("New"));
    expect(store.redo()).toBe(false);
  });

  test("a refused list of operations leaves the deck, its history and its listeners alone", () => {
    const store = storeWithTwoSlides();
    const before = store.deck;
    let calls = 0;
    store.subscribe(() => calls++);
    expect(() => store.apply([...titled("Half"), { op: "removeSlide", slideId: "s-9" }])).toThrow(
      DeckOpError,
    );
    expect([store.deck, store.canUndo, calls]).toEqual([before, false, 0]);
  });

  describe("an edit that is written while it goes on", () => {
    test("is one step, and leaves no trace when it's cancelled: what was undone before can be redone", () => {
      const store = storeWithTwoSlides();
      store.apply(titled("Plan"));
      store.undo();
      const { deck } = store;
      const typing = store.liveEdit();
      for (const title of ["A", "AB"]) typing.run(() => store.apply(titled(title)));
      store.applyQuiet([{ op: "updateSlide", slideId: "s-1", patch: { notes: "kept" } }]);
      expect(typing.cancel()).toBe(true);
      expect([store.deck.title, store.canUndo, store.redo()]).toEqual([deck.title, false, true]);
      expect(store.deck).toMatchObject({ title: "Plan", slides: [{ notes: "kept" }, {}] });
    });

    test.each([[], ["AB"]])(
      "stays when others have changed the deck since (typed after it: %s)",
      (...later) => {
        const store = storeWithTwoSlides();
        const typing = store.liveEdit();
        typing.run(() => store.apply(titled("A")));
        store.apply([{ op: "removeSlide", slideId: "s-2" }], "agent");
        for (const title of later) typing.run(() => store.apply(titled(title)));
        expect(typing.cancel()).toBe(false);
        expect(store.deck).toMatchObject({ title: "A", slides: [{}] });
      },
    );
  });

  test("quiet operations survive undo, where the slide exists", () => {
    const store = storeWithTwoSlides();
    store.apply([{ op: "addSlide", slide: newSlide({ id: "s-3" }) }]);
    store.applyQuiet([{ op: "updateSlide", slideId: "s-1", patch: { notes: "kept" } }]);
    store.applyQuiet([{ op: "updateSlide", slideId: "s-3", patch: { notes: "late" } }]);
    store.undo();
    expect(store.deck.slides.map(({ notes }) => notes)).toEqual(["kept", ""]);
    store.redo();
    expect(store.deck.slides.map(({ notes }) => notes)).toEqual(["kept", "", "late"]);
  });
});

describe("versions", () => {
  test("are numbered after the highest stored one, hold thirty, and restore as one step", () => {
    const store = storeWithTwoSlides();
    const stored = store.snapshot("Start");
    store.versions = [{ ...stored, id: "v7" }];
    store.apply(titled("Changed"));
    expect(store.snapshot("Saved version").id).toBe("v8");
    expect(store.restore("v7")).toBe(true);
    expect(store.deck.title).toBe(stored.deck.title);
    store.undo();
    expect(store.deck.title).toBe("Changed");
    expect(store.versions).toHaveLength(2);
    store.apply(titled("Not saved yet"));
    store.restore("v7");
    expect(store.versions.map(({ deck }) => deck.title).at(-1)).toBe("Not saved yet");
    for (let n = 0; n < 30; n++) store.snapshot("More");
    expect(store.versions).toHaveLength(30);
    expect(store.restore("v7")).toBe(false);
  });
});
