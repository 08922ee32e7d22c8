/*
 * Mounts one live chart per scene and holds its floating bar in a chosen state, so that the states
 * stand side by side. The scene table gives the model, the part to select and the state to force,
 * and `show` walks it once. For each scene it mounts the chart, focuses the part, runs the scene's
 * own preparation and forces the state last, on a chart that is already set up.
 */
import { Chart } from "../../src/chartEditor/chart";
import { setFocused } from "../../src/chartEditor/core/selectedParts";
import type { ForcedState } from "../../src/chartToolbar/bar/button";
import type { ChartModel } from "../../src/kernel/model/chartModel";
import { element } from "../../src/ui/element";
import { injectStyle } from "../../src/ui/style/injectStyle";
import { BUSINESS_CHARTS } from "../businessCharts";

/**
 * The state and key come from `ForcedState`. Two scenes leave both out and rely on `prepare`
 * alone, so `setForcedState` gets undefined twice there.
 */
interface Scene extends ForcedState {
  model: ChartModel;
  /** The beginning of the id of the part that is selected. */
  part?: string;
  prepare?(chart: Chart): void;
}

const CSS = `
body { margin: 0; background: #f5f6f8; }
#host { display: grid; grid-template-columns: repeat(auto-fill, 780px); gap: 20px; justify-content: center; padding: 20px; }
.slide { position: relative; height: 490px; border-radius: 8px; background: #fff; }
`;
const RECT = { x: 150, y: 100, width: 480, height: 300 };
const { stackedBar, line, waterfall, donut, harveyBall, gantt, agenda, custom } = BUSINESS_CHARTS;
const ignore = () => undefined;

const SCENES: readonly Scene[] = [
  { model: stackedBar, state: "menu", key: "text-menu" },
  { model: stackedBar, part: "label:segments", state: "menu", key: "scale" },
  { model: line, part: "axis:y", state: "menu", key: "affix" },
  { model: donut, part: "pie", state: "menu", key: "sort" },
  { model: stackedBar, part: "annotation", state: "hover", key: "delete" },
  { model: stackedBar, part: "title", state: "menu", key: "align" },
  { model: agenda, state: "menu", key: "agenda-menu:layout" },
  { model: gantt, state: "menu", key: "gantt-scales-menu" },
  { model: harveyBall, state: "disabled", key: "harvey-max", prepare: (chart) => chart.setApplyFailed(true) },
  {
    model: waterfall,
    prepare(chart) {
      chart.editor.placement.reject("axisBreak", "No room for a break here — click elsewhere");
      chart.setCommitRoute({ kind: "blocked", reason: "The slide is locked", onFix: ignore });
    },
  },
  {
    model: custom,
    prepare(chart) {
      const connect = { text: "Insert charts directly?", onAuthorize: ignore, onDismiss: ignore };
      chart.setCommitRoute({ kind: "api", label: "Insert", connect });
    },
  },
  { model: line, part: "line", state: "menu", key: "more" },
];

/** The format bar over charts of several types, held in its states. The page "chartEditor" is the one to work in. */
export function show(host: HTMLElement) {
  injectStyle("gallery-format-bar", CSS);
  const slides = SCENES.map(() => host.appendChild(element("div", "slide")));
  SCENES.forEach(({ model, part, state, key, prepare }, index) => {
    // The model is spread first, so the options written out here win over fields of the same name
    // in it. `RECT` serves as both the rectangle and the design reference size.
    const chart = Chart.mount({
      ...model,
      mount: slides[index],
      rect: RECT,
      designReferenceSize: RECT,
      preserveInitialRect: true,
      featureFlags: { chartDirections: true, dualSeriesType: true },
      onSave: ignore,
      onDiscard: ignore,
      onCopyFallback: ignore,
    });
    const { selection } = chart.editor.core;
    // Takes the first part whose id begins with the prefix, in the order of the map. Without a
    // prefix or a match, `id` stays unset and nothing is focused here.
    const id = part && [...selection.parts.keys()].find((each) => each.startsWith(part));
    if (id) setFocused(selection, [id]);
    prepare?.(chart);
    chart.getFloatingBar().setForcedState(state, key);
  });
}
