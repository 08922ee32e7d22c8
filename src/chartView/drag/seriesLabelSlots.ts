/*
 * Finds the places where the name of one series can be dropped, and writes a chosen place into a
 * spec. seriesLabelDragInfo tells where the name stands now and lists the slots; a slot carries
 * the place that placeSeriesLabel takes. Outside donuts the slots are measured in the drawn chart.
 * In a donut each one comes from a trial layout, for which placeSeriesLabel changes a copy of the
 * spec.
 */
import { movedBy, type Point, type Rect, rectCentre } from "../../base/rect";
import { graphicId } from "../../chart/graphicId";
import { labelRect } from "../../chart/labels/labelGeometry";
import { renderSeriesPlace, showsSideSeriesLabels } from "../../chart/layout/sideSeriesLabels";
import { donutGeometry } from "../../chart/marks/donut";
import { sliceNameItemKey } from "../../chart/marks/donutSlices";
import { seriesLabelRect, seriesLabelSlots } from "../../chart/marks/seriesLabels";
import type { ChartSpec, LabelItemKey, LabelPosition } from "../../kernel/model/chartModel";
import { patchLabelItem } from "../../kernel/model/labelItems";
import { setSeriesLabelPlace, supportsSideSeriesLabels } from "../../kernel/model/seriesSettings";
import type { ChartViewState } from "../chartViewState";
import { SLICE_NAME_POSITIONS } from "./labelKinds";
import { type LaidOutChart, trialLayout } from "./trialLayout";

export interface SeriesLabelDragInfo {
  current: "start" | "end" | "legend";
  /** None where names can only stand in legends. */
  targets: SeriesLabelSlot[];
}

export interface SeriesLabelSlot extends SeriesLabelPlace, Point {
  box: Rect;
}

interface SeriesLabelPlace {
  position: "start" | "end";
  /** In a donut: the label item and position of the name at its slice. */
  item?: { key: LabelItemKey; position: LabelPosition };
}

/** Nothing for a hidden name. */
export function seriesLabelDragInfo(
  { renderModel: model, scales }: ChartViewState,
  seriesId: string,
): SeriesLabelDragInfo | undefined {
  const series = model?.series.find(({ id }) => id === seriesId);
  const place = model && series && renderSeriesPlace(model, series);
  if (!model || !scales || !place || place === "hidden") return undefined;
  // Without side labels in the drawn chart, the name counts as standing in the legend, whatever
  // place its series has.
  const current = showsSideSeriesLabels(model) ? place : "legend";
  if (!supportsSideSeriesLabels(model.spec)) return { current, targets: [] };
  if (model.spec.type === "donut") {
    // A donut offers its slices only to a name that stands in the legend; otherwise the list is
    // empty.
    return { current, targets: current === "legend" ? sliceNameSlots({ model, scales }, seriesId) : [] };
  }
  const targets = seriesLabelSlots(model, scales, seriesId).map((label) =>
    slotIn(seriesLabelRect(label), { position: label.position }),
  );
  return { current, targets };
}

/** Changes the spec in place. */
export function placeSeriesLabel(spec: ChartSpec, seriesId: string, { position, item }: SeriesLabelPlace) {
  setSeriesLabelPlace(spec, [seriesId], position);
  // The offset is cleared along with the new position, so that no earlier shift is added to it.
  if (item) patchLabelItem(spec, item.key, { position: item.position, offset: undefined });
}

function sliceNameSlots(chart: LaidOutChart, seriesId: string): SeriesLabelSlot[] {
  // The caller has found this series in the same model, so the index is never -1.
  const nameId = graphicId.sliceName(chart.model.series.findIndex(({ id }) => id === seriesId));
  // Each position needs its own trial, because a donut makes room for labels inside its layout. A
  // position at which the trial has no such name gives no slot.
  return SLICE_NAME_POSITIONS.flatMap((position) => {
    const place = { position: "start", item: { key: sliceNameItemKey(seriesId), position } } as const;
    const trial = trialLayout(chart, (spec) => placeSeriesLabel(spec, seriesId, place));
    const name = donutGeometry(trial.model).names.find((label) => label.graphicId === nameId);
    // The box is in the trial's coordinates: with a shift of (-10, 0), a name at x 110 gets its
    // slot at 100.
    return name ? [slotIn(movedBy(labelRect(name), trial.shift), place)] : [];
  });
}

const slotIn = (box: Rect, place: SeriesLabelPlace): SeriesLabelSlot => ({
  ...place,
  ...rectCentre(box),
  box,
});
