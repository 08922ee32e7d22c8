/*
 * Builds the drags that put a level's arrow or a reference line's label into one of the lanes that
 * the chart view offers. Both look up the annotation and its lane info by index and hand slotDrag
 * the targets, a way to pick the nearest one, a preview, and a drop that commits a changed copy of
 * the annotation if its lane is a new one.
 */
import { previewLevelLane, previewRefLineLabelLane } from "../../chartView/drag/annotationPreview";
import { levelLaneDragInfo, refLineLabelLaneDragInfo } from "../../chartView/drag/lanes";
import type { Drag, EditorCore } from "../core/editorCore";
import { commitAnnotation } from "./annotationEdit";
import { nearestSlot } from "./nearestSlot";
import { slotDrag } from "./slotDrag";

/** Moves the arrow of a level onto a category, between two, or beside them all. */
export function beginLevelDrag(
  core: Pick<EditorCore, "document" | "stage">,
  index: number,
): Drag | undefined {
  const { view } = core.stage.chart;
  const level = core.document.drawn.spec.annotations?.[index];
  const info = levelLaneDragInfo(view, index);
  if (level?.type !== "level" || !info) return undefined;
  const { targets, current } = info;
  return slotDrag(view, {
    targets,
    pick: (to) => nearestSlot(targets, to),
    preview: (target) => previewLevelLane(view, index, target ? target.lane : null),
    drop({ lane }) {
      // Right is the default and is stored as undefined, so an arrow that goes from lane 0.5 to
      // the right one loses its setting.
      if (lane !== current)
        commitAnnotation(core, index, { ...level, lane: lane === "right" ? undefined : lane });
    },
  });
}

/** Slides the label of a reference line into the same lanes. */
export function beginRefLineLabelDrag(
  core: Pick<EditorCore, "document" | "stage">,
  index: number,
): Drag | undefined {
  const { view } = core.stage.chart;
  const refLine = core.document.drawn.spec.annotations?.[index];
  const info = refLineLabelLaneDragInfo(view, index);
  if (refLine?.type !== "refLine" || !info) return undefined;
  const { targets, current, horizontal } = info;
  // Which lane counts as unset depends on the chart: a label dropped in the left lane is stored as
  // undefined if horizontal is true, and as left otherwise.
  const defaultLane = horizontal ? "left" : "right";
  return slotDrag(view, {
    targets,
    pick: (to) => nearestSlot(targets, to),
    preview: (target) => previewRefLineLabelLane(view, index, target ? target.lane : null),
    drop({ lane }) {
      const labelLane = lane === defaultLane ? undefined : lane;
      if (lane !== current) commitAnnotation(core, index, { ...refLine, labelLane });
    },
  });
}
