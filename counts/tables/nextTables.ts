// The next month's or year's table, pasted over a chart that somebody has worked on.
import type { Random } from "../../gallery/sweep/random";
import { additionLines, type What } from "./additions";
import { figureLine } from "./figureLines";
import { copied, type InventedTable, inventTable, isAmbiguous, pastedOver, someRows } from "./inventedTable";
import { anyLanguage, LANGUAGES, type Language, MONTHS, periodNames } from "./languages";
import type { Invent } from "./tableCase";

export const NEXT_TABLES: Record<string, Invent> = {
  "next table: figures": (random) => {
    const { first, next } = twoStates(random, anyLanguage(random));
    return pastedOver(random, [first, next], random.chance(0.3));
  },
  /** 231 becomes 231.482. */
  "next table: three decimals": (random) => {
    const ways = [{ decimals: random.pick([0, 0, 1]) }, { decimals: 3 }];
    const language = random.pick([LANGUAGES.English, LANGUAGES.Swiss]);
    return pastedOver(random, inTwoWays(random, language, random.size(5, 900), ways));
  },
  /** 1420 becomes 1.660. */
  "next table: thousands with points": (random) =>
    pastedOver(
      random,
      inTwoWays(random, LANGUAGES.German, random.size(1500, 9000), [{ thousands: [""] }, {}]),
    ),
  /** 1.2 becomes 1,230, or the other way round. */
  "next table: in another size": (random) => {
    const ways = [{ per: 1000, decimals: random.pick([1, 2]) }, {}];
    const sorted = random.chance(0.5) ? ways.toReversed() : ways;
    const tables = inTwoWays(random, anyLanguage(random), random.size(800, 900_000), sorted);
    return isAmbiguous(tables[1]) ? undefined : pastedOver(random, tables);
  },
  "next table: labels in millions": underOwnLabels,
  "next table: arrow": nextWith(["arrow"], toLastPeriod),
  "next table: highlighted bar": nextWith(["red bar"], inLastPeriod),
  "next table: moved label": nextWith(["moved label"], inLastPeriod),
  "next table: own colour": nextWith(["own colour"], ({ row }) => ({ after: row })),
  "next table: own words": nextWith(["own words"], inOnePeriod),
  "next table: highlighted bar with words": nextWith(["red bar", "own words"], inOnePeriod),
  "next table, but shorter": nextWith(["arrow", "red bar"], beforeForecast, { cut: 1 }),
  "next table, turned and transposed": nextWith(["arrow", "red bar", "own colour"], inTurnedTable, {
    isTurned: true,
  }),
  "next slices": nextSlices,
};

/** Two tables of one business, the second some periods later. Figures that both have are the same. */
function twoStates(random: Random, language: Language, months = language.months, cut = 0) {
  const count = random.whole(3 + cut, 7);
  const step = random.pick([1, 1, 1, 1, 2, 3, count]);
  const columns = periodNames(random, count + step, months);
  const whole = inventTable(random, language, { rows: someRows(random, language.parts), columns });
  const between = (from: number, to: number): InventedTable => ({
    ...whole,
    columns: columns.slice(from, to),
    cells: whole.cells.map((row) => row.slice(from, to)),
  });
  return { first: between(0, count), next: between(step + cut, count + step), step };
}

interface Way {
  decimals?: number;
  per?: number;
  thousands?: string[];
}

/** As above, with figures in two notations: with so many decimals or another separator, or in `per` euros. */
function inTwoWays(random: Random, language: Language, size: number, ways: readonly Way[], digits = 9) {
  const count = random.whole(2, 6);
  const step = random.pick([0, 1, 1, 1, 2, count]);
  const rows = someRows(random, language.parts);
  const columns = periodNames(random, count + step, language.months);
  const figures = rows.map(() => {
    const own = size * random.size(0.3, 3);
    return columns.map((_, i) => Number((own * 1.03 ** i * random.between(0.95, 1.05)).toFixed(digits)));
  });
  return ways.map(({ decimals = 0, per = 1, thousands = language.thousands }, i) => {
    const now = <T>(list: readonly T[]) => list.slice(i * step, i * step + count);
    const written = figures.map((row) => now(row).map((figure) => figure / per));
    const given = { rows, columns: now(columns), figures: written, format: () => ({ decimals }) };
    return inventTable(random, { ...language, thousands }, given);
  });
}

/** Labels that somebody has put into millions go on telling the truth when the figures come in thousands. */
function underOwnLabels(random: Random): ReturnType<Invent> {
  const powers = random.some([0, 3, 6], 2);
  const [power, nextPower] = random.chance(0.5) ? powers : powers.toReversed();
  const ways = [power, nextPower].map((each) => ({ per: 10 ** (each - 6), decimals: each === 6 ? 1 : 0 }));
  const [first, next] = inTwoWays(random, anyLanguage(random), random.size(2, 300), ways, 1);
  const made = isAmbiguous(next) ? undefined : pastedOver(random, [first, next]);
  if (!made) return undefined;
  const unit = random.pick(["€#m", "€#M", "# Mio. €"]);
  const add = [{ what: "own unit" as const, row: `${first.rows[0]}`, unit, power: 6 - power }];
  const means = next.cells.flatMap((row, r) =>
    row.map(({ figure }, c) => {
      const millions = Number((figure * 10 ** (nextPower - 6)).toFixed(1));
      return figureLine([next.rows[r], next.columns[c]], millions, unit);
    }),
  );
  return { ...made, chart: "clusteredBar", acts: made.acts.toSpliced(1, 0, { add }), means };
}

interface Before {
  random: Random;
  row: string;
  rows: (string | number)[];
  /** Periods of both tables. */
  old: string[];
  now: string[];
  step: number;
}

/** The old periods between which additions stand, and their place after the paste: none, if they go. */
interface Place {
  from?: string;
  to?: string;
  after: string | Partial<Record<What, string>>;
}

/** The next table over a chart with additions. */
function nextWith(
  whats: What[],
  placeOf: (before: Before) => Place | undefined,
  { cut = 0, isTurned = false } = {},
): Invent {
  return (random) => {
    const months = random.pick(Object.values(MONTHS));
    const { first, next, step } = twoStates(random, LANGUAGES.English, months, cut);
    const row = `${random.pick(first.rows)}`;
    const place = placeOf({ random, row, rows: first.rows, old: first.columns, now: next.columns, step });
    if (!place) return undefined;
    const { after, ...periods } = place;
    const isSorted = !isTurned && random.chance(0.3);
    const sorted = isSorted
      ? { ...next, rows: next.rows.toReversed(), cells: next.cells.toReversed() }
      : next;
    const add = whats.map((what) => ({ what, row, ...periods }));
    const paste = copied(sorted, isTurned);
    const placeAfter = (what: What) => (typeof after === "string" ? after : after[what]);
    return {
      chart: random.pick(["clusteredBar", "bar", "line"]),
      acts: [
        { paste: copied(first) },
        { add },
        { paste },
        ...(isTurned ? [{ transpose: true } as const] : []),
      ],
      means: whats.flatMap((what) => (placeAfter(what) ? [`${what}: ${placeAfter(what)}`] : [])),
      read: (chart) => additionLines(chart, whats),
    };
  };
}

/** An arrow over all periods, or from the last but one. */
function toLastPeriod({ random, old, now }: Before): Place {
  const from = random.pick([0, 0, old.length - 2]);
  return { from: old[from], to: old.at(-1), after: `${now[from]} to ${now.at(-1)}` };
}

/** An arrow from the first period to the last but one, before the forecast. */
function beforeForecast({ row, old, now }: Before): Place | undefined {
  if (now.length <= 2 || now.slice(0, -1).includes(old.at(-1)!)) return undefined;
  const after = { arrow: `${now[0]} to ${now.at(-2)}`, "red bar": `${row}, ${now.at(-2)}` };
  return { from: old[0], to: old.at(-2), after };
}

/** A lone row is turned back by the chart itself. */
function inTurnedTable({ row, rows, old, now }: Before): Place | undefined {
  if (rows.length < 2) return undefined;
  const after = {
    arrow: `${now[0]} to ${now.at(-1)}`,
    "red bar": `${row}, ${now.at(-1)}`,
    "own colour": row,
  };
  return { from: old[0], to: old.at(-1), after };
}

/** What stands out in the last period stands for the latest one. */
function inLastPeriod({ row, old, now }: Before): Place {
  return { to: old.at(-1), after: `${row}, ${now.at(-1)}` };
}

/** Words tell what happened in one period. They stay with it, as does what they explain, and go when it goes. */
function inOnePeriod({ random, row, old, now, step }: Before): Place | undefined {
  const to = random.pick(old);
  if (!now.includes(to)) return { to, after: "" };
  // The next January isn't the one that they were about.
  return now.indexOf(to) === old.indexOf(to) - step ? { to, after: `${row}, ${to}` } : undefined;
}

/** Slices come with or without a header. One of them may have another name, or be gone. */
function nextSlices(random: Random): ReturnType<Invent> {
  const [countries] = anyLanguage(random).parts;
  const names = random.some(countries.slice(0, 7), 3, 7);
  const at = random.whole(0, names.length - 1);
  const isRenamed = random.chance(0.5);
  const [row, now] = [names[at], isRenamed ? countries.at(-1)! : names[at]];
  const next = isRenamed ? names.with(at, now) : names.toSpliced(at + (at ? -1 : 1), 1);
  const table = (list: readonly string[]) => {
    const lines = list.map((name) => [name, `${random.whole(5, 60)} %`]);
    return { paste: random.chance(0.6) ? [["Segment", "Share"], ...lines] : lines };
  };
  return {
    chart: "donut",
    acts: [table(names), { add: [{ what: "own colour", row }] }, table(next)],
    means: [`own colour: ${now}`],
    read: (chart) => additionLines(chart, ["own colour"]),
  };
}
