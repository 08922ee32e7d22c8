import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { ganttModel } from "../../kernel/factory/chartDefaults";
import type { ChartModel, GanttSpec } from "../../kernel/model/chartModel";
import { centreOf, click, doubleClick, mountEditor, press, pressKey } from "../../testing/mountEditor";
import { setFocused } from "../core/selectedParts";

const RED = { fill: "#ff0000" };

function plan(more: GanttSpec = {}): ChartModel {
  const gantt: GanttSpec = {
    columns: [{ kind: "start" }, { kind: "end" }, { kind: "text" }, { kind: "milestone" }],
    calendar: { start: "2020-01-01", end: "2020-04-01", scales: { month: { show: true, label: "Month" } } },
    rows: { a: { indent: 1 }, d: { separatorAbove: true } },
    items: { "a:0": { form: "chevron" } },
    shades: [{ id: "s", from: "2020-03-16", to: "2020-03-23" }],
    brackets: [{ id: "k", from: "2020-01-06", to: "2020-01-20" }],
    footer: { milestones: [{ id: "f", date: "2020-03-09" }] },
    ...more,
  };
  const table = {
    categories: ["Start", "End", "Remark", "Milestone"],
    series: ["a", "b", "c", "d"].map((id) => ({ id, name: id.toUpperCase() })),
    values: [
      ["2020-01-06", "2020-01-20", "YES ", ""],
      ["2020-01-13", "2020-01-27", "", "2020-02-03"],
      ["", "", "", ""],
      ["", "", "", ""],
    ],
    textColumns: [0, 1, 2, 3],
  };
  return ganttModel(gantt, table, { points: { "a:0": RED, "b:3": RED } });
}

function open(selected: string[] = [], model = plan()) {
  const onLeave = vi.fn();
  const mounted = mountEditor(model, { onLeave });
  const { core, part } = mounted;
  const before = core.document.sheet;
  setFocused(core.selection, selected);
  const now = () => {
    core.flush();
    return core.document.sheet;
  };
  /** The middle of the timeline, at the height of another part. */
  const timelineAt = (id: string) => ({ x: centreOf(part("gantt-cell")).x, y: centreOf(part(id)).y });
  return {
    ...mounted,
    now,
    timelineAt,
    selected: () => core.selection.focused.map(({ id }) => id),
    expectOneUndoStep() {
      expect(now()).not.toEqual(before);
      core.history.undo();
      expect([now(), core.history.canUndo]).toEqual([before, false]);
    },
    openMenu(id: string) {
      const { x, y } = timelineAt(id);
      part("gantt-cell").dispatchEvent(
        new MouseEvent("contextmenu", { bubbles: true, clientX: x, clientY: y }),
      );
      return [...document.querySelectorAll<HTMLElement>(".pv-gantt-context-menu button")];
    },
  };
}

type Read = (model: ChartModel) => unknown;
const cells =
  (row: number): Read =>
  ({ table }) =>
    table.values[row].join();
const names: Read = ({ table }) => table.series.map(({ name }) => name).join("");
const setting =
  (key: keyof GanttSpec): Read =>
  ({ spec }) =>
    spec.gantt?.[key];

test.each<[string, string[], Read, unknown]>([
  ["ArrowRight", ["gantt-bar:a:0"], cells(0), "2020-01-07,2020-01-21,YES ,"],
  ["shift+ArrowLeft", ["gantt-ms:b:3"], cells(1), "2020-01-13,2020-01-27,,2020-01-27"],
  [
    "shift+ArrowRight",
    ["gantt-shade:s"],
    setting("shades"),
    [{ id: "s", from: "2020-03-23", to: "2020-03-30" }],
  ],
  [
    "ArrowLeft",
    ["gantt-bracket:k"],
    setting("brackets"),
    [{ id: "k", from: "2020-01-05", to: "2020-01-19" }],
  ],
  ["ArrowLeft", ["gantt-footerLine:f"], setting("footer"), { milestones: [{ id: "f", date: "2020-03-08" }] }],
  ["shift+alt+ArrowUp", ["gantt-bar:b:0"], names, "BACD"],
  ["Delete", ["gantt-bar:a:0", "gantt-text:a:2"], cells(0), ",,,"],
  ["Delete", ["gantt-row:a", "gantt-ms:b:3"], cells(0), "2020-01-13,2020-01-27,,"],
  ["Delete", ["gantt-row:d", "gantt-row:a", "gantt-row:c", "gantt-row:b"], names, "B"],
  ["Delete", ["gantt-colHead:2"], ({ table }) => table.categories, ["Start", "End", "", "Milestone"]],
  [
    "Delete",
    ["gantt-scaleLabel:month"],
    ({ spec }) => spec.gantt?.calendar?.scales,
    { month: { show: true } },
  ],
  ["Delete", ["gantt-shade:s"], setting("shades"), undefined],
  ["Delete", ["gantt-bracket:k"], setting("brackets"), undefined],
  ["Delete", ["gantt-footer:f", "gantt-footerLine:f"], setting("footer"), undefined],
  ["Delete", ["gantt-footerLine:f"], ({ spec }) => spec.gantt?.footer?.milestones?.[0].line, null],
])("%s on %j is one undo step", (keys, selected, read, expected) => {
  const chart = open(selected);
  expect(pressKey(keys)).toBe(true);
  expect(read(chart.now())).toEqual(expected);
  chart.expectOneUndoStep();
});

test("arrows still move an activity after a press on the bar, also while the datasheet is open", () => {
  const chart = open(["gantt-bar:a:0"]);
  chart.editor.sheet?.open();
  pressKey("ArrowRight", chart.mount.querySelector(".pv-fbar-items button")!);
  expect(cells(0)(chart.now())).toBe("2020-01-07,2020-01-21,YES ,");
});

test("the calendar becomes longer where a milestone leaves it, but not where it cuts activities off", async () => {
  const calendar = { start: "2020-01-10", end: "2020-02-06" };
  const chart = open(["gantt-ms:b:3"], plan({ calendar, shades: [], brackets: [], footer: undefined }));
  const shown = () => {
    const { table, spec } = chart.now();
    const { start, end = "" } = spec.gantt?.calendar ?? {};
    return { start, isLonger: end > calendar.end, showsMilestone: String(table.values[1][3]) < end };
  };
  pressKey("shift+ArrowRight");
  expect(shown()).toEqual({ start: calendar.start, isLonger: true, showsMilestone: true });
  chart.expectOneUndoStep();

  const pointer = press(chart.part("gantt-ms:b:3"));
  await pointer.moveBy(150, 0);
  pointer.release();
  expect(shown()).toEqual({ start: calendar.start, isLonger: true, showsMilestone: true });
});

test("the calendar becomes longer for a bar that is placed near its end", () => {
  const chart = open();
  const timeline = chart.part("gantt-cell");
  const { y } = chart.timelineAt("gantt-row:c");
  doubleClick(timeline, { x: timeline.getBoundingClientRect().right - 10, y });
  const { table, spec } = chart.now();
  const end = String(table.values[2][1]);
  expect([end > "2020-04-01", end <= String(spec.gantt?.calendar?.end)]).toEqual([true, true]);
  chart.expectOneUndoStep();
});

test("a deleted bar takes its look along, so that the next one in its row starts plain", () => {
  const chart = open(["gantt-bar:a:0"]);
  pressKey("Delete");
  const { spec } = chart.now();
  expect([spec.gantt?.items, spec.points]).toEqual([undefined, { "b:3": RED }]);
  chart.expectOneUndoStep();
});

test("a bar trades rows with another, keeps its look and stays selected", () => {
  const chart = open(["gantt-bar:a:0"]);
  expect(pressKey("ArrowUp")).toBe(false);
  pressKey("ArrowDown");
  const { table, spec } = chart.now();
  expect(table.values.map(([start]) => start)).toEqual(["2020-01-13", "2020-01-06", "", ""]);
  expect([spec.gantt?.items, spec.points]).toEqual([
    { "b:0": { form: "chevron" } },
    { "b:0": RED, "b:3": RED },
  ]);
  expect(chart.selected()).toEqual(["gantt-bar:b:0"]);
  chart.expectOneUndoStep();
});

test("a row's copy stands below it, looks like it and is selected", () => {
  const chart = open(["gantt-row:a"]);
  pressKey("mod+alt+ArrowUp");
  const { table, spec } = chart.now();
  const { id } = table.series[1];
  expect([names(chart.now()), table.values[1]]).toEqual(["AABCD", table.values[0]]);
  const look = [spec.gantt?.rows?.[id], spec.gantt?.items?.[`${id}:0`], spec.points?.[`${id}:0`]];
  expect(look).toEqual([{ indent: 1 }, { form: "chevron" }, RED]);
  expect(chart.selected()).toEqual([`gantt-row:${id}`]);
  chart.expectOneUndoStep();
});

test.each<[string, Read, unknown]>([
  ["New process", ({ spec }) => spec.gantt?.items?.["c:0"], { form: "chevron" }],
  ["New milestone", cells(2), expect.stringMatching(/^,,,2020-02-/)],
  ["New bracket", ({ spec }) => spec.gantt?.brackets?.[1].row, "c"],
  ["Delete row", names, "ABD"],
  ["Add Responsible column", ({ table }) => table.categories[4], "Responsible"],
  ["Remove Remark column", ({ spec }) => spec.points, { "a:0": RED, "b:2": RED }],
])("the timeline's %s is one undo step", (label, read, expected) => {
  const chart = open();
  chart
    .openMenu("gantt-row:c")
    .find(({ textContent }) => textContent === label)
    ?.click();
  expect(read(chart.now())).toEqual(expected);
  expect(document.activeElement).toBe(chart.core.stage.root);
  chart.expectOneUndoStep();
});

test("the menu offers rows only over a row; Escape closes it alone, and a new row is named at once", () => {
  const chart = open(["gantt-row:a"]);
  chart.openMenu("gantt-row:c");
  expect(chart.openMenu("gantt-scaleLabel:month")).toHaveLength(6);
  pressKey("Escape");
  expect([document.querySelector(".pv-gantt-context-menu"), chart.selected()]).toEqual([
    null,
    ["gantt-row:a"],
  ]);
  chart.openMenu("gantt-row:c")[6].click();
  document.execCommand("insertText", false, "New");
  chart.chart.endTyping();
  expect(names(chart.now())).toBe("ABCNewD");
});

test("a double-click adds a bar, but not as the second half of a placement", () => {
  const chart = open();
  doubleClick(chart.part("gantt-cell"), chart.timelineAt("gantt-row:c"));
  expect(cells(2)(chart.now())).toMatch(/^2020-02-\d\d,2020-03-\d\d,,$/);
  chart.expectOneUndoStep();
  chart.editor.placement.arm("gantt-milestone");
  doubleClick(chart.part("gantt-cell"), chart.timelineAt("gantt-row:c"));
  expect(cells(2)(chart.now())).toMatch(/^,,,2020/);
  expect(chart.editor.sheet?.isOpen()).toBe(false);
});

test("a checkbox is selected by the first click and toggled by each further one", () => {
  const chart = open([], plan({ cellKinds: { "a:2": "checkbox" } }));
  const values = [1, 2, 3].map(() => {
    click(chart.part("gantt-text:a:2"));
    return chart.now().table.values[0][2];
  });
  expect(values).toEqual(["YES ", "", "x"]);
});

test("the span handle stops at a separator, and Escape leaves the span as it was", async () => {
  const chart = open(["gantt-text:a:2"]);
  const pull = async (dy: number) => {
    const pointer = press(chart.mount.querySelector(".pv-gantt-span-hit") ?? chart.mount);
    await pointer.moveBy(0, dy);
    return pointer;
  };
  (await pull(300)).release();
  const cancelled = await pull(-300);
  pressKey("Escape");
  cancelled.release();
  expect([chart.now().spec.gantt?.cellSpans, chart.selected()]).toEqual([{ "a:2": 3 }, ["gantt-text:a:2"]]);
  chart.expectOneUndoStep();
});

test.each<[string, Read]>([
  ["gantt-bar:a:0", ({ spec }) => spec.points?.["a:0"].label],
  ["gantt-ms:b:3", ({ spec }) => spec.points?.["b:3"].label],
  ["gantt-shade:s", ({ spec }) => spec.gantt?.shades?.[0].label],
  ["gantt-bracket:k", ({ spec }) => spec.gantt?.brackets?.[0].label],
  ["gantt-footerLine:f", ({ spec }) => spec.gantt?.footer?.milestones?.[0].label],
])("typing on %s gives it a label in one undo step, and none when it is cancelled", async (id, read) => {
  const chart = open([id]);
  const typeUntil = async (end: () => void) => {
    setFocused(chart.core.selection, [id]);
    pressKey("KeyQ");
    end();
    await Promise.resolve();
  };
  await typeUntil(() => chart.core.selection.typing?.cancel());
  expect([read(chart.now()), chart.core.history.canUndo]).toEqual([undefined, false]);
  await typeUntil(() => pressKey("Enter", document.activeElement ?? document.body));
  expect(read(chart.now())).toMatchObject({ visible: true, template: [{ kind: "text", text: "q" }] });
  chart.expectOneUndoStep();
});

test.each<[string, string, string | undefined]>([
  ["17.02.2020", "2020-02-17", undefined],
  ["10 Feb", "2020-02-10", undefined],
  ["Feb 2020", "2020-02-03", "Feb 2020"],
])(
  "%s typed over a milestone's date changes the date in its cell, unless it is no day",
  async (text, date, label) => {
    const chart = open();
    doubleClick(chart.part("label:points:b:3"));
    await userEvent.keyboard(`${text}{Enter}`);
    const { table, spec } = chart.now();
    expect([table.values[1][3], spec.points?.["b:3"].label?.template]).toEqual([
      date,
      label && [{ kind: "text", text: label }],
    ]);
    chart.expectOneUndoStep();
  },
);

test.each<["start" | "end", string, string, [string, string]]>([
  ["start", "dd/MM", "13/01", ["2020-01-13", "2020-01-20"]],
  ["end", "MM/dd", "01/27", ["2020-01-06", "2020-01-27"]],
])("a day typed over the %s date of a bar as %s goes to its cell", async (kind, dateFormat, text, dates) => {
  const model = plan({ dateFormat });
  model.spec.points = { "a:0": { label: { visible: true, position: "right", template: [{ kind }] } } };
  const chart = open(["gantt-bar:a:0"], model);
  await userEvent.keyboard(`${text}{Enter}`);
  const { table, spec } = chart.now();
  expect([table.values[0].slice(0, 2), spec.points]).toEqual([dates, model.spec.points]);
  chart.expectOneUndoStep();
});

test.each(["label:points:b:3", "gantt-ms:b:3"])("a date typed on %s moves the milestone", async (id) => {
  const chart = open([id]);
  await userEvent.keyboard("17.02.2020{Enter}");
  expect(chart.now().table.values[1][3]).toBe("2020-02-17");
  chart.expectOneUndoStep();
});

test("a double-click on a bracket's text begins its typing, and inserts no bar", () => {
  const chart = open();
  const { table } = chart.now();
  doubleClick(chart.part("gantt-bracket:k"));
  expect(chart.core.selection.typing?.id).toBe("gantt-bracket:k");
  expect(chart.now().table).toEqual(table);
});
