import { expect } from "vitest";
import type { ChartModel } from "../kernel/model/chartModel";
import { type OpenSheet, openSheet } from "./openSheet";

/** Lines are pasted at the corner. */
type Act = string[] | ((sheet: OpenSheet) => void);

/** What is done in the datasheet of a chart, and what the chart shows then; more such pairs may follow. */
export type SheetCase = [name: string, chart: ChartModel, act: Act, shown: string[], ...more: Act[]];

export function checkSheetCase(...[, chart, ...steps]: SheetCase) {
  const sheet = openSheet(chart);
  for (const [i, step] of steps.entries()) {
    if (i % 2) expect(sheet.shown()).toEqual(step);
    else if (typeof step === "function") step(sheet);
    else sheet.paste(step);
  }
}
