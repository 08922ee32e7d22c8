/*
 * Builds the context menu of agenda items. Opening it first settles the selection and then derives
 * the entries' states from the document, because deletion works on the selected items while the
 * other actions take the clicked one. It closes whenever the chart is rendered and is destroyed
 * with the editor.
 */
import type { Point } from "../../base/rect";
import { agendaHideOthersState } from "../../chartToolbar/commands/agendaItems";
import { shortcutHint } from "../../chartToolbar/shortcuts/match";
import { type ContextMenuHandle, createContextMenu } from "../../ui/popups/menu";
import type { EditorCore } from "../core/editorCore";
import type { PropertyPopup } from "../properties/popup";
import {
  agendaDeletion,
  focusedAgendaItemIds,
  selectAgendaItems,
  toggleHideOthers,
  withoutSelectedItems,
} from "./items";
import type { AgendaTexts } from "./texts";

export interface AgendaItemMenu {
  /** Opens at a client point. If the item is one of several selected ones, they all stay selected. */
  open(itemId: string, point: Point): void;
}

export function createAgendaItemMenu(
  core: EditorCore,
  texts: AgendaTexts,
  popup: PropertyPopup,
): AgendaItemMenu {
  const { document, selection, stage } = core;
  // Made at the first opening and used again after that; until then the two listeners find nothing
  // to do.
  let menu: ContextMenuHandle | undefined;
  core.signal.addEventListener("abort", () => menu?.destroy());
  // The entries describe the outline as it was, and an undo may change it.
  core.on("rendered", () => menu?.close());
  return {
    open(itemId, point) {
      // With A and C selected, a click on C keeps both, and a click on D selects D alone.
      const keepsSelection = selection.focused.length > 1 && focusedAgendaItemIds(selection).includes(itemId);
      if (!keepsSelection) selectAgendaItems(core, [itemId]);
      const { enabled, on } = agendaHideOthersState(document.sheet, itemId);
      menu ??= createContextMenu({ label: "Agenda item", returnFocus: stage.root });
      // The entries are made for each opening, so they show the present state.
      menu.openAt(point, [
        {
          label: "Insert item",
          shortcut: shortcutHint("command:agenda-insert-item"),
          onSelect: () => texts.agendaInsertChapterAfter(itemId),
        },
        {
          label: "Hide others",
          checked: on,
          disabled: !enabled,
          onSelect: () => toggleHideOthers(core, itemId),
        },
        {
          label: "Delete item",
          shortcut: shortcutHint("command:delete"),
          disabled: withoutSelectedItems(core) === document.sheet,
          // Asks for the deletion at the click, and does nothing if there is none by then.
          onSelect: () => agendaDeletion(core)?.(),
        },
        { kind: "separator" },
        { label: "More options", onSelect: popup.editFocusedElement },
      ]);
    },
  };
}
