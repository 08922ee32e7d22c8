/*
 * Turns what the user does in the agenda's toolbar into changes of the chart's spec or calls to
 * the host. The commands read table and spec from the host each time, so they hold no copy that
 * could go stale. Changes to settings alone pass through `setAgenda`, while taking over the deck's
 * sections alters the items as well and goes through `onAgendaModel`. A menu's rows are worked out
 * from the current spec, and the value of the picked row comes back to `agendaPick`. Host
 * callbacks may be absent, hence the optional calls.
 */
import { dropStarterRows } from "../../kernel/factory/agendaStarter";
import type { AgendaNumbering, AgendaSpec, ChartModel, Table } from "../../kernel/model/chartModel";
import { agendaLevel } from "../../models/agenda/agendaModel";
import { agendaNumberLabels } from "../../models/agenda/agendaNumbers";
import {
  type AgendaSection,
  type AgendaSyncResult,
  syncAgendaWithDeck,
} from "../../models/agenda/agendaSync";
import { showInfoToast } from "../../ui/messages/toast";
import { createAgendaLayoutGallery } from "./agendaLayoutGallery";
import type { ChartAccess } from "./chartAccess";

export type AgendaItemAction = "insert" | "hideOthers";

export interface AgendaCallbacks {
  /** Inserts an item after the selected one, or at the end, and starts typing its name. */
  onAddAgendaItem?(): void;
  /** "insert" adds a chapter after that of the item. */
  onAgendaItemAction?(action: AgendaItemAction, itemId: string): void;
  /** Replaces table and spec, as one undo step. */
  onAgendaModel?(model: ChartModel): void;
  /** Draws the chart with these settings without an undo step; nothing restores the real ones. */
  onAgendaPreview?(agenda: AgendaSpec | undefined): void;
  onEditAgendaNumber?(itemId: string): void;
  /**
   * Its presence decides whether the deck button is shown. No result ends the command silently,
   * whereas an empty list tells the user that there are no sections.
   */
  readAgendaSections?(): Promise<readonly AgendaSection[] | null | undefined>;
}

export type AgendaMenuKind = "numbering" | "marker" | "highlight";

/**
 * `value` is what `agendaPick` gets back: a setting's name, a chapter's id, "hideOthers", or empty
 * text for no highlight.
 */
export interface AgendaMenuRow {
  label: string;
  value: string;
  on: boolean;
  disabled?: boolean;
}

/** The first row of each is the default. */
const AGENDA_MENU_ROWS = {
  numbering: [
    { label: "01", value: "padded" },
    { label: "1", value: "decimal" },
    { label: "A", value: "letter" },
    { label: "I", value: "roman" },
    { label: "•", value: "bullet" },
    { label: "None", value: "none" },
    { label: "Custom", value: "custom" },
  ],
  marker: [
    { label: "Text", value: "text" },
    { label: "Circle", value: "circle" },
    { label: "Square", value: "square" },
  ],
} as const;

export function createAgendaCommands(host: ChartAccess & AgendaCallbacks) {
  const getModel = () => ({ table: host.getTable(), spec: host.getSpec() });
  // `change` edits the agenda in place within the host's update; for a chart without an agenda it
  // isn't called.
  const setAgenda = (change: (agenda: AgendaSpec, table: Table) => void) =>
    host.updateSpec(({ agenda }, table) => agenda && change(agenda, table));
  const agendaLayout = createAgendaLayoutGallery({
    getModel,
    setAgenda,
    preview: (agenda) => host.onAgendaPreview?.(agenda),
  });
  const followsDeck = () => host.getSpec().agenda?.source === "deck";

  async function followDeck() {
    const sections = await host.readAgendaSections?.();
    if (!sections) return;
    if (sections.length === 0) return showInfoToast({ message: "No sections yet" });
    // The model is read after the wait, so edits made while the sections were loading are
    // included.
    const synced = syncAgendaWithDeck(dropStarterRows(getModel()), sections);
    host.onAgendaModel?.(synced.model);
    showInfoToast({ message: agendaChangesText(synced) ?? "Agenda is up to date" });
  }

  return {
    agendaLayout,
    forgetAgendaPreview: agendaLayout.forgetPreview,
    agendaDeckState: () => ({ shown: host.readAgendaSections !== undefined, pressed: followsDeck() }),
    /** Never rejects. */
    async agendaToggleDeck() {
      // Switching off changes only the source; the items taken from the deck stay in the table.
      if (followsDeck()) return setAgenda((agenda) => Object.assign(agenda, { source: "manual" }));
      // Also catches errors from syncing and from the host's model callback, which is how the
      // promise never rejects.
      await followDeck().catch((error) => console.warn("[agenda] reading the deck's sections failed", error));
    },
    agendaAdd: () => host.onAddAgendaItem?.(),
    agendaItemAction: (action: AgendaItemAction, itemId: string) => host.onAgendaItemAction?.(action, itemId),
    agendaHighlightOn: () => hasHighlight(host.getSpec().agenda),
    agendaRows(kind: AgendaMenuKind): AgendaMenuRow[] {
      const { table, spec } = getModel();
      if (kind === "highlight") return highlightRows(table, spec.agenda);
      const rows = AGENDA_MENU_ROWS[kind];
      // An unset setting marks the first row, in line with the default that `rowValue` falls back
      // to.
      const current = spec.agenda?.[kind] ?? rows[0].value;
      return rows.map((row) => ({ ...row, on: row.value === current }));
    },
    agendaPick(kind: AgendaMenuKind, value: string) {
      const { table, spec } = getModel();
      if (!spec.agenda) return;
      setAgenda((agenda) => {
        if (kind === "highlight") pickHighlight(agenda, value);
        else if (kind === "marker") agenda.marker = rowValue(AGENDA_MENU_ROWS.marker, value);
        else pickNumbering(agenda, table, rowValue(AGENDA_MENU_ROWS.numbering, value));
      });
      // Comes after the change, so the numbering is already custom when the first item's number
      // opens for typing. An agenda without items opens nothing.
      const [first] = table.series;
      if (kind === "numbering" && value === "custom" && first) host.onEditAgendaNumber?.(first.id);
    },
  };
}

/** Nothing when no item was added, removed or retitled. */
export function agendaChangesText({ added, removed, retitled }: AgendaSyncResult): string | undefined {
  // With 2 added, none removed and 1 retitled the text is "Agenda updated: 2 added, 0 removed, 1
  // retitled".
  if (added + removed + retitled === 0) return undefined;
  return `Agenda updated: ${added} added, ${removed} removed, ${retitled} retitled`;
}

const hasHighlight = (agenda: AgendaSpec | undefined) => (agenda?.highlight?.length ?? 0) > 0;

function rowValue<T extends string>(rows: readonly { value: T }[], value: string): T {
  // A value that isn't in the list becomes the first row's, so no unknown setting reaches the
  // spec.
  return (rows.find((row) => row.value === value) ?? rows[0]).value;
}

function highlightRows(table: Table, agenda: AgendaSpec | undefined): AgendaMenuRow[] {
  const isOn = hasHighlight(agenda);
  // Only items at level 1 can be highlighted, so sub-items get no row.
  const chapters = table.series.filter(({ id }) => agendaLevel(agenda ?? {}, id) === 1);
  return [
    { label: "None", value: "", on: !isOn },
    ...chapters.map(({ id, name }) => ({
      label: name || "Untitled item",
      value: id,
      on: agenda?.highlight?.includes(id) ?? false,
    })),
    { label: "Hide others", value: "hideOthers", on: isOn && agenda?.hideOthers === true, disabled: !isOn },
  ];
}

/**
 * Each chapter's row is a toggle, so several can be highlighted at once. Empty text clears them
 * all, and "hideOthers" flips its flag without touching the list.
 */
function pickHighlight(agenda: AgendaSpec, value: string) {
  const { highlight = [] } = agenda;
  if (value === "hideOthers") {
    if (agenda.hideOthers) delete agenda.hideOthers;
    else if (highlight.length > 0) agenda.hideOthers = true;
    return;
  }
  agenda.highlight = highlight.includes(value)
    ? highlight.filter((id) => id !== value)
    : [...highlight, value];
  // Empty text is briefly added as if it were an id, but the list is deleted right after. Taking
  // away the last chapter ends here too, and `hideOthers` goes along so that it never stays behind
  // without a highlight.
  if (value !== "" && agenda.highlight.length > 0) return;
  delete agenda.highlight;
  delete agenda.hideOthers;
}

/** Custom numbers start as the numbers that the chapters show now. */
function pickNumbering(agenda: AgendaSpec, table: Table, numbering: AgendaNumbering) {
  if (numbering === "custom") {
    const ids = table.series.map(({ id }) => id);
    // "none" has no numbers to take over, and "custom" would only give back the labels that exist,
    // so both start from padded numbers.
    const base = agenda.numbering === "none" || agenda.numbering === "custom" ? "padded" : agenda.numbering;
    // Worked out for all items, because the result is matched by row; sub-items are dropped only
    // afterwards.
    const shown = agendaNumberLabels(ids, { ...agenda, numbering: base });
    const chapters = ids.flatMap((id, row) => (agendaLevel(agenda, id) === 1 ? [[id, shown[row]]] : []));
    // Labels that already exist win. If chapter A shows "01" but has the stored label "x", it
    // stays "x".
    agenda.labels = { ...Object.fromEntries(chapters), ...agenda.labels };
  }
  // Must come last, since the base above is read from the old numbering.
  agenda.numbering = numbering;
}
