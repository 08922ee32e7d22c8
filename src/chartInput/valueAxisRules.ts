import { withAlpha } from "../base/color";
import type { ChartStyleRules } from "../deck/style/chartRules";
import type { AxisSpec, ChartSpec } from "../kernel/model/chartModel";
import { niceStep } from "../kernel/values/ticks";
import { isPlainHex, isStyledType } from "./chartStyleRules";

/** Changes the spec in place. Everything but the visibility stays, for when the axis is shown again. */
export function hideAxis(spec: ChartSpec, name: "y" | "y2"): void {
  const axis = spec.axes?.[name];
  const visible = false;
  const hidden: AxisSpec = {
    ...axis,
    line: { ...axis?.line, visible },
    ticks: { ...axis?.ticks, visible },
    grid: { ...axis?.grid, visible },
    labels: { ...axis?.labels, visible },
  };
  spec.axes = { ...spec.axes, [name]: hidden };
}

/** Changes the spec in place: an axis of values that lie close together begins near them, not at zero. */
export function fitValueAxis(spec: ChartSpec, values: readonly number[], pattern: string): void {
  if (values.length === 0) return;
  const low = values.reduce((least, value) => Math.min(least, value));
  const high = values.reduce((most, value) => Math.max(most, value));
  if (low <= 0 || high - low >= 0.5 * high) return;
  const start = Math.max(0, low - 0.25 * (high - low));
  const step = readableStep((high - start) / 4, pattern);
  if (!(step > 0)) return;
  const min = Math.floor(start / step) * step;
  const max = Math.ceil(high / step) * step;
  const ticks = { ...spec.axes?.y?.ticks, count: Math.round((max - min) / step) };
  spec.axes = { ...spec.axes, y: { ...spec.axes?.y, min: exact(min), max: exact(max), ticks } };
}

/** A step whose ticks look different under the pattern. */
function readableStep(raw: number, pattern: string): number {
  const decimals = /\.(0+)/.exec(pattern)?.[1].length ?? 0;
  return niceStep(raw, true, 10 ** decimals);
}

/** 3 × 0.1 would otherwise be stored as 0.30000000000000004. */
function exact(value: number): number {
  return Number(value.toPrecision(12));
}

/** Changes the spec in place. Lines without an axis to read them by are left out. */
export function applyGridlines(spec: ChartSpec, { gridlines, valueAxis, axis }: ChartStyleRules): void {
  const { x, y, y2 } = spec.axes ?? {};
  if (gridlines === undefined || (gridlines && isStyledType(spec.type, "hiddenAxis") && !valueAxis)) return;
  const hidden = <T extends AxisSpec>(spec: T) => ({ ...spec, grid: { ...spec.grid, visible: false } });
  const color = axis && isPlainHex(axis) ? withAlpha(axis, 0.18) : "rgba(0,0,0,0.18)";
  const shown = { visible: true, style: { color, width: 1 } };
  spec.axes = {
    ...spec.axes,
    ...(x && { x: hidden(x) }),
    ...(y && { y: gridlines ? { ...y, grid: { ...y.grid, ...shown } } : hidden(y) }),
    ...(y2 && { y2: hidden(y2) }),
  };
}
