import { blankHiddenCategories, LABEL_GAP_PX, TICK_LINE_HEIGHT_EM } from "../../kernel/text/categoryLabels";
import { wrapWithEllipsis } from "../../kernel/text/ellipsis";
import { widestLineWidth } from "../../kernel/text/textMeasure";
import { textLines } from "../labels/labelGeometry";
import { axisLabelFontSize } from "./axisParts";
import type { RenderModel } from "./renderModel";

/** Names that run away from the plot leave it most of the chart, however long they are. */
const MOST_OF_CHART = 0.4;

/** The names that the category axis shows. */
export const categoryNames = ({ categories, spec }: RenderModel) =>
  blankHiddenCategories(categories, spec.axes?.x?.labels?.hidden);

/** How far the names reach away from the plot: to the side of lying bars, or turned under columns. */
export function categoryNameReach(model: RenderModel, direction: "width" | "height"): number {
  const fontSize = axisLabelFontSize(model.spec.axes?.x);
  return Math.min(widestLineWidth(categoryNames(model), fontSize), MOST_OF_CHART * model[direction]);
}

/** The lines of such a name, as many as the slot of its category has room for. */
export function categoryNameLines(
  model: RenderModel,
  name: string,
  direction: "width" | "height",
  slotPx: number,
): string[] {
  const fontSize = axisLabelFontSize(model.spec.axes?.x);
  const lines = textLines(name);
  const reachPx = MOST_OF_CHART * model[direction];
  if (widestLineWidth(lines, fontSize) <= reachPx) return lines;
  const lineCount = Math.floor((slotPx - LABEL_GAP_PX) / (fontSize * TICK_LINE_HEIGHT_EM));
  return wrapWithEllipsis(name, reachPx, fontSize, Math.max(1, lineCount), lineCount > 1);
}
