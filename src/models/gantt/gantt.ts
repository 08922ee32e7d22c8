// The rules of Gantt plans. Each series of the table is a row, and its cells hold the dates: `ganttItems` reads bars
// and milestones off them, `spec.gantt` has the rest. This file keeps the settings in line with the table,
// `ganttEdits.ts` changes both, `ganttCalendar.ts` turns days into px. `chart/gantt` draws them.

import {
  type GanttCellKind,
  type GanttSpec,
  type PointKey,
  pointKeyIndex,
  pointKeySeriesId,
  type Table,
} from "../../kernel/model/chartModel";
import { isEmptyRecord, setOrRemove } from "../../kernel/model/specOverrides";
import { addDays, toIsoDate } from "../../kernel/values/dates";
import { defaultGanttCalendar, ganttColumnKinds, hasInclusiveEnds } from "../../kernel/values/ganttItems";
import { ganttCalendarRange } from "./ganttCalendar";

/** The day that stands in an end cell or a text, of the first day after an item. */
export function toInclusiveEnd(gantt: GanttSpec | undefined, end: Date): Date {
  return hasInclusiveEnds(gantt) ? addDays(end, -1) : end;
}

/**
 * Removes settings of deleted rows and cells after any change of table or settings. Returns the same object if nothing
 * has to change.
 */
export function normalizeGanttSpec(table: Table, stored?: GanttSpec): GanttSpec {
  const gantt = stored ?? { columns: [], calendar: defaultGanttCalendar() };
  const rowIds = new Set(table.series.map(({ id }) => id));
  const kinds = ganttColumnKinds(table, gantt);
  const kindAt = (key: PointKey) =>
    rowIds.has(pointKeySeriesId(key)) ? kinds[pointKeyIndex(key)] : undefined;
  const isTextCell = (key: PointKey) => kindAt(key) === "text";

  const next: GanttSpec = { ...gantt };
  if (kinds.length !== gantt.columns?.length || kinds.some((kind, i) => kind !== gantt.columns?.[i]?.kind)) {
    next.columns = kinds.map((kind) => ({ kind }));
  }
  const range = ganttCalendarRange(gantt);
  const [start, end] = [toIsoDate(range.start), toIsoDate(range.end)];
  if (start !== gantt.calendar?.start || end !== gantt.calendar.end) {
    next.calendar = { ...gantt.calendar, start, end };
  }
  setOrRemove(
    next,
    "items",
    filterRecord(gantt.items, (_, key) => (kindAt(key) ?? "text") !== "text"),
  );
  setOrRemove(
    next,
    "rows",
    filterRecord(gantt.rows, (_, rowId) => rowIds.has(rowId)),
  );
  setOrRemove(
    next,
    "cellSpans",
    filterRecord(gantt.cellSpans, (rows, key) => isTextCell(key) && Number.isFinite(rows) && rows >= 2),
  );
  setOrRemove(
    next,
    "cellKinds",
    filterRecord(gantt.cellKinds, (kind, key) => isTextCell(key) && CELL_KINDS.includes(kind)),
  );
  if (gantt.brackets?.some(({ row }) => row !== undefined && !rowIds.has(row))) {
    const brackets = gantt.brackets.filter(({ row }) => row === undefined || rowIds.has(row));
    setOrRemove(next, "brackets", brackets.length > 0 ? brackets : undefined);
  }
  return stored && isSameRecord(stored, next) ? stored : next;
}

/** The entries that pass, as the same record when all do; nothing when none is left. */
export function filterRecord<T>(
  record: Record<string, T> | undefined,
  passes: (value: T, key: string) => boolean,
): Record<string, T> | undefined {
  if (isEmptyRecord(record)) return undefined;
  const entries = Object.entries(record ?? {});
  const kept = entries.filter(([key, value]) => passes(value, key));
  if (kept.length === entries.length) return record;
  return kept.length > 0 ? Object.fromEntries(kept) : undefined;
}

const CELL_KINDS: readonly GanttCellKind[] = ["checkbox", "harvey"];

function isSameRecord(a: GanttSpec, b: GanttSpec): boolean {
  const keys = Object.keys({ ...a, ...b }) as (keyof GanttSpec)[];
  return keys.every((key) => a[key] === b[key]);
}
