/*
 * Times the painting of a Gantt chart of 100 rows, first into empty layers and then as one step of
 * dragging a bar. The layout is computed once before any timing, so both measurements cover
 * painting without a new layout. Bars and labels go into separate layers, and both are painted
 * within one call without transitions.
 */
import { createChartLayers } from "../src/chart/draw/layers";
import { createSvgElement } from "../src/chart/draw/svgElements";
import { withoutTransitions } from "../src/chart/draw/transitions";
import { paintGanttLabels } from "../src/chart/gantt/ganttLabels";
import { paintGantt } from "../src/chart/gantt/paintGantt";
import { fitChartLayout } from "../src/chart/layout/fitLayout";
import type { ChartModel } from "../src/kernel/model/chartModel";
import { addDays, toIsoDate } from "../src/kernel/values/dates";
import { setTableCell } from "../src/models/gantt/ganttEdits";
import { medianMs } from "./support/measure";

const DAY = new Date("2026-01-05");

/** A plan of 100 rows, with all its texts. */
export async function run() {
  const size = { width: 1280, height: 3000 };
  const { table, spec } = plan();
  const svg = document.body.appendChild(createSvgElement("svg", size));
  const layers = createChartLayers(svg);
  const { model } = fitChartLayout(table, spec, size);
  const paint = () =>
    withoutTransitions(() => {
      paintGantt(layers.marks, model);
      paintGanttLabels(layers.overlays, model);
    });
  let step = 0;
  return [
    {
      name: "first paint",
      goalMs: 50,
      ms: await medianMs(() => {
        // Both layers are emptied in every round, or the paint would find the elements of the
        // round before and merely update them.
        layers.marks.selectChildren().remove();
        layers.overlays.selectChildren().remove();
        paint();
      }, 20),
    },
    {
      name: "one step of a drag",
      goalMs: 16,
      ms: await medianMs(() => {
        step += 1;
        // Moves the start of "Work package 41" a day further with each step and returns to the
        // first day after 59. Its end lies 70 days after that first day, so the start stays before
        // it.
        setTableCell(table, 40, 0, toIsoDate(addDays(DAY, step % 60)));
        paint();
      }, 60),
    },
  ];
}

function plan(): ChartModel {
  // Counts days from DAY and accepts negative offsets, as the calendar's start needs. The last
  // row, 99, has its milestone at day 144, well before the calendar's end at 180.
  const day = (offset: number) => toIsoDate(addDays(DAY, offset));
  const rows = Array.from({ length: 100 }, (_, i) => i);
  const shown = { visible: true };
  return {
    table: {
      categories: ["Start", "End", "Milestone", "Owner"],
      series: rows.map((i) => ({ id: `r${i}`, name: `Work package ${i + 1}` })),
      values: rows.map((i) => [day(i), day(i + 30), day(i + 45), "Programme office"]),
    },
    spec: {
      version: "2.0.0",
      type: "gantt",
      data: { kind: "embedded" },
      axes: { x: { labels: shown } },
      labels: { categories: shown, points: shown },
      gantt: { calendar: { start: day(-14), end: day(180) } },
    },
  };
}
