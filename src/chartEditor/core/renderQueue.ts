import { withoutTransitions } from "../../chart/draw/transitions";

/** Runs a render at most once for each animation frame, however many edits ask for one. */
export class RenderQueue {
  readonly #render: () => void;
  readonly #signal: AbortSignal;
  #frame = 0;
  #isRendering = false;

  get isRendering(): boolean {
    return this.#isRendering;
  }

  constructor(render: () => void, signal: AbortSignal) {
    this.#render = render;
    this.#signal = signal;
    signal.addEventListener("abort", () => cancelAnimationFrame(this.#frame));
  }

  scheduleFullRerender() {
    if (!this.#signal.aborted) this.#frame ||= requestAnimationFrame(() => this.flush());
  }

  /** Runs a scheduled render now. A render that is requested by a listener meanwhile waits for the next frame. */
  flush() {
    if (this.#frame === 0 || this.#isRendering || this.#signal.aborted) return;
    cancelAnimationFrame(this.#frame);
    this.#frame = 0;
    this.#isRendering = true;
    try {
      this.#render();
    } finally {
      this.#isRendering = false;
    }
  }

  /** Without animation, and also when none was scheduled. */
  renderNow() {
    this.scheduleFullRerender();
    withoutTransitions(() => this.flush());
  }
}
