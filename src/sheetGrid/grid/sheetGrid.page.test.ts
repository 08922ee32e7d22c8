import { afterEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { centreOf } from "../../testing/mountEditor";
import { clipboardEvent, dragBetween, menuItem, pressAt } from "../../testing/sheetGestures";
import { element } from "../../ui/element";
import { mountFormulaBar } from "../formulaBar";
import type { GridData, SheetGridHandle, SheetGridOptions } from "../gridTypes";
import { createSheetGrid } from "./sheetGrid";

let mounted: SheetGridHandle | undefined;

afterEach(() => {
  mounted?.destroy();
  document.body.replaceChildren();
});

function mount(data: GridData, options: SheetGridOptions = {}) {
  const bar = mountFormulaBar(document.body);
  const host = document.body.appendChild(element("div"));
  host.style.cssText = "width:560px;height:300px";
  const onChange = vi.fn();
  const { onActiveCellChange, onEditInput } = bar;
  const grid = createSheetGrid(host, { data, onChange, onActiveCellChange, onEditInput, ...options });
  bar.attachGrid(grid);
  mounted = grid;
  host.focus();
  const part = <T extends HTMLElement>(name: string) => document.querySelector<T>(`.pv-sheetgrid-${name}`)!;
  /** The middle of a cell while nothing is scrolled; −1 is the header. */
  const position = (r: number, c: number) => ({ x: c < 0 ? 20 : 94 + 100 * c, y: r < 0 ? 10 : 37 + 26 * r });
  return {
    grid,
    host,
    onChange,
    part,
    editor: part<HTMLTextAreaElement>("editor"),
    barInput: part<HTMLInputElement>("formulabar-input"),
    address: () => part("formulabar-address").textContent,
    rows: () => grid.getData().map((row) => row.join("|")),
    click: (r: number, c: number, button?: "right") =>
      userEvent.click(host, { position: position(r, c), button }),
    at(r: number, c: number) {
      const [{ left, top }, { x, y }] = [host.getBoundingClientRect(), position(r, c)];
      return { x: left + x, y: top + y };
    },
  };
}

const command = (key: string) => userEvent.keyboard(`{Control>}${key}{/Control}`);

test("typing replaces a cell, Enter and Tab move on, Escape and an unchanged text change nothing", async () => {
  const { rows, address, onChange } = mount([["old"]]);
  await userEvent.keyboard("4{Enter}6{Tab}=SUM(A1:A2{Enter}");
  expect([rows(), address()]).toEqual([["4|", "6|10"], "A3"]);
  await userEvent.keyboard("{ArrowUp}{Enter}{Enter}x{Escape}");
  expect(onChange).toHaveBeenCalledTimes(3);
  await command("z");
  expect(rows()).toEqual(["4", "6"]);
  await command("{Shift>}z{/Shift}");
  expect(rows()).toEqual(["4|", "6|10"]);
});

test("after an edit, Tab passes over cells until another one is selected", async () => {
  const { host, rows, click } = mount([["a", "b", "c", "d"]]);
  await userEvent.keyboard("1{Tab}{Tab}{Tab}4{Tab}{Shift>}{Tab}{Tab}{/Shift}3{Enter}");
  expect(rows()).toEqual(["1|b|3|4"]);
  await click(0, 1);
  await userEvent.keyboard("{Tab}5{ArrowRight}{Tab}");
  expect([rows(), host.contains(document.activeElement)]).toEqual([["1|b|5|4"], true]);
  await userEvent.keyboard("{ArrowLeft}{Tab}");
  expect(host.contains(document.activeElement)).toBe(false);
});

test.each([
  ["1{Tab}2{Enter}3{Tab}4{Enter}5", ["1|2", "3|4", "5|f"]],
  ["1{ArrowDown}2{ArrowRight}3{ArrowUp}4{Enter}", ["1|4", "2|3", "e|f"]],
  ["1{ArrowRight}2{Enter}3{Enter}", ["1|2", "c|3", "e|f"]],
  ["1{Enter}{Enter}3{Enter}", ["1|b", "c|d", "3|f"]],
  ["{Control>}a{/Control}1{Tab}2{Enter}3{Enter}", ["1|2", "3|d", "e|f"]],
  ["{Enter}1{Enter}{Enter}2{Enter}", ["a1|b", "c2|d", "e|f"]],
  ["13{ArrowLeft}2{Tab}45{Home}{ArrowRight}6{Enter}", ["123|465", "c|d", "e|f"]],
  ["{ArrowRight}13{F2}{ArrowLeft}2{Shift>}{Tab}{/Shift}4{Enter}5{Enter}", ["4|123", "5|d", "e|f"]],
])("a table is typed as in any spreadsheet: %s", async (keys, expected) => {
  const { rows, grid } = mount([
    ["a", "b"],
    ["c", "d"],
    ["e", "f"],
  ]);
  await userEvent.keyboard(keys);
  grid.commitEdit();
  expect(rows()).toEqual(expected);
});

test("arrows and presses point references into a formula", async () => {
  const { grid, editor, barInput, click, at, part } = mount([]);
  grid.selectCell(1, 1);
  await userEvent.keyboard("={ArrowDown}{Shift>}{ArrowDown}{/Shift}");
  expect([editor.value, part("pointref").offsetHeight]).toEqual(["=B3:B4", 52]);
  await userEvent.keyboard("{ArrowRight}+");
  await click(0, 0);
  expect([editor.value, document.activeElement]).toEqual(["=C4+A1", editor]);
  dragBetween(at(3, 3), at(1, 2));
  expect([editor.value, barInput.value]).toEqual(["=C4+C2:D4", "=C4+C2:D4"]);
});

test("the formula bar shows the formula, edits it, keeps line breaks and hands a pointed edit on", async () => {
  const { barInput, rows, click, address } = mount([["=1+1", "two\nlines"]]);
  await userEvent.click(barInput);
  await userEvent.keyboard("{End}0{Escape}");
  expect(barInput.value).toBe("=1+1");
  await userEvent.keyboard("{ArrowRight}");
  await userEvent.click(barInput);
  await userEvent.keyboard("{End}!{Enter}");
  expect([rows(), address()]).toEqual([["2|two\nlines!"], "B2"]);
  await userEvent.click(barInput);
  await userEvent.keyboard("=");
  await click(0, 0);
  await userEvent.keyboard("*3{Enter}");
  expect(rows()[1]).toBe("|6");
});

test("a double press puts the caret at the letter; leaving commits and lets the focus go", async () => {
  const { host, rows } = mount([["revenue"]]);
  const outside = document.body.appendChild(element("input"));
  await userEvent.dblClick(host, { position: { x: 53, y: 37 } });
  await userEvent.keyboard("X");
  await userEvent.click(outside);
  expect([rows(), document.activeElement]).toEqual([["Xrevenue"], outside]);
});

test("locked cells are skipped by typing, clearing and pasting", async () => {
  const { grid, rows, barInput } = mount([["a", "b", "c"]], { isLocked: (_, c) => c === 0 });
  grid.setLocked("C1:C1", true);
  await userEvent.keyboard("x");
  expect(barInput.disabled).toBe(true);
  await userEvent.keyboard("{Shift>}{ArrowRight}{ArrowRight}{/Shift}{Delete}");
  expect(rows()).toEqual(["a||c"]);
  clipboardEvent("paste", "7");
  expect(rows()).toEqual(["a|7|c"]);
});

test("Cmd+arrow stops at the ends of blocks and of the data", async () => {
  const { address } = mount([["1"], ["2"], [""], [""], ["5"], ["", "x"]]);
  const stops = [];
  for (const key of ["Down", "Down", "Down", "Down", "Up"]) {
    await command(`{Arrow${key}}`);
    stops.push(address());
  }
  expect(stops).toEqual(["A2", "A5", "A6", "A6", "A5"]);
});

test("the fill handle repeats a block in either direction and shifts its formulas", () => {
  const { grid, rows, at, part, onChange } = mount([
    ["1", "=A1*2"],
    ["2", "=A2*2"],
  ]);
  dragBetween(at(0, 0), at(1, 1));
  dragBetween(centreOf(part("fillhandle")), at(0, 0));
  expect(onChange).not.toHaveBeenCalled();
  dragBetween(centreOf(part("fillhandle")), at(4, 4));
  expect(rows()).toEqual(["1|2", "2|4", "1|2", "2|4", "1|2"]);
  grid.setData([[], [], ["7", "=A3"]]);
  grid.selectCell(2, 1);
  dragBetween(centreOf(part("fillhandle")), at(2, 0));
  expect(rows()[2]).toBe("#ERROR!|#ERROR!");
});

test("a cut moves its cells once, and only when it is what is pasted", async () => {
  const { grid, rows, at } = mount([["1"], ["=A1+1"]]);
  dragBetween(at(0, 0), at(1, 0));
  expect(clipboardEvent("cut")).toBe("1\n2");
  grid.selectCell(0, 1);
  clipboardEvent("paste", "other");
  expect(rows()).toEqual(["1|other", "2|"]);
  await userEvent.keyboard("{ArrowLeft}{Shift>}{ArrowDown}{/Shift}");
  await userEvent.cut();
  grid.selectCell(1, 0);
  await userEvent.paste();
  expect(rows()).toEqual(["|other", "1|", "2|"]);
  await command("z");
  expect(rows()).toEqual(["1|other", "2|"]);
});

test("a row can be cut and moved into one that is inserted above it", async () => {
  const { grid, rows, at } = mount([["a"], ["b"], ["c"]]);
  grid.selectCell(2, 0);
  await userEvent.cut();
  dragBetween(at(0, -1), at(0, -1));
  await command("=");
  grid.selectCell(0, 0);
  await userEvent.paste();
  expect(rows()).toEqual(["c", "a", "b"]);
});

test("a paste ends at the sheet's edge and grows rows for line breaks", () => {
  const { grid, rows, part } = mount([], { maxRows: 2, maxCols: 2 });
  grid.selectCell(1, 0);
  clipboardEvent("paste", '"a\nb"\t2\t3\n4\t5');
  expect([rows(), part("cell-active").offsetHeight]).toEqual([["|", "a\nb|2"], 52]);
});

test("a table from a web page keeps its columns below merged cells and beside them", () => {
  const { grid, rows } = mount([]);
  grid.selectCell(0, 0);
  const head =
    "<tr><th rowspan=2>Port</th><th colspan=2>Boxes<br>(TEU)</th></tr><tr><th>1995</th><th>2024</th></tr>";
  const body = "<tr><td>Sines</td><td>12</td><td>1,910</td></tr>";
  clipboardEvent(
    "paste",
    "Port\tBoxes\n(TEU)\n1995\t2024\nSines\t12\t1,910",
    `<table>${head}${body}</table>`,
  );
  expect(rows()).toEqual(["Port|Boxes (TEU)|", "|1995|2024", "Sines|12|1,910"]);
});

test("over the whole sheet, copying, pasting and inserting end with the data", async () => {
  const { rows, address } = mount([["a", "b"], ["c"]]);
  await command("a");
  expect([address(), clipboardEvent("copy")]).toEqual(["XFD1048576", "a\tb\nc\t"]);
  clipboardEvent("paste", "0");
  await command("=");
  expect(rows()).toEqual(["|", "|", "0|0", "0|0"]);
  await command("-");
  expect(rows()).toEqual([]);
});

test("header menus count the selected lines; the cell menu takes the pressed cell's", async () => {
  const { rows, click, at } = mount([
    ["a", "b"],
    ["c", "d"],
  ]);
  dragBetween(at(-1, 0), at(-1, 1));
  await click(-1, 1, "right");
  await userEvent.click(menuItem("Insert 2 columns left"));
  expect(rows()).toEqual(["||a|b", "||c|d"]);
  await click(1, 0, "right");
  await userEvent.click(menuItem("Delete row"));
  await click(0, -1, "right");
  await userEvent.click(menuItem("Transpose"));
  expect(rows()).toEqual(["", "", "a", "b"]);
});

test("the Menu key acts on the selected cell", async () => {
  const { rows, click } = mount([["a"], ["b"], ["c"]]);
  await click(1, 0);
  await userEvent.keyboard("{ContextMenu}");
  await userEvent.click(menuItem("Delete row"));
  expect(rows()).toEqual(["a", "c"]);
});

test("dragging a column's edge resizes it, down to a minimum, and reports once", () => {
  const { part, onChange } = mount([]);
  const edge = centreOf(document.querySelector('.pv-sheetgrid-col-resizer[data-line="0"]')!);
  dragBetween(edge, { ...edge, x: 0 });
  expect([part("cell-active").offsetWidth, onChange.mock.calls.length]).toEqual([24, 1]);
});

test("far down, few cells exist, frozen ones stay, and an open edit survives scrolling", async () => {
  const { grid, host, part, editor, at } = mount([["corner"]], { frozenRows: 1, frozenCols: 1 });
  grid.selectCell(500_000, 300);
  const active = part("cell-active").getBoundingClientRect();
  expect(active.bottom).toBeCloseTo(
    part("scroll").getBoundingClientRect().top + part("scroll").clientHeight,
    -0.5,
  );
  expect(host.querySelectorAll(".pv-sheetgrid-cell").length).toBeLessThan(250);
  expect(document.elementFromPoint(at(0, 0).x, at(0, 0).y)?.textContent).toBe("corner");

  await userEvent.keyboard("12");
  const opacity = () => getComputedStyle(editor).opacity;
  part("scroll").scrollBy(0, -1000);
  await expect.poll(opacity).toBe("0");
  part("scroll").scrollBy(0, 1000);
  await expect.poll(opacity).toBe("1");
  expect([editor.value, document.activeElement]).toEqual(["12", editor]);
});

test("a selection dragged beyond the edge scrolls on until the pointer is released", async () => {
  const { grid, at } = mount([]);
  const pointer = pressAt(at(0, 0));
  pointer.move(at(12, 0));
  await expect.poll(() => grid.getSelection()?.rect.r1).toBeGreaterThan(20);
  pointer.release();
});
