/*
 * Draws the ends of an annotation, the places where a dragged part may land and the leader lines,
 * all in one group of the focus layer. Each call gets the full state: the entry point either
 * empties the group or passes the input on to one drawing step per kind of shape. Those steps join
 * elements by key, so a redraw updates what is there. The ends come last and are raised, which
 * keeps them above the targets.
 */
import type { Point, Rect } from "../../base/rect";
import { lineEnds } from "../../chart/annotations/drawAnnotations";
import { ANNOTATION_GRIP } from "../../chart/annotations/offsetHandles";
import { type ChartLayer, ensureLayerGroup } from "../../chart/draw/layers";
import { ensurePart, translation } from "../../chart/draw/svgElements";
import { type Attributes, joinByKey, setAttributes, withoutTransitions } from "../../chart/draw/transitions";
import type { LineSegment } from "../../chart/labels/labelGeometry";
import type { AnchorEnd } from "../../kernel/model/annotationSpec";
import type { ChartViewState } from "../chartViewState";
import { makeGrip, SELECTION_COLOR } from "./overlayGroup";

export interface AnchorDotsInput {
  /** Both ends of an annotation, or none. */
  anchors: readonly AnchorDot[];
  targets: readonly AnchorTarget[];
  /** Lines between the measured marks and the ends of the arrow. */
  leaders?: readonly LineSegment[];
  /** Targets without a box are drawn as crosshairs in place of circles. */
  crosshair?: boolean;
  /**
   * This end's dot shows the grabbing cursor.
   */
  draggingEnd?: AnchorEnd;
  onAnchorPointerDown?: (end: AnchorEnd, press: PointerEvent) => void;
}

export interface AnchorDot extends Point {
  /**
   * Doubles as the join key, so two dots must not share an end.
   */
  end: AnchorEnd;
}

/** A place at which a dragged part may land. */
export interface AnchorTarget extends Point {
  /**
   * Identifies the target from one draw to the next, so it must be unique within the list.
   */
  key: string;
  active?: boolean;
  /**
   * With a box the target is drawn as this rectangle, and its own x and y are not used.
   */
  box?: SlotBox;
  /**
   * Has an effect only on targets with a box.
   */
  glow?: boolean;
}

/** The room that a text takes at one of its places. */
export interface SlotBox extends Rect {
  rx?: number;
}

const GLOW_COLOR = "#E8913A";
const CROSSHAIR_COLOR = "#DC2626";

/** Shows the ends of an annotation and the places for a dragged part, over all other overlays. Null takes them away. */
export function renderAnchorDots({ layers }: Pick<ChartViewState, "layers">, dots: AnchorDotsInput | null) {
  // The group lets the pointer through; only the end dots take presses, because `makeGrip`
  // switches them on one by one.
  const group = ensureLayerGroup(layers.focus, "pv-anchor-dots").attr("pointer-events", "none").raise();
  // Ends come as a pair, so a single anchor empties the group just as null does. With no anchors
  // the targets and leaders are still drawn.
  if (dots && [0, 2].includes(dots.anchors.length)) withoutTransitions(() => drawAnchorDots(group, dots));
  else group.node()?.replaceChildren();
}

function drawAnchorDots(group: ChartLayer, dots: AnchorDotsInput) {
  const { targets, leaders = [], crosshair } = dots;
  const points = targets.filter(({ box }) => !box);
  // Leaders carry no key of their own, so their place in the list serves as one.
  const lines = leaders.map((leader, index) => ({ ...leader, key: String(index) }));
  joinByKey(group, "line.pv-anchor-leader", lines, (line) => ({
    ...lineEnds(line),
    stroke: SELECTION_COLOR,
    "stroke-width": 1,
  }));
  // Either the crosshairs or the circles get the points. The other join still runs, with an empty
  // list, to clear what an earlier draw left.
  drawCrosshairs(group, crosshair ? points : []);
  joinByKey(group, "circle.pv-anchor-target", crosshair ? [] : points, ({ x, y, active }) => ({
    cx: x,
    cy: y,
    r: active ? 4.5 : 3.5,
    fill: active ? SELECTION_COLOR : "#fff",
    stroke: active ? SELECTION_COLOR : "#94A3B8",
    "stroke-width": 1.5,
  }));
  drawBoxes(group, targets);
  drawEnds(group, dots);
}

function drawCrosshairs(group: ChartLayer, targets: readonly AnchorTarget[]) {
  // The group is moved to the target, so its ring and cross are drawn around 0,0.
  joinByKey(group, "g.pv-anchor-crosshair", targets, (target) => ({
    transform: translation(target),
    fill: "none",
    stroke: CROSSHAIR_COLOR,
    "stroke-opacity": target.active ? 1 : 0.85,
  })).each(function ({ active }) {
    const ring = ensurePart(this, "circle", "pv-anchor-crosshair-ring");
    const cross = ensurePart(this, "path", "pv-anchor-crosshair-cross");
    setAttributes(ring, { r: 4.5, "stroke-width": active ? 2 : 1.25 });
    setAttributes(cross, { d: "M-8 0H8M0 -8V8", "stroke-width": 1 });
  });
}

function drawBoxes(group: ChartLayer, targets: readonly AnchorTarget[]) {
  const boxed = targets.filter(({ box }) => box);
  // The default radius of 2 must follow the spread to fill in for a box without one. A null filter
  // removes the glow of an earlier draw.
  joinByKey(group, "rect.pv-anchor-shadow", boxed, (target) => ({
    ...target.box,
    rx: target.box?.rx ?? 2,
    ...boxPaint(target),
  })).style("filter", ({ active, glow }) =>
    glow ? `drop-shadow(0 0 3px ${active ? SELECTION_COLOR : GLOW_COLOR})` : null,
  );
}

/**
 * Active is tested before glow, so a target that is both gets the selection colours. Only a target
 * that is neither is dashed.
 */
function boxPaint({ active, glow }: AnchorTarget): Attributes {
  const paint = (fill: string, stroke: string, width: number, dashes?: string) => ({
    fill,
    stroke,
    "stroke-width": width,
    "stroke-dasharray": dashes,
  });
  if (active) return paint("rgba(37,99,235,0.12)", SELECTION_COLOR, 1.5);
  if (glow) return paint("rgba(232,145,58,0.22)", GLOW_COLOR, 1);
  return paint("rgba(148,163,184,0.18)", "rgba(71,85,105,0.85)", 1, "3 2");
}

function drawEnds(group: ChartLayer, { anchors, draggingEnd, onAnchorPointerDown }: AnchorDotsInput) {
  const { radius, fill, stroke, strokeWidth, filter } = ANNOTATION_GRIP;
  const ends = anchors.map((dot) => ({ ...dot, key: dot.end }));
  joinByKey(group, "circle.pv-anchor-dot", ends, ({ x, y, end }) => ({
    cx: x,
    cy: y,
    r: radius,
    fill,
    stroke,
    "stroke-width": strokeWidth,
    "data-pv-anchor-end": end,
  }))
    .each(function ({ end }) {
      // Runs on each draw and replaces the earlier handlers, so a press reaches the latest
      // callback.
      makeGrip(this, end === draggingEnd ? "grabbing" : "grab", (press) => onAnchorPointerDown?.(end, press));
    })
    .style("filter", filter)
    .raise();
}
