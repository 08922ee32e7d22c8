// What users add to a chart, and how to find where it is afterwards.
import type { ChartModel, PointSpec } from "../../src/kernel/model/chartModel";

export type What = "arrow" | "own colour" | "own unit" | keyof typeof POINTS;

/** Stands at a row, most of them in the column `to`. An arrow begins at the column `from`. */
export interface Addition {
  what: What;
  row: string;
  from?: string;
  to?: string;
  /** Of labels: such as "€#m", for figures divided by 10 to this power. */
  unit?: string;
  power?: number;
}

const RED = "#e11d48";
const POINTS = {
  "red bar": { added: { fill: RED }, isSo: ({ fill }: PointSpec) => fill === RED },
  "own words": { added: { label: { text: "Strike" } }, isSo: ({ label }: PointSpec) => label?.text },
  "moved label": {
    added: { label: { offset: { dxPx: 24, dyPx: -18 } } },
    isSo: ({ label }: PointSpec) => label?.offset,
  },
};

export function withAdditions(chart: ChartModel, additions: readonly Addition[]): ChartModel {
  const { table, spec } = structuredClone(chart);
  for (const { what, row, from, to, unit = "#", power } of additions) {
    const { id } = table.series.find(({ name }) => name === row)!;
    const end = (name = "") => ({
      categoryIndex: table.categories.indexOf(name),
      ...(spec.type !== "stackedBar" && { seriesId: id }),
    });
    if (what === "arrow") spec.annotations = [{ type: "cagr", from: end(from), to: end(to) }];
    else if (what === "own colour")
      spec.series = { ...spec.series, [id]: { ...spec.series?.[id], color: RED } };
    else if (what === "own unit") {
      const [prefix, suffix] = unit.split("#");
      spec.formats = { ...spec.formats, value: { magnitude: power, prefix, suffix, decimals: 1 } };
    } else {
      const key = `${id}:${end(to).categoryIndex}` as const;
      spec.points = { ...spec.points, [key]: { ...spec.points?.[key], ...POINTS[what].added } };
    }
  }
  return { table, spec };
}

/** Lines such as "red bar: North, 2025". */
export function additionLines({ table, spec }: ChartModel, whats: readonly What[]): string[] {
  const places = (what: What): string[] => {
    if (what === "own unit") return [];
    if (what === "own colour")
      return table.series.filter(({ id }) => spec.series?.[id]?.color === RED).map(({ name }) => name);
    if (what === "arrow")
      return (spec.annotations ?? []).flatMap((each) =>
        each.type === "cagr"
          ? [[each.from, each.to].map((end) => table.categories[end.categoryIndex]).join(" to ")]
          : [],
      );
    return Object.entries(spec.points ?? {}).flatMap(([key, point]) => {
      const [id, column] = key.split(/:(?=\d+$)/);
      const name = table.series.find((series) => series.id === id)?.name;
      return POINTS[what].isSo(point) ? [`${name}, ${table.categories[Number(column)]}`] : [];
    });
  };
  return whats.flatMap((what) => places(what).map((place) => `${what}: ${place}`));
}
