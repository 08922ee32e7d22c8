/*
 * Translates page colours into CSS text for the deck. Literal channels become hex, theme names
 * resolve to the deck theme's own colours, and fillColor adds transparency to what cssColor found.
 * Undefined means no colour, which leaves the default to the caller.
 */
import { clamp01 } from "../../base/clamp";
import { parseColor } from "../../base/color";
import type { Theme } from "../../deck/model/schemas";
import { roundTo } from "../../kernel/model/numberFormat";
import type { PageColor, PageFill } from "./pageModel";

const THEME_COLORS: Partial<Record<string, "text" | "background" | "muted" | "rule">> = {
  DARK1: "text",
  TEXT1: "text",
  LIGHT1: "background",
  BACKGROUND1: "background",
  DARK2: "muted",
  TEXT2: "muted",
  LIGHT2: "rule",
  BACKGROUND2: "rule",
};
/**
 * Rounding noise just below 1 still counts as opaque and keeps the plain hex form.
 */
const OPAQUE_FROM = 0.999;

export function isNoFill(fill: PageFill | null | undefined): boolean {
  return fill?.propertyState === "NOT_RENDERED";
}

/** Returns undefined for a fill that is absent, switched off or without a colour. */
export function fillColor(fill: PageFill | null | undefined, theme: Theme): string | undefined {
  if (!fill?.solidFill || isNoFill(fill)) return undefined;
  const { color, alpha } = fill.solidFill;
  const opaque = cssColor(color, theme);
  const channels = opaque && alpha < OPAQUE_FROM ? parseColor(opaque) : null;
  if (!channels) return opaque;
  return `rgba(${channels.red},${channels.green},${channels.blue},${roundTo(alpha, 3)})`;
}

export function cssColor(color: PageColor | null | undefined, { colors }: Theme): string | undefined {
  if (color?.rgbColor) {
    const { red, green, blue } = color.rgbColor;
    return `#${[red, green, blue].map(hexChannel).join("")}`;
  }
  if (!color?.themeColor) return undefined;
  const role = THEME_COLORS[color.themeColor];
  if (role) return colors[role];
  // ACCENT3 gives series[2]. ACCENT1 and unknown names don't match, so the index is NaN and the
  // theme's accent is used.
  const [, accentNumber] = /^ACCENT([2-9])$/.exec(color.themeColor) ?? [];
  return colors.series[Number(accentNumber) - 1] ?? colors.accent;
}

function hexChannel(share: number): string {
  // A share of 0.02 gives 5, padded to "05"; shares outside 0 to 1 are clamped first.
  return Math.round(clamp01(share) * 255)
    .toString(16)
    .padStart(2, "0");
}
