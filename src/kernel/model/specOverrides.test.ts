/*
 * Checks that edits to a chart spec store only what differs from the defaults, and that reading
 * fills the rest in again. Series, point, label and legend group overrides are written in place
 * and then compared as whole records, so a leftover empty entry fails a test. The later tests
 * cover how stored shapes, axes and legend positions are read or converted.
 */
import { expect, test } from "vitest";
import { chartOf } from "../../testing/chartOf";
import type { ChartSpec, ChartType } from "./chartModel";
import { labelItem, labelItemEntries, patchLabelItem, setLabelItem } from "./labelItems";
import {
  legendGroups,
  nextLegendGroupId,
  normalizeLegendPosition,
  pruneLegendGroups,
  relocateLegendGroup,
  seriesLegendGroup,
} from "./legendGroups";
import { seriesAxisIndex, seriesShape, setSeriesLabelPlace, setSeriesShape } from "./seriesSettings";
import { patchSeriesSpec } from "./specOverrides";

const specOf = (type: ChartType, spec: Partial<ChartSpec> = {}) => chartOf(type, [[1], [2]], spec).spec;

test("an override that ends leaves nothing behind", () => {
  const spec = specOf("stackedBar", { series: { S1: { color: "red" } } });
  // Held by reference: the last check shows that patches replace the map and don't write into it.
  const before = spec.series;
  patchSeriesSpec(spec, "S1", { outline: { width: 2 } });
  expect(spec.series).toEqual({ S1: { color: "red", outline: { width: 2 } } });
  patchSeriesSpec(spec, "S1", { color: undefined, outline: undefined });
  expect(spec).toEqual(specOf("stackedBar"));
  expect(before).toEqual({ S1: { color: "red" } });
});

test("label overrides are stored with their point, others by their whole key", () => {
  const spec = specOf("stackedBar");
  setLabelItem(spec, "segments:S1:0", { text: "a" });
  patchLabelItem(spec, "totals::3", { text: "b", visible: false });
  expect(spec.points).toEqual({ "S1:0": { label: { text: "a" } } });
  expect(labelItem(spec, "totals::3")).toEqual({ text: "b", visible: false });
  // Entries stored by their whole key come first, although the segment label was set earlier.
  expect(labelItemEntries(spec).map(([key]) => key)).toEqual(["totals::3", "segments:S1:0"]);
  setLabelItem(spec, "segments:S1:0");
  // An empty item removes the override just as a missing one does, but the `labels` map itself
  // stays as an empty record.
  setLabelItem(spec, "totals::3", {});
  expect(spec).toEqual(specOf("stackedBar", { labels: {} }));
});

test("series names store only a place that differs from the type's own", () => {
  const spec = specOf("stackedBar");
  // The group passed here is the default one, so only the place is stored.
  setSeriesLabelPlace(spec, ["S1", "S2"], "legend", "legend");
  expect(spec.series).toEqual({ S1: { label: { place: "legend" } }, S2: { label: { place: "legend" } } });
  // This stores "legend2" with the series but adds no such group to the legend, so the read gives
  // the default group.
  setSeriesLabelPlace(spec, ["S1"], "legend", "legend2");
  expect(seriesLegendGroup(spec, "S1")).toBe("legend");
  // "start" is the stacked bar's own place, and a group counts in the legend only, so both fields
  // go and the map with them.
  setSeriesLabelPlace(spec, ["S1", "S2"], "start");
  expect(spec.series).toBeUndefined();
});

test("a series made a line has the second axis, and only bar charts honour it", () => {
  const { table, spec } = chartOf("clusteredBar", [[1], [2]]);
  setSeriesShape(spec, "S2", "line");
  // Reads the same stored series under another type. The entry of S2 keeps its shape and "y2", but
  // types without combo series ignore both.
  const read = (type: ChartType) => {
    const other = { ...spec, type };
    return [seriesShape(other, "S1"), seriesShape(other, "S2"), seriesAxisIndex(table, other, "S2")];
  };
  expect(read("clusteredBar")).toEqual(["bar", "line", 1]);
  expect(read("waterfall")).toEqual(["bar", "bar", 0]);
  expect(read("line")).toEqual(["line", "line", 0]);
});

test("legend groups without a series disappear, the default one is always read", () => {
  const groups = [{ id: "legend2", position: "bc" as const }, { id: "legend3" }];
  const spec = specOf("clusteredBar", {
    legend: { groups },
    series: { S1: { label: { group: "legend2" } } },
  });
  expect(legendGroups(spec).map((group) => group.id)).toEqual(["legend", "legend2", "legend3"]);
  expect(nextLegendGroupId(spec)).toBe("legend4");
  // The list of ids decides which groups are in use: "legend2" stays for S1, and goes in the next
  // call, where S1 is absent.
  pruneLegendGroups(spec, ["S1", "S2"]);
  expect(spec.legend).toEqual({ groups: [groups[0]] });
  pruneLegendGroups(spec, ["S2"]);
  expect(spec.legend).toBeUndefined();
});

test("a dragged legend group keeps the shape it had at its old edge only there", () => {
  const size = { width: 80.2, height: 41.5 };
  const row = { id: "legend", position: "tl" as const, layout: "column" as const };
  const relocated = (position: "tr" | "bl" | "rm") =>
    relocateLegendGroup(row, { position, along: 0.12345 }, size).layout;
  expect([relocated("tr"), relocated("bl"), relocated("rm")]).toEqual(["column", undefined, undefined]);
  // Without a target the group floats: position and `along` go, and its size is stored rounded up,
  // 80.2 to 81 and 41.5 to 42.
  const floating = relocateLegendGroup({ id: "legend", position: "rm", along: 0.5 }, undefined, size);
  expect(floating).toEqual({ id: "legend", layout: "column", width: 81, height: 42 });
  const detached = { xPx: 1, yPx: 2, width: 81, height: 42 };
  // Docking again drops the size, the layout and the detached place, and rounds `along` to three
  // decimals.
  expect(relocateLegendGroup({ ...floating, detached }, { position: "bc", along: 0.12345 }, size)).toEqual({
    id: "legend",
    position: "bc",
    along: 0.123,
  });
  expect(["left", "sideRight", "lt", undefined].map(normalizeLegendPosition)).toEqual([
    "tl",
    "rm",
    "lt",
    "rt",
  ]);
});
