// What a chart's figures say, line by line. Charts may show a table either way round, so a line doesn't tell rows from
// columns.
import type { ChartModel } from "../../src/kernel/model/chartModel";
import { figureFormat } from "../../src/kernel/model/inheritedFormat";
import { formatFigure } from "../../src/kernel/model/numberFormat";
import { printedNumber } from "../support/numbers";

/** Words that multiply an amount. Without a currency, "m" is metres. */
const TIMES: Record<string, number> = {
  ...{ k: 1e3, T: 1e3, thousand: 1e3, "Tsd.": 1e3, m: 1e6, M: 1e6, million: 1e6, "Mio.": 1e6 },
  ...{ B: 1e9, bn: 1e9, billion: 1e9, "Mrd.": 1e9, Md: 1e9 },
};
const CURRENCY = /\p{Sc}|EUR|USD|CHF|Fr\./u;

/** "2025, North: 1250 €", "… 12.5 %", and "… 1200000 €" for 1.2 in "€#m". */
export function figureLine(names: readonly string[], figure: number, unit: string): string {
  const [currency = ""] = unit.match(CURRENCY) ?? [];
  const rest = unit.replace(currency, "").replace(/[#\s]/g, "");
  const times = currency ? TIMES[rest] : undefined;
  const amount = Number((figure * (times ?? 1)).toPrecision(12));
  return `${names.filter(Boolean).sort().join(", ")}: ${amount} ${times ? currency : currency + rest}`.trim();
}

/** The figures as labels print them. Bars that don't fit their labels are named, too. Of names, only `known` ones are. */
export function figureLines({ table, spec }: ChartModel, known?: readonly string[]): string[] {
  const scales = new Map<string, number>();
  return table.series.flatMap(({ id, name }, row) =>
    table.categories.flatMap((category, column) => {
      const value = table.values[row][column];
      if (typeof value !== "number") return [];
      const cell = { table, seriesId: id, categoryIndex: column, isLevel: false };
      const text = formatFigure(value, figureFormat(spec, "value", cell), { forceZero: true });
      const printed = printedNumber(text) ?? { value: 0, words: text };
      const names = [name, category].filter((each) => !known || known.includes(each));
      const line = figureLine(names, printed.value, printed.words);
      const [number, unit] = line.split(": ").at(-1)!.split(" ");
      const scale = value / Number(number);
      if (value && !scales.has(unit)) scales.set(unit, scale);
      const isOff = value && Math.abs(scale / scales.get(unit)! - 1) > 1e-6;
      return [isOff ? `${line}, with a bar for ${value}` : line];
    }),
  );
}
