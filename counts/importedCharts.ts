// Charts of presentation files, some made by hand, into which somebody pastes the next figures: are labels and axis still
// true and readable?
import { chartStarters } from "../src/kernel/factory/chartStarters";
import type { ChartModel } from "../src/kernel/model/chartModel";
import { chartFromXml } from "../src/slides/pptxRead/chartXml";
import { openFittedChartHost } from "../src/slides/render/chartHost";
import { CHART_SURROUNDINGS, CHART_THEME, chartPart } from "../src/testing/chartPart";
import { openSheet } from "../src/testing/openSheet";
import { chartFaults, type Meant } from "./importedCharts/chartFaults";
import { type ChartFile, inventedChart, STARTERS, writtenTable } from "./importedCharts/inventedChart";
import { plotXml } from "./importedCharts/plotXml";
import type { Judge } from "./support/finding";

export const CASES = 1500;

export const judge: Judge = (random, index) => {
  const isByHand = index % 6 === 5;
  const { kind, file, next, chosen } = inventedChart(random, isByHand);
  const { type, rows, categories, labels, axis, cell } = file;
  const meant = {
    ...{ type, rows, categories, hasLabels: labels !== undefined },
    ...{ isAxisShown: axis.isShown || isByHand, formerUnit: cell.unit, mostNumbers: isByHand ? 20 : 12 },
  };
  const model = isByHand ? madeByHand(file, random.chance(0.4)) : imported(file);
  // A chart that was hard to read before isn't judged by what is pasted into it.
  if (faultsIn(model, meant)?.length !== 0) return [];
  const sheet = openSheet(structuredClone(model));
  sheet.paste(next.table);
  const faults = faultsIn(sheet.document.sheet, { ...meant, ...next, chosen });
  const settings = `${type}${isByHand ? " by hand" : ""}, cells ${cell.code}, ${JSON.stringify({ labels, axis })}`;
  const tables = [writtenTable(file), next.table].map((table) =>
    table.map((row) => row.join(" | ")).join("\n"),
  );
  return faults ? [{ kind, about: [settings, ...tables].join("\n"), wrong: faults.join("\n") }] : [];
};

const SIZE = { w: 560, h: 330 };

const imported = (file: ChartFile): ChartModel =>
  chartFromXml(chartPart(plotXml(file)), CHART_THEME, SIZE, CHART_SURROUNDINGS)!;

/** Has the axis of a sample, or the end that the file has chosen. */
function madeByHand(file: ChartFile, hasEnd: boolean): ChartModel {
  const sheet = openSheet(chartStarters.find(({ id }) => id === STARTERS[file.type])!.build());
  sheet.paste(writtenTable(file));
  const { table, spec } = structuredClone(sheet.document.sheet);
  const { max } = hasEnd && file.cell.stored !== 1e6 ? file.axis : {};
  const { y } = spec.axes ?? {};
  const axis = { ...y, labels: { ...y?.labels, visible: true }, ...(max !== undefined && { max }) };
  const visible = file.labels !== undefined;
  const { segments, points } = spec.labels ?? {};
  const labels = { ...spec.labels, segments: { ...segments, visible }, points: { ...points, visible } };
  return { table, spec: { ...spec, axes: { ...spec.axes, y: axis }, labels } };
}

function faultsIn({ table, spec }: ChartModel, meant: Meant) {
  const palette = ["#1f4e79", "#7fa7c9", "#c55a11", "#7f7f7f"];
  const host = openFittedChartHost({ table, spec, ...SIZE }, { palette });
  try {
    return chartFaults(meant, table, host.chart);
  } finally {
    host.dispose();
  }
}
