// How popups leave, and whether anything may move at all.

export function prefersReducedMotion(view: Window = window) {
  return view.matchMedia("(prefers-reduced-motion: reduce)").matches;
}

/**
 * A short fade and shrink; `done` then hides or removes the element, at once when nothing may move.
 * Cancelling the animation keeps the element open, and `done` is never called.
 */
export function playPopupExit(element: Element, done: () => void): Animation | undefined {
  if (prefersReducedMotion(element.ownerDocument.defaultView ?? window)) {
    done();
    return undefined;
  }
  // "scale" leaves the transform, and so any shift into the window, as it is
  const animation = element.animate(
    [
      { opacity: 1, scale: 1 },
      { opacity: 0, scale: 0.98 },
    ],
    { duration: 90, easing: "cubic-bezier(0.2, 0, 0, 1)", fill: "forwards" },
  );
  animation.onfinish = () => {
    animation.cancel();
    done();
  };
  return animation;
}

/** For a panel that opens again while it leaves. */
export function cancelAnimations(element: Element) {
  for (const animation of element.getAnimations()) animation.cancel();
}
