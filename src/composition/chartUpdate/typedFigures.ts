// What an agent reads of a cell is what the datasheet shows. A number that it sends is meant like the one in its cell,
// and printed like the others of its series.

import type { Cell, ChartModel, NumberFormat, Table } from "../../kernel/model/chartModel";
import { hasUnit } from "../../kernel/model/inheritedFormat";
import { isPercentFormat, neededDecimals } from "../../kernel/model/numberFormat";
import { isUnsetFormat } from "../../sheetGrid/chartTable/applyFormats";
import { inTermsOf } from "../../sheetGrid/chartTable/inTermsOf";
import type { TableKeys } from "../../sheetGrid/chartTable/tableKeys";
import { tableFormats, typedNumber } from "../../sheetGrid/typedCells";
import { unitIn } from "../../sheetGrid/units";
import { labelFormat } from "./presentInput";

/** The text to type for one that was sent, where `usual` stands or could stand. */
export function textLike(usual = "", text: string): string {
  if (!Number.isFinite(Number(text || "-"))) return text;
  // The point of a sent 2.095 separates no thousands.
  return usual.endsWith("%") ? `${text}%` : inTermsOf(usual, text.replace(/^-?\d+\.\d{3}$/, "$&0"));
}

/** What new cells are read like: any of the figures if they have one unit, else an empty text. */
export function usualFigure(cells: readonly string[]): string | undefined {
  const figures = cells.filter((text) => typedNumber(text) !== undefined);
  const units = new Set(figures.map((text) => JSON.stringify(unitIn(text))));
  return units.size > 1 ? "" : figures[0];
}

interface Figure {
  value: Cell;
  format: NumberFormat | null;
}

/** The formats of a table that was typed over the stored one: its figures look like those in the same place. */
export function alikeFormats(stored: ChartModel, typed: Table, keys: TableKeys): Table["formats"] {
  const old = figuresIn(stored.table);
  const ofChart = stored.spec.formats?.value;
  const rows = figuresIn(typed).map((figures, row) => {
    const place = keys.series[row];
    const former = old[place] ?? old[0] ?? [];
    const label = labelFormat(stored, typed.series[row].id);
    const cells = figures.map(({ value, format }, column) => {
      const before = old[place]?.[keys.categories[column]];
      // New cells look like their neighbours: "7.0" beside "6.3".
      const isFilled = before !== undefined && before.value !== "";
      const like = (isFilled ? before : former.findLast((each) => each.format))?.format ?? null;
      const isKept = typeof value === "number" && before?.value === value;
      return { value, format: printsUnitOf(like ?? label, format) ? like : format, isKept };
    });
    // Labels with a format of their own don't print that of the cells.
    const printsCells = isUnsetFormat(label ?? (ofChart === "sheet" ? undefined : ofChart));
    return { former, cells, printsCells };
  });
  const [allFormer, all] = [old.flat(), rows.flatMap(({ cells }) => cells)];
  const formats = rows.map(({ former, cells, printsCells }) =>
    cells.map(({ value, format, isKept }) => {
      const isPrinted = format !== null || (printsCells && !isKept && typeof value === "number");
      const { magnitude = 0, decimals: own = 0 } = format ?? {};
      if (!isPrinted || magnitude > 0) return format;
      const usual = usualDecimals(magnitude, { former, cells, allFormer, all });
      const decimals = isKept ? Math.min(own, usual) : usual;
      const isPlain = decimals === own && (format !== null || Number.isInteger(value));
      return isPlain ? format : { ...format, decimals };
    }),
  );
  return tableFormats(formats);
}

const figuresIn = ({ values, formats }: Table): Figure[][] =>
  values.map((cells, row) =>
    cells.map((value, column) => ({ value, format: formats?.[row]?.[column] ?? null })),
  );

/** Whether a typed figure needs no format of its own to be printed with its unit. */
function printsUnitOf(shown: NumberFormat = {}, typed: NumberFormat | null): boolean {
  const isNewUnit = typed !== null && hasUnit(typed) && !hasUnit(shown);
  return !isNewUnit && isPercentFormat(typed) === isPercentFormat(shown);
}

/** A series shows as many decimals as before, unless its new figures need more, or all of the chart fewer. */
function usualDecimals(
  magnitude: number,
  { former, cells, allFormer, all }: Record<"former" | "cells" | "allFormer" | "all", readonly Figure[]>,
): number {
  const alike = (figures: readonly Figure[]) =>
    figures.filter(({ format }) => (format?.magnitude ?? 0) === magnitude);
  const needed = (figures: readonly Figure[]) =>
    Math.max(0, neededDecimals(alike(figures).map(({ value }) => value)) + magnitude);
  const shown = alike(former).map((each) => (each.format ? (each.format.decimals ?? 0) : needed([each])));
  const most = Math.max(0, ...shown);
  if (needed(cells) > needed(former)) return Math.max(most, needed(cells));
  return needed(all) < needed(allFormer) ? Math.min(most, needed(all)) : most;
}
