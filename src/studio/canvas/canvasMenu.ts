// The menu of a right-click on the slide.
import { element } from "../../ui/element";
import { isElement, isTextEntry } from "../../ui/focus/focus";
import type { IconName } from "../../ui/icons";
import { studioIconHtml } from "../../ui/icons/studioIcon";
import { shortcutText } from "../../ui/platform";
import { closePopover, openPopover, popoverDivider, popoverItem } from "../../ui/popups/popover";
import {
  copySelection,
  deleteSelection,
  duplicateSelection,
  groupSelection,
  groupState,
  pasteClipboard,
  reorderSelection,
  ungroupSelection,
} from "../elements/elementCommands";
import { expandToGroups } from "../elements/elementGroups";
import type { StudioController } from "../studioController";
import type { CanvasParts } from "./canvasParts";
import { elementIdAt } from "./gestures";

/**
 * Bound once for the canvas's life: `isActive` is asked at each click, and the abort of
 * `parts.signal` removes the listener and closes a menu that is still open.
 */
export function bindCanvasMenu(parts: CanvasParts, isActive: () => boolean): void {
  const { controller, field, signal } = parts;
  field.addEventListener(
    "contextmenu",
    (event) => {
      const { target } = event;
      // Leaving before `preventDefault` keeps the browser's own menu, which text entries need for
      // spelling and paste.
      if (!isActive() || !target || !isElement(target) || isTextEntry(target)) return;
      event.preventDefault();
      // During a gesture neither menu appears, and the selection stays as it is.
      if (parts.isDoing("gesture")) return;
      const slide = controller.slide();
      const elementId = elementIdAt(target);
      // A click on a selected element keeps the whole selection, so the menu can act on several.
      // An unselected one replaces the selection, together with its group. A click beside the
      // elements changes nothing.
      if (slide && elementId && !controller.state.selection.includes(elementId)) {
        controller.select(expandToGroups(slide, [elementId]));
      }
      // Built after the selection is settled, since the rows depend on it.
      const content = element("div", "", ...menuRows(parts));
      openPopover(null, content, { at: { x: event.clientX, y: event.clientY }, className: "pvs-menu" });
    },
    { signal },
  );
  signal.addEventListener("abort", closePopover);
}

/** Keeps the labels below each other. */
const NO_ICON = '<span class="pvs-ic pvs-ic--14"></span>';

/**
 * The rows show the state at opening: the selection, its grouping and the clipboard are read once
 * here. The commands themselves get the controller when clicked.
 */
function menuRows({ controller, options }: CanvasParts): HTMLElement[] {
  const elements = controller.elements();
  const command = (
    label: string,
    keys: string,
    run: (controller: StudioController) => void,
    { icon, ...more }: { icon?: IconName; danger?: boolean; disabled?: boolean } = {},
  ) =>
    popoverItem(label, () => run(controller), {
      hint: shortcutText(keys),
      icon: icon ? studioIconHtml(icon, 14) : NO_ICON,
      ...more,
    });
  const paste = command("Paste", "⌘V", pasteClipboard, {
    icon: "clipboard",
    disabled: controller.clipboard.length === 0,
  });
  // With nothing selected, pasting is the one command that makes sense.
  if (elements.length === 0) return [paste];

  const groups = groupState(controller);
  const [only] = elements;
  // `only` counts just for a selection of one; without chart rows the divider before them is
  // dropped too.
  const chartRows =
    elements.length === 1 && only.kind === "chart" ? (options.chartMenuItems?.(only) ?? []) : [];
  return [
    command("Duplicate", "⌘D", duplicateSelection),
    command("Copy", "⌘C", copyForPage, { icon: "copy" }),
    ...(groups === "can-group" ? [command("Group", "⌘G", groupSelection, { icon: "group" })] : []),
    ...(groups === "grouped" ? [command("Ungroup", "⇧⌘G", ungroupSelection, { icon: "ungroup" })] : []),
    paste,
    ...(chartRows.length > 0 ? [popoverDivider(), ...chartRows] : []),
    popoverDivider(),
    command("Bring to front", "⇧⌘]", () => reorderSelection(controller, "front")),
    command("Bring forward", "⌘]", () => reorderSelection(controller, "forward")),
    command("Send backward", "⌘[", () => reorderSelection(controller, "backward")),
    command("Send to back", "⇧⌘[", () => reorderSelection(controller, "back")),
    popoverDivider(),
    command("Delete", "⌫", deleteSelection, { icon: "trash", danger: true }),
  ];
}

/** The page's own copy event also replaces the system's clipboard, whose content is older now. */
function copyForPage(controller: StudioController): void {
  // Has to come first: `execCommand` fires the copy event before it returns, so listeners already
  // find the new copy.
  copySelection(controller);
  document.execCommand("copy");
}
