// Lines and outlines as they are drawn. One that is stored as null shows with no width.
import { DEFAULT_SEPARATORS } from "../../chart/agenda/agendaPlan";
import { AXIS_BREAK_COLOR } from "../../chart/annotations/drawAxisBreaks";
import { defaultTrendlineStyle } from "../../chart/annotations/trendlines";
import { THIN_RULE } from "../../chart/gantt/ganttScene";
import { barOutline } from "../../chart/gantt/paintGanttBars";
import { DATE_LINE } from "../../chart/gantt/paintGanttRanges";
import { FINE_SEPARATOR_DASH } from "../../chart/gantt/paintGanttTimeline";
import { GRID_COLOR, PAPER } from "../../chart/inks";
import { edgeOutline } from "../../chart/marks/markPaint";
import {
  ANNOTATION_STROKE_WIDTHS,
  type ChartSpec,
  LINE_SERIES_WIDTH,
  type LineStyle,
  lineStroke,
  pointKeySeriesId,
} from "../../kernel/model/chartModel";
import { seriesShape } from "../../kernel/model/seriesSettings";
import { visibleGanttScaleKinds } from "../../models/gantt/ganttScales";
import { type DisplayRule, ganttInk, type ShownChart, shownAxis, shownSeriesColor } from "./displayRule";

/**
 * The piece of the path that stands at `*` reaches the rule as a string, so rules that look into
 * an array turn it into a number first. Where nothing may be drawn, a rule gives back undefined
 * instead of a made-up line.
 */
export const LINE_RULES: Readonly<Record<string, DisplayRule>> = {
  "series/*/outline": ({ spec }, id) => markOutline(spec, id),
  "points/*/outline": (chart, key) =>
    chart.spec.type === "gantt"
      ? ganttBarOutline(chart, key)
      : markOutline(chart.spec, pointKeySeriesId(key), chart.spec.points?.[key]?.outline),
  "annotations/*/line": annotationLine,
  "axes/*/grid/style": ({ spec }, axis) =>
    over({ color: GRID_COLOR, width: 1 }, shownAxis(spec, axis)?.grid?.style),

  "gantt/calendar/separators/primary": ({ spec }) =>
    over({ color: ganttInk(spec), width: THIN_RULE }, spec.gantt?.calendar?.separators?.primary),
  "gantt/calendar/separators/secondary": ({ spec }) => {
    const scales = visibleGanttScaleKinds(spec);
    // Without weeks or days on show this is false, and spreading false adds no dash. The stored
    // style is laid on last, so a dash of its own still wins.
    const fine = (scales.has("week") || scales.has("day")) && { dash: FINE_SEPARATOR_DASH };
    const stored = spec.gantt?.calendar?.separators?.secondary;
    return over({ color: ganttInk(spec), width: THIN_RULE, ...fine }, stored);
  },
  "gantt/calendar/rowSeparators": ({ spec }) => {
    const stored = spec.gantt?.calendar?.rowSeparators;
    // There is no default line here, unlike for the calendar separators above: ink and width 1
    // fill the gaps of a stored style, and with nothing stored there is nothing to fill.
    return stored && over({ color: ganttInk(spec), width: 1 }, stored);
  },
  "gantt/footer/milestones/*/line": ({ spec }, index) =>
    over({ color: ganttInk(spec), ...DATE_LINE }, spec.gantt?.footer?.milestones?.[Number(index)]?.line),
  "agenda/rowSeparators": ({ spec: { agenda } }) => {
    if (agenda?.style !== "boxes") return over(DEFAULT_SEPARATORS, agenda?.rowSeparators);
    // Boxes without an outline are separated by a gap that looks like a white one.
    return over({ color: agenda.rowSeparators ? "#000000" : "#ffffff", width: 3 }, agenda.rowSeparators);
  },
};

/**
 * Undefined leaves the defaults as they are, and null keeps their colour and dash but sets the
 * width to 0. Otherwise properties merge one by one: `{ width: 2 }` over `{ color: "#000", width:
 * 1 }` gives black at width 2.
 */
function over(defaults: LineStyle, stored: LineStyle | null | undefined): LineStyle {
  return stored === null ? { ...defaults, width: 0 } : { ...defaults, ...stored };
}

function markOutline(spec: ChartSpec, seriesId: string, own?: LineStyle): LineStyle | undefined {
  const ofSeries = spec.series?.[seriesId]?.outline;
  // Must stay undefined when neither the series nor the mark has an outline. An empty object would
  // count as stored below and give a waterfall bar a black outline.
  const stored = ofSeries || own ? { ...ofSeries, ...own } : undefined;
  // Asked before the chart type, so a series drawn as a line gets the width of a line whatever
  // chart it is in.
  if (seriesShape(spec, seriesId) === "line") return over({ width: LINE_SERIES_WIDTH }, stored);
  if (spec.type === "mekko") return over(edgeOutline({ ground: PAPER }), stored);
  return spec.type === "waterfall" && stored ? over({ color: "#000", width: 1 }, stored) : stored;
}

function ganttBarOutline(chart: ShownChart, key: string): LineStyle | undefined {
  const { spec } = chart;
  const rowId = pointKeySeriesId(key);
  const mark = {
    look: spec.gantt?.items?.[key] ?? {},
    outline: markOutline(spec, rowId, spec.points?.[key]?.outline),
  };
  const outline = barOutline(mark, ganttInk(spec));
  // An outline with just a width takes the colour of the row, and one with just a colour takes
  // width 1. With neither, for example a lone dash, it is passed on without defaults.
  return outline?.width || outline?.color
    ? over({ color: shownSeriesColor(chart, rowId), width: 1 }, outline)
    : outline;
}

function annotationLine(chart: ShownChart, index: string): LineStyle | undefined {
  const annotation = chart.spec.annotations?.[Number(index)];
  if (!annotation) return undefined;
  const { type, line } = annotation;
  if (type === "axisBreak") return over({ color: AXIS_BREAK_COLOR, width: 1 }, line);
  const color = type === "refLine" || type === "trendline" ? lineStroke().stroke : "#000";
  const usual =
    type === "trendline" ? defaultTrendlineStyle(shownSeriesColor(chart, annotation.seriesId)) : undefined;
  // A stored line replaces the usual trendline style as a whole instead of merging with it. Gaps
  // in whichever is taken are filled with the colour and width for the annotation type.
  return over({ color, width: ANNOTATION_STROKE_WIDTHS[type] }, line ?? usual);
}
