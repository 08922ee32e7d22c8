/*
 * Paints plans into an SVG in a real page, sends pointer events to it and checks the measured
 * boxes, the texts and the changed data. A test builds a plan, may alter it, and then paints it;
 * the layout reads the plan at that moment. Drags write into the same table and spec that the test
 * holds, so the expectations look at the plan itself. The page, the SVG and its layers are new for
 * each test, while within a test repeated paints share them.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { rectsOverlap } from "../../base/rect";
import type { ChartModel, ChartSpec, GanttSpec } from "../../kernel/model/chartModel";
import { movePointSettings } from "../../models/gantt/cellSources";
import { dateToX } from "../../models/gantt/ganttCalendar";
import { type ChartLayers, createChartLayers } from "../draw/layers";
import { createSvgElement } from "../draw/svgElements";
import { withoutTransitions } from "../draw/transitions";
import { graphicId } from "../graphicId";
import { isDarkGround } from "../inks";
import { fitChartLayout } from "../layout/fitLayout";
import { paintChart } from "../paintChart";
import { MODEL_MUTATED_EVENT, type ModelMutatedEvent } from "./ganttDrag";
import { ganttHitTest, ganttLayoutOf, nearestGanttRowEnd } from "./ganttHit";
import { ganttRowCenter } from "./ganttLayoutTypes";
import { ganttLayoutForModel } from "./layoutGantt";

/**
 * The SVG and the layout have the same size, so a chart pixel is a screen pixel unless a test
 * scales the SVG.
 */
const SIZE = { width: 900, height: 400 };
/**
 * The columns are start, end, milestone, owner and done. Graphic ids count them from 0, so "r1:3"
 * is the owner in the first row.
 */
const ROWS = [
  ["2026-01-12", "2026-01-23", "", "Ann", "yes"],
  ["2026-02-02", "2026-02-13", "", "", "no"],
  ["", "", "2026-02-27", "Ben", ""],
];

let svg: SVGSVGElement;
let layers: ChartLayers;
beforeEach(() => {
  document.body.replaceChildren();
  svg = document.body.appendChild(createSvgElement("svg", SIZE));
  layers = createChartLayers(svg);
});

/**
 * The rows are copied because drags write into the table. Settings of the plan are merged one
 * level deep: a calendar passed in replaces the whole default calendar, dates included.
 */
function planOf(gantt: GanttSpec = {}, settings: Partial<ChartSpec> = {}): ChartModel {
  const categories = ["Start", "End", "Milestone", "Owner", "Done"];
  return {
    table: {
      corner: "Activity",
      categories,
      series: ["Design", "Build", "Launch"].map((name, i) => ({ id: `r${i + 1}`, name })),
      values: ROWS.map((cells) => [...cells]),
    },
    spec: {
      version: "2.0.0",
      type: "gantt",
      data: { kind: "embedded" },
      title: { text: "Launch in February" },
      gantt: { calendar: { start: "2026-01-05", end: "2026-03-02" }, inclusiveEnds: true, ...gantt },
      ...settings,
    },
  };
}

/**
 * Transitions are off so that boxes measured right after painting are the final ones.
 */
function paint({ table, spec }: ChartModel) {
  const { model, scales } = fitChartLayout(table, spec, SIZE);
  withoutTransitions(() => paintChart(layers, model, scales));
}

/**
 * Several elements can carry one graphic id; the second argument narrows the selector, as
 * ":is(text)" does, and the first match is returned. A missing part gives null at run time in
 * spite of the type, which one test relies on.
 */
const part = (id: string, more = "") =>
  svg.querySelector<SVGGraphicsElement>(`[data-qd-graphic-id="${id}"]${more}`)!;
const texts = (selector: string) => [...svg.querySelectorAll(selector)].map((element) => element.textContent);

/** Where a day and a row stand on the screen. */
function placeOf(date: string, row: number) {
  // Rows are measured from below the caption, so its height is added; days are measured from the
  // left edge of the SVG.
  const { layout, captionTop } = ganttLayoutOf(svg)!;
  const { left, top } = svg.getBoundingClientRect();
  return {
    clientX: left + dateToX(layout, new Date(date)),
    clientY: top + captionTop + ganttRowCenter(layout, row),
  };
}

/**
 * Presses the middle of the element and returns a function for the events that follow. The offsets
 * passed to it count from the point of the press, not from the last event, even if the element has
 * moved since.
 */
function press(element: Element, options: PointerEventInit = {}) {
  const { left, top, width, height } = element.getBoundingClientRect();
  const from = { clientX: left + width / 2, clientY: top + height / 2 };
  const send = (target: EventTarget, type: string, dx: number, dy: number, more: PointerEventInit = {}) =>
    target.dispatchEvent(
      new PointerEvent(type, {
        ...{ bubbles: true, cancelable: true, pointerId: 7, ...options, ...more },
        ...{ clientX: from.clientX + dx, clientY: from.clientY + dy },
      }),
    );
  send(element, "pointerdown", 0, 0);
  // Later events go to the document, so they don't depend on the pressed element still being
  // there.
  return (type: string, dx = 0, dy = 0, more?: PointerEventInit) => send(document, type, dx, dy, more);
}

/**
 * Days become pixels by the present scale of the timeline; negative days go left. The move and the
 * release happen at the same point.
 */
function drag(element: Element, days: number, dy = 0, options?: PointerEventInit) {
  const dx = days * ganttLayoutOf(svg)!.layout.pxPerDay;
  const pointer = press(element, options);
  pointer("pointermove", dx, dy);
  pointer("pointerup", dx, dy);
}

test.each(["normal", "bold"] as const)(
  "long texts in %s letters stay whole in their columns",
  (fontWeight) => {
    const style = { fontFamily: "Arial", fontWeight };
    const plan = planOf({}, { labels: { categories: { visible: true, style } } });
    plan.table.series[0].name = "Requirements and design documents";
    plan.table.values[0][3] = "Programme management";
    paint(plan);
    const owner = part("gantt-text:r1:3", ":is(text)").getBBox();
    expect(owner.x + owner.width).toBeLessThan(part("gantt-text:r1:4", ":is(text)").getBBox().x);
    const name = svg.querySelector<SVGTextElement>('text[data-qd-graphic-id="gantt-row:r1"]')!;
    const { x, width } = name.getBBox();
    expect(name.textContent).toBe(plan.table.series[0].name);
    // Names stand left of the first cell, so a name that ends before it is whole and inside its
    // column.
    expect(x + width).toBeLessThan(part("gantt-cell").getBBox().x);
  },
);

test("a plan shows its names, dates and cells, and leaves nothing to another chart type", () => {
  paint(
    planOf({
      cellKinds: { "r1:4": "checkbox", "r2:4": "checkbox" },
      shades: [{ id: "s", from: "2026-02-16", to: "2026-02-23" }],
      footer: {
        milestones: [
          { id: "f", date: "2026-01-19" },
          { id: "late", date: "2026-03-02" },
        ],
      },
      dateFormat: "d MMM",
    }),
  );
  expect(texts('text[data-qd-graphic-id^="gantt-row:"]')).toEqual(["Design", "Build", "Launch"]);
  expect(texts('text[data-qd-graphic-id^="gantt-text:"]')).toEqual(["Ann", "Ben"]);
  // Ends of shades are exclusive, so a shade up to 23 February reads as ending on the 22nd. The
  // footer milestone on 2 March gets no label, because that day is the calendar's end and no
  // longer on it.
  expect(texts(".pv-gantt-label")).toEqual(["27 Feb", "16 Feb - 22 Feb", "19 Jan"]);
  expect(svg.querySelectorAll("[data-gantt-toggle]")).toHaveLength(2);
  // A path right after the toggle is the mark in a box; the first row's "yes" calls for one.
  expect(svg.querySelector("[data-gantt-toggle] + path")).not.toBeNull();

  const { table, spec } = planOf();
  // The same layers are painted again as another type, which has to clear what the plan drew.
  paint({ table, spec: { ...spec, type: "clusteredBar" } });
  expect(svg.querySelector('[class*="gantt"]')).toBeNull();
});

test("an empty Harvey ball on a dark row isn't a light disc, which would look full", () => {
  paint(planOf({ cellKinds: { "r1:4": "harvey", "r2:4": "harvey" }, rows: { r1: { shade: "#1e3a8a" } } }));
  const fillOf = (row: string) => part(`gantt-text:${row}:4`, ":is(path)").getAttribute("fill");
  // The ball on the shaded row has to have a dark fill, and the one on the plain row a light one.
  expect([fillOf("r1"), fillOf("r2")].map((fill) => isDarkGround(fill!))).toEqual([true, false]);
});

test("a month that the plan only touches is named where its name has room", () => {
  paint(planOf({ calendar: { start: "2026-03-25", end: "2026-10-07" } }));
  const months = texts("text").filter((text) => /^(Mar|Apr|May|Jun|Jul|Aug|Sep|Oct)$/.test(text ?? ""));
  // March has seven days on the calendar, 25 to 31, and is named; October has just those before
  // the 7th and isn't.
  expect(months).toEqual(["Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep"]);
});

test("a bar that goes on beyond the timeline ends in an arrow and can't be resized there", () => {
  const plan = planOf();
  // The first bar now starts before the calendar, which begins on 5 January, and the second lies
  // wholly after its end on 2 March.
  plan.table.values[0][0] = "2025-12-01";
  plan.table.values[1] = ["2026-06-01", "2026-07-01"];
  paint(plan);
  const { timelineLeft } = ganttLayoutOf(svg)!.layout;
  const group = part("gantt-bar:r1:0").parentElement as unknown as SVGGElement;
  // The bar may be made of several shapes, so those in its colour are measured together.
  const drawn = [...group.children].filter(
    (child) => child.getAttribute("fill") === "#2563EB",
  ) as SVGGraphicsElement[];
  // The leftmost edge of all the shapes is the start of the timeline: the arrow reaches it but
  // doesn't cross it.
  expect(Math.min(...drawn.map((child) => child.getBBox().x))).toBeCloseTo(timelineLeft, 1);
  // One handle is left in the whole plan, the right edge of the first bar. The second bar isn't
  // drawn, and the third row has a milestone but no bar.
  expect(
    [...svg.querySelectorAll("[data-gantt-id]")].map((handle) => handle.getAttribute("data-gantt-edge")),
  ).toEqual(["r"]);
  expect(part("gantt-bar:r2:0")).toBeNull();
});

test("the pointer finds row, date and region in a scaled chart", () => {
  svg.style.cssText = "transform: scale(0.5); transform-origin: 0 0";
  paint(planOf());
  const { layout } = ganttLayoutOf(svg)!;
  const { left, top } = svg.getBoundingClientRect();
  const at = (x: number, y: number) => {
    const { captionTop } = ganttLayoutOf(svg)!;
    // At half scale a chart pixel is half a screen pixel, so chart positions are halved before
    // they are added to the SVG's corner.
    return ganttHitTest(svg, left + x / 2, top + (y + captionTop) / 2);
  };
  // One pixel past the start of the day, so that rounding can't end up on the day before.
  const x = dateToX(layout, new Date("2026-01-20")) + 1;
  expect(at(x, ganttRowCenter(layout, 1))).toMatchObject({
    region: "body",
    seriesIndex: 1,
    date: new Date("2026-01-20"),
  });
  expect(at(x, layout.footerTop)).toMatchObject({ region: "footer", seriesIndex: null });
  expect(at(x, layout.bodyTop - 1)?.region).toBe("header");
  expect(at(layout.timelineLeft - 1, 1)?.region).toBe("label");
  // A pointer far below the plan still gets the last row, index 2.
  expect(nearestGanttRowEnd(svg, 0, top + 10_000)).toBe(2);
});

test("a drag writes into the drawn document and is announced once", () => {
  const plan = planOf();
  const { table } = plan;
  paint(plan);
  const announced = vi.fn();
  svg.addEventListener(MODEL_MUTATED_EVENT, announced);

  // Seven days move both ends: 12 to 23 January becomes 19 to 30 January.
  drag(part("gantt-bar:r1:0"), 7);
  expect(table.values[0].slice(0, 2)).toEqual(["2026-01-19", "2026-01-30"]);
  // The left edge stops at the bar's end, which leaves a bar of one day instead of a reversed one.
  drag(part("gantt-bar:r1:0", '[data-gantt-edge="l"]'), 100);
  expect(table.values[0].slice(0, 2)).toEqual(["2026-01-30", "2026-01-30"]);
  // The end of the calendar stops a week after its start on 5 January.
  drag(part("gantt-horizon:end"), -100);
  expect(plan.spec.gantt?.calendar?.end).toBe("2026-01-12");
  expect(announced).toHaveBeenCalledTimes(3);
});

test("a bar moved to another row trades places with the one there, and both keep their looks", () => {
  const calendar = { start: "2026-01-05", end: "2026-03-02", rowSeparators: {} };
  const looks = { items: { "r1:0": { progress: 50 } }, points: { "r2:0": { fill: "red" } } };
  const plan = planOf({ calendar, items: looks.items }, { points: looks.points });
  // The listener moves the settings of points along with their cells, by the detail of the event;
  // without it the red fill would stay with the old key.
  svg.addEventListener(MODEL_MUTATED_EVENT, (event) =>
    movePointSettings(plan.spec, (event as ModelMutatedEvent).detail),
  );
  paint(plan);
  const down = placeOf("2026-01-05", 1).clientY - placeOf("2026-01-05", 0).clientY;
  const pointer = press(part("gantt-bar:r1:0"));
  // The pointer goes two rows down and then back to one. The third row must end as it was, so the
  // result depends on where the bar is let go, not on the rows it passed.
  pointer("pointermove", 0, 2 * down);
  pointer("pointermove", 0, down);
  pointer("pointerup", 0, down);
  expect(plan.table.values.map(([start]) => start)).toEqual(["2026-02-02", "2026-01-12", ""]);
  // The key r1:0 now belongs to the bar that came up from the second row, and its red fill came
  // with it.
  expect(part("gantt-bar:r1:0").getAttribute("fill")).toBe("red");
  expect(plan.spec.points).toEqual({ "r1:0": { fill: "red" } });
  expect(plan.spec.gantt?.items).toEqual({ "r2:0": { progress: 50 } });
});

test("with Alt a copy moves into new columns, and a click leaves none", () => {
  const plan = planOf({ items: { "r1:0": { form: "chevron" } } });
  paint(plan);
  // A release 2 px away without a move between counts as a click, so the five columns stay five.
  press(part("gantt-bar:r1:0"), { altKey: true })("pointerup", 2, 0);
  expect(plan.table.categories).toHaveLength(5);

  drag(part("gantt-bar:r1:0"), 7, 0, { altKey: true });
  expect(plan.table.categories.slice(5)).toEqual(["Start 2", "End 2"]);
  // The original dates stay in their cells, and the copy gets dates seven days later in the two
  // new columns.
  expect(plan.table.values[0]).toEqual([...ROWS[0], "2026-01-19", "2026-01-30"]);
  // The copy's look is stored under its start column, which has index 5.
  expect(plan.spec.gantt?.items?.["r1:5"]).toEqual({ form: "chevron" });
});

test("a cancelled pointer puts everything back", () => {
  const plan = planOf();
  const before = structuredClone(plan);
  paint(plan);
  const announced = vi.fn();
  svg.addEventListener(MODEL_MUTATED_EVENT, announced);
  const pointer = press(part("gantt-bar:r1:0"), { altKey: true });
  pointer("pointermove", 90, 60);
  // The copy's two columns are in the table while the drag is still going on, so a cancel has to
  // take them out again.
  expect(plan.table.categories).toHaveLength(7);
  pointer("pointercancel");
  // A move after the cancel must no longer change the plan.
  pointer("pointermove", 120, 60);
  expect(plan.table).toEqual(before.table);
  expect(announced).not.toHaveBeenCalled();
});

test("long plans move by weeks, or by days with Shift", () => {
  const footer = { milestones: [{ id: "m", date: "2026-06-01" }] };
  const plan = planOf({ calendar: { start: "2026-01-01", end: "2027-01-01" }, footer });
  paint(plan);
  const dateNow = () => plan.spec.gantt?.footer?.milestones?.[0].date;
  // Ten days are nearest to one whole week, so 1 June becomes 8 June.
  drag(part("gantt-footer:m"), 10);
  expect(dateNow()).toBe("2026-06-08");
  // With Shift the ten days count in full, from 8 to 18 June.
  drag(part("gantt-footer:m"), 10, 0, { shiftKey: true });
  expect(dateNow()).toBe("2026-06-18");
});

test("the pointer is told the date it is at, and the dates of a bar", () => {
  paint(planOf());
  // A hidden tip stays in the page with display "none", so the selector leaves it out and the text
  // is undefined.
  const tip = () => svg.querySelector(".pv-gantt-crosshair:not([display=none]) text")?.textContent;
  const hover = (element: Element, place: MouseEventInit) =>
    element.dispatchEvent(new PointerEvent("pointermove", { bubbles: true, ...place }));
  hover(part("gantt-cell"), placeOf("2026-02-24", 0));
  expect(tip()).toBe("24/02/2026 (Tue of Week 9)");
  hover(part("gantt-bar:r1:0"), placeOf("2026-01-14", 0));
  // 12 to 23 January is 12 days with both ends counted: 1 week and 5 days.
  expect(tip()).toMatch(/to 23\/01\/2026 .*, 1 week 5 days$/);
  hover(part("gantt-row:r1"), placeOf("2026-01-14", 0));
  expect(tip()).toBeUndefined();
});

test.each([undefined, "above"] as const)("a first row's date (%s) stays under the header", (position) => {
  const plan = planOf();
  const rows = Array.from({ length: 16 }, (_, i) => ({ id: `r${i + 1}`, name: "Step" }));
  // Sixteen rows make each one low, and the single milestone stands in the first, right below the
  // header.
  const values = rows.map((_, i) => ["2026-01-05", "2026-03-01", i ? "" : "2026-02-02", "", ""]);
  const table = { ...plan.table, series: rows, values };
  const points = { "r1:2": { label: { position } } };
  const spec = { ...plan.spec, title: undefined, points };
  paint({ table, spec });
  const { bodyTop } = ganttLayoutForModel(fitChartLayout(table, spec, SIZE).model)!.layout;
  const label = part(graphicId.pointLabel("r1", 2), " text");
  expect(label.getBoundingClientRect().top - svg.getBoundingClientRect().top).toBeGreaterThan(bodyTop - 2);
});

test("the label of a bar that fills the calendar is off the activity's name and the bar", () => {
  const template = [{ kind: "text" as const, text: "Two weeks late" }];
  const points = { "r1:0": { label: { visible: true, position: "right" as const, template } } };
  // The calendar lies inside the bar's 12 to 23 January, so the bar fills the timeline and leaves
  // no room for a label to its right.
  paint(planOf({ calendar: { start: "2026-01-14", end: "2026-01-21" } }, { points }));
  const label = part(graphicId.pointLabel("r1", 0), " text").getBoundingClientRect();
  const bar = part("gantt-bar:r1:0").getBoundingClientRect();
  expect(label.left).toBeGreaterThanOrEqual(bar.left);
  // The lowest fifth of the text's box is taken as empty space below the letters, and may reach
  // into the bar.
  expect(label.bottom - 0.2 * label.height).toBeLessThanOrEqual(bar.top);
});

test("milestones in neighbouring rows show their dates where rows are hardly higher than letters", () => {
  const plan = planOf({}, { labels: { points: { style: { fontSize: 14 } } } });
  // 22 rows in a chart 400 px high get less than 19 px each, even before the header takes its
  // part, for letters of 14 px.
  const series = Array.from({ length: 22 }, (_, i) => ({ id: `r${i}`, name: "Step" }));
  const values = series.map((_, i) => ["", "", `2026-01-${10 + i}`, "", ""]);
  paint({ ...plan, table: { ...plan.table, series, values } });
  expect(texts(".pv-gantt-label")).toHaveLength(22);
});

/** A plan in which every second activity ends with a milestone, and every fourth has one in its middle. */
function longPlan(rows: number, settings: Partial<ChartSpec> = {}): ChartModel {
  const plan = planOf({ brackets: [{ id: "b", row: "r1", from: "2026-01-12", to: "2026-02-02" }] }, settings);
  // UTC on both sides keeps the day the same in any time zone, and days past the end of January
  // run on into February.
  const date = (day: number) => new Date(Date.UTC(2026, 0, 5 + day)).toISOString().slice(0, 10);
  const values = Array.from({ length: rows }, (_, i) => {
    // The starts spread over 30 days. With 8 rows, index 2 starts on day 8: its bar runs from 13
    // to 23 January, and its milestone is on the 24th, the day after.
    const start = Math.round((30 * i) / rows);
    return [date(start), date(start + 10), i % 2 ? "" : date(start + (i % 4 ? 11 : 5)), "", ""];
  });
  const series = values.map((_, i) => ({ id: `r${i + 1}`, name: `Work package ${i + 1}` }));
  return { ...plan, table: { ...plan.table, series, values } };
}

test.each([4, 8, 12, 16, 20])(
  "texts of a plan with %d activities keep off its bars and each other",
  (rows) => {
    paint(longPlan(rows));
    expect(texts("[data-qd-graphic-id^=gantt-row]").filter((text) => text?.startsWith("Work"))).toHaveLength(
      rows,
    );
    const boxOf = (element: Element) => {
      const { x, y, width, height } = element.getBoundingClientRect();
      // Letters fill only part of their line.
      return element.tagName === "text"
        ? { x, y: y + 0.2 * height, width, height: 0.6 * height }
        : { x, y, width, height };
    };
    const bars = [...svg.querySelectorAll("path[data-qd-graphic-id^=gantt-bar]")].map(boxOf);
    const labels = [
      ...svg.querySelectorAll(".pv-gantt-label text, text[data-qd-graphic-id^=gantt-bracket]"),
    ].map(boxOf);
    // With hardly any labels the check for overlaps would prove little, so a minimum is asked for
    // first.
    expect(labels.length).toBeGreaterThan(rows / 4);
    labels.forEach((label, i) => {
      // The slice compares a label with those after it, so a pair is tested once and a label isn't
      // tested against itself.
      expect([...bars, ...labels.slice(i + 1)].filter((other) => rectsOverlap(label, other))).toEqual([]);
    });
  },
);
