// Charts of presentation files, some made by hand, into which somebody pastes the next figures: are labels and axis still
// true and readable?
import { chartStarters } from "../src/kernel/factory/chartStarters";
import type { ChartModel } from "../src/kernel/model/chartModel";
import { chartFromXml } from "../src/slides/pptxRead/chartXml";
import { openFittedChartHost } from "../src/slides/render/chartHost";
import { CHART_SURROUNDINGS, CHART_THEME, chartPart } from "../src/testing/chartPart";
import { openSheet } from "../src/testing/openSheet";
import { chartFaults, type Meant } from "./importedCharts/chartFaults";
import {
  type ChartFile,
  inventedChart,
  STARTERS,
  storedIn,
  writtenTable,
} from "./importedCharts/inventedChart";
import { plotXml } from "./importedCharts/plotXml";
import type { Judge } from "./support/finding";

export const CASES = 1500;

export const judge: Judge = (random, index) => {
  const isByHand = index % 6 === 5;
  const { kind, file, next, isSame } = inventedChart(random, isByHand);
  const model = isByHand ? madeByHand(file) : imported(file);
  // Own charts have closer steps than those of files.
  const mostNumbers = isByHand ? 20 : 12;
  // A chart that was hard to read before isn't judged by what is pasted into it.
  if (faultsIn(model, { ...file, mostNumbers }).length > 0) return [];
  const sheet = openSheet(model);
  sheet.paste(writtenTable(next));
  const faults = faultsIn(sheet.document.sheet, { ...next, mostNumbers, isSame: isSame && !isByHand });
  const { type, labels, axis, rows } = file;
  const settings = JSON.stringify({ type, cells: rows[0].code, labels, axis });
  const tables = [file, next].flatMap(writtenTable).map((cells) => cells.join(" | "));
  const about = [settings, ...tables].join("\n");
  return [{ kind: isByHand ? `by hand: ${kind}` : kind, about, wrong: faults.join("\n") }];
};

const SIZE = { w: 560, h: 330 };

const imported = (file: ChartFile): ChartModel =>
  chartFromXml(chartPart(plotXml(file)), CHART_THEME, SIZE, CHART_SURROUNDINGS)!;

function madeByHand(file: ChartFile): ChartModel {
  const { type, axis, labels, rows } = file;
  const sheet = openSheet(chartStarters.find(({ id }) => id === STARTERS[type])!.build());
  sheet.paste(writtenTable(file));
  const { table, spec } = structuredClone(sheet.document.sheet);
  const { y } = spec.axes ?? {};
  const { segments, points } = spec.labels ?? {};
  // Whoever sets the end of an axis rarely sets its steps, too.
  const max = axis.majorUnit || storedIn(rows[0].code) > 1 ? undefined : axis.max;
  const visible = labels.isShown;
  spec.axes = {
    ...spec.axes,
    y: { ...y, labels: { ...y?.labels, visible: axis.isShown }, ...(max && { max }) },
  };
  spec.labels = { ...spec.labels, segments: { ...segments, visible }, points: { ...points, visible } };
  return { table, spec };
}

function faultsIn({ table, spec }: ChartModel, meant: Meant): string[] {
  const host = openFittedChartHost({ table, spec, ...SIZE }, { palette: CHART_THEME.colors.series });
  try {
    return chartFaults(meant, table, host.chart);
  } finally {
    host.dispose();
  }
}
