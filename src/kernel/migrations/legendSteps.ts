import { DEFAULT_LEGEND_GROUP, type LegendGroup } from "../model/chartModel";
import { normalizeLegendPosition } from "../model/legendGroups";
import { isEmptyRecord } from "../model/specOverrides";
import type { MigrationStep, OldLegend, OldSpec } from "./oldModel";

/** A legend beside the plot, where old charts had it by default. */
export function usesAttachedLegend({ legend }: OldSpec): boolean {
  const { mode, detached, attachedPosition = "auto" } = legend ?? {};
  return mode === "attached" && !detached && ["auto", "tr", "rt"].includes(attachedPosition);
}

/** Names beside the bars and lines took the place of the default legend, which itself moved down a little. */
export const movedDefault: MigrationStep = {
  applies: ({ spec }) =>
    spec.legend?.mode === "attached" && ["auto", "tr"].includes(spec.legend.attachedPosition ?? "auto"),
  run({ spec: { type, legend } }) {
    if (!legend) return;
    const namesBeside = type === "stackedBar" || type === "line";
    if (namesBeside && legend.attachedPosition !== "tr") showNamesBeside(legend);
    else legend.attachedPosition = "rt";
  },
};

export const stackNamesBesideBars: MigrationStep = {
  applies: ({ spec }) => (spec.type === "stackedBar100" || spec.type === "mekko") && usesAttachedLegend(spec),
  run({ spec: { legend } }) {
    if (legend) showNamesBeside(legend);
  },
};

export const noScatterLegend: MigrationStep = {
  applies: ({ spec }) => spec.type === "scatter" && usesAttachedLegend(spec),
  run({ spec: { legend } }) {
    if (!legend) return;
    legend.mode = "none";
    delete legend.attachedPosition;
  },
};

const GROUP_FIELDS = [
  "box",
  "attachedPosition",
  "attachedAlong",
  "layout",
  "width",
  "height",
  "detached",
] as const;
const SERIES_FIELDS = ["mode", "seriesLabelSide", "seriesPlacement"];

/** There can be several legends, each with a place of its own. */
export const groups: MigrationStep = {
  applies: ({ spec: { legend } }) =>
    !!legend && [...GROUP_FIELDS, ...SERIES_FIELDS].some((field) => field in legend),
  run({ spec: { legend } }) {
    if (!legend) return;
    const group = legendGroupOf(legend);
    for (const field of GROUP_FIELDS) delete legend[field];
    if (isEmptyRecord(group)) return;
    const others = (legend.groups ?? []).filter(({ id }) => id !== DEFAULT_LEGEND_GROUP);
    legend.groups = [...others, { id: DEFAULT_LEGEND_GROUP, ...group }];
  },
};

function legendGroupOf({
  box,
  detached,
  attachedPosition,
  attachedAlong,
  layout,
  width,
  height,
}: OldLegend): Omit<LegendGroup, "id"> {
  const place =
    box === "detached" && detached
      ? { detached }
      : attachedPosition && { position: normalizeLegendPosition(attachedPosition) };
  return {
    ...place,
    ...(attachedAlong !== undefined && { along: attachedAlong }),
    ...(layout && { layout }),
    ...(width !== undefined && { width }),
    ...(height !== undefined && { height }),
  };
}

function showNamesBeside(legend: OldLegend) {
  legend.mode = "seriesLabels";
  delete legend.attachedPosition;
}
