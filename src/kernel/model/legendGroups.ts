import {
  type ChartSpec,
  DEFAULT_LEGEND_GROUP,
  LEGEND_POSITIONS,
  type LegendGroup,
  type LegendPosition,
} from "./chartModel";
import { seriesLabelPlace } from "./seriesSettings";
import { isEmptyRecord, setOrRemove } from "./specOverrides";

/** The groups of the legend; the default one is always among them. */
export function legendGroups(spec: ChartSpec): LegendGroup[] {
  const stored = spec.legend?.groups ?? [];
  const hasDefault = stored.some((group) => group.id === DEFAULT_LEGEND_GROUP);
  return hasDefault ? stored : [{ id: DEFAULT_LEGEND_GROUP }, ...stored];
}

function defaultLegendGroup(spec: ChartSpec): LegendGroup {
  return legendGroups(spec).find((group) => group.id === DEFAULT_LEGEND_GROUP)!;
}

/** The place of the default group as stored; none while it floats. */
export function legendPosition(spec: ChartSpec): LegendPosition | undefined {
  const group = defaultLegendGroup(spec);
  return group.detached ? undefined : group.position;
}

export function seriesLegendGroup(spec: ChartSpec, seriesId: string): string {
  const named = spec.series?.[seriesId]?.label?.group;
  const exists = spec.legend?.groups?.some((group) => group.id === named);
  return named && exists ? named : DEFAULT_LEGEND_GROUP;
}

/** The series that are shown in the group. */
function seriesInLegendGroup(spec: ChartSpec, groupId: string, seriesIds: readonly string[]): string[] {
  return seriesIds.filter(
    (id) => seriesLabelPlace(spec, id) === "legend" && seriesLegendGroup(spec, id) === groupId,
  );
}

export function nextLegendGroupId(spec: ChartSpec): string {
  const taken = new Set(spec.legend?.groups?.map((group) => group.id));
  let number = 2;
  while (taken.has(`legend${number}`)) number++;
  return `legend${number}`;
}

/** Changes the spec in place: replaces the group of the same id, or adds it. */
export function putLegendGroup(spec: ChartSpec, group: LegendGroup): void {
  const stored = spec.legend?.groups ?? [];
  const isKnown = stored.some((other) => other.id === group.id);
  const groups = isKnown
    ? stored.map((other) => (other.id === group.id ? group : other))
    : [...stored, group];
  spec.legend = { ...spec.legend, groups };
}

/** Changes the spec in place: moves the default group to a place around the plot. */
export function setLegendPosition(spec: ChartSpec, position: LegendPosition): void {
  const { detached: _, ...group } = defaultLegendGroup(spec);
  putLegendGroup(spec, { ...group, position });
}

const OLD_POSITION_NAMES: Readonly<Record<string, LegendPosition>> = {
  sideLeft: "lm",
  sideRight: "rm",
  bottom: "bc",
  left: "tl",
  right: "rt",
  top: "tc",
};

/** Reads the names of old documents as well; right of the plot, at the top, when there is none. */
export function normalizeLegendPosition(position?: string): LegendPosition {
  const code = LEGEND_POSITIONS.find((known) => known === position);
  if (code) return code;
  return position && Object.hasOwn(OLD_POSITION_NAMES, position) ? OLD_POSITION_NAMES[position] : "rt";
}

/** Beside the plot, not above or below it. */
export function isSideLegendPosition(position: LegendPosition): boolean {
  return position.startsWith("l") || position.startsWith("r");
}

export interface LegendTarget {
  position: LegendPosition;
  along: number;
}

/**
 * The group after a drag, for the caller to store: at a place around the plot or, without a target, floating;
 * then the caller adds the new `detached` rectangle.
 */
export function relocateLegendGroup(
  group: LegendGroup,
  target: LegendTarget | undefined,
  measured: { width: number; height: number },
): LegendGroup {
  const { detached, ...moved } = group;
  const oldPosition = normalizeLegendPosition(group.position);
  if (target) {
    if (detached) {
      delete moved.width;
      delete moved.height;
    }
    const isOtherEdge = oldPosition[0] !== target.position[0];
    if (detached || isOtherEdge || isSideLegendPosition(target.position)) delete moved.layout;
    return { ...moved, position: target.position, along: Math.round(target.along * 1000) / 1000 };
  }
  if (detached) return moved;
  if (isSideLegendPosition(oldPosition) || moved.layout === "column") {
    moved.layout = "column";
    moved.height = Math.ceil(measured.height);
  }
  moved.width = Math.ceil(measured.width);
  delete moved.position;
  delete moved.along;
  return moved;
}

/** Changes the spec in place: drops the groups in which none of the series shows. */
export function pruneLegendGroups(spec: ChartSpec, seriesIds: readonly string[]): void {
  if (!spec.legend) return;
  const { groups, ...legend } = spec.legend;
  const kept = (groups ?? []).filter((group) => seriesInLegendGroup(spec, group.id, seriesIds).length > 0);
  const isBareDefault =
    kept.length === 1 && kept[0].id === DEFAULT_LEGEND_GROUP && Object.keys(kept[0]).length === 1;
  const next = kept.length === 0 || isBareDefault ? legend : { ...legend, groups: kept };
  setOrRemove(spec, "legend", isEmptyRecord(next) ? undefined : next);
}
