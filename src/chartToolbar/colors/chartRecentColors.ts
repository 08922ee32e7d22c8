import type { ChartSpec } from "../../kernel/model/chartModel";
import { editorAccentColors, PRESET_COLORS } from "./colorOptions";

const MAX_RECENT_COLORS = 8;

/** Changes the spec in place: remembers a picked colour with the chart, unless the menus offer it anyway. */
export function rememberChartColor(
  spec: ChartSpec,
  text: string,
  accents: readonly string[] = editorAccentColors(),
): void {
  const color = text.trim().toUpperCase();
  const isOther = (known: string) => known.toUpperCase() !== color;
  if (!/^#(?:[\dA-F]{3}|[\dA-F]{6}|[\dA-F]{8})$/.test(color)) return;
  if (![...accents, ...PRESET_COLORS.map((preset) => preset.color)].every(isOther)) return;
  spec.recentColors = [color, ...(spec.recentColors ?? []).filter(isOther)].slice(0, MAX_RECENT_COLORS);
}
