// The position of a panel that is docked beside the chart's frame. Lengths are px of the window.
import type { AnchorRect } from "../../ui/popups/placement";

export type DockSide = "left" | "right";

export interface DockTarget {
  chart: AnchorRect;
  selection?: AnchorRect;
}

export interface DockPlacement {
  left: number;
  top: number;
  maxHeight: number;
  /** Set where neither side has room. The caller hands it back, so that the panel doesn't jump between sides. */
  pinned?: DockSide;
}

const MARGIN_PX = 12;
const GAP_PX = 16;
const MIN_HEIGHT_PX = 120;

/** Beside the chart where there is room; else at the edge of the window where it covers less of the selection. */
export function dockPlacement(
  target: DockTarget,
  width: number,
  viewport: { width: number; height: number },
  pinned?: DockSide,
): DockPlacement {
  const { chart } = target;
  const rightmost = viewport.width - MARGIN_PX - width;
  const top = Math.min(Math.max(chart.top, MARGIN_PX), viewport.height - MARGIN_PX - MIN_HEIGHT_PX);
  const vertical = { top, maxHeight: viewport.height - top - MARGIN_PX };
  const beside = [chart.right + GAP_PX, chart.left - GAP_PX - width].find(
    (left) => left >= MARGIN_PX && left <= rightmost,
  );
  if (beside !== undefined) return { left: beside, ...vertical, pinned };

  const edges = { left: MARGIN_PX, right: Math.max(MARGIN_PX, rightmost) };
  const covered = ({ left, right }: AnchorRect, side: DockSide) =>
    Math.max(0, Math.min(edges[side] + width, right) - Math.max(edges[side], left));
  const coversLessOnLeft = (rect: AnchorRect) => covered(rect, "left") - covered(rect, "right");
  const difference = (target.selection && coversLessOnLeft(target.selection)) || coversLessOnLeft(chart);
  const side = pinned ?? (difference < 0 ? "left" : "right");
  return { left: edges[side], ...vertical, pinned: side };
}
