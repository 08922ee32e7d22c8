/*
 * Checks how paths into a chart document are typed, which defaults new values get and how
 * properties are named. One small model serves the path cases, and the other tests need only type
 * names.
 */
import { expect, test } from "vitest";
import type { ModelPath } from "../../chartView/chartViewState";
import { chartOf } from "../../testing/chartOf";
import { contextForPath, defaultValueFor } from "./modelTyping";
import { isHiddenProperty, rowLabel } from "./propertyLabels";

const anchor = { categoryIndex: 0 };
/**
 * ChartAxes declares no `y2`, so that axis shows how an undeclared field is typed by its value.
 */
const model = chartOf("stackedBar", [[1, 2]], {
  annotations: [{ type: "delta", from: anchor, to: anchor }],
  axes: { y2: {} },
  data: { kind: "gsheet", fileId: "f", sheet: "s", range: "A1" },
});

// Annotation 1 doesn't exist, so its union stays unresolved. "constructor" is inherited and not an
// own key, which makes its value undefined and its type "any".
test.each<[ModelPath, string, string | undefined]>([
  [[], "ChartModel", undefined],
  [["spec", "annotations", 0], "DeltaAnno", "Annotation[]"],
  [["spec", "annotations", 1], "Annotation", "Annotation[]"],
  [["spec", "annotations", 0, "from", "corner"], "string", "Anchor"],
  [["spec", "points", "S1:0", "label", "style"], "TextStyle", "Label"],
  [["spec", "series", "S1"], "SeriesSpec", "record<string,SeriesSpec>"],
  [["table", "values", 1, 3], "number", "number[]"],
  [["spec", "gantt", "items", "r:0"], "GanttItemStyle", "record<string,GanttItemStyle>"],
  [["spec", "axes", "y2"], "object", "ChartAxes"],
  [["spec", "data"], "GSheetDataRef", "ChartSpec"],
  [["spec", "constructor"], "any", "ChartSpec"],
])("%j is a %s in a %s", (path, type, parentType) => {
  const node = contextForPath(model, path);
  expect([node.type, node.parentType, node.property, node.depth]).toEqual([
    type,
    parentType,
    path.at(-1),
    path.length,
  ]);
});

test("defaults are new on every call, also of types without an entry", () => {
  expect(defaultValueFor("DonutSpec")).toEqual({
    holePercent: 50,
    sliceLabels: "inside",
    centerText: "none",
  });
  // Equality alone would also pass for one shared object.
  expect(defaultValueFor("DonutSpec")).not.toBe(defaultValueFor("DonutSpec"));
  // "Other" has no entry and no primitive default, so it ends at the empty object.
  expect(["AgendaItem", "LabelPart[]", "number", "boolean", "Other"].map(defaultValueFor)).toEqual([
    "",
    [],
    0,
    false,
    {},
  ]);
});

test("properties go by their label, their name or their place", () => {
  expect(rowLabel("DonutSpec", "holePercent")).toBe("Hole Size (%)");
  expect(rowLabel("Other", "y2Axis_long-name")).toBe("Y2 Axis long name");
  // Indices start at 0, labels at 1.
  expect(rowLabel("string[]", 0)).toBe("Item 1");
  expect([isHiddenProperty("ChartSpec", "scale"), isHiddenProperty("AxisLine", "visible")]).toEqual([
    true,
    false,
  ]);
});
