/*
 * Checks which entries a search finds and in what order, on a small index that isn't sorted by
 * rank.
 */
import { expect, test } from "vitest";
import type { IconId, IconIndexEntry } from "./iconIds";
import { searchIconIndex } from "./iconSearch";

const entry = (i: string, d: string, t?: string): IconIndexEntry => ({
  i: i as IconId,
  d,
  t,
  c: "interface",
});

/**
 * The last entry has a title that equals "bar", so only its id, which doesn't parse, keeps it out
 * of the results.
 */
const index = [
  entry("tb:crowbar", "Crowbar"),
  entry("tb:chart-bar", "Chart bar", "graph statistics"),
  entry("si:barclays", "Barclays"),
  entry("tb:bar-chart", "Bar chart"),
  entry("tb:bar", "Bar"),
  entry("tb:graph", "Graph", "chart bars"),
  entry("si:bar", "Bar"),
  entry("tb:Broken", "Bar"),
];
const find = (query: string, options?: Parameters<typeof searchIconIndex>[2]) =>
  searchIconIndex(index, query, options).map((found) => found.i);

test("names come before parts of names, and those before search terms", () => {
  // The scores are 0, 0, 1000, 1400 with the brand penalty, 2000, 3000 and 4006. Equal scores with
  // names of equal length keep the order of the index.
  expect(find(" BAR ")).toEqual([
    "tb:bar",
    "si:bar",
    "tb:bar-chart",
    "si:barclays",
    "tb:chart-bar",
    "tb:crowbar",
    "tb:graph",
  ]);
});

test("every word must match, and the worst one counts", () => {
  // The first two both score 2000 for their worse word and have names of nine characters, so the
  // order of the index decides.
  expect(find("bar chart")).toEqual(["tb:chart-bar", "tb:bar-chart", "tb:graph"]);
  expect(find("bar unicorn")).toEqual([]);
  expect(find("  ")).toEqual([]);
});

test("libraries and limit narrow the result", () => {
  expect(find("bar", { libraries: ["si"] })).toEqual(["si:bar", "si:barclays"]);
  expect(find("bar", { limit: 1 })).toEqual(["tb:bar"]);
});
