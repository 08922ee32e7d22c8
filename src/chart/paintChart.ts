// Draws a chart as SVG. `layout/fitLayout.ts` makes a `RenderModel` and `ChartScales` of its document; everything in
// this folder works from these two, in px from the top left of the chart. Pure functions (`waterfallBars`,
// `segmentLabels`) compute records, which drags and collision checks read too. Painters join the records to elements,
// and mark each part that can be selected with its `graphicId`.
// A new chart type needs its painter in `PAINTERS` and the classes of its marks in `marks/markGroups.ts`.

import { type ChartSpec, type ChartType, takesAnnotations } from "../kernel/model/chartModel";
import { measuringFor } from "../kernel/text/textMeasure";
import { paintAgenda } from "./agenda/paintAgenda";
import { clearAnnotations, paintAnnotations } from "./annotations/paintAnnotations";
import { cancelCustomChart, renderCustomChart } from "./custom/renderCustomChart";
import { drawAxes } from "./draw/axes";
import { drawCaptions } from "./draw/captions";
import { drawDataLabels } from "./draw/dataLabels";
import type { ChartLayer, ChartLayers } from "./draw/layers";
import { drawDetachedLegends, drawLegends } from "./draw/legend";
import { paintGanttLabels } from "./gantt/ganttLabels";
import { paintGantt } from "./gantt/paintGantt";
import type { CaptionFrame } from "./layout/captionLayout";
import type { ChartScales, RenderModel } from "./layout/renderModel";
import { paintClusteredBars, paintStackedBars } from "./marks/bars";
import { paintDonut } from "./marks/donut";
import { paintHundredMarker } from "./marks/hundredMarker";
import { paintLines } from "./marks/lines";
import { clearOtherMarks, type MarkFamily } from "./marks/markGroups";
import { paintMekko } from "./marks/mekko";
import { drawMekkoCategoryLabels } from "./marks/mekkoCategories";
import { paintHarveyBalls } from "./marks/paintHarveyBalls";
import { paintBubbles, paintScatter } from "./marks/scatter";
import { paintSeriesLabels } from "./marks/seriesLabels";
import { paintWaterfall } from "./marks/waterfall";

/** Brings its marks up to date in the marks layer, and removes them when the chart has none of its kind. */
type MarkPainter = (marks: ChartLayer, model: RenderModel, scales: ChartScales) => void;

interface TypePainters {
  /** Marks that stay when the chart is drawn again; those of other chart types are cleared first. */
  keeps: readonly MarkFamily[];
  /** In painting order. */
  painters: readonly MarkPainter[];
}

/** Who draws the marks of each chart type. */
const PAINTERS: Partial<Record<ChartType, TypePainters>> = {
  waterfall: { keeps: ["waterfall"], painters: [paintWaterfall] },
  mekko: { keeps: ["mekko"], painters: [paintMekko] },
  gantt: { keeps: ["gantt"], painters: [paintGantt] },
  agenda: { keeps: ["agenda"], painters: [paintAgenda] },
  scatter: { keeps: ["scatter"], painters: [paintScatter] },
  bubble: { keeps: ["bubble"], painters: [paintBubbles] },
  donut: { keeps: ["donut"], painters: [paintDonut] },
  harveyBall: { keeps: ["harveyBall"], painters: [paintHarveyBalls] },
};

/** All other types: bar charts, in which single series may be lines, and line charts. */
const BAR_AND_LINE_PAINTERS: TypePainters = {
  keeps: ["bars", "lines"],
  painters: [paintClusteredBars, paintStackedBars, paintLines],
};

/**
 * Draws a laid out chart, or updates the drawing: the layers may hold any former chart. Later painters draw on top.
 * All charts are drawn when this returns, except custom ones: `onCustomDrawn` is called when such a drawing is
 * finished, unless a later paint has replaced it. Whoever moves the captions afterwards passes their last `captionFrame`:
 * they mostly stay there.
 */
export function paintChart(
  layers: ChartLayers,
  model: RenderModel,
  scales: ChartScales,
  onCustomDrawn?: () => void,
  captionFrame?: CaptionFrame,
) {
  measuringFor(model.spec.text?.family, () => {
    if (model.spec.type === "custom") paintCustomChart(layers, model, onCustomDrawn);
    else paintChartParts(layers, model, scales, captionFrame);
  });
}

function paintChartParts(
  layers: ChartLayers,
  model: RenderModel,
  scales: ChartScales,
  captionFrame?: CaptionFrame,
) {
  const { grid, marks, axes, overlays, legends } = layers;
  if (hasAxes(model.spec)) drawAxes(grid, axes, model, scales);
  else clearLayers(grid, axes);
  paintMarks(marks, model, scales);
  if (takesAnnotations(model.spec)) paintAnnotations(layers, model, scales);
  else clearAnnotations(layers);
  drawLegends(overlays, model, scales);
  drawDetachedLegends(legends, model);
  paintSeriesLabels(overlays, model, scales);
  paintHundredMarker(overlays, model, scales);
  drawCaptions(overlays, model, captionFrame);
  drawDataLabels(overlays, model, scales);
  drawMekkoCategoryLabels(overlays, model, scales);
  paintGanttLabels(overlays, model);
}

/** A custom chart brings its own axes, legends and labels. */
function paintCustomChart(
  { grid, marks, axes, axisBreaks, overlays }: ChartLayers,
  model: RenderModel,
  onDrawn?: () => void,
) {
  clearLayers(grid, axes, axisBreaks, overlays);
  clearOtherMarks(marks, ["custom"]);
  renderCustomChart(marks, model, onDrawn);
  drawCaptions(overlays, model);
}

function paintMarks(marks: ChartLayer, model: RenderModel, scales: ChartScales) {
  const { keeps, painters } = PAINTERS[model.spec.type] ?? BAR_AND_LINE_PAINTERS;
  clearOtherMarks(marks, keeps);
  cancelCustomChart(marks);
  for (const paint of painters) paint(marks, model, scales);
}

function clearLayers(...layers: ChartLayer[]) {
  for (const layer of layers) layer.selectChildren().remove();
}

const hasAxes = ({ type }: ChartSpec) => !["donut", "harveyBall", "gantt", "agenda"].includes(type);
