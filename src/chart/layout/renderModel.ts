import type { ScaleLinear } from "d3-scale";
import type { ChartSpec, Table } from "../../kernel/model/chartModel";

/** Size of the chart's SVG in px. */
export interface Viewport {
  readonly width: number;
  readonly height: number;
}

/** The plot area in the chart's SVG coordinates: right > left and bottom > top. */
export interface PlotRect {
  readonly left: number;
  readonly right: number;
  readonly top: number;
  readonly bottom: number;
}

/** Distances from the edges of the viewport to the plot, in px. */
export interface PlotInsets {
  readonly left: number;
  readonly right: number;
  readonly top: number;
  readonly bottom: number;
}

/** Low and high end of an axis in data units, low < high. */
export type ValueDomain = readonly [low: number, high: number];

/** What a value axis spans, and where its ticks stand. */
export interface ValueAxis {
  readonly domain: ValueDomain;
  /** Never empty. */
  readonly ticks: readonly number[];
}

/** 0 is the primary value axis, 1 the secondary one. */
export type ValueAxisIndex = 0 | 1;

export interface RenderSeries {
  readonly id: string;
  readonly name: string;
  /** CSS colour. */
  readonly color: string;
  readonly shape: "bar" | "line";
  readonly yAxis: ValueAxisIndex;
  /** One number per cell of the series' row; NaN for a cell that holds no number. */
  readonly values: readonly number[];
  /** Scatter and bubble charts only: x value and name of each point, as many as `values`. */
  readonly x?: readonly number[];
  readonly pointLabels?: readonly string[];
  /** Bubble charts only, as many as `values`. */
  readonly sizes?: readonly number[];
}

/** A chart document made ready for drawing. Painters read this, never the stored document. */
export interface RenderModel {
  readonly table: Table;
  /** The stored spec with chart-wide text defaults spread over every label, in inks that the ground allows. */
  readonly spec: ChartSpec;
  /** The viewport the axes were chosen for. */
  readonly width: number;
  readonly height: number;
  readonly categories: readonly string[];
  /** One per series of the table, in table order. */
  readonly series: readonly RenderSeries[];
  readonly palette: readonly string[];
  /** The colour that the chart stands on. */
  readonly ground: string;
  readonly yDomain: ValueDomain;
  /** Never empty. */
  readonly yTicks: readonly number[];
  /** Present only when the chart has a secondary value axis, as is `yRightTicks`. */
  readonly yRightDomain?: ValueDomain;
  readonly yRightTicks?: readonly number[];
  /** Wrap width of the category labels at the last paint; keeps them steady through small resizes. */
  readonly wrapMaxWidthHint?: number;
  /** The size that texts without one of their own were given, as the chart is small or crowded. */
  readonly smallFontSize?: number;
}

/** Converts (transformed) values to px. Returns NaN for a value without a position. */
export type ValueScale = ScaleLinear<number, number, number>;

/**
 * Where categories and values stand, in the chart's SVG coordinates. "x" is always the category axis (or
 * the x value axis of scatter and bubble charts) and "y" the value axis, in every orientation: for
 * horizontal charts x positions run down the page and y positions across it.
 */
export interface ChartScales {
  readonly plot: PlotRect;
  readonly orientation: "bottom" | "top" | "left" | "right";
  /** Centre of a category; fractional indexes lie between two centres. */
  readonly xCat: (index: number) => number;
  /** Category index at a pixel: fractional, or the nearest category when categories are numeric. */
  readonly xCatInvert: (px: number) => number;
  /** Pixels given to one category. */
  readonly xCatBandwidth: () => number;
  /** False only for a numeric category outside the shown x range. */
  readonly xInPlot: (index: number) => boolean;
  /** Takes transformed x values. Present for scatter and bubble charts and lines with numeric categories. */
  readonly xNumeric?: ValueScale;
  readonly xForward: (value: number) => number;
  readonly xInverse: (value: number) => number;
  /** Position of an x value; NaN when the chart has no numeric x axis. */
  readonly xToPixel: (value: number) => number;
  /** Scatter and bubble charts only. */
  readonly xTickStep?: number;
  readonly xTickDecimals: number;
  readonly xTickGrouping: boolean;
  /** Takes transformed values; `toPixel` takes plain ones. */
  readonly yLeft: ValueScale;
  /** Never transformed. Present only with a secondary value axis. */
  readonly yRight?: ValueScale;
  readonly yForward: (value: number) => number;
  readonly yInverse: (value: number) => number;
  /** Position of a value along the value axis. */
  readonly toPixel: (axis: ValueAxisIndex, value: number) => number;
}

/** The result of laying out a chart: everything that painters and overlays draw from. */
export interface ChartLayoutResult {
  readonly model: RenderModel;
  readonly scales: ChartScales;
  /** Differs from the one asked for when the plot has a fixed size. */
  readonly viewport: Viewport;
}
