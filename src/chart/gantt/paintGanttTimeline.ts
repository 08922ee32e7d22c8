/*
 * Draws the timeline itself: its hit area, weekend and shade backgrounds, lines between periods,
 * the frame and the header scales. Dates are turned into x positions by the layout, and ranges
 * pass through one function that cuts them to the timeline or rejects them. The painting of
 * shades, their edges and the brackets over rows all rest on that function, so a change to its
 * limits moves them together. Hidden days have no width, which is why positions that coincide and
 * empty periods are filtered out.
 */
import { clamp } from "../../base/clamp";
import type { GanttShade, LineStyle } from "../../kernel/model/chartModel";
import { estimateTextWidth } from "../../kernel/text/textMeasure";
import { parseDateOrToday } from "../../kernel/values/dates";
import { dateToX } from "../../models/gantt/ganttCalendar";
import { ganttScaleCells, ganttScaleLabel } from "../../models/gantt/ganttScales";
import { graphicId } from "../graphicId";
import { SCALE_LABEL_GAP } from "./ganttHeader";
import { GANTT_PADDING, type GanttHeaderRow, type GanttLayout, weekendBands } from "./ganttLayoutTypes";
import { FRAME_RULE, type GanttScene, inkedRule, shadeFill, THIN_RULE } from "./ganttScene";
import { edgeStrip, type GanttShape, hitArea, line, shape, text } from "./ganttShapes";

/** Dashes of the lines between weeks or days. */
export const FINE_SEPARATOR_DASH = [1, 0.75];

/** So near to the frame, the line between two periods would look like a second border. */
const BESIDE_FRAME_PX = 8;

/** Empty timeline to point at; everything else lies above it. */
export function timelineArea({ layout }: GanttScene): GanttShape {
  // The area takes in header, body and footer, not just the rows.
  const { timelineLeft, timelineRight, footerTop, footerHeight } = layout;
  return hitArea(
    "timeline",
    {
      x: timelineLeft,
      y: GANTT_PADDING,
      width: timelineRight - timelineLeft,
      height: footerTop + footerHeight - GANTT_PADDING,
    },
    { id: graphicId.ganttSingle("cell") },
  );
}

export function weekendShapes(scene: GanttScene): GanttShape[] {
  const { gantt, layout } = scene;
  // Any other setting, or none, leaves weekends without a background.
  if (gantt.calendar?.weekends !== "shaded") return [];
  const { bodyTop: y, bodyHeight: height } = layout;
  const fill = shadeFill(scene);
  return weekendBands(layout).map(({ x0, x1 }, index) =>
    shape(`weekend:${index}`, "rect", { x: x0, y, width: x1 - x0, height, fill }),
  );
}

export function shadeShapes(scene: GanttScene): GanttShape[] {
  const { gantt, layout } = scene;
  const { bodyTop: y, bodyHeight: height } = layout;
  // Shades are painted over their visible part only, yet keep the id of the whole shade.
  return visibleShades(gantt.shades, layout).map(({ shade: { id, fill }, x0, x1 }) =>
    shape(
      `shade:${id}`,
      "rect",
      { x: x0, y, width: x1 - x0, height, fill: shadeFill(scene, fill) },
      { id: graphicId.gantt("shade", id), cursor: "grab" },
    ),
  );
}

/** Strips to take hold of the ends of shades. */
export function shadeEdges({ gantt, layout }: GanttScene): GanttShape[] {
  // Made apart from the shades themselves, so that the caller can lay the strips over other
  // shapes. Where a shade runs beyond the timeline, its strip stands at the timeline's border.
  const { bodyTop, bodyHeight } = layout;
  return visibleShades(gantt.shades, layout).flatMap(({ shade: { id }, x0, x1 }) =>
    [["start", x0] as const, ["end", x1] as const].map(([edge, x]) =>
      edgeStrip(`shade:${id}/${edge}`, x, bodyTop, bodyHeight, { id: graphicId.ganttShadeEdge(id, edge) }),
    ),
  );
}

/** The shades that lie on the timeline, as far as they do. */
export function visibleShades(shades: readonly GanttShade[] | undefined, layout: GanttLayout) {
  // Each result holds the shade with its dates and its cut positions; shades with nothing to show
  // drop out.
  return (shades ?? []).flatMap((shade) => {
    const range = rangeOnTimeline(layout, shade);
    return range ? [{ shade, ...range }] : [];
  });
}

/** The part of a range of dates that the timeline shows. */
export function rangeOnTimeline(layout: GanttLayout, { from, to }: { from: string; to: string }) {
  const start = parseDateOrToday(from);
  const end = parseDateOrToday(to);
  if (!start || !end) return undefined;
  const { timelineLeft, timelineRight } = layout;
  // On a timeline from 100 to 500, a range from 60 to 180 becomes 100 to 180. One from 520 to 600
  // is pushed onto 500 at both ends and so has no width left.
  const x0 = clamp(dateToX(layout, start), timelineLeft, timelineRight);
  const x1 = clamp(dateToX(layout, end), timelineLeft, timelineRight);
  // Also rejects reversed ranges and those made up of hidden days. `start` and `end` stay the full
  // dates, only the positions are cut.
  return x1 > x0 ? { start, end, x0, x1 } : undefined;
}

/** Lines between periods, and the frame of the body. */
export function separatorShapes(scene: GanttScene): GanttShape[] {
  const { gantt, layout, ink } = scene;
  const { calendar, headerRows, bodyTop, footerTop, timelineLeft, timelineRight, frameRight } = layout;
  // A thin line is hard to hit, so a transparent one 7 wide lies over it. All separators share one
  // id, the borders left and right included, so they are picked as one group.
  const separator = (key: string, x: number, style: LineStyle) => [
    line(key, { x, y: bodyTop }, { x, y: footerTop }, style),
    shape(
      `${key}/hit`,
      "line",
      { x1: x, y1: bodyTop, x2: x, y2: footerTop, stroke: "transparent", "stroke-width": 7 },
      { id: graphicId.ganttSingle("separators") },
    ),
  ];
  // Lines at the starts of a header row's periods. A stored null turns them off, whereas an absent
  // style gives thin lines with the default dash; a stored style overrides what it sets.
  const between = (
    name: string,
    row: GanttHeaderRow | undefined,
    stored?: LineStyle | null,
    dash?: number[],
  ) => {
    if (!row || stored === null) return [];
    const cells = ganttScaleCells(row.kind, calendar, layout.weekStartsOn);
    // Rounded to three decimals so that the set below can merge equal places. Periods of hidden
    // days start where the next one does, and tiny differences such as 120 and 120.0000001 would
    // otherwise draw two lines.
    const starts = cells.map(({ start }) => Number(dateToX(layout, start).toFixed(3)));
    // Also drops the start of the first period, which lies at the frame.
    const places = new Set(
      starts.filter((x) => x - timelineLeft >= BESIDE_FRAME_PX && timelineRight - x >= BESIDE_FRAME_PX),
    );
    const style = inkedRule(scene, { width: THIN_RULE, dash, ...stored });
    // The index counts the lines that are left, not the periods, so a key may move to another
    // period when the calendar changes.
    return [...places].flatMap((x, index) => separator(`${name}:${index}`, x, style));
  };

  const finest = headerRows.at(-1);
  const isFine = finest?.kind === "week" || finest?.kind === "day";
  const { primary, secondary } = gantt.calendar?.separators ?? {};
  const frame = { color: ink, width: FRAME_RULE };
  const rule = (key: string, y: number) => line(key, { x: GANTT_PADDING, y }, { x: frameRight, y }, frame);
  // The frame comes last and so covers the ends of the separators. With a single header row, first
  // and finest are the same, and passing undefined avoids drawing its lines twice.
  return [
    ...between("primary", headerRows[0], primary),
    ...between(
      "secondary",
      headerRows.length > 1 ? finest : undefined,
      secondary,
      isFine ? FINE_SEPARATOR_DASH : undefined,
    ),
    ...separator("border:left", timelineLeft, frame),
    ...separator("border:right", timelineRight, frame),
    rule("frame:top", bodyTop),
    rule("frame:bottom", footerTop),
  ];
}

/** The header above the timeline: one row per scale, with a rule under each period. */
export function scaleShapes({ layout, styles, ink }: GanttScene): GanttShape[] {
  const { calendar, headerRows, timelineLeft, timelineRight, weekStartsOn } = layout;
  return headerRows.flatMap(({ kind, format, top, height }, rowIndex) => {
    const bottom = top + height;
    // The last header row needs no rules, since the top line of the frame runs under it.
    const isLast = rowIndex === headerRows.length - 1;
    const cells = ganttScaleCells(kind, calendar, weekStartsOn);
    const shapes = cells.flatMap((cell) => {
      const x0 = dateToX(layout, cell.start);
      const x1 = dateToX(layout, cell.end);
      // Hidden days take no width.
      if (x1 - x0 < 1e-6) return [];
      const key = `scale:${kind}:${cell.index}`;
      const label = ganttScaleLabel(kind, format, cell);
      // A label that does not fit is left out whole, not shortened. The period can still have its
      // rule.
      const isNamed = estimateTextWidth(label, layout.fonts.scales) <= x1 - x0 - SCALE_LABEL_GAP;
      const rule = { color: ink, width: FRAME_RULE };
      // The rule stops 4 before the next period, which leaves a visible break: from 100 to 160 it
      // ends at 156. For a period narrower than 4 the maximum keeps it from running backwards.
      return [
        ...(isLast
          ? []
          : [line(`${key}/rule`, { x: x0, y: bottom }, { x: Math.max(x0, x1 - 4), y: bottom }, rule)]),
        ...(isNamed
          ? [
              text(
                key,
                label,
                { x: x0 + 2, y: top + height / 2 },
                { style: styles.scales, color: ink, isBold: true },
                { id: graphicId.ganttScale(kind, cell.index) },
              ),
            ]
          : []),
      ];
    });
    // Placed before the labels, so that a label answers for its own period and the rest of the row
    // for the whole scale.
    const area = { x: timelineLeft, y: top, width: timelineRight - timelineLeft, height };
    return [hitArea(`scale:${kind}`, area, { id: graphicId.ganttScale(kind) }), ...shapes];
  });
}

/** Strips over the header's ends, with which the calendar grows and shrinks. */
export function horizonShapes({ layout }: GanttScene): GanttShape[] {
  const { timelineLeft, timelineRight, bodyTop } = layout;
  // The strips stand at both ends of the timeline and reach from the padding down to the body, so
  // they cover the header only and leave the rows free.
  return [["start", timelineLeft] as const, ["end", timelineRight] as const].map(([edge, x]) =>
    edgeStrip(`horizon:${edge}`, x, GANTT_PADDING, bodyTop - GANTT_PADDING, {
      id: graphicId.ganttHorizon(edge),
    }),
  );
}
