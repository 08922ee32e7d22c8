// The differences between labels that can be dragged: their positions, where their settings are stored, and the
// function that lays them out.

import { frameRect, type Point, type Rect } from "../../base/rect";
import { ganttLabels } from "../../chart/gantt/ganttLabels";
import { ganttScene } from "../../chart/gantt/ganttScene";
import { GANTT_LABEL_POSITIONS } from "../../chart/gantt/ganttTexts";
import type { GraphicPart } from "../../chart/graphicId";
import type { LabelDatum } from "../../chart/labels/labelDatum";
import { resolveItemLabel } from "../../chart/labels/labelText";
import { pointLabels, pointLabelTargets } from "../../chart/labels/pointLabels";
import { segmentLabels, segmentLabelTargets } from "../../chart/labels/segmentLabels";
import { totalLabels } from "../../chart/labels/totalLabels";
import { totalLabelTargets } from "../../chart/labels/totalPlacement";
import { donutGeometry } from "../../chart/marks/donut";
import {
  donutSliceLabelPosition,
  isSliceNameInside,
  sliceLabelConfig,
  sliceNameItemKey,
  sliceValuePosition,
} from "../../chart/marks/donutSlices";
import { scatterLabelTargets, scatterPointLabels } from "../../chart/marks/scatter";
import type { ChartSpec, Label, LabelItemKey, LabelPosition } from "../../kernel/model/chartModel";
import { patchLabelItem } from "../../kernel/model/labelItems";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { ganttItems } from "../../kernel/values/ganttItems";
import { isScatterLike } from "../../kernel/values/pointTable";
import { plotBox } from "./plotRect";
import type { LaidOutChart } from "./trialLayout";

/** A field that is set to undefined is removed; one that is absent stays. */
export type LabelPlacement = Pick<Label, "position" | "offset">;

/**
 * What `labelDragInfo` needs to drag one label. For each slot it lets `place` write the position
 * into a trial spec, runs `layOut` on the result, and picks its label out by graphic id.
 */
export interface DraggableLabel {
  /** The settings in force for this label, inherited ones included. */
  settings: Label;
  /** The position that the label has without one of its own. */
  home: LabelPosition;
  /**
   * The point is a fallback: `labelDragInfo` uses it only if the trial layout yields no label for
   * the slot, and drops a slot that has neither.
   */
  slots: readonly ({ position: LabelPosition } & Partial<Point>)[];
  /** The label only moves between its slots. */
  snapOnly?: boolean;
  /** The painter ignores an offset that takes the label out of this box. */
  bounds?: Rect;
  /** Changes the spec in place, and replaces the records in it that it changes. */
  place(spec: ChartSpec, placement: LabelPlacement): void;
  /**
   * Returns the labels of the whole painter in the coordinates of the trial chart. The caller
   * still has to find its own and move it by the trial's shift.
   */
  layOut(chart: LaidOutChart): readonly LabelDatum[];
}

type ValueLabel = Extract<GraphicPart, { kind: "valueLabel" }>;

export const SLICE_NAME_POSITIONS = ["outside", "middle"] as const;

/**
 * Undefined for a part that can't be dragged. Donuts are tested first because their values are
 * "valueLabel" parts too, and would otherwise fall through to the bar or point branches.
 */
export function draggableLabel(chart: LaidOutChart, part: GraphicPart): DraggableLabel | undefined {
  const { type } = chart.model.spec;
  if (type === "donut") return donutLabel(chart, part);
  if (part.kind === "gantt" && part.part === "shadeLabel") return shadeLabel(chart, part.entityId);
  if (part.kind === "gantt" && part.part === "footerLabel") return footerLabel(chart, part.entityId);
  if (part.kind !== "valueLabel") return undefined;
  if (part.family !== "points") return barLabel(chart, part);
  return type === "gantt" ? ganttItemLabel(chart, part) : pointLabel(chart, part);
}

/**
 * Binds the key now and takes the spec later, so one label's function can be run on the spec of
 * each trial layout.
 */
const storedAt = (key: LabelItemKey): DraggableLabel["place"] => {
  return (spec, placement) => patchLabelItem(spec, key, placement);
};

const slotsAt = (positions: readonly LabelPosition[]) => positions.map((position) => ({ position }));

/**
 * Segments and totals share this path, but differ in slots, painter and default position. Without
 * settings for the family there is nothing to drag.
 */
function barLabel({ model, scales }: LaidOutChart, part: ValueLabel): DraggableLabel | undefined {
  const { family, seriesId, index } = part;
  const base = model.spec.labels?.[family];
  if (!base) return undefined;
  const isTotal = family === "totals";
  // `home` reads the settings of the family, not those of the label, because it tells where the
  // label goes once its own position is removed. If the family sets no position, a segment's home
  // is "middle", whatever that segment stores for itself.
  return {
    settings: resolveItemLabel(model, base, family, seriesId, index),
    home: base.position ?? (isTotal ? "auto" : "middle"),
    slots: isTotal
      ? totalLabelTargets(model, scales, index)
      : segmentLabelTargets(model, scales, seriesId, index),
    snapOnly: true,
    place: storedAt(`${family}:${seriesId}:${index}`),
    // Must use the trial's model and scales. With those captured at the start of the drag, every
    // slot would give the same layout.
    layOut: (trial) => (isTotal ? totalLabels : segmentLabels)(trial.model, trial.scales),
  };
}

function pointLabel(
  { model, scales }: LaidOutChart,
  { seriesId, index }: ValueLabel,
): DraggableLabel | undefined {
  const isScatter = isScatterLike(model.spec.type);
  const point = (isScatter ? scatterLabelTargets : pointLabelTargets)(model, scales, seriesId, index);
  // Settings, slots and storage key all come from `point`; if it is undefined, so is the result.
  // Scatter labels have no bounds, while labels of other point charts are held to the plot.
  return (
    point && {
      settings: resolveItemLabel(model, point.base, "points", seriesId, index),
      home: point.base.position ?? "auto",
      slots: point.targets,
      bounds: isScatter ? undefined : plotBox(scales.plot),
      place: storedAt(point.itemKey),
      layOut: (trial) => (isScatter ? scatterPointLabels : pointLabels)(trial.model, trial.scales),
    }
  );
}

function donutLabel({ model }: LaidOutChart, part: GraphicPart): DraggableLabel | undefined {
  const { spec, series } = model;
  // Unset counts as "inside". With any other setting, neither values nor names can be dragged.
  if ((spec.donut?.sliceLabels ?? "inside") !== "inside") return undefined;
  if (part.kind === "valueLabel") {
    const { seriesId } = part;
    // Slices are told apart by series alone, so the key ends in 0 for each of them. The position
    // put into the settings is the one worked out for the slice, which replaces whatever
    // `sliceLabelConfig` returns.
    return {
      settings: { ...sliceLabelConfig(model, seriesId), position: sliceValuePosition(model, seriesId) },
      home: donutSliceLabelPosition(spec),
      slots: slotsAt(["middle", "auto", "outside"]),
      snapOnly: true,
      place: storedAt(`segments:${seriesId}:0`),
      layOut: (trial) => donutGeometry(trial.model).values,
    };
  }
  // Here `position` is an index into the series, not a label position. An index without a series
  // gives undefined, and so no drag.
  const named = part.kind === "sliceName" ? series[part.position] : undefined;
  return (
    named && {
      settings: { position: isSliceNameInside(spec, named.id) ? "middle" : "outside" },
      home: "outside",
      slots: slotsAt(SLICE_NAME_POSITIONS),
      snapOnly: true,
      place: storedAt(sliceNameItemKey(named.id)),
      layOut: (trial) => donutGeometry(trial.model).names,
    }
  );
}

/**
 * Gantt slots carry no fallback points. If the trials have no scene, this empty list leaves no
 * targets, and `labelDragInfo` returns undefined.
 */
function layOutGantt({ model }: LaidOutChart): LabelDatum[] {
  const scene = ganttScene(model);
  return scene ? ganttLabels(scene) : [];
}

function ganttItemLabel(
  { model }: LaidOutChart,
  { seriesId, index }: ValueLabel,
): DraggableLabel | undefined {
  const item = ganttItems(model.table, model.spec.gantt).find(
    (each) => each.seriesId === seriesId && each.categoryIndex === index,
  );
  if (!item) return undefined;
  // Only a bar has room for a label in its middle, so other items lose that slot and have "below"
  // as their home.
  const isBar = item.kind === "bar";
  return {
    settings: resolveItemLabel(model, {}, "points", seriesId, index),
    home: isBar ? "middle" : "below",
    slots: slotsAt(GANTT_LABEL_POSITIONS.filter((position) => isBar || position !== "middle")),
    bounds: frameRect(model),
    place: storedAt(`points:${seriesId}:${index}`),
    layOut: layOutGantt,
  };
}

function shadeLabel({ model }: LaidOutChart, id: string): DraggableLabel | undefined {
  const label = model.spec.gantt?.shades?.find((shade) => shade.id === id)?.label;
  // Any stored position other than "above" is treated as "below", so the current position is one
  // of the two slots.
  return (
    label && {
      settings: { ...label, position: label.position === "above" ? "above" : "below" },
      home: "below",
      slots: slotsAt(["above", "below"]),
      place(spec, placement) {
        const { gantt } = spec;
        // Builds new `gantt` and `shades` records instead of writing into the old ones, so another
        // spec that shares them stays as it is.
        if (gantt?.shades) spec.gantt = { ...gantt, shades: withLabelPlaced(gantt.shades, id, placement) };
      },
      layOut: layOutGantt,
    }
  );
}

function footerLabel({ model }: LaidOutChart, id: string): DraggableLabel | undefined {
  const label = model.spec.gantt?.footer?.milestones?.find((milestone) => milestone.id === id)?.label;
  return (
    label && {
      settings: { ...label, position: "below" },
      home: "below",
      slots: slotsAt(["below"]),
      // Takes only the offset and drops the position, since this label has the single slot
      // "below". One slot is enough for a drag because the label also moves freely: `snapOnly` is
      // not set.
      place(spec, { offset }) {
        const { gantt } = spec;
        if (!gantt?.footer?.milestones) return;
        const milestones = withLabelPlaced(gantt.footer.milestones, id, { offset });
        spec.gantt = { ...gantt, footer: { ...gantt.footer, milestones } };
      },
      layOut: layOutGantt,
    }
  );
}

/**
 * Merges the placement into the label of one entry and passes the other entries on as the same
 * objects. For a label with position "above" and an offset, the placement { position: undefined }
 * overwrites the position, `withoutUnset` then removes it, and the offset stays.
 */
function withLabelPlaced<Entry extends { id: string; label?: Label }>(
  entries: readonly Entry[],
  id: string,
  placement: LabelPlacement,
): Entry[] {
  return entries.map((entry) =>
    entry.id === id ? { ...entry, label: withoutUnset({ ...entry.label, ...placement }) } : entry,
  );
}
