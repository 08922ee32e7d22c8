import type { Rect } from "../../base/rect";
import type { GanttItemStyle, GanttScaleKind } from "../../kernel/model/chartModel";
import { addDays } from "../../kernel/values/dates";
import type { GanttItem } from "../../kernel/values/ganttItems";
import { dateToX, type GanttSnapUnit, laterDate, type Timeline } from "../../models/gantt/ganttCalendar";
import { ganttScaleCells } from "../../models/gantt/ganttScales";

/** Around the whole drawing. */
export const GANTT_PADDING = 3;
/** Space kept free after the texts of a column. */
export const COLUMN_GAP = 8;
/** Room for the bracket that shows how far a text cell reaches down. */
export const SPAN_MARKER_WIDTH = 11;

/**
 * Where everything of a Gantt chart stands: names on the left, the timeline, text columns on the right. In px
 * from the chart's left edge and from the bottom of its title block.
 */
export interface GanttLayout extends Timeline {
  labelWidth: number;
  timelineRight: number;
  textColumns: readonly GanttTextColumn[];
  /** Right edge of the last column, or of the timeline. */
  frameRight: number;
  weekStartsOn: number;
  /** Coarsest scale first. */
  headerRows: readonly GanttHeaderRow[];
  bodyTop: number;
  /** 0 without rows. */
  bodyHeight: number;
  rowsTop: number;
  rowHeight: number;
  /** Top of each row, from `rowsTop`. */
  rowOffsets: readonly number[];
  /** Free above and below every row, and once more above a separated one. */
  ruleGap: number;
  footerTop: number;
  footerHeight: number;
  /** Labels of date markers; none where the chart is too low for them. */
  footerLabels: ReadonlyMap<string, GanttFooterLabel>;
  /** How many labels of markers and ranges found no room. */
  missingFooterLabels: number;
  /** Ranges that have a bracket with a label under the timeline, by id. */
  shadeLanes: ReadonlyMap<string, GanttLaneRange>;
  bracketLanes: ReadonlyMap<string, GanttLaneRange>;
  barHeight: number;
  markerSize: number;
  snapUnit: GanttSnapUnit;
  fonts: GanttFonts;
}

/** Font sizes. */
export interface GanttFonts {
  /** Row names and text cells. */
  rows: number;
  /** Scales, headers and the corner. */
  scales: number;
  /** Items, brackets, shades and date markers. */
  labels: number;
  /** Labels under the timeline, where they need a size of their own to find room. */
  footer?: number;
  hasBoldRows?: boolean;
}

/** The texts that have a size and a style of their own. */
export type GanttTextKind = "rows" | "scales" | "labels";

export const footerFontSize = ({ footer, labels }: GanttFonts) => footer ?? labels;

/** How much wider names and cells are drawn than `estimateTextWidth` tells. */
export const rowTextSlack = ({ hasBoldRows }: GanttFonts) => (hasBoldRows ? 1.15 : 1.06);

export interface GanttTextColumn {
  /** Index of the table column. */
  column: number;
  x: number;
  width: number;
}

export interface GanttHeaderRow {
  kind: GanttScaleKind;
  format: string;
  top: number;
  height: number;
  label?: string;
}

export interface GanttFooterLabel {
  /** Middle of the text. */
  x: number;
  /** Distance from the top of the footer. */
  top: number;
  lines: readonly string[];
}

export interface GanttLaneRange {
  x0: number;
  x1: number;
  text: string;
  /** Middle of the text. */
  textX: number;
  /** Distance of its lane from the top of the footer. */
  top: number;
}

/** Rows too low for any text. */
export const isCompactGantt = ({ rowHeight, fonts }: GanttLayout) => rowHeight < 1.1 * fonts.rows;

export const ganttRowTop = (layout: GanttLayout, row: number) =>
  layout.rowsTop + (layout.rowOffsets[row] ?? row * layout.rowHeight);

export const ganttRowCenter = (layout: GanttLayout, row: number) =>
  ganttRowTop(layout, row) + layout.rowHeight / 2;

export function ganttItemBox(layout: GanttLayout, item: GanttItem, form?: GanttItemStyle["form"]): Rect {
  const x = dateToX(layout, item.start);
  const centerY = ganttRowCenter(layout, item.seriesIndex);
  if (item.kind === "milestone") {
    const size = layout.markerSize;
    return { x: x - size / 2, y: centerY - size / 2, width: size, height: size };
  }
  const height = form === "chevron" ? Math.max(layout.barHeight, 0.65 * layout.rowHeight) : layout.barHeight;
  return { x, y: centerY - height / 2, width: Math.max(1, dateToX(layout, item.end) - x), height };
}

export interface ClippedBox extends Rect {
  /** The item begins before the timeline does. */
  clippedLeft: boolean;
  clippedRight: boolean;
}

/** The part of a box that lies on the timeline. */
export function clipToTimeline(layout: GanttLayout, box: Rect): ClippedBox | undefined {
  const { timelineLeft, timelineRight } = layout;
  const x = Math.max(timelineLeft, box.x);
  const width = Math.min(timelineRight, box.x + box.width) - x;
  if (width <= 0) return undefined;
  return {
    ...box,
    x,
    width,
    clippedLeft: box.x < timelineLeft,
    clippedRight: box.x + box.width > timelineRight,
  };
}

/** The box of a text cell that reaches over several rows; nothing for columns that hold no text. */
export function ganttSpanRect(
  layout: GanttLayout,
  row: number,
  rows: number,
  column: number,
): Rect | undefined {
  const place = layout.textColumns.find((each) => each.column === column);
  if (!place) return undefined;
  const y = ganttRowTop(layout, row);
  const bottom = ganttRowTop(layout, row + rows - 1) + layout.rowHeight;
  return { x: place.x, y, width: place.width, height: bottom - y };
}

const SATURDAY = 6;
const MIN_WEEKEND_DAY_PX = 2;

/** The weekends of the timeline; none where they would be hairlines. */
export function weekendBands(layout: GanttLayout): { x0: number; x1: number }[] {
  const { calendar, pxPerDay, timelineRight } = layout;
  if (pxPerDay < MIN_WEEKEND_DAY_PX) return [];
  return ganttScaleCells("week", calendar, SATURDAY)
    .map(({ date }) => ({
      x0: dateToX(layout, laterDate(date, calendar.start)),
      x1: Math.min(timelineRight, dateToX(layout, addDays(date, 2))),
    }))
    .filter(({ x0, x1 }) => x1 > x0);
}
