// A case: what a user does in a chart's datasheet, and what the chart should then say.
import type { Random } from "../../gallery/sweep/random";
import type { ChartModel } from "../../src/kernel/model/chartModel";
import type { OpenSheet } from "../../src/testing/openSheet";
import { type Addition, withAdditions } from "./additions";

export type Texts = readonly (readonly string[])[];

export type Act = { paste: Texts } | { transpose: true } | { add: Addition[] } | Typed;

/** Into the cell of a row and a column, or as a new name behind another. */
interface Typed {
  type: string;
  at?: string[];
  behind?: string;
}

export interface TableCase {
  /** A chart starter. */
  chart: string;
  acts: Act[];
  /** Lines that `read` finds in the chart, in any order. */
  means: string[];
  read: (chart: ChartModel) => string[];
  /** How a day without a year is read depends on the present one. */
  today?: number;
}

/** Returns nothing in place of a case that people couldn't be sure of either. */
export type Invent = (random: Random) => TableCase | undefined;

export function perform(sheet: OpenSheet, act: Act): void {
  if ("paste" in act) sheet.paste(act.paste.map((row) => [...row]));
  else if ("transpose" in act) sheet.transpose();
  else if ("type" in act) typeText(sheet, act);
  else {
    sheet.document.replace(withAdditions(sheet.document.sheet, act.add));
    sheet.reopen();
  }
}

function typeText(sheet: OpenSheet, { type, at, behind }: Typed): void {
  const texts = sheet.texts();
  const isNamed = (cell: unknown) => (at ?? [behind]).includes(`${cell}`);
  const row = texts.findIndex(([name], r) => r > 0 && isNamed(name));
  const column = texts[0].findIndex((name, c) => c > 0 && isNamed(name));
  if (at) sheet.type(row, column, type);
  else if (column > 0) sheet.type(0, column + 1, type);
  else sheet.type(row + 1, 0, type);
}

export function described(act: Act): string {
  if ("paste" in act) return act.paste.map((row) => row.join(" | ")).join("\n");
  if ("transpose" in act) return "transposed";
  if ("add" in act)
    return act.add
      .map(({ what, row, from, to }) => `added: ${[what, row, from, to].filter(Boolean).join(", ")}`)
      .join("\n");
  return `typed ${act.at ? `at ${act.at.join(", ")}` : `behind ${act.behind}`}: ${act.type}`;
}
