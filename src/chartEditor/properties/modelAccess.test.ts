/*
 * Changes one field of a line through `modelAccess` while two trendlines are selected, and
 * compares what `getValue` gives for both before and after. Its `edit` runs the change directly on
 * the drawn model, so the next read sees it.
 */
import { expect, test } from "vitest";
import { DEFAULT_PALETTE } from "../../kernel/model/palette";
import { chartOf } from "../../testing/chartOf";
import { modelAccess } from "./modelAccess";

test.each([
  ["color", "#ff0000"],
  ["width", 3],
])("a new %s of the selected trendlines leaves the rest of their look", (field, value) => {
  const drawn = chartOf(
    "scatter",
    [
      [1, 2],
      [3, 4],
    ],
    {
      annotations: ["S1", "S2"].map((seriesId) => ({ type: "trendline", seriesId })),
    },
  );
  const selected = [0, 1].map((index) => ["spec", "annotations", index]);
  const access = modelAccess({
    document: { drawn, edit: (change) => change(drawn) },
    editPaths: () => selected,
    palette: () => DEFAULT_PALETTE,
  });
  const looks = () => selected.map((path) => Object(access.getValue([...path, "line"])));
  const before = looks();
  // Only the first path is passed; the selection carries the change to the second. Neither
  // trendline stores a `line` yet, so the default must be stored before the field is written.
  access.onChange([...selected[0], "line", field], value);
  expect(looks()).toEqual(before.map((look) => ({ ...look, [field]: value })));
});
