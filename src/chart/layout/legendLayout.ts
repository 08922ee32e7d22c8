import type { LegendGroup, LegendPosition, LineStyle, SeriesSpec } from "../../kernel/model/chartModel";
import { legendGroups, normalizeLegendPosition, seriesLegendGroup } from "../../kernel/model/legendGroups";
import { minHyphenWidth, widestLineWidth, wrapText } from "../../kernel/text/textMeasure";
import { memoByRenderModel } from "../labels/memoByModel";
import { markPaint } from "../marks/markPaint";
import { captionBlockHeight, footnoteBlockHeight } from "./captionLayout";
import type { RenderModel, RenderSeries } from "./renderModel";
import { legendFontSize, renderSeriesPlace, showsSideSeriesLabels } from "./sideSeriesLabels";

/** One legend group as it is drawn. */
export interface LegendView {
  id: string;
  spec: LegendGroup;
  items: readonly LegendEntry[];
  detached: boolean;
  position: LegendPosition;
}

export interface LegendEntry {
  /** The series id. */
  key: string;
  text: string;
  fill: string;
  swatch: "rect" | "dot" | "line";
  /** Of line swatches. */
  marker?: SeriesSpec["marker"];
  /** Of rect and dot swatches. */
  outline?: LineStyle;
}

/** Entries relative to the block's top-left corner. */
export interface LegendBlockLayout {
  entries: readonly PlacedLegendEntry[];
  width: number;
  height: number;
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

export interface AttachedLegendLayout {
  view: LegendView;
  block: LegendBlockLayout;
  /** Room taken by earlier groups on the same side, which stand nearer to the chart's edge. */
  inset: number;
}

export type LegendSide = "top" | "bottom" | "left" | "right";

/** Between the chart's edge and a legend beside the plot; row legends keep it on both sides. */
export const LEGEND_SIDE_MARGIN_PX = 18;
/** Keeps a legend beside the plot off grid lines and axis labels. */
const PLOT_GAP_PX = 10;
/** The most of a chart's width that a name in a legend beside the plot takes. */
const SIDE_SHARE = 0.25;
const MOST_OF_WIDTH = 0.5;
const MOST_OF_HEIGHT = 0.4;
/** Least room above and below legends. */
export const LEGEND_EDGE_PX = 14;

export interface LegendMeasures {
  entryHeight: number;
  entryGap: number;
  swatchWidth: number;
  swatchGap: number;
  columnGap: number;
  /** Between the entries of a row. */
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

/** The legend groups that list at least one series, the default group first. */
export const legendViews = memoByRenderModel((model): LegendView[] => {
  const listed = model.series.filter((series) => isListed(model, series) && (series.name || series.id));
  return legendGroups(model.spec).flatMap((spec) => {
    const items = listed
      .filter((series) => seriesLegendGroup(model.spec, series.id) === spec.id)
      .map((series) => legendEntry(model, series));
    if (items.length === 0) return [];
    const position = normalizeLegendPosition(spec.position);
    return [{ id: spec.id, spec, items, detached: spec.detached !== undefined, position }];
  });
});

export const attachedLegendViews = (model: RenderModel) =>
  legendViews(model).filter((view) => !view.detached);

/**
 * The groups around the plot with the room that those before them take. One that would leave the plot too
 * little shows again when the chart is larger.
 */
export const attachedLegendLayouts = memoByRenderModel((model): AttachedLegendLayout[] => {
  const taken: Record<string, number> = {};
  return attachedLegendViews(model).flatMap((view) => {
    const block = layoutLegendBlock(model, view, legendFontSize(model));
    const side = view.position[0];
    const inset = taken[side] ?? 0;
    const end = inset + bandSize(side, block);
    if (end > mostOfChart(model, view)) return [];
    taken[side] = end;
    return [{ view, block, inset }];
  });
});

function mostOfChart(model: RenderModel, view: LegendView): number {
  const { spec, width, height } = model;
  if (isSideLegend(view)) return MOST_OF_WIDTH * width;
  return MOST_OF_HEIGHT * (height - captionBlockHeight(spec, width) - footnoteBlockHeight(spec, width));
}

/** Room that the legend groups on one side of the plot take. */
export function legendSideExtent(model: RenderModel, side: LegendSide): number {
  const layouts = attachedLegendLayouts(model).filter(({ view }) => view.position[0] === side[0]);
  const isBeside = side === "left" || side === "right";
  const gap = isBeside && layouts.length > 0 ? PLOT_GAP_PX : 0;
  return layouts.reduce((sum, { block }) => sum + bandSize(side[0], block), gap);
}

export const hasLegendOnSide = (model: RenderModel, side: LegendSide) =>
  attachedLegendLayouts(model).some(({ view }) => view.position[0] === side[0]);

export function layoutLegendBlock(model: RenderModel, view: LegendView, fontSize: number): LegendBlockLayout {
  const measures = legendMeasures(fontSize);
  const nameWidthPx = nameWidthLimit(model, view) - measures.swatchWidth - measures.swatchGap;
  const entries = view.items.map((item) => measureEntry(item, fontSize, measures, nameWidthPx));
  return isColumnLegend(view)
    ? columnLayout(model, view, entries, measures)
    : rowLayout(model, view, entries, measures);
}

export const isSideLegend = ({ position }: LegendView) => position[0] === "l" || position[0] === "r";

/** 0..1 along the group's edge: as stored, else the start, middle or end that its position names. */
export function legendAlong(group: LegendGroup): number {
  if (group.along !== undefined && Number.isFinite(group.along)) return Math.min(1, Math.max(0, group.along));
  const place = normalizeLegendPosition(group.position)[1];
  if (place === "c" || place === "m") return 0.5;
  return place === "r" || place === "b" ? 1 : 0;
}

function isListed(model: RenderModel, series: RenderSeries): boolean {
  const place = renderSeriesPlace(model, series);
  return place === "legend" || (place !== "hidden" && !showsSideSeriesLabels(model));
}

function legendEntry(model: RenderModel, series: RenderSeries): LegendEntry {
  const { type } = model.spec;
  const entry = { key: series.id, text: series.name || series.id };
  const isPointChart = type === "scatter" || type === "bubble";
  if (series.shape === "line" && !isPointChart) {
    const marker = model.spec.series?.[series.id]?.marker;
    return { ...entry, fill: series.color, swatch: "line", marker };
  }
  const { fill, outline } = markPaint(model, series, 0);
  return { ...entry, fill: fill || series.color, swatch: isPointChart ? "dot" : "rect", outline };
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
  return isSideLegend(view) ? SIDE_SHARE * model.width : model.width - 2 * LEGEND_SIDE_MARGIN_PX;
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
): LegendBlockLayout {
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
): LegendBlockLayout {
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

function bandSize(side: string, block: LegendBlockLayout): number {
  if (side === "l" || side === "r") return Math.ceil(block.width + 10);
  return Math.ceil(block.height + (side === "t" ? 10 : 2));
}
