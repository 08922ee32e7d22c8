/*
 * Draws the grips of a pie's hole and slices, with ringed red crosses at the points an edge may
 * snap to. Both sets are joined by key to what an earlier call left in the group, so elements can
 * be kept during a drag. The crosses are drawn first and the grips go into a raised group above
 * them. Presses and hovers go straight to the listeners in the input.
 */
import type { Point } from "../../base/rect";
import { ensurePart, translation } from "../../chart/draw/svgElements";
import { joinByKey, setAttributes, withoutTransitions } from "../../chart/draw/transitions";
import type { ChartViewState } from "../chartViewState";
import { handleGroup } from "./overlayGroup";
import { drawRoundGrips, type RoundGripListeners } from "./roundGrips";

export interface PieHandleInput extends RoundGripListeners<PieGrip["kind"]> {
  /**
   * The kind serves as the join key, so the grips of one call need different kinds.
   */
  grips: readonly PieGrip[];
  /** Points to which an edge of a slice may snap. */
  targets?: readonly Point[];
  /**
   * Changes only the cursor over the grips.
   */
  dragging?: boolean;
}

/** A grip on the hole, or on the rim at a slice's edges and middle. */
export interface PieGrip extends Point {
  kind: "hole" | "start" | "end" | "mid";
}

/** Null takes the handle away. */
export function renderPieHandle({ layers }: ChartViewState, input: PieHandleInput | null) {
  const group = handleGroup(layers.focus, "pv-pie-handle");
  if (!input) {
    group.node()?.replaceChildren();
    return;
  }
  const grips = input.grips.map((grip) => ({ ...grip, key: grip.kind }));
  const targets = (input.targets ?? []).map((target, index) => ({ ...target, key: String(index) }));
  const cursor = input.dragging ? "grabbing" : "move";
  withoutTransitions(() => {
    joinByKey(group, "g.pv-pie-handle-target", targets, (target) => ({
      transform: translation(target),
      fill: "none",
      stroke: "#E6002E",
      "stroke-width": 1,
    })).each(function () {
      // Ring and cross are drawn around 0, 0, as the target's group carries the translation.
      setAttributes(ensurePart(this, "circle", "pv-pie-handle-target-ring"), { r: 3.5 });
      setAttributes(ensurePart(this, "path", "pv-pie-handle-target-cross"), { d: "M-6 0H6M0 -6V6" });
    });
    drawRoundGrips(
      group,
      grips,
      { classPrefix: "pv-pie-handle", keyAttribute: "data-pv-pie-handle", cursor },
      input,
    );
  });
}
