// The points of scatter and bubble charts in their datasheet: their series, axes and sizes.
import { expect, test } from "vitest";
import { DEFAULT_PALETTE, seriesColor } from "../../kernel/model/palette";
import { starter } from "../../testing/chartOf";
import { openSheet } from "../../testing/openSheet";
import { checkSheetCase, type SheetCase } from "../../testing/sheetCases";

test.each<SheetCase>([
  [
    "a list that names its group in every row has one series per group",
    starter("scatter"),
    ["Name|X|Y||Region", "a|1|2||Europe", "b|3|4||Europe", "c|5|6||Asia", "d|7|8||Asia"],
    ["", "Europe|2|4", "Asia|6|8"],
  ],
  [
    "the total of the sizes is no bubble",
    starter("bubble"),
    ["City|Growth|Share|Sales", "Bern|1|2|30", "Rome|3|4|50", "Total|4||80"],
    ["", "Series 1|2|4"],
  ],
  [
    "three measures are the places and sizes of bubbles, also if one is a year",
    starter("bubble"),
    ["Founded|Revenue|Staff", "2001|12|310", "2004|8|95"],
    ["", "Series 1|12|8"],
  ],
  [
    "the series whose first point is deleted stays a series",
    starter("scatter"),
    (sheet) => sheet.delete("rows", "Nord"),
    ["", "Alpha|4|6|5|8", "Beta|3|4.5|4"],
  ],
])("%s", checkSheetCase);

test.each([
  ["beside the measures", ["Firm|X|Y|Region", "a|1|2|EU", "b|3|4|US", "c|5|6|EU"]],
  ["before the names", ["Region|Firm|X|Y", "EU|a|1|2", "US|b|3|4", "EU|c|5|6"]],
  ["before them", ["Firm|Region|X|Y", "a|EU|1|2", "b|US|3|4", "c|EU|5|6"]],
  ["in the column of the series", ["Firm|X|Y||Region", "a|1|2||EU", "b|3|4||US", "c|5|6||EU"]],
])("a pasted column of groups makes one series of each: %s", (_, table) => {
  const sheet = openSheet(starter("scatter"));
  sheet.paste(table);
  sheet.reopen();
  expect(sheet.shown()).toEqual(["", "EU|2|6", "US|4"]);
});

test("a point that is added below the others joins the series that it names", () => {
  const sheet = openSheet(starter("scatter"));
  sheet.paste(["Mitte|5|6|Alpha"], { r: 9, c: 0 });
  expect(sheet.shown()).toEqual(["", "Alpha|4|6|5|8|6", "Beta|2|3|4.5|4"]);
});

test("the axes of a scatter chart take names and signs from the sheet", () => {
  const sheet = openSheet(starter("scatter"));
  const axes = () => {
    const { x, y } = sheet.spec.axes ?? {};
    return [x?.title?.text, y?.title?.text, x?.labels?.format];
  };
  sheet.paste(["Company|Growth|Margin", "a|8%|12%", "b|11%|9%"]);
  expect(axes()).toEqual(["Growth", "Margin", { suffix: "%", magnitude: -2 }]);
  sheet.reopen();
  expect(sheet.texts().slice(0, 2)).toEqual([
    ["", "Growth", "Margin", "", ""],
    ["a", "8%", "12%", "", "Alpha"],
  ]);
  sheet.type(1, 1, "10");
  expect(sheet.table.series[0].x).toEqual([0.1, 0.11]);
  sheet.paste(["Company|Revenue|Margin", "a|$8|12%", "b|$11|9%"]);
  expect(axes()).toEqual(["Revenue", "Margin", { prefix: "$" }]);
  sheet.reopen();
  sheet.type(0, 2, "Market share");
  expect(axes()[1]).toBe("Market share");
});

test("several series differ in colour where a lone one had its own", () => {
  const sheet = openSheet(starter("bubble"));
  const risks = ["Site", "Machines", "People", "Systems"].map((name, i) => `${name} risk|${i}|5|9|${name}`);
  sheet.paste(["Risk|Likelihood|Impact|Exposure|Workstream", ...risks]);
  const { table, spec } = sheet;
  const colors = table.series.map(({ id }) => seriesColor(spec, table, id, DEFAULT_PALETTE));
  expect(new Set(colors).size).toBe(4);
});
