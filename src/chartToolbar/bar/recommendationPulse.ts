import { restartAnimation } from "./button";

/** Names an item of the bar: by its placement tool, its toggle or its key, all of which are keys. */
export interface RecommendationTarget {
  place?: string;
  toggle?: string;
  key?: string;
}

const RECOMMENDATION_PULSE_MS = 6500;

/** Highlights one button for a while. `onUsed` is called when the user follows the hint. */
export function createRecommendationPulse(layer: HTMLElement, onUsed: () => void, signal: AbortSignal) {
  let pulsing: HTMLElement | undefined;
  let timer: number | undefined;

  function show(button: HTMLElement | undefined) {
    clearTimeout(timer);
    pulsing?.classList.remove("pv-tb-rec");
    pulsing = button;
    if (!button) return;
    restartAnimation(button, "pv-tb-rec");
    timer = window.setTimeout(() => show(undefined), RECOMMENDATION_PULSE_MS);
  }

  function use() {
    show(undefined);
    onUsed();
  }

  layer.addEventListener("click", (event) => pulsing && event.composedPath().includes(pulsing) && use(), {
    capture: true,
    signal,
  });
  signal.addEventListener("abort", () => show(undefined));

  return {
    show,
    activated(key: string) {
      if (pulsing?.dataset.item === key) use();
    },
  };
}
