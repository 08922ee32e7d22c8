import type { ChartElement, Theme } from "../../deck/model/schemas";

/** A chart on a slide. `settled` is there for charts that arrive later. */
export function renderChartElement(
  _element: ChartElement,
  _theme: Theme,
): { node: HTMLElement; settled?: Promise<void> } {
  const node = document.createElement("div");
  node.className = "pvr-chart";
  return { node };
}
