import { isSingleSeriesTable } from "../model/chartModel";
import { normalizeDonut } from "../values/donutTable";
import { asCurrent, type MigrationStep } from "./oldModel";

/** Embedded charts kept a second copy of their table. */
export const plainData: MigrationStep = {
  applies: ({ spec }) => spec.data?.kind === "embedded" && "table" in spec.data,
  run({ spec }) {
    spec.data = { kind: "embedded" };
  },
};

/** Cells have formats of their own now. */
export const tableWithoutHints: MigrationStep = {
  applies: ({ table }) => "formatHint" in table || "percentHint" in table || "percentDecimals" in table,
  run({ table }) {
    delete table.formatHint;
    delete table.percentHint;
    delete table.percentDecimals;
  },
};

/** A donut has one series per slice. */
export const currentDonut: MigrationStep = {
  applies: ({ table, spec }) =>
    spec.type === "donut" && Array.isArray(table.series) && isSingleSeriesTable(table),
  run(model) {
    Object.assign(model, normalizeDonut(asCurrent(model)));
  },
};

/** Charts are always transparent. */
export const withoutBackground: MigrationStep = {
  applies: ({ spec }) => "background" in spec,
  run({ spec }) {
    delete spec.background;
  },
};
