// A slide's look and text, in forms that can be compared and searched.

import { jaccardIndex } from "../../base/jaccardIndex";
import { sharedArea } from "../../deck/components/geometry";
import type { ElementKind, Frame, Slide, SlideElement, TextRole } from "../../deck/model/schemas";
import { elementPlainText, elementsOfKind } from "../../deck/model/slideReads";
import { richTextPlain } from "../../deck/richText";
import type { ChartType } from "../../kernel/model/chartModel";
import { getArchetype, SLIDE_ARCHETYPES } from "../archetypes/slideArchetypes";

export interface SlideSignature {
  /** Three rows of four cells, like "TTTT/CCCT/CCCT": the letter of the element kind that covers most of each. */
  grid: string;
  /**
   * Counts every element by kind, even the decorative ones that the grid and the archetype ignore.
   */
  counts: Partial<Record<ElementKind, number>>;
  /** A built-in archetype's id, or "custom". */
  archetype: string;
}

/**
 * Four columns of 240 and three rows of 180 fill the stage of 960 by 540.
 */
const GRID_CELL = { w: 240, h: 180 };
/**
 * 15% of a cell, 0.15 × 240 × 180 = 6480; a kind that covers less leaves the cell as a dot.
 */
const LEAST_CELL_COVER = 0.15 * GRID_CELL.w * GRID_CELL.h;
const LETTERS: Record<ElementKind, string> = {
  text: "T",
  chart: "C",
  table: "B",
  shape: "S",
  image: "I",
  icon: "I",
  placeholder: "P",
};

/**
 * The vertical range between the title and the footer. An element must reach into it to count as
 * content.
 */
const CONTENT_BAND = { top: 128, bottom: 458 };
const EDGE_ROLES: readonly TextRole[] = ["tracker", "source", "footer", "title"];
/** These archetypes are recognised by their chart, whatever the layout. */
const ARCHETYPE_OF_CHART: Partial<Record<ChartType, string>> = {
  waterfall: "bridge",
  harveyBall: "harvey-matrix",
  gantt: "timeline",
};
/**
 * Fine cells of 12 units: 80 columns and 45 rows again make 960 by 540.
 */
const FINE_CELL = 12;
const FINE_COLUMNS = 80;
const FINE_ROWS = 45;

export function slideSignature(slide: Slide): SlideSignature {
  const shown = slide.elements.filter((element) => !isDecorative(element));
  const rows = [0, 1, 2].map((row) =>
    [0, 1, 2, 3]
      .map((column) => cellLetter(shown, { x: column * GRID_CELL.w, y: row * GRID_CELL.h, ...GRID_CELL }))
      .join(""),
  );
  const counts: SlideSignature["counts"] = {};
  for (const { kind } of slide.elements) counts[kind] = (counts[kind] ?? 0) + 1;
  return { grid: rows.join("/"), counts, archetype: guessArchetype(slide) };
}

/**
 * A built-in archetype that the slide names is taken as it is; an unknown one is ignored and
 * guessed anew. The test for a bare page must see all shown elements, because the content filter
 * removes the title that it looks for.
 */
export function guessArchetype(slide: Slide): string {
  if (slide.archetype && getArchetype(slide.archetype)) return slide.archetype;
  const shown = slide.elements.filter((element) => !isDecorative(element));
  return bareArchetype(shown) ?? contentArchetype(shown.filter(isContent));
}

/** The text of the slide itself, one line per element, without that of the master. */
export function slidePlainText(slide: Slide): string {
  return slide.elements
    .flatMap((element) => (element.layer ? [] : textPieces(element)))
    .filter((piece) => piece.trim() !== "")
    .join("\n");
}

/** Each type once, in drawing order. */
export function slideChartTypes(slide: Slide): ChartType[] {
  return [...new Set(elementsOfKind(slide.elements, "chart").map(({ spec }) => spec.type))];
}

/** The master's chrome, rules and background panels. */
function isDecorative(element: SlideElement): boolean {
  if (element.layer) return true;
  if (element.kind !== "shape") return false;
  const { shape, w, h } = element;
  // Thin shapes count as rules, and a shape of at least 900 by 500 as a background. Left in, such
  // a panel would win nearly every cell of the grid.
  return shape === "line" || Math.min(w, h) <= 3 || (w >= 900 && h >= 500);
}

/**
 * Adds up areas by kind, so several small texts can together outweigh one chart. Overlapping
 * elements of a kind are each counted in full. On a tie the kind met first wins, since the sort is
 * stable.
 */
function cellLetter(elements: readonly SlideElement[], cell: Frame): string {
  const areas = new Map<ElementKind, number>();
  for (const element of elements) {
    const area = sharedArea(element, cell);
    if (area > 0) areas.set(element.kind, (areas.get(element.kind) ?? 0) + area);
  }
  const [largest] = [...areas].sort((a, b) => b[1] - a[1]);
  return largest && largest[1] >= LEAST_CELL_COVER ? LETTERS[largest[0]] : ".";
}

/**
 * A sparse page has at most four elements, all text or shapes, and its title starts at y 120 or
 * lower. Another element starting at 400 or lower, such as a date, makes it a title page,
 * otherwise it is a divider.
 */
function bareArchetype(elements: readonly SlideElement[]): string | undefined {
  const title = elementsOfKind(elements, "text").find(({ role, y }) => role === "title" && y >= 120);
  const isSparse = elements.length <= 4 && elements.every(({ kind }) => kind === "text" || kind === "shape");
  if (!title || !isSparse) return undefined;
  return elements.some((element) => element !== title && element.y >= 400) ? "title" : "divider";
}

/**
 * Touching the band isn't enough: an element that ends exactly at 128 is outside.
 */
function isContent(element: SlideElement): boolean {
  if (element.kind === "text" && EDGE_ROLES.includes(element.role)) return false;
  return element.y + element.h > CONTENT_BAND.top && element.y < CONTENT_BAND.bottom;
}

/**
 * Works from the surest sign to the weakest: plain text, then a telling chart type, then tables
 * without visuals, and last the likeness of the layout. Empty content also ends as "custom",
 * because `every` is true for an empty list.
 */
function contentArchetype(content: readonly SlideElement[]): string {
  // By its area alone, a plain page of text would match any layout that fills the slide.
  if (content.length <= 2 && content.every(({ kind }) => kind === "text")) return "custom";
  const intents = elementsOfKind(content, "placeholder").map(({ intent }) => intent);
  const chartTypes = elementsOfKind(content, "chart").map(({ spec }) => spec.type);
  // A harvey placeholder counts like a real chart of that type, so a slide is recognised before
  // its chart exists.
  if (intents.includes("harvey")) chartTypes.push("harveyBall");
  const known = chartTypes.map((type) => ARCHETYPE_OF_CHART[type]).find(Boolean);
  if (known) return known;

  // Adds the placeholders meant for such an element to the real ones.
  const count = (kinds: readonly ElementKind[], intent: string) =>
    content.filter(({ kind }) => kinds.includes(kind)).length +
    intents.filter((other) => other === intent).length;
  const visuals = count(["chart", "image"], "chart");
  const tables = count(["table"], "table");
  return tables > 0 && visuals === 0 ? "options-table" : likestArchetype(content, visuals, tables);
}

/**
 * Filled on the first guess and then kept, since the built-in archetypes' frames are the same for
 * every slide.
 */
let archetypeCells: Map<string, Set<number>> | undefined;

/**
 * Scores each archetype that isn't bare by the share of fine cells it has in common with the
 * content. A wrong number of charts or of tables multiplies the score by 0.6. A perfect overlap
 * with one of them wrong still passes at 0.6, but with both wrong it falls to 0.36, below the 0.5
 * needed. On a tie the earlier archetype stays.
 */
function likestArchetype(content: readonly Frame[], visuals: number, tables: number): string {
  archetypeCells ??= new Map(
    SLIDE_ARCHETYPES.map(({ id, slots }) => [id, touchedCells(slots.map(({ frame }) => frame))]),
  );
  const cells = touchedCells(content);
  let best = { id: "custom", score: Number.NEGATIVE_INFINITY };
  for (const { id, bare, slots } of SLIDE_ARCHETYPES) {
    if (bare) continue;
    let score = jaccardIndex(cells, archetypeCells.get(id) ?? new Set());
    if (slots.filter(({ kind }) => kind === "chart").length !== visuals) score *= 0.6;
    if (slots.filter(({ kind }) => kind === "table").length !== tables) score *= 0.6;
    // A slide with one of the charts that mark these archetypes has already been recognised, so
    // here they are less likely.
    if (Object.values(ARCHETYPE_OF_CHART).includes(id)) score -= 0.15;
    if (score > best.score) best = { id, score };
  }
  return best.score >= 0.5 ? best.id : "custom";
}

/** The numbers of the stage's small cells that the frames touch; what lies beside the stage has no cells. */
function touchedCells(frames: readonly Frame[]): Set<number> {
  const cells = new Set<number>();
  for (const { x, y, w, h } of frames) {
    // A cell that is touched only in part counts. A frame at 48, 132 of 864 by 324 covers columns
    // 4 to 75 and rows 11 to 37, so 72 × 27 = 1944 cells. Clamping to the stage also keeps the
    // loops short for huge frames.
    const endRow = Math.min(FINE_ROWS, Math.ceil((y + h) / FINE_CELL));
    const endColumn = Math.min(FINE_COLUMNS, Math.ceil((x + w) / FINE_CELL));
    for (let row = Math.max(0, Math.floor(y / FINE_CELL)); row < endRow; row++) {
      for (let column = Math.max(0, Math.floor(x / FINE_CELL)); column < endColumn; column++)
        cells.add(row * FINE_COLUMNS + column);
    }
  }
  return cells;
}

function textPieces(element: SlideElement): string[] {
  switch (element.kind) {
    case "table":
      return [element.rows.flat().map(richTextPlain).join(" ")];
    case "chart": {
      const { categories, series } = element.table;
      // Up to three pieces, each on a line of its own in the plain text; the caller drops the
      // empty ones.
      return [element.spec.title?.text ?? "", categories.join(" "), series.map(({ name }) => name).join(" ")];
    }
    case "placeholder":
      return [element.label];
    default:
      return [elementPlainText(element)];
  }
}
