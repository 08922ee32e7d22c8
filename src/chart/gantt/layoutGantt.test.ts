/*
 * Checks the geometry and text sizes that come out of laying out a Gantt chart, with rendering
 * left out. Tests of pure placement go through `layoutOf`, which hands fixed font sizes straight
 * to `layoutGantt`, so a changed width or height can't change the row font. Tests of readability
 * build a render model and call `ganttLayoutForModel`, which tries smaller fonts and wider name
 * columns before it settles. Expected pixel values follow from the shares, gaps and padding in the
 * layout code, so changing one of those constants breaks them.
 */
import { expect, test } from "vitest";
import type { GanttSpec, Table } from "../../kernel/model/chartModel";
import { estimateTextWidth } from "../../kernel/text/textMeasure";
import { chartOf } from "../../testing/chartOf";
import { buildRenderModel } from "../layout/buildRenderModel";
import { isCompactGantt } from "./ganttLayoutTypes";
import { ganttLayoutForModel, layoutGantt } from "./layoutGantt";

const FONTS = { rows: 14, scales: 14, labels: 14 };
const CALENDAR = { start: "2026-01-05", end: "2026-04-06" };

/**
 * `columns` maps a header to the one text that every row gets in that column. Rows have the ids
 * r0, r1 and so on, which tests use to address a row.
 */
function tableOf(names: string[], columns: Record<string, string> = {}): Table {
  return {
    categories: Object.keys(columns),
    series: names.map((name, i) => ({ id: `r${i}`, name })),
    values: names.map(() => Object.values(columns)),
  };
}

/**
 * A `calendar` in `gantt` replaces CALENDAR as a whole, so a test that only adds scales has to
 * spread CALENDAR itself.
 */
const layoutOf = (table: Table, gantt: GanttSpec = {}, size = { width: 800, height: 400 }) =>
  layoutGantt(table, { calendar: CALENDAR, ...gantt }, size, FONTS);

test("narrow text columns keep their width, and a wide one takes what is left of its share", () => {
  const table = tableOf(["Build"], {
    Who: "Ann",
    Note: "A long remark on what has to happen first ".repeat(3),
  });
  const { textColumns, timelineRight, frameRight } = layoutOf(table);
  const [who, note] = textColumns;
  expect(who.width).toBeLessThan(40);
  // Text columns get 0.35 × 800 - 8 = 272 px. The narrowest is served first and may take up to
  // half, 136 px; "Who" needs less, so "Note" is cut to the remainder.
  expect(who.width + note.width).toBeCloseTo(0.35 * 800 - 8);
  expect([who.x, note.x]).toEqual([timelineRight + 8, timelineRight + 8 + who.width]);
  expect(frameRight).toBeCloseTo(797);
});

test("the names take what they need, up to two fifths of the chart", () => {
  const widths = [
    ["Build"],
    ["Build the new regional distribution centres in the north and the south"],
    [],
  ].map((names) => layoutOf(tableOf(names)).labelWidth);
  expect(widths[0]).toBeLessThan(50);
  // The long name stops at 0.4 × 800 = 320 px. Without names only the column gap of 8 px is left.
  expect(widths.slice(1)).toEqual([320, 8]);
  // A width set by the user skips the measuring but is raised to at least 20 px.
  expect(layoutOf(tableOf(["Build"]), { labelColumnPx: 5 }).labelWidth).toBe(20);
});

test("scales shorten their labels, or go, where there is too little room", () => {
  const headerOf = (width: number) =>
    layoutOf(
      tableOf(["A"]),
      {
        calendar: {
          start: "2026-01-01",
          end: "2027-01-01",
          scales: {
            year: { show: false },
            quarter: { show: true, format: "Qn yyyy" },
            month: { show: true, format: "MMMM" },
            week: { show: false },
          },
        },
      },
      { width, height: 300 },
    ).headerRows.map(({ format }) => format);
  expect(headerOf(1200)).toEqual(["Qn yyyy", "MMMM"]);
  expect(headerOf(500)).toEqual(["Qn yyyy", "MMM"]);
  expect(headerOf(220)).toEqual(["Qn yy", "M"]);
  // Twelve months in at most 104 px leave each under 10 px, so the row of months is dropped rather
  // than shortened further.
  expect(headerOf(110)).toEqual(["Qn"]);
});

test("labels of date markers take two tiers, and leave a chart that is too low for them", () => {
  const table = tableOf(["A", "B"]);
  const milestones = ["2026-02-02", "2026-02-03", "2026-02-04"].map((date, i) => ({
    id: `m${i}`,
    date,
    label: { visible: true, template: [{ kind: "text" as const, text: "Steering committee" }] },
  }));
  const high = layoutOf(table, { footer: { milestones } });
  // The markers are a day apart, far less than the width of a label, so the first two fill both
  // tiers and the third goes without.
  expect([...high.footerLabels.keys()]).toEqual(["m0", "m1"]);
  expect(high.footerLabels.get("m1")!.top).toBeGreaterThan(high.footerLabels.get("m0")!.top);
  // Two rows reserve 2 × 2 × 14 = 56 px. At a height of 120 the footer gets what remains under the
  // header, or 0.35 × 120 = 42 px if that is more.
  const low = layoutOf(table, { footer: { milestones } }, { width: 800, height: 120 });
  expect([low.footerHeight, low.footerLabels.size]).toEqual([18.5, 0]);
});

test("ranges share a lane unless their labels meet", () => {
  const range = (id: string, from: string, to: string) => ({ id, from, to });
  const { shadeLanes, bracketLanes } = layoutOf(tableOf(["A"]), {
    shades: [range("a", "2026-01-12", "2026-01-19"), range("b", "2026-01-19", "2026-01-26")],
    brackets: [
      range("c", "2026-03-09", "2026-03-16"),
      { ...range("d", "2026-03-09", "2026-03-16"), row: "r0" },
    ],
    inclusiveEnds: true,
  });
  // With inclusive ends, the text names the day before the stored end, 18 instead of 19 January.
  expect(shadeLanes.get("a")?.text).toBe("12/01/2026 - 18/01/2026");
  // A week is about 60 px wide here, less than its dates need, so the labels of two adjoining
  // weeks would collide in one lane.
  expect(shadeLanes.get("b")!.top).toBeGreaterThan(shadeLanes.get("a")!.top);
  expect(bracketLanes.get("c")!.top).toBe(shadeLanes.get("a")!.top);
  // A bracket tied to a row takes no lane in the footer.
  expect(bracketLanes.has("d")).toBe(false);
});

test("rows fill the body and stand apart at separators, or go without texts in a low chart", () => {
  const names = Array.from({ length: 10 }, (_, i) => `Row ${i}`);
  const layout = layoutOf(tableOf(names), { rows: { r5: { separatorAbove: true } } });
  const { rowOffsets, rowHeight, ruleGap, bodyTop, bodyHeight, rowsTop } = layout;
  expect(rowOffsets[5] - rowOffsets[4]).toBeCloseTo(rowHeight + ruleGap);
  // The spare height is split into 22 gaps: two for each of the 10 rows, one for the separator,
  // and one halved between top and bottom.
  expect(rowsTop + rowOffsets[9] + rowHeight + ruleGap / 2).toBeCloseTo(bodyTop + bodyHeight);
  expect(isCompactGantt(layout)).toBe(false);
  // Ten rows of 14 px text need 10 × 1.08 × 14 = 151.2 px, more than the whole chart has even
  // before its header.
  expect(isCompactGantt(layoutOf(tableOf(names), {}, { width: 800, height: 150 }))).toBe(true);
  const empty = layoutOf(tableOf([]));
  expect([empty.bodyHeight, empty.footerTop]).toEqual([0, empty.bodyTop]);
});

test("a low chart keeps its row names as long as they can be made out", () => {
  const { spec } = chartOf("gantt", []);
  const table = tableOf(Array.from({ length: 18 }, (_, i) => `Row ${i}`));
  const sizeAt = (height: number) => {
    const model = buildRenderModel(table, { ...spec, gantt: { calendar: CALENDAR } }, { width: 430, height });
    const { layout } = ganttLayoutForModel(model)!;
    return isCompactGantt(layout) ? undefined : layout.fonts.rows;
  };
  // At 165 px, 18 rows need 155.5 px with a font of 8, which leaves too little for the header, but
  // 136.1 px with 7. At 100 px even a font of 6 needs 116.6 px.
  expect([400, 165, 100].map(sizeAt)).toEqual([14, 7, undefined]);
});

test("the names of a plan keep their size whatever stands under it, and however wide their column is", () => {
  const { spec } = chartOf("gantt", []);
  const sizesOf = (names: string[], gantt: GanttSpec, width = 543, style?: { fontSize: number }) => {
    const labels = { categories: { visible: true, style } };
    const model = buildRenderModel(
      tableOf(names),
      { ...spec, labels, gantt: { calendar: CALENDAR, ...gantt } },
      { width, height: 313 },
    );
    return ganttLayoutForModel(model)!.layout;
  };
  const dates = ["2026-02-02", "2026-02-09", "2026-02-12", "2026-02-16"];
  const label = { visible: true, template: [{ kind: "text" as const, text: "Steering committee" }] };
  const milestones = dates.map((date) => ({ id: date, date, label }));
  // Crowded marker labels are retried with smaller footer fonts only, so rows and scales must stay
  // at 14.
  const { fonts } = sizesOf(["Design", "Build"], { footer: { milestones } });
  expect([fonts.rows, fonts.scales]).toEqual([14, 14]);

  const long = ["Target operating model for all regions", "Migration of the customer portal"];
  const automatic = sizesOf(long, {}, 300);
  // Fonts are chosen as if the user had set no width, apart from allowing names at least that
  // share. Dragging the column slightly wider must therefore not make the text jump.
  const wider = sizesOf(long, { labelColumnPx: automatic.labelWidth + 6 }, 300);
  expect(automatic.fonts.rows).toBeLessThan(14);
  expect(wider.fonts.rows).toBe(automatic.fonts.rows);
  // A size set by the user is kept even if names are cut. It would be given up only if the rows
  // became too low for any names.
  expect([10, 12, 16].map((fontSize) => sizesOf(long, {}, 300, { fontSize }).fonts.rows)).toEqual([
    10, 12, 16,
  ]);
});

test("the label of a scale yields to the corner text in its row unless both have room", () => {
  const labelsBeside = (name: string) => {
    const scales = { month: { label: "Month" }, week: { label: "Week" } };
    const table = { ...tableOf([name]), corner: "Workstream" };
    return layoutOf(table, { calendar: { ...CALENDAR, scales } }).headerRows.map(({ label }) => label);
  };
  // The column is just wide enough for "Workstream", so "Week" has no room beside it. A long row
  // name widens the column enough for both.
  expect(labelsBeside("Build")).toEqual(["Month", undefined]);
  expect(labelsBeside("Build the new distribution centre")).toEqual(["Month", "Week"]);
});

test("markers, ranges and text columns keep their words in half a slide", () => {
  const { spec } = chartOf("gantt", []);
  const table = tableOf(["Alpha", "Beta", "Gamma"], { Owner: "Strategy office", Status: "On track" });
  table.textColumns = [0, 1];
  const label = { visible: true, template: [{ kind: "text" as const, text: "Steering committee" }] };
  const gantt: GanttSpec = {
    calendar: CALENDAR,
    columns: [{ kind: "text" }, { kind: "text" }],
    footer: { milestones: [{ id: "m", date: "2026-02-02", label }] },
    shades: [{ id: "s", from: "2026-03-02", to: "2026-03-09", label }],
  };
  const { layout } = ganttLayoutForModel(
    buildRenderModel(table, { ...spec, gantt }, { width: 430, height: 260 }),
  )!;
  expect([layout.footerLabels.size, layout.shadeLanes.size]).toEqual([1, 1]);
  const [owner] = layout.textColumns;
  // Cells wrap to two lines, so the column has to hold the longest word, not all of "Strategy
  // office".
  expect(owner.width).toBeGreaterThan(estimateTextWidth("Strategy", layout.fonts.rows));
  // At 8 or more, the last resort sizes 7 and 6 were not needed.
  expect(layout.fonts.rows).toBeGreaterThanOrEqual(8);
});
