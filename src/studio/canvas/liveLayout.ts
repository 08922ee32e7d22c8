import type { Frame, SlideElement } from "../../deck/model/schemas";
import { type ChartResizer, createChartResizer } from "../../slides/render/chartElement";
import { renderElementBody } from "../../slides/render/slideRenderer";
import type { CanvasParts } from "./canvasParts";

export interface LiveLayout {
  /** One box for each element. Drawn once a frame, however often it is called. */
  follow(boxes: readonly Frame[]): void;
  end(): void;
}

/**
 * Lays charts, shapes and fitted texts out anew while they are resized, so that strokes, corners and letters keep
 * their sizes. All else stretches or flows by itself.
 */
export function startLiveLayout(parts: CanvasParts, elements: readonly SlideElement[]): LiveLayout {
  const { theme } = parts.controller.deck;
  const resizers = new Map<SlideElement, ChartResizer>();
  for (const element of elements) {
    const resizer = element.kind === "chart" && createChartResizer(element, theme.colors.series);
    if (resizer) resizers.set(element, resizer);
  }
  const redrawn = elements.filter(
    (element) => element.kind === "shape" || (element.kind === "text" && element.style.autofit === "shrink"),
  );
  let frame = 0;
  let latest: readonly Frame[] = [];

  const draw = () => {
    frame = 0;
    const boxOf = (element: SlideElement) => latest[elements.indexOf(element)];
    for (const [element, resizer] of resizers) {
      const node = parts.nodeFor(element.id);
      const { w, h } = boxOf(element);
      if (node) resizer.resize(node, w, h);
    }
    for (const element of redrawn) {
      const node = parts.nodeFor(element.id);
      if (!node) continue;
      const { w, h } = boxOf(element);
      node.replaceChildren();
      renderElementBody(node, { ...element, w, h }, theme);
    }
  };
  return {
    follow: (boxes) => {
      latest = boxes;
      if (resizers.size + redrawn.length > 0) frame ||= requestAnimationFrame(draw);
    },
    end: () => {
      cancelAnimationFrame(frame);
      for (const resizer of resizers.values()) resizer.dispose();
    },
  };
}
