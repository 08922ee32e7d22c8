import type { ChartSpec, Table } from "../../kernel/model/chartModel";

/** Changes a copy of the spec in place; the table is only read. */
export type SpecChange = (spec: ChartSpec, table: Table) => void;

/** Runs the change at once and makes it one undo step. */
export type UpdateSpec = (change: SpecChange) => void;

/** The chart that is being edited, with its categories in the order in which they are drawn. */
export interface ChartAccess {
  getSpec(): ChartSpec;
  getTable(): Table;
  updateSpec: UpdateSpec;
}
