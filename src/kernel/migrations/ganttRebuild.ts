import {
  type GanttColumnKind,
  type GanttItemStyle,
  type GanttScaleKind,
  type GanttSpec,
  type Label,
  type LabelPosition,
  type PointSpec,
  pointKey,
} from "../model/chartModel";
import { isEmptyRecord, patchPointSpec, withoutUnset } from "../model/specOverrides";
import { MONTHS_LONG, MONTHS_SHORT } from "../values/dateInput";
import { addDays, parseIsoDate, toIsoDate } from "../values/dates";
import {
  asCurrentSpec,
  type MigrationStep,
  type OldGantt,
  type OldGanttBar,
  type OldGanttMark,
  type OldGanttMilestone,
  type OldSpec,
} from "./oldModel";

/** Date lines and the today marker have line styles. */
export const dateLineStyles: MigrationStep = {
  run({ spec: { gantt } }) {
    for (const mark of gantt?.dateLines ?? []) {
      const { color, dashed } = mark;
      if (typeof color !== "string" && typeof dashed !== "boolean") continue;
      mark.line = { ...(typeof color === "string" && { color }), ...(dashed && { dash: [3, 3] }) };
      delete mark.color;
      delete mark.dashed;
    }
    const today = gantt?.today;
    if (typeof today?.color !== "string") return;
    today.line = { color: today.color };
    delete today.color;
  },
};

/** Labels of Gantt parts are placed as all labels are. */
export const labelPositions: MigrationStep = {
  run({ spec: { gantt } }) {
    if (!gantt) return;
    const { milestones = [], bands = [], dateLines = [], today } = gantt;
    for (const mark of [...milestones, ...bands, ...dateLines, ...(today ? [today] : [])]) moveAnchor(mark);
  },
};

const NEW_POSITIONS = new Map([
  ["bottom", "below"],
  ["top", "above"],
]);

function moveAnchor(mark: OldGanttMark | OldGanttMilestone) {
  const anchor = mark.labelAnchor;
  if (typeof anchor !== "string") return;
  // Milestones had the names of today already.
  const position = "rowId" in mark ? anchor : (NEW_POSITIONS.get(anchor) ?? anchor);
  mark.labelPosition = position as LabelPosition;
  delete mark.labelAnchor;
}

/** The rows over the plan follow from a calendar. */
export const headerToCalendar: MigrationStep = {
  run({ spec }) {
    const { gantt } = spec;
    if (!gantt || !isOldGantt(spec)) return;
    const scales = legacyGanttScales(gantt);
    gantt.startDate = toIsoDate(legacyGanttStartDate(gantt));
    gantt.scales = scales;
    const { months, years, showWeekNumbers, showMonthRow, showYearRow, headerOrder, header, ...kept } = gantt;
    const baseWeeks = gantt.autoGrowth?.baseWeeks;
    if (typeof baseWeeks === "number") kept.autoGrowth = { baseWeeks };
    else delete kept.autoGrowth;
    spec.gantt = kept;
  },
};

function isOldGantt({ type, gantt }: OldSpec): boolean {
  return type === "gantt" && !!gantt && !gantt.columns;
}

/** The stored day, or the first day of the month and year that the old header began with. */
export function legacyGanttStartDate({ startDate, months, years }: OldGantt): Date {
  const stored = parseIsoDate(startDate);
  if (stored) return stored;
  const year = years?.[0]?.name?.trim() ?? "";
  const month = months?.[0]?.name?.trim().toLowerCase();
  const index = [MONTHS_LONG, MONTHS_SHORT]
    .map((names) => names.findIndex((name) => name.toLowerCase() === month))
    .find((found) => found >= 0);
  const start = new Date(0);
  start.setUTCFullYear(/^\d{4}$/.test(year) ? Number(year) : new Date().getUTCFullYear(), index ?? 0, 1);
  return start;
}

type Scales = Record<GanttScaleKind, { show: boolean; format: string }>;

const DEFAULT_SCALES: Readonly<Scales> = {
  year: { show: false, format: "yyyy" },
  quarter: { show: false, format: "Qn" },
  month: { show: true, format: "MMM" },
  week: { show: true, format: "n" },
  day: { show: false, format: "d" },
};

function legacyGanttScales(gantt: OldGantt): Scales {
  const { scales, header } = gantt;
  const scale = (kind: GanttScaleKind, oldShow?: boolean) => {
    const { show, format } = DEFAULT_SCALES[kind];
    const stored = scales?.[kind];
    if (stored) return { show: !!stored.show, format: stored.format || format };
    return { show: scales ? show : (oldShow ?? show), format };
  };
  return {
    year: scale("year", header?.showYear ?? gantt.showYearRow),
    quarter: scale("quarter"),
    month: scale("month", header?.showMonth ?? gantt.showMonthRow),
    week: scale("week", (header?.showWeek ?? true) && (gantt.showWeekNumbers ?? true)),
    day: scale("day"),
  };
}

/** Bars and milestones are dates in the table, with a column for each bar and milestone of a row. */
export const rowsToTable: MigrationStep = {
  applies: ({ spec }) => isOldGantt(spec),
  run(model) {
    const { spec } = model;
    const { gantt } = spec;
    if (!gantt) return;
    const start = legacyGanttStartDate(gantt);
    const day = (week: number) => toIsoDate(addDays(start, Math.round((Number(week) || 0) * 7)));
    const rows = gantt.rows ?? [];
    const milestonesOf = (rowId: string) =>
      (gantt.milestones ?? []).filter((milestone) => milestone.rowId === rowId);
    const barSlots = Math.max(1, ...rows.map(({ bars }) => bars?.length ?? 0));
    const milestoneSlots = Math.max(1, ...rows.map(({ id }) => milestonesOf(id).length));
    const columns = [
      ...slots(barSlots).flatMap((slot) => [column("start", "Start", slot), column("end", "End", slot)]),
      ...slots(milestoneSlots).map((slot) => column("milestone", "Milestone", slot)),
    ];

    const items: Record<string, GanttItemStyle> = {};
    const put = (rowId: string, index: number, point: PointSpec, item: GanttItemStyle) => {
      const key = pointKey(rowId, index);
      patchPointSpec(asCurrentSpec(spec), key, point);
      if (!isEmptyRecord(item)) items[key] = item;
    };
    const values = rows.map(({ id, name, bars }) => {
      const cells = columns.map(() => "");
      bars?.forEach((bar, i) => {
        cells[2 * i] = day(bar.start);
        cells[2 * i + 1] = day(bar.start + bar.len);
        put(id, 2 * i, barLook(bar, name), barItem(bar));
      });
      milestonesOf(id).forEach((milestone, i) => {
        const index = 2 * barSlots + i;
        cells[index] = day(milestone.week);
        put(id, index, milestoneLook(milestone), milestoneItem(milestone));
      });
      return cells;
    });

    model.table = {
      corner: gantt.phaseLabel || "Activity",
      categories: columns.map(({ header }) => header),
      series: rows.map(({ id, name }) => ({ id, name })),
      values,
      textColumns: columns.map((_, i) => i),
    };
    spec.gantt = {
      columns: columns.map(({ kind }) => ({ kind })),
      calendar: {
        start: toIsoDate(start),
        end: day(Number(gantt.weeks) > 0 ? Number(gantt.weeks) : 12),
        scales: legacyGanttScales(gantt),
        ...(gantt.gridLines?.visible === false && { separators: { primary: null, secondary: null } }),
      },
      ...(!isEmptyRecord(items) && { items }),
      ...surroundings(gantt, day),
      ...(typeof gantt.labelColWidthPx === "number" && { labelColumnPx: gantt.labelColWidthPx }),
    };
  },
};

const slots = (count: number) => Array.from({ length: count }, (_, i) => i + 1);

function column(kind: GanttColumnKind, name: string, slot: number) {
  return { kind, header: slot === 1 ? name : `${name} ${slot}` };
}

function barLook({ color, outline, showLabel, label }: OldGanttBar, rowName: string): PointSpec {
  return withoutUnset<PointSpec>({
    fill: color || undefined,
    outline,
    label: showLabel ? textLabel(label || rowName) : undefined,
  });
}

function barItem({ form, progressPct }: OldGanttBar): GanttItemStyle {
  return {
    ...(form === "arrow" && { form: "chevron" }),
    ...(Number(progressPct) > 0 && { progress: progressPct }),
  };
}

function milestoneLook({ color, name, labelPosition }: OldGanttMilestone): PointSpec {
  return withoutUnset<PointSpec>({
    fill: color || undefined,
    label: name ? textLabel(name, labelPosition) : undefined,
  });
}

function milestoneItem({ shape }: OldGanttMilestone): GanttItemStyle {
  if (!shape) return {};
  return { marker: shape === "triangle" || shape === "circle" ? shape : "diamond" };
}

/** Shaded ranges, and the dates marked under the plan. */
function surroundings(gantt: OldGantt, day: (week: number) => string): Pick<GanttSpec, "shades" | "footer"> {
  const label = (mark: OldGanttMark) => mark.label && { label: textLabel(mark.label, mark.labelPosition) };
  const shades = (gantt.bands ?? []).map((band, i) => ({
    id: band.id ?? `shade-${i}`,
    from: day(band.start),
    to: day(band.end),
    ...(band.color && { fill: band.color }),
    ...label(band),
  }));
  const dateLine = (id: string, date: string, mark: OldGanttMark) => ({
    id,
    date,
    marker: "none" as const,
    ...(mark.line && { line: mark.line }),
    ...label(mark),
  });
  const milestones = [
    ...(gantt.dateLines ?? []).map((mark, i) => dateLine(mark.id ?? `date-${i}`, day(mark.week), mark)),
    ...(gantt.today ? [dateLine("today", "today", gantt.today)] : []),
    ...(gantt.reviewMarks ?? []).map(({ id, week, label }) => ({
      id,
      date: day(week),
      line: null,
      ...(label && { label: textLabel(label) }),
    })),
  ];
  return { ...(shades.length > 0 && { shades }), ...(milestones.length > 0 && { footer: { milestones } }) };
}

function textLabel(text: string, position?: LabelPosition): Label {
  return { visible: true, template: [{ kind: "text", text }], ...(position && { position }) };
}
