// Deletes and nudges what is selected, and ticks checkboxes.

import { type GanttGraphicPart, graphicId } from "../../chart/graphicId";
import { type ChartModel, type DateText, pointKey } from "../../kernel/model/chartModel";
import { setOrRemove } from "../../kernel/model/specOverrides";
import { parseGanttDate } from "../../kernel/values/dateInput";
import { addDays, DAY_MS, parseDateOrToday, toIsoDate } from "../../kernel/values/dates";
import {
  ganttCellDate,
  ganttColumnKinds,
  ganttRowItems,
  pairedEndColumn,
  withRoomForMoved,
} from "../../kernel/values/ganttItems";
import { type CellSources, followCells, movePointSettings } from "../../models/gantt/cellSources";
import { ganttCellText, isCheckedValue } from "../../models/gantt/ganttCells";
import { withMonthName } from "../../models/gantt/ganttDates";
import { deleteGanttRow, type GanttEdit, setTableCell } from "../../models/gantt/ganttEdits";
import type { EditorCore } from "../core/editorCore";
import { captionText } from "../text/captionTexts";
import {
  commitGanttModel,
  ganttPartOf,
  onlySelectedGanttPart,
  rowIndexOf,
  selectAfterEdit,
} from "./editGantt";

/**
 * Parts that sit in a table cell: a row id in seriesId together with a column. The helpers below
 * find the row by that id when they run, because a row's index can shift while its id stays.
 */
type CellPart = Extract<GanttGraphicPart, { seriesId: string }>;

/**
 * deletePart has no case for these kinds. Filtering them out beforehand means that a selection
 * made up of them alone gives no deletion at all, instead of one that clears the selection and
 * changes nothing.
 */
const UNDELETABLE_PARTS: readonly GanttGraphicPart["part"][] = [
  "corner",
  "scale",
  "separators",
  "shadeLabel",
  "shadeEdge",
  "bracketEdge",
];

/** Returns the function that deletes the selected parts of a Gantt chart; nothing when none can be deleted. */
export function ganttDeletion({ selection, document }: EditorCore): (() => void) | undefined {
  // An id that is no Gantt part turns into an empty list, which flatMap drops, so mixed selections
  // are fine.
  const parts = selection.focused
    .flatMap(({ id }) => ganttPartOf(id) ?? [])
    .filter(({ part }) => !UNDELETABLE_PARTS.includes(part));
  if (parts.length === 0) return undefined;
  // The parts were collected above, so clearing the selection first doesn't lose them. All of them
  // go within a single document.edit.
  return () => {
    selection.clear();
    document.edit((draft) => {
      for (const part of parts) deletePart(draft, part);
    });
  };
}

/** Moves the selected bar, milestone, shade, bracket or date marker in time. Returns whether there was one. */
export function nudgeGanttItemDate(core: EditorCore, days: number): boolean {
  const part = onlySelectedGanttPart(core.selection);
  return part !== undefined && moveInTime(core, part, days);
}

/**
 * Changes the first or last day of a bar, or the day of a milestone, to one that was typed over the label that shows it.
 * Returns false for any other text.
 */
export function typeGanttDay(
  core: EditorCore,
  { seriesId, index }: { seriesId: string; index: number },
  side: "start" | "end",
  text: string,
): boolean {
  const { table, spec } = core.document.drawn;
  const row = rowIndexOf(table, seriesId);
  const item = ganttRowItems(table, spec.gantt, row).find(({ categoryIndex }) => categoryIndex === index);
  // A bar's end lies in a column of its own: with index 2 and endCategoryIndex 3, side "end" reads
  // column 3. Side "start", or an item without an end column, stays with index.
  const column = (side === "end" && item?.endCategoryIndex) || index;
  const date = ganttCellDate(table, row, column);
  if (!date) return false;
  const day = withMonthName(text, spec.gantt?.dateFormat);
  // The text is read twice, as the beginning and as the end of what it names. A full day gives the
  // same result both times, while a month gives its first and its last day and is refused below.
  const [first, last] = [false, true].map((isEnd) => parseGanttDate(day, { near: date, isEnd }));
  // A month or a quarter isn't a day.
  if (!first || first !== last) return false;
  // The part is passed as "ms" even for a bar, because columnsOf then yields this one column and
  // the other end stays put. The distance is in days: typing the 13th over the 10th of the same
  // month moves it by 3.
  return moveInTime(
    core,
    { kind: "gantt", part: "ms", seriesId, column },
    (Date.parse(first) - date.getTime()) / DAY_MS,
  );
}

function moveInTime(core: EditorCore, part: GanttGraphicPart, days: number): boolean {
  const { table, spec } = core.document.drawn;
  if (!spec.gantt) return false;
  // shiftDates writes in place, so it gets a copy. The drawn table and settings stay as they were,
  // serve below as the state before the move, and are untouched when nothing could be shifted.
  const chart = structuredClone({ table, gantt: spec.gantt });
  if (!shiftDates(chart, part, days)) return false;
  const gantt = withRoomForMoved(chart.table, chart.gantt, { table, gantt: spec.gantt });
  commitGanttModel(core, () => ({ table: chart.table, gantt }));
  return true;
}

/** The selected bar or milestone trades its cells, and its look, with those of the next row. */
export function nudgeGanttItemRow(core: EditorCore, delta: -1 | 1): boolean {
  const item = onlySelectedGanttPart(core.selection);
  if (item?.part !== "bar" && item?.part !== "ms") return false;
  const row = rowIndexOf(core.document.drawn.table, item.seriesId);
  const target = core.document.drawn.table.series[row + delta];
  // The check for row is needed besides the one for target: an unknown row has index -1, and with
  // delta 1 that would make row 0 a valid target.
  if (row < 0 || !target) return false;
  const [from, to] = [item.seriesId, target.id].map((id) => pointKey(id, item.column));
  // Each key maps to the key whose settings it takes over, so two crossed entries make a swap.
  // Only the item's first column is listed, as a bar's settings hang on its start cell.
  const sources: CellSources = new Map([
    [from, to],
    [to, from],
  ]);
  commitGanttModel(core, ({ table, gantt }) => {
    for (const column of columnsOf({ table, gantt }, item)) {
      // Both values are read before either is written. Otherwise the second write would put back
      // what the first had just stored, and both rows would show the same date.
      const [own, other] = [row, row + delta].map((each) => table.values[each]?.[column]);
      setTableCell(table, row, column, other);
      setTableCell(table, row + delta, column, own);
    }
    setOrRemove(gantt, "items", followCells(gantt.items, sources));
    return { sources };
  });
  // The item now lives in the neighbour's cells, so the selection follows it there and a repeated
  // nudge carries on from that row.
  selectAfterEdit(core, graphicId.ganttCell(item.part, target.id, item.column));
  return true;
}

/** Returns false for a cell that is no checkbox. */
export function toggleGanttCheckbox(core: EditorCore, { seriesId, column }: CellPart): boolean {
  if (core.document.drawn.spec.gantt?.cellKinds?.[pointKey(seriesId, column)] !== "checkbox") return false;
  commitGanttModel(core, ({ table }) => {
    const row = rowIndexOf(table, seriesId);
    // A checked cell is emptied and any other gets "x", so the state is kept as plain cell text.
    setTableCell(table, row, column, isCheckedValue(ganttCellText(table, row, column)) ? "" : "x");
    return { table };
  });
  return true;
}

/** Changes the model in place. */
function deletePart(model: ChartModel, part: GanttGraphicPart) {
  const { table, spec } = model;
  const { gantt } = spec;
  if (!gantt) return;
  switch (part.part) {
    case "bar":
    case "ms": {
      // The next item in these cells would else take over this one's form, colour and label.
      const sources: CellSources = new Map([[pointKey(part.seriesId, part.column), undefined]]);
      setOrRemove(gantt, "items", followCells(gantt.items, sources));
      movePointSettings(spec, sources);
      return emptyCells({ table, gantt }, part);
    }
    case "text":
      return emptyCells({ table, gantt }, part);
    case "colHead":
      // Only the heading text is emptied. The column stays, so the cells behind it keep their
      // column numbers and the keys built from them.
      table.categories.fill("", part.column, part.column + 1);
      return;
    case "scaleLabel":
      captionText(model, graphicId.gantt("scaleLabel", part.entityId))?.write("");
      return;
    case "span":
      delete gantt.cellSpans?.[pointKey(part.seriesId, part.column)];
      return;
    case "shade":
      return setOrRemove(gantt, "shades", without(gantt.shades, part.entityId));
    case "bracket":
      return setOrRemove(gantt, "brackets", without(gantt.brackets, part.entityId));
    case "footer":
    case "footerLabel": {
      const milestones = without(gantt.footer?.milestones, part.entityId);
      // When the last milestone goes, without gives undefined, and the whole footer is unset
      // instead of keeping an empty list.
      return setOrRemove(gantt, "footer", milestones && { milestones });
    }
    case "footerLine": {
      const milestone = withId(gantt.footer?.milestones, part.entityId);
      // The milestone itself stays in the list with its date and label; only its line is set to
      // null.
      if (milestone) milestone.line = null;
      return;
    }
    case "row": {
      // This is checked for each part anew, so with all of three rows selected two are deleted and
      // the third stays. The index is looked up by id each time too, as earlier deletions move the
      // rows up.
      if (table.series.length < 2) return;
      const rest = deleteGanttRow(table, gantt, rowIndexOf(table, part.entityId));
      // deleteGanttRow returns its result, which has to be put back into the model: the next part
      // of the same edit reads table and gantt from there.
      model.table = rest.table;
      spec.gantt = rest.gantt;
    }
  }
}

function emptyCells(chart: GanttEdit, part: CellPart) {
  const { table } = chart;
  for (const column of columnsOf(chart, part))
    if (column < table.categories.length) setTableCell(table, rowIndexOf(table, part.seriesId), column, "");
}

/** Changes the chart in place. Returns false where the part has no date. */
function shiftDates(chart: GanttEdit, part: GanttGraphicPart, days: number): boolean {
  const { table, gantt } = chart;
  // Gives undefined for a value that can't be read as a date. The word "today" is read as the
  // current day, so after a shift the cell holds a fixed date.
  const shifted = (day: unknown): DateText | undefined => {
    const date = parseDateOrToday(day);
    return date ? toIsoDate(addDays(date, days)) : undefined;
  };
  switch (part.part) {
    case "bar":
    case "ms": {
      const row = rowIndexOf(table, part.seriesId);
      const columns = columnsOf(chart, part);
      const dates = columns.map((column) => shifted(table.values[row]?.[column]));
      // The first column decides whether there is anything to move. A missing end date is skipped
      // in the loop and its cell is left alone. With both present, a bar from the 3rd to the 7th
      // shifted by 2 runs from the 5th to the 9th and keeps its length.
      if (!dates[0]) return false;
      for (const [i, column] of columns.entries()) if (dates[i]) setTableCell(table, row, column, dates[i]);
      return true;
    }
    case "shade":
    case "bracket": {
      const ranges = part.part === "shade" ? gantt.shades : gantt.brackets;
      const range = withId<{ id: string; from: DateText; to: DateText }>(ranges, part.entityId);
      const [from, to] = [shifted(range?.from), shifted(range?.to)];
      // Both ends must be dates, or neither is written, so a range never moves by one end only.
      if (!range || !from || !to) return false;
      Object.assign(range, { from, to });
      return true;
    }
    case "footer":
    case "footerLine": {
      const milestone = withId(gantt.footer?.milestones, part.entityId);
      const date = shifted(milestone?.date);
      if (!milestone || !date) return false;
      milestone.date = date;
      return true;
    }
    default:
      return false;
  }
}

/** A bar has its end column too. */
function columnsOf({ table, gantt }: GanttEdit, { part, column }: CellPart): number[] {
  // A bar without a paired end column is treated like a milestone. With its start in column 2 and
  // the end in 3, the result is [2, 3], start first, which shiftDates relies on.
  const end = part === "bar" ? pairedEndColumn(ganttColumnKinds(table, gantt), column) : undefined;
  return end === undefined ? [column] : [column, end];
}

/**
 * Returns the entry itself and not a copy, since callers change the model by writing to it.
 */
const withId = <T extends { id: string }>(entries: readonly T[] | undefined, id: string) =>
  entries?.find((each) => each.id === id);

/** Nothing when no entry is left. */
function without<T extends { id: string }>(entries: readonly T[] | undefined, id: string): T[] | undefined {
  const rest = entries?.filter((each) => each.id !== id);
  return rest?.length ? rest : undefined;
}
