import { element } from "../../ui/element";
import type { IconName } from "../../ui/icons";
import { studioIconHtml } from "../../ui/icons/studioIcon";
import { closePopover, openPopover, popoverDivider, popoverItem } from "../../ui/popups/popover";

export type MenuEntry = readonly [label: string, icon: IconName, run: () => void];

/** The actions on a style, with "Delete" at their end: at a point of the window, or below a button that also closes it. */
export function openStyleMenu(
  place: HTMLElement | { x: number; y: number },
  entries: readonly MenuEntry[],
  onDelete: () => void,
): void {
  const isButton = place instanceof HTMLElement;
  const items = element(
    "div",
    "",
    ...entries.map(([label, icon, run]) => popoverItem(label, run, { icon: studioIconHtml(icon, 16) })),
    popoverDivider(),
    popoverItem("Delete", onDelete, { icon: studioIconHtml("trash", 16), danger: true }),
  );
  if (!isButton) openPopover(null, items, { className: "pvs-menu", at: place });
  else if (place.ariaExpanded === "true") closePopover();
  else openPopover(place, items, { className: "pvs-menu", placement: "below-end" });
}
