// The items for an agenda, and for its selected items.
import type { AgendaItemAction, AgendaMenuKind } from "../commands/agendaCommands";
import {
  agendaHideOthersState,
  agendaItemIdOf,
  deletableAgendaItemIds,
  removeAgendaItems,
} from "../commands/agendaItems";
import type { BarContext, BarMenu, BarMenuEntry, FormatBarItem } from "./itemTypes";
import { actionItem, deleteItem, menuItem, moreItem } from "./shared";

/**
 * These items act on the agenda as a whole and read no selection. Their state comes from functions
 * of the context, so it is worked out anew when the bar asks, not when this list is built.
 */
export function agendaFrameItems(): FormatBarItem[] {
  return [
    actionItem("agenda-add", "Add item", "ganttInsert", 11, ({ cmd }) => cmd.agendaAdd()),
    menuItem("agenda-menu:layout", "Layout", "agendaLayout", 11, layoutMenu),
    menuItem("agenda-menu:numbering", "Numbering", "agendaNumbering", 11, rowsMenu("numbering")),
    {
      ...menuItem("agenda-menu:marker", "Marker", "agendaMarker", 11, rowsMenu("marker")),
      // Boxes and bullets have no numbers that a marker could surround.
      disabled: ({ spec }) => spec.agenda?.style === "boxes" || spec.agenda?.numbering === "bullet",
    },
    {
      ...menuItem("agenda-menu:highlight", "Highlight", "agendaHighlight", 11, rowsMenu("highlight")),
      pressed: ({ cmd }) => cmd.agendaHighlightOn(),
    },
    {
      ...actionItem("agenda-deck", "Connect with deck", "agendaDeck", 11, ({ cmd }) =>
        cmd.agendaToggleDeck(),
      ),
      kind: "toggle",
      titleOf: ({ cmd }) => (cmd.agendaDeckState().pressed ? "Connected to deck" : undefined),
      // The title, the visibility and the pressed state of this toggle all come from
      // `agendaDeckState`, so they can't contradict each other.
      when: ({ cmd }) => cmd.agendaDeckState().shown,
      pressed: ({ cmd }) => cmd.agendaDeckState().pressed,
    },
  ];
}

export function agendaItemItems(): FormatBarItem[] {
  // Reads the selection when the item runs. With several agenda items selected the first one
  // counts; with none the command gets undefined as the id.
  const onFirst = (action: AgendaItemAction) => (context: BarContext) =>
    context.cmd.agendaItemAction(action, selectedItemIds(context)[0]);
  const hideOthersOf = (context: BarContext) => agendaHideOthersState(context, selectedItemIds(context)[0]);
  return [
    {
      ...actionItem("agenda-insert", "Insert item", "ganttInsert", 0, onFirst("insert")),
      shortcut: "command:agenda-insert-item",
      single: true,
    },
    {
      ...actionItem("agenda-hide-others", "Hide others", "hide", 0, onFirst("hideOthers")),
      kind: "toggle",
      single: true,
      pressed: (context) => hideOthersOf(context).on,
      disabled: (context) => !hideOthersOf(context).enabled,
    },
    {
      ...deleteItem(1, "Delete item"),
      shortcut: "command:delete",
      // Tries the deletion and uses the result only for a comparison. Getting the very same object
      // back means that nothing would be removed, so this must stay a comparison by identity.
      disabled: (context) =>
        removeAgendaItems(context, deletableAgendaItemIds(context, selectedItemIds(context))) === context,
    },
    moreItem(2),
  ];
}

/**
 * Several selected graphics can belong to one agenda item, and others to none. Graphics of the
 * items a, a, none and b give [a, b]: each id once, in the order of the selection.
 */
function selectedItemIds({ chart }: BarContext): string[] {
  return [...new Set(chart.focused().flatMap(({ id }) => agendaItemIdOf(id) ?? []))];
}

/**
 * The menu shows an element that the layout command owns. It is rendered before it is handed over,
 * so that it fits the agenda as it is now, and closing the menu ends the preview.
 */
function layoutMenu({ cmd }: BarContext): BarMenu {
  const { root, render, focus, endPreview } = cmd.agendaLayout;
  render();
  return { content: root, className: "pv-fbar-menu--agl", onOpen: focus, onClose: endPreview };
}

/** Several chapters can be highlighted, so that menu stays open. */
function rowsMenu(kind: AgendaMenuKind) {
  return ({ cmd }: BarContext): BarMenu => ({
    entries: cmd.agendaRows(kind).flatMap(({ label, value }, index): BarMenuEntry[] => {
      // An open menu asks this again after a pick, since the states in `entry` are those from when
      // it was built. Rows are found by their index, so `agendaRows` must keep their number and
      // order while the menu is open; a row that is gone would make the destructuring throw.
      const live = () => {
        const { on, disabled } = cmd.agendaRows(kind)[index];
        return { checked: on, disabled };
      };
      const entry = {
        label,
        ...live(),
        live,
        keepOpen: kind === "highlight",
        run: () => cmd.agendaPick(kind, value),
      };
      // The separator adds an entry but doesn't shift `index`, which counts the rows and not the
      // entries.
      return value === "hideOthers" ? [{ sep: true }, entry] : [entry];
    }),
  });
}
