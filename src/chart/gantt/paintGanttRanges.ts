/*
 * Draws brackets over rows and in the lanes of the footer, and the markers of single dates. For
 * row brackets one function works out frames and caption places, and both the painting and the
 * caption boxes use its result, so the two agree as long as they get the same scene and marks.
 * Every bracket ends up in the same outline of arms and tip, including those of shades. Date
 * markers are filtered by the calendar first and then drawn with an optional line.
 */
import type { Point, Rect } from "../../base/rect";
import type { GanttFooterMilestone, TextStyle } from "../../kernel/model/chartModel";
import { estimateTextWidth } from "../../kernel/text/textMeasure";
import { parseDateOrToday } from "../../kernel/values/dates";
import { dateToX } from "../../models/gantt/ganttCalendar";
import { graphicId } from "../graphicId";
import { labelFontSize } from "../labels/labelGeometry";
import { isLabelVisible } from "../labels/labelText";
import {
  FOOTER_MARKER_SIZE,
  FOOTER_MARKER_TOP,
  ganttBracketLabelY,
  keepInside,
  rowBracketSize,
} from "./ganttLanes";
import { ganttRowCenter, ganttRowTop } from "./ganttLayoutTypes";
import { type GanttMark, markerFill } from "./ganttMarks";
import { FRAME_RULE, type GanttScene, inkedRule } from "./ganttScene";
import { edgeStrip, type GanttShape, hitArea, line, shape, type Target, text } from "./ganttShapes";
import { rangeLabelText } from "./ganttTexts";
import { ganttMarkerPath } from "./paintGanttBars";
import { rangeOnTimeline } from "./paintGanttTimeline";

/** Height of the arms of a full-size bracket, and of the tip under them. */
const ARM_HEIGHT = 5;
const TIP_HEIGHT = 7;
const TIP_HALF_WIDTH = 5;
/** Free above a bracket in its lane. */
const LANE_INSET = 2;

/** Distance between the bars of a row and a caption beside them. */
const CAPTION_GAP = 6;

/** The line above a single date. */
export const DATE_LINE = { width: 1.5, dash: [12, 4.5] };

/**
 * `x0` and `x1` are the outer edges of the arms and `top` is their upper end. `scale` shrinks
 * heights and the tip, never the span.
 */
interface BracketFrame {
  x0: number;
  x1: number;
  top: number;
  scale: number;
}

/** A bracket over the bars of a row, with its caption where there is room for one. */
interface RowBracket extends BracketFrame {
  id: string;
  /**
   * The point is the middle of the text in both directions. Absent if there is no text or no free
   * place for it.
   */
  caption?: Point & { text: string; style: TextStyle };
}

/** Where there is no room for a caption over the bars, it stands beside them. */
function rowBrackets(scene: GanttScene, marks: readonly GanttMark[]): RowBracket[] {
  const { table, gantt, layout, styles } = scene;
  return (gantt.brackets ?? []).flatMap((bracket): RowBracket[] => {
    // A bracket whose row is not in the table is skipped here, as is one with no part on the
    // timeline.
    const row = table.series.findIndex(({ id }) => id === bracket.row);
    const range = row < 0 ? undefined : rangeOnTimeline(layout, bracket);
    if (!range) return [];
    const size = rowBracketSize(layout);
    const text = isLabelVisible(bracket.label) ? rangeLabelText(gantt, bracket, range) : "";
    const style = bracket.label?.style ?? styles.labels;
    // Zero means that no caption goes over the bars, either for want of text or for want of
    // height. Otherwise the caption shrinks to the room there is but does not grow beyond its own
    // font size.
    const captionSize = text ? Math.min(size.captionSize, labelFontSize(style)) : 0;
    const rowTop = ganttRowTop(layout, row) + 1;
    const { x0, x1 } = range;
    // The caption's height pushes the bracket down: at caption size 10 and scale 1 the arms start
    // 13 below `rowTop`. Without a caption above, only the gap of 2 remains.
    const frame = {
      id: bracket.id,
      x0,
      x1,
      top: rowTop + 1.1 * captionSize + 2 * size.scale,
      scale: size.scale,
    };
    if (!text) return [frame];
    const { timelineLeft, timelineRight } = layout;
    if (captionSize > 0) {
      const width = estimateTextWidth(text, captionSize);
      // Centred on the bracket, but moved if it would stick out of the timeline.
      const x = keepInside((x0 + x1) / 2, width, timelineLeft, timelineRight);
      const y = rowTop + captionSize / 2;
      return [{ ...frame, caption: { x, y, text, style: { ...style, fontSize: captionSize } } }];
    }
    // Beside the bars the text keeps its full font size, since it does not share the height with
    // the bracket.
    const half = estimateTextWidth(text, labelFontSize(style)) / 2;
    // Tries the right side first, then the left. With `x1` at 200 and a text 60 wide the middle
    // goes to 236, so that the text covers 206 to 266. A place is refused if it leaves the
    // timeline or meets a bar of the same row.
    const x = [x1 + CAPTION_GAP + half, x0 - CAPTION_GAP - half].find(
      (place) =>
        place - half >= timelineLeft &&
        place + half <= timelineRight &&
        !marks.some(
          ({ item, box }) =>
            item.seriesIndex === row && box.x < place + half && box.x + box.width > place - half,
        ),
    );
    // With neither side free the bracket is drawn without its caption.
    return [
      x === undefined ? frame : { ...frame, caption: { x, y: ganttRowCenter(layout, row), text, style } },
    ];
  });
}

/**
 * The caption comes after its bracket, so it is painted on top.
 */
export function rowBracketShapes(scene: GanttScene, marks: readonly GanttMark[]): GanttShape[] {
  return rowBrackets(scene, marks).flatMap(({ id, caption, ...frame }) => {
    const shapes = bracketShapes(id, frame, scene.ink);
    return caption ? [...shapes, captionShape(scene, id, caption.text, caption, caption.style)] : shapes;
  });
}

/** What the captions over and beside the bars cover. */
export const rowBracketCaptionBoxes = (scene: GanttScene, marks: readonly GanttMark[]): Rect[] =>
  rowBrackets(scene, marks).flatMap(({ caption }) => {
    // Brackets without a placed caption cover nothing. The others are measured with the font size
    // the caption is drawn in, which may be smaller than the style of the label.
    if (!caption) return [];
    const height = labelFontSize(caption.style);
    const width = estimateTextWidth(caption.text, height);
    return [{ x: caption.x - width / 2, y: caption.y - height / 2, width, height }];
  });

/** Brackets under the timeline, and those that carry the names of shades. */
export function laneBracketShapes(scene: GanttScene): GanttShape[] {
  const { gantt, layout, styles, ink } = scene;
  const { footerTop, bracketLanes, shadeLanes } = layout;
  // Only brackets that the layout has given a lane are drawn here. Lane tops count from the top of
  // the footer, hence the sum.
  const brackets = (gantt.brackets ?? []).flatMap(({ id, label }) => {
    const lane = bracketLanes.get(id);
    if (!lane) return [];
    const shapes = bracketShapes(id, { ...lane, top: footerTop + lane.top + LANE_INSET, scale: 1 }, ink);
    const y = ganttBracketLabelY(layout, id, "bracket") ?? 0;
    if (!lane.text) return shapes;
    return [
      ...shapes,
      captionShape(scene, id, lane.text, { x: lane.textX, y }, label?.style ?? styles.footer),
    ];
  });
  // Shades get arms and tip only, without area or edge strips. The tip carries the id of the
  // shade, so taking hold of it means the shade and not a bracket.
  const shades = [...shadeLanes].flatMap(([id, lane]) =>
    bracketOutline(
      `shade:${id}/bracket`,
      { ...lane, top: footerTop + lane.top + LANE_INSET, scale: 1 },
      ink,
      { id: graphicId.gantt("shade", id), cursor: "grab" },
    ),
  );
  return [...brackets, ...shades];
}

function captionShape(
  { ink }: GanttScene,
  id: string,
  caption: string,
  at: Point,
  style: TextStyle | undefined,
): GanttShape {
  // The same id as the bracket itself, so that caption and bracket act as one thing under the
  // pointer.
  const target = { id: graphicId.gantt("bracket", id), cursor: "grab" } as const;
  return text(`bracket:${id}/caption`, caption, at, { style, color: ink, anchor: "middle" }, target);
}

/**
 * The edge strips come after the area because they overlap it at both ends and have to win there.
 * The area spans arms and tip together, which is 12 high at scale 1.
 */
function bracketShapes(id: string, frame: BracketFrame, color: string): GanttShape[] {
  const { x0, x1, top, scale } = frame;
  const height = (ARM_HEIGHT + TIP_HEIGHT) * scale;
  const target = { id: graphicId.gantt("bracket", id), cursor: "grab" } as const;
  return [
    ...bracketOutline(`bracket:${id}`, frame, color, target),
    hitArea(`bracket:${id}/area`, { x: x0, y: top, width: x1 - x0, height }, target),
    ...[["l", x0] as const, ["r", x1] as const].map(([edge, x]) =>
      edgeStrip(`bracket:${id}/${edge}`, x, top, height, { id: graphicId.ganttBracketEdge(id, edge) }),
    ),
  ];
}

/** The bracket with its tip, which is what the pointer takes hold of. */
function bracketOutline(
  key: string,
  { x0, x1, top, scale }: BracketFrame,
  color: string,
  target: Target,
): GanttShape[] {
  // From 100 to 200 with top 50 and scale 1, the arms go down to 55 and the tip from 145 and 155
  // to its point at 150,62.
  const bottom = top + ARM_HEIGHT * scale;
  const middle = (x0 + x1) / 2;
  const half = TIP_HALF_WIDTH * scale;
  return [
    shape(`${key}/arms`, "path", {
      d: `M${x0},${top}V${bottom}H${x1}V${top}`,
      fill: "none",
      stroke: color,
      "stroke-width": FRAME_RULE,
    }),
    shape(
      `${key}/tip`,
      "path",
      {
        d: `M${middle - half},${bottom}H${middle + half}L${middle},${bottom + TIP_HEIGHT * scale}Z`,
        fill: color,
      },
      target,
    ),
  ];
}

/** The single dates that the timeline shows. */
export function dateMarkers({ gantt, layout }: GanttScene): { milestone: GanttFooterMilestone; x: number }[] {
  // The start of the calendar belongs to the timeline, its end does not: a date equal to `end` is
  // left out.
  const { start, end } = layout.calendar;
  return (gantt.footer?.milestones ?? []).flatMap((milestone) => {
    const date = parseDateOrToday(milestone.date);
    return date && date >= start && date < end ? [{ milestone, x: dateToX(layout, date) }] : [];
  });
}

/** Markers of single dates under the body, each with a line up through the rows. */
export function footerMilestoneShapes(scene: GanttScene): GanttShape[] {
  const { layout } = scene;
  const top = layout.footerTop + FOOTER_MARKER_TOP;
  const size = FOOTER_MARKER_SIZE;
  // The marker is centred on its date. With "none" an unseen area 8 wide takes its place, so that
  // there is still something to point at.
  return dateMarkers(scene).flatMap(({ milestone: { id, marker, line: lineStyle }, x }) => {
    const target = { id: graphicId.gantt("footer", id), cursor: "grab" } as const;
    const box = { x: x - size / 2, y: top, width: size, height: size };
    const markerShape =
      marker === "none"
        ? hitArea(`date:${id}/area`, { ...box, x: x - 4, width: 8 }, target)
        : shape(
            `date:${id}`,
            "path",
            { d: ganttMarkerPath(box, marker), fill: markerFill(scene, id) },
            target,
          );
    // Null switches the line off, while an absent style means the default dashes.
    if (lineStyle === null) return [markerShape];
    // A stored style may be partial: what it sets replaces the default, the rest stays.
    const style = inkedRule(scene, { ...DATE_LINE, ...lineStyle });
    // The line runs from the top of the body to the middle of the marker, so that no gap shows
    // between them.
    const ends = [layout.bodyTop, top + size / 2].map((y) => ({ x, y }));
    return [
      markerShape,
      line(`date:${id}/line`, ends[0], ends[1], style, {
        id: graphicId.gantt("footerLine", id),
        cursor: "grab",
      }),
    ];
  });
}
