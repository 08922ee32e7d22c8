/*
 * Inserts the icons picked in the icon panel into the current slide, and closes the panel when the
 * view is no longer the slide or the store changes. The panel is mounted at the first toggle and
 * used again afterwards. Theme colours are set before it opens, because opening reads the editor's
 * accent colours, and they are cleared when it closes.
 */
import { setEditorThemeColors } from "../../chartToolbar/colors/colorOptions";
import { themeColorsFromTheme } from "../../kernel/model/themeAccents";
import { iconAspectRatio } from "../../slides/icons/iconLibrary";
import { insertElement } from "../elements/elementCommands";
import { cascadeCenterBox, DEFAULT_ELEMENT_SIZES, newIconElement } from "../elements/elementFactories";
import type { StudioController } from "../studioController";
import { type IconPanelHandle, type IconPick, mountIconPanel } from "./iconPanel";

export interface IconInserter {
  readonly isOpen: boolean;
  toggle(): void;
}

/** Opens the icon panel, whose icons are inserted into the current slide at once. */
export function createIconInserter(
  controller: StudioController,
  signal: AbortSignal,
  onToggle: () => void,
): IconInserter {
  let panel: IconPanelHandle | undefined;
  const onPlaceIcon = ({ id, record, color, style }: IconPick) => {
    const slide = controller.slide();
    if (!slide) return;
    const [longest] = DEFAULT_ELEMENT_SIZES.icon;
    const ratio = iconAspectRatio(record);
    // `ratio` is height by width, and the longer side gets the full size: with 120 as `longest`, a
    // ratio of 1.5 gives 80 × 120 and a ratio of 0.5 gives 120 × 60.
    const w = ratio > 1 ? longest / ratio : longest;
    const icon = newIconElement(id, controller.deck.theme, cascadeCenterBox(slide, w, w * ratio));
    // A null colour or style is left out, so the element keeps what `newIconElement` gave it.
    insertElement(controller, { ...icon, ...(color && { color }), ...(style && { iconStyle: style }) });
  };
  controller.on("state", () => {
    if (controller.state.view !== "slide") panel?.close();
  });
  controller.on("store", () => panel?.close());
  const followToggle = (isOpen: boolean) => {
    // The page has one set of theme colours, which would stay in the next deck's swatches.
    if (!isOpen) setEditorThemeColors({});
    onToggle();
  };
  return {
    get isOpen() {
      return panel?.isOpen ?? false;
    },
    toggle: () => {
      panel ??= mountIconPanel(controller.root, { onPlaceIcon, onToggle: followToggle, signal });
      if (panel.isOpen) {
        panel.close();
        return;
      }
      setEditorThemeColors(themeColorsFromTheme(controller.deck.theme.colors));
      panel.open();
    },
  };
}
