import { isRecord } from "../../base/fieldsOf";
import { widestLineWidth } from "../../kernel/text/textMeasure";
import type { VegaRow } from "../../models/custom/customRows";
import { USUAL_FONT_SIZE } from "./houseLook";

type Fields = Record<string, unknown>;

interface PanelGrid {
  columns: number;
  rows: number;
}

const EDGES_PX = 8;
const GAP_PX = 20;
/** What the value axis and a legend usually leave of the width. */
const NAMES_SHARE = 0.75;
/** Width and height that axes and headers take of each panel. */
const PANEL_AXES_PX = { width: 30, height: 48 };

/** The specification with a size: that of the plot, or of one panel when there are several. */
export function withSize(spec: Fields, rows: readonly VegaRow[], width: number, height: number): Fields {
  const grid = panelGrid(spec, rows);
  if (!grid) return { ...spec, width, height, autosize: { type: "fit", contains: "padding" } };
  const panel = {
    width: Math.max(40, share(width, grid.columns) - PANEL_AXES_PX.width),
    height: Math.max(30, share(height, grid.rows) - PANEL_AXES_PX.height),
  };
  const autosize = { type: "pad" };
  return isRecord(spec.spec)
    ? { ...spec, spec: { ...spec.spec, ...panel }, autosize }
    : { ...spec, ...panel, autosize };
}

/** Whether the names of all categories fit side by side under a plot; the compiler would turn even short ones. */
export function hasLevelNames(sized: Fields, rows: readonly VegaRow[], fontSize = USUAL_FONT_SIZE): boolean {
  const plot = isRecord(sized.spec) ? sized.spec : sized;
  const layers: unknown[] = Array.isArray(plot.layer) ? plot.layer : [];
  return [plot, ...layers].every((layer) => {
    const x = isRecord(layer) && isRecord(layer.encoding) ? layer.encoding.x : undefined;
    const field = isRecord(x) ? x.field : undefined;
    if (typeof field !== "string") return true;
    const names = [...new Set(rows.map((row) => String(row[field] ?? "")))];
    const stepPx = (NAMES_SHARE * Number(plot.width)) / names.length;
    return widestLineWidth(names, fontSize) + fontSize / 2 <= stepPx;
  });
}

function share(length: number, count: number): number {
  return Math.floor((length - EDGES_PX - GAP_PX * (count - 1)) / count);
}

/** How the panels of small multiples stand; nothing for a single chart. */
function panelGrid(spec: Fields, rows: readonly VegaRow[]): PanelGrid | undefined {
  const facet = isRecord(spec.facet) ? spec.facet : undefined;
  const encoding = isRecord(spec.encoding) ? spec.encoding : {};
  const wrapped = facet && !facet.row && !facet.column ? facet : encoding.facet;
  if (isRecord(wrapped)) {
    const count = distinctValues(wrapped, rows);
    const columns = Math.max(1, Math.floor(Number(wrapped.columns ?? spec.columns) || 1));
    return { columns, rows: Math.max(1, Math.ceil(count / columns)) };
  }
  const { row, column } = facet ?? encoding;
  if (!row && !column) return undefined;
  return {
    columns: column ? Math.max(1, distinctValues(column, rows)) : 1,
    rows: row ? Math.max(1, distinctValues(row, rows)) : 1,
  };
}

function distinctValues(facet: unknown, rows: readonly VegaRow[]): number {
  const field = isRecord(facet) ? facet.field : undefined;
  return typeof field === "string" ? new Set(rows.map((row) => row[field])).size : rows.length;
}
