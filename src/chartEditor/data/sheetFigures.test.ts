// How figures are read that are typed or pasted into a chart's datasheet: their thousands, decimals, units and shares,
// and how they are written there and in labels.
import { expect, test, vi } from "vitest";
import { chartOf, starter } from "../../testing/chartOf";
import { openSheet } from "../../testing/openSheet";
import { checkSheetCase, type SheetCase } from "../../testing/sheetCases";

test.each<SheetCase>([
  [
    "a column of German thousands is read like those beside it",
    chartOf("clusteredBar", [[1200], [987]]),
    (sheet) => sheet.paste(["B", "1.234", "1.050"], { r: 0, c: 2 }),
    ["A|B", "Series 1|1200|1234", "Series 2|987|1050"],
  ],
  [
    "thousands with points stand among hundreds",
    chartOf("clusteredBar", [[1, 2]]),
    ["|A|B", "Inland|85.300|9.100", "Ausland|12.400|720"],
    ["A|B", "Inland|85300|9100", "Ausland|12400|720"],
  ],
  [
    "thousands with points stand beside hundreds of another measure",
    starter("clusteredBar"),
    ["Jahr|Umsatz|EBIT", "2022|1.234|123", "2023|1.345|134"],
    ["Umsatz|EBIT", "2022|1234|123", "2023|1345|134"],
  ],
  [
    "thousands with points stand beside smaller figures, whatever a chart shows whose series have no names in the table",
    starter("clusteredBar"),
    ["North|South", "1.250|9", "1.270|9", "1.280|7"],
    ["North|South", "Alpha|1250|9", "Beta|1270|9", "Gamma|1280|7"],
  ],
  [
    "next month's thousands are read like the present ones, also if they have grown beyond hundreds",
    chartOf("clusteredBar", [[1, 2]]),
    (sheet) => {
      sheet.paste(["T€|Jan|Feb", "Wien|12.345|11.210", "Graz|987|876"]);
      sheet.paste(["T€|Feb|Mrz", "Wien|11.210|13.210", "Graz|1.076|1.115"]);
    },
    ["Feb|Mrz", "Wien|11210|13210", "Graz|1076|1115"],
  ],
  [
    "next month's thousands are such also where one has fallen below a thousand, and the first table couldn't be told",
    chartOf("clusteredBar", [[1, 2]]),
    (sheet) => {
      sheet.paste(["T€|Jan|Feb|Mrz", "Wien|1.020|1.110|1.050"]);
      sheet.paste(["T€|Feb|Mrz|Apr", "Wien|1.110|1.050|120"]);
    },
    ["Feb|Mrz|Apr", "Wien|1110|1050|120"],
  ],
  [
    "next quarter's thousands are read like the present ones, where the quarters are the series",
    starter("clusteredBar"),
    (sheet) => {
      sheet.paste(["T€|Inland|Ausland", "Q1|12.120|980", "Q2|12.520|995"]);
      sheet.paste(["T€|Inland|Ausland", "Q3|12.965|1.020", "Q4|13.500|1.090"]);
    },
    ["Inland|Ausland", "Q3|12965|1020", "Q4|13500|1090"],
  ],
  [
    "thousands with points are read like present ones without",
    chartOf("clusteredBar", [
      [3105, 1490, 2500],
      [1420, 3350, 2710],
    ]),
    (sheet) => {
      sheet.paste(["1.720", "1.860"], { r: 1, c: 2 });
      sheet.paste(["D", "1.990", "2.010"], { r: 0, c: 4 });
      sheet.paste(["2.480"], { r: 1, c: 3 });
    },
    ["A|B|C|D", "Series 1|3105|1720|2480|1990", "Series 2|1420|1860|2710|2010"],
  ],
  [
    "thousands with points are read like present ones also in a table that lies the other way round",
    chartOf("clusteredBar", [[3105, 1490, 2500]]),
    (sheet) => {
      sheet.paste(["Series 1|X|Y", "B|1.720|1.860", "C|2.510|2.130"]);
      expect(sheet.shown()).toEqual(["X|Y", "B|1.72|1.86", "C|2.51|2.13"]);
      sheet.paste(["|B|C", "Series 1|3105|1490"]);
      sheet.paste(["|Series 1|Series 2", "B|1.720|1.860", "C|2.510|2.130"]);
    },
    ["B|C", "Series 1|1720|2510", "Series 2|1860|2130"],
  ],
  [
    "figures with three decimals over hundreds are the same figures with more decimals",
    chartOf("clusteredBar", [[216, 231]]),
    ["|B|C", "Series 1|231.482|262.104"],
    ["B|C", "Series 1|231.482|262.104"],
  ],
  [
    "three decimals stay decimals beside whole numbers of something else, and over old ones",
    chartOf("clusteredBar", [[420, 510]]),
    ["|Pieces|kg|10", "Bolt|120|1.250|4.125", "Nut|90|.985|4.250"],
    ["Pieces|kg|10", "Bolt|120|1.25|4.125", "Nut|90|0.985|4.25"],
  ],
  [
    "three decimals of millions may be pasted beside figures in full",
    chartOf("clusteredBar", [[2145000, 1980000]]),
    (sheet) => sheet.paste(["C", "2.298M"], { r: 0, c: 3 }),
    ["A|B|C", "Series 1|2145000|1980000|2298000"],
  ],
  [
    "an amount that is typed or pasted into a table comes in the unit of the others",
    starter("clusteredBar"),
    (sheet) => {
      sheet.paste(["|2024|2025", "North|€790m|€930m", "South|€850m|€900m"]);
      for (const text of ["$2bn", "€1.1bn"]) sheet.type(1, 2, text);
      sheet.paste(["2026", "€1.234 billion", "€950k"], { r: 0, c: 3 });
    },
    ["2024|2025|2026", "North|790|1100|1234", "South|850|900|0.95"],
  ],
  [
    "billions over millions in either notation, and metres over metres",
    starter("clusteredBar"),
    (sheet) => {
      sheet.paste(["|Umsatz|EBIT", "2024|987 Mio. €|75 Mio. €", "2025|910 Mio. €|81 Mio. €"]);
      sheet.type(1, 1, "1,234 Mrd. €");
      sheet.type(2, 1, "1,1 Mrd.");
      expect(sheet.shown()).toEqual(["Umsatz|EBIT", "2024|1234|75", "2025|1100|81"]);
      sheet.paste(["|Length|Area", "Quay|120 m|8,457 m²", "Pier|95 m|17 m²"]);
      sheet.type(1, 1, "1.3k");
    },
    ["Length|Area", "Quay|1300|8457", "Pier|95|17"],
  ],
  [
    "amounts in full and in millions are compared, and remarks behind a rate or an amount change nothing",
    starter("clusteredBar"),
    ["|2024|2025", "North|$850,000|$1.2 million", "South|$920,000|$1.3M*"],
    ["2024|2025", "North|850000|1200000", "South|920000|1300000"],
    ["|2024|2025", "North|12.4%|13.1%*", "South|10.2%|11 % p.a."],
    ["2024|2025", "North|0.124|0.131", "South|0.102|0.11"],
  ],
  [
    "a figure in place of a word is meant like those beside it",
    starter("clusteredBar"),
    (sheet) => {
      sheet.paste(["|2024|2025", "Won|14|k. A.", "Lost|9|3"]);
      sheet.type(1, 2, "20");
      expect(sheet.shown()).toEqual(["2024|2025", "Won|14|20", "Lost|9|3"]);
      sheet.paste(["|2024|2025", "North|12%|n/a", "South|9%|3%"]);
      sheet.type(1, 2, "20");
    },
    ["2024|2025", "North|0.12|0.2", "South|0.09|0.03"],
  ],
  [
    "the first thousands of a chart are typed as a German system writes them, unless there are decimals beside them",
    chartOf("clusteredBar", [
      [4, 6],
      [3, 4],
    ]),
    (sheet) => {
      vi.spyOn(Number.prototype, "toLocaleString")
        .mockReturnValueOnce("10.000")
        .mockReturnValueOnce("10.000");
      sheet.type(1, 1, "1.204");
      sheet.type(2, 1, "1.0850");
      sheet.type(2, 2, "1.092");
    },
    ["A|B", "Series 1|1204|6", "Series 2|1.085|1.092"],
  ],
  [
    "the first thousands that are pasted are read as the system writes them",
    starter("line"),
    (sheet) => {
      vi.spyOn(Number.prototype, "toLocaleString")
        .mockReturnValueOnce("10.000")
        .mockReturnValueOnce("10,000");
      sheet.paste(["Monat|Umsatz|Kosten", "Jan|1.404|1.280", "Feb|1.380|1.255"]);
    },
    ["Jan|Feb", "Umsatz|1404|1380", "Kosten|1280|1255"],
    ["Month|Dollar|Pound", "Jan|1.085|1.192", "Feb|1.091|1.204"],
    ["Jan|Feb", "Dollar|1.085|1.091", "Pound|1.192|1.204"],
  ],
  [
    "pasted percentages have decimals behind a point, also on a German system",
    starter("line"),
    (sheet) => {
      vi.spyOn(Number.prototype, "toLocaleString").mockReturnValueOnce("10.000");
      sheet.paste(["|2024|2025", "Rate|3.125%|2.875%"]);
    },
    ["2024|2025", "Rate|0.03125|0.02875"],
  ],
  [
    "a percentage fills that share of a ball",
    chartOf("harveyBall", [[4, 1]], { harveyBall: { maxOverride: 4 } }),
    (sheet) => sheet.paste(["100%|75%"], { r: 1, c: 1 }),
    ["A|B", "Series 1|4|3"],
  ],
  [
    "a whole ball is typed as a percentage, also where one of four quarters is 1",
    chartOf("harveyBall", [[1, 2]], { harveyBall: { maxOverride: 4 } }),
    (sheet) => sheet.type(1, 1, "100%"),
    ["A|B", "Series 1|4|2"],
  ],
  [
    "in a chart that counts in percent, 50% is more than 0.5",
    chartOf("clusteredBar", [[0.5, 12]], { formats: { value: { suffix: "%" } } }),
    (sheet) => sheet.type(1, 1, "50%"),
    ["A|B", "Series 1|50|12"],
  ],
])("%s", checkSheetCase);

test.each([
  ["11%", "14", "14%"],
  ["11.5%", "0.14", "14.0%"],
  ["€1,300", "1350", "€1,350"],
  ["€42.5", "40", "€40"],
  ["€42.00", "40", "€40.00"],
  ["€950", "1350.5", "€1,350.5"],
  ["0.9%", "0.8", "0.8%"],
  ["€950", "$7", "$7"],
  ["33.5", "33", "33"],
  ["€950", "=2*3", "6"],
])("in a cell that holds %s, %s becomes %s", (before, typed, after) => {
  const sheet = openSheet(starter("clusteredBar"));
  sheet.type(1, 1, before);
  sheet.type(1, 1, typed);
  expect(sheet.texts()[1][1]).toBe(after);
});

test.each<[string, string[], [r: number, c: number], string, string]>([
  ["its row, if all figures are shares", ["|Jan|Feb", "Share|12%|12.5%"], [1, 3], "14", "14.0%"],
  ["its row, if each has its unit", ["|Jan|Feb", "Sales|80 €|95 €", "Staff|12|14"], [2, 3], "15", "15"],
  [
    "its row, with German thousands",
    ["|Jan|Feb", "Umsatz|1.080.500 €|970.200 €"],
    [1, 3],
    "610.000",
    "610,000 €",
  ],
  ["its column in a new row", ["|Sales|Margin", "Basel|80 €|5%", "Bern|95 €|7%"], [3, 2], "8", "8%"],
  ["nothing, if units are mixed", ["|Jan|Feb", "Basel|80 €|5%", "Bern|95|7"], [1, 3], "8", "8"],
])("a figure that is typed into an empty cell is meant like %s", (_, table, [r, c], typed, after) => {
  const sheet = openSheet(starter("clusteredBar"));
  sheet.paste(table);
  sheet.type(r, c, typed);
  expect(sheet.texts()[r][c]).toBe(after);
});

test("a number that is typed into an empty cell has no unit of its neighbour", () => {
  const sheet = openSheet(starter("clusteredBar"));
  sheet.paste(["City|Margin|Revenue", "Basel|12%|410"]);
  for (const [column, text] of ["Bern", "14%", "77"].entries()) sheet.type(2, column, text);
  expect(sheet.shown()).toEqual(["Margin|Revenue", "Basel|0.12|410", "Bern|0.14|77"]);
});

test("figures that are pasted in another notation show it, also where the number stays", () => {
  const sheet = openSheet(starter("column"));
  sheet.paste(["Sales|€42|€55|€48|€63|€71|€80"]);
  const { table, spec } = sheet;
  expect(table.formats?.[0].map((format) => format?.prefix)).toEqual(Array(6).fill("€"));
  expect(spec.formats?.value).toBe("sheet");
});

test.each([
  [
    "in millions",
    { magnitude: 6, suffix: "m" },
    [812_400_000, 795_100_000, 861_700_000],
    "812.4|795.1|870.2",
  ],
  ["in percent", { magnitude: -2, suffix: "%" }, [0.948, 0.953, 0.972], "94.1|93.7|92.2"],
])("labels %s print figures that are pasted so as they are", (_, format, values, figures) => {
  const labels = { segments: { visible: true, format } };
  const sheet = openSheet(chartOf("clusteredBar", [values], { labels }));
  sheet.paste(["|A|B|C", `Series 1|${figures}`]);
  expect(sheet.spec.labels?.segments?.format).toEqual({ suffix: format.suffix });
  sheet.undo();
  expect(sheet.spec.labels).toMatchObject(labels);
});
