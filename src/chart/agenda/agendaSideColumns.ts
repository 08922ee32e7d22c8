import type { AgendaMetrics } from "./agendaMetrics";
import type { AgendaPlan } from "./agendaPlan";
import { agendaCellText, agendaTextWidth } from "./agendaText";

/** A column of short texts beside the titles of a list. */
export interface SideColumn {
  /** Index of the table column. */
  column: number;
  place: "left" | "page" | "right";
  width: number;
}

interface SideRoom {
  /** Width of a grid column without its insets. */
  contentWidth: number;
  /** Width of the chapter numbers and of the gap after them. */
  numberWidth: number;
  /** Width of the gap between two side columns. */
  gap: number;
}

/** Share of the content width that side columns get even where titles become short. */
const GRANTED_SHARE = 0.4;
const WIDEST_SHARE = 0.25;

/**
 * Page numbers and short texts are shown whole. Longer ones share the remaining width; they are cut, or left out of
 * the agenda. `missing` is the width that the whole ones lack.
 */
export function fitSideColumns(
  plan: AgendaPlan,
  { title, detail }: AgendaMetrics,
  { contentWidth, numberWidth, gap }: SideRoom,
): { columns: SideColumn[]; missing: number } {
  const wanted = wantedColumns(plan, detail);
  const granted = GRANTED_SHARE * contentWidth;
  const beside = Math.max(0, contentWidth - numberWidth - 4 * title.size - wanted.length * gap);
  const isWhole = ({ place, width }: SideColumn) => place === "page" || width <= 9 * detail.size;

  const wholeWidth = totalWidth(wanted.filter(isWhole));
  const allowance = Math.max(granted, Math.min(wholeWidth, beside));
  const pages = shrunkTo(
    allowance,
    wanted.filter(({ place }) => place === "page"),
  );
  const short = shrunkTo(
    allowance - totalWidth(pages),
    wanted.filter((column) => column.place !== "page" && isWhole(column)),
  );
  const long = shareRoom(
    Math.min(granted, beside) - totalWidth([...pages, ...short]),
    wanted.filter((column) => !isWhole(column)),
    WIDEST_SHARE * contentWidth,
    3 * detail.size,
  );
  const fitted = new Map([...pages, ...short, ...long].map((column) => [column.column, column]));
  return {
    columns: wanted.flatMap(({ column }) => fitted.get(column) ?? []),
    missing: wholeWidth - allowance,
  };
}

/** The columns from left to right, as wide as their texts; page numbers come last. */
function wantedColumns(
  { table, columns, groups }: AgendaPlan,
  detail: AgendaMetrics["detail"],
): SideColumn[] {
  const rows = groups.flatMap((group) => group.rows);
  return (["left", "right", "page"] as const)
    .flatMap((place) =>
      columns[place].map((column) => {
        const lines = rows.flatMap(({ index }) => agendaCellText(table, index, column).split("\n"));
        return { column, place, width: Math.max(0, ...lines.map((line) => agendaTextWidth(line, detail))) };
      }),
    )
    .filter(({ width }) => width > 0);
}

function shrunkTo(room: number, columns: readonly SideColumn[]): SideColumn[] {
  const factor = Math.min(1, Math.max(0, room) / totalWidth(columns));
  return columns.map((column) => ({ ...column, width: column.width * factor }));
}

/** The narrowest columns get their width first, and leave what they don't need to the others. */
function shareRoom(
  room: number,
  columns: readonly SideColumn[],
  widest: number,
  narrowest: number,
): SideColumn[] {
  const served: SideColumn[] = [];
  const queue = columns.toSorted((a, b) => a.width - b.width);
  queue.forEach((column, i) => {
    const share = Math.max(0, room - totalWidth(served)) / (queue.length - i);
    served.push({ ...column, width: Math.min(column.width, widest, share) });
  });
  const tooNarrow = served.find(({ width }) => width < narrowest);
  if (!tooNarrow) return served;
  return shareRoom(
    room,
    columns.filter(({ column }) => column !== tooNarrow.column),
    widest,
    narrowest,
  );
}

const totalWidth = (columns: readonly SideColumn[]) => columns.reduce((sum, { width }) => sum + width, 0);
