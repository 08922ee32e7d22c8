import { clamp } from "../../base/clamp";
import type { GanttSpec } from "../../kernel/model/chartModel";
import { estimateTextWidth, widestLineWidth, wrapText } from "../../kernel/text/textMeasure";
import { parseDateOrToday } from "../../kernel/values/dates";
import { dateToX, type Timeline } from "../../models/gantt/ganttCalendar";
import { isLabelVisible } from "../labels/labelText";
import { lineHeightPx } from "../textDefaults";
import {
  footerFontSize,
  type GanttFooterLabel,
  type GanttLaneRange,
  type GanttLayout,
} from "./ganttLayoutTypes";
import { footerMilestoneLabelText, rangeLabelText } from "./ganttTexts";

/** Date markers stand under the body, in a band of their own. */
export const FOOTER_MARKER_TOP = 8.5;
export const FOOTER_MARKER_SIZE = 10;
const MARKER_BAND = FOOTER_MARKER_TOP + FOOTER_MARKER_SIZE;
/** Height of a bracket from its top to its tip, including the space around it. */
const BRACKET_HEIGHT = 14;
const LANE_GAP = 3;

const LABEL_WRAP_WIDTH = 220;
const LABEL_GAP = 4;
const RANGE_GAP = 6;

/** The area for the texts of the footer. */
interface FooterFrame extends Timeline {
  timelineRight: number;
  chartWidth: number;
}

export interface GanttFooterLayout
  extends Pick<
    GanttLayout,
    "footerHeight" | "footerLabels" | "shadeLanes" | "bracketLanes" | "missingFooterLabels"
  > {}

/**
 * Lays out the area under the timeline: date markers with labels in up to two tiers, then lanes for ranges. Where these
 * need more than `maxHeight`, the lanes are left out first, then the labels.
 */
export function layoutGanttFooter(
  gantt: GanttSpec,
  frame: FooterFrame,
  fontSize: number,
  maxHeight: number,
): GanttFooterLayout {
  const { start, end } = frame.calendar;
  const hasMarkers = gantt.footer?.milestones?.some(({ date }) => {
    const day = parseDateOrToday(date);
    return day && day >= start && day < end;
  });
  const markers = hasMarkers ? MARKER_BAND : 0;
  const labels = markers
    ? layoutFooterLabels(gantt, frame, fontSize)
    : { height: 0, byId: new Map(), missing: 0 };
  const lanesTop = markers + labels.height + (markers ? LANE_GAP : 0);
  const lanes = layoutLanes(gantt, frame, fontSize, lanesTop);
  const footerHeight = lanesTop + lanes.height;
  if (footerHeight <= maxHeight) {
    return {
      footerHeight,
      footerLabels: labels.byId,
      shadeLanes: lanes.shades,
      bracketLanes: lanes.brackets,
      missingFooterLabels: labels.missing,
    };
  }
  const hasLabels = markers > 0 && markers + labels.height <= maxHeight;
  const missingLanes = lanes.shades.size + lanes.brackets.size;
  return {
    footerHeight: markers + (hasLabels ? labels.height : 0),
    footerLabels: hasLabels ? labels.byId : new Map(),
    shadeLanes: new Map(),
    bracketLanes: new Map(),
    missingFooterLabels: missingLanes + labels.missing + (hasLabels ? 0 : labels.byId.size),
  };
}

function layoutFooterLabels(gantt: GanttSpec, frame: FooterFrame, fontSize: number) {
  const { calendar, chartWidth } = frame;
  const labels = (gantt.footer?.milestones ?? [])
    .flatMap((milestone) => {
      const date = parseDateOrToday(milestone.date);
      if (!date || date < calendar.start || date >= calendar.end || !isLabelVisible(milestone.label))
        return [];
      const text = footerMilestoneLabelText(gantt, milestone, date);
      if (!text) return [];
      const lines = wrapText(text, LABEL_WRAP_WIDTH, fontSize);
      const width = widestLineWidth(lines, fontSize);
      return [{ id: milestone.id, lines, width, x: keepInside(dateToX(frame, date), width, 0, chartWidth) }];
    })
    .sort((a, b) => a.x - a.width / 2 - (b.x - b.width / 2));

  const tiers: (typeof labels)[] = [[], []];
  for (const label of labels) {
    // If both tiers are taken, the marker has no label.
    tiers.find((tier) => !tier.some((other) => overlap(label, other)))?.push(label);
  }
  const byId = new Map<string, GanttFooterLabel>();
  let top = MARKER_BAND;
  for (const tier of tiers) {
    for (const { id, x, lines } of tier) byId.set(id, { x, lines, top });
    top += Math.max(0, ...tier.map(({ lines }) => lines.length)) * lineHeightPx(fontSize);
  }
  return {
    height: Math.max(lineHeightPx(fontSize), top - MARKER_BAND),
    byId,
    missing: labels.length - byId.size,
  };
}

interface Spread {
  x: number;
  width: number;
}

const overlap = (a: Spread, b: Spread) => Math.abs(a.x - b.x) < (a.width + b.width) / 2 + LABEL_GAP;

/** Ranges with a label share lanes where there is room beside each other. */
function layoutLanes(gantt: GanttSpec, frame: FooterFrame, fontSize: number, top: number) {
  const { timelineLeft, timelineRight, chartWidth } = frame;
  const shades = new Map<string, GanttLaneRange>();
  const brackets = new Map<string, GanttLaneRange>();
  const entries = [
    ...(gantt.shades ?? [])
      .filter(({ label }) => isLabelVisible(label) && label?.position !== "above")
      .map((range) => ({ range, lanes: shades })),
    ...(gantt.brackets ?? [])
      .filter(({ row }) => row === undefined)
      .map((range) => ({ range, lanes: brackets })),
  ].flatMap(({ range, lanes }) => {
    const start = parseDateOrToday(range.from);
    const end = parseDateOrToday(range.to);
    if (!start || !end) return [];
    const x0 = clamp(dateToX(frame, start), timelineLeft, timelineRight);
    const x1 = clamp(dateToX(frame, end), timelineLeft, timelineRight);
    if (x1 <= x0) return [];
    const text = isLabelVisible(range.label) ? rangeLabelText(gantt, range, { start, end }) : "";
    const width = estimateTextWidth(text, fontSize);
    const textX = keepInside((x0 + x1) / 2, width, 0, chartWidth);
    const left = Math.min(x0, textX - width / 2);
    const right = Math.max(x1, textX + width / 2);
    return [{ id: range.id, lanes, x0, x1, text, textX, left, right }];
  });

  const laneEnds: number[] = [];
  for (const { id, lanes, left, right, ...place } of entries.sort((a, b) => a.left - b.left)) {
    const free = laneEnds.findIndex((end) => end + RANGE_GAP <= left);
    const lane = free < 0 ? laneEnds.length : free;
    laneEnds[lane] = right;
    lanes.set(id, { ...place, top: top + lane * laneHeight(fontSize) });
  }
  return { height: laneEnds.length * laneHeight(fontSize), shades, brackets };
}

const laneHeight = (fontSize: number) => BRACKET_HEIGHT + lineHeightPx(fontSize) + LANE_GAP;

/** The middle of a text that would else run out of its bounds. */
export function keepInside(x: number, width: number, left: number, right: number): number {
  return right - left > width ? clamp(x, left + width / 2, right - width / 2) : x;
}

/** Middle of the label of a range under the timeline; nothing for one that has no lane. */
export function ganttBracketLabelY(
  layout: GanttLayout,
  id: string,
  kind: "shade" | "bracket" = "shade",
): number | undefined {
  const lane = (kind === "shade" ? layout.shadeLanes : layout.bracketLanes).get(id);
  if (!lane) return undefined;
  return layout.footerTop + lane.top + BRACKET_HEIGHT + lineHeightPx(footerFontSize(layout.fonts)) / 2;
}

const SHADE_LABEL_INSET = 9;

/** Middle of a shade's label inside the body, at its top or bottom. */
export function ganttShadeLabelY(
  { bodyTop, bodyHeight }: GanttLayout,
  side: "above" | "below",
  lineCount: number,
  fontSize: number,
): number {
  const inset = SHADE_LABEL_INSET + ((lineCount - 1) * 1.2 * fontSize) / 2;
  return side === "below" ? bodyTop + bodyHeight - inset : bodyTop + inset;
}

export interface RowBracketSize {
  /** Size relative to the bracket's usual height. */
  scale: number;
  /** Font size of the text over the bracket; 0 if there is no room for it. */
  captionSize: number;
}

const SMALLEST_BRACKET = 0.4;
const SMALLEST_CAPTION = 9;
/** Height of a line relative to its font size. */
const CAPTION_HEIGHT_EM = 1.1;

/** A bracket on a row and its caption share the room above the row's bars. */
export function rowBracketSize({ rowHeight, barHeight, fonts }: GanttLayout): RowBracketSize {
  const room = (rowHeight - barHeight) / 2 - LANE_GAP;
  const forCaption = Math.floor((room - SMALLEST_BRACKET * BRACKET_HEIGHT) / CAPTION_HEIGHT_EM);
  const captionSize = forCaption >= SMALLEST_CAPTION ? Math.min(forCaption, fonts.labels) : 0;
  const scale = (room - CAPTION_HEIGHT_EM * captionSize) / BRACKET_HEIGHT;
  return { scale: clamp(scale, SMALLEST_BRACKET, 1), captionSize };
}
