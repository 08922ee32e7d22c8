// Takes a chart's data from a range of Google Sheets. The browser extension shows the file picker and the
// spreadsheet, and sends back the texts of the range that the user selects there.
import { errorMessage } from "../../base/errorMessage";
import { fieldsOf } from "../../base/fieldsOf";
import type { DataRef, Table } from "../../kernel/model/chartModel";
import {
  type ExtensionMessage,
  extensionContextAlive,
  sendToExtensionWorker,
} from "../../platform/extension/extensionRuntime";
import { buildTableFromValues } from "../../sheetGrid/typedCells";
import { showToast } from "../../ui/messages/toast";
import { showWaitCard } from "./linkCards";

export interface LinkedData {
  table: Table;
  dataRef: DataRef;
}

export interface ConnectOptions {
  signal: AbortSignal;
  /** Set for plans and agendas, whose dates and notes must stay texts. */
  keepsTexts: boolean;
}

interface SelectedRange {
  values: string[][];
  sheetName: string;
  gid: string;
  range: string;
}

/**
 * Ten minutes, since the reply comes only after the user has chosen a file.
 */
const PICKER_TIMEOUT_MS = 600_000;

/**
 * Shared by all callers in the page, so at most one connection runs at a time, whichever chart
 * started it.
 */
let isConnecting = false;

/** Nothing when the user cancels, the signal is aborted, another connection runs, or a failure has been shown. */
export async function connectGoogleSheet(
  link: { fileId: string } | undefined,
  { signal, keepsTexts }: ConnectOptions,
): Promise<LinkedData | undefined> {
  // This return stands before the try: inside it, the finally block would clear the flag that
  // belongs to the connection still running.
  if (isConnecting) return undefined;
  isConnecting = true;
  try {
    // A linked chart goes straight to its known file. A missing or empty fileId leads to the
    // picker.
    const fileId = link?.fileId || (await pickSpreadsheet());
    // The signal may have been aborted while the picker was open. An abort listener added after
    // that never fires, so without this check the wait would start with nothing to end it but the
    // user or the extension.
    const selected = fileId && !signal.aborted && (await openSheetForConnect(fileId, signal));
    if (!fileId || !selected) return undefined;
    const table = buildTableFromValues(selected.values, keepsTexts ? textCell : undefined);
    if (table.categories.length === 0 || table.series.length === 0) {
      showSnackbar("error", "That selection doesn't look like a data table.");
      return undefined;
    }
    showSnackbar("success", "Connected to Google Sheets");
    const { sheetName: sheet, gid, range } = selected;
    return { table, dataRef: { kind: "gsheet", fileId, sheet, gid, range } };
  } finally {
    isConnecting = false;
  }
}

async function pickSpreadsheet(): Promise<string | undefined> {
  const { ok, fileId, cancelled, error } = await ask({ type: "QD_CONNECT_PICK" }, PICKER_TIMEOUT_MS);
  // A reply that says ok but has no usable fileId falls through and is reported as a failure.
  if (ok && textOf(fileId)) return textOf(fileId);
  if (cancelled !== true) showSnackbar("error", textOf(error) || "Couldn't open the picker.");
  return undefined;
}

/** Waits without a time limit: the user may take long over the selection. */
function openSheetForConnect(fileId: string, signal: AbortSignal): Promise<SelectedRange | undefined> {
  // The padding keeps the random part at six characters: 0.5 is "0.i" in base 36, which gives "i"
  // and then "i00000".
  const requestId = `pv-${Date.now()}-${Math.random().toString(36).slice(2, 8).padEnd(6, "0")}`;
  // One signal ends everything that belongs to this wait: the card, the listener on the caller's
  // signal and the listener for messages.
  const waiting = new AbortController();
  return new Promise((resolve) => {
    const finish = (selected?: SelectedRange) => {
      waiting.abort();
      resolve(selected);
    };
    const cancel = () => {
      void ask({ type: "QD_SHEETS_CONNECT_CANCEL", requestId });
      finish();
    };
    showWaitCard(cancel, waiting.signal);
    signal.addEventListener("abort", cancel, { signal: waiting.signal });
    // Subscribes before the open request is sent, so that a quick answer cannot be missed.
    listenToExtension(waiting.signal, (message) => {
      // Messages for other requests arrive here too and must not end this wait.
      if (message.requestId !== requestId) return;
      if (message.type === "QD_SHEETS_CONNECT_RESULT") finish(selectedRangeOf(message));
      else if (message.type === "QD_SHEETS_CONNECT_CANCEL") finish();
    });
    // An ok here means only that the request was accepted. The promise stays pending until the
    // selection or a cancellation arrives as a separate message.
    void ask({ type: "QD_SHEETS_OPEN_FOR_CONNECT", fileId, requestId }).then(({ ok, error }) => {
      // A refusal that comes after the wait has ended must not show an error.
      if (ok || waiting.signal.aborted) return;
      showSnackbar("error", textOf(error) || "Couldn't open the spreadsheet.");
      finish();
    });
  });
}

function listenToExtension(signal: AbortSignal, onMessage: (fields: Record<string, unknown>) => void): void {
  // Looked up afresh for adding and for removing, because the extension context may be gone by the
  // time the wait ends.
  const messages = () => (extensionContextAlive() ? globalThis.chrome?.runtime.onMessage : undefined);
  const listener = (message: unknown) => onMessage(fieldsOf(message));
  messages()?.addListener(listener);
  signal.addEventListener("abort", () => messages()?.removeListener(listener));
}

function selectedRangeOf({ values, sheetName, gid, range }: Record<string, unknown>): SelectedRange {
  // Messages are untyped, so anything that is not a list of rows becomes an empty selection, which
  // the caller refuses. Within a row, 4 becomes "4" and null becomes "".
  const rows = Array.isArray(values) ? values.filter(Array.isArray) : [];
  return {
    values: rows.map((row) => row.map((cell) => (typeof cell === "number" ? String(cell) : textOf(cell)))),
    sheetName: textOf(sheetName),
    gid: textOf(gid),
    range: textOf(range),
  };
}

/** A send that fails counts as a refusal. */
function ask(message: ExtensionMessage, timeoutMs?: number): Promise<Record<string, unknown>> {
  const timeoutMessage = "Plovinta timed out talking to the extension worker.";
  // Turns a rejection into a reply with ok set to false, so callers handle a failed send and a
  // refusal in one branch, and the calls marked void leave no unhandled rejection.
  return sendToExtensionWorker(message, { timeoutMs, timeoutMessage }).then(fieldsOf, (error) => ({
    ok: false,
    error: errorMessage(error),
  }));
}

function showSnackbar(variant: "error" | "success", message: string): void {
  showToast({ look: "snackbar", variant, message, durationMs: 2600 });
}

/**
 * Only trims: " 1,200 " stays the text "1,200" and is not read as a number. The default covers a
 * missing cell.
 */
const textCell = (raw = "") => ({ value: raw.trim() });
const textOf = (value: unknown) => (typeof value === "string" ? value : "");
