// How every popup closes: Escape closes the topmost one, a press outside closes all that it is outside of.
import { isElement } from "../focus/focus";

export interface DismissOptions {
  /** Presses inside it never dismiss. */
  panel: Element;
  /** One for each opening of the panel; aborting it ends the dismissal. */
  signal: AbortSignal;
  /** Selector of elements elsewhere in the page that count as part of the panel, such as a nested popup. */
  inside?: string;
  /** False leaves Escape to the panels beneath; a predicate may refuse a single Escape. */
  escape?: false | (() => boolean);
  outside?: false;
  /** The control that opened the panel and toggles it by itself. */
  opener?: Element;
  /** The caller closes the panel. */
  onDismiss: (reason: "escape" | "outside", event: Event) => void;
}

/** "panel": the press closed a panel. "selection": it cleared the chart's selection. */
export type EventTag = "panel" | "selection";

/** Open panels that close on Escape, topmost last, in all documents of the page. */
const escapeLayers: Element[] = [];
const handledEscapes = new WeakSet<Event>();
const eventTags = new WeakMap<Event, Set<EventTag>>();

export function dismissOn(options: DismissOptions) {
  const { panel, signal, opener, onDismiss } = options;
  if (signal.aborted) return;
  const doc = panel.ownerDocument;
  const listening = { capture: true, signal };
  const countsAsInside = (node: EventTarget) =>
    options.inside !== undefined && isElement(node) && node.closest(options.inside) !== null;

  const mayEscape = options.escape;
  if (mayEscape !== false) {
    escapeLayers.push(panel);
    signal.addEventListener("abort", () => escapeLayers.splice(escapeLayers.lastIndexOf(panel), 1), {
      once: true,
    });
    doc.addEventListener(
      "keydown",
      (event) => {
        if (event.key !== "Escape" || handledEscapes.has(event)) return;
        if (event.target && countsAsInside(event.target)) return;
        const top = topmostLayer(doc);
        if ((top && top !== panel) || mayEscape?.() === false) return;
        handledEscapes.add(event);
        event.preventDefault();
        event.stopPropagation();
        onDismiss("escape", event);
      },
      listening,
    );
  }

  if (options.outside === false) return;
  doc.addEventListener(
    "pointerdown",
    (event) => {
      const path = event.composedPath();
      if (path.includes(panel) || (opener && path.includes(opener)) || path.some(countsAsInside)) return;
      tagEvent(event, "panel");
      onDismiss("outside", event);
    },
    listening,
  );
}

/** Tells later listeners of the same event what it has already done. */
export function tagEvent(event: Event, tag: EventTag) {
  const tags = eventTags.get(event) ?? new Set();
  eventTags.set(event, tags.add(tag));
}

export function eventHasTag(event: Event, tags: readonly EventTag[]) {
  const present = eventTags.get(event);
  return present !== undefined && tags.some((tag) => present.has(tag));
}

/** Panels that were opened after this one and are still open. */
export function layersAbove(panel: Element) {
  return escapeLayers.slice(escapeLayers.lastIndexOf(panel) + 1).filter((layer) => layer.isConnected);
}

function topmostLayer(doc: Document) {
  return escapeLayers.findLast((layer) => layer.isConnected && layer.ownerDocument === doc);
}
