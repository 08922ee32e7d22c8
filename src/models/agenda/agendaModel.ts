// The rules of agendas. Each series of the table is a row, and `spec.agenda` keeps its settings by the row's id. Here
// rows are grouped into chapters; `agendaSync.ts` lets them follow the sections of a deck. `chart/agenda` draws them.

import type { AgendaLevel, AgendaSpec } from "../../kernel/model/chartModel";

/** A chapter and what belongs to it, as row indexes. */
interface AgendaGroup {
  /** −1 for rows that stand before the first chapter. */
  head: number;
  subs: number[];
}

/** 1 is a chapter; rows of level 2 and 3 belong to the chapter above them. */
export function agendaLevel({ levels }: Pick<AgendaSpec, "levels">, rowId: string): AgendaLevel {
  const level = levels?.[rowId];
  return level === 2 || level === 3 ? level : 1;
}

export function agendaGroups(rowIds: readonly string[], agenda: Pick<AgendaSpec, "levels">): AgendaGroup[] {
  const groups: AgendaGroup[] = [];
  rowIds.forEach((id, row) => {
    if (agendaLevel(agenda, id) === 1) groups.push({ head: row, subs: [] });
    else if (groups.length === 0) groups.push({ head: -1, subs: [row] });
    else groups[groups.length - 1].subs.push(row);
  });
  return groups;
}

/** A highlighted chapter lights up with all its rows, a row below it alone. */
export function agendaHighlightRows(
  rowIds: readonly string[],
  agenda: Pick<AgendaSpec, "levels" | "highlight">,
): Set<number> {
  const highlighted = new Set(agenda.highlight);
  const isHighlighted = (row: number) => highlighted.has(rowIds[row]);
  return new Set(
    agendaGroups(rowIds, agenda).flatMap(({ head, subs }) =>
      head >= 0 && isHighlighted(head) ? [head, ...subs] : subs.filter(isHighlighted),
    ),
  );
}

/** Hiding the others needs something highlighted to take effect. */
export function visibleAgendaRows(
  rowIds: readonly string[],
  agenda: Pick<AgendaSpec, "levels" | "highlight" | "hideOthers">,
): number[] {
  const highlighted = agenda.hideOthers ? agendaHighlightRows(rowIds, agenda) : new Set<number>();
  const rows = rowIds.map((_, row) => row);
  return highlighted.size > 0 ? rows.filter((row) => highlighted.has(row)) : rows;
}
