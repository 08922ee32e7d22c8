// What a chart's figures say, line by line. Charts may show a table either way round, so a line doesn't tell rows from
// columns.
import type { ChartModel } from "../../src/kernel/model/chartModel";
import { figureFormat } from "../../src/kernel/model/inheritedFormat";
import { formatFigure } from "../../src/kernel/model/numberFormat";
import { printedNumber } from "../support/numbers";

/** Words that multiply an amount. Without a currency, "m" is metres. */
const TIMES: Record<string, number> = {
  ...{ k: 1e3, thousand: 1e3, "Tsd.": 1e3, m: 1e6, M: 1e6, million: 1e6, "Mio.": 1e6 },
  ...{ B: 1e9, bn: 1e9, billion: 1e9, "Mrd.": 1e9, Md: 1e9 },
};
const CURRENCY = /\p{Sc}|EUR|CHF|Fr\./u;

/** "1250 €", "12.5 %", and "1200000 €" for 1.2 in "€#m". */
function amount(figure: number, unit: string): string {
  const [currency = ""] = unit.match(CURRENCY) ?? [];
  const rest = unit.replace(currency, "").replace(/[#\s]/g, "");
  const times = currency ? TIMES[rest] : undefined;
  return `${Number((figure * (times ?? 1)).toPrecision(12))} ${times ? currency : currency + rest}`.trim();
}

/** In a table with names on one side only, the place of a figure stands for the other name. */
export function figureLine(names: readonly (string | number)[], figure: number, unit: string): string {
  const texts = names.map((name) => (typeof name === "number" ? `#${name + 1}` : name.trim()));
  return `${texts.sort().join(", ")}: ${amount(figure, unit)}`;
}

/** The figures as labels print them. Bars that don't fit their labels are named, too. `headings` are all names there are. */
export function figureLines({ table, spec }: ChartModel, headings?: readonly string[]): string[] {
  const { series, categories, values } = table;
  const areNames = (names: readonly string[]) => !headings || names.some((name) => headings.includes(name));
  const [hasRowNames, hasColumnNames] = [areNames(series.map(({ name }) => name)), areNames(categories)];
  const scales = new Map<string, number>();
  return series.flatMap(({ id, name }, row) =>
    categories.flatMap((category, column) => {
      const value = values[row][column];
      if (typeof value !== "number") return [];
      const cell = { table, seriesId: id, categoryIndex: column, isLevel: false };
      const text = formatFigure(value, figureFormat(spec, "value", cell), { forceZero: true });
      const printed = printedNumber(text) ?? { value: 0, words: text };
      const names = [hasRowNames ? name : row, hasColumnNames ? category : column];
      const line = figureLine(names, printed.value, printed.words);
      const [number, unit] = line.split(": ").at(-1)!.split(" ");
      const scale = value / Number(number);
      if (value && !scales.has(unit)) scales.set(unit, scale);
      const isOff = value && Math.abs(scale / scales.get(unit)! - 1) > 1e-6;
      return [isOff ? `${line}, with a bar for ${value}` : line];
    }),
  );
}
