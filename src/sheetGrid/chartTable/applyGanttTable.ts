import { samePlain } from "../../base/plainCopy";
import { ganttSampleModel } from "../../kernel/factory/ganttSample";
import {
  type Cell,
  type ChartModel,
  type ChartSpec,
  type DateText,
  type GanttColumn,
  type GanttColumnKind,
  type GanttSpec,
  pointKeySeriesId,
  type Table,
} from "../../kernel/model/chartModel";
import { patchSeriesSpec, setOrRemove } from "../../kernel/model/specOverrides";
import { parseGanttDate } from "../../kernel/values/dateInput";
import { addDays, toIsoDate } from "../../kernel/values/dates";
import {
  fitGanttCalendar,
  ganttColumnKinds,
  inferColumnKind,
  withRoomForMoved,
} from "../../kernel/values/ganttItems";
import type { TableMoves } from "../../kernel/values/tableMoves";
import { filterRecord, normalizeGanttSpec, toInclusiveEnd } from "../../models/gantt/gantt";
import { ganttCalendarRange } from "../../models/gantt/ganttCalendar";
import { allTextColumns, withSeparator } from "../../models/gantt/ganttEdits";
import { editedBeyondOneCell } from "./contentEdits";
import type { SheetTable } from "./readBack";

type PlanEdit = Pick<SheetTable, "footerDates" | "replacesContent">;

/**
 * Returns the table with its dates normalised, and brings the spec in line with it, in place. The settings of rows
 * and cells have followed the moves already.
 */
export function applyGanttTable(
  spec: ChartSpec,
  { table: previous, spec: oldSpec }: ChartModel,
  typed: Table,
  moves: TableMoves,
  { footerDates, replacesContent = editedBeyondOneCell(previous, typed, moves) }: PlanEdit,
): Table {
  if (spec.gantt) {
    spec.gantt.columns = footerDates ? [] : movedColumns(spec.gantt, previous, typed, moves, replacesContent);
    for (const id of orphanedPhases(oldSpec.gantt?.rows, previous, moves))
      spec.gantt.rows = withSeparator(spec.gantt.rows, id, true);
    setOrRemove(spec.gantt, "cellSpans", stretchedSpans(spec.gantt.cellSpans, previous, typed, moves));
  }
  const table = ganttTableFromSheet(spec.gantt, previous, typed);
  const formerNames = previous.series.map(({ name }) => name);
  // The colours told the former activities apart.
  if (replacesContent && !table.series.some(({ name }) => formerNames.includes(name)))
    for (const { id } of table.series) patchSeriesSpec(spec, id, { color: undefined });
  if (!spec.gantt) return table;
  const hasNewRows = table.series.length > previous.series.filter(({ id }) => moves.series(id)).length;
  const isSampleOver = spec.gantt.sample && (footerDates || replacesContent || hasNewRows);
  if (isSampleOver) {
    const sample = ganttSampleModel(spec.gantt.calendar).spec;
    spec.gantt = resetGanttSample(spec.gantt, sample.gantt ?? {}, table, footerDates);
    setOrRemove(spec, "points", withoutSampleLooks(spec.points, sample.points));
  }
  spec.gantt = normalizeGanttSpec(table, spec.gantt);
  const roomy = withRoomForMoved(table, spec.gantt, { table: previous, gantt: oldSpec.gantt });
  if (roomy !== spec.gantt) {
    spec.gantt = isSampleOver ? { ...roomy, calendar: fitGanttCalendar(table, spec.gantt) } : roomy;
  }
  return table;
}

/**
 * Columns keep their kinds when they are moved or renamed, so that end dates don't become milestones. Only in a pasted
 * plan, another header may mean other content.
 */
function movedColumns(
  gantt: GanttSpec,
  previous: Table,
  { categories, values }: Table,
  { category }: TableMoves,
  isPasted: boolean,
): GanttColumn[] {
  const before = new Map(
    ganttColumnKinds(previous, gantt).map((kind, column) => [
      category(column),
      { kind, header: previous.categories[column] },
    ]),
  );
  return categories.map((header, column) => {
    const old = before.get(column);
    const named = inferColumnKind(header);
    if (!old || (isPasted && header !== old.header && named !== "text")) return { kind: named };
    const texts = values.map((cells) => cells[column]).filter(Boolean);
    const holdsNoDates = texts.length > 0 && !texts.some((text) => parseGanttDate(text));
    return { kind: isPasted && header !== old.header && holdsNoDates ? "text" : old.kind };
  });
}

/** The rows that their phases begin with now that the first ones are deleted. */
function orphanedPhases(rows: GanttSpec["rows"], { series }: Table, moves: TableMoves): string[] {
  const isDeleted = ({ id }: { id: string }) => moves.series(id) === undefined;
  return series.flatMap((each, row) => {
    if (!isDeleted(each) || !rows?.[each.id]?.separatorAbove) return [];
    const next = series.slice(row + 1).find((later) => !isDeleted(later) || rows[later.id]?.separatorAbove);
    return (next && moves.series(next.id)) ?? [];
  });
}

/** A text that spans several rows is extended to the last of them. */
function stretchedSpans(
  spans: GanttSpec["cellSpans"],
  previous: Table,
  { series }: Table,
  moves: TableMoves,
): GanttSpec["cellSpans"] {
  const oldRows = new Map(previous.series.map(({ id }, row) => [moves.series(id), row]));
  const rows = new Map(series.map(({ id }, row) => [id, row]));
  const stretched = Object.entries(spans ?? {}).flatMap(([key, count]) => {
    const id = pointKeySeriesId(key);
    const [oldHead, head] = [oldRows.get(id) ?? 0, rows.get(id) ?? 0];
    const reached = Array.from({ length: count }, (_, i) => moves.row(oldHead + i) ?? head);
    const newCount = Math.max(...reached) - head + 1;
    return newCount > 1 ? [[key, newCount] as const] : [];
  });
  return stretched.length > 0 ? Object.fromEntries(stretched) : undefined;
}

function ganttTableFromSheet(gantt: GanttSpec | undefined, previous: Table, table: Table): Table {
  const kinds = ganttColumnKinds(table, gantt);
  const corner = table.corner ?? previous.corner;
  const { start, end } = ganttCalendarRange(gantt);
  const near = new Date((start.getTime() + end.getTime()) / 2);
  return {
    ...table,
    values: table.values.map((cells) =>
      cells.map((cell, i) => (kinds[i] === "text" ? cell : (typedDate(cell, kinds[i], near, gantt) ?? cell))),
    ),
    textColumns: allTextColumns(table),
    ...(corner !== undefined && { corner }),
  };
}

/** A bar that ends in a month or quarter covers its last day. */
function typedDate(cell: Cell, kind: GanttColumnKind, near: Date, gantt?: GanttSpec): DateText | null {
  const day = parseGanttDate(cell, { near });
  const lastDay = kind === "end" ? parseGanttDate(cell, { near, isEnd: true }) : day;
  if (!lastDay || lastDay === day) return day;
  return toIsoDate(toInclusiveEnd(gantt, addDays(new Date(lastDay), 1)));
}

/** The user's own plan doesn't inherit the sample's looks. What the user has added or changed stays. */
function resetGanttSample(
  { sample: _, ...gantt }: GanttSpec,
  sample: GanttSpec,
  table: Table,
  footerDates?: readonly DateText[],
): GanttSpec {
  const firstHeader = parseGanttDate(table.categories[0]);
  const dates = footerDates ?? (firstHeader ? [firstHeader] : []);
  const milestones = [
    ...dates.map((date, i) => ({ id: i === 0 ? "today" : `m${i + 1}`, date })),
    ...ownEntries(gantt.footer?.milestones, sample.footer?.milestones),
  ];
  const shades = ownEntries(gantt.shades, sample.shades);
  setOrRemove(gantt, "footer", milestones.length > 0 ? { milestones } : undefined);
  setOrRemove(gantt, "shades", shades.length > 0 ? shades : undefined);

  const rows = { ...withoutSampleLooks(gantt.rows, sample.rows) };
  for (const { id } of table.series.filter((_, row) => row === 2 || row === 4))
    rows[id] = { ...rows[id], separatorAbove: true };
  return { ...gantt, rows };
}

/** The entries that the user has added, renamed, moved or restyled. */
const ownEntries = <T>(entries: readonly T[] = [], sample: readonly T[] = []) =>
  entries.filter((entry) => !sample.some((each) => samePlain(each, entry)));

/** Compares the looks and not their keys, which change when a column is inserted. */
const withoutSampleLooks = <T>(looks: Record<string, T> | undefined, sample: Record<string, T> = {}) =>
  filterRecord(looks, (look) => !Object.values(sample).some((each) => samePlain(each, look)));
