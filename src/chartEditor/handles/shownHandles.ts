// The handles by which a chart's geometry is dragged. Each has a module that decides when it is shown, and a
// `begin…Drag` function that converts the pointer to a setting. The chart view draws them.

import { supportsFixedPlotSize } from "../../chart/layout/fixedPlotSize";
import type { EditorCore } from "../core/editorCore";
import { anchorDots } from "./anchors";
import { axisBreakHandle } from "./axisBreak";
import { barGapHandle } from "./barGap";
import { doughnutHandle } from "./doughnut";
import { plotHandle } from "./plotSize";
import { valueAxisHandle } from "./valueAxis";

/** From bottom to top. Each returns the function that draws or removes its handle. */
const HANDLES = [plotHandle, valueAxisHandle, barGapHandle, doughnutHandle, axisBreakHandle, anchorDots];

const VISIBLE_GRIPS =
  ".pv-plot-handle-grip, .pv-value-axis-grip, .pv-bar-gap-grip, .pv-pie-handle-grip, .pv-anchor-dot";

/** Keeps the handles in step with the selection and the drawing. */
export function showHandles(core: EditorCore) {
  const { stage, gestures } = core;
  const handles = HANDLES.map((handle) => handle(core));
  const uncoverGripsSoon = gripUncoverer(core);
  const frameState = () => `${stage.plotFrameDismissed} ${gestures.isDragging}`;
  let drawnFrameState: string;
  const draw = () => {
    drawnFrameState = frameState();
    stage.setOverhang("handles", supportsFixedPlotSize(core.document.drawn.spec));
    for (const drawHandle of handles) drawHandle();
    uncoverGripsSoon();
  };
  for (const event of ["selection", "painted", "gesture"] as const) core.on(event, draw);
  core.on("frame", () => (frameState() === drawnFrameState ? uncoverGripsSoon() : draw()));
  draw();
}

/** Returns a function that hides those of the frame's own handles that lie on a grip, measuring once a frame. */
function gripUncoverer({ stage, signal }: EditorCore): () => void {
  let frame = 0;
  const uncover = () => {
    frame = 0;
    const grips = [...stage.chart.view.svg.querySelectorAll(VISIBLE_GRIPS)];
    stage.box.setHandlesCoveredBy(grips.map((grip) => grip.getBoundingClientRect()));
  };
  signal.addEventListener("abort", () => cancelAnimationFrame(frame));
  return () => {
    frame ||= requestAnimationFrame(uncover);
  };
}
