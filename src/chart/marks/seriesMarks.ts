/*
 * Finds the place in the first or last column where the name of a series belongs. For bars,
 * columnRects rebuilds the segments of that one column according to the chart type. For lines, the
 * first or last drawn point inside the plot counts. Both are turned into marks of one form, with
 * the bars before the lines.
 */
import { clamp } from "../../base/clamp";
import type { Rect } from "../../base/rect";
import { stackOrderIndexes, stackSegments } from "../../kernel/values/stacks";
import { barGroupWidth, barRect } from "../layout/barGeometry";
import { mekkoColumns } from "../layout/mekkoColumns";
import type { ChartScales, RenderModel, RenderSeries } from "../layout/renderModel";
import { linePoints } from "./lines";
import { mekkoSegments } from "./mekko";
import { waterfallSteps } from "./waterfall";

/** The mark that a name belongs to, at the outer edge of the first or last column. */
export interface SeriesMark {
  series: RenderSeries;
  /**
   * Left edge of the bar on the start side and right edge on the end side; for a line the x of its
   * point.
   */
  edgeX: number;
  /**
   * In pixels, which grow downward, so top is never greater than bottom for a bar of normal
   * height. For a point the two are equal.
   */
  top: number;
  bottom: number;
  /**
   * Tells points of lines from segments of bars, as a point has no height that a name could stay
   * within.
   */
  isPoint: boolean;
  /** Decides between marks of the same height. */
  rank: number;
}

/** The marks of all series in the first or last column, or their first or last points. */
export function seriesMarks(model: RenderModel, scales: ChartScales, side: "start" | "end"): SeriesMark[] {
  const { categories, series } = model;
  // Without categories there is no first or last column to look at.
  if (categories.length === 0) return [];
  const column = columnRects(model, scales, side === "start" ? 0 : categories.length - 1);
  // Segments come from the foot upward, so the rank falls with height: of three, the lowest gets 3
  // and the topmost 1. Where centres coincide, the upper one thus sorts first.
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
    // Gaps and points outside the plot are skipped, so a line that ends early is marked at its
    // last visible point.
    const drawn = linePoints(model, scales, each).filter(
      ({ isDrawn, index }) => isDrawn && scales.xInPlot(index),
    );
    const point = drawn.at(side === "start" ? 0 : -1);
    if (!point) return [];
    // A value beyond the axis range would put the mark off the plot, so it's moved to the nearest
    // edge.
    const y = clamp(point.y, scales.plot.top, scales.plot.bottom);
    return [{ series: each, edgeX: point.x, top: y, bottom: y, isPoint: true, rank }];
  });
  return [...bars, ...lines];
}

interface SeriesRect extends Rect {
  series: RenderSeries;
}

/** The segments of one column from its foot upward. Series without a value have one of no height. */
function columnRects(model: RenderModel, scales: ChartScales, column: number): SeriesRect[] {
  const { table, spec, series } = model;
  // The row is noted before bars are filtered out, because the waterfall steps are looked up by
  // the index among all series.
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
        // A series without a segment in this column is left out, and so gets no mark.
        const segment = segments.get(each.id);
        const rect = segment && barBetween(segment.bottom, segment.top);
        return rect ? [{ ...rect, series: each }] : [];
      });
    }
    case "waterfall": {
      const { assistBySeries, mainBySeries } = waterfallSteps(model);
      return upward.flatMap(({ row, series: each }) => {
        // A step starts at its assist value and not at zero: a base of 30 and a main value of 20
        // give a bar from 30 to 50.
        const base = assistBySeries[row][column];
        const rect = barBetween(base, base + mainBySeries[row][column]);
        return rect ? [{ ...rect, series: each }] : [];
      });
    }
    case "mekko": {
      const { x, width } = mekkoColumns(model, scales)[column] ?? { x: Number.NaN, width: 0 };
      const segments = mekkoSegments(model, scales).filter(({ categoryIndex }) => categoryIndex === column);
      // Follows the top of the stack so far. With the bottom at 300 and a first segment 60 high, a
      // series without a segment gets a flat rect at 240, where its name can still stand.
      let foot = scales.plot.bottom;
      return upward.map(({ series: each }) => {
        const segment = segments.find((drawn) => drawn.series === each);
        const rect = segment ?? { x, width, y: foot, height: 0 };
        foot = rect.y;
        return { x: rect.x, y: rect.y, width: rect.width, height: rect.height, series: each };
      });
    }
    // Other chart types have no bar marks here, but their line series are still found by
    // seriesMarks.
    default:
      return [];
  }
}
