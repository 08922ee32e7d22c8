import { plainCopy, samePlain } from "../../base/plainCopy";
import {
  type ChartModel,
  type ChartSpec,
  type DataRef,
  isTotalMarker,
  pointKey,
  type SeriesSpec,
  type Table,
} from "../../kernel/model/chartModel";
import { defaultSeriesColor, type Palette } from "../../kernel/model/palette";
import { isEmptyRecord, patchPointSpec, setOrRemove } from "../../kernel/model/specOverrides";
import { hasPointX, isScatterLike, toPointTable } from "../../kernel/values/pointTable";
import { followTypedFormats, withoutComputedDigits } from "./applyFormats";
import { applyGanttTable } from "./applyGanttTable";
import type { SheetTable } from "./readBack";

/**
 * Fits a table from the datasheet or a linked range to a chart in sheet order. The spec comes back, whole, only
 * when it has to change. The inputs stay as they are.
 */
export function applyTableToChart(
  model: ChartModel,
  { sheetLayout: _, footerDates, ...typed }: SheetTable,
  palette: Palette,
  dataRef?: DataRef,
): { table: Table; spec?: ChartSpec } {
  const spec = plainCopy(model.spec);
  let table = withoutComputedDigits(typed);
  if (isScatterLike(spec.type) && !hasPointX(table)) table = toPointTable(table, spec.type, spec);

  trimHiddenXLabels(spec, table.categories.length);
  if (seriesIdsChanged(model.table, table))
    setOrRemove(spec, "series", carrySeriesSpecs(model, table, palette));
  if (dataRef) spec.data = { ...dataRef };
  followTypedFormats(spec, model.table, table);
  if (spec.type === "waterfall") carryTotalFill(spec, model.table, table);
  if (spec.type === "gantt") table = applyGanttTable(spec, model.table, table, footerDates);
  return samePlain(spec, model.spec) ? { table } : { table, spec };
}

function trimHiddenXLabels({ axes }: ChartSpec, categoryCount: number): void {
  const labels = axes?.x?.labels;
  if (!labels?.hidden?.some((index) => index >= categoryCount)) return;
  const hidden = labels.hidden.filter((index) => index < categoryCount);
  setOrRemove(labels, "hidden", hidden.length > 0 ? hidden : undefined);
}

/** A fill that the first bar and all totals share is that of bars on the axis: it follows the totals to their new places. */
function carryTotalFill(spec: ChartSpec, previous: Table, table: Table): void {
  const totalKeys = ({ series, values }: Table) =>
    series.flatMap(({ id }, row) =>
      (values[row] ?? []).flatMap((cell, index) =>
        index > 0 && isTotalMarker(cell) ? [pointKey(id, index)] : [],
      ),
    );
  const fill = spec.points?.[pointKey(previous.series[0]?.id ?? "", 0)]?.fill;
  const [before, after] = [totalKeys(previous), totalKeys(table)];
  if (!fill || !before.every((key) => samePlain(spec.points?.[key]?.fill, fill))) return;
  for (const key of before) patchPointSpec(spec, key, { fill: undefined });
  for (const key of after) patchPointSpec(spec, key, { fill: spec.points?.[key]?.fill ?? fill });
}

function seriesIdsChanged(previous: Table, { series }: Table): boolean {
  return series.length !== previous.series.length || series.some(({ id }, i) => id !== previous.series[i].id);
}

/** The overrides of the series that remain. A new series is labelled like the last one before it. */
function carrySeriesSpecs(
  { table: previous, spec }: ChartModel,
  table: Table,
  palette: Palette,
): Record<string, SeriesSpec> | undefined {
  const overrides = new Map(Object.entries(spec.series ?? {}));
  const positions = new Map(previous.series.map(({ id }, position) => [id, position]));
  const place = overrides.get(previous.series.at(-1)?.id ?? "")?.label?.place;

  const carried = table.series.flatMap(({ id }) => {
    const override = plainCopy(overrides.get(id) ?? {});
    const position = positions.get(id);
    if (position === undefined) {
      if (place) override.label = { ...override.label, place };
    } else if (typeof override.color === "string" && palette.length > 0) {
      // A colour that only repeats the default of its position was never picked; it gives way to the new default.
      const positionColor = defaultSeriesColor(spec, palette, position);
      if (override.color.toLowerCase() === positionColor.toLowerCase()) delete override.color;
    }
    return isEmptyRecord(override) ? [] : [[id, override] as const];
  });
  return carried.length > 0 ? Object.fromEntries(carried) : undefined;
}
