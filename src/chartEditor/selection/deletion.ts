// The effect of Delete on each kind of part. Each function returns the deletion for the selection, or undefined if it
// doesn't apply; `input/deletions.ts` has their order.

import { type GraphicPart, parseGraphicId } from "../../chart/graphicId";
import { donutSlices } from "../../chart/marks/donutSlices";
import type { SpecChange } from "../../chartToolbar/commands/chartAccess";
import { isSpecialChartType } from "../../chartToolbar/commands/chartTypes";
import { hideValueLabels } from "../../chartToolbar/items/valueLabels";
import { legendDragInfo } from "../../chartView/drag/legendBoxes";
import type { LabelItemKey } from "../../kernel/model/chartModel";
import { setSeriesLabelPlace } from "../../kernel/model/seriesSettings";
import { isScatterLike } from "../../kernel/values/pointTable";
import type { EditOptions, EditorCore, Selection } from "../core/editorCore";
import { annotationIndexOf, multiEditLabelItemKeys } from "../core/selectedParts";
import { deleteModelPath } from "../properties/modelPaths";
import { areAllSelected, isShape, memberIds, shapeSeriesId } from "./focusTargets";

/** Clears the selection and deletes. */
export type Deletion = () => void;

export function captionDeletion(core: EditorCore): Deletion | undefined {
  const captions = selectedOfKind(core.selection, "caption");
  const axisTitles = selectedOfKind(core.selection, "axisTitle");
  if (captions.length + axisTitles.length === 0) return undefined;
  return specDeletion(core, (spec) => {
    for (const { caption } of captions) delete spec[caption];
    for (const { axis } of axisTitles) delete spec.axes?.[axis]?.title;
  });
}

export function categoryTickDeletion(core: EditorCore): Deletion | undefined {
  const ticks = selectedOfKind(core.selection, "axis").flatMap(({ axis, tick }) =>
    axis === "x" ? (tick ?? []) : [],
  );
  if (ticks.length === 0 || isScatterLike(core.document.drawn.spec.type)) return undefined;
  return specDeletion(core, (spec) => {
    const axis = spec.axes?.x;
    const hidden = [...new Set([...(axis?.labels?.hidden ?? []), ...ticks])].sort((a, b) => a - b);
    spec.axes = { ...spec.axes, x: { ...axis, labels: { ...axis?.labels, hidden } } };
  });
}

export function sliceNameDeletion(core: EditorCore): Deletion | undefined {
  const names = selectedOfKind(core.selection, "sliceName");
  const drawn = core.stage.chart.getRenderModel();
  if (names.length === 0 || !drawn) return undefined;
  const { slices } = donutSlices(drawn);
  return nameDeletion(
    core,
    names.flatMap(({ position }) => slices[position]?.series.id ?? []),
  );
}

/** Empties the cells of the selected marks. All marks of several series are the chart itself, which the host deletes. */
export function focusedMarkDeletion(
  core: EditorCore,
  deleteChart: (() => void) | undefined,
): Deletion | undefined {
  const { selection, document } = core;
  const { focused, parts } = selection;
  const marks = focused.flatMap(({ context }) => {
    const seriesId = shapeSeriesId(context);
    return seriesId === undefined ? [] : [{ seriesId, category: context.categoryIndex }];
  });
  if (marks.length === 0 || marks.length < focused.length || isSpecialChartType(document.drawn.spec))
    return undefined;
  const shapes = memberIds(selection, isShape);
  const groups = new Set(shapes.map((id) => parts.get(id)?.context.selectionGroup));
  if (groups.size > 1 && areAllSelected(selection, shapes)) return deleteChart && deletion(core, deleteChart);
  return deletion(core, () =>
    document.edit(({ table }) => {
      const rows = new Map(table.series.map(({ id }, row) => [id, table.values[row]]));
      for (const { seriesId, category } of marks) {
        if (category === undefined) rows.get(seriesId)?.fill("");
        else rows.get(seriesId)?.fill("", category, category + 1);
      }
    }),
  );
}

export function annotationDeletion(core: EditorCore): Deletion | undefined {
  const indexes = new Set(core.selection.focused.flatMap(({ context }) => annotationIndexOf(context) ?? []));
  if (indexes.size === 0) return undefined;
  // From the last to the first, as each deletion moves those behind it.
  const paths = [...indexes].sort((a, b) => b - a).map((index) => ["spec", "annotations", index]);
  return deletion(core, () =>
    core.document.edit((draft) => {
      for (const path of paths) deleteModelPath(draft, path);
    }),
  );
}

export function seriesLabelDeletion(core: EditorCore): Deletion | undefined {
  const labels = [
    ...selectedOfKind(core.selection, "seriesLabel"),
    ...selectedOfKind(core.selection, "legendEntry"),
  ];
  return nameDeletion(
    core,
    labels.map(({ seriesId }) => seriesId),
    { atOnce: true },
  );
}

/** Uses the drawn legends, as they also list the series whose names don't fit beside the plot. */
export function legendDeletion(core: EditorCore): Deletion | undefined {
  const selected = selectedOfKind(core.selection, "legendGroup").map(({ groupId }) => groupId);
  if (selected.length === 0) return undefined;
  const groups = legendDragInfo(core.stage.chart.view)?.groups ?? [];
  return nameDeletion(
    core,
    groups.flatMap(({ id, seriesIds }) => (selected.includes(id) ? seriesIds : [])),
    { atOnce: true },
  );
}

/** Nothing while a bar is the selection's primary part: it would stay. */
export function valueLabelDeletion(core: EditorCore): Deletion | undefined {
  const { selection, document } = core;
  const { primary, focused } = selection;
  if (!primary || isShape(primary.context)) return undefined;
  if (!focused.some(({ context }) => context.selectionCategory === "label")) return undefined;
  const keys = multiEditLabelItemKeys(document.drawn.spec, selection);
  return keys.length > 0 ? () => hideLabelItems(core, keys) : undefined;
}

export function hideLabelItems(core: EditorCore, keys: readonly LabelItemKey[]) {
  if (keys.length === 0) return;
  specDeletion(core, (spec, table) => hideValueLabels(spec, table, keys))();
}

function deletion({ selection }: EditorCore, remove: () => void): Deletion {
  return () => {
    selection.clear();
    remove();
  };
}

const specDeletion = (core: EditorCore, change: SpecChange, options?: EditOptions) =>
  deletion(core, () => core.document.edit(({ spec, table }) => change(spec, table), options));

/** Takes the names of these series off the chart. */
function nameDeletion(
  core: EditorCore,
  seriesIds: readonly string[],
  options?: EditOptions,
): Deletion | undefined {
  if (seriesIds.length === 0) return undefined;
  return specDeletion(core, (spec) => setSeriesLabelPlace(spec, seriesIds, "hidden"), options);
}

function selectedOfKind<Kind extends GraphicPart["kind"]>({ focused }: Selection, kind: Kind) {
  return focused
    .map(({ id }) => parseGraphicId(id))
    .filter((part): part is Extract<GraphicPart, { kind: Kind }> => part?.kind === kind);
}
