/*
 * Turns a press on a Gantt drawing into edits of the chart's table and settings. A press is first
 * matched to a part, which gives a starter; calling the starter captures the state at the grab and
 * returns a move, which is then called with the total offset at each step. Bars and milestones are
 * written to table cells, while dividers, the calendar, shades, brackets and footer markers go to
 * the settings. Both objects are changed in place. Starting a copy already writes to them, so a
 * snapshot for undoing has to be taken before the starter is called.
 */
import { clamp } from "../../base/clamp";
import type { GanttSpec, PointKey, Table } from "../../kernel/model/chartModel";
import { pointKey } from "../../kernel/model/chartModel";
import { setOrRemove } from "../../kernel/model/specOverrides";
import { addDays, parseDateOrToday, toIsoDate } from "../../kernel/values/dates";
import { type GanttItem, ganttCellDate, ganttItems } from "../../kernel/values/ganttItems";
import { type CellSources, followCells } from "../../models/gantt/cellSources";
import { normalizeGanttSpec, toInclusiveEnd } from "../../models/gantt/gantt";
import {
  type DateRange,
  earlierDate,
  type GanttSnapUnit,
  laterDate,
  MIN_CALENDAR_DAYS,
} from "../../models/gantt/ganttCalendar";
import {
  addGanttBarColumns,
  addGanttColumn,
  emptyBarColumns,
  emptyMilestoneColumn,
  type GanttEdit,
  setTableCell,
} from "../../models/gantt/ganttEdits";
import { GRAPHIC_ID_ATTRIBUTE, parseGraphicId } from "../graphicId";
import { GANTT_PADDING, ganttRowCenter } from "./ganttLayoutTypes";
import type { GanttChart } from "./layoutGantt";

/** How far a part was dragged since it was taken hold of. */
export interface DragOffset {
  /**
   * Moves in time use `days`; only the column divider reads `dx`, and only bars and milestones
   * read `dy`, to choose a row.
   */
  days: number;
  dx: number;
  dy: number;
}

/**
 * Writes what dragging a part this far gives into the table and settings of the chart. Every step is computed
 * from where the drag began.
 */
export type GanttMove = (offset: DragOffset) => MovedPart;

/** The dates that a part now has, and what its move means for settings that are kept by cell. */
export interface MovedPart extends Partial<DateRange> {
  /**
   * Maps a cell's key to the key of the cell whose settings it takes over. Only moves of bars and
   * milestones give it.
   */
  sources?: CellSources;
}

/**
 * A month counts as a fixed 30 days, whatever the calendar month.
 */
const SNAP_DAYS: Readonly<Record<GanttSnapUnit, number>> = { day: 1, week: 7, month: 30 };

/**
 * Rounds to whole units: 10 days by week give round(1.43) * 7 = 7, and 45 days by month give 60.
 * Halves round upwards, so -45 days by month give -30.
 */
export const snapDays = (days: number, unit: GanttSnapUnit) =>
  Math.round(days / SNAP_DAYS[unit]) * SNAP_DAYS[unit];

/**
 * Returns the drag of the pressed element, or undefined for parts that can't be dragged. Nothing changes before the
 * result is called. With `copies`, a bar or milestone stays and a copy of it moves.
 */
export function ganttDragTarget(
  pressed: Element,
  chart: GanttChart,
  copies = false,
): (() => GanttMove) | undefined {
  const { table, gantt } = chart;
  const edge = pressed.closest("[data-gantt-edge]");
  // Edges come first because an edge can carry a graphic id as well, which would otherwise move
  // the whole bar.
  if (edge) {
    const side = edge.getAttribute("data-gantt-edge");
    if (side === "col") return () => moveDivider(chart);
    const item = findItem(table, gantt, edge.getAttribute("data-gantt-id"));
    return item?.kind === "bar" ? () => moveBarEnd(chart, item, side === "l" ? "start" : "end") : undefined;
  }

  const part = parseGraphicId(
    pressed.closest(`[${GRAPHIC_ID_ATTRIBUTE}]`)?.getAttribute(GRAPHIC_ID_ATTRIBUTE) ?? "",
  );
  if (part?.kind !== "gantt") return undefined;
  switch (part.part) {
    case "bar":
    case "ms": {
      const item = findItem(table, gantt, pointKey(part.seriesId, part.column));
      // The copy is made when the drag starts, not on the press, so a mere press adds no cells.
      // The original's key is passed along to give the copy its look.
      return item && (() => moveGanttItem(chart, copies ? copyItem(chart, item) : item, item.key));
    }
    case "horizon":
      return () => moveHorizon(chart, part.edge === "start" ? "start" : "end");
    case "shade":
      return moveRange(gantt, "shades", part.entityId);
    case "shadeEdge":
      return moveRange(gantt, "shades", part.entityId, part.edge === "start" ? "start" : "end");
    case "bracket":
      return moveRange(gantt, "brackets", part.entityId);
    case "bracketEdge":
      // Brackets call their left edge "l" where shades say "start"; any other value moves the end.
      return moveRange(gantt, "brackets", part.entityId, part.edge === "l" ? "start" : "end");
    case "footer":
    case "footerLine":
      return moveFooterMilestone(chart, part.entityId);
    default:
      return undefined;
  }
}

/** Brings the settings in line with the table, in the same object. */
export function normalizeInPlace({ table, gantt }: GanttChart) {
  replaceFields(gantt, normalizeGanttSpec(table, gantt));
}

/** Keeps the chart as it is now; the result puts it back. */
export function rememberChart({ table, gantt }: GanttChart): () => void {
  // A deep clone, as moves write into nested cells that a shallow copy would share.
  const before = structuredClone({ table, gantt });
  return () => {
    replaceFields(table, before.table);
    replaceFields(gantt, before.gantt);
  };
}

/** Others hold the same object, so it changes from within. */
function replaceFields<T extends object>(target: T, source: T) {
  if (target === source) return;
  // Object.assign alone would leave behind settings that the source no longer has.
  for (const key of Object.keys(target) as (keyof T)[]) if (!(key in source)) delete target[key];
  Object.assign(target, source);
}

const findItem = (table: Table, gantt: GanttSpec, key: string | null) =>
  ganttItems(table, gantt).find((item) => item.key === key);

const MIN_LABEL_COLUMN_PX = 60;

function moveDivider({ gantt, layout }: GanttChart): GanttMove {
  const { labelWidth, timelineRight } = layout;
  return ({ dx }) => {
    const widest = timelineRight - 2 * GANTT_PADDING;
    // `labelWidth` is the width at the grab, so offsets don't add up: from 120, a `dx` of -80
    // gives 40, which is raised to 60.
    gantt.labelColumnPx = clamp(Math.round(labelWidth + dx), MIN_LABEL_COLUMN_PX, widest);
    return {};
  };
}

/** A range moved as a whole or by one end, which stops before the other. */
function shiftRange({ start, end }: DateRange, days: number, edge?: "start" | "end", minDays = 1): DateRange {
  // A start dragged 10 days on from March 1, with the end on March 5, stops at March 4 when
  // `minDays` is 1.
  if (edge === "start") return { start: earlierDate(addDays(start, days), addDays(end, -minDays)), end };
  if (edge === "end") return { start, end: laterDate(addDays(end, days), addDays(start, minDays)) };
  return { start: addDays(start, days), end: addDays(end, days) };
}

function moveHorizon({ gantt, layout }: GanttChart, edge: "start" | "end"): GanttMove {
  return ({ days }) => {
    const next = shiftRange(layout.calendar, days, edge, MIN_CALENDAR_DAYS);
    gantt.calendar = { ...gantt.calendar, start: toIsoDate(next.start), end: toIsoDate(next.end) };
    // The calendar's end lies just after its last day, so an end of July 1 is reported as June 30.
    return edge === "start" ? { start: next.start } : { start: addDays(next.end, -1) };
  };
}

function moveBarEnd({ table, gantt }: GanttChart, item: GanttItem, edge: "start" | "end"): GanttMove {
  return ({ days }) => {
    const next = shiftRange(item, days, edge);
    const { seriesIndex, categoryIndex, endCategoryIndex = categoryIndex } = item;
    setTableCell(table, seriesIndex, categoryIndex, toIsoDate(next.start));
    setTableCell(table, seriesIndex, endCategoryIndex, toIsoDate(toInclusiveEnd(gantt, next.end)));
    return next;
  };
}

/**
 * Moves an item along its row or onto another one, with which it trades its cells. It looks like the item at
 * `lookKey`: itself, or the one that it is a copy of.
 */
function moveGanttItem({ table, gantt, layout }: GanttChart, item: GanttItem, lookKey: PointKey): GanttMove {
  const { seriesIndex: home, categoryIndex, endCategoryIndex } = item;
  const columns = endCategoryIndex === undefined ? [categoryIndex] : [categoryIndex, endCategoryIndex];
  // Dates are taken from the cells rather than from `item.end`, so they can be shifted and written
  // back without converting the end.
  const dates = columns.map((column) => ganttCellDate(table, home, column) ?? item.start);
  // Taken after a copy has been written, so it holds the copy's cells too.
  const before = table.values.map((cells) => columns.map((column) => cells[column] ?? ""));
  const looks = gantt.items;
  return ({ days, dy }) => {
    const row = nearestRow(layout, ganttRowCenter(layout, home) + dy);
    // Every row is rewritten from the snapshot at each step. Dragged from row 0 to row 2, the item
    // leaves row 2's old cells in row 0; moving on to row 1 restores row 2 and trades with row 1
    // instead.
    before.forEach((_, each) => {
      const cells =
        each === row
          ? dates.map((date) => toIsoDate(addDays(date, days)))
          : before[each === home ? row : each];
      for (const [i, column] of columns.entries()) setTableCell(table, each, column, cells[i]);
    });
    const target = pointKey(table.series[row].id, categoryIndex);
    // The order matters when the item stays in its row: both keys are then equal and the later
    // entry wins, so a copy still takes its look from `lookKey`.
    const sources: CellSources = new Map([
      [item.key, target],
      [target, lookKey],
    ]);
    // Starts from the looks at the grab, since following the cells again from an already moved
    // result would trade them twice.
    setOrRemove(gantt, "items", followCells(looks, sources));
    const { start, end } = shiftRange(item, days);
    return item.kind === "bar" ? { start, end, sources } : { start, sources };
  };
}

function nearestRow(layout: GanttChart["layout"], y: number): number {
  // Beyond the first or last row the nearest one is kept, and a tie goes to the upper row: with
  // centres at 10, 30 and 50, a y of 40 gives row 1.
  const distances = layout.rowOffsets.map((_, row) => Math.abs(ganttRowCenter(layout, row) - y));
  return distances.indexOf(Math.min(...distances));
}

/** Puts a copy into free columns of the same row, or into new ones. */
function copyItem(chart: GanttChart, item: GanttItem): GanttItem {
  const { table, gantt } = chart;
  const { seriesIndex: row, seriesId } = item;
  // Edits arrive as a table and settings of their own; their fields are copied into the chart's
  // objects, which the move and other holders go on using.
  const write = (edit: GanttEdit) => {
    replaceFields(table, edit.table);
    replaceFields(gantt, edit.gantt);
  };
  const copyTo = (column: number, endColumn?: number): GanttItem => {
    setTableCell(table, row, column, toIsoDate(item.start));
    if (endColumn !== undefined) {
      setTableCell(table, row, endColumn, toIsoDate(toInclusiveEnd(gantt, item.end)));
    }
    return { ...item, key: pointKey(seriesId, column), categoryIndex: column, endCategoryIndex: endColumn };
  };

  if (item.kind === "bar") {
    const free = emptyBarColumns(table, gantt, row);
    if (free) return copyTo(free.startColumn, free.endColumn);
    const edit = addGanttBarColumns(table, gantt);
    write(edit);
    return copyTo(edit.startColumn, edit.endColumn);
  }
  const free = emptyMilestoneColumn(table, gantt, row);
  // Compared with undefined because column 0 is a valid free column.
  if (free === undefined) write(addGanttColumn(table, gantt, "milestone"));
  // The length is read after the write, so it counts the added column, which is expected to be the
  // last.
  return copyTo(free ?? table.categories.length - 1);
}

function moveRange(
  gantt: GanttSpec,
  list: "shades" | "brackets",
  id: string,
  edge?: "start" | "end",
): (() => GanttMove) | undefined {
  const range = gantt[list]?.find((each) => each.id === id);
  const start = parseDateOrToday(range?.from);
  const end = parseDateOrToday(range?.to);
  // A range with an unknown id or an unreadable date can't be dragged.
  if (!start || !end) return undefined;
  return () =>
    ({ days }) => {
      const next = shiftRange({ start, end }, days, edge);
      // Both ends are written even if one was dragged, and `to` is stored without the conversion
      // that bar ends get.
      const dates = { from: toIsoDate(next.start), to: toIsoDate(next.end) };
      if (list === "shades") gantt.shades = patchEntry(gantt.shades, id, dates);
      else gantt.brackets = patchEntry(gantt.brackets, id, dates);
      return next;
    };
}

function moveFooterMilestone({ gantt, layout }: GanttChart, id: string): (() => GanttMove) | undefined {
  const milestone = gantt.footer?.milestones?.find((each) => each.id === id);
  if (!milestone) return undefined;
  // A marker whose date can't be read starts from the first day of the calendar.
  const start = parseDateOrToday(milestone.date) ?? layout.calendar.start;
  return () =>
    ({ days }) => {
      const date = addDays(start, days);
      const milestones = patchEntry(gantt.footer?.milestones, id, { date: toIsoDate(date) });
      gantt.footer = { ...gantt.footer, milestones };
      return { start: date };
    };
}

/**
 * Builds a new list with a new object for the matching entry; the others are kept as they are. An
 * unknown id changes no entry, and a missing list gives an empty one.
 */
function patchEntry<T extends { id: string }>(list: T[] | undefined, id: string, patch: Partial<T>): T[] {
  return (list ?? []).map((entry) => (entry.id === id ? { ...entry, ...patch } : entry));
}
