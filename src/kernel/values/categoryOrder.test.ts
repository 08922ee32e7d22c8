/*
 * Checks that an order set in the spec yields a permutation of old indexes, and that applying it
 * moves table and spec together. Charts with categories go through `applyCategoryOrder`, which
 * `reorderCategories` undoes, while a donut orders its series instead. The last test covers the
 * step from a one-series donut to one series per slice, the form in which that ordering works.
 */
import { expect, test } from "vitest";
import { chartOf } from "../../testing/chartOf";
import {
  applyCategoryOrder,
  categoryOrderPermutation,
  moveCategory,
  reorderCategories,
  setCategoryOrder,
} from "./categoryOrder";
import { donutToSeriesTable, normalizeDonut, seriesToDonutTable } from "./donutTable";

test("sorting goes by total, ties stay as in the sheet, and the sheet's own order is none", () => {
  const order = (categoryOrder: "descending" | "ascending" | "reverse" | "sheet", cells: number[]) => {
    const { table, spec } = chartOf("stackedBar", [cells], { categoryOrder });
    return categoryOrderPermutation(table, spec);
  };
  // Entries are old indexes in display order: 9 sits at index 1, so 1 comes first.
  expect(order("descending", [5, 9, 1])).toEqual([1, 0, 2]);
  // The two fives keep 0 before 1 because `toSorted` is stable.
  expect(order("ascending", [5, 5, 1])).toEqual([2, 0, 1]);
  // An order that changes nothing counts as none: one category reversed, or cells that already
  // descend.
  expect([order("reverse", [5]), order("sheet", [5, 9]), order("descending", [9, 5])]).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
});

test("every setting follows its category, there and back", () => {
  // The id "a:b" contains the separator itself, so the category index has to be read after the
  // last colon.
  const model = chartOf("stackedBar100", [[5, 9, 1]], {
    points: { "S1:1": { fill: "red" }, "a:b:2": { fill: "blue" } },
    labels: {
      items: { "totals::0": { text: "first" }, "sliceNames:2": { text: "a slice" } },
      totals: { exclude: { categories: [1] } },
      categories: { values: ["a", "b", "c"] },
    },
    axes: { x: { labels: { hidden: [0, 2] } } },
    annotations: [
      { type: "delta", from: { categoryIndex: 0 }, to: { categoryIndex: 2 } },
      { type: "axisBreak", from: 1, to: 2 },
    ],
  });
  model.table.totals = [10, 20, 30];
  // The format row is shorter than the categories; reordering fills the gaps with null.
  model.table.formats = [[{ decimals: 1 }]];
  // Old 2, 0, 1 are shown as C, A, B, so settings move by the inverse: 0 to 1, 1 to 2, 2 to 0.
  const { table, spec } = applyCategoryOrder(model, [2, 0, 1]);
  expect(table).toMatchObject({
    categories: ["C", "A", "B"],
    values: [[1, 5, 9]],
    totals: [30, 10, 20],
    formats: [[null, { decimals: 1 }, null]],
  });
  expect(spec.points).toEqual({ "S1:2": { fill: "red" }, "a:b:0": { fill: "blue" } });
  expect(spec.labels).toEqual({
    items: { "totals::1": { text: "first" }, "sliceNames:2": { text: "a slice" } },
    totals: { exclude: { categories: [2] } },
    categories: { values: ["c", "a", "b"] },
  });
  // Old 0 and 2 become 1 and 0, and the list is expected in ascending order.
  expect(spec.axes?.x?.labels?.hidden).toEqual([0, 1]);
  // The delta's ends are category indexes and move; the numbers of the axis break must stay.
  expect(spec.annotations).toEqual([
    { type: "delta", from: { categoryIndex: 1 }, to: { categoryIndex: 0 } },
    { type: "axisBreak", from: 1, to: 2 },
  ]);
  // Takes the same permutation as before, since `reorderCategories` inverts it itself.
  const back = reorderCategories({ table, spec }, [2, 0, 1]);
  expect(back.spec).toEqual(model.spec);
  // Formats are not compared, as their row returns padded with nulls.
  expect(back.table.values).toEqual(model.table.values);
});

test("a level between two categories stays there in reverse order", () => {
  const [from, to] = [{ categoryIndex: 0 }, { categoryIndex: 1 }];
  const model = chartOf("stackedBar", [[5, 9, 1]], { annotations: [{ type: "level", from, to, lane: 0.5 }] });
  // Categories 0 and 1 land on 2 and 1, so the lane halfway between them goes from 0.5 to 1.5.
  expect(applyCategoryOrder(model, [2, 1, 0]).spec.annotations).toMatchObject([{ lane: 1.5 }]);
});

test("a moved category ends automatic sorting", () => {
  const model = chartOf("line", [[1, 2, 3]], { categoryOrder: "reverse" });
  const moved = moveCategory(model, 0, 1);
  expect(moved?.table.categories).toEqual(["B", "A", "C"]);
  // The order is deleted from the new spec only; the model passed in keeps its own.
  expect([moved?.spec.categoryOrder, model.spec.categoryOrder]).toEqual([undefined, "reverse"]);
  expect([moveCategory(model, 2, 1), moveCategory(chartOf("donut", [[1], [2]]), 0, 1)]).toEqual([
    undefined,
    undefined,
  ]);
});

test("palette colours keep their place on the ring, chosen colours their slice", () => {
  const { table, spec } = chartOf("donut", [[1], [2], [3]], {
    series: { S1: { color: { accent: 3 } }, S2: { color: "red" }, S3: { color: { accent: 5 } } },
  });
  setCategoryOrder(table, spec, "reverse");
  expect(spec.categoryOrder).toBe("reverse");
  // S3 now comes first and takes accent 3 from that place, S1 comes last and takes accent 5. Red
  // stays with S2.
  expect(spec.series).toEqual({
    S1: { color: { accent: 5 } },
    S2: { color: "red" },
    S3: { color: { accent: 3 } },
  });
});

test("a donut over named categories gets one series per slice, with its looks", () => {
  const model = chartOf("donut", [[7, 8]], {
    series: { S1: { outline: { color: "white" }, values: { template: [{ kind: "category" }] } } },
    points: {
      "S1:0": { fill: "red", outline: { width: 2 } },
      "S1:1": { fill: "blue", label: { text: "!" }, exploded: true },
    },
    labels: { segments: { visible: true, exclude: { categories: [1] } } },
  });
  model.table.formats = [[{ decimals: 1 }, null]];
  const { table, spec } = normalizeDonut(model);
  expect(table).toEqual({
    categories: [""],
    series: [
      { id: "S1", name: "A" },
      { id: "S2", name: "B" },
    ],
    values: [[7], [8]],
    formats: [[{ decimals: 1 }], [null]],
  });
  const template = [{ kind: "series" }];
  // Outlines merge, with the point's width added to the series' white. The excluded category 1
  // becomes hidden values on S2.
  expect(spec.series).toEqual({
    S1: { color: "red", outline: { color: "white", width: 2 }, values: { template } },
    S2: { color: "blue", outline: { color: "white" }, values: { template, visible: false } },
  });
  // Fill and outline have moved to the series, so only what has no place there stays on the point,
  // now at index 0.
  expect(spec.points).toEqual({ "S2:0": { label: { text: "!" }, exploded: true } });
  expect(spec.labels).toEqual({ segments: { visible: true } });
  expect(normalizeDonut({ table, spec })).toEqual({ table, spec });
  expect(seriesToDonutTable(donutToSeriesTable(table))).toEqual(table);
});
