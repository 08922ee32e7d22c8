// The menu of the timeline. It shows the entries that it is given; at most one is open in the page.

import { element, withAttributes } from "../../ui/element";
import { rovingFocus } from "../../ui/focus/focus";
import { dismissOn } from "../../ui/popups/dismiss";
import { computeFixedPosition, pointAnchor, viewportOf } from "../../ui/popups/placement";
import { injectStyle } from "../../ui/style/injectStyle";
import { Z_INDEX } from "../../ui/style/zIndex";

export interface GanttMenuItem {
  label: string;
  run(): void;
  separatorAbove?: boolean;
}

/** The rows look like those of the format bar's menus. */
const GANTT_MENU_STYLES = `
.pv-gantt-context-menu {
  position: fixed;
  z-index: ${Z_INDEX.timelineMenu};
  display: flex;
  flex-direction: column;
  gap: 1px;
  box-sizing: border-box;
  min-width: 168px;
  padding: 5px;
  border: 1px solid var(--pv-border);
  border-radius: var(--pv-radius-lg);
  outline: none;
  background: var(--pv-surface-raised);
  box-shadow: var(--pv-shadow-floating);
  font-family: var(--pv-font-sans);
}
.pv-gantt-context-menu .pv-legend-menu-sep { background: var(--pv-border-subtle); }
`;

let opening: AbortController | undefined;

/** Opens at a client point. `onClose` is called after a choice and after Escape, not after a press elsewhere. */
export function openGanttContextMenu(
  x: number,
  y: number,
  items: readonly GanttMenuItem[],
  onClose?: () => void,
) {
  injectStyle("plovinta-gantt-context-menu-styles", GANTT_MENU_STYLES);
  closeGanttContextMenu();
  const rows = items.flatMap((item) => menuRows(item, onClose));
  const menu = withAttributes(element("div", "pv-gantt-context-menu", ...rows), {
    role: "menu",
    "aria-label": "Timeline",
    "data-qd-no-drag": "true",
    tabindex: "-1",
  });
  document.body.append(menu);
  const { left, top } = computeFixedPosition({
    anchor: pointAnchor(x, y),
    panel: { width: menu.offsetWidth, height: menu.offsetHeight },
    viewport: viewportOf(menu),
    prefer: "below",
    gap: 0,
  });
  Object.assign(menu.style, { left: `${left}px`, top: `${top}px` });

  opening = new AbortController();
  const { signal } = opening;
  signal.addEventListener("abort", () => menu.remove());
  dismissOn({
    panel: menu,
    signal,
    onDismiss(reason) {
      closeGanttContextMenu();
      if (reason === "escape") onClose?.();
    },
  });
  rovingFocus(menu, "[role='menuitem']", signal);
  menu.focus({ preventScroll: true });
}

export function closeGanttContextMenu() {
  opening?.abort();
  opening = undefined;
}

function menuRows({ label, run, separatorAbove }: GanttMenuItem, onClose?: () => void): HTMLElement[] {
  const button = withAttributes(element("button", "pv-legend-pos-item", element("span", "", label)), {
    type: "button",
    role: "menuitem",
    tabindex: "-1",
  });
  button.addEventListener("pointerdown", (press) => press.stopPropagation());
  button.addEventListener("click", (click) => {
    click.preventDefault();
    click.stopPropagation();
    closeGanttContextMenu();
    run();
    onClose?.();
  });
  if (!separatorAbove) return [button];
  return [withAttributes(element("div", "pv-legend-menu-sep"), { role: "separator" }), button];
}
