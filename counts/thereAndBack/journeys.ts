// Where the figures of a chart go before they come back.
import type { Random } from "../../gallery/sweep/random";
import { sumOf } from "../../src/base/lists";
import { chartOfType } from "../../src/kernel/factory/chartOfType";
import type { ChartType } from "../../src/kernel/model/chartModel";
import type { OpenSheet } from "../../src/testing/openSheet";

/** The cells of a datasheet with a row for each series. */
export type Rows = string[][];

/** Returns what undoes it, as a user would. */
type Leave = (sheet: OpenSheet, rows: Rows, random: Random) => (sheet: OpenSheet) => unknown;

export const JOURNEYS: Record<string, Leave> = {
  percentages: pasted((rows) => {
    const sums = rows[0].map((_, c) => sumOf(rows.slice(1).map((row) => figureIn(row[c]))));
    const shares = withFigures(rows, (figure, c) => `${Math.round((100 * figure) / sums[c])}%`);
    return shares.map((row) => row.map((text) => text.replace("€", "")));
  }),
  "figures in full": pasted((rows) => withFigures(rows, (figure) => `${1000 * figure}`)),
  "figures in thousands": pasted((rows) => withFigures(rows, (figure) => `${figure / 1000}`)),
  "much smaller figures": updated(0.01, 0.1),
  "much larger figures": updated(10, 100),
  "an ordinary update": updated(0.85, 1.15),
  "a digit too many"(sheet, rows, random) {
    const [name, ...cells] = random.pick(rows.slice(1));
    const column = random.whole(1, cells.length);
    const text = cells[column - 1];
    sheet.type(sheet.lineOf("rows", name), column, `${10 * figureIn(text)}`);
    return (later) => later.type(later.lineOf("rows", name), column, text);
  },
  "a series in percent beside the others"(sheet, rows, random) {
    const cells = rows[0].slice(1).map(() => `${random.whole(5, 40)}%`);
    sheet.paste([["Margin", ...cells]], { r: sheet.lineOf("rows", rows.at(-1)![0]) + 1, c: 0 });
    // A table that is pasted over them may have removed it.
    return (later) => later.texts().some(([name]) => name === "Margin") && later.delete("rows", "Margin");
  },
  "another type"({ document }, _, random) {
    const { type } = document.sheet.spec;
    const others: ChartType[] = ["clusteredBar", "stackedBar", "line", "stackedBar100"];
    document.replace(chartOfType(document.sheet, random.pick(others.filter((each) => each !== type))));
    return (later) => later.document.replace(chartOfType(later.document.sheet, type));
  },
};

function pasted(change: (rows: Rows, random: Random) => Rows): Leave {
  return (sheet, rows, random) => {
    sheet.paste(change(rows, random));
    return (later) => later.paste(rows);
  };
}

function updated(least: number, most: number): Leave {
  return pasted((rows, random) => {
    const times = random.size(least, most);
    const decimals = Math.max(0, Math.ceil(-Math.log10(times)));
    return withFigures(rows, (figure) => (figure * times * random.between(0.95, 1.05)).toFixed(decimals));
  });
}

const figureIn = (text: string) => Number(text.replace("€", ""));

export const withFigures = (rows: Rows, write: (figure: number, column: number) => string) =>
  rows.map((row, r) =>
    row.map((text, c) => (r === 0 || c === 0 ? text : text.replace(/[\d.]+/, write(figureIn(text), c)))),
  );
