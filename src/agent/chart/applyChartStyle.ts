import type { ChartStyleRules } from "../../deck/style/chartRules";
import type { ChartSpec, Table } from "../../kernel/model/chartModel";
import type { DataChartInput } from "../chartInputTypes";

/**
 * Changes the spec of a new chart in place: what it shows, how numbers print, which colours stand out.
 * `table` is the chart's own, of a donut the form with one series.
 */
export function applyChartStyle(
  spec: ChartSpec,
  table: Table,
  input: DataChartInput,
  rules: ChartStyleRules,
  deriveCaptions = true,
): { notes: string[]; facts: string[] } {
  throw new Error(
    `Not built yet: ${spec.type} ${table.series} ${input.chart_type} ${rules} ${deriveCaptions}`,
  );
}
