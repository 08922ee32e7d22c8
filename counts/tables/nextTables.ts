// The next month's or year's table, pasted over a chart that somebody has worked on.
import type { Random } from "../../gallery/sweep/random";
import { sumOf } from "../../src/base/lists";
import { pointKey } from "../../src/kernel/model/chartModel";
import { added, additionLine, additionLines, changed, type What } from "./additions";
import { figureLines } from "./figureLines";
import {
  between,
  copied,
  figureWriter,
  type InventedTable,
  inventTable,
  isAmbiguous,
  linesOf,
  partsOf,
  pasted,
  withCells,
} from "./inventedTable";
import { LANGUAGES, type Language, MONTHS, periodNames } from "./languages";
import { type Invent, paste, type TableCase, type } from "./tableCase";

const { English, German, Swiss } = LANGUAGES;

export const NEXT_TABLES: Record<string, Invent> = {
  "next table: figures"(random, language) {
    const { first, next } = twoStates(random, language);
    return pasted(random, [first, next]);
  },

  /** 231 becomes 231.482. */
  "next table: three decimals"(random) {
    const { first, next } = twoStates(random, random.pick([English, Swiss]), random.size(5, 900));
    return pasted(random, [printed(first, random.pick([0, 0, 1])), printed(next, 3)]);
  },

  /** 1420 becomes 1.660. */
  "next table: thousands with points"(random) {
    const { first, next } = twoStates(random, German, random.size(1500, 9000));
    const write = figureWriter(random, { ...German, thousands: [""] });
    return pasted(random, [{ ...printed(first, 0), write }, printed(next, 0)]);
  },

  /** Where all are like "4.540", nobody can tell whether they are thousands; the next table has "813" among them. */
  "next table: the first one can't be told"(random) {
    const { first, next } = twoStates(random, German, random.size(1500, 6000));
    const write = figureWriter(random, { ...German, thousands: ["."] });
    const [before, now] = [first, next].map((table) => ({ ...printed(table, 0), write }));
    if (!isAmbiguous(before) || isAmbiguous(now)) return undefined;
    const isTurned = random.chance(0.4);
    return {
      chart: "clusteredBar",
      acts: [before, now].map((table) => paste(copied(table, isTurned))),
      means: linesOf(now),
      read: figureLines,
    };
  },

  /** 1.2 becomes 1,230, or the other way round. */
  "next table: in another size"(random, language) {
    const { first, next } = twoStates(random, language, random.size(800, 900_000));
    const decimals = random.pick([1, 2]);
    const tables = random.chance(0.5)
      ? [printed(first, decimals, 1000), printed(next, 0)]
      : [printed(first, 0), printed(next, decimals, 1000)];
    return isAmbiguous(tables[1]) ? undefined : pasted(random, tables);
  },

  /** Labels that somebody has put into millions go on telling the truth when the figures come in thousands. */
  "next table: labels in millions": (random, language) => nextUnderLabels(random, language, "€#m", 6),
  "next table: labels in words": (random, language) =>
    nextUnderLabels(
      random,
      language,
      random.pick(["# €m", "EUR #m", "# EUR m", "# Mio. €", "# million €"]),
      6,
    ),
  "next table: labels in TEUR": (random, language) =>
    nextUnderLabels(random, language, random.pick(["# TEUR", "# T€", "# €k"]), 3),

  "next table: arrow": nextWith(["arrow"]),
  "next table: highlighted bar": nextWith(["red bar"]),
  "next table: moved label": nextWith(["moved label"]),
  "next table: own colour": nextWith(["own colour"]),
  "next table: own words": nextWith(["own words"]),
  "next table: highlighted bar with words": nextWith(["red bar", "own words"]),
  "next table, but shorter": nextWith(["arrow", "red bar"], { isShorter: true }),
  "next table, turned": nextWith(["arrow", "red bar", "own colour"], { isTurned: true }),

  /** Other programs mostly have the series side by side: the chart stays as it lies. */
  "next table: series side by side"(random, language) {
    const { first, next } = twoStates(random, language);
    if (first.rows.length < 2 || isAmbiguous(first)) return undefined;
    const seriesLine = (name: string) => `series ${name}`;
    return {
      chart: random.pick(["clusteredBar", "bar", "line"]),
      acts: [paste(copied(first)), paste(copied(next, true))],
      means: [...next.rows.map(seriesLine), ...linesOf(next)],
      read: (chart) => [...chart.table.series.map(({ name }) => seriesLine(name)), ...figureLines(chart)],
    };
  },

  /** Plans get longer, and forecasts become actual figures. */
  "next table: hatched forecasts"(random, language) {
    const rows = random.some(language.parts, 1, 4);
    const inventYears = (start: number) => {
      const [actual, count] = [random.whole(1, 4), random.whole(1, 3)];
      const columns = Array.from(
        { length: actual + count },
        (_, i) => `${start + i}${i < actual ? "" : "E"}`,
      );
      return inventTable(random, language, { rows, columns });
    };
    const [first, next] = [inventYears(2022), inventYears(2022 + random.whole(0, 2))];
    const isForecast = (name: string) => name.endsWith("E");
    const hatched = changed("hatched forecasts", ({ table, spec }) => {
      const keys = table.series.flatMap(({ id }) =>
        table.categories.flatMap((name, index) => (isForecast(name) ? pointKey(id, index) : [])),
      );
      return {
        points: { ...spec.points, ...Object.fromEntries(keys.map((key) => [key, { pattern: "dots" }])) },
      };
    });
    return {
      chart: random.pick(["clusteredBar", "bar"]),
      acts: [paste(copied(first)), hatched, paste(copied(next))],
      means: rows.flatMap((row) => next.columns.filter(isForecast).map((name) => `${row}, ${name}`)),
      read: ({ table, spec }) =>
        table.series.flatMap(({ id, name }) =>
          table.categories
            .filter((_, index) => spec.points?.[pointKey(id, index)]?.pattern)
            .map((category) => `${name}, ${category}`),
        ),
    };
  },

  /** The amounts under a sum in the hole change, come in full, or become shares of it. */
  "sum in a doughnut's hole"(random, { parts }) {
    const names = random.some(parts.slice(0, 7), 3, 6);
    const before = names.map(() => random.whole(20, 900));
    const now = before.map((amount) => Math.round(amount * random.between(0.9, 1.1)));
    const isPasted = random.chance(0.5);
    const become = random.pick(["amounts", "shares", ...(isPasted ? ["in full"] : [])]);
    const sum = sumOf(become === "shares" ? before : now);
    const texts = now.map((amount) => {
      if (become === "shares") return `${Math.round((100 * amount) / sumOf(now))}%`;
      return become === "in full" ? `${amount},000,000` : `${amount}`;
    });
    const label = { value: `${sumOf(before)}`, caption: "€m" };
    const lines = (cells: readonly (string | number)[]) => names.map((name, i) => [name, `${cells[i]}`]);
    return {
      chart: "donut",
      acts: [
        paste(lines(before)),
        changed("a sum in the hole", ({ spec }) => ({ donut: { ...spec.donut, centerLabel: label } })),
        ...(isPasted ? [paste(lines(texts))] : texts.map((text, r) => type(r, 1, text))),
      ],
      means: [`${sum} €m`],
      read: ({ spec }) => {
        const { value = "", caption } = spec.donut?.centerLabel ?? {};
        return [`${value.replaceAll(",", "")} ${caption}`];
      },
    };
  },

  /** Slices come with or without a header. One of them may have another name, or be gone. */
  "next slices"(random, { parts }) {
    const names = random.some(parts.slice(0, 7), 3, 7);
    const at = random.whole(0, names.length - 1);
    const isRenamed = random.chance(0.5);
    const now = isRenamed ? parts.at(-1)! : names[at];
    const next = isRenamed ? names.with(at, now) : names.toSpliced(at + (at ? -1 : 1), 1);
    const table = (list: readonly string[]) => {
      const lines = list.map((name) => [name, `${random.whole(5, 60)} %`]);
      return paste(random.chance(0.6) ? [["Segment", "Share"], ...lines] : lines);
    };
    return {
      chart: "donut",
      acts: [table(names), added("own colour", names[at]), table(next)],
      means: [additionLine("own colour", now)],
      read: additionLines,
    };
  },
};

/** Two tables of one business, the second `step` periods later. Figures that both have are the same. */
function twoStates(random: Random, language: Language, size = random.size(20, 2e6)) {
  const count = random.whole(3, 7);
  const step = random.pick([1, 1, 1, 1, 2, 3, count]);
  const rows = random.some(language.parts, 1, 5);
  const columns = periodNames(random, count + step, language.months);
  const whole = inventTable(random, language, { rows, columns }, partsOf(random, rows, size));
  return { first: between(whole, 0, count), next: between(whole, step), step };
}

/** Labels print the next table's figures in the unit that somebody has chosen for them, of 10 to this power. */
function nextUnderLabels(
  random: Random,
  language: Language,
  unit: string,
  unitPower: number,
): TableCase | undefined {
  const states = twoStates(random, language, random.size(2, 300));
  const [first, next] = [states.first, states.next].map((table) =>
    withCells(table, ({ figure }) => ({ figure: Number(figure.toFixed(1)), decimals: 1 })),
  );
  const powers = random.some(unitPower === 6 ? [0, 3, 6] : [0, 3], 2);
  const [power, nextPower] = random.chance(0.5) ? powers : powers.toReversed();
  const inPower = (table: InventedTable, to: number) => printed(table, to === 6 ? 1 : 0, 10 ** (to - 6));
  const tables = [inPower(first, power), inPower(next, nextPower)];
  const made = isAmbiguous(tables[1]) ? undefined : pasted(random, tables);
  if (!made) return undefined;
  const [prefix, suffix] = unit.split("#");
  const value = { magnitude: unitPower - power, prefix, suffix, decimals: unitPower === 6 ? 1 : 0 };
  const labels = changed(`labels in ${unit}`, ({ spec }) => ({ formats: { ...spec.formats, value } }));
  const means = linesOf(withCells(inPower(next, unitPower), () => ({ unit })));
  return { ...made, chart: "clusteredBar", acts: made.acts.toSpliced(1, 0, labels), means };
}

/** The table with so many decimals, in `per` euros. */
const printed = (table: InventedTable, decimals: number, per = 1) =>
  withCells(table, ({ figure }) => ({ figure: figure / per, decimals }));

/** The next table over a chart with additions. */
function nextWith(whats: What[], { isShorter = false, isTurned = false } = {}): Invent {
  return (random) => {
    const months = random.pick(Object.values(MONTHS));
    const { first, next: whole, step } = twoStates(random, { ...English, months });
    const next = isShorter ? between(whole, 1) : whole;
    const [old, now] = [first.columns, next.columns];
    // A lone row is turned back by the chart itself.
    if (isTurned && first.rows.length < 2) return undefined;
    // There is no room for an arrow, or the former forecast has become a period like others.
    if (isShorter && (now.length < 3 || now.includes(old.at(-1)!))) return undefined;

    // What stands at the last period, or before a forecast, stands there in the next table, too. But words tell what
    // happened in one period: they stay with it, as does what they explain, and go when it goes.
    const areWords = whats.includes("own words");
    const last = isShorter ? -2 : -1;
    const event = random.whole(0, old.length - 1);
    const [to, toNow] = areWords ? [event, event - step] : [last, last];
    const isGone = areWords && toNow < 0;
    // The next January isn't the one that the words were about.
    if (isGone && now.includes(old[to])) return undefined;

    const from = isShorter ? 0 : random.pick([0, 0, -2]);
    const row = random.pick(first.rows);
    const sorted = { ...next, rows: next.rows.toReversed(), cells: next.cells.toReversed() };
    const acts = [
      paste(copied(first)),
      ...whats.map((what) => added(what, row, old.at(to), old.at(from))),
      paste(copied(random.pick([next, next, sorted]), isTurned)),
    ];
    return {
      chart: random.pick(["clusteredBar", "bar", "line"]),
      acts,
      means: isGone ? [] : whats.map((what) => additionLine(what, row, now.at(toNow), now.at(from))),
      read: additionLines,
    };
  };
}
