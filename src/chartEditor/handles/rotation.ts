// The knobs that turn value labels and category labels. Stored rotations count counter-clockwise.

import { rectCentre } from "../../base/rect";
import type { GraphicId, GraphicPart } from "../../chart/graphicId";
import { layoutCategoryNames } from "../../chart/layout/categoryNames";
import type { RingGrips } from "../../chartView/overlay/textBoxRing";
import {
  type ChartSpec,
  type ChartType,
  isHorizontalSpec,
  type LabelFamily,
  type LabelItemKey,
} from "../../kernel/model/chartModel";
import { labelItem, patchLabelItems } from "../../kernel/model/labelItems";
import { roundTo } from "../../kernel/model/numberFormat";
import { isEmptyRecord, withoutUnset } from "../../kernel/model/specOverrides";
import { element } from "../../ui/element";
import type { Drag, EditorCore } from "../core/editorCore";
import { normalizeAngle, rotationFromDrag } from "../core/frame/frameGeometry";
import { multiEditLabelItemKeys } from "../core/selectedParts";
import { beginLiveEdit, trackHandle } from "./handleDrag";

/**
 * Category labels of other chart types get no knob.
 */
const TURNING_CATEGORY_TYPES: readonly ChartType[] = [
  "stackedBar",
  "stackedBar100",
  "clusteredBar",
  "waterfall",
  "line",
];
const LABEL_FAMILIES: readonly LabelFamily[] = ["totals", "segments", "points"];
const READOUT_DISTANCE_PX = 14;

/** The label that a knob turns. */
interface Turn {
  /**
   * In degrees as stored, so counter-clockwise.
   */
  start: number;
  /**
   * Without it, the angle from the pointer is used as it is.
   */
  snap?(degrees: number): number;
  write(spec: ChartSpec, degrees: number): void;
}

export function rotationKnob(
  { core }: { core: EditorCore },
  { id, part }: { id: GraphicId; part: GraphicPart },
): RingGrips | undefined {
  // The turn is built at the press, not when the ring is drawn, so it starts from the rotation and
  // selection of that moment.
  const knob = (turn: () => Turn): RingGrips => ({
    onRotate: (press) => trackHandle(core, press, () => beginRotateDrag(core, id, press, turn())),
  });
  if (part.kind === "valueLabel")
    return knob(() => valueLabelTurn(core, `${part.family}:${part.seriesId}:${part.index}`));
  // An x axis part without a tick is not a single label and gets no knob.
  const isCategoryLabel = part.kind === "axis" && part.axis === "x" && part.tick !== undefined;
  return isCategoryLabel && categoryLabelsTurn(core.document.drawn.spec)
    ? knob(() => categoryLabelTurn(core))
    : undefined;
}

const categoryLabelsTurn = (spec: ChartSpec) =>
  !isHorizontalSpec(spec) && TURNING_CATEGORY_TYPES.includes(spec.type);

/** Turns in steps of 15 degrees, or freely with Shift. */
function beginRotateDrag(core: EditorCore, id: GraphicId, press: PointerEvent, turn: Turn): Drag | undefined {
  const box = core.stage.chart.rectForGraphicId(id);
  if (!box) return undefined;
  // Measured once, before the live edit changes the label. A centre that moved with the label
  // would shift the angle under a still pointer.
  const centre = rectCentre(box);
  const edit = beginLiveEdit(core);
  const readout = element("div", "pv-rotate-readout");
  return {
    move(_, event) {
      // The drag counts clockwise and the stored value the other way, hence the minus sign.
      // Holding Shift switches the steps off.
      const clockwise = rotationFromDrag(-turn.start, centre, press, event, !event.shiftKey);
      // Back to counter-clockwise: 285 clockwise is stored as 75. The last remainder is needed
      // after rounding, where 359.996 becomes 360 and must be 0.
      const free = roundTo(normalizeAngle(360 - clockwise), 2) % 360;
      const degrees = turn.snap?.(free) ?? free;
      // At the starting angle nothing is written, so turning back does not store a rotation that
      // was only inherited or automatic.
      edit.show((spec) => degrees !== turn.start && turn.write(spec, degrees));
      readout.textContent = `${degrees}°`;
      readout.style.left = `${event.clientX + READOUT_DISTANCE_PX}px`;
      readout.style.top = `${event.clientY + READOUT_DISTANCE_PX}px`;
      // Appending an element that is already there only moves it, so repeated moves still leave
      // one readout.
      document.body.append(readout);
    },
    drop() {
      readout.remove();
      edit.commit();
    },
    cancel() {
      // The readout is in the page's body, where redrawing the chart does not clear it, so both
      // ways of ending the drag remove it.
      readout.remove();
      edit.cancel();
    },
  };
}

/** All selected labels turn together. */
function valueLabelTurn({ document, selection }: EditorCore, grabbed: LabelItemKey): Turn {
  const { spec } = document.drawn;
  const keys = multiEditLabelItemKeys(spec, selection, grabbed);
  // The rotation a label has without one of its own: that of its family, found by the key's prefix
  // such as "totals:", or else 0.
  const inherited = (key: LabelItemKey) => {
    const family = LABEL_FAMILIES.find((name) => key.startsWith(`${name}:`));
    return (family && spec.labels?.[family]?.style?.rotation) ?? 0;
  };
  return {
    start: labelItem(spec, grabbed)?.style?.rotation ?? inherited(grabbed),
    // The labels all get the same angle, not the same change: with labels at 0 and 30, turning the
    // first to 45 sets both to 45.
    write: (draft, degrees) =>
      patchLabelItems(draft, keys, (label, key) => {
        // If all labels are turned, a horizontal one needs a stored 0.
        const rotation = degrees === 0 && inherited(key) === 0 ? undefined : degrees;
        // A label turned to 0 in a family at 0 loses its rotation, and its style too if nothing
        // else is in it. In a family at 90 the 0 is stored.
        const style = withoutUnset({ ...label?.style, rotation });
        return { style: isEmptyRecord(style) ? undefined : style };
      }),
  };
}

/** Level, or a quarter turn either way. Crowded labels turn by themselves, until a 0 is stored. */
function categoryLabelTurn({ stage: { chart } }: EditorCore): Turn {
  const { renderModel: model, scales } = chart.view;
  // Starts from the rotation the layout chose, which may differ from the stored one when crowded
  // labels have turned by themselves.
  return {
    start: model && scales ? layoutCategoryNames(model, scales.xCatBandwidth()).rotation : 0,
    // 44 gives 0, 45 and 179 give 90, 180 and 314 give 270, and 315 gives 0 again. Labels are thus
    // never upside down.
    snap: (degrees) => (degrees < 45 || degrees >= 315 ? 0 : degrees < 180 ? 90 : 270),
    write(spec, rotation) {
      // Each level is copied before the rotation is set, so the axis's other settings and label
      // styles are kept, and missing levels are created.
      const x = spec.axes?.x;
      spec.axes = {
        ...spec.axes,
        x: { ...x, labels: { ...x?.labels, style: { ...x?.labels?.style, rotation } } },
      };
    },
  };
}
