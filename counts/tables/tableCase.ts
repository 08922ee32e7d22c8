// A case: what a user does in a chart's datasheet, and what the chart should then say.
import type { Random } from "../../gallery/sweep/random";
import type { ChartModel } from "../../src/kernel/model/chartModel";
import type { OpenSheet } from "../../src/testing/openSheet";
import type { Language } from "./languages";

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

export interface Act {
  about: string;
  perform: (sheet: OpenSheet) => void;
}

/** Returns nothing in place of a case that people couldn't be sure of either. */
export type Invent = (random: Random, language: Language) => TableCase | undefined;

export const paste = (lines: string[][], at = { r: 0, c: 0 }): Act => ({
  about: `${at.r || at.c ? `in line ${at.r + 1}, cell ${at.c + 1}:\n` : ""}${lines.map((line) => line.join(" | ")).join("\n")}`,
  perform: (sheet) => sheet.paste(lines, at),
});

export const type = (r: number, c: number, text: string): Act => ({
  about: `typed in line ${r + 1}, cell ${c + 1}: ${text}`,
  perform: (sheet) => sheet.type(r, c, text),
});
