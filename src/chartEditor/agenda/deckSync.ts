/*
 * Reads the deck's sections once and commits the agenda that results, with a message about what
 * changed.
 */
import { agendaChangesText } from "../../chartToolbar/commands/agendaCommands";
import { syncAgendaIfChanged } from "../../models/agenda/agendaSync";
import { showInfoToast } from "../../ui/messages/toast";
import type { EditorCore } from "../core/editorCore";
import type { ChartMountOptions } from "../mountOptions";
import { commitAgendaModel } from "./items";

/** Brings an agenda that follows the deck up to date with its sections, as an undo step. Never rejects. */
export async function syncAgendaOnOpen(core: EditorCore, read: ChartMountOptions["readAgendaSections"]) {
  if (core.document.sheet.spec.agenda?.source !== "deck") return;
  try {
    const sections = await read?.({ interactive: false });
    // No sections count as no answer, so the agenda is not emptied. The editor may also have been
    // closed during the wait, hence the check after it.
    if (!sections?.length || core.signal.aborted) return;
    const synced = syncAgendaIfChanged(core.document.sheet, sections);
    // Without a difference there is no commit, so opening adds no undo step.
    if (!synced) return;
    commitAgendaModel(core, synced.model);
    showInfoToast({ message: agendaChangesText(synced) ?? "Agenda updated" });
  } catch (error) {
    // Caught here, so a failed read leaves the agenda as it was.
    console.warn("[agenda] following the deck's sections failed", error);
  }
}
