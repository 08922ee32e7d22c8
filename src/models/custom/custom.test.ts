/*
 * Pins down what a custom chart specification may hold and how the chart's table turns into rows
 * for it. The specification cases run through the validator and compare its full list of messages,
 * while a second test reads the groups of the same faults. The last test sends one small table
 * through both row shapes, then rebuilds a table from the records, so its final step depends on
 * the records made before it.
 */
import { expect, test } from "vitest";
import { customChartStarter } from "../../kernel/factory/chartDefaults";
import { chartOf } from "../../testing/chartOf";
import { tableFromRecords, tableToVegaRows } from "./customRows";
import { customSpecFaults, validateCustomSpec } from "./customRules";

/**
 * The one reference to data that the top-level check accepts; cases spread it in so that only the
 * rule under test fails.
 */
const data = { name: "table" };

/**
 * A passing check carries no list of errors, so it becomes an empty array and valid cases compare
 * like faulty ones.
 */
function errorsOf(spec: unknown): string[] {
  const check = validateCustomSpec(spec);
  return check.ok ? [] : check.errors;
}

// Each fault with the words that its message must hold; the list is exact.
test.each<[string, unknown, (string | RegExp)[]]>([
  ["no object", [], ["must be a Vega-Lite object"]],
  ["its own size", { data, mark: "bar", width: 10 }, ['top-level key "width"', 'Remove "width"/"height"']],
  ["no data", { mark: "bar" }, ["must reference the shared data"]],
  ["remote data", { data: { url: "x", name: "y" } }, ["data.url", 'exactly "table"']],
  [
    "an expression inside a layer",
    { data, layer: [{ params: [{ expr: "1" }] }] },
    ["layer[0].params[0].expr"],
  ],
  ["a calculation", { data, transform: [{ calculate: "1", as: "x" }] }, ['transform "calculate"']],
  ["a filter in words", { data, transform: [{ aggregate: [], filter: "datum.x" }] }, ['string "filter"']],
  ["an unknown transform", { data, transform: [{ lookup: "x" }, {}] }, ["keys: lookup", "keys: (empty)"]],
  ["an expression", { data, params: [{ expr: "1" }] }, ['"expr" at params[0].expr']],
  [
    "an expression by name",
    { data, encoding: { x: { axis: { labelExpr: "1" } } } },
    ["encoding.x.axis.labelExpr"],
  ],
  [
    "a condition in words",
    { data, encoding: { x: { condition: { test: "1" } } } },
    ["encoding.x.condition.test"],
  ],
  [
    "an expression in a combined filter",
    { data, transform: [{ filter: { or: [{ not: "a" }, "b"] } }] },
    ['string "or" at transform[0].filter.or', 'string "not" at transform[0].filter.or[0].not'],
  ],
  ["a colour", { data, encoding: { color: { value: " #FFF " } } }, ['" #FFF " at encoding.color.value']],
  [
    "colours",
    { data, encoding: { color: { scale: { range: ["pv:1", "rgb(1,2,3)"] } } } },
    ["colour range at"],
  ],
  ["an unknown token", { data, mark: { fill: "pv:9" } }, ['token "pv:9" at mark.fill']],
  ["the same fault twice", { data, transform: [1, 2] }, ["Each transform must be an object"]],
  ["remote data inside a layer", { data, layer: [{ data: { url: "x" } }] }, ["data.url"]],
  ["nothing, though its layers bring data", { data, layer: [{ data: { values: [{ y: 50 }] } }] }, []],
  ["nothing, though its parts change the data", { data, spec: { transform: [{ calculate: "1" }] } }, []],
  ["nothing", { data, mark: { type: "bar", fill: "red", stroke: "pv:ink" } }, []],
  ["nothing, as new charts start", customChartStarter().spec, []],
])("a specification with %s", (_, spec, messages) => {
  // Comparing whole arrays makes an extra, missing or reordered fault fail too. Each expected text
  // is a plain substring, so the brackets and dots of a path need no escaping.
  expect(errorsOf(spec)).toEqual(messages.map((message) => expect.stringContaining(String(message))));
});

test("each fault names the group of its rule", () => {
  const groupsOf = (spec: unknown) => customSpecFaults(spec).map(({ group }) => group);
  expect(groupsOf("bar")).toEqual(["keys"]);
  // "usermeta" and "height" are two unsupported keys, and "height" adds the advice on sizing:
  // three times "keys". Then follow "usermeta" as code, the missing data and a transform that is
  // no array.
  expect(groupsOf({ usermeta: {}, height: 5, transform: 1 })).toEqual([
    "keys",
    "keys",
    "keys",
    "code",
    "data",
    "code",
  ]);
  // Nested faults come in the order of the members: the layer's data first, then the fill, then
  // "xExpr".
  expect(groupsOf({ data, layer: [{ data: { url: "x" }, mark: { fill: "#fff", xExpr: "1" } }] })).toEqual([
    "data",
    "colors",
    "code",
  ]);
});

test("the table is read cell by cell or record by record", () => {
  const { table } = chartOf("custom", [
    [1, "e"],
    [" 12 ", "n/a"],
  ]);
  // Rows run series by series. The text " 12 " counts as 12, while "e" and "n/a" become 0.
  expect(tableToVegaRows(table, {})).toEqual([
    { category: "A", series: "Series 1", value: 1 },
    { category: "B", series: "Series 1", value: 0 },
    { category: "A", series: "Series 2", value: 12 },
    { category: "B", series: "Series 2", value: 0 },
  ]);
  // With a key there is one record per category, and texts that aren't numbers stay as they are
  // instead of becoming 0.
  const records = tableToVegaRows(table, { rows: { key: "quarter" } });
  expect(records).toEqual([
    { quarter: "A", S1: 1, S2: 12 },
    { quarter: "B", S1: "e", S2: "n/a" },
  ]);
  // Only the listed fields become series, so S1 drops out. S3 is in no record: its cells are empty
  // texts, and its id serves as its name.
  expect(tableFromRecords("quarter", [{ id: "S2", name: "Cost" }, { id: "S3" }], records)).toEqual({
    categories: ["A", "B"],
    series: [
      { id: "S2", name: "Cost" },
      { id: "S3", name: "S3" },
    ],
    values: [
      [12, "n/a"],
      ["", ""],
    ],
  });
});
