/*
 * Builds the top bar as one element and connects its buttons to the callbacks in `TopBarOptions`.
 * Parts that depend on the deck get the controller, and several also get `signal`, which ends
 * their listeners. The rows of the "More" menu are made at each opening, so their check marks are
 * up to date. A click on a button in the bar first ends whatever is being edited, and only then
 * reaches the button.
 */
import { element } from "../../ui/element";
import { PRODUCT_MARK } from "../../ui/icons/productMark";
import { detectPlatform } from "../../ui/platform";
import { openPopover, popoverDivider, popoverItem } from "../../ui/popups/popover";
import { mountDeckTypePicker } from "../deckBuilder/deckTypePicker";
import { createFlowEntry } from "../deckBuilder/flowButtons";
import type { DeckLifecycle } from "../decks/deckLifecycle";
import { createExportButton } from "../exports/exportDialog";
import type { StudioController } from "../studioController";
import { mountVersions } from "../versionsButton";
import { keepBarCompact } from "./barCompaction";
import { barButton, toggled } from "./barParts";
import { createDeckTitle } from "./deckTitle";
import { createStyleSwitch } from "./styleSwitch";

/**
 * An extra row of the "More" menu. `isChecked` is asked whenever the menu is opened, so its answer
 * may change in between.
 */
export interface OverflowItem {
  label: string;
  /** Makes the item a checkbox. */
  isChecked?(): boolean;
  onClick(): void;
}

export interface TopBarOptions {
  lifecycle: DeckLifecycle;
  goHome(): void;
  /** Both are absent where there is no Styles page. */
  openProfile?: () => void;
  manageStyles?: () => void;
  toggleTheme(): void;
  importPresentation(): void;
  showShortcuts(): void;
  /** At the end of the "More" menu. */
  overflowItems: readonly OverflowItem[];
  /** Fills the end of the bar. */
  topbarExtras?: (extras: HTMLElement) => void;
  signal: AbortSignal;
}

/** The way to Home, the deck's name and style, the deck builder, the versions, the exports, and the "More" menu. */
export function createTopBar(controller: StudioController, options: TopBarOptions): HTMLElement {
  const { lifecycle, openProfile, manageStyles, overflowItems, topbarExtras, signal } = options;
  const home = barButton({
    className: "pvs-pill-btn pvs-home-btn",
    name: "Home",
    keys: detectPlatform() === "mac" ? "⌘⇧H" : "Ctrl+Shift+H",
    onClick: () => options.goHome(),
  });
  home.append(Object.assign(new Image(20, 20), { src: PRODUCT_MARK, alt: "" }));

  const more = barButton({
    className: "pvs-pill pvs-float pvs-more",
    icon: "more",
    name: "More",
    onClick: toggled(() => {
      const rows = [
        ...(openProfile ? [popoverItem("Company profile", openProfile)] : []),
        popoverItem("Theme", options.toggleTheme),
        popoverItem("Import PowerPoint", options.importPresentation),
        popoverItem("Keyboard shortcuts", options.showShortcuts, { hint: "?" }),
      ];
      // Without added items the divider is left out too, so that the menu doesn't end in a line.
      const added = overflowItems.map(overflowRow);
      const content = element("div", "", ...rows, ...(added.length > 0 ? [popoverDivider()] : []), ...added);
      openPopover(more, content, { placement: "below-end", className: "pvs-menu" });
    }),
  });
  const extras = element("div", "pvs-extras");
  // Called once, while the bar isn't in the page yet, so sizes can't be measured in it.
  topbarExtras?.(extras);

  // `applyStyle`, like `moveToPhase` below, is passed on without its object, so neither may rely
  // on `this`.
  const style = createStyleSwitch(controller, { applyStyle: lifecycle.applyStyle, manageStyles, signal });
  const deckType = mountDeckTypePicker(controller, signal);
  const el = element(
    "div",
    "pvs-top",
    element(
      "div",
      "pvs-top-left",
      element("div", "pvs-pill pvs-float", home, createDeckTitle(controller), style, deckType),
      lifecycle.saveMark,
    ),
    element("div", "pvs-top-mid", ...createFlowEntry(controller, lifecycle.moveToPhase)),
    element(
      "div",
      "pvs-top-right",
      element("div", "pvs-pill pvs-pill--tight pvs-float", mountVersions(controller, signal)),
      createExportButton(controller),
      more,
      extras,
    ),
  );
  // The bar's commands are about the whole deck, and the datasheet of an open chart would cover its menus.
  const endEditing = ({ target }: Event) => {
    // The target of a click can be an icon inside the button, hence `closest`. Clicks between the
    // buttons leave the editing alone.
    if (target instanceof Element && target.closest("button")) controller.editors.end();
  };
  // The capture phase comes before the handlers of the buttons inside. Without it Export could
  // open its dialog while a chart's last changes were still only in the editor.
  el.addEventListener("click", endEditing, { capture: true });
  keepBarCompact(el, signal);
  return el;
}

/**
 * An item with `isChecked` becomes a checkbox: when it answers true, the row shows "✓" and has
 * `ariaChecked` "true"; when false, it shows no mark but keeps the role. An item without it stays
 * a plain row.
 */
function overflowRow({ label, isChecked, onClick }: OverflowItem): HTMLElement {
  const row = popoverItem(label, onClick, { hint: isChecked?.() ? "✓" : undefined });
  if (isChecked) Object.assign(row, { role: "menuitemcheckbox", ariaChecked: String(isChecked()) });
  return row;
}
