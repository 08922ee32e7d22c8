// The menu of a right-click on the slide.
import { isElement } from "../../ui/focus";
import { detectPlatform } from "../../ui/platform";
import { closePopover, openPopover, popoverDivider, popoverItem } from "../../ui/popover";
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

export function bindCanvasMenu(parts: CanvasParts, isActive: () => boolean): void {
  const { controller, field, signal } = parts;
  field.addEventListener(
    "contextmenu",
    (event) => {
      const { target } = event;
      if (!isActive() || !target || !isElement(target) || target.closest("[contenteditable='true']")) return;
      event.preventDefault();
      if (parts.isDoing("gesture")) return;
      const slide = controller.slide();
      const elementId = elementIdAt(target);
      if (slide && elementId && !controller.state.selection.includes(elementId)) {
        controller.select(expandToGroups(slide, [elementId]));
      }
      const content = document.createElement("div");
      content.append(...menuRows(parts));
      openPopover(null, content, { at: { x: event.clientX, y: event.clientY }, className: "pvs-menu" });
    },
    { signal },
  );
  signal.addEventListener("abort", closePopover);
}

function menuRows({ controller, options }: CanvasParts): HTMLElement[] {
  const elements = controller.elements();
  const command = (
    label: string,
    keys: string,
    run: (controller: StudioController) => void,
    more: { danger?: boolean; disabled?: boolean } = {},
  ) => popoverItem(label, () => run(controller), { hint: keyHint(keys), ...more });
  const paste = command("Paste", "⌘V", pasteClipboard, { disabled: controller.clipboard.length === 0 });
  if (elements.length === 0) return [paste];

  const groups = groupState(controller);
  const [only] = elements;
  const chartRows =
    elements.length === 1 && only.kind === "chart" ? (options.chartMenuItems?.(only) ?? []) : [];
  return [
    command("Duplicate", "⌘D", duplicateSelection),
    command("Copy", "⌘C", copySelection),
    ...(groups === "can-group" ? [command("Group", "⌘G", groupSelection)] : []),
    ...(groups === "grouped" ? [command("Ungroup", "⇧⌘G", ungroupSelection)] : []),
    paste,
    ...(chartRows.length > 0 ? [popoverDivider(), ...chartRows] : []),
    popoverDivider(),
    command("Bring to front", "⇧⌘]", () => reorderSelection(controller, "front")),
    command("Bring forward", "⌘]", () => reorderSelection(controller, "forward")),
    command("Send backward", "⌘[", () => reorderSelection(controller, "backward")),
    command("Send to back", "⇧⌘[", () => reorderSelection(controller, "back")),
    popoverDivider(),
    command("Delete", "⌫", deleteSelection, { danger: true }),
  ];
}

/** Key caps as the keyboard at hand has them. */
function keyHint(keys: string): string {
  if (detectPlatform() === "mac") return keys;
  return keys
    .replace("⇧", "Shift+")
    .replace("⌘", "Ctrl+")
    .replace("⌫", "Del")
    .replace("Shift+Ctrl+", "Ctrl+Shift+");
}
