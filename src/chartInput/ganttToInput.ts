import type { ChartModel, Label } from "../kernel/model/chartModel";
import { addDays, parseIsoDate, toIsoDate } from "../kernel/values/dates";
import { ganttRowItems } from "../kernel/values/ganttItems";
import type { GanttActivityInput, GanttInput } from "./chartInputTypes";

/** Describes the plan in its present state, including everything that its user has changed. */
export function ganttToInput({ table, spec }: ChartModel): GanttInput {
  const { gantt, points } = spec;
  const activities = table.series.map(({ name }, row): GanttActivityInput => {
    const items = ganttRowItems(table, gantt, row);
    const bar = items.find(({ kind }) => kind === "bar");
    const milestone = items.find(({ kind }) => kind === "milestone");
    const progress = bar && gantt?.items?.[bar.key]?.progress;
    const isPlanned = bar && points?.[bar.key]?.fill === "transparent";
    return {
      name: name.trim() || `Activity ${row + 1}`,
      ...(bar && { start: toIsoDate(bar.start), end: toIsoDate(addDays(bar.end, -1)) }),
      ...(milestone && { milestone: toIsoDate(milestone.start) }),
      ...(progress !== undefined && { progress }),
      ...(isPlanned && { planned: true }),
    };
  });
  const { start, end } = gantt?.calendar ?? {};
  const shades = gantt?.shades?.map(({ from, to, label }) => ({
    from,
    to: dayBefore(to),
    ...labelText(label),
  }));
  const dateLines = gantt?.footer?.milestones?.map(({ date, label }) => ({ date, ...labelText(label) }));
  return {
    activities,
    calendar: { ...(start && { start }), ...(end && { end: dayBefore(end) }) },
    ...(shades?.length && { shades }),
    ...(dateLines?.length && { dateLines }),
  };
}

/** Charts store the first day after a period, inputs name the last one of it. "today" is a word in both. */
function dayBefore(date: string): string {
  const day = parseIsoDate(date);
  return day ? toIsoDate(addDays(day, -1)) : date;
}

function labelText(label: Label | undefined): { label?: string } {
  const parts = label?.template?.map((part) => (part.kind === "text" ? part.text : "")) ?? [];
  const text = label?.text ?? parts.join("");
  return text ? { label: text } : {};
}
