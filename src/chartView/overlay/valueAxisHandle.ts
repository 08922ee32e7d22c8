/*
 * Draws a double arrow at the given ends of the value axis and reports a press with the end it
 * belongs to. The grips are built anew on each call, so no listener outlives the input it came
 * with. One flag for the axis's direction turns the hit area, the arrow and the cursor together.
 */
import type { Point } from "../../base/rect";
import { createSvgElement } from "../../chart/draw/svgElements";
import type { ChartViewState } from "../chartViewState";
import type { ValueAxisEnd } from "../drag/axisDomain";
import { axisCursor, handleGroup, makeGrip } from "./overlayGroup";

export interface ValueAxisHandleInput {
  /**
   * The point is the centre of the grip.
   */
  handles: readonly (Point & { end: ValueAxisEnd })[];
  /** The value axis runs across the page. */
  horizontal: boolean;
  onPointerDown(end: ValueAxisEnd, press: PointerEvent): void;
}

/**
 * Length runs along the axis. The arrow is 24 long and 12 wide, so the hit area reaches 2 past its
 * tips and 4 past its sides.
 */
const HIT_LENGTH_PX = 28;
const HIT_BREADTH_PX = 20;
/** The corners of a double arrow, across and along the axis. */
const ARROW_CORNERS = [
  [0, -12],
  [6, -4],
  [2, -4],
  [2, 4],
  [6, 4],
  [0, 12],
  [-6, 4],
  [-2, 4],
  [-2, -4],
  [-6, -4],
];

/** Null takes the handle away. */
export function renderValueAxisHandle({ layers }: ChartViewState, input: ValueAxisHandleInput | null) {
  const group = handleGroup(layers.focus, "pv-value-axis-handle").node();
  // Comes before the check for null, so that null leaves an empty group.
  group?.replaceChildren();
  if (!input) return;
  const { handles, horizontal, onPointerDown } = input;
  const [width, height] = horizontal ? [HIT_LENGTH_PX, HIT_BREADTH_PX] : [HIT_BREADTH_PX, HIT_LENGTH_PX];
  for (const { end, x, y } of handles) {
    const grip = createSvgElement("g", { class: "pv-value-axis-grip", "data-pv-value-axis-end": end });
    grip.append(
      createSvgElement("rect", { x: x - width / 2, y: y - height / 2, width, height, fill: "transparent" }),
      createSvgElement("path", { d: valueAxisGripPath(x, y, horizontal), fill: "#1D4ED8" }),
    );
    makeGrip(grip, axisCursor(horizontal), (press) => onPointerDown(end, press));
    group?.append(grip);
  }
}

function valueAxisGripPath(x: number, y: number, horizontal: boolean): string {
  // A horizontal axis swaps the two offsets. Around 50, 100 the first corner, 0 across and -12
  // along, lands at 50,88 on a vertical axis and at 38,100 on a horizontal one.
  const corners = ARROW_CORNERS.map(([across, along]) =>
    horizontal ? `${x + along},${y + across}` : `${x + across},${y + along}`,
  );
  return `M${corners.join("L")}Z`;
}
