import { minHyphenWidth, widestLineWidth, widestWordWidth, wrapText } from "../../kernel/text/textMeasure";
import { captionBlockHeight } from "./captionLayout";
import { fixedPlotSize } from "./fixedPlotSize";
import { isSideLegend, type LegendEntry, type LegendView, legendAlong } from "./legendViews";
import type { RenderModel } from "./renderModel";

/** Entries relative to the block's top-left corner. */
export interface LegendBlockLayout {
  entries: readonly PlacedLegendEntry[];
  width: number;
  height: number;
  fontSize: number;
}

export interface PlacedLegendEntry extends LegendEntry {
  textWidth: number;
  lineCount: number;
  /** Left edge and top of the entry's cell. */
  x: number;
  top: number;
  rowHeight: number;
  /** Top of the swatch. */
  y: number;
}

/** Distance between the chart's edge and a legend beside the plot; row legends keep it on both sides. */
export const LEGEND_SIDE_MARGIN_PX = 18;
/** Least room above and below legends. */
export const LEGEND_EDGE_PX = 14;

/** The most of a chart's width that a name in a legend beside the plot takes. */
const SIDE_SHARE = 0.25;
/** Shorter words are never split. */
const LEAST_SPLIT_EM = 6;
/** Least width for a name beside a plot of fixed width, as the chart grows around it. */
const BESIDE_FIXED_PLOT_PX = 140;

export interface LegendMeasures {
  entryHeight: number;
  entryGap: number;
  swatchWidth: number;
  swatchGap: number;
  columnGap: number;
  /** Distance between the entries of a row. */
  rowEntryGap: number;
  baselineShift: number;
}

export function legendMeasures(fontSize: number): LegendMeasures {
  const em = fontSize / 14;
  return {
    entryHeight: 14.75 * em,
    entryGap: 5.25 * em,
    swatchWidth: 19.75 * em,
    swatchGap: 4 * em,
    columnGap: 8 * em,
    rowEntryGap: fontSize,
    baselineShift: 1.06 * em,
  };
}

/** Where the names of a legend may break: nowhere, between words, or in long words too. */
export type NameBreaks = "none" | "words" | "anywhere";

/** The entries of a group in rows or columns. */
export function layoutLegendBlock(
  model: RenderModel,
  view: LegendView,
  fontSize: number,
  breaks: NameBreaks = "anywhere",
): LegendBlockLayout {
  const measures = legendMeasures(fontSize);
  const usualPx = nameWidthLimit(model, view) - measures.swatchWidth - measures.swatchGap;
  const wordsPx = Math.max(usualPx, ...view.items.map(({ text }) => widestWordWidth(text, fontSize)));
  const nameWidthPx = {
    none: Number.POSITIVE_INFINITY,
    words: wordsPx,
    anywhere: Math.min(wordsPx, Math.max(usualPx, LEAST_SPLIT_EM * fontSize)),
  }[breaks];
  const entries = view.items.map((item) => measureEntry(item, fontSize, measures, nameWidthPx));
  const block = isColumnLegend(view)
    ? columnLayout(model, view, entries, measures)
    : rowLayout(model, view, entries, measures);
  return { ...block, fontSize };
}

const isColumnLegend = (view: LegendView) =>
  view.spec.layout === "column" || (!view.detached && isSideLegend(view));

interface MeasuredEntry extends LegendEntry {
  textWidth: number;
  lineCount: number;
  rowHeight: number;
  width: number;
}

/** Long names wrap before a legend beside the plot takes it most of the chart. */
function nameWidthLimit(model: RenderModel, view: LegendView): number {
  if (view.detached) return Number.POSITIVE_INFINITY;
  if (!isSideLegend(view)) return model.width - 2 * LEGEND_SIDE_MARGIN_PX;
  return Math.max(SIDE_SHARE * model.width, fixedPlotSize(model.spec)?.width ? BESIDE_FIXED_PLOT_PX : 0);
}

function measureEntry(
  entry: LegendEntry,
  fontSize: number,
  measures: LegendMeasures,
  maxWidthPx: number,
): MeasuredEntry {
  const lines = wrapText(entry.text, Math.max(maxWidthPx, minHyphenWidth(fontSize)), fontSize, true);
  const textWidth = widestLineWidth(lines, fontSize);
  const lineCount = lines.length;
  return {
    ...entry,
    text: lines.join("\n"),
    textWidth,
    lineCount,
    rowHeight:
      lineCount > 1 ? Math.max(measures.entryHeight, 1.2 * fontSize * lineCount) : measures.entryHeight,
    width: measures.swatchWidth + measures.swatchGap + textWidth,
  };
}

function columnLayout(
  model: RenderModel,
  view: LegendView,
  entries: readonly MeasuredEntry[],
  { entryHeight, entryGap, columnGap }: LegendMeasures,
): Omit<LegendBlockLayout, "fontSize"> {
  const available = view.detached
    ? Number.POSITIVE_INFINITY
    : model.height - Math.max(LEGEND_EDGE_PX, captionBlockHeight(model.spec, model.width)) - LEGEND_EDGE_PX;
  const maxHeight = Math.max(1, Math.min(available, view.spec.height ?? Number.POSITIVE_INFINITY));

  const columns: { entries: MeasuredEntry[]; height: number }[] = [];
  for (const entry of entries) {
    const column = columns.at(-1);
    if (column && column.height + entryGap + entry.rowHeight <= maxHeight) {
      column.entries.push(entry);
      column.height += entryGap + entry.rowHeight;
    } else {
      columns.push({ entries: [entry], height: entry.rowHeight });
    }
  }

  const height = Math.max(0, ...columns.map((column) => column.height));
  const shift = shortColumnShift(view);
  const placed: PlacedLegendEntry[] = [];
  let x = 0;
  for (const column of columns) {
    let top = (height - column.height) * shift;
    for (const { width: _, ...entry } of column.entries) {
      placed.push({ ...entry, x, top, y: top + (entry.rowHeight - entryHeight) / 2 });
      top += entry.rowHeight + entryGap;
    }
    x += Math.max(...column.entries.map((entry) => entry.width)) + columnGap;
  }
  return { entries: placed, width: Math.max(0, x - columnGap), height };
}

/** Columns line up at the end that is nearest to the chart's edge. */
function shortColumnShift(view: LegendView): number {
  if (view.detached) return 0;
  if (isSideLegend(view)) return legendAlong(view.spec);
  return view.position[0] === "b" ? 1 : 0;
}

function rowLayout(
  model: RenderModel,
  view: LegendView,
  entries: readonly MeasuredEntry[],
  { entryHeight, entryGap, rowEntryGap }: LegendMeasures,
): Omit<LegendBlockLayout, "fontSize"> {
  const available = view.detached ? Number.POSITIVE_INFINITY : model.width - 2 * LEGEND_SIDE_MARGIN_PX;
  const maxWidth = Math.min(available, view.spec.width ?? Number.POSITIVE_INFINITY);
  const rowHeight = Math.max(entryHeight, ...entries.map((entry) => entry.rowHeight));
  const pitch = rowHeight + entryGap;

  const placed: PlacedLegendEntry[] = [];
  let row = 0;
  let x = 0;
  let width = 0;
  for (const { width: entryWidth, ...entry } of entries) {
    if (x > 0 && x + entryWidth > maxWidth) {
      row += 1;
      x = 0;
    }
    const top = row * pitch;
    placed.push({ ...entry, x, top, rowHeight, y: top + (rowHeight - entryHeight) / 2 });
    width = Math.max(width, x + entryWidth);
    x += entryWidth + rowEntryGap;
  }
  return { entries: placed, width, height: entries.length > 0 ? (row + 1) * pitch - entryGap : 0 };
}
