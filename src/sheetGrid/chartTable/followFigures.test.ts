import { expect, test } from "vitest";
import type { ChartSpec } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { openSheet } from "../../testing/openSheet";

const labels = { visible: true };

test.each<[string, Partial<ChartSpec>, string[]]>([
  ["a unit, after percentages", { formats: { value: { prefix: "€", suffix: "m" } } }, ["38%", "42%"]],
  ["a rounding, after small figures", { formats: { value: { magnitude: 2, decimals: 0 } } }, ["120", "340"]],
  ["the end of an axis, after a typing error", { axes: { y: { max: 600, labels } } }, ["420", "5490"]],
  ["a tick step, after large figures", { axes: { y: { ticks: { step: 100 }, labels } } }, ["9100", "8300"]],
  ["a line, after full amounts", { annotations: [{ type: "refLine", y: 500 }] }, ["420000", "549000"]],
])("figures that come back find %s", (_, chosen, others) => {
  const sheet = openSheet(chartOf("clusteredBar", [[420, 549]], chosen));
  const paste = (figures: readonly string[]) => {
    sheet.paste([
      ["", "A", "B"],
      ["Series 1", ...figures],
    ]);
    sheet.reopen();
  };
  const { spec } = sheet.document.sheet;
  paste(others);
  expect(sheet.document.sheet.spec).not.toMatchObject(chosen);
  paste(["420", "549"]);
  expect(sheet.document.sheet.spec).toEqual(spec);
});

test("an end that was chosen meanwhile stays", () => {
  const sheet = openSheet(chartOf("clusteredBar", [[420, 549]], { axes: { y: { max: 600, labels } } }));
  sheet.type(1, 2, "5490");
  sheet.document.edit(({ spec }) => {
    spec.axes = { y: { max: 7000, labels } };
  });
  sheet.reopen();
  sheet.type(1, 2, "5590");
  expect(sheet.document.sheet.spec.axes?.y?.max).toBe(7000);
});

test("a line stays when one of two figures is typed a hundred times larger", () => {
  const annotations: ChartSpec["annotations"] = [{ type: "refLine", y: 500 }];
  const sheet = openSheet(chartOf("clusteredBar", [[420, 549]], { annotations }));
  sheet.type(1, 2, "54900");
  expect(sheet.document.sheet.spec.annotations).toEqual(annotations);
});
