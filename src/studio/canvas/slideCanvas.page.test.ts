/*
 * Drives a mounted canvas in a real browser with pointer, mouse and keyboard events, and checks
 * mainly what ends up in the deck. `open` mounts a controller and canvas for a deck of two slides
 * and hands out helpers that take places in slide units, so the tests hold at whatever zoom the
 * canvas has fitted. Pointer events are dispatched synchronously, while typing goes through
 * `userEvent` and has to be awaited. An edit usually ends with Escape before the deck is read;
 * tests of saving in between poll for it. What a test mounts is queued for removal after it.
 */
import { afterEach, describe, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { DeckStore } from "../../deck/deckStore";
import { DEFAULT_THEME, newDeck, newSlide } from "../../deck/model/factories";
import type { Slide, SlideElement, TableElement, TextElement } from "../../deck/model/schemas";
import { richTextPlain } from "../../deck/richText";
import { groundOf } from "../../slides/render/chartColors";
import { closePopover } from "../../ui/popups/popover";
import { newShapeElement, newTableElement, newTextElement } from "../elements/elementFactories";
import { StudioController } from "../studioController";
import { injectStudioStyles } from "../styles/studioStyles";
import { mountSlideCanvas, type SlideCanvas, type SlideCanvasOptions } from "./slideCanvas";

/**
 * Emptied by `splice` as it is run, so that no test disposes of what an earlier one has mounted.
 */
const disposals: (() => void)[] = [];
afterEach(() => {
  closePopover();
  for (const dispose of disposals.splice(0)) dispose();
});

/**
 * A rectangle of 100 by 50. `more` comes last and can change its size, kind of shape or layer.
 */
function shape(id: string, x: number, y: number, more: Partial<SlideElement> = {}): SlideElement {
  return { ...newShapeElement("rect", DEFAULT_THEME, { x, y, w: 100, h: 50 }), id, ...more } as SlideElement;
}

/**
 * Starts at 100, 100, which is why many tests below press at 110, 110 to hit it.
 */
function text(id: string, more: Partial<TextElement> = {}): TextElement {
  return { ...newTextElement(DEFAULT_THEME, { x: 100, y: 100, w: 300, h: 40 }), id, ...more };
}

/** Where each letter is drawn, in whole points. */
function letterPlaces(node: Node | null, zoom: number): string[] {
  const texts = document.createTreeWalker(node ?? document.body, NodeFilter.SHOW_TEXT);
  const letters: string[] = [];
  const range = document.createRange();
  for (let text = texts.nextNode(); text; text = texts.nextNode()) {
    for (const [i, letter] of [...(text.textContent ?? "")].entries()) {
      range.setStart(text, i);
      range.setEnd(text, i + 1);
      const { x, y } = range.getBoundingClientRect();
      // White space is left out. Dividing by the zoom and rounding keeps fractions of a pixel from
      // counting as a difference.
      if (letter.trim()) letters.push(`${letter} ${Math.round(x / zoom)} ${Math.round(y / zoom)}`);
    }
  }
  return letters;
}

/**
 * How a drag differs from a plain one. The keys are held from the press to the release.
 */
interface Way {
  keys?: Partial<Pick<PointerEventInit, "shiftKey" | "altKey" | "ctrlKey">>;
  /** Runs before the release. */
  meanwhile?: () => void;
  /**
   * Ends the gesture with `pointercancel` in place of `pointerup`.
   */
  cancels?: boolean;
}

function open(elements: SlideElement[], fields: Partial<Slide> = {}, options?: SlideCanvasOptions) {
  injectStudioStyles();
  const root = document.createElement("div");
  root.className = "pvs-root";
  document.body.append(root);
  // The second slide gives tests somewhere to go, and an agent something to change, while the
  // first is being edited.
  const slides = [newSlide({ id: "s-1", elements, ...fields }), newSlide({ id: "s-2" })];
  const controller = new StudioController(root, new DeckStore(newDeck({ slides })));
  const canvas = mountSlideCanvas(controller, options);
  // Fills the window, so that there is room to fit the slide into before `fit` runs.
  canvas.el.style.cssText += "position:absolute; inset:0";
  root.append(canvas.el);
  canvas.fit(false);
  disposals.push(() => {
    canvas.dispose();
    root.remove();
  });
  const pointer = pointerOn(canvas);
  const element = (id: string) => controller.elements([id])[0];
  // `place` reads the deck, not the drawing, so during a drag it still gives the old position. It
  // throws for an element that has been removed.
  return { controller, canvas, ...pointer, element, place: (id: string) => [element(id).x, element(id).y] };
}

function pointerOn(canvas: SlideCanvas) {
  const at = (x: number, y: number) => {
    const screen = canvas.toScreen({ x, y, w: 0, h: 0 });
    return { clientX: screen.x, clientY: screen.y };
  };
  const fire = (type: string, x: number, y: number, init: PointerEventInit = {}) => {
    const point = at(x, y);
    // The event goes to whatever lies on top at that point, as with a real pointer, be it a
    // handle, an element or the bare stage. A point outside the window goes to the body.
    const target = document.elementFromPoint(point.clientX, point.clientY) ?? document.body;
    const event = type.startsWith("pointer") ? PointerEvent : MouseEvent;
    target.dispatchEvent(new event(type, { bubbles: true, cancelable: true, ...point, ...init }));
  };
  const drag = (from: [number, number], to: [number, number], { keys, meanwhile, cancels }: Way = {}) => {
    fire("pointerdown", ...from, keys);
    fire("pointermove", ...to, keys);
    // Runs after the move and before the release, when the preview is on screen and the deck is
    // still untouched by the gesture.
    meanwhile?.();
    fire(cancels ? "pointercancel" : "pointerup", ...to, keys);
  };
  const handle = (id: string) => canvas.stage.querySelector<HTMLElement>(`.pvs-hnd[data-h="${id}"]`);
  return {
    fire,
    drag,
    /** Drags a handle, without snapping. */
    pull(id: string, dx: number, dy: number) {
      // Handles are measured on screen and converted back, because `drag` takes slide units.
      const { x, y, width, height } = handle(id)?.getBoundingClientRect() ?? new DOMRect();
      const from = canvas.clientToStage(x + width / 2, y + height / 2);
      // Alt turns snapping off, so the expected sizes follow from the distance alone.
      drag([from.x, from.y], [from.x + dx, from.y + dy], { keys: { altKey: true } });
    },
    // Presses, moves and releases at one point, which stays below the distance that makes a drag.
    click: (x: number, y: number, keys?: Way["keys"]) => drag([x, y], [x, y], { keys }),
    doubleClick: (x: number, y: number) => fire("dblclick", x, y),
    handle,
  };
}

describe("selecting", () => {
  test("a click takes the group, the next one a member; Shift adds and takes out", () => {
    const group = { groupId: "grp:1" };
    const elements = [shape("a", 100, 100, group), shape("b", 300, 100, group), shape("c", 500, 100)];
    const { controller, click } = open(elements);
    const selectedBy = (...args: Parameters<typeof click>) => {
      click(...args);
      return controller.state.selection.join("");
    };
    // The clicks run in the order of the array, and each starts from the selection that the one
    // before has left.
    expect([selectedBy(110, 110), selectedBy(110, 110), selectedBy(310, 110), selectedBy(510, 110)]).toEqual([
      "ab",
      "a",
      "b",
      "c",
    ]);
    // From "c", Shift adds the whole group and gives "cab". Shift on one member then takes the
    // whole group out again.
    expect(selectedBy(110, 110, { shiftKey: true })).toBe("cab");
    expect(selectedBy(310, 110, { shiftKey: true })).toBe("c");
    // Nothing lies at this point, so the click clears the selection.
    expect(selectedBy(700, 400)).toBe("");
  });

  test.each(["the grid", "Home"])(
    "a double-click that opens the slide from %s edits nothing on it",
    (from) => {
      const { controller, canvas, click, doubleClick } = open([text("a", { x: 100, y: 100, text: "Sales" })]);
      const editor = () => canvas.el.querySelector("[contenteditable]");
      const show = (on: boolean) => {
        // The two ways in which a slide can be out of reach: the whole studio is inert behind
        // Home, or the canvas is inactive behind the grid.
        if (from === "Home") controller.root.inert = !on;
        else canvas.setActive(on);
      };
      show(false);
      // This press doesn't reach the slide and so counts as the one that opens it.
      click(110, 110);
      show(true);
      // Near the first press and within 500 ms of it, so the click and the double-click after it
      // are ignored.
      click(110, 110);
      doubleClick(110, 110);
      expect([controller.state.selection, editor()]).toEqual([[], null]);
      // The ignored press did reach the slide and so opens nothing itself. That is why this one
      // works at once, however soon it follows.
      click(110, 110);
      doubleClick(110, 110);
      expect(editor()).not.toBeNull();
    },
  );

  test("a marquee takes what it covers, but no chrome", () => {
    const elements = [shape("m", 100, 100, { layer: "master" }), shape("a", 120, 100), shape("b", 300, 100)];
    const { controller, drag } = open(elements);
    // The rectangle ends at x = 300, just where "b" begins, so "b" is not covered. "m" is covered,
    // but belongs to the master layer.
    drag([50, 50], [300, 200]);
    expect(controller.state.selection).toEqual(["a"]);
    // Drawn from right to left, and over the last 10 units of "b" only: a partial overlap is
    // enough. Shift keeps "a".
    drag([450, 50], [390, 200], { keys: { shiftKey: true } });
    expect(controller.state.selection).toEqual(["a", "b"]);
  });

  test("handles fit what is selected", () => {
    const line = { shape: "line", h: 2 } as const;
    const elements = [
      shape("a", 0, 0, { locked: true }),
      shape("b", 0, 200, line),
      shape("c", 200, 200, line),
    ];
    const { controller, canvas } = open(elements);
    const handles = (...ids: string[]) => {
      controller.select(ids);
      return [...canvas.stage.querySelectorAll<HTMLElement>(".pvs-hnd")]
        .map(({ dataset }) => dataset.h)
        .join(" ");
    };
    // A locked element alone has no handles, and two lines get only the ends. In the mixed
    // selection the rectangle is no line, so all eight appear, although it is locked.
    expect([handles("a"), handles("b", "c"), handles("a", "b")]).toEqual(["", "w e", "nw n ne e se s sw w"]);
  });
});

describe("moving", () => {
  test.each([0.5, 1, 2])("snaps within six screen pixels at zoom %d", (zoom) => {
    const { canvas, drag, place, controller } = open([shape("a", 300, 200)]);
    // `zoomBy` takes a factor, hence the division by the zoom that fitting has chosen.
    canvas.zoomBy(zoom / canvas.zoom(), false);
    // Five screen pixels in slide units, 10 at zoom 0.5 and 2.5 at zoom 2: just within the
    // snapping distance of 6.
    const reach = 5 / zoom;
    const guides: string[] = [];
    // Moves the left edge from 300 to 48 plus the reach, from where it has to snap to 48.
    drag([350, 225], [350 - 252 + reach, 265], {
      // The guides are read before the release, which removes them.
      meanwhile: () =>
        guides.push(...[...canvas.stage.querySelectorAll(".pvs-guide")].map(({ className }) => className)),
    });
    // Only the vertical guide is required; the other axis may show one as well.
    expect([place("a")[0], guides]).toEqual([48, expect.arrayContaining(["pvs-guide is-x"])]);
    // Puts the shape back to 300, so that the same drag can be repeated with Alt and end where the
    // pointer left it.
    controller.undo();
    drag([350, 225], [350 - 252 + reach, 225], { keys: { altKey: true } });
    expect(place("a")[0]).toBeCloseTo(48 + reach, 1);
  });

  test("keeps to one axis with Shift, and leaves locked elements where they are", () => {
    // The top at 203 is 3 units from the locked neighbour's top at 200. Snapping would pull it
    // there if Shift did not hold the axis.
    const { controller, drag, place } = open([shape("a", 300, 203), shape("l", 100, 200, { locked: true })]);
    controller.select(["a", "l"]);
    // 100 across outweighs 5 down, so the movement is kept horizontal.
    drag([350, 225], [450, 230], { keys: { shiftKey: true } });
    expect([place("a"), place("l")]).toEqual([
      [400, 203],
      [100, 200],
    ]);
  });

  test("a small twitch is a click, and a cancelled drag leaves no trace", () => {
    const { controller, canvas, drag, place } = open([shape("a", 300, 200)]);
    // Two screen pixels at whatever zoom was fitted.
    const twitch = 2 / canvas.zoom();
    drag([350, 225], [350 + twitch, 225]);
    drag([350, 225], [450, 325], { cancels: true });
    // The node's own style is checked too, since a cancelled drag has already moved it in the
    // preview and must put it back.
    expect([place("a"), canvas.nodeFor("a")?.style.left, controller.store.canUndo]).toEqual([
      [300, 200],
      "300px",
      false,
    ]);
  });

  test("commands rest during a drag", () => {
    const { drag, place } = open([shape("a", 300, 200)]);
    const command = vi.fn();
    // Listens on the document, where a key that was stopped on its way doesn't arrive. With
    // `once`, the listener is still there for the second press only if the first never reached it.
    document.addEventListener("keydown", command, { once: true });
    const press = () =>
      document.body.dispatchEvent(new KeyboardEvent("keydown", { key: "Delete", bubbles: true }));
    drag([350, 225], [450, 325], { meanwhile: press });
    expect([command.mock.calls.length, place("a")]).toEqual([0, [400, 300]]);
    press();
    expect(command).toHaveBeenCalledOnce();
  });

  test("an agent's change waits for the release, and what it removed stays away", () => {
    const { controller, canvas, drag, element, place } = open([shape("a", 300, 200), shape("b", 500, 200)]);
    controller.select(["a", "b"]);
    // Both shapes are dragged, and "b" is taken out of the deck halfway.
    drag([350, 225], [350, 325], {
      meanwhile: () => {
        controller.apply([{ op: "removeElement", slideId: "s-1", elementId: "b" }], "agent");
        // The drawing waits: the node stays until the gesture is over.
        expect(canvas.nodeFor("b")).not.toBeNull();
      },
    });
    // "a" gets its new place, while no update is written for "b", which would otherwise name an
    // element that no longer exists.
    expect([place("a"), element("b"), canvas.nodeFor("b")]).toEqual([[300, 300], undefined, null]);
  });
});

test("a group's members grow with their frame, in one step", () => {
  const { controller, element, pull } = open([shape("a", 100, 100), shape("b", 300, 100)]);
  controller.select(["a", "b"]);
  // The common frame grows from 300 by 50 to 450 by 100, a factor of 1.5 across and 2 down. So
  // "b", 200 from the left edge, ends up 300 from it, at x = 400.
  pull("se", 150, 50);
  expect([element("a"), element("b")]).toMatchObject([
    { x: 100, y: 100, w: 150, h: 100 },
    { x: 400, y: 100, w: 150, h: 100 },
  ]);
  // One undo empties the history, so both members were changed in a single step.
  controller.undo();
  expect(controller.store.canUndo).toBe(false);
});

test("a table fills the frame that it is given, and stays as high as its words", () => {
  const sizes = { colWidths: [50, 150], rowHeights: [30, 30] };
  const rows = [
    ["Item", "Q1"],
    ["A", "1"],
  ];
  const table = newTableElement(DEFAULT_THEME, { x: 100, y: 100, w: 200, h: 60 });
  const { controller, element, pull } = open([{ ...table, id: "t", rows, ...sizes }]);
  controller.select(["t"]);
  // From 200 by 60 to 300 by 120: the columns grow by half and the rows double.
  pull("se", 100, 60);
  expect(element("t")).toMatchObject({ w: 300, h: 120, colWidths: [75, 225], rowHeights: [60, 60] });
  // Asks for a height of 20, less than two rows of words need.
  pull("se", 0, -100);
  expect(element("t").h).toBeGreaterThan(40);
});

describe("drawing", () => {
  // The second rectangle is a mere click and gets 180 by 110 around the pointer, moved left from
  // 860 to 780 to end at the slide's edge of 960. The line stays level at the height of the press,
  // and the table becomes higher than the 20 units that were drawn.
  test.each([
    ["rect", [100, 100], [220, 180], { x: 100, y: 100, w: 120, h: 80 }],
    ["rect", [950, 100], [950, 100], { x: 780, y: 45, w: 180, h: 110 }],
    ["line", [100, 100], [200, 200], { x: 100, y: 99, w: 100, h: 2 }],
    ["table", [100, 100], [400, 120], { kind: "table", w: 300, h: 100 }],
  ] as const)("%s from %o to %o", (tool, from, to, expected) => {
    const { controller, drag } = open([]);
    controller.setState({ tool });
    drag([...from], [...to]);
    expect(controller.elements()).toMatchObject([expected]);
    // A tool is good for one element.
    expect(controller.state.tool).toBe("select");
  });

  test("typing replaces the words of a new text box", async () => {
    const { controller, click } = open([]);
    controller.setState({ tool: "text" });
    click(100, 100);
    await userEvent.keyboard("Hello{Escape}");
    // The box begins at the pointer's x, but 18 units above its y.
    expect(controller.elements()).toMatchObject([{ kind: "text", text: "Hello", x: 100, y: 82 }]);
  });
});

describe("writing in place", () => {
  test("a list is edited by keys and becomes one step", async () => {
    const { controller, canvas, element } = open([
      text("t", { role: "bullets", text: "One\n\tTwo {#0f766e:**2**}", h: 200 }),
    ]);
    canvas.startTextEdit("t", false);
    // Leaving without a change must not add an undo step.
    await userEvent.keyboard("{Escape}");
    expect(controller.store.canUndo).toBe(false);
    canvas.startTextEdit("t", false);
    // Enter and Tab make "Three" a level deeper than the item before it. The next Enter adds an
    // empty item, which the three Backspaces take away again, so the "s" lands behind "Three". New
    // words take on the bold and the colour at the caret.
    await userEvent.keyboard("!{Enter}Three{Tab}{Enter}{Backspace}{Backspace}{Backspace}s{Escape}");
    expect(element("t")).toMatchObject({ text: "One\n\tTwo **{#0f766e:2!}**\n\t\t**{#0f766e:Threes}**" });
    controller.undo();
    expect(controller.store.canUndo).toBe(false);
  });

  test("words that were typed between asterisks become bold; no markup is ever shown", async () => {
    const markup = "**{#0f766e:A}** {#0f766e:B}";
    const { canvas, element } = open([text("t", { text: markup, h: 27 })]);
    canvas.startTextEdit("t", false);
    // Reads the words under edit, where colours and bold are styles and not signs.
    expect(document.activeElement?.textContent).toBe("A B");
    await userEvent.keyboard(" **D**{Escape}");
    // The asterisks have turned into bold, and "D" has kept the colour of the "B" before it. The
    // height stays 27, as there is still one line.
    expect(element("t")).toMatchObject({ text: "**{#0f766e:A}** {#0f766e:B }**{#0f766e:D}**", h: 27 });
  });

  // The § signs in the third column show where the second half of the test types: at the start and
  // end of the first line, then at the start and end of the last. A text of one line gets two at
  // either end, and an empty last line gets both of its signs together.
  test.each<[string, string, string, Partial<TextElement>]>([
    [
      "spacers and mixed sizes",
      "{20:Net} {8:x}\n{6:\u00a0}\nAfter",
      "{20:§Net} {8:x§}\n{6:\u00a0}\n§After§",
      {},
    ],
    [
      "breaks",
      "One\u2028\u2028**two**\u2028",
      "§One§\u2028\u2028**two**\u2028§§",
      { style: { wrap: false } },
    ],
    ["page numbers", "Page **{page}** of {pages}", "§§Page **{page}** of {pages}§§", { role: "footer" }],
    [
      "a list",
      "\u2060*Head* \\*\n\tSix, with words for two lines\n\t\u2060\u00a0\n\tSeven",
      "\u2060*§Head* \\*§\n\tSix, with words for two lines\n\t\u2060\u00a0\n\t§Seven§",
      {
        w: 120,
        style: { bullets: true, bulletStyle: "number", firstNumber: 6, levels: [{ hang: 30, fontSize: 9 }] },
      },
    ],
    [
      "a text that is too high",
      "One\nTwo\nThree",
      "§One§\nTwo\n§Three§",
      { h: 20, style: { valign: "middle" } },
    ],
    ["a text that is drawn smaller", "One\nTwo", "§One§\n§Two§", { h: 20, style: { autofit: "shrink" } }],
  ])(
    "%s: a text under edit looks as on the slide, and only what is typed changes",
    async (_, before, after, more) => {
      const { controller, canvas, element } = open([text("t", { h: 200, ...more, text: before })]);
      // Looks the node up anew each time, as a repaint may have replaced it.
      const places = () => letterPlaces(canvas.nodeFor("t"), canvas.zoom());
      const drawn = places();
      canvas.startTextEdit("t", false);
      expect(places()).toEqual(drawn);
      const home = "{Control>}{Home}{/Control}";
      // The start of the text, the end of its first line, the start of its last line and its end.
      const ways = [home, "{End}", "{Control>}{End}{/Control}{Home}", "{End}"];
      // A letter that is typed and deleted at each of these places must leave no trace in the
      // layout.
      for (const way of ways) await userEvent.keyboard(`${way}x{Backspace}`);
      expect(places()).toEqual(drawn);
      await userEvent.keyboard("{Escape}");
      // Compares the stored markup, which is where spacers, breaks and escaped signs would get
      // lost on the way through the editor.
      expect([element("t"), controller.store.canUndo]).toMatchObject([{ text: before }, false]);
      expect(places()).toEqual(drawn);
      canvas.startTextEdit("t", false);
      for (const way of ways) await userEvent.keyboard(`${way}§`);
      await userEvent.keyboard("{Escape}");
      expect(element("t")).toMatchObject({ text: after });
    },
  );

  test("a short text that grows out of its box is drawn smaller while it is typed", async () => {
    const style = { autofit: "shrink", fontSize: 24 } as const;
    const { canvas } = open([text("t", { text: "One", w: 200, h: 60, style })]);
    const places = () => letterPlaces(canvas.nodeFor("t"), canvas.zoom());
    canvas.startTextEdit("t", false);
    await userEvent.keyboard(" and more words, and more");
    // Measured under edit and compared with the same text after it, so the smaller size has to be
    // there already while typing.
    const typed = places();
    await userEvent.keyboard("{Escape}");
    expect(typed).toEqual(places());
  });

  test("typing can be taken back within the text", async () => {
    const { canvas, element } = open([text("t", { text: "One" })]);
    canvas.startTextEdit("t", false);
    // The first z takes back the "x" and the second one the Enter, since a change of the items is
    // a step apart from the typing around it.
    await userEvent.keyboard(" two{Enter}x{Control>}zz{/Control}{Escape}");
    expect(element("t")).toMatchObject({ text: "One two" });
    canvas.startTextEdit("t", false);
    await userEvent.keyboard("!{Home}x{Control>}z{/Control}{Escape}");
    expect(element("t")).toMatchObject({ text: "One two!" });
  });

  test("soft line breaks and Word's bullets arrive, and leave as characters that every program knows", () => {
    const { canvas, element } = open([text("t", { text: "One" })]);
    canvas.startTextEdit("t", true);
    // One clipboard object serves both events, so after the copy it holds what the editor has
    // written into it.
    const clipboardData = new DataTransfer();
    const send = (type: string) =>
      document.activeElement?.dispatchEvent(new ClipboardEvent(type, { clipboardData, bubbles: true }));
    clipboardData.setData("text/plain", "\uf0a7 Plan\vand budget");
    send("paste");
    // Copying needs a selection; with a mere caret the editor leaves the clipboard as it is.
    getSelection()?.selectAllChildren(document.activeElement!);
    send("copy");
    expect(clipboardData.getData("text/plain")).toBe("▪ Plan\nand budget");
    canvas.startTextEdit("t", false);
    expect(element("t")).toMatchObject({ text: "▪ Plan\u2028and budget" });
  });

  test("a box that gets narrower makes room for its lines", () => {
    const { controller, pull, element } = open([text("t", { text: "One two three four five", h: 27 })]);
    controller.select(["t"]);
    // Moves the left side in from a width of 300 to 100, where the words need three lines of 27.
    pull("w", 200, 0);
    expect(element("t")).toMatchObject({ w: 100, y: 100, h: 81 });
    // Asks for a height of 21. The lines still need 81, and the top goes back to 100 because the
    // bottom side stays in place.
    pull("n", 0, 60);
    expect(element("t")).toMatchObject({ y: 100, h: 81 });
  });

  test("a box grows with its text, to the slide's edge at most", async () => {
    // "low" reaches from 500 to 540, the bottom of the slide, so it has no room to grow.
    const { canvas, element } = open([text("t", { text: "One" }), text("low", { y: 500, text: "One" })]);
    canvas.startTextEdit("t", false);
    await userEvent.keyboard("{Enter}Two{Enter}Three{Escape}");
    expect(element("t").h).toBeCloseTo(81, 0);
    canvas.startTextEdit("low", false);
    await userEvent.keyboard("{Enter}Two{Enter}Three{Escape}");
    expect(element("low").h).toBe(40);
  });

  test("lines in the middle or at the bottom of a box stay there when it grows", async () => {
    const { canvas, element } = open([
      text("middle", { y: 100, h: 30, text: "One", style: { fontSize: 20, valign: "middle" } }),
      text("bottom", { y: 300, h: 30, text: "One", style: { fontSize: 20, valign: "bottom" } }),
      text("edge", { y: 10, h: 30, text: "One", style: { fontSize: 20, valign: "bottom" } }),
    ]);
    for (const id of ["middle", "bottom", "edge"]) {
      canvas.startTextEdit(id, false);
      await userEvent.keyboard("{Enter}Two{Escape}");
    }
    // All three grow from 30 to 60. Half of the 30 goes above the middle one and all of it above
    // the bottom one. The last would end up at -20 and stops at 0.
    expect(element("middle")).toMatchObject({ y: 85, h: 60 });
    expect(element("bottom")).toMatchObject({ y: 270, h: 60 });
    expect(element("edge")).toMatchObject({ y: 0, h: 60 });
  });

  test("a text that is higher than its box grows it by new lines alone", async () => {
    const { canvas, element } = open([text("t", { text: "One\nTwo", h: 30 })]);
    canvas.startTextEdit("t", false);
    // Two lines of 27 are already higher than the box of 30. A letter that adds no line must not
    // correct that.
    await userEvent.keyboard("!{Escape}");
    expect(element("t")).toMatchObject({ text: "One\nTwo!", h: 30 });
    canvas.startTextEdit("t", false);
    await userEvent.keyboard("{Enter}Three{Escape}");
    // The old height plus one line, 30 + 27, and not the 81 that three lines take.
    expect(element("t").h).toBe(57);
  });

  test("lines that were broken by hand wrap once they are longer than their box", async () => {
    const style = { fontSize: 20, wrap: false };
    const { canvas, element } = open([
      text("t", { text: "Sales\nNorth", w: 160, style }),
      text("label", { y: 300, text: "Sales", w: 160, style: { ...style, autofit: "resize" } }),
      text("word", { y: 400, text: "Needs", w: 90, style }),
    ]);
    // Types at the end of a text and returns the element as it is once the edit is over.
    const type = async (id: string, words: string) => {
      canvas.startTextEdit(id, false);
      await userEvent.keyboard(`${words}{Escape}`);
      return element(id);
    };
    // Still shorter than its box, so the lines stay as they were broken by hand.
    expect(await type("t", " 25")).toMatchObject({ style: { wrap: false } });
    expect(await type("t", " and all that lies beyond")).toMatchObject({ style: { wrap: true } });
    // A box that resizes with its text keeps its single line.
    expect(await type("label", " of the north, the south and the east")).toMatchObject({
      style: { wrap: false },
    });
    // One long word has no place to wrap, so wrapping isn't turned on for it.
    expect(await type("word", "assessment")).toMatchObject({ style: { wrap: false } });
  });

  test("the view follows what is typed", async () => {
    const { canvas, element } = open([text("t", { x: 600, w: 340, text: "One" })]);
    canvas.startTextEdit("t", false);
    // Zooms in after the edit has begun, so that the text near the right edge of the slide needs
    // scrolling to be seen.
    canvas.zoomBy(2.5, false);
    await userEvent.keyboard(" two");
    const caret = getSelection()!.getRangeAt(0).getBoundingClientRect();
    expect(caret.right).toBeLessThan(canvas.el.getBoundingClientRect().right);
    await userEvent.keyboard("{Escape}");
    expect(element("t")).toMatchObject({ text: "One two" });
  });

  // An emptied text disappears from a finished slide, but stays as an empty box in an outline.
  test.each([
    ["built", undefined],
    ["outline", { text: "" }],
  ] as const)("on a slide that is %s, an emptied box becomes %o", async (status, expected) => {
    const { doubleClick, element } = open([text("t")], { status });
    doubleClick(110, 110);
    await userEvent.keyboard("{Control>}a{/Control}{Backspace}{Escape}");
    if (expected) expect(element("t")).toMatchObject(expected);
    else expect(element("t")).toBeUndefined();
  });

  test("the edit belongs to the slide where it began; page numbers stay tokens", async () => {
    const { controller, canvas } = open([text("t", { text: "{page}" })]);
    canvas.startTextEdit("t", false);
    await userEvent.keyboard(" of 9");
    // Goes to the other slide without ending the edit.
    controller.go("s-2");
    expect(canvas.isEditing()).toBe(true);
    await userEvent.keyboard("{Escape}");
    // Reads the first slide directly, as the controller is now on the second. The number that was
    // shown under edit is stored as its token again.
    expect(controller.deck.slides[0].elements).toMatchObject([{ text: "{page} of 9" }]);
  });

  test("whoever takes the focus away keeps it", async () => {
    const { canvas, element } = open([text("t", { text: "One" })]);
    const field = document.body.appendChild(document.createElement("input"));
    disposals.push(() => field.remove());
    canvas.startTextEdit("t", false);
    await userEvent.keyboard("!");
    field.focus();
    // Losing the focus ends the edit, and ending it must not pull the focus back.
    expect([element("t"), document.activeElement]).toMatchObject([{ text: "One!" }, field]);
  });

  test("a long edit is in the deck while it goes on, and is one step to undo", async () => {
    const { controller, canvas, element } = open([text("t", { text: "One" })]);
    canvas.startTextEdit("t", false);
    await userEvent.keyboard(" two");
    // Waits for the text to be saved in a pause, with the edit still open.
    await expect.poll(() => element("t"), { timeout: 3000 }).toMatchObject({ text: "One two" });
    await userEvent.keyboard(" three{Escape}");
    expect(element("t")).toMatchObject({ text: "One two three" });
    controller.undo();
    // The saving in between and the final one have to merge, so a single undo goes back to before
    // the edit.
    expect([element("t"), controller.store.canUndo]).toMatchObject([{ text: "One" }, false]);

    canvas.startTextEdit("t", false);
    await userEvent.keyboard("!");
    await expect.poll(() => element("t"), { timeout: 3000 }).toMatchObject({ text: "One!" });
    // The deck already holds the "!" here. Taking it back by hand must leave neither the letter
    // nor an undo step behind.
    await userEvent.keyboard("{Backspace}{Escape}");
    expect([element("t"), controller.store.canUndo]).toMatchObject([{ text: "One" }, false]);
  });

  test("a placeholder's first line is its label", async () => {
    const { canvas, element } = open([
      {
        kind: "placeholder",
        id: "p",
        x: 0,
        y: 0,
        w: 200,
        h: 100,
        intent: "chart",
        label: "Chart",
        notes: [],
        tone: "blue",
      },
    ]);
    canvas.startTextEdit("p");
    // The typing replaces the old label, since the edit starts with everything selected. The empty
    // line between is dropped from the notes.
    await userEvent.keyboard("Sales{Enter}{Enter}By region{Escape}");
    expect(element("p")).toMatchObject({ label: "Sales", notes: ["By region"] });
  });
});

test("Tab goes through a table's cells; an untouched cell keeps its markup", async () => {
  const rows = [
    ["Item", "Q1"],
    ["**A**", "1"],
  ];
  const { controller, doubleClick, element } = open([
    { ...newTableElement(DEFAULT_THEME, { x: 100, y: 100, w: 200, h: 60 }), id: "t", rows },
  ]);
  // Hits the second cell of the first row.
  doubleClick(290, 110);
  // The first Tab leads to the cell with bold words, which is passed without typing, and the
  // second to the last cell.
  await userEvent.keyboard("Q4{Tab}{Tab}2{Tab}");
  expect((element("t") as TableElement).rows).toEqual([
    ["Item", "Q4"],
    ["**A**", "2"],
  ]);
  // Two cells were changed, so two undos bring back the start; passing through the third has added
  // none.
  controller.undo();
  controller.undo();
  expect(controller.store.canUndo).toBe(false);
});

test.each(["One  two\t", "Three words\tin a cell that wraps\t", "One\nTwo\t"])(
  "the cell %j looks under edit as on the slide",
  (value) => {
    const made = newTableElement(DEFAULT_THEME, { x: 100, y: 100, w: 200, h: 60 });
    // Aligned to the right, so that white space at the end which is laid out differently under
    // edit would shift the letters.
    const cells = { "0,0": { align: "right" } } as const;
    const { canvas, doubleClick } = open([{ ...made, id: "t", rows: [[value, "1"]], cells }]);
    const places = () => letterPlaces(canvas.nodeFor("t"), canvas.zoom());
    const drawn = places();
    doubleClick(110, 110);
    // Without an open editor the comparison below would hold for no reason.
    expect(document.querySelector("td.is-editing, th.is-editing")).not.toBeNull();
    expect(places()).toEqual(drawn);
  },
);

test("signs of the markup that are typed into a cell stay signs", async () => {
  const rows = [
    ["Item", "Q1"],
    ["A", "1"],
  ];
  const { controller, canvas, doubleClick, element } = open([
    { ...newTableElement(DEFAULT_THEME, { x: 100, y: 100, w: 200, h: 30 }), id: "t", rows },
  ]);
  doubleClick(110, 110);
  await userEvent.keyboard("2*3*4{Enter}");
  const table = element("t") as TableElement;
  // Compares the words as they are read. How the stars are escaped in the stored cell is left
  // open.
  expect(table.rows.map((row) => row.map(richTextPlain))).toEqual([
    ["2*3*4", "Q1"],
    ["A", "1"],
  ]);
  // The given height of 30 is too low for two rows, and finishing the cell corrects it.
  // `offsetHeight` is not affected by scaling transforms, so it can be compared with slide units.
  expect(table.h).toBe(canvas.nodeFor("t")?.querySelector("table")?.offsetHeight);
  controller.undo();
  // The new height belongs to the same step as the words.
  expect(element("t")).toMatchObject({ rows, h: 30 });
});

test("a table's frame follows its rows while cells are filled and emptied", async () => {
  const { doubleClick, element, canvas } = open([
    { ...newTableElement(DEFAULT_THEME, { x: 100, y: 100, w: 200, h: 20 }), id: "t", rows: [["A", "1"]] },
  ]);
  const drawnHeight = () => canvas.nodeFor("t")?.querySelector("table")?.offsetHeight;
  // The long text makes the row higher and the short one lets it shrink, so the frame has to
  // follow both ways.
  for (const typed of ["A name that takes several lines in here", "B"]) {
    doubleClick(110, 110);
    await userEvent.keyboard(`${typed}{Enter}`);
    expect(element("t").h).toBe(drawnHeight());
  }
});

test("a right-click selects a whole group and offers what it allows", () => {
  const group = { groupId: "grp:1" };
  const { controller, fire } = open([shape("a", 100, 100, group), shape("b", 300, 100, group)]);
  const rows = () => [...document.querySelectorAll(".pvs-pop-label")].map(({ textContent }) => textContent);
  // Nothing lies here, so only pasting is on offer.
  fire("contextmenu", 600, 400);
  expect(rows()).toEqual(["Paste"]);
  fire("contextmenu", 110, 110);
  expect(controller.state.selection).toEqual(["a", "b"]);
  expect(rows()).toContain("Ungroup");
});

test("an element under the chart editor stays hidden through repaints", () => {
  const { canvas } = open([shape("a", 100, 100)]);
  canvas.holdElement("a");
  // A repaint must not bring the element back while it is held.
  canvas.paint();
  expect(canvas.nodeFor("a")?.ariaHidden).toBe("true");
  canvas.holdElement(null);
  expect(canvas.nodeFor("a")?.ariaHidden).toBeNull();
});

test("a press on an element ends the selection of text elsewhere, which would be copied in its place", () => {
  const { drag } = open([shape("a", 100, 100)]);
  const answer = document.createElement("p");
  answer.textContent = "Sales grew";
  document.body.append(answer);
  // The paragraph stands outside the mounted root and needs its own removal.
  disposals.push(() => answer.remove());
  getSelection()?.selectAllChildren(answer);
  drag([110, 110], [110, 110]);
  expect(`${getSelection()}`).toBe("");
});

test("a double-click on a chart opens its editor", () => {
  // The editor is passed in as an option, so the test sees the call without opening one.
  const openChartEditor = vi.fn();
  const spec = { type: "stackedBar", version: "1" } as never;
  const table = { categories: ["A"], series: [{ id: "S1", name: "S" }], values: [[1]] };
  const chart = { kind: "chart", id: "c", x: 100, y: 100, w: 200, h: 200, table, spec } as const;
  const { doubleClick } = open([chart], {}, { openChartEditor });
  doubleClick(200, 200);
  expect(openChartEditor).toHaveBeenCalledWith("c");
});

// The heights at which to press: 110 falls into the text box, 310 into the table that begins at
// 300.
test.each([
  ["text", 110],
  ["cell", 310],
])("a %s that ends as it began is in the deck as it was, whatever an agent did meanwhile", async (_, y) => {
  const table = newTableElement(DEFAULT_THEME, { x: 100, y: 300, w: 300, h: 60 });
  const { controller, doubleClick } = open([
    text("t", { text: "**One**" }),
    { ...table, rows: [["**Cell**"]] },
  ]);
  // Kept from before the edit, for the comparison at the end.
  const { slides } = controller.deck;
  const holdsTyped = () => JSON.stringify(controller.deck).includes("typed");
  doubleClick(110, y);
  await userEvent.keyboard("{End} typed");
  // The words must have been saved once, as otherwise there would be nothing to take back out of
  // the deck.
  await expect.poll(holdsTyped, { timeout: 3000 }).toBe(true);
  // Puts a foreign change after the saved words, so the edit's own step is no longer the latest
  // one when it ends.
  controller.apply([{ op: "updateSlide", slideId: "s-2", patch: { notes: "agent" } }], "agent");
  // Six Backspaces for the six characters of " typed".
  await userEvent.keyboard("{Backspace>6/}{Escape}");
  expect(controller.deck.slides[0].elements).toMatchObject(slides[0].elements);
});

test("words in a cell keep their looks", async () => {
  const table = { ...newTableElement(DEFAULT_THEME, { x: 100, y: 100, w: 400, h: 130 }), id: "t" };
  const { doubleClick, element } = open([{ ...table, rows: [["**Net** {#0f766e:{page}}"]] }]);
  doubleClick(110, 110);
  // The page token is shown as the number of the slide under edit.
  expect(document.activeElement?.textContent).toBe("Net 1");
  await userEvent.keyboard("{Home}§{End}§{Enter}");
  // Each sign takes on the look of the words it touches: bold at the start, coloured at the end.
  expect((element("t") as TableElement).rows).toEqual([["**§Net** {#0f766e:{page}§}"]]);
});

test("what is typed in a cell is in the deck before the edit ends, as one step", async () => {
  const table = { ...newTableElement(DEFAULT_THEME, { x: 100, y: 100, w: 400, h: 130 }), id: "t" };
  const { controller, doubleClick, element } = open([table]);
  doubleClick(110, 110);
  await userEvent.keyboard("Dr");
  // No key has ended the edit yet, so this can only come from saving while typing.
  await expect.poll(() => (element("t") as TableElement).rows[0][0]).toBe("Dr");
  await userEvent.keyboard("aft{Enter}");
  expect((element("t") as TableElement).rows[0][0]).toBe("Draft");
  controller.undo();
  expect(controller.store.canUndo).toBe(false);
});

test("the colour of a picture under words is known once the slide is shown", async () => {
  // A picture of a single colour as a data URL, so the test needs no network and the result is
  // exact.
  const src = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><path fill="#123456" d="M0 0h9v9H0z"/></svg>')}`;
  const picture = { id: "picture", kind: "image", x: 0, y: 0, w: 960, h: 540, src, fit: "cover" } as const;
  const { controller, element } = open([picture, text("words")]);
  const ground = () => groundOf(controller.deck.slides[0], DEFAULT_THEME, element("words"));
  // The picture has yet to be loaded and measured, so there is no colour at first.
  expect(ground()).toBeUndefined();
  // The fill `#123456` in decimal: 0x12 is 18, 0x34 is 52 and 0x56 is 86.
  await expect.poll(ground).toBe("rgba(18,52,86,1)");
});
