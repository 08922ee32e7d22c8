/*
 * Turns the marks of bars and milestones into SVG path shapes. A milestone becomes a single
 * marker, whereas a bar is built up in layers: the whole body, the done part, arrow heads where
 * the timeline cuts it off, and unseen handles at its free ends. The room for arrow heads is taken
 * from the bar before its progress is measured, so the done part never runs into them. The marker
 * path and the outline rule are exported for use by other painters.
 */
import { clamp } from "../../base/clamp";
import type { Rect } from "../../base/rect";
import { type GanttMarker, type LineStyle, pointKey } from "../../kernel/model/chartModel";
import { graphicId } from "../graphicId";
import { edgeOutline, markerPath } from "../marks/markPaint";
import type { ClippedBox } from "./ganttLayoutTypes";
import { barSurface, doneUntil, type GanttMark, hasProgress } from "./ganttMarks";
import { FRAME_RULE, type GanttScene } from "./ganttScene";
import { type GanttShape, hitArea, shape, stroke } from "./ganttShapes";

/**
 * A mark without a visible box yields no shape. A bar is drawn from its clipped box, a milestone
 * from `box`.
 */
export function itemShapes(scene: GanttScene, marks: readonly GanttMark[]): GanttShape[] {
  return marks.flatMap((mark) => {
    if (!mark.visible) return [];
    return mark.item.kind === "bar" ? barShapes(scene, mark, mark.visible) : [milestoneShape(mark)];
  });
}

function milestoneShape({ item, box, look, fill, outline, ground }: GanttMark): GanttShape {
  const { key, seriesId, categoryIndex } = item;
  // Many a milestone stands on the end of a bar, which may have its colour.
  const edge = outline ?? edgeOutline({ ground });
  const d = ganttMarkerPath(box, look.marker);
  return shape(
    `item:${key}`,
    "path",
    { d, fill, ...stroke(edge) },
    { id: graphicId.ganttCell("ms", seriesId, categoryIndex), cursor: "grab" },
  );
}

/** A marker that fills a square box. */
export function ganttMarkerPath({ x, y, width }: Rect, marker: GanttMarker = "triangle"): string {
  // Only the width counts, the height is taken to be equal. At x 10, y 0 and width 12 the triangle
  // has its tip at 16,0 and its base from 10,12 to 22,12.
  const radius = width / 2;
  if (marker === "triangle") return `M${x + radius},${y}L${x + width},${y + width}L${x},${y + width}Z`;
  return markerPath(marker === "circle" ? "circle" : "diamond", x + radius, y + radius, radius);
}

const DASHED_OUTLINE: LineStyle = { width: 1.5, dash: [4, 3] };
const MAX_HANDLE_WIDTH = 8;
/** How far the handles reach out of their bar. */
const HANDLE_OVERHANG = 3;

function barShapes({ ink }: GanttScene, mark: GanttMark, visible: ClippedBox): GanttShape[] {
  const { item, look, fill, rowColor } = mark;
  const { form = "box" } = look;
  const key = `item:${pointKey(item.seriesId, item.categoryIndex)}`;
  const target = {
    id: graphicId.ganttCell("bar", item.seriesId, item.categoryIndex),
    cursor: "grab",
  } as const;

  // A chevron keeps its whole visible box, since it gets no arrow heads.
  const box = form === "chevron" ? visible : insetForArrows(visible);
  // Share of the drawn body that is done. With the body from 100 to 300 and work done until 150 it
  // is 0.25; the clamp covers progress that ends left or right of the visible part.
  const done = hasProgress(mark) ? clamp((doneUntil(mark) - box.x) / box.width, 0, 1) : 0;
  const path = (share: number) => (form === "chevron" ? chevronPath(box, share) : boxPath(box, share));
  const arrows = form === "chevron" ? [] : edgeArrows(box, visible);
  return [
    shape(
      key,
      "path",
      {
        d: path(1),
        fill: barSurface(mark, Number.POSITIVE_INFINITY),
        ...stroke(barOutline(mark, ink), rowColor),
      },
      target,
    ),
    ...(done > 0 ? [shape(`${key}/done`, "path", { d: path(done), fill })] : []),
    ...arrows.map((d, index) => shape(`${key}/arrow${index}`, "path", { d, fill })),
    ...endHandles(key, item.key, visible, target.id),
  ];
}

/**
 * For a dashed bar, the outline's own width and colour win over the defaults, but an absent or
 * empty dash list does not, or the bar would lose its dashes. An outline with just a width of 2
 * gives width 2 and dashes 4, 3. A chevron without an outline gets a thin one in ink.
 */
export function barOutline(
  { look, outline }: Pick<GanttMark, "look" | "outline">,
  ink: string,
): LineStyle | undefined {
  if (look.form === "dashed") {
    return {
      ...DASHED_OUTLINE,
      ...outline,
      dash: outline?.dash?.length ? outline.dash : DASHED_OUTLINE.dash,
    };
  }
  return outline ?? (look.form === "chevron" ? { color: ink, width: FRAME_RULE } : undefined);
}

const boxPath = ({ x, y, width, height }: Rect, share: number) =>
  `M${x},${y}h${share * width}v${height}H${x}Z`;

/** The left part of a bar that points to the right. */
function chevronPath({ x, y, width, height }: Rect, share: number): string {
  // The tip is half as long as the bar is high, but never longer than the bar. At width 100 and
  // height 20 the shoulder lies at 90; a share of 0.95 ends at 95, halfway into the tip, where the
  // cut is 10 high.
  const shoulder = width - Math.min(height / 2, width);
  const end = share * width;
  // Before the shoulder the done part is a plain box. This also keeps a bar without height from
  // dividing by zero below.
  if (end <= shoulder) return boxPath({ x, y, width, height }, share);
  // Height of the cut through the tip, on each side of the middle.
  const half = ((width - end) / (width - shoulder)) * (height / 2);
  const middle = y + height / 2;
  return `M${x},${y}H${x + shoulder}L${x + end},${middle - half}V${middle + half}L${x + shoulder},${y + height}H${x}Z`;
}

const ARROW_LENGTH = 1.2;

/** Leaves space for the arrow heads of a bar that continues beyond the timeline. */
function insetForArrows(box: ClippedBox): Rect {
  // With a height of 20 and a width of 100, cut off on the right, the head takes 24 and the body
  // keeps 76. If less than 1 would be left for the body, as when both ends of a short bar are cut
  // off, the box stays whole and the heads start at its edges.
  const length = Math.min(ARROW_LENGTH * box.height, Math.max(0, box.width - 1));
  const left = box.clippedLeft ? length : 0;
  const width = box.width - left - (box.clippedRight ? length : 0);
  return width < 1 ? box : { x: box.x + left, y: box.y, width, height: box.height };
}

function edgeArrows({ x, y, width, height }: Rect, { clippedLeft, clippedRight }: ClippedBox): string[] {
  // The base of a head reaches 0.4 of the bar's height beyond the bar, above and below, and its
  // point lies on the middle line.
  const head = (from: number, direction: -1 | 1) =>
    `M${from},${y - 0.4 * height}L${from + direction * ARROW_LENGTH * height},${y + height / 2}` +
    `L${from},${y + 1.4 * height}Z`;
  return [...(clippedLeft ? [head(x, -1)] : []), ...(clippedRight ? [head(x + width, 1)] : [])];
}

/** Unseen grips at the ends that the timeline shows. */
function endHandles(key: string, itemKey: string, visible: ClippedBox, id: string): GanttShape[] {
  const { x, y, height, clippedLeft, clippedRight } = visible;
  // Half the bar at most, so that with the overhang at least 6 pixels remain between the two
  // handles to drag the bar itself. For a bar 10 wide each handle is 5 wide and reaches 2 into it.
  const width = Math.min(MAX_HANDLE_WIDTH, visible.width / 2);
  const handle = (edge: "l" | "r", left: number) =>
    hitArea(
      `${key}/${edge}`,
      { x: left, y, width, height },
      { id, cursor: "ew-resize", data: { "data-gantt-edge": edge, "data-gantt-id": itemKey } },
    );
  return [
    ...(clippedLeft ? [] : [handle("l", x - HANDLE_OVERHANG)]),
    ...(clippedRight ? [] : [handle("r", x + visible.width - width + HANDLE_OVERHANG)]),
  ];
}
