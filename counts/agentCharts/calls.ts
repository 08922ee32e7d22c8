// The calls by which a language model would change the figures of a chart after reading it.
import type { Random } from "../../gallery/sweep/random";
import type { Meaning, Series } from "./charts";
import { COUNT, grouped, PERCENT, rounded, withSign } from "./figures";

/** Arguments of `update_chart`. */
export type Call = Record<string, unknown>;
export type Cell = number | string | null;

/** A chart as `get_slide` tells it. */
export interface Told {
  table: { categories: string[]; series: { name: string }[]; values: Cell[][] };
  unit?: string;
  subtitle?: string;
  annotations?: object[];
}

/** Writes a figure of a series, which the chart has or will have in this row and column. */
type Writer = (figure: number, own: Series, row: number, column: number) => Cell;

/** The table in each form in which a model would send it after reading the present one. */
export function callsFor(was: Meaning, told: Told, meant: Meaning, random: Random): Call[] {
  const toldCell = (row: number, category: string) =>
    told.table.values[row][told.table.categories.indexOf(category)];
  const formerRow = ({ name }: Series) => was.series.findIndex((own) => own.name === name);
  const table = (write: Writer) =>
    tableOf(meant, told, (figure, own, c) => {
      const row = formerRow(own);
      const isKept = was.series[row]?.figures[was.categories.indexOf(meant.categories[c])] === figure;
      return isKept ? toldCell(row, meant.categories[c]) : write(figure, own, Math.max(row, 0), c);
    });
  const number = (figure: number, _: Series, row: number) => rounded(figure * toldScale(was, told, row));
  /** As the figures that are there. */
  const asTold = (figure: number, own: Series, row: number): Cell => {
    const cell = toldCell(row, was.categories[was.series[row].figures.findIndex(Number)]);
    const like = number(figure, own, row);
    if (typeof cell !== "string") return like;
    const text = cell.replace("-", "").replace(/[\d,.]*\d/, grouped(Math.abs(like)));
    return like < 0 ? `-${text}` : text;
  };
  const spelling = new Map(meant.series.map(({ unit }) => [unit, random.pick(unit.texts)]));
  const writers: Writer[] = [
    asTold,
    withUnit,
    (figure, { unit }) => withSign(figure, unit, spelling.get(unit)),
    (figure, own) => (figure < 0 ? `(${withUnit(-figure, own)})` : withUnit(figure, own)),
  ];
  // New cells need their sign where others have one.
  const isLonger =
    meant.series.some((own) => formerRow(own) < 0) ||
    meant.categories.some((name) => !was.categories.includes(name));
  const canBePlain = !hasTexts(told) || !isLonger;
  if (canBePlain)
    writers.push(number, (figure, own, row, c) => (c % 2 ? withUnit(figure, own) : number(figure, own, row)));
  const calls: Call[] = writers.map((write) => ({ table: table(write) }));
  if (canBePlain && meant.categories.every((name) => /^\d{4}$/.test(name)))
    calls.push({ table: { ...table(number), categories: meant.categories.map(Number) } });
  const units = new Set(meant.series.flatMap(({ name, unit }) => (name.endsWith("%") ? [] : [unit])));
  const [{ name, texts }] = [...units, COUNT];
  if (name && units.size === 1) {
    const numbers = tableOf(meant, told, (figure) => figure);
    const otherName = random.pick(texts).replace("#", "").trim();
    calls.push({ unit: name, table: numbers }, { unit: otherName, table: numbers });
  }
  // "1.250 Mio. €" may be a thousand millions.
  return calls.filter((call) => !/[.,]\d{3}\D{0,2}(?:Mio|Mrd|T€)/.test(JSON.stringify(call)));
}

/** With the unit's name, or with texts that have it. */
export function callsInOtherUnit(was: Meaning, told: Told, meant: Meaning): Call[] {
  const { unit } = meant.series[0];
  const name = unit.name || "people";
  // A subtitle that names the old unit would be wrong.
  const subtitle = told.subtitle ? { subtitle: name } : {};
  const numbers = tableOf(meant, told, (figure) => figure);
  const named = { unit: name, ...subtitle, table: numbers };
  if (unit.texts[0] === "#") {
    // Over figures with a unit, plain numbers have that unit.
    const isPercent = was.series.some((own) => own.unit === PERCENT);
    const hasUnit = told.unit || told.subtitle || hasTexts(told) || isPercent;
    return hasUnit ? [named] : [named, { table: numbers }];
  }
  const texts = tableOf(meant, told, (figure) => withSign(figure, unit));
  return [named, { ...subtitle, table: texts }, { unit: name, ...subtitle, table: texts }];
}

const withUnit = (figure: number, { unit }: Series) => withSign(figure, unit);

function tableOf(
  { type, categories, series }: Meaning,
  told: Told,
  write: (figure: number, own: Series, c: number) => Cell,
) {
  return {
    categories,
    series: type === "donut" ? told.table.series : series.map(({ name }) => ({ name })),
    values: series.map((own) =>
      own.figures.map((figure, c) => (typeof figure === "number" ? write(figure, own, c) : figure)),
    ),
  };
}

/** By what figures are multiplied when they are told: a chart in millions may be told in full euros. */
function toldScale({ categories, series }: Meaning, { table }: Told, row: number): number {
  const place = series[row].figures.findIndex(Number);
  const cell = table.values[row][table.categories.indexOf(categories[place])];
  const number = Number(String(cell).replace(/[^\d.-]/g, ""));
  return 10 ** Math.round(Math.log10(Math.abs(number / Number(series[row].figures[place]))));
}

const hasTexts = ({ table }: Told) =>
  table.values.flat().some((cell) => typeof cell === "string" && /\d/.test(cell));
