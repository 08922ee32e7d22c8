// Shared by the drags of all handles.

import { plainCopy, samePlain } from "../../base/plainCopy";
import { deltaBetween, type Point } from "../../base/rect";
import { drawTooltip } from "../../chartView/overlay/tooltip";
import type { ChartSpec } from "../../kernel/model/chartModel";
import type { ClientPoint, Drag, EditorCore, Stage } from "../core/editorCore";

type BeginDrag = (from: Point) => Drag | undefined;

/** The drag begins with the press, without a threshold, and after all animations have ended. */
export function trackHandle(core: EditorCore, press: PointerEvent, begin: BeginDrag) {
  const beginAtRest: BeginDrag = (from) => {
    core.flush();
    core.stage.chart.settle();
    return begin(from);
  };
  core.gestures.track(press, beginAtRest, { thresholdPx: 0 });
}

/** Tells the drags of one handle from all other gestures. */
export class HandleDrags {
  readonly #core: EditorCore;
  #isOwn = false;

  constructor(core: EditorCore) {
    this.#core = core;
    core.on("gesture", () => {
      this.#isOwn &&= core.gestures.isDragging;
    });
  }

  get isRunning(): boolean {
    return this.#isOwn && this.#core.gestures.isDragging;
  }

  get isOtherRunning(): boolean {
    return !this.#isOwn && this.#core.gestures.isDragging;
  }

  track(press: PointerEvent, begin: BeginDrag) {
    const { gestures } = this.#core;
    if (gestures.isDragging) return;
    this.#isOwn = true;
    trackHandle(this.#core, press, begin);
    this.#isOwn = gestures.isDragging;
  }
}

/** How far the pointer has come, in chart units. The chart's origin may have moved on screen since the press. */
export const travelSince = (stage: Stage, press: ClientPoint, to: Point): Point =>
  deltaBetween(stage.clientToChart(press) ?? to, to);

/** The edits of a drag under which the chart is laid out anew. They make one undo step. */
export interface LiveEdit {
  /** Draws the chart of the press with this change, in place of the last one. */
  show(change: (spec: ChartSpec) => void): void;
  commit(): void;
  cancel(): void;
}

/** `beforeRender` is called ahead of each change of the drawing, a cancel's too. */
export function beginLiveEdit({ document }: EditorCore, beforeRender?: () => void): LiveEdit {
  const step = document.beginStep();
  const start = document.drawn.spec;
  return {
    show(change) {
      const spec = plainCopy(start);
      change(spec);
      if (samePlain(spec, document.drawn.spec)) return;
      beforeRender?.();
      document.edit((draft) => Object.assign(draft, { spec }), { atOnce: true });
    },
    commit: step.commit,
    cancel() {
      if (samePlain(start, document.drawn.spec)) return step.commit();
      beforeRender?.();
      step.cancel();
    },
  };
}

/** Without lines, removes the tooltip. */
export const showTooltip = ({ chart }: Stage, at?: Point, lines: readonly string[] = []) =>
  drawTooltip(chart.view.layers.focus, at && { ...at, lines });
