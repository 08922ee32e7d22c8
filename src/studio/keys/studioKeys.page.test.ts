/*
 * Presses real keys in a browser page and checks what the bound shortcuts do to a real controller
 * and deck store. The canvas, the palette and most hooks are replaced by callbacks that log their
 * name in a shared list, so a test can compare which commands ran and in what order. Clipboard
 * events are made by hand, with contents that the test chooses. The list, the covered flag and the
 * page's field and button are set up anew before each test, and the keys are unbound after it.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { DeckStore } from "../../deck/deckStore";
import { newDeck, newSlide } from "../../deck/model/factories";
import type { ShapeElement } from "../../deck/model/schemas";
import { StudioController } from "../studioController";
import { bindStudioKeys } from "./studioKeys";

const shape = (id: string, more: Partial<ShapeElement> = {}): ShapeElement => ({
  kind: "shape",
  id,
  shape: "rect",
  x: 100,
  y: 100,
  w: 50,
  h: 50,
  fill: "#111111",
  stroke: "#111111",
  strokeWidth: 0,
  ...more,
});

let unbind = () => {};
/**
 * The hook reads it at the time of a press, so a test can cover and uncover the slide without
 * binding again.
 */
let isCovered: boolean;
const called: string[] = [];
const note = (name: string) => () => void called.push(name);

function studio(...elements: ShapeElement[]) {
  // The second slide stays empty, as a place to go while a picture is still being pasted onto the
  // first.
  const slides = [newSlide({ id: "s", elements }), newSlide()];
  const controller = new StudioController(document.body, new DeckStore(newDeck({ slides })));
  unbind = bindStudioKeys(
    controller,
    { zoomBy: note("zoom"), fit: note("fit"), startTextEdit: (id) => called.push(`edit ${id}`) },
    {
      openChart: note("chart"),
      insertTable: note("table"),
      insertHarvey: note("harvey"),
      // Stands in for a panel that takes the focus at once, which is when the pressed letter could
      // end up in its field.
      openIcon: () => document.querySelector("input")?.focus(),
      openAlign: note("align"),
    },
    {
      // Really changes the view instead of being logged, because the view decides which keys work.
      toggleGrid: () => controller.setState({ view: controller.state.view === "grid" ? "slide" : "grid" }),
      stepSlide: (delta) => called.push(`step ${delta}`),
      showShortcuts: note("sheet"),
      blocked: () => isCovered,
      goHome: note("home"),
      focusChat: note("chat"),
    },
  );
  // The ids from back to front: "bacm" means that b lies lowest and m on top.
  const order = () =>
    controller
      .slide()
      ?.elements.map(({ id }) => id)
      .join("");
  return { controller, order };
}

beforeEach(() => {
  isCovered = false;
  called.length = 0;
  document.body.innerHTML = "<input><button>Press</button>";
});

afterEach(() => {
  unbind();
  document.body.replaceChildren();
});

test("keys choose tools, insert and step through slides, but write into fields", async () => {
  const { controller } = studio();
  await userEvent.keyboard("r");
  expect(controller.state.tool).toBe("rect");
  await userEvent.keyboard("{Shift>}C{/Shift}");
  expect(controller.state.tool).toBe("chevron");
  // The five presses give five entries. PageDown passes 1 to the hook, hence "step 1".
  await userEvent.keyboard("c{PageDown}?{Control>}0{/Control}{Control>}{Shift>}H{/Shift}{/Control}");
  expect(called).toEqual(["chart", "step 1", "sheet", "fit", "home"]);
  await userEvent.keyboard("i"); // opens a panel with a search field, which must not receive the letter
  // The field has the focus now, so "v" must not choose the select tool and "?" must not open the
  // sheet. The value "v?" also shows that the "i" before it was not typed.
  await userEvent.keyboard("v?");
  expect(document.querySelector("input")?.value).toBe("v?");
  expect([controller.state.tool, called.length]).toEqual(["chevron", 5]);
});

test("nothing happens while something covers the slide, and only views change in the grid", async () => {
  const { controller } = studio(shape("a"));
  controller.select(["a"]);
  isCovered = true;
  // Each of these would leave a trace if it ran: an element less, another tool, or an element
  // more.
  await userEvent.keyboard("{Delete}r{Control>}d{/Control}");
  isCovered = false;
  // The "g" switches to the grid, where "r" and Delete have no command, so the tool and the
  // element stay.
  await userEvent.keyboard("gr{Delete}");
  expect([controller.state.tool, controller.slide()?.elements.length]).toEqual(["select", 1]);
  // Back on the slide, Delete finds the selection still in place.
  await userEvent.keyboard("g{Delete}");
  expect(controller.slide()?.elements).toEqual([]);
});

test("the selected elements are moved, ordered and grouped; a focused button keeps its own keys", async () => {
  // The master element takes part in the order, but must be missing when all are selected.
  const { controller, order } = studio(shape("a"), shape("b"), shape("c"), shape("m", { layer: "master" }));
  controller.select(["a"]);
  // An arrow alone moves by 1 and with Shift by 10: x goes from 100 to 101, y from 100 to 110.
  await userEvent.keyboard("{ArrowRight}{Shift>}{ArrowDown}{/Shift}");
  expect(controller.elements()[0]).toMatchObject({ x: 101, y: 110 });
  await userEvent.keyboard("{Control>}]{/Control}");
  expect(order()).toBe("bacm");
  // The first press sends the element to the back; the second finds it there and must change
  // nothing.
  await userEvent.keyboard("{Control>}{Shift>}[[{/Shift}{/Control}");
  expect(order()).toBe("abcm");
  await userEvent.keyboard("{Enter}");
  // With the focus on a button, Enter belongs to the button, so no second "edit a" may be logged.
  document.querySelector("button")?.focus();
  await userEvent.keyboard("{Enter}");
  expect(called).toEqual(["edit a"]);
  await userEvent.keyboard("{Control>}a{/Control}");
  expect(controller.state.selection).toEqual(["a", "b", "c"]);
});

test("Escape leaves the tool, then widens to the group, then selects nothing, then leaves the deck flow", async () => {
  const groupId = "grp:1";
  const { controller } = studio(shape("a", { groupId }), shape("b", { groupId }));
  controller.store.apply([{ op: "setDeck", patch: { mode: "flow" } }], "system");
  controller.setState({ selection: ["a"], tool: "text" });
  const seen = [];
  for (let press = 0; press < 4; press++) {
    await userEvent.keyboard("{Escape}");
    const { tool, selection } = controller.state;
    seen.push(`${tool} ${selection.join("")} ${controller.deck.mode}`);
  }
  // The first press drops the text tool and keeps a. The second widens the selection to the group,
  // the third finds nothing wider and clears it, and the fourth closes the deck flow. The double
  // spaces are the empty selection.
  expect(seen).toEqual(["select a flow", "select ab flow", "select  flow", "select  playground"]);
});

test("elements are copied and pasted, until something was copied elsewhere since", async () => {
  const { controller } = studio(shape("a"));
  controller.select(["a"]);
  // Shared by the copy and the first paste, so the paste finds the marker that the copy has
  // written.
  const clipboard = new DataTransfer();
  // The event must bubble, because the handlers listen on the document and it is sent to the body.
  const send = (type: string, clipboardData = clipboard) =>
    document.body.dispatchEvent(new ClipboardEvent(type, { clipboardData, bubbles: true, cancelable: true }));
  const kinds = () => controller.slide()?.elements.map(({ kind }) => kind);
  send("copy");
  send("paste");
  expect(kinds()).toEqual(["shape", "shape"]);

  // Contents without the marker are newer than the copied elements, so these must not be pasted
  // again.
  const cells = new DataTransfer();
  cells.setData("text/plain", "North\t7");
  send("paste", cells);
  expect(kinds()).toEqual(["shape", "shape"]);
  expect(controller.root.textContent).toContain("to paste into it");

  const canvas = new OffscreenCanvas(2000, 1000);
  // A browser may refuse to export an offscreen canvas that has no context.
  canvas.getContext("2d");
  const copiedElsewhere = new DataTransfer();
  copiedElsewhere.items.add(new File([await canvas.convertToBlob()], "a.png", { type: "image/png" }));
  send("paste", copiedElsewhere);
  await vi.waitFor(() => expect(kinds()).toEqual(["shape", "shape", "image"]));
  // The picture keeps its proportions of 2 to 1 and is selected, since elements() gives the
  // selected ones.
  expect(controller.elements()[0]).toMatchObject({ kind: "image", w: 520, h: 260 });

  // The slide changes while the picture is still being read. It must land where it was pasted:
  // four elements on the first slide, none on the second.
  send("paste", copiedElsewhere);
  controller.go(controller.deck.slides[1].id);
  const counts = () => controller.deck.slides.map(({ elements }) => elements.length);
  await vi.waitFor(() => expect(counts()).toEqual([4, 0]));
});

test("all elements are selected in place of text, and nothing is in the grid", async () => {
  const { controller } = studio(shape("a"));
  // Selects the page's text first, so that Ctrl+A has a text selection to clear.
  getSelection()?.selectAllChildren(document.body);
  await userEvent.keyboard("{Control>}a{/Control}");
  expect([`${getSelection()}`, controller.state.selection]).toEqual(["", ["a"]]);
  // Escape clears the selection of a, which has no group to widen to. In the grid, Ctrl+A must
  // then select neither elements nor text.
  await userEvent.keyboard("{Escape}g{Control>}a{/Control}");
  expect([`${getSelection()}`, controller.state.selection]).toEqual(["", []]);
});

test("undo under a sheet leaves the fields alone that were filled in before", async () => {
  studio();
  const [field, button] = document.querySelectorAll<HTMLElement>("input, button");
  field.focus();
  await userEvent.keyboard("Name");
  button.focus();
  // While covered, the shortcut handler leaves Ctrl+Z to the browser, whose own undo could still
  // reach the field that has lost the focus.
  isCovered = true;
  await userEvent.keyboard("{Control>}z{/Control}");
  expect(field).toHaveProperty("value", "Name");
});
