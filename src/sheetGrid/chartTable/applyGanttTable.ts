import { samePlain } from "../../base/plainCopy";
import { ganttSampleModel } from "../../kernel/factory/ganttSample";
import {
  type ChartSpec,
  type DateText,
  type GanttSpec,
  pointKey,
  type Table,
} from "../../kernel/model/chartModel";
import { setOrRemove } from "../../kernel/model/specOverrides";
import { parseGanttDate } from "../../kernel/values/dateInput";
import { ganttColumnKinds, inferColumnKind } from "../../kernel/values/ganttItems";
import { type CellSources, followCells, movePointSettings } from "../../models/gantt/cellSources";
import { filterRecord, normalizeGanttSpec } from "../../models/gantt/gantt";
import { allTextColumns } from "../../models/gantt/ganttEdits";

/** Returns the table with its dates normalised, and brings the spec in line with it, in place. */
export function applyGanttTable(
  spec: ChartSpec,
  previous: Table,
  typed: Table,
  footerDates: readonly DateText[] | undefined,
): Table {
  if (footerDates && spec.gantt) spec.gantt.columns = [];
  else followMovedColumns(spec, previous, typed);
  const table = ganttTableFromSheet(spec.gantt, previous, typed);
  if (!spec.gantt) return table;
  if (spec.gantt.sample && (footerDates || editedBeyondOneCell(previous, table))) {
    const sample = ganttSampleModel().spec;
    spec.gantt = resetGanttSample(spec.gantt, sample.gantt ?? {}, table, footerDates);
    setOrRemove(spec, "points", withoutSampleLooks(spec.points, sample.points));
  }
  spec.gantt = normalizeGanttSpec(table, spec.gantt);
  return table;
}

/** After columns were inserted or deleted, the others keep their kinds and looks: end dates don't become milestones. */
function followMovedColumns(spec: ChartSpec, previous: Table, { categories }: Table): void {
  const { gantt } = spec;
  const origins = columnOrigins(previous.categories, categories);
  if (!gantt || !origins) return;
  const kinds = ganttColumnKinds(previous, gantt);
  gantt.columns = origins.map((origin, i) => ({
    kind: origin === undefined ? inferColumnKind(categories[i]) : kinds[origin],
  }));
  const length = Math.max(kinds.length, origins.length);
  const sources: CellSources = new Map(
    previous.series.flatMap(({ id }) =>
      Array.from({ length }, (_, i) => {
        const origin = origins[i];
        return [pointKey(id, i), origin === undefined ? undefined : pointKey(id, origin)] as const;
      }),
    ),
  );
  setOrRemove(gantt, "items", followCells(gantt.items, sources));
  setOrRemove(gantt, "cellSpans", followCells(gantt.cellSpans, sources));
  setOrRemove(gantt, "cellKinds", followCells(gantt.cellKinds, sources));
  movePointSettings(spec, sources);
}

/** Where each column stood before; nothing unless the headers differ by one inserted or deleted block. */
function columnOrigins(
  before: readonly string[],
  after: readonly string[],
): (number | undefined)[] | undefined {
  const added = after.length - before.length;
  const at = after.findIndex((header, i) => header !== before[i]);
  if (added === 0 || at < 0) return undefined;
  const origins = after.map((_, i) => (i < at ? i : i < at + added ? undefined : i - added));
  return origins.every((origin, i) => origin === undefined || before[origin] === after[i])
    ? origins
    : undefined;
}

function ganttTableFromSheet(gantt: GanttSpec | undefined, previous: Table, table: Table): Table {
  const kinds = ganttColumnKinds(table, gantt);
  const corner = table.corner ?? previous.corner;
  return {
    ...table,
    values: table.values.map((cells) =>
      cells.map((cell, i) => (kinds[i] === "text" ? cell : (parseGanttDate(cell) ?? cell))),
    ),
    textColumns: allTextColumns(table),
    ...(corner !== undefined && { corner }),
  };
}

function editedBeyondOneCell(previous: Table, table: Table): boolean {
  const [before, after] = [previous, table].map(({ categories, series, values }) => [
    ...categories,
    ...series.map(({ name }) => name),
    ...values.flat().map(String),
  ]);
  const same = before.filter((text, i) => text === after[i]).length;
  return Math.max(before.length, after.length) - same > 1;
}

/** The user's own plan doesn't inherit the sample's shade, milestone and separators. What the user has added stays. */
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
    ...addedEntries(gantt.footer?.milestones, sample.footer?.milestones),
  ];
  const shades = addedEntries(gantt.shades, sample.shades);
  setOrRemove(gantt, "footer", milestones.length > 0 ? { milestones } : undefined);
  setOrRemove(gantt, "shades", shades.length > 0 ? shades : undefined);

  const rows = { ...withoutSampleLooks(gantt.rows, sample.rows) };
  for (const { id } of table.series.filter((_, row) => row === 2 || row === 4))
    rows[id] = { ...rows[id], separatorAbove: true };
  return { ...gantt, rows };
}

const addedEntries = <T extends { id: string }>(entries: readonly T[] = [], sample: readonly T[] = []) =>
  entries.filter(({ id }) => !sample.some((each) => each.id === id));

/** Compares the looks and not their keys, which change when a column is inserted. */
const withoutSampleLooks = <T>(looks: Record<string, T> | undefined, sample: Record<string, T> = {}) =>
  filterRecord(looks, (look) => !Object.values(sample).some((each) => samePlain(each, look)));
