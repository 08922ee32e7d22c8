import { clamp } from "../../base/clamp";
import type { ChartSpec, GanttScaleKind, GanttSpec, Table, TextStyle } from "../../kernel/model/chartModel";
import { pointKey } from "../../kernel/model/chartModel";
import { estimateTextWidth, widestLineWidth } from "../../kernel/text/textMeasure";
import { ganttColumnKinds } from "../../kernel/values/ganttItems";
import {
  calendarDayCount,
  dateToX,
  ganttCalendarRange,
  ganttSnapUnit,
  hidesWeekends,
  type Timeline,
} from "../../models/gantt/ganttCalendar";
import { ganttCellSpans, ganttCellText, hasSeparatorAbove } from "../../models/gantt/ganttCells";
import {
  chooseGanttScales,
  type GanttScaleCell,
  ganttScaleCells,
  ganttScaleLabel,
  shorterScaleFormats,
} from "../../models/gantt/ganttScales";
import { captionBlockHeight, footnoteBlockHeight } from "../layout/captionLayout";
import type { RenderModel, Viewport } from "../layout/renderModel";
import { DEFAULT_FONT_SIZE, smallerFontSizes } from "../textDefaults";
import { layoutGanttFooter } from "./ganttLanes";
import {
  COLUMN_GAP,
  GANTT_PADDING,
  type GanttFonts,
  type GanttHeaderRow,
  type GanttLayout,
  type GanttTextColumn,
  isCompactGantt,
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

/** Cells of text columns make the texts no smaller than this. */
const SMALLEST_FONT_FOR_CELLS = 10;

/**
 * When rows are too low or too narrow for their names, makes the texts smaller before names are cut, and then the column
 * of names wider. When some are cut at any size, it cuts as few as possible. Texts with a size of their own keep it.
 */
function layoutReadableGantt(
  table: Table,
  gantt: GanttSpec,
  size: Viewport,
  { rows, scales, labels }: Record<keyof GanttFonts, TextStyle | undefined>,
): GanttLayout {
  const layOut = (font: number, share = USUAL_NAMES_SHARE): GanttLayout => {
    const fonts: GanttFonts = {
      rows: rows?.fontSize ?? font,
      scales: scales?.fontSize ?? Math.min(DEFAULT_FONT_SIZE, font + 1),
      labels: labels?.fontSize ?? font,
    };
    const layout = layoutGantt(table, gantt, size, fonts, { share });
    if (layout.missingFooterLabels === 0 || labels?.fontSize) return layout;
    // For want of room under the timeline, only the labels get smaller.
    const withSmallerLabels = smallerFontSizes().flatMap((smaller) =>
      smaller < font ? layoutGantt(table, gantt, size, { ...fonts, labels: smaller }, { share }) : [],
    );
    const missing = (each: GanttLayout) => each.missingFooterLabels;
    return [layout, ...withSmallerLabels].reduce((best, each) =>
      missing(each) < missing(best) ? each : best,
    );
  };
  const smallerFonts = rows?.fontSize ? [] : smallerFontSizes().slice(1);
  let best = layOut(DEFAULT_FONT_SIZE);
  // A plan without any names says nothing.
  if (rows?.fontSize && isCompactGantt(best)) {
    return layoutReadableGantt(table, gantt, size, { rows: undefined, scales, labels });
  }
  let least = cutTexts(table, gantt, best);
  if (gantt.labelColumnPx && least.names > 0) {
    // Dragging the edge of the names changes their width, and no sizes.
    const automatic = layoutReadableGantt(table, { ...gantt, labelColumnPx: undefined }, size, {
      rows,
      scales,
      labels,
    });
    return layoutGantt(table, gantt, size, automatic.fonts);
  }
  const attempt = (font: number, share?: number) => {
    const layout = layOut(font, share);
    const cut = cutTexts(table, gantt, layout);
    const isBetter = cut.names < least.names || (cut.names === least.names && cut.cells < least.cells);
    if (isBetter) [best, least] = [layout, cut];
  };
  const isDone = (font: number) => least.names === 0 && (least.cells === 0 || font < SMALLEST_FONT_FOR_CELLS);
  for (const font of smallerFonts) {
    if (!isDone(font)) attempt(font);
  }
  if (least.names > 0) attempt(smallerFonts.at(-1) ?? DEFAULT_FONT_SIZE, MOST_NAMES_SHARE);
  for (const font of LAST_RESORT_FONTS) {
    if (isCompactGantt(best)) attempt(font);
  }
  return best;
}

interface CutTexts {
  /** Of activities. */
  names: number;
  /** Of text columns, with their headers. */
  cells: number;
}

function cutTexts(table: Table, gantt: GanttSpec, layout: GanttLayout): CutTexts {
  if (isCompactGantt(layout)) return { names: Number.POSITIVE_INFINITY, cells: 0 };
  const isCut = (lines: readonly string[], whole: string) =>
    lines.at(-1)?.endsWith("…") === true && !whole.endsWith("…");
  const cutNames = table.series.filter(({ id, name }) => isCut(rowNameLines(gantt, layout, id, name), name));
  const { fonts, rowHeight } = layout;
  const cells = layout.textColumns.flatMap(({ column, width }) => {
    const room = width - COLUMN_GAP;
    const header = table.categories[column].trim();
    return [
      isCut(cellLines(header, room, fonts.scales, 1, fonts.scales), header),
      ...table.series.map(({ id }, row) => {
        const text = gantt.cellKinds?.[pointKey(id, column)] ? "" : ganttCellText(table, row, column);
        return isCut(cellLines(text, room, rowHeight, 2, fonts.rows), text);
      }),
    ];
  });
  return { names: cutNames.length, cells: cells.filter(Boolean).length };
}

export const rowNameLines = (gantt: GanttSpec, layout: GanttLayout, rowId: string, name: string) =>
  cellLines(
    name,
    (layout.labelWidth - COLUMN_GAP - rowIndent(gantt, rowId)) / ROW_NAME_SLACK,
    layout.rowHeight,
    2,
    layout.fonts.rows,
  );

/** The styles of the same texts that have their sizes in `GanttFonts`. */
export function ganttTextStyles({
  labels,
  axes,
}: ChartSpec): Record<keyof GanttFonts, TextStyle | undefined> {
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
/** Between the corner text and the label of a scale in the same row. */
const CORNER_LABEL_GAP = 4;

interface NameColumn {
  /** The widest part of the chart that it takes. */
  share: number;
  /** A scale's label that gets room beside the corner text. */
  cornerLabel?: string;
}

export function layoutGantt(
  table: Table,
  gantt: GanttSpec,
  size: Viewport,
  fonts: GanttFonts,
  names: NameColumn = { share: USUAL_NAMES_SHARE },
): GanttLayout {
  const height = Math.max(MIN_HEIGHT, size.height);
  const calendar = ganttCalendarRange(gantt);
  const hideWeekends = hidesWeekends(gantt);
  const weekStartsOn = gantt.calendar?.weekStartsOn ?? 1;

  const columns = textColumns(table, gantt, size.width, fonts);
  const columnsWidth = columns.reduce((sum, { width }) => sum + width, columns.length > 0 ? COLUMN_GAP : 0);
  const freeShare = 1 - LEAST_TIMELINE_SHARE - columnsWidth / size.width;
  const share = Math.max(USUAL_NAMES_SHARE, Math.min(names.share, freeShare));
  const labelWidth = ganttLabelColumnWidth(table, gantt, size.width, fonts, { ...names, share });
  const timelineLeft = GANTT_PADDING + labelWidth;
  const timelineWidth = Math.max(1, size.width - timelineLeft - GANTT_PADDING - columnsWidth);
  const timelineRight = timelineLeft + timelineWidth;
  const timeline: Timeline = {
    timelineLeft,
    pxPerDay: timelineWidth / calendarDayCount(calendar, hideWeekends),
    calendar,
    hideWeekends,
  };

  const headerRows = layoutHeader(table, gantt, timeline, { labelWidth, timelineWidth, weekStartsOn, fonts });
  const last = headerRows.at(-1);
  const leftOut = last && !last.label ? gantt.calendar?.scales?.[last.kind]?.label?.trim() : undefined;
  if (leftOut && names.cornerLabel === undefined) {
    return layoutGantt(table, gantt, size, fonts, { ...names, cornerLabel: leftOut });
  }
  const bodyTop = GANTT_PADDING + headerRows.reduce((sum, row) => sum + row.height, 0);
  const frame = { ...timeline, timelineRight, chartWidth: size.width };
  const rowsPx = LEAST_ROW_EM * fonts.rows * table.series.length;
  const footerPx = Math.max(USUAL_FOOTER_SHARE * height, height - bodyTop - rowsPx);
  const footer = layoutGanttFooter(gantt, frame, fonts.labels, footerPx);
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
  { share, cornerLabel }: NameColumn,
): number {
  if (gantt.labelColumnPx) return Math.max(20, gantt.labelColumnPx);
  const scaleLabels = Object.values(gantt.calendar?.scales ?? {}).flatMap(({ show, label }) =>
    show === false ? [] : [label?.trim() ?? ""],
  );
  const names = table.series.map(({ id, name }) => ({ name, indent: rowIndent(gantt, id) }));
  const corner = table.corner?.trim() ?? "";
  const besideCorner = cornerLabel ? estimateTextWidth(cornerLabel, fonts.scales) + CORNER_LABEL_GAP : 0;
  const widest = Math.max(
    estimateTextWidth(corner, fonts.scales) + besideCorner,
    widestLineWidth(scaleLabels, fonts.scales),
    ...names.map(
      ({ name, indent }) => indent + Math.ceil(ROW_NAME_SLACK * estimateTextWidth(name, fonts.rows)),
    ),
  );
  return Math.min(widest + COLUMN_GAP, Math.max(60, share * chartWidth));
}

/** Lower-case text is drawn this much wider than it is estimated: more than the gap, for a long name. */
const ROW_NAME_SLACK = 1.06;

const INDENT_STEP = 10;

/** How far the name of a row is moved in. */
export const rowIndent = (gantt: GanttSpec, rowId: string) =>
  INDENT_STEP * (gantt.rows?.[rowId]?.indent ?? 0);

/** Side of checkboxes and Harvey balls in cells. */
export const cellGlyphSize = ({ rows }: GanttFonts) => 0.75 * rows;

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
  const cellWidth = (rowId: string, row: number, column: number) => {
    const key = pointKey(rowId, column);
    if (gantt.cellKinds?.[key]) return cellGlyphSize(fonts);
    const marker = spans.has(key) ? SPAN_MARKER_WIDTH : 0;
    return marker + estimateTextWidth(ganttCellText(table, row, column), fonts.rows);
  };
  const columns = ganttColumnKinds(table, gantt).flatMap((kind, column) => {
    if (kind !== "text") return [];
    const header = estimateTextWidth(table.categories[column].trim(), fonts.scales);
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

interface HeaderFrame {
  labelWidth: number;
  timelineWidth: number;
  weekStartsOn: number;
  fonts: GanttFonts;
}

/** The scales whose labels fit, each in the longest format that does. */
function layoutHeader(
  { corner }: Table,
  { calendar }: GanttSpec,
  timeline: Timeline,
  { labelWidth, timelineWidth, weekStartsOn, fonts }: HeaderFrame,
): GanttHeaderRow[] {
  const height = 1.35 * fonts.scales;
  const rows: GanttHeaderRow[] = chooseGanttScales(
    timeline.calendar,
    timelineWidth,
    fonts.scales,
    calendar?.scales,
    timeline.hideWeekends,
  )
    .flatMap(({ kind, format }) => {
      const cells = ganttScaleCells(kind, timeline.calendar, weekStartsOn);
      const fitting = fittingScaleFormat(kind, format, cells, timeline, fonts.scales);
      return fitting ? [{ kind, format: fitting }] : [];
    })
    .map((scale, index) => ({
      ...scale,
      top: GANTT_PADDING + index * height,
      height,
      label: calendar?.scales?.[scale.kind]?.label?.trim() || undefined,
    }));

  // The corner text stands on the last row, and a label there only beside it.
  const last = rows.at(-1);
  const widthOf = (text: string) => estimateTextWidth(text, fonts.scales);
  const cornerWidth = widthOf(corner?.trim() ?? "");
  if (
    last?.label &&
    cornerWidth > 0 &&
    cornerWidth + widthOf(last.label) + CORNER_LABEL_GAP > labelWidth - COLUMN_GAP
  ) {
    last.label = undefined;
  }
  return rows;
}

/** Free between the labels of a scale. */
export const SCALE_LABEL_GAP = 3;
/** A period narrower than this share of the widest one is cut off by the calendar, and may be without a label. */
const WHOLE_CELL_SHARE = 0.85;

/** The format itself, or the first shorter one whose labels have room in all whole periods. */
export function fittingScaleFormat(
  kind: GanttScaleKind,
  format: string,
  cells: readonly GanttScaleCell[],
  timeline: Timeline,
  fontSize: number,
): string | undefined {
  const widths = cells.map(({ start, end }) => dateToX(timeline, end) - dateToX(timeline, start));
  const wide = Math.max(...widths) * WHOLE_CELL_SHARE;
  const whole = cells.map((cell, i) => ({ cell, width: widths[i] })).filter(({ width }) => width >= wide);
  if (whole.length === 0) return undefined;
  return [format, ...shorterScaleFormats(format)].find((each) =>
    whole.every(
      ({ cell, width }) =>
        estimateTextWidth(ganttScaleLabel(kind, each, cell), fontSize) <= width - SCALE_LABEL_GAP,
    ),
  );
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
