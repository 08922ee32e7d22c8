/*
 * Finds the range of values that each value axis covers, and the ticks on it. For most charts the
 * primary axis starts from the data, takes in reference lines, is widened to whole steps and then
 * gets the limits set for it; its ticks are computed last, from the finished domain. A tick rule
 * carries the spacing and number settings through these stages, so that domain and ticks agree on
 * a step. The secondary axis needs the finished primary axis as input, because it may have to
 * share its grid lines. No state is kept between calls.
 */
import {
  type ChartSpec,
  isHorizontalSpec,
  type Table,
  takesAnnotations,
} from "../../kernel/model/chartModel";
import { isPercentFormat } from "../../kernel/model/numberFormat";
import { hasSecondaryAxis } from "../../kernel/model/seriesSettings";
import { widestLineWidth } from "../../kernel/text/textMeasure";
import { axisBreaksWithin } from "../../kernel/values/axisBreakValues";
import {
  bubbleRadius,
  isLogAxis,
  isScatterLike,
  logAxisDomain,
  logTicks,
  maxBubbleRadius,
  maxBubbleSize,
  padDomainForBubbles,
} from "../../kernel/values/pointTable";
import { seriesValueExtreme, stackExtent } from "../../kernel/values/stacks";
import {
  allIntegers,
  niceStep,
  niceTicks,
  pixelNiceStep,
  snapDomainToStep,
  stepMultiples,
  TICK_OVERHEAD_PX,
  tickCountForLength,
} from "../../kernel/values/ticks";
import { valueAxisMax, valueAxisMin } from "../../kernel/values/valueExtent";
import {
  axisGridVisible,
  axisLabelFontSize,
  axisLabelsVisible,
  valueAxisFormat,
  valueTickWriter,
} from "./axisParts";
import { applyAxisRange, niceDomainForCount, sanitizeDomain } from "./niceDomain";
import { NUMERIC_TICK_GAP_PX } from "./numericTicks";
import type { RenderSeries, ValueAxis, ValueDomain, Viewport } from "./renderModel";
import { axisOnGridOf, ticksLevelWith } from "./sharedGrid";
import { storedTickCount, storedTickStep } from "./storedTicks";

/** How the ticks of an axis are chosen. */
interface TickRule {
  /**
   * Room for the ticks along the axis.
   */
  readonly lengthPx: number;
  /**
   * The least distance between neighbouring ticks, large enough for their labels.
   */
  readonly spacingPx: number;
  /**
   * Asks for steps that are whole numbers as displayed, which means whole percents on a percent
   * axis.
   */
  readonly wholeNumbers: boolean;
  /** Point charts take fractions between whole numbers, unless a number of ticks is set. */
  readonly hasPoints: boolean;
  /** 100 for an axis that shows percents. */
  readonly displayScale: number;
}

/** An estimate of the axis' length in a viewport, before the room around the plot is known. */
export function usualTickRoomPx(spec: ChartSpec, viewport: Viewport): number {
  return (isHorizontalSpec(spec) ? viewport.width : viewport.height) - TICK_OVERHEAD_PX;
}

export function primaryValueAxis(
  table: Table,
  spec: ChartSpec,
  series: readonly RenderSeries[],
  viewport: Viewport,
  tickRoomPx: number,
): ValueAxis {
  const axis = spec.axes?.y;
  if (isLogAxis(spec, "y")) {
    const domain = logAxisDomain(
      series.flatMap((each) => each.values),
      axis?.min,
      axis?.max,
    );
    return { domain, ticks: logTicks(...domain) };
  }
  // These charts have a fixed range from 0 to 1 instead of one read from the data, and only a
  // mekko chart lets the axis settings change it.
  if (["gantt", "agenda", "mekko"].includes(spec.type)) {
    const rule = tickRule(table, spec, tickRoomPx, [0, 1], false);
    const domain = spec.type === "mekko" ? applyAxisRange([0, 1], axis) : ([0, 1] as const);
    return { domain, ticks: primaryTicks(domain, spec, rule) };
  }
  const isBubble = spec.type === "bubble";
  const data = isBubble ? bubbleRange(spec, series, viewport) : dataRange(table, spec, series);
  // Reference lines join before the range is widened, so that the rounded domain holds them too.
  // Whole numbers are judged by the series alone: a target of 2.5 doesn't bring fractional steps
  // to a chart of counts.
  const range = withReferenceLines(data, spec);
  const rule = tickRule(table, spec, tickRoomPx, range, allIntegers(series.flatMap((each) => each.values)));
  // Set limits come after the rounding, or a set maximum would be widened to the next step.
  const domain = applyAxisRange(sanitizeDomain(niceDomain(range, spec, rule, !isBubble)), axis);
  return { domain, ticks: primaryTicks(domain, spec, rule) };
}

/** The axis on which lines of a combination chart stand. */
export function secondaryValueAxis(
  table: Table,
  spec: ChartSpec,
  series: readonly RenderSeries[],
  tickRoomPx: number,
  primary: ValueAxis,
): ValueAxis {
  const { domain, ticks } = wholeSecondaryAxis(table, spec, series, tickRoomPx, primary);
  const [first, second] = ticks;
  const isSet = spec.axes?.y2?.ticks?.step || spec.axes?.y2?.ticks?.count;
  if (!isHorizontalSpec(spec) || isSet || second === undefined) return { domain, ticks };
  // Figures side by side need their width: where it is missing, only every second or third of them is shown.
  const texts = ticks.map(valueTickWriter(table, spec, "y2", ticks));
  // The widest label plus a gap is the room one tick needs. Eleven ticks of 40 px each in a room
  // of 200 px give 10 * 40 / 200 = 2, so every second one stays.
  const spacingPx = widestLineWidth(texts, axisLabelFontSize(spec.axes?.y2)) + NUMERIC_TICK_GAP_PX;
  const interval = Math.ceil(((ticks.length - 1) * spacingPx) / tickRoomPx);
  // Counts steps from 0 and not from the first tick, so that a tick at 0 survives: of -10, 0, 10
  // and 20, an interval of 2 keeps 0 and 20. If fewer than two were left, all ticks are shown
  // after all.
  const sparser = ticks.filter((tick) => Math.round(tick / (second - first)) % interval === 0);
  return { domain, ticks: sparser.length > 1 ? sparser : ticks };
}

function wholeSecondaryAxis(
  table: Table,
  spec: ChartSpec,
  series: readonly RenderSeries[],
  tickRoomPx: number,
  primary: ValueAxis,
): ValueAxis {
  const axis = spec.axes?.y2;
  const values = series
    .filter((each) => each.yAxis === 1)
    .flatMap((each) => each.values.filter(Number.isFinite));
  const isPercent = isPercentFormat(valueAxisFormat(table, spec, "y2"));
  const displayScale = isPercent ? 100 : 1;
  // A set number of ticks goes before the one that fits. The overhead is 0 here because
  // usualTickRoomPx has already taken it off the length.
  const count = storedTickCount(axis) ?? tickCountForLength(tickRoomPx, { overheadPx: 0 });

  const range: ValueDomain = values.length > 0 ? [Math.min(0, ...values), Math.max(...values)] : [0, 1];
  const wholeNumbers = allIntegers(values) || (isPercent && hasWholePercents(range));
  const step = storedTickStep(axis, range[1] - range[0]);
  const options = { count, wholeNumbers, displayScale, hasHeadroom: true };
  const nice = step ? snapDomainToStep(...range, step) : niceDomainForCount(range, options);
  // Without any finite value the axis stays at 0 to 1, whatever limits are set.
  const domain = values.length > 0 ? applyAxisRange(nice, axis) : range;

  // One set of grid lines has to serve both axes.
  if (axisGridVisible(spec.axes?.y) || axisGridVisible(axis)) {
    // The whole domain may be exchanged for one on the primary grid only if the user has set
    // nothing on this axis. Otherwise the domain stays, and just its ticks are put level with
    // those of the primary axis, if that can be done.
    const isFree = [axis?.min, axis?.max, axis?.ticks?.step, axis?.ticks?.count].every(
      (set) => set === undefined,
    );
    const onGrid = isFree && axisOnGridOf(primary, range, wholeNumbers ? displayScale : undefined);
    if (onGrid) return onGrid;
    const ticks = ticksLevelWith(primary, domain);
    if (ticks) return { domain, ticks };
  }
  const [low, high] = domain;
  // The step is checked again, because set limits can stretch the span: a step of 1 suits data up
  // to 100, but with a maximum of 10000 it would give far more than 500 ticks and is dropped.
  const tickStep = storedTickStep(axis, high - low);
  if (!tickStep) return { domain, ticks: niceTicks(low, high, count, wholeNumbers, displayScale) };
  return { domain, ticks: orLowEnd(stepMultiples(low, high, tickStep) ?? [], low) };
}

/** The axis includes targets beyond the data, which couldn't be drawn otherwise. */
function withReferenceLines([low, high]: ValueDomain, spec: ChartSpec): ValueDomain {
  const lines = takesAnnotations(spec) ? (spec.annotations ?? []) : [];
  const levels = lines.flatMap((line) =>
    line.type === "refLine" && Number.isFinite(line.y) ? [line.y] : [],
  );
  // Without reference lines the range comes back unchanged; a line at 100 turns 0 to 80 into 0 to
  // 100.
  return [Math.min(low, ...levels), Math.max(high, ...levels)];
}

/** The values the axis has to hold, 0 included. */
export function dataRange(table: Table, spec: ChartSpec, series: readonly RenderSeries[]): ValueDomain {
  if (!hasSecondaryAxis(table, spec) || spec.type === "stackedBar100") {
    return [valueAxisMin(table, spec), valueAxisMax(table, spec)];
  }
  // Lines on the second axis don't count here: large ones would flatten the bars.
  const isStacked = spec.type === "stackedBar";
  // Bars of a stacked chart are left out of the single values, since the extent of their stacks
  // counts for them below. Lines on the first axis still count by their own values.
  const others = new Set(
    series.filter((each) => each.yAxis === 0 && !(isStacked && each.shape === "bar")).map((each) => each.id),
  );
  const stacks = isStacked ? table.categories.flatMap((_, i) => stackExtent(table, spec, i)) : [];
  const extreme = (kind: "min" | "max") => seriesValueExtreme(table, spec, kind, (id) => others.has(id));
  return [Math.min(extreme("min"), ...stacks), Math.max(extreme("max"), ...stacks)];
}

/** Always from or to 0, and with room for whole bubbles on the side the data lie. */
function bubbleRange(spec: ChartSpec, series: readonly RenderSeries[], viewport: Viewport): ValueDomain {
  // The radii depend on the size of the plot, for which 85 percent of the viewport is taken here.
  const plotWidthPx = 0.85 * viewport.width;
  const plotHeightPx = 0.85 * viewport.height;
  const maxRadius = maxBubbleRadius(spec, plotWidthPx, plotHeightPx);
  // One largest size for all series keeps their bubbles comparable.
  const maxSize = maxBubbleSize(series.map((each) => each.sizes ?? []));
  const values: number[] = [];
  const radii: number[] = [];
  for (const { values: ys, x, sizes } of series) {
    ys.forEach((y, i) => {
      // A point lacking a finite x or y must not widen the axis. Values and radii are pushed
      // together, so that their indexes keep matching.
      if (!Number.isFinite(y) || !Number.isFinite(x?.[i])) return;
      values.push(y);
      radii.push(bubbleRadius(sizes?.[i] ?? Number.NaN, maxSize, maxRadius));
    });
  }
  if (values.length === 0) return [0, 1];
  const low = Math.min(0, ...values);
  const high = Math.max(0, ...values);
  const [paddedLow, paddedHigh] = padDomainForBubbles([...values, 0], radii, plotHeightPx);
  // A side on which no data lie ends exactly at 0, even if the padding would go past it: values
  // from 10 to 40 keep 0 as the low end and get room only at the high one.
  return [low === 0 ? 0 : Math.min(low, paddedLow), high === 0 ? 0 : Math.max(high, paddedHigh)];
}

function tickRule(
  table: Table,
  spec: ChartSpec,
  tickRoomPx: number,
  range: ValueDomain,
  hasWholeValues: boolean,
): TickRule {
  const isPercent = isPercentFormat(valueAxisFormat(table, spec, "y"));
  const hasPoints = isScatterLike(spec.type);
  // A font size of 0 counts as not set. At 12 px the spacing starts at 1.3 * 12 = 15.6 px.
  const fontSize = spec.axes?.y?.labels?.style?.fontSize || (hasPoints ? 12 : axisLabelFontSize(undefined));
  const rule: TickRule = {
    lengthPx: tickRoomPx,
    spacingPx: 1.3 * fontSize,
    wholeNumbers: hasWholeValues || (isPercent && hasWholePercents(range)),
    hasPoints,
    displayScale: isPercent ? 100 : 1,
  };
  // The line height is enough for upright axes and hidden labels. The check for room also makes
  // sure that the span below is greater than 0.
  if (!isHorizontalSpec(spec) || !axisLabelsVisible(spec.axes?.y) || !hasRoomForTicks(range, rule))
    return rule;

  // Horizontal labels need their width; wider spaced ticks have no longer labels.
  const [low, high] = range;
  const step = pixelStep(high - low, rule);
  // The step is measured along with the two ends, which may be shorter: 0 and 10 alone wouldn't
  // show the decimals that a step of 2.5 brings.
  const ticks = [...snapDomainToStep(low, high, step), step];
  const texts = ticks.map(valueTickWriter(table, spec, "y", ticks));
  return {
    ...rule,
    spacingPx: Math.max(rule.spacingPx, widestLineWidth(texts, fontSize) + NUMERIC_TICK_GAP_PX),
  };
}

/** Interest rates and the like need steps within a percent. */
const hasWholePercents = ([low, high]: ValueDomain) => high - low >= 0.03;

/** Two steps are needed where the range crosses 0, one elsewhere. */
function hasRoomForTicks([low, high]: ValueDomain, { lengthPx, spacingPx }: TickRule): boolean {
  // With a spacing of 15.6 px, a range from -5 to 5 needs 31.2 px and one from 0 to 5 needs 15.6
  // px. An empty range never has room.
  const stepCount = low < 0 && high > 0 ? 2 : 1;
  return high > low && lengthPx >= spacingPx * stepCount;
}

/** The smallest step that keeps ticks apart. */
function pixelStep(span: number, rule: TickRule): number {
  const wholeSteps = rule.wholeNumbers && !rule.hasPoints;
  return pixelNiceStep(span, rule.lengthPx, rule.spacingPx, wholeSteps, rule.displayScale);
}

/** Widens a range to whole steps. */
function niceDomain(range: ValueDomain, spec: ChartSpec, rule: TickRule, hasHeadroom: boolean): ValueDomain {
  const [low, high] = range;
  // Parts cut out by axis breaks take no ticks, so they don't count towards the limit on stored
  // steps: 0 to 1000 with a break from 200 to 900 has a span of 300.
  const span = spanOf(unbrokenRanges(spec, range));
  const step = storedTickStep(spec.axes?.y, span);
  // A set step wins over a set count, and both win over the spacing in pixels. primaryTicks keeps
  // the same order, or the ends of the axis would miss its ticks.
  if (step) return snapDomainToStep(low, high, step);
  const count = storedTickCount(spec.axes?.y);
  if (count) return niceDomainForCount(range, { ...rule, count, hasHeadroom, span });
  if (!hasRoomForTicks(range, rule)) return range;

  // Each round takes its step from the last result but snaps the original range, so the widening
  // doesn't add up. If 0 to 98 gets a step of 10, it becomes 0 to 100; if that still takes 10, the
  // second round changes nothing and ends the loop. Three rounds are the limit in case it doesn't
  // settle.
  let nice = range;
  for (let round = 0; round < 3; round++) {
    // A wider range has fewer pixels per unit, and may need a larger step.
    const wider = snapDomainToStep(low, high, pixelStep(nice[1] - nice[0], rule));
    if (wider[0] === nice[0] && wider[1] === nice[1]) break;
    nice = wider;
  }
  return nice;
}

function primaryTicks(domain: ValueDomain, spec: ChartSpec, rule: TickRule): number[] {
  const shown = unbrokenRanges(spec, domain);
  const span = spanOf(shown);
  const count = storedTickCount(spec.axes?.y);
  const step =
    storedTickStep(spec.axes?.y, span) ??
    (count
      ? niceStep(span / count, rule.wholeNumbers, rule.displayScale)
      : hasRoomForTicks(domain, rule) && span > 0 && pixelStep(span, rule));
  // Each unbroken part gets its own multiples of the step, and none fall into a break. The set
  // below removes a tick that two touching parts share.
  const ticks = step ? shown.flatMap(([low, high]) => stepMultiples(low, high, step) ?? []) : [];
  const [low, high] = domain;
  // An axis has at least one tick: 0 if the domain crosses it, otherwise the low end.
  return orLowEnd([...new Set(ticks)], low < 0 && high > 0 ? 0 : low);
}

function orLowEnd(ticks: number[], low: number): number[] {
  return ticks.length > 0 ? ticks : [low];
}

/** The parts of a range that axis breaks leave, from low to high. */
function unbrokenRanges(spec: ChartSpec, [low, high]: ValueDomain): ValueDomain[] {
  // The ends of a break may be given in either order. The sweep below relies on low before high
  // and on breaks sorted by their start.
  const breaks = axisBreaksWithin(spec, "y", [low, high])
    .map(({ from, to }) => [Math.min(from, to), Math.max(from, to)])
    .sort(([a], [b]) => a - b);
  const ranges: ValueDomain[] = [];
  let start = low;
  for (const [from, to] of breaks) {
    if (to <= start) continue;
    // A break that overlaps the one before adds no part and only moves the start on: 0 to 100 with
    // breaks 20 to 40 and 30 to 60 leaves 0 to 20 and 60 to 100.
    if (from >= start) ranges.push([start, from]);
    start = to;
  }
  // A break that reaches exactly to the top leaves a part of one point, so the high end can still
  // have a tick.
  if (start <= high) ranges.push([start, high]);
  return ranges;
}

const spanOf = (ranges: readonly ValueDomain[]) => ranges.reduce((sum, [low, high]) => sum + high - low, 0);
