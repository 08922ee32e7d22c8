import { element } from "../../ui/element";
import { PRODUCT_MARK } from "../../ui/icons/productMark";
import { shortcutText } from "../../ui/platform";
import { openPopover, popoverDivider, popoverItem } from "../../ui/popups/popover";
import type { DeckLifecycle } from "../decks/deckLifecycle";
import { createExportButton } from "../exports/exportDialog";
import type { StudioController } from "../studioController";
import { mountVersions } from "../versionsButton";
import { keepBarCompact } from "./barCompaction";
import { barButton, toggled } from "./barParts";
import { openDeckMenu } from "./deckMenu";
import { createDeckTitle } from "./deckTitle";
import { createStyleSwitch } from "./styleSwitch";

export interface OverflowItem {
  label: string;
  onClick(): void;
}

export interface TopBarOptions {
  lifecycle: DeckLifecycle;
  toggleTheme(): void;
  importPresentation(): void;
  showShortcuts(): void;
  /** At the end of the "More" menu. */
  overflowItems: readonly OverflowItem[];
  /** Fills the end of the bar. */
  topbarExtras?: (extras: HTMLElement) => void;
  signal: AbortSignal;
}

export interface TopBar {
  readonly el: HTMLElement;
  openDecks(): void;
}

/** The deck's name and style, its versions, its exports, and the rest. */
export function createTopBar(controller: StudioController, options: TopBarOptions): TopBar {
  const { lifecycle, overflowItems, topbarExtras, signal } = options;
  const openDecks = () => openDeckMenu(decks, controller, lifecycle);
  const decks = barButton({
    className: "pvs-pill-btn pvs-home-btn",
    name: "Decks",
    keys: shortcutText("⇧⌘H"),
    onClick: toggled(openDecks),
  });
  const mark = new Image(20, 20);
  mark.src = PRODUCT_MARK;
  mark.alt = "";
  decks.append(mark);

  const more = barButton({
    className: "pvs-pill pvs-float pvs-more",
    icon: "more",
    name: "More",
    onClick: toggled(() => {
      const rows = [
        popoverItem("Theme", options.toggleTheme),
        popoverItem("Import PowerPoint", options.importPresentation),
        popoverItem("Keyboard shortcuts", options.showShortcuts, { hint: "?" }),
      ];
      const added = overflowItems.map(({ label, onClick }) => popoverItem(label, onClick));
      const content = element("div", "", ...rows, ...(added.length > 0 ? [popoverDivider()] : []), ...added);
      openPopover(more, content, { placement: "below-end", className: "pvs-menu" });
    }),
  });
  const extras = element("div", "pvs-extras");
  topbarExtras?.(extras);

  const style = createStyleSwitch(controller, lifecycle.applyStyle, signal);
  const el = element(
    "div",
    "pvs-top",
    element(
      "div",
      "pvs-top-left",
      element("div", "pvs-pill pvs-float", decks, createDeckTitle(controller), style),
      lifecycle.saveMark,
    ),
    element("div", "pvs-top-mid"),
    element(
      "div",
      "pvs-top-right",
      element("div", "pvs-pill pvs-pill--tight pvs-float", mountVersions(controller, signal)),
      createExportButton(controller),
      more,
      extras,
    ),
  );
  keepBarCompact(el, signal);
  return { el, openDecks };
}
