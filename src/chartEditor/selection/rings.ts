// The rings and boxes of the selection and the hover, as plain records. Nothing here draws.

import { rectCentre, unionRect } from "../../base/rect";
import { type GraphicId, parseGraphicId } from "../../chart/graphicId";
import type { D3ChartAdapter } from "../../chartView/chartView";
import type { GraphicContext } from "../../chartView/chartViewState";
import { localRects, uprightLegendBox } from "../../chartView/graphicGeometry";
import type { HoverRing, Ring, SelectionRing } from "../../chartView/overlay/rings";
import type { RingGrips } from "../../chartView/overlay/textBoxRing";
import type { EditorCore, SelectedPart } from "../core/editorCore";
import { isSelected } from "../core/selectedParts";
import type { FocusBox } from "./focusOverlay";
import { annotationMemberSplit, isAxisTick, isLegendGroup, isShape, isTextLabel } from "./focusTargets";

type Shown = Pick<EditorCore, "selection" | "stage">;

export type GripsOf = (part: SelectedPart) => RingGrips;

export function selectionRings(core: Shown, gripsOf: GripsOf): SelectionRing[] {
  const { focused, typing } = core.selection;
  // A part being typed in is skipped, as is one without a ring of its own, so the result can be
  // shorter than the selection.
  return focused.flatMap((part) =>
    part.id === typing?.id ? [] : (selectionRing(core, part, gripsOf) ?? []),
  );
}

/** Axis lines, grids and the heads of a Harvey grid have a box in place of a ring. */
export function focusBoxes({ selection, stage }: Shown): FocusBox[] {
  const { view } = stage.chart;
  return selection.focused.flatMap(({ id, context }) => {
    const box = hasFocusBox(context) && unionRect(localRects(view, stage.chart.findGraphicElements(id)));
    // getScreenCTM gives null for an SVG that is not rendered; its parts then get no box.
    const toClient = box && view.svg.getScreenCTM();
    if (!toClient) return [];
    // Only the centre goes through the matrix. Width and height are just scaled, because the
    // rotation is handed on separately, and corners sent through a turned matrix would already
    // contain it.
    const { x, y } = DOMPoint.fromPoint(rectCentre(box)).matrixTransform(toClient);
    // An axis line may have no height: 200 by 0 at scale 1.5 becomes 300 by 1, and a centre at
    // 400, 300 then puts its left at 250 and its top at 299.5.
    const [width, height] = [box.width, box.height].map((length) => Math.max(1, length * stage.scale));
    return [
      {
        left: x - width / 2,
        top: y - height / 2,
        width,
        height,
        kind: "axis",
        rotation: stage.box.getRotation(),
      },
    ];
  });
}

/** A frame around the legend that is pointed at, and a ring around the part itself. */
export function hoverRings({ selection, stage: { chart } }: Shown): HoverRing[] {
  const { hoveredId: id, parts, typing } = selection;
  const context = id === undefined ? undefined : parts.get(id)?.context;
  // A hovered id may have left the chart, so its context is checked too. A selected part shows its
  // selection in place of a hover ring.
  if (id === undefined || !context || id === typing?.id || isSelected(selection, id)) return [];
  // Pointing at an entry also finds the legend around it, so one hover can give both a frame and a
  // ring. The frame is left out while the legend itself is selected.
  const legendId = isLegendGroup(context) ? id : legendHolding(chart, id);
  const frame = legendId !== undefined && !isSelected(selection, legendId) && ringBox(chart, legendId);
  const ring = hasHoverRing(context) && ringOf(chart, id, context);
  return [
    ...(frame ? [{ ...frame, frame: true }] : []),
    ...(ring ? [{ ...ring, moveCross: parseGraphicId(id)?.kind === "valueLabel" }] : []),
  ];
}

export function rangePreviewRings({ stage }: Shown, range: readonly SelectedPart[]): Ring[] {
  // The condition may yield false and ringOf undefined; the empty array lets flatMap drop both.
  return range.flatMap(
    ({ id, context }) => (hasHoverRing(context) && ringOf(stage.chart, id, context)) || [],
  );
}

export const hasHoverRing = (context: GraphicContext) =>
  isShape(context) || isTextLabel(context) || isAxisTick(context);

/**
 * Keeps ring and box apart: selectionRing refuses what focusBoxes accepts.
 */
const hasFocusBox = (context: GraphicContext) => context.selectionCategory === "axis" && !isAxisTick(context);

function selectionRing(core: Shown, part: SelectedPart, gripsOf: GripsOf): SelectionRing | undefined {
  const { id, context } = part;
  if (context.selectionCategory === "annotation") return annotationRing(core, part);
  const ring = hasFocusBox(context) ? undefined : ringOf(core.stage.chart, id, context);
  // Only text boxes carry grips; the ring of a shape is returned as it is.
  if (!ring?.textBox) return ring;
  const grips = gripsOf(part);
  const kind = parseGraphicId(id)?.kind;
  const isMovable = kind === "valueLabel" || kind === "seriesLabel" || kind === "sliceName";
  // moveCross comes after the spread grips, so the value worked out here is the one that holds.
  return { ...ring, ...grips, moveCross: isMovable || grips.onMove !== undefined };
}

/** Around its label, or else along its lines. A break shows by the colour of its cut. */
function annotationRing(
  { selection, stage: { chart } }: Shown,
  { id, context }: SelectedPart,
): Ring | undefined {
  if (context.type === "AxisBreakAnno") return undefined;
  const { labelIds, inkIds } = annotationMemberSplit(selection, id, context);
  const label = boxAround(chart, labelIds);
  if (label) return { rect: label };
  const rect = boxAround(chart, inkIds);
  // The rect spans all the lines, but the outline is taken from the first of them that has one.
  return rect && { rect, outline: inkIds.map(chart.inkOutlineForId).find((outline) => outline) };
}

function ringOf(chart: D3ChartAdapter, id: GraphicId, context: GraphicContext): Ring | undefined {
  const box = ringBox(chart, id);
  if (!box) return undefined;
  if (!isShape(context)) return { ...box, textBox: true };
  const part = parseGraphicId(id);
  const isSlice = part?.kind === "mark" && part.mark === "pie";
  return { ...box, outline: isSlice ? chart.outlinePathForId(id) : chart.inkOutlineForId(id) };
}

export function ringBox(chart: D3ChartAdapter, id: GraphicId): Pick<Ring, "rect" | "transform"> | undefined {
  const upright = uprightLegendBox(chart.view, id);
  if (upright) return upright;
  const rect = boxAround(chart, [id]);
  return rect && { rect };
}

/**
 * localRectsForId is passed detached from the chart and called with an index as its second
 * argument, so it must not depend on being called through the chart or give that argument a
 * meaning.
 */
const boxAround = (chart: D3ChartAdapter, ids: readonly GraphicId[]) =>
  unionRect(ids.flatMap(chart.localRectsForId));

/** The legend that an entry is drawn in. */
function legendHolding(chart: D3ChartAdapter, id: GraphicId): GraphicId | undefined {
  if (parseGraphicId(id)?.kind !== "legendEntry") return undefined;
  // The first element of the entry leads up to the legend group around it; with no element, null
  // is looked up.
  return chart.graphicIdFromTarget(chart.findGraphicElements(id)[0]?.closest(".pv-legend-group") ?? null);
}
