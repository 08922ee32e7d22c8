/*
 * Makes up the table behind a chart: categories, series and rows of cells, drawn from the Random
 * that is passed in. randomTable sends gantt, scatter and bubble to builders of their own, fills
 * donut and harveyBall in place, and takes the other types from categories to series names to
 * figures. The draws share one generator, so their order is part of the result: adding or moving
 * one changes what the later ones get.
 */
import type { Cell, ChartType, Table } from "../../src/kernel/model/chartModel";
import type { Random } from "./random";

const MONTHS = "Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec".split(" ");
const yearsFrom = (first: number, count: number) =>
  Array.from({ length: count }, (_, i) => String(first + i));

const NAMES = {
  short: ["Alpha", "Beta", "Gamma", "Delta", "Epsilon", "Zeta", "Eta", "Theta", "Iota"],
  regions: [
    "Germany",
    "France",
    "Italy",
    "Spain",
    "United Kingdom",
    "Nordics",
    "Benelux",
    "Poland",
    "Others",
  ],
  long: [
    "Industrial manufacturing",
    "Consumer goods and retail",
    "Financial services",
    "Research and development",
    "Telecommunications",
    "Public sector and health care",
    "Production planning",
    "Logistics",
    "Digital portal and customer service",
  ],
  german: [
    "Vertrieb",
    "Kraftfahrzeugversicherung",
    "Forschung und Entwicklung",
    "Personal",
    "Geschäftskundenbetreuung",
    "Materialaufwand",
    "Verwaltung",
    "Sonstige betriebliche Aufwendungen",
    "Abschreibungen",
  ],
  japanese: [
    "製造業",
    "金融サービス",
    "小売・消費財",
    "研究開発",
    "情報通信",
    "公共部門と医療",
    "物流",
    "人事",
    "その他",
  ],
} as const satisfies Record<string, readonly string[]>;

function randomNames(random: Random, count: number): string[] {
  // Repeated entries are weights: short, regions and long take two of the eight places each,
  // german and japanese one.
  const kinds = ["short", "short", "regions", "regions", "long", "long", "german", "japanese"] as const;
  // Each list holds nine names and the callers ask for nine at most, so a larger count needs
  // longer lists.
  return random.some(NAMES[random.pick(kinds)], count);
}

function randomCategories(random: Random, width: number): string[] {
  const isWide = width > 500;
  // Drawn before the kind is known; months and quarters don't use it.
  const count = random.whole(2, isWide ? 8 : 6);
  switch (random.pick(["names", "names", "names", "list", "years", "years", "months", "quarters"])) {
    case "list":
      // The two lists together have 18 names, enough for the 16 that a wide chart may ask for.
      return random.some([...NAMES.long, ...NAMES.german], isWide ? random.whole(8, 16) : count);
    case "years":
      // The usual run ends with 2025: a count of 5 gives 2021 to 2025. The long one keeps that
      // first year and goes on for 20, here to 2040.
      return yearsFrom(2026 - count, isWide && random.chance(0.2) ? 20 : count);
    case "months": {
      // A narrow chart gets one year at most; only a wide one can go on to the 24 labels below.
      if (!isWide || random.chance(0.7)) return MONTHS.slice(0, random.whole(4, 12));
      return ["2024", "2025"].flatMap((year) => MONTHS.map((month) => `${month} ${year}`));
    }
    case "quarters":
      return ["2024", "2025"].flatMap((year) =>
        ["Q1", "Q2", "Q3", "Q4"].map((quarter) => `${quarter} ${year}`),
      );
    default:
      return randomNames(random, count);
  }
}

/** Figures as they come in spreadsheets: of any size, some of them empty, 0 or far smaller than the others. */
function randomFigures(random: Random, canBeNegative: boolean): () => Cell {
  // Unit and range are drawn once per table, so that its figures are of one magnitude: unit 1000
  // and most 60 give 10000 to 60000, apart from the small ones.
  const unit = random.pick([1, 1, 1, 0.01, 0.1, 10, 1000, 12_345.5]);
  const most = random.pick([9, 60, 60, 100, 400]);
  const lossShare = canBeNegative && random.chance(0.25) ? random.pick([0.2, 0.5]) : 0;
  const gapShare = random.chance(0.15) ? 0.2 : 0.02;
  return () => {
    if (random.chance(gapShare)) return random.pick(["", 0]);
    // With most at 60 this is 10 to 60, or now and then 1 to 3, whose bars are hardly visible
    // beside the others.
    const figure = random.chance(0.08) ? random.whole(1, 3) : random.whole(Math.ceil(most / 6), most);
    // Rounding removes what binary fractions add: 7 * 0.1 would be 0.7000000000000001.
    return Number((figure * unit * (random.chance(lossShare) ? -1 : 1)).toFixed(2));
  };
}

/** Data as people put them into a chart of this width. */
export function randomTable(random: Random, type: ChartType, width: number): Table {
  const canBeNegative = ["stackedBar", "clusteredBar", "waterfall", "line"].includes(type);
  // Comes before the branches, so its draws are also made for types that don't use these figures.
  const figure = randomFigures(random, canBeNegative);
  if (type === "gantt") return planTable(random);
  if (type === "scatter" || type === "bubble") return pointTable(random, width);
  if (type === "donut") {
    const slices = named(randomNames(random, random.whole(2, 9)));
    // One row of a single cell per slice, to match the one unnamed category.
    const shares = slices.map(() => [random.chance(0.2) ? 1 : random.whole(3, 40)]);
    return { categories: [""], series: slices, values: shares };
  }
  if (type === "harveyBall") {
    const categories = randomNames(random, random.whole(2, width > 400 ? 6 : 4));
    const series = named(randomNames(random, random.whole(2, 6)));
    return { categories, series, values: series.map(() => categories.map(() => random.whole(0, 4))) };
  }
  // Categories come first because their number limits how many series a cluster has room for.
  const categories = type === "waterfall" ? steps(random, width) : randomCategories(random, width);
  const series = named(randomSeries(random, type, categories.length, width));
  const values = series.map(() => categories.map(() => figure()));
  if (type === "waterfall") addTotals(random, values);
  return { categories, series, values };
}

/**
 * Ids come from the position, so they stay unique where a name occurs twice, as in a long plan.
 */
const named = (names: readonly string[]) => names.map((name, i) => ({ id: `S${i + 1}`, name }));

const steps = (random: Random, width: number) => [
  "EBIT 2024",
  ...randomNames(random, random.whole(2, width > 500 ? 7 : 4)),
  "EBIT 2025",
];

/**
 * For clusteredBar, a width of 600 and 6 columns allow floor(600 / 14 / 6) = 7 series. Types
 * without an entry in the map have a limit of 7.
 */
function randomSeries(random: Random, type: ChartType, columnCount: number, width: number): string[] {
  // Clusters need room for their bars side by side, and waterfalls are rarely stacked.
  const most = {
    waterfall: random.chance(0.8) ? 1 : 3,
    clusteredBar: Math.floor(width / 14 / columnCount),
    line: 5,
  }[type as string];
  const least = type === "stackedBar100" ? 2 : 1;
  // The inner maximum keeps one series where a cluster has no room: width 160 with 12 months comes
  // to 0.
  const count = random.whole(least, Math.min(7, Math.max(1, most ?? 7)));
  return count === 1 ? ["Revenue"] : randomNames(random, count);
}

/** The steps are smaller than what they start from, and the last column is their sum. */
function addTotals(random: Random, values: Cell[][]) {
  for (const row of values) {
    // Empty cells count as 0, and the 1 keeps the start above 0 in a row without figures. With 60
    // as the largest, the start is 240.
    const start = 4 * Math.max(1, ...row.map((cell) => Math.abs(Number(cell))));
    row.forEach((cell, i) => {
      if (random.chance(0.4)) row[i] = -Number(cell);
    });
    // Both ends are set after the signs have been flipped: before it, the start could turn
    // negative and the "e" into NaN.
    row[0] = Number(start.toFixed(2));
    row[row.length - 1] = "e";
  }
}

function pointTable(random: Random, width: number): Table {
  const [xUnit, yUnit] = [random.pick([1, 1, 0.1, 250]), random.pick([1, 0.01, 1000])];
  const series = named(random.chance(0.6) ? ["Markets"] : ["Europe", "Asia"]);
  // The drawn number is shared out among the series: 9 points make 4 for each of two.
  const count = Math.floor(random.whole(4, width > 400 ? 9 : 6) / series.length);
  const figures = (unit: number) =>
    Array.from({ length: count }, () => Number((random.whole(2, 100) * unit).toFixed(2)));
  // A point is spread over arrays that go by the same index: x, sizes and pointLabels on the
  // series, y in its row of values.
  return {
    categories: [],
    series: series.map((each) => ({
      ...each,
      x: figures(xUnit),
      sizes: figures(1),
      pointLabels: randomNames(random, count),
    })),
    values: series.map(() => figures(yUnit)),
  };
}

/** Activities of some weeks, one after the other, with a milestone here and there. */
function planTable(random: Random): Table {
  // Week 0 starts on Monday, 5 January 2026. Date.UTC carries extra days into the next month, and
  // UTC keeps toISOString on the same day.
  const day = (week: number) => new Date(Date.UTC(2026, 0, 5 + 7 * week)).toISOString().slice(0, 10);
  const count = random.whole(3, random.chance(0.2) ? 20 : 9);
  // Names come in batches of five and are cut to count below: 7 activities take two batches.
  const names = Array.from({ length: Math.ceil(count / 5) }, () => randomNames(random, 5)).flat();
  let start = 0;
  const values = Array.from({ length: count }, () => {
    // Starts never go back, but don't wait for the previous end, so activities may overlap.
    start += random.whole(0, 3);
    const isMilestone = random.chance(0.2);
    return isMilestone ? ["", "", day(start)] : [day(start), day(start + random.whole(1, 8)), ""];
  });
  return {
    corner: "Activity",
    categories: ["Start", "End", "Milestone"],
    series: named(names.slice(0, count)),
    values,
    textColumns: [0, 1, 2],
  };
}
