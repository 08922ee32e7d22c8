// The docked panel as a user works it, over the document's real reading and writing.
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { plainCopy } from "../../base/plainCopy";
import { setEditorThemeColors } from "../../chartToolbar/colors/colorOptions";
import { CompactEditorPopup } from "../../chartToolbar/properties/compactEditorPopup";
import type { PropertyHost } from "../../chartToolbar/properties/editorContext";
import { contextForPath } from "../../chartToolbar/properties/modelTyping";
import type { ModelPath } from "../../chartView/chartViewState";
import type { ChartModel, ChartSpec } from "../../kernel/model/chartModel";
import { DEFAULT_PALETTE } from "../../kernel/model/palette";
import { themeColorsFromTheme } from "../../kernel/model/themeAccents";
import { chartOf } from "../../testing/chartOf";
import { EDITABLE_CHARTS } from "../../testing/editableCharts";
import { mountEditor } from "../../testing/mountEditor";
import { modelAccess } from "./modelAccess";

/**
 * Two series over three categories, so the tests can name bars as series and category index, such
 * as S1:0 or S2:1. `spec` adds the settings that a test starts from.
 */
const bars = (spec: Partial<ChartSpec> = {}) =>
  chartOf(
    "stackedBar",
    [
      [10, 40, 20],
      [3, 4, 5],
    ],
    spec,
  );
/**
 * Further keys lead below the point: `point("S1:0", "label")` gives spec, points, S1:0, label.
 */
const point = (key: string, ...keys: string[]) => ["spec", "points", key, ...keys];
/**
 * Index 0, so a test that uses this path has to put the annotation it works on first in the list.
 */
const ANNOTATION = ["spec", "annotations", 0];
const between = { from: { categoryIndex: 0 }, to: { categoryIndex: 1 } };
const dock = () => ({ chart: new DOMRect(0, 20, 50, 50) });

/**
 * Apart from the two fields below, everything given here is a callback for the panel, and
 * `openPanel` hands it on as it is.
 */
interface PanelOptions extends Partial<PropertyHost> {
  /** Of a part that the document's own types don't describe. */
  type?: string;
  /**
   * Paths that an edit also goes to, as when several parts are selected.
   */
  alsoSelected?: ModelPath[];
}

/**
 * Opens the panel over a document reduced to its current model and an `edit` function. Nothing
 * here redraws or rerenders, so a test that changes the document past the panel has to open the
 * panel again to see its rows follow.
 */
function openPanel(
  start: ChartModel,
  path: ModelPath,
  { type, alsoSelected = [], ...host }: PanelOptions = {},
) {
  const chart = {
    drawn: start,
    edit(change: (draft: ChartModel) => void) {
      // Each edit works on a copy, so a spec that a test took earlier keeps its old content.
      // Changing the model in place would make comparisons of before and after pass whatever
      // happened.
      chart.drawn = plainCopy(chart.drawn);
      change(chart.drawn);
    },
  };
  const access = modelAccess({
    document: chart,
    // The opened path comes first. The list stays the same when a test later calls `popup.open`
    // with another path, so such tests only read the rows afterwards.
    editPaths: () => [path, ...alsoSelected],
    palette: () => DEFAULT_PALETTE,
  });
  // `host` is spread last, so a callback given by a test wins over the one that reads or writes
  // the document.
  const popup = new CompactEditorPopup({ ...access, ...host });
  // The type found from the path stays in place unless the test gives one; spreading an undefined
  // `type` adds no key.
  const context = { ...contextForPath(start, path), ...(type && { type }) };
  const onClose = vi.fn();
  popup.open(path, { context, dock, cleanupAnchor: onClose });
  // Runs when the test fails too, so that an open panel doesn't reach into the next test.
  onTestFinished(() => popup.dispose());
  return { chart, popup, onClose, spec: () => chart.drawn.spec };
}

/**
 * The last one in the document, as a test may open a second panel while the first is still there.
 */
const panel = () => [...document.querySelectorAll<HTMLElement>(".qd-editor")].at(-1)!;
/**
 * Rows that don't apply stay in the page with `hidden` set, so they are filtered out here. The
 * order is that of the page, which several tests rely on.
 */
const labels = () =>
  [...panel().querySelectorAll(".qd-editor-row:not([hidden]) > label")].map((label) => label.textContent);
/**
 * Takes the first label with exactly this text, in hidden rows too. A name that isn't there throws
 * at `parentElement` instead of giving null.
 */
const row = (name: string) =>
  [...panel().querySelectorAll("label")].find((label) => label.textContent === name)!.parentElement!;
/**
 * The row has to exist, but the element in it may not: despite the type, the result can be null,
 * and some tests expect just that.
 */
const inRow = (name: string, selector: string) => row(name).querySelector<HTMLElement>(selector)!;
const input = (name: string) => row(name).querySelector("input")!;
const shownChoice = (name: string) => inRow(name, ".qd-dropdown-title").textContent;
/**
 * Searched in the whole document, not in the panel. An empty list means that no dropdown is open.
 */
const menu = () => [...document.querySelectorAll<HTMLElement>(".qd-dropdown-option")];
const button = (text: string) =>
  [...panel().querySelectorAll("button")].find((each) => each.textContent === text)!;
const frame = () => new Promise(requestAnimationFrame);

/**
 * The options are looked up only after the click that opens the dropdown, and are matched by their
 * full text.
 */
function choose(name: string, choice: string) {
  inRow(name, ".qd-dropdown-display").click();
  menu()
    .find((option) => option.textContent === choice)!
    .click();
}

/** By focus: a locator counts the children of the body, where closed panels are still fading out. */
function typeInto(name: string, keys: string) {
  input(name).focus();
  return userEvent.keyboard(keys);
}

/** Returns what the field shows afterwards. */
function enter(name: string, text: string) {
  const field = input(name);
  // Setting the value from a script fires no event, so the change event is sent by hand. The field
  // may then correct itself: 11 in a border's width comes back as 10.
  field.value = text;
  field.dispatchEvent(new Event("change"));
  return field.value;
}

test("rows follow the document, while the field being typed into keeps its text and focus", async () => {
  const { chart, popup, spec } = openPanel(bars(), ["spec", "axes", "y"]);
  // Enter stores "Sales"; the " 20" after it is still being typed and hasn't reached the document.
  await typeInto("Axis title", "Sales{Enter} 20");
  expect(spec().axes?.y?.title?.text).toBe("Sales");
  expect(labels().slice(0, 3)).toEqual(["Axis title", "Title rotation", "Title font"]);

  // A change made past the panel. The y axis exists in the spec by now only because the title was
  // stored in it.
  chart.edit((draft) => Object.assign(draft.spec.axes!.y!, { min: 5, ticks: {} }));
  // Opening the same path again refreshes the other rows, but mustn't overwrite the unfinished
  // text or take the focus from it.
  popup.open(["spec", "axes", "y"], { dock });
  expect([input("Range").value, inRow("Tick marks", "button").ariaChecked]).toEqual(["5", "true"]);
  expect(document.activeElement).toBe(input("Axis title"));
  expect(input("Axis title").value).toBe("Sales 20");
});

test("in the editor, a row that makes several writes is one undo step, and the rows follow the undo", () => {
  // This test needs the whole editor, as the small document of `openPanel` has no history.
  const { core } = mountEditor(bars({ points: { "S1:0": { pattern: "dots" } } }));
  const popup = new CompactEditorPopup(
    modelAccess({ document: core.document, editPaths: () => [], palette: () => core.stage.palette }),
  );
  onTestFinished(() => popup.dispose());
  // The rows read the document again after each drawing; without this they would still show red
  // after the undo.
  core.on("rendered", () => popup.rerender());
  popup.open(point("S1:0"), { dock });
  inRow("Color", "[aria-label=Red]").click();
  core.flush();
  // Picking a plain colour makes two writes: it sets the fill and takes the pattern away.
  expect(core.document.sheet.spec.points).toEqual({ "S1:0": { fill: "#ef4444" } });

  core.history.undo();
  core.flush();
  // One undo has used up the history, which proves that both writes were a single step.
  expect(core.history.canUndo).toBe(false);
  expect(inRow("Color", ".qd-swatch--pattern[aria-selected=true]").ariaLabel).toBe("Dotted");
});

test("gridlines offer their colour while they are on", async () => {
  const { spec } = openPanel(bars(), ["spec", "axes", "y"]);
  // The element is fetched once and used before and after the switch, so the row has to keep it
  // rather than build a new one.
  const swatch = inRow("Gridlines", ".qd-ct-swatch");
  expect(swatch.checkVisibility()).toBe(false);
  inRow("Gridlines", "[role=switch]").click();
  swatch.click();
  await userEvent.fill(document.querySelector(".qd-colorpicker__value-input--hex")!, "#123456");
  await userEvent.keyboard("{Enter}");
  expect(spec().axes?.y?.grid).toEqual({ visible: true, style: { color: "#123456" } });
  expect(swatch.style.getPropertyValue("--swatch-color")).toBe("#123456");
});

test("a docked panel swaps its rows for another part, and only the last request is cleaned up", () => {
  const { popup, onClose } = openPanel(bars(), ["spec", "title"]);
  const frameElement = panel().parentElement;
  choose("Alignment", "Right");
  // Leaves the dropdown open on purpose: the empty menu expected below shows that swapping the
  // rows closes it.
  inRow("Alignment", "button").click();
  const cleanupAnchor = vi.fn();
  popup.open(point("S1:0"), { dock, cleanupAnchor });
  expect([panel().parentElement, labels(), menu()]).toEqual([
    frameElement,
    ["Color", "Border", "Border color"],
    [],
  ]);
  popup.close();
  // The second request replaces the first, so the first one's cleanup is never called and the
  // second one's runs once, on closing.
  expect([onClose.mock.calls.length, cleanupAnchor.mock.calls.length, popup.isOpen()]).toEqual([0, 1, false]);
});

test("what the selected labels differ in reads Various, until it is set for all", () => {
  // Only S1:0 has these settings. S2:1 has no label of its own, so the two differ in all four.
  const label = { position: "above", style: { fontSize: 20, fontWeight: "bold", color: "#ef4444" } } as const;
  const { spec } = openPanel(bars({ points: { "S1:0": { label } } }), point("S1:0", "label"), {
    alsoSelected: [point("S2:1", "label")],
  });
  // Rows show a difference in one of three ways: a visible note, a class on the control, or a
  // placeholder in an empty field.
  const isVarious = (name: string) =>
    row(name).querySelector(".qd-editor-mixed:not([hidden]), .is-mixed, [placeholder=Various]") !== null;
  expect(labels().filter(isVarious)).toEqual(["Position", "Font size", "Bold", "Text color"]);
  expect([input("Font size").value, inRow("Text color", "[aria-selected=true]")]).toEqual(["", null]);

  // The first label is already above, at size 20 and red. Choosing the same again has to count as
  // an edit, as it brings the second label into line.
  choose("Position", "Above");
  enter("Font size", "20");
  inRow("Text color", "[aria-label=Red]").click();
  expect(labels().filter(isVarious)).toEqual(["Bold"]);
  // Bold is missing here because it was never chosen: setting one row for all mustn't copy the
  // others along.
  expect(spec().points?.["S2:1"]).toEqual({
    label: { position: "above", style: { fontSize: 20, color: "#ef4444" } },
  });
});

test("a fill is picked by digit as a theme slot, and reverted without touching other settings", async () => {
  const onRecordRecentColor = vi.fn();
  const points = { "S1:0": { pattern: "dots" }, "S1:1": { label: { text: "Kept" } } } as const;
  const { spec } = openPanel(bars({ points }), point("S1:0"), {
    alsoSelected: [point("S1:1")],
    onRecordRecentColor,
  });
  await userEvent.keyboard("3");
  // The slot is stored, not its colour. The pattern of S1:0 goes, while the label text of S1:1
  // stays.
  expect(spec().points).toEqual({
    "S1:0": { fill: { accent: 3 } },
    "S1:1": { fill: { accent: 3 }, label: { text: "Kept" } },
  });
  // Slots count from 1 and the palette from 0, so accent 3 is recorded as the colour at index 2.
  expect(onRecordRecentColor).toHaveBeenCalledWith(DEFAULT_PALETTE[2]);
  expect(inRow("Color", ".qd-editor-override:not([hidden])").textContent).toContain("Bar-specific fill");

  button("Revert").click();
  expect(spec().points).toEqual({ "S1:0": {}, "S1:1": { label: { text: "Kept" } } });
  expect(inRow("Color", ".qd-editor-override").hidden).toBe(true);
  expect(inRow("Color", "[aria-selected=true]").ariaLabel).toBe("Accent 2");
});

test("the digits pick the swatches that are shown, of which a theme with few colours has fewer", async () => {
  // With two theme colours, the third swatch is no theme slot any more, so digit 3 stores the
  // fixed colour #ef4444 rather than an accent.
  setEditorThemeColors(themeColorsFromTheme({ series: ["#111111", "#222222"] }));
  // The theme colours are shared by all panels on the page, so they are put back for the tests
  // that follow.
  onTestFinished(() => setEditorThemeColors({}));
  const { spec } = openPanel(bars(), point("S1:0"));
  const shown = inRow("Color", ".qd-swatch:nth-child(3)");
  expect(shown.textContent).toBe("3");
  await userEvent.keyboard("3");
  expect(spec().points?.["S1:0"].fill).toBe("#ef4444");
});

test("a line of width 0 stays away", () => {
  const { spec } = openPanel(bars({ annotations: [{ type: "delta", ...between }] }), ANNOTATION);
  const width = inRow("Line", ".qd-line-width-input") as HTMLInputElement;
  width.value = "0";
  width.dispatchEvent(new Event("change"));
  // Zero is a real width and has to be stored as a number. Treated like an emptied field, it would
  // be lost and the line would stay.
  expect([width.value, spec().annotations?.[0].line?.width]).toEqual(["0", 0]);
});

test("reverting the last setting of a point leaves nothing of it", () => {
  const { spec } = openPanel(bars({ points: { "S1:0": { outline: { color: "red" } } } }), point("S1:0"));
  inRow("Border color", ".qd-editor-override button").click();
  // The outline held only its colour, so the emptied outline and the emptied point go with it, up
  // to `points` itself.
  expect(spec().points).toEqual({});
});

test("a colour range runs as one session, and names the lowest and highest category", async () => {
  // All callbacks write to one list, so the check at the end covers their order too: the session
  // starts, a range is applied, the session ends.
  const calls: unknown[] = [];
  openPanel(bars(), point("S1:0"), {
    canColorRange: () => true,
    onColorRangeSession: (isActive) => calls.push(isActive),
    onColorRange: (_, high) => calls.push(high),
    colorRangeEnds: () => ({ lowLabel: "A", highLabel: "B" }),
  });
  // Only the fill offers ranges; the border colour of the same point doesn't.
  expect(inRow("Border color", ".qd-swatch--range")).toBeNull();
  inRow("Color", ".qd-swatch--range:nth-last-child(2)").click();
  expect(
    [...document.querySelectorAll(".qd-rangepanel-section-subtitle")].map((name) => name.textContent),
  ).toEqual(["A", "B"]);
  await userEvent.keyboard("{Escape}");
  expect(calls).toEqual([true, DEFAULT_PALETTE[1], false]);
});

test("the colour picker closes with the panel that it writes for", async () => {
  const { popup } = openPanel(bars(), point("S1:0"));
  inRow("Color", ".qd-swatch--picker").click();
  expect(document.querySelector(".qd-colorpicker")).not.toBeNull();
  popup.open(point("S2:0"), { dock });
  // Polled, as the picker may take a moment to leave the page.
  await expect.poll(() => document.querySelector(".qd-colorpicker")).toBeNull();
});

test("a dropdown is worked by keys, and shows a font that it doesn't list by its name", async () => {
  const { spec, popup } = openPanel(bars({ text: { family: '"Open Sans", Arial' } }), ["spec", "text"]);
  // The setting is a list of families with quotes; the row shows the first one, without them.
  expect(shownChoice("Font")).toBe("Open Sans");
  const display = inRow("Text size", "button");
  display.focus();
  await userEvent.keyboard("{ArrowDown}");
  // The opened menu gets a frame before it is sent more keys.
  await frame();
  await userEvent.keyboard("{ArrowDown}{ArrowDown}{Enter}");
  expect([spec().text?.size, menu().length, document.activeElement]).toEqual([12, 0, display]);

  await userEvent.keyboard("{Enter}{Escape}");
  // Escape closes only the menu. The panel stays open and the focus returns to the dropdown's
  // button.
  expect([menu().length, popup.isOpen(), document.activeElement]).toEqual([0, true, display]);
  popup.open(["spec", "axes", "x"], { dock });
  // The axis has no font size of its own: it shows the 12 just set for the chart's text, in a row
  // that can't be worked.
  expect([input("Font size").value, row("Font size").inert]).toEqual(["12", true]);
});

test("a line's width is kept within its limits, and 0 takes the line away", () => {
  const { spec } = openPanel(bars(), ["spec", "series", "S1"]);
  const outline = () => spec().series?.S1.outline;
  inRow("Border", "[aria-label=Dashed]").click();
  // A dash alone would draw nothing, so choosing one for a bar without a border also stores a
  // width and a colour.
  expect(outline()).toEqual({ width: 1, color: "#111827", dash: [6, 4] });
  // 11 is brought down to the limit of 10, and the dash chosen before is kept.
  expect([enter("Border", "11"), outline()?.width, outline()?.dash]).toEqual(["10", 10, [6, 4]]);
  // An emptied width counts as 0, and then the colour and dash are dropped along with the line.
  expect([enter("Border", ""), outline()]).toEqual(["0", { width: 0 }]);

  const plan = openPanel(EDITABLE_CHARTS.gantt(), ["spec", "gantt", "calendar", "separators"], {
    type: "GanttSeparators",
  });
  // Separators store null for "no line", where an outline stores a width of 0.
  expect([enter("Primary", "0"), plan.spec().gantt?.calendar?.separators]).toEqual(["0", { primary: null }]);
});

test("a point can go without the outline of its series", () => {
  const series = { S1: { outline: { width: 1, color: "red" } } };
  const { spec } = openPanel(chartOf("scatter", [[1]], { series }), point("S1:0"));
  choose("Outline", "3 pt Dashed");
  // Widths are offered in points and stored in pixels: 3 pt × 96 / 72 = 4. The dash follows the
  // width, at 4 and 3 times 4, and the colour comes from the series.
  expect(spec().points?.["S1:0"].outline).toEqual({ width: 4, color: "red", dash: [16, 12] });
  choose("Outline", "No Outline");
  // The series still has its red outline, so the point has to show its own "No Outline" and not
  // what it would inherit.
  expect([shownChoice("Outline"), labels()]).toEqual(["No Outline", ["Color", "Outline", "Point roundness"]]);
});

test("an emptied number goes back to automatic, unless the chart needs it", () => {
  const axis = openPanel(bars({ axes: { y: { min: 1 } } }), ["spec", "axes", "y"]);
  expect([enter("Range", ""), axis.spec().axes?.y]).toEqual(["", {}]);
  const cut = openPanel(bars({ annotations: [{ type: "axisBreak", from: 1, to: 2 }] }), ANNOTATION);
  // A break can't do without its start, so the field goes back to 1 and the document stays as it
  // was.
  expect([enter("Range", ""), cut.spec().annotations]).toEqual([
    "1",
    [{ type: "axisBreak", from: 1, to: 2 }],
  ]);
});

test("a label's content keeps the user's words, hides the format without a number, and overrules its kind", async () => {
  const begin = vi.fn();
  const { spec } = openPanel(
    bars({ labels: { segments: { template: [{ kind: "series" }] } } }),
    point("S1:0", "label"),
    {
      type: "Label",
      labelInlineEdit: { target: () => "the label", begin },
    },
  );
  // The point has no content of its own yet; "Series" comes from the settings for all segment
  // labels.
  expect([labels()[0], shownChoice("Content")]).toEqual(["Content", "Series"]);
  choose("Content", "Value");
  // The choice is written to the point alone. The label now holds a number, so the format row
  // appears, above the content row.
  expect([labels()[0], spec().points?.["S1:0"].label]).toEqual([
    "Number format",
    { template: [{ kind: "value" }] },
  ]);

  // Kept for comparison: "Custom" mustn't write anything, but only start typing in the label
  // itself.
  const written = spec();
  choose("Content", "Custom");
  await frame();
  expect([spec(), begin.mock.calls]).toEqual([written, [["the label"]]]);

  const arrow = openPanel(
    bars({ annotations: [{ type: "delta", ...between, label: { text: "Up" } }] }),
    ANNOTATION,
  );
  // A label that is plain text has no number to format, so the format row is missing.
  expect([shownChoice("Content"), labels().includes("Label format")]).toEqual(["Add Content...", false]);
  choose("Content", "% (Value)");
  expect(arrow.spec().annotations?.[0].label).not.toHaveProperty("text");
  // The fixed text moves into the template, so "Up" survives as a second line below the number.
  expect(inRow("Label format", ".qd-numberformat-preview").textContent).toBe("Preview: +45% (+31)\nUp");
});

test("an arrow drops its number format with its mode", () => {
  const { spec } = openPanel(
    bars({ annotations: [{ type: "delta", ...between, label: { format: { magnitude: -2 } } }] }),
    ANNOTATION,
  );
  choose("Show as", "Absolute");
  // The scaling was meant for the old mode, so it is removed with it; the label stays behind,
  // empty.
  expect(spec().annotations?.[0]).toEqual({ type: "delta", ...between, mode: "abs", label: {} });
  expect(inRow("Label format", ".qd-numberformat-preview").textContent).toBe("Preview: +1,234.5");
});

test("a total takes the datasheet's format and keeps it, and is scaled with decimals for its own value", () => {
  const { spec } = openPanel(bars(), ["spec", "labels", "items", "totals::1"]);
  const format = () => spec().labels?.items?.["totals::1"].format;
  button("Datasheet format").click();
  expect(format()).toBe("sheet");
  button("Datasheet format").click();
  // Switching off leaves an empty format in place instead of removing the key.
  expect(format()).toEqual({});
  inRow("Number format", ".pv-fmt-scale").click();
  [...document.querySelectorAll<HTMLElement>(".pv-fmt-scale-option")]
    .find(({ textContent }) => textContent === "÷100")!
    .click();
  // The total of category 1 is 40 + 4 = 44. Divided by 100 that is 0.44, which needs two decimals
  // to be shown in full.
  expect(format()).toMatchObject({ magnitude: 2, decimals: 2 });
});

test("a shade shows its last day, waits for a whole year, and stays translucent", async () => {
  const model = EDITABLE_CHARTS.gantt();
  Object.assign(model.spec.gantt!.shades![0], { to: "2024-03-01" });
  const { spec } = openPanel(model, ["spec", "gantt", "shades", 0]);
  const shade = () => spec().gantt!.shades![0];
  // The stored end is the first day after the shade, so 1 March 2024 is shown as 29 February, 2024
  // being a leap year.
  expect(input("To").value).toBe("2024-02-29");
  input("To").focus();
  // Date fields have the order of the browser's language.
  const isDayFirst = new Date(2024, 2, 31).toLocaleDateString().startsWith("31");
  await userEvent.keyboard(isDayFirst ? "3103" : "0331");
  // The year now reads 0020, which is a valid date for the browser but not yet what the user
  // means, so it mustn't be stored.
  await userEvent.keyboard("20");
  // Still from the keys before: 31 March 2024 is shown, and the day after it is stored.
  expect(shade().to).toBe("2024-04-01");
  await userEvent.keyboard("25");
  expect(shade().to).toBe("2025-04-01");

  inRow("Fill", "[aria-label=Red]").click();
  // The swatch gives only the hue; the low opacity is kept, so that the plan stays visible through
  // the shade.
  expect(shade().fill).toBe("rgba(239,68,68,0.09)");
  await typeInto("Label text", "x{Escape}");
  // Escape throws away the typed "x" and the stored text stands.
  expect([input("Label text").value, shade().label?.template]).toEqual([
    "Freeze",
    [{ kind: "text", text: "Freeze" }],
  ]);
});

test("a cell of a plan reaches over the empty ones below it, or becomes a ball filled in percent", () => {
  const { chart, spec } = openPanel(EDITABLE_CHARTS.gantt(), ["table", "values", 0, 3], {
    type: "GanttTextCell",
  });
  const cell = () => chart.drawn.table.values[0][3];
  // Five rows are asked for, but only one empty cell follows below, so the cell reaches over 2.
  expect([enter("Rows", "5"), spec().gantt?.cellSpans]).toEqual(["2", { "r1:3": 2 }]);
  // A span of 1 is the normal case and is removed rather than stored.
  expect([enter("Rows", "1"), spec().gantt?.cellSpans]).toEqual(["1", {}]);

  inRow("Show as", "[aria-label='Harvey ball']").click();
  expect([cell(), labels()]).toEqual(["0", ["Show as", "Fill (%)"]]);
  expect([enter("Fill (%)", "150"), cell()]).toEqual(["100", "100"]);
  // The field shows a bare number, while the cell holds 3% as its text.
  expect([enter("Fill (%)", "3"), cell()]).toEqual(["3", "3%"]);
  inRow("Show as", "[aria-label=Text]").click();
  // Going back to text clears both the ball's value and the entry for its kind.
  expect([cell(), spec().gantt?.cellKinds?.["r1:3"]]).toEqual(["", undefined]);
});

// Text that the new kind can read is kept as written. Anything else is replaced by the kind's
// empty state: "0" for a ball, no text for a checkbox.
test.each([
  ["Harvey ball", "60%", "60%"],
  ["Harvey ball", "Lis", "0"],
  ["Checkbox", "yes", "yes"],
  ["Checkbox", "60%", ""],
])("a text cell of a plan that becomes a %s with %j says %j", (kind, text, expected) => {
  const model = EDITABLE_CHARTS.gantt();
  model.table.values[0][3] = text;
  const { chart } = openPanel(model, ["table", "values", 0, 3], { type: "GanttTextCell" });
  inRow("Show as", `[aria-label='${kind}']`).click();
  expect(chart.drawn.table.values[0][3]).toBe(expected);
});

test("a pie is offered a text for its centre once it has a hole", () => {
  openPanel(chartOf("donut", [[1]], { donut: { holePercent: 0 } }), ["spec", "series", "S1"]);
  expect(labels()).not.toContain("Center Text");
  enter("Hole Size (%)", "40");
  expect(labels()).toContain("Center Text");
});

test("the switches of a plan's scales show those that are drawn", () => {
  openPanel(EDITABLE_CHARTS.gantt(), ["spec", "gantt", "calendar", "scales", "year"], {
    type: "GanttScale",
    // The year is the part that was opened, but only quarters are drawn, and the switches have to
    // follow the drawing.
    drawnGanttScales: () => new Set(["quarter"]),
  });
  expect(["Quarter", "Week"].map((name) => inRow(name, "[role=switch]").ariaChecked)).toEqual([
    "true",
    "false",
  ]);
});

test("removing a scatter axis keeps its range and closes the panel", () => {
  const { spec, onClose } = openPanel(chartOf("scatter", [[1]], { axes: { y: { line: {}, log: true } } }), [
    "spec",
    "axes",
    "y",
  ]);
  enter("Range", "2");
  button("Remove axis").click();
  // Only the line is removed. The range just entered and the log scale still shape the chart, so
  // they stay, and the button closes the panel by itself.
  expect([spec().axes?.y, onClose.mock.calls.length]).toEqual([{ min: 2, log: true }, 1]);
});

test("a part without a layout gets the form of its type, without what has no effect there", () => {
  const { spec } = openPanel(chartOf("donut", [[1]]), ["spec"]);
  const titles = () => [...panel().querySelectorAll(".qd-section-header")].map((title) => title.textContent);
  expect(titles().filter((title) => title === "Donut" || title === "Axes")).toEqual(["Donut", "Donut"]);
  expect([labels().includes("Cluster gap"), inRow("Annotations", ".qd-empty-state").textContent]).toEqual([
    false,
    "No items",
  ]);

  const area = row("Series").querySelector("textarea")!;
  // The order matters: the broken text must be marked and leave the series unset, and the valid
  // one must then clear the mark and be stored.
  for (const [text, hasError] of [
    ["{", true],
    ['{"S1":{}}', false],
  ] as const) {
    area.value = text;
    area.dispatchEvent(new Event("change"));
    expect([area.classList.contains("error"), spec().series]).toEqual([
      hasError,
      hasError ? undefined : { S1: {} },
    ]);
  }

  openPanel(bars(), ["spec", "axes", "x", "ticks"]);
  // A bar chart's x axis holds categories, so counts and steps would do nothing there. The same
  // path on a scatter chart is an axis of numbers and offers both.
  expect(labels()).toEqual(["Visible"]);
  openPanel(chartOf("scatter", [[1]]), ["spec", "axes", "x", "ticks"]);
  expect(labels()).toEqual(["Visible", "Count", "Tick step"]);
});
