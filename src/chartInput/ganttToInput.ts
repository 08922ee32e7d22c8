import type { ChartModel, Label } from "../kernel/model/chartModel";
import { parseIsoDate, toIsoDate } from "../kernel/values/dates";
import { ganttRowItems } from "../kernel/values/ganttItems";
import { toInclusiveEnd } from "../models/gantt/gantt";
import type { GanttActivityInput, GanttInput } from "./chartInputTypes";

/** The plan as it stands now, after whatever its user has dragged and typed. */
export function ganttToInput({ table, spec }: ChartModel): GanttInput {
  const { gantt, points } = spec;
  const lastDay = (end: Date) => toIsoDate(toInclusiveEnd({ inclusiveEnds: true }, end));
  const activities = table.series.map(({ name }, row): GanttActivityInput => {
    const items = ganttRowItems(table, gantt, row);
    const bar = items.find(({ kind }) => kind === "bar");
    const milestone = items.find(({ kind }) => kind === "milestone");
    const progress = bar && gantt?.items?.[bar.key]?.progress;
    const isPlanned = bar && points?.[bar.key]?.fill === "transparent";
    return {
      name: name.trim() || `Activity ${row + 1}`,
      ...(bar && { start: toIsoDate(bar.start), end: lastDay(bar.end) }),
      ...(milestone && { milestone: toIsoDate(milestone.start) }),
      ...(progress !== undefined && { progress }),
      ...(isPlanned && { planned: true }),
    };
  });
  const { start, end } = gantt?.calendar ?? {};
  const shades = gantt?.shades?.map(({ from, to, label }) => {
    const dayAfter = parseIsoDate(to);
    return { from, to: dayAfter ? lastDay(dayAfter) : to, ...labelText(label) };
  });
  const dateLines = gantt?.footer?.milestones?.map(({ date, label }) => ({ date, ...labelText(label) }));
  return {
    activities,
    calendar: { ...(start && { start }), ...(end && { end }) },
    ...(shades?.length && { shades }),
    ...(dateLines?.length && { dateLines }),
  };
}

function labelText(label: Label | undefined): { label?: string } {
  const parts = label?.template?.map((part) => (part.kind === "text" ? part.text : "")) ?? [];
  const text = label?.text ?? parts.join("");
  return text ? { label: text } : {};
}
