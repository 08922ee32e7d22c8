import { ensureActiveStyle, styleStore } from "../../deck/storage/styleStore";
import type { Style } from "../../deck/style/styleSchema";
import { element } from "../../ui/element";
import { studioIcon, studioIconHtml } from "../../ui/icons/studioIcon";
import { openPopover, popoverItem } from "../../ui/popups/popover";
import type { StudioController } from "../studioController";
import { toggled } from "./barParts";

/** Names the company style of the open deck, and gives it another one. */
export function createStyleSwitch(
  controller: StudioController,
  applyStyle: (style: Style) => void,
  signal: AbortSignal,
): HTMLButtonElement {
  let styles: Style[] = [];
  const name = element("span", "pvs-style-name");
  const button = element("button", "pvs-style-switch", name, studioIcon("chevronDown", 12));
  button.type = "button";
  button.ariaLabel = "Deck style";

  const show = () => {
    const style = styleStore().peek(controller.deck.styleId);
    name.textContent = style ? nameOf(style) : "No style";
    button.title = `Deck style: ${name.textContent}`;
  };
  const load = async () => {
    styles = await styleStore().all();
    show();
  };
  const unreadable = (error: unknown) => console.warn("[studio] the styles can't be read:", error);
  ensureActiveStyle().then(load).catch(unreadable);
  const releases = [styleStore().subscribe(() => void load().catch(unreadable)), controller.on("deck", show)];
  signal.addEventListener("abort", () => {
    for (const release of releases) release();
  });

  const openMenu = () => {
    const rows = styles.map((style) => {
      const isOn = style.id === controller.deck.styleId;
      const row = popoverItem(nameOf(style), () => applyStyle(style), {
        icon: isOn ? studioIconHtml("check", 14) : '<span class="pvs-ic pvs-ic--14"></span>',
      });
      row.classList.toggle("is-on", isOn);
      return row;
    });
    openPopover(button, element("div", "", ...rows), { className: "pvs-menu" });
  };
  button.addEventListener("click", toggled(openMenu));
  show();
  return button;
}

const nameOf = ({ name }: Style) => name.trim() || "Untitled style";
