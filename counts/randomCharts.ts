// Random charts of all types, drawn as slides do: would a client send them back? The gallery shows them at `/sweep?seed=…`.
import { randomChart } from "../gallery/sweep/randomChart";
import { sweepChart } from "../gallery/sweep/sweepChart";
import type { Judge } from "./support/finding";

export const CASES = 1000;

export const judge: Judge = (random) => {
  const { chart, faults } = sweepChart(randomChart(random.whole(0, 999_999)));
  const about = `${chart.seed}: ${chart.w} × ${chart.h}; ${chart.settings.join("; ")}`;
  return [
    {
      kind: chart.spec.type,
      about,
      wrong: faults.map(({ kind, detail }) => `${kind}: ${detail}`).join("\n"),
    },
  ];
};
