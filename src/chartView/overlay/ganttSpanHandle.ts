import type { Point } from "../../base/rect";
import { createSvgElement } from "../../chart/draw/svgElements";
import type { ChartViewState } from "../chartViewState";
import { handleGroup, makeGrip } from "./overlayGroup";
import { ROUND_GRIP_PAINT } from "./roundGrips";

/** The grip at the bottom edge of a text cell, by which it is drawn out over more rows. */
export interface GanttSpanHandleInput extends Point {
  dragging: boolean;
  onPointerDown(press: PointerEvent): void;
}

/** Null takes the handle away. */
export function renderGanttSpanHandle({ layers }: ChartViewState, input: GanttSpanHandleInput | null) {
  const group = handleGroup(layers.focus, "pv-gantt-span-handle").node();
  group?.replaceChildren();
  if (!input) return;
  const centre = { cx: input.x, cy: input.y };
  const hit = createSvgElement("circle", {
    class: "pv-gantt-span-hit",
    ...centre,
    r: 10,
    fill: "transparent",
  });
  makeGrip(hit, input.dragging ? "grabbing" : "ns-resize", input.onPointerDown);
  group?.append(
    hit,
    createSvgElement("circle", { class: "pv-gantt-span-grip", ...centre, r: 4, ...ROUND_GRIP_PAINT }),
  );
}
