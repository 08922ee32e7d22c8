// Bridges in their datasheet: which figures are steps and which are totals, and what follows them.
import { expect, test } from "vitest";
import { computeWaterfall } from "../../kernel/values/waterfall";
import { chartOf, starter } from "../../testing/chartOf";
import { openSheet } from "../../testing/openSheet";
import { checkSheetCase, type SheetCase } from "../../testing/sheetCases";

test.each<SheetCase>([
  [
    "a list of steps is one bridge",
    starter("waterfall"),
    ["Step|EBIT", "2025|120", "Price|10", "Volume|-5", "2026|125"],
    ["2025|Price|Volume|2026", "EBIT|120|10|-5|e"],
  ],
  [
    "a total that is pasted as a number stays a total",
    chartOf("waterfall", [[120, 14, -8, "e"]]),
    (sheet) => sheet.paste(["120|16|-9|127"], { r: 1, c: 1 }),
    ["A|B|C|D", "Series 1|120|16|-9|e"],
  ],
  [
    "the last total of a bridge that is pasted over another stays a total",
    chartOf("waterfall", [[40, 25, "e"]]),
    ["|EBIT 25|Price|Volume|EBIT 26", "EBIT|120|16|-9|127"],
    ["EBIT 25|Price|Volume|EBIT 26", "EBIT|120|16|-9|e"],
  ],
  [
    "a pasted total of several series is one in each of them",
    chartOf("waterfall", [
      [40, -15, "e"],
      [20, -5, "e"],
    ]),
    ["|Sales|Costs|Profit", "Shops|50|-20|30", "Online|30|-10|20"],
    ["Sales|Costs|Profit", "Shops|50|-20|e", "Online|30|-10|e"],
  ],
  [
    "a subtotal of a pasted bridge is no step",
    chartOf("waterfall", [[120, 14, -8, "e"]]),
    ["2025|48,2", "Menge|9,4", "Zwischensumme|57,6", "Löhne|-7,8", "2026|49,8"],
    ["2025|Menge|Zwischensumme|Löhne|2026", "Series 1|48.2|9.4|e|-7.8|e"],
  ],
  [
    "the gross profit of a pasted bridge is no step, or the steps wouldn't come to its end",
    starter("waterfall"),
    (sheet) => {
      const steps = ["Revenue|1,000", "Materials|-400", "Labour|-200", "Gross profit|400", "Overheads|-250"];
      sheet.paste(["P&L|$m", ...steps, "EBIT|150"]);
    },
    ["Revenue|Materials|Labour|Gross profit|Overheads|EBIT", "$m|1000|-400|-200|e|-250|e"],
  ],
  [
    "the total that closed one month's bridge opens the next one's as a figure",
    chartOf("waterfall", [[40, 25, "e"]]),
    (sheet) => {
      sheet.paste(["|May|Claims|Paid|June", "Reserve|120|16|-9|127"]);
      sheet.paste(["|June|Claims|Paid|July", "Reserve|127|20|-12|135"]);
    },
    ["June|Claims|Paid|July", "Reserve|127|20|-12|e"],
  ],
  [
    "a closing figure that the steps of a bridge don't come to stays as it was written",
    starter("waterfall"),
    ["Revenue 24|12400", "Price|180", "Volume|-95", "FX|-40", "Revenue 25|12500"],
    ["Revenue 24|Price|Volume|FX|Revenue 25", "Series 1|12400|180|-95|-40|12500"],
  ],
  [
    "pasted totals follow the steps that are corrected afterwards",
    chartOf("waterfall", [[40, 25, "e"]]),
    (sheet) => {
      sheet.clear();
      sheet.paste(["|EBIT 25|Price|Volume|EBIT 26", "EBIT|120|16|-9|127"]);
      sheet.insert("cols", 2);
      sheet.type(0, 2, "FX");
      sheet.type(1, 2, "5");
    },
    ["EBIT 25|FX|Price|Volume|EBIT 26", "EBIT|120|5|16|-9|e"],
  ],
  [
    "steps below a thousand are in the same unit as the others",
    chartOf("waterfall", [[42, 6.5, 3.2, -4.8, -2.1, 0.7, "e"]]),
    ["|A|B|C|D|E|F|G", "Series 1|45.500|2.200|-100|-3.100|-5.800|1.000|39.700"],
    ["A|B|C|D|E|F|G", "Series 1|45500|2200|-100|-3100|-5800|1000|e"],
  ],
  [
    "a total outlives the series that it was marked in",
    chartOf("waterfall", [
      [40, -15, "e"],
      [20, -5, 15],
    ]),
    (sheet) => sheet.delete("rows", "Series 1"),
    ["A|B|C", "Series 2|20|-5|e"],
  ],
  [
    "a total that is typed over is a figure as it was written",
    chartOf("waterfall", [[40, 25, "e"]]),
    (sheet) => {
      sheet.paste(["|EBIT 25|Price|Volume|EBIT 26", "EBIT|120|16|-9|127"]);
      sheet.type(1, 4, "130");
    },
    ["EBIT 25|Price|Volume|EBIT 26", "EBIT|120|16|-9|130"],
  ],
  [
    "another number in the place of a total is a step",
    chartOf("waterfall", [[120, 14, -8, "e"]]),
    (sheet) => sheet.type(1, 4, "5"),
    ["A|B|C|D", "Series 1|120|14|-8|5"],
  ],
])("%s", checkSheetCase);

test("a bridge shows the result that was pasted, also where its rounded steps miss it, until a step changes", () => {
  const sheet = openSheet(starter("waterfall"));
  const result = () => {
    const { table, spec } = sheet;
    return [table.values[0].at(-1), computeWaterfall(table, spec).end.at(-1)];
  };
  sheet.paste(["EBIT 24|84", "Volume|13", "Price|9", "Materials|-7", "Labour|-4", "EBIT 25|94"]);
  expect(result()).toEqual(["e", 94]);
  sheet.type(0, 2, "Volumes");
  expect(result()).toEqual(["e", 94]);
  sheet.reopen();
  sheet.type(0, 3, "Prices");
  expect(result()).toEqual(["e", 94]);
  sheet.type(1, 2, "14");
  expect(result()).toEqual(["e", 96]);
  sheet.type(1, 2, "13");
  expect(result()).toEqual(["e", 94]);
});

test("figures of a second series beside the mark of a total leave it the sum of the steps", () => {
  const sheet = openSheet(chartOf("waterfall", [[40, 25, "e"]]));
  sheet.paste(["Other|5|5|5"], { r: 2, c: 0 });
  const { table, spec } = sheet;
  expect([table.values[1][2], computeWaterfall(table, spec).end[2]]).toEqual([5, 75]);
});

test("a bridge that prints no sums of its steps prints none of those that are pasted over them", () => {
  const labels = { totals: { visible: true, exclude: { categories: [1, 2] } } };
  const sheet = openSheet(chartOf("waterfall", [[40, 25, -5, "e"]], { labels }));
  sheet.paste(["|2025|Price|Volume|FX|Costs|2026", "Own|9|1|2|1|-3|10", "Others|5|1|1|1|-2|6"]);
  expect(sheet.spec.labels?.totals?.exclude?.categories).toEqual([1, 2, 3, 4]);
});

test("a bridge that is rolled on by a year keeps the colour of its first and last bar", () => {
  const points = { "S1:0": { fill: "#333333" }, "S1:3": { fill: "#333333" } };
  const sheet = openSheet(chartOf("waterfall", [[120, 14, -8, "e"]], { points }));
  sheet.paste(["|D|Price|Volume|FX|E", "EBIT|126|3|-2|4|131"]);
  expect(sheet.spec.points).toEqual({
    "S1:0": { fill: "#333333" },
    "S1:4": { fill: "#333333" },
  });
});

test("the axis break of a bridge follows its thousands, also where a step has changed", () => {
  const annotations = [{ type: "axisBreak" as const, from: 20, to: 100 }];
  const sheet = openSheet(chartOf("waterfall", [[120, 14, -8, "e"]], { annotations }));
  sheet.paste(["|A|B|C|D", "Series 1|120,000|14,000|-900|133,100"]);
  expect(sheet.spec.annotations).toMatchObject([{ from: 20000, to: 100000 }]);
});
