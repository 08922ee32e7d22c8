// Formats, axes, lines and breaks are chosen for the figures that a chart has, and follow when others come. The chart then
// keeps what was chosen, and each update starts from there: figures that come back find it as it was.
// `npm run counts -- thereAndBack importedCharts` tells for how many charts that is so, and how many stay readable
// meanwhile: run it before and after a change.
import { plainCopy, samePlain } from "../../base/plainCopy";
import type {
  ChartModel,
  ChartSpec,
  Figures,
  FiguresByOwner,
  FollowingSetting,
  Table,
} from "../../kernel/model/chartModel";
import { areInSameUnit } from "../../kernel/model/numberFormat";
import { isEmptyRecord, setOrRemove } from "../../kernel/model/specOverrides";
import { followFormats } from "./applyFormats";
import { followAxisEnds } from "./axisEnds";
import { figuresOf } from "./figures";
import { followingFormats, followNotation } from "./notationChange";

type Kind = "axes" | "formats";
type ChosenFor = Record<Kind, FiguresByOwner>;
const KINDS: readonly Kind[] = ["axes", "formats"];

/** The chart with a copy of its spec in which the settings are as they were chosen, and the figures they were chosen for. */
export function asChosen({ table, spec }: ChartModel): ChartModel & { chosenFor: ChosenFor } {
  const { chosen: stored, former: _, ...present } = plainCopy(spec);
  const now = figuresOf(present, table);
  const chosenFor = { axes: now, formats: now };
  for (const kind of KINDS) {
    const { chosen = [], followed, figures = now } = stored?.[kind] ?? {};
    // Whoever has changed one of them since wants them as they are.
    if (!samePlain(settingsIn(present, kind), followed)) continue;
    for (const [i, { set }] of placesIn(present, kind).entries()) set(chosen[i]);
    chosenFor[kind] = figures;
  }
  return { table, spec: present, chosenFor };
}

/** Changes the spec in place, in which the settings are as they were chosen. */
export function followFigures(spec: ChartSpec, chosenFor: ChosenFor, table: Table): void {
  const settings = { axes: settingsIn(spec, "axes"), formats: settingsIn(spec, "formats") };
  const now = figuresOf(spec, table);
  followFormats(spec, chosenFor.formats, now, table);
  followAxisEnds(spec, followNotation(spec, chosenFor.axes, now), now);
  for (const kind of KINDS) {
    const [chosen, followed, figures] = [settings[kind], settingsIn(spec, kind), chosenFor[kind]];
    const isAnySet = chosen.some((each) =>
      typeof each === "object" ? !isEmptyRecord(each) : each !== "sheet",
    );
    const areOthers = Object.keys(figures).some((owner) => !areAlike(figures[owner], now[owner]));
    if ((isAnySet && areOthers) || !samePlain(chosen, followed))
      spec.chosen = { ...spec.chosen, [kind]: { chosen, followed, figures } };
  }
}

/** From figures in the same unit and of about the same size, the settings find back by themselves. */
function areAlike(before: Figures | undefined, now: Figures | undefined): boolean {
  if (!before || !now) return before === now;
  const isNear = (["largest", "typical"] as const).every(
    (size) => now[size] < 2 * before[size] && before[size] < 2 * now[size],
  );
  return isNear && before.hasFractions === now.hasFractions && areInSameUnit(before.unit, now.unit);
}

const settingsIn = (spec: ChartSpec, kind: Kind) => plainCopy(placesIn(spec, kind).map(({ value }) => value));

function placesIn(spec: ChartSpec, kind: Kind) {
  if (kind === "formats") return followingFormats(spec).flatMap(({ part, name }) => places(part, name));
  const { axes = {}, annotations = [] } = spec;
  return [
    ...[axes.x, axes.y, axes.y2].flatMap((axis) => [
      ...places(axis, "min", "max"),
      ...places(axis?.ticks, "step", "count"),
    ]),
    ...annotations.flatMap((each) => {
      if (each.type === "refLine") return places(each, "y");
      return each.type === "axisBreak" ? places(each, "from", "to") : [];
    }),
  ];
}

function places<K extends string>(record: Partial<Record<K, FollowingSetting>> | undefined, ...names: K[]) {
  return names.flatMap((name) => {
    const value = record?.[name];
    const set = (chosen: FollowingSetting) => record && setOrRemove(record, name, chosen);
    return value === undefined ? [] : { value, set };
  });
}
