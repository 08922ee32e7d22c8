// The usual ways to set and read the selection.

import type { GraphicId } from "../../chart/graphicId";
import type { GraphicContext, ModelNode, ModelPath } from "../../chartView/chartViewState";
import { type ChartSpec, type LabelItemKey, pointKeySeriesId } from "../../kernel/model/chartModel";
import { seriesLabelKind } from "../../kernel/model/seriesSettings";
import type { SelectedPart, Selection } from "./editorCore";

/** A part as a click selects it: a bar or a label by itself, all else with its group. */
export const selectedPart = (id: GraphicId, context: GraphicContext): SelectedPart => ({
  id,
  context,
  level: context.focusDetail ? "detail" : "group",
});

/** Leaves out the ids that aren't drawn. */
function buildFocusStatesForIds({ parts }: Selection, ids: readonly GraphicId[]): SelectedPart[] {
  return ids.flatMap((id) => {
    const context = parts.get(id)?.context;
    return context ? [selectedPart(id, context)] : [];
  });
}

/** Selects these parts, the first as the primary. Returns false, and leaves the selection, when none is drawn. */
export function setFocused(selection: Selection, ids: readonly GraphicId[], level?: "group"): boolean {
  const focused = buildFocusStatesForIds(selection, ids);
  if (focused.length > 0) selection.set(level ? focused.map((part) => ({ ...part, level })) : focused);
  return focused.length > 0;
}

export const onlySelected = ({ focused }: Selection): SelectedPart | undefined =>
  focused.length === 1 ? focused[0] : undefined;

export const isSelected = ({ focused }: Selection, id: GraphicId) => focused.some((part) => part.id === id);

/** The place in the model that an edit of this part changes. */
export const editTarget = ({ context, level }: SelectedPart): ModelNode =>
  (level === "detail" ? context.focusDetail : context.focusGroup) ?? context;

/** The distinct paths that an edit of the selection changes, in its order. */
export function multiEditPaths({ focused }: Selection): ModelPath[] {
  const paths = focused.map((part) => editTarget(part).path);
  return [...new Map(paths.map((path) => [path.join("/"), path])).values()];
}

/** The place among the annotations of the one that a part belongs to. */
export function annotationIndexOf({ path }: GraphicContext): number | undefined {
  return path[1] === "annotations" && typeof path[2] === "number" ? path[2] : undefined;
}

export const focusedAnnotationIndex = ({ primary }: Selection) =>
  primary && annotationIndexOf(primary.context);

/** The key under which the value label at or above this path keeps its own settings. */
export function labelItemKeyOfPath(
  spec: ChartSpec,
  [, block, third, fourth]: ModelPath,
): LabelItemKey | undefined {
  if (block === "labels" && third === "items" && typeof fourth === "string") return fourth;
  if (block !== "points" || typeof third !== "string" || fourth !== "label") return undefined;
  return `${seriesLabelKind(spec, pointKeySeriesId(third))}:${third}`;
}

/** None for all parts but value labels. */
export const focusedLabelItemKey = (spec: ChartSpec, part: SelectedPart) =>
  labelItemKeyOfPath(spec, editTarget(part).path);

/** The keys of all selected value labels and of `also`, each once: what is done to one label reaches them all. */
export function multiEditLabelItemKeys(
  spec: ChartSpec,
  { focused }: Selection,
  also?: LabelItemKey,
): LabelItemKey[] {
  const keys = [...focused.map((part) => focusedLabelItemKey(spec, part)), also];
  return [...new Set(keys.filter((key) => key !== undefined))];
}
