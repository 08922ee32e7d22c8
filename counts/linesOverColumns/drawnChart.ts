// A drawn chart as people see it, in px of the screen.
import { drawnMarks } from "../../gallery/sweep/drawnMarks";
import { type DrawnLine, type DrawnText, drawnTexts } from "../../gallery/sweep/drawnTexts";
import type { Point } from "../../src/base/rect";
import { graphicId } from "../../src/chart/graphicId";
import type { D3ChartAdapter } from "../../src/chartView/chartView";
import { annotationAnchorPoints } from "../../src/chartView/drag/anchorPoints";
import type { ChartElement } from "../../src/deck/model/schemas";
import { seriesAxisIndex, seriesShape } from "../../src/kernel/model/seriesSettings";

/** The end of a column, or a point of a line, with the figure that says how high it is. */
export interface Mark extends Point {
  category: string;
  figure?: DrawnLine;
  /** The next point of the same line. */
  next?: Point;
}

export interface Column extends Mark {
  /** Those of lines over or in it. */
  points: Mark[];
}

export interface DrawnChart {
  categories: readonly string[];
  texts: DrawnText[];
  columns: Column[];
  points: Mark[];
  /** The ends of arrows. */
  tips: (Mark & { type: string; isOnLine: boolean })[];
}

export function drawnChart({ table, spec }: ChartElement, chart: D3ChartAdapter): DrawnChart {
  const { categories, series, values } = table;
  const { svg } = chart.view;
  const texts = drawnTexts(svg);
  const figureOf = (id: string) => texts.find((text) => text.id === id)?.lines[0];
  const markAt = ({ x, y }: Point, index: number) => {
    const place = new DOMPoint(x, y).matrixTransform(svg.getScreenCTM()!);
    return { category: categories[index], x: place.x, y: place.y };
  };
  const lines = series.filter(({ id }) => seriesShape(spec, id) === "line");

  const { xCat, toPixel } = chart.getScales()!;
  const points = lines.flatMap((line) => {
    const row = values[series.indexOf(line)].map(Number);
    const axis = seriesAxisIndex(table, spec, line.id);
    const marks = row.map((value, i) => markAt({ x: xCat(i), y: toPixel(axis, value) }, i));
    return marks.map((mark, i) => ({
      ...mark,
      figure: figureOf(graphicId.pointLabel(line.id, i)),
      next: marks[i + 1],
    }));
  });

  const bars = drawnMarks(svg, undefined);
  const columns = categories.flatMap((category, i) => {
    const ends = series.flatMap(({ id }) => {
      const bar = bars.find((each) => each.id === graphicId.mark("bar", id, i));
      if (!bar) return [];
      const x = (bar.minX + bar.maxX) / 2;
      // In clusters, a point may stand between the columns.
      const own = points.filter((point) => point.category === category && Math.abs(point.x - x) < 12);
      return [{ category, x, y: bar.minY, figure: figureOf(graphicId.segmentLabel(id, i)), points: own }];
    });
    if (spec.type === "clusteredBar") return ends;
    const y = Math.min(...ends.map((end) => end.y));
    return [{ ...ends[0], y, figure: figureOf(graphicId.totalLabel(i)) }];
  });

  const tips = (spec.annotations ?? []).flatMap((annotation, index) => {
    if (annotation.type !== "delta" && annotation.type !== "cagr") return [];
    return annotationAnchorPoints(chart.view, index).map(({ end, ...point }) => ({
      ...markAt(point, annotation[end].categoryIndex),
      type: annotation.type,
      isOnLine: lines.some(({ id }) => id === annotation[end].seriesId),
    }));
  });
  return { categories, texts, columns, points, tips };
}
