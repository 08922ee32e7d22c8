import { maxBy } from "../../base/lists";
import type { ChartSpec, Table } from "../../kernel/model/chartModel";
import { axisBreaksOn } from "../../kernel/values/axisBreakValues";
import { axisValueStops } from "../../kernel/values/axisStops";

/** Share of a stretch between two figures that a break leaves free beside each. */
const MARGIN = 0.1;

/**
 * A bar can't end inside an axis break: where a new figure does, the break keeps the widest stretch that is free.
 * Changes the spec in place.
 */
export function followAxisBreaks(spec: ChartSpec, previous: Table, table: Table): void {
  const [before, now] = [previous, table].map((each) => axisValueStops(spec, each) ?? []);
  for (const axisBreak of axisBreaksOn(spec)) {
    const [from, to] = [axisBreak.from, axisBreak.to].sort((a, b) => a - b);
    const inside = (stops: readonly number[]) => stops.filter((stop) => stop > from && stop < to);
    const figures = inside(now);
    if (figures.length === 0 || inside(before).length > 0) continue;
    const ends = [from, ...figures.sort((a, b) => a - b), to];
    const start = maxBy(ends.slice(1).keys(), (i) => ends[i + 1] - ends[i]) ?? 0;
    const margin = MARGIN * (ends[start + 1] - ends[start]);
    axisBreak.from = start === 0 ? from : ends[start] + margin;
    axisBreak.to = start === ends.length - 2 ? to : ends[start + 1] - margin;
  }
}
