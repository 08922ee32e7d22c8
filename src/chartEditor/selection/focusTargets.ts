// Which parts belong together, and what is done with the selected ones. The selection itself is the core's; the
// clicks that change it are in `input/selectionClicks`, and `highlights` shows it.

import { type GraphicId, parseGraphicId } from "../../chart/graphicId";
import type { GraphicContext } from "../../chartView/chartViewState";
import type { Selection } from "../core/editorCore";
import { annotationIndexOf } from "../core/selectedParts";

export const isShape = ({ selectionCategory }: GraphicContext) => selectionCategory === "shape";

export const isLegendGroup = ({ selectionGroup }: GraphicContext) => selectionGroup === "label:legend";

/** Value labels, series labels, slice names, captions and axis titles. */
export const isTextLabel = (context: GraphicContext) =>
  context.selectionCategory === "label" && !isLegendGroup(context);

export const isAxisTick = ({ selectionCategory, categoryIndex }: GraphicContext) =>
  selectionCategory === "axis" && categoryIndex !== undefined;

/** The category that a part lies in. The ticks of a value axis count something else. */
export const categoryOf = ({ selectionGroup, categoryIndex }: GraphicContext) =>
  selectionGroup.startsWith("axis:y") ? undefined : categoryIndex;

/** Labels of one kind are selected together; those of points and of segments count as one kind. */
export const labelRangeSubtype = ({ selectionGroup }: GraphicContext) =>
  selectionGroup === "label:points" ? "label:segments" : selectionGroup;

/** None for Harvey balls and the parts of Gantt charts and agendas. */
export function shapeSeriesId(context: GraphicContext): string | undefined {
  const [, block, id] = context.focusGroup?.path ?? [];
  return isShape(context) && block === "series" && typeof id === "string" ? id : undefined;
}

/** In painting order. */
export function memberIds({ parts }: Selection, isMember: (context: GraphicContext) => boolean): GraphicId[] {
  const ids: GraphicId[] = [];
  for (const [id, { context }] of parts) if (isMember(context)) ids.push(id);
  return ids;
}

export const seriesShapeIds = (selection: Selection, seriesId: string) =>
  memberIds(selection, (context) => shapeSeriesId(context) === seriesId);

export const groupMemberIds = (selection: Selection, { selectionGroup }: GraphicContext) =>
  memberIds(selection, (context) => context.selectionGroup === selectionGroup);

export function areAllSelected({ focused }: Selection, ids: readonly GraphicId[]): boolean {
  if (ids.length > focused.length) return false;
  const selected = new Set(focused.map(({ id }) => id));
  return ids.every((id) => selected.has(id));
}

/** The parts of the annotation that this one belongs to: its label, and the lines and arrows that are its ink. */
export function annotationMemberSplit(selection: Selection, id: GraphicId, context: GraphicContext) {
  const index = annotationIndexOf(context);
  const ids =
    index === undefined ? [id] : memberIds(selection, (other) => annotationIndexOf(other) === index);
  const isLabel = (member: GraphicId) => {
    const part = parseGraphicId(member);
    return part?.kind === "annotation" && /(^|:)(bubble|text|label(-bg)?)$/.test(part.piece);
  };
  return { labelIds: ids.filter(isLabel), inkIds: ids.filter((member) => !isLabel(member)) };
}
