import type { Point } from "../../base/rect";
import type { RunningGanttDrag } from "../../chart/gantt/ganttDrag";
import { holdKeys, type TrackedDrag, trackDrag } from "../../ui/trackDrag";
import type { Drag, Gestures, Stage, TrackOptions } from "./editorCore";

/** Set on the page's body while a part is dragged, so that the cursor doesn't flicker as parts move under it. */
const DRAGGING_CLASS = "pv-dragging";

export class PointerGestures implements Gestures {
  readonly #stage: Stage;
  readonly #signal: AbortSignal;
  readonly #onChange: () => void;
  readonly #onMoved: () => void;
  /** Also a press that hasn't become a drag yet. */
  #press: TrackedDrag | undefined;
  #isDraggingPart = false;

  constructor(stage: Stage, signal: AbortSignal, onChange: () => void, onMoved: () => void) {
    this.#onMoved = onMoved;
    this.#stage = stage;
    this.#signal = signal;
    this.#onChange = onChange;
    signal.addEventListener("abort", () => this.cancel());
  }

  get isDragging(): boolean {
    return this.#isDraggingPart || this.#stage.box.isDragging();
  }

  /** A press is being followed, so that it can't also move the frame. */
  get hasPress(): boolean {
    return this.#press !== undefined;
  }

  track(press: PointerEvent, begin: (from: Point) => Drag | undefined, options: TrackOptions = {}) {
    const from = this.#stage.clientToChart(press);
    if (press.button !== 0 || !from || this.hasPress || this.isDragging) return;
    const pressed = new AbortController();
    let drag: Drag | undefined;
    this.#press = { cancel: () => pressed.abort() };
    trackDrag(press, {
      ...options,
      signal: pressed.signal,
      onStart: () => {
        this.#setDragging(true);
        drag = begin(from);
        if (!drag) pressed.abort();
      },
      onMove: (event) => {
        const to = this.#stage.clientToChart(event);
        if (to) drag?.move(to, event);
        if (!drag?.drawsRing) this.#onMoved();
      },
      onEnd: ({ cancelled }) => {
        this.#end(() => (cancelled ? drag?.cancel() : drag?.drop()));
        if (drag) this.#swallowClosingClick(!cancelled);
      },
    });
  }

  /** Counts a drag that the chart view runs by itself as this editor's gesture. */
  adopt({ cancel, ended }: RunningGanttDrag) {
    this.cancel();
    this.#press = {
      cancel: () => {
        cancel();
        this.#swallowClosingClick(false);
      },
    };
    this.#setDragging(true);
    holdKeys(ended, () => this.cancel());
    // Listens on the window, so that the view has handled the move before.
    window.addEventListener("pointermove", this.#onMoved, { signal: ended });
    ended.addEventListener("abort", () => this.#end());
  }

  cancel() {
    this.#press?.cancel();
  }

  /** Listeners are notified of the end after `finish`, when the preview is gone. */
  #end(finish?: () => void) {
    const wasDragging = this.#isDraggingPart;
    this.#press = undefined;
    if (!wasDragging) return;
    this.#setDragging(false);
    getSelection()?.removeAllRanges();
    finish?.();
    this.#onChange();
  }

  #setDragging(isOn: boolean) {
    this.#isDraggingPart = isOn;
    this.#stage.chart.view.showsDragPreview = isOn;
    document.body.classList.toggle(DRAGGING_CLASS, isOn);
    if (isOn) this.#onChange();
  }

  /** After Escape the pointer is still down, and its click is yet to come. */
  #swallowClosingClick(isReleased: boolean) {
    const done = new AbortController();
    const listening = { capture: true, signal: AbortSignal.any([done.signal, this.#signal]) };
    const endSoon = () => setTimeout(() => done.abort());
    const swallow = (click: MouseEvent) => {
      // A key that presses a button makes a click too.
      if (click.isTrusted && click.detail === 0) return;
      done.abort();
      click.preventDefault();
      click.stopImmediatePropagation();
    };
    window.addEventListener("click", swallow, listening);
    window.addEventListener("pointerdown", () => done.abort(), listening);
    if (isReleased) endSoon();
    else for (const type of ["pointerup", "pointercancel"]) window.addEventListener(type, endSoon, listening);
  }
}
