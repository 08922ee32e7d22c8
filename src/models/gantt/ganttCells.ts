import { type GanttSpec, type PointKey, pointKey, type Table } from "../../kernel/model/chartModel";
import { ganttColumnKinds } from "../../kernel/values/ganttItems";

/** Which text cells reach over the empty ones below them. */
interface GanttCellSpans {
  /** Rows of each cell that reaches over more than its own. */
  spans: ReadonlyMap<PointKey, number>;
  /** Cells under a span, which show nothing. */
  covered: ReadonlySet<PointKey>;
}

/** Spans as far as they can be drawn; a stored one may have grown too long for its surroundings. */
export function ganttCellSpans(table: Table, gantt: GanttSpec): GanttCellSpans {
  const spans = new Map<PointKey, number>();
  const covered = new Set<PointKey>();
  if (!gantt.cellSpans) return { spans, covered };
  ganttColumnKinds(table, gantt).forEach((kind, column) => {
    if (kind !== "text") return;
    table.series.forEach(({ id }, row) => {
      const key = pointKey(id, column);
      const stored = Math.floor(gantt.cellSpans?.[key] ?? 1);
      if (!(stored >= 2) || covered.has(key) || gantt.cellKinds?.[key]) return;
      const rows = Math.min(stored, maxGanttCellSpan(table, gantt, row, column));
      if (rows < 2) return;
      spans.set(key, rows);
      for (let below = 1; below < rows; below++) covered.add(pointKey(table.series[row + below].id, column));
    });
  });
  return { spans, covered };
}

/** How many rows a text cell can reach over, itself included: up to a separator or the next filled cell. */
export function maxGanttCellSpan(table: Table, gantt: GanttSpec, row: number, column: number): number {
  let end = row + 1;
  while (
    end < table.series.length &&
    !hasSeparatorAbove(gantt, table.series[end].id) &&
    isSpanFillerCell(table, gantt, end, column)
  ) {
    end += 1;
  }
  return end - row;
}

function isSpanFillerCell(table: Table, gantt: GanttSpec, row: number, column: number): boolean {
  const key = pointKey(table.series[row]?.id ?? "", column);
  return ganttCellText(table, row, column) === "" && !gantt.cellKinds?.[key];
}

export function hasSeparatorAbove(gantt: GanttSpec, rowId: string): boolean {
  return Boolean(gantt.calendar?.rowSeparators) || gantt.rows?.[rowId]?.separatorAbove === true;
}

export function ganttCellText(table: Table, row: number, column: number): string {
  return String(table.values[row]?.[column] ?? "").trim();
}

const CHECKED_VALUES = ["x", "✓", "1", "true", "yes"];

/** Whether a checkbox cell with this text is ticked. */
export function isCheckedValue(text: string): boolean {
  return CHECKED_VALUES.includes(text.trim().toLowerCase());
}

/** How much of a Harvey ball is filled: "1" to "4" count quarters, other numbers are percentages. */
export function harveyCellFraction(text: string): number {
  const [, digits, percent] = /^(.*?)(%?)$/s.exec(text.trim()) ?? [];
  const value = digits?.trim() ? Number(digits) : 0;
  if (!Number.isFinite(value)) return 0;
  const isQuarters = !percent && Number.isInteger(value) && value <= 4;
  return Math.min(1, Math.max(0, value / (isQuarters ? 4 : 100)));
}
