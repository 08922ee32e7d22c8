import { expect, test } from "vitest";
import { applyOps, type DeckOp } from "../../deck/deckOps";
import { newDeck, newSlide } from "../../deck/model/factories";
import type { TableElement } from "../../deck/model/schemas";
import { table } from "../../testing/slideElements";
import { keepTableFormats } from "./tableFormats";

const grid = (rows: number, columns: number) => Array.from({ length: rows }, () => Array(columns).fill(""));
const words = (...names: string[]) => names.map((name) => [name, `${name} 1`, `${name} 2`]);
const FILLS = ["head", "odd", "even", "odd", "total"];
const BANDED: TableElement = {
  ...table("t", [0, 0, 400, 115], grid(5, 3)),
  cells: Object.fromEntries(FILLS.flatMap((fill, row) => [0, 1, 2].map((i) => [`${row},${i}`, { fill }]))),
  rowHeights: [21, 22, 23, 24, 25],
  colWidths: [160, 100, 140],
};

function added(element: TableElement, patch: Record<string, unknown>) {
  const op: DeckOp = { op: "updateElement", slideId: "s", elementId: "t", patch };
  const [kept] = keepTableFormats([op], newDeck({ slides: [newSlide({ id: "s", elements: [element] })] }));
  return kept.op === "updateElement" ? kept.patch : {};
}

test("new rows and columns look like others of the body, and share the old ones' room", () => {
  const rows = words("Region", "North", "East", "West", "Total");
  const more = words("Region", "North", "East", "South", "Islands", "West", "Total").map((row) => [
    ...row,
    "",
  ]);
  const fills = ["head", "odd", "even", "odd", "odd", "odd", "total"];
  expect(added({ ...BANDED, rows }, { rows: more })).toMatchObject({
    cells: Object.fromEntries(fills.map((fill, row) => [`${row},3`, { fill }])),
    rowHeights: [21, 22, 23, 22, 22, 24, 25],
    h: 159,
    colWidths: [128, 80, 112, 80],
  });
});

test.each([
  ["names are known", words("Region", "North", "East", "West", "South", "Islands", "Total")],
  ["all names are new", words("Gebiet", "Bayern", "Hessen", "Berlin", "Bremen", "Hamburg", "Summe")],
  ["there are no names", grid(7, 1).map((row, i) => [...row, `${i}`])],
])("where each row has a look of its own, new ones repeat them above the total: %s", (_, more) => {
  const fills = ["head", "one", "two", "three", "total"];
  const cells = Object.fromEntries(
    fills.flatMap((fill, row) => [0, 1, 2].map((column) => [`${row},${column}`, { fill }])),
  );
  const table = { ...BANDED, cells, rows: words("Region", "North", "East", "West", "Total") };
  const { cells: looks } = added(table, { rows: more });
  for (const [row, fill] of ["head", "one", "two", "three", "one", "two", "total"].entries())
    expect(looks).toMatchObject({ [`${row},0`]: { fill }, [`${row},1`]: { fill } });
});

const PROJECTS = {
  Alpha: "green",
  Beta: "red",
  Gamma: "green",
  Delta: "amber",
  Epsilon: "green",
  Zeta: "green",
};
const NAMES = Object.keys(PROJECTS);
const COLUMNS = ["Project", "Owner", "Status"];

/** Imported stripes, with traffic lights in the column "Status". */
function projects(names: string[], columns: string[]): TableElement {
  const head = columns.map((_, column) => [`0,${column}`, { fill: "head", bold: true }]);
  const body = names.flatMap((name, i) =>
    columns.map((column, c) => {
      const fill = column === "Status" ? Reflect.get(PROJECTS, name) : ["dark", "pale"][i % 2];
      return [`${i + 1},${c}`, fill && { fill }];
    }),
  );
  return {
    ...table(
      "t",
      [0, 0, 400, 200],
      [columns, ...names.map((name) => columns.map((column) => name + column))],
    ),
    style: { raw: true },
    cells: Object.fromEntries([...head, ...body].filter(([, look]) => look)),
  };
}

test.each([
  ["without the first row", NAMES.slice(1), COLUMNS],
  ["turned around", NAMES.toReversed(), COLUMNS],
  ["below a new row", ["Newcomer", ...NAMES], COLUMNS],
  ["beside a new column", NAMES, ["Project", "Owner", "Budget", "Status"]],
  ["without a column", NAMES, ["Project", "Status"]],
  ["beside a new column in place of another", NAMES, ["Project", "Status", "Budget"]],
])("traffic lights stay with their rows and column, and stripes go on, %s", (_, names, columns) => {
  const { rows, cells } = projects(names, columns);
  expect(added(projects(NAMES, COLUMNS), { rows }).cells).toMatchObject(cells ?? {});
});

test("status colours stay where they are if all names are translated and a row is added below", () => {
  const table = projects(["Alpha", "Gamma", "Delta", "Epsilon", "Zeta", "Beta"], COLUMNS);
  const rows = [...table.rows, COLUMNS].map((row) => row.map((text) => `${text} in German`));
  expect(added(table, { rows }).cells).toMatchObject(table.cells ?? {});
});

test("status colours go by their words, also in new rows and where a status changes", () => {
  const rows = [
    ["Project", "Status", "Savings"],
    ["Alpha", "On track", "8"],
    ["Beta", "Delayed", "5"],
    ["Gamma", "On track", "7"],
  ];
  const [green, red] = [{ fill: "green" }, { fill: "red", color: "white" }];
  const cells = { "1,1": green, "2,1": red, "3,1": green, "2,2": { color: "red" } };
  const now = [rows[0], ["Alpha", "Delayed", "5"], ["Beta", "On track", "7"], ["Delta", "Delayed", "5"]];
  const report = { ...table("t", [0, 0, 400, 80], rows), cells };
  expect(added(report, { rows: now }).cells).toMatchObject({ "1,1": red, "2,1": green, "3,1": red });
  expect(added(report, { rows: now }).cells).not.toHaveProperty("2,1.color");
});

test("a row below one in bold looks like the others", () => {
  const bold = (row: number) => [0, 1, 2].map((column) => [`${row},${column}`, { bold: true }]);
  const cells = Object.fromEntries([...bold(0), ...bold(3)]);
  const rows = words("Step", "Interviews", "Analysis", "Workshop");
  const more = [...rows, ...words("Decision")];
  expect(added({ ...table("t", [0, 0, 400, 80], rows), cells }, { rows: more })).toEqual({ rows: more });
});

test.each([
  ["numbered", ["1|France", "2|Spain|red", "3|Japan"], ["1|Spain|red", "2|Japan"]],
  ["grouped", ["Europe|France", "|Spain|red", "Asia|Japan"], ["Europe|Spain|red", "Asia|Japan"]],
  ["years", ["2024|no", "2025|no|red", "2026|yes", "2027|yes"], ["2025|yes|red", "2026|yes", "2027|yes"]],
  [
    "in sections",
    ["France", "Costs", "Sales", "Japan", "Costs||red", "Sales"],
    ["France", "Sales", "Japan", "Costs||red", "Sales"],
  ],
])("rows that are %s are known by their names", (_, before, after) => {
  const [old, now] = [before, after].map((lines) => {
    const parts = lines.map((line) => line.split("|"));
    const colors = parts.flatMap(([, , color], i) => (color ? [[`${i + 1},1`, { color }]] : []));
    return {
      rows: [["", "Country"], ...parts.map(([first, second = ""]) => [first, second])],
      cells: Object.fromEntries(colors),
    };
  });
  const patch = added({ ...table("t", [0, 0, 400, 80], old.rows), ...old }, { rows: now.rows });
  expect(patch.cells).toEqual(now.cells);
});

test("a new section has a heading like the others", () => {
  const rows = [["Menu", "Price"], ["Coffee", ""], ...words("Mocha", "Latte"), ["Tea", ""], ...words("Mint")];
  const cells = { "1,0": { bold: true }, "4,0": { bold: true } };
  const more = [...rows, ["Juices", ""], ...words("Apple")];
  expect(added({ ...table("t", [0, 0, 400, 80], rows), cells }, { rows: more }).cells).toEqual({
    ...cells,
    "6,0": { bold: true },
  });
});

test("a new section has two lines of headings where others do", () => {
  const rows = [["Menu", "Price"], ["Hot", ""], ["Coffee", ""], ...words("Mocha", "Latte")];
  const bold = (...lines: number[]) => Object.fromEntries(lines.map((line) => [`${line},0`, { bold: true }]));
  const more = [...rows, ["Cold", ""], ["Juices", ""], ...words("Apple")];
  const menu = { ...table("t", [0, 0, 400, 80], rows), cells: bold(1, 2) };
  expect(added(menu, { rows: more }).cells).toEqual(bold(1, 2, 5, 6));
});

test("a row that is yet to be filled in is no heading, but for one above others", () => {
  const rows = [["Menu", "Price"], ["Coffee", ""], ...words("Mocha", "Latte"), ["Tea", ""], ...words("Mint")];
  const cells = { "1,0": { bold: true }, "4,0": { bold: true } };
  const more = [...rows.slice(0, 3), ["Milk", ""], rows[3], ["Lungo", ""], ...rows.slice(4), ["Chai", ""]];
  expect(added({ ...table("t", [0, 0, 400, 80], rows), cells }, { rows: more }).cells).toEqual({
    "1,0": { bold: true },
    "3,0": { bold: true },
    "6,0": { bold: true },
  });
});

test("stripes go on beside names with a colour of their own", () => {
  const banded = (...names: string[]) => {
    const fills = names.map((_, i) => ["blue", ...Array(2).fill(["dark", "pale"][i % 2])]);
    const cells = fills.flatMap((row, r) => row.map((fill, c) => [`${r + 1},${c}`, { fill }]));
    return { rows: words("Region", ...names), cells: Object.fromEntries(cells) };
  };
  const regions = { ...BANDED, style: { raw: true }, ...banded("North", "East", "South", "West", "Islands") };
  const { rows, cells } = banded("East", "South", "West", "Islands");
  expect(added(regions, { rows }).cells).toEqual(cells);
});

test("two columns of statuses are no stripes", () => {
  const levels = ["high", "low", "high", "low"];
  const rows = levels.map((level, i) => [`Risk ${i}`, level, level, `Owner ${i}`]);
  const fills = levels.map((level, i) => [["dark", "pale"][i % 2], level, level, ["dark", "pale"][i % 2]]);
  const cells = fills.flatMap((row, r) => row.map((fill, c) => [`${r + 1},${c}`, { fill }]));
  const risks = { ...table("t", [0, 0, 400, 80], [["Risk", "Impact", "Chance", "Owner"], ...rows]) };
  const imported = { ...risks, style: { raw: true }, cells: Object.fromEntries(cells) };
  const without = risks.rows.toSpliced(1, 1);
  expect(added(imported, { rows: without }).cells).toMatchObject({
    "1,0": { fill: "dark" },
    "1,1": { fill: "low" },
    "2,2": { fill: "high" },
  });
});

test("new rows don't push a table off the slide", () => {
  const low = { ...table("t", [0, 350, 400, 120], grid(3, 2)), rowHeights: [40, 40, 40] };
  expect(added(low, { rows: grid(8, 2) })).toMatchObject({ h: 160, rowHeights: Array(8).fill(20) });
});

test("a table without looks of its own gets none with new rows", () => {
  const plain = table("t", [0, 0, 400, 60], grid(3, 2));
  expect(added(plain, { rows: grid(4, 3) })).not.toHaveProperty("cells");
});

test("rows and columns fill a new frame, also together with new rows", () => {
  expect(added(BANDED, { w: 800, h: 230 })).toEqual({
    w: 800,
    h: 230,
    rowHeights: [42, 44, 46, 48, 50],
    colWidths: [320, 200, 280],
  });
  expect(added(BANDED, { rows: grid(7, 3), h: 318 })).toMatchObject({
    h: 318,
    rowHeights: [42, 44, 46, 48, 44, 44, 50],
  });
});

test("columns that are added to a single one get a width", () => {
  const single = { ...table("t", [0, 0, 300, 40], grid(2, 1)), colWidths: [300] };
  expect(added(single, { rows: grid(2, 3) }).colWidths).toEqual([100, 100, 100]);
});

test("merged headings stay over more rows", () => {
  const merged: TableElement["cells"] = { "0,0": { span: [1, 2] }, "0,1": { covered: true } };
  const { cells, rowHeights } = added(
    { ...BANDED, cells: { ...BANDED.cells, ...merged } },
    { rows: grid(7, 3) },
  );
  expect(cells).toMatchObject({ ...merged, "6,1": { fill: "total" } });
  expect(rowHeights).toHaveLength(7);
});

test("words are not left hidden under a merged cell", () => {
  const cells = {
    ...BANDED.cells,
    "0,0": { span: [1, 3] },
    "0,1": { covered: true },
    "0,2": { covered: true },
  } satisfies TableElement["cells"];
  const patch = added(
    { ...BANDED, cells },
    {
      rows: [
        ["Option", "EBIT"],
        ["Reprice", "13"],
      ],
    },
  );
  expect(patch.cells).toEqual({
    "0,0": { fill: "odd" },
    "0,1": { fill: "odd" },
    "1,0": { fill: "even" },
    "1,1": { fill: "even" },
  });
});

test("cells are formatted one by one, and all others stay", () => {
  const ops = [{ "4,2": { bold: true } }, { "4,2": { align: "right" }, "3,0": { fill: null } }].map(
    (cells): DeckOp => ({ op: "updateElement", slideId: "s", elementId: "t", patch: { cells } }),
  );
  const deck = newDeck({ slides: [newSlide({ id: "s", elements: [BANDED] })] });
  expect(applyOps(deck, keepTableFormats(ops, deck)).deck.slides[0].elements[0]).toEqual({
    ...BANDED,
    cells: { ...BANDED.cells, "4,2": { fill: "total", bold: true, align: "right" }, "3,0": {} },
  });
  expect(added(BANDED, { rows: grid(6, 3), cells: { "5,0": { bold: true } } }).cells).toMatchObject({
    "0,0": { fill: "head" },
    "5,0": { fill: "total", bold: true },
  });
});

test.each<[string, Partial<TableElement>, Record<string, unknown>]>([
  ["the same shape", {}, { rows: grid(5, 3) }],
  [
    "translated words",
    {
      rows: words("Region", "North", "East", "West", "Total"),
      cells: { "0,0": { fill: "head" }, "4,0": { bold: true } },
    },
    { rows: words("Gebiet", "Norden", "Osten", "Westen", "Summe") },
  ],
  ["heights of its own", {}, { rows: grid(7, 3), rowHeights: [] }],
  ["rows that are no lists", {}, { rows: ["a", "b"] }],
])("a patch with %s goes as given", (_, fields, patch) => {
  expect(added({ ...BANDED, ...fields }, patch)).toEqual(patch);
});
