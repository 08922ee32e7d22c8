// The differences between a chart's datasheet and a plain sheet, seen in the resulting chart.
import { expect, test } from "vitest";
import { chartStarters } from "../../kernel/factory/chartStarters";
import {
  type Annotation,
  type ChartModel,
  type ChartSpec,
  type LabelPart,
  type PointSpec,
  pointKeyIndex,
} from "../../kernel/model/chartModel";
import { DEFAULT_PALETTE, seriesColor } from "../../kernel/model/palette";
import { seriesLabelPlace } from "../../kernel/model/seriesSettings";
import { addDays, toIsoDate } from "../../kernel/values/dates";
import { computeWaterfall } from "../../kernel/values/waterfall";
import { formatGanttDate } from "../../models/gantt/ganttDates";
import { chartOf } from "../../testing/chartOf";
import { EDITABLE_CHARTS } from "../../testing/editableCharts";
import { type OpenSheet, openSheet } from "../../testing/openSheet";

const starter = (id: string) => chartStarters.find((each) => each.id === id)!.build();
const rows = (...lines: string[]) => lines.map((line) => line.split("|"));

/** The chart's table in lines: categories, then a series with its values in each. */
function shown({ document }: OpenSheet): string[] {
  const { categories, series, values } = document.sheet.table;
  return [categories.join("|"), ...series.map(({ name }, row) => [name, ...values[row]].join("|"))];
}

test.each<[string, ChartModel, (sheet: OpenSheet) => void, string[]]>([
  [
    "a table pasted over a stacked chart's own takes its place",
    starter("bar"),
    (sheet) => sheet.paste(rows("|2024|2025", "Pumps|1|2", "Valves|3|4")),
    ["2024|2025", "Pumps|1|2", "Valves|3|4"],
  ],
  [
    "figures pasted amid a table leave the others",
    starter("bar"),
    (sheet) => sheet.paste(rows("1|2", "3|4"), { r: 2, c: 1 }),
    ["2022|2023|2024|2025", "Alpha|1|2|7|9", "Beta|3|4|5|6", "Gamma|10|12|15|18"],
  ],
  [
    "next month's column passes over the line of the 100 % bases",
    starter("bar"),
    (sheet) => sheet.paste(rows("2026", "10", "7", "20"), { r: 0, c: 5 }),
    ["2022|2023|2024|2025|2026", "Alpha|4|6|7|9|10", "Beta|3|4|5|6|7", "Gamma|10|12|15|18|20"],
  ],
  [
    "so does one that ends with its sum, which is no series",
    starter("bar"),
    (sheet) => sheet.paste(rows("2026", "10", "7", "20", "37"), { r: 0, c: 5 }),
    ["2022|2023|2024|2025|2026", "Alpha|4|6|7|9|10", "Beta|3|4|5|6|7", "Gamma|10|12|15|18|20"],
  ],
  [
    "as many rows of figures as there are series belong to them",
    starter("bar"),
    (sheet) => sheet.paste(rows("1|2", "3|4", "5|6"), { r: 1, c: 1 }),
    ["2022|2023|2024|2025", "Alpha|1|2|7|9", "Beta|3|4|5|6", "Gamma|5|6|15|18"],
  ],
  [
    "one row more than there are series begins with the 100 % bases",
    starter("bar100"),
    (sheet) => {
      sheet.paste(rows("20|30", "1|2", "3|4", "5|6"), { r: 1, c: 1 });
      expect(sheet.document.sheet.table.totals).toEqual([20, 30, "", ""]);
    },
    ["2022|2023|2024|2025", "Alpha|1|2|7|9", "Beta|3|4|5|6", "Gamma|5|6|15|18"],
  ],
  [
    "a row with a name in that line is a new series",
    starter("bar"),
    (sheet) => sheet.paste(rows("Delta|1|2|3|4"), { r: 1, c: 0 }),
    ["2022|2023|2024|2025", "Delta|1|2|3|4", "Alpha|4|6|7|9", "Beta|3|4|5|6", "Gamma|10|12|15|18"],
  ],
  [
    "a row of figures that is pasted at the corner replaces that of its name",
    starter("bar"),
    (sheet) => sheet.paste(rows("Beta|1|2|3|4")),
    ["2022|2023|2024|2025", "Alpha|4|6|7|9", "Beta|1|2|3|4", "Gamma|10|12|15|18"],
  ],
  [
    "one with a new name is one more",
    starter("column"),
    (sheet) => sheet.paste(rows("Budget|1|2|3|4|5|6")),
    ["Jan|Feb|Mar|Apr|May|Jun", "Sales|42|55|48|63|71|66", "Budget|1|2|3|4|5|6"],
  ],
  [
    "a column of German thousands is read like those beside it",
    chartOf("clusteredBar", [[1200], [987]]),
    (sheet) => sheet.paste(rows("B", "1.234", "1.050"), { r: 0, c: 2 }),
    ["A|B", "Series 1|1200|1234", "Series 2|987|1050"],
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
    (sheet) => sheet.paste(rows("Product|Oil|Gas", "Unit|t|kWh", "2024|5|6", "2025|7|8")),
    ["Oil t|Gas kWh", "2024|5|6", "2025|7|8"],
  ],
  [
    "a line that says the same word in place of all figures has no names",
    starter("clusteredBar"),
    (sheet) => {
      sheet.paste(rows("|Wien|Linz|Graz", "2025|tbd|closed|7", "2026|tbd|8|9"));
      expect(shown(sheet)).toEqual(["Wien|Linz|Graz", "2025|||7", "2026||8|9"]);
      sheet.paste(rows("|2025|2026", "Wien|tbd|tbd", "Linz|8|9"));
      expect(shown(sheet)).toEqual(["2025|2026", "Wien||", "Linz|8|9"]);
      sheet.paste(rows("P&L|FY25|FY26", "in EUR m|Actual|Actual", "Revenue|120|131"));
    },
    ["FY25|FY26", "Revenue|120|131"],
  ],
  [
    "a total that is pasted as a number stays a total",
    chartOf("waterfall", [[120, 14, -8, "e"]]),
    (sheet) => sheet.paste(rows("120|16|-9|127"), { r: 1, c: 1 }),
    ["A|B|C|D", "Series 1|120|16|-9|e"],
  ],
  [
    "a subtotal of a pasted bridge is no step",
    chartOf("waterfall", [[120, 14, -8, "e"]]),
    (sheet) => sheet.paste(rows("2025|48,2", "Menge|9,4", "Zwischensumme|57,6", "Löhne|-7,8", "2026|49,8")),
    ["2025|Menge|Zwischensumme|Löhne|2026", "Series 1|48.2|9.4|e|-7.8|e"],
  ],
  [
    "nor is the gross profit, without which the bridge wouldn't come to its end",
    starter("waterfall"),
    (sheet) => {
      const steps = ["Revenue|1,000", "Materials|-400", "Labour|-200", "Gross profit|400", "Overheads|-250"];
      sheet.paste(rows("P&L|$m", ...steps, "EBIT|150"));
    },
    ["Revenue|Materials|Labour|Gross profit|Overheads|EBIT", "$m|1000|-400|-200|e|-250|e"],
  ],
  [
    "the last total of a bridge that is pasted over another stays a total",
    chartOf("waterfall", [[40, 25, "e"]]),
    (sheet) => sheet.paste(rows("|EBIT 25|Price|Volume|EBIT 26", "EBIT|120|16|-9|127")),
    ["EBIT 25|Price|Volume|EBIT 26", "EBIT|120|16|-9|e"],
  ],
  [
    "a pasted total of several series is one in each of them",
    chartOf("waterfall", [
      [40, -15, "e"],
      [20, -5, "e"],
    ]),
    (sheet) => sheet.paste(rows("|Sales|Costs|Profit", "Shops|50|-20|30", "Online|30|-10|20")),
    ["Sales|Costs|Profit", "Shops|50|-20|e", "Online|30|-10|e"],
  ],
  [
    "a total outlives the series that it was marked in",
    chartOf("waterfall", [
      [40, -15, "e"],
      [20, -5, 15],
    ]),
    (sheet) => sheet.delete("rows", "Series 1"),
    ["A|B|C", "Series 2|20|-5|e"],
  ],
  [
    "pasted totals follow the steps that are corrected afterwards",
    chartOf("waterfall", [[40, 25, "e"]]),
    (sheet) => {
      sheet.clear();
      sheet.paste(rows("|EBIT 25|Price|Volume|EBIT 26", "EBIT|120|16|-9|127"));
      sheet.insert("cols", 2);
      sheet.type(0, 2, "FX");
      sheet.type(1, 2, "5");
    },
    ["EBIT 25|FX|Price|Volume|EBIT 26", "EBIT|120|5|16|-9|e"],
  ],
  [
    "the total that closed one month's bridge opens the next one's as a figure",
    chartOf("waterfall", [[40, 25, "e"]]),
    (sheet) => {
      sheet.paste(rows("|May|Claims|Paid|June", "Reserve|120|16|-9|127"));
      sheet.paste(rows("|June|Claims|Paid|July", "Reserve|127|20|-12|135"));
    },
    ["June|Claims|Paid|July", "Reserve|127|20|-12|e"],
  ],
  [
    "a total that is typed over is a figure as it was written",
    chartOf("waterfall", [[40, 25, "e"]]),
    (sheet) => {
      sheet.paste(rows("|EBIT 25|Price|Volume|EBIT 26", "EBIT|120|16|-9|127"));
      sheet.type(1, 4, "130");
    },
    ["EBIT 25|Price|Volume|EBIT 26", "EBIT|120|16|-9|130"],
  ],
  [
    "a closing figure that the steps of a bridge don't come to stays as it was written",
    starter("waterfall"),
    (sheet) => sheet.paste(rows("Revenue 24|12400", "Price|180", "Volume|-95", "FX|-40", "Revenue 25|12500")),
    ["Revenue 24|Price|Volume|FX|Revenue 25", "Series 1|12400|180|-95|-40|12500"],
  ],
  [
    "the sum in a table that is pasted over stacked bars is no series",
    starter("bar"),
    (sheet) =>
      sheet.paste(rows("|Q1|Q2|Q3", "Pumps|1,240.5|212|300", "Valves|3.1|40|50", "Total|1,243.6|252|350")),
    ["Q1|Q2|Q3", "Pumps|1240.5|212|300", "Valves|3.1|40|50"],
  ],
  [
    "nor is one that was rounded apart from its parts",
    starter("bar"),
    (sheet) => sheet.paste(rows("|Q1|Q2", "Pumps|18|20", "Valves|50|40", "Total|69|61")),
    ["Q1|Q2", "Pumps|18|20", "Valves|50|40"],
  ],
  [
    "nor is a total over a margin",
    starter("bar"),
    (sheet) => sheet.paste(rows("|Q1|Q2", "Pumps|10|20", "Valves|30|40", "Total|40|60", "Margin|6%|7%")),
    ["Q1|Q2", "Pumps|10|20", "Valves|30|40", "Margin|0.06|0.07"],
  ],
  [
    "nor are subtotals",
    starter("bar"),
    (sheet) => {
      const [home, abroad] = [
        ["Bern|10|20", "Basel|30|40", "Summe Inland|40|60"],
        ["Rom|5|6", "Summe Ausland|5|6"],
      ];
      sheet.paste(rows("|Q1|Q2", ...home, ...abroad, "Gesamtumsatz|45|66"));
    },
    ["Q1|Q2", "Bern|10|20", "Basel|30|40", "Rom|5|6"],
  ],
  [
    "nor is a total beside growth rates, or over months to come",
    starter("bar"),
    (sheet) => {
      sheet.paste(rows("|2024|2025|in %", "Pumps|10|20|100", "Valves|30|40|33.3", "Total|40|60|50"));
      expect(shown(sheet)).toEqual(["2024|2025|in %", "Pumps|10|20|100", "Valves|30|40|33.3"]);
      sheet.paste(rows("|Q1|Q2|Q3", "Pumps|10|0|0", "Valves|30|0|0", "Total|40|0|0"));
    },
    ["Q1|Q2|Q3", "Pumps|10|0|0", "Valves|30|0|0"],
  ],
  [
    "nor is one whose name stands among the numbers of the rows",
    starter("donut"),
    (sheet) => sheet.paste(rows("No.|Product|Sales", "1|Pumps|10", "2|Valves|30", "3|Parts|5", "Total||45")),
    ["Sales", "Pumps|10", "Valves|30", "Parts|5"],
  ],
  [
    "a row that isn't called a total is a series, also if it is the sum of others",
    starter("bar"),
    (sheet) => sheet.paste(rows("|2024|2025", "Revenue|1,200|1,310", "Costs|900|960", "Profit|300|350")),
    ["2024|2025", "Revenue|1200|1310", "Costs|900|960", "Profit|300|350"],
  ],
  [
    "the total of a pasted doughnut is no slice",
    starter("donut"),
    (sheet) => sheet.paste(rows("Total|100%", "Pumps|60%", "Valves|40%")),
    ["", "Pumps|0.6", "Valves|0.4"],
  ],
  [
    "empty lines of a pasted table leave nothing of the old one",
    starter("bar"),
    (sheet) => sheet.paste(rows("|||||", "|Q1||Q2||", "|||||", "Pumps|1||2||", "|||||", "Valves|3||4||")),
    ["Q1|Q2", "Pumps|1|2", "Valves|3|4"],
  ],
  [
    "a list of steps is one bridge",
    starter("waterfall"),
    (sheet) => sheet.paste(rows("Step|EBIT", "2025|120", "Price|10", "Volume|-5", "2026|125")),
    ["2025|Price|Volume|2026", "EBIT|120|10|-5|e"],
  ],
  [
    "numbers under a word are names if periods stand beside it",
    starter("clusteredBar"),
    (sheet) => {
      sheet.paste(rows("Filiale|12|31", "2024|5|6", "2025|7|8"));
      expect(shown(sheet)).toEqual(["12|31", "2024|5|6", "2025|7|8"]);
      sheet.paste(rows("Shop|2024|2025", "101|12|13", "317|45|51"));
    },
    ["2024|2025", "101|12|13", "317|45|51"],
  ],
  [
    "or if the word is that for a period, also behind other names",
    starter("clusteredBar"),
    (sheet) => {
      sheet.paste(rows("Month|Storms|Floods", "1|5|2", "4|4|3"));
      expect(shown(sheet)).toEqual(["Storms|Floods", "1|5|2", "4|4|3"]);
      sheet.paste(rows("Country|Year|Sales|Cost", "Italy|2024|12|9", "Spain|2024|8|7", "Spain|2025|9|7"));
    },
    ["Sales|Cost", "Italy 2024|12|9", "Spain 2024|8|7", "Spain 2025|9|7"],
  ],
  [
    "or if more words follow each",
    starter("clusteredBar"),
    (sheet) =>
      sheet.paste(rows("Home|2024 net sales|2025 net sales", "1 person home|12|520", "2 person home|15|740")),
    ["2024 net sales|2025 net sales", "1 person home|12|520", "2 person home|15|740"],
  ],
  [
    "numbers over and beside figures are names below an empty corner, or before a grand total",
    starter("clusteredBar"),
    (sheet) => {
      sheet.paste(rows("|0.25|0.5", "0.25|12516|20670", "0.5|13386|23370"));
      expect(shown(sheet)).toEqual(["0.25|0.5", "0.25|12516|20670", "0.5|13386|23370"]);
      sheet.paste(rows("Row Labels|2|4|5|Grand Total", "North|12|13|4|29", "South|8|9|10|27"));
    },
    ["2|4|5|Grand Total", "North|12|13|4|29", "South|8|9|10|27"],
  ],
  [
    "so are two that count on over larger figures",
    starter("clusteredBar"),
    (sheet) => {
      sheet.paste(rows("North|1|2", "South|3|4"));
      expect(shown(sheet)).toEqual(["|", "North|1|2", "South|3|4"]);
      sheet.paste(rows("North|South", "1|25", "2|31"));
      expect(shown(sheet)).toEqual(["North|South", "North|1|25", "South|2|31"]);
      sheet.paste(rows("Shift|1|2", "Accidents|53|12", "Near misses|151|82"));
    },
    ["1|2", "Accidents|53|12", "Near misses|151|82"],
  ],
  [
    "an amount that is typed or pasted into a table comes in the unit of the others",
    starter("clusteredBar"),
    (sheet) => {
      sheet.paste(rows("|2024|2025", "North|€790m|€930m", "South|€850m|€900m"));
      sheet.type(1, 2, "€1.1bn");
      sheet.paste(rows("2026", "€1.234 billion", "€950k"), { r: 0, c: 3 });
    },
    ["2024|2025|2026", "North|790|1100|1234", "South|850|900|0.95"],
  ],
  [
    "billions over millions in either notation, and metres over metres",
    starter("clusteredBar"),
    (sheet) => {
      sheet.paste(rows("|Umsatz|EBIT", "2024|987 Mio. €|75 Mio. €", "2025|910 Mio. €|81 Mio. €"));
      sheet.type(1, 1, "1,234 Mrd. €");
      sheet.type(2, 1, "1,1 Mrd.");
      expect(shown(sheet)).toEqual(["Umsatz|EBIT", "2024|1234|75", "2025|1100|81"]);
      sheet.paste(rows("|Length|Area", "Quay|120 m|8,457 m²", "Pier|95 m|17 m²"));
      sheet.type(1, 1, "1.3k");
    },
    ["Length|Area", "Quay|1300|8457", "Pier|95|17"],
  ],
  [
    "a figure in place of a word is meant like those beside it",
    starter("clusteredBar"),
    (sheet) => {
      sheet.paste(rows("|2024|2025", "Won|14|k. A.", "Lost|9|3"));
      sheet.type(1, 2, "20");
      expect(shown(sheet)).toEqual(["2024|2025", "Won|14|20", "Lost|9|3"]);
      sheet.paste(rows("|2024|2025", "North|12%|n/a", "South|9%|3%"));
      sheet.type(1, 2, "20");
    },
    ["2024|2025", "North|0.12|0.2", "South|0.09|0.03"],
  ],
  [
    "amounts in full and in millions are compared, and remarks behind a rate or an amount change nothing",
    starter("clusteredBar"),
    (sheet) => {
      sheet.paste(rows("|2024|2025", "North|$850,000|$1.2 million", "South|$920,000|$1.3M*"));
      expect(shown(sheet)).toEqual(["2024|2025", "North|850000|1200000", "South|920000|1300000"]);
      sheet.paste(rows("|2024|2025", "North|12.4%|13.1%*", "South|10.2%|11 % p.a."));
    },
    ["2024|2025", "North|0.124|0.131", "South|0.102|0.11"],
  ],
  [
    "or if they count on, or lack the separators of the other figures",
    starter("clusteredBar"),
    (sheet) => {
      sheet.paste(rows("Shop|Sales", "101|12", "102|45", "104|9", "105|31"));
      expect(shown(sheet)).toEqual(["101|102|104|105", "Sales|12|45|9|31"]);
      sheet.paste(rows("Account|Debit|Credit", "4110|1,250|900", "4200|80|1,310"));
    },
    ["Debit|Credit", "4110|1250|900", "4200|80|1310"],
  ],
  [
    "under other words, under a year or under a month, they are its figures",
    starter("clusteredBar"),
    (sheet) => {
      sheet.paste(rows("Revenue|Cost", "12.5 €|10.1 €", "13.1 €|11.0 €"));
      expect(shown(sheet)).toEqual(["Revenue|Cost", "|12.5|10.1", "|13.1|11"]);
      sheet.paste(rows("North|South|East", "120|97|88", "131|99|91"));
      expect(shown(sheet)).toEqual(["North|South|East", "|120|97|88", "|131|99|91"]);
      sheet.paste(rows("2024|2025", "12|13", "45|51"));
      expect(shown(sheet)).toEqual(["2024|2025", "|12|13", "|45|51"]);
      sheet.paste(rows("Jan|Feb", "12|13", "45|51"));
    },
    ["Jan|Feb", "|12|13", "|45|51"],
  ],
  [
    "so are those beside a missing first one",
    starter("clusteredBar"),
    (sheet) => sheet.paste(rows("|14|9|11", "8|12|7|10", "5|6|4|9")),
    ["North|South|East|West", "Alpha||14|9|11", "Beta|8|12|7|10", "Gamma|5|6|4|9"],
  ],
  [
    "a row of figures under their names belongs to the series that is there",
    starter("column"),
    (sheet) => sheet.paste(rows("North|South", "12|9")),
    ["North|South", "Sales|12|9"],
  ],
  [
    "figures without a header have the present one only if they belong to a series of the chart",
    starter("clusteredBar"),
    (sheet) => {
      sheet.paste(rows("Alpha|9|2|3|4", "Delta|5|6|7|8"));
      expect(shown(sheet)).toEqual(["North|South|East|West", "Alpha|9|2|3|4", "Delta|5|6|7|8"]);
      sheet.paste(rows("Revenue|12|13|14|15", "Costs|9|9|9|10"));
    },
    ["|||", "Revenue|12|13|14|15", "Costs|9|9|9|10"],
  ],
  [
    "slices may come with their shares, or side by side",
    starter("donut"),
    (sheet) => {
      sheet.paste(rows("Segment|Revenue|Share", "Pumps|10|25%", "Valves|30|75%"));
      expect(shown(sheet)).toEqual(["Revenue", "Pumps|10", "Valves|30"]);
      sheet.paste(rows("Pumps|Valves|Parts", "11|31|4"));
    },
    ["", "Pumps|11", "Valves|31", "Parts|4"],
  ],
  [
    "thousands with points stand among hundreds",
    chartOf("clusteredBar", [[1, 2]]),
    (sheet) => sheet.paste(rows("|A|B", "Inland|85.300|9.100", "Ausland|12.400|720")),
    ["A|B", "Inland|85300|9100", "Ausland|12400|720"],
  ],
  [
    "and beside hundreds of another measure",
    starter("clusteredBar"),
    (sheet) => sheet.paste(rows("Jahr|Umsatz|EBIT", "2022|1.234|123", "2023|1.345|134")),
    ["Umsatz|EBIT", "2022|1234|123", "2023|1345|134"],
  ],
  [
    "next month's thousands are read like the present ones, also if they have grown beyond hundreds",
    chartOf("clusteredBar", [[1, 2]]),
    (sheet) => {
      sheet.paste(rows("T€|Jan|Feb", "Wien|12.345|11.210", "Graz|987|876"));
      sheet.paste(rows("T€|Feb|Mrz", "Wien|11.210|13.210", "Graz|1.076|1.115"));
    },
    ["Feb|Mrz", "Wien|11210|13210", "Graz|1076|1115"],
  ],
  [
    "also where one has fallen below a thousand, and the first table couldn't be told",
    chartOf("clusteredBar", [[1, 2]]),
    (sheet) => {
      sheet.paste(rows("T€|Jan|Feb|Mrz", "Wien|1.020|1.110|1.050"));
      sheet.paste(rows("T€|Feb|Mrz|Apr", "Wien|1.110|1.050|120"));
    },
    ["Feb|Mrz|Apr", "Wien|1110|1050|120"],
  ],
  [
    "and next quarter's, where the quarters are the series",
    starter("clusteredBar"),
    (sheet) => {
      sheet.paste(rows("T€|Inland|Ausland", "Q1|12.120|980", "Q2|12.520|995"));
      sheet.paste(rows("T€|Inland|Ausland", "Q3|12.965|1.020", "Q4|13.500|1.090"));
    },
    ["Inland|Ausland", "Q3|12965|1020", "Q4|13500|1090"],
  ],
  [
    "and over thousands without points",
    chartOf("clusteredBar", [
      [3105, 1490, 2500],
      [1420, 3350, 2710],
    ]),
    (sheet) => {
      sheet.paste(rows("1.720", "1.860"), { r: 1, c: 2 });
      sheet.paste(rows("D", "1.990", "2.010"), { r: 0, c: 4 });
      sheet.paste(rows("2.480"), { r: 1, c: 3 });
    },
    ["A|B|C|D", "Series 1|3105|1720|2480|1990", "Series 2|1420|1860|2710|2010"],
  ],
  [
    "also in a table that lies the other way round",
    chartOf("clusteredBar", [[3105, 1490, 2500]]),
    (sheet) => {
      sheet.paste(rows("Series 1|X|Y", "B|1.720|1.860", "C|2.510|2.130"));
      expect(shown(sheet)).toEqual(["X|Y", "B|1.72|1.86", "C|2.51|2.13"]);
      sheet.paste(rows("|B|C", "Series 1|3105|1490"));
      sheet.paste(rows("|Series 1|Series 2", "B|1.720|1.860", "C|2.510|2.130"));
    },
    ["Series 1|Series 2", "B|1720|1860", "C|2510|2130"],
  ],
  [
    "or beside smaller ones, whatever a chart shows whose series have no names in the table",
    starter("clusteredBar"),
    (sheet) => sheet.paste(rows("North|South", "1.250|9", "1.270|9", "1.280|7")),
    ["North|South", "Alpha|1250|9", "Beta|1270|9", "Gamma|1280|7"],
  ],
  [
    "but over hundreds, they are the same figures with more decimals",
    chartOf("clusteredBar", [[216, 231]]),
    (sheet) => sheet.paste(rows("|B|C", "Series 1|231.482|262.104")),
    ["B|C", "Series 1|231.482|262.104"],
  ],
  [
    "three decimals stay so beside whole numbers of something else, and over old ones",
    chartOf("clusteredBar", [[420, 510]]),
    (sheet) => sheet.paste(rows("|Pieces|kg|10", "Bolt|120|1.250|4.125", "Nut|90|.985|4.250")),
    ["Pieces|kg|10", "Bolt|120|1.25|4.125", "Nut|90|0.985|4.25"],
  ],
  [
    "three decimals of millions, pasted beside figures in full",
    chartOf("clusteredBar", [[2145000, 1980000]]),
    (sheet) => sheet.paste(rows("C", "2.298M"), { r: 0, c: 3 }),
    ["A|B|C", "Series 1|2145000|1980000|2298000"],
  ],
  [
    "of two halves, neither is the total",
    starter("donut"),
    (sheet) => sheet.paste(rows("Equity|50", "Total debt|50")),
    ["", "Equity|50", "Total debt|50"],
  ],
  [
    "topics that begin like remarks are topics",
    starter("agenda"),
    (sheet) => sheet.paste(rows("* Welcome", "* Results", "* Outlook")),
    ["Description", "* Welcome|", "* Results|", "* Outlook|"],
  ],
  [
    "so are names",
    starter("clusteredBar"),
    (sheet) => sheet.paste(rows("* Pumps", "* Valves"), { r: 1, c: 0 }),
    ["North|South|East|West", "* Pumps|8|5|6|7", "* Valves|4|6|5|3", "Gamma|6|4|7|5"],
  ],
  [
    "a sum that is a series of the chart stays one",
    chartOf("stackedBar", [
      [1, 2, 3],
      [3, 4, 5],
      [4, 6, 8],
    ]),
    (sheet) => sheet.paste(rows("|Q1|Q2|Q3", "Pumps|1|2|3", "Valves|3|4|5", "Series 3|4|6|8")),
    ["Q1|Q2|Q3", "Pumps|1|2|3", "Valves|3|4|5", "Series 3|4|6|8"],
  ],
  [
    "clustered bars may show the total beside its parts",
    starter("clusteredBar"),
    (sheet) => sheet.paste(rows("|Q1|Q2|Q3", "Pumps|1|2|3", "Valves|3|4|5", "Total|4|6|8")),
    ["Q1|Q2|Q3", "Pumps|1|2|3", "Valves|3|4|5", "Total|4|6|8"],
  ],
  [
    "another number in the place of a total is a step",
    chartOf("waterfall", [[120, 14, -8, "e"]]),
    (sheet) => sheet.type(1, 4, "5"),
    ["A|B|C|D", "Series 1|120|14|-8|5"],
  ],
  [
    "the series whose first point is deleted stays a series",
    starter("scatter"),
    (sheet) => sheet.delete("rows", "Nord"),
    ["", "Alpha|4|6|5|8", "Beta|3|4.5|4"],
  ],
  [
    "a list that names its group in every row has one series per group",
    starter("scatter"),
    (sheet) =>
      sheet.paste(rows("Name|X|Y||Region", "a|1|2||Europe", "b|3|4||Europe", "c|5|6||Asia", "d|7|8||Asia")),
    ["", "Europe|2|4", "Asia|6|8"],
  ],
  [
    "the total of the sizes is no bubble",
    starter("bubble"),
    (sheet) => sheet.paste(rows("City|Growth|Share|Sales", "Bern|1|2|30", "Rome|3|4|50", "Total|4||80")),
    ["", "Series 1|2|4"],
  ],
  [
    "three measures are the places and sizes of bubbles, also if one is a year",
    starter("bubble"),
    (sheet) => sheet.paste(rows("Founded|Revenue|Staff", "2001|12|310", "2004|8|95")),
    ["", "Series 1|12|8"],
  ],
  [
    "a series without a name keeps its figures",
    starter("clusteredBar"),
    (sheet) => sheet.type(1, 0, ""),
    ["North|South|East|West", "|8|5|6|7", "Beta|4|6|5|3", "Gamma|6|4|7|5"],
  ],
  [
    "a slice without a value keeps its name",
    starter("donut"),
    (sheet) => sheet.type(0, 1, ""),
    ["", "North America|", "Europe|27", "Asia|22", "LATAM|8"],
  ],
  [
    "a percentage fills that share of a ball",
    chartOf("harveyBall", [[4, 1]], { harveyBall: { maxOverride: 4 } }),
    (sheet) => sheet.paste(rows("100%|75%"), { r: 1, c: 1 }),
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
  [
    "a ring shows one column, and an edit leaves the others",
    chartOf("donut", [
      [1, 2, 3],
      [4, 5, 6],
    ]),
    (sheet) => sheet.type(0, 1, "9"),
    ["A|B|C", "Series 1|9|2|3", "Series 2|4|5|6"],
  ],
])("%s", (_, model, act, table) => {
  const sheet = openSheet(model);
  act(sheet);
  expect(shown(sheet)).toEqual(table);
});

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
  sheet.paste(rows(...table));
  sheet.type(r, c, typed);
  expect(sheet.texts()[r][c]).toBe(after);
});

test("a number that is typed into an empty cell has no unit of its neighbour", () => {
  const sheet = openSheet(starter("clusteredBar"));
  sheet.paste(rows("City|Margin|Revenue", "Basel|12%|410"));
  for (const [column, text] of ["Bern", "14%", "77"].entries()) sheet.type(2, column, text);
  expect(shown(sheet)).toEqual(["Margin|Revenue", "Basel|0.12|410", "Bern|0.14|77"]);
});

test.each([
  ["renamed", ["Kickoff", "Concept", "Design"], "Concept"],
  ["followed by a new one", ["Kickoff", "Concept", "Requirements", "Design"], "Requirements"],
  ["renamed before a new one", ["Kickoff", "Concept", "Design", "Build"], "Concept"],
])("in a pasted plan, the mark of an activity that was %s is on the right one", (_, names, marked) => {
  const plan = starter("gantt");
  for (const rows of [plan.table.series, plan.table.values]) rows.splice(3);
  plan.spec.points = { "r2:0": { fill: "red" } };
  const sheet = openSheet(plan);
  sheet.paste(rows("Activity|Start|End|Milestone", ...names.map((name) => `${name}|2027-01-04|2027-01-31|`)));
  const { table, spec } = sheet.document.sheet;
  expect(table.series.find(({ id }) => spec.points?.[`${id}:0`])?.name).toBe(marked);
});

test("rows keep the colours that a plan was built with, until another plan takes its place", () => {
  const plan = starter("gantt");
  delete plan.spec.gantt?.sample;
  const colors = Object.fromEntries(plan.table.series.map(({ id }, i) => [id, { color: { accent: i + 1 } }]));
  plan.spec.series = colors;
  const sheet = openSheet(plan);
  const paste = (...names: string[]) =>
    sheet.paste(rows("Activity|Start|End", ...names.map((name) => `${name}|2027-01-04|2027-01-31`)));
  paste("Kickoff", "Requirements", "Design", "Build", "Test", "Launch", "Party");
  expect(sheet.document.sheet.spec.series).toEqual(colors);
  paste("Permits", "Shell", "Roof", "Windows", "Heating", "Paint", "Garden", "Move");
  expect(sheet.document.sheet.spec.series).toBeUndefined();
});

test.each([
  ["Activity|Start|End|Milestone|Owner", ["start", "end", "milestone", "text"]],
  ["Vorgang|Verantwortlich|Beginn|Ende", ["text", "start", "end"]],
  ["Task|From date|Until", ["start", "end"]],
])("the columns of a pasted plan are told by their headers: %s", (header, kinds) => {
  const sheet = openSheet(starter("gantt"));
  const cells = kinds.map((kind) => (kind === "text" ? "Ann" : "2027-01-04"));
  sheet.paste([header.split("|"), ["Build", ...cells], ["Test", ...cells]]);
  expect(sheet.document.sheet.spec.gantt?.columns?.map(({ kind }) => kind)).toEqual(kinds);
});

test("the axes of a scatter chart take names and signs from the sheet", () => {
  const sheet = openSheet(starter("scatter"));
  const axes = () => {
    const { x, y } = sheet.document.sheet.spec.axes ?? {};
    return [x?.title?.text, y?.title?.text, x?.labels?.format];
  };
  sheet.paste(rows("Company|Growth|Margin", "a|8%|12%", "b|11%|9%"));
  expect(axes()).toEqual(["Growth", "Margin", { suffix: "%", magnitude: -2 }]);
  sheet.reopen();
  expect(sheet.texts().slice(0, 2)).toEqual([
    ["", "Growth", "Margin", "", ""],
    ["a", "8%", "12%", "", "Alpha"],
  ]);
  sheet.type(1, 1, "10");
  expect(sheet.document.sheet.table.series[0].x).toEqual([0.1, 0.11]);
  sheet.paste(rows("Company|Revenue|Margin", "a|$8|12%", "b|$11|9%"));
  expect(axes()).toEqual(["Revenue", "Margin", { prefix: "$" }]);
  sheet.reopen();
  sheet.type(0, 2, "Market share");
  expect(axes()[1]).toBe("Market share");
});

test.each([
  ["beside the measures", rows("Firm|X|Y|Region", "a|1|2|EU", "b|3|4|US", "c|5|6|EU")],
  ["before the names", rows("Region|Firm|X|Y", "EU|a|1|2", "US|b|3|4", "EU|c|5|6")],
  ["before them", rows("Firm|Region|X|Y", "a|EU|1|2", "b|US|3|4", "c|EU|5|6")],
  ["in the column of the series", rows("Firm|X|Y||Region", "a|1|2||EU", "b|3|4||US", "c|5|6||EU")],
])("a pasted column of groups makes one series of each: %s", (_, table) => {
  const sheet = openSheet(starter("scatter"));
  sheet.paste(table);
  sheet.reopen();
  expect(shown(sheet)).toEqual(["", "EU|2|6", "US|4"]);
});

test("a point that is added below the others joins the series that it names", () => {
  const sheet = openSheet(starter("scatter"));
  sheet.paste(rows("Mitte|5|6|Alpha"), { r: 9, c: 0 });
  expect(shown(sheet)).toEqual(["", "Alpha|4|6|5|8|6", "Beta|2|3|4.5|4"]);
});

test("several series differ in colour where a lone one had its own", () => {
  const sheet = openSheet(starter("bubble"));
  const risks = ["Site", "Machines", "People", "Systems"].map((name, i) => `${name} risk|${i}|5|9|${name}`);
  sheet.paste(rows("Risk|Likelihood|Impact|Exposure|Workstream", ...risks));
  const { table, spec } = sheet.document.sheet;
  const colors = table.series.map(({ id }) => seriesColor(spec, table, id, DEFAULT_PALETTE));
  expect(new Set(colors).size).toBe(4);
});

test("a lone series without a name shows it once there is a second one", () => {
  const sheet = openSheet(starter("column"));
  sheet.paste(rows("Budget|40|50|50|60|70|70"), { r: 2, c: 0 });
  const { table, spec } = sheet.document.sheet;
  expect(table.series.map(({ id }) => seriesLabelPlace(spec, id))).toEqual(["legend", "legend"]);
});

test.each([
  ["at once", () => {}],
  ["into a reopened sheet", (sheet: OpenSheet) => sheet.reopen()],
])(
  "a day typed without its year into a long plan %s is near the old date, or the row above, or after the start of its bar",
  (_, wait) => {
    const sheet = openSheet(starter("gantt"));
    sheet.paste(rows("Activity|Start|End", "Design|2030-11-04|2031-03-12", "Close|2032-05-03|2032-10-29"));
    wait(sheet);
    sheet.type(1, 2, "19 Mar");
    sheet.type(2, 2, "5 Nov");
    for (const [column, text] of ["Test", "1 Oct", "30 Jun"].entries()) sheet.type(3, column, text);
    expect(sheet.document.sheet.table.values).toEqual([
      ["2030-11-04", "2031-03-19"],
      ["2032-05-03", "2032-11-05"],
      ["2032-10-01", "2033-06-30"],
    ]);
  },
);

test.each([
  ["Vorgangsname|Dauer|Anfang|Fertig stellen", ["text", "start", "end"]],
  ["Vorgang|Firma|von|bis|Meilenstein", ["text", "start", "end", "milestone"]],
  ["Activity|Topic|From|To", ["text", "start", "end"]],
])("a pasted plan with the columns %s has its bars", (header, kinds) => {
  const sheet = openSheet(starter("gantt"));
  sheet.paste(
    rows(header, "Rohbau|x|Mo 04.01.27|Fr 26.03.27|Do 25.03.27", "Dach|y|Mo 14.06.27|Fr 16.07.27|"),
  );
  expect(sheet.document.sheet.spec.gantt?.columns?.slice(0, kinds.length).map(({ kind }) => kind)).toEqual(
    kinds,
  );
  expect(sheet.document.sheet.table.values[0].slice(1, 3)).toEqual(["2027-01-04", "2027-03-26"]);
});

test("a day without its year is the same again when its deleted row or its text is restored", () => {
  const sheet = openSheet(starter("gantt"));
  sheet.paste(rows("Activity|Start|End", "Design|2030-11-04|2031-03-12", "Close|2032-05-03|2032-10-29"));
  sheet.type(2, 1, "10 May");
  const { values } = sheet.document.sheet.table;
  expect(values[1][0]).toBe("2032-05-10");
  sheet.delete("rows", "Close");
  sheet.undo();
  expect(sheet.document.sheet.table.values).toEqual(values);
  sheet.type(2, 1, "10 May 2034");
  sheet.undo();
  expect(sheet.document.sheet.table.values).toEqual(values);
});

test("equal days without years, pasted over the sample plan, are in the same year", () => {
  const sheet = openSheet(starter("gantt"));
  const { start } = sheet.document.sheet.spec.gantt!.calendar!;
  const far = formatGanttDate(addDays(new Date(start), 45 + 182), "d MMM");
  sheet.paste(rows("Activity|Start|End", ...Array.from({ length: 6 }, (_, i) => `Step ${i}|${far}|${far}`)));
  expect(new Set(sheet.document.sheet.table.values.flat()).size).toBe(1);
});

test.each([
  [
    "lies in a single year",
    [
      "Programme|12-May|18-Dec",
      "Marketing|1-Apr|30-Sep",
      "Design|1-Jan|30-Jun",
      "Test|1-Oct|30-Nov",
      "Launch|18-Dec|18-Dec",
    ],
    [0, 0, 0, 0, 0, 0, 0, 0, 0, 0],
  ],
  [
    "goes on over New Year",
    ["Analysis|15 Sep|24 Sep|2/3", "Build|21 Oct|25 Nov|1/3", "Test|3 Jan|26 Jan|"],
    [0, 0, 0, 0, 1, 1],
  ],
  [
    "may have its last row first",
    ["Test|3.1.|26.1.", "Build|21.10.|5.1.", "Design|15.9.|1.11."],
    [1, 1, 0, 1, 0, 0],
  ],
])(
  "a plan that is pasted without years over the sample %s, also with another name",
  (_, activities, years) => {
    const sheet = openSheet(starter("gantt"));
    sheet.paste(rows("Activity|Start|End|Progress", ...activities));
    sheet.type(1, 0, "Relaunch");
    const days = sheet.document.sheet.table.values.flatMap((row) => row.slice(0, 2));
    const found = days.map((day) => new Date(String(day)).getUTCFullYear());
    expect(found.map((year) => year - Math.min(...found))).toEqual(years);
  },
);

test("a plan that is typed over the sample without years goes on from row to row", () => {
  const sheet = openSheet(starter("gantt"));
  const first = new Date(String(sheet.document.sheet.table.values[0][0]));
  const days = Array.from({ length: 20 }, (_, i) => addDays(first, 32 * i));
  for (const [i, day] of days.entries())
    sheet.type(1 + Math.floor(i / 2), 1 + (i % 2), formatGanttDate(day, "d MMM"));
  const { values } = sheet.document.sheet.table;
  expect(values.slice(0, 10).flatMap((row) => row.slice(0, 2))).toEqual(days.map(toIsoDate));

  const [far, later] = [1100, 1114].map((count) => addDays(first, count));
  sheet.type(11, 1, toIsoDate(far));
  sheet.reopen();
  sheet.type(11, 1, formatGanttDate(later, "d MMM"));
  expect(sheet.document.sheet.table.values[10][0]).toBe(toIsoDate(later));
});

test("a new row without years goes on after a long bar, goes back to a parallel one, and passes the year's end", () => {
  const sheet = openSheet(starter("gantt"));
  sheet.paste(rows("Activity|Start|End", "Shell|2030-01-04|2030-09-30"));
  const typed = [
    "Tracks|4 Oct|28 Jan",
    "Power|14 Jun|29 Oct",
    "Lathe|10 Jan|3 Mar",
    "Trial runs|8 May|9 Jun",
  ];
  for (const [i, row] of typed.entries())
    for (const [column, text] of row.split("|").entries()) sheet.type(2 + i, column, text);
  expect(sheet.document.sheet.table.values.slice(1)).toEqual([
    ["2030-10-04", "2031-01-28"],
    ["2030-06-14", "2030-10-29"],
    ["2031-01-10", "2031-03-03"],
    ["2031-05-08", "2031-06-09"],
  ]);
});

test("a day without its year ends a bar after its start, unless the start is to follow to an earlier day", () => {
  const sheet = openSheet(starter("gantt"));
  sheet.paste(rows("Activity|Start|End", "Design|2030-11-04|2030-12-18", "Build|2030-12-20|2031-01-10"));
  sheet.type(1, 1, "3 May 2031");
  sheet.type(1, 2, "25 Jun");
  expect(sheet.document.sheet.table.values[0]).toEqual(["2031-05-03", "2031-06-25"]);
  sheet.type(1, 2, "20 Apr");
  sheet.type(1, 1, "14 Mar");
  expect(sheet.document.sheet.table.values[0]).toEqual(["2031-03-14", "2031-04-20"]);
});

test.each([
  [undefined, "29/03", "05/04"],
  ["MM/dd", "03/29", "04/05"],
])(
  "a day and month in figures are read in the order of the plan's format: %s",
  (dateFormat, pasted, typed) => {
    const sheet = openSheet(starter("gantt"));
    Object.assign(sheet.document.sheet.spec.gantt ?? {}, { dateFormat });
    const design = `Design|2030-03-04|${pasted}|2/3`;
    sheet.paste(rows("Activity|Start|End|Progress", design, "Build|2030-04-15|2030-06-28|"));
    expect(sheet.document.sheet.table.values[0]).toEqual(["2030-03-04", "2030-03-29", "2/3"]);
    sheet.type(1, 2, typed);
    expect(sheet.document.sheet.table.values[0]).toEqual(["2030-03-04", "2030-04-05", "2/3"]);
  },
);

test("a day of a pasted plan keeps its year when it slips, also if the sample plan had the same day", () => {
  const sheet = openSheet(starter("gantt"));
  const first = new Date(String(sheet.document.sheet.table.values[0][0]));
  const [day, slipped, next] = [0, 14, 400].map((count) => addDays(first, count));
  sheet.paste(rows("Activity|Start", `Roof|${toIsoDate(next)}`, `Walls|${toIsoDate(day)}`));
  sheet.type(2, 1, formatGanttDate(slipped, "d MMM"));
  expect(sheet.document.sheet.table.values[1][0]).toBe(toIsoDate(slipped));
});

test("the calendar of a plan has room for new activities, but a side that had none for old ones stays unless all have left", () => {
  const sheet = openSheet(starter("gantt"));
  const range = () => {
    const { start, end } = sheet.document.sheet.spec.gantt?.calendar ?? {};
    return [start, end];
  };
  sheet.paste(rows("Activity|Start|End", "Design|2030-03-04|2030-04-12", "Build|2030-04-15|2030-06-28"));
  expect(range()).toEqual(["2030-02-25", "2030-07-08"]);
  sheet.reopen();
  sheet.type(2, 2, "2030-08-30");
  expect(range()).toEqual(["2030-02-25", "2030-09-09"]);
  sheet.undo();
  expect(range()).toEqual(["2030-02-25", "2030-07-08"]);
  Object.assign(sheet.document.sheet.spec.gantt?.calendar ?? {}, { start: "2030-04-01" });
  sheet.reopen();
  sheet.type(2, 2, "2030-08-30");
  expect(range()).toEqual(["2030-04-01", "2030-09-09"]);
  Object.assign(sheet.document.sheet.spec.gantt?.calendar ?? {}, { end: "2030-05-06" });
  sheet.reopen();
  sheet.type(2, 2, "2030-09-30");
  expect(range()).toEqual(["2030-04-01", "2030-05-06"]);
  sheet.reopen();
  sheet.paste(rows("Activity|Start|End", "Test|2031-03-03|2031-04-11", "Launch|2031-04-14|2031-06-27"));
  expect(range()).toEqual(["2031-02-24", "2031-07-07"]);
});

test.each([
  ["gantt", rows("Design|2030-03-04|2030-04-12", "Build|2030-04-15|2030-06-28")],
  [
    "gantt",
    rows("Our plan||", "Activity|Start|End", "Design|2030-03-04|2030-04-12", "Build|2030-04-15|2030-06-28"),
  ],
  ["agenda", rows("Design|first", "Build|then")],
  ["agenda", rows("Design", "Build")],
])("a list that is pasted over a %s shows its first line, and no title", (id, list) => {
  const sheet = openSheet(starter(id));
  const names = () => sheet.document.sheet.table.series.map(({ name }) => name);
  sheet.paste(list);
  expect(names()).toEqual(["Design", "Build"]);
  sheet.clear();
  sheet.paste(list);
  expect(names()).toEqual(["Design", "Build"]);
});

test("figures that are pasted in another notation show it, also where the number stays", () => {
  const sheet = openSheet(starter("column"));
  sheet.paste(rows("Sales|€42|€55|€48|€63|€71|€80"));
  const { table, spec } = sheet.document.sheet;
  expect(table.formats?.[0].map((format) => format?.prefix)).toEqual(Array(6).fill("€"));
  expect(spec.formats?.value).toBe("sheet");
});

test.each<[string, string, { line: number; ends: number[]; cut: number[] }]>([
  ["in another notation", "95%|89%|92%", { line: 0.9, ends: [0.8, 1], cut: [0.1, 0.7] }],
  [
    "in thousands of what they were",
    "95,000|89,000|92,000",
    { line: 90000, ends: [80000, 100000], cut: [10000, 70000] },
  ],
  ["of which one has grown", "95|9,900|92", { line: 90, ends: [80, 10000], cut: [10, 70] }],
  ["that are others", "3,100|5,200|1,700", { line: 90, ends: [1000, 6000], cut: [10, 70] }],
])("what is stored for an axis follows figures %s", (_, figures, stored) => {
  const annotations = [
    { type: "refLine" as const, y: 90 },
    { type: "axisBreak" as const, from: 10, to: 70 },
  ];
  const axes = { y: { min: 80, max: 100, labels: { visible: true } } };
  const sheet = openSheet(chartOf("line", [[94, 88, 91]], { annotations, axes }));
  sheet.paste(rows("|B|C|D", `Series 1|${figures}`));
  const { spec } = sheet.document.sheet;
  expect(spec.annotations).toMatchObject([{ y: stored.line }, { from: stored.cut[0], to: stored.cut[1] }]);
  expect([spec.axes?.y?.min, spec.axes?.y?.max]).toEqual(stored.ends);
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
  sheet.paste(rows("|A|B|C", `Series 1|${figures}`));
  expect(sheet.document.sheet.spec.labels?.segments?.format).toEqual({ suffix: format.suffix });
  sheet.undo();
  expect(sheet.document.sheet.spec.labels).toMatchObject(labels);
});

test("the axis break of a bridge follows its thousands, also where a step has changed", () => {
  const annotations = [{ type: "axisBreak" as const, from: 20, to: 100 }];
  const sheet = openSheet(chartOf("waterfall", [[120, 14, -8, "e"]], { annotations }));
  sheet.paste(rows("|A|B|C|D", "Series 1|120,000|14,000|-900|133,100"));
  expect(sheet.document.sheet.spec.annotations).toMatchObject([{ from: 20000, to: 100000 }]);
});

test.each<[string, (sheet: OpenSheet) => void]>([
  [
    "its sheet was emptied",
    (sheet) => {
      sheet.clear();
      sheet.paste(rows("Activity|Start|End", "Design|2030-03-04|2030-04-12", "Build|2030-04-15|2030-06-28"));
    },
  ],
  [
    "a row was inserted",
    (sheet) => {
      sheet.insert("rows", 1);
      sheet.type(1, 0, "Permits");
    },
  ],
  ["one was added at its end", (sheet) => sheet.type(7, 0, "Party")],
])("nothing of the sample plan is left once %s", (_, edit) => {
  const sheet = openSheet(starter("gantt"));
  edit(sheet);
  const { gantt, points } = sheet.document.sheet.spec;
  expect([gantt?.shades, gantt?.footer, gantt?.sample, points]).toEqual(Array(4).fill(undefined));
});

test("a plan keeps its phases, its looks and whole last months under edits in the sheet", () => {
  const plan = starter("gantt");
  plan.spec.points = { "r3:0": { fill: "red" }, "r4:0": { fill: "blue" } };
  const sheet = openSheet(plan);
  const redName = () => {
    const { table, spec } = sheet.document.sheet;
    const red = Object.entries(spec.points ?? {}).find(([, { fill }]) => fill === "red");
    return table.series.find(({ id }) => red?.[0] === `${id}:0`)?.name;
  };
  const phases = () => {
    const { table, spec } = sheet.document.sheet;
    return table.series.flatMap(({ id, name }) => (spec.gantt?.rows?.[id]?.separatorAbove ? name : []));
  };
  sheet.delete("rows", "Design");
  expect([redName(), phases()]).toEqual([undefined, ["Build", "Test"]]);
  sheet.undo();
  expect([redName(), phases()]).toEqual(["Design", ["Design", "Test"]]);
  sheet.type(1, 2, "Q2 2027");
  expect(sheet.document.sheet.table.values[0][1]).toBe("2027-06-30");
  delete sheet.document.sheet.spec.gantt?.inclusiveEnds;
  sheet.reopen();
  sheet.type(1, 2, "May 2027");
  expect(sheet.document.sheet.table.values[0][1]).toBe("2027-06-01");
});

test("a bridge that is rolled on by a year keeps the colour of its first and last bar", () => {
  const points = { "S1:0": { fill: "#333333" }, "S1:3": { fill: "#333333" } };
  const sheet = openSheet(chartOf("waterfall", [[120, 14, -8, "e"]], { points }));
  sheet.paste(rows("|D|Price|Volume|FX|E", "EBIT|126|3|-2|4|131"));
  expect(sheet.document.sheet.spec.points).toEqual({
    "S1:0": { fill: "#333333" },
    "S1:4": { fill: "#333333" },
  });
});

test("undo in the sheet brings back what its edit deleted, also after the chart was edited elsewhere", () => {
  const chart = starter("bar");
  chart.spec.points = { "C:3": { fill: "red" } };
  chart.spec.annotations = [{ type: "cagr", from: { categoryIndex: 0 }, to: { categoryIndex: 3 } }];
  const sheet = openSheet(chart);
  const { document } = sheet;
  const edit = (change: (spec: ChartSpec) => void) => document.edit(({ spec }) => change(spec));
  sheet.delete("cols", "2025");
  edit((spec) => {
    spec.points = { "A:1": { fill: "blue" } };
    spec.title = { text: "Growth" };
  });
  sheet.delete("cols", "2022");
  edit((spec) => {
    spec.orientation = "right";
  });
  sheet.undo();
  sheet.undo();
  expect(document.sheet.spec).toMatchObject({
    points: { "C:3": { fill: "red" }, "A:1": { fill: "blue" } },
    annotations: chart.spec.annotations,
    title: { text: "Growth" },
    orientation: "right",
  });
});

test("a ball that was filled too high by mistake leaves a full ball as it was", () => {
  const chart = EDITABLE_CHARTS.harveyBall();
  const sheet = openSheet(chart);
  sheet.type(1, 1, "40");
  expect(sheet.document.sheet.spec.harveyBall?.maxOverride).toBe(40);
  sheet.type(1, 1, "3");
  expect(sheet.document.sheet.spec.harveyBall?.maxOverride).toBe(4);
});

test("slices keep the colours of their rows when the next tables are pasted with their headers", () => {
  const sheet = openSheet(starter("donut"));
  const ids = () => sheet.document.sheet.table.series.map(({ id }) => id);
  const before = ids();
  for (const energy of ["20", "30"]) {
    sheet.paste(rows("Segment|Revenue", "Automotive|40", `Energy|${energy}`, "Health|12", "Other|4"));
    expect(ids()).toEqual(before);
    sheet.reopen();
  }
});

test("more slices than the palette has colours differ in colour, also when they are pasted in another order", () => {
  const sheet = openSheet(starter("donut"));
  const slices = Array.from({ length: DEFAULT_PALETTE.length + 2 }, (_, i) => `Region ${i}|${i + 1}`);
  sheet.paste(rows(...slices));
  sheet.paste(rows(...slices.reverse()));
  const { table, spec } = sheet.document.sheet;
  const colors = table.series.map(({ id }) => seriesColor(spec, table, id, DEFAULT_PALETTE));
  expect(new Set(colors).size, colors.join(" ")).toBe(slices.length);
});

test.each([
  ["where one series alone shows its own", ["B", "C"], false],
  ["but not because the last one has none", ["C"], undefined],
])("a new series has no values %s", (_, hidden, visible) => {
  const chart = starter("bar");
  chart.spec.series = Object.fromEntries(hidden.map((id) => [id, { values: { visible: false } }]));
  const sheet = openSheet(chart);
  sheet.paste(rows("Delta|1|2|3|4"), { r: 5, c: 0 });
  const { table, spec } = sheet.document.sheet;
  expect(spec.series?.[table.series[3].id]?.values?.visible).toBe(visible);
});

test.each([
  ["no values where the others show only their last", ["S1:0", "S1:1", "S2:0", "S2:1"], false],
  ["its values where single ones of another are hidden", ["S2:0", "S2:1"], undefined],
])("a new series has %s", (_, hidden, visible) => {
  const chart = chartOf("line", [
    [1, 2, 3],
    [4, 5, 6],
  ]);
  chart.spec.points = Object.fromEntries(hidden.map((key) => [key, { label: { visible: false } }]));
  const sheet = openSheet(chart);
  sheet.paste(rows("Delta|7|8|9"), { r: 3, c: 0 });
  const { table, spec } = sheet.document.sheet;
  expect(spec.series?.[table.series[2].id]?.values?.visible).toBe(visible);
});

/** Arrows from and to, a marked figure and one with words of the user's own, by the names that they belong to. */
interface Belongings {
  arrow?: [string, string];
  marked?: string;
  words?: string;
}

test.each<[string, string[], Belongings, string[], Belongings]>([
  [
    "the next month",
    ["mars", "avr.", "mai", "juin"],
    { arrow: ["mai", "juin"], marked: "juin", words: "avr." },
    ["avr.", "mai", "juin", "juil."],
    { arrow: ["juin", "juil."], marked: "juil.", words: "avr." },
  ],
  [
    "the next quarter, whose name comes again,",
    ["Q1", "Q2", "Q3", "Q4"],
    { arrow: ["Q1", "Q4"], marked: "Q4", words: "Q1" },
    ["Q2", "Q3", "Q4", "Q1"],
    { arrow: ["Q2", "Q1"], marked: "Q1" },
  ],
  [
    "the next year with its budget",
    ["2023", "2024", "2025", "2026 B"],
    { arrow: ["2023", "2025"], marked: "2026 B", words: "2023" },
    ["2024", "2025", "2026", "2027 B"],
    { arrow: ["2024", "2026"], marked: "2027 B" },
  ],
  [
    "another order, with a region that was renamed,",
    ["North", "South", "East", "West"],
    { arrow: ["North", "West"], marked: "East", words: "South" },
    ["West", "Centre", "North", "East"],
    { arrow: ["North", "West"], marked: "East", words: "Centre" },
  ],
  [
    "the next month, in which a mark would take the place of words,",
    ["Jan", "Feb", "Mar", "Apr"],
    { arrow: ["Jan", "Apr"], marked: "Feb", words: "Mar" },
    ["Feb", "Mar", "Apr", "May"],
    { arrow: ["Feb", "May"], words: "Mar" },
  ],
  [
    "last month's table, pasted again,",
    ["Feb", "Mar", "Apr", "May"],
    { arrow: ["Feb", "May"], marked: "May", words: "Mar" },
    ["Jan", "Feb", "Mar", "Apr"],
    { arrow: ["Jan", "Apr"], marked: "Apr", words: "Mar" },
  ],
  [
    "the actual figure of a forecast",
    ["2023", "2024", "2025E", "2026E"],
    { arrow: ["2023", "2026E"], marked: "2026E", words: "2025E" },
    ["2024", "2025", "2026E", "2027E"],
    { arrow: ["2024", "2027E"], marked: "2027E", words: "2025" },
  ],
  [
    "a year that was mistyped",
    ["2022", "2023", "2024", "2052"],
    { arrow: ["2022", "2052"], marked: "2023", words: "2052" },
    ["2022", "2023", "2024", "2025"],
    { arrow: ["2022", "2025"], marked: "2023", words: "2025" },
  ],
])("%s keeps what belongs to a column", (_, categories, before, next, after) => {
  const chart = chartOf("clusteredBar", [[1, 2, 3, 4]]);
  chart.table.categories = categories;
  const place = (name = "") => categories.indexOf(name);
  const [from, to] = (before.arrow ?? []).map((name) => ({ categoryIndex: place(name) }));
  chart.spec.annotations = [{ type: "cagr", from, to }];
  chart.spec.points = {
    [`S1:${place(before.marked)}`]: { fill: "red" },
    [`S1:${place(before.words)}`]: {
      pattern: "dots",
      label: { template: [{ kind: "text", text: "Strike" }], offset: { dxPx: 9, dyPx: 0 } },
    },
  };
  const sheet = openSheet(chart);
  sheet.paste([
    ["", ...next],
    ["Series 1", "5", "6", "7", "8"],
  ]);
  const { spec, table } = sheet.document.sheet;
  const nameOf = (has: (point: PointSpec) => boolean) => {
    const key = Object.entries(spec.points ?? {}).find(([, point]) => has(point))?.[0];
    return key && table.categories[pointKeyIndex(key)];
  };
  const [arrow] = spec.annotations?.filter((each) => each.type === "cagr") ?? [];
  expect({
    arrow: [arrow.from, arrow.to].map(({ categoryIndex }) => table.categories[categoryIndex]),
    marked: nameOf(({ fill }) => fill === "red"),
    words: nameOf(({ label, pattern }) => !!(label?.template && label.offset && pattern)),
  }).toEqual({ words: undefined, ...after });
});

test("what is typed into an emptied column or row takes the place of what it held, with its arrow, mark and colour", () => {
  const annotations: Annotation[] = [{ type: "cagr", from: { categoryIndex: 0 }, to: { categoryIndex: 2 } }];
  const looks = { annotations, points: { "S1:2": { fill: "red" } }, series: { S2: { color: "#123456" } } };
  const figures = [
    [1, 2, 3],
    [4, 5, 6],
  ];
  const chart = chartOf("clusteredBar", figures, looks);
  chart.table.categories = ["May", "Jun", "Jul"];
  const sheet = openSheet(chart);
  for (const text of ["", "7"]) for (const r of [0, 1, 2]) sheet.type(r, 3, r === 0 && text ? "Aug" : text);
  for (const text of ["", "8"])
    for (const c of [0, 1, 2, 3]) sheet.type(2, c, c === 0 && text ? "Costs" : text);
  expect(shown(sheet)).toEqual(["May|Jun|Aug", "Series 1|1|2|7", "Costs|8|8|8"]);
  expect(sheet.document.sheet.spec).toMatchObject(looks);
});

test("a column that is typed behind a shorter table takes no mark from one that has moved", () => {
  const chart = chartOf("clusteredBar", [[1, 2, 3]], { points: { "S1:2": { fill: "red" } } });
  const sheet = openSheet(chart);
  sheet.paste(rows("|A|C", "Series 1|1|3"));
  sheet.type(0, 3, "D");
  sheet.type(1, 3, "4");
  expect(sheet.document.sheet.spec.points).toEqual({ "S1:1": { fill: "red" } });
});

test("the first of five quarters is deleted with its words, and the others keep their marks", () => {
  const points = { "S1:0": { label: { text: "Strike" } }, "S1:3": { fill: "red" } };
  const chart = chartOf("clusteredBar", [[1, 2, 3, 4, 5]], { points });
  chart.table.categories = ["Q1", "Q2", "Q3", "Q4", "Q1"];
  const sheet = openSheet(chart);
  sheet.delete("cols", "Q1");
  expect(sheet.document.sheet.spec.points).toEqual({ "S1:2": { fill: "red" } });
});

test("a share in brackets behind the last value passes on to the next year's", () => {
  const template: LabelPart[] = [
    { kind: "value" },
    { kind: "text", text: " (" },
    { kind: "percent" },
    { kind: "text", text: ")" },
  ];
  const chart = chartOf("clusteredBar", [[1, 2]], { points: { "S1:1": { label: { template } } } });
  chart.table.categories = ["2024", "2025"];
  const sheet = openSheet(chart);
  sheet.paste(rows("|2025|2026", "Series 1|2|3"));
  expect(sheet.document.sheet.spec.points).toEqual(chart.spec.points);
});

test("last year against this one: a difference and a colour pass on to the next two years", () => {
  const chart = chartOf(
    "clusteredBar",
    [
      [1, 2],
      [3, 4],
    ],
    { series: { S2: { color: "#123456" } } },
  );
  for (const [row, name] of ["2024", "2025"].entries()) chart.table.series[row].name = name;
  const ends = { from: { seriesId: "S1", categoryIndex: 0 }, to: { seriesId: "S2", categoryIndex: 0 } };
  chart.spec.annotations = [{ type: "delta", ...ends }];
  const sheet = openSheet(chart);
  sheet.paste(rows("|A|B", "2025|3|4", "2026|5|6"));
  expect(sheet.document.sheet.spec).toMatchObject({ annotations: [ends], series: chart.spec.series });
});

test("a new series in the middle takes no other one's colour", () => {
  const colors = ["#2563EB", "#60A5FA", "#112233"];
  const series = Object.fromEntries(colors.map((color, row) => [`S${row + 1}`, { color }]));
  const sheet = openSheet(chartOf("stackedBar", [[1], [2], [3]], { series }));
  sheet.insert("rows", 3);
  sheet.type(3, 0, "New");
  sheet.type(3, 1, "4");
  const { table, spec } = sheet.document.sheet;
  const shownColors = table.series.map(({ id }) => seriesColor(spec, table, id, DEFAULT_PALETTE));
  expect(shownColors.toSpliced(1, 1)).toEqual(colors);
  expect(colors).not.toContain(shownColors[1]);
});

test.each([
  [
    "in a longer plan",
    ["2025", "2026", "2027E"],
    ["2026", "2027E", "2028E", "2029E"],
    ["2027E", "2028E", "2029E"],
  ],
  ["once the first is an actual figure", ["2024", "2025E", "2026E"], ["2024", "2025", "2026E"], ["2026E"]],
])("hatched forecasts are hatched %s", (_, categories, next, hatched) => {
  const chart = chartOf("stackedBar", [categories.map(() => 5)]);
  chart.table.categories = categories;
  chart.spec.points = Object.fromEntries(
    categories.flatMap((name, index) => (name.endsWith("E") ? [[`S1:${index}`, { pattern: "dots" }]] : [])),
  );
  const sheet = openSheet(chart);
  sheet.paste([
    ["", ...next],
    ["Series 1", ...next.map(() => "6")],
  ]);
  const { points = {} } = sheet.document.sheet.spec;
  const hatchedNow = next.filter((_, index) => points[`S1:${index}`]?.pattern === "dots");
  expect(hatchedNow).toEqual(hatched);
});

test("in a transposed sheet, a mark stays with its figure, and an arrow waits until it is turned back", () => {
  const annotations: Annotation[] = [{ type: "cagr", from: { categoryIndex: 0 }, to: { categoryIndex: 1 } }];
  const chart = chartOf(
    "clusteredBar",
    [
      [1, 2],
      [3, 4],
    ],
    { annotations, points: { "S1:1": { fill: "red" } } },
  );
  const sheet = openSheet(chart);
  sheet.transpose();
  expect(shown(sheet)).toEqual(["Series 1|Series 2", "A|1|3", "B|2|4"]);
  expect(sheet.document.sheet.spec.points).toEqual({ "S2:0": { fill: "red" } });
  expect(sheet.document.sheet.spec.annotations).toEqual([]);
  sheet.transpose();
  expect(sheet.document.sheet.spec).toMatchObject({ annotations, points: chart.spec.points });
  // The next table lies the other way round, with its series in another order and a new one among them.
  sheet.paste(rows("|Series 2|New|Series 1", "B|4|5|2", "C|5|6|3"));
  sheet.transpose();
  const { table, spec } = sheet.document.sheet;
  expect(table.series.map(({ name }) => name)).toEqual(["Series 2", "New", "Series 1"]);
  expect(spec).toMatchObject({ annotations, points: { [`${table.series[2].id}:0`]: { fill: "red" } } });
});

test("a month that is added to a line shows no value where the user shows only one", () => {
  const hidden = ["A:0", "A:1", "A:2"].map((key) => [key, { label: { visible: false } }] as const);
  const chart = starter("line");
  chart.spec.labels = { points: { visible: true } };
  chart.spec.series = { B: { values: { visible: false } }, C: { values: { visible: false } } };
  chart.spec.points = Object.fromEntries(hidden);
  const sheet = openSheet(chart);
  for (const [column, year] of ["2026", "2027"].entries()) {
    sheet.type(0, 5 + column, year);
    sheet.type(1, 5 + column, "10");
  }
  const { points = {} } = sheet.document.sheet.spec;
  expect(Object.keys(points)).toEqual(["A:0", "A:1", "A:2", "A:4", "A:5"]);
});

test("the next state of a plan keeps the remarks that were added to the last one", () => {
  const plan = rows("Activity|Start|End", "Design|2027-01-04|2027-01-31", "Build|2027-02-01|2027-02-28");
  const sheet = openSheet(starter("gantt"));
  sheet.paste(plan);
  sheet.type(0, 3, "Remark");
  sheet.type(2, 3, "Critical");
  const next = rows("Activity|Start|End", "Build|2027-02-08|2027-03-07", "Test|2027-03-08|2027-03-31");
  sheet.paste(next);
  expect(shown(sheet)).toEqual([
    "Start|End|Remark",
    "Build|2027-02-08|2027-03-07|Critical",
    "Test|2027-03-08|2027-03-31|",
  ]);
  sheet.paste(next.slice(1));
  expect(shown(sheet)[0]).toBe("Start|End|Remark");
  sheet.paste(rows("Activity|Start|End", "Pilot|2027-02-08|2027-03-07", "Rollout|2027-03-08|2027-03-31"));
  expect(shown(sheet)[0]).toBe("Start|End");
});

test("the next state of a plan has the present header if it comes without one, and no milestones of the last", () => {
  const sheet = openSheet(starter("gantt"));
  const [header, ...plan] = rows(
    "Activity|Start|End|Owner|Milestone",
    "Design|2027-01-04|2027-01-31|Anna|",
    "Build|2027-02-01|2027-02-28|Ben|2027-03-01",
  );
  sheet.paste([header, ...plan]);
  const { table, spec } = sheet.document.sheet;
  sheet.paste(plan.toReversed());
  expect(sheet.document.sheet.table.categories).toEqual(table.categories);
  expect(sheet.document.sheet.spec.gantt?.columns).toEqual(spec.gantt?.columns);
  sheet.paste([header, ...plan].map((row) => row.slice(0, 3)));
  expect(shown(sheet)).toEqual([
    "Start|End|Owner",
    "Design|2027-01-04|2027-01-31|Anna",
    "Build|2027-02-01|2027-02-28|Ben",
  ]);
});

test("a bridge shows the result that was pasted, also where its rounded steps miss it, until a step changes", () => {
  const sheet = openSheet(starter("waterfall"));
  const result = () => {
    const { table, spec } = sheet.document.sheet;
    return [table.values[0].at(-1), computeWaterfall(table, spec).end.at(-1)];
  };
  sheet.paste(rows("EBIT 24|84", "Volume|13", "Price|9", "Materials|-7", "Labour|-4", "EBIT 25|94"));
  expect(result()).toEqual(["e", 94]);
  sheet.type(0, 2, "Volumes");
  expect(result()).toEqual(["e", 94]);
  sheet.reopen();
  sheet.type(0, 3, "Prices");
  expect(result()).toEqual(["e", 94]);
  sheet.type(1, 2, "14");
  expect(result()).toEqual(["e", 96]);
  sheet.type(1, 2, "13");
  expect(result()).toEqual(["e", 94]);
});

test("a bridge that prints no sums of its steps prints none of those that are pasted over them", () => {
  const labels = { totals: { visible: true, exclude: { categories: [1, 2] } } };
  const sheet = openSheet(chartOf("waterfall", [[40, 25, -5, "e"]], { labels }));
  sheet.paste(rows("|2025|Price|Volume|FX|Costs|2026", "Own|9|1|2|1|-3|10", "Others|5|1|1|1|-2|6"));
  expect(sheet.document.sheet.spec.labels?.totals?.exclude?.categories).toEqual([1, 2, 3, 4]);
});

test("figures of a second series beside the mark of a total leave it the sum of the steps", () => {
  const sheet = openSheet(chartOf("waterfall", [[40, 25, "e"]]));
  sheet.paste(rows("Other|5|5|5"), { r: 2, c: 0 });
  const { table, spec } = sheet.document.sheet;
  expect([table.values[1][2], computeWaterfall(table, spec).end[2]]).toEqual([5, 75]);
});

test("the mark of an activity stays with its name, also if that names a quarter", () => {
  const sheet = openSheet(starter("gantt"));
  const plan = (...names: string[]) =>
    rows("Activity|Start|End", ...names.map((name) => `${name}|2027-01-04|2027-01-31`));
  sheet.paste(plan("Release Q1", "Release Q2", "Release Q3"));
  const { document } = sheet;
  const second = document.sheet.table.series[1].id;
  document.edit(({ spec }) => {
    spec.points = { [`${second}:0`]: { fill: "red" } };
  });
  sheet.paste(plan("Release Q2", "Release Q3", "Release Q4"));
  const { table, spec } = document.sheet;
  expect(Object.keys(spec.points ?? {})).toEqual([`${table.series[0].id}:0`]);
});
