/*
 * Decides whether series names placed at the start or end stand beside the plot, and how much
 * width they take. Names are wrapped first; their line count then settles whether they fit the
 * height, and their widest line sets the room. Everything is worked out from the render model
 * without any scales, so the answers are there before a plot is known.
 */
import type { SeriesPlace } from "../../kernel/model/chartModel";
import { seriesLabelPlace, supportsSideSeriesLabels } from "../../kernel/model/seriesSettings";
import { widestLineWidth, wrapText } from "../../kernel/text/textMeasure";
import { DEFAULT_FONT_FAMILY, DEFAULT_FONT_SIZE, DEFAULT_FONT_WEIGHT } from "../textDefaults";
import { axisLabelFontSize, axisLabelsVisible } from "./axisParts";
import { aboveTitleRoom } from "./axisTitles";
import { captionBlockHeight, footnoteBlockHeight } from "./captionLayout";
import { memoByRenderModel } from "./memoByModel";
import type { RenderModel, RenderSeries } from "./renderModel";

/**
 * Shares of the chart's whole width and height that the names may take up; the two measures below
 * are multiples of the font size.
 */
const WIDTH_SHARE = 0.4;
const HEIGHT_SHARE = 0.85;
const LINE_HEIGHT_EM = 1.2;
const LABEL_GAP_EM = 0.35;

export interface LegendFont {
  fontFamily: string;
  fontSize: number;
  fontWeight: string;
}

/** The font of series names, in legends as well as beside the plot. */
export function legendFont({ spec }: RenderModel): LegendFont {
  const style = spec.legend?.label?.style;
  // Each property falls back on its own, so a style that sets just a size keeps the default family
  // and weight.
  return {
    fontFamily: style?.fontFamily ?? DEFAULT_FONT_FAMILY,
    fontSize: style?.fontSize ?? DEFAULT_FONT_SIZE,
    fontWeight: style?.fontWeight ?? DEFAULT_FONT_WEIGHT,
  };
}

export const legendFontSize = (model: RenderModel) => legendFont(model).fontSize;

export const renderSeriesPlace = (model: RenderModel, series: RenderSeries): SeriesPlace =>
  seriesLabelPlace(model.spec, series.id);

export const seriesAtPlace = (model: RenderModel, place: SeriesPlace): RenderSeries[] =>
  model.series.filter((series) => renderSeriesPlace(model, series) === place);

/** The lines of a series name that stands beside the plot. */
export function wrapSeriesLabel(model: RenderModel, text: string): string[] {
  const fontSize = legendFontSize(model);
  // At least four font sizes wide: with 12 px text in a chart of 100 px, names wrap at 48 px and
  // not at 40.
  return wrapText(text, Math.max(WIDTH_SHARE * model.width, 4 * fontSize), fontSize);
}

/**
 * Whether names placed "start" or "end" stand beside the plot. When they don't fit there, these series show
 * in the legend instead.
 */
export const showsSideSeriesLabels = memoByRenderModel((model) => {
  if (!supportsSideSeriesLabels(model.spec)) return false;
  // Both sides are judged together: one that is too tall sends the names of both to the legend.
  const sides = [seriesAtPlace(model, "start"), seriesAtPlace(model, "end")];
  if (sides.every((side) => side.length === 0)) return false;
  // Donuts skip the check of the height.
  return model.spec.type === "donut" || sides.every((side) => fitsHeight(model, side));
});

/** Room for the names on one side of the plot; 0 when none stand there. */
export function sideSeriesLabelWidth(model: RenderModel, place: "start" | "end"): number {
  // Asked first, because names that moved to the legend must not take width from the plot.
  if (!showsSideSeriesLabels(model)) return 0;
  const lines = seriesAtPlace(model, place).flatMap((series) => wrapSeriesLabel(model, series.name));
  const fontSize = legendFontSize(model);
  // One font size is added to the widest line as spacing.
  return lines.length === 0 ? 0 : Math.ceil(widestLineWidth(lines, fontSize) + fontSize);
}

function fitsHeight(model: RenderModel, side: readonly RenderSeries[]): boolean {
  if (side.length === 0) return true;
  const lineCount = side.reduce((sum, series) => sum + wrapSeriesLabel(model, series.name).length, 0);
  // Gaps stand between names and not between the lines of one: three names on four lines take 4 ×
  // 1.2 + 2 × 0.35 = 5.5 em, or 66 px at 12 px.
  const heightEm = lineCount * LINE_HEIGHT_EM + (side.length - 1) * LABEL_GAP_EM;
  const { spec, width, height } = model;
  const aroundPlotPx =
    captionBlockHeight(spec, width) +
    footnoteBlockHeight(spec, width) +
    aboveTitleRoom(model) +
    (axisLabelsVisible(spec.axes?.x) ? 3.5 * axisLabelFontSize(spec.axes?.x) : 0);
  // The stricter limit counts. In a chart 260 px high the names get at most 221 px, and less once
  // captions, title and axis labels need over 39 px.
  return heightEm * legendFontSize(model) <= Math.min(HEIGHT_SHARE * height, height - aroundPlotPx);
}
