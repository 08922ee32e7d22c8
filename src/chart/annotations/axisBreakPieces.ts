import { clamp } from "../../base/clamp";
import { cellNumber } from "../../kernel/model/chartModel";
import { stackExtent } from "../../kernel/values/stacks";
import { computeWaterfall } from "../../kernel/values/waterfall";
import { axisHasVisibleParts, axisTicksVisible, TICK_SIZE_PX } from "../layout/axisParts";
import { barGroupWidth, clusterBarCentre, clusterWidths } from "../layout/barGeometry";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import type { BreakBand, BrokenAxis, Stretch } from "./axisBreakBands";

/** How far a cut reaches beyond the sides of a bar and the axis line. */
const PAD_PX = 4;
/** Half the length of a cut through a line. */
const LINE_HALF_PX = 6;
/** Length of a cut at the edge of the plot. */
const PLOT_EDGE_PX = 18;

/** One place where a break is drawn; a stretch at right angles to the broken axis. */
export interface BreakPiece {
  /** Names the part that is cut: "axis", "bar:3", "line:S1:2", "plot-left" … */
  name: string;
  across: Stretch;
  /** Bars and lines are cut through; the axis and the plot's edges only show the break. */
  isMark: boolean;
}

/** A break cuts the axis and every bar that reaches into it and line that crosses it, or else the edges of the plot. */
export function breakPieces(model: RenderModel, scales: ChartScales, at: BreakBand): BreakPiece[] {
  const { axis } = at;
  const marks = [
    ...(axis.name === "y" ? barPieces(model, scales, at) : []),
    ...linePieces(model, scales, at),
  ];
  const pieces = [...axisPiece(axis), ...marks];
  return pieces.length > 0 ? pieces : plotEdgePieces(axis);
}

function axisPiece({ spec, line: { at, outward } }: BrokenAxis): BreakPiece[] {
  if (!axisHasVisibleParts(spec)) return [];
  const outer = at + outward * (PAD_PX + (axisTicksVisible(spec) ? TICK_SIZE_PX : 0));
  const inner = at - outward * PAD_PX;
  const across = { lo: Math.min(outer, inner), hi: Math.max(outer, inner) };
  return [{ name: "axis", across, isMark: false }];
}

function barPieces(model: RenderModel, scales: ChartScales, { annotation, axis }: BreakBand): BreakPiece[] {
  const { table, spec, categories } = model;
  const lo = Math.min(annotation.from, annotation.to);
  const hi = Math.max(annotation.from, annotation.to);
  const reachesIn = ([bottom, top]: readonly [number, number]) => bottom < hi && top > lo;
  const piece = (name: string, start: number, end: number): BreakPiece => {
    const width = Math.min(end - start + 2 * PAD_PX, axis.across.hi - axis.across.lo);
    const from = clamp(start - PAD_PX, axis.across.lo, axis.across.hi - width);
    return { name, across: { lo: from, hi: from + width }, isMark: true };
  };
  const columnPieces = (spanOf: (index: number) => readonly [number, number]) => {
    const half = barGroupWidth(model, scales) / 2;
    return categories.flatMap((_, i) => {
      const centre = scales.xCat(i);
      return reachesIn(spanOf(i)) ? [piece(`bar:${i}`, centre - half, centre + half)] : [];
    });
  };

  switch (spec.type) {
    case "stackedBar":
    case "stackedBar100":
      return columnPieces((i) => stackExtent(table, spec, i));
    case "waterfall": {
      const { bottom, top } = computeWaterfall(table, spec);
      return columnPieces((i) => [bottom[i], top[i]]);
    }
    case "clusteredBar": {
      const half = clusterWidths(model, scales).bar / 2;
      return categories.flatMap((_, i) =>
        runsOf(model.series, ({ shape }, row) => {
          const value = cellNumber(table.values[row]?.[i]);
          return shape === "bar" && reachesIn([Math.min(0, value), Math.max(0, value)]);
        }).map(([first, last]) =>
          piece(
            `bar:${i}:${first}`,
            clusterBarCentre(model, scales, first, i) - half,
            clusterBarCentre(model, scales, last, i) + half,
          ),
        ),
      );
    }
    default:
      return [];
  }
}

/** First and last index of each run of items that pass. */
function runsOf<Item>(
  items: readonly Item[],
  passes: (item: Item, index: number) => boolean,
): [first: number, last: number][] {
  const runs: [number, number][] = [];
  items.forEach((item, index) => {
    if (!passes(item, index)) return;
    const run = runs.at(-1);
    if (run?.[1] === index - 1) run[1] = index;
    else runs.push([index, index]);
  });
  return runs;
}

/** Lines on the second value axis pass a break of the first one unharmed. */
function linePieces(model: RenderModel, scales: ChartScales, { axis, band }: BreakBand): BreakPiece[] {
  const { spec, series } = model;
  if (spec.type === "scatter") return [];
  const centre = (band.lo + band.hi) / 2;
  return series.flatMap(({ id, shape, yAxis, values }) => {
    if (shape !== "line" || (axis.name === "y" && yAxis === 1)) return [];
    const points = values.flatMap((value, index) => {
      const [categoryPx, valuePx] = [scales.xCat(index), scales.toPixel(yAxis, value)];
      if (!Number.isFinite(categoryPx) || !Number.isFinite(valuePx) || !scales.xInPlot(index)) return [];
      return axis.name === "y"
        ? [{ index, along: valuePx, across: categoryPx }]
        : [{ index, along: categoryPx, across: valuePx }];
    });
    return points.slice(1).flatMap((end, position): BreakPiece[] => {
      const start = points[position];
      if (spec.lineGaps === "break" && end.index !== start.index + 1) return [];
      const share = (centre - start.along) / (end.along - start.along);
      if (!(share >= 0 && share <= 1)) return [];
      const at = start.across + share * (end.across - start.across);
      return [
        {
          name: `line:${id}:${start.index}`,
          across: { lo: at - LINE_HALF_PX, hi: at + LINE_HALF_PX },
          isMark: true,
        },
      ];
    });
  });
}

function plotEdgePieces({ across: { lo, hi } }: BrokenAxis): BreakPiece[] {
  const length = Math.min(PLOT_EDGE_PX, hi - lo);
  const start: BreakPiece = { name: "plot-left", across: { lo, hi: lo + length }, isMark: false };
  const end: BreakPiece = { name: "plot-right", across: { lo: hi - length, hi }, isMark: false };
  return hi - lo > 2 * PLOT_EDGE_PX ? [start, end] : [start];
}
