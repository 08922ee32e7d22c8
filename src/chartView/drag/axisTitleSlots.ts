/*
 * Works out where an axis title can be dragged, shows it there and stores the chosen slot. For
 * each slot the chart is laid out on trial with the title in it, because the title's place may
 * change the room left for the plot. The targets come back in the coordinates of the painted
 * chart, so a preview only has to translate the drawn text. Storing a slot uses the same function
 * as the trials, which keeps both in agreement.
 */
import { deltaBetween, movedBy, type Point, type Rect } from "../../base/rect";
import { ownBox } from "../../chart/draw/contentBounds";
import { graphicId } from "../../chart/graphicId";
import { axisTitlePosition } from "../../chart/layout/axisTitlePosition";
import { axisTitleSlot, axisTitleSlots } from "../../chart/layout/axisTitles";
import type { AxisName, AxisTitleSlot, ChartSpec } from "../../kernel/model/chartModel";
import { withoutUnset } from "../../kernel/model/specOverrides";
import type { ChartViewState } from "../chartViewState";
import { partSelector } from "./drawnParts";
import { applyDragTranslate } from "./translate";
import { trialLayout } from "./trialLayout";

export interface AxisTitleDragInfo {
  current: AxisTitleSlot;
  targets: AxisTitleTarget[];
}

/** The point is the title's centre. */
export interface AxisTitleTarget extends Point {
  position: AxisTitleSlot;
  box: Rect;
}

/** Nothing unless the title is drawn. A slot may lie outside the chart, which grows to hold the title there. */
export function axisTitleDragInfo(view: ChartViewState, axis: AxisName): AxisTitleDragInfo | undefined {
  const { renderModel: model, scales, svg } = view;
  const text = svg.querySelector<SVGTextElement>(titleSelector(axis));
  const drawn = text && ownBox(text);
  if (!model || !scales || !drawn) return undefined;
  const targets = axisTitleSlots(model.spec, axis).flatMap((position) => {
    const trial = trialLayout({ model, scales }, (spec) => placeAxisTitle(spec, axis, position));
    const title = axisTitlePosition(trial.model, trial.scales.plot, axis);
    if (!title) return [];
    // The trial may place the chart differently; its shift brings the point back to the painted
    // coordinates.
    const { x, y } = movedBy(title, trial.shift);
    // The drawn size is measured along the text, so a rotated title of 80 by 12 takes up 12 by 80.
    const [width, height] = title.rotate ? [drawn.height, drawn.width] : [drawn.width, drawn.height];
    return [{ position, x, y, box: { x: x - width / 2, y: y - height / 2, width, height } }];
  });
  // With fewer than two places there is nothing to drag to.
  return targets.length < 2 ? undefined : { current: axisTitleSlot(model.spec, axis), targets };
}

/** Null shows the title as it was painted. */
export function previewAxisTitleDrag(view: ChartViewState, axis: AxisName, target: AxisTitleTarget | null) {
  const { renderModel: model, scales } = view;
  const painted = model && scales && axisTitlePosition(model, scales.plot, axis);
  if (!painted) return;
  // Without a target the painted position is compared with itself, which gives a move of zero and
  // puts the title back.
  const { x, y } = deltaBetween(painted, target ?? painted);
  applyDragTranslate(view, titleSelector(axis), x, y);
}

/** Changes the spec in place. The first slot is the default, and isn't stored. */
export function placeAxisTitle(spec: ChartSpec, axis: AxisName, slot: AxisTitleSlot) {
  const settings = spec.axes?.[axis];
  if (!settings?.title) return;
  const position = slot === axisTitleSlots(spec, axis)[0] ? undefined : slot;
  // New records replace the axes, the settings and the title, so other holders of the old ones see
  // no change.
  spec.axes = { ...spec.axes, [axis]: { ...settings, title: withoutUnset({ ...settings.title, position }) } };
}

const titleSelector = (axis: AxisName) => partSelector("text", graphicId.axisTitle(axis));
