/*
 * Shows a small box with dates beside the pointer while it hovers over a plan. A pointer event is
 * turned into a chart position and the graphic part below it: a bar or milestone gives its own
 * dates, the empty timeline gives the day there with lines across the plan, and anything else
 * hides the tip. One group in the layer is reused for all of this, hidden by its display
 * attribute. The handlers hold the items and layout of one paint, so they have to be attached
 * again after the next.
 */
import type { Point } from "../../base/rect";
import { pointKey } from "../../kernel/model/chartModel";
import { estimateTextWidth } from "../../kernel/text/textMeasure";
import { ganttItems } from "../../kernel/values/ganttItems";
import { type DateRange, snapDateToUnit, xToDate } from "../../models/gantt/ganttCalendar";
import { dateRangeText, dateWithWeekText } from "../../models/gantt/ganttDates";
import { BOUNDS_ATTRIBUTE, type ChartLayer, EDITOR_ONLY_CLASS, ensureLayerGroup } from "../draw/layers";
import { clientToSvg, ensurePart } from "../draw/svgElements";
import { setAttributes } from "../draw/transitions";
import { GRAPHIC_ID_ATTRIBUTE, type GraphicPart, parseGraphicId } from "../graphicId";
import { DEFAULT_FONT_FAMILY, lineHeightPx } from "../textDefaults";
import { GANTT_PADDING, type GanttLayout } from "./ganttLayoutTypes";
import type { GanttChart } from "./layoutGantt";

const CROSSHAIR_CLASS = "pv-gantt-crosshair";
const LINE = { stroke: "#94a3b8", "stroke-width": 1 };
const BOX = { fill: "#ffffff", stroke: "#cbd5e1", "stroke-width": 1, rx: 3 };
const FONT_SIZE = 11;
const TEXT = {
  fill: "#111827",
  "font-size": FONT_SIZE,
  "font-family": DEFAULT_FONT_FAMILY,
  "dominant-baseline": "central",
};
const PADDING = 4;
const POINTER_GAP_X = 10;
const POINTER_GAP_Y = 14;

/** Shows the date under the pointer, and the dates of the item under it. */
export function attachGanttCrosshair(group: ChartLayer, { table, gantt, layout, captionTop }: GanttChart) {
  // The keys are those that pointKey makes of a series and a column, so a part's id leads to its
  // item without a search.
  const items = new Map(ganttItems(table, gantt).map((item) => [item.key, item]));
  // The tip may show dates from before this paint.
  hideGanttTip(group);
  // Names with a suffix let a later call replace these handlers instead of adding a second set.
  group
    .on("pointermove.gantt-crosshair", (event: PointerEvent) => {
      const svg = group.node()?.ownerSVGElement;
      const point = svg && clientToSvg(svg, event.clientX, event.clientY);
      const part = partOf(event.target);
      // With a button held down, hovering hides the tip instead of showing the date below the
      // pointer.
      if (!point || event.buttons !== 0 || part?.kind !== "gantt") return hideGanttTip(group);
      // The layout counts from below the caption, the event from the top of the SVG.
      const at = { x: point.x, y: point.y - captionTop };
      if (part.part === "bar" || part.part === "ms") {
        const item = items.get(pointKey(part.seriesId, part.column));
        if (!item) return hideGanttTip(group);
        // An item that isn't a bar passes on its start alone, so the tip shows one date and not a
        // range.
        const dates = item.kind === "bar" ? item : { start: item.start };
        return showDatesTip(group, layout, at, dates, gantt.dateFormat);
      }
      // Separators and shades are part of the empty timeline to the eye.
      if (part.part !== "cell" && part.part !== "separators" && part.part !== "shade")
        return hideGanttTip(group);
      const date = snapDateToUnit(xToDate(layout, at.x), layout.snapUnit, layout.weekStartsOn);
      showTip(group, layout, at, dateWithWeekText(date, gantt.dateFormat), true);
    })
    .on("pointerleave.gantt-crosshair", () => hideGanttTip(group));
}

function partOf(target: EventTarget | null): GraphicPart | undefined {
  // Just the element right under the pointer is asked for its id, not its parents.
  const id = target instanceof Element ? target.getAttribute(GRAPHIC_ID_ATTRIBUTE) : null;
  return id ? parseGraphicId(id) : undefined;
}

export function hideGanttTip(group: ChartLayer) {
  group.select(`g.${CROSSHAIR_CLASS}`).attr("display", "none");
}

/** Shows the dates of a part beside the pointer; nothing for a part without dates. */
export function showDatesTip(
  group: ChartLayer,
  layout: GanttLayout,
  at: Point,
  { start, end }: Partial<DateRange>,
  format?: string,
) {
  if (!start) return hideGanttTip(group);
  showTip(group, layout, at, end ? dateRangeText(start, end, format) : dateWithWeekText(start, format));
}

function showTip(group: ChartLayer, layout: GanttLayout, at: Point, content: string, hasLines = false) {
  // The group ignores the pointer; otherwise the tip could slip under it, become the target itself
  // and be hidden again. Setting display to null undoes hideGanttTip.
  const crosshair = ensureLayerGroup(group, CROSSHAIR_CLASS)
    .classed(EDITOR_ONLY_CLASS, true)
    .attr(BOUNDS_ATTRIBUTE, "ignore")
    .attr("pointer-events", "none")
    .attr("display", null)
    .node();
  if (!crosshair) return;
  const { timelineLeft, timelineRight, footerTop } = layout;
  // Null takes the attribute away and shows the lines; "none" hides those left from an earlier tip
  // over the empty timeline.
  const display = hasLines ? null : "none";
  const column = { x1: at.x, y1: GANTT_PADDING, x2: at.x, y2: footerTop };
  const row = { x1: timelineLeft, y1: at.y, x2: timelineRight, y2: at.y };
  setAttributes(ensurePart(crosshair, "line", "v"), { ...column, ...LINE, display });
  setAttributes(ensurePart(crosshair, "line", "h"), { ...row, ...LINE, display });

  const width = estimateTextWidth(content, FONT_SIZE) + 2 * PADDING;
  const height = lineHeightPx(FONT_SIZE) + 2 * PADDING;
  // The box stands right of the pointer if it fits. With the timeline ending at 900 and a width of
  // 120, a pointer at 800 would need 930, so the box goes left, to 670.
  const isRightFree = at.x + POINTER_GAP_X + width <= timelineRight;
  const x = isRightFree ? at.x + POINTER_GAP_X : Math.max(GANTT_PADDING, at.x - POINTER_GAP_X - width);
  // Above the pointer if there is room, else below it: at a height of 10 the box would start above
  // the plan, so it starts at 24.
  const above = at.y - POINTER_GAP_Y - height;
  const y = above < GANTT_PADDING ? at.y + POINTER_GAP_Y : above;
  setAttributes(ensurePart(crosshair, "rect", "box"), { x, y, width, height, ...BOX });
  const text = ensurePart(crosshair, "text", "date");
  // The text is centred on its y, so half the height of the box puts it in the middle.
  setAttributes(text, { x: x + PADDING, y: y + height / 2, ...TEXT });
  text.textContent = content;
}
