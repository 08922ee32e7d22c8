// A chart between its slide and the editor, all in points. The deck stores a detached legend relative to its chart and
// shows it as a picture of its own; the editor takes its place on the slide.

import { plainCopy } from "../../base/plainCopy";
import { followingChips } from "../../composition/studioTools/valueChips";
import type { EditOp } from "../../deck/deckOps";
import type { ChartElement, Frame, Slide, SlideElement } from "../../deck/model/schemas";
import { migrateChartModel } from "../../kernel/migrations/migrateChartModel";
import type { ChartModel } from "../../kernel/model/chartModel";
import { withComputedGrowth } from "../../kernel/values/growthTexts";
import { roundTenth } from "../canvas/boxGeometry";

export interface EditedChart {
  model: ChartModel;
  frame: Frame;
  rotation: number;
  legends: readonly { id: string; frame: Frame }[];
}

export function findChart(slide: Slide | undefined, elementId: string): ChartElement | undefined {
  const found = slide?.elements.find(({ id }) => id === elementId);
  return found?.kind === "chart" ? found : undefined;
}

/** A legend whose picture the user has moved on the slide opens where the picture is. */
export function modelForEditing(slide: Slide, chart: ChartElement): ChartModel {
  const model = plainCopy(
    withComputedGrowth(migrateChartModel({ table: chart.table, spec: chart.spec }).model),
  );
  for (const group of model.spec.legend?.groups ?? []) {
    if (!group.detached) continue;
    const { xPx, yPx, width, height } = group.detached;
    const { x, y, w, h } = legendImage(slide, chart, group.id) ?? {
      x: chart.x + xPx,
      y: chart.y + yPx,
      w: width,
      h: height,
    };
    group.detached = { xPx: x, yPx: y, width: w, height: h };
  }
  return model;
}

/**
 * `pictures` holds data URLs by legend group; a legend without a new picture keeps its old one. `opened` is the place
 * that the chart had when its editor opened.
 */
export function chartOps(
  slide: Slide,
  chart: ChartElement,
  { model, frame, rotation, legends }: EditedChart,
  pictures: ReadonlyMap<string, string>,
  opened: Frame,
): EditOp[] {
  const slideId = slide.id;
  const spec = plainCopy(model.spec);
  const ops: EditOp[] = [];
  const imageIds = new Map<string, string>();
  for (const group of spec.legend?.groups ?? []) {
    if (!group.detached) continue;
    const { xPx, yPx, width, height } = group.detached;
    const drawn = legends.find(({ id }) => id === group.id)?.frame;
    const place = drawn ?? { x: xPx, y: yPx, w: width, h: height };
    const stored = rounded({ ...place, x: place.x - frame.x, y: place.y - frame.y });
    group.detached = { xPx: stored.x, yPx: stored.y, width: stored.w, height: stored.h };
    if (!drawn) continue;

    const src = pictures.get(group.id);
    const image = legendImage(slide, chart, group.id);
    const fields = { ...rounded(drawn), ...(src && { src }) };
    if (image) {
      ops.push({ op: "updateElement", slideId, elementId: image.id, patch: fields });
      imageIds.set(group.id, image.id);
    } else if (src) {
      const id = `${chart.id}-legend-${group.id}`;
      const element = { kind: "image", id, name: "Legend", fit: "contain", ...fields };
      ops.push({ op: "addElement", slideId, element, index: slide.elements.indexOf(chart) + 1 });
      imageIds.set(group.id, id);
    }
  }
  for (const groupId of Object.keys(chart.legendElementIds ?? {})) {
    const unused = !imageIds.has(groupId) && legendImage(slide, chart, groupId);
    if (unused) ops.push({ op: "removeElement", slideId, elementId: unused.id });
  }
  const place = rounded(frame);
  // A chart that wasn't moved in the editor stays where it is by now. Its frame may have more decimals, as from a file.
  for (const side of ["x", "y", "w", "h"] as const) {
    if (Math.abs(frame[side] - opened[side]) < 0.05) place[side] = chart[side];
  }
  const patch = {
    table: model.table,
    spec,
    ...place,
    rotation: roundTenth(rotation) % 360 || null,
    legendElementIds: imageIds.size > 0 ? Object.fromEntries(imageIds) : null,
  };
  ops.push(...followingChips(slide, chart, { table: model.table, spec, ...place }));
  return [...ops, { op: "updateElement", slideId, elementId: chart.id, patch }];
}

function legendImage(slide: Slide, chart: ChartElement, groupId: string): SlideElement | undefined {
  const imageId = chart.legendElementIds?.[groupId];
  return slide.elements.find(({ id, kind }) => id === imageId && kind === "image");
}

const rounded = ({ x, y, w, h }: Frame): Frame => ({
  x: roundTenth(x),
  y: roundTenth(y),
  w: roundTenth(w),
  h: roundTenth(h),
});
