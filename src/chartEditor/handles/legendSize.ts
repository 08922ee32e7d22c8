/*
 * Lets a selected legend group be resized by dragging its ring. A press starts a drag that keeps
 * the latest travel and redraws the ring from it, and the drop turns the same travel into a size
 * in the spec. Both go through resizedBox, but the preview starts from the ring's rectangle and
 * the drop from the legend's own box.
 */
import { deltaBetween, type Point, type Rect } from "../../base/rect";
import { turnVector } from "../../base/resizeRect";
import type { GraphicPart } from "../../chart/graphicId";
import { graphicId } from "../../chart/graphicId";
import { legendDragInfo } from "../../chartView/drag/legendBoxes";
import { drawSelectionRings } from "../../chartView/overlay/rings";
import type { RingGrips, RingHandle } from "../../chartView/overlay/textBoxRing";
import { legendGroups, putLegendGroup } from "../../kernel/model/legendGroups";
import type { Drag, EditorCore } from "../core/editorCore";
import { commitDragDrop } from "../core/edits";
import { ringBox } from "../selection/rings";
import { trackHandle } from "./handleDrag";

const MIN_SIDE_PX = 24;

/** Makes the eight handles on the ring of a selected legend live. */
export function legendSizeGrips(
  { core }: { core: EditorCore },
  { part }: { part: GraphicPart },
): RingGrips | undefined {
  if (part.kind !== "legendGroup") return undefined;
  return {
    onResize: (handle, press) =>
      trackHandle(core, press, (from) => beginLegendResize(core, part.groupId, handle, from)),
  };
}

/** Only the ring is resized during the drag. At the drop, the entries are wrapped for the new size. */
function beginLegendResize(
  core: EditorCore,
  groupId: string,
  handle: RingHandle,
  from: Point,
): Drag | undefined {
  const { stage } = core;
  const { view } = stage.chart;
  const ring = ringBox(stage.chart, graphicId.legendGroup(groupId));
  const drawn = legendDragInfo(view)?.groups.find(({ id }) => id === groupId);
  // Without a ring or a laid-out box for this group there is nothing to measure from, so no drag
  // starts.
  if (!ring || !drawn) return undefined;
  let travel = { x: 0, y: 0 };
  const drawRing = (by: Point) =>
    drawSelectionRings(view.layers.focus, [
      { ...ring, rect: resizedBox(ring.rect, handle, by), textBox: true },
    ]);
  return {
    drawsRing: true,
    // Travel is measured from the press each time and replaces the last value, so rounding does
    // not add up over many moves.
    move(to) {
      // A detached legend stays upright beside a turned chart.
      travel = turnVector(deltaBetween(from, to), drawn.detached ? stage.box.getRotation() : 0);
      drawRing(travel);
    },
    drop() {
      const box = resizedBox(drawn.box, handle, travel);
      // Chart pixels are scaled to the screen and then divided by the host's zoom: 10 px at scale
      // 1.5 and zoom 1 become 15.
      const toHostUnits = (px: number) => Math.round((px * stage.scale) / stage.hostView.zoom);
      commitDragDrop(core, (spec) => {
        const group = legendGroups(spec).find(({ id }) => id === groupId);
        if (!group) return;
        // Just a left or top handle changes the box's x or y. The shift is taken after the minimum
        // is applied: a 100 px wide box pushed in by 90 px from the left stops at 24 px and moves
        // by 76, so its right side holds.
        if (group.detached) {
          group.detached.xPx += toHostUnits(box.x - drawn.box.x);
          group.detached.yPx += toHostUnits(box.y - drawn.box.y);
        }
        // Rounded up: in a fraction of a pixel less, the last entry would wrap.
        putLegendGroup(spec, { ...group, width: Math.ceil(box.width), height: Math.ceil(box.height) });
      });
    },
    // The spec is untouched until the drop, so putting the ring back is enough.
    cancel: () => drawRing({ x: 0, y: 0 }),
  };
}

/** The side opposite the handle stays. */
function resizedBox(start: Rect, { fx, fy }: RingHandle, travel: Point): Rect {
  // Fraction 0.5 leaves the side alone, 1 grows it with the travel and 0 against it. A side
  // already shorter than the minimum has its own length as the limit, so an 18 px high legend does
  // not jump to 24 at the first move.
  const resized = (length: number, fraction: number, by: number) =>
    fraction === 0.5 ? length : Math.max(Math.min(MIN_SIDE_PX, length), length + (fraction === 1 ? by : -by));
  const width = resized(start.width, fx, travel.x);
  const height = resized(start.height, fy, travel.y);
  return {
    x: fx === 0 ? start.x + start.width - width : start.x,
    y: fy === 0 ? start.y + start.height - height : start.y,
    width,
    height,
  };
}
