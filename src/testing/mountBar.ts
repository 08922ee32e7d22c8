/*
 * Drives a mounted chart editor by clicking the buttons of its floating bar. Every click goes
 * through one helper, which then flushes the editor's core and refreshes the bar, so the next step
 * or check finds both up to date. Menu steps build on each other: an item is opened first, then an
 * entry is chosen by its label.
 */
import { setFocused } from "../chartEditor/core/selectedParts";
import type { ChartMountOptions } from "../chartEditor/mountOptions";
import type { ChartModel } from "../kernel/model/chartModel";
import { mountEditor } from "./mountEditor";

/** A chart editor, worked through its format bar. Every step draws its edits and refreshes the bar. */
export function mountBar(model: ChartModel, options: Partial<ChartMountOptions> = {}) {
  const mounted = mountEditor(model, options);
  const { core, mount } = mounted;
  const bar = mounted.chart.getFloatingBar();
  const all = (selector: string) => [...mount.querySelectorAll<HTMLButtonElement>(selector)];
  const find = (selector: string) => {
    const [found] = all(selector);
    if (!found) throw new Error(`There is no ${selector}.`);
    return found;
  };
  const item = (key: string) => find(`.pv-fbar-layer [data-item="${key}"]`);
  const nameOf = (row: HTMLElement) => row.ariaLabel ?? row.querySelector(".pv-fbar-opt-label")?.textContent;
  const activate = (button: HTMLElement | undefined) => {
    if (!button) throw new Error("There is no such entry in the open menu.");
    // A `detail` of 1 is the click count of a single mouse click; clicks made by keyboard carry 0.
    button.dispatchEvent(new MouseEvent("click", { bubbles: true, detail: 1 }));
    // Flushed first, so that the bar is refreshed from the edited chart.
    core.flush();
    bar.refresh();
  };
  const open = (key: string) => {
    bar.closeMenu();
    activate(item(key));
  };
  const choose = (label: string) =>
    activate(all(".pv-fbar-menu button").find((row) => nameOf(row) === label));
  return {
    ...mounted,
    bar,
    all,
    find,
    item,
    /** Clicks an entry of the open menu. */
    choose,
    spec: () => core.document.drawn.spec,
    select: (...ids: string[]) => setFocused(core.selection, ids),
    // Leaves out the chevrons, which carry a `data-item` as well.
    keys: () => all(".pv-fbar [data-item]:not(.pv-fbar-chev)").map(({ dataset }) => dataset.item),
    press: (key: string) => activate(item(key)),
    pick(key: string, label: string) {
      open(key);
      choose(label);
    },
    /** The names of the entries of an item's menu that match the selector. */
    entries(key: string, selector = "button") {
      // The menu stays open afterwards, so `choose` can follow directly.
      open(key);
      return all(`.pv-fbar-menu ${selector}`).map(nameOf);
    },
  };
}
