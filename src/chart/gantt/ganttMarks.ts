import type { GanttItemStyle, LineStyle } from "../../kernel/model/chartModel";
import { resolveColor } from "../../kernel/model/palette";
import { mixColor } from "../../kernel/text/colour";
import { type GanttItem, ganttItems } from "../../kernel/values/ganttItems";
import { markPaint } from "../marks/markPaint";
import type { Rect } from "../rect";
import { type ClippedBox, clamp, clipToTimeline, ganttItemBox } from "./ganttLayout";
import type { GanttScene } from "./ganttScene";

/** A bar or milestone with its place and look. */
export interface GanttMark {
  item: GanttItem;
  /** Reaches beyond the timeline where the item does. */
  box: Rect;
  /** What the timeline shows of it; nothing for one that lies wholly outside. */
  visible: ClippedBox | undefined;
  look: GanttItemStyle;
  fill: string;
  outline: LineStyle | undefined;
  /** Of the row. */
  rowColor: string;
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

/** What a bar shows behind a text at x. */
export function barSurface({ look, fill, box }: GanttMark, x: number): string {
  const isDone = doneShare(look) > 0 && x <= box.x + doneShare(look) * box.width;
  if (isDone) return fill;
  if (look.form === "dashed") return "#ffffff";
  return doneShare(look) > 0 ? mixColor("#ffffff", fill, REST_OPACITY) : fill;
}

export const doneShare = ({ progress }: GanttItemStyle) => clamp(progress ?? 0, 0, 100) / 100;
