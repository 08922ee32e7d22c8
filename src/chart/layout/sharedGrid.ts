import type { ValueAxis, ValueDomain } from "./renderModel";

/** Steps that read well on an axis, times any power of ten. */
const STEPS = [1, 1.5, 2, 2.5, 3, 4, 5, 6, 8, 10, 15, 20, 25, 30, 40, 50, 60, 80, 100];
/** Parts of a step that stay free over the highest value. */
const HEADROOM = 0.05;

/**
 * An axis for these values whose ticks stand on the grid lines of another one and are readable numbers.
 * Nothing when the other axis isn't evenly divided from end to end, as with axis breaks. With `wholeUnits`,
 * ticks times this number are whole.
 */
export function axisOnGridOf(
  { ticks, domain }: ValueAxis,
  [low, high]: ValueDomain,
  wholeUnits?: number,
): ValueAxis | undefined {
  const stepCount = ticks.length - 1;
  const spacing = (domain[1] - domain[0]) / stepCount;
  const isEven = ticks.every((tick, i) => Math.abs(tick - domain[0] - i * spacing) < spacing / 1000);
  if (stepCount < 1 || !isEven || !(high > low)) return undefined;

  const power = 10 ** Math.floor(Math.log10((high - low) / stepCount));
  const firstTick = (step: number) => Math.floor(low / step + 1e-9) * step;
  const step = STEPS.map((factor) => factor * power).find(
    (candidate) =>
      (!wholeUnits || isWhole(candidate * wholeUnits)) &&
      firstTick(candidate) + (stepCount - HEADROOM) * candidate >= high,
  );
  if (!step) return undefined;
  const onGrid = ticks.map((_, i) => Number((firstTick(step) + i * step).toPrecision(12)));
  return { domain: [onGrid[0], onGrid[stepCount]], ticks: onGrid };
}

/** The values of another axis that lie level with the ticks of this one, if they are readable numbers. */
export function ticksLevelWith(
  { ticks, domain: [low, high] }: ValueAxis,
  [low2, high2]: ValueDomain,
): number[] | undefined {
  const scale = (high2 - low2) / (high - low);
  const level = ticks.map((tick) => Number((low2 + (tick - low) * scale).toPrecision(12)));
  const step = level[1] - level[0];
  const power = 10 ** Math.floor(Math.log10(step));
  const isReadable =
    STEPS.some((factor) => isWhole(step / (factor * power)) && isWhole((factor * power) / step)) &&
    level.every((tick) => isWhole(tick / step));
  return isReadable ? level : undefined;
}

const isWhole = (value: number) => Math.abs(value - Math.round(value)) < 1e-9;
