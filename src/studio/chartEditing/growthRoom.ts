import { type Frame, SLIDE_HEIGHT, SLIDE_MARGINS, SLIDE_WIDTH, type Slide } from "../../deck/model/schemas";

/** An element that reaches no farther than this into a chart's frame stands beside it. */
const TOUCHING_PT = 2;

/** Space kept free between a chart that grows and its neighbours, as far as it was free before. */
const GAP_PT = 16;

/**
 * How far a chart with this frame may grow on its slide: almost to the elements beside it, to the edges of a panel or
 * frame around it, and to the slide's margins. What else lies over or under the chart doesn't count, nor does a margin
 * that the chart itself crosses.
 */
export function growthRoom(slide: Slide, chartId: string, frame: Frame): Frame {
  const chart = sidesOf(frame);
  const room = {
    left: Math.min(chart.left, SLIDE_MARGINS.left),
    top: Math.min(chart.top, SLIDE_MARGINS.top),
    right: Math.max(chart.right, SLIDE_WIDTH - SLIDE_MARGINS.right),
    bottom: Math.max(chart.bottom, SLIDE_HEIGHT - SLIDE_MARGINS.bottom),
  };
  const startAfter = (side: "left" | "top", edge: number) => {
    room[side] = Math.max(room[side], Math.min(chart[side], edge + GAP_PT));
  };
  const endBefore = (side: "right" | "bottom", edge: number) => {
    room[side] = Math.min(room[side], Math.max(chart[side], edge - GAP_PT));
  };
  for (const element of slide.elements) {
    if (element.id === chartId) continue;
    const other = sidesOf(element);
    const sharesColumn = other.left < chart.right - TOUCHING_PT && other.right > chart.left + TOUCHING_PT;
    const sharesRow = other.top < chart.bottom - TOUCHING_PT && other.bottom > chart.top + TOUCHING_PT;
    if (sharesColumn && sharesRow) {
      const isAround =
        other.left <= chart.left &&
        other.top <= chart.top &&
        other.right >= chart.right &&
        other.bottom >= chart.bottom;
      if (!isAround) continue;
      startAfter("left", other.left);
      startAfter("top", other.top);
      endBefore("right", other.right);
      endBefore("bottom", other.bottom);
    } else if (sharesColumn) {
      if (other.top < chart.top) startAfter("top", other.bottom);
      else endBefore("bottom", other.top);
    } else if (sharesRow) {
      if (other.left < chart.left) startAfter("left", other.right);
      else endBefore("right", other.left);
    }
  }
  return { x: room.left, y: room.top, w: room.right - room.left, h: room.bottom - room.top };
}

const sidesOf = ({ x, y, w, h }: Frame) => ({ left: x, top: y, right: x + w, bottom: y + h });
