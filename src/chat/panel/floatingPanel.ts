// The additional parts of the floating chat: a pill to which it shrinks, and a head by which it is dragged.

import { clamp } from "../../base/clamp";
import { element } from "../../ui/element";
import { isElement } from "../../ui/focus/focus";
import { chatMark, plainButton } from "./chatControls";
import type { ChatPanelOptions } from "./chatPanelTypes";

/**
 * With anchorRect, the panel shrinks towards that rectangle and focus is left alone; without it,
 * the pill is both the target and the next focus. The panel and head stay the caller's: they are
 * animated, moved and listened to here, but not created or removed.
 */
export interface FloatingOptions extends Pick<ChatPanelOptions, "anchorRect"> {
  panel: HTMLElement;
  head: HTMLElement;
  pillText: string;
  onPillPress(): void;
}

/**
 * The 1.18 control point carries the panel slightly past its full size before it settles. There is
 * no fill, so the panel falls back to its own styles at the end.
 */
const OPEN = { duration: 260, easing: "cubic-bezier(0.22, 1.18, 0.36, 1)" };
/**
 * The forwards fill holds the panel collapsed and transparent until the finish handler hides it;
 * without it, the full panel could flash up again.
 */
const CLOSE = { duration: 200, easing: "cubic-bezier(0.4, 0, 0.2, 1)", fill: "forwards" } as const;
/**
 * A panel 400px wide ends up 64px wide.
 */
const COLLAPSED_SCALE = 0.16;
const FADE_IN = { opacity: [0, 1] };
const FADE_OUT = { opacity: [1, 0] };

/**
 * Switches between the panel and its pill, one of which is hidden while the other rests on screen.
 * Both directions first cancel what is running, then measure, then animate, so a change of mind
 * halfway starts from clean geometry.
 */
export class FloatingPanel {
  /**
   * Created hidden and not inserted here: the owner has to place it in the document, and it must
   * be there to be measured as the target.
   */
  readonly pill: HTMLButtonElement;

  readonly #options: FloatingOptions;
  readonly #busyDot = element("span", "pv-chat-pill-busy");
  /**
   * The panel's own animation comes first, as minimise() waits for that entry to finish.
   */
  #animations: Animation[] = [];
  #isMinimised = false;

  constructor(options: FloatingOptions) {
    this.#options = options;
    const mark = chatMark("pv-chat-mark", { size: 16 });
    // A press only calls onPillPress; opening the panel again takes a call to restore().
    this.pill = plainButton("pv-chat-pill", options.onPillPress, mark, options.pillText, this.#busyDot);
    this.pill.ariaLabel = "Open Plovinta assistant";
    this.pill.hidden = true;
    this.#busyDot.hidden = true;
    options.head.addEventListener("pointerdown", (event) => this.#drag(event));
  }

  /** True from the moment that the panel starts to shrink. */
  get isMinimised(): boolean {
    return this.#isMinimised;
  }

  setBusy(isBusy: boolean): void {
    this.#busyDot.hidden = !isBusy;
  }

  /**
   * The panel stays opaque until 60% of the eased progress while it moves and shrinks, and its
   * content fades out in the first 80ms, so that squeezed text is hardly seen.
   */
  minimise(): void {
    const { panel, anchorRect } = this.#options;
    this.#isMinimised = true;
    // Cancelling comes before measuring, because a running transform would distort the panel's
    // rectangle.
    this.#cancelAnimations();
    const transform = this.#collapsedTransform();
    // Without a transform, the panel fades out in place in 100ms.
    this.#animations = transform
      ? [
          panel.animate(
            [
              { transform: "none", opacity: 1 },
              { opacity: 1, offset: 0.6 },
              { transform, opacity: 0 },
            ],
            CLOSE,
          ),
          ...this.#content().map((part) =>
            part.animate(FADE_OUT, { duration: 80, easing: "ease-in", fill: "forwards" }),
          ),
        ]
      : [panel.animate(FADE_OUT, { duration: 100, easing: "ease-in", fill: "forwards" })];
    // Cancelling an animation doesn't fire its finish event, so a restore() or dispose() in midway
    // also calls off this hiding. The content's 80ms fades are over by the time the panel's 200ms
    // are.
    this.#animations[0].onfinish = () => {
      // The panel is hidden before the animations are cancelled, as cancelling drops the forwards
      // fill and would show it at full size. The cancelling is still needed, or the content would
      // stay transparent.
      panel.hidden = true;
      this.pill.hidden = false;
      this.#cancelAnimations();
      // Focus works only now that the pill is no longer hidden.
      if (!anchorRect) this.pill.focus();
    };
  }

  restore(): void {
    const { panel } = this.#options;
    this.#isMinimised = false;
    this.#cancelAnimations();
    // A hidden panel has an empty rectangle, so it must be shown before the transform is worked
    // out from it.
    panel.hidden = false;
    const transform = this.#collapsedTransform();
    this.pill.hidden = true;
    // The content waits 110ms and fades in for 150ms, ending with the panel at 260ms. The
    // backwards fill keeps it transparent during the wait. Nothing fills forwards, so no finish
    // handler has to tidy up.
    this.#animations = transform
      ? [
          panel.animate(
            [
              { transform, opacity: 0 },
              { opacity: 1, offset: 0.3 },
              { transform: "none", opacity: 1 },
            ],
            OPEN,
          ),
          ...this.#content().map((part) =>
            part.animate(FADE_IN, { duration: 150, delay: 110, fill: "backwards" }),
          ),
        ]
      : [panel.animate(FADE_IN, { duration: 120, easing: "ease-out" })];
  }

  /**
   * Also stops a pending minimise() from hiding the panel later. Only the pill is removed.
   */
  dispose(): void {
    this.#cancelAnimations();
    this.pill.remove();
  }

  #cancelAnimations(): void {
    // The splice empties the list as it hands over the entries, so a repeated call finds nothing
    // to cancel.
    for (const animation of this.#animations.splice(0)) animation.cancel();
  }

  /** The sessions menu is hidden by its own opacity, which a fade would override. */
  #content(): Element[] {
    return [...this.#options.panel.children].filter((part) => !part.classList.contains("pv-chat-sessions"));
  }

  /** Moves the panel's centre to that of the anchor. Null when the user prefers less motion. */
  #collapsedTransform(): string | null {
    const { panel, anchorRect } = this.#options;
    if (matchMedia("(prefers-reduced-motion: reduce)").matches) return null;
    // Asked for on every call, so an anchor that has moved since is still met.
    const anchor = anchorRect?.() ?? this.#pillRect();
    const from = panel.getBoundingClientRect();
    // An anchor at x 1000 and 40px wide has its centre at 1020; a panel at x 600 and 400px wide
    // has its centre at 800, so dx is 220.
    const dx = anchor.x + anchor.width / 2 - (from.x + from.width / 2);
    const dy = anchor.y + anchor.height / 2 - (from.y + from.height / 2);
    // The translation stands before the scale, so its distances aren't scaled down with the panel.
    return `translate(${dx}px, ${dy}px) scale(${COLLAPSED_SCALE})`;
  }

  #pillRect(): DOMRect {
    // A hidden pill has no box to measure. It is shown and put back within the same task, so the
    // browser doesn't paint it in between.
    const wasHidden = this.pill.hidden;
    this.pill.hidden = false;
    const rect = this.pill.getBoundingClientRect();
    this.pill.hidden = wasHidden;
    return rect;
  }

  #drag(press: PointerEvent): void {
    // The whole path is searched, since a press on a button's icon has the icon as its target. The
    // path also holds nodes that aren't elements, such as the document.
    const isOnButton = press.composedPath().some((node) => isElement(node) && node.localName === "button");
    if (press.button !== 0 || isOnButton) return;
    const { panel, head } = this.#options;
    // Each move is reckoned from this rectangle and the point of the press, so errors don't add up
    // along the way.
    const start = panel.getBoundingClientRect();
    const { innerWidth = 1200, innerHeight = 800 } = panel.ownerDocument.defaultView ?? {};
    const drag = new AbortController();
    const move = ({ clientX, clientY }: PointerEvent) => {
      // With a start at x 700, a 400px panel and a 1200px window, left may reach 800: a pointer
      // moved 150px to the right gives 850, which is held at 800. If the panel is wider than the
      // window, the upper limit becomes 0 and its left edge stays in view.
      const left = clamp(start.x + clientX - press.clientX, 0, Math.max(0, innerWidth - start.width));
      const top = clamp(start.y + clientY - press.clientY, 0, Math.max(0, innerHeight - start.height));
      // Setting right and bottom to auto releases any edges that the stylesheet pinned, so that
      // left and top alone place the panel.
      panel.style.inset = `${top}px auto auto ${left}px`;
    };
    // Capture keeps the moves coming to the head when the pointer leaves it.
    head.setPointerCapture(press.pointerId);
    head.addEventListener("pointermove", move, { signal: drag.signal });
    // The browser gives up the capture on release and on cancel alike, so this one event ends the
    // drag, and the abort removes both listeners.
    head.addEventListener("lostpointercapture", () => drag.abort(), { signal: drag.signal });
  }
}
