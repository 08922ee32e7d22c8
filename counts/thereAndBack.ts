// Charts for which somebody has chosen formats, axes and lines. Their figures change, the editor is closed, and the figures
// come back: is the chart what it was?
import type { Random } from "../gallery/sweep/random";
import { valueAxes } from "../src/chart/draw/valueAxis";
import { pointLabels } from "../src/chart/labels/pointLabels";
import { segmentLabels } from "../src/chart/labels/segmentLabels";
import { totalLabels } from "../src/chart/labels/totalLabels";
import { fitChartLayout } from "../src/chart/layout/fitLayout";
import type { ChartModel } from "../src/kernel/model/chartModel";
import { SHEET_CHARTS } from "../src/testing/decoratedCharts";
import { openSheet } from "../src/testing/openSheet";
import type { Judge } from "./support/finding";
import { CHOICES } from "./thereAndBack/choices";
import { inFull } from "./thereAndBack/inFull";
import { JOURNEYS } from "./thereAndBack/journeys";

export const CASES = 2000;

export const judge: Judge = (random) => {
  const rows = inventedRows(random);
  const type = random.pick(["clusteredBar", "bar", "line"]);
  const started = openSheet(SHEET_CHARTS[type]());
  started.paste(rows);
  const chart = structuredClone(started.document.sheet);
  const choices = random.some(Object.keys(CHOICES), 1, 2);
  for (const choice of choices) CHOICES[choice](chart);
  const before = drawn(chart);

  const sheet = openSheet(chart);
  const [first, ...next] = random.some(Object.keys(JOURNEYS), 1, 2);
  const journeys = random.chance(0.5) ? [first, ...next] : [...next, first];
  const ways = journeys.map((journey) => {
    const comeBack = JOURNEYS[journey](sheet, rows, random);
    sheet.reopen();
    return comeBack;
  });
  const away = drawn(sheet.document.sheet);
  for (const comeBack of ways.reverse()) {
    comeBack(sheet);
    sheet.reopen();
  }
  const after = drawn(sheet.document.sheet);
  const changed = Object.keys({ ...before, ...after }).filter((part) => before[part] !== after[part]);
  const wrong = changed.map((part) => `${part}: ${after[part]} in place of ${before[part]}`).join("\n");
  const lines = rows.map((row) => row.join(" | "));
  const about = [type, ...choices, ...lines, ...journeys, JSON.stringify(away)].join("\n");
  const findings = [...choices, ...journeys].map((kind) => ({ kind, about, wrong }));
  findings.push({ kind: "an update after a change of unit", about, wrong: inFull(chart, rows, random) });
  if (`${journeys}` !== "an ordinary update") return findings;
  const isKept =
    away["tick step"] === before["tick step"] || !choices.some((choice) => choice.endsWith(" step"));
  return [
    ...findings,
    { kind: "a tick step meanwhile", about, wrong: isKept ? "" : `${away.axis} in place of ${before.axis}` },
  ];
};

function inventedRows(random: Random): string[][] {
  const size = random.size(20, 20_000);
  const decimals = size < 100 ? 1 : 0;
  const years = ["2022", "2023", "2024", "2025", "2026"].slice(0, random.whole(3, 5));
  const names = ["North", "Centre", "South"].slice(0, random.whole(2, 3));
  const unit = random.pick(["", "", "€"]);
  const figure = () => unit + (size * random.between(0.4, 1)).toFixed(decimals);
  return [["", ...years], ...names.map((name) => [name, ...years.map(figure)])];
}

/** What a reader sees: the texts of the labels and axes, and the ends of the value axis. */
function drawn({ table, spec }: ChartModel): Record<string, string> {
  const { model, scales } = fitChartLayout(table, spec, { width: 700, height: 400 });
  const labels = [segmentLabels, totalLabels, pointLabels].flatMap((family) => family(model, scales));
  const numbers = valueAxes(model, scales).flatMap((axis) => axis.ticks.map(({ lines }) => lines.join()));
  const lines = spec.annotations?.map((each) => JSON.stringify(each)) ?? [];
  return {
    ...Object.fromEntries(labels.map(({ key, text }) => [key, text])),
    axis: `${model.yDomain.join(" to ")}: ${numbers.join(" · ")}`,
    "tick step": (model.yTicks[1] - model.yTicks[0]).toPrecision(6),
    lines: lines.join(),
  };
}
