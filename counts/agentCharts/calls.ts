// The calls by which a language model would change the figures of a chart after reading it.
import type { Random } from "../../gallery/sweep/random";
import type { DataChartInput } from "../../src/chartInput/chartInputTypes";
import type { Meaning } from "./charts";
import { rounded, type Unit, written } from "./figures";

/** Arguments of `update_chart`. */
export type Call = Record<string, unknown>;

/** A chart as `get_slide` tells it. */
export type Told = DataChartInput;

/** The figures in each form in which a model would send them after reading the present ones. */
export function callsFor(was: Meaning, told: Told, meant: Meaning, random: Random): Call[] {
  const { categories, series } = meant;
  const { unit } = series[0];
  const isNewUnit = unit !== was.series[0].unit;
  const toldCell = (row: number, category: string) =>
    told.table.values[row][told.table.categories.indexOf(category)];
  const tableOf = (write: (figure: number, unit: Unit, column: number) => number | string, keeps = true) => ({
    categories,
    series: meant.type === "donut" ? told.table.series : series.map(({ name }) => ({ name })),
    values: series.map((own) =>
      own.figures.map((figure, c) => {
        const row = was.series.findIndex((each) => each.name === own.name && each.unit === own.unit);
        const isKept = was.series[row]?.figures[was.categories.indexOf(categories[c])] === figure;
        if (keeps && isKept) return toldCell(row, categories[c]);
        return typeof figure === "number" ? write(figure, own.unit, c) : figure;
      }),
    ),
  });

  /** As the chart tells figures in this unit: 1.2 is 1200000 in some charts, and "€1.2M" in others. */
  const alike = (figure: number, own: Unit) => {
    const row = was.series.findIndex((each) => each.unit === own);
    if (row < 0) return { number: figure, text: written(figure, own.texts[0]) };
    const column = was.series[row].figures.findIndex(Number);
    const cell = toldCell(row, was.categories[column]);
    const [digits] = `${cell}`.match(/\d[\d,.]*/) ?? [""];
    const ratio = Number(digits.replaceAll(",", "")) / Math.abs(Number(was.series[row].figures[column]));
    const number = rounded(figure * 10 ** Math.round(Math.log10(ratio)));
    const text = typeof cell === "string" && written(number, cell.replace("-", "").replace(digits, "#"));
    return { number, text: text || number };
  };
  const spelling = random.pick(unit.texts);
  const tables = [
    tableOf((figure, own) => alike(figure, own).text),
    tableOf((figure, own) => written(figure, own.texts[0])),
    tableOf((figure, own) => written(figure, own === unit ? spelling : own.texts[0])),
  ];
  // New cells need their sign where others have one.
  const hasTexts = told.table.values.flat().some((cell) => typeof cell === "string" && /\d/.test(cell));
  const known = [...was.categories, ...was.series.map(({ name }) => name)];
  const isLonger = ![...categories, ...series.map(({ name }) => name)].every((name) => known.includes(name));
  const isUnsaid = series.some((own) => own.unit !== unit && !own.name.includes(own.unit.sign));
  if (!isNewUnit && !isUnsaid && !(hasTexts && isLonger))
    tables.push(
      tableOf((figure, own) => alike(figure, own).number),
      tableOf((figure, own, c) => (c % 2 ? written(figure, own.texts[0]) : alike(figure, own).number)),
    );
  const calls: Call[] = tables.map((table) => ({ table }));
  if (unit.name && series.every((own) => own.unit === unit)) {
    const table = tableOf((figure) => figure, false);
    calls.push({ unit: unit.name, table }, { unit: spelling.replace("#", "").trim(), table });
  }
  // Captions that name the old unit would be wrong.
  const named = (["title", "subtitle", "y_axis_title"] as const).filter((name) => isNewUnit && told[name]);
  const captions = Object.fromEntries(named.map((name) => [name, unit.name]));
  return calls.map((call) => ({ ...call, ...captions }));
}
