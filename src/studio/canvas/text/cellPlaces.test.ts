/*
 * Checks that `movedCell` finds the cell being edited after someone else has changed the table.
 * Each case gives the rows as they are now and the text expected at the place found, so a wrong
 * row or column shows up as a wrong figure. Undefined stands for a deleted row or column.
 */
import { expect, test } from "vitest";
import { table } from "../../../testing/slideElements";
import { cellText, movedCell } from "./cellPlaces";

const FIGURES = [
  ["", "Q1", "Q2"],
  ["Revenue", "10", "12"],
  ["Cost", "6", "7"],
  ["Margin", "4", "5"],
];
const [head, revenue, cost, margin] = FIGURES;

/** Each is what others make of the table while "Cost, Q2" is being edited, and what stands in that cell then. */
test.each<[string, string[][], string | undefined]>([
  ["another figure", [head, ["Revenue", "11", "12"], cost, margin], "7"],
  ["another figure of the row", [head, revenue, ["Cost", "9", "7"], margin], "7"],
  ["the same figure", [head, revenue, ["Cost", "6", "8"], margin], "8"],
  ["a row less above", [head, cost, margin], "7"],
  [
    "a row more above, and a new figure beside it",
    [head, ["FX", "1", "1"], revenue, ["Cost", "9", "7"]],
    "7",
  ],
  ["a row less above and one more below", [head, cost, margin, ["Tax", "1", "2"]], "7"],
  ["the rows in another order", [head, margin, cost, revenue], "7"],
  ["a column less before", FIGURES.map(([name, , q2]) => [name, q2]), "7"],
  ["a column more before", FIGURES.map(([name, q1, q2]) => [name, "", q1, q2]), "7"],
  ["the row deleted", [head, revenue, margin], undefined],
  ["the column deleted", FIGURES.map(([name, q1]) => [name, q1]), undefined],
])("an edited cell is found again after %s", (_, rows, expected) => {
  const now = table("t", [0, 0, 9, 9], rows);
  // Places count from zero and include the heading row and the name column, so this is the 7 of
  // Cost.
  const place = movedCell(table("t", [0, 0, 9, 9], FIGURES), now, { row: 2, column: 2 });
  // An undefined place is passed on as it is, so an empty text can't pass for a deletion.
  expect(place && cellText(now, place)).toBe(expected);
});
