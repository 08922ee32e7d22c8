import { type Rect, rectsOverlap } from "../../base/rect";
import { RESIZE_HANDLES, type ResizeHandle } from "../../base/resizeRect";
import { type ChartLayer, ensureLayerGroup } from "../../chart/draw/layers";
import { createSvgElement, ensurePart } from "../../chart/draw/svgElements";
import { joinByKey, setAttributes, withoutTransitions } from "../../chart/draw/transitions";
import type { PlotRect } from "../../chart/layout/renderModel";
import type { ChartViewState } from "../chartViewState";
import { plotBox } from "../drag/plotRect";
import { editorOverlayGroup, handleGroup, makeGrip, SELECTION_COLOR } from "./overlayGroup";
import { type RingHandle, resizeCursor } from "./textBoxRing";

export interface PlotHandleInput {
  plot: PlotRect;
  /** The frame's line is cut off here; its grips are not. */
  contentBounds: Rect;
  /** The line is left out in these boxes, which don't overlap. */
  gaps: readonly Rect[];
  /** Labels that can be dragged. A grip under one of them is left out. */
  labels: readonly Rect[];
  onPointerDown(handle: ResizeHandle, press: PointerEvent): void;
}

const GRIP_PX = 9;
const HIT_PX = 14;
const HANDLES = RESIZE_HANDLES.map((key) => ({ key, ...handleFractions(key) }));

/**
 * Widths and opacities of the frame's glow and its line. The glow looks like that of other rings, which is blurred: a blur
 * as large as a plot takes the browser as long as all else in a step of a drag.
 */
const FRAME_LINES = [
  [14, 0.035],
  [11, 0.07],
  [8, 0.1],
  [5, 0.13],
  [1.5, 1],
] as const;

let clipCount = 0;

/** Frame and grips lie under the chart's labels, what takes the pointer over them. Null takes all away. */
export function renderPlotHandle({ layers }: ChartViewState, input: PlotHandleInput | null) {
  const visual = editorOverlayGroup(layers.plotFrame, "pv-plot-frame-visual");
  const hits = handleGroup(layers.focus, "pv-plot-handle");
  if (!input) {
    for (const group of [visual, hits]) group.node()?.replaceChildren();
    return;
  }
  const box = plotBox(input.plot);
  const square = ({ fx, fy }: RingHandle, side: number) => ({
    x: box.x + fx * box.width - side / 2,
    y: box.y + fy * box.height - side / 2,
    width: side,
    height: side,
  });
  const handles = HANDLES.filter((handle) => {
    const hit = square(handle, HIT_PX);
    return !input.labels.some((label) => rectsOverlap(label, hit));
  });
  drawFrameLine(visual, box, input);
  withoutTransitions(() => {
    joinByKey(visual, "rect.pv-plot-handle-grip", handles, (handle) => ({
      ...square(handle, GRIP_PX),
      rx: GRIP_PX / 2,
      fill: "#A9C4FA",
      stroke: SELECTION_COLOR,
      "stroke-width": 1,
    }));
    joinByKey(hits, "rect.pv-plot-handle-hit", handles, (handle) => ({
      ...square(handle, HIT_PX),
      fill: "transparent",
      "data-pv-plot-handle": handle.key,
    })).each(function (handle) {
      ensurePart(this, "title", "pv-plot-handle-title").textContent ||= "Drag to resize the plot area";
      makeGrip(this, resizeCursor(handle), (press) => input.onPointerDown(handle.key, press));
    });
  });
}

function handleFractions(handle: ResizeHandle): RingHandle {
  const fraction = (start: string, end: string) =>
    handle.includes(start) ? 0 : handle.includes(end) ? 1 : 0.5;
  return { fx: fraction("w", "e"), fy: fraction("n", "s") };
}

function drawFrameLine(visual: ChartLayer, rect: Rect, { contentBounds, gaps }: PlotHandleInput) {
  const group = visual.node()!;
  group.dataset.clipId ??= `pv-plot-frame-clip-${++clipCount}`;
  const clip = ensurePart(group, "clipPath", "pv-plot-frame-clip");
  clip.id = group.dataset.clipId;
  const outlines = [contentBounds, ...gaps].map(
    ({ x, y, width, height }) => `M${x} ${y}h${width}v${height}h${-width}Z`,
  );
  setAttributes(ensurePart(clip, "path", "pv-plot-frame-bounds"), {
    d: outlines.join(""),
    "clip-rule": "evenodd",
  });
  const line = ensureLayerGroup(visual, "pv-plot-frame-line").attr("clip-path", `url(#${clip.id})`);
  // One by one: emptying an element at once has the browser try the :has() rules of all its ancestors.
  line.selectChildren().remove();
  for (const [width, opacity] of FRAME_LINES) {
    const className = opacity === 1 ? "pv-plot-frame" : "pv-plot-frame-glow";
    const look = { fill: "none", stroke: SELECTION_COLOR, "stroke-width": width, "stroke-linejoin": "round" };
    line.node()!.append(createSvgElement("rect", { class: className, ...rect, ...look, opacity }));
  }
}
