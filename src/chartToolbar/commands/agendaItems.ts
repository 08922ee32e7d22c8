// Edits of an agenda's items. Each returns a new model, or the same one when nothing changes.
import { clamp } from "../../base/clamp";
import { samePlain } from "../../base/plainCopy";
import type { Point, Rect } from "../../base/rect";
import { type GraphicId, parseGraphicId } from "../../chart/graphicId";
import type {
  AgendaLevel,
  AgendaSpec,
  Cell,
  ChartModel,
  Table,
  TableSeries,
} from "../../kernel/model/chartModel";
import { isEmptyRecord, setOrRemove } from "../../kernel/model/specOverrides";
import { agendaColumns, inferAgendaColumn } from "../../kernel/values/agendaColumns";
import { agendaLevel } from "../../models/agenda/agendaModel";
import { agendaNumberLabels } from "../../models/agenda/agendaNumbers";
import { filterRecord } from "../../models/gantt/gantt";
import { allTextColumns } from "../../models/gantt/ganttEdits";

export interface InsertedAgendaItem {
  model: ChartModel;
  id: string;
}

/**
 * The level helpers need no more than this, so `shiftAgendaLevel` can pass them its half-changed
 * copy.
 */
type Levels = Pick<AgendaSpec, "levels">;

/**
 * An item joined with its cells, so that moving or removing a row can't put the two lists of the
 * table out of step.
 */
interface Row {
  series: TableSeries;
  cells: Cell[];
}

const MAX_LEVEL = 3;

/** Puts the model together again, and keeps the settings of items in step with the items that remain. */
function rebuildAgenda(old: ChartModel, table: Table, settings: AgendaSpec): ChartModel {
  const ids = itemIds(table);
  const kept = new Set(ids);
  const isKept = (_: unknown, id: string) => kept.has(id);
  const agenda = { ...settings };
  // Links stay as an empty record when none remain, while span and labels are removed.
  if (agenda.links) agenda.links = filterRecord(agenda.links, isKept) ?? {};
  setOrRemove(agenda, "span", filterRecord(agenda.span, isKept));
  setOrRemove(agenda, "labels", filterRecord(agenda.labels, isKept));

  const oldIds = itemIds(old.table);
  // When the first item goes and its sub-items stay, they move up one level together. Without A,
  // "A -a --x B" becomes "a -x B"; limiting the levels alone would make `x` no longer a sub-item
  // of `a` in longer outlines with gaps.
  const orphans = new Set(kept.has(oldIds[0]) ? [] : agendaBlockIds(old, oldIds[0]));
  const wantedLevel = (id: string) => agendaLevel(settings, id) - (orphans.has(id) ? 1 : 0);
  setOrRemove(agenda, "levels", normalizeAgendaLevels(ids, wantedLevel));
  // Needs the new levels from the step before: an item that has just become a sub-item must lose
  // its highlight.
  const highlight = agenda.highlight?.filter((id) => kept.has(id) && agendaLevel(agenda, id) === 1);
  setOrRemove(agenda, "highlight", highlight?.length ? highlight : undefined);

  const spec = { ...old.spec, agenda };
  // Only ids that were items before and are gone now lose their drawn label settings; entries
  // under other keys stay.
  const removed = new Set(oldIds.filter((id) => !kept.has(id)));
  if (removed.size > 0 && spec.labels?.items) {
    // Copied first, because `spec` is a shallow copy and still shares this object with the old
    // model.
    spec.labels = { ...spec.labels };
    setOrRemove(
      spec.labels,
      "items",
      filterRecord(spec.labels.items, (_, id) => !removed.has(id)),
    );
  }
  return { table: { ...table, textColumns: allTextColumns(table) }, spec };
}

function insertAgendaItem(model: ChartModel, index: number, name = "", level = 1): InsertedAgendaItem {
  const agenda = agendaWithColumns(model);
  const rows = rowsOf(model.table);
  const id = freeItemId(new Set(itemIds(model.table)));
  // `rowsOf` gives a new array, so the splice doesn't reach the model. An index out of range is
  // clamped to the start or the end.
  rows.splice(clamp(index, 0, rows.length), 0, {
    series: { id, name },
    cells: model.table.categories.map(() => ""),
  });
  // Only the wanted level: `rebuildAgenda` lowers it where the item before isn't deep enough, so a
  // first item ends at level 1.
  const levels = { ...agenda.levels, [id]: asLevel(level) };
  return { model: rebuildAgenda(model, withRows(model.table, rows), { ...agenda, levels }), id };
}

/** Inserts before the item's first sub-item if it has one, else at its level; without an item, at the end. */
export function insertAgendaItemAfter(
  model: ChartModel,
  id: string | undefined,
  name = "",
): InsertedAgendaItem {
  const ids = itemIds(model.table);
  if (id === undefined || !ids.includes(id)) return insertAgendaItem(model, ids.length, name);
  // The block counts the item itself, so more than 1 means sub-items. After A in "A -a B" the new
  // item goes to index 1 at level 2, which keeps `a` under A.
  const hasSubItems = agendaBlockIds(model, id).length > 1;
  const level = agendaLevel(agendaWithColumns(model), id) + (hasSubItems ? 1 : 0);
  return insertAgendaItem(model, ids.indexOf(id) + 1, name, level);
}

export function insertChapterAfterItem(model: ChartModel, id: string, name = ""): InsertedAgendaItem {
  const ids = itemIds(model.table);
  const agenda = agendaWithColumns(model);
  const index = ids.indexOf(id);
  // Looks for the chapter first, so a sub-item works as well. In "A -a -b B", `a` leads to A at 0,
  // whose block ends at 3, where the new chapter goes. An unknown id means the end of the list.
  const end = index < 0 ? ids.length : agendaBlockEnd(ids, agenda, agendaChapterHead(ids, agenda, index));
  return insertAgendaItem(model, end, name);
}

/** An agenda never loses its last item. */
export function removeAgendaItems(
  model: ChartModel,
  ids: readonly string[],
  { withSubItems = true } = {},
): ChartModel {
  // A set, because the blocks overlap when an item and its sub-item are both given.
  const removed = new Set(withSubItems ? ids.flatMap((id) => agendaBlockIds(model, id)) : ids);
  const rows = rowsOf(model.table).filter(({ series }) => !removed.has(series.id));
  // Either everything would go, which isn't allowed, or none of the ids was found.
  if (rows.length === 0 || rows.length === model.table.series.length) return model;
  return rebuildWithRows(model, rows);
}

/** An agenda that follows the deck keeps its highlighted chapters. */
export function deletableAgendaItemIds(model: ChartModel, ids: readonly string[]): string[] {
  const agenda = agendaWithColumns(model);
  const isKept = (id: string) => agenda.highlight?.includes(id) && agendaLevel(agenda, id) === 1;
  return ids.filter((id) => agenda.source !== "deck" || !isKept(id));
}

/**
 * The place of the block of the item at `from` when it is dropped before `target`. `to` counts the items without the
 * block, `slot` counts all. A block is never put before deeper items, which would become its sub-items.
 */
export function agendaDropSlot(
  model: ChartModel,
  from: number,
  target: number,
): { to: number; slot: number } {
  const ids = itemIds(model.table);
  // An index outside the list has no block to move, so it is returned as it came.
  if (!(from in ids)) return { to: from, slot: from };
  const agenda = agendaWithColumns(model);
  const size = agendaBlockEnd(ids, agenda, from) - from;
  const others = ids.toSpliced(from, size);
  // The end of the list is a legal place, and so is one before an item that isn't deeper than the
  // moved one.
  const isLegal = (at: number) =>
    at === others.length ||
    (at in others && agendaLevel(agenda, others[at]) <= agendaLevel(agenda, ids[from]));
  const dropped = clamp(target, 0, ids.length);
  // Turns a place in the full list into one without the block. With a block of 2 at index 1,
  // target 4 becomes 2, and a target inside the block becomes 1, its own place.
  const wanted = dropped <= from ? dropped : Math.max(from, dropped - size);
  let to: number | undefined;
  // Searches outwards from the wanted place, trying the later one first at equal distance. It must
  // end, since the end of the list is legal.
  for (let distance = 0; to === undefined; distance++)
    to = [wanted + distance, wanted - distance].find(isLegal);
  // Behind the old place the block's own rows count again: `to` 2 for a block of 2 from index 0
  // gives slot 4.
  return { to, slot: to <= from ? to : to + size };
}

/** Moves the item with its sub-items; `to` counts the items without them. */
export function moveAgendaItem(model: ChartModel, from: number, to: number): ChartModel {
  const rows = rowsOf(model.table);
  if (!(from in rows)) return model;
  const block = rows.splice(from, agendaBlockIds(model, rows[from].series.id).length);
  // Checked after the block is taken out, so `rows.length` is the last valid place.
  if (!Number.isInteger(to) || to < 0 || to > rows.length) return model;
  // `agendaDropSlot` expects a place in the full list, so a move down adds the block: from 0 to 1
  // with a block of 2 asks for target 3.
  const legal = agendaDropSlot(model, from, to <= from ? to : to + block.length).to;
  return legal === from ? model : rebuildWithRows(model, rows.toSpliced(legal, 0, ...block));
}

/** Indents or outdents the items, each with its sub-items. */
export function shiftAgendaLevel(model: ChartModel, shifted: readonly string[], delta: 1 | -1): ChartModel {
  const ids = itemIds(model.table);
  const agenda = agendaWithColumns(model);
  const levels = { ...agenda.levels };
  // Reads the copy that the loop changes, so each item sees the shifts made above it. Indenting B
  // and C in "A B C" works in one go, whatever order `shifted` has.
  const levelOf = (id: string) => agendaLevel({ levels }, id);
  ids.forEach((id, index) => {
    if (!shifted.includes(id)) return;
    const block = ids.slice(index, agendaBlockEnd(ids, { levels }, index));
    // An item may be only one level deeper than the one before it, the first can't be indented,
    // and no item of the block may pass level 3. If one fails, the whole block stays.
    const canIndent =
      index > 0 && levelOf(id) <= levelOf(ids[index - 1]) && block.every((each) => levelOf(each) < MAX_LEVEL);
    if (delta > 0 ? !canIndent : levelOf(id) === 1) return;
    for (const each of block) {
      const level = asLevel(levelOf(each) + delta);
      // Level 1 is stored as no entry, which keeps the comparison below exact.
      setOrRemove(levels, each, level > 1 ? level : undefined);
    }
  });
  return samePlain(levels, agenda.levels ?? {})
    ? model
    : rebuildAgenda(model, model.table, { ...agenda, levels });
}

/** Makes the numbering custom; the other items keep the numbers that they show. */
export function setAgendaNumber(model: ChartModel, id: string, text: string): ChartModel {
  const ids = itemIds(model.table);
  if (!ids.includes(id)) return model;
  const agenda = agendaWithColumns(model);
  const numbering = agenda.numbering === "none" ? "padded" : agenda.numbering;
  const shown = agendaNumberLabels(ids, { ...agenda, numbering }).map((label, row) => [ids[row], label]);
  // With custom numbering the stored labels are kept; otherwise every number shown now is written
  // down first, so the switch changes none of them. The new text comes last and wins.
  const labels = { ...(numbering === "custom" ? agenda.labels : Object.fromEntries(shown)), [id]: text };
  return rebuildAgenda(model, model.table, { ...agenda, numbering: "custom", labels });
}

export function renameAgendaItem(model: ChartModel, id: string, name: string): ChartModel {
  return changeRow(model, id, (row) => ({ ...row, series: { ...row.series, name } }));
}

export function setAgendaCellValue(model: ChartModel, id: string, column: number, text: string): ChartModel {
  const { categories } = model.table;
  // A column without a header would be a cell outside the table.
  if (!(column in categories)) return model;
  // A row may have fewer cells than there are columns; the gaps are filled with empty text.
  return changeRow(model, id, (row) => ({
    ...row,
    cells: categories.map((_, index) => (index === column ? text : (row.cells[index] ?? ""))),
  }));
}

/** Takes over a table from the datasheet. Items are recognised by their names first, so that settings follow them. */
export function mergeAgendaTable(model: ChartModel, incoming: Table): ChartModel {
  const current = model.table;
  // Equal names are paired in order, the first with the first, so duplicates don't share one id.
  const namesakes = matchInOrder(incoming.series, current.series, ({ name }) => name);
  const namesakeIds = namesakes.map((index) => current.series[index]?.id);
  const taken = new Set(namesakeIds);
  const take = (id: string) => {
    taken.add(id);
    return id;
  };
  // A second pass, because names in later rows must claim their ids before an earlier row can take
  // one by id alone. An id already taken gives undefined here and is replaced below.
  const knownIds = incoming.series.map(
    ({ id }, row) => namesakeIds[row] ?? (taken.has(id) ? undefined : take(id)),
  );
  // A new id also avoids the ids of items that are about to disappear, or the new item would
  // inherit their settings.
  const series = incoming.series.map(({ name }, row) => ({
    id: knownIds[row] ?? take(freeItemId(new Set([...taken, ...itemIds(current)]))),
    name,
  }));

  const { categories } = incoming;
  // The table takes its shape from the headers: numbers become text, missing cells become empty
  // and surplus cells are dropped.
  const values = series.map((_, row) =>
    categories.map((_header, at) => String(incoming.values[row]?.[at] ?? "")),
  );
  const table = {
    categories: [...categories],
    series,
    values,
    corner: incoming.corner ?? current.corner ?? "Item",
  };
  const agenda = agendaWithColumns(model);
  // Headers match without regard to case or outer spaces, and a matched column keeps its role
  // wherever it has moved. Without a match the index is −1, so the role is inferred from the
  // header.
  const roles = matchInOrder(categories, current.categories, (header) => header.trim().toLowerCase()).map(
    (index, column) => agenda.columns[index] ?? inferAgendaColumn(categories[column]),
  );
  return rebuildAgenda(model, table, { ...agenda, columns: agendaColumns(table, { columns: roles }) });
}

export function agendaHideOthersState(model: ChartModel, id: string): { enabled: boolean; on: boolean } {
  const head = chapterIdOf(model, id);
  if (head === undefined) return { enabled: false, on: false };
  const { highlight = [], hideOthers = false } = agendaWithColumns(model);
  const on = highlight.length > 0 && hideOthers;
  // Hiding can be switched off from any item. It can be switched on when nothing is highlighted,
  // or from an item in a highlighted chapter.
  return { enabled: on || highlight.length === 0 || highlight.includes(head), on };
}

export function toggleAgendaHideOthers(model: ChartModel, id: string): ChartModel {
  const { enabled, on } = agendaHideOthersState(model, id);
  const head = chapterIdOf(model, id);
  if (!enabled || head === undefined) return model;
  const agenda = agendaWithColumns(model);
  setOrRemove(agenda, "hideOthers", on ? undefined : true);
  // Hiding needs a highlight, so the item's own chapter gets one. Switching off leaves the
  // highlight in place.
  if (!agenda.highlight?.length) agenda.highlight = [head];
  return rebuildAgenda(model, model.table, agenda);
}

/** The item and its sub-items. */
export function agendaBlockIds({ table, spec }: ChartModel, id: string): string[] {
  const ids = itemIds(table);
  const index = ids.indexOf(id);
  // An unknown id is given back alone, so callers needn't check for it first.
  return index < 0 ? [id] : ids.slice(index, agendaBlockEnd(ids, spec.agenda ?? {}, index));
}

/** The index after the item's last sub-item. */
function agendaBlockEnd(ids: readonly string[], agenda: Levels, index: number): number {
  const level = agendaLevel(agenda, ids[index]);
  // Sub-items are the deeper items that follow without a break. In "A -a --x B" the block of A
  // ends at 3, and so does that of `a`.
  const end = ids.findIndex((id, at) => at > index && agendaLevel(agenda, id) <= level);
  return end < 0 ? ids.length : end;
}

function agendaChapterHead(ids: readonly string[], agenda: Levels, index: number): number {
  // The nearest item at level 1, at or before the index; without one the first item stands in.
  return Math.max(
    0,
    ids.findLastIndex((id, at) => at <= index && agendaLevel(agenda, id) === 1),
  );
}

/** The item that a drawn name, number or cell belongs to. */
export function agendaItemIdOf(id: GraphicId): string | undefined {
  const part = parseGraphicId(id);
  // Separators belong to no single item.
  return part?.kind === "agenda" && part.part !== "separators" ? part.seriesId : undefined;
}

/** Before or after the nearest of the rectangles, of which there is at least one. */
export function agendaDropIndex(rects: readonly Rect[], point: Point, axis: "x" | "y"): number {
  const centres = rects.map(({ x, y, width, height }) => ({ x: x + width / 2, y: y + height / 2 }));
  const distances = centres.map(({ x, y }) => Math.hypot(point.x - x, point.y - y));
  // Of equally near rectangles the first is taken.
  const nearest = distances.indexOf(Math.min(...distances));
  return point[axis] < centres[nearest][axis] ? nearest : nearest + 1;
}

/** A copy of the settings, with one role for each column of the table. */
function agendaWithColumns({ table, spec }: ChartModel) {
  const agenda: AgendaSpec = spec.agenda ?? { source: "manual" };
  // The copy is shallow: levels, labels and highlight are still the model's own objects, so
  // callers must replace them and not change them in place.
  return { ...agenda, columns: agendaColumns(table, agenda) };
}

const itemIds = (table: Table) => table.series.map(({ id }) => id);

const asLevel = (level: number): AgendaLevel => (level >= MAX_LEVEL ? MAX_LEVEL : level === 2 ? 2 : 1);

/** No item is more than one level deeper than the one before it. */
function normalizeAgendaLevels(ids: readonly string[], wanted: (id: string) => number): AgendaSpec["levels"] {
  const levels: Record<string, AgendaLevel> = {};
  let previous = 0;
  for (const id of ids) {
    // `previous` is the level actually given, not the wanted one, and starts at 0, so the first
    // item always gets 1. Wanted levels 3, 3, 3 become 1, 2, 3.
    const level = asLevel(Math.min(wanted(id), previous + 1));
    if (level > 1) levels[id] = level;
    previous = level;
  }
  return isEmptyRecord(levels) ? undefined : levels;
}

/**
 * Fills gaps: with `i1` and `i3` taken the result is `i2`.
 */
function freeItemId(taken: ReadonlySet<string>): string {
  let number = 1;
  while (taken.has(`i${number}`)) number++;
  return `i${number}`;
}

function chapterIdOf(model: ChartModel, id: string): string | undefined {
  const ids = itemIds(model.table);
  const index = ids.indexOf(id);
  return index < 0 ? undefined : ids[agendaChapterHead(ids, model.spec.agenda ?? {}, index)];
}

function rowsOf({ series, values }: Table): Row[] {
  // Items beyond the end of the values get an empty row.
  return series.map((each, row) => ({ series: each, cells: values[row] ?? [] }));
}

function withRows(table: Table, rows: readonly Row[]): Table {
  return { ...table, series: rows.map(({ series }) => series), values: rows.map(({ cells }) => cells) };
}

function rebuildWithRows(model: ChartModel, rows: readonly Row[]): ChartModel {
  return rebuildAgenda(model, withRows(model.table, rows), agendaWithColumns(model));
}

function changeRow(model: ChartModel, id: string, change: (row: Row) => Row): ChartModel {
  const rows = rowsOf(model.table);
  const index = itemIds(model.table).indexOf(id);
  // `with` copies the list, so the model stays unchanged; an unknown id returns the same model.
  return index < 0 ? model : rebuildWithRows(model, rows.with(index, change(rows[index])));
}

/** For each entry, the index of the first unused candidate with the same key; −1 without one. */
function matchInOrder<T>(
  entries: readonly T[],
  candidates: readonly T[],
  keyOf: (entry: T) => string,
): number[] {
  const free: (string | undefined)[] = candidates.map(keyOf);
  return entries.map((entry) => {
    const index = free.indexOf(keyOf(entry));
    // A used candidate becomes undefined, which equals no key. With two candidates "x", three
    // entries "x" get 0, 1 and −1.
    if (index >= 0) free[index] = undefined;
    return index;
  });
}
