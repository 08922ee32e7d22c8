// Formats, axes, lines and breaks are chosen for the figures that a chart has, and follow when others come. The chart then
// keeps what was chosen, and figures that come back find it as it was.
// `npm run counts -- thereAndBack importedCharts` tells for how many charts that is so, and how many stay readable
// meanwhile: run it before and after a change.
import { sumOf } from "../../base/lists";
import { plainCopy, samePlain } from "../../base/plainCopy";
import type {
  ChartModel,
  ChartSpec,
  ChosenSettings,
  FiguresByAxis,
  FormatValue,
  Table,
} from "../../kernel/model/chartModel";
import { areInSameUnit } from "../../kernel/model/numberFormat";
import { isEmptyRecord, withoutUnset } from "../../kernel/model/specOverrides";
import { clearEnds, hideEnds } from "../../kernel/values/axisBreakValues";
import { NO_MOVES, type TableMoves } from "../../kernel/values/tableMoves";
import { AXES, figuresOf, notationPowers } from "./figures";
import { followAxes } from "./followAxes";
import { followFormats } from "./followFormats";
import { type FollowingSetting, followingFormats, followingNumbers, movedPath } from "./followingSettings";

/** Figures in the same unit and up to some 1.5 times as large are of the same kind. */
const SAME_KIND = 0.4;
/** Figures that are up to some 30 times as large may have come back. Others are in another notation. */
const MAY_BE_BACK = 3;

/** What an update starts from. */
interface Start {
  previous: Table;
  numbers: StartOf<number>;
  formats: StartOf<FormatValue>;
  /** Which axis breaks were set over the ends of bars. */
  hiddenEnds: boolean[];
}

interface StartOf<T> {
  /** What the settings are for. */
  figures: FiguresByAxis;
  /** What was chosen, while the settings are those for other figures. */
  away?: ChosenSettings<T>;
  /** Whether the settings are as they were chosen, since such figures have come back. */
  isBack?: boolean;
}

/**
 * The chart with a copy of its spec for an update with these figures. If they are nearer to those that its settings were
 * chosen for than to the present ones, the settings are as they were chosen.
 */
export function startOfUpdate(chart: ChartModel, next: Table): ChartModel & { start: Start } {
  const { table } = chart;
  const { chosen, ...spec } = plainCopy(chart.spec);
  const [now, coming] = [table, next].map((each) => figuresOf(spec, each));
  const start = {
    previous: table,
    numbers: startOf(followingNumbers(spec), chosen?.numbers, now, coming),
    formats: startOf(followingFormats(spec), chosen?.formats, now, coming),
    hiddenEnds: hideEnds(chart),
  };
  return { table, spec, start };
}

/** Changes the settings in place. */
function startOf<T>(
  settings: FollowingSetting<T>[],
  stored: ChosenSettings<T> | undefined,
  now: FiguresByAxis,
  coming: FiguresByAxis,
): StartOf<T> {
  // Whoever has changed one of them since wants them as they are.
  if (!stored || settings.some(({ path, value }) => !samePlain(value, stored.shown[path])))
    return { figures: now };
  if (Math.min(distance(now, coming), MAY_BE_BACK) < distance(stored.figures, coming))
    return { figures: now, away: stored };
  for (const { path, value, set } of settings) set(stored.chosen[path] ?? value);
  return { figures: stored.figures, isBack: true };
}

/** How many times larger or smaller figures are, as a logarithm. Those in another unit are far away. */
function distance(before: FiguresByAxis, now: FiguresByAxis): number {
  return sumOf(
    AXES.map((axis) => {
      const [a, b] = [before[axis], now[axis]];
      if (!a?.largest || !b?.largest) return a?.largest === b?.largest ? 0 : 1;
      const times = Math.log10(a.largest / b.largest);
      const typical = Math.log10((a.typical ?? a.largest) / (b.typical ?? b.largest));
      return Math.abs(times) + Math.abs(typical) + (areInSameUnit(a.unit, b.unit) ? 0 : 1);
    }),
  );
}

/** Changes the spec in place. */
export function followFigures(spec: ChartSpec, start: Start, table: Table, moves = NO_MOVES): void {
  const now = figuresOf(spec, table);
  const [numbers, formats] = [byPath(followingNumbers(spec)), byPath(followingFormats(spec))];
  const powers = notationPowers(spec, start.previous, table, moves);
  followFormats(spec, start.formats.figures, now, start.formats.isBack ? {} : powers, table);
  followAxes(spec, start.numbers.figures, now, start.numbers.isBack ? {} : powers);
  clearEnds({ table, spec }, start.hiddenEnds);
  const chosen = withoutUnset({
    numbers: kept(start.numbers, numbers, byPath(followingNumbers(spec)), now, moves),
    formats: kept(start.formats, formats, byPath(followingFormats(spec)), now, moves),
  });
  if (!isEmptyRecord(chosen)) spec.chosen = chosen;
}

const byPath = <T>(settings: FollowingSetting<T>[]): Record<string, T> =>
  Object.fromEntries(settings.map(({ path, value }) => [path, plainCopy(value)]));

/** From figures of the same kind, settings that haven't changed find back by themselves. */
function kept<T>(
  { figures, away }: StartOf<T>,
  before: Record<string, T>,
  shown: Record<string, T>,
  now: FiguresByAxis,
  moves: TableMoves,
): ChosenSettings<T> | undefined {
  if (away) {
    const chosen = Object.entries(away.chosen).map(([path, value]) => [movedPath(path, moves), value]);
    return { ...away, chosen: Object.fromEntries(chosen), shown };
  }
  const isSet = (value: T) => (typeof value === "object" ? !isEmptyRecord(value) : value !== "sheet");
  const isOther =
    distance(figures, now) > SAME_KIND ||
    AXES.some((axis) => figures[axis]?.hasFractions !== now[axis]?.hasFractions);
  const isNeeded = !samePlain(before, shown) || (isOther && Object.values(before).some(isSet));
  return isNeeded ? { chosen: before, shown, figures } : undefined;
}
