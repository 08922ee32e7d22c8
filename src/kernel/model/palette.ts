import { mixColor, readableTextColor } from "../../base/color";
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
  const color = paletteColor(palette, defaultSeriesSlot(spec, seriesIndex));
  const isShared = chartTypeTraits(spec.type).seriesAccent !== undefined;
  return isShared
    ? color
    : colorInRound(color, Math.floor(seriesIndex / (palette.length || DEFAULT_PALETTE.length)));
}

/** Series beyond the last colour of a palette take its colours again, each time nearer to the ink that reads on them. */
export const colorInRound = (color: string, round: number) =>
  round === 0 ? color : mixColor(color, readableTextColor(color), 1 - 0.65 ** round);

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
  return defaultSeriesColor(spec, palette, index);
}
