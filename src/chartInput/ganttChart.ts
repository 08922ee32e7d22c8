import { isCompactGantt } from "../chart/gantt/ganttLayoutTypes";
import { ganttLayoutForModel } from "../chart/gantt/layoutGantt";
import { buildRenderModel } from "../chart/layout/buildRenderModel";
import type { ChartStyleRules } from "../deck/style/chartRules";
import { ganttModel } from "../kernel/factory/chartDefaults";
import {
  type Cell,
  type ChartModel,
  type GanttSpec,
  type Label,
  type PointSpec,
  pointKey,
  type Table,
} from "../kernel/model/chartModel";
import { patchSeriesSpec } from "../kernel/model/specOverrides";
import { parseGanttDate } from "../kernel/values/dateInput";
import { addDays, parseDateOrToday, toIsoDate } from "../kernel/values/dates";
import {
  defaultGanttCalendar,
  fitGanttCalendar,
  ganttColumnKinds,
  inferColumnKind,
} from "../kernel/values/ganttItems";
import type { ChartArgsResult } from "./chartArgsResult";
import type { ChartInputTable, GanttChartInput, GanttInput } from "./chartInputTypes";
import { paletteOrder } from "./chartStyleRules";
import { applyCaptions } from "./customChart";
import type { ChartFrame } from "./frameRules";

export function ganttChartModel(
  input: GanttChartInput,
  rules: ChartStyleRules,
  frame?: ChartFrame,
): ChartArgsResult {
  const { gantt, table } = input;
  const model = gantt ? ganttFromActivities(gantt) : ganttFromTable(table);
  const colors = paletteOrder(rules);
  if (colors.length > 0) {
    model.table.series.forEach(({ id }, i) => {
      patchSeriesSpec(model.spec, id, { color: colors[i % colors.length] });
    });
  }
  applyCaptions(model.spec, input);
  return { ...model, notes: frame ? crowdingNotes(model, frame) : [], facts: [] };
}

function crowdingNotes({ table, spec }: ChartModel, { w: width, h: height }: ChartFrame): string[] {
  const plan = ganttLayoutForModel(buildRenderModel(table, spec, { width, height }));
  if (!plan || !isCompactGantt(plan.layout)) return [];
  return [
    `${table.series.length} activities are too many for a plan of this height: it shows no names. Make it higher, or split it over two slides.`,
  ];
}

function ganttFromActivities({ activities, calendar, shades, dateLines }: GanttInput): ChartModel {
  const rows = activities.map((activity, i) => ({ id: `a${i + 1}`, activity }));
  const table: Table = {
    corner: "Activity",
    categories: ["Start", "End", "Milestone"],
    series: rows.map(({ id, activity }) => ({ id, name: activity.name })),
    values: activities.map(({ start, end, milestone }) => [start, end, milestone].map(dayCell)),
    textColumns: [0, 1, 2],
  };
  const gantt: GanttSpec = {
    columns: [{ kind: "start" }, { kind: "end" }, { kind: "milestone" }],
    inclusiveEnds: true,
  };
  const items = rows.flatMap(({ id, activity: { progress } }) =>
    progress === undefined ? [] : [[pointKey(id, 0), { progress }]],
  );
  if (items.length > 0) gantt.items = Object.fromEntries(items);
  if (shades?.length) {
    gantt.shades = shades.map(({ from, to, label }, i) => {
      // "today" stays a word, which moves with the days.
      const end = (to !== "today" && dayAfter(to)) || to;
      return { id: `shade${i + 1}`, from, to: end, ...textLabel(label) };
    });
  }
  if (dateLines?.length) {
    const milestones = dateLines.map(({ date, label }, i) => ({
      id: `dateline${i + 1}`,
      date,
      marker: "none" as const,
      ...textLabel(label),
    }));
    gantt.footer = { milestones };
  }
  const fitted = fitGanttCalendar(table, { ...gantt, calendar: defaultGanttCalendar() });
  gantt.calendar = {
    ...fitted,
    start: dayCell(calendar?.start) || fitted.start,
    end: dayAfter(calendar?.end) ?? fitted.end,
  };

  const planned = rows.filter(({ activity }) => activity.planned);
  const dashed = (): PointSpec => ({ fill: "transparent", outline: { dash: [4, 3], width: 1.5 } });
  const points = Object.fromEntries(planned.map(({ id }) => [pointKey(id, 0), dashed()]));
  return ganttModel(gantt, table, planned.length > 0 ? { points } : {});
}

function ganttFromTable(input: ChartInputTable | undefined): ChartModel {
  const { categories, series, values } = input ?? { categories: [], series: [], values: [] };
  const table: Table = {
    corner: "Activity",
    categories: [...categories],
    series: series.map(({ name }, i) => ({ id: `a${i + 1}`, name })),
    values: values.map((row) =>
      row.map(
        (cell, i): Cell => parseGanttDate(cell, { isEnd: inferColumnKind(categories[i]) === "end" }) ?? cell,
      ),
    ),
    textColumns: categories.map((_, i) => i),
  };
  const gantt: GanttSpec = {
    columns: ganttColumnKinds(table).map((kind) => ({ kind })),
    calendar: defaultGanttCalendar(),
    inclusiveEnds: true,
  };
  return ganttModel({ ...gantt, calendar: fitGanttCalendar(table, gantt) }, table);
}

/** Bars stand on fixed days, so "today" becomes the day on which the chart is made. */
function dayCell(date: string | undefined): string {
  const day = parseDateOrToday(date);
  return day ? toIsoDate(day) : "";
}

/** Inputs name the last day of a period, charts the first one after it. */
function dayAfter(date: string | undefined): string | undefined {
  const last = parseDateOrToday(date);
  return last ? toIsoDate(addDays(last, 1)) : undefined;
}

function textLabel(text: string | undefined): { label?: Label } {
  return text ? { label: { visible: true, template: [{ kind: "text", text }] } } : {};
}
