import { expect, test } from "vitest";
import { chartOf } from "../../testing/chartOf";
import { followAxisBreaks } from "./axisBreaks";

test.each([
  ["in its lower part", 40, [44, 80]],
  ["in its upper part", 70, [20, 65]],
  ["outside", 90, [20, 80]],
])("an axis break makes room for a new figure %s", (_, value, ends) => {
  const { table, spec } = chartOf("clusteredBar", [[10, 100]], {
    annotations: [{ type: "axisBreak", from: 20, to: 80 }],
  });
  followAxisBreaks(spec, table, { ...table, values: [[value, 100]] });
  expect(spec.annotations).toEqual([{ type: "axisBreak", from: ends[0], to: ends[1] }]);
});
