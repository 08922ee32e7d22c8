/*
 * Builds small chart models from rows keyed by series name, with defaults that the given settings
 * override.
 */
import type { Cell, ChartModel, ChartSpec, ChartType } from "../src/kernel/model/chartModel";

/** A chart with one series for each row, named by its key. */
export function chart(
  type: ChartType,
  categories: string[],
  rows: Record<string, Cell[]>,
  settings: Partial<ChartSpec>,
): ChartModel {
  // Keys and values come in the same order, which pairs series with rows. Keys that are whole
  // numbers move to the front, ascending.
  const table = { categories, series: Object.keys(rows).map(named), values: Object.values(rows) };
  return { table, spec: spec(type, settings) };
}

export function spec(type: ChartType, settings: Partial<ChartSpec>): ChartSpec {
  return { version: "2.0.0", type, data: { kind: "embedded" }, stackOrder: "firstOnTop", ...settings };
}

export function named(name: string, index: number) {
  return { id: `s${index + 1}`, name };
}
