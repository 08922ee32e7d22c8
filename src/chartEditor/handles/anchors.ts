import { distanceBetween, type Point } from "../../base/rect";
import { annotationAnchorPoints } from "../../chartView/drag/anchorPoints";
import { annotationAt, previewAnnotationAnchor } from "../../chartView/drag/annotationPreview";
import { annotationAnchorTargets, annotationLeaders } from "../../chartView/drag/annotationTargets";
import { renderAnchorDots } from "../../chartView/overlay/anchorDots";
import { type AnchorEnd, isAnchoredAnnotation, sameAnchor } from "../../kernel/model/annotationSpec";
import { DRAG_THRESHOLD_PX } from "../../ui/trackDrag";
import type { Drag, EditorCore } from "../core/editorCore";
import { commitDragDrop } from "../core/edits";
import { focusedAnnotationIndex, onlySelected } from "../core/selectedParts";
import { nearestSlot } from "../drags/nearestSlot";
import { cagrSpanLines } from "../selection/annotationTips";
import { showTooltip, trackHandle } from "./handleDrag";

/** The two ends of the selected annotation. */
export function anchorDots(core: EditorCore): () => void {
  const { selection, gestures } = core;
  const { view } = core.stage.chart;
  return () => {
    // A drag shows its own targets in the dots' group.
    if (gestures.isDragging) return;
    const index = onlySelected(selection) && focusedAnnotationIndex(selection);
    if (index === undefined) return renderAnchorDots(view, null);
    renderAnchorDots(view, {
      anchors: annotationAnchorPoints(view, index),
      targets: [],
      leaders: annotationLeaders(view, index),
      onAnchorPointerDown: (end, press) =>
        trackHandle(core, press, (from) => beginAnchorDrag(core, index, end, from)),
    });
  };
}

/** The end jumps to the target nearest the pointer. A mere press leaves it: an arrow's dot may be nearer to another. */
function beginAnchorDrag(core: EditorCore, index: number, end: AnchorEnd, from: Point): Drag | undefined {
  const { stage, document } = core;
  const { view } = stage.chart;
  const annotation = annotationAt(view, index);
  const targets = annotationAnchorTargets(view, index, end);
  if (!isAnchoredAnnotation(annotation) || targets.length === 0) return undefined;
  const isArrow = annotation.type === "delta" || annotation.type === "cagr";
  let nearest = targets.find(({ anchor }) => sameAnchor(anchor, annotation[end]));
  let hasMoved = false;

  const draw = (pointer: Point) => {
    renderAnchorDots(view, {
      anchors: annotationAnchorPoints(view, index).map((dot) =>
        dot.end === end && nearest && !isArrow ? { end, x: nearest.x, y: nearest.y } : dot,
      ),
      targets: targets.map((target, place) => ({
        ...target,
        key: String(place),
        active: target === nearest,
      })),
      crosshair: true,
      draggingEnd: end,
    });
    if (annotation.type !== "cagr") return;
    const moved = { ...annotation, [end]: nearest?.anchor ?? annotation[end] };
    showTooltip(stage, pointer, cagrSpanLines(document.drawn.table, moved));
  };
  const endPreview = () => {
    showTooltip(stage);
    renderAnchorDots(view, null);
    previewAnnotationAnchor(view, index, end, null);
  };
  draw(from);
  return {
    move(to) {
      hasMoved ||= distanceBetween(from, to) * stage.scale >= DRAG_THRESHOLD_PX;
      const target = hasMoved ? nearestSlot(targets, to) : nearest;
      if (target && target !== nearest) previewAnnotationAnchor(view, index, end, target.anchor);
      nearest = target;
      draw(to);
    },
    drop() {
      endPreview();
      const anchor = nearest?.anchor;
      if (!anchor || sameAnchor(anchor, annotation[end])) return;
      commitDragDrop(core, (spec) => {
        const stored = spec.annotations?.[index];
        if (isAnchoredAnnotation(stored)) stored[end] = anchor;
      });
    },
    cancel: endPreview,
  };
}
