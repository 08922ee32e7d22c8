/*
 * Checks how far the number format of one label may reach and what applying it leaves behind.
 * `labelFormatScopes` is only asked for the choices it offers. `applyLabelFormat` changes the spec
 * in place, so its tests begin with old formats at several levels, apply one format, and then read
 * what is stored and which narrower formats survived.
 */
import { expect, test } from "vitest";
import type { LabelFormatScope } from "../../chartToolbar/host";
import type { ModelPath } from "../../chartView/chartViewState";
import type { ChartType, FormatValue } from "../../kernel/model/chartModel";
import { labelItemEntries } from "../../kernel/model/labelItems";
import { chartOf } from "../../testing/chartOf";
import { applyLabelFormat, labelFormatScopes } from "./labelFormats";

const SEGMENT = ["spec", "points", "S1:0", "label"];
const TOTAL = ["spec", "labels", "items", "totals::0"];
const [OLD, NEW] = [{ suffix: "old" }, { suffix: "new" }];
const PLUS = { decimals: 1, sign: "always" } as const;

// The count repeats one path to stand for a selection of that size. With two selected, "kind" is
// no longer offered; a whole family has no "label" of its own; an empty string means that no scope
// is offered.
test.each<[ModelPath, number, string]>([
  [SEGMENT, 1, "label series kind chart"],
  [TOTAL, 1, "label kind chart"],
  [TOTAL, 2, "label chart"],
  [["spec", "labels", "segments"], 1, "kind chart"],
  [["spec", "labels", "categories"], 1, ""],
  [["spec", "points", "S1:0"], 1, ""],
])("%j among %i selected offers: %s", (path, count, scopes) => {
  const { spec } = chartOf("stackedBar", [[1]]);
  expect(labelFormatScopes(spec, path, Array(count).fill(path)).join(" ")).toBe(scopes);
});

// OLD sits on the totals, on all three families, on one total and on one segment, so the last
// column names the holders that the call did not reach. A segment of `stackedBar100` is a share:
// "sheet" stores nothing for it, yet still clears the old formats of segments. In the waterfall
// the plus stays on the segments, while `formats.value` gets the same decimals with the sign
// "negative".
test.each<[ChartType, ModelPath, LabelFormatScope, FormatValue, object, string]>([
  ["stackedBar", SEGMENT, "kind", NEW, { value: NEW, total: OLD }, "totals totals::0"],
  ["stackedBar", TOTAL, "kind", NEW, { total: NEW }, "segments points segments:S1:0"],
  ["stackedBar", SEGMENT, "chart", "sheet", { value: "sheet" }, ""],
  ["stackedBar100", TOTAL, "chart", NEW, { value: NEW }, "segments segments:S1:0"],
  ["stackedBar100", SEGMENT, "chart", NEW, { share: NEW, total: OLD }, "totals points totals::0"],
  ["stackedBar100", SEGMENT, "kind", "sheet", { total: OLD }, "totals points totals::0"],
  ["waterfall", SEGMENT, "chart", PLUS, { value: { decimals: 1, sign: "negative" } }, "segments"],
])(
  "in a %s, from %j for the %s, %j gives %j and leaves the formats of: %s",
  (type, path, scope, format, formats, kept) => {
    // Each holder gets a record of its own, because clearing deletes `format` from a family's
    // record in place.
    const own = () => ({ format: OLD });
    const model = chartOf(type, [[1, 2]], {
      formats: { total: OLD },
      labels: { totals: own(), segments: own(), points: own(), items: { "totals::0": own() } },
      points: { "S1:0": { label: own() } },
    });
    applyLabelFormat(model, path, scope, format);
    const { spec } = model;
    const families = (["totals", "segments", "points"] as const).filter(
      (kind) => spec.labels?.[kind]?.format,
    );
    expect(spec.formats).toEqual(formats);
    expect([...families, ...labelItemEntries(spec).map(([key]) => key)].join(" ")).toBe(kept);
  },
);

test("a format for a series is that of the series, whatever its id, until all labels get one", () => {
  // The empty `labels` is needed: a format is not applied to a spec without it. The id "a:b" has a
  // colon itself, so only the last part of the key can be the index.
  const model = chartOf("scatter", [[1, 2]], {
    labels: {},
    points: { "a:b:1": { label: { format: OLD } } },
  });
  const { spec } = model;
  applyLabelFormat(model, ["spec", "points", "a:b:1", "label"], "series", NEW);
  expect([spec.points, spec.series]).toEqual([undefined, { "a:b": { values: { format: NEW } } }]);
  applyLabelFormat(model, ["spec", "points", "a:b:1", "label"], "kind", {});
  expect([spec.series, spec.formats]).toEqual([undefined, { value: { decimals: 0 } }]);
});
