const CONTROLS = ":is(button, input, select):enabled";

/**
 * Returns a function that redraws the panel and keeps the focus. A control that is disabled during its request gets
 * the focus back afterwards. If the focused control was removed, the first one of its tile gets it.
 */
export function keepingFocus(root: HTMLElement): (redraw: () => void) => void {
  const page = root.ownerDocument;
  let lost: { key: string | null; tile: Element | null } | undefined;
  return (redraw) => {
    const focused = page.activeElement;
    if (focused && focused !== page.body)
      lost = root.contains(focused)
        ? { key: focused.getAttribute("data-key"), tile: focused.closest(".pv-rs-tile") }
        : undefined;
    redraw();
    if (lost && page.activeElement === page.body) {
      const successor = root.querySelector<HTMLElement>(`[data-key="${CSS.escape(lost.key ?? "")}"]`);
      if (successor?.matches(":disabled")) return;
      (successor ?? lost.tile?.querySelector<HTMLElement>(CONTROLS))?.focus({ preventScroll: true });
    }
    lost = undefined;
  };
}
