import {
  type ChartSpec,
  type ChartType,
  type Figures,
  type FiguresByOwner,
  type FormatValue,
  pointKeySeriesId,
} from "../../kernel/model/chartModel";
import { isPercentFormat } from "../../kernel/model/numberFormat";
import { isSecondaryLineSeries } from "../../kernel/model/seriesSettings";
import { axisBreaksOn } from "../../kernel/values/axisBreakValues";

/** Percents, thousands, millions and billions as powers of ten. */
const NOTATIONS = [2, 3, 6, 9];

/** How far, as a decimal logarithm, a figure may be from its old one, as it may be rounded or updated. */
const SAME_FIGURE = 0.1;

const TYPES: readonly ChartType[] = ["stackedBar", "clusteredBar", "line", "waterfall", "scatter", "bubble"];

/** Their axes count in shares, and so do labels in percent. */
const TYPES_OF_SHARES: readonly ChartType[] = ["stackedBar100", "mekko", "donut"];

/**
 * Reference lines, axis breaks and the ends of value axes are numbers of their own. Where the figures come in another
 * notation (92% as 92, thousands in full), these numbers change with them. Changes the spec in place, and returns the
 * former figures in the new notation.
 */
export function followNotation(spec: ChartSpec, before: FiguresByOwner, now: FiguresByOwner): FiguresByOwner {
  if (!TYPES.includes(spec.type)) return before;
  const scaled = { ...before };
  for (const name of ["y", "y2"] as const) {
    const factor = notationFactor(before[name], now[name]);
    const times = (value: number) => Number((value * factor).toPrecision(12));
    const [axis, figures] = [spec.axes?.[name], before[name]];
    if (factor === 1 || !figures) continue;
    if (figures.range)
      scaled[name] = { ...figures, range: [times(figures.range[0]), times(figures.range[1])] };
    if (axis?.min !== undefined) axis.min = times(axis.min);
    if (axis?.max !== undefined) axis.max = times(axis.max);
    if (axis?.ticks?.step) axis.ticks.step = times(axis.ticks.step);
    if (name === "y2") continue;
    for (const each of spec.annotations ?? []) if (each.type === "refLine") each.y = times(each.y);
    for (const each of axisBreaksOn(spec)) {
      each.from = times(each.from);
      each.to = times(each.to);
    }
  }
  return scaled;
}

/** Labels have a format, and the chart has one for values and one for totals. */
type FormattedPart = Partial<Record<"format" | "value" | "total", FormatValue>>;

/**
 * The formats that follow the figures, with the axis or series that they print, as in `figuresOf`. In charts of shares,
 * labels in percent never change.
 */
export function followingFormats(spec: ChartSpec) {
  const { axes = {}, formats, labels = {}, series = {}, points = {} } = spec;
  const isOnSecond = (id: string) => isSecondaryLineSeries(spec, id);
  // Beside a second axis, the values of lines are its figures.
  const ofLines = Object.keys(series).some(isOnSecond) ? "y2" : "y";
  const ofAll = [
    axes.y?.labels,
    formats,
    labels.segments,
    labels.totals,
    ...Object.values(labels.items ?? {}),
  ];
  const parts: (readonly [owner: string, part: FormattedPart | undefined])[] = [
    ...ofAll.map((part) => ["y", part] as const),
    ["y2", axes.y2?.labels],
    [ofLines, labels.points],
    ...Object.entries(series).map(([id, { values }]) => [`series ${id}`, values] as const),
    ...Object.entries(points).map(([key, { label }]) => [`series ${pointKeySeriesId(key)}`, label] as const),
  ];
  const showsShares = TYPES_OF_SHARES.includes(spec.type);
  return parts.flatMap(([owner, part]) =>
    (["format", "value", "total"] as const).flatMap((name) => {
      const format = part?.[name];
      const isShare = showsShares && name === "format" && isPercentFormat(format);
      return !part || !format || isShare ? [] : { owner, part, name, format };
    }),
  );
}

/** What figures are multiplied by in their new notation; 1 for other figures. */
export function notationFactor(before: Figures | undefined, now: Figures | undefined): number {
  if (!before || !now) return 1;
  const changes = [now.typical / before.typical, now.largest / before.largest].map(Math.log10);
  const power = Math.round(changes[0]);
  const areSame = changes.every((change) => Math.abs(change - power) < SAME_FIGURE);
  return areSame && NOTATIONS.includes(Math.abs(power)) ? 10 ** power : 1;
}
