/*
 * Lets captions and axis titles be dragged between a fixed set of slots. Each begin function asks
 * the view for the slots and the present one, and gives slotDrag the functions that pick, preview
 * and store a slot; without that information no drag starts. The slot nearest to the pointer
 * itself is picked, and a drop on the present slot leaves the document alone.
 */
import type { CaptionKind } from "../../chart/graphicId";
import { axisTitleDragInfo, placeAxisTitle, previewAxisTitleDrag } from "../../chartView/drag/axisTitleSlots";
import { captionDragInfo, previewCaptionDrag } from "../../chartView/drag/captionSlots";
import type { AxisName } from "../../kernel/model/chartModel";
import { setOrRemove } from "../../kernel/model/specOverrides";
import type { Drag, EditorCore } from "../core/editorCore";
import { commitDragDrop } from "../core/edits";
import { nearestBox } from "./nearestSlot";
import { slotDrag } from "./slotDrag";

/** Aligns the title, the subtitle or the footnote left, in the centre or right. */
export function beginCaptionDrag(
  core: Pick<EditorCore, "document" | "stage">,
  kind: CaptionKind,
): Drag | undefined {
  const { view } = core.stage.chart;
  const info = captionDragInfo(view, kind);
  if (!info) return undefined;
  const { targets, current } = info;
  return slotDrag(view, {
    targets,
    pick: (to) => nearestBox(targets, to),
    preview: (target) => previewCaptionDrag(view, kind, target),
    drop({ align }) {
      if (align === current) return;
      commitDragDrop(core, ({ [kind]: caption }) => {
        // Left is the default and is passed as undefined, so moving a title from the centre back
        // to the left removes its align field.
        if (caption) setOrRemove(caption, "align", align === "left" ? undefined : align);
      });
    },
  });
}

export function beginAxisTitleDrag(
  core: Pick<EditorCore, "document" | "stage">,
  axis: AxisName,
): Drag | undefined {
  const { view } = core.stage.chart;
  const info = axisTitleDragInfo(view, axis);
  if (!info) return undefined;
  const { targets, current } = info;
  return slotDrag(view, {
    targets,
    glow: true,
    pick: (to) => nearestBox(targets, to),
    preview: (target) => previewAxisTitleDrag(view, axis, target),
    drop({ position }) {
      if (position !== current) commitDragDrop(core, (spec) => placeAxisTitle(spec, axis, position));
    },
  });
}
