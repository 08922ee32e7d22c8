// The annotations that the placement tools make of the points that the user clicked.
import type { AxisBreakClick } from "../../chartView/axisConversion";
import type { GraphicContext } from "../../chartView/chartViewState";
import { DEFAULT_MUTED_COLOR, withAnnotationDefaults } from "../../kernel/factory/annotationDefaults";
import type { Anchor, Annotation, AxisBreakAnno, ChartModel, Table } from "../../kernel/model/chartModel";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { isOnLine } from "../../kernel/values/anchorValues";
import {
  AXIS_BREAK_MARGIN_PX,
  axisBreakAround,
  axisBreakCandidates,
  axisBreakInBar,
  isInsideAxisBreak,
} from "../../kernel/values/axisBreakValues";
import { isBarType } from "./chartTypes";
import type { AnchoredTool } from "./placementTools";

export interface BarExtent {
  bottom: number;
  top: number;
}

export interface AxisBreakRequest {
  /** Absent where the click can't be read: the break then takes the widest gap in the data. */
  click: AxisBreakClick | undefined;
  /** The bar that the break should cut. */
  bar?: BarExtent;
  /** The room that a break of the value axis needs beside its cut, as it would be drawn. */
  stubPxOf?: (from: number, to: number) => number | undefined;
}

type BreakRange = Pick<AxisBreakAnno, "from" | "to">;

const AXIS_BREAK_LINE = { color: "#222", width: 1 } as const;

/** The data point that a drawn part shows. */
export function anchorFromContext(context: GraphicContext | undefined, table: Table): Anchor | undefined {
  if (context?.categoryIndex === undefined) return undefined;
  const { categoryIndex, seriesIndex, property } = context;
  const series =
    table.series[seriesIndex ?? -1] ??
    table.series.find(({ id }) => typeof property === "string" && property.startsWith(`${id}:`));
  return withoutUnset<Anchor>({ categoryIndex, at: "top", seriesId: series?.id });
}

/** The two ends of an annotation of which the user gave only one; the earlier category comes first. */
export function spanFromAnchor(
  tool: Exclude<AnchoredTool, "connector">,
  anchor: Anchor,
  categoryCount: number,
): [Anchor, Anchor] | undefined {
  const index = anchor.categoryIndex;
  const last = categoryCount - 1;
  if (last < 1 || index < 0 || index > last) return undefined;
  const [before, after] = tool === "cagr" ? [0, last] : [index - 1, index + 1];
  const categoryIndex = index === last ? before : after;
  const other: Anchor = tool === "level" ? { categoryIndex, at: "top" } : { ...anchor, categoryIndex };
  return index === last ? [other, anchor] : [anchor, other];
}

export function anchoredAnnotation(
  tool: AnchoredTool,
  from: Anchor,
  to: Anchor,
  model: ChartModel,
): Annotation {
  const { spec, table } = model;
  if (tool === "connector") {
    const line = { color: DEFAULT_MUTED_COLOR, width: 1, dash: [4, 3] };
    return { type: tool, from: connectorEnd(from, to, model), to: connectorEnd(to, from, model), line };
  }
  const isGrowth = tool !== "level";
  const measuresTotals = isGrowth && (spec.type === "stackedBar" || spec.type === "stackedBar100");
  const measuresBars = isGrowth && spec.type === "clusteredBar";
  const end = (anchor: Anchor, other: Anchor): Anchor => {
    if (measuresTotals && !isOnLine(spec, anchor)) return stackTotalAnchor(anchor);
    return measuresBars ? { seriesId: other.seriesId ?? table.series[0]?.id, ...anchor } : { ...anchor };
  };
  return withAnnotationDefaults<Annotation>({ type: tool, from: end(from, to), to: end(to, from) }, spec);
}

/** Nothing where there is no room for a break. */
export function proposeAxisBreak(
  { spec, table }: ChartModel,
  { click, bar, stubPxOf }: AxisBreakRequest,
): AxisBreakAnno | undefined {
  const axis = click?.axis ?? "y";
  if (click && isInsideAxisBreak(spec, axis, click.value)) return undefined;
  const stops = axisBreakCandidates(spec, table, axis) ?? [];
  const propose = (stubPx: number): BreakRange | undefined => {
    if (!click) return largestGapBreak(stops);
    const { value, unitsPerPx, spanPx } = click;
    const inBar = axis === "y" && bar ? axisBreakInBar(stops, bar, unitsPerPx, spanPx, stubPx) : undefined;
    return inBar ?? axisBreakAround(stops, value, unitsPerPx, stubPx);
  };
  const first = propose(click?.stubPx ?? AXIS_BREAK_MARGIN_PX) ?? propose(AXIS_BREAK_MARGIN_PX);
  if (!first) return undefined;
  const drawnStubPx = axis === "y" ? stubPxOf?.(first.from, first.to) : undefined;
  const { from, to } = (drawnStubPx === undefined ? undefined : propose(drawnStubPx)) ?? first;
  return { type: "axisBreak", from, to, line: { ...AXIS_BREAK_LINE }, ...(axis === "x" && { axis }) };
}

function stackTotalAnchor({ seriesId: _, ...anchor }: Anchor): Anchor {
  return anchor;
}

/** Between bars, a connector runs from the corner that faces its other end. */
function connectorEnd(anchor: Anchor, other: Anchor, { spec, table }: ChartModel): Anchor {
  const end: Anchor = { ...anchor, at: anchor.at ?? "top" };
  if (table.series.length === 1) end.seriesId ??= table.series[0].id;
  if (isBarType(spec) && anchor.categoryIndex !== other.categoryIndex) {
    end.corner = anchor.categoryIndex < other.categoryIndex ? "topRight" : "topLeft";
  }
  return end;
}

function largestGapBreak(stops: readonly number[]): BreakRange | undefined {
  let widest = { low: 0, gap: 0 };
  for (let i = 1; i < stops.length; i++) {
    const gap = stops[i] - stops[i - 1];
    if (gap > widest.gap) widest = { low: stops[i - 1], gap };
  }
  const { low, gap } = widest;
  return gap > 0 ? { from: low + gap * 0.05, to: low + gap - gap * 0.05 } : undefined;
}
