import { movedBy, type Point, type Rect, sameRect } from "../../base/rect";
import { type GraphicId, parseGraphicId } from "../../chart/graphicId";
import type { LabelDatum } from "../../chart/labels/labelDatum";
import { labelRect } from "../../chart/labels/labelGeometry";
import { labelPlacementAt } from "../../chart/labels/labelPlacement";
import type { LabelOffset, LabelPosition } from "../../kernel/model/chartModel";
import type { ChartViewState } from "../chartViewState";
import { type DraggableLabel, draggableLabel, type LabelPlacement } from "./labelKinds";
import { paintedLabel } from "./labelPreview";
import { labelTrialLayout } from "./trialLayout";

export interface LabelDragInfo extends Pick<DraggableLabel, "bounds" | "place"> {
  drawn: LabelDatum;
  /** "auto" if the layout has chosen a place off the slot of the label's position. */
  current: LabelPosition;
  /** The slot that the label takes by itself: a drop there stores no position. */
  home: LabelPosition | undefined;
  offset: LabelOffset | undefined;
  leaderLine: boolean;
  /** The label at the place from which a free offset counts; none for a label that only takes its slots. */
  base: LabelDatum | undefined;
  /** Lays the label out at a free offset. Only where its colour depends on the mark under it, since it is slow. */
  layOutAt?(offset: LabelOffset): LabelDatum | undefined;
  targets: LabelSlotTarget[];
}

export interface LabelSlotTarget extends Point {
  position: LabelPosition;
  box: Rect;
  /** The label as it would be drawn there, with a colour that can be read there. */
  label: LabelDatum;
}

/** Boxes that differ by no more than this are one place. */
const SAME_PLACE_PX = 1;
/** Too little to be seen, but the label is laid out as one that the user has moved. */
const BARELY_MOVED: LabelOffset = { dxPx: 0.001, dyPx: 0 };

/** Undefined for a label that can't be dragged. Lays the chart out once for each slot, so call it once per drag. */
export function labelDragInfo(view: ChartViewState, labelId: GraphicId): LabelDragInfo | undefined {
  const { renderModel: model, scales } = view;
  const part = parseGraphicId(labelId);
  const drawn = paintedLabel(view, labelId);
  const kind = model && scales && part && draggableLabel({ model, scales }, part);
  if (!kind || !drawn) return undefined;
  const { settings, snapOnly, bounds, place } = kind;

  const labelWith = (placement: LabelPlacement) => {
    const trial = labelTrialLayout({ model, scales }, (spec) => place(spec, placement));
    const label = kind.layOut(trial).find(({ graphicId }) => graphicId === labelId);
    return label && movedBy(label, trial.shift);
  };
  const slots = kind.slots.flatMap(({ position, x, y }): LabelSlotTarget[] => {
    const atPoint = x === undefined || y === undefined ? undefined : labelPlacementAt(position, { x, y }, 0);
    const label =
      labelWith({ position, offset: undefined }) ?? (atPoint && { ...drawn, ...atPoint, leader: undefined });
    return label ? [{ position, x: label.x, y: label.y, box: labelRect(label), label }] : [];
  });
  const standsOn = (label: LabelDatum | undefined, position: LabelPosition) =>
    label !== undefined &&
    slots.some((slot) => slot.position === position && sameRect(slot.box, labelRect(label), SAME_PLACE_PX));

  const position = settings.position ?? kind.home;
  const current = settings.offset || standsOn(drawn, position) ? position : "auto";
  const unplaced = labelWith({ position: undefined, offset: undefined });
  const targets = distinctSlots(slots, current);
  if (targets.length < (snapOnly ? 2 : 1)) return undefined;
  return {
    drawn,
    current,
    home: !unplaced?.ghost && standsOn(unplaced, kind.home) ? kind.home : undefined,
    offset: settings.offset,
    leaderLine: settings.leaderLine !== false,
    base: snapOnly ? undefined : labelWith({ offset: BARELY_MOVED }),
    layOutAt: ["line", "scatter"].includes(model.spec.type) ? undefined : (offset) => labelWith({ offset }),
    bounds,
    place,
    targets,
  };
}

/**
 * Several positions may lead to one place, for example when a label has no room at one of them. Only one is kept, the
 * current one if it is among them.
 */
function distinctSlots(slots: readonly LabelSlotTarget[], current: LabelPosition): LabelSlotTarget[] {
  return slots.filter((slot) => {
    const alike = slots.filter(({ box }) => sameRect(box, slot.box, SAME_PLACE_PX));
    return slot === (alike.find(({ position }) => position === current) ?? alike[0]);
  });
}
