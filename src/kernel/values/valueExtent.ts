import type { ChartSpec, Table } from "../model/chartModel";
import { seriesShape } from "../model/seriesSettings";
import { maxCategoryPercent, seriesValueExtreme, stackExtent } from "./stacks";
import { computeWaterfall } from "./waterfall";

/** The highest value the data needs on the value axis. */
export function valueAxisMax(table: Table, spec: ChartSpec): number {
  return valueAxisEnd(table, spec, "max");
}

/** The lowest value the data needs on the value axis. */
export function valueAxisMin(table: Table, spec: ChartSpec): number {
  return valueAxisEnd(table, spec, "min");
}

function valueAxisEnd(table: Table, spec: ChartSpec, kind: "max" | "min"): number {
  switch (spec.type) {
    case "stackedBar100":
      return kind === "max" ? maxCategoryPercent(table, spec) : 0;
    case "waterfall": {
      const { top, bottom } = computeWaterfall(table, spec);
      return Math[kind](0, ...(kind === "max" ? top : bottom));
    }
    case "clusteredBar":
    case "line":
    case "scatter":
    case "bubble":
      return seriesValueExtreme(table, spec, kind, () => true);
    default: {
      const isLine = (seriesId: string) => seriesShape(spec, seriesId) === "line";
      const ends = table.categories.map((_, i) => stackExtent(table, spec, i)[kind === "max" ? 1 : 0]);
      return Math[kind](seriesValueExtreme(table, spec, kind, isLine), ...ends);
    }
  }
}
