import { type Frame, SLIDE_HEIGHT, SLIDE_MARGINS, SLIDE_WIDTH, type Slide } from "../../deck/model/schemas";

/** An element that reaches no farther than this into a chart's frame stands beside it. */
const TOUCHING_PT = 2;

/** Space kept free between a chart that grows and its neighbours, as far as it was free before. */
const GAP_PT = 16;

/**
 * How far a chart with this frame may grow on its slide: almost to the elements beside it, and to the slide's margins.
 * What lies over or under the chart already doesn't count, nor does a margin that the chart itself crosses.
 */
export function growthRoom(slide: Slide, chartId: string, frame: Frame): Frame {
  const chart = sidesOf(frame);
  const room = {
    left: Math.min(chart.left, SLIDE_MARGINS.left),
    top: Math.min(chart.top, SLIDE_MARGINS.top),
    right: Math.max(chart.right, SLIDE_WIDTH - SLIDE_MARGINS.right),
    bottom: Math.max(chart.bottom, SLIDE_HEIGHT - SLIDE_MARGINS.bottom),
  };
  const groupId = slide.elements.find(({ id }) => id === chartId)?.groupId;
  for (const element of slide.elements) {
    if (element.id === chartId) continue;
    const other = sidesOf(element);
    const holdsChart =
      other.left <= chart.left &&
      other.right >= chart.right &&
      other.top <= chart.top &&
      other.bottom >= chart.bottom;
    // An imported chart stands on a ground of its own.
    if (groupId && element.groupId === groupId && holdsChart) {
      room.left = Math.max(room.left, other.left);
      room.top = Math.max(room.top, other.top);
      room.right = Math.min(room.right, other.right);
      room.bottom = Math.min(room.bottom, other.bottom);
    }
    const sharesColumn = other.left < chart.right - TOUCHING_PT && other.right > chart.left + TOUCHING_PT;
    const sharesRow = other.top < chart.bottom - TOUCHING_PT && other.bottom > chart.top + TOUCHING_PT;
    if (sharesColumn === sharesRow) continue;
    const [before, after] = sharesColumn ? (["top", "bottom"] as const) : (["left", "right"] as const);
    if (other[before] < chart[before]) {
      room[before] = Math.max(room[before], Math.min(chart[before], other[after] + GAP_PT));
    } else room[after] = Math.min(room[after], Math.max(chart[after], other[before] - GAP_PT));
  }
  return { x: room.left, y: room.top, w: room.right - room.left, h: room.bottom - room.top };
}

const sidesOf = ({ x, y, w, h }: Frame) => ({ left: x, top: y, right: x + w, bottom: y + h });
