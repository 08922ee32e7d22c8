// Formats, axes, lines and breaks are chosen for the figures that a chart has, and follow when others come. The chart then
// keeps what was chosen, and each update starts from there: figures that come back find it as it was.
// `npm run counts -- thereAndBack importedCharts` tells for how many charts that is so, and how many stay readable
// meanwhile: run it before and after a change.
import { plainCopy, samePlain } from "../../base/plainCopy";
import type {
  ChartModel,
  ChartSpec,
  ChosenSettings,
  FiguresByAxis,
  Table,
} from "../../kernel/model/chartModel";
import { isEmptyRecord, withoutUnset } from "../../kernel/model/specOverrides";
import { clearEnds, hideEnds } from "../../kernel/values/axisBreakValues";
import { AXES, figuresOf } from "./figures";
import { followAxes } from "./followAxes";
import { followFormats } from "./followFormats";
import { type FollowingSetting, followingFormats, followingNumbers } from "./followingSettings";

/** What the settings of a chart were chosen for. */
interface ChosenFor {
  numbers: FiguresByAxis;
  formats: FiguresByAxis;
  /** Which axis breaks were set over the ends of bars. */
  hiddenEnds: boolean[];
}

/** The chart with a copy of its spec in which the settings are as they were chosen. */
export function asChosen(chart: ChartModel): ChartModel & { chosenFor: ChosenFor } {
  const { table } = chart;
  const { chosen, ...spec } = plainCopy(chart.spec);
  const now = figuresOf(spec, table);
  const chosenFor = {
    numbers: restore(followingNumbers(spec), chosen?.numbers) ?? now,
    formats: restore(followingFormats(spec), chosen?.formats) ?? now,
    hiddenEnds: hideEnds(chart),
  };
  return { table, spec, chosenFor };
}

/** Returns the figures that the settings were chosen for. Whoever has changed one of them since wants them as they are. */
function restore<T>(settings: FollowingSetting<T>[], stored?: ChosenSettings<T>): FiguresByAxis | undefined {
  if (!stored || settings.some(({ path, value }) => !samePlain(value, stored.shown[path]))) return undefined;
  for (const { path, set } of settings) set(stored.chosen[path]);
  return stored.figures;
}

/** Changes the spec in place, in which the settings are as they were chosen. */
export function followFigures(spec: ChartSpec, chosenFor: ChosenFor, table: Table): void {
  const now = figuresOf(spec, table);
  const [numbers, formats] = [byPath(followingNumbers(spec)), byPath(followingFormats(spec))];
  followFormats(spec, chosenFor.formats, now, table);
  followAxes(spec, chosenFor.numbers, now);
  clearEnds({ table, spec }, chosenFor.hiddenEnds);
  const chosen = withoutUnset({
    numbers: kept(numbers, byPath(followingNumbers(spec)), chosenFor.numbers, now),
    formats: kept(formats, byPath(followingFormats(spec)), chosenFor.formats, now),
  });
  if (!isEmptyRecord(chosen)) spec.chosen = chosen;
}

const byPath = <T>(settings: FollowingSetting<T>[]): Record<string, T> =>
  Object.fromEntries(settings.map(({ path, value }) => [path, plainCopy(value)]));

/** From figures of the same kind, settings that haven't changed find back by themselves. */
function kept<T>(
  chosen: Record<string, T>,
  shown: Record<string, T>,
  figures: FiguresByAxis,
  now: FiguresByAxis,
): ChosenSettings<T> | undefined {
  const isSet = (value: T) => (typeof value === "object" ? !isEmptyRecord(value) : value !== "sheet");
  const isAlike = (axis: (typeof AXES)[number]) => {
    const ratio = (now[axis]?.largest ?? 0) / (figures[axis]?.largest ?? 0);
    return (
      Number.isNaN(ratio) ||
      (ratio > 0.5 && ratio < 2 && now[axis]?.hasFractions === figures[axis]?.hasFractions)
    );
  };
  const isNeeded = !samePlain(chosen, shown) || (Object.values(chosen).some(isSet) && !AXES.every(isAlike));
  return isNeeded ? { chosen, shown, figures } : undefined;
}
