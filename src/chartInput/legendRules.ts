import type { ChartSpec, LegendPosition, Table } from "../kernel/model/chartModel";
import { isSideLegendPosition, setLegendPosition } from "../kernel/model/legendGroups";
import { setSeriesLabelPlace } from "../kernel/model/seriesSettings";

/** Changes the spec in place: all series are named in one legend, or nowhere. */
export function placeLegend(spec: ChartSpec, table: Table, position: LegendPosition | undefined): void {
  const ids = table.series.map(({ id }) => id);
  setSeriesLabelPlace(spec, ids, position ? "legend" : "hidden");
  if (!position) return;
  setLegendPosition(spec, position);
  // The marks beside the 100 % line need the room of a legend beside the plot.
  if (spec.type === "stackedBar100" && isSideLegendPosition(position)) spec.hundredMarker = false;
}
