import { type Frame, SLIDE_HEIGHT, SLIDE_MARGINS, SLIDE_WIDTH, type Slide } from "../../deck/model/schemas";

/** An element that reaches no farther than this into a chart's frame stands beside it. */
const TOUCHING_PT = 2;

/**
 * How far a chart with this frame may grow on its slide: to the elements beside it and to the slide's margins. What
 * lies over or under the chart already doesn't count, nor does a margin that the chart itself crosses.
 */
export function growthRoom(slide: Slide, chartId: string, frame: Frame): Frame {
  const chart = sidesOf(frame);
  const room = {
    left: Math.min(chart.left, SLIDE_MARGINS.left),
    top: Math.min(chart.top, SLIDE_MARGINS.top),
    right: Math.max(chart.right, SLIDE_WIDTH - SLIDE_MARGINS.right),
    bottom: Math.max(chart.bottom, SLIDE_HEIGHT - SLIDE_MARGINS.bottom),
  };
  for (const element of slide.elements) {
    if (element.id === chartId) continue;
    const other = sidesOf(element);
    const sharesColumn = other.left < chart.right - TOUCHING_PT && other.right > chart.left + TOUCHING_PT;
    const sharesRow = other.top < chart.bottom - TOUCHING_PT && other.bottom > chart.top + TOUCHING_PT;
    if (sharesColumn === sharesRow) continue;
    if (sharesColumn && other.top < chart.top)
      room.top = Math.max(room.top, Math.min(chart.top, other.bottom));
    else if (sharesColumn) room.bottom = Math.min(room.bottom, Math.max(chart.bottom, other.top));
    else if (other.left < chart.left) room.left = Math.max(room.left, Math.min(chart.left, other.right));
    else room.right = Math.min(room.right, Math.max(chart.right, other.left));
  }
  return { x: room.left, y: room.top, w: room.right - room.left, h: room.bottom - room.top };
}

const sidesOf = ({ x, y, w, h }: Frame) => ({ left: x, top: y, right: x + w, bottom: y + h });
