// Columns with lines over them: is each total read as the column's, and each value as the line's?
import { DEFAULT_PALETTE } from "../src/kernel/model/palette";
import { openFittedChartHost } from "../src/slides/render/chartHost";
import { drawnChart } from "./linesOverColumns/drawnChart";
import { inventedChart } from "./linesOverColumns/inventedChart";
import { MINOR_FAULTS, SERIOUS_FAULTS } from "./linesOverColumns/misreadings";
import type { Judge } from "./support/finding";

export const CASES = 1500;

export const judge: Judge = async (random) => {
  const { element, traits } = await inventedChart(random);
  const host = openFittedChartHost(element, { palette: DEFAULT_PALETTE, ground: "#ffffff" });
  try {
    const drawn = drawnChart(element, host.chart);
    const { categories, series, values } = element.table;
    const rows = series.map(({ name }, row) => [name, ...values[row]].join(" | "));
    const about = [traits.join("; "), ["", ...categories].join(" | "), ...rows].join("\n");
    const findings = (faults: typeof SERIOUS_FAULTS) =>
      Object.entries(faults).map(([fault, find]) => {
        const places = find(drawn);
        return {
          kind: `without ${fault}`,
          about,
          wrong: places.length > 0 ? `${fault}: ${places.join(", ")}` : "",
        };
      });
    const serious = findings(SERIOUS_FAULTS);
    const wrong = serious.flatMap((finding) => finding.wrong || []).join("\n");
    return [...serious, ...findings(MINOR_FAULTS), ...traits.map((kind) => ({ kind, about, wrong }))];
  } finally {
    host.dispose();
  }
};
