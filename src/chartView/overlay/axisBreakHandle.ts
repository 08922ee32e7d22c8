/*
 * Draws the handle for the edges of an axis break: a visible line, a wide transparent strip that
 * takes the press and an arrow on each edge, plus a ghost line during a drag. The edges are keyed
 * by their side, and all shapes are joined in one untransitioned pass, so they follow the pointer
 * at once. The strips report a press with the edge it fell on; moving the break is left to the
 * caller.
 */
import { type AnnotationSpan, arrowHeadPoints } from "../../chart/annotations/annotationParts";
import { lineEnds } from "../../chart/annotations/drawAnnotations";
import type { ChartLayer } from "../../chart/draw/layers";
import { joinByKey, withoutTransitions } from "../../chart/draw/transitions";
import { GRAPHIC_ID_ATTRIBUTE, graphicId } from "../../chart/graphicId";
import type { LineSegment } from "../../chart/labels/labelGeometry";
import type { ChartViewState } from "../chartViewState";
import type { AxisBreakEdge } from "../drag/axisBreakEdges";
import { axisCursor, handleGroup, makeGrip, SELECTION_COLOR } from "./overlayGroup";

export interface AxisBreakHandleInput {
  edges: readonly AxisBreakEdge[];
  /** The broken axis runs across the page. */
  horizontal: boolean;
  dragging?: boolean;
  /** The pointer's place along the axis during a drag. */
  ghostAlong?: number;
  onPointerDown?: (edge: AxisBreakEdge["edge"], press: PointerEvent) => void;
}

const LINE_PX = 1.5;
/**
 * Much wider than the line, to be easy to hit. A hi edge at 100 has its strip centred on 105.5,
 * which covers 98.5 to 112.5.
 */
const STRIP_PX = 14;
/** A strip lies outside its edge, so that the two never overlap. */
const STRIP_SHIFT_PX = STRIP_PX / 2 - LINE_PX;
const ARROW_REACH_PX = 5;
const WING_PX = 7;
/**
 * A wing of 7 px at this angle makes a head about 6.5 px long and 5.2 px wide.
 */
const WING_ANGLE = (22 * Math.PI) / 180;
/**
 * The sign of the direction away from the cut, in chart coordinates.
 */
const OUTWARD = { lo: -1, hi: 1 };

/** Null takes the handle away. */
export function renderAxisBreakHandle({ layers }: ChartViewState, input: AxisBreakHandleInput | null) {
  const group = handleGroup(layers.focus, "pv-axis-break-handle");
  if (input) drawAxisBreakHandle(group, input);
  else group.node()?.replaceChildren();
}

function drawAxisBreakHandle(group: ChartLayer, input: AxisBreakHandleInput) {
  const { horizontal, dragging, ghostAlong, onPointerDown } = input;
  const edges = input.edges.map((edge) => ({ ...edge, key: edge.edge }));
  // Moves a line to another place along the axis and keeps its extent across it.
  const lineAt = (line: LineSegment, along: number) =>
    lineEnds(horizontal ? { ...line, x1: along, x2: along } : { ...line, y1: along, y2: along });
  withoutTransitions(() => {
    joinByKey(group, "line.pv-axis-break-drag-line", edges, (edge) => ({
      ...lineEnds(edge),
      stroke: SELECTION_COLOR,
      "stroke-width": LINE_PX,
      "data-pv-axis-break-edge": edge.key,
      [GRAPHIC_ID_ATTRIBUTE]: graphicId.axisBreakHandle(edge.key, "line"),
    }));
    // One ghost is enough, so the first edge lends its extent. The test is for undefined because 0
    // is a valid place.
    joinByKey(
      group,
      "line.pv-axis-break-ghost",
      ghostAlong === undefined ? [] : edges.slice(0, 1),
      (edge) => ({
        ...lineAt(edge, ghostAlong ?? 0),
        stroke: "#93C5FD",
        "stroke-width": 2,
      }),
    );
    joinByKey(group, "line.pv-axis-break-drag-hit", edges, (edge) => ({
      ...lineAt(edge, (horizontal ? edge.x1 : edge.y1) + OUTWARD[edge.key] * STRIP_SHIFT_PX),
      stroke: "transparent",
      "stroke-width": STRIP_PX,
      "data-pv-axis-break-edge": edge.key,
    })).each(function ({ key }) {
      makeGrip(this, dragging ? "grabbing" : axisCursor(horizontal), (press) => onPointerDown?.(key, press));
    });
    // The shared class is repeated because setting the attribute replaces it whole, and the next
    // join has to find the arrow by it.
    joinByKey(group, "polygon.pv-annotation-arrow", edges, (edge) => ({
      class: `pv-annotation-arrow pv-axis-break-arrow-${edge.key}`,
      points: arrowHeadPoints(
        axisBreakArrowEnds(edge, horizontal),
        WING_PX * Math.cos(WING_ANGLE),
        2 * WING_PX * Math.sin(WING_ANGLE),
      ),
      fill: SELECTION_COLOR,
      stroke: SELECTION_COLOR,
      "stroke-width": LINE_PX,
      "stroke-linejoin": "round",
      [GRAPHIC_ID_ATTRIBUTE]: graphicId.axisBreakHandle(edge.key),
    }));
  });
}

/** Through the middle of an edge, away from the cut. */
function axisBreakArrowEnds(
  { edge, arrowX: x, arrowY: y }: AxisBreakEdge,
  horizontal: boolean,
): AnnotationSpan {
  const at = (px: number) => (horizontal ? { x: x + px, y } : { x, y: y + px });
  // A hi edge with its middle at 100 gets an arrow from 95 to 105, a lo edge one from 105 to 95.
  return { start: at(-OUTWARD[edge] * ARROW_REACH_PX), end: at(OUTWARD[edge] * ARROW_REACH_PX) };
}
