import { isRecord } from "../../base/fieldsOf";
import { seriesLabelPlace } from "../model/seriesSettings";
import { isEmptyRecord, patchSeriesSpec } from "../model/specOverrides";
import { usesAttachedLegend } from "./legendSteps";
import { asCurrentSpec, hasExactly, hasOnly, type MigrationStep, type OldSpec } from "./oldModel";

const OLD_TEXT_STYLE = {
  fontSize: 14,
  fontFamily: "Arial, sans-serif",
  fontWeight: "normal",
  color: "rgba(0,0,0,1)",
};
const OLDEST_TEXT_STYLE = { fontSize: 12, fontFamily: "Inter, sans-serif" };

/** Old default fonts were stored with every text; the chart's own font takes their place. */
export const defaultTextStyles: MigrationStep = {
  applies: ({ spec }) => textStyles(spec).some((style) => oldFields(style).length > 0),
  run({ spec }) {
    for (const style of textStyles(spec)) {
      for (const field of oldFields(style)) delete style[field];
    }
  },
};

function oldFields(style: Record<string, unknown>): string[] {
  const { fontSize, fontFamily } = style;
  const hasOldest = hasExactly({ fontSize, fontFamily }, OLDEST_TEXT_STYLE);
  const pinned = Object.entries(OLD_TEXT_STYLE).filter(([field, value]) => style[field] === value);
  return [...(hasOldest ? Object.keys(OLDEST_TEXT_STYLE) : []), ...pinned.map(([field]) => field)];
}

/** Every `style` of a chart, but for those of annotations. */
function textStyles(value: unknown): Record<string, unknown>[] {
  if (Array.isArray(value)) return value.flatMap(textStyles);
  if (!isRecord(value)) return [];
  return Object.entries(value).flatMap(([field, child]) => {
    if (field === "annotations") return [];
    const own = field === "style" && isRecord(child) ? [child] : [];
    return [...own, ...textStyles(child)];
  });
}

export const mekkoTotals: MigrationStep = {
  applies: ({ spec }) => spec.type === "mekko" && spec.labels?.totals?.visible === false,
  run: showTotals,
};

export const shareTotals: MigrationStep = {
  applies: ({ spec }) => spec.type === "stackedBar100" && hasExactly(spec.labels?.totals, { visible: false }),
  run: showTotals,
};

function showTotals({ spec: { labels } }: { spec: OldSpec }) {
  if (labels) labels.totals = { ...labels.totals, visible: true };
}

/** Slice names stand around the donut, in place of the legend. */
export const donutNames: MigrationStep = {
  applies: ({ spec: { type, labels } }) =>
    type === "donut" &&
    !!labels?.segments?.format &&
    labels.categories?.visible === false &&
    hasOnly(labels.categories, "visible", "style"),
  run({ spec }) {
    const { labels, legend } = spec;
    if (labels) labels.categories = { ...labels.categories, visible: true };
    if (!legend) return;
    if (usesAttachedLegend(spec)) legend.mode = "none";
    delete legend.attachedPosition;
  },
};

/** New line charts show no values. */
export const bareLines: MigrationStep = {
  applies: ({ spec: { type, labels } }) =>
    type === "line" && labels?.points?.visible === true && hasOnly(labels.points, "visible", "format"),
  run({ spec: { labels } }) {
    if (labels?.points) labels.points.visible = false;
  },
};

/** Each slice says where its name stands. */
export const donutNamePlaces: MigrationStep = {
  applies: ({ spec: { type, labels } }) => {
    const names = labels?.categories;
    return type === "donut" && !!names && ("visible" in names || Array.isArray(names.exclude?.series));
  },
  run({ table, spec }) {
    const names = spec.labels?.categories;
    if (!names) return;
    const current = asCurrentSpec(spec);
    for (const { id } of table.series) {
      if (seriesLabelPlace(current, id) === "legend") continue;
      const isShown = names.visible === true && !names.exclude?.series?.includes(id);
      const label = {
        ...current.series?.[id]?.label,
        place: isShown ? ("end" as const) : ("hidden" as const),
      };
      patchSeriesSpec(current, id, { label });
    }
    delete names.visible;
    delete names.exclude?.series;
    if (isEmptyRecord(names.exclude)) delete names.exclude;
  },
};
