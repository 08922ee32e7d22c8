// Small pictures of an agenda's own items in a layout.
import { escapeXml } from "../../base/escapeXml";
import type { AgendaSpec, Table } from "../../kernel/model/chartModel";
import { layoutAgendaGrid } from "../../models/agenda/agendaGrid";
import { agendaGroups, agendaLevel } from "../../models/agenda/agendaModel";

interface Item {
  id: string;
  /** 0 for a chapter. */
  depth: number;
  /** The accent, where the item is highlighted. */
  accent?: string;
}

/**
 * The inset leaves a drawing area of 58 × 34.
 */
const WIDTH = 72;
const HEIGHT = 48;
const INSET = 7;
const AREA_WIDTH = WIDTH - 2 * INSET;
const AREA_HEIGHT = HEIGHT - 2 * INSET;
const CORNER = 1.5;
const BAR_COLOR = "#cbd5e1";
const DOT_COLOR = "#94a3b8";

/** Returns SVG markup. */
export function agendaLayoutThumbnail(table: Table, agenda: AgendaSpec): string {
  // The boxes style takes precedence over the layout.
  const draw = agenda.style === "boxes" ? boxes : agenda.layout === "blocks" ? blocks : list;
  const body = draw(agendaChapters(table, agenda), agenda).join("");
  return `<svg width="${WIDTH}" height="${HEIGHT}" viewBox="0 0 ${WIDTH} ${HEIGHT}" aria-hidden="true">${body}</svg>`;
}

/** The chapters are what a grid lays out; each takes its sub-items along. */
export function agendaChapterIds(table: Table, agenda: AgendaSpec): string[] {
  return headIds(agendaChapters(table, agenda));
}

/**
 * Relies on every group having at least one item.
 */
const headIds = (chapters: Item[][]) => chapters.map(([head]) => head.id);

function agendaChapters(table: Table, agenda: AgendaSpec): Item[][] {
  const ids = table.series.map(({ id }) => id);
  // Escaped because it becomes part of an attribute in markup that the gallery assigns to
  // innerHTML.
  const accent = escapeXml(agenda.accent ?? "#2563EB");
  const item = (id: string): Item => ({
    id,
    depth: agendaLevel(agenda, id) - 1,
    accent: agenda.highlight?.includes(id) ? accent : undefined,
  });
  // A negative head means that the group has no chapter row; its first sub-item then stands in as
  // the head.
  return agendaGroups(ids, agenda).map(({ head, subs }) =>
    (head < 0 ? subs : [head, ...subs]).map((row) => item(ids[row])),
  );
}

function blocks(chapters: Item[][], agenda: AgendaSpec): string[] {
  const gap = 2;
  const { columns, rows, cells } = layoutAgendaGrid(headIds(chapters), agenda);
  // With 3 columns a block is (58 - 2 × 2) / 3 = 18 wide. One that spans two columns also covers
  // the gap between them: 2 × 20 - 2 = 38.
  const width = (AREA_WIDTH - gap * (columns - 1)) / columns;
  const height = (AREA_HEIGHT - gap * (rows - 1)) / rows;
  return cells.map(({ column, row, columnSpan }, index) => {
    const [x, y] = [INSET + column * (width + gap), INSET + row * (height + gap)];
    const spanned = columnSpan * (width + gap) - gap;
    return rect(x, y, spanned, height, CORNER, chapters[index][0].accent ?? BAR_COLOR);
  });
}

function list(chapters: Item[][], agenda: AgendaSpec): string[] {
  const gap = 5;
  const { columns, cells } = layoutAgendaGrid(headIds(chapters), agenda);
  // cells runs parallel to chapters, so the index links them. Flattening keeps sub-items right
  // below their chapter.
  const byColumn = Array.from({ length: columns }, (_, column) =>
    chapters.filter((_chapter, index) => cells[index].column === column).flat(),
  );
  const width = (AREA_WIDTH - gap * (columns - 1)) / columns;
  // The fullest column sets the row height for all, so rows line up across columns. The 1 avoids
  // dividing by zero when there are no items.
  const height = AREA_HEIGHT / Math.max(1, ...byColumn.map((items) => items.length));
  // Dots and bars shrink once rows get tight: 5 rows of 6.8 keep 1.6 and 2.4, while 10 rows of 3.4
  // give 1.02 and 1.7.
  const radius = Math.min(1.6, 0.3 * height);
  const thickness = Math.min(2.4, 0.5 * height);
  return byColumn.flatMap((items, column) =>
    items.map(({ depth, accent }, row) => {
      const [left, middle] = [INSET + column * (width + gap), INSET + (row + 0.5) * height];
      const dot = `<circle cx="${left + radius}" cy="${middle}" r="${radius}" fill="${accent ?? DOT_COLOR}"/>`;
      // A chapter's bar starts after its dot, at 2.5 + 3.2 = 5.7 for a full-size one. A sub-item
      // has no dot and starts at 6.5, one indent of 4 in.
      const start = left + 2.5 + (depth === 0 ? 2 * radius : 4 * depth);
      const length = Math.max(1, width - 2 * radius - 2.5 - 4 * depth);
      const bar = rect(start, middle - thickness / 2, length, thickness, thickness / 2, accent ?? BAR_COLOR);
      return depth === 0 ? dot + bar : bar;
    }),
  );
}

function boxes(chapters: Item[][]): string[] {
  const gap = 1.5;
  const gaps = gap * (chapters.length - 1);
  const count = chapters.flat().length;
  // Three chapters without sub-items have room for 31 / 3 = 10.3 each, but are held to 8. The
  // stack then starts at (48 - 24 - 3) / 2 = 10.5, which centres it.
  const pitch = Math.min(8, (AREA_HEIGHT - gaps) / count);
  let next = (HEIGHT - count * pitch - gaps) / 2;
  return chapters.flatMap((items) => {
    const top = next;
    next += items.length * pitch + gap;
    // Only the first item's highlight colours the box, and its lines turn white to stand out
    // against the accent.
    const { accent } = items[0];
    const lines = items.map(({ depth }, row) => {
      const length = Math.max(2, 0.55 * AREA_WIDTH - 3 * depth);
      const y = top + (row + 0.5) * pitch - 1;
      return rect(INSET + 3 + 3 * depth, y, length, 2, 1, accent ? "#ffffff" : DOT_COLOR);
    });
    return [rect(INSET, top, AREA_WIDTH, items.length * pitch, CORNER, accent ?? BAR_COLOR), ...lines];
  });
}

/**
 * The fill is inserted as it is, so callers must pass it escaped. The height is clamped because
 * gaps can use up the area: 19 rows of blocks need 36 of the 34 for gaps alone.
 */
function rect(x: number, y: number, width: number, height: number, radius: number, fill: string): string {
  return `<rect x="${x}" y="${y}" width="${width}" height="${Math.max(0, height)}" rx="${radius}" fill="${fill}"/>`;
}
