import type { AxisSpec } from "../../kernel/model/chartModel";

/** More ticks than this can neither be drawn nor read; a mistyped setting must not hold up the page. */
const MAX_STORED_TICKS = 500;

/** The tick step set for an axis that shows `span` of its values, unless it gives far too many ticks. */
export function storedTickStep(axis: AxisSpec | undefined, span: number): number | undefined {
  const step = axis?.ticks?.step;
  return step && step > 0 && span / step <= MAX_STORED_TICKS ? step : undefined;
}

/** The number of ticks set for an axis. */
export function storedTickCount(axis: AxisSpec | undefined): number | undefined {
  const count = axis?.ticks?.count;
  return count && Math.min(Math.max(1, count), MAX_STORED_TICKS);
}
