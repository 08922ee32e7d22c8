// What users ask of a chart.
import type { Random } from "../../gallery/sweep/random";
import type { NativeChartInput } from "../../src/chartInput/chartInputTypes";
import { type Call, callsFor, type Told } from "./calls";
import { BARS, inventedFigures, type Meaning, nextPeriod, type Series, WITH_GAPS } from "./charts";
import { type Figure, figuresLike, sizesOf, type Unit } from "./figures";
import { AMOUNTS, COUNT, MEASURES, magnitudesOf, PEOPLE, PERCENT, SIZES, WHOLE } from "./notations";

export interface Wish {
  meant: Meaning;
  /** The same wish in the forms in which models send it. */
  calls: Call[];
  /** Looks that were asked for; all others stay. */
  look?: NativeChartInput;
  /** A change of mind: this call comes first. */
  first?: Call;
}

/** By their names: a new wish is one more entry below. Those that nobody would have for this chart are false. */
export function wishesFor(was: Meaning, told: Told, random: Random) {
  const { type, categories, series } = was;
  const [first, second] = series;
  const line = series.find(({ isLine }) => isLine);
  const [isBridge, isScatter] = [type === "waterfall", type === "scatter"];
  const hasSeries = !isBridge && type !== "donut";
  const hasTypes = hasSeries && !isScatter;
  const isPlain = hasTypes && second && !line;

  /** Sends the table with these changes, and other arguments beside it. */
  const sent = (changes: Partial<Meaning>, beside: Call = {}): Wish => {
    const meant = { ...was, ...changes };
    const calls = callsFor(was, told, meant, random).map((call) => ({ ...beside, ...call }));
    const [{ title }] = calls;
    return { meant, calls, ...(typeof title === "string" && { look: { title } }) };
  };
  /** Asks for a look alone. */
  const look = (asked: NativeChartInput): Wish => ({ meant: was, calls: [{ ...asked }], look: asked });
  /** All series with other figures, and maybe in another unit. */
  const each = (change: (own: Series) => Figure[], unit?: Unit) =>
    series.map((own) => ({ ...own, unit: unit ?? own.unit, figures: change(own) }));
  /** Sends the table with changes in one series, or in one of its figures. */
  const one = (own: Series, changes: Partial<Series>) =>
    sent({ series: series.map((each) => (each === own ? { ...own, ...changes } : each)) });
  const figure = (own: Series, c: number, value: Figure) => one(own, { figures: own.figures.with(c, value) });
  // Steps of a waterfall are smaller than its start.
  const like = ({ figures }: Series) => (isBridge ? figures.slice(1) : figures);
  const fresh = (own: Series) => figuresLike(random, like(own))[0];
  const others = (own: Series) => inventedFigures(random, type, like(own), own.figures.length);

  const [oldest, end] = isBridge ? [1, categories.length - 1] : [0, categories.length];
  const last = categories.length - 1;
  const next = nextPeriod(categories[last]);
  const known = [...categories, ...series.map(({ name }) => name)];
  const newcomer = known.includes("Newcomer") ? "Latecomer" : "Newcomer";
  const newColumn = isScatter ? `${Number(categories[last]) + 15}` : (next ?? newcomer);
  const newSeries = { ...first, name: newcomer, figures: others(first) };
  const percents = figuresLike(random, WHOLE, categories.length);
  const growth = {
    name: random.pick(["Growth, %", "Growth"]),
    unit: PERCENT,
    figures: percents,
    isLine: true,
  };
  const chart_type = random.pick(otherTypes(was));
  const endAt = (category_index: number) => ({ category_index, series_index: 0 });

  const scaled = (unit: Unit, figures: readonly Figure[]) => {
    const ratio = first.unit.factor / unit.factor;
    return figures.map((value) =>
      typeof value === "number" ? Number((value * ratio).toPrecision(2)) : value,
    );
  };
  const magnitudes = magnitudesOf(first.unit).filter((unit) => {
    return sizesOf(scaled(unit, first.figures)).every((size) => size > 0.1 && size < 1e7);
  });
  const magnitude: Unit | undefined = random.pick(magnitudes);
  const finer = magnitudes.find(({ factor }) => factor < first.unit.factor);
  const kinds = {
    percentages: PERCENT,
    counts: PEOPLE,
    amounts: random.pick(AMOUNTS),
    measures: random.pick(MEASURES),
  };
  const [newKind, newUnit] = random.pick(
    Object.entries(kinds).filter(([, { sign }]) => sign !== first.unit.sign),
  );
  const newSize = random.pick(SIZES);

  const wishes: Record<string, Wish | false | undefined> = {
    // New figures.
    "one figure changed": figure(first, isBridge ? 1 : last, fresh(first)),
    "one figure of the line changed": line && figure(line, last, fresh(line)),
    "a gap": WITH_GAPS.includes(type) && figure(first, 1, null),
    "a zero": WITH_GAPS.includes(type) && figure(first, 1, 0),
    "a loss": ["clusteredBar", "line", "waterfall"].includes(type) && figure(first, 1, -fresh(first)),
    "other figures": sent({ series: each(others) }),
    "a column more": sent({
      categories: categories.toSpliced(end, 0, newColumn),
      series: each((own) => own.figures.toSpliced(end, 0, fresh(own))),
    }),
    "a column less":
      categories.length > 2 &&
      sent({
        categories: categories.toSpliced(oldest, 1),
        series: each(({ figures }) => figures.toSpliced(oldest, 1)),
      }),
    "a new period for the oldest":
      next !== undefined &&
      sent({
        categories: [...categories.slice(1), next],
        series: each((own) => [...own.figures.slice(1), fresh(own)]),
      }),
    "a series more": hasSeries && sent({ series: [newSeries, ...series], order: "as sent" }),
    "a series less": second && !second.isLine && sent({ series: series.slice(1), order: "either" }),
    "a series in place of another": isPlain && one(second, { name: "Successor", figures: others(second) }),
    "other figures, the series turned": isPlain && sent({ series: each(others).toReversed() }),
    "a line of percentages":
      BARS.includes(type) &&
      !line &&
      first.unit !== PERCENT &&
      sent({ series: [...series, growth], order: "either" }, { line_series: [growth.name] }),

    // New units.
    "a unit for the same figures":
      first.unit === COUNT && !line && sent({ series: each(({ figures }) => figures, newUnit) }),
    "a smaller unit": finer && !line && sent({ series: each((own) => scaled(finer, others(own)), finer) }),
    "another magnitude":
      magnitude && !line && sent({ series: each(({ figures }) => scaled(magnitude, figures), magnitude) }),
    [`${newKind} in place of other figures`]:
      !line &&
      sent({ series: each(() => inventedFigures(random, type, newSize, categories.length), newUnit) }),

    // Another type or order. Periods have an order of their own.
    "another type": hasTypes && {
      meant: { ...was, type: chart_type, order: "either" },
      calls: [{ chart_type }, { chart_type, table: told.table }],
    },
    "another type with other figures":
      hasTypes && sent({ series: each(others), type: chart_type, order: "either" }, { chart_type }),
    "another type and back": hasTypes && {
      meant: was,
      first: { chart_type: line ? "line" : chart_type },
      calls: [{ chart_type: type }],
    },
    "another type with its table turned around, and back": hasTypes &&
      !next && {
        ...sent({
          categories: categories.toReversed(),
          series: each(({ figures }) => figures.toReversed()),
          order: "either",
        }),
        first: { chart_type, table: turnedAround(told.table) },
        calls: [{ chart_type: type }],
      },
    "sorted by size": (hasTypes || type === "donut") && {
      meant: { ...was, order: second || type === "line" ? was.order : "by size" },
      calls: [{ sort: "value" }],
    },
    "another order":
      !isBridge &&
      !isScatter &&
      !nextPeriod(categories[0]) &&
      sent(
        {
          categories: categories.toReversed(),
          series: each(({ figures }) => figures.toReversed()),
          order: "as sent",
        },
        { sort: "none" },
      ),
    "a renamed series": hasTypes && second && one(line ? first : second, { name: "Renamed" }),
    "the series in another order": isPlain && sent({ series: series.toReversed() }),

    // Looks.
    "a title": !told.title && look({ title: "Only this" }),
    "a value axis": [...WITH_GAPS, "stackedBar100"].includes(type) && look({ value_axis: true }),
    "a colour": look({ colors: { [second || type === "line" ? first.name : categories[1]]: "#0f766e" } }),
    "a highlight":
      type === "line" || isScatter
        ? second && look({ highlight: { series: [second.name] } })
        : look({ highlight: { categories: [categories[1]] } }),
    "an arrow":
      (isBridge || WITH_GAPS.includes(type)) &&
      !told.annotations &&
      look({ annotations: [{ kind: "delta", from: endAt(0), to: endAt(last) }] }),
  };
  return wishes;
}

const turnedAround = ({ categories, series, values }: Told["table"]) => ({
  categories: categories.toReversed(),
  series,
  values: values.map((row) => row.toReversed()),
});

function otherTypes({ type, series }: Meaning): string[] {
  const sizes = series.flatMap(({ figures }) => figures.map(Number));
  // Small shares have no room for a label.
  const isEven = Math.min(...sizes) > Math.max(...sizes) / 20;
  const shares = series.length === 1 ? ["donut"] : ["stackedBar100", "mekko"];
  const types = series.some(({ isLine }) => isLine) ? BARS : [...WITH_GAPS, ...(isEven ? shares : [])];
  return types.filter((name) => name !== type);
}
