import { clamp } from "../../base/clamp";
import type { ChartSpec, GanttSpec, Table, TextStyle } from "../../kernel/model/chartModel";
import { pointKey } from "../../kernel/model/chartModel";
import { estimateTextWidth, widestLineWidth } from "../../kernel/text/textMeasure";
import { ganttColumnKinds } from "../../kernel/values/ganttItems";
import {
  calendarDayCount,
  ganttCalendarRange,
  ganttSnapUnit,
  hidesWeekends,
  type Timeline,
} from "../../models/gantt/ganttCalendar";
import { ganttCellSpans, ganttCellText, hasSeparatorAbove } from "../../models/gantt/ganttCells";
import { captionBlockHeight, footnoteBlockHeight } from "../layout/captionLayout";
import type { RenderModel, Viewport } from "../layout/renderModel";
import { DEFAULT_FONT_SIZE, smallerFontSizes } from "../textDefaults";
import { layoutGanttHeader } from "./ganttHeader";
import { layoutGanttFooter } from "./ganttLanes";
import {
  COLUMN_GAP,
  footerFontSize,
  GANTT_PADDING,
  type GanttFonts,
  type GanttLayout,
  type GanttTextColumn,
  type GanttTextKind,
  isCompactGantt,
  rowTextSlack,
  SPAN_MARKER_WIDTH,
} from "./ganttLayoutTypes";
import { cellLines } from "./ganttTexts";

/** A laid out Gantt chart. Table and settings are those of the document itself, not copies. */
export interface GanttChart {
  table: Table;
  gantt: GanttSpec;
  layout: GanttLayout;
  /** Height of the title block, under which the layout begins. */
  captionTop: number;
}

/** Nothing for other charts. */
export function ganttLayoutForModel({ table, spec, width, height }: RenderModel): GanttChart | undefined {
  const { gantt } = spec;
  if (spec.type !== "gantt" || !gantt) return undefined;
  const styles = ganttTextStyles(spec);
  const captionTop = captionBlockHeight(spec, width);
  const size = { width, height: height - captionTop - footnoteBlockHeight(spec, width) };
  const layout = layoutReadableGantt(table, gantt, size, styles);
  return { table, gantt, layout, captionTop };
}

/** Hardly readable, but better than none. */
const LAST_RESORT_FONTS = [7, 6];

/**
 * When rows are too low or too narrow for their names, makes the texts smaller before names are cut, and then the column
 * of names wider. When some are cut at any size, it cuts as few as possible. Texts with a size of their own keep it.
 */
function layoutReadableGantt(
  table: Table,
  gantt: GanttSpec,
  size: Viewport,
  { rows, scales, labels }: Record<GanttTextKind, TextStyle | undefined>,
): GanttLayout {
  // A user who narrows the column of names cuts them, and changes no sizes.
  const automatic = { ...gantt, labelColumnPx: undefined };
  const ownShare = (gantt.labelColumnPx ?? 0) / size.width;
  const sizes = smallerFontSizes();
  let rowFont = rows?.fontSize;
  const hasBoldRows = rows?.fontWeight === "bold";
  const layOut = (font: number, share = USUAL_NAMES_SHARE) => {
    const scaleFont = scales?.fontSize ?? Math.min(DEFAULT_FONT_SIZE, font + 1);
    const labelFont = labels?.fontSize ?? font;
    const withFooter = (footer: number) => {
      const fonts = { rows: rowFont ?? font, scales: scaleFont, labels: labelFont, footer, hasBoldRows };
      return layoutGantt(table, automatic, size, fonts, Math.max(share, ownShare));
    };
    // For want of room under the timeline, only the texts there get smaller.
    const smallerFonts = labels?.fontSize ? [] : sizes.filter((each) => each < font);
    const missing = (layout: GanttLayout) => layout.missingFooterLabels;
    return leastFaulty(missing, withFooter(labelFont), smallerFonts, withFooter);
  };
  let layout = layOut(DEFAULT_FONT_SIZE);
  // A plan without any names says nothing.
  if (rowFont && isCompactGantt(layout)) {
    rowFont = undefined;
    layout = layOut(DEFAULT_FONT_SIZE);
  }
  const smallerFonts = rowFont ? [] : sizes.slice(1);
  const smallest = smallerFonts.pop() ?? DEFAULT_FONT_SIZE;
  const names = (each: GanttLayout) => cutNames(table, gantt, each);
  const texts = (each: GanttLayout) => 1000 * names(each) + cutCells(table, gantt, each);
  // Cut cells alone don't call for the smallest size.
  layout = leastFaulty(texts, layout, smallerFonts, layOut);
  layout = leastFaulty(names, layout, [USUAL_NAMES_SHARE, MOST_NAMES_SHARE], (share) =>
    layOut(smallest, share),
  );
  layout = leastFaulty((each) => Number(isCompactGantt(each)), layout, LAST_RESORT_FONTS, layOut);
  return gantt.labelColumnPx ? layoutGantt(table, gantt, size, layout.fonts) : layout;
}

/** The first layout with the fewest faults. Others than `best` are only laid out while it has some. */
function leastFaulty(
  faultsOf: (layout: GanttLayout) => number,
  best: GanttLayout,
  others: readonly number[],
  layOut: (other: number) => GanttLayout,
): GanttLayout {
  let least = faultsOf(best);
  for (const other of others) {
    if (least === 0) break;
    const layout = layOut(other);
    const faults = faultsOf(layout);
    if (faults < least) [best, least] = [layout, faults];
  }
  return best;
}

/** How many activities have no whole name. */
function cutNames(table: Table, gantt: GanttSpec, layout: GanttLayout): number {
  if (isCompactGantt(layout)) return Number.POSITIVE_INFINITY;
  return table.series.filter(({ id, name }) => isCut(rowNameLines(gantt, layout, id, name), name)).length;
}

/** How many cells and headers of text columns are cut. */
function cutCells(table: Table, gantt: GanttSpec, { textColumns, fonts, rowHeight }: GanttLayout): number {
  const cells = textColumns.flatMap(({ column, width }) => {
    const room = width - COLUMN_GAP;
    const header = table.categories[column].trim();
    return [
      isCut(cellLines(header, room, fonts.scales, 1, fonts.scales), header),
      ...table.series.map(({ id }, row) => {
        const text = gantt.cellKinds?.[pointKey(id, column)] ? "" : ganttCellText(table, row, column);
        return isCut(cellLines(text, cellTextRoom(width, fonts), rowHeight, 2, fonts.rows), text);
      }),
    ];
  });
  return cells.filter(Boolean).length;
}

const isCut = (lines: readonly string[], whole: string) =>
  lines.at(-1)?.endsWith("…") === true && !whole.endsWith("…");

export const rowNameLines = (gantt: GanttSpec, layout: GanttLayout, rowId: string, name: string) =>
  cellLines(
    name,
    (layout.labelWidth - COLUMN_GAP - rowIndent(gantt, rowId)) / rowTextSlack(layout.fonts),
    layout.rowHeight,
    2,
    layout.fonts.rows,
  );

/** The styles of the same texts that have their sizes in `GanttFonts`. */
export function ganttTextStyles({ labels, axes }: ChartSpec): Record<GanttTextKind, TextStyle | undefined> {
  return {
    rows: labels?.categories?.style,
    scales: axes?.x?.labels?.style,
    labels: labels?.points?.style ?? labels?.segments?.style,
  };
}

const MIN_HEIGHT = 10;
/** The part of the chart that the footer may take at any rate, and the height that it leaves to each row beyond that. */
const USUAL_FOOTER_SHARE = 0.35;
const LEAST_ROW_EM = 2;
/** The widest part of the chart that names take, as long as their texts can get smaller. */
const USUAL_NAMES_SHARE = 0.4;
const MOST_NAMES_SHARE = 0.55;
const LEAST_TIMELINE_SHARE = 0.4;

/** `namesShare` is the widest part of the chart that the column of names takes. */
export function layoutGantt(
  table: Table,
  gantt: GanttSpec,
  size: Viewport,
  fonts: GanttFonts,
  namesShare = USUAL_NAMES_SHARE,
): GanttLayout {
  const height = Math.max(MIN_HEIGHT, size.height);
  const calendar = ganttCalendarRange(gantt);
  const hideWeekends = hidesWeekends(gantt);
  const weekStartsOn = gantt.calendar?.weekStartsOn ?? 1;

  const columns = textColumns(table, gantt, size.width, fonts);
  const columnsWidth = columns.reduce((sum, { width }) => sum + width, columns.length > 0 ? COLUMN_GAP : 0);
  const freeShare = 1 - LEAST_TIMELINE_SHARE - columnsWidth / size.width;
  const share = Math.max(USUAL_NAMES_SHARE, Math.min(namesShare, freeShare));
  const labelWidth = ganttLabelColumnWidth(table, gantt, size.width, fonts, share);
  const timelineLeft = GANTT_PADDING + labelWidth;
  const timelineWidth = Math.max(1, size.width - timelineLeft - GANTT_PADDING - columnsWidth);
  const timelineRight = timelineLeft + timelineWidth;
  const timeline: Timeline = {
    timelineLeft,
    pxPerDay: timelineWidth / calendarDayCount(calendar, hideWeekends),
    calendar,
    hideWeekends,
  };

  const headerRows = layoutGanttHeader(table, gantt, timeline, {
    labelWidth,
    timelineWidth,
    weekStartsOn,
    fonts,
  });
  const bodyTop = GANTT_PADDING + headerRows.reduce((sum, row) => sum + row.height, 0);
  const frame = { ...timeline, timelineRight, chartWidth: size.width };
  const rowsPx = LEAST_ROW_EM * fonts.rows * table.series.length;
  const footerPx = Math.max(USUAL_FOOTER_SHARE * height, height - bodyTop - rowsPx);
  const footer = layoutGanttFooter(gantt, frame, footerFontSize(fonts), footerPx);
  const body = layoutRows(table, gantt, fonts, bodyTop, height - bodyTop - footer.footerHeight);
  const { rowHeight } = body;
  return {
    ...timeline,
    ...body,
    ...footer,
    labelWidth,
    timelineRight,
    textColumns: columns.map((column) => ({ ...column, x: timelineRight + column.x })),
    frameRight: timelineRight + columnsWidth,
    weekStartsOn,
    headerRows,
    bodyTop,
    footerTop: bodyTop + body.bodyHeight,
    barHeight: gantt.barWeight
      ? clamp(rowHeight * gantt.barWeight, 2, 28)
      : clamp(fonts.scales * 0.56, 3, rowHeight * 0.6),
    markerSize: clamp(fonts.scales * 0.7, 6, Math.max(6, 0.7 * rowHeight)),
    snapUnit: ganttSnapUnit(calendar, timelineWidth, hideWeekends),
    fonts,
  };
}

function ganttLabelColumnWidth(
  table: Table,
  gantt: GanttSpec,
  chartWidth: number,
  fonts: GanttFonts,
  share: number,
): number {
  if (gantt.labelColumnPx) return Math.max(20, gantt.labelColumnPx);
  const scaleLabels = Object.values(gantt.calendar?.scales ?? {}).flatMap(({ show, label }) =>
    show === false ? [] : [label?.trim() ?? ""],
  );
  const names = table.series.map(({ id, name }) => ({ name, indent: rowIndent(gantt, id) }));
  const widest = Math.max(
    estimateTextWidth(table.corner?.trim() ?? "", fonts.scales),
    widestLineWidth(scaleLabels, fonts.scales),
    ...names.map(
      ({ name, indent }) => indent + Math.ceil(rowTextSlack(fonts) * estimateTextWidth(name, fonts.rows)),
    ),
  );
  return Math.min(widest + COLUMN_GAP, Math.max(60, share * chartWidth));
}

const INDENT_STEP = 10;

/** How far the name of a row is moved in. */
export const rowIndent = (gantt: GanttSpec, rowId: string) =>
  INDENT_STEP * (gantt.rows?.[rowId]?.indent ?? 0);

/** Side of checkboxes and Harvey balls in cells. */
export const cellGlyphSize = ({ rows }: GanttFonts) => 0.75 * rows;

/** The widest text, by its estimate, that leaves the gap to the next column. */
export const cellTextRoom = (columnWidth: number, fonts: GanttFonts) =>
  (columnWidth - COLUMN_GAP) / rowTextSlack(fonts);

const MAX_COLUMNS_SHARE = 0.35;

/**
 * Text columns, starting at the right end of the timeline. Narrow ones keep their width, wide ones share the remaining
 * one.
 */
function textColumns(
  table: Table,
  gantt: GanttSpec,
  chartWidth: number,
  fonts: GanttFonts,
): GanttTextColumn[] {
  const { spans } = ganttCellSpans(table, gantt);
  const widthBeforeGap = (text: string, fontSize: number) =>
    Math.ceil(rowTextSlack(fonts) * estimateTextWidth(text, fontSize));
  const cellWidth = (rowId: string, row: number, column: number) => {
    const key = pointKey(rowId, column);
    if (gantt.cellKinds?.[key]) return cellGlyphSize(fonts);
    const marker = spans.has(key) ? SPAN_MARKER_WIDTH : 0;
    return marker + widthBeforeGap(ganttCellText(table, row, column), fonts.rows);
  };
  const columns = ganttColumnKinds(table, gantt).flatMap((kind, column) => {
    if (kind !== "text") return [];
    const header = widthBeforeGap(table.categories[column].trim(), fonts.scales);
    const cells = table.series.map(({ id }, row) => cellWidth(id, row, column));
    return [{ column, x: 0, width: Math.max(header, ...cells) + COLUMN_GAP }];
  });

  let room = Math.max(0, MAX_COLUMNS_SHARE * chartWidth - COLUMN_GAP);
  const narrowestFirst = columns.toSorted((a, b) => a.width - b.width);
  for (const [index, column] of narrowestFirst.entries()) {
    column.width = Math.min(column.width, room / (columns.length - index));
    room -= column.width;
  }
  let x = COLUMN_GAP;
  for (const column of columns) {
    column.x = x;
    x += column.width;
  }
  return columns;
}

/** All rows are of one height; what is left over becomes gaps around them. */
function layoutRows(table: Table, gantt: GanttSpec, fonts: GanttFonts, bodyTop: number, room: number) {
  const count = table.series.length;
  const height = Math.max(2, room);
  const isSeparated = table.series.map(({ id }, row) => row > 0 && hasSeparatorAbove(gantt, id));
  const separators = isSeparated.filter(Boolean).length;
  const textHeight = 1.08 * fonts.rows;
  const ruleGap = count > 0 ? Math.max(0, (height - count * textHeight) / (2 * count + separators + 1)) : 0;
  const rowHeight = ruleGap > 0 ? textHeight + 2 * ruleGap : height / Math.max(1, count);
  let above = 0;
  const rowOffsets = isSeparated.map((separated, row) => {
    if (separated) above += ruleGap;
    return row * rowHeight + above;
  });
  const bodyHeight = count > 0 ? height : 0;
  const rowsTop = bodyTop + (bodyHeight - (count * rowHeight + above)) / 2;
  return { bodyHeight, rowsTop, rowHeight, rowOffsets, ruleGap };
}
