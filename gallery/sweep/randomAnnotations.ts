/*
 * Adds random annotations to a spec in place and returns a description, or undefined where the
 * chart takes none. Candidates are functions, so only the chosen ones draw random numbers and get
 * their defaults. addAnnotations replaces the list while addAxisBreak appends to it, so the break
 * has to come second.
 */
import { withAnnotationDefaults } from "../../src/kernel/factory/annotationDefaults";
import {
  type Anchor,
  type Annotation,
  type ChartSpec,
  type Table,
  takesAnnotations,
} from "../../src/kernel/model/chartModel";
import type { Random } from "./random";

/** Arrows, lines and connectors as users put them on a chart, up to four at once. */
export function addAnnotations(spec: ChartSpec, random: Random, table: Table): string | undefined {
  if (!takesAnnotations(spec)) return undefined;
  const isOfPoints = spec.type === "scatter" || spec.type === "bubble";
  const kinds = isOfPoints ? pointKinds(random, table) : columnKinds(spec, random, table);
  // Charts of points offer just two kinds, so a count of 3 or 4 gives both.
  const count = random.pick([1, 1, 2, 2, 3, 4]);
  spec.annotations = random.some(kinds, count).map((make) => withAnnotationDefaults(make(), spec));
  return spec.annotations.map(({ type }) => type).join(", ");
}

function columnKinds(
  { type }: ChartSpec,
  random: Random,
  { categories, series, values }: Table,
): (() => Annotation)[] {
  const last = categories.length - 1;
  const ends = (): { from: Anchor; to: Anchor } => {
    // The start stops one short of the last category to leave room for a later end. This needs at
    // least two categories.
    const from = random.whole(0, last - 1);
    const to = random.whole(from + 1, last);
    const ofSeries = random.chance(0.3) ? { seriesId: random.pick(series).id } : {};
    return { from: { categoryIndex: from, ...ofSeries }, to: { categoryIndex: to, ...ofSeries } };
  };
  // The reference line of a 100 % chart is measured against 100 rather than the cells, which puts
  // a fixed one at 50 or 120.
  return [
    () => ({ type: "delta", mode: random.pick(["pct", "abs"]), ...ends() }),
    () => ({ type: "delta", mode: "pct", ...ends() }),
    () => ({ type: "cagr", ...ends() }),
    () => ({ type: "level", ...ends() }),
    () => ({ type: "connector", ...ends() }),
    () => referenceLine(random, type === "stackedBar100" ? [[100]] : values),
  ];
}

function pointKinds(random: Random, { series, values }: Table): (() => Annotation)[] {
  return [
    () => referenceLine(random, values),
    () => ({ type: "trendline", seriesId: series[0].id, equation: true, rSquared: random.chance(0.5) }),
  ];
}

function referenceLine(random: Random, values: Table["values"]): Annotation {
  if (random.chance(0.5)) return { type: "refLine", y: 0, source: random.pick(["mean", "median"]) };
  const most = Math.max(...values.flat().map(Number).filter(Number.isFinite));
  // Two digits give a value that a user might type: half of 1,234 is 617 and becomes 620. The
  // factor 1.2 puts the line above all data.
  return { type: "refLine", y: Number((most * random.pick([0.5, 1.2])).toPrecision(2)) };
}

/** Cuts out the middle of the axis, as users do where one bar is far longer than the others. */
export function addAxisBreak(spec: ChartSpec, _: Random, { values }: Table): string | undefined {
  if (!takesAnnotations(spec) || spec.type === "stackedBar100") return undefined;
  const most = Math.max(...values.flat().map(Number).filter(Number.isFinite));
  // Also stops where no cell is a number, as the maximum is then -Infinity.
  if (!(most > 0)) return undefined;
  // A maximum of 1,234 gives a break from 370 to 740.
  const [from, to] = [0.3, 0.6].map((share) => Number((most * share).toPrecision(2)));
  spec.annotations = [...(spec.annotations ?? []), { type: "axisBreak", from, to }];
  return `${from} to ${to}`;
}
