/*
 * Times the chart editor inside the page: mounting, editing a value, switching the legend,
 * zooming, and then selecting and hovering points. One mounted chart serves the edit, the legend
 * and the zoom in turn, so each starts from the state that the one before left. It is disposed
 * before the scatter chart is mounted for the selection.
 */
import { Chart } from "../src/chartEditor/chart";
import { setFocused } from "../src/chartEditor/core/selectedParts";
import { selectAllStep } from "../src/chartEditor/selection/selectAll";
import { growingBars, manyPoints } from "./support/largeCharts";
import { medianMs } from "./support/measure";

const RECT = { x: 40, y: 160, width: 880, height: 400 };

/** The editor's own work on 10 × 20 stacked bars with labels, the bar and the datasheet open. */
export async function run() {
  const mount = () =>
    Chart.mount({
      ...growingBars(1),
      mount: document.body,
      rect: RECT,
      designReferenceSize: RECT,
      preserveInitialRect: true,
    });
  const opening = await medianMs(() => mount().dispose(), 10);

  const chart = mount();
  const { core, commands } = chart.editor;
  commands.openData();
  let round = 0;
  const edit = await medianMs(() => {
    // Writes 60 to 66 in turn, so two rounds in a row never set the same value.
    core.document.edit(({ table }) => table.values[3].splice(5, 1, 60 + (round++ % 7)), { atOnce: true });
  }, 40);
  const legend = await medianMs(() => {
    // The flush is timed with the toggle, so that work the toggle may put off still counts.
    commands.toggle("legend");
    core.flush();
  }, 40);
  // The zoom goes through 1, 1.1, 1.2, 1.3 and 1.4, then drops back to 1.
  const zoom = await medianMs(() => chart.setHostView({ x: 0, y: 0, zoom: 1 + (round++ % 5) / 10 }), 40);
  chart.dispose();
  return [
    { name: "the editor is mounted and disposed", ms: opening },
    { name: "an edit of a value", goalMs: 16, ms: edit },
    { name: "the legend is switched, and the plot held", goalMs: 16, ms: legend },
    { name: "a step of a zoom", goalMs: 16, ms: zoom },
    ...(await selectManyPoints()),
  ];
}

/** Includes the bar's new row and the layout of what was drawn. */
async function selectManyPoints() {
  const chart = Chart.mount({
    ...manyPoints(1),
    mount: document.body,
    rect: RECT,
    designReferenceSize: RECT,
  });
  const { selection, stage } = chart.editor.core;
  const select = await medianMs(() => {
    // Puts the focus back on one point, or later rounds would begin with everything already
    // selected.
    setFocused(selection, ["scatter:S1:0"]);
    selectAllStep(selection);
    // Reading the rectangle forces the pending layout, which thereby falls into the measured time.
    stage.root.getBoundingClientRect();
  }, 15);
  let round = 0;
  const hover = await medianMs(() => {
    selection.hover(`scatter:S1:${round++}`, { x: 300, y: 300 });
    stage.root.getBoundingClientRect();
  }, 40);
  // Read before the chart is disposed, so the result's name gives the number that was really
  // selected.
  const count = selection.focused.length;
  chart.dispose();
  return [
    { name: `${count} points are selected`, goalMs: 50, ms: select },
    { name: "the pointer comes to another of them", goalMs: 16, ms: hover },
  ];
}
