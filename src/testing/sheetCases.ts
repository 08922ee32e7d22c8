import { expect } from "vitest";
import type { ChartModel } from "../kernel/model/chartModel";
import { type OpenSheet, openSheet } from "./openSheet";

/** What is done in the datasheet of a chart, and what the chart shows then. Lines alone are pasted at the corner. */
export type SheetCase = [
  name: string,
  chart: ChartModel,
  act: string[] | ((sheet: OpenSheet) => void),
  shown: string[],
];

export function checkSheetCase(...[, chart, act, shown]: SheetCase) {
  const sheet = openSheet(chart);
  if (typeof act === "function") act(sheet);
  else sheet.paste(act);
  expect(sheet.shown()).toEqual(shown);
}
