// The plot of a chart part in a presentation file.
import { bars, cat, plot, series } from "../../src/testing/chartPart";
import { type ChartFile, LINKED, type Row, storedIn } from "./inventedChart";

export function plotXml({ type, categories, rows, labels, axis }: ChartFile): string {
  const seriesXml = ({ name, code, figures, isLine }: Row) => {
    const format = isLine ? "" : formatXml(labels.format);
    const shown = labels.isShown ? `<c:dLbls>${format}<c:showVal val="1"/></c:dLbls>` : "";
    const cells = figures.map((figure) => Number((figure * storedIn(code)).toPrecision(12)));
    return series(name, cells, shown, cat(categories), code);
  };
  const main = rows.filter(({ isLine }) => !isLine).map(seriesXml);
  const lines = rows.filter(({ isLine }) => isLine).map(seriesXml);
  const grouping = type === "stacks" ? "stacked" : "clustered";
  return plot(
    [
      type === "line"
        ? lineChart(main, 1, 2)
        : bars(grouping, main.join(""), type === "lying bars" ? "bar" : "col"),
      lines.length > 0 ? lineChart(lines, 3, 4) : "",
      '<c:catAx><c:axId val="1"/><c:delete val="0"/></c:catAx>',
      axisXml(2, axis),
      axisXml(4, { isShown: true }),
    ].join(""),
  );
}

const lineChart = (lines: readonly string[], names: number, values: number) =>
  `<c:lineChart>${lines.join("")}<c:axId val="${names}"/><c:axId val="${values}"/></c:lineChart>`;

const formatXml = (format?: string) =>
  format
    ? `<c:numFmt formatCode="${format === LINKED ? "General" : format.replaceAll('"', "&quot;")}" sourceLinked="${Number(format === LINKED)}"/>`
    : "";

function axisXml(id: number, { isShown, format, max, majorUnit }: ChartFile["axis"]): string {
  const scaling = max ? `<c:scaling><c:max val="${max}"/></c:scaling>` : "";
  const step = majorUnit ? `<c:majorUnit val="${majorUnit}"/>` : "";
  return `<c:valAx><c:axId val="${id}"/>${scaling}<c:delete val="${Number(!isShown)}"/>${formatXml(format)}${step}</c:valAx>`;
}
