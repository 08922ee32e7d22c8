// Columns with lines over them: is each total read as the column's, and each value as the line's? `misreadings.ts` reads
// a drawn chart as people do.
import { DEFAULT_PALETTE } from "../src/kernel/model/palette";
import { openFittedChartHost } from "../src/slides/render/chartHost";
import { inventedChart } from "./linesOverColumns/inventedChart";
import { MINOR_FAULTS, misreadings, SERIOUS_FAULTS } from "./linesOverColumns/misreadings";
import type { Judge } from "./support/finding";

export const CASES = 1500;

export const judge: Judge = async (random) => {
  const { element, traits } = await inventedChart(random);
  const host = openFittedChartHost(element, { palette: DEFAULT_PALETTE, ground: "#ffffff" });
  try {
    const found = misreadings(element, host.chart);
    const { categories, series, values } = element.table;
    const rows = series.map(({ name }, row) => `${name} | ${values[row].join(" | ")}`);
    const about = [traits.join("; "), ` | ${categories.join(" | ")}`, ...rows].join("\n");
    const findingOf = (kind: string, faults: readonly string[]) => {
      const wrong = found.filter(({ fault }) => faults.includes(fault));
      return { kind, about, wrong: wrong.map(({ fault, detail }) => `${fault}: ${detail}`).join("\n") };
    };
    return [
      ...[...SERIOUS_FAULTS, ...MINOR_FAULTS].map((fault) => findingOf(`without ${fault}`, [fault])),
      ...traits.map((trait) => findingOf(trait, SERIOUS_FAULTS)),
    ];
  } finally {
    host.dispose();
  }
};
