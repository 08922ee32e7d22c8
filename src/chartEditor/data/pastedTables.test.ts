// Tables as people copy them from spreadsheets, and which of their cells are names, figures and totals. `PASTED` has
// those that every kind of chart reads alike; the cases at the end depend on the chart.
import { describe, expect, test } from "vitest";
import { chartStarters } from "../../kernel/factory/chartStarters";
import type { Cell, Table } from "../../kernel/model/chartModel";
import { isScatterLike } from "../../kernel/values/pointTable";
import { chartOf, starter } from "../../testing/chartOf";
import { openSheet } from "../../testing/openSheet";
import { checkSheetCase, type SheetCase } from "../../testing/sheetCases";

interface Pasted {
  /** Lines of cells separated by "|". */
  lines: string[];
  /** The figures beside each name. */
  shows: Record<string, Cell[]>;
  /** The names over those figures. */
  under?: string[];
}

const PASTED: Record<string, Pasted> = {
  "a year over months": {
    lines: ["Month|2025", "Jan|42", "Feb|55", "Mar|48", "Apr|63"],
    shows: { Jan: [42], Feb: [55], Mar: [48], Apr: [63] },
  },
  "a word and a year over months": {
    lines: ["Month|Sales 2025", "Jan|42", "Feb|55", "Mar|48", "Apr|63"],
    shows: { Jan: [42], Feb: [55], Mar: [48], Apr: [63] },
  },
  "months with their year": {
    lines: ["Jan 25|42", "Feb 25|55", "Mar 25|48"],
    shows: { "Jan 25": [42], "Feb 25": [55], "Mar 25": [48] },
  },
  "a list of years": {
    lines: ["2022|42", "2023|55", "2024|48", "2025|50"],
    shows: { "2022": [42], "2023": [55], "2024": [48], "2025": [50] },
  },
  "quarters over figures": {
    lines: ["Q1|Q2|Q3|Q4", "42|55|48|63"],
    shows: { Q1: [42], Q2: [55], Q3: [48], Q4: [63] },
  },
  "years over figures": {
    lines: ["2022|2023|2024", "42|55|48"],
    shows: { "2022": [42], "2023": [55], "2024": [48] },
  },
  "a year beside a lying row": {
    lines: ["Region|North|South|East", "2025|5|6|7"],
    shows: { North: [5], South: [6], East: [7] },
  },
  "a bridge between two years": {
    lines: ["EBITDA 25|100", "Price|14", "Volume|-8", "Costs|-4", "EBITDA 26|102"],
    shows: { "EBITDA 25": [100], Price: [14], Volume: [-8], Costs: [-4], "EBITDA 26": [102] },
  },
  "three rows without a header": {
    lines: ["North|5", "South|7", "West|9"],
    shows: { North: [5], South: [7], West: [9] },
  },
  "age groups": {
    lines: ["18-24|12", "25-34|30", "35-64|41", "65+|9"],
    shows: { "18-24": [12], "25-34": [30], "35-64": [41], "65+": [9] },
  },
  durations: {
    lines: ["< 1 year|12", "1 year|30", "2 years|28", "> 5 years|9"],
    shows: { "< 1 year": [12], "1 year": [30], "2 years": [28], "> 5 years": [9] },
  },
  "a year over a list, without a corner": {
    lines: ["|2025", "North|5", "South|7", "West|9"],
    shows: { North: [5], South: [7], West: [9] },
  },
  "measures with their year": {
    lines: ["City|GDP 2024|Rent 2024", "Rome|10|20", "Oslo|12|25", "Bern|14|31"],
    shows: { Rome: [10, 20], Oslo: [12, 25], Bern: [14, 31] },
    under: ["GDP 2024", "Rent 2024"],
  },
  "two years": {
    lines: ["|2024|2025", "A|5|6", "B|7|8", "C|1|3"],
    shows: { A: [5, 6], B: [7, 8], C: [1, 3] },
    under: ["2024", "2025"],
  },
  "two quarters": {
    lines: ["|Q1|Q2", "A|5|6", "B|7|8", "C|1|3"],
    shows: { A: [5, 6], B: [7, 8], C: [1, 3] },
    under: ["Q1", "Q2"],
  },
  "German thousands": {
    lines: ["|2023|2024|2025", "Umsatz|1.234|1.345|1.402", "Kosten|987|1.050|1.101"],
    shows: { Umsatz: [1234, 1345, 1402], Kosten: [987, 1050, 1101] },
    under: ["2023", "2024", "2025"],
  },
  "German thousands beside names that end like millions": {
    lines: ["Typ|2024|2025", "Serie 3 M|1.234|987", "Serie 5 M|2.345|1.100"],
    shows: { "Serie 3 M": [1234, 987], "Serie 5 M": [2345, 1100] },
    under: ["2024", "2025"],
  },
  "German thousands without a header": {
    lines: ["Umsatz|1.234|1.345|1.402", "Kosten|987|1.050|1.101"],
    shows: { Umsatz: [1234, 1345, 1402], Kosten: [987, 1050, 1101] },
  },
  "an empty column": {
    lines: ["|2024||2025", "North|5||7", "South|6||8"],
    shows: { North: [5, 7], South: [6, 8] },
    under: ["2024", "2025"],
  },
  "a column without a name": {
    lines: ["|2024||2025", "North|5|1|7", "South|6|2|8"],
    shows: { North: [5, 1, 7], South: [6, 2, 8] },
    under: ["2024", "", "2025"],
  },
  "a merged title above": {
    lines: ["Revenue by region||", "|2024|2025", "North|5|7", "South|6|8"],
    shows: { North: [5, 7], South: [6, 8] },
    under: ["2024", "2025"],
  },
  "a source and a remark below": {
    lines: [
      "|2024|2025",
      "North|5|7",
      "South|6|8",
      "",
      "¹ revised",
      "2) estimated",
      "* preliminary",
      "Source: Eurostat",
    ],
    shows: { North: [5, 7], South: [6, 8] },
    under: ["2024", "2025"],
  },
  "a line of units": {
    lines: ["|2024|2025", "|EUR m|EUR m", "North|5|7", "South|6|8"],
    shows: { North: [5, 7], South: [6, 8] },
    under: ["2024", "2025"],
  },
  // Tables of other makes.
  "quarters under their years": {
    lines: ["|2024||2025|", "Region|H1|H2|H1|H2", "North|5|6|7|8", "South|1|2|3|4"],
    shows: { North: [5, 6, 7, 8], South: [1, 2, 3, 4] },
    under: ["2024 H1", "2024 H2", "2025 H1", "2025 H2"],
  },
  "a unit in the corner": {
    lines: ["in Mio. €|2023|2024|2025", "Nord|12,5|13,1|14,0", "Süd|8,2|9|9,75"],
    shows: { Nord: [12.5, 13.1, 14], Süd: [8.2, 9, 9.75] },
    under: ["2023", "2024", "2025"],
  },
  "Swiss thousands": {
    lines: ["CHF|2024|2025", "Bern|1'234|1’345.50", "Basel|987|1'050"],
    shows: { Bern: [1234, 1345.5], Basel: [987, 1050] },
    under: ["2024", "2025"],
  },
  "German decimals beside three digits": {
    lines: ["Kurs|Jan|Feb|Mrz", "USD|1,085|1,1|1,092", "GBP|0,853|0,86|0,842"],
    shows: { USD: [1.085, 1.1, 1.092], GBP: [0.853, 0.86, 0.842] },
    under: ["Jan", "Feb", "Mrz"],
  },
  "fractions with three digits": {
    lines: ["|2024|2025", "A|1.234|1.5", "B|0.125|2"],
    shows: { A: [1.234, 1.5], B: [0.125, 2] },
    under: ["2024", "2025"],
  },
  "ISO dates": {
    lines: ["Date|Price", "2025-01-31|12.5", "2025-02-28|13", "2025-03-31|12"],
    shows: { "2025-01-31": [12.5], "2025-02-28": [13], "2025-03-31": [12] },
  },
  "German dates": {
    lines: ["31.01.2025|12", "28.02.2025|13", "31.03.2025|12"],
    shows: { "31.01.2025": [12], "28.02.2025": [13], "31.03.2025": [12] },
  },
  "months in digits": {
    lines: ["09.2025|12", "10.2025|13", "11.2025|14"],
    shows: { "09.2025": [12], "10.2025": [13], "11.2025": [14] },
  },
  forecasts: {
    lines: ["EUR m|2024A|2025E|2026E", "Sales|100|110|125", "EBIT|10|12|15"],
    shows: { Sales: [100, 110, 125], EBIT: [10, 12, 15] },
    under: ["2024A", "2025E", "2026E"],
  },
  "plan and actual": {
    lines: ["|2025 Plan|2025 Ist", "Nord|5|7", "Süd|6|8"],
    shows: { Nord: [5, 7], Süd: [6, 8] },
    under: ["2025 Plan", "2025 Ist"],
  },
  "ordinal quarters": {
    lines: ["|1. Quartal|2. Quartal", "Nord|5|7", "Süd|6|8"],
    shows: { Nord: [5, 7], Süd: [6, 8] },
    under: ["1. Quartal", "2. Quartal"],
  },
  "financial years": {
    lines: ["2022/23|5", "2023/24|7", "2024/25|9"],
    shows: { "2022/23": [5], "2023/24": [7], "2024/25": [9] },
  },
  "week numbers": {
    lines: ["KW 1|5", "KW 2|7", "KW 3|9", "KW 4|8"],
    shows: { "KW 1": [5], "KW 2": [7], "KW 3": [9], "KW 4": [8] },
  },
  "counted rows": {
    lines: ["Week|Orders", "1|42", "2|55", "3|48", "4|51"],
    shows: { "1": [42], "2": [55], "3": [48], "4": [51] },
  },
  "calendar weeks": {
    lines: ["KW|Calls", "36|120", "37|131", "38|128"],
    shows: { "36": [120], "37": [131], "38": [128] },
  },
  "figures that happen to follow each other": {
    lines: ["North|10|11|12", "South|5|7|9"],
    shows: { North: [10, 11, 12], South: [5, 7, 9] },
  },
  "figures that look like years": {
    lines: ["Staff|1937|1952|2048", "Cars|510|532|498"],
    shows: { Staff: [1937, 1952, 2048], Cars: [510, 532, 498] },
  },
  "amounts in different units": {
    lines: ["Firm|Sales|Profit", "North|€1.2 billion|€950k", "South|€850 million|€4.2m"],
    shows: { North: [1200, 0.95], South: [850, 4.2] },
  },
  "French amounts in different units": {
    lines: ["Nord|4,7 M€|1,2 Md€", "Sud|690 k€|85 M€"],
    shows: { Nord: [4.7, 1200], Sud: [0.69, 85] },
  },
  "metres and people beside amounts": {
    lines: ["Firm|Sales|Staff|Tower", "North|€850m|12k|120 m", "South|€900m|9k|80 m"],
    shows: { North: [850, 12000, 120], South: [900, 9000, 80] },
  },
  "amounts in different German units": {
    lines: ["Nord|1,25 Mrd. €", "Süd|850 Mio. €"],
    shows: { Nord: [1250], Süd: [850] },
  },
  "three decimals of billions": {
    lines: ["Nord|1,234 Mrd. €", "Süd|987 Mio. €"],
    shows: { Nord: [1234], Süd: [987] },
  },
  "thousands of several measures": {
    lines: ["Umsatz|1.750 Mio. €|1.815 Mio. €", "Absatz|310 Tsd. t|322 Tsd. t"],
    shows: { Umsatz: [1750, 1815], Absatz: [310, 322] },
  },
  "thousands below a German unit": {
    lines: ["TEUR|2024|2025", "Strom|12.480|13.310", "Wärme|8.750|4.310"],
    shows: { Strom: [12480, 13310], Wärme: [8750, 4310] },
    under: ["2024", "2025"],
  },
  "a revenue far above its tax": {
    lines: ["Revenue|€12,345m", "Tax|€45m"],
    shows: { Revenue: [12345], Tax: [45] },
  },
  "notes behind amounts": {
    lines: ["One|$8,349 wasted", "Many|$8.3 million", "All|25,000 (b)"],
    shows: { One: [8349], Many: [8_300_000], All: [25_000] },
  },
  "references of a web page": {
    lines: [
      "City|2010[1]|2020[2]",
      "Porto|237,591|231,800[2][b]",
      "Braga[4]|181,494|193,324",
      "Zone [1]|5,120|5,310",
    ],
    shows: { Porto: [237591, 231800], Braga: [181494, 193324], "Zone [1]": [5120, 5310] },
    under: ["2010", "2020"],
  },
  "a pivot table": {
    lines: ["Sum of Sales|Column Labels|", "Row Labels|2024|2025", "North|5|7", "South|6|8"],
    shows: { North: [5, 7], South: [6, 8] },
    under: ["2024", "2025"],
  },
  "amounts with currency codes": {
    lines: ["North|EUR 5", "South|EUR 7", "West|EUR 9"],
    shows: { North: [5], South: [7], West: [9] },
  },
  "accounting figures": {
    lines: ["$ m|2024|2025", "Profit|(12.5)|$3.0", "Loss|–|(4)"],
    shows: { Profit: [-12.5, 3], Loss: ["", -4] },
    under: ["2024", "2025"],
  },
  "growth rates": {
    lines: ["Growth|2023|2024|2025", "North|+5%|-3%|+12.5%", "South|+1%|0%|-2%"],
    shows: { North: [0.05, -0.03, 0.125], South: [0.01, 0, -0.02] },
    under: ["2023", "2024", "2025"],
  },
  "units beside the names": {
    lines: ["Position|Einheit|2024|2025", "Umsatz|Mio. €|120|131", "Absatz|kt|40|42"],
    shows: { "Umsatz Mio. €": [120, 131], "Absatz kt": [40, 42] },
    under: ["2024", "2025"],
  },
  "a missing first figure": {
    lines: ["North|n/a|4", "South|7|5", "West|9|6"],
    shows: { North: ["", 4], South: [7, 5], West: [9, 6] },
  },
  "terms over rates": {
    lines: ["Bond|3M|1 year|5 years", "Zurich|2.1%|2.3%|2.9%", "London|4.1%|4.0%|4.2%"],
    shows: { Zurich: [0.021, 0.023, 0.029], London: [0.041, 0.04, 0.042] },
    under: ["3M", "1 year", "5 years"],
  },
  "figures near 2,000 under a year": {
    lines: ["Monat|2025", "Jan|1850", "Feb|2300", "Mrz|2010"],
    shows: { Jan: [1850], Feb: [2300], Mrz: [2010] },
  },
  "figures near 2,000 below an empty corner": {
    lines: ["|Q1|Q2", "North|1998|2004", "South|845|910"],
    shows: { North: [1998, 2004], South: [845, 910] },
    under: ["Q1", "Q2"],
  },
  "one column of figures near 2,000": {
    lines: ["|2025", "North|2010", "South|845"],
    shows: { North: [2010], South: [845] },
  },
  "years in a named line below other names": {
    lines: ["|Actual|Plan", "EUR m|2025|2026", "Sales|120|131", "EBIT|12|14"],
    shows: { Sales: [120, 131], EBIT: [12, 14] },
    under: ["Actual 2025", "Plan 2026"],
  },
  "years far apart": {
    lines: ["Sector|1990|2024", "Industry|320|245", "Services|310|640"],
    shows: { Industry: [320, 245], Services: [310, 640] },
    under: ["1990", "2024"],
  },
  "empty lines around": {
    lines: ["|||", "|Region|Sales|", "|||", "|North|5|", "|South|7|", "|||"],
    shows: { North: [5], South: [7] },
  },
  "a title in a line of its own": {
    lines: ["Revenue by region (€ m)", "Region|2024|2025", "North|5|7", "South|6|8"],
    shows: { North: [5, 7], South: [6, 8] },
    under: ["2024", "2025"],
  },
  "a rank before the names": {
    lines: ["Rank|Company|Revenue", "1|Acme|120", "2|Bolt|98"],
    shows: { Acme: [120], Bolt: [98] },
  },
  "age groups over percentages": {
    lines: ["Share|<18|18-64|65+", "Men|10%|65%|25%", "Women|12%|63%|25%"],
    shows: { Men: [0.1, 0.65, 0.25], Women: [0.12, 0.63, 0.25] },
    under: ["<18", "18-64", "65+"],
  },
  "regions in short": {
    lines: ["NA|5", "EU|7", "#3|9"],
    shows: { NA: [5], EU: [7], "#3": [9] },
  },
  "exchange rates": {
    lines: ["USD/EUR|1.2050", "CHF/EUR|0.9310"],
    shows: { "USD/EUR": [1.205], "CHF/EUR": [0.931] },
  },
  "errors of a spreadsheet": {
    lines: ["|2024|2025", "North|#DIV/0!|7", "South|6|#N/A"],
    shows: { North: ["", 7], South: [6, ""] },
    under: ["2024", "2025"],
  },
  "French thousands": {
    lines: ["k€|2024|2025", "Nord|1 234|1 345,5", "Sud|987|1 050"],
    shows: { Nord: [1234, 1345.5], Sud: [987, 1050] },
    under: ["2024", "2025"],
  },
};

/** Each value with the names that it has in the chart. */
function figuresOf({ categories, series, values }: Table) {
  return series.flatMap(({ name, pointLabels }, row) =>
    values[row].map((value, i) => ({
      value,
      names: pointLabels ? [pointLabels[i]] : [name, categories[i] ?? ""],
    })),
  );
}

const STARTERS = chartStarters.filter(({ id }) => !["gantt", "agenda", "pie", "area"].includes(id));

describe.each(STARTERS)("$id", ({ build }) => {
  const cases = Object.entries(PASTED).flatMap(([name, pasted]) => [
    { name, pasted, place: "over the sample" },
    { name, pasted, place: "into the emptied sheet" },
  ]);
  test.each(cases)("$name, $place", ({ pasted: { lines, shows, under }, place }) => {
    const sheet = openSheet(build());
    if (place !== "over the sample") sheet.clear();
    sheet.paste(lines);
    const { table, spec } = sheet;
    const names = Object.keys(shows);
    if (isScatterLike(spec.type)) {
      const [{ x = [], pointLabels }] = table.series;
      // Two measures need no names.
      const arePairs = names.every((name) => Number.isInteger(Number(name)) && shows[name].length === 1);
      if (arePairs) {
        expect(table.values[0].map((y, i) => [x[i], y])).toEqual(
          names.map((name) => [Number(name), ...shows[name]]),
        );
        return;
      }
      expect(pointLabels?.every((label, i) => label && names[i].startsWith(label))).toBe(true);
      const points = names.map((name, i) =>
        shows[name].length > 1 ? shows[name].slice(0, 2) : [i + 1, ...shows[name]],
      );
      expect(table.values[0].map((y, i) => [x[i], y])).toEqual(points);
      return;
    }
    // Percentages are shares of a ball.
    if (spec.type === "harveyBall" && lines.join().includes("%")) return;
    const isRing = spec.type === "donut";
    const expected = names.flatMap((name) =>
      shows[name].slice(0, isRing ? 1 : undefined).map((value, i) => ({ value, names: [name, under?.[i]] })),
    );
    const found = figuresOf(table);
    expect(found.length, JSON.stringify(table)).toBe(expected.length);
    for (const each of expected) {
      const isSame = ({ value, names }: (typeof found)[number]) =>
        (value === each.value || (value === "e" && spec.type === "waterfall")) &&
        each.names.every(
          (name) => name === undefined || (isRing && name !== each.names[0]) || names.includes(name),
        );
      expect(found.some(isSame), `${JSON.stringify(each)} in ${JSON.stringify(found)}`).toBe(true);
    }
  });
});

test.each<SheetCase>([
  [
    "a table pasted over a stacked chart's own takes its place",
    starter("bar"),
    ["|2024|2025", "Pumps|1|2", "Valves|3|4"],
    ["2024|2025", "Pumps|1|2", "Valves|3|4"],
  ],
  [
    "figures pasted amid a table leave the others",
    starter("bar"),
    (sheet) => sheet.paste(["1|2", "3|4"], { r: 2, c: 1 }),
    ["2022|2023|2024|2025", "Alpha|1|2|7|9", "Beta|3|4|5|6", "Gamma|10|12|15|18"],
  ],
  [
    "next month's column passes over the line of the 100 % bases",
    starter("bar"),
    (sheet) => sheet.paste(["2026", "10", "7", "20"], { r: 0, c: 5 }),
    ["2022|2023|2024|2025|2026", "Alpha|4|6|7|9|10", "Beta|3|4|5|6|7", "Gamma|10|12|15|18|20"],
  ],
  [
    "next month's column may end with its sum, which is no series",
    starter("bar"),
    (sheet) => sheet.paste(["2026", "10", "7", "20", "37"], { r: 0, c: 5 }),
    ["2022|2023|2024|2025|2026", "Alpha|4|6|7|9|10", "Beta|3|4|5|6|7", "Gamma|10|12|15|18|20"],
  ],
  [
    "as many rows of figures as there are series belong to them",
    starter("bar"),
    (sheet) => sheet.paste(["1|2", "3|4", "5|6"], { r: 1, c: 1 }),
    ["2022|2023|2024|2025", "Alpha|1|2|7|9", "Beta|3|4|5|6", "Gamma|5|6|15|18"],
  ],
  [
    "one row more than there are series begins with the 100 % bases",
    starter("bar100"),
    (sheet) => {
      sheet.paste(["20|30", "1|2", "3|4", "5|6"], { r: 1, c: 1 });
      expect(sheet.table.totals).toEqual([20, 30, "", ""]);
    },
    ["2022|2023|2024|2025", "Alpha|1|2|7|9", "Beta|3|4|5|6", "Gamma|5|6|15|18"],
  ],
  [
    "a row that is pasted with its name into the line of the 100 % bases is a new series",
    starter("bar"),
    (sheet) => sheet.paste(["Delta|1|2|3|4"], { r: 1, c: 0 }),
    ["2022|2023|2024|2025", "Delta|1|2|3|4", "Alpha|4|6|7|9", "Beta|3|4|5|6", "Gamma|10|12|15|18"],
  ],
  [
    "a row of figures that is pasted at the corner replaces that of its name",
    starter("bar"),
    ["Beta|1|2|3|4"],
    ["2022|2023|2024|2025", "Alpha|4|6|7|9", "Beta|1|2|3|4", "Gamma|10|12|15|18"],
  ],
  [
    "a row with a new name that is pasted at the corner is a new series",
    starter("column"),
    ["Budget|1|2|3|4|5|6"],
    ["Jan|Feb|Mar|Apr|May|Jun", "Sales|42|55|48|63|71|66", "Budget|1|2|3|4|5|6"],
  ],
  [
    "empty lines of a pasted table leave nothing of the old one",
    starter("bar"),
    ["|||||", "|Q1||Q2||", "|||||", "Pumps|1||2||", "|||||", "Valves|3||4||"],
    ["Q1|Q2", "Pumps|1|2", "Valves|3|4"],
  ],
  [
    "a transposed stacked chart has no column without a name",
    chartOf("stackedBar", [
      [1, 2],
      [3, 4],
    ]),
    (sheet) => sheet.transpose(),
    ["Series 1|Series 2", "A|1|3", "B|2|4"],
  ],
  [
    "the units of a table that is pasted into a transposed sheet are no series",
    { ...starter("clusteredBar"), table: { ...starter("clusteredBar").table, sheetFlipped: true } },
    ["Product|Oil|Gas", "Unit|t|kWh", "2024|5|6", "2025|7|8"],
    ["Oil t|Gas kWh", "2024|5|6", "2025|7|8"],
  ],
  [
    "a line that says the same word in place of all figures has no names",
    starter("clusteredBar"),
    ["|Wien|Linz|Graz", "2025|tbd|closed|7", "2026|tbd|8|9"],
    ["Wien|Linz|Graz", "2025|||7", "2026||8|9"],
    ["|2025|2026", "Wien|tbd|tbd", "Linz|8|9"],
    ["Wien|Linz", "2025||8", "2026||9"],
    ["P&L|FY25|FY26", "in EUR m|Actual|Actual", "Revenue|120|131"],
    ["FY25|FY26", "Revenue|120|131"],
  ],
  [
    "the sum in a table that is pasted over stacked bars is no series",
    starter("bar"),
    ["|Q1|Q2|Q3", "Pumps|1,240.5|212|300", "Valves|3.1|40|50", "Total|1,243.6|252|350"],
    ["Q1|Q2|Q3", "Pumps|1240.5|212|300", "Valves|3.1|40|50"],
  ],
  [
    "a sum that was rounded apart from its parts is no series",
    starter("bar"),
    ["|Q1|Q2", "Pumps|18|20", "Valves|50|40", "Total|69|61"],
    ["Q1|Q2", "Pumps|18|20", "Valves|50|40"],
  ],
  [
    "a total over a margin is no series",
    starter("bar"),
    ["|Q1|Q2", "Pumps|10|20", "Valves|30|40", "Total|40|60", "Margin|6%|7%"],
    ["Q1|Q2", "Pumps|10|20", "Valves|30|40", "Margin|0.06|0.07"],
  ],
  [
    "subtotals are no series",
    starter("bar"),
    (sheet) => {
      const [home, abroad] = [
        ["Bern|10|20", "Basel|30|40", "Summe Inland|40|60"],
        ["Rom|5|6", "Summe Ausland|5|6"],
      ];
      sheet.paste(["|Q1|Q2", ...home, ...abroad, "Gesamtumsatz|45|66"]);
    },
    ["Q1|Q2", "Bern|10|20", "Basel|30|40", "Rom|5|6"],
  ],
  [
    "a total beside growth rates, or over months to come, is no series",
    starter("bar"),
    ["|2024|2025|in %", "Pumps|10|20|100", "Valves|30|40|33.3", "Total|40|60|50"],
    ["2024|2025|in %", "Pumps|10|20|100", "Valves|30|40|33.3"],
    ["|Q1|Q2|Q3", "Pumps|10|0|0", "Valves|30|0|0", "Total|40|0|0"],
    ["Q1|Q2|Q3", "Pumps|10|0|0", "Valves|30|0|0"],
  ],
  [
    "a total whose name stands among the numbers of the rows is no slice",
    starter("donut"),
    ["No.|Product|Sales", "1|Pumps|10", "2|Valves|30", "3|Parts|5", "Total||45"],
    ["Sales", "Pumps|10", "Valves|30", "Parts|5"],
  ],
  [
    "the total of a pasted doughnut is no slice",
    starter("donut"),
    ["Total|100%", "Pumps|60%", "Valves|40%"],
    ["", "Pumps|0.6", "Valves|0.4"],
  ],
  [
    "of two halves, neither is the total",
    starter("donut"),
    ["Equity|50", "Total debt|50"],
    ["", "Equity|50", "Total debt|50"],
  ],
  [
    "a mekko has no column for the totals of a pasted table, which would take half its width",
    starter("mekko"),
    ["|Retail|Pharma|Total", "Own|6,2|3,1|9,3", "Others|4|7,5|11,5", "Total|10,2|10,6|20,8", "Quelle: VCI"],
    ["Retail|Pharma", "Own|6.2|3.1", "Others|4|7.5"],
  ],
  [
    "a row that isn't called a total is a series, also if it is the sum of others",
    starter("bar"),
    ["|2024|2025", "Revenue|1,200|1,310", "Costs|900|960", "Profit|300|350"],
    ["2024|2025", "Revenue|1200|1310", "Costs|900|960", "Profit|300|350"],
  ],
  [
    "a sum that is a series of the chart stays one",
    chartOf("stackedBar", [
      [1, 2, 3],
      [3, 4, 5],
      [4, 6, 8],
    ]),
    ["|Q1|Q2|Q3", "Pumps|1|2|3", "Valves|3|4|5", "Series 3|4|6|8"],
    ["Q1|Q2|Q3", "Pumps|1|2|3", "Valves|3|4|5", "Series 3|4|6|8"],
  ],
  [
    "clustered bars may show the total beside its parts",
    starter("clusteredBar"),
    ["|Q1|Q2|Q3", "Pumps|1|2|3", "Valves|3|4|5", "Total|4|6|8"],
    ["Q1|Q2|Q3", "Pumps|1|2|3", "Valves|3|4|5", "Total|4|6|8"],
  ],
  [
    "months down the rows lie along the axis, also in the next tables and in single rows",
    starter("bar"),
    ["Month|Pumps|Valves", "Jan|12|5", "Feb|14|6", "Mar|13|9"],
    ["Jan|Feb|Mar", "Pumps|12|14|13", "Valves|5|6|9"],
    (sheet) => sheet.paste(["Apr|17|8"], { r: 4, c: 0 }),
    ["Jan|Feb|Mar|Apr", "Pumps|12|14|13|17", "Valves|5|6|9|8"],
    ["May|18|7"],
    ["Jan|Feb|Mar|Apr|May", "Pumps|12|14|13|17|18", "Valves|5|6|9|8|7"],
    ["|Jan|Feb|Mar", "Pumps|12|14|13", "Valves|5|6|9"],
    ["Jan|Feb|Mar", "Pumps|12|14|13", "Valves|5|6|9"],
    ["Month|Valves|Seals", "Jan|5|2", "Feb|6|3"],
    ["Jan|Feb", "Valves|5|6", "Seals|2|3"],
  ],
  [
    "a list of months is a stacked bar for each, and other lists are one bar",
    starter("bar"),
    ["Jan|42", "Feb|55"],
    ["Jan|Feb", "|42|55"],
    ["Region|2025", "North|5", "South|7"],
    ["2025", "North|5", "South|7"],
  ],
  [
    "a list of quarters is one bar of shares",
    starter("bar100"),
    ["Quarter|Sales", "Q1|28", "Q2|24"],
    ["Sales", "Q1|28", "Q2|24"],
  ],
  [
    "an emptied sheet is filled column by column, whatever it held",
    starter("bar"),
    ["Month|Pumps|Valves", "Jan|12|5", "Feb|14|6", "Mar|13|9"],
    ["Jan|Feb|Mar", "Pumps|12|14|13", "Valves|5|6|9"],
    (sheet) => {
      sheet.clear();
      sheet.paste(["Store", "101", "102"]);
      sheet.paste(["Sales", "5", "7"], { r: 0, c: 1 });
    },
    ["Sales", "101|5", "102|7"],
  ],
  [
    "years over months are lines",
    starter("line"),
    ["|2024|2025", "Jan|1|5", "Feb|2|6", "Mar|3|7"],
    ["Jan|Feb|Mar", "2024|1|2|3", "2025|5|6|7"],
    ["|Q1|Q2", "Ist 2022|1|2", "Ist 2023|3|4", "Plan 2024|5|6"],
    ["Q1|Q2", "Ist 2022|1|2", "Ist 2023|3|4", "Plan 2024|5|6"],
  ],
  [
    "months beside years lie along the axis of bars, and other tables are read as in a new chart",
    starter("clusteredBar"),
    ["Month|2024|2025", "Jan|12|14", "Feb|11|13", "Mar|13|16"],
    ["Jan|Feb|Mar", "2024|12|11|13", "2025|14|13|16"],
    ["€m|FY21|FY22|FY23", "Revenue|812|870|905", "EBIT|80|88|97"],
    ["FY21|FY22|FY23", "Revenue|812|870|905", "EBIT|80|88|97"],
  ],
  [
    "years stay along the axis of bars when countries are added beside them",
    starter("clusteredBar"),
    ["Year|DE", "2023|5", "2024|6", "2025|7"],
    ["2023|2024|2025", "DE|5|6|7"],
    ["Year|DE|FR|IT", "2023|5|3|2", "2024|6|4|2", "2025|7|4|3"],
    ["2023|2024|2025", "DE|5|6|7", "FR|3|4|4", "IT|2|2|3"],
  ],
  [
    "a budget beside one year or more is one more column of quarters",
    starter("bar"),
    ["Quarter|2025|Budget", "Q1|6|7", "Q2|5|6"],
    ["2025|Budget", "Q1|6|7", "Q2|5|6"],
    ["Quarter|2024|2025|Budget", "Q1|5|6|7", "Q2|4|5|6"],
    ["2024|2025|Budget", "Q1|5|6|7", "Q2|4|5|6"],
  ],
  [
    "years are lines along quarters, and lie along the axis for other names",
    starter("line"),
    ["|2023|2024|2025", "Q1|31|35|39", "Q2|33|37|41"],
    ["Q1|Q2", "2023|31|33", "2024|35|37", "2025|39|41"],
    ["€m|2023|2024|2025", "Revenue|812|870|905", "EBIT|80|88|97"],
    ["2023|2024|2025", "Revenue|812|870|905", "EBIT|80|88|97"],
  ],
  [
    "a list of regions is bars after a list of years",
    starter("bar"),
    ["Year|Revenue", "2023|870", "2024|905"],
    ["2023|2024", "Revenue|870|905"],
    ["Region|Revenue", "North|420", "South|280", "West|205"],
    ["North|South|West", "Revenue|420|280|205"],
  ],
  [
    "a list of shares is one bar, also after months down the rows",
    starter("bar100"),
    ["Month|Search|Social", "Jan|12|8", "Feb|13|9"],
    ["Jan|Feb", "Search|12|13", "Social|8|9"],
    ["Channel|Share", "Retail|42%", "Online|38%", "Partners|20%"],
    ["Share", "Retail|0.42", "Online|0.38", "Partners|0.2"],
  ],
  [
    "lines compare a few dates along a scale",
    starter("line"),
    ["Date|1Y|2Y|5Y", "31.12.2024|2.1|2.2|2.4", "31.12.2025|1.9|2.3|2.8"],
    ["1Y|2Y|5Y", "31.12.2024|2.1|2.2|2.4", "31.12.2025|1.9|2.3|2.8"],
  ],
  [
    "a transposed chart stays so when the same table is pasted again",
    starter("clusteredBar"),
    ["|2024|2025", "Sales|5|6", "Costs|3|4"],
    ["2024|2025", "Sales|5|6", "Costs|3|4"],
    (sheet) => sheet.transpose(),
    ["Sales|Costs", "2024|5|3", "2025|6|4"],
    ["|2024|2025", "Sales|5|6", "Costs|3|4"],
    ["Sales|Costs", "2024|5|3", "2025|6|4"],
  ],
  [
    "a series that only the sample has says nothing of the first table",
    starter("column"),
    ["|Sales|Service", "Actual|5|6", "Budget|3|4"],
    ["Sales|Service", "Actual|5|6", "Budget|3|4"],
  ],
  [
    "a list gets a second series by the next table",
    starter("column"),
    ["Region|Sales", "North|5", "South|7"],
    ["North|South", "Sales|5|7"],
    ["Region|Sales|Budget", "North|5|6", "South|7|8"],
    ["North|South", "Sales|5|7", "Budget|6|8"],
  ],
  [
    "a table that comes the other way round turns the chart only with the same figures",
    starter("clusteredBar"),
    ["|Pumps|Valves", "2024|1.500|20", "2025|1.600|21"],
    ["Pumps|Valves", "2024|1500|20", "2025|1600|21"],
    ["|2024|2025", "Pumps|1.500|1.600", "Valves|20|21"],
    ["2024|2025", "Pumps|1500|1600", "Valves|20|21"],
    ["|Pumps|Valves", "2025|1.600|21", "2026|1.700|22"],
    ["2025|2026", "Pumps|1600|1700", "Valves|21|22"],
    ["|Pumps|Valves", "2025|1.600|21", "2026|1.700|22"],
    ["2025|2026", "Pumps|1600|1700", "Valves|21|22"],
  ],
  [
    "Harvey balls stand as in the pasted table",
    starter("harveyBall"),
    ["|Cost|Speed", "Alpha|1|2", "Beta|3|4"],
    ["Cost|Speed", "Alpha|1|2", "Beta|3|4"],
    ["|Alpha|Beta", "Cost|2|3", "Speed|2|4"],
    ["Alpha|Beta", "Cost|2|3", "Speed|2|4"],
  ],
  [
    "a few of many years across are no header of the chart's series",
    starter("line"),
    ["|Q1|Q2", "2024|1|2", "2025|3|4"],
    ["Q1|Q2", "2024|1|2", "2025|3|4"],
    ["|2021|2022|2023|2024|2025", "North|1|2|3|4|5", "South|6|7|8|9|9"],
    ["2021|2022|2023|2024|2025", "North|1|2|3|4|5", "South|6|7|8|9|9"],
  ],
  [
    "three decimals stay where the figures hardly change",
    chartOf("line", [[1.085, 1.092]]),
    ["TEUR|A|B|C", "Series 1|1.092|1|1.115"],
    ["A|B|C", "Series 1|1.092|1|1.115"],
  ],
  [
    "numbers under a word are names if periods stand beside it",
    starter("clusteredBar"),
    ["Filiale|12|31", "2024|5|6", "2025|7|8"],
    ["12|31", "2024|5|6", "2025|7|8"],
    ["Shop|2024|2025", "101|12|13", "317|45|51"],
    ["101|317", "2024|12|45", "2025|13|51"],
  ],
  [
    "numbers under the word for a period are names, also behind other names",
    starter("clusteredBar"),
    ["Month|Storms|Floods", "1|5|2", "4|4|3"],
    ["Storms|Floods", "1|5|2", "4|4|3"],
    ["Country|Year|Sales|Cost", "Italy|2024|12|9", "Spain|2024|8|7", "Spain|2025|9|7"],
    ["Italy 2024|Spain 2024|Spain 2025", "Sales|12|8|9", "Cost|9|7|7"],
  ],
  [
    "numbers that more words follow are names",
    starter("clusteredBar"),
    ["Home|2024 net sales|2025 net sales", "1 person home|12|520", "2 person home|15|740"],
    ["2024 net sales|2025 net sales", "1 person home|12|520", "2 person home|15|740"],
  ],
  [
    "the next month goes below a list of months",
    starter("waterfall"),
    ["Month|Cash flow", "Jan|120", "Feb|-35", "Mar|47"],
    ["Jan|Feb|Mar", "Cash flow|120|-35|47"],
    (sheet) => sheet.paste(["Apr|18"], { r: 4, c: 0 }),
    ["Jan|Feb|Mar|Apr", "Cash flow|120|-35|47|18"],
  ],
  [
    "numbers beside figures are names if they count on, or lack the separators of the figures",
    starter("clusteredBar"),
    ["Shop|Sales", "101|12", "102|45", "104|9", "105|31"],
    ["101|102|104|105", "Sales|12|45|9|31"],
    ["Account|Debit|Credit", "4110|1,250|900", "4200|80|1,310"],
    ["Debit|Credit", "4110|1250|900", "4200|80|1310"],
  ],
  [
    "numbers over and beside figures are names below an empty corner, or before a grand total",
    starter("clusteredBar"),
    ["|0.25|0.5", "0.25|12516|20670", "0.5|13386|23370"],
    ["0.25|0.5", "0.25|12516|20670", "0.5|13386|23370"],
    ["Row Labels|2|4|5|Grand Total", "North|12|13|4|29", "South|8|9|10|27"],
    ["2|4|5|Grand Total", "North|12|13|4|29", "South|8|9|10|27"],
  ],
  [
    "two numbers that count on over larger figures are names",
    starter("clusteredBar"),
    ["North|1|2", "South|3|4"],
    ["|", "North|1|2", "South|3|4"],
    ["East|West", "1|25", "2|31"],
    ["East|West", "North|1|25", "South|2|31"],
    ["Shift|1|2", "Accidents|53|12", "Near misses|151|82"],
    ["1|2", "Accidents|53|12", "Near misses|151|82"],
  ],
  [
    "numbers under other words, under a year or under a month are its figures",
    starter("clusteredBar"),
    ["Revenue|Cost", "12.5 €|10.1 €", "13.1 €|11.0 €"],
    ["Revenue|Cost", "|12.5|10.1", "|13.1|11"],
    ["North|South|East", "120|97|88", "131|99|91"],
    ["North|South|East", "|120|97|88", "|131|99|91"],
    ["2024|2025", "12|13", "45|51"],
    ["2024|2025", "|12|13", "|45|51"],
    ["Jan|Feb", "12|13", "45|51"],
    ["Jan|Feb", "|12|13", "|45|51"],
  ],
  [
    "numbers beside a missing first one are figures",
    starter("clusteredBar"),
    ["|14|9|11", "8|12|7|10", "5|6|4|9"],
    ["North|South|East|West", "Alpha||14|9|11", "Beta|8|12|7|10", "Gamma|5|6|4|9"],
  ],
  [
    "a row of figures under their names belongs to the series that is there",
    starter("column"),
    ["North|South", "12|9"],
    ["North|South", "Sales|12|9"],
  ],
  [
    "figures without a header have the present one only if they belong to a series of the chart",
    starter("clusteredBar"),
    ["Alpha|9|2|3|4", "Delta|5|6|7|8"],
    ["North|South|East|West", "Alpha|9|2|3|4", "Delta|5|6|7|8"],
    ["Revenue|12|13|14|15", "Costs|9|9|9|10"],
    ["|||", "Revenue|12|13|14|15", "Costs|9|9|9|10"],
  ],
  [
    "slices may come with their shares, or side by side",
    starter("donut"),
    ["Segment|Revenue|Share", "Pumps|10|25%", "Valves|30|75%"],
    ["Revenue", "Pumps|10", "Valves|30"],
    ["Pumps|Valves|Parts", "11|31|4"],
    ["", "Pumps|11", "Valves|31", "Parts|4"],
  ],
  [
    "topics that begin like remarks are topics",
    starter("agenda"),
    ["* Welcome", "* Results", "* Outlook"],
    ["Description", "* Welcome|", "* Results|", "* Outlook|"],
  ],
  [
    "names that begin like remarks are names",
    starter("clusteredBar"),
    (sheet) => sheet.paste(["* Pumps", "* Valves"], { r: 1, c: 0 }),
    ["North|South|East|West", "* Pumps|8|5|6|7", "* Valves|4|6|5|3", "Gamma|6|4|7|5"],
  ],
])("%s", checkSheetCase);
