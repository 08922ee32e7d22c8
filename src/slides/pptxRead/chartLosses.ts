import {
  type XmlNode,
  xmlAttr,
  xmlChild,
  xmlChildren,
  xmlDescendants,
  xmlLocalName,
} from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import { isReversedAxis } from "./chartAxes";
import { axisIds, chartElement, findPlots, isBarPlot, isRingPlot } from "./chartPlot";
import { chartValue, readCachedPoints } from "./chartValues";

/** What is missing or looks different in a chart after reading it. Each sentence continues "Slide 3: ". */
export function chartLosses(chartPart: XmlNode): string[] {
  const area = xmlChild(chartElement(chartPart), "plotArea");
  const { main, all } = findPlots(area);
  if (!main) return [];
  const has = (...names: string[]) => names.some((name) => xmlDescendants(area, name).length > 0);
  const isStackedLine = (plot: XmlElement) =>
    xmlLocalName(plot) === "lineChart" && /stacked/i.test(chartValue(plot, "grouping") ?? "");
  const ids = axisIds(main);
  const losses: [boolean, string][] = [
    [all.some(isStackedLine), "stacked lines are drawn at their own values"],
    [
      !isRingPlot(main) && all.some((plot) => xmlLocalName(plot) === "areaChart"),
      "areas over columns are drawn as lines",
    ],
    [
      all.some((plot) => isBarPlot(plot) && !axisIds(plot).every((id) => ids.includes(id))),
      "columns on a second axis are drawn on the first",
    ],
    [
      xmlChildren(area).some((plot) => xmlChildren(plot, "ser").length > 0 && !all.includes(plot)),
      "a part of the chart has an unsupported type and was left out",
    ],
    [
      isRingPlot(main) && xmlChildren(main, "ser").length > 1,
      "only the inner ring of the chart was imported",
    ],
    [hasUnevenDates(area), "the dates of the chart stand at equal distances"],
    [has("logBase"), "the logarithmic axis of the chart is drawn evenly"],
    [
      xmlChildren(area, "valAx").some(isReversedAxis),
      "the reversed value axis of the chart is drawn in the usual direction",
    ],
    [
      all.some((plot) => xmlDescendants(plot, "smooth").some((smooth) => xmlAttr(smooth, "val") === "1")),
      "curved lines are drawn straight",
    ],
    [has("trendline", "errBars"), "trendlines and error bars of the chart were left out"],
    [
      has("hiLowLines", "upDownBars", "dropLines", "serLines"),
      "lines and bars between the points of the chart were left out",
    ],
    [has("dTable"), "the data table below the chart was left out"],
  ];
  return losses.flatMap(([isLost, sentence]) => (isLost ? [sentence] : []));
}

/** Months and years differ a little in their lengths. */
const UNEVEN = 1.2;

/** An axis of dates spaces its points by the days between them. */
function hasUnevenDates(area: XmlNode): boolean {
  if (!xmlChild(area, "dateAx")) return false;
  const days = readCachedPoints(xmlDescendants(area, "cat")[0]).map(Number);
  const steps = days.slice(1).map((day, i) => day - days[i]);
  return Math.max(...steps) > UNEVEN * Math.min(...steps);
}
