/**
 * Listens to the pointer on one root element and passes each event, under the hub's own names, to
 * the handlers registered for it. The DOM listeners are attached once, in the constructor, and
 * share an abort signal that also marks the hub as disposed.
 */
export interface ChartPointerEvent {
  event: MouseEvent;
  target: EventTarget | null;
  topTarget: EventTarget | null;
  offsetX: number;
  offsetY: number;
}

export type PointerEventName = "click" | "mousemove" | "globalout";
export type PointerEventHandler = (event: ChartPointerEvent) => void;

const DOM_EVENTS = { click: "click", mousemove: "mousemove", mouseleave: "globalout" } as const;

/** Reports clicks, moves and the leaving of the pointer to the chart's editor. */
export class ZrEventHub {
  readonly #handlers = new Map<PointerEventName, Set<PointerEventHandler>>();
  readonly #listening = new AbortController();

  constructor(root: Element) {
    // Without matchMedia, hovering is assumed. Where the main pointer can't hover, only clicks are
    // listened for.
    const hovers = typeof matchMedia !== "function" || matchMedia("(hover: hover)").matches;
    for (const [domName, name] of Object.entries(DOM_EVENTS)) {
      if (name !== "click" && !hovers) continue;
      root.addEventListener(domName, (event) => this.emit(name, event as MouseEvent), {
        signal: this.#listening.signal,
      });
    }
  }

  on(name: PointerEventName, handler: PointerEventHandler) {
    // A disposed hub stays empty: its listeners are gone for good.
    if (this.#listening.signal.aborted) return;
    // A set keeps a handler registered twice from being called twice.
    const handlers = this.#handlers.get(name) ?? new Set();
    this.#handlers.set(name, handlers.add(handler));
  }

  /** Without a handler, removes all handlers of this name. */
  off(name: PointerEventName, handler?: PointerEventHandler) {
    if (handler) this.#handlers.get(name)?.delete(handler);
    else this.#handlers.delete(name);
  }

  emit(name: PointerEventName, event: MouseEvent) {
    const { target, offsetX, offsetY } = event;
    const passed: ChartPointerEvent = { event, target, topTarget: target, offsetX, offsetY };
    // The set is read live, so a handler that another one removes before its turn is skipped.
    for (const handler of this.#handlers.get(name) ?? []) {
      try {
        handler(passed);
      } catch (error) {
        // One faulty listener must not keep the event from the others.
        console.error("[D3ChartAdapter] zr handler threw", error);
      }
    }
  }

  dispose() {
    this.#listening.abort();
    this.#handlers.clear();
  }
}
