// The format bar that floats over a chart while it is edited. It lives in a layer over the chart's frame, with the
// session cluster, the placement banner and the open menu. It has no loop of its own: it refreshes when the
// commands report a render, the selection changes or a tool is armed, and moves when the frame does.
import { element, withAttributes } from "../../ui/element";
import { stopEvent } from "../../ui/stopEvent";
import { injectEditorUiStyles } from "../../ui/style/editorKit";
import { PLACEMENT_STATE_EVENT } from "../commands/placementController";
import type { FloatingBarHost } from "../host";
import { attempt } from "./attempt";
import { createPlacementBanner } from "./banner";
import { createBarContext } from "./barContext";
import { positionBar } from "./barPosition";
import type { ForcedState } from "./button";
import { injectChartStyles } from "./chartStyles";
import { createCustomChartChip } from "./customChartChip";
import { injectFloatingBarStyles } from "./floatingBarStyles";
import { createGrip } from "./gripDrag";
import type { ItemButton } from "./itemButton";
import { createBarMenus, type OpenMenuOptions } from "./menus";
import { createPills } from "./pills";
import { createRecommendationPulse, type RecommendationTarget } from "./recommendationPulse";
import { createItemRow } from "./row";
import { createSessionCluster } from "./sessionCluster";
import { keepBarsClear } from "./stayClear";

export interface FloatingBar {
  refresh(): void;
  /** The host calls it after every change of the selection. */
  onSelection(): void;
  setForcedState(state?: ForcedState["state"], key?: string): void;
  /** Lets this control pulse; without a target, the pulse ends. */
  setRecommendation(target?: RecommendationTarget): void;
  /** The host has run this item by its shortcut. */
  activated(key: string): void;
  showTransientMessage(text: string): void;
  /** The button of an item on show, else that of the session cluster. */
  itemElement(key: string): HTMLButtonElement | undefined;
  focusItem(key: string): void;
  /** Returns false when no menu was open. */
  closeMenu(): boolean;
  /** Moves the session cluster out of the way, in px; zeros put it back. */
  shiftCluster(dx: number, dy: number): void;
  destroy(): void;
}

/** After a click, for what it changed without a render. */
const REFRESH_DELAY_MS = 60;

export function createFloatingBar(host: FloatingBarHost, options: { cluster?: boolean } = {}): FloatingBar {
  injectChartStyles();
  injectEditorUiStyles();
  injectFloatingBarStyles();
  const { root, commands } = host;
  const life = new AbortController();
  const { signal } = life;
  let forced: ForcedState = {};
  let selectedIds = "";
  /** Moving a category gives the selected parts other ids, which is no reason to close the Sort menu. */
  let keepsMenu = false;
  let isRefreshQueued = false;
  let refreshTimer: number | undefined;

  const layer = mountLayer(root, signal);
  const bar = withAttributes(element("div", "pv-fbar"), { role: "toolbar", "aria-label": "Chart actions" });
  const menus = createBarMenus(layer, refreshLater);
  const chip = createCustomChartChip({
    host: root,
    getSpec: () => host.getModel().spec,
    onAskAi: host.askAi,
  });
  const pills = createPills(host.openGuide);
  const grip = createGrip();
  const row = createItemRow({ bar, frameLead: chip.root, signal, run, toggleMenu });
  bar.append(pills.el, grip, row.el);
  layer.append(bar);
  const cluster = options.cluster === false ? undefined : createSessionCluster(host, layer, menus);
  const banner = createPlacementBanner({ layer, root, placement: commands.placement, signal });
  const pulse = createRecommendationPulse(layer, () => host.onRecommendationClicked?.(), signal);
  const place = positionBar({
    host,
    layer,
    bar,
    grip,
    cluster: cluster?.el,
    signal,
    onMoved: menus.followButton,
  });
  const bars = cluster ? [bar, cluster.el] : [bar];
  keepBarsClear({
    bars: () => bars,
    enabled: () => host.staysClear === true,
    signal,
  });

  const shownItem = (key: string | undefined) => row.items().find(({ item }) => item.key === key);

  function newContext() {
    return createBarContext(host, (what) => {
      keepsMenu = what === "category";
    });
  }

  function run({ item, button }: ItemButton) {
    menus.close();
    item.run?.(newContext(), button);
    refreshLater();
  }

  function toggleMenu(built: ItemButton, focusFirst: boolean) {
    if (menus.openKey() === built.item.key) menus.close();
    else openMenu(built, { focusFirst });
  }

  function openMenu({ item, el }: ItemButton, how: OpenMenuOptions) {
    keepsMenu = false;
    if (item.menu) menus.open(item.key, el, item.menu(newContext()), how);
  }

  function openForcedMenu() {
    if (forced.state !== "menu") return;
    const built = forced.key ? shownItem(forced.key) : row.items().find(({ item }) => item.menu);
    if (built) openMenu(built, { pinned: true });
  }

  function refresh() {
    // An inert editor is being closed. If it stays, its host changes the state of Apply, which refreshes the bar.
    if (signal.aborted || root.closest("[inert]")) return;
    attempt(showState, undefined);
    place();
  }

  function showState() {
    const ids = host
      .focused()
      .map(({ id }) => id)
      .join("|");
    const hasNewSelection = ids !== selectedIds;
    const closesMenu = hasNewSelection && !(keepsMenu && ids !== "");
    if (hasNewSelection) keepsMenu = false;
    selectedIds = ids;

    const context = newContext();
    chip.sync();
    if (row.update(context, forced) || closesMenu) {
      menus.close();
      openForcedMenu();
    }
    pills.update(context);
    cluster?.update();
  }

  /** One render sends several notices, and records its undo step after them. */
  function refreshOnce() {
    if (isRefreshQueued) return;
    isRefreshQueued = true;
    queueMicrotask(() => {
      isRefreshQueued = false;
      refresh();
    });
  }

  function refreshLater() {
    refreshTimer ??= window.setTimeout(() => {
      refreshTimer = undefined;
      refresh();
    }, REFRESH_DELAY_MS);
  }

  commands.onChange(refreshOnce, signal);
  root.addEventListener(PLACEMENT_STATE_EVENT, refreshOnce, { signal });
  refresh();

  return {
    refresh,
    onSelection: refresh,
    setForcedState(state, key) {
      forced = { state, key };
      menus.close();
      refresh();
      openForcedMenu();
      cluster?.setForced(forced);
    },
    setRecommendation: (target) =>
      pulse.show(shownItem(target?.place ?? target?.toggle ?? target?.key)?.button),
    activated: pulse.activated,
    showTransientMessage: banner.showMessage,
    itemElement: (key) =>
      shownItem(key)?.button ??
      [...(cluster?.el.querySelectorAll("button") ?? [])].find(({ dataset }) => dataset.item === key),
    focusItem: (key) => shownItem(key)?.button.focus({ preventScroll: true }),
    closeMenu: menus.close,
    shiftCluster(dx, dy) {
      if (cluster) cluster.el.style.translate = dx === 0 && dy === 0 ? "" : `${dx}px ${dy}px`;
    },
    destroy() {
      clearTimeout(refreshTimer);
      chip.dispose();
      menus.close();
      life.abort();
    },
  };
}

/** The layer keeps presses and the wheel from the chart and the page under it. */
function mountLayer(root: HTMLElement, signal: AbortSignal): HTMLElement {
  const layer = withAttributes(element("div", "pv-fbar-layer"), { "data-qd-no-drag": "true" });
  for (const type of ["pointerdown", "mousedown", "mouseup", "click", "dblclick", "wheel", "contextmenu"]) {
    layer.addEventListener(type, stopEvent, { passive: true });
  }
  layer.addEventListener("contextmenu", (event) => event.preventDefault());

  // The session cluster takes the place of the frame's meta row.
  const metaRows = [...root.querySelectorAll<HTMLElement>(":scope > [style]")].filter(
    ({ style }) => style.top === "100%" && style.right === "0px",
  );
  for (const { style } of metaRows) Object.assign(style, { right: "auto", left: "0" });
  root.classList.add("pv-has-fbar");
  root.append(layer);
  signal.addEventListener("abort", () => {
    layer.remove();
    root.classList.remove("pv-has-fbar");
    for (const { style } of metaRows) Object.assign(style, { right: "0px", left: "" });
  });
  return layer;
}
