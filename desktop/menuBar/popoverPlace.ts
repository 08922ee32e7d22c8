import { clamp } from "../../src/base/clamp";
import type { Point, Rect } from "../../src/base/rect";

export const POPOVER_WIDTH_PX = 316;
const [LEAST_HEIGHT_PX, MOST_HEIGHT_PX] = [120, 620];
const EDGE_PX = 8;
const GAP_PX = 4;
/** Panels report only where their icon was clicked. It extends about this far from there. */
const ICON_REACH_PX = 16;

export function popoverHeight(reported: unknown): number {
  return clamp(Math.ceil(Number(reported) || 0), LEAST_HEIGHT_PX, MOST_HEIGHT_PX);
}

/** Centred on the icon: under one in the upper half of the screen, else over it. */
export function popoverBounds(icon: Point, heightPx: number, workArea: Rect): Rect {
  const { x: left, y: top, width, height } = workArea;
  const x = clamp(
    Math.round(icon.x - POPOVER_WIDTH_PX / 2),
    left + EDGE_PX,
    left + width - POPOVER_WIDTH_PX - EDGE_PX,
  );
  const reach = ICON_REACH_PX + GAP_PX;
  const wanted = icon.y < top + height / 2 ? icon.y + reach : icon.y - reach - heightPx;
  const y = Math.max(top + EDGE_PX, Math.min(wanted, top + height - heightPx - GAP_PX));
  return { x, y, width: POPOVER_WIDTH_PX, height: heightPx };
}
