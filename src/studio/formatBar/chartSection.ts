// The bar for a chart: edit it, make it another kind of chart, take it elsewhere.

import type { ChartElement } from "../../deck/model/schemas";
import { chartOfType } from "../../kernel/factory/chartOfType";
import { chartStarters } from "../../kernel/factory/chartStarters";
import { migrateChartModel } from "../../kernel/migrations/migrateChartModel";
import type { ChartType } from "../../kernel/model/chartModel";
import { iconSvg } from "../../ui/icons";
import { popoverItem, popoverTitle } from "../../ui/popups/popover";
import { chartExportMenuItems } from "../exports/chartExportMenu";
import type { StudioController } from "../studioController";
import type { BarItem } from "./barControls";

export function chartItems(
  controller: StudioController,
  chart: ChartElement,
  editChart?: (elementId: string) => void,
): BarItem[] {
  // Without the callback there is no button at all, rather than a disabled one.
  const edit: BarItem[] = editChart
    ? [{ icon: "editChart", label: "Edit chart", run: () => editChart(chart.id) }]
    : [];
  const changeType: BarItem = {
    icon: "chartType",
    label: "Chart type",
    // The rows are built when the panel opens. This panel has no refresh, so they keep the chart
    // of that moment while it stays open.
    panel: () => ({ content: chartTypeRows(controller, chart), className: "pvs-menu pvs-pop-chart-swap" }),
  };
  return [
    ...edit,
    ...(hasFigures(chart) ? [changeType] : []),
    {
      icon: "export",
      label: "Copy or export chart",
      panel: () => ({ content: chartExportMenuItems(controller, chart), className: "pvs-menu" }),
    },
  ];
}

/**
 * Decides whether the type menu is offered; SWAP_CHART_TYPES has no target for either of these two
 * kinds.
 */
const hasFigures = ({ spec }: ChartElement) => spec.type !== "gantt" && spec.type !== "agenda";

/** The kinds of chart that share their data, by the starter that shows them in the gallery. */
const SWAP_CHART_TYPES: Readonly<Partial<Record<string, ChartType>>> = {
  bar: "stackedBar",
  bar100: "stackedBar100",
  clusteredBar: "clusteredBar",
  line: "line",
  scatter: "scatter",
  donut: "donut",
  mekko: "mekko",
};

/**
 * Rows come in the order of chartStarters. A starter without an entry in SWAP_CHART_TYPES gives no
 * row, and the row of the chart's present type is disabled.
 */
function chartTypeRows(controller: StudioController, chart: ChartElement): HTMLElement[] {
  const rows = chartStarters.flatMap(({ id, label, icon }) => {
    const type = SWAP_CHART_TYPES[id];
    if (!type) return [];
    const row = popoverItem(label, () => swapChartType(controller, chart, type), {
      icon: `<span class="pvs-starter-ic">${iconSvg(icon)}</span>`,
      disabled: chart.spec.type === type,
    });
    return [row];
  });
  return [popoverTitle("Chart type"), ...rows];
}

function swapChartType(controller: StudioController, { id }: ChartElement, type: ChartType): void {
  const slide = controller.slide();
  // Read again by id, because the row may hold a chart from before the latest change; one that is
  // gone or is no chart ends the swap.
  const [chart] = controller.elements([id]);
  if (!slide || chart?.kind !== "chart") return;
  try {
    // Both steps run before the deck is touched: if migrating or converting throws, apply isn't
    // reached, the chart stays as it was and the user gets a toast.
    const { model } = migrateChartModel({ table: chart.table, spec: chart.spec });
    const patch = { ...chartOfType(model, type) };
    controller.apply([{ op: "updateElement", slideId: slide.id, elementId: id, patch }]);
  } catch (error) {
    console.error("[studio] chart type", error);
    controller.toast("That data does not fit this chart type");
  }
}
