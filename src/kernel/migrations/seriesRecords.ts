import {
  type ChartSpec,
  type Label,
  type LabelFamily,
  labelItemPointKey,
  pointKeySeriesId,
  type SeriesPlace,
  type SeriesSpec,
} from "../model/chartModel";
import { seriesLabelKind, setSeriesLabelPlace, supportsComboSeries } from "../model/seriesSettings";
import { isEmptyRecord, patchPointSpec, patchSeriesSpec } from "../model/specOverrides";
import { asCurrentSpec, type MigrationStep, type OldModel, type OldSpec } from "./oldModel";

const FAMILIES: readonly LabelFamily[] = ["totals", "segments", "points"];

/** All settings of a series, and of a point, stand in one record. */
export const seriesRecords: MigrationStep = {
  applies: ({ spec }) => {
    const { legend, labels } = spec;
    const hasOldMaps = ["colors", "styles", "seriesType", "independentScales", "lineMarkers"].some(
      (field) => field in spec,
    );
    const hasOldLegend =
      !!legend && ["mode", "seriesLabelSide", "seriesPlacement"].some((field) => field in legend);
    const hasPointItems = Object.keys(labels?.items ?? {}).some(
      (key) => labelItemPointKey(key) !== undefined,
    );
    const hasExclusions = FAMILIES.some((family) => labels?.[family]?.exclude?.seriesIds);
    // An earlier step pins each of these to its side, in an override of its own.
    const hasLabelsAbove = labels?.segments?.position === "above";
    return hasOldMaps || hasOldLegend || hasPointItems || hasExclusions || hasLabelsAbove;
  },
  run(model) {
    const { spec } = model;
    const current = asCurrentSpec(spec);
    moveSeriesSettings(model, current);
    movePointSettings(spec, current);
    for (const field of ["colors", "styles", "seriesType", "independentScales", "lineMarkers"] as const) {
      delete spec[field];
    }
    moveExclusions(spec, current);
    movePointLabels(spec, current);
    moveSeriesPlaces(model, current);
    if (isEmptyRecord(spec.series)) delete spec.series;
  },
};

function moveSeriesSettings({ table, spec }: OldModel, current: ChartSpec) {
  const { colors, styles, seriesType, independentScales, lineMarkers } = spec;
  const patch = (id: string, settings: Partial<SeriesSpec>) => patchSeriesSpec(current, id, settings);
  for (const [id, color] of Object.entries(colors?.series ?? {})) if (color) patch(id, { color });
  for (const [id, { fill, ...style }] of Object.entries(styles?.series ?? {})) {
    patch(id, { ...style, ...(fill && { color: fill }) });
  }
  for (const [id, shape] of Object.entries(seriesType ?? {})) {
    if (shape === "bar") patch(id, { shape });
    if (shape === "line") patch(id, { shape, ...(independentScales && { axis: "y2" }) });
  }
  if (lineMarkers === true) for (const { id } of table.series) patch(id, { marker: "circle" });
}

function movePointSettings({ colors, styles }: OldSpec, current: ChartSpec) {
  for (const [key, fill] of Object.entries(colors?.items ?? {})) {
    if (fill !== null) patchPointSpec(current, key, { fill });
  }
  for (const [key, { areaFill: _, fill, ...style }] of Object.entries(styles?.items ?? {})) {
    patchPointSpec(current, key, { ...style, ...(fill && { fill }) });
  }
}

/** Series that were left out of a label family hide their values. */
function moveExclusions({ labels }: OldSpec, current: ChartSpec) {
  for (const family of FAMILIES) {
    const exclude = labels?.[family]?.exclude;
    if (!exclude) continue;
    for (const id of exclude.seriesIds ?? []) {
      if (labellingFamily(current, id) !== family) continue;
      patchSeriesSpec(current, id, { values: { ...current.series?.[id]?.values, visible: false } });
    }
    delete exclude.seriesIds;
    if (isEmptyRecord(exclude)) delete labels?.[family]?.exclude;
  }
}

/** Lines in bar charts followed the labels of the bars until they had a setting of their own. */
function labellingFamily(spec: ChartSpec, seriesId: string): LabelFamily {
  const followsBars = supportsComboSeries(spec) && spec.labels?.points?.visible === undefined;
  return followsBars ? "segments" : seriesLabelKind(spec, seriesId);
}

function movePointLabels({ labels }: OldSpec, current: ChartSpec) {
  const items = Object.entries(current.labels?.items ?? {});
  const isOfKind = (key: string, point: string) =>
    key.startsWith(`${seriesLabelKind(current, pointKeySeriesId(point))}:`);
  const moved = items.flatMap(([key, item]) => {
    const point = labelItemPointKey(key);
    return point === undefined ? [] : [{ key, item, point, wins: isOfKind(key, point) }];
  });
  // The visible label is applied last, so that it overrides a hidden one of the same point.
  moved.sort((a, b) => Number(a.wins) - Number(b.wins));
  for (const { key, item, point } of moved) {
    const label: Label = { ...current.points?.[point]?.label, ...item };
    patchPointSpec(current, point, { label });
    delete labels?.items?.[key];
  }
  if (isEmptyRecord(labels?.items)) delete labels?.items;
}

function moveSeriesPlaces({ table, spec: { type, legend } }: OldModel, current: ChartSpec) {
  if (!legend) return;
  const { mode, seriesLabelSide, seriesPlacement } = legend;
  if (mode === undefined && !seriesLabelSide && !seriesPlacement) return;
  const side = seriesLabelSide ?? (type === "line" ? "end" : "start");
  for (const { id } of table.series) {
    let place: SeriesPlace = "hidden";
    if (mode === "seriesLabels") place = seriesPlacement?.[id] ?? side;
    else if (mode === "attached" || mode === "detached") place = "legend";
    setSeriesLabelPlace(current, [id], place);
  }
  if (mode === "detached") legend.box = "detached";
  delete legend.mode;
  delete legend.seriesLabelSide;
  delete legend.seriesPlacement;
}
