import { blankHiddenCategories, LABEL_GAP_PX, TICK_LINE_HEIGHT_EM } from "../../kernel/text/categoryLabels";
import { wrapWithEllipsis } from "../../kernel/text/ellipsis";
import { widestLineWidth } from "../../kernel/text/textMeasure";
import { textLines } from "../labels/labelGeometry";
import { axisLabelFontSize } from "./axisParts";
import { legendSideExtent } from "./legendLayout";
import type { RenderModel } from "./renderModel";

/** Names that run away from the plot leave it most of what legends leave, however long they are. */
const MOST_OF_ROOM = 0.4;

const SIDES = { width: ["left", "right"], height: ["top", "bottom"] } as const;

function longestNamePx(model: RenderModel, direction: "width" | "height"): number {
  const [before, behind] = SIDES[direction];
  const roomPx = model[direction] - legendSideExtent(model, before) - legendSideExtent(model, behind);
  return MOST_OF_ROOM * roomPx;
}

/** The names that the category axis shows. */
export const categoryNames = ({ categories, spec }: RenderModel) =>
  blankHiddenCategories(categories, spec.axes?.x?.labels?.hidden);

/** How far the names reach away from the plot: to the side of lying bars, or turned under columns. */
export function categoryNameReach(model: RenderModel, direction: "width" | "height"): number {
  const fontSize = axisLabelFontSize(model.spec.axes?.x);
  return Math.min(widestLineWidth(categoryNames(model), fontSize), longestNamePx(model, direction));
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
  const reachPx = longestNamePx(model, direction);
  if (widestLineWidth(lines, fontSize) <= reachPx) return lines;
  const lineCount = Math.floor((slotPx - LABEL_GAP_PX) / (fontSize * TICK_LINE_HEIGHT_EM));
  return wrapWithEllipsis(name, reachPx, fontSize, Math.max(1, lineCount), lineCount > 1);
}
