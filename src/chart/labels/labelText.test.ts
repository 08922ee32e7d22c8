import { expect, test } from "vitest";
import { type ChartSpec, type Label, PICKED_BLACK } from "../../kernel/model/chartModel";
import { AUTO_TEXT_COLOR } from "../textDefaults";
import { dateTokenTexts } from "./dateTokens";
import { labelTextColor } from "./labelColors";
import { hasManualPlacement, labelText, resolveItemLabel } from "./labelText";

const spec: ChartSpec = {
  version: "2.0.0",
  type: "stackedBar",
  data: { kind: "embedded" },
  formats: { value: { decimals: 1 } },
  series: { S1: { values: { visible: false, style: { fontSize: 11, color: "red" } } } },
  points: { "S1:2": { label: { style: { color: "blue" }, position: "above" } } },
};

test("a label's own settings lie over those of its series, and both over the family's", () => {
  const base: Label = { visible: true, style: { fontSize: 14, fontWeight: "bold" } };
  expect(resolveItemLabel({ spec }, base, "segments", "S1", 2)).toEqual({
    visible: true,
    position: "above",
    hasOwnPosition: true,
    format: { decimals: 1 },
    style: { fontSize: 11, fontWeight: "bold", color: "blue" },
  });
  const settled: Label = { format: { decimals: 0 } };
  expect(resolveItemLabel({ spec }, settled, "segments", "S2", 0)).toBe(settled);
});

test.each([
  ["pinned at its own place", { offset: { dxPx: 0, dyPx: 0 } }, {}, true],
  ["with a position of its own", { position: "above" }, {}, true],
  ["with the position that it would have anyway", { position: "above" }, { position: "above" }, true],
  ["at the position that all share", {}, { position: "above" }, false],
  ["set back to its usual place", { position: "auto" }, { position: "above" }, false],
] as const)("a label %s counts as placed by hand: %o over %o is %s", (_, own, base, isManual) => {
  const placed: ChartSpec = { ...spec, points: { "S2:0": { label: own } } };
  expect(hasManualPlacement(resolveItemLabel({ spec: placed }, base, "segments", "S2", 0))).toBe(isManual);
});

test("a template is filled from the context; what is unknown stays empty", () => {
  const label: Label = {
    format: { decimals: 1 },
    template: [
      { kind: "series" },
      { kind: "text", text: ": " },
      { kind: "value" },
      { kind: "text", text: " (" },
      { kind: "percent" },
      { kind: "text", text: ")" },
    ],
  };
  expect(labelText(label, { value: 12.34, share: 0.5, seriesName: "Services" })).toBe("Services: 12.3 (50%)");
  expect(labelText(label, { value: 12.34 })).toBe(": 12.3 ()");
  expect(labelText({ text: "n/a" }, { value: 1 })).toBe("n/a");
});

test("a range names the last day of an item, the duration counts it", () => {
  const dates = dateTokenTexts({
    start: new Date("2026-01-05"),
    end: new Date("2026-01-10"),
    inclusiveEnd: true,
    writeDate: (day) => String(day.getUTCDate()),
    writeDuration: (start, end) => `${(end.getTime() - start.getTime()) / 86_400_000} days`,
  });
  const template: Label["template"] = [{ kind: "range" }, { kind: "text", text: ", " }, { kind: "duration" }];
  expect(labelText({ template }, { value: 0, dates })).toBe("5–9, 5 days");
});

test("text stays readable on what it stands on", () => {
  const dark = "#172554";
  const onDark = labelTextColor({ color: AUTO_TEXT_COLOR }, "#000", dark);
  expect(onDark).toBe("#fff");
  expect(labelTextColor({ color: "#000" }, "#000", dark)).toBe("#fff");
  expect(labelTextColor({ color: "#fde68a" }, "#000", dark)).toBe("#fde68a");
  expect(labelTextColor({ color: "#ef4444" }, "#000", "#bfdbfe")).toBe("#ef4444");
  expect(labelTextColor({ color: "#000" })).toBe("#000");
  expect(["#2563eb", dark].map((fill) => labelTextColor({ color: PICKED_BLACK }, "#000", fill))).toEqual([
    PICKED_BLACK,
    "#fff",
  ]);
  expect(labelTextColor({ color: "#fff", background: "#fff" }, "#000", dark)).not.toBe("#fff");
});
