import type { SeriesPlace } from "../../kernel/model/chartModel";
import { widestLineWidth } from "../../kernel/text/textMeasure";
import { stackOrderIndexes, stackSegments } from "../../kernel/values/stacks";
import { type ChartLayer, ensureLayerGroup } from "../draw/layers";
import { ensurePart } from "../draw/svgElements";
import { setMultilineText } from "../draw/svgText";
import { joinByKey, setAttributes, transitionsRun } from "../draw/transitions";
import { GRAPHIC_ID_ATTRIBUTE, graphicId } from "../graphicId";
import type { LineSegment } from "../labels/labelGeometry";
import { memoByModel } from "../labels/memoByModel";
import { manualSegmentLabelBoxes } from "../labels/stackedSegments";
import { valueAxisBandPx } from "../layout/axisBands";
import { barGroupWidth, barRect } from "../layout/barGeometry";
import { mekkoColumns } from "../layout/mekkoColumns";
import type { ChartScales, RenderModel, RenderSeries } from "../layout/renderModel";
import {
  legendFont,
  legendFontSize,
  seriesAtPlace,
  showsSideSeriesLabels,
  wrapSeriesLabel,
} from "../layout/sideSeriesLabels";
import type { Rect } from "../rect";
import { hundredMarkerBottom } from "./hundredMarker";
import { linePoints } from "./lines";
import { mekkoSegments } from "./mekko";
import { waterfallSteps } from "./waterfall";

const GROUP_CLASS = "pv-series-labels";
const LEADER_LOOK = { stroke: "#7F7F7F", "stroke-width": 0.75, fill: "none" };
const LINE_HEIGHT_EM = 1.2;
/** Between names one below the other. */
const LABEL_GAP_EM = 0.35;
/** Between a name and its leader line. */
const LEADER_GAP_EM = 0.2;

type Side = Extract<SeriesPlace, "start" | "end">;

/** The name of a series beside the plot, next to its mark in the first or last column. */
export interface SeriesLabel {
  /** The series id. */
  key: string;
  lines: readonly string[];
  /** Edge of the text that is nearest to the plot, and its vertical centre. */
  x: number;
  y: number;
  anchor: "start" | "end";
  width: number;
  height: number;
  /** Drawn where the name had to leave its mark. */
  leader?: LineSegment;
}

export function paintSeriesLabels(overlays: ChartLayer, model: RenderModel, scales: ChartScales) {
  const labels = seriesLabels(model, scales);
  if (labels.length === 0) {
    overlays.select(`g.${GROUP_CLASS}`).remove();
    return;
  }
  const { fontFamily, fontSize, fontWeight } = legendFont(model);
  const color = model.spec.legend?.label?.style?.color ?? "#000";
  const animated = transitionsRun();
  joinByKey(ensureLayerGroup(overlays, GROUP_CLASS), "g.pv-series-label", labels, ({ key }) => ({
    [GRAPHIC_ID_ATTRIBUTE]: graphicId.seriesLabel(key),
  })).each(function ({ leader, lines, x, y, anchor }) {
    const d = leader && `M${leader.x1},${leader.y1}L${leader.x2},${leader.y2}`;
    setAttributes(ensurePart(this, "path", "pv-series-label-leader"), { d, ...LEADER_LOOK }, animated);
    const text = ensurePart(this, "text", "pv-series-label-text");
    const look = {
      "dominant-baseline": "middle",
      fill: color,
      "font-family": fontFamily,
      "font-size": fontSize,
      "font-weight": fontWeight,
    };
    setAttributes(text, { x, y, "text-anchor": anchor, ...look }, animated);
    setMultilineText(text, { text: lines.join("\n"), size: fontSize, x });
  });
}

/** Donuts name their slices themselves. */
export const seriesLabels = memoByModel((model, scales): SeriesLabel[] => {
  if (model.spec.type === "donut" || !showsSideSeriesLabels(model)) return [];
  return (["start", "end"] as const).flatMap((side) =>
    sideLabels(model, scales, side, seriesAtPlace(model, side)),
  );
});

/** The room that each name takes. */
export const seriesLabelRects = (model: RenderModel, scales: ChartScales): Rect[] =>
  seriesLabels(model, scales).map(({ x, y, anchor, width, height }) => ({
    x: anchor === "start" ? x : x - width,
    y: y - height / 2,
    width,
    height,
  }));

/** Where the name of one series would stand on either side, for dragging it there. */
export function seriesLabelSlots(model: RenderModel, scales: ChartScales, seriesId: string) {
  const dragged = model.series.filter(({ id }) => id === seriesId);
  return (["start", "end"] as const).flatMap((position) => {
    const others = seriesAtPlace(model, position).filter(({ id }) => id !== seriesId);
    const label = sideLabels(model, scales, position, [...others, ...dragged]).find(
      ({ key }) => key === seriesId,
    );
    return label ? [{ ...label, position }] : [];
  });
}

/** The mark that a name belongs to, at the outer edge of the first or last column. */
interface SeriesMark {
  series: RenderSeries;
  edgeX: number;
  top: number;
  bottom: number;
  isPoint: boolean;
  /** Decides between marks of the same height. */
  rank: number;
}

function sideLabels(
  model: RenderModel,
  scales: ChartScales,
  side: Side,
  series: readonly RenderSeries[],
): SeriesLabel[] {
  const marks = seriesMarks(model, scales, side).filter((mark) => series.includes(mark.series));
  if (marks.length === 0) return [];
  const fontSize = legendFontSize(model);
  const x = labelEdge(model, scales, side, marks);
  const blocks = marks
    .map((mark) => {
      const lines = wrapSeriesLabel(model, mark.series.name || mark.series.id);
      const height = lines.length * LINE_HEIGHT_EM * fontSize;
      return { mark, lines, height, wantedCentre: (mark.top + mark.bottom) / 2 };
    })
    .sort((a, b) => a.wantedCentre - b.wantedCentre || a.mark.rank - b.mark.rank);
  const top = Math.max(scales.plot.top, hundredMarkerBottom(model, scales, side) ?? 0);
  const centres = packVertically(blocks, LABEL_GAP_EM * fontSize, top, scales.plot.bottom);

  return blocks.map(({ mark, lines, height, wantedCentre }, index): SeriesLabel => {
    const y = centres[index];
    const hasLeft = mark.isPoint
      ? Math.abs(y - wantedCentre) > LINE_HEIGHT_EM * fontSize
      : y < mark.top || y > mark.bottom;
    const leaderStart = x + (side === "start" ? LEADER_GAP_EM : -LEADER_GAP_EM) * fontSize;
    const leaderEnd = Math.min(mark.bottom, Math.max(mark.top, y));
    return {
      key: mark.series.id,
      lines,
      x,
      y,
      anchor: side === "start" ? "end" : "start",
      width: widestLineWidth(lines, fontSize),
      height,
      leader: hasLeft ? { x1: leaderStart, y1: y, x2: mark.edgeX, y2: leaderEnd } : undefined,
    };
  });
}

/** Clear of the marks, of labels that the user put beside them, and of a value axis on the same side. */
function labelEdge(
  model: RenderModel,
  scales: ChartScales,
  side: Side,
  marks: readonly SeriesMark[],
): number {
  const gap = legendFontSize(model);
  const { plot } = scales;
  const edges = marks.map(({ edgeX }) => edgeX);
  const axisPx = valueAxisBandPx(model, side === "start" ? "y" : "y2");
  const labels = manualSegmentLabelBoxes(model, scales);
  if (side === "start") {
    const beside = Math.min(...edges, ...labels.map(({ x }) => x)) - gap;
    return axisPx > 0 ? Math.min(beside, plot.left - axisPx - gap) : beside;
  }
  const beside = Math.max(...edges, ...labels.map(({ x, width }) => x + width)) + gap;
  return axisPx > 0 ? Math.max(beside, plot.right + axisPx + gap) : beside;
}

function seriesMarks(model: RenderModel, scales: ChartScales, side: Side): SeriesMark[] {
  const { categories, series } = model;
  if (categories.length === 0) return [];
  const column = columnRects(model, scales, side === "start" ? 0 : categories.length - 1);
  const bars = column.map(
    ({ series: each, x, y, width, height }, position): SeriesMark => ({
      series: each,
      edgeX: side === "start" ? x : x + width,
      top: y,
      bottom: y + height,
      isPoint: false,
      rank: column.length - position,
    }),
  );
  const lines = series.flatMap((each, rank): SeriesMark[] => {
    if (each.shape !== "line") return [];
    const drawn = linePoints(model, scales, each).filter(({ isDrawn }) => isDrawn);
    const point = drawn.at(side === "start" ? 0 : -1);
    return point
      ? [{ series: each, edgeX: point.x, top: point.y, bottom: point.y, isPoint: true, rank }]
      : [];
  });
  return [...bars, ...lines];
}

interface SeriesRect extends Rect {
  series: RenderSeries;
}

/** The segments of one column from its foot upward. Series without a value have one of no height. */
function columnRects(model: RenderModel, scales: ChartScales, column: number): SeriesRect[] {
  const { table, spec, series } = model;
  const upward = stackOrderIndexes(spec, series.length)
    .map((row) => ({ row, series: series[row] }))
    .filter((each) => each.series.shape === "bar");
  const barBetween = (bottom: number, top: number) =>
    barRect(scales, 0, scales.xCat(column), barGroupWidth(model, scales), bottom, top);

  switch (spec.type) {
    case "stackedBar":
    case "stackedBar100": {
      const segments = new Map(stackSegments(table, spec, column).map((each) => [each.seriesId, each]));
      return upward.flatMap(({ series: each }) => {
        const segment = segments.get(each.id);
        const rect = segment && barBetween(segment.bottom, segment.top);
        return rect ? [{ ...rect, series: each }] : [];
      });
    }
    case "waterfall": {
      const { assistBySeries, mainBySeries } = waterfallSteps(model);
      return upward.flatMap(({ row, series: each }) => {
        const base = assistBySeries[row][column];
        const rect = barBetween(base, base + mainBySeries[row][column]);
        return rect ? [{ ...rect, series: each }] : [];
      });
    }
    case "mekko": {
      const { x, width } = mekkoColumns(model, scales)[column] ?? { x: Number.NaN, width: 0 };
      const segments = mekkoSegments(model, scales).filter(({ categoryIndex }) => categoryIndex === column);
      let foot = scales.plot.bottom;
      return upward.map(({ series: each }) => {
        const segment = segments.find((drawn) => drawn.series === each);
        const rect = segment ?? { x, width, y: foot, height: 0 };
        foot = rect.y;
        return { x: rect.x, y: rect.y, width: rect.width, height: rect.height, series: each };
      });
    }
    default:
      return [];
  }
}

interface Block {
  height: number;
  wantedCentre: number;
}

interface Cluster {
  first: number;
  height: number;
  /** Sum over the members of where each would have the cluster's top. */
  wantedTops: number;
  count: number;
  top: number;
}

/**
 * Centres of blocks that keep a gap and stand as near as possible to where each wants to be; the blocks come in
 * the order of their wishes. What is higher than the room starts at its top.
 */
export function packVertically(
  blocks: readonly Block[],
  gap: number,
  minTop: number,
  maxBottom: number,
): number[] {
  const clusters: Cluster[] = [];
  const offsets = blocks.map(({ height }) => height / 2);
  const settle = (cluster: Cluster) => {
    const wanted = cluster.wantedTops / cluster.count;
    cluster.top = Math.max(minTop, Math.min(wanted, maxBottom - cluster.height));
  };
  blocks.forEach(({ height, wantedCentre }, index) => {
    let cluster = { first: index, height, wantedTops: wantedCentre - height / 2, count: 1, top: 0 };
    settle(cluster);
    for (let above = clusters.at(-1); above; above = clusters.at(-1)) {
      if (above.top + above.height + gap <= cluster.top) break;
      clusters.pop();
      const shift = above.height + gap;
      for (let i = cluster.first; i <= index; i++) offsets[i] += shift;
      cluster = {
        first: above.first,
        height: shift + cluster.height,
        wantedTops: above.wantedTops + cluster.wantedTops - cluster.count * shift,
        count: above.count + cluster.count,
        top: 0,
      };
      settle(cluster);
    }
    clusters.push(cluster);
  });
  return clusters.flatMap(({ first, count, top }) =>
    offsets.slice(first, first + count).map((offset) => top + offset),
  );
}
