/*
 * Draws four Gantt charts, one figure each: three plans written out here and a smaller sample from
 * the kernel. Each plan function supplies column headings, rows of cells and Gantt settings, and
 * `plan` turns them into a chart model. Rows get ids by position, `r1`, `r2` and so on, and the
 * settings refer to rows by these ids. Inserting or moving a row therefore means renumbering the
 * keys in the settings.
 */
import { ganttSampleModel } from "../../src/kernel/factory/ganttSample";
import type { ChartModel, GanttSpec } from "../../src/kernel/model/chartModel";
import { injectStyle } from "../../src/ui/style/injectStyle";
import { chartFigure } from "../chartFigure";

const CSS = `
body { margin: 0; background: #f5f6f8; }
#host { display: grid; gap: 20px; width: max-content; margin: 0 auto; padding: 28px 32px 48px; }
figure { margin: 0; padding: 24px; background: #fff; border: 1px solid #e2e5ea; border-radius: 8px; }
figure > svg { display: block; }
`;

/**
 * Returns a new object on each call, so a caller can spread it and add a field, as the summer
 * shade does with `position`.
 */
const text = (content: string) => ({ visible: true, template: [{ kind: "text" as const, text: content }] });

/** Plans as they stand in decks. Bars, milestones, shades and brackets can be dragged. */
export function show(host: HTMLElement) {
  injectStyle("gallery-gantt", CSS);
  const size = { width: 1040, height: 460 };
  for (const plan of [programme(), sprints(), longPlan()]) {
    chartFigure(host.appendChild(document.createElement("figure")), size)(plan);
  }
  chartFigure(host.appendChild(document.createElement("figure")), { width: 620, height: 300 })(
    ganttSampleModel(),
  );
}

/** Half a year with owners, status and steering committees. */
function programme(): ChartModel {
  // Keys such as `r4:3` join a row id and a column index that counts from 0 without the row name.
  // Column 3 is Owner, and the span of 3 at `r4` covers the blank owners of `r5` and `r6`, so
  // "Plant managers" stands for three rows.
  return plan(
    ["Start", "End", "Milestone", "Owner", "Status", "Signed off"],
    [
      ["Diagnosis", "2026-01-12", "2026-02-06", "", "Strategy office", "100%", "x"],
      ["Customer interviews", "2026-01-19", "2026-02-13", "", "", "100%", "x"],
      ["Target operating model", "2026-02-02", "2026-03-13", "2026-03-13", "Operations and finance", "3", ""],
      ["Pilot in two plants", "2026-03-02", "2026-04-24", "", "Plant managers", "2", ""],
      ["Roll-out wave 1", "2026-04-20", "2026-06-05", "", "", "1", ""],
      ["Roll-out wave 2", "2026-05-18", "2026-07-17", "", "", "0", ""],
      ["Handover to the line", "", "", "2026-06-29", "Programme office", "0", ""],
    ],
    {
      columns: ["start", "end", "milestone", "text", "text", "text"].map((kind) => ({
        kind,
      })) as GanttSpec["columns"],
      calendar: { start: "2026-01-01", end: "2026-07-01" },
      inclusiveEnds: true,
      dateFormat: "d MMM",
      rows: {
        r2: { indent: 1 },
        r3: { separatorAbove: true },
        r5: { separatorAbove: true },
        r7: { shade: "#f1f5f9" },
      },
      items: {
        "r1:0": { progress: 100 },
        "r2:0": { progress: 100 },
        "r3:0": { progress: 60 },
        "r6:0": { form: "dashed" },
      },
      cellSpans: { "r1:3": 2, "r4:3": 3 },
      cellKinds: Object.fromEntries(
        ["r1", "r2", "r3", "r4", "r5", "r6", "r7"].flatMap((id) => [
          [`${id}:4`, "harvey"],
          [`${id}:5`, "checkbox"],
        ]),
      ),
      shades: [{ id: "closing", from: "2026-03-30", to: "2026-04-11", label: text("Year-end closing") }],
      footer: {
        milestones: [
          { id: "s1", date: "2026-02-16", label: text("Steering committee") },
          { id: "s2", date: "2026-04-14", label: text("Decision on the roll-out") },
          { id: "s3", date: "2026-06-15", marker: "diamond", label: text("Board") },
        ],
      },
    },
    {
      title: { text: "Both waves are live before the summer break" },
      footnote: { text: "Source: programme office" },
    },
  );
}

/** Seven weeks by day, without weekends. */
function sprints(): ChartModel {
  // The item and point settings skip `r4`, the row with two pairs of dates; the other four rows
  // get chevrons labelled with their duration. The calendar runs 49 days from Monday 2026-03-02,
  // which makes the seven weeks of the title.
  return plan(
    ["Start", "End", "Start 2", "End 2"],
    [
      ["Discovery", "2026-03-02", "2026-03-06", "", ""],
      ["Sprint 1", "2026-03-09", "2026-03-20", "", ""],
      ["Sprint 2", "2026-03-23", "2026-04-03", "", ""],
      ["Testing with customers", "2026-03-18", "2026-03-24", "2026-04-01", "2026-04-08"],
      ["Release", "2026-04-06", "2026-04-17", "", ""],
    ],
    {
      calendar: {
        start: "2026-03-02",
        end: "2026-04-20",
        weekends: "hidden",
        scales: { week: { format: "cw" } },
      },
      inclusiveEnds: true,
      dateFormat: "EEE d MMM",
      items: Object.fromEntries(["r1:0", "r2:0", "r3:0", "r5:0"].map((key) => [key, { form: "chevron" }])),
      brackets: [{ id: "build", from: "2026-03-09", to: "2026-04-04", label: text("Build") }],
    },
    {
      title: { text: "From discovery to release in seven weeks" },
      points: Object.fromEntries(
        ["r1:0", "r2:0", "r3:0", "r5:0"].map((key) => [
          key,
          { label: { visible: true, template: [{ kind: "duration" }] } },
        ]),
      ),
    },
  );
}

/** A year and a half at a glance. */
function longPlan(): ChartModel {
  const rows = Array.from({ length: 14 }, (_, i) => {
    // Months count from 0 and may pass 11, which `Date.UTC` carries into the next year; it drops
    // the fraction. Index 0 starts on 2025-09-01. Index 13 gets month 26.2, taken as 26, and day
    // 9, so it starts on 2027-03-09. The remainder keeps days between 1 and 27, which exist in
    // every month.
    const start = new Date(Date.UTC(2025, 8 + i * 1.4, 1 + ((i * 11) % 27)));
    // Lengths lie between 60 and 149 days: index 1 gets 60 + 37 = 97. Adding whole days in UTC
    // stays at midnight, so the first ten characters of the ISO string are the date.
    const end = new Date(start.getTime() + (60 + ((i * 37) % 90)) * 86_400_000);
    return [`Work package ${i + 1}`, start.toISOString().slice(0, 10), end.toISOString().slice(0, 10)];
  });
  return plan(["Start", "End"], rows, {
    calendar: { start: "2025-10-01", end: "2027-04-01", rowSeparators: { color: "#cbd5e1", width: 0.75 } },
    shades: [
      { id: "a", from: "2026-07-01", to: "2026-09-01", label: { ...text("Summer"), position: "above" } },
    ],
  });
}

function plan(
  categories: string[],
  rows: string[][],
  gantt: GanttSpec,
  settings: Partial<ChartModel["spec"]> = {},
): ChartModel {
  const shown = { visible: true };
  // `slice(1)` drops the row name, so value 0 lines up with category 0. `settings` is spread last
  // and replaces whole fields of the spec, such as `labels`, instead of merging into them.
  return {
    table: {
      corner: "Workstream",
      categories,
      textColumns: [...categories.keys()],
      series: rows.map(([name], i) => ({ id: `r${i + 1}`, name })),
      values: rows.map((cells) => cells.slice(1)),
    },
    spec: {
      version: "2.0.0",
      type: "gantt",
      data: { kind: "embedded" },
      axes: { x: { labels: shown } },
      labels: { categories: shown, points: shown },
      gantt,
      ...settings,
    },
  };
}
