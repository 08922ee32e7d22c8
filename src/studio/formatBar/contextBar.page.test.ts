/*
 * Drives the bar in a real browser page against a real controller, deck and canvas. Each test
 * selects elements by id, presses controls by their label, and then reads the deck, the bar or the
 * drawn slide. Setup mounts everything anew for each test, so the shared variables hold that
 * test's own instances. Most presses are synthetic clicks; real pointer input is used where the
 * code listens for more than a click.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { DeckStore } from "../../deck/deckStore";
import { DEFAULT_THEME, newDeck, newSlide } from "../../deck/model/factories";
import type { SlideElement } from "../../deck/model/schemas";
import { chartStarters } from "../../kernel/factory/chartStarters";
import { ganttSampleModel } from "../../kernel/factory/ganttSample";
import { closePopover } from "../../ui/popups/popover";
import { mountSlideCanvas, type SlideCanvas } from "../canvas/slideCanvas";
import {
  newChartElement,
  newIconElement,
  newShapeElement,
  newTableElement,
  newTextElement,
} from "../elements/elementFactories";
import { StudioController } from "../studioController";
import { injectStudioStyles } from "../styles/studioStyles";
import { mountContextBar } from "./contextBar";

const box = (x: number, y: number) => ({ x, y, w: 120, h: 60 });
const theme = DEFAULT_THEME;
/**
 * The ids are what the tests select by. "small" has a run with its own colour and size inside the
 * text, so that commands on the whole element can be seen to reach its words too.
 */
const ELEMENTS = [
  { ...newTextElement(theme, box(20, 200), "small {#ff0000,30:red}"), id: "small", style: { fontSize: 12 } },
  { ...newTextElement(theme, box(20, 300)), id: "list", role: "bullets", style: { fontSize: 30 } },
  { ...newShapeElement("rect", theme, box(200, 200)), id: "rect" },
  { ...newShapeElement("arrow", theme, box(200, 300)), id: "arrow" },
  { ...newTableElement(theme, { ...box(400, 200), w: 300 }), id: "table" },
  { ...newIconElement("tb:rocket", theme, box(750, 200)), id: "icon" },
  { ...newChartElement(chartStarters[0].build(), { ...box(400, 330), w: 300 }), id: "chart" },
] as SlideElement[];

let controller: StudioController;
let bar: HTMLElement;
let canvas: SlideCanvas;

beforeEach(() => {
  // Stands in for the icon library that would be fetched; it holds the one icon that the "icon"
  // element uses.
  const library = { id: "tb", icons: [{ n: "rocket", d: "Rocket", c: "interface", o: "<path/>" }] };
  vi.stubGlobal("fetch", async () => Response.json(library));
  injectStudioStyles();
  const root = document.body.appendChild(document.createElement("div"));
  root.className = "pvs-root";
  // The clone gives each test its own elements, so an edit can't reach the next test through
  // ELEMENTS.
  const slides = [newSlide({ elements: structuredClone(ELEMENTS) })];
  controller = new StudioController(root, new DeckStore(newDeck({ slides })));
  canvas = mountSlideCanvas(controller);
  canvas.el.style.cssText += "position:absolute; inset:0";
  // No editChart is passed, so "Edit chart" is missing from the labels expected below.
  bar = mountContextBar(controller, canvas, { blocked: () => false });
  root.append(canvas.el, bar);
  canvas.fit(false);
});
afterEach(() => {
  // The helpers look for panels in the whole document, so one that stayed open could be found by
  // the next test.
  closePopover();
  controller.root.remove();
  vi.unstubAllGlobals();
});

const labels = () => [...bar.querySelectorAll("button")].map(({ ariaLabel }) => ariaLabel);
/**
 * click() sends no pointerdown, so a press made this way leaves the focused table cell alone. A
 * missing control throws with its label, instead of letting the test go on without the press.
 */
const press = (label: string, within: ParentNode = bar) => {
  const button = within.querySelector<HTMLElement>(`[aria-label="${label}"]`);
  if (!button) throw new Error(`No control "${label}"`);
  button.click();
};
const pressIn = (label: string) => press(label, document.querySelector(".pvs-popover")!);
/**
 * Looks the element up in the deck at each call and narrows its type. A result kept from before a
 * command doesn't show what the command did, so call it again.
 */
const element = <Kind extends SlideElement["kind"]>(id: string, kind: Kind) => {
  const [found] = controller.elements([id]);
  if (found?.kind !== kind) throw new Error(`${id} is no ${kind}`);
  return found as Extract<SlideElement, { kind: Kind }>;
};
const sizes = () => ["small", "list"].map((id) => element(id, "text").style.fontSize);

// A text together with a shape has no section of its own, which leaves Group and Delete. The
// icon's switch is there because its id starts with "tb:".
test.each([
  [
    ["small", "rect"],
    ["Group", "Delete"],
  ],
  [["arrow"], ["Line colour", "Weight and dash", "Arrowheads", "Delete"]],
  [["icon"], ["Colour", "Switch to filled", "Delete"]],
  [["chart"], ["Chart type", "Copy or export chart", "Delete"]],
])("%j has its own controls", (selection, expected) => {
  controller.select(selection);
  expect(bar.hidden).toBe(false);
  expect(labels()).toEqual(expected);
  // The selection is still there; another tool is enough to hide the bar.
  controller.setState({ tool: "rect" });
  expect(bar.hidden).toBe(true);
});

test("texts grow each from their own size, with the words in them, in one step", () => {
  controller.select(["small", "list"]);
  press("Larger");
  // The step depends on each size: 12 grows by 1, 30 by 4. The run of 30 inside "small" grows by
  // its own step as well, to 34.
  expect(sizes()).toEqual([13, 34]);
  expect(element("small", "text").text).toBe("small {#ff0000,34:red}");
  press("Larger");
  press("Larger");
  expect(element("list", "text").h).toBeGreaterThanOrEqual(63); // a line of 42 points
  // Three presses on two texts are undone by three undos, so each press is one step for both.
  for (let step = 0; step < 3; step++) controller.undo();
  expect(sizes()).toEqual([12, 30]);
  controller.select(["list"]);
  press("Bullets");
  expect(element("list", "text")).toMatchObject({ role: "body", style: { bullets: false, fontSize: 30 } });
  // Imported texts with indented lines are lists without bullets.
  const style = { bullets: true, bulletStyle: "none" };
  const { slideId } = controller.state;
  controller.apply([{ op: "updateElement", slideId, elementId: "list", patch: { style } }]);
  // The list has bullets switched on but of style "none", so the press gives it visible ones
  // rather than switching them off.
  press("Bullets");
  expect(element("list", "text").style).toMatchObject({ bullets: true, bulletStyle: "circle" });
});

// Picking a colour for the element drops the run's own colour, "#ff0000", but keeps its size of
// 30. The label shows the colour in capitals while the deck stores it in small letters.
test("a text colour holds for every word, and the open panel follows what is undone", () => {
  controller.select(["small"]);
  press("Text colour");
  const chosen = () => document.querySelector(".qd-swatch--selected")?.ariaLabel;
  pressIn("Deck #64748B");
  expect(element("small", "text")).toMatchObject({ text: "small {30:red}", style: { color: "#64748b" } });
  expect(chosen()).toBe("Deck #64748B");
  controller.undo();
  // The panel is still open here: undo changes the deck, the bar is drawn again, and that calls
  // the panel's refresh.
  expect(chosen()).toBe("Deck #0F172A");
  // A second press on the control whose panel is open closes it and opens nothing.
  press("Text colour");
  expect(document.querySelector(".pvs-popover")).toBeNull();
});

// Only a weight is typed, yet the stroke gets the theme's text colour, as a weight without a
// colour would show nothing. 3.3 becomes 3.5, the nearest half point. "No line" resets both fields
// together.
test("a border needs a colour and a weight, and gets both", async () => {
  controller.select(["rect"]);
  press("Border");
  const weight = document.querySelector<HTMLInputElement>(".qd-line-width-input")!;
  await userEvent.fill(weight, "3.3");
  await userEvent.keyboard("{Enter}");
  expect(weight.value).toBe("3.5");
  expect(element("rect", "shape")).toMatchObject({ stroke: theme.colors.text, strokeWidth: 3.5 });
  pressIn("Dot");
  expect(element("rect", "shape").dash).toBe("dot");
  pressIn("No line");
  expect(element("rect", "shape")).toMatchObject({ stroke: "none", strokeWidth: 0 });
});

test("words stay readable on a new fill, and have their usual colour again without it", () => {
  const shapeText = () => element("rect", "shape").textStyle?.color;
  // Keys are "row,column" and count from zero. No cell has been pressed, so the fill goes to every
  // cell and any of them would do for this check.
  const cellText = () => element("table", "table").cells?.["1,1"]?.color;
  for (const [id, control, color] of [
    ["rect", "Fill", shapeText],
    ["table", "Cell fill", cellText],
  ] as const) {
    controller.select([id]);
    press(control);
    pressIn("Deck #0F172A");
    // White is set because the fill is dark. Without a fill the colour is removed instead of set
    // to a default, hence undefined.
    expect(color()).toBe("#fff");
    pressIn("No fill");
    expect(color()).toBeUndefined();
  }
});

// Taking the head away changes the shape itself from "arrow" to "line". Choosing another end
// afterwards keeps it a line and stores the end in tailEnd.
test("an arrow without its head is a line", () => {
  controller.select(["arrow"]);
  press("Arrowheads");
  const ends = document.querySelector<HTMLElement>("[role='radiogroup'][aria-label='End']")!;
  expect(ends.querySelector("[aria-checked='true']")?.ariaLabel).toBe("Arrow");
  // The search is kept to the End group, so the press can't land on an equal label elsewhere in
  // the panel.
  press("None", ends);
  expect(element("arrow", "shape")).toMatchObject({ shape: "line" });
  press("Oval", ends);
  expect(element("arrow", "shape")).toMatchObject({ shape: "line", tailEnd: "oval" });
});

// Two input events stand for a drag. One undo must bring back the very deck object from before,
// which toBe compares by identity.
test("a drag in the colour picker is one step", async () => {
  controller.select(["icon"]);
  const before = controller.deck;
  press("Colour");
  pressIn("Custom colour");
  const hue = document.querySelector<HTMLInputElement>(".qd-colorpicker__range--hue")!;
  for (const [value, color] of [
    ["0", "#EB2525"],
    ["120", "#25EB25"],
  ]) {
    hue.value = value;
    hue.dispatchEvent(new Event("input"));
    // Waiting for each colour to reach the deck makes sure that there really are two changes for
    // the undo to cover, not just the last one.
    await expect.poll(() => element("icon", "icon").color).toBe(color);
  }
  controller.undo();
  expect(controller.deck).toBe(before);
});

test("table commands are about the cell that was pressed, and about all cells without one", async () => {
  const firstColumn = () => element("table", "table").rows.map(([text]) => text);
  controller.select(["table"]);
  press("Cell fill");
  pressIn("Deck #2563EB");
  // Four rows of four columns: with no cell pressed, the fill is stored for all 16.
  expect(Object.keys(element("table", "table").cells ?? {})).toHaveLength(16);
  closePopover();

  // A real click, because the cell focus follows pointerdown. The table is already selected, so
  // this press counts as one on its cell.
  await userEvent.click(document.querySelector("[data-row='1'][data-col='0']")!);
  press("Insert row above");
  press("Delete row");
  // The focus stays with "Revenue" when the new row pushes it from row 1 to row 2, so "Delete row"
  // removes that one and keeps the empty row. Row 2 is then "Cost".
  expect(firstColumn()).toEqual(["Item", "", "Cost", "Margin"]);
  // The mark is set in an animation frame after the change, so it has to be waited for.
  await vi.waitFor(() => expect(document.querySelector(".pvs-ctx-cell")?.textContent).toBe("Cost"));
  press("Align right");
  // Only the focused cell is aligned; its neighbour keeps the fill from before and has no
  // alignment.
  const looks = ["2,0", "2,1"].map((key) => element("table", "table").cells?.[key]);
  expect(looks.map((cell) => [cell?.fill, cell?.align])).toEqual([
    ["#2563eb", "right"],
    ["#2563eb", undefined],
  ]);
});

test("undo that takes the cell in focus away leaves no command about it", async () => {
  controller.select(["table"]);
  await userEvent.click(document.querySelector("[data-row='3'][data-col='0']")!);
  // The focused cell moves from row 3 to row 4. Undo leaves rows 0 to 3, so the focus is dropped,
  // and "Delete row" without a cell takes the last row.
  press("Insert row above");
  controller.undo();
  press("Delete row");
  expect(element("table", "table").rows.map(([text]) => text)).toEqual(["Item", "Revenue", "Cost"]);
});

/**
 * Goes through the menu as a user would and finds the row by its exact text. An unknown name
 * clicks nothing, so the caller has to check the type that results.
 */
function chooseType(name: string) {
  press("Chart type");
  [...document.querySelectorAll<HTMLElement>(".pvs-pop-item")]
    .find(({ textContent }) => textContent === name)
    ?.click();
}

test("another kind of chart keeps the data and the title", () => {
  const { spec, table } = element("chart", "chart");
  const title = { text: "Sales" };
  controller.apply([
    {
      op: "updateElement",
      slideId: controller.state.slideId,
      elementId: "chart",
      patch: { spec: { ...spec, title } },
    },
  ]);
  controller.select(["chart"]);
  // Two swaps in a row, so the data and the title must also survive the kind in between.
  for (const name of ["Doughnut chart", "Line chart"]) chooseType(name);
  const swapped = element("chart", "chart");
  expect(swapped.spec).toMatchObject({ type: "line", title });
  expect(swapped.table.values).toEqual(table.values);
});

test("a table's frame grows with its text", () => {
  controller.select(["table"]);
  for (let step = 0; step < 9; step++) press("Larger");
  const { offsetHeight = 0 } = canvas.nodeFor("table")?.querySelector("table") ?? {};
  expect(offsetHeight).toBeGreaterThan(150);
  // offsetHeight is a whole number while the frame's height may have a fraction, hence the
  // tolerance of less than 1.
  expect(Math.abs(element("table", "table").h - offsetHeight)).toBeLessThan(1);
});

// The table's 10 becomes 11, so the cell's 20 has to become 22 to stay twice as large.
test("a table's cells keep their proportions when its text grows", () => {
  const patch = { style: { fontSize: 10 }, cells: { "1,1": { fontSize: 20 } } };
  controller.apply([{ op: "updateElement", slideId: controller.state.slideId, elementId: "table", patch }]);
  controller.select(["table"]);
  press("Larger");
  expect(element("table", "table")).toMatchObject({
    style: { fontSize: 11 },
    cells: { "1,1": { fontSize: 22 } },
  });
});

test("a new column can be seen, and the columns go on following their texts", () => {
  controller.select(["table"]);
  press("Insert column right");
  const widths = () =>
    [...(canvas.nodeFor("table")?.querySelectorAll("th") ?? [])].map(({ offsetWidth }) => offsetWidth);
  // The table had four columns and no cell is focused, so the new column is the last, at index 4.
  // It has no text that could give it a width.
  expect(widths()[4]).toBeGreaterThan(30);
  const [names, ...others] = element("table", "table").rows;
  const rows = [["Telecommunications", ...names.slice(1)], ...others];
  controller.apply([
    { op: "updateElement", slideId: controller.state.slideId, elementId: "table", patch: { rows } },
  ]);
  // A longer first heading still widens its column, so inserting one must not have frozen the
  // widths.
  expect(widths()[0]).toBeGreaterThan(100);
});

test("a Gantt plan isn't offered other types, which couldn't show it", () => {
  const plan = { id: "plan", kind: "chart", x: 0, y: 200, w: 600, h: 300, ...ganttSampleModel() } as const;
  controller.apply([{ op: "addElement", slideId: controller.state.slideId, element: plan }]);
  const labels = () =>
    [...controller.root.querySelectorAll(".pvs-ctx button")].map(({ ariaLabel }) => ariaLabel);
  // The ordinary chart comes first to show that the control is missing because of the plan's type,
  // and not in general.
  controller.select(["chart"]);
  expect(labels()).toContain("Chart type");
  controller.select(["plan"]);
  expect(labels()).toEqual(["Copy or export chart", "Delete"]);
});
