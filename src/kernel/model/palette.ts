import { cellNumber } from "./cells";
import {
  type AccentRef,
  type ChartSpec,
  type ColorValue,
  chartTypeTraits,
  seriesColorValue,
  type Table,
} from "./chartModel";

/** Colours by slot; slot 1 is the first. */
export type Palette = readonly string[];

/** Used where the host gives the chart no colours. */
export const DEFAULT_PALETTE: Palette = [
  "#BFDBFE",
  "#60A5FA",
  "#2563EB",
  "#1E3A8A",
  "#DBEAFE",
  "#3B82F6",
  "#93C5FD",
  "#1D4ED8",
  "#172554",
  "#1E40AF",
];

export function isAccentRef(value: unknown): value is AccentRef {
  if (typeof value !== "object" || value === null || !("accent" in value)) return false;
  return Number.isInteger(value.accent) && Number(value.accent) > 0;
}

/** Slots wrap around: the first colour follows the last. */
export function paletteColor(palette: Palette, slot: number): string {
  const colors = palette.length > 0 ? palette : DEFAULT_PALETTE;
  return colors[(slot - 1) % colors.length];
}

export function resolveColor(value: ColorValue | null | undefined, palette: Palette): string | undefined {
  if (isAccentRef(value)) return paletteColor(palette, value.accent);
  return typeof value === "string" && value !== "" ? value : undefined;
}

export function defaultSeriesSlot(spec: ChartSpec, seriesIndex: number): number {
  const { seriesAccent, firstSlot } = chartTypeTraits(spec.type);
  return seriesAccent ?? firstSlot + seriesIndex;
}

export function defaultSeriesColor(spec: ChartSpec, palette: Palette, seriesIndex: number): string {
  return paletteColor(palette, defaultSeriesSlot(spec, seriesIndex));
}

export function seriesColor(
  spec: ChartSpec,
  table: Table,
  seriesId: string,
  palette: Palette,
): string | undefined {
  const own = resolveColor(seriesColorValue(spec, seriesId), palette);
  if (own) return own;
  const index = table.series.findIndex((series) => series.id === seriesId);
  if (index < 0) return undefined;
  return spec.type === "donut"
    ? sliceColors(spec, table, palette)[index]
    : defaultSeriesColor(spec, palette, index);
}

/** Slices that touch differ in colour, the last and the first included, unless the user has chosen otherwise. */
function sliceColors(spec: ChartSpec, { series, values }: Table, palette: Palette): string[] {
  const own = series.map(({ id }) => resolveColor(seriesColorValue(spec, id), palette));
  const colors = own.map((color, slice) => color ?? defaultSeriesColor(spec, palette, slice));
  // Slices of 0 can't be seen, and those beside them touch.
  const shown = colors.flatMap((_, slice) => (cellNumber(values[slice]?.[0]) === 0 ? [] : [slice]));
  if (shown.length < 2) return colors;
  // From the last slice on, as it is the one that meets a colour again.
  for (let place = shown.length - 1; place >= 0; place--) {
    const slice = shown[place];
    const neighbours = [shown.at(place - 1), shown[(place + 1) % shown.length]].map((i = 0) => colors[i]);
    if (own[slice] || !neighbours.includes(colors[slice])) continue;
    const others = DEFAULT_PALETTE.map((_, step) => defaultSeriesColor(spec, palette, slice + step));
    colors[slice] = others.find((color) => !neighbours.includes(color)) ?? colors[slice];
  }
  return colors;
}
