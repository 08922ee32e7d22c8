import type { Table } from "../../kernel/model/chartModel";
import { isFigure, SUM_NAME } from "../figureText";
import type { GridData } from "../gridTypes";
import { blockParts, countNameColumns, headedLines, isFilled, withoutEmptyLines } from "./blockParts";
import { transpose } from "./sheetData";

/** The column of a point sheet that names the series. */
export const SERIES_NAME_COLUMN = 4;

/**
 * A pasted table in the columns of a sheet of points: name, x, y, size and series. A list, which has no second measure,
 * is counted along the x axis.
 */
export function pointRows(
  block: GridData,
  { sheetLayout }: Table,
  presentHeader: readonly string[] = [],
): GridData {
  const { header, body } = headedLines(isLyingList(block) ? transpose(withoutEmptyLines(block)) : block);
  const { names, measures, series } = columnsOfPoints(header, body, sheetLayout === "bubbles" ? 3 : 2);
  const [x, y, size] = measures.length === 1 ? [undefined, measures[0]] : measures;
  const places = [names, x, y, sheetLayout === "bubbles" ? size : undefined, series];
  const rows = body.map((line, r) =>
    places.map((c, place) => (c === undefined ? (place === 1 ? String(r + 1) : "") : line[c])),
  );
  const titles = header && places.map((c) => (c === undefined ? "" : header[c]));
  // It has no place in the chart, but its size would make all bubbles small.
  const isTotal = ([name, ...place]: string[]) => SUM_NAME.test(name) && !place.slice(0, 2).every(isFilled);
  return [titles ?? [...presentHeader], ...rows.filter((row) => !isTotal(row))];
}

/** One line of figures, under the name of each. */
function isLyingList(block: GridData): boolean {
  const { columnNames, rowNames, figures } = blockParts(block);
  const [line] = figures;
  const isList = figures.length === 1 && line.length > 1 && line.every(isFigure);
  return isList && !!columnNames && (!rowNames || isFigure(rowNames[0]));
}

function columnsOfPoints(header: readonly string[] | undefined, body: GridData, measureCount: number) {
  const columns = transpose(body);
  const isMeasure = (column: readonly string[]) => {
    const texts = column.filter(isFilled);
    return texts.filter(isFigure).length * 2 > texts.length;
  };
  const isNumbered =
    isMeasure(columns[0]) && columns.length > measureCount && countNameColumns(header, body) > 0;
  const places = [...columns.keys()].slice(isNumbered ? 1 : 0);
  const measures = places.filter((c) => isMeasure(columns[c]));
  const words = places.filter((c) => !measures.includes(c));
  const repeats = (c: number) => new Set(columns[c]).size < columns[c].length;
  // A column in which every text is another one holds remarks, unless it has the place of the names of the series.
  const groups = words.length > 1 ? words.filter(repeats) : [];
  const series = words.includes(SERIES_NAME_COLUMN) ? SERIES_NAME_COLUMN : groups.at(-1);
  const names = words.find((c) => c !== series) ?? (isNumbered ? 0 : undefined);
  return { names, measures, series };
}
