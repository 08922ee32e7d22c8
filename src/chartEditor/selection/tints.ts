// The styles and classes by which drawn parts themselves show that they are hovered or selected.

import { type GraphicId, parseGraphicId } from "../../chart/graphicId";
import type { D3ChartAdapter } from "../../chartView/chartView";
import type { GraphicItem, GraphicStyle } from "../../chartView/chartViewState";
import { RANGE_PREVIEW_COLOR, SELECTION_COLOR } from "../../chartView/overlay/overlayGroup";
import { injectStyle } from "../../ui/style/injectStyle";
import type { Selection } from "../core/editorCore";
import { isSelected } from "../core/selectedParts";
import { annotationMemberSplit } from "./focusTargets";
import { hasHoverRing } from "./rings";

export interface Tint {
  id: GraphicId;
  className?: "pv-hover" | "pv-hover-ink" | "pv-annotation-selected";
  style?: GraphicStyle;
  /** Its lines and arrowheads take the colour of the selection. */
  isInked?: boolean;
}

interface Mark {
  element: SVGElement;
  className: string;
}

const DEFAULT_INK_WIDTH = 1.5;

/** Rules of the page, which an exported picture doesn't take along as it would inline colours. */
const INK_STYLES = `
.pv-selected-line { stroke: ${SELECTION_COLOR}; stroke-width: var(--pv-selected-width); }
.pv-selected-head { fill: ${SELECTION_COLOR}; }
`;

/** The lines of a selected annotation are blue and thicker; the class also shows their grips. */
export function selectionTints(selection: Selection): Tint[] {
  return selection.focused.flatMap(({ id, context }) => {
    if (context.selectionCategory !== "annotation") return [];
    const isInked = context.type !== "AxisBreakAnno";
    const { inkIds } = annotationMemberSplit(selection, id, context);
    return inkIds.map((ink): Tint => ({ id: ink, className: "pv-annotation-selected", isInked }));
  });
}

/** The tints of hovered parts that have no ring. */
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

/**
 * The tint of a part that a click with Shift would add to the selection. Texts have a frame instead, as an outline
 * blurs them.
 */
export function previewTintPatch({ style }: GraphicItem): GraphicStyle | undefined {
  if (style.text !== undefined) return undefined;
  const isHitArea = (style.opacity ?? 1) < 0.01;
  return {
    stroke: RANGE_PREVIEW_COLOR,
    lineWidth: 1.5,
    ...(isHitArea && { opacity: 1, fill: "transparent" }),
  };
}

/** Stays on an element, so that its tint also fades out. */
const TINTED_CLASS = "pv-was-tinted";

export const injectInkStyles = () => injectStyle("pv-selected-ink-styles", INK_STYLES);

/** Puts tints on a chart in place of the ones before. Elements outlive a paint, and their classes with them. */
export function createTinter(chart: D3ChartAdapter): (tints: readonly Tint[]) => void {
  injectInkStyles();
  let styledIds: GraphicId[] = [];
  let marks: Mark[] = [];
  return (tints) => {
    const styled = tints.filter(({ style }) => style);
    chart.applyGraphicUpdates([...styledIds.map((id) => ({ id })), ...styled]);
    styledIds = styled.map(({ id }) => id);

    for (const { element, className } of marks) element.classList.remove(className);
    marks = tints.flatMap(({ id, className, isInked }) => {
      if (!className) return [];
      const elements = chart.findGraphicElements(id);
      const own = elements.map((element) => ({ element, className }));
      return isInked ? [...own, ...elements.flatMap(inkMarks)] : own;
    });
    for (const { element, className } of marks) element.classList.add(className, TINTED_CLASS);
  };
}

/** Not for groups, whose stroke the texts in them would inherit, nor for the invisible lines that take the pointer. */
function inkMarks(element: SVGElement): Mark[] {
  if (!(element instanceof SVGGeometryElement)) return [];
  if (!isPaint(element.getAttribute("stroke"))) {
    return isPaint(element.getAttribute("fill")) ? [{ element, className: "pv-selected-head" }] : [];
  }
  const width = Number(element.getAttribute("stroke-width")) || DEFAULT_INK_WIDTH;
  element.style.setProperty("--pv-selected-width", String(width + 1));
  return [{ element, className: "pv-selected-line" }];
}

const isPaint = (paint: string | null | undefined) => !!paint && paint !== "none" && paint !== "transparent";

function graphicHoverPatch({ type, style: { stroke, lineWidth = 0 } }: GraphicItem) {
  if (type === "text") return { textBorderColor: SELECTION_COLOR, textBorderWidth: 1 };
  return isPaint(stroke) && lineWidth > 0 ? undefined : { stroke: "#ffffff", lineWidth: 1.25 };
}
