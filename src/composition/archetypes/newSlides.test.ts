import { expect, test } from "vitest";
import { elementsOfKind } from "../../deck/model/slideReads";
import { companyStyle } from "../../testing/companyStyle";
import { archetypeStarter } from "./newSlides";

test("charts of new slides take a learned style's colours as the company uses them", () => {
  const style = companyStyle();
  style.sources = [{ id: "s", name: "Review", kind: "pptx", slideCount: 9, addedAt: "" }];
  style.elements.chart.seriesColors = [...style.theme.colors.series];
  style.elements.chart.singleColor = "#3d9489";
  const specOf = (id: string) =>
    elementsOfKind(archetypeStarter(id, style.theme, style).elements, "chart")[0].spec;
  // The first colour stands on the axis.
  const stack = Object.values(specOf("chart-full").series ?? {});
  expect(stack.map(({ color }) => color)).toEqual([{ accent: 2 }, { accent: 1 }]);
  const totals = Object.values(specOf("bridge").points ?? {});
  expect(totals.map(({ fill }) => fill)).toEqual(["#3d9489", "#3d9489"]);
});
