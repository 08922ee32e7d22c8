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

test("the body repeats between header and total, and new columns share the old ones' room", () => {
  const fills = ["head", "odd", "even", "odd", "odd", "even", "total"];
  expect(added(BANDED, { rows: grid(7, 4) })).toMatchObject({
    cells: Object.fromEntries(fills.map((fill, row) => [`${row},3`, { fill }])),
    rowHeights: [21, 22, 23, 24, 22, 23, 25],
    h: 160,
    colWidths: [160, 80, 80, 80],
  });
});

test.each([
  [
    ["Austria", "Germany", "France", "Nordics"],
    ["3,2", "4,2"],
  ],
  [
    ["Germany", "France", "Nordics", "Spain", "Italy"],
    ["2,2", "3,2"],
  ],
  [
    ["Nordics", "Germany", "France"],
    ["1,2", "3,2"],
  ],
])("red figures stay with their rows among %j", (names, places) => {
  const rows = (own: string[]) => words("Region", ...own, "Total");
  const red = Object.fromEntries(
    ["2,2", "3,2"].map((at) => [at, { ...BANDED.cells?.[at], color: "#ff0000" }]),
  );
  const old = { ...BANDED, rows: rows(["Germany", "France", "Nordics"]), cells: { ...BANDED.cells, ...red } };
  const now = Object.entries(added(old, { rows: rows(names) }).cells ?? {});
  expect(now.flatMap(([place, { color }]) => (color ? [place] : []))).toEqual(places);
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
  expect(added(BANDED, { rows: grid(7, 3), h: 320 })).toMatchObject({
    h: 320,
    rowHeights: [42, 44, 46, 48, 44, 46, 50],
  });
});

test("columns that are added to a single one get a width", () => {
  const single = { ...table("t", [0, 0, 300, 40], grid(2, 1)), colWidths: [300] };
  expect(added(single, { rows: grid(2, 3) }).colWidths).toEqual([100, 100, 100]);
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
  ["a merged cell", { cells: { "0,0": { span: [1, 2] } } }, { rows: grid(7, 3) }],
  ["rows that are no lists", {}, { rows: ["a", "b"] }],
])("a patch with %s goes as given", (_, fields, patch) => {
  expect(added({ ...BANDED, ...fields }, patch)).toEqual(patch);
});
