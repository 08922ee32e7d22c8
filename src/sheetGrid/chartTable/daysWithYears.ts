// People type and paste "26 Mar" into plans. Such a day gets its year as it is written into the sheet, so that no later
// edit can give it another one.
import { maxBy } from "../../base/lists";
import type { ChartSpec, GanttColumnKind, Table } from "../../kernel/model/chartModel";
import { parseGanttDate } from "../../kernel/values/dateInput";
import { addDays, DAY_MS } from "../../kernel/values/dates";
import { ganttColumnKinds, inferColumnKind } from "../../kernel/values/ganttItems";
import { withMonthName } from "../../models/gantt/ganttDates";
import type { CellPos, GridData } from "../gridTypes";
import type { PastedTexts } from "./pastedPlaces";

export type SheetSpec = Pick<ChartSpec, "type" | "gantt">;

interface PlanSheet {
  table: Table;
  spec: SheetSpec;
  data: GridData;
}

const HALF_A_YEAR = 182;

/** What a column of the sheet holds; "text" in all charts but plans. */
export const planColumnKind = (table: Table, { type, gantt }: SheetSpec, column: number): GanttColumnKind =>
  (type === "gantt" && ganttColumnKinds(table, gantt)[column - 1]) || "text";

/** The text to write for one that was typed over another. */
export function typedDay(text: string, { r, c }: CellPos, before: string, sheet: PlanSheet): string {
  const { table, spec, data } = sheet;
  const kind = planColumnKind(table, spec, c);
  if (r === 0 || kind === "text") return text;
  const typed = withMonthName(text, spec.gantt?.dateFormat);
  const beside = dateBeside(data[r] ?? [], c, kind);
  const above = data.slice(1, r).findLast((row) => datesIn(row).length > 0);
  const day = withYear(typed, dateIn(before) ?? beside ?? middleOf(above ? [above] : data.slice(1)));
  const isReversed = kind === "end" && beside && (dateIn(day) ?? beside) < addDays(beside, -2 * HALF_A_YEAR);
  return isReversed ? withYear(typed, beside) : day;
}

/** The texts to write for a pasted block, from the same cell on. */
export function pastedDays(texts: PastedTexts, at: CellPos, { table, spec, data }: PlanSheet): PastedTexts {
  const rows = texts.map((row, i) => {
    const present = data[at.r + i] ?? [];
    const width = Math.max(present.length, at.c + row.length);
    return Array.from({ length: width }, (_, c) => row[c - at.c] ?? present[c] ?? "");
  });
  const [oldHeader, ...oldRows] = data;
  const header = at.r === 0 ? rows[0] : oldHeader;
  const activities = at.r === 0 ? rows.slice(1) : rows;

  // The activities of the sample plan aren't the user's.
  const known = spec.gantt?.sample ? [] : oldRows.filter(([name]) => name?.trim());
  const namedRows = new Map(known.map((row) => [row[0].trim(), row]));
  const middle = middleOf(oldRows);
  const isOther = (c: number) => !!header[c]?.trim() && inferColumnKind(header[c]) === "text";
  // Under "Progress", "2/3" is no day.
  const spelled = (text: string, c: number) =>
    isOther(c) ? text : withMonthName(text, spec.gantt?.dateFormat);
  const first = firstDay(activities.map((row) => datesIn(row.map(spelled), middle)));
  const likely = addDays(first ?? middle, HALF_A_YEAR);
  for (const row of activities) {
    const oldRow = namedRows.get(row[0].trim());
    for (let c = 1; c < row.length; c++) {
      const name = header[c]?.trim() ?? "";
      const kind = isOther(c) ? planColumnKind(table, spec, c) : inferColumnKind(name);
      // Columns without a name are named after what they hold.
      if (kind === "text" && name) continue;
      const old = oldRow?.[oldHeader.findIndex((each) => each.trim() === name)];
      row[c] = withYear(spelled(row[c], c), dateIn(old) ?? dateBeside(row, c, kind) ?? likely);
    }
  }
  return texts.map((row, i) => row.map((text, k) => (text === undefined ? text : rows[i][at.c + k])));
}

/** Where a date is to be expected from the one on its left: a bar doesn't end before its start. */
function dateBeside(row: readonly string[], column: number, kind: GanttColumnKind): Date | undefined {
  const date = datesIn(row.slice(0, column)).at(-1);
  return date && kind === "end" ? addDays(date, HALF_A_YEAR) : date;
}

/** Without years, a plan begins with the first day of the row from which it takes the least time. */
function firstDay(rows: readonly Date[][]): Date | undefined {
  const spans = rows.flatMap((days) => (days.length > 0 ? [[days[0], days[days.length - 1]]] : []));
  const daysBetween = (from: Date, to: Date) => ((to.getTime() - from.getTime()) / DAY_MS + 730) % 365;
  const length = (begin: Date) =>
    Math.max(...spans.map(([from, to]) => daysBetween(begin, from) + daysBetween(from, to)));
  const starts = spans.map(([from]) => from);
  return maxBy(starts, (begin) => -length(begin));
}

function middleOf(rows: GridData): Date {
  const times = rows.flatMap((row) => datesIn(row)).map(Number);
  return times.length > 0 ? new Date((Math.min(...times) + Math.max(...times)) / 2) : new Date();
}

/** The dates behind a row's name. */
const datesIn = ([, ...texts]: readonly string[], near?: Date): Date[] =>
  texts.flatMap((text) => dateIn(text, near) ?? []);

function dateIn(text: string | undefined, near?: Date): Date | undefined {
  const day = parseGanttDate(text, { near });
  return day ? new Date(day) : undefined;
}

/** Days that have one already, and all other texts, stay as they were written. */
function withYear(text: string, near: Date): string {
  const [day, other] = ["2000-07-01", "2004-07-01"].map((date) =>
    parseGanttDate(text, { near: new Date(date) }),
  );
  return day === other ? text : (parseGanttDate(text, { near }) ?? text);
}
