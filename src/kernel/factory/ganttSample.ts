import type { ChartModel, GanttCalendar, GanttSpec, Table } from "../model/chartModel";
import { addDays, parseIsoDate, toIsoDate } from "../values/dates";
import { defaultGanttCalendar, firstMondayFrom } from "../values/ganttItems";
import { ganttModel } from "./chartDefaults";

/** The plan that a new Gantt chart starts with, around today unless told otherwise. */
export function ganttSampleModel({ start, end }: GanttCalendar = defaultGanttCalendar()): ChartModel {
  const week = (number: number) => nthWeekStart(start, number);
  const launch = week(13);
  const span = (from: number, to: number) => [week(from), dayBefore(week(to)), ""];
  const rows: [name: string, cells: string[]][] = [
    ["Kickoff", span(1, 4)],
    ["Requirements", span(2, 6)],
    ["Design", span(4, 8)],
    ["Build", span(6, 11)],
    ["Test", span(9, 13)],
    ["Launch", ["", "", launch]],
  ];
  const table: Table = {
    corner: "Activity",
    categories: ["Start", "End", "Milestone"],
    series: rows.map(([name], i) => ({ id: `r${i + 1}`, name })),
    values: rows.map(([, cells]) => cells),
    textColumns: [0, 1, 2],
  };
  const gantt: GanttSpec = {
    columns: [{ kind: "start" }, { kind: "end" }, { kind: "milestone" }],
    // Around February, three months can end before the thirteenth week begins.
    calendar: { start, end: launch < end ? end : week(14) },
    inclusiveEnds: true,
    sample: true,
    rows: { r3: { separatorAbove: true }, r5: { separatorAbove: true } },
    shades: [{ id: "freeze", from: week(8), to: week(10), label: textLabel("Freeze") }],
    footer: { milestones: [{ id: "steering", date: week(7), label: textLabel("Steering committee") }] },
  };
  return ganttModel(gantt, table, {
    points: { "r2:0": { fill: "transparent", outline: { dash: [4, 3], width: 1.5 } } },
  });
}

/** Week 1 begins on the first Monday from the day on. */
export function nthWeekStart(day: string, week: number): string {
  return toIsoDate(addDays(firstMondayFrom(dateOf(day)), 7 * (week - 1)));
}

export function dayBefore(day: string): string {
  return toIsoDate(addDays(dateOf(day), -1));
}

function dateOf(day: string): Date {
  const date = parseIsoDate(day);
  if (!date) throw new Error(`"${day}" is no date; write it like 2026-01-05.`);
  return date;
}

function textLabel(text: string) {
  return { visible: true, template: [{ kind: "text" as const, text }] };
}
