// The styles and classes by which drawn parts themselves show that they are hovered or selected.

import { type GraphicId, parseGraphicId } from "../../chart/graphicId";
import type { D3ChartAdapter } from "../../chartView/chartView";
import type { GraphicItem, GraphicStyle } from "../../chartView/chartViewState";
import { SELECTION_COLOR } from "../../chartView/overlay/overlayGroup";
import type { Selection } from "../core/editorCore";
import { isSelected } from "../core/selectedParts";
import { annotationMemberSplit } from "./focusTargets";
import { hasHoverRing } from "./rings";

export interface Tint {
  id: GraphicId;
  className?: "pv-hover" | "pv-hover-ink" | "pv-annotation-selected";
  style?: GraphicStyle;
}

const PREVIEW_COLOR = "rgba(37, 99, 235, 0.6)";
const DEFAULT_INK_WIDTH = 1.5;

/** The lines of a selected annotation are blue and thicker; the class also shows their grips. */
export function selectionTints(selection: Selection): Tint[] {
  return selection.focused.flatMap(({ id, context }) => {
    if (context.selectionCategory !== "annotation") return [];
    return annotationMemberSplit(selection, id, context).inkIds.map((ink): Tint => {
      const lineWidth = (selection.parts.get(ink)?.item.style.lineWidth || DEFAULT_INK_WIDTH) + 1;
      const style = context.type === "AxisBreakAnno" ? undefined : { stroke: SELECTION_COLOR, lineWidth };
      return { id: ink, className: "pv-annotation-selected", style };
    });
  });
}

/** For the parts that have no hover ring. */
export function hoverTints(selection: Selection): Tint[] {
  const { hoveredId: id, parts } = selection;
  const hovered = id === undefined ? undefined : parts.get(id);
  if (id === undefined || !hovered || hasHoverRing(hovered.context)) return [];
  const { context, item } = hovered;
  if (context.selectionCategory !== "annotation") {
    const isPatched = context.selectionCategory === "axis" && !isSelected(selection, id);
    return [{ id, className: "pv-hover", style: isPatched ? graphicHoverPatch(item) : undefined }];
  }
  const part = parseGraphicId(id);
  if (part?.kind === "annotation" && part.isRefLine && part.piece.startsWith("label")) {
    return [{ id, className: "pv-hover" }];
  }
  const { inkIds } = annotationMemberSplit(selection, id, context);
  return (inkIds.length > 0 ? inkIds : [id]).map((ink) => ({ id: ink, className: "pv-hover-ink" }));
}

/** For a part that a click with Shift would add to the selection. */
export function previewTintPatch({ style }: GraphicItem): GraphicStyle {
  if (style.text !== undefined) return { textBorderColor: PREVIEW_COLOR, textBorderWidth: 1 };
  const isHitArea = (style.opacity ?? 1) < 0.01;
  return { stroke: PREVIEW_COLOR, lineWidth: 1.5, ...(isHitArea && { opacity: 1, fill: "transparent" }) };
}

/** Puts tints on a chart in place of the ones before. Elements outlive a paint, and their classes with them. */
export function createTinter(chart: D3ChartAdapter): (tints: readonly Tint[]) => void {
  let styledIds: GraphicId[] = [];
  let marks: { element: Element; className: string }[] = [];
  return (tints) => {
    const styled = tints.filter(({ style }) => style);
    chart.applyGraphicUpdates([...styledIds.map((id) => ({ id })), ...styled]);
    styledIds = styled.map(({ id }) => id);

    for (const { element, className } of marks) element.classList.remove(className);
    marks = tints.flatMap(({ id, className }) =>
      className ? chart.findGraphicElements(id).map((element) => ({ element, className })) : [],
    );
    for (const { element, className } of marks) element.classList.add(className);
  };
}

function graphicHoverPatch({ type, style: { stroke = "none", lineWidth = 0 } }: GraphicItem) {
  if (type === "text") return { textBorderColor: SELECTION_COLOR, textBorderWidth: 1 };
  const isStroked = stroke !== "none" && stroke !== "transparent" && lineWidth > 0;
  return isStroked ? undefined : { stroke: "#ffffff", lineWidth: 1.25 };
}
