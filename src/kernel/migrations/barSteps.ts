import {
  type ChartType,
  chartOrientation,
  isHorizontalSpec,
  type LabelPosition,
  pointKey,
  pointKeySeriesId,
  type Table,
} from "../model/chartModel";
import { isEmptyRecord } from "../model/specOverrides";
import { stackSegments } from "../values/stacks";
import { computeWaterfall } from "../values/waterfall";
import {
  asCurrentSpec,
  hasExactly,
  type MigrationStep,
  type OldLabel,
  type OldSpec,
  sameJson,
} from "./oldModel";

/**
 * "above" once meant beyond the far end of a segment, on whichever side that was. Such labels now say the side.
 */
export const pinnedSegmentLabels: MigrationStep = {
  run({ table, spec }) {
    const { type, labels } = spec;
    if (!labels) return;
    const items = { ...labels.items };
    const isAbove = ([key, item]: [string, OldLabel]) =>
      key.startsWith("segments:") && item.position === "above";
    const isFamilyAbove = labels.segments?.position === "above";
    if (type === "clusteredBar") {
      if (isFamilyAbove && labels.segments) labels.segments.position = "auto";
      for (const [key, item] of Object.entries(items).filter(isAbove))
        items[key] = { ...item, position: "auto" };
    } else if (type === "stackedBar" || type === "stackedBar100" || type === "waterfall") {
      if (isFamilyAbove) {
        delete labels.segments?.position;
        for (const key of pointKeys(table)) {
          items[`segments:${key}`] = { position: "above", ...items[`segments:${key}`] };
        }
      }
      for (const [key, item] of Object.entries(items).filter(isAbove)) {
        items[key] = { ...item, position: farSide(table, spec, key.slice("segments:".length)) ?? "above" };
      }
    }
    if (!isEmptyRecord(items)) labels.items = items;
  },
};

function pointKeys({ series, categories }: Table): string[] {
  return series.flatMap(({ id }) => categories.map((_, i) => pointKey(id, i)));
}

/** The side on which the segment ends that points away from the axis; nothing for an unknown series. */
function farSide(table: Table, spec: OldSpec, key: string): LabelPosition | undefined {
  const span = segmentSpan(table, spec, key);
  if (!span) return undefined;
  const [bottom, top] = span;
  const end = Math.abs(top) >= Math.abs(bottom) ? top : bottom;
  const current = asCurrentSpec(spec);
  const orientation = chartOrientation(current);
  if (isHorizontalSpec(current)) return end !== 0 && end > 0 === (orientation === "right") ? "right" : "left";
  return end !== 0 && end > 0 === (orientation === "top") ? "below" : "above";
}

function segmentSpan(table: Table, spec: OldSpec, key: string): [bottom: number, top: number] | undefined {
  const seriesId = pointKeySeriesId(key);
  const row = table.series.findIndex(({ id }) => id === seriesId);
  const index = Number(key.slice(seriesId.length + 1));
  if (row < 0) return undefined;
  const upward = { ...asCurrentSpec(spec), stackOrder: "firstAtBottom" as const };
  if (spec.type === "waterfall") {
    const { assistBySeries, mainBySeries } = computeWaterfall(table, upward);
    const bottom = assistBySeries[row][index] ?? 0;
    return [bottom, bottom + (mainBySeries[row][index] ?? 0)];
  }
  const segment = stackSegments(table, upward, index).find((each) => each.seriesId === seriesId);
  return segment && [segment.bottom, segment.top];
}

const OLD_GAPS: { [type in ChartType]?: object } = {
  stackedBar: { gapCategories: "40%", gapSeries: "30%" },
  stackedBar100: { gapCategories: "40%", gapSeries: "30%" },
  waterfall: { gapCategories: "40%", gapSeries: "30%" },
  clusteredBar: { gapCategories: "20%", gapSeries: "0%" },
};

/** Old default gaps were stored with every chart; the new ones take their place. */
export const defaultGaps: MigrationStep = {
  applies: ({ spec }) => hasExactly(spec.bars, OLD_GAPS[spec.type] ?? { none: true }),
  run({ spec }) {
    delete spec.bars;
  },
};

/** Gaps were shares of the room that a category has; now they are in percent of a bar. */
export const gapWidths: MigrationStep = {
  applies: ({ spec: { bars } }) => !!bars && ("gapCategories" in bars || "gapSeries" in bars),
  run({ table, spec }) {
    if (!spec.bars) return;
    const { gapCategories, gapSeries, ...bars } = spec.bars;
    const isClustered = spec.type === "clusteredBar";
    const barCount = isClustered ? Math.max(1, table.series.length) : 1;
    const between = shareOf(gapSeries) ?? (isClustered ? 0 : 0.3);
    const around = shareOf(gapCategories);
    if (around !== undefined && around < 1) {
      const share = Math.max(0, around);
      const barsWide = barCount + between * (barCount - 1);
      bars.gapWidth = Math.round((100 * share * barsWide) / (1 - share));
    }
    if (isClustered && between > 0) bars.seriesGap = Math.round(100 * between);
    if (isEmptyRecord(bars)) delete spec.bars;
    else spec.bars = bars;
  },
};

/** "40%", 40 and 0.4 are the same. */
function shareOf(gap: string | number | undefined): number | undefined {
  const value = typeof gap === "string" ? Number.parseFloat(gap) : gap;
  if (value === undefined || !Number.isFinite(value)) return undefined;
  return typeof gap === "string" || value >= 1 ? value / 100 : value;
}

/** Removes the faint outline that every clustered bar had. */
export const plainClusters: MigrationStep = {
  applies: ({ spec }) =>
    spec.type === "clusteredBar" && Object.values(spec.styles?.series ?? {}).some(hasOldOutline),
  run({ spec: { styles } }) {
    for (const [id, style] of Object.entries(styles?.series ?? {})) {
      if (!hasOldOutline(style)) continue;
      delete style.outline;
      if (isEmptyRecord(style)) delete styles?.series?.[id];
    }
  },
};

function hasOldOutline(style: { outline?: object } | undefined): boolean {
  return sameJson(style?.outline, { color: "rgba(37,99,235,0.22)", width: 1 });
}
