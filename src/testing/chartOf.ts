import { chartStarters } from "../kernel/factory/chartStarters";
import type { Cell, ChartModel, ChartSpec, ChartType } from "../kernel/model/chartModel";

/** A chart document for tests: series S1, S2, … over the categories A, B, … with these rows of cells. */
export function chartOf(type: ChartType, values: Cell[][], spec: Partial<ChartSpec> = {}): ChartModel {
  const width = Math.max(0, ...values.map((cells) => cells.length));
  return {
    table: {
      categories: Array.from({ length: width }, (_, i) => String.fromCharCode(65 + i)),
      series: values.map((_, i) => ({ id: `S${i + 1}`, name: `Series ${i + 1}` })),
      values,
    },
    spec: { version: "2.0.0", type, data: { kind: "embedded" }, ...spec },
  };
}

/** The chart of the gallery with this id, with its sample data. */
export const starter = (id: string): ChartModel => chartStarters.find((each) => each.id === id)!.build();
