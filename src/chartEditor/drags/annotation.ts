/*
 * Handles two drags on annotations: shifting an arrow away from or towards its bars, and sliding a
 * label along its line. Both read the stored annotation when the drag begins, show a preview in
 * the view while the pointer moves, and write to the document only on a drop that changes
 * something. A begin function returns undefined when the annotation cannot be dragged that way.
 */
import { samePlain } from "../../base/plainCopy";
import { deltaBetween, movedBy, type Point, rectCentre } from "../../base/rect";
import { outwardSide } from "../../chart/layout/annotationHeadroom";
import {
  annotationLabelSlotTargets,
  hasSlidingLabel,
  slidingLabelBox,
  withLabelAt,
} from "../../chartView/drag/annotationLabelSlots";
import {
  annotationAt,
  previewAnnotation,
  previewAnnotationOffset,
} from "../../chartView/drag/annotationPreview";
import { renderAnchorDots } from "../../chartView/overlay/anchorDots";
import type { LabelAt } from "../../kernel/model/chartModel";
import type { Drag, EditorCore } from "../core/editorCore";
import { commitAnnotation } from "./annotationEdit";
import { nearestBox } from "./nearestSlot";
import { showSlots, slotDrag } from "./slotDrag";

/** An arrow dropped this close to its default place is reset to it. */
const RESET_PX = 8;

/** The way in which a positive offset moves an arrow. */
const OUTWARD = {
  top: { x: 0, y: -1 },
  bottom: { x: 0, y: 1 },
  left: { x: -1, y: 0 },
  right: { x: 1, y: 0 },
} as const;

/** Moves a difference or growth arrow away from its bars, or towards them. */
export function beginAnnotationOffsetDrag(
  core: Pick<EditorCore, "document" | "stage">,
  index: number,
  from: Point,
): Drag | undefined {
  const { view } = core.stage.chart;
  const arrow = core.document.drawn.spec.annotations?.[index];
  if (!view.renderModel || (arrow?.type !== "delta" && arrow?.type !== "cagr")) return undefined;
  const outward = OUTWARD[outwardSide(view.renderModel.spec)];
  const startOffsetPx = arrow.offsetPx ?? 0;
  const middle = annotationLabelSlotTargets(view, index).find(({ at }) => at === "mid");
  // The place the arrow's middle would have with no offset, found by taking the present offset
  // back. With the outward side at the top, an offset of 20 and a middle at y 100, it is at y 120.
  const reset = middle && {
    x: middle.x - outward.x * startOffsetPx,
    y: middle.y - outward.y * startOffsetPx,
  };
  let offsetPx = startOffsetPx;

  const clear = () => {
    previewAnnotationOffset(view, index, null);
    renderAnchorDots(view, null);
  };
  return {
    move(to) {
      const { x, y } = deltaBetween(from, to);
      // Only movement along the outward axis counts. At the top, a start of 20 and a pointer 15
      // pixels higher give 20 + 15 = 35, and sideways movement adds nothing.
      const wanted = startOffsetPx + x * outward.x + y * outward.y;
      // The limit is inclusive: 8 or -8 snaps to zero, 9 does not. Without a middle slot there is
      // no default place to show, so nothing snaps.
      const isSnapped = reset !== undefined && Math.abs(wanted) <= RESET_PX;
      offsetPx = isSnapped ? 0 : Math.round(wanted);
      previewAnnotationOffset(view, index, offsetPx);
      if (reset) showSlots(view, [reset], isSnapped ? reset : undefined);
    },
    drop() {
      clear();
      // Dropping at the starting offset writes nothing. An offset of 0 is passed as undefined, so
      // commitAnnotation leaves the field out.
      if (offsetPx !== startOffsetPx)
        commitAnnotation(core, index, { ...arrow, offsetPx: offsetPx || undefined });
    },
    cancel: clear,
  };
}

/** Slides the label of an arrow or a trendline along its line. */
export function beginAnnotationLabelDrag(
  core: Pick<EditorCore, "document" | "stage">,
  index: number,
  from: Point,
): Drag | undefined {
  const { view } = core.stage.chart;
  const annotation = core.document.drawn.spec.annotations?.[index];
  // The preview alters the annotation as the view has it, while the drop alters the one from the
  // document, so both must have a label that slides.
  const drawn = annotationAt(view, index);
  if (!hasSlidingLabel(annotation) || !hasSlidingLabel(drawn)) return undefined;
  const targets = annotationLabelSlotTargets(view, index);
  const box = slidingLabelBox(view, index);
  if (!box) return undefined;
  const startCentre = rectCentre(box);
  const moved = (at: LabelAt) => withLabelAt(annotation, at);

  return slotDrag(view, {
    targets,
    // Measures from the centre of the label moved by the pointer's travel, so it makes no
    // difference where on the label the user took hold.
    pick: (to) => nearestBox(targets, movedBy(startCentre, deltaBetween(from, to))),
    preview: (target) => previewAnnotation(view, index, target && withLabelAt(drawn, target.at)),
    drop({ at }) {
      if (!samePlain(moved(at), annotation)) commitAnnotation(core, index, moved(at));
    },
  });
}
