import { captionBlockHeight, footnoteBlockHeight } from "./captionLayout";
import { fixedPlotSize } from "./fixedPlotSize";
import type { LegendBlockLayout } from "./legendBlock";
import { fitLegendBlock } from "./legendFit";
import { isSideLegend, type LegendView, legendViews } from "./legendViews";
import { memoByRenderModel } from "./memoByModel";
import type { RenderModel } from "./renderModel";

export interface AttachedLegendLayout {
  view: LegendView;
  block: LegendBlockLayout;
  /** Room taken by earlier groups on the same side, which stand nearer to the chart's edge. */
  inset: number;
}

export type LegendSide = "top" | "bottom" | "left" | "right";

/** Keeps a legend beside the plot off grid lines and axis labels. */
const PLOT_GAP_PX = 10;
/** The most that legends take of a chart's width, and of the height that captions leave. */
const MOST_OF_WIDTH = 0.5;
const MOST_OF_HEIGHT = 0.4;

/** The groups around the plot with the room that those before them take. */
export const attachedLegendLayouts = memoByRenderModel((model): AttachedLegendLayout[] => {
  const taken: Record<string, number> = {};
  return legendViews(model).flatMap((view) => {
    if (view.detached) return [];
    const side = view.position[0];
    const inset = taken[side] ?? 0;
    const bandPx = (block: LegendBlockLayout) => bandSize(side, block);
    const mostPx = mostOfChart(model, view);
    const block = fitLegendBlock(model, view, mostPx - inset, bandPx);
    const end = inset + bandPx(block);
    // The names of hundreds of series can't be read anyway, and would leave no chart.
    if (end > 2 * mostPx) return [];
    taken[side] = end;
    return [{ view, block, inset }];
  });
});

/** A plot of fixed size loses nothing to legends. */
function mostOfChart(model: RenderModel, view: LegendView): number {
  const { spec, width, height } = model;
  if (fixedPlotSize(spec)?.[isSideLegend(view) ? "width" : "height"]) return Number.POSITIVE_INFINITY;
  if (isSideLegend(view)) return MOST_OF_WIDTH * width;
  return MOST_OF_HEIGHT * (height - captionBlockHeight(spec, width) - footnoteBlockHeight(spec, width));
}

/** Room that the legend groups on one side of the plot take. */
export function legendSideExtent(model: RenderModel, side: LegendSide): number {
  const layouts = attachedLegendLayouts(model).filter(({ view }) => view.position[0] === side[0]);
  const isBeside = side === "left" || side === "right";
  const gap = isBeside && layouts.length > 0 ? PLOT_GAP_PX : 0;
  return layouts.reduce((sum, { block }) => sum + bandSize(side[0], block), gap);
}

export const hasLegendOnSide = (model: RenderModel, side: LegendSide) =>
  attachedLegendLayouts(model).some(({ view }) => view.position[0] === side[0]);

function bandSize(side: string, block: LegendBlockLayout): number {
  if (side === "l" || side === "r") return Math.ceil(block.width + 10);
  return Math.ceil(block.height + (side === "t" ? 10 : 2));
}
