// Charts are designed in dark inks on white paper. On a dark ground their texts and lines turn light.

import { contrastRatio, mixColor, parseColor, readableTextColor, withAlpha } from "../base/color";
import { PICKED_BLACK } from "../kernel/model/styles";

/** The ground of a chart whose host names none. */
export const PAPER = "#FFFFFF";
const LIGHT_INK = "#FFFFFF";
/** Colour of lines and borders that are switched on, and of the rules of Gantt charts. No swatch has it. */
export const LINE_INK = "#111827";
/** Colour of axis lines and grid lines without one of their own. */
export const AXIS_COLOR = "#333";
export const GRID_COLOR = "#e5e7eb";

/** Colour of the first column and the totals of a bridge unless a style has one. No swatch has it. */
export const BRIDGE_TOTAL = "#334155";

export const isDarkGround = (ground: string) => readableTextColor(ground) === "#fff";

/** A text or line colour of the design, as it is drawn on this ground. */
export function inkOn(ground: string, designed: string): string {
  const rgba = parseColor(designed);
  if (!rgba || !isDarkGround(ground)) return designed;
  if (rgba.alpha < 1) return withAlpha(LIGHT_INK, rgba.alpha);
  return mixColor(ground, LIGHT_INK, 1 - (rgba.red + rgba.green + rgba.blue) / (3 * 255));
}

/** The colour of a mark's border. Only one that nobody chose follows the ground. */
export function borderInk(ground: string, stored: string): string {
  return stored === LINE_INK ? inkOn(ground, stored) : stored;
}

/** The same for its fill. */
export const fillInk = <Fill>(ground: string, stored: Fill) =>
  stored === BRIDGE_TOTAL ? inkOn(ground, BRIDGE_TOTAL) : stored;

/** A stored colour with less contrast was chosen for a ground of the other kind. */
const LEAST_CONTRAST = { text: { onDark: 2, onLight: 1.3 }, line: { onDark: 1.15, onLight: 1 } };

/** The stored colour of a text or line. One that is a default, or can't be seen here, becomes the designed ink. */
export function readableInk(
  kind: keyof typeof LEAST_CONTRAST,
  ground: string,
  stored: string | undefined,
  designed: string,
): string {
  if (stored === PICKED_BLACK) return stored;
  if (stored && (stored === designed || isDefaultInk(stored))) return inkOn(ground, stored);
  const least = LEAST_CONTRAST[kind][isDarkGround(ground) ? "onDark" : "onLight"];
  return stored && contrastOn(ground, stored) >= least ? stored : inkOn(ground, designed);
}

/** The contrast of a colour, translucent ones included, with what it lies on. */
function contrastOn(ground: string, color: string): number {
  const rgba = parseColor(color);
  return rgba ? contrastRatio(mixColor(ground, withAlpha(color, 1), rgba.alpha), ground) : 1;
}

/** Colours that documents hold without anybody having chosen them. Other dark ones are the user's. */
const DEFAULT_INKS: ReadonlySet<string> = new Set([LINE_INK, AXIS_COLOR, "#000", "#222"].map(canonicalColor));

function isDefaultInk(color: string): boolean {
  return DEFAULT_INKS.has(canonicalColor(color));
}

function canonicalColor(color: string): string {
  const rgba = parseColor(color);
  return rgba ? `${rgba.red} ${rgba.green} ${rgba.blue}` : color;
}
