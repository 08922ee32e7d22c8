import { samePlain } from "../../base/plainCopy";
import { type Cell, cellNumber, isTotalMarker } from "./cells";
import {
  type ChartSpec,
  type ChartType,
  chartTypeTraits,
  DEFAULT_LEGEND_GROUP,
  isHorizontalSpec,
  isLineSpec,
  type PointKey,
  pointKey,
  type SeriesPlace,
  type SeriesShape,
  type Table,
} from "./chartModel";
import { isEmptyRecord, patchPointSpecs, patchSeriesSpec, withoutUnset } from "./specOverrides";

/** Types whose series names may stand beside the first or last column. */
const SIDE_SERIES_LABEL_TYPES: readonly ChartType[] = [
  "stackedBar",
  "stackedBar100",
  "waterfall",
  "mekko",
  "line",
  "donut",
];

/** Where series names stand unless the chart says otherwise. */
export function defaultSeriesPlace(type: ChartType): SeriesPlace {
  return chartTypeTraits(type).seriesPlacement;
}

export function seriesLabelPlace(spec: ChartSpec, seriesId: string): SeriesPlace {
  return spec.series?.[seriesId]?.label?.place ?? defaultSeriesPlace(spec.type);
}

export function isSideSeriesLabel(spec: ChartSpec, seriesId: string): boolean {
  const place = seriesLabelPlace(spec, seriesId);
  return place === "start" || place === "end";
}

export function supportsSideSeriesLabels(spec: ChartSpec): boolean {
  return SIDE_SERIES_LABEL_TYPES.includes(spec.type) && !isHorizontalSpec(spec);
}

/** Changes the spec in place. `group` counts for names in the legend only. */
export function setSeriesLabelPlace(
  spec: ChartSpec,
  seriesIds: readonly string[],
  place: SeriesPlace,
  group?: string,
): void {
  const storedPlace = place === defaultSeriesPlace(spec.type) ? undefined : place;
  const storedGroup = place === "legend" && group !== DEFAULT_LEGEND_GROUP ? group || undefined : undefined;
  for (const id of seriesIds) {
    const label = withoutUnset({ ...spec.series?.[id]?.label, place: storedPlace, group: storedGroup });
    patchSeriesSpec(spec, id, { label: isEmptyRecord(label) ? undefined : label });
  }
}

/** The family that the value labels of a series belong to. */
export function seriesLabelKind(spec: ChartSpec, seriesId: string): "points" | "segments" {
  const hasPoints = ["scatter", "bubble", "gantt", "agenda"].includes(spec.type);
  return hasPoints || seriesShape(spec, seriesId) === "line" ? "points" : "segments";
}

function defaultSeriesShape(spec: ChartSpec): SeriesShape | undefined {
  if (spec.type === "scatter") return undefined;
  return isLineSpec(spec) ? "line" : "bar";
}

/**
 * Changes the spec in place: a fill, pattern or outline that all bars of a series were given together (`changed`) becomes
 * that of the series, so that bars added later have it too. The chart looks as before.
 */
export function shareLooksWithSeries(
  spec: ChartSpec,
  { series, values }: Table,
  seriesId: string,
  changed: ReadonlySet<PointKey>,
): void {
  if (spec.type === "gantt" || seriesShape(spec, seriesId) === "line") return;
  const cells = values[series.findIndex(({ id }) => id === seriesId)] ?? [];
  const hasBar = (cell: Cell) => isTotalMarker(cell) || cellNumber(cell) !== 0;
  const keys = cells.flatMap((cell, i) => (hasBar(cell) ? [pointKey(seriesId, i)] : []));
  if (keys.length < 2 || !keys.every((key) => changed.has(key))) return;
  const ofSeries = spec.series?.[seriesId];
  const shared = <K extends "fill" | "pattern" | "outline">(name: K) => {
    const look = spec.points?.[keys[0]]?.[name];
    const isShared = look !== undefined && keys.every((key) => samePlain(spec.points?.[key]?.[name], look));
    if (isShared)
      patchPointSpecs(
        spec,
        keys.map((key) => [key, { [name]: undefined }]),
      );
    return isShared ? look : undefined;
  };
  const color = shared("fill") ?? ofSeries?.color;
  const outline = shared("outline");
  patchSeriesSpec(spec, seriesId, {
    color,
    pattern: shared("pattern") ?? ofSeries?.pattern,
    outline: outline ? { ...ofSeries?.outline, ...outline } : ofSeries?.outline,
  });
}

/** Bar charts in which single series may be lines. */
export function supportsComboSeries(spec: ChartSpec): boolean {
  return spec.type === "stackedBar" || spec.type === "stackedBar100" || spec.type === "clusteredBar";
}

export function seriesShape(spec: ChartSpec, seriesId: string): SeriesShape | undefined {
  const own = supportsComboSeries(spec) ? spec.series?.[seriesId]?.shape : undefined;
  return own === "bar" || own === "line" ? own : defaultSeriesShape(spec);
}

/** Changes the spec in place. A series that becomes a line moves to the second value axis. */
export function setSeriesShape(spec: ChartSpec, seriesId: string, shape: SeriesShape | undefined): void {
  const isLine = shape === "line";
  patchSeriesSpec(spec, seriesId, { shape: isLine ? "line" : undefined, axis: isLine ? "y2" : undefined });
}

export function hasLineSeries(table: Table, spec: ChartSpec): boolean {
  return table.series.some((series) => seriesShape(spec, series.id) === "line");
}

export function isSecondaryLineSeries(spec: ChartSpec, seriesId: string): boolean {
  const series = spec.series?.[seriesId];
  return series?.shape === "line" && series.axis === "y2";
}

export function hasSecondaryAxis(table: Table, spec: ChartSpec): boolean {
  return supportsComboSeries(spec) && table.series.some((series) => isSecondaryLineSeries(spec, series.id));
}

/** 1 for the second value axis. */
export function seriesAxisIndex(table: Table, spec: ChartSpec, seriesId: string): 0 | 1 {
  return isSecondaryLineSeries(spec, seriesId) && hasSecondaryAxis(table, spec) ? 1 : 0;
}
