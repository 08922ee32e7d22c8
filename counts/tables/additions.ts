// What users add to a chart, and how to find where it is afterwards.
import { withChange } from "../../src/base/withChange";
import { type Anchor, type ChartModel, type ChartSpec, pointKey } from "../../src/kernel/model/chartModel";
import type { Act } from "./tableCase";

const RED = "#e11d48";

/** What each addition to a row, or to its figure in the column `to`, changes in the chart's document. */
function changesFor(id: string, from: Anchor, to: Anchor) {
  const point = pointKey(id, to.categoryIndex);
  return {
    arrow: { annotations: [{ type: "cagr", from, to }] },
    "own colour": { series: { [id]: { color: RED } } },
    "red bar": { points: { [point]: { fill: RED } } },
    "own words": { points: { [point]: { label: { text: "Strike" } } } },
    "moved label": { points: { [point]: { label: { offset: { dxPx: 24, dyPx: -18 } } } } },
  } satisfies Record<string, Partial<ChartSpec>>;
}

export type What = keyof ReturnType<typeof changesFor>;

/** Such as "red bar: North, 2025". */
export function additionLine(what: What, row: string, to = "", from = ""): string {
  if (what === "own colour") return `${what}: ${row}`;
  return what === "arrow" ? `${what}: ${from} to ${to}` : `${what}: ${row}, ${to}`;
}

export function additionLines({ table: { series, categories }, spec }: ChartModel): string[] {
  const lines: string[] = [];
  for (const each of spec.annotations ?? []) {
    if (each.type !== "cagr") continue;
    const [from, to] = [each.from, each.to].map(({ categoryIndex }) => categories[categoryIndex]);
    lines.push(additionLine("arrow", "", to, from));
  }
  for (const { id, name } of series) {
    if (spec.series?.[id]?.color === RED) lines.push(additionLine("own colour", name));
    for (const [column, category] of categories.entries()) {
      const { fill, label } = spec.points?.[pointKey(id, column)] ?? {};
      if (fill === RED) lines.push(additionLine("red bar", name, category));
      if (label?.text) lines.push(additionLine("own words", name, category));
      if (label?.offset) lines.push(additionLine("moved label", name, category));
    }
  }
  return lines;
}

export const added = (what: What, row: string, to = "", from = ""): Act =>
  changed(`added ${additionLine(what, row, to, from)}`, ({ table, spec }) => {
    const { id } = table.series.find(({ name }) => name === row)!;
    const seriesId = spec.type === "stackedBar" ? undefined : id;
    const at = (name: string) => ({ seriesId, categoryIndex: table.categories.indexOf(name) });
    return withChange<Partial<ChartSpec>>(spec, {}, changesFor(id, at(from), at(to))[what]);
  });

/** Changes some settings of the chart, while its datasheet is closed. */
export const changed = (about: string, change: (chart: ChartModel) => Partial<ChartSpec>): Act => ({
  about,
  perform({ document, reopen }) {
    const { table, spec } = document.sheet;
    document.replace({ table, spec: { ...spec, ...change({ table, spec }) } });
    reopen();
  },
});
