import type { PlaceholderElement, SeriesLook } from "../deck/model/schemas";
import {
  type ChartSpec,
  type ColorValue,
  FILL_PATTERN_KINDS,
  type PointSpec,
  pointKey,
  type Table,
} from "../kernel/model/chartModel";
import { patchPointSpec, patchSeriesSpec, withoutUnset } from "../kernel/model/specOverrides";
import type { ChartInput } from "./chartInputTypes";
import { moveAnchors, newPositions } from "./inputAnchors";

// Agents build charts anew instead of recolouring them. What the sketch of a chart, or the chart that stood
// there before, already looked like is carried over by the names of its series.

/** The looks of single points in the sketch of a chart. */
export type PointLooks = NonNullable<PlaceholderElement["chartItems"]>;

/** The look of a series, whose fill may be a slot of the palette. */
export type SeriesPaint = Omit<SeriesLook, "fill"> & { fill?: ColorValue };

/** Names that differ only in case, blanks and punctuation are the same. */
export function foldName(text: string): string {
  return text.toLowerCase().replace(/[^\p{L}\p{N}]+/gu, "");
}

/** Reads the order of a stack's series, from top to bottom, from the notes of a sketch. */
export function seriesOrderFromNotes(notes: readonly string[] | undefined): string[] | undefined {
  for (const note of notes ?? []) {
    const [, direction, names] = /^\d+ series (top to bottom|bottom to top): (.*)$/.exec(note) ?? [];
    if (names === undefined) continue;
    const series = names.split(", ");
    return direction === "top to bottom" ? series : series.reverse();
  }
  return undefined;
}

/** Puts the series of a stack into the order, lines last. An order that lacks one of them changes nothing. */
export function orderStackSeries(input: ChartInput, order: readonly string[] | undefined): ChartInput {
  if (!order || (input.chart_type !== "stackedBar" && input.chart_type !== "stackedBar100")) return input;
  const { table, line_series: lines = [], annotations } = input;
  const position = new Map(order.map((name, i) => [foldName(name), i]));
  const places = table.series.map(({ name }) => position.get(foldName(name)));
  if (places.length < 2 || places.includes(undefined) || new Set(places).size < places.length) return input;

  const rank = (row: number) =>
    (lines.includes(table.series[row].name) ? order.length : 0) + (places[row] ?? 0);
  const rows = table.series.map((_, row) => row).sort((a, b) => rank(a) - rank(b));
  if (rows.every((row, i) => row === i)) return input;
  const positionOf = newPositions(rows);
  const ordered = {
    ...table,
    series: rows.map((row) => table.series[row]),
    values: rows.map((row) => table.values[row]),
  };
  if (!annotations) return { ...input, table: ordered };
  const moved = moveAnchors(annotations, (anchor) =>
    anchor.series_index === undefined ? anchor : { ...anchor, series_index: positionOf(anchor.series_index) },
  );
  return { ...input, table: ordered, annotations: moved };
}

/** Changes the spec in place. Series that `colors` names keep what the sender of the chart chose. */
export function applySeriesLooks(
  spec: ChartSpec,
  table: Table,
  looks: readonly SeriesPaint[] | undefined,
  colors: Readonly<Record<string, string>> | undefined,
): void {
  if (!looks?.length) return;
  const byName = new Map(looks.map((look) => [foldName(look.name), look]));
  const chosen = new Set(Object.keys(colors ?? {}).map(foldName));
  const isByPlace =
    looks.length === table.series.length && !table.series.some(({ name }) => byName.has(foldName(name)));
  table.series.forEach(({ id, name }, i) => {
    const look = isByPlace ? looks[i] : byName.get(foldName(name));
    if (!look || chosen.has(foldName(name))) return;
    const { fill, ...others } = paintOf(look);
    patchSeriesSpec(spec, id, withoutUnset({ color: fill, ...others }));
  });
}

/** Changes the spec in place. `looks` are the series of the same sketch. */
export function applyPointLooks(
  spec: ChartSpec,
  table: Table,
  looks: readonly SeriesLook[] | undefined,
  points: PointLooks | undefined,
): void {
  if (!points?.items.length) return;
  const names = table.series.map(({ name }) => foldName(name));
  const sketched = (looks ?? []).map(({ name }) => foldName(name));
  const isByPlace = sketched.length === names.length && !names.some((name) => sketched.includes(name));
  const categories = table.categories.map(foldName);
  const hasSameCount = points.categories.length === categories.length;
  for (const item of points.items) {
    const series = table.series[(isByPlace ? sketched : names).indexOf(foldName(item.name))];
    const label = points.categories[item.category];
    const named = label === undefined ? -1 : categories.lastIndexOf(foldName(label));
    const category = named < 0 && hasSameCount ? item.category : named;
    if (!series || !(category in categories)) continue;
    patchPointSpec(spec, pointKey(series.id, category), paintOf(item));
  }
}

/** The fill, outline and pattern of a mark. Patterns that charts don't have are left out. */
function paintOf({ fill, outline, pattern }: SeriesPaint): Pick<PointSpec, "fill" | "outline" | "pattern"> {
  return withoutUnset({
    fill,
    outline: outline && { ...outline },
    pattern: FILL_PATTERN_KINDS.find((kind) => kind === pattern),
  });
}
