// Texts and timings that slide cards and the empty slide share.
import type { Slide, SlideStatus } from "./schemas";

export const SLIDE_STATUS_CHIPS: Record<SlideStatus, { label: string; chipClass?: string }> = {
  empty: { label: "Empty" },
  outline: { label: "Outline" },
  wireframe: { label: "Wireframe" },
  generating: { label: "Generating", chipClass: "pvs-chip--primary" },
  built: { label: "Done", chipClass: "pvs-chip--ok" },
  edited: { label: "Edited", chipClass: "pvs-chip--amber" },
};

/** Local storage key, followed by the deck's id, of the {slideId, view} where the user left the deck flow. */
export const FLOW_SPOT_KEY = "pvs:flowspot:v1:";

/** The chart tiles of an empty slide; one whose id the chart gallery lacks isn't offered. */
export const CHART_STARTERS = [
  { id: "bar", label: "Bar" },
  { id: "line", label: "Line" },
  { id: "waterfall", label: "Waterfall" },
  { id: "donut", label: "Donut" },
] as const;

/** How long after a change a card still plays the entrance of its new elements. */
export const REVEAL_WINDOW_MS = 1600;
/** Delay of each wave of the entrance after the previous one. */
export const REVEAL_STEP_S = 0.26;

/** The wave in which an element enters: frame and title first, then pictures and charts, then text. */
export function revealOrder(slide: Slide, elementId: string): 0 | 1 | 2 {
  const element = slide.elements.find(({ id }) => id === elementId);
  if (!element) return 2;
  if (element.kind === "shape") return 0;
  if (element.kind === "text") return element.role === "title" ? 0 : 2;
  return 1;
}
