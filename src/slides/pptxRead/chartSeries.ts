import { looksAlike, mixColor } from "../../base/color";
import type { Theme } from "../../deck/model/schemas";
import type { ColorValue, FillPatternKind, LineStyle, SeriesSpec } from "../../kernel/model/chartModel";
import {
  EMU_PER_POINT,
  type XmlNode,
  xmlAttr,
  xmlChild,
  xmlChildren,
  xmlDescendants,
  xmlLocalName,
  xmlNumAttr,
} from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import type { LabelledSeries } from "./chartLabels";
import { type ChartContext, chartNumber, chartValue, readCachedPoints, readFormatCodes } from "./chartValues";
import { resolveOoxmlColor } from "./colors";
import { type DataLabels, readDataLabels } from "./dataLabels";
import { dashName } from "./fills";

/** The colour of marks without a fill. */
const HIDDEN_FILL = "rgba(0,0,0,0)";

const MIN_LINE_WIDTH = 1;
const USUAL_LINE_WIDTH = 2;
const ACCENT_COUNT = 6;
const GREY = "#7f7f7f";

/** A series as the file has it; the indexes of points are those of the file too. */
export interface FileSeries extends LabelledSeries {
  /** Position among all series of the file. */
  order: number;
  isLine: boolean;
  /** The series uses the second value axis. */
  isSecondary: boolean;
  look: Pick<SeriesSpec, "color" | "outline" | "pattern" | "marker">;
  points: ReadonlyMap<number, PointLook>;
}

export interface PointLook {
  fill?: ColorValue;
  outline?: LineStyle;
  pattern?: FillPatternKind;
  exploded?: boolean;
}

export interface SeriesPlace extends Pick<LabelledSeries, "magnitude"> {
  isLine: boolean;
  isSecondary: boolean;
  order: number;
  /** Names a series without a name: its place in its plot, from 1. */
  number: number;
  /** Lines of this plot have markers unless they say otherwise. */
  hasMarkers: boolean;
  /** Points without a colour take one each. */
  variesColors: boolean;
  /** Labels of the whole plot. */
  labels?: DataLabels;
}

export function readSeries(
  series: XmlElement,
  place: SeriesPlace,
  context: ChartContext,
  theme: Theme,
): FileSeries {
  const { isLine, isSecondary, number, labels } = place;
  const [nameCell] = xmlDescendants(xmlChild(series, "tx"), "v");
  const properties = xmlChild(series, "spPr");
  const paint = readPaint(properties, context);
  const line = readLine(properties, context);
  const automatic = automaticColor(
    series,
    chartNumber(series, "idx") ?? number - 1,
    xmlDescendants(series.root, "ser").length,
    context,
    theme,
  );
  const points = new Map<number, PointLook>();
  for (const point of xmlChildren(series, "dPt")) {
    const index = chartNumber(point, "idx");
    const look = readPoint(point, context);
    if (index !== undefined && Object.keys(look).length > 0) points.set(index, look);
  }
  const values = readCachedPoints(xmlChild(series, "val")).map(numberOf);
  if (place.variesColors && !paint.fill) {
    values.forEach((_, i) => {
      points.set(i, { fill: automaticColor(series, i, values.length, context, theme), ...points.get(i) });
    });
  }
  if ((chartNumber(series, "explosion") ?? 0) > 0) {
    values.forEach((_, i) => {
      points.set(i, { exploded: true, ...points.get(i) });
    });
  }
  const marker = readMarker(series, place.hasMarkers);
  const markerColor = readPaint(xmlChild(series, "marker", "spPr"), context).fill;
  const isEmpty = isLine ? line === "none" && !marker : paint.fill === HIDDEN_FILL && !outlineOf(line);
  return {
    name: nameCell?.textContent?.trim() || `${isLine ? "Line" : "Series"} ${number}`,
    order: place.order,
    values,
    formatCodes: readFormatCodes(xmlChild(series, "val"), values.length),
    isLine,
    isSecondary,
    magnitude: place.magnitude,
    isHidden: isEmpty && ![...points.values()].some(({ fill }) => fill && fill !== HIDDEN_FILL),
    look: isLine
      ? lineLook(isEmpty ? HIDDEN_FILL : (markerColor ?? automatic), line, marker)
      : { color: paint.fill ?? automatic, pattern: paint.pattern, outline: outlineOf(line) },
    points,
    labels: readDataLabels(xmlChild(series, "dLbls"), labels, context),
  };
}

/** The colour of a line series is that of its line; `color` is for a series that has none. */
function lineLook(
  color: ColorValue | undefined,
  line: FileLine | "none" | undefined,
  marker: SeriesSpec["marker"],
): FileSeries["look"] {
  const { paint, style }: FileLine = line === undefined || line === "none" ? { style: {} } : line;
  const { color: _, ...stroke } = style;
  return {
    color: paint ?? color,
    outline: { width: line === "none" && marker ? 0 : USUAL_LINE_WIDTH, ...stroke },
    marker,
  };
}

/** The colour that the chart's style gives the series or point at `index` of `count`. It differs from the ground. */
function automaticColor(
  series: XmlElement,
  index: number,
  count: number,
  { palette, deckColors }: ChartContext,
  theme: Theme,
): ColorValue | undefined {
  // Styles come in rows of eight: grey, all accents, then the shades of each accent alone.
  const root = series.root;
  const style =
    chartNumber(root, "style") ?? chartNumber(xmlChild(root, "AlternateContent", "Fallback"), "style") ?? 2;
  const column = (Math.max(1, Math.round(style)) - 1) % 8;
  const isColorful = column === 1;
  const accent = (isColorful ? index % ACCENT_COUNT : column - 2) + 1;
  const base = column === 0 ? GREY : palette.scheme.get(`accent${accent}`);
  if (!base) return undefined;
  const lightness = isColorful || count < 2 ? 0 : Math.min(1, index / (count - 1)) - 0.4;
  const shade =
    lightness === 0 ? base : mixColor(base, lightness < 0 ? "#000000" : "#ffffff", Math.abs(lightness));
  const { background, text } = theme.colors;
  if (looksAlike(shade, background, 16)) return mixColor(shade, text, 0.3);
  return shade === base && column > 0 ? slotOrColor(accent, shade, deckColors) : shade;
}

function readPoint(point: XmlElement, context: ChartContext): PointLook {
  const properties = xmlChild(point, "spPr");
  const { fill, pattern } = readPaint(properties, context);
  const line = readLine(properties, context);
  const outline = outlineOf(line);
  return {
    ...(fill && { fill }),
    ...(pattern && { pattern }),
    ...(outline && { outline }),
    ...((chartNumber(point, "explosion") ?? 0) > 0 && { exploded: true }),
  };
}

interface Paint {
  fill?: ColorValue;
  pattern?: FillPatternKind;
}

/** Gradients are read as the colour in their middle. */
function readPaint(properties: XmlNode, context: ChartContext): Paint {
  const fill = xmlChildren(properties).find((child) => /Fill$/.test(xmlLocalName(child)));
  if (!fill) return {};
  switch (xmlLocalName(fill)) {
    case "noFill":
      return { fill: HIDDEN_FILL };
    case "solidFill":
      return { fill: colorOf(fill, context) };
    case "gradFill": {
      const stops = xmlChildren(xmlChild(fill, "gsLst"), "gs");
      return { fill: colorOf(stops[stops.length >> 1], context) };
    }
    case "pattFill":
      return {
        fill: colorOf(xmlChild(fill, "fgClr"), context),
        pattern: patternKind(xmlAttr(fill, "prst") ?? ""),
      };
    default:
      return {};
  }
}

function colorOf(element: XmlNode, { palette, deckColors }: ChartContext): ColorValue | undefined {
  const color = resolveOoxmlColor(element, palette);
  const scheme = xmlChild(element, "schemeClr");
  const accent = /^accent([1-6])$/.exec(xmlAttr(scheme, "val") ?? "")?.[1];
  if (accent === undefined || xmlChildren(scheme).length > 0) return color;
  return slotOrColor(Number(accent), color, deckColors);
}

/** Slides of other masters may have other accents than the deck. */
function slotOrColor(accent: number, color: string | undefined, deckColors: readonly string[]) {
  const isSlot =
    deckColors.length === ACCENT_COUNT && deckColors[accent - 1].toLowerCase() === color?.toLowerCase();
  return isSlot ? { accent } : color;
}

function patternKind(preset: string): FillPatternKind {
  if (/horz/i.test(preset)) return "horizontal";
  if (/vert/i.test(preset)) return "vertical";
  if (/dnDiag/i.test(preset)) return "antidiagonal";
  return /diag/i.test(preset) ? "diagonal" : "dots";
}

interface FileLine {
  /** The colour in the form that series store. */
  paint?: ColorValue;
  style: LineStyle;
}

/** "none" for a line that is switched off, nothing for one that the file leaves to the program. */
function readLine(properties: XmlNode, context: ChartContext): FileLine | "none" | undefined {
  const line = xmlChild(properties, "ln");
  if (!line) return undefined;
  if (xmlChild(line, "noFill")) return "none";
  const fill = xmlChild(line, "solidFill");
  const color = resolveOoxmlColor(fill, context.palette);
  const width = xmlNumAttr(line, "w");
  const dash = dashOf(dashName(line));
  return {
    paint: colorOf(fill, context),
    style: {
      ...(color && { color }),
      ...(width && { width: Math.max(MIN_LINE_WIDTH, (width / EMU_PER_POINT) * context.pointFactor) }),
      ...(dash && { dash }),
    },
  };
}

function dashOf(preset: string | undefined): number[] | undefined {
  if (!preset || preset === "solid") return undefined;
  if (/dashdot/i.test(preset)) return [6, 3, 1, 3];
  return /dot/i.test(preset) ? [1, 3] : [5, 3];
}

/** The outline of a bar or a slice. A line without a colour is left out, as it can't be seen. */
function outlineOf(line: FileLine | "none" | undefined): LineStyle | undefined {
  return line !== "none" && line?.style.color ? line.style : undefined;
}

function readMarker(series: XmlElement, isUsual: boolean): SeriesSpec["marker"] {
  const symbol = chartValue(series, "marker", "symbol") ?? (isUsual ? "auto" : "none");
  if (symbol === "none") return undefined;
  return symbol === "square" || symbol === "diamond" || symbol === "triangle" ? symbol : "circle";
}

function numberOf(text: string): number | undefined {
  const value = text.trim() === "" ? Number.NaN : Number(text);
  return Number.isFinite(value) ? value : undefined;
}
