import { type ChartModel, cellNumber, type Table } from "../../kernel/model/chartModel";
import { formatDecimals, roundFigure } from "../../kernel/model/numberFormat";
import { isSecondaryLineSeries } from "../../kernel/model/seriesSettings";
import type { TableMoves } from "../../kernel/values/tableMoves";
import { valueLabelFormats } from "../../sheetGrid/chartTable/applyFormats";
import { notationFactor } from "../../sheetGrid/chartTable/notationChange";

/**
 * Changes the spec in place. Labels with a fixed number of decimals would print 4,745 as "5" when it comes in thousands,
 * and 4.7 as "4,700.0" when it comes in full: there, `needed` decimals count.
 */
export function followDecimals(
  { table, spec }: ChartModel,
  previous: Table,
  moves: TableMoves,
  needed: number,
): void {
  showSmallFigures({ table, spec }, needed);
  const factor = notationFactor(spec, previous, table, moves);
  if (factor === 1) return;
  const ids = table.series.map(({ id }) => id).filter((id) => !isSecondaryLineSeries(spec, id));
  const ofSeries = ids.map((id) => spec.series?.[id]?.values?.format);
  const ofOthers = [spec.formats?.share, ids.length < table.series.length && spec.labels?.points?.format];
  for (const format of [...valueLabelFormats(spec), ...ofSeries]) {
    if (typeof format !== "object" || ofOthers.includes(format)) continue;
    const { decimals, magnitude, trim, followsCells } = format;
    if (decimals === undefined || magnitude || trim || followsCells) continue;
    format.decimals = factor < 1 ? Math.max(decimals, needed) : Math.min(decimals, needed);
  }
}

/** Labels in millions would print figures that come in another unit as "£0.0m". */
function showSmallFigures({ table, spec }: ChartModel, needed: number): void {
  const largest = Math.max(0, ...table.values.flat().map((cell) => Math.abs(cellNumber(cell))));
  for (const format of [...valueLabelFormats(spec), spec.axes?.y?.labels?.format]) {
    if (typeof format !== "object" || !format.magnitude || format.magnitude < 0) continue;
    const isShown = roundFigure(largest / 10 ** format.magnitude, formatDecimals(format)) !== 0;
    if (isShown || largest === 0) continue;
    for (const name of ["magnitude", "prefix", "suffix"] as const) delete format[name];
    format.decimals = needed;
  }
}
