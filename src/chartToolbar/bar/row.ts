// The bar's row of items. It is rebuilt only when other items are to be shown; else its buttons are updated.
import { element } from "../../ui/element";
import type { BarContext } from "../items/itemTypes";
import { formatBarItems } from "../items/registry";
import { attempt } from "./attempt";
import { createSeparator, type ForcedState, restartAnimation } from "./button";
import { BAR_ANIMATION_END_MS } from "./floatingBarStyles";
import { createItemButton, type ItemButton, type ItemHandlers } from "./itemButton";

export interface ItemRowOptions extends ItemHandlers {
  /** Changes its width smoothly with the row. */
  bar: HTMLElement;
  /** Stands first while nothing is selected. */
  frameLead: HTMLElement;
  signal: AbortSignal;
}

export interface ItemRow {
  readonly el: HTMLElement;
  /**
   * Reads the current list at each call. A list kept from before a rebuild holds buttons that are
   * no longer in the row.
   */
  items(): readonly ItemButton[];
  /** Returns true when it has replaced the buttons. */
  update(context: BarContext, forced: ForcedState): boolean;
}

export function createItemRow({ bar, frameLead, signal, ...handlers }: ItemRowOptions): ItemRow {
  const el = element("div", "pv-fbar-items");
  let built: ItemButton[] = [];
  let signature = "";
  let animationTimer: number | undefined;
  signal.addEventListener("abort", () => clearTimeout(animationTimer));

  function update(context: BarContext, forced: ForcedState): boolean {
    // An item whose condition fails is dropped by itself, and the others still show. An item
    // without a condition is shown.
    const items = attempt(() => formatBarItems(context), []).filter(({ when }) =>
      attempt(() => when?.(context) ?? true, false),
    );
    // Two items may share a key, as the legend's toggle and its split do.
    const next = `${context.kind}|${items.map(({ group, key, kind }) => `${group}:${key}:${kind}`).join()}`;
    const isRebuilt = next !== signature;
    signature = next;
    // While the signature is the same, the buttons keep the items they were built from, and new
    // state reaches them through update alone.
    if (isRebuilt) built = items.map((item) => createItemButton(item, handlers));
    // Comes before the buttons are shown, so that the new width is measured with their current
    // content.
    for (const each of built) each.update(context, forced);
    if (isRebuilt) showButtons(context.kind === "frame");
    return isRebuilt;
  }

  function showButtons(hasLead: boolean) {
    // Has to be read before the children are replaced, as removing the focused button loses the
    // focus.
    const focusedKey = el.querySelector<HTMLElement>(":focus")?.dataset.item;
    // Zero stands for a bar that isn't placed yet, and turns the animation off.
    const oldWidth = bar.classList.contains("is-placed") ? bar.offsetWidth : 0;
    // A separator goes wherever the group changes: groups a, a, b give one, before b.
    const buttons = built.flatMap(({ item, el: button }, index) =>
      index > 0 && item.group !== built[index - 1].item.group ? [createSeparator(), button] : [button],
    );
    el.replaceChildren(...(hasLead ? [frameLead] : []), ...buttons);
    animateFrom(oldWidth);
    if (focusedKey)
      el.querySelector<HTMLElement>(`[data-item="${focusedKey}"]`)?.focus({ preventScroll: true });
  }

  function animateFrom(oldWidth: number) {
    // Clears the inline width of an animation still under way, so that the width measured below is
    // the natural one.
    endAnimation();
    if (oldWidth === 0) return;
    restartAnimation(el, "is-entering");
    animationTimer = window.setTimeout(endAnimation, BAR_ANIMATION_END_MS);
    const newWidth = bar.offsetWidth;
    if (Math.abs(newWidth - oldWidth) < 1) return;
    // Both ends are set in px because a width of auto doesn't animate by default.
    bar.style.width = `${oldWidth}px`;
    restartAnimation(bar, "is-resizing");
    bar.style.width = `${newWidth}px`;
  }

  // Gives the bar its automatic width back, without which it would stay fixed when its buttons
  // change size. Runs from the timer, and before each new animation.
  function endAnimation() {
    clearTimeout(animationTimer);
    bar.classList.remove("is-resizing");
    bar.style.width = "";
    el.classList.remove("is-entering");
  }

  return { el, items: () => built, update };
}
