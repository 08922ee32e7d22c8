// The hints that stand beside a selected reference line or growth arrow.

import type { ChartViewState } from "../../chartView/chartViewState";
import { annotationAnchorPoints } from "../../chartView/drag/anchorPoints";
import { refLineDragInfo } from "../../chartView/drag/refLineDragInfo";
import { drawTooltip, type TooltipInput } from "../../chartView/overlay/tooltip";
import type { Anchor, Table } from "../../kernel/model/chartModel";
import { roundTo } from "../../kernel/model/numberFormat";
import { growthSpan, spannedNames } from "../../kernel/values/annotationValues";
import type { EditorCore } from "../core/editorCore";
import { focusedAnnotationIndex, onlySelected } from "../core/selectedParts";

const SOURCE_NAMES = { mean: "Arithmetic Mean", median: "Median" };

/** The chart has one tooltip, which handles and drags use too: only a tip of its own is taken away here. */
export function showAnnotationTips(core: EditorCore) {
  const { selection, gestures, stage } = core;
  let isShown = false;
  const draw = () => {
    const isAtRest = onlySelected(selection) && !gestures.isDragging && !selection.typing;
    const index = isAtRest ? focusedAnnotationIndex(selection) : undefined;
    const tip = index === undefined ? undefined : annotationTip(stage.chart.view, index);
    if (tip || isShown) drawTooltip(stage.chart.view.layers.focus, tip);
    isShown = tip !== undefined;
  };
  for (const event of ["selection", "painted", "gesture", "typing"] as const) core.on(event, draw);
}

/** The span is the one that the arrow's label is computed with. */
export function cagrSpanLines(table: Table, ends: Record<"from" | "to", Anchor>): string[] {
  const [from, to, names] = spannedNames(table, ends);
  const { periods, areYears } = growthSpan(from, to, names);
  const [begin, end] = [from, to].map((index) => names[index]?.trim() ?? "");
  const arePlainYears = [begin, end].every((name) => /^\d{4}$/.test(name));
  const prefix = arePlainYears ? "Year " : "";
  const unit = areYears ? "Year" : "Period";
  return [
    `Begin: ${prefix}${begin}`,
    `End: ${prefix}${end}`,
    `Time Span: ${roundTo(periods, 2)} ${unit}${periods === 1 ? "" : "s"}`,
  ];
}

function annotationTip(view: ChartViewState, index: number): TooltipInput | undefined {
  const model = view.renderModel;
  const annotation = model?.spec.annotations?.[index];
  if (annotation?.type === "refLine") return refLineTooltip(view, index, annotation.source);
  if (!model || annotation?.type !== "cagr") return undefined;
  const [from, to] = annotationAnchorPoints(view, index);
  return (
    to && {
      x: from.x,
      y: from.y,
      lines: cagrSpanLines(model.table, annotation),
    }
  );
}

/** On the line, a quarter of the way into the plot. */
function refLineTooltip(
  view: ChartViewState,
  index: number,
  source?: "mean" | "median",
): TooltipInput | undefined {
  const line = refLineDragInfo(view, index);
  if (!line) return undefined;
  const { left, top, right, bottom } = line.plot;
  const value = String(roundTo(line.value, 4));
  return {
    x: line.horizontal ? line.valuePx : left + (right - left) / 4,
    y: line.horizontal ? top + (bottom - top) / 4 : line.valuePx,
    lines: [source ? `${SOURCE_NAMES[source]} (${value})` : value, "(Arrow Keys)"],
  };
}
