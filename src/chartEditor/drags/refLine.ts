/*
 * Drags a reference line to a new value. Each move turns the pointer's place into a value, rounds
 * it, and shows it in a preview and a tooltip. The rounded value is kept between moves, and the
 * drop stores it. Both a drop and a cancel take the preview and the tooltip away.
 */
import { roundToStep } from "../../base/roundToStep";
import { previewRefLineValue } from "../../chartView/drag/annotationPreview";
import { refLineDragInfo } from "../../chartView/drag/refLineDragInfo";
import { drawTooltip } from "../../chartView/overlay/tooltip";
import { roundTo } from "../../kernel/model/numberFormat";
import type { Drag, EditorCore } from "../core/editorCore";
import { commitAnnotation } from "./annotationEdit";

/** Moves a reference line to another value. A mean or median that is moved stays at that value. */
export function beginRefLineDrag(
  core: Pick<EditorCore, "document" | "stage">,
  index: number,
): Drag | undefined {
  const { stage } = core;
  const { view } = stage.chart;
  const refLine = core.document.drawn.spec.annotations?.[index];
  const info = refLineDragInfo(view, index);
  if (refLine?.type !== "refLine" || !info) return undefined;
  const { horizontal, snapStep, toPx } = info;
  let { value } = info;

  const clear = () => {
    previewRefLineValue(view, index, null);
    drawTooltip(view.layers.focus, undefined);
  };
  return {
    move(to, event) {
      const pixel = stage.clientToView(event);
      const pointed = pixel ? stage.chart.convertFromPixel({}, pixel)[horizontal ? 0 : 1] : value;
      const snapped = roundToStep(pointed, snapStep(pointed));
      // A value that has no finite pixel can't be drawn, so it is passed over and the last good
      // one stays.
      if (snapped !== value && Number.isFinite(toPx(snapped))) {
        value = snapped;
        previewRefLineValue(view, index, value);
      }
      drawTooltip(view.layers.focus, { ...to, lines: [String(roundTo(value, 4)), "(Arrow Keys)"] });
    },
    drop() {
      clear();
      // Compared with the value at the start of the drag, so a mean line that is dragged away and
      // back keeps its source.
      if (value !== info.value) commitAnnotation(core, index, { ...refLine, y: value, source: undefined });
    },
    cancel: clear,
  };
}
