import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import type { ChartModel } from "../../kernel/model/chartModel";
import { chartOf, starter } from "../../testing/chartOf";
import { centreOf, contextClick, drag, mountEditor, nextFrame } from "../../testing/mountEditor";
import { clipboardEvent, menuItem } from "../../testing/sheetGestures";
import type { ChartMountOptions } from "../mountOptions";

const find = <T extends HTMLElement>(selector: string) => document.querySelector<T>(selector)!;
const address = () => find(".pv-sheetgrid-formulabar-address").textContent;
const formula = () => find<HTMLInputElement>(".pv-sheetgrid-formulabar-input").value;
const command = (key: string) => userEvent.keyboard(`{Control>}${key}{/Control}`);

function openSheet(model: ChartModel, cell = { r: 0, c: 0 }, options?: Partial<ChartMountOptions>) {
  const mounted = mountEditor(model, options);
  const sheet = mounted.editor.sheet!;
  sheet.open(cell);
  const drawnTexts = () =>
    [...mounted.mount.querySelectorAll("svg text")].map(({ textContent }) => textContent);
  return { ...mounted, sheet, drawnTexts, table: () => mounted.core.document.sheet.table };
}

test("formulas and the grid's undo outlive redraws; the chart's undo refills the grid", async () => {
  const { core, table, drawnTexts } = openSheet(starter("bar"), { r: 2, c: 1 });
  await userEvent.keyboard("=B4*100{Enter}{ArrowUp}");
  await expect.poll(drawnTexts).toContain("300");
  core.document.edit(({ spec }) => Object.assign(spec, { title: { text: "Sales" } }), { atOnce: true });
  expect(formula()).toBe("=B4*100");

  await command("z");
  await nextFrame();
  expect([table().values[0][0], core.document.sheet.spec.title?.text]).toEqual([4, "Sales"]);
  core.history.undo();
  await expect.poll(formula).toBe("300");
});

test("an arrow goes with the column that it starts from, and the grid's undo brings both back", async () => {
  const model = starter("bar");
  model.spec.annotations = [{ type: "cagr", from: { categoryIndex: 0 }, to: { categoryIndex: 3 } }];
  const { core, table } = openSheet(model, { r: 0, c: 1 });
  const arrowYears = () =>
    core.document.sheet.spec.annotations?.flatMap((each) =>
      each.type === "cagr" ? [each.from, each.to].map((end) => table().categories[end.categoryIndex]) : [],
    );
  const choose = async (entry: string) => {
    contextClick(find(".pv-sheetgrid-cell-active"));
    menuItem(entry).click();
    await nextFrame();
  };
  await choose("Insert column left");
  expect([table().categories, arrowYears()]).toEqual([
    ["", "2022", "2023", "2024", "2025"],
    ["2022", "2025"],
  ]);
  await command("z");
  await choose("Delete column");
  expect(arrowYears()).toEqual([]);
  await command("z");
  await nextFrame();
  expect(arrowYears()).toEqual(["2022", "2025"]);
});

test("Harvey balls stay in their place when the sheet is emptied and filled anew", async () => {
  const { chart, core } = openSheet(starter("harveyBall"));
  await command("a");
  await userEvent.keyboard("{Delete}");
  core.flush();
  clipboardEvent("paste", "\tCost\tReach\nBuild\t1\t2\nBuy\t4\t3");
  core.flush();
  expect([chart.getRect().x, chart.getRect().y].map(Math.round)).toEqual([100, 120]);
});

test.each([
  ["large", 240],
  ["magnified", 72],
])("a grid that is pasted into one %s ball stays on the slide", (_, ballPx) => {
  const slide = { x: 0, y: 0, width: 800, height: 450 };
  const ball = chartOf("harveyBall", [[1]], { harveyBall: { ballPx, showXAxis: false, showYAxis: false } });
  const { chart, core, part } = openSheet(ball, undefined, { growthRoom: () => slide });
  clipboardEvent("paste", "\tCost\tReach\tRisk\tFit\nBuild\t1\t2\t3\t4\nBuy\t4\t3\t2\t1\nAlly\t2\t2\t1\t0");
  core.flush();
  const { x, y, width, height } = chart.getRect();
  expect(x + width).toBeLessThanOrEqual(slide.width);
  expect(y + height).toBeLessThanOrEqual(slide.height);
  const drawnPx = part("harveyBall:0:0").getBoundingClientRect().width;
  expect(drawnPx).toBeGreaterThan(60);
  expect(drawnPx).toBeCloseTo(core.document.sheet.spec.harveyBall?.ballPx ?? 0, -1);
});

test("Harvey balls shrink for rows that have no room, and have their size again without them", () => {
  const room = { x: 100, y: 120, width: 480, height: 300 };
  const model = chartOf("harveyBall", [[1], [2], [3]], { harveyBall: { ballPx: 60 } });
  const { chart, editor, core } = mountEditor(model, { growthRoom: () => room });
  const frame = chart.getRect();
  const balls = () => core.document.sheet.spec.harveyBall?.ballPx ?? 0;
  for (let row = 0; row < 5; row++) editor.commands.harveyGrid("add-row");
  core.flush();
  expect(balls()).toBeLessThan(40);
  expect(chart.getRect().y + chart.getRect().height).toBeLessThanOrEqual(421);
  for (let row = 0; row < 5; row++) editor.commands.harveyGrid("remove-row");
  core.flush();
  expect([balls(), chart.getRect()]).toEqual([60, frame]);
});

test("shrunk Harvey balls have their size again also when rows are removed in a later session", () => {
  const growthRoom = () => ({ x: 100, y: 120, width: 480, height: 300 });
  const model = chartOf("harveyBall", [[1], [2], [3]], { harveyBall: { ballPx: 60 } });
  const first = mountEditor(model, { growthRoom });
  for (let row = 0; row < 5; row++) first.editor.commands.harveyGrid("add-row");
  first.core.flush();
  const [saved, rect] = [first.chart.getModel(), first.chart.getRect()];
  first.chart.dispose();
  const { editor, core } = mountEditor(saved, { growthRoom, rect });
  for (let row = 0; row < 5; row++) editor.commands.harveyGrid("remove-row");
  core.flush();
  expect(core.document.sheet.spec.harveyBall).toMatchObject({ ballPx: 60 });
  expect(core.document.sheet.spec.harveyBall).not.toHaveProperty("shrunk");
});

test("a series that is pasted into the line of the totals looks like the others", async () => {
  openSheet(starter("bar"));
  clipboardEvent("paste", "\t2025\nPumps\t1\nValves\t2");
  await nextFrame();
  const cells = [...document.querySelectorAll<HTMLElement>(".pv-sheet-panel__grid [style]")];
  const look = (text: string) => getComputedStyle(cells.findLast((cell) => cell.textContent === text)!).color;
  expect(look("Pumps")).toBe(look("Valves"));
});

test("pasted small figures read right in the labels", async () => {
  const { drawnTexts } = openSheet(starter("column"), { r: 1, c: 1 });
  clipboardEvent("paste", "0.42\t0,38\t0.61\t0.5\t0.25\t=B2+C2");
  await expect.poll(drawnTexts).toEqual(expect.arrayContaining(["0.42", "0.38", "0.61", "0.8"]));
});

test("what the chart can't use stays in the grid", async () => {
  const { table } = openSheet(starter("line"), { r: 1, c: 1 });
  await userEvent.keyboard("many{Tab}=1/0{Tab}=SUM({Tab}");
  await nextFrame();
  expect(table().values[0]).toEqual(["", "", "", 9]);
  expect(find(".pv-sheetgrid").textContent).toMatch(/many.*#DIV\/0!.*#ERROR!/);
});

test.each([
  ["bar", undefined, "B", 2, "D4", "5"],
  ["bar", "reverse", "B", 0, "E4", "6"],
  ["donut", "ascending", "S3", 0, "B3", "22"],
  ["scatter", undefined, "B", 1, "C7", "3"],
] as const)(
  "a double click in a %s chart sorted %s opens at the value",
  (id, order, seriesId, index, cell, text) => {
    const model = starter(id);
    model.spec.categoryOrder = order;
    const { core, part } = mountEditor(model);
    const [markId] = [...core.selection.parts].find(
      ([, { context }]) => context.selectionGroup === `shape:${seriesId}` && context.categoryIndex === index,
    )!;
    part(markId).dispatchEvent(new MouseEvent("dblclick", { bubbles: true }));
    expect([address(), formula()]).toEqual([cell, text]);
  },
);

test("a cell that is being typed is kept by Apply, by the host's last look and by closing the panel", async () => {
  const onSave = vi.fn();
  const { chart, editor, sheet, table } = openSheet(starter("line"), { r: 1, c: 1 }, { onSave });
  await userEvent.keyboard("41");
  expect([chart.hasUnsavedChanges(), table().values[0][0]]).toEqual([true, 41]);
  await userEvent.keyboard("42");
  editor.commands.apply();
  expect(onSave.mock.calls[0][0].model.table.values[0][0]).toBe(42);
  await userEvent.click(find(".pv-sheetgrid-formulabar-input"));
  await userEvent.keyboard("{End}0");
  sheet.close();
  expect(table().values[0][0]).toBe(420);
});

test("a slice that text for its number has taken away comes back in its colour", async () => {
  const { core, table } = openSheet(starter("donut"), { r: 0, c: 1 });
  await userEvent.keyboard("oops{Enter}");
  expect(table().series.map(({ id }) => id)).toEqual(["S2", "S3", "S4"]);
  await command("z");
  expect(core.document.sheet.spec.series).toEqual(starter("donut").spec.series);
});

test("the corner flips the sheet, and it opens flipped next time", async () => {
  const { sheet, table } = openSheet(starter("line"));
  await userEvent.click(find(".pv-sheetgrid-cell-diagonal"));
  sheet.open({ r: 0, c: 1 });
  expect([formula(), table().categories[0]]).toEqual(["Alpha", "2022"]);
});

test("a table that is pasted after a press on the corner lies as it would have without", async () => {
  const { table } = openSheet(starter("line"), { r: 2, c: 2 });
  await userEvent.click(find(".pv-sheetgrid-cell-diagonal"));
  clipboardEvent("paste", "\tJan\tFeb\nPumps\t1\t2\nValves\t3\t4");
  expect([table().categories, table().sheetFlipped]).toEqual([["Jan", "Feb"], undefined]);
  // Periods in the rows are what one swaps a sheet for.
  await userEvent.click(find(".pv-sheetgrid-cell-diagonal"));
  clipboardEvent("paste", "\tPumps\tValves\nFeb\t2\t4\nMar\t3\t5");
  expect([table().categories, table().sheetFlipped]).toEqual([["Feb", "Mar"], true]);
  // The same figures the other way round turn the chart.
  await userEvent.click(find(".pv-sheetgrid-cell-diagonal"));
  clipboardEvent("paste", "\tFeb\tMar\nPumps\t2\t3\nValves\t4\t5");
  expect(table().categories).toEqual(["Pumps", "Valves"]);
});

test("a table with its months in rows swaps the sheet, also an emptied one, and an undo swaps it back", async () => {
  const { table, sheet } = openSheet(starter("bar"));
  const before = table();
  const months = "\tPumps\tValves\nJan\t1\t2\nFeb\t3\t4";
  await command("a");
  await userEvent.keyboard("{Delete}");
  for (let i = 0; i < 2; i++) {
    await userEvent.click(find(".pv-sheetgrid-cell-diagonal"));
    clipboardEvent("paste", months);
    expect([table().categories, table().sheetFlipped]).toEqual([["Jan", "Feb"], true]);
  }
  clipboardEvent("paste", months + "\nMar\t5\t6".repeat(20_000));
  expect([table().categories, table().sheetFlipped]).toEqual([["Jan", "Feb"], true]);
  for (let i = 0; i < 4; i++) await command("z");
  expect(table()).toEqual(before);
  clipboardEvent("paste", months + "\nMar\t5\t6".repeat(20_000));
  expect(table()).toEqual(before);
  clipboardEvent("paste", months);
  sheet.open({ r: 3, c: 0 });
  await userEvent.keyboard("Mar{Tab}5{Tab}6{Enter}");
  expect(table().values).toEqual([
    [1, 3, 5],
    [2, 4, 6],
  ]);
});

test("resizing a column changes nothing in the chart", async () => {
  const { chart } = openSheet(starter("scatter"));
  await drag(find('.pv-sheetgrid-col-resizer[data-line="1"]'), 30, 0);
  expect(chart.hasUnsavedChanges()).toBe(false);
});

test("an agenda takes text in a new column, and keeps the grid as it is", async () => {
  const model = starter("agenda");
  const { table } = openSheet(model, { r: 1, c: model.table.categories.length + 1 });
  await userEvent.keyboard("Anna{Enter}");
  expect(table().values[0].at(-1)).toBe("Anna");
  await command("z");
  expect(table().categories).toEqual(model.table.categories);
});

test("a value typed into the sheet's last cell neither hangs the page nor gets lost", async () => {
  const { table } = openSheet(starter("line"), { r: 1_048_575, c: 16_383 });
  await userEvent.keyboard("7{Enter}");
  expect([table().values.at(-1)?.at(-1), table().categories.length]).toEqual([7, 55]);
});

test("a paste that no chart could draw is refused, and all that was there stays", async () => {
  const { table } = openSheet(starter("line"), { r: 1, c: 1 });
  await userEvent.keyboard("=2*21{Enter}{ArrowUp}");
  const before = table();
  clipboardEvent("paste", "1\t2\t3\t4\t5\n".repeat(20_000));
  expect(find(".pv-snackbar").textContent).toContain("20,000 cells");
  expect([table(), formula()]).toEqual([before, "=2*21"]);
  await command("z");
  expect(table().values[0][0]).toBe(4);
});

test("the panel stays in the window, keeps its minimum size, and opens where it was left", async () => {
  const { sheet } = openSheet(starter("line"));
  const box = () => {
    const { x, y, width, height } = find(".pv-sheet-panel").getBoundingClientRect();
    return [x, y, width, height];
  };
  expect(box()).toEqual([innerWidth - 584, 72, 560, 420]);
  await drag(find(".pv-sheet-panel__title"), -5000, 28);
  await drag(find('[data-h="nw"]'), 900, 900);
  expect(box()).toEqual([240, 300, 320, 220]);
  const { x, y } = centreOf(find(".pv-sheet-panel__close"));
  await userEvent.click(document.elementFromPoint(x, y)!);
  expect(sheet.isOpen()).toBe(false);
  sheet.open();
  expect(box()).toEqual([240, 300, 320, 220]);
});
