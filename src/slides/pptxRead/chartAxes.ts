import type {
  AxisSpec,
  AxisTitleSpec,
  ChartSpec,
  LineStyle,
  NumberFormat,
} from "../../kernel/model/chartModel";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { type XmlNode, xmlAttr, xmlChild, xmlNumAttr } from "../geometry/ooxmlXml";
import { parseXml, type XmlElement } from "../geometry/xmlTree";
import {
  type ChartContext,
  chartNumber,
  chartValue,
  readChartFlag,
  readRichText,
  readTextStyle,
  readTitleStyle,
} from "./chartValues";
import { resolveOoxmlColor } from "./colors";
import { GENERAL_FORMAT, isLeftOut, numberFormatFromCode } from "./formatCodes";

/** `cellFormatCode`: that of the data, which an axis without a format of its own follows. */
export function readValueAxis(
  axis: XmlElement,
  context: ChartContext,
  cellFormatCode: string | undefined,
): AxisSpec {
  const { labels, title, ...line } = readAxis(axis, context);
  const code = ownFormatCode(axis) ?? cellFormatCode;
  const format = inUnits(numberFormatFromCode(code) ?? GENERAL_FORMAT, displayMagnitude(axis));
  const visible = labels?.visible && !isLeftOut(code, 1);
  return { ...line, labels: { ...labels, visible, format }, title: title ?? readUnitTitle(axis, context) };
}

/** Powers of ten by the names of the units that an axis may count in. */
const UNITS: Readonly<Record<string, number>> = {
  hundreds: 2,
  thousands: 3,
  tenThousands: 4,
  hundredThousands: 5,
  millions: 6,
  tenMillions: 7,
  hundredMillions: 8,
  billions: 9,
  trillions: 12,
};

/** The power of ten that an axis and the labels of its series divide their numbers by. */
export function displayMagnitude(axis: XmlNode): number {
  const units = xmlChild(axis, "dispUnits");
  const named = chartValue(units, "builtInUnit") ?? "";
  if (Object.hasOwn(UNITS, named)) return UNITS[named];
  return Math.round(Math.log10(chartNumber(units, "custUnit") || 1));
}

export function inUnits(format: NumberFormat, magnitude: number): NumberFormat {
  return magnitude === 0 ? format : { ...format, magnitude: (format.magnitude ?? 0) + magnitude };
}

/** "Millions" beside an axis that counts in them. */
function readUnitTitle(axis: XmlElement, context: ChartContext): AxisSpec["title"] {
  const label = xmlChild(axis, "dispUnits", "dispUnitsLbl");
  if (!label) return undefined;
  const name = (chartValue(axis, "dispUnits", "builtInUnit") ?? "").replace(
    /[A-Z]/g,
    (letter) => ` ${letter}`,
  );
  const text =
    readRichText(xmlChild(label, "tx")) || name.charAt(0).toUpperCase() + name.slice(1).toLowerCase();
  return text
    ? { text, style: { ...context.text, ...readTitleStyle(label, context) }, ...titlePlace(axis) }
    : undefined;
}

/** The names of categories are texts already. */
export function readCategoryAxis(axis: XmlElement, context: ChartContext): AxisSpec {
  const { min: _min, max: _max, ...shown } = readAxis(axis, context);
  // Only an axis of dates places categories by their value.
  return axis.localName === "catAx" ? { ...shown, scale: "category" } : shown;
}

/** Nothing for an axis that prints its numbers like their cells. */
export function ownFormatCode(axis: XmlNode): string | undefined {
  const numbers = xmlChild(axis, "numFmt");
  return xmlAttr(numbers, "sourceLinked") === "1" ? undefined : xmlAttr(numbers, "formatCode");
}

/** An axis of the file in the terms of the chart document. */
function readAxis(axis: XmlElement, context: ChartContext): AxisSpec {
  const isShown = readChartFlag(axis, "delete") !== true;
  const grid = xmlChild(axis, "majorGridlines");
  const ticks = chartValue(axis, "majorTickMark");
  const step = chartNumber(axis, "majorUnit");
  return withoutUnset<AxisSpec>({
    min: chartNumber(axis, "scaling", "min"),
    max: chartNumber(axis, "scaling", "max"),
    line: readAxisLine(axis, isShown, context),
    ticks: { visible: isShown && ticks !== undefined && ticks !== "none", ...(step && { step }) },
    grid: grid ? readGrid(grid, isShown, context) : { visible: false },
    labels: {
      visible: isShown && chartValue(axis, "tickLblPos") !== "none",
      style: { ...context.text, ...readTextStyle(axis, context) },
    },
    title: isShown ? readAxisTitle(axis, context) : undefined,
  });
}

/** The lines of axes and their grids, in every usual style of charts. */
const USUAL_PAINT = parseXml('<solidFill><schemeClr val="tx1"><tint val="75000"/></schemeClr></solidFill>');

/** An axis line that the file doesn't mention is drawn. */
function readAxisLine(owner: XmlElement, isShown: boolean, { palette, pointFactor }: ChartContext) {
  const line = xmlChild(owner, "spPr", "ln");
  const color = resolveOoxmlColor(xmlChild(line, "solidFill") ?? USUAL_PAINT, palette);
  const width = xmlNumAttr(line, "w");
  const style: LineStyle = {
    ...(color && { color }),
    ...(width && { width: Math.max(0.5, (width / 12_700) * pointFactor) }),
  };
  return { visible: isShown && !xmlChild(line, "noFill"), style };
}

function readGrid(grid: XmlElement, isShown: boolean, context: ChartContext) {
  const { visible, style } = readAxisLine(grid, isShown, context);
  return { visible, style: { width: 0.75, ...style } };
}

function readAxisTitle(axis: XmlElement, context: ChartContext): AxisSpec["title"] {
  const title = xmlChild(axis, "title");
  const text = readRichText(xmlChild(title, "tx"));
  if (!text) return undefined;
  return { text, style: { ...context.text, ...readTitleStyle(title, context) }, ...titlePlace(axis) };
}

function titlePlace(axis: XmlElement): Pick<AxisTitleSpec, "position" | "rotation"> {
  const isBeside = ["l", "r"].includes(chartValue(axis, "axPos") ?? "");
  return isBeside ? { position: "besideMiddle", rotation: -90 } : { position: "belowMiddle" };
}

/** Changes the spec in place. What the file leaves open stays as the chart has it. */
export function mergeAxis(spec: ChartSpec, name: "x" | "y" | "y2", axis: AxisSpec): void {
  const old = spec.axes?.[name];
  const merged: AxisSpec = {
    ...old,
    ...axis,
    line: { ...old?.line, ...axis.line, style: { ...old?.line?.style, ...axis.line?.style } },
    grid: { ...old?.grid, ...axis.grid, style: { ...old?.grid?.style, ...axis.grid?.style } },
    labels: { ...old?.labels, ...axis.labels, style: { ...old?.labels?.style, ...axis.labels?.style } },
  };
  spec.axes = { ...spec.axes, [name]: merged };
}

export function isReversedAxis(axis: XmlNode): boolean {
  return chartValue(axis, "scaling", "orientation") === "maxMin";
}
