import type { Frame } from "../model/schemas";
import type { ComponentItem } from "./model";

/** The frames of `count` items in a region. The scale is that of the whole component against its drawing. */
export function itemFrames(
  item: Pick<ComponentItem, "w" | "h" | "gap" | "axis" | "columns">,
  region: Frame,
  count: number,
  scaleX: number,
  scaleY: number,
): Frame[] {
  const { axis } = item;
  const across =
    axis === "y" ? 1 : axis === "x" ? count : Math.min(count, item.columns ?? Math.ceil(Math.sqrt(count)));
  const down = axis === "x" ? 1 : Math.ceil(count / across);
  const width = item.w * scaleX;
  const height = item.h * scaleY;
  const column =
    axis === "y"
      ? { size: Math.min(region.w, width), gap: 0 }
      : fitItemRun(region.w, across, width, item.gap * scaleX, 2);
  const row =
    axis === "x"
      ? { size: Math.min(region.h, height), gap: 0 }
      : fitItemRun(region.h, down, height, item.gap * scaleY, 1.35);
  return Array.from({ length: count }, (_, i) => ({
    x: region.x + (i % across) * (column.size + column.gap),
    y: region.y + Math.floor(i / across) * (row.size + row.gap),
    w: column.size,
    h: row.size,
  }));
}

/**
 * Size and gap of `count` items along a run. Items that fit grow up to `growth` times their size; otherwise the gap is
 * reduced first, down to 40 %.
 */
function fitItemRun(
  run: number,
  count: number,
  size: number,
  gap: number,
  growth: number,
): { size: number; gap: number } {
  const gaps = count - 1;
  if (count * size + gaps * gap <= run + 0.01) {
    return { size: Math.min(size * growth, (run - gaps * gap) / count), gap };
  }
  const closer = gap > 0 && gaps > 0 ? Math.max(0.4 * gap, (run - count * size) / gaps) : gap;
  return { size: Math.min(size, (run - gaps * closer) / count), gap: closer };
}
