import type { Random } from "../../gallery/sweep/random";
import type { AxisSpec, ChartModel } from "../../src/kernel/model/chartModel";
import { openSheet } from "../../src/testing/openSheet";
import { type Rows, withFigures } from "./journeys";

/**
 * Figures come in full, and then larger or smaller ones. Returns where the chart's unit, axis or lines aren't those of the
 * same update without a change of unit.
 */
export function inFull(chart: ChartModel, rows: Rows, random: Random): string {
  const times = random.size(0.5, 4);
  const next = withFigures(rows, (figure) => `${Math.round(figure * times * random.between(0.9, 1.1))}`);
  const thousands = (table: Rows) => withFigures(table, (figure) => `${1000 * figure}`);
  const expected = afterwards(chart, [rows, next], 1);
  const found = afterwards(chart, [thousands(rows), thousands(next)], 1000);
  return found === expected ? "" : `in full, ${times} times as large: ${found} in place of ${expected}`;
}

function afterwards(chart: ChartModel, tables: readonly Rows[], unit: number): string {
  const sheet = openSheet(structuredClone(chart));
  for (const table of tables) {
    sheet.paste(table);
    sheet.reopen();
  }
  const { axes, annotations = [], formats } = sheet.document.sheet.spec;
  const { min, max, ticks }: AxisSpec = axes?.y ?? {};
  const lines = annotations.flatMap((line) =>
    line.type === "refLine" ? line.y : line.type === "axisBreak" ? [line.from, line.to] : [],
  );
  const numbers = [min, max, ticks?.step, ...lines].map(
    (value) => value && Number((value / unit).toPrecision(9)),
  );
  const value = formats?.value;
  const isInUnit = typeof value === "object" && Boolean(value.suffix);
  return JSON.stringify([isInUnit, ...numbers]);
}
