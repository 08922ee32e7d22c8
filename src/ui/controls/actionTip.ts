// The page's one tip, which names a control and its key caps: centred above it, or below where the window ends.

import { injectStyle } from "../style/injectStyle";
import { Z_INDEX } from "../style/zIndex";

/** Least distance from the window's edges. */
const EDGE_PX = 4;

let tip: HTMLElement | undefined;

/** Shows the tip while the pointer or focus is on the element; leave its `title` empty. */
export function attachActionTip(element: HTMLElement, text: string, keyCaps: readonly string[] = []) {
  const show = () => showActionTip(element, text, keyCaps);
  element.addEventListener("pointerenter", show);
  element.addEventListener("focus", show);
  element.addEventListener("pointerleave", hideActionTip);
  element.addEventListener("blur", hideActionTip);
}

function showActionTip(anchor: Element, text: string, keyCaps: readonly string[] = []) {
  tip ??= createTip();
  // of two layers at the top of the page the later one covers, and a popup may have opened since
  if (tip !== document.body.lastElementChild) document.body.append(tip);
  tip.textContent = text;
  if (keyCaps.length > 0) {
    const keys = document.createElement("span");
    keys.className = "qd-action-tip-key";
    keys.textContent = keyCaps.join(" ");
    tip.append(keys);
  }
  const box = anchor.getBoundingClientRect();
  const reach = tip.offsetWidth / 2 + EDGE_PX;
  const isBelow = box.top < tip.offsetHeight + 2 * EDGE_PX;
  tip.style.left = `${Math.max(reach, Math.min(box.left + box.width / 2, window.innerWidth - reach))}px`;
  tip.style.top = `${isBelow ? box.bottom : box.top}px`;
  tip.classList.toggle("is-below", isBelow);
  tip.classList.add("qd-action-tip--visible");
}

export function hideActionTip() {
  tip?.classList.remove("qd-action-tip--visible");
}

function createTip() {
  injectStyle("pv-ui-action-tip-styles", ACTION_TIP_STYLES);
  const element = document.createElement("div");
  element.className = "qd-action-tip";
  element.role = "tooltip";
  document.addEventListener("pointerdown", hideActionTip, { capture: true });
  document.addEventListener("keydown", ({ key }) => key === "Escape" && hideActionTip(), { capture: true });
  return element;
}

const ACTION_TIP_STYLES = `
.qd-action-tip {
  position: fixed;
  z-index: ${Z_INDEX.top};
  box-sizing: border-box;
  width: max-content;
  padding: 5px 8px;
  border: 1px solid color-mix(in oklab, var(--pv-background) 12%, transparent);
  border-radius: var(--pv-radius);
  background: var(--pv-foreground);
  box-shadow: var(--pv-shadow-raised);
  color: var(--pv-background);
  font: var(--pv-weight-regular) var(--pv-text-xs) / 1.3 var(--pv-font-sans);
  white-space: nowrap;
  transform: translate(-50%, calc(-100% - 6px));
  opacity: 0;
  pointer-events: none;
  transition: opacity var(--pv-duration-fast) var(--pv-ease-standard);
}
.qd-action-tip.is-below { transform: translate(-50%, 6px); }
.qd-action-tip--visible { opacity: 1; }
.qd-action-tip-key {
  display: inline-block;
  margin-left: 5px;
  padding: 0 4px;
  border: 1px solid color-mix(in oklab, var(--pv-background) 18%, transparent);
  border-radius: var(--pv-radius-4);
  background: color-mix(in oklab, var(--pv-background) 14%, transparent);
  font-size: var(--pv-text-2xs);
  font-weight: var(--pv-weight-medium);
}
@media (prefers-reduced-motion: reduce) { .qd-action-tip { transition-duration: var(--pv-duration-instant); } }
`;
