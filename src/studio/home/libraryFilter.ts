// Which reference slides the Library page shows, and under which chips. Pure.
import type { SlideLibraryEntry } from "../../composition/library/libraryEntry";
import { styleName } from "../../deck/style/styleName";
import type { Style } from "../../deck/style/styleSchema";

/** The two filters that are no style id. */
export const LIBRARY_FILTER_ALL = "";
export const LIBRARY_FILTER_UNASSIGNED = "none";

export interface FilterChip {
  filter: string;
  label: string;
  count: number;
  accent?: string;
}

/** An entry whose style was deleted counts as unassigned. */
export function passesFilter(entry: SlideLibraryEntry, filter: string, styles: readonly Style[]): boolean {
  const styleId = styles.find(({ id }) => id === entry.styleId)?.id ?? LIBRARY_FILTER_UNASSIGNED;
  return filter === LIBRARY_FILTER_ALL || filter === styleId;
}

export function filterChips(entries: readonly SlideLibraryEntry[], styles: readonly Style[]): FilterChip[] {
  const chip = (filter: string, label: string, accent?: string): FilterChip => {
    const count = entries.filter((entry) => passesFilter(entry, filter, styles)).length;
    return { filter, label, count, accent };
  };
  const unassigned = chip(LIBRARY_FILTER_UNASSIGNED, "Unassigned");
  return [
    chip(LIBRARY_FILTER_ALL, "All"),
    ...styles.map((style) => chip(style.id, styleName(style), style.theme.colors.accent)),
    ...(unassigned.count > 0 ? [unassigned] : []),
  ];
}

/** The style to which slides are added: the one filtered by, else the active one, else the first. */
export function targetStyle(
  filter: string,
  styles: readonly Style[],
  activeId: string | null,
): Style | undefined {
  return styles.find(({ id }) => id === filter) ?? styles.find(({ id }) => id === activeId) ?? styles[0];
}
