import type { GanttScaleKind } from "../../kernel/model/chartModel";
import { snapDateToUnit, xToDate } from "../../models/gantt/ganttCalendar";
import { defaultScaleFormat, ganttScaleCells } from "../../models/gantt/ganttScales";
import { clientToSvg, ownerSvgOf } from "../draw/svgElements";
import { fittingScaleFormat } from "./ganttHeader";
import { type GanttLayout, ganttRowTop } from "./ganttLayoutTypes";

/** How a Gantt chart was drawn last. */
export interface DrawnGantt {
  layout: GanttLayout;
  /** Distance from the top of the SVG to that of the layout. */
  captionTop: number;
}

export interface GanttHit {
  /** The row under the point; null in gaps and outside the body. */
  seriesIndex: number | null;
  /** Snapped to what the timeline can show. */
  date: Date;
  rawDate: Date;
  region: "label" | "header" | "body" | "footer";
}

const drawnCharts = new WeakMap<SVGSVGElement, DrawnGantt>();

export function registerGanttLayout(svg: SVGSVGElement | null, drawn: DrawnGantt) {
  if (svg) drawnCharts.set(svg, drawn);
}

/** The chart that an element belongs to or holds. */
export function ganttLayoutOf(element: Element): DrawnGantt | null {
  const svg = svgAround(element);
  return (svg && drawnCharts.get(svg)) ?? null;
}

const svgAround = (element: Element) => ownerSvgOf(element) ?? element.querySelector("svg");

/** The row and the date at a point of the screen. */
export function ganttHitTest(element: Element, clientX: number, clientY: number): GanttHit | null {
  const found = pointInLayout(element, clientX, clientY);
  if (!found) return null;
  const { layout, x, y } = found;
  const rawDate = xToDate(layout, x);
  const region = regionAt(layout, x, y);
  return {
    seriesIndex: region === "body" ? rowAt(layout, y) : null,
    date: snapDateToUnit(rawDate, layout.snapUnit, layout.weekStartsOn),
    rawDate,
    region,
  };
}

/** The row whose lower edge is nearest; null without rows. */
export function nearestGanttRowEnd(element: Element, clientX: number, clientY: number): number | null {
  const found = pointInLayout(element, clientX, clientY);
  if (!found || found.layout.rowOffsets.length === 0) return null;
  const { layout, y } = found;
  const distances = layout.rowOffsets.map((_, row) =>
    Math.abs(ganttRowTop(layout, row) + layout.rowHeight - y),
  );
  return distances.indexOf(Math.min(...distances));
}

/** Whether a scale could show its labels in this format, or a shorter form of it, in the chart as drawn. */
export function ganttScaleFormatFits(element: Element, kind: GanttScaleKind, format?: string): boolean {
  const drawn = ganttLayoutOf(element);
  if (!drawn) return true;
  const { layout } = drawn;
  const cells = ganttScaleCells(kind, layout.calendar, layout.weekStartsOn);
  const wanted = format || defaultScaleFormat(kind);
  return fittingScaleFormat(kind, wanted, cells, layout, layout.fonts.scales) !== undefined;
}

/** The scales in the header of the chart as drawn; nothing where no Gantt chart is. */
export function drawnGanttScaleKinds(element: Element): Set<GanttScaleKind> | undefined {
  const rows = ganttLayoutOf(element)?.layout.headerRows;
  return rows && new Set(rows.map(({ kind }) => kind));
}

function pointInLayout(element: Element, clientX: number, clientY: number) {
  const svg = svgAround(element);
  const drawn = svg && drawnCharts.get(svg);
  const point = drawn && clientToSvg(svg, clientX, clientY);
  return point && { layout: drawn.layout, x: point.x, y: point.y - drawn.captionTop };
}

function regionAt(layout: GanttLayout, x: number, y: number): GanttHit["region"] {
  const { timelineLeft, timelineRight, textColumns, bodyTop, footerTop } = layout;
  if (x < timelineLeft || (textColumns.length > 0 && x > timelineRight)) return "label";
  if (y < bodyTop) return "header";
  return y >= footerTop ? "footer" : "body";
}

function rowAt(layout: GanttLayout, y: number): number | null {
  const row = layout.rowOffsets.findLastIndex(
    (_, each) => y >= ganttRowTop(layout, each) - layout.ruleGap / 2,
  );
  return row >= 0 && y < ganttRowTop(layout, row) + layout.rowHeight ? row : null;
}
