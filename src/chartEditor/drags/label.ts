import { deltaBetween, distanceBetween, growRect, movedBy, type Point, rectCentre } from "../../base/rect";
import type { GraphicId } from "../../chart/graphicId";
import type { LabelDatum } from "../../chart/labels/labelDatum";
import { labelRect, leaderVector } from "../../chart/labels/labelGeometry";
import type { LabelPlacement } from "../../chartView/drag/labelKinds";
import { previewLabelDrag } from "../../chartView/drag/labelPreview";
import { type LabelDragInfo, type LabelSlotTarget, labelDragInfo } from "../../chartView/drag/labelSlots";
import { renderAnchorDots } from "../../chartView/overlay/anchorDots";
import type { Drag, EditorCore } from "../core/editorCore";
import { commitDragDrop } from "../core/edits";
import { clampRectInto } from "../core/frame/frameGeometry";
import { nearestBox, slotCenter } from "./nearestSlot";
import { showSlots } from "./slotDrag";

/** A free label snaps to a slot this near, and leaves it only at the greater distance: it never flickers between. */
const SNAP_PX = 12;
const RELEASE_PX = 26;

/** On a slot, or at an offset in whole pixels. */
type Landing = { slot: LabelSlotTarget } | { slot?: undefined; offset: Point; base: LabelDatum };

/** Value labels, the names of slices, and the labels of a Gantt chart. */
export function beginLabelDrag(
  core: Pick<EditorCore, "document" | "stage">,
  id: GraphicId,
  from: Point,
): Drag | undefined {
  const { view } = core.stage.chart;
  const info = labelDragInfo(view, id);
  if (!info) return undefined;
  const startCentre = rectCentre(labelRect(info.drawn));
  let landing: Landing | undefined;

  const clear = () => {
    previewLabelDrag(view, id, null);
    renderAnchorDots(view, null);
  };
  return {
    move(to) {
      const before = landing;
      const isFree = before ? !before.slot : hasOffset(info);
      landing = landingAt(info, movedBy(startCentre, deltaBetween(from, to)), isFree ? SNAP_PX : RELEASE_PX);
      if (!before || before.slot !== landing.slot) showSlots(view, info.targets, landing.slot);
      previewLabelDrag(view, id, labelAt(info, landing));
    },
    drop() {
      clear();
      const placement = landing && placementFor(info, landing);
      if (placement) commitDragDrop(core, (spec) => info.place(spec, placement));
    },
    cancel: clear,
  };
}

const hasOffset = ({ offset }: LabelDragInfo) => Boolean(offset?.dxPx || offset?.dyPx);

function landingAt({ targets, base, bounds }: LabelDragInfo, centre: Point, reachPx: number): Landing {
  const slot = nearestBox(targets, centre) ?? targets[0];
  if (!base || distanceBetween(slotCenter(slot), centre) <= reachPx) return { slot };
  const home = labelRect(base);
  const wanted = movedBy(home, deltaBetween(rectCentre(home), centre));
  // A pixel inside, so that the rounded offset still keeps to the bounds.
  const { x, y } = deltaBetween(home, bounds ? clampRectInto(wanted, growRect(bounds, -1)) : wanted);
  return { offset: { x: Math.round(x) || 0, y: Math.round(y) || 0 }, base };
}

function labelAt({ leaderLine, layOutAt }: LabelDragInfo, landing: Landing): LabelDatum {
  if (landing.slot) return landing.slot.label;
  const { base, offset } = landing;
  return (
    layOutAt?.({ dxPx: offset.x, dyPx: offset.y }) ?? {
      ...movedBy(base, offset),
      leader: leaderVector({ leaderLine }, { dx: offset.x, dy: offset.y }),
    }
  );
}

/** Nothing when the label lands where it was. A free label keeps its position. */
function placementFor(info: LabelDragInfo, landing: Landing): LabelPlacement | undefined {
  if (!landing.slot) {
    const { x: dxPx, y: dyPx } = landing.offset;
    return dxPx === info.offset?.dxPx && dyPx === info.offset.dyPx ? undefined : { offset: { dxPx, dyPx } };
  }
  const { position } = landing.slot;
  if (position === info.current && !hasOffset(info)) return undefined;
  return { position: position === info.home ? undefined : position, offset: undefined };
}
