// What users ask of a chart.
import type { Random } from "../../gallery/sweep/random";
import { type Call, type Cell, callsFor, callsInOtherUnit, type Told } from "./calls";
import {
  inventedSteps,
  isPeriod,
  type Meaning,
  NEWCOMERS,
  nextPeriod,
  type Series,
  WITH_GAPS,
} from "./charts";
import {
  AMOUNTS,
  COUNT,
  decimalsOf,
  type Figure,
  inventedFigures,
  MEASURES,
  magnitudesOf,
  PERCENT,
  type Unit,
  withSign,
} from "./figures";
import { LARGE, SMALL, WHOLE } from "./notations";

export interface Wish {
  meant: Meaning;
  /** The same wish in the forms in which models send it. */
  calls: Call[];
  /** Looks that were asked for; all others stay. */
  asked?: Asked;
}

export interface Asked {
  title?: string;
  colors?: Record<string, string>;
  highlight?: { categories?: string[]; series?: string[] };
  /** From the first to the last category. */
  hasArrow?: true;
  /** The series come in reverse order. */
  isTurned?: true;
  /** The labels print the figures in their new unit. */
  isRescaled?: true;
}

/** By their names. Those that nobody would have for this chart are false. `printed` is the number of the first label. */
export function wishesFor(was: Meaning, told: Told, printed: number | undefined, random: Random) {
  const { type, categories, series } = was;
  const [isBridge, isRing, isScatter] = ["waterfall", "donut", "scatter"].map((name) => name === type);
  const [first, ...rest] = series;
  const columns = series.filter(({ isLine }) => !isLine);
  const lines = series.filter(({ isLine }) => isLine);
  const isPlain = lines.length === 0;
  const hasSeries = !isBridge && !isRing;
  const hasTypes = hasSeries && !isScatter;
  const hasNamedSeries = rest.length > 0 && !isScatter;

  /** New figures of the same size. */
  const more = (figures: readonly Figure[], count = 1): number[] => {
    const sizes = figures.slice(isBridge ? 1 : 0).flatMap((figure) => Math.abs(Number(figure)) || []);
    const range = { from: Math.min(...sizes) * 0.7, to: Math.max(...sizes) * 1.4 };
    return inventedFigures(random, { decimals: Math.max(...sizes.map(decimalsOf)), ...range }, count, sizes);
  };
  const others = (figures: readonly Figure[]): Figure[] => {
    const fresh = more(figures, figures.length);
    const isKept = (old: Figure, i: number) => !old || old === "total" || (isBridge && i === 0);
    return figures.map((old, i) => (isKept(old, i) ? old : Number(old) < 0 ? -fresh[i] : fresh[i]));
  };
  const inThousandths = (figures: readonly Figure[]) =>
    others(figures).map((figure) => (typeof figure === "number" ? Math.round(figure * 1000) : figure));
  const each = (change: (figures: Figure[]) => Figure[], names = categories, unit?: Unit): Meaning => ({
    ...was,
    categories: names,
    series: series.map((own) => ({ ...own, figures: change(own.figures), unit: unit ?? own.unit })),
  });
  const withSeries = (own: Series, changes: Partial<Series>): Meaning => ({
    ...was,
    series: series.map((each) => (each === own ? { ...own, ...changes } : each)),
  });
  const withFigure = (own: Series, c: number, figure: Figure) =>
    withSeries(own, { figures: own.figures.with(c, figure) });
  const table = (meant: Meaning, changes: Call = {}): Wish => ({
    meant,
    calls: callsFor(was, told, meant, random).map((call) => ({ ...changes, ...call })),
  });

  const place = isBridge ? 1 : categories.length - 1;
  const [oldest, end] = isBridge ? [1, categories.length - 1] : [0, categories.length];
  const last = categories[categories.length - 1];
  const next = isScatter ? String(Number(last) + 15) : nextPeriod(last);
  const known = [...categories, ...series.map(({ name }) => name)];
  const newcomer = NEWCOMERS.find((name) => !known.includes(name)) ?? "";
  const longer = categories.toSpliced(end, 0, next ?? newcomer);
  const added = { ...columns[0], name: newcomer, figures: others(columns[0].figures) };
  const left = rest.length === 1 ? [{ ...rest[0], isLine: false }] : rest;
  const anyUnit = random.pick([PERCENT, random.pick(AMOUNTS), random.pick(MEASURES)]);
  const finer = AMOUNTS.find(
    ({ sign, factor }) => sign === first.unit.sign && factor === first.unit.factor / 1000,
  );
  const otherType = hasTypes ? random.pick(otherTypes(was)) : "";
  const hasBars = type !== "line" && !isScatter;

  const wishes: Record<string, Wish | false | undefined> = {
    // New figures.
    "one figure changed": table(withFigure(first, place, more(first.figures)[0])),
    "one figure of the line changed":
      !isPlain && table(withFigure(lines[0], place, more(lines[0].figures)[0])),
    "a gap": WITH_GAPS.includes(type) && table(withFigure(first, 1, null)),
    "a zero": WITH_GAPS.includes(type) && table(withFigure(first, 1, 0)),
    "a loss":
      ["clusteredBar", "line", "waterfall"].includes(type) &&
      table(withFigure(first, 1, -more(first.figures)[0])),
    "other figures": table(each(others)),
    "a column more": table(each((figures) => figures.toSpliced(end, 0, ...more(figures)), longer)),
    "a column less":
      categories.length > 2 &&
      table(each((figures) => figures.toSpliced(oldest, 1), categories.toSpliced(oldest, 1))),
    "a new period for the oldest":
      next !== undefined &&
      !isScatter &&
      categories.length > 1 &&
      table(each((figures) => [...figures.slice(1), ...more(figures)], [...categories.slice(1), next])),
    "a series more": hasSeries && table({ ...was, series: [...columns, added, ...lines], order: "as sent" }),
    "a series less": hasSeries && rest.length > 0 && table({ ...was, series: left, order: "either" }),
    "a series in place of another":
      hasNamedSeries &&
      isPlain &&
      table(withSeries(rest[0], { name: "Successor", figures: others(rest[0].figures) })),
    "other figures, the series turned":
      hasNamedSeries && isPlain && table({ ...was, series: each(others).series.toReversed() }),
    "a line of percentages": isPlain && lineOfPercentages(was, told, random),

    // New units.
    "a unit for the same figures": first.unit === COUNT && isPlain && sameFiguresIn(anyUnit, was, told),
    "a smaller unit": finer && isPlain && inOtherUnit(was, told, each(inThousandths, categories, finer)),
    "another magnitude": isPlain && inOtherMagnitude(was, told, printed, random),
    ...(isPlain && figuresOfAnotherKind(was, told, random)),

    // Another type or order. Periods have an order of their own.
    "another type": hasTypes && {
      meant: { ...was, type: otherType, order: "either" },
      calls: [{ chart_type: otherType }, { chart_type: otherType, table: told.table }],
    },
    "another type with other figures":
      hasTypes && table({ ...each(others), type: otherType, order: "either" }, { chart_type: otherType }),
    "another order": !isBridge && !isScatter && !isPeriod(categories[0]) && inAnotherOrder(was, told),
    "a renamed series": hasNamedSeries && renamedSeries(was, told),
    "the series in another order":
      hasNamedSeries && isPlain && type !== "line" && withTurnedSeries(was, told),

    // Looks.
    "a title": look(was, { title: "Only this" }),
    "a colour": look(was, {
      colors: { [rest[0] || type === "line" ? first.name : categories[1]]: "#0f766e" },
    }),
    "a highlight": hasBars
      ? look(was, { highlight: { categories: [categories[1]] } })
      : rest.length > 0 && look(was, { highlight: { series: [rest[0].name] } }),
    "an arrow": !told.annotations && arrow(was),
  };
  return Object.entries(wishes).flatMap(([kind, wish]) => (wish ? [{ kind, ...wish }] : []));
}

const look = (meant: Meaning, asked: Asked): Wish => ({ meant, calls: [{ ...asked }], asked });

function arrow(meant: Meaning): Wish | false {
  const { type, categories, series } = meant;
  if (!["stackedBar", "clusteredBar", "line", "waterfall"].includes(type)) return false;
  const needsSeries = type === "line" || (type === "clusteredBar" && series.length > 1);
  const from = { category_index: 0, ...(needsSeries && { series_index: 0 }) };
  const to = { ...from, category_index: categories.length - 1 };
  return { meant, calls: [{ annotations: [{ kind: "delta", from, to }] }], asked: { hasArrow: true } };
}

function inAnotherOrder(was: Meaning, { table }: Told): Wish {
  const categories = table.categories.toReversed();
  const values = table.values.map((row) => row.toReversed());
  const series = was.series.map((own) => ({ ...own, figures: own.figures.toReversed() }));
  return {
    meant: { ...was, categories: was.categories.toReversed(), series, order: "as sent" },
    calls: [{ table: { ...table, categories, values }, sort: "none" }],
  };
}

function withTurnedSeries(meant: Meaning, { table }: Told): Wish {
  const turned = { ...table, series: table.series.toReversed(), values: table.values.toReversed() };
  return { meant, calls: [{ table: turned }], asked: { isTurned: true } };
}

function otherTypes({ type, series }: Meaning): string[] {
  // Small shares have no room for a label.
  const sizes = series.flatMap(({ figures }) => figures.map(Number));
  const isWhole = Math.min(...sizes) > Math.max(...sizes) / 20;
  const ofMany = ["stackedBar", "clusteredBar", ...(isWhole ? ["line", "stackedBar100", "mekko"] : ["line"])];
  const ofOne = ["stackedBar", "line", ...(isWhole ? ["donut"] : [])];
  const hasLine = series.some(({ isLine }) => isLine);
  const types = series.length === 1 ? ofOne : hasLine ? ofMany.slice(0, 2) : ofMany;
  return types.filter((name) => name !== type);
}

function lineOfPercentages(was: Meaning, { table }: Told, random: Random): Wish | false {
  const { type, categories, series } = was;
  // Labels in full billions leave no room for those of a line.
  const hasRoom = table.values.flat().every((cell) => String(cell).length < 10);
  if (!["stackedBar", "clusteredBar"].includes(type) || series[0].unit === PERCENT || !hasRoom) return false;
  const name = "Growth, %";
  const figures = inventedFigures(random, WHOLE, categories.length);
  const toldFigures = table.categories.map((category) => figures[categories.indexOf(category)]);
  const withLine = (values: Cell[]) => ({
    line_series: [name],
    table: { ...table, series: [...table.series, { name }], values: [...table.values, values] },
  });
  return {
    meant: { ...was, series: [...series, { name, unit: PERCENT, figures, isLine: true }], order: "either" },
    calls: [withLine(toldFigures), withLine(toldFigures.map((figure) => `${figure}%`))],
  };
}

function sameFiguresIn(unit: Unit, was: Meaning, { table }: Told): Wish {
  const withUnit = (cell: Cell) => (typeof cell === "number" ? withSign(cell, unit) : cell);
  return {
    meant: { ...was, series: was.series.map((own) => ({ ...own, unit })) },
    calls: [
      { unit: unit.name },
      { unit: unit.name, table },
      { table: { ...table, values: table.values.map((row) => row.map(withUnit)) } },
    ],
  };
}

function renamedSeries(was: Meaning, { table }: Told): Wish {
  const [first, second] = was.series;
  const renamed = <Named extends { name: string }>(own: Named) =>
    own.name === (second.isLine ? first : second).name ? { ...own, name: "Renamed" } : own;
  return {
    meant: { ...was, series: was.series.map(renamed) },
    calls: [{ table: { ...table, series: table.series.map(renamed) } }],
  };
}

const inOtherUnit = (was: Meaning, told: Told, meant: Meaning): Wish => ({
  meant,
  calls: callsInOtherUnit(was, told, meant),
});

/** Percentages become amounts, and so on. */
function figuresOfAnotherKind(was: Meaning, told: Told, random: Random): Record<string, Wish> {
  const kinds = {
    percentages: PERCENT,
    counts: COUNT,
    amounts: random.pick(AMOUNTS),
    measures: random.pick(MEASURES),
  };
  const [kind, unit] = random.pick(
    Object.entries(kinds).filter(([, { sign }]) => sign !== was.series[0].unit.sign),
  );
  const range = unit === COUNT ? LARGE : random.pick([WHOLE, SMALL]);
  const { length } = was.categories;
  const figures = () =>
    was.type === "waterfall"
      ? inventedSteps(random, range, length - 2)
      : inventedFigures(random, range, length);
  const meant = { ...was, series: was.series.map((own) => ({ ...own, unit, figures: figures() })) };
  return { [`${kind} in place of other figures`]: inOtherUnit(was, told, meant) };
}

function inOtherMagnitude(
  was: Meaning,
  told: Told,
  printed: number | undefined,
  random: Random,
): Wish | false {
  const { unit } = was.series[0];
  const isAmount = unit.sign !== "%" && [...AMOUNTS, COUNT].some(({ sign }) => sign === unit.sign);
  const possible =
    isAmount && printed ? magnitudesOf(unit).flatMap((each) => inMagnitude(was, each, printed) ?? []) : [];
  if (possible.length === 0) return false;
  const { meant, calls } = inOtherUnit(was, told, random.pick(possible));
  // Without a name of the unit, plain numbers would be taken for those in the present one.
  const clear = calls.filter((call) => call.unit || meant.series[0].unit.name);
  return { meant, calls: clear, asked: { isRescaled: true } };
}

/** The same amounts in this unit, rounded as people would; undefined if nobody would ask for it. */
function inMagnitude({ series, ...others }: Meaning, unit: Unit, printed: number): Meaning | undefined {
  const scale = series[0].unit.factor / unit.factor;
  const figures = series.flatMap((own) =>
    own.figures.flatMap((figure) => (figure && figure !== "total" ? [figure * scale] : [])),
  );
  const sizes = figures.map(Math.abs);
  const isPresent = Math.abs(printed / figures[0]) > 0.9 && Math.abs(printed / figures[0]) < 1.1;
  if (isPresent || Math.max(...sizes) < 1 || Math.max(...sizes) >= 1e7) return undefined;
  const decimals = [0, 1, 2].find((count) =>
    sizes.every((size) => Math.abs(Number(size.toFixed(count)) / size - 1) < 0.04),
  );
  if (decimals === undefined) return undefined;
  const shown = (figure: Figure) =>
    typeof figure === "number" ? Number((figure * scale).toFixed(decimals)) : figure;
  return { ...others, series: series.map((own) => ({ ...own, unit, figures: own.figures.map(shown) })) };
}
