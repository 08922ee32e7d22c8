/*
 * Sweeps the charts of seeds 0 to 199 and passes while at most two have faults. A failure lists
 * each faulty seed with its faults, ready to be looked up in the gallery.
 */
import { expect, test } from "vitest";
import { randomChart } from "./randomChart";
import { sweepChart } from "./sweepChart";

const CHART_COUNT = 200;
const MOST_FAULTY = 2;

/** `npm run gallery` shows each under `sweep?seed=…`. */
test("random charts are fit for a client", () => {
  const swept = Array.from({ length: CHART_COUNT }, (_, seed) => sweepChart(randomChart(seed)));
  const faulty = swept.flatMap(({ chart, faults }) =>
    faults.length > 0
      ? [`${chart.seed}: ${faults.map(({ kind, detail }) => `${kind}, ${detail}`).join("; ")}`]
      : [],
  );
  expect(faulty.length, faulty.join("\n")).toBeLessThanOrEqual(MOST_FAULTY);
});
