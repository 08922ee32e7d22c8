import { clamp } from "../../base/clamp";
import { mixColor } from "../../base/color";
import type { Rect } from "../../base/rect";
import type { GanttItemStyle, LineStyle } from "../../kernel/model/chartModel";
import { resolveColor } from "../../kernel/model/palette";
import { type GanttItem, ganttItems } from "../../kernel/values/ganttItems";
import { markPaint } from "../marks/markPaint";
import { type ClippedBox, clipToTimeline, ganttItemBox } from "./ganttLayoutTypes";
import type { GanttScene } from "./ganttScene";

/** A bar or milestone with its place and look. */
export interface GanttMark {
  item: GanttItem;
  /** Reaches beyond the timeline where the item does. */
  box: Rect;
  /** The part within the timeline; undefined when all of it lies outside. */
  visible: ClippedBox | undefined;
  look: GanttItemStyle;
  fill: string;
  outline: LineStyle | undefined;
  /** Colour of the row's series. */
  rowColor: string;
  /** Colour under the bar. */
  ground: string;
}

export function ganttMarks(scene: GanttScene): GanttMark[] {
  const { table, gantt, layout, model } = scene;
  return ganttItems(table, gantt).flatMap((item) => {
    const series = model.series[item.seriesIndex];
    if (!series) return [];
    const look = gantt.items?.[item.key] ?? {};
    const box = ganttItemBox(layout, item, look.form);
    const paint = markPaint(model, series, item.categoryIndex, item.key);
    return [
      {
        item,
        box,
        visible: clipToTimeline(layout, box),
        look,
        fill: item.kind === "milestone" ? markerFill(scene, item.key) : paint.fill,
        outline: paint.outline,
        rowColor: series.color,
        ground: model.ground,
      },
    ];
  });
}

/** Milestones and date markers are drawn in ink unless they have a colour of their own. */
export function markerFill({ model, ink }: GanttScene, key: string): string {
  return resolveColor(model.spec.points?.[key]?.fill, model.palette) ?? ink;
}

/** How much of the colour is left where a bar isn't done yet. */
const REST_OPACITY = 0.35;

/** The colour of a bar at x, against which a label has to be readable. The part that isn't completed is lighter. */
export function barSurface(mark: GanttMark, x: number): string {
  const { look, fill, ground } = mark;
  if (hasProgress(mark) && x <= doneUntil(mark)) return fill;
  if (look.form === "dashed") return ground;
  return hasProgress(mark) ? mixColor(ground, fill, REST_OPACITY) : fill;
}

export const hasProgress = ({ look }: GanttMark) => (look.progress ?? 0) > 0;

/** The x at which the completed part of a bar ends. */
export const doneUntil = ({ look, box }: GanttMark) =>
  box.x + (clamp(look.progress ?? 0, 0, 100) / 100) * box.width;
