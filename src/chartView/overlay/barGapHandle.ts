import type { Point, Rect } from "../../base/rect";
import { joinByKey, withoutTransitions } from "../../chart/draw/transitions";
import type { ChartViewState } from "../chartViewState";
import { axisCursor, handleGroup, SELECTION_COLOR } from "./overlayGroup";
import { drawRoundGrips, type RoundGripListeners } from "./roundGrips";

export interface BarGapHandleInput extends RoundGripListeners<BarGapGrip["side"]> {
  grips: readonly BarGapGrip[];
  /** The bars grow sideways. */
  horizontal: boolean;
  previews: readonly BarGapPreview[];
  dragging?: boolean;
}

/** A grip at the low or the high edge of a group of bars, along the category axis. */
export interface BarGapGrip extends Point {
  side: "lo" | "hi";
}

/** The outline of one category's bars at the dragged gap. */
export interface BarGapPreview extends Rect {
  key: string;
  active: boolean;
}

/** Null takes the handle away. */
export function renderBarGapHandle({ layers }: ChartViewState, input: BarGapHandleInput | null) {
  const group = handleGroup(layers.focus, "pv-bar-gap-handle");
  if (!input) {
    group.node()?.replaceChildren();
    return;
  }
  const grips = input.grips.map((grip) => ({ ...grip, key: grip.side }));
  const cursor = input.dragging ? "grabbing" : axisCursor(!input.horizontal);
  withoutTransitions(() => {
    joinByKey(group, "rect.pv-bar-gap-preview", input.previews, ({ x, y, width, height, active }) => ({
      x,
      y,
      width: Math.max(0, width),
      height: Math.max(0, height),
      fill: "none",
      stroke: active ? SELECTION_COLOR : "#9CA3AF",
      "stroke-width": 2,
      opacity: 0.8,
    }));
    drawRoundGrips(
      group,
      grips,
      { classPrefix: "pv-bar-gap", keyAttribute: "data-pv-bar-gap-side", cursor },
      input,
    );
  });
}
