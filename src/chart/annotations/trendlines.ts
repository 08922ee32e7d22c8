import { growRect, type Rect } from "../../base/rect";
import type { LabelAt, TextStyle, TrendlineAnno } from "../../kernel/model/chartModel";
import { formatNumber } from "../../kernel/model/numberFormat";
import { type LineStroke, lineStroke } from "../../kernel/model/styles";
import { isScatterLike } from "../../kernel/values/pointTable";
import { graphicId } from "../graphicId";
import { keepOffValueAxes } from "../labels/besideAxes";
import { segmentInRect } from "../labels/crossingLines";
import { labelBackground } from "../labels/labelColors";
import type { LabelDatum } from "../labels/labelDatum";
import { type LineSegment, labelOffset, labelRect } from "../labels/labelGeometry";
import { areaOutsidePlot, overlapArea } from "../labels/labelPlacement";
import type { ChartScales, PlotRect, RenderModel, RenderSeries } from "../layout/renderModel";
import { type PlacedPoint, scatterPoints } from "../marks/scatterPoints";
import { DEFAULT_FONT_FAMILY } from "../textDefaults";
import { labelPoint } from "./annotationParts";

const LABEL_GAP_PX = 6;
const LEAST_DECIMALS = 2;

export interface Trendline extends LineSegment {
  key: string;
  /** Position in `spec.annotations`. */
  index: number;
  stroke: LineStroke;
  label?: LabelDatum;
}

export interface LineFit {
  slope: number;
  intercept: number;
  rSquared: number;
}

/** The straight lines that fit the points of a scatter or bubble chart best, as far as the plot shows them. */
export function layoutTrendlines(model: RenderModel, scales: ChartScales): Trendline[] {
  if (!isScatterLike(model.spec.type)) return [];
  return (model.spec.annotations ?? []).flatMap((annotation, index): Trendline[] => {
    if (annotation.type !== "trendline") return [];
    const series = model.series.find(({ id }) => id === annotation.seriesId);
    const fitted = series && fitSeries(scales, series);
    const line = fitted && segmentInRect(fitted.line, scales.plot);
    if (!line) return [];
    const stroke = lineStroke(annotation.line ?? defaultTrendlineStyle(series.color));
    const label = trendlineLabel(
      annotation,
      index,
      trendlineLabelText(annotation, fitted.fit),
      line,
      scales.plot,
      () => scatterPoints(model, scales).map(pointBox),
    );
    const isPlaced = annotation.labelAt || annotation.label?.offset;
    const shown = label && !isPlaced ? keepOffValueAxes(label, model, scales) : label;
    return [{ key: String(index), index, ...line, stroke, label: shown }];
  });
}

export const defaultTrendlineStyle = (seriesColor?: string) => ({ color: seriesColor, dash: [4, 3] });

/** Nothing for points of which no two lie apart on the x axis. */
function leastSquaresFit(x: readonly number[], y: readonly number[]): LineFit | undefined {
  const mean = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;
  const [meanX, meanY] = [mean(x), mean(y)];
  const sum = (term: (index: number) => number) => x.reduce((total, _, i) => total + term(i), 0);
  const spreadX = sum((i) => (x[i] - meanX) ** 2);
  if (!(spreadX > 0)) return undefined;
  const slope = sum((i) => (x[i] - meanX) * (y[i] - meanY)) / spreadX;
  const intercept = meanY - slope * meanX;
  const spreadY = sum((i) => (y[i] - meanY) ** 2);
  const missed = sum((i) => (y[i] - slope * x[i] - intercept) ** 2);
  return { slope, intercept, rSquared: spreadY > 0 ? 1 - missed / spreadY : 1 };
}

/** The line runs over the x values of the series. On a logarithmic axis an end may have no place. */
function fitSeries(scales: ChartScales, { x: xs = [], values, yAxis }: RenderSeries) {
  const points = values.flatMap((y, i) =>
    Number.isFinite(xs[i]) && Number.isFinite(y) ? [{ x: xs[i], y }] : [],
  );
  const x = points.map((point) => point.x);
  const fit = leastSquaresFit(
    x,
    points.map((point) => point.y),
  );
  if (!fit) return undefined;
  const pixels = [Math.min(...x), Math.max(...x)].map((value) => [
    scales.xToPixel(value),
    scales.toPixel(yAxis, fit.slope * value + fit.intercept),
  ]);
  const [[x1, y1], [x2, y2]] = pixels;
  return pixels.flat().every(Number.isFinite) ? { fit, line: { x1, y1, x2, y2 } } : undefined;
}

function trendlineLabelText(
  { label, equation, rSquared }: TrendlineAnno,
  { slope, intercept, rSquared: share }: LineFit,
): string {
  if (label?.text) return label.text;
  const lines: string[] = [];
  if (equation) lines.push(`y = ${write(slope)}x ${intercept < 0 ? "-" : "+"} ${write(Math.abs(intercept))}`);
  if (rSquared) lines.push(`R² = ${write(share)}`);
  return lines.join("\n");
}

/** With two digits that count: over large x values, a slope of 0.0013 is steep. */
function write(value: number): string {
  const decimals =
    value === 0 ? LEAST_DECIMALS : Math.max(LEAST_DECIMALS, 1 - Math.floor(Math.log10(Math.abs(value))));
  return formatNumber(value, { decimals, grouping: false, showZero: true });
}

/** Free around each point, so that its name has a place. */
const POINT_MARGIN_PX = 10;

const pointBox = ({ x, y, radius }: PlacedPoint): Rect =>
  growRect({ x: x - radius, y: y - radius, width: 2 * radius, height: 2 * radius }, POINT_MARGIN_PX);

function trendlineLabel(
  { label = {}, labelAt }: TrendlineAnno,
  index: number,
  text: string,
  line: LineSegment,
  plot: PlotRect,
  points: () => Rect[],
): LabelDatum | undefined {
  if (text === "" || label.visible === false) return undefined;
  const style = { fontFamily: DEFAULT_FONT_FAMILY, ...label.style };
  const place =
    labelAt || label.offset
      ? labelPlace(line, text, style, plot, labelAt ?? "end")
      : freeLabelPlace(line, text, style, plot, points());
  const { dx, dy } = labelOffset(label);
  return {
    ...place,
    x: place.x + dx,
    y: place.y + dy,
    key: `trendline:${index}`,
    graphicId: graphicId.trendline(index, "label"),
    text,
    style,
    color: style.color || "#000",
    background: labelBackground(style),
    halo: true,
  };
}

type TrendlineLabelPlace = Pick<LabelDatum, "x" | "y" | "textAnchor" | "verticalAnchor">;

/**
 * At the end of the line or, if the label would cover points or leave the plot there, elsewhere along the line or in a
 * corner of the plot: where it covers the least.
 */
function freeLabelPlace(
  line: LineSegment,
  text: string,
  style: TextStyle,
  plot: PlotRect,
  points: readonly Rect[],
): TrendlineLabelPlace {
  const along = (["end", "start", "threeQuarter", "mid", "quarter"] as const).flatMap((at) => {
    const place = labelPlace(line, text, style, plot, at);
    const isOverLine = at !== "end" && at !== "start";
    const under = { ...place, y: place.y + 2 * LABEL_GAP_PX, verticalAnchor: "top" } as const;
    return isOverLine ? [place, under] : [place];
  });
  const { left, right, top, bottom } = plot;
  const corners = ([top, bottom] as const).flatMap((edge) =>
    (["end", "start"] as const).map(
      (textAnchor): TrendlineLabelPlace => ({
        x: textAnchor === "end" ? right - LABEL_GAP_PX : left + LABEL_GAP_PX,
        y: edge === top ? top + LABEL_GAP_PX : bottom - LABEL_GAP_PX,
        textAnchor,
        verticalAnchor: edge === top ? "top" : "bottom",
      }),
    ),
  );
  const places = [...along, ...corners];
  const costs = places.map((place) => {
    const box = labelRect({ ...place, text, style });
    const covered = points.reduce((sum, point) => sum + overlapArea(box, point), 0);
    return covered + areaOutsidePlot(box, plot, { across: 0, down: 0 });
  });
  return places[costs.indexOf(Math.min(...costs))];
}

/**
 * Behind an end of the line, or over the line. Where the plot has no room behind the end, the label stands
 * before it: above a line that rises to this end, below one that falls.
 */
function labelPlace(
  { x1, y1, x2, y2 }: LineSegment,
  text: string,
  style: TextStyle,
  plot: PlotRect,
  labelAt: LabelAt,
): TrendlineLabelPlace {
  const ends = [
    { x: x1, y: y1 },
    { x: x2, y: y2 },
  ];
  const [start, end] = ends.sort((a, b) => a.x - b.x);
  if (labelAt !== "start" && labelAt !== "end") {
    const { x, y } = labelPoint({ start, end }, labelAt);
    return { x, y: y - LABEL_GAP_PX, textAnchor: "middle", verticalAnchor: "bottom" };
  }
  const [at, other, outward] = labelAt === "end" ? [end, start, 1] : [start, end, -1];
  const [behind, before] = outward > 0 ? (["start", "end"] as const) : (["end", "start"] as const);
  const place = { x: at.x + outward * LABEL_GAP_PX, y: at.y, textAnchor: behind };
  const box = labelRect({ ...place, text, style });
  if (box.x >= plot.left && box.x + box.width <= plot.right) return place;

  const above = Math.max(at.y - LABEL_GAP_PX, plot.top + box.height);
  const below = Math.min(at.y + LABEL_GAP_PX, plot.bottom - box.height);
  const rises = at.y <= other.y;
  const y = rises ? above : below;
  // The corner of the text that is nearest to the line keeps off it.
  const lineY = rises ? y + LABEL_GAP_PX : y - LABEL_GAP_PX;
  const share = at.y === other.y ? 0 : Math.min(1, Math.max(0, (lineY - at.y) / (other.y - at.y)));
  return {
    x: at.x + share * (other.x - at.x),
    y,
    textAnchor: before,
    verticalAnchor: rises ? "bottom" : "top",
  };
}
