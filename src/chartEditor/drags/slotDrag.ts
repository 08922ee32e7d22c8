import type { Point } from "../../base/rect";
import type { ChartViewState } from "../../chartView/chartViewState";
import { renderAnchorDots } from "../../chartView/overlay/anchorDots";
import type { Drag } from "../core/editorCore";
import type { Slot } from "./nearestSlot";

export interface SlotDragOptions<Target extends Slot> {
  targets: readonly Target[];
  /** The slot for a place of the pointer. */
  pick(pointer: Point): Target | undefined;
  /** Null shows the part as it was painted. */
  preview(target: Target | null): void;
  /** Called when the preview is gone. */
  drop(target: Target): void;
  glow?: boolean;
}

/** The drag of a part that is always in one of its slots. It is redrawn only when the slot changes. */
export function slotDrag<Target extends Slot>(
  view: ChartViewState,
  { targets, pick, preview, drop, glow }: SlotDragOptions<Target>,
): Drag {
  let nearest: Target | undefined;
  const clear = () => {
    preview(null);
    renderAnchorDots(view, null);
  };
  return {
    move(to) {
      const picked = pick(to);
      if (!picked || picked === nearest) return;
      nearest = picked;
      showSlots(view, targets, picked, glow);
      preview(picked);
    },
    drop() {
      clear();
      if (nearest) drop(nearest);
    },
    cancel: clear,
  };
}

export function showSlots(view: ChartViewState, slots: readonly Slot[], active?: Slot, glow?: boolean) {
  const targets = slots.map((slot, index) => {
    const { x, y, box } = slot;
    return { key: String(index), x, y, box, active: slot === active, glow };
  });
  renderAnchorDots(view, { anchors: [], targets });
}
