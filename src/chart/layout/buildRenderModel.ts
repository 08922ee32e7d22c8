import { usualValueFormat } from "../../kernel/factory/chartDefaults";
import type { Cell, ChartSpec, ChartType, Table, TableSeries } from "../../kernel/model/chartModel";
import { DEFAULT_PALETTE, defaultSeriesColor, type Palette, seriesColor } from "../../kernel/model/palette";
import {
  hasLineSeries,
  hasSecondaryAxis,
  seriesAxisIndex,
  seriesShape,
} from "../../kernel/model/seriesSettings";
import { refLineValue } from "../../kernel/values/annotationValues";
import { isScatterLike, numberOrNaN } from "../../kernel/values/pointTable";
import { PAPER } from "../inks";
import { DEFAULT_FONT_SIZE, shrunkFontSize } from "../textDefaults";
import { spreadChartText } from "./chartText";
import { inkedSpec } from "./inkedSpec";
import type { RenderModel, RenderSeries, Viewport } from "./renderModel";
import { smallText, textScale } from "./smallText";
import { primaryValueAxis, secondaryValueAxis, usualTickRoomPx } from "./valueDomain";

export interface RenderOptions {
  /** Wrap width of the category labels at the last paint. */
  readonly wrapMaxWidthHint?: number;
  /** Length of the value axis, where it is known; else it is taken from the viewport. */
  readonly tickRoomPx?: number;
  /** The colour that the chart stands on; white when absent. */
  readonly ground?: string;
  /** Size of the texts around a squeezed plot, relative to their usual size; 1 when absent. */
  readonly textShare?: number;
}

const TURNING_TYPES: readonly ChartType[] = [
  "stackedBar",
  "stackedBar100",
  "clusteredBar",
  "waterfall",
  "line",
];

/** Makes a chart document ready for drawing in a viewport. Any data can be drawn: odd cells are left out. */
export function buildRenderModel(
  table: Table,
  storedSpec: ChartSpec,
  viewport: Viewport,
  palette: Palette = DEFAULT_PALETTE,
  { wrapMaxWidthHint, tickRoomPx, ground = PAPER, textShare = 1 }: RenderOptions = {},
): RenderModel {
  const share = textShare * textScale(storedSpec, viewport);
  const spec = inkedSpec(drawnSpec(table, storedSpec, share), ground);
  const roomPx = tickRoomPx ?? usualTickRoomPx(spec, viewport);
  const series = renderSeries(table, spec, palette);
  const primary = primaryValueAxis(table, spec, series, viewport, roomPx);
  const secondary =
    hasSecondaryAxis(table, spec) && hasLineSeries(table, spec)
      ? secondaryValueAxis(table, spec, series, roomPx, primary)
      : undefined;
  return {
    table,
    spec,
    width: viewport.width,
    height: viewport.height,
    categories: table.categories,
    series,
    palette,
    ground,
    yDomain: primary.domain,
    yTicks: primary.ticks,
    yRightDomain: secondary?.domain,
    yRightTicks: secondary?.ticks,
    wrapMaxWidthHint,
    smallFontSize: share === 1 ? undefined : shrunkFontSize(DEFAULT_FONT_SIZE, share),
  };
}

function renderSeries(table: Table, spec: ChartSpec, palette: Palette): RenderSeries[] {
  const series = table.series.map((each, i) => {
    const cells = table.values[i] ?? [];
    return {
      id: each.id,
      name: each.name,
      color: seriesColor(spec, table, each.id, palette) ?? defaultSeriesColor(spec, palette, i),
      shape: seriesShape(spec, each.id) ?? (spec.type === "scatter" ? "line" : "bar"),
      yAxis: seriesAxisIndex(table, spec, each.id),
      values: cells.map(numberOrNaN),
      ...(isScatterLike(spec.type) && pointFields(each, cells)),
    };
  });
  if (spec.type !== "bubble") return series;
  const sizes = fillMissingSizes(table.series.map((each, i) => bubbleSizes(each, table.values[i] ?? [])));
  return series.map((each, i) => ({ ...each, sizes: sizes[i] }));
}

function pointFields(series: TableSeries, cells: readonly Cell[]) {
  return {
    x: cells.map((_, i) => numberOrNaN(series.x?.[i])),
    pointLabels: cells.map((_, i) => series.pointLabels?.[i] ?? ""),
  };
}

function bubbleSizes(series: TableSeries, cells: readonly Cell[]): number[] {
  return cells.map((_, i) => numberOrNaN(series.sizes?.[i]));
}

/** A point without a size gets the mean one. */
function fillMissingSizes(sizes: readonly number[][]): number[][] {
  const known = sizes.flat().filter((size) => size > 0);
  if (known.length === 0) return [...sizes];
  const mean = known.reduce((sum, size) => sum + size, 0) / known.length;
  return sizes.map((row) => row.map((size) => (Number.isNaN(size) ? mean : size)));
}

function drawnSpec(table: Table, stored: ChartSpec, textShare: number): ChartSpec {
  const spec = withTotalFormat(table, withoutForeignSettings(stored));
  return followData(table, textShare === 1 ? spreadChartText(spec) : smallText(spec, textShare));
}

/**
 * Removes settings that the document kept from another chart type: agendas have no captions, as the slide has a title,
 * and only bars and lines can be turned to another side.
 */
function withoutForeignSettings(spec: ChartSpec): ChartSpec {
  if (spec.type === "agenda") return { ...spec, title: undefined, subtitle: undefined, footnote: undefined };
  return TURNING_TYPES.includes(spec.type) ? spec : { ...spec, orientation: undefined };
}

/** The documents of mekko charts store no format for values, as their segments print shares. */
function withTotalFormat(table: Table, spec: ChartSpec): ChartSpec {
  if (spec.type !== "mekko" || spec.formats?.total || spec.formats?.value) return spec;
  return { ...spec, formats: { ...spec.formats, total: usualValueFormat(table) } };
}

/** Moves reference lines that show the mean or median to its present value. */
function followData(table: Table, spec: ChartSpec): ChartSpec {
  if (!spec.annotations?.some((annotation) => annotation.type === "refLine" && annotation.source))
    return spec;
  const annotations = spec.annotations.map((annotation) =>
    annotation.type === "refLine" ? { ...annotation, y: refLineValue(table, spec, annotation) } : annotation,
  );
  return { ...spec, annotations };
}
