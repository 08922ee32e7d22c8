// Lets the user work under the bars: they fade while a drag passes near them or they cover a field being typed in.
import { containsPoint, growRect, type Point, type Rect, rectsOverlap } from "../../base/rect";
import { isElement } from "../../ui/focus/focus";
import { prefersReducedMotion } from "../../ui/popups/popupMotion";
import { injectStyle } from "../../ui/style/injectStyle";
import { listenKeys } from "../shortcuts/listenKeys";

export interface StayClearOptions {
  /**
   * Called anew at each evaluation, so bars may come and go. They must keep their order within one
   * evaluation.
   */
  bars(): readonly HTMLElement[];
  enabled(): boolean;
  signal: AbortSignal;
}

const RECEDED_OPACITY = 0.12;
const RECEDE_MS = 90;
const RETURN_MS = 220;
const STAY_CLEAR_IDLE_MS = 700;
const STAY_CLEAR_MOVE_PX = 3;
const NEAR_PX = 12;
/** The pill and the tips stand above a bar. */
const NEAR_ABOVE_PX = 40;
const DRAG_MARGIN_PX = 24;
const WORK_MARGIN_PX = 6;
const ANIMATION_ID = "pv-stay-clear";
const QUIET_KEYS = ["Shift", "Meta", "Control", "Alt", "Escape"];

export const injectStayClearStyles = () =>
  injectStyle("pv-stay-clear-styles", ".pv-receded, .pv-receded * { pointer-events: none !important; }");

/**
 * Scrolling, typing or dragging outside the bars starts a spell of activity, which ends 700 ms
 * after the last of it. During a spell, each bar is checked against the pointer and the focused
 * field, at most once per frame. When the spell ends, all bars return.
 */
export function keepBarsClear({ bars, enabled, signal }: StayClearOptions): void {
  injectStayClearStyles();
  // Until the first move the pointer is unknown, and this point is near no bar.
  let pointer: Point = { x: -Infinity, y: -Infinity };
  let press: { at: Point; hasMoved: boolean } | undefined;
  let isActive = false;
  let idleTimer: number | undefined;
  let frame = 0;

  // Menus are looked for by class, since they needn't stand inside a bar's element. What happens
  // in either is use of the bars, not work under them.
  const isInside = (target: EventTarget | null) =>
    target !== null &&
    isElement(target) &&
    (target.closest(".pv-fbar-menu, .qd-dropdown-menu") !== null ||
      bars().some((bar) => bar.contains(target)));

  function isInTheWay(bar: HTMLElement, field: Rect | undefined): boolean {
    const rect = bar.getBoundingClientRect();
    // A bar without a width has nothing to hide, and one with an open menu is in use.
    if (rect.width === 0 || bar.querySelector('[aria-expanded="true"], .is-open')) return false;
    const around = growRect(rect, NEAR_PX);
    const higher = NEAR_ABOVE_PX - NEAR_PX;
    // A free pointer near the bar keeps it, even over the field being typed in, so that it can be
    // reached. For a bar from y = 100 to 140 that zone runs from 60 to 152, with more room above
    // for the pill.
    if (!press && containsPoint({ ...around, y: around.y - higher, height: around.height + higher }, pointer))
      return false;
    if (press?.hasMoved && containsPoint(growRect(rect, DRAG_MARGIN_PX), pointer)) return true;
    return field !== undefined && rectsOverlap(growRect(field, WORK_MARGIN_PX), rect);
  }

  function evaluate() {
    frame = 0;
    const mayRecede = isActive && enabled();
    const field = mayRecede && !isInside(document.activeElement) ? focusedFieldRect() : undefined;
    // Measures all bars before changing any, so that layout reads and style changes don't
    // alternate.
    const receded = bars().map((bar) => mayRecede && isInTheWay(bar, field));
    for (const [index, bar] of bars().entries()) setReceded(bar, receded[index]);
  }

  function requestEvaluation() {
    // The id stays set until evaluate clears it, so further requests in the same frame add
    // nothing.
    frame ||= requestAnimationFrame(evaluate);
  }

  function noteActivity() {
    // Turning the feature off during a spell doesn't end it here; evaluate asks again and lets the
    // bars return.
    if (!isActive && !enabled()) return;
    isActive = true;
    requestEvaluation();
    clearTimeout(idleTimer);
    // No timer runs during a press, so the bars stay faded while a drag is held still. endPress
    // starts it.
    if (press) return;
    idleTimer = window.setTimeout(() => {
      isActive = false;
      requestEvaluation();
    }, STAY_CLEAR_IDLE_MS);
  }

  function endPress() {
    const hadMoved = press?.hasMoved;
    press = undefined;
    // Activity during a press, such as a key, has left no timer running.
    if (hadMoved || isActive) noteActivity();
  }

  const listen = <Type extends keyof WindowEventMap>(
    type: Type,
    listener: (event: WindowEventMap[Type]) => void,
  ) => window.addEventListener(type, listener, { capture: true, passive: true, signal });
  listen("pointerdown", ({ button, target, clientX: x, clientY: y }) => {
    // A press that begins on a bar or menu isn't recorded, so dragging from there fades nothing.
    if (button === 0 && !isInside(target)) press = { at: { x, y }, hasMoved: false };
  });
  listen("pointermove", ({ clientX: x, clientY: y }) => {
    pointer = { x, y };
    // Once passed, the threshold stays passed, even if the pointer comes back. A move by (2, 2) is
    // about 2.8 px and doesn't count yet; (3, 0) does.
    if (press) press.hasMoved ||= Math.hypot(x - press.at.x, y - press.at.y) >= STAY_CLEAR_MOVE_PX;
    if (press?.hasMoved) noteActivity();
    else if (isActive) requestEvaluation();
  });
  listen("pointerup", endPress);
  listen("pointercancel", endPress);
  listen("wheel", ({ target }) => isInside(target) || noteActivity());
  const stopListeningToKeys = listenKeys(({ metaKey, ctrlKey, altKey, key, target }) => {
    // Shortcuts, bare modifiers and Escape aren't typing, so they leave the bars alone.
    if (!metaKey && !ctrlKey && !altKey && !QUIET_KEYS.includes(key) && !isInside(target)) noteActivity();
  });
  // The signal removes the window listeners itself; the rest is undone here, and faded bars are
  // given back.
  signal.addEventListener("abort", () => {
    stopListeningToKeys();
    clearTimeout(idleTimer);
    cancelAnimationFrame(frame);
    for (const bar of bars()) setReceded(bar, false);
  });
}

function focusedFieldRect(): Rect | undefined {
  const field = document.activeElement;
  if (!(field instanceof HTMLElement) || !(field.isContentEditable || field.matches("input, textarea")))
    return undefined;
  const rect = field.getBoundingClientRect();
  // A field without an area covers nothing and can't be covered.
  return rect.width > 0 && rect.height > 0 ? rect : undefined;
}

function setReceded(bar: HTMLElement, isReceded: boolean) {
  // Without this, each evaluation would restart the fade.
  if (bar.classList.contains("pv-receded") === isReceded) return;
  bar.classList.toggle("pv-receded", isReceded);
  // Read before the running animation is cancelled, so that a fade reversed halfway goes on from
  // the opacity it had reached.
  const { opacity } = getComputedStyle(bar);
  for (const animation of bar.getAnimations()) if (animation.id === ANIMATION_ID) animation.cancel();
  const duration = prefersReducedMotion() ? 0 : isReceded ? RECEDE_MS : RETURN_MS;
  // Fading out holds its last value for as long as the bar is receded. The return holds nothing,
  // which leaves the opacity to the stylesheet again.
  bar.animate(
    { opacity: [opacity, String(isReceded ? RECEDED_OPACITY : 1)] },
    { id: ANIMATION_ID, duration, easing: "ease", fill: isReceded ? "forwards" : "none" },
  );
}
