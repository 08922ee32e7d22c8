// Formats, axes, lines and breaks are chosen for the figures that a chart has. When others come, those that no longer suit
// them change. The chart then keeps what was chosen and for which figures, and an update that is nearer to these than to
// the present ones starts from there: figures that come back find the chart as it was.
// `npm run counts -- thereAndBack importedCharts` tells for how many charts that is so, and how many stay readable
// meanwhile: run it before and after a change.
import { plainCopy, samePlain } from "../../base/plainCopy";
import type {
  AxisName,
  ChartModel,
  ChartSpec,
  ChosenSetting,
  Figures,
  Table,
} from "../../kernel/model/chartModel";
import { isEmptyRecord, setOrRemove, withoutUnset } from "../../kernel/model/specOverrides";
import { breaksOverEnds, moveBreaksOffEnds } from "../../kernel/values/axisBreakValues";
import { NO_MOVES, type TableMoves } from "../../kernel/values/tableMoves";
import { figuresOf, notationPowers } from "./figures";
import { followingNumbers } from "./followAxes";
import { followingFormats, movedName } from "./followFormats";
import type { FollowingSetting } from "./followingSettings";

/** Figures in the same unit and up to some 1.5 times as large are of the same kind. */
const SAME_KIND = 0.4;
/** Figures that are up to some 30 times as large may have come back. Others are in another notation. */
const MAY_BE_BACK = 3;
/** In another notation, they are the same up to some 10 %. */
const SAME_FIGURES = 0.1;

interface Update {
  before: Record<AxisName, Figures>;
  now: Record<AxisName, Figures>;
  powers: Record<AxisName, number>;
  moves: TableMoves;
}

type Chosen<T> = Record<string, ChosenSetting<T>>;

/** Changes the spec in place, after an update of the former chart to this table. */
export function followFigures(spec: ChartSpec, former: ChartModel, table: Table, moves = NO_MOVES): void {
  const update: Update = {
    before: figuresOf(former.spec, former.table),
    now: figuresOf(spec, table),
    powers: notationPowers(spec, former.table, table, moves),
    moves,
  };
  const { chosen } = former.spec;
  const numbers = followed(followingNumbers(spec), chosen?.numbers, update);
  const formats = followed(followingFormats(spec), chosen?.formats, update);
  moveBreaksOffEnds({ table, spec }, breaksOverEnds(former));
  const kept = withoutUnset({
    numbers: neededLater(numbers, followingNumbers(spec), update),
    formats: neededLater(formats, followingFormats(spec), update),
  });
  setOrRemove(spec, "chosen", isEmptyRecord(kept) ? undefined : plainCopy(kept));
}

/** Changes the settings, and returns what was chosen for them. */
function followed<T>(
  settings: readonly FollowingSetting<T>[],
  stored: Chosen<T> = {},
  { before, now, powers, moves }: Update,
): Chosen<T> {
  const formerly = new Map(Object.entries(stored).map(([name, each]) => [movedName(name, moves), each]));
  const chosen = settings.map(({ name, axis, value, set, follow }) => {
    const present = { chosen: value, figures: before[axis], shown: value };
    const former = formerly.get(name) ?? present;
    // Whoever has changed a setting since wants it as it is.
    const away = samePlain(former.shown, value) ? former : present;
    const [fromAway, fromPresent] = [away, present].map(({ figures }) => distance(figures, now[axis]));
    const isBack = fromAway <= Math.min(fromPresent, MAY_BE_BACK);
    // After shares, amounts may be back in another notation.
    const notation = 3 * Math.round(Math.log10(now[axis].largest / away.figures.largest) / 3);
    const wereOthers = away !== present && before[axis].largest > 0 && fromPresent > SAME_KIND;
    const isRescaled = wereOthers && distance(away.figures, now[axis], notation) < SAME_FIGURES;
    const start = isBack || isRescaled ? away : present;
    const power = isBack ? 0 : isRescaled ? notation : powers[axis];
    // Zeros suit each setting.
    if (now[axis].largest > 0) set(follow(start.chosen, { before: start.figures, now: now[axis], power }));
    return [name, away] as const;
  });
  return Object.fromEntries(chosen);
}

/**
 * How far the largest and the typical figure are from the former ones, in powers of ten. In another notation, all are
 * expected to have changed by `notation` of these.
 */
function distance(before: Figures, now: Figures, notation = 0): number {
  if (!before.largest || !now.largest) return before.largest === now.largest ? 0 : 1;
  const times = Math.log10(now.largest / before.largest) - notation;
  const typical = Math.log10(now.typical / before.typical) - notation;
  return Math.abs(times) + Math.abs(typical);
}

/** From figures of the same kind, settings that haven't changed find back by themselves. */
function neededLater<T>(
  chosen: Chosen<T>,
  settings: readonly FollowingSetting<T>[],
  { now }: Update,
): Chosen<T> | undefined {
  const needed = settings.flatMap(({ name, axis, value }) => {
    const start = chosen[name];
    const { figures } = start;
    const isOther =
      distance(figures, now[axis]) > SAME_KIND || figures.hasFractions !== now[axis].hasFractions;
    const isSet = typeof value === "object" && !isEmptyRecord(value);
    const isNeeded = !samePlain(start.chosen, value) || (isOther && isSet);
    return isNeeded ? [[name, { ...start, shown: value }] as const] : [];
  });
  return needed.length > 0 ? Object.fromEntries(needed) : undefined;
}
