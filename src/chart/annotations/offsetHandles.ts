/*
 * Draws the round grips by which an annotation's line is dragged. Handle records are joined to
 * groups inside the annotation's own group, and each group is filled with its shapes once and
 * afterwards only moved or turned. Visibility is left to the style sheet: a grip is displayed when
 * it, or an element around it, has the selected class, so a change of selection needs no redraw.
 */
import type { Selection } from "d3-selection";
import { BOUNDS_ATTRIBUTE, EDITOR_ONLY_CLASS } from "../draw/layers";
import { ensureSvgStyle, translation } from "../draw/svgElements";
import { joinByKey } from "../draw/transitions";
import { GRAPHIC_ID_ATTRIBUTE, type GraphicId } from "../graphicId";
import type { OffsetHandle } from "./annotationParts";

/** The look of everything by which an annotation is dragged. */
export const ANNOTATION_GRIP = {
  radius: 5.5,
  fill: "#fff",
  stroke: "#2563EB",
  strokeWidth: 2,
  filter: "drop-shadow(0 1px 2px rgba(15,23,42,.25))",
} as const;

/**
 * Taken apart here so that the style sheet and the markup below are built from the same figures as
 * `ANNOTATION_GRIP`.
 */
const { radius, fill, stroke, strokeWidth, filter } = ANNOTATION_GRIP;

/** The lines themselves can be dragged too, whether their annotation is selected or not. */
const STYLE = `
.pv-annotation-offset-handle { display: none; pointer-events: all; cursor: ns-resize; }
.pv-annotation-offset-handle-x { cursor: ew-resize; }
.pv-annotation-selected .pv-annotation-offset-handle,
.pv-annotation-offset-handle.pv-annotation-selected { display: block; }
.pv-delta-annotations, .pv-cagr-annotations { cursor: ns-resize; }
.pv-annotation-horizontal { cursor: ew-resize; }
.pv-annotation-offset-plate { fill: ${fill}; stroke: ${stroke}; stroke-width: ${strokeWidth}; filter: ${filter}; }
.pv-annotation-offset-art { fill: #94a3b8; }
`;

/**
 * The transparent circle is the target for the pointer: its radius of 12 is more than twice the
 * 5.5 of the visible plate.
 */
const PARTS = `
<circle class="pv-annotation-offset-hit" r="12" fill="transparent"/>
<circle class="pv-annotation-offset-plate" r="${radius}"/>
<path class="pv-annotation-offset-art" d="M-1.6,-0.8 L1.6,-0.8 L0,-4.2 Z M-1.6,0.8 L1.6,0.8 L0,4.2 Z"/>
<title>Drag to move the line</title>`;

/** The grips of an annotation, seen only while it is selected. */
export function drawOffsetHandles(
  group: Selection<SVGGElement, unknown, null, undefined>,
  handles: readonly OffsetHandle[],
  graphicId: GraphicId,
) {
  if (handles.length > 0) ensureSvgStyle(group, "data-pv-offset-handle-style", STYLE);
  const keyed = handles.map((handle) => ({ key: "offset-handle", ...handle }));
  joinByKey(group, "g.pv-annotation-offset-handle", keyed, (handle) => ({
    transform: translation(handle),
    [BOUNDS_ATTRIBUTE]: "ignore",
    [GRAPHIC_ID_ATTRIBUTE]: graphicId,
  }))
    .classed(EDITOR_ONLY_CLASS, true)
    .classed("pv-annotation-offset-handle-x", ({ isHorizontal }) => isHorizontal)
    .each(function ({ isHorizontal }) {
      // The join can hand back a group that is already filled, so the markup is written only into
      // an empty one.
      if (!this.firstChild) this.innerHTML = PARTS;
      const art = this.querySelector(".pv-annotation-offset-art");
      // The art points up and down as drawn. The rotation must also be taken off again, since a
      // kept group may change from horizontal to vertical.
      if (isHorizontal) art?.setAttribute("transform", "rotate(-90)");
      else art?.removeAttribute("transform");
    });
}
