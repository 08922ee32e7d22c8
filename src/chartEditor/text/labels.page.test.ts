import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { distanceBetween, rectCentre } from "../../base/rect";
import type { ChartModel, ChartSpec, LabelPart, NumberFormat } from "../../kernel/model/chartModel";
import { labelItem } from "../../kernel/model/labelItems";
import { PERCENT_FORMAT } from "../../kernel/model/numberFormat";
import { chartOf } from "../../testing/chartOf";
import { EDITABLE_CHARTS } from "../../testing/editableCharts";
import {
  centreOf,
  click,
  doubleClick,
  mountEditor,
  nextFrame,
  press,
  pressKey,
} from "../../testing/mountEditor";
import { eventHasTag } from "../../ui/popups/dismiss";
import { setFocused } from "../core/selectedParts";
import type { ChartMountOptions } from "../mountOptions";
import { drawnTexts } from "./drawnText";

const shown = { visible: true };
const bars = (spec: Partial<ChartSpec> = {}) =>
  chartOf(
    "stackedBar",
    [
      [1000, 6000, 3000],
      [4000, 2000, 5000],
    ],
    { labels: { segments: shown, totals: shown }, ...spec },
  );
const LABEL = "label:segments:S1:1";
const VALUE: LabelPart = { kind: "value" };
const words = (text: string): LabelPart => ({ kind: "text", text });
const withArrow = (arrow: { type: "cagr" } | { type: "delta"; mode: "abs" | "pct" }) =>
  bars({ annotations: [{ ...arrow, from: { categoryIndex: 0 }, to: { categoryIndex: 2 } }] });
const withTemplate = (template: LabelPart[]) => bars({ points: { "S1:1": { label: { template } } } });

function open(model: ChartModel, ids: string[] = [], options?: Partial<ChartMountOptions>) {
  const mounted = mountEditor(model, options);
  const { chart, core } = mounted;
  setFocused(core.selection, ids);
  const label = (key = "segments:S1:1") => labelItem(chart.getModel().spec, key);
  return { ...mounted, label, values: () => chart.getModel().table.values };
}

const box = () => document.querySelector<HTMLElement>(".pv-label-inline-edit.is-open");
const inChip = (selector: string) =>
  document.querySelector<HTMLElement>(`.pv-label-format-chip.is-open ${selector}`)!;

test.each(Object.keys(EDITABLE_CHARTS))(
  "the labels of %s open with the text and at the place that are drawn",
  (name) => {
    const turned = { rect: { x: 100, y: 90, width: 672, height: 420 }, rotation: 20, rotatable: true };
    const { chart, core, editor } = open(EDITABLE_CHARTS[name](), [], turned);
    for (const id of chart.chart
      .allGraphicIds()
      .filter((each) => /^label:[tsp]|:text$|^refLine:\d+:label$/.test(each))) {
      const [drawn] = drawnTexts(core.stage, id);
      expect(editor.labels.beginCaret(id), id).toBe(true);
      expect(box()?.textContent.replaceAll("\n", ""), id).toBe(drawn.textContent);
      expect(distanceBetween(centreOf(box()!), centreOf(drawn)), id).toBeLessThan(1.5);
      editor.labels.commit();
    }
    expect(chart.hasUnsavedChanges()).toBe(false);
  },
);

test.each([
  ["42", 42],
  ["2,5", 2.5],
  ["-1,234.5", -1234.5],
  ["1 200", 1200],
  ["+7", 7],
  ["1.2k", 1200],
  ["7{Backspace}{Backspace}8", 8],
])("%s typed onto two bars sets both in one undo step", async (keys, value) => {
  const { core, values } = open(bars(), ["bar:S1:1", "bar:S2:0"]);
  await userEvent.keyboard(`${keys}{Enter}`);
  expect(values()).toEqual([
    [1000, value, 3000],
    [value, 2000, 5000],
  ]);
  expect(core.selection.focused).toEqual([]);
  core.history.undo();
  expect(values()).toEqual(bars().table.values);
});

test.each(["1.2.3{Enter}", "-{Enter}", "42{Escape}"])("%s changes nothing", async (keys) => {
  const { chart } = open(bars(), ["bar:S1:1"]);
  await userEvent.keyboard(keys);
  expect([box(), chart.hasUnsavedChanges()]).toEqual([null, false]);
});

test.each<[string, ChartModel, string]>([
  [
    "a lone series through its total",
    chartOf("stackedBar", [[1, 2]], { labels: { totals: shown } }),
    "bar:S1:1",
  ],
  [
    "a total of a lone series",
    chartOf("stackedBar", [[1, 2]], { labels: { totals: shown } }),
    "label:totals:1",
  ],
  [
    "a share",
    chartOf(
      "stackedBar100",
      [
        [1, 2],
        [3, 4],
      ],
      { labels: { segments: shown } },
    ),
    LABEL,
  ],
  [
    "a point",
    chartOf("line", [[1, 2]], { labels: { points: shown }, series: { S1: { marker: "circle" } } }),
    "point:S1:1",
  ],
  ["a sorted bar", bars({ categoryOrder: "descending" }), "bar:S1:0"],
])("digits change %s", async (_, model, id) => {
  const { values } = open(model, [id]);
  await userEvent.keyboard("42{Enter}");
  expect(values()[0][1]).toBe(42);
});

test.each<[string, Partial<ChartSpec>, NumberFormat | null, string, string[]]>([
  ["its decimals", { formats: { value: {} } }, null, "14.5", ["1,200", "14.5"]],
  ["the unit of its cell", { formats: { value: "sheet" } }, { prefix: "€" }, "1350", ["1,200", "€1,350"]],
  ["percent", { formats: { value: "sheet" } }, PERCENT_FORMAT, "14", ["1,200", "14%"]],
  ["the chart's percent", { formats: { value: PERCENT_FORMAT } }, null, "14", ["120,000%", "14%"]],
  ["a typed percent sign", { formats: { value: "sheet" } }, PERCENT_FORMAT, "15%", ["1,200", "15%"]],
  ["percents of the chart", { formats: { value: { suffix: "%" } } }, null, "15%", ["1,200%", "15%"]],
  ["the unit that is typed", { formats: { value: "sheet" } }, { prefix: "€" }, "9 $", ["1,200", "9 $"]],
])("a number typed on a label keeps %s, and its neighbour stays", async (_, spec, format, keys, texts) => {
  const { table, ...chart } = chartOf("clusteredBar", [[1200, format?.prefix ? 1300 : 0.5]], {
    labels: { segments: shown },
    ...spec,
  });
  const { part } = open({ ...chart, table: { ...table, formats: [[null, format]] } }, [
    "label:segments:S1:1",
  ]);
  await userEvent.keyboard(`${keys}{Enter}{Escape}`);
  const drawn = () => [0, 1].map((index) => part(`label:segments:S1:${index}`).textContent);
  await expect.poll(drawn).toEqual(texts);
});

test.each(["label:totals:0", "waterfall:S1:0"])(
  "digits change a waterfall's column through %s",
  async (id) => {
    const waterfall = chartOf("waterfall", [[40, 25, "e"]], { labels: { totals: shown, segments: shown } });
    const { values } = open(waterfall, [id]);
    await userEvent.keyboard("55{Enter}");
    expect(values()).toEqual([[55, 25, "e"]]);
  },
);

test("digits move a reference line", async () => {
  const model = bars({ annotations: [{ type: "refLine", y: 16, source: "mean", label: { visible: true } }] });
  const { part, chart } = open(model);
  for (const _ of [1, 2]) click(part("refLine:0:label"));
  await userEvent.keyboard("20{Enter}");
  expect(chart.getModel().spec.annotations?.[0]).toEqual({
    type: "refLine",
    y: 20,
    label: { visible: true },
  });
});

test.each<[string, ChartModel, string]>([
  ["a sum", bars(), "label:totals:1"],
  [
    "a waterfall's total",
    chartOf("waterfall", [[40, 25, "e"]], { labels: { totals: shown } }),
    "label:totals:2",
  ],
  ["a difference", withArrow({ type: "delta", mode: "abs" }), "annotation:0:delta:text"],
  ["a change in percent", withArrow({ type: "delta", mode: "pct" }), "annotation:0:delta:text"],
  ["a growth rate", withArrow({ type: "cagr" }), "annotation:0:cagr:text"],
  [
    "a span of dates",
    chartOf("gantt", [["2020-01-06", "2020-02-03"]], {
      gantt: {
        columns: [{ kind: "start" }, { kind: "end" }],
        calendar: { start: "2020-01-01", end: "2020-04-01" },
      },
      points: { "S1:0": { label: { visible: true, position: "right", template: [{ kind: "range" }] } } },
    }),
    "label:points:S1:0",
  ],
])("digits typed over %s change nothing: it follows the data", async (_, model, id) => {
  const { part, chart } = open(model);
  const text = part(id).textContent;
  for (const _ of [1, 2]) click(part(id));
  await userEvent.keyboard("{Home}{Shift>}{ArrowRight}{/Shift}99{Enter}");
  await nextFrame();
  expect([box(), part(id).textContent, chart.hasUnsavedChanges()]).toEqual([null, text, false]);
});

test("a digit on a bar without a label is not taken", () => {
  open(bars({ labels: {} }), ["bar:S1:1"]);
  expect(pressKey("Digit4", document.body, { key: "4" })).toBe(false);
});

test.each<[string, LabelPart[], string, LabelPart[] | undefined]>([
  ["an arrow steps over a token", [VALUE], "{ArrowLeft}a{ArrowRight}b", [words("a"), VALUE, words("b")]],
  ["Backspace takes a token whole", [words("a"), VALUE], "{Backspace}", [words("a")]],
  ["Home and End stay in the line", [VALUE, words("\nb")], "{Home}a{End}c", [VALUE, words("\nabc")]],
  ["Shift+Enter begins a line", [VALUE], "{Shift>}{Enter}{/Shift}x", [VALUE, words("\nx")]],
  [
    "an empty last line can be taken back",
    [VALUE],
    "{Shift>}{Enter}{/Shift}{Backspace}x",
    [VALUE, words("x")],
  ],
  [
    "a selected token leaves one space",
    [words("a "), VALUE, words(" b")],
    "{ArrowLeft}{ArrowLeft}{Shift>}{ArrowLeft}{/Shift}{Delete}",
    [words("a b")],
  ],
  ["the default content is not stored", [VALUE, words("x")], "{Backspace}", undefined],
])("%s", async (_, template, keys, expected) => {
  const { editor, label } = open(withTemplate(template));
  editor.labels.beginCaret(LABEL);
  await userEvent.keyboard(`${keys}{Escape}`);
  expect(label()?.template).toEqual(expected);
});

test("the bare value is stored where all labels say more", async () => {
  const { editor, label } = open(bars({ labels: { segments: { ...shown, template: [VALUE, words("x")] } } }));
  editor.labels.beginCaret(LABEL);
  await userEvent.keyboard("{Backspace}{Enter}");
  expect(label()?.template).toEqual([VALUE]);
});

test("a double-click replaces the content, and a second click selects the token", async () => {
  const { part, label, values } = open(bars());
  doubleClick(part(LABEL));
  await userEvent.keyboard("{Shift>}N{/Shift}ew{Enter}");
  expect(label()?.template).toEqual([words("New")]);
  click(part("label:segments:S2:0"));
  click(part("label:segments:S2:0"));
  await userEvent.keyboard("9{Enter}");
  expect(values()[1][0]).toBe(9);
});

test("a double-click on a selected sum replaces it with any text", async () => {
  const { part, label } = open(bars(), ["label:totals:1"]);
  click(part("label:totals:1"));
  box()?.dispatchEvent(new MouseEvent("dblclick", { bubbles: true, detail: 2 }));
  await userEvent.keyboard("9000 (est.){Enter}");
  expect(label("totals::1")?.template).toEqual([words("9000 (est.)")]);
});

test.each<[string, ChartModel["spec"]["type"], number, LabelPart[]?]>([
  ["9", "stackedBar", 9],
  ["9 (strike)", "stackedBar", 6000, [words("9 (strike)")]],
  ["74%", "stackedBar100", 6000, [words("74%")]],
])("%s typed into a label of a %s after a double-click", async (text, type, value, template) => {
  const { part, label, values } = open(bars({ type }));
  doubleClick(part(LABEL));
  await userEvent.keyboard(`${text}{Enter}`);
  expect([values()[0][1], label()?.template]).toEqual([value, template]);
});

test.each(["5{Backspace}", "x{Backspace}{Backspace}"])("a label emptied by %s is hidden", async (keys) => {
  const { label, values } = open(bars(), [LABEL]);
  await userEvent.keyboard(`${keys}{Enter}`);
  expect([label(), values()[0][1]]).toEqual([{ visible: false }, 6000]);
});

test("the panel's custom content reaches all selected labels", async () => {
  const { editor, label } = open(bars(), [LABEL, "label:segments:S2:0"]);
  expect(pressKey("Digit4", document.body, { key: "4" })).toBe(false);
  editor.labels.beginCaret(LABEL);
  await userEvent.keyboard("k{Enter}");
  expect([label(), label("segments:S2:0")]).toEqual(Array(2).fill({ template: [VALUE, words("k")] }));
});

test("a double-click on an arrow's label replaces its text", async () => {
  const { part, chart } = open(withArrow({ type: "cagr" }));
  doubleClick(part("annotation:0:cagr:text"));
  await userEvent.keyboard("+9% vs LY{Enter}");
  expect(chart.getModel().spec.annotations?.[0].label?.template).toEqual([words("+9% vs LY")]);
  expect(chart.getModel().table.values).toEqual(bars().table.values);
});

test("a second click on an arrow's label types around its number", async () => {
  const { part, chart } = open(EDITABLE_CHARTS.annotations());
  for (const _ of [1, 2]) click(part("annotation:1:delta:text"));
  expect(document.querySelector(".pv-label-format-chip.is-open")).toBeNull();
  await userEvent.keyboard("{End} up{Enter}");
  expect(chart.getModel().spec.annotations?.[1].label?.template?.at(-1)).toEqual(words(" up"));
});

test("the chip changes format and tokens while the edit stays open", async () => {
  const { editor, label } = open(bars(), [LABEL]);
  await userEvent.keyboard(" ");
  await userEvent.click(inChip("[data-token=series]"));
  await userEvent.click(inChip(".pv-fmt-scale"));
  await userEvent.click(document.querySelectorAll(".pv-fmt-scale-option")[2]);
  await userEvent.click(inChip("[aria-label=Suffix]"));
  await userEvent.keyboard("k{Enter}!");
  await nextFrame();
  expect(box()?.textContent).toBe("6.0k Series 1!");
  expect(inChip("").getBoundingClientRect().bottom).toBeLessThan(
    rectCentre(box()!.getBoundingClientRect()).y,
  );
  editor.labels.commit();
  expect(label()).toEqual({
    format: { magnitude: 3, decimals: 1, suffix: "k" },
    template: [VALUE, words(" "), { kind: "series" }, words("!")],
  });
});

test("a token that is added after a typed number goes to that label, also when the number sorts it elsewhere", async () => {
  const { core, editor, label, values } = open(bars({ categoryOrder: "descending" }), ["bar:S1:2"]);
  await userEvent.keyboard("9000");
  await userEvent.click(inChip("[data-token=series]"));
  core.flush();
  editor.labels.commit();
  expect(values()[0]).toEqual([9000, 6000, 3000]);
  expect(label("segments:S1:0")?.template).toEqual([VALUE, { kind: "series" }]);
});

test("a press outside keeps what was typed, and tells the host that it closed something", async () => {
  const { values } = open(bars(), ["bar:S1:1"]);
  await userEvent.keyboard("42");
  const heard = vi.fn((event: Event) => eventHasTag(event, ["panel"]));
  document.addEventListener("pointerdown", heard, { once: true });
  press(document.body).release();
  expect([values()[0][1], heard.mock.results[0].value]).toEqual([42, true]);
});

test("the host gets what is being typed, also while the chip has the focus", async () => {
  const { chart, label } = open(bars(), [LABEL]);
  await userEvent.keyboard("x");
  pressKey("Enter", box()!, { isComposing: true });
  inChip("[aria-label=Prefix]").focus();
  expect(box()).not.toBeNull();
  chart.endTyping();
  expect(label()?.template).toEqual([VALUE, words("x")]);
});
