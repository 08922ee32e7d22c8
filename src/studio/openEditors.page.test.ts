// Whatever is open, and whatever is pressed next: nothing typed is missing from the deck, its history or its versions.
import { afterEach, beforeEach, describe, expect, test } from "vitest";
import { type Locator, page, userEvent } from "vitest/browser";
import type { DeckOp } from "../deck/deckOps";
import { newDeck, newSlide } from "../deck/model/factories";
import { findSlide } from "../deck/model/slideReads";
import { loadDeckRecord } from "../deck/storage/deckStorage";
import { styleStore } from "../deck/storage/styleStore";
import { recoverUnsavedEdits } from "../deck/storage/unsavedEdits";
import { newStyle } from "../deck/style/newStyle";
import { chartOf } from "../testing/chartOf";
import { chart, sticker, table } from "../testing/slideElements";
import { mountStudio } from "./shell/mountStudio";
import type { StudioApi } from "./shell/studioApi";
import "./chartEditing/slideChartEditor"; // loaded late, which no wait should have to cover

let studio: StudioApi;

/**
 * Digits, so that a chart's figure can take them as well as a text.
 */
const TYPED = "4711";
const button = (name: string) => page.getByRole("button", { name, exact: true });
const tool = (name: string) => page.getByRole("toolbar", { name: "Tools" }).getByRole("button", { name });
const onSlide = (id: string) => document.querySelector(`.pvs-surface [data-el-id="${id}"]`)!;
const type = (text = TYPED) => userEvent.keyboard(text);
/**
 * Searches the whole deck as JSON, so one check serves all editors, whichever field they write to.
 */
const holdsTyped = (deck: unknown) => JSON.stringify(deck).includes(TYPED);

async function openChart() {
  // The wait for Apply covers the time the chart editor needs to open.
  await userEvent.dblClick(onSlide("chart"));
  await expect.element(button("Apply")).toBeVisible();
}

async function openDatasheet() {
  await openChart();
  await userEvent.click(button("Data"));
  // It opens over the tools that are pressed below.
  const head = page.getByRole("dialog", { name: "Edit Data" }).getByText("Edit Data");
  await userEvent.dragAndDrop(head, document.body, { targetPosition: { x: 900, y: 460 } });
  // Moves off the cell where the datasheet starts, so that the typing goes into another one.
  await userEvent.keyboard("{ArrowDown}{ArrowRight}");
}

/**
 * Each entry opens an editor, types into it and doesn't leave it, so what follows has to deal with
 * an edit in progress. The names become part of the test titles.
 */
const EDITORS: Record<string, () => Promise<void>> = {
  text: async () => {
    await userEvent.dblClick(onSlide("text"));
    await type();
  },
  "table cell": async () => {
    await userEvent.dblClick(onSlide("table").querySelector("td")!);
    await type();
  },
  "chart with a new figure": async () => {
    await openDatasheet();
    // Enter completes the cell, but the chart is still being edited. The next entry stops one step
    // earlier, with the cell itself still open.
    await type(`${TYPED}{Enter}`);
  },
  "datasheet cell": async () => {
    await openDatasheet();
    await type();
  },
  "chart's panel": async () => {
    await openChart();
    await userEvent.click(button("Y-axis"));
    // Looked up anew each time, because the label may not be drawn yet and an element found
    // earlier may have been replaced.
    const tickLabel = () =>
      document.querySelector('[data-qd-chart-root] .pv-tick-label[data-qd-graphic-id^="axis:y"]');
    await expect.poll(tickLabel).not.toBeNull();
    await userEvent.click(tickLabel()!);
    await userEvent.click(button("More options"));
    await userEvent.click(page.getByRole("textbox", { name: "Axis title" }));
    await type();
  },
  note: async () => {
    await userEvent.click(button("Sticker 1"));
    await userEvent.click(page.getByRole("textbox", { name: "Note", exact: true }));
    await type();
  },
  "deck title": async () => {
    await userEvent.click(page.getByLabelText("Deck title"));
    await type();
  },
  "theme panel's footer": async () => {
    await userEvent.click(button("More"));
    await userEvent.click(page.getByRole("menuitem", { name: "Theme" }));
    await userEvent.click(page.getByLabelText("Footer text"));
    await type();
  },
};

type Press = (control: Locator) => Promise<void>;

/**
 * The two ways leave an editor differently: a click brings pointer events with it, while the
 * keyboard way moves the focus by script and then presses Enter.
 */
const PRESSES: Record<string, Press> = {
  pointer: (control) => userEvent.click(control),
  keyboard: async (control) => {
    (control.element() as HTMLElement).focus();
    await userEvent.keyboard("{Enter}");
  },
};

/** Each ends with the deck that must hold what was typed. */
const COMMANDS: Record<string, (press: Press) => Promise<unknown>> = {
  "Undo, then Redo,": async (press) => {
    await press(tool("Undo"));
    // Undo must take back what was typed and nothing else, so the notes still hold the step before
    // it.
    expect(holdsTyped(studio.store.deck)).toBe(false);
    expect(studio.store.deck.slides[0].notes).toBe("earlier");
    await press(tool("Redo"));
    return studio.store.deck;
  },
  // The undo in the setup leaves a step to redo, so the button is enabled until the typing reaches
  // the deck.
  Redo: async (press) => {
    // After a second, what is typed so far is in the deck as a draft, and nothing is left to redo. The rest of a word that
    // is typed slowly follows with the next draft.
    if (tool("Redo").element().matches(":enabled")) await press(tool("Redo"));
    else await expect.poll(() => holdsTyped(studio.store.deck)).toBe(true);
    return studio.store.deck;
  },
  "Save version": async (press) => {
    await press(button("Versions"));
    await press(button("Save version"));
    // The version counts here, not the deck: it must have been saved after the open edit was
    // written.
    return studio.store.versions.at(-1);
  },
  Restore: async (press) => {
    await press(button("Versions"));
    await press(button("Restore").last());
    // The restored version is older than the typing. Undoing the restore must bring the typing
    // back, which works only if it had reached the deck before.
    expect(holdsTyped(studio.store.deck)).toBe(false);
    await press(tool("Undo"));
    return studio.store.deck;
  },
  "a style": async (press) => {
    await press(button("Deck style"));
    await press(page.getByRole("menuitem", { name: "Blue" }));
    // Shows that the style was really applied, so the check that follows isn't made on an
    // unchanged deck.
    expect(studio.store.deck.styleId).toBe("blue");
    return studio.store.deck;
  },
  Export: async (press) => {
    await press(button("Export"));
    // Waits until the export has opened, so that the deck is read after the command has done its
    // work.
    await expect.element(page.getByRole("dialog")).toBeVisible();
    return studio.store.deck;
  },
  "Next slide": async (press) => {
    await press(button("Next slide"));
    return studio.store.deck;
  },
  "Build a deck": async (press) => {
    await press(button("Build a deck"));
    // Building a deck must leave a version behind that holds what was typed before it.
    return studio.store.versions.at(-1);
  },
  Home: async (press) => {
    await press(button("Home"));
    return studio.store.deck;
  },
};

beforeEach(async () => {
  await page.viewport(1400, 860);
  const elements = [
    { kind: "text", id: "text", role: "body", x: 40, y: 60, w: 300, h: 40, text: "Text", style: {} } as const,
    table("table", [40, 130, 300, 60]),
    chart("chart", [40, 260, 500, 240]),
  ];
  const slides = [newSlide({ id: "a", elements, stickers: [sticker({ x: 700 })] }), newSlide({ id: "b" })];
  // Stored before the studio is mounted, so that the style menu has "Blue" to offer.
  await styleStore().put(newStyle({ id: "blue", name: "Blue" }));
  const root = document.body.appendChild(document.createElement("div"));
  studio = mountStudio(root, { deck: newDeck({ slides }), storage: false });
  // Two edits and one undo give the history both directions: "earlier" can be undone and "undone"
  // redone. The commands above rely on this.
  for (const notes of ["earlier", "undone"])
    studio.store.apply([{ op: "updateSlide", slideId: "a", patch: { notes } }]);
  await userEvent.click(button("Undo"));
});

afterEach(() => {
  studio.dispose();
  document.body.replaceChildren();
  localStorage.clear();
});

test.each(Object.keys(EDITORS))(
  "what was typed into a %s is in the deck of a window that closes",
  async (editor) => {
    await EDITORS[editor]();
    // Nothing is awaited between the event and the check, because a closing window leaves no time:
    // the edit must be written while the event is being handled.
    window.dispatchEvent(new Event("beforeunload"));
    expect(holdsTyped(studio.store.deck)).toBe(true);
  },
);

/** Every editor meets every command, by pointer and by keyboard in turns. */
const cases = Object.keys(EDITORS).flatMap((editor, row) =>
  Object.keys(COMMANDS).map((command, column) => {
    // Alternates like a chessboard: the first editor meets the first command by pointer and the
    // second by keyboard, and the next editor the other way round. That makes 72 cases for 8
    // editors and 9 commands, instead of 144.
    const press = (row + column) % 2 === 0 ? "pointer" : "keyboard";
    return [editor, command, press] as const;
  }),
);

test.each(cases)("what was typed into a %s is there after %s by %s", async (editor, command, press) => {
  await EDITORS[editor]();
  // The command runs first and returns the deck or version to search, since the right place
  // differs between commands.
  expect(holdsTyped(await COMMANDS[command](PRESSES[press]))).toBe(true);
});

describe("what others change while an editor is open", () => {
  const others = (...ops: DeckOp[]) => studio.store.apply(ops, "system");
  const updateText = (text: string) =>
    others({ op: "updateElement", slideId: "a", elementId: "text", patch: { text } });
  const elementOf = (id: string, deck = studio.store.deck) =>
    findSlide(deck, "a")?.elements.find((element) => element.id === id);
  // A click beside the elements, which makes the open editor finish.
  const leave = () =>
    userEvent.click(document.querySelector(".pvs-surface")!, { position: { x: 900, y: 20 } });
  const said = () => document.querySelector(".pv-snackbar")?.textContent;

  test("stays, if nothing was typed since", async () => {
    await EDITORS.text();
    // Waits for the draft, so that the change from outside comes after the typing and the editor
    // holds nothing unsaved. The timeout leaves room for the one second between drafts.
    await expect.poll(() => holdsTyped(studio.store.deck), { timeout: 3000 }).toBe(true);
    updateText(`Text ${TYPED} EUR`);
    await leave();
    // Had the editor written its own text on leaving, " EUR" would be gone.
    expect(elementOf("text")).toMatchObject({ text: `Text ${TYPED} EUR` });
  });

  test.each<[editor: string, DeckOp]>([
    ["text", { op: "updateElement", slideId: "a", elementId: "text", patch: { text: "Theirs" } }],
    ["table cell", { op: "updateElement", slideId: "a", elementId: "table", patch: { rows: [["Theirs"]] } }],
    ["note", { op: "updateSticker", slideId: "a", stickerId: "note", patch: { text: "Theirs" } }],
    [
      "chart with a new figure",
      { op: "updateElement", slideId: "a", elementId: "chart", patch: { ...chartOf("line", [[1], [2]]) } },
    ],
  ])("is kept as a version, if it was the %s that the user has changed, too", async (editor, op) => {
    await EDITORS[editor]();
    others(op);
    // Kept before the editor is left, because leaving writes the user's edit over these slides.
    const theirs = studio.store.deck.slides;
    await leave();
    // The user's edit wins in the deck, and the message points to the version that keeps the other
    // one.
    expect([holdsTyped(studio.store.deck), said()]).toEqual([true, expect.stringContaining("Versions")]);
    expect(studio.store.versions.at(-1)?.deck.slides).toEqual(theirs);
  });

  test("is no reason to write a figure into another row", async () => {
    const rows = [["", "Q1"], ["Revenue", "10"], ["Cost", "6"], ["Margin", "4"]]; // biome-ignore format: a table
    const patch = (rows: string[][]) =>
      others({ op: "updateElement", slideId: "a", elementId: "table", patch: { rows } });
    patch(rows);
    // With two cells in a row, index 5 is the second cell of the third row: the 6 of "Cost".
    await userEvent.dblClick(onSlide("table").querySelectorAll("td")[5]!);
    await type();
    // Removing "Revenue" moves "Cost" up from row 2 to row 1. Written by its old position, the
    // figure would land in "Margin".
    patch(rows.filter(([name]) => name !== "Revenue"));
    await leave();
    expect(elementOf("table")).toMatchObject({ rows: [rows[0], ["Cost", TYPED], rows[3]] });
  });

  test("moves a chart that is being edited", async () => {
    await EDITORS["chart with a new figure"]();
    others({ op: "updateElement", slideId: "a", elementId: "chart", patch: { x: 300 } });
    await leave();
    // The position comes from outside and the figure from the user; neither may overwrite the
    // other.
    expect([elementOf("chart")?.x, holdsTyped(elementOf("chart"))]).toEqual([300, true]);
  });

  test("is undone for a note that was deleted while the user typed into it", async () => {
    await EDITORS.note();
    others({ op: "removeSticker", slideId: "a", stickerId: "note" });
    // The editor isn't left here: the note must be back as soon as it was deleted, with the typing
    // in it.
    expect(studio.store.deck.slides[0].stickers).toMatchObject([{ text: expect.stringContaining(TYPED) }]);
  });

  test.each(["text", "table cell", "chart with a new figure"])(
    "comes back with what was typed since, if it was deleted with the %s on it",
    async (editor) => {
      await EDITORS[editor]();
      others({ op: "removeSlide", slideId: "a" });
      await leave();
      // The slide must return with the typing on it and also be the current one, although the
      // other slide was still there to show.
      expect([holdsTyped(findSlide(studio.store.deck, "a")), studio.currentSlideId()]).toEqual([true, "a"]);
      expect(said()).toContain("It is back");
    },
  );
});

describe("a crash", () => {
  // Reads the stored record instead of the studio's memory, of which a crash would leave nothing.
  const deck = () => loadDeckRecord(studio.store.deck.id)?.deck;

  // Mounts the same deck again without turning storage off, as the outer setup does. The new
  // studio also starts with an empty history, which the last test depends on.
  beforeEach(() => {
    const opened = studio.store.deck;
    studio.dispose();
    const root = document.body.appendChild(document.createElement("div"));
    studio = mountStudio(root, { deck: opened, home: false });
  });

  test.each(Object.keys(EDITORS))("leaves what was typed into a %s a second before it", async (editor) => {
    await EDITORS[editor]();
    // Recovery is tried again and again, because the draft may be written up to a second after the
    // typing. The studio is neither closed nor left, so nothing else prompts it to save.
    const recovered = async () => {
      await recoverUnsavedEdits();
      return holdsTyped(deck());
    };
    await expect.poll(recovered, { timeout: 3000 }).toBe(true);
  });

  test("leaves nothing of a chart whose edits were cancelled, and no step in the deck's history while it's edited", async () => {
    await EDITORS["chart with a new figure"]();
    // Longer than the second between drafts, so that a draft is due before the checks.
    await new Promise((resolve) => setTimeout(resolve, 1200));
    // The figure belongs to the open chart editor for now: it must be neither in the deck nor a
    // step to undo.
    expect([holdsTyped(studio.store.deck), studio.store.canUndo]).toEqual([false, false]);
    await userEvent.click(button("Cancel"));
    await recoverUnsavedEdits();
    // No record at all may exist: cancelling must also discard the draft, or the recovery would
    // bring the figure back.
    expect(deck()).toBeUndefined();
  });
});
