// The ends and steps of value axes, reference lines and axis breaks are numbers of their own, which follow the figures.
import type { AxisSpec, ChartSpec, FiguresByAxis } from "../../kernel/model/chartModel";
import { isPercentFormat } from "../../kernel/model/numberFormat";
import { pixelNiceStep } from "../../kernel/values/ticks";
import { countsInPercent } from "./applyFormats";
import { AXES, type PowerByAxis } from "./figures";
import { followingNumbers } from "./followingSettings";

type Range = readonly [low: number, high: number];

/** So many times smaller than before, figures would lie flat on their axis. */
const FLAT = 5;
/** With fewer or more steps, an axis can't be read. */
const FEWEST_STEPS = 2;
const MOST_STEPS = 10;
/** An axis that gets so much longer or shorter keeps its steps in any case. */
const ORDINARY = 1.1;
/** New steps are fewer, as the numbers of a lying axis need room. */
const NEW_STEPS = 6;

/** Changes the spec in place. Where figures come in another notation (92% as 92, thousands in full), so do these numbers. */
export function followAxes(
  spec: ChartSpec,
  chosenFor: FiguresByAxis,
  figures: FiguresByAxis,
  powers: PowerByAxis = {},
): void {
  for (const name of AXES) {
    const [before, now] = [chosenFor[name], figures[name]];
    if (!before?.range || !now?.range) continue;
    const factor = 10 ** (powers[name] ?? 0);
    for (const { axis, path, value, set } of followingNumbers(spec))
      if (axis === name && factor !== 1 && !path.endsWith("count")) set(exact(value * factor));
    const axis = spec.axes?.[name];
    const [low, high] = before.range;
    if (axis) followEnds(axis, [low * factor, high * factor], now.range, endsAtWhole(spec, axis, figures));
  }
}

/**
 * What is set for an axis stays as long as it fits the figures. An end that held them all moves when one lies beyond it,
 * and both ends move with figures that all do, or are much smaller; an end that cuts some off was meant to. A step gives
 * way when it would make far too many numbers, or none.
 */
function followEnds(axis: AxisSpec, before: Range, now: Range, isWhole: boolean): void {
  const { min = -Infinity, max = Infinity } = axis;
  const keepsLow = before[0] >= min;
  const keepsHigh = before[1] <= max;
  const isFlat = reach(now) > 0 && reach(now) * FLAT <= reach(before) && !isWhole;
  const isElsewhere = keepsLow && keepsHigh && (isFlat || now[1] < min || now[0] > max);
  const sinks = keepsLow && now[0] < min;
  const grows = keepsHigh && now[1] > max;
  const hasMoved = isElsewhere || sinks || grows;
  const scaled = scaledEnds(axis, before, now);
  if (!isRead(axis)) {
    if (hasMoved) Object.assign(axis, scaled);
  } else if (hasMoved || axis.ticks?.step) {
    const ends = isElsewhere ? scaled : { min: sinks ? now[0] : axis.min, max: grows ? now[1] : axis.max };
    Object.assign(axis, onSteps(axis, ends, before, now));
  }
}

const reach = ([low, high]: Range) => Math.max(Math.abs(low), Math.abs(high));

/** Small percentages are small beside all hundred. */
function endsAtWhole(spec: ChartSpec, { max }: AxisSpec, { y }: FiguresByAxis): boolean {
  const isShare = max === 1 && isPercentFormat(y?.unit);
  return isShare || (max === 100 && countsInPercent(spec));
}

/** The ends at their distances from the figures, in proportion to these. An axis from zero stays one. */
function scaledEnds({ min, max }: AxisSpec, before: Range, now: Range): Partial<AxisSpec> {
  const scale = reach(now) / (reach(before) || reach(now) || 1);
  const startsAtZero = min === 0 && now[0] >= 0;
  return {
    ...(min !== undefined && { min: startsAtZero ? 0 : exact(now[0] - (before[0] - min) * scale) }),
    ...(max !== undefined && { max: exact(now[1] + (max - before[1]) * scale) }),
  };
}

/** Otherwise, the ends only keep bars and lines apart. */
function isRead({ labels, ticks }: AxisSpec): boolean {
  return (labels !== undefined && labels.visible !== false) || Boolean(ticks?.count || ticks?.step);
}

/** The axis between these ends, of which those that have moved stand at whole steps. */
function onSteps(
  axis: AxisSpec,
  ends: Pick<AxisSpec, "min" | "max">,
  before: Range,
  now: Range,
): Partial<AxisSpec> {
  const { min, max, ticks } = axis;
  const [low, high] = shownRange(ends, now);
  const [formerLow, formerHigh] = shownRange(axis, before);
  const [span, former] = [high - low || Math.abs(high), formerHigh - formerLow];
  const present = ticks?.step ?? (ticks?.count ? former / ticks.count : 0);
  // Whoever has set fewer or more steps wants them.
  const isFine =
    span >= Math.min(FEWEST_STEPS * present, former / ORDINARY) &&
    span <= Math.max(MOST_STEPS * present, former * ORDINARY);
  const step = present > 0 && isFine ? present : pixelNiceStep(span, NEW_STEPS, 1);
  const placed = {
    ...(min !== undefined && { min: low === min ? min : exact(Math.floor(low / step) * step) }),
    ...(max !== undefined && { max: high === max ? max : exact(Math.ceil(high / step) * step) }),
  };
  const count = Math.round(((placed.max ?? high) - (placed.min ?? low)) / step);
  return {
    ...placed,
    ...(ticks && { ticks: { ...ticks, ...(ticks.step && { step }), ...(ticks.count && { count }) } }),
  };
}

const shownRange = ({ min, max }: AxisSpec, [low, high]: Range): Range => [
  min ?? Math.min(0, low),
  max ?? Math.max(0, high),
];

const exact = (value: number) => Number(value.toPrecision(12));
