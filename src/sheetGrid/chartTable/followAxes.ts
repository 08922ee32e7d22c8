// The ends and steps of value axes, reference lines and axis breaks are numbers of their own, which follow the figures.
import { axisLabelsVisible } from "../../chart/layout/axisParts";
import type { AxisNumbers, AxisSpec, ChartSpec, Figures } from "../../kernel/model/chartModel";
import { labelFormatRole } from "../../kernel/model/inheritedFormat";
import { isPercentFormat } from "../../kernel/model/numberFormat";
import { isEmptyRecord, withoutUnset } from "../../kernel/model/specOverrides";
import { pixelNiceStep } from "../../kernel/values/ticks";
import { times } from "../units";
import { countsInPercent } from "./applyFormats";
import type { FigureChange, FollowingSetting } from "./followingSettings";

type Range = Figures["range"];

/** So many times smaller than before, figures would lie flat on their axis. */
const FLAT = 5;
/** With fewer or more steps, an axis can't be read. */
const FEWEST_STEPS = 2;
const MOST_STEPS = 10;
/** An axis that gets so much longer or shorter keeps its steps in any case. */
const ORDINARY = 1.1;
/** New steps are fewer, as the numbers of a lying axis need room. */
const NEW_STEPS = 6;

/** An axis of shares has none. */
export function followingNumbers(spec: ChartSpec): FollowingSetting<AxisNumbers>[] {
  if (labelFormatRole(spec, "segments") === "share") return [];
  const ofAxes = (["x", "y", "y2"] as const).flatMap((name) => {
    const axis = spec.axes?.[name] ?? {};
    const { min, max, ticks } = axis;
    const value = withoutUnset({ min, max, step: ticks?.step, count: ticks?.count });
    const set = ({ step, count, ...ends }: AxisNumbers) => {
      Object.assign(axis, ends);
      Object.assign(ticks ?? {}, withoutUnset({ step, count }));
    };
    const follow = (chosen: AxisNumbers, change: FigureChange) => followAxis(spec, axis, chosen, change);
    return isEmptyRecord(value) ? [] : [{ name: `axes.${name}`, axis: name, value, set, follow }];
  });
  // Arrows come and go between the lines.
  const lines = spec.annotations?.filter((each) => each.type === "refLine" || each.type === "axisBreak");
  const ofLines = lines?.map((line, i) => ({
    name: `lines.${i}`,
    axis: (line.type === "axisBreak" && line.axis) || "y",
    value: line.type === "refLine" ? { y: line.y } : { from: line.from, to: line.to },
    set: (numbers: AxisNumbers) => Object.assign(line, numbers),
    follow: inNotation,
  }));
  return [...ofAxes, ...(ofLines ?? [])];
}

/** Where figures come in another notation (92% as 92, thousands in full), so do these numbers. */
function inNotation(numbers: AxisNumbers, { power }: FigureChange): AxisNumbers {
  if (power === 0) return numbers;
  const changed = Object.entries(numbers).map(([name, value]) => [
    name,
    name === "count" ? value : times(value, 10 ** power),
  ]);
  return Object.fromEntries(changed);
}

/**
 * What is set for an axis stays as long as it fits the figures. An end that held them all moves when one lies beyond it,
 * and both ends move with figures that all do, or are much smaller; an end that cuts some off was meant to. A step gives
 * way when it would make far too many numbers, or none.
 */
function followAxis(spec: ChartSpec, axis: AxisSpec, chosen: AxisNumbers, change: FigureChange): AxisNumbers {
  const numbers = inNotation(chosen, change);
  const { min = -Infinity, max = Infinity, step, count } = numbers;
  const [low, high] = change.before.range.map((end) => end * 10 ** change.power);
  const [before, now]: Range[] = [[low, high], change.now.range];
  const keepsLow = low >= min;
  const keepsHigh = high <= max;
  // Small percentages are small beside all hundred.
  const isWhole = max === 1 ? isPercentFormat(change.now.unit) : max === 100 && countsInPercent(spec);
  const isFlat = reach(now) * FLAT <= reach(before) && !isWhole;
  const isElsewhere = keepsLow && keepsHigh && (isFlat || now[1] < min || now[0] > max);
  const sinks = keepsLow && now[0] < min;
  const grows = keepsHigh && now[1] > max;
  // Otherwise, the ends only keep bars and lines apart.
  const isRead = axisLabelsVisible(axis) || Boolean(step || count);
  if (!isElsewhere && !sinks && !grows && !(isRead && step)) return numbers;
  const scaled = scaledEnds(numbers, before, now);
  if (!isRead) return scaled;
  const ends = { min: sinks ? now[0] : numbers.min, max: grows ? now[1] : numbers.max };
  return onSteps(numbers, isElsewhere ? scaled : ends, before, now);
}

const reach = ([low, high]: Range) => Math.max(Math.abs(low), Math.abs(high));

/** The ends at their distances from the figures, in proportion to these. An axis from zero stays one. */
function scaledEnds({ min, max }: AxisNumbers, before: Range, now: Range): AxisNumbers {
  const scale = reach(now) / (reach(before) || reach(now));
  const startsAtZero = min === 0 && now[0] >= 0;
  return withoutUnset({
    min: min === undefined || startsAtZero ? min : exact(now[0] - (before[0] - min) * scale),
    max: max === undefined ? max : exact(now[1] + (max - before[1]) * scale),
  });
}

/** The numbers of the axis between these ends, of which those that have moved stand at whole steps. */
function onSteps(
  { min, max, step, count }: AxisNumbers,
  ends: AxisNumbers,
  before: Range,
  now: Range,
): AxisNumbers {
  const [low, high] = shownRange(ends, now);
  const [formerLow, formerHigh] = shownRange({ min, max }, before);
  const [span, former] = [high - low || Math.abs(high), formerHigh - formerLow];
  const present = step ?? (count ? former / count : 0);
  // Whoever has set fewer or more steps wants them.
  const isFine =
    span >= Math.min(FEWEST_STEPS * present, former / ORDINARY) &&
    span <= Math.max(MOST_STEPS * present, former * ORDINARY);
  const next = present > 0 && isFine ? present : pixelNiceStep(span, NEW_STEPS, 1);
  const lowest = min === undefined || low === min ? min : exact(Math.floor(low / next) * next);
  const highest = max === undefined || high === max ? max : exact(Math.ceil(high / next) * next);
  return withoutUnset({
    min: lowest,
    max: highest,
    step: step && next,
    count: count && Math.round(((highest ?? high) - (lowest ?? low)) / next),
  });
}

const shownRange = ({ min, max }: AxisNumbers, [low, high]: Range): Range => [
  min ?? Math.min(0, low),
  max ?? Math.max(0, high),
];

const exact = (value: number) => Number(value.toPrecision(12));
