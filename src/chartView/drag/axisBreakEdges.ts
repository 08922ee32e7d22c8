import { axisBreakExtent, axisBreakGeometry } from "../../chart/annotations/axisBreaks";
import type { LineSegment } from "../../chart/labels/labelGeometry";
import type { PlotRect } from "../../chart/layout/renderModel";
import { axisBreakEntries, axisBreakGapPx } from "../../kernel/values/axisBreakValues";
import type { ChartViewState } from "../chartViewState";

export interface AxisBreakDragGeometry {
  edges: [lo: AxisBreakEdge, hi: AxisBreakEdge];
  /** The broken axis runs across the page. */
  horizontal: boolean;
  /** The band of the break, px along the axis. */
  alongLo: number;
  alongHi: number;
  bandPx: number;
  /** Space kept free on each side of the cut. */
  stubPx: number;
  /** Negative where values grow against the pixels, as on a vertical axis. */
  valuePerAlongPx: number;
}

/** A line across the plot, with the place of its arrow. */
export interface AxisBreakEdge extends LineSegment {
  edge: "lo" | "hi";
  arrowX: number;
  arrowY: number;
}

/** Distance from the drawn cut to the edges that can be dragged. */
const EDGE_GAP_PX = 3;

export function axisBreakDragGeometry(
  { renderModel: model, scales }: ChartViewState,
  breakIndex: number,
): AxisBreakDragGeometry | undefined {
  if (!model || !scales) return undefined;
  const annotation = axisBreakEntries(model.spec)[breakIndex]?.annotation;
  const cut = axisBreakGeometry(model, scales).find((each) => each.breakIndex === breakIndex);
  const scale = annotation?.axis === "x" ? scales.xNumeric : scales.yLeft;
  if (!annotation || !cut || !scale) return undefined;
  const { isHorizontal, band, stubPx } = cut;
  const [firstValue, lastValue] = scale.domain();
  const [firstPx, lastPx] = scale.range();
  const drawn = axisBreakExtent(model, scales, breakIndex) ?? band;
  return {
    edges: [
      edgeAt("lo", Math.min(band.lo, drawn.lo - EDGE_GAP_PX), isHorizontal, scales.plot),
      edgeAt("hi", Math.max(band.hi, drawn.hi + EDGE_GAP_PX), isHorizontal, scales.plot),
    ],
    horizontal: isHorizontal,
    alongLo: band.lo,
    alongHi: band.hi,
    bandPx: axisBreakGapPx(annotation),
    stubPx,
    valuePerAlongPx: lastPx === firstPx ? 0 : (lastValue - firstValue) / (lastPx - firstPx),
  };
}

function edgeAt(edge: "lo" | "hi", along: number, isHorizontal: boolean, plot: PlotRect): AxisBreakEdge {
  const line = isHorizontal
    ? { x1: along, y1: plot.top, x2: along, y2: plot.bottom }
    : { x1: plot.left, y1: along, x2: plot.right, y2: along };
  return { edge, ...line, arrowX: (line.x1 + line.x2) / 2, arrowY: (line.y1 + line.y2) / 2 };
}
