/*
 * A host creates a chart view with one call and then paints a table and a spec into it, with
 * optional callbacks, through the other.
 */
import type { ChartSpec, Table } from "../kernel/model/chartModel";
import { type ChartViewOptions, D3ChartAdapter } from "./chartView";
import type { ChartViewCallbacks } from "./chartViewState";

/** An empty chart view at the end of the container. */
export const createChartView = (container: HTMLElement, options?: ChartViewOptions) =>
  new D3ChartAdapter(container, options);

export const renderChartInView = (
  view: D3ChartAdapter,
  table: Table,
  spec: ChartSpec,
  callbacks?: ChartViewCallbacks,
) => view.renderFromModel(table, spec, callbacks);
