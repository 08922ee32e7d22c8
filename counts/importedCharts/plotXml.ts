// The plot of a chart part in a presentation file.
import { cat, series } from "../../src/testing/chartPart";
import type { ChartFile, Format, Row } from "./inventedChart";

export function plotXml({ type, cell, categories, rows, labels, axis }: ChartFile): string {
  const seriesXml = ({ name, figures, isLine }: Row) => {
    const format = isLine ? "" : formatXml(labels?.format);
    const shown = labels ? `<c:dLbls>${format}<c:showVal val="1"/></c:dLbls>` : "";
    const cells = figures.map((value) => Number((value * (isLine ? 0.01 : cell.stored)).toPrecision(12)));
    return series(name, cells, shown, cat(categories), isLine ? "0.0%" : cell.code);
  };
  const lineChart = (line: readonly Row[], ids: string) =>
    `<c:lineChart><c:grouping val="standard"/>${line.map(seriesXml).join("")}${ids}</c:lineChart>`;
  const barChart = (bars: readonly Row[], ids: string) => {
    const direction = `<c:barDir val="${type === "lying bars" ? "bar" : "col"}"/>`;
    const [grouping, overlap] = type === "stacks" ? ["stacked", '<c:overlap val="100"/>'] : ["clustered", ""];
    return `<c:barChart>${direction}<c:grouping val="${grouping}"/>${bars.map(seriesXml).join("")}<c:gapWidth val="80"/>${overlap}${ids}</c:barChart>`;
  };
  const columns = rows.filter(({ isLine }) => !isLine);
  const lines = rows.filter(({ isLine }) => isLine);
  const main = (type === "line" ? lineChart : barChart)(columns, axisIds(1, 2));
  const second = lines.length > 0 ? lineChart(lines, axisIds(3, 4)) : "";
  const secondAxis =
    lines.length > 0 ? axisXml(4, "r", { isShown: true, format: { code: "General", isLinked: true } }) : "";
  const names = '<c:catAx><c:axId val="1"/><c:delete val="0"/><c:axPos val="b"/></c:catAx>';
  const legend = rows.length > 1 ? '<c:legend><c:legendPos val="b"/></c:legend>' : "";
  return `<c:plotArea>${main}${second}${names}${axisXml(2, "l", axis)}${secondAxis}</c:plotArea>${legend}<c:dispBlanksAs val="gap"/>`;
}

const axisIds = (a: number, b: number) => `<c:axId val="${a}"/><c:axId val="${b}"/>`;

const formatXml = (format?: Format) =>
  format
    ? `<c:numFmt formatCode="${format.code.replaceAll('"', "&quot;")}" sourceLinked="${Number(format.isLinked ?? false)}"/>`
    : "";

function axisXml(id: number, side: string, axis: ChartFile["axis"]): string {
  const end = (name: "min" | "max" | "majorUnit") =>
    axis[name] === undefined ? "" : `<c:${name} val="${axis[name]}"/>`;
  const place = `<c:delete val="${Number(!axis.isShown)}"/><c:axPos val="${side}"/>${id === 2 ? "<c:majorGridlines/>" : ""}`;
  return `<c:valAx><c:axId val="${id}"/><c:scaling>${end("max")}${end("min")}</c:scaling>${place}${formatXml(axis.format)}<c:majorTickMark val="none"/><c:tickLblPos val="nextTo"/>${end("majorUnit")}</c:valAx>`;
}
