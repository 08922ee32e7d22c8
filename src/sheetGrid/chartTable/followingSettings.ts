// Which settings are chosen for the figures of a chart, and follow when others come.
import {
  type AxisName,
  type ChartSpec,
  type ChartType,
  type FormatValue,
  isAnchoredAnnotation,
  pointKeySeriesId,
} from "../../kernel/model/chartModel";
import { isPercentFormat } from "../../kernel/model/numberFormat";
import { isSecondaryLineSeries } from "../../kernel/model/seriesSettings";
import type { TableMoves } from "../../kernel/values/tableMoves";
import { AXES } from "./figures";

export interface FollowingSetting<T> {
  /** Its place in the chart's spec. */
  path: string;
  /** The axis whose figures it follows. */
  axis: AxisName;
  value: T;
  set(value: T): void;
}

/** Ends and steps, reference lines and axis breaks are numbers of their own. */
export function followingNumbers({ axes, annotations = [] }: ChartSpec): FollowingSetting<number>[] {
  // Arrows come and go between the lines.
  const lines = annotations.filter((each) => !isAnchoredAnnotation(each));
  return [
    ...AXES.flatMap((name) => [
      ...settingsIn(axes?.[name], name, `axes.${name}`, "min", "max"),
      ...settingsIn(axes?.[name]?.ticks, name, `axes.${name}.ticks`, "step", "count"),
    ]),
    ...lines.flatMap((line, i) => {
      if (line.type === "refLine") return settingsIn(line, "y", `lines.${i}`, "y");
      return line.type === "axisBreak" ? settingsIn(line, line.axis ?? "y", `lines.${i}`, "from", "to") : [];
    }),
  ];
}

/** Their axes count in shares, and so do labels in percent. */
const TYPES_OF_SHARES: readonly ChartType[] = ["stackedBar100", "mekko", "donut"];

/** In charts of shares, labels in percent never change. */
export function followingFormats(spec: ChartSpec): FollowingSetting<FormatValue>[] {
  const { axes = {}, formats, labels = {}, series = {}, points = {} } = spec;
  const isOnSecond = (id: string) => isSecondaryLineSeries(spec, id);
  // Beside a second axis, the values of lines are its figures.
  const ofLines = Object.keys(series).some(isOnSecond) ? "y2" : "y";
  const ofLabels = [
    ...settingsIn(axes.y?.labels, "y", "axes.y.labels", "format"),
    ...settingsIn(axes.y2?.labels, "y2", "axes.y2.labels", "format"),
    ...settingsIn(labels.segments, "y", "labels.segments", "format"),
    ...settingsIn(labels.totals, "y", "labels.totals", "format"),
    ...settingsIn(labels.points, ofLines, "labels.points", "format"),
    ...Object.entries(labels.items ?? {}).flatMap(([key, label]) =>
      settingsIn(label, "y", `labels.items.${key}`, "format"),
    ),
    ...Object.entries(series).flatMap(([id, { values }]) =>
      settingsIn(values, isOnSecond(id) ? "y2" : "y", `series.${id}.values`, "format"),
    ),
    ...Object.entries(points).flatMap(([key, { label }]) =>
      settingsIn(label, isOnSecond(pointKeySeriesId(key)) ? "y2" : "y", `points.${key}.label`, "format"),
    ),
  ];
  const showsShares = TYPES_OF_SHARES.includes(spec.type);
  return [
    ...settingsIn(formats, "y", "formats", "value", "total"),
    ...ofLabels.filter(({ value }) => !showsShares || !isPercentFormat(value)),
  ];
}

/** Where the setting of a series or point is after a change of the table. */
export function movedPath(path: string, { series, point }: TableMoves): string {
  const [, list, key, rest] = path.match(/^(series|points)\.(.*)(\.\w+\.format)$/) ?? [];
  if (!list) return path;
  return `${list}.${list === "series" ? series(key) : point(key)}${rest}`;
}

function settingsIn<R extends object, K extends keyof R & string>(
  record: R | undefined,
  axis: AxisName,
  path: string,
  ...names: K[]
): FollowingSetting<NonNullable<R[K]>>[] {
  return names.flatMap((name) => {
    const value = record?.[name];
    if (!record || value == null) return [];
    const set = (next: NonNullable<R[K]>) => {
      record[name] = next;
    };
    return { path: `${path}.${name}`, axis, value, set };
  });
}
