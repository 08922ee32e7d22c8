// Matches the names that an agent sends with the series and categories of a table.

import type { Table, TableSeries } from "../../kernel/model/chartModel";

/** For each new item, its former index. */
export type Matches = readonly (number | undefined)[];

export interface SeriesMatch {
  rows: Matches;
  /** Matched series keep their ids and all stored settings; new ones get ids of their own. */
  series: TableSeries[];
}

/**
 * Matches equal names at the same index first, then equal names elsewhere. A new name at the index of a missing one
 * counts as renamed, unless fewer names of the list have stayed than changed.
 */
export function matchNames(before: readonly string[], after: readonly string[]): Matches {
  const left = new Set(before.keys());
  const matches: (number | undefined)[] = after.map(() => undefined);
  const assign = (find: (name: string, place: number) => number | undefined) => {
    for (const [place, name] of after.entries()) {
      const found = matches[place] === undefined ? find(name, place) : undefined;
      if (found !== undefined && left.delete(found)) matches[place] = found;
    }
  };
  assign((name, place) => (before[place] === name ? place : undefined));
  assign((name) => [...left].find((place) => before[place] === name));
  const stayed = matches.filter((match) => match !== undefined).length;
  if (stayed > 0 && stayed >= after.length - stayed)
    assign((_, place) => (left.has(place) ? place : undefined));
  return matches;
}

/** Agents call a series without a name "Series 2"; it stays without one. */
export function matchSeries(
  { series: before }: Table,
  after: readonly TableSeries[],
  fallback = "Series",
): SeriesMatch {
  const toldNames = before.map(({ name }, row) => (name.trim() ? name : `${fallback} ${row + 1}`));
  const names = after.map(({ name }) => name);
  const named = matchNames(toldNames, names);
  // If no name is left, the series of an equally large table were renamed.
  const isRenamed = before.length === after.length && named.every((match) => match === undefined);
  const rows = isRenamed ? [...before.keys()] : named;
  const taken = new Set(before.map(({ id }) => id));
  let number = 1;
  const newId = () => {
    while (taken.has(`S${number}`)) number++;
    return `S${number++}`;
  };
  const series = names.map((name, row) => {
    const from = rows[row] ?? -1;
    const stored = before[from];
    return stored
      ? { ...stored, name: name === toldNames[from] ? stored.name : name }
      : { id: newId(), name };
  });
  return { rows, series };
}

/** The datasheet's keys of the items that stay, of `count`; new items get further numbers. */
export function keysOf(matches: Matches, count: number): number[] {
  return matches.map((match, i) => match ?? count + i);
}
