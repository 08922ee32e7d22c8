/*
 * Draws the cuts of axis breaks, one group per cut. Each group holds a transparent hit area, a
 * mask in the ground color that hides what lies beneath, and two edge lines, straight or wavy. The
 * parts are created in this order, so the edges stay visible over the mask.
 */
import type { Point } from "../../base/rect";
import { BOUNDS_ATTRIBUTE, type ChartLayer } from "../draw/layers";
import { ensurePart } from "../draw/svgElements";
import { joinByKey, setAttributes } from "../draw/transitions";
import { GRAPHIC_ID_ATTRIBUTE, graphicId } from "../graphicId";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { type AxisBreakCut, cutCorners, layoutAxisBreakCuts, WAVE_AMPLITUDE_PX } from "./axisBreaks";

/** Length of one half wave along a wavy edge. */
const WAVE_STEP_PX = 6.5;
export const AXIS_BREAK_COLOR = "#454746";

export function drawAxisBreaks(layer: ChartLayer, model: RenderModel, scales: ChartScales) {
  joinByKey(layer, "g.pv-axis-break-cut", layoutAxisBreakCuts(model, scales), ({ breakIndex, piece }) => ({
    [GRAPHIC_ID_ATTRIBUTE]: graphicId.axisBreak(breakIndex, piece),
  })).each(function (cut) {
    drawCut(this, cut, model.ground);
  });
}

function drawCut(group: SVGGElement, cut: AxisBreakCut, ground: string) {
  const { annotation, breakIndex, piece } = cut;
  const id = { [GRAPHIC_ID_ATTRIBUTE]: graphicId.axisBreak(breakIndex, piece) };
  const { upper, lower } = cutCorners(cut);
  // The lower edge is reversed so that the outline runs around the cut; in its own direction the
  // polygon would cross itself.
  const corners = [...upper, ...lower.toReversed()];
  // The hit area is larger than the visible cut, so it is marked to be ignored for bounds.
  setAttributes(ensurePart(group, "rect", "pv-axis-break-hit"), {
    ...hitBox(cut, corners),
    fill: "transparent",
    [BOUNDS_ATTRIBUTE]: "ignore",
    ...id,
  });
  setAttributes(ensurePart(group, "polygon", "pv-axis-break-mask"), {
    points: corners.map(({ x, y }) => `${x},${y}`).join(" "),
    fill: ground,
    ...id,
  });
  // Without line settings the defaults below apply. A blank color counts as unset, and an empty
  // dash list becomes null instead of an empty attribute.
  const { color, width, dash } = annotation.line ?? {};
  for (const [name, edge] of [
    ["top", upper],
    ["bottom", lower],
  ] as const) {
    setAttributes(ensurePart(group, "path", `pv-axis-break-edge-${name}`), {
      d: pathThrough(annotation.style === "wave" ? wavyPoints(edge, cut.isHorizontal) : edge),
      fill: "none",
      stroke: color?.trim() || AXIS_BREAK_COLOR,
      "stroke-width": width ?? 1,
      "stroke-dasharray": dash?.join(" ") || null,
      "stroke-linecap": "round",
      ...id,
    });
  }
}

/** The cut together with its part of the band. */
function hitBox({ isHorizontal, across, band }: AxisBreakCut, corners: readonly Point[]) {
  // `band` lies along x on a horizontal chart and along y otherwise, with `across` on the other
  // axis. All their values are taken as coordinates, so both may hold nothing but pixel positions.
  const xs = [...corners.map(({ x }) => x), ...Object.values(isHorizontal ? band : across)];
  const ys = [...corners.map(({ y }) => y), ...Object.values(isHorizontal ? across : band)];
  const [x, y] = [Math.min(...xs), Math.min(...ys)];
  return { x, y, width: Math.max(...xs) - x, height: Math.max(...ys) - y };
}

/** A zigzag around a straight edge; its last turn is cut off where the edge ends. */
function wavyPoints([start, end]: readonly [Point, Point], isHorizontal: boolean): Point[] {
  const length = Math.hypot(end.x - start.x, end.y - start.y);
  // Falls evenly from one side to the other within a step and flips sign on odd steps, so the
  // steps connect. The swing is the full amplitude at 0, zero at 3.25 and the full negative
  // amplitude at 6.5.
  const swingAt = (px: number) => {
    const turns = px / WAVE_STEP_PX;
    const share = turns - Math.floor(turns);
    const swing = WAVE_AMPLITUDE_PX * (1 - 2 * share);
    return Math.floor(turns) % 2 === 0 ? swing : -swing;
  };
  // Turning points at every full step before the end; the end itself is added below. A length of
  // 20 gives 0, 6.5, 13 and 19.5, then 20.
  const turns = Array.from({ length: Math.ceil(length / WAVE_STEP_PX) }, (_, turn) => turn * WAVE_STEP_PX);
  // Points advance from `start` along one axis only, so the edge has to run parallel to that axis,
  // towards larger coordinates.
  return [...turns, length].map((px) =>
    isHorizontal
      ? { x: start.x + swingAt(px), y: start.y + px }
      : { x: start.x + px, y: start.y + swingAt(px) },
  );
}

const pathThrough = (points: readonly Point[]) =>
  points.map(({ x, y }, i) => `${i === 0 ? "M" : "L"}${x.toFixed(2)},${y.toFixed(2)}`).join(" ");
