import { mixColor, parseColor, rgbOf } from "../../base/color";
import { rgbLuma } from "../../base/colorMeasures";
import { isHexColor } from "../themeOps";

/** Whether a colour draws nothing. */
export function isNoFill(color: string | undefined): boolean {
  return !color || color === "transparent" || color === "none";
}

/** 0 (black) to 1 (white); what is no "#rrggbb" counts as white. */
export function luma(color: string): number {
  const rgb = isHexColor(color.trim()) ? rgbOf(color) : undefined;
  return rgb ? rgbLuma(rgb) : 1;
}

/** Dark enough to carry white icons. */
export function isDark(color: string): boolean {
  return luma(color) < 0.55;
}

/** The colour the share `amount` of the way toward another one. It stays when either can't be read or draws nothing. */
export function faded(color: string, toward: string, amount: number): string {
  if (isNoFill(color) || !parseColor(color) || !parseColor(toward)) return color;
  return mixColor(color, toward, amount).toLowerCase();
}
