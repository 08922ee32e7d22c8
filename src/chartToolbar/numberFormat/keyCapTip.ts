import { element } from "../../ui/element";
import { detectPlatform } from "../../ui/platform";
import { shortcutKeyCaps } from "../shortcuts/match";
import { SHORTCUTS } from "../shortcuts/records";
import { injectFormatControlStyles } from "./formatControlStyles";

const EDGE_PX = 4;
const GAP_PX = 8;

/** One for the whole page. */
let formatTip: HTMLElement | undefined;

/** Names the element, and the keys of its shortcut, while the pointer is over it. */
export function bindKeyCapTip(anchor: HTMLElement, text: string, shortcutId?: string): void {
  anchor.addEventListener("mouseenter", () => showTip(anchor, text, shortcutId));
  anchor.addEventListener("mouseleave", hideKeyCapTip);
  anchor.addEventListener("click", hideKeyCapTip);
}

/** For controls that are removed while the pointer is over them, and so get no "pointerleave". */
export function hideKeyCapTip(): void {
  formatTip?.classList.remove("is-open");
}

function showTip(anchor: HTMLElement, text: string, shortcutId: string | undefined): void {
  injectFormatControlStyles();
  formatTip ??= element("div", "pv-fmt-tip");
  const shortcut = SHORTCUTS.find(({ id }) => id === shortcutId);
  const platform = detectPlatform();
  // A Mac's caps are signs; words need room between them.
  const caps = shortcut && shortcutKeyCaps(shortcut, platform).join(platform === "mac" ? "" : " ");
  const keys = caps ? [element("kbd", "", caps)] : [];
  formatTip.replaceChildren(text, ...keys);
  formatTip.classList.add("is-open");
  Object.assign(formatTip.style, { left: "0", top: "0" });
  // Of two layers at the top of the page the later one covers, and a popup may have opened since.
  document.body.append(formatTip);

  const { offsetWidth: width, offsetHeight: height } = formatTip;
  const box = anchor.getBoundingClientRect();
  const left = Math.min(box.left + (box.width - width) / 2, window.innerWidth - width - EDGE_PX);
  formatTip.style.left = `${Math.max(EDGE_PX, left)}px`;
  formatTip.style.top = `${Math.max(EDGE_PX, box.top - height - GAP_PX)}px`;
}
