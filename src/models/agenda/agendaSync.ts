import type {
  AgendaColumn,
  AgendaLink,
  AgendaSpec,
  Cell,
  ChartModel,
  TableSeries,
} from "../../kernel/model/chartModel";
import { setOrRemove } from "../../kernel/model/specOverrides";
import { agendaColumns, agendaPageColumn } from "../../kernel/values/agendaColumns";
import { agendaLevel } from "./agendaModel";

/** A section of the deck, as reported by the host. */
export interface AgendaSection {
  /** The slide that opens the section. */
  slideId: string;
  title: string;
  page: number;
  /** The slide has no title of its own: `title` means nothing. */
  untitled: boolean;
}

export interface AgendaSyncResult {
  model: ChartModel;
  added: number;
  removed: number;
  /** Rows that took over the new title of their section. */
  retitled: number;
}

/** What a row for an untitled section is called. */
const UNTITLED_SECTION_NAME = "Chapter";

/** Nothing when the agenda doesn't follow the deck, or already shows these sections. */
export function syncAgendaIfChanged(
  model: ChartModel,
  sections: readonly AgendaSection[],
): AgendaSyncResult | undefined {
  if (model.spec.type !== "agenda" || model.spec.agenda?.source !== "deck") return undefined;
  const result = syncAgendaWithDeck(model, sections);
  const content = ({ table, spec }: ChartModel) => JSON.stringify([table, spec.agenda]);
  return content(result.model) === content(model) ? undefined : result;
}

/**
 * One row per section, in the order of the deck. Rows that the user added stay behind the section they stood
 * behind, and a title that the user changed stays as it is.
 */
export function syncAgendaWithDeck(model: ChartModel, sections: readonly AgendaSection[]): AgendaSyncResult {
  const { table, spec } = model;
  const agenda: AgendaSpec = spec.agenda ?? { columns: [], source: "deck" };
  const columns = agendaColumns(table, agenda);
  const headers = [...table.categories];
  if (agendaPageColumn(columns) < 0) {
    columns.push({ place: "page" });
    headers.push("Page");
  }
  const oldRows = table.series.map(
    (series, row): AgendaRow => ({ series, cells: columns.map((_, i) => table.values[row]?.[i] ?? "") }),
  );
  const sorted = sortRows(oldRows, agenda, sections);
  const { rows, links, added, retitled } = buildRows(sorted, agenda, sections, columns, rowIdsOf(oldRows));
  const ids = rowIdsOf(rows);
  const levels = Object.entries(agenda.levels ?? {}).filter(([id]) => !sorted.removedSubRows.has(id));
  const highlight = agenda.highlight?.filter((id) => ids.has(id));
  // Fields stay in their order: an agenda that is up to date has to come back the same.
  const synced: AgendaSpec = { ...agenda, columns, source: "deck", links };
  setOrRemove(synced, "levels", levels.length > 0 ? Object.fromEntries(levels) : undefined);
  setOrRemove(synced, "highlight", highlight?.length ? highlight : undefined);
  return {
    model: {
      table: {
        ...table,
        categories: headers,
        series: rows.map(({ series }) => series),
        values: rows.map(({ cells }) => cells),
        textColumns: headers.map((_, i) => i),
      },
      spec: { ...spec, agenda: synced, data: { kind: "embedded" } },
    },
    added,
    removed: sorted.removed,
    retitled,
  };
}

interface AgendaRow {
  series: TableSeries;
  cells: Cell[];
}

interface SortedRows {
  /** The row of each section that has one, by slide. */
  sectionRows: Map<string, AgendaRow>;
  /** Rows without a section, by the slide of the section above them; undefined for those above all sections. */
  followers: Map<string | undefined, AgendaRow[]>;
  removed: number;
  /** Ids of the rows that left together with the section above them. */
  removedSubRows: Set<string>;
  /** Rows that found their section by its title just now. */
  titleMatches: Map<string, string>;
}

/** Tells which rows stand for sections, which follow them, and which are out of date. */
function sortRows(
  rows: readonly AgendaRow[],
  agenda: AgendaSpec,
  sections: readonly AgendaSection[],
): SortedRows {
  const titleMatches = matchTitles(rows, agenda.links ?? {}, sections);
  const liveSlides = new Set(sections.map(({ slideId }) => slideId));
  const sectionRows = new Map<string, AgendaRow>();
  const followers: SortedRows["followers"] = new Map();
  const removedSubRows = new Set<string>();
  let removed = 0;
  let currentSlide: string | undefined;
  let isUnderRemoved = false;
  for (const row of rows) {
    const { id } = row.series;
    const slide = titleMatches.get(id) ?? agenda.links?.[id]?.slideId;
    if (slide !== undefined && liveSlides.has(slide) && !sectionRows.has(slide)) {
      sectionRows.set(slide, row);
      currentSlide = slide;
      isUnderRemoved = false;
    } else if (slide !== undefined) {
      removed += 1;
      isUnderRemoved = !liveSlides.has(slide);
    } else if (isUnderRemoved && agendaLevel(agenda, id) > 1) {
      removed += 1;
      removedSubRows.add(id);
    } else {
      isUnderRemoved = false;
      followers.set(currentSlide, [...(followers.get(currentSlide) ?? []), row]);
    }
  }
  return { sectionRows, followers, removed, removedSubRows, titleMatches };
}

/** The slides of rows that were never linked but are called like a section, by row id. */
function matchTitles(
  rows: readonly AgendaRow[],
  links: Record<string, AgendaLink>,
  sections: readonly AgendaSection[],
): Map<string, string> {
  const comparable = (text: string) => text.trim().toLowerCase();
  const linkedSlides = new Set(rows.map(({ series }) => links[series.id]?.slideId));
  const matches = new Map<string, string>();
  for (const { slideId, title, untitled } of sections) {
    if (untitled || linkedSlides.has(slideId)) continue;
    const match = rows.find(
      ({ series: { id, name } }) => !links[id] && !matches.has(id) && comparable(name) === comparable(title),
    );
    if (match) matches.set(match.series.id, slideId);
  }
  return matches;
}

function buildRows(
  { sectionRows, followers, titleMatches }: SortedRows,
  { links: oldLinks }: AgendaSpec,
  sections: readonly AgendaSection[],
  columns: readonly AgendaColumn[],
  usedIds: Set<string>,
) {
  const rows = [...(followers.get(undefined) ?? [])];
  const links: Record<string, AgendaLink> = {};
  const pageColumn = agendaPageColumn(columns);
  let added = 0;
  let retitled = 0;
  for (const { slideId, title, page, untitled } of sections) {
    const existing = sectionRows.get(slideId);
    const deckName = untitled ? UNTITLED_SECTION_NAME : title;
    const series = existing ? { ...existing.series } : { id: sectionRowId(slideId, usedIds), name: deckName };
    if (!existing) {
      added += 1;
    } else if (!untitled && !titleMatches.has(series.id) && showsOldTitle(series, title, oldLinks)) {
      series.name = title;
      retitled += 1;
    }
    const cells = columns.map((_, i) => (i === pageColumn ? String(page) : (existing?.cells[i] ?? "")));
    rows.push({ series, cells }, ...(followers.get(slideId) ?? []));
    links[series.id] = { slideId, deckTitle: untitled ? series.name : title };
  }
  return { rows, links, added, retitled };
}

/** True while the user hasn't given the row a title of its own. */
const showsOldTitle = ({ id, name }: TableSeries, title: string, links: AgendaSpec["links"]) =>
  name !== title && links?.[id]?.deckTitle === name;

/** Takes the id out of the free ones. */
function sectionRowId(slideId: string, usedIds: Set<string>): string {
  const base = `sec_${slideId.replace(/\W/g, "")}`;
  let id = base;
  for (let copy = 2; usedIds.has(id); copy++) id = `${base}_${copy}`;
  usedIds.add(id);
  return id;
}

const rowIdsOf = (rows: readonly AgendaRow[]) => new Set(rows.map(({ series }) => series.id));
