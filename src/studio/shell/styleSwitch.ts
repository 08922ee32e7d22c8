/*
 * Builds the button that names the deck's style and opens a menu of the stored ones. The list is
 * read at the start and again whenever the store reports a change, and the menu is made from the
 * latest list at each opening. A choice goes out through `applyStyle`; the button itself doesn't
 * touch the deck.
 */
import { ensureActiveStyle, styleStore } from "../../deck/storage/styleStore";
import { styleName } from "../../deck/style/styleName";
import type { Style } from "../../deck/style/styleSchema";
import { element } from "../../ui/element";
import { studioIcon, studioIconHtml } from "../../ui/icons/studioIcon";
import { openPopover, popoverDivider, popoverItem } from "../../ui/popups/popover";
import type { StudioController } from "../studioController";
import { choiceItem, toggled } from "./barParts";

interface StyleSwitchOptions {
  applyStyle(style: Style): void;
  manageStyles?: () => void;
  signal: AbortSignal;
}

/** Names the company style of the open deck, and gives it another one. */
export function createStyleSwitch(
  controller: StudioController,
  { applyStyle, manageStyles, signal }: StyleSwitchOptions,
): HTMLButtonElement {
  let styles: Style[] = [];
  let isLoaded = false;
  const name = element("span", "pvs-style-name");
  const button = element("button", "pvs-style-switch", name, studioIcon("chevronDown", 12));
  button.type = "button";
  button.ariaLabel = "Deck style";

  const show = () => {
    const style = styleStore().peek(controller.deck.styleId);
    // Before the first load a style that isn't found shows as blank, because "No style" could turn
    // out wrong a moment later.
    name.textContent = style ? styleName(style) : isLoaded ? "No style" : "";
    button.title = `Deck style: ${name.textContent}`;
  };
  const load = async () => {
    styles = await styleStore().all();
    isLoaded = true;
    show();
  };
  const unreadable = (error: unknown) => console.warn("[studio] the styles can't be read:", error);
  // The button is returned before this has finished. A failure is only logged, and the list stays
  // as it was, which at first means empty.
  ensureActiveStyle().then(load).catch(unreadable);
  const releases = [styleStore().subscribe(() => void load().catch(unreadable)), controller.on("deck", show)];
  // The store and the controller would otherwise go on calling a button that is gone.
  signal.addEventListener("abort", () => {
    for (const release of releases) release();
  });

  const openMenu = () => {
    const rows: HTMLElement[] = styles.map((style) => {
      const isChosen = style.id === controller.deck.styleId;
      // To apply it again would undo changes of the deck's theme.
      return choiceItem(styleName(style), isChosen, () => {
        if (!isChosen) applyStyle(style);
      });
    });
    if (manageStyles) {
      const icon = studioIconHtml("layers", 16);
      rows.push(popoverDivider(), popoverItem("Manage styles", manageStyles, { icon }));
    }
    openPopover(button, element("div", "", ...rows), { className: "pvs-menu" });
  };
  button.addEventListener("click", toggled(openMenu));
  show();
  return button;
}
