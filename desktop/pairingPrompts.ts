import { setTimeout as wait } from "node:timers/promises";
import type { PendingPairing } from "../src/agent/protocol";
import { errorMessage } from "../src/base/errorMessage";
import type { RelayHandle } from "../src/relay/server/relayOptions";
import { askInSheet, askInWindow, raiseQuestions, windowForSheet } from "./questions";
import type { RelayHost } from "./relayHost";
import type { Shell } from "./shell/shell";
import type { AppWindows } from "./windows";

const TRY_PAUSE_MS = 250;
/** If no window has come to the front by then, the question gets one of its own. */
const SHEET_WAIT_MS = 5000;

export interface PairingPromptOptions {
  relayHost: Pick<RelayHost, "pairingRequests" | "refreshes"> & {
    readonly relay: Pick<RelayHandle, "snapshot" | "decidePairing"> | null;
  };
  windows: Pick<AppWindows, "appWindows" | "showEditor" | "editorShown">;
  shell: Pick<Shell, "openWindow" | "notify">;
  sheetWaitMs?: number;
}

/** Asks the user whether an outside client may use the relay: on a visible window, else through a notification. */
export class PairingPrompts {
  /** One for each open prompt, by pairing id. Aborting it closes the prompt without a decision. */
  readonly #prompts = new Map<string, AbortController>();
  readonly #notifications = new Map<string, { close(): void }>();

  constructor(private readonly options: PairingPromptOptions) {
    options.relayHost.pairingRequests.add((pairing) => void this.#announce(pairing).catch(report));
    options.relayHost.refreshes.add(() => void this.closeSettledPairingSheets().catch(report));
    options.windows.editorShown.add(() => {
      raiseQuestions();
      this.presentPendingPairings().catch(report);
    });
  }

  /** False when there is no window for it, when its prompt is open already, or when it waits no longer. */
  async showPairingSheet(pairing: PendingPairing, standalone = false): Promise<boolean> {
    const { pairingId, clientName, code } = pairing;
    const window = await windowForSheet(this.options.windows.appWindows());
    if ((!window && !standalone) || !(await this.#isPending(pairingId)) || this.#prompts.has(pairingId))
      return false;
    const prompt = new AbortController();
    this.#prompts.set(pairingId, prompt);
    this.#closeNotification(pairingId);
    const question = {
      message: `${clientName} wants to connect`,
      detail: `Code ${code}`,
      buttons: ["Allow", "Deny"],
    } as const;
    const answer = window
      ? askInSheet(window, question, prompt.signal)
      : askInWindow(this.options.shell, question, prompt.signal);
    answer
      .then(async (isAllowed) => {
        if (!prompt.signal.aborted && (await this.#isPending(pairingId)))
          await this.options.relayHost.relay?.decidePairing(pairingId, isAllowed);
      })
      .catch(report)
      .finally(() => this.#prompts.delete(pairingId));
    return true;
  }

  /** Brings the application to the front and asks there, or in a window of its own if that takes too long. */
  async presentPairing(pairing: PendingPairing): Promise<void> {
    this.options.windows.showEditor().catch(report);
    if (!(await this.#awaitSheet(pairing))) await this.showPairingSheet(pairing, true);
  }

  async presentPendingPairings(): Promise<void> {
    await Promise.all((await this.#pending()).map((pairing) => this.#awaitSheet(pairing)));
  }

  async closeSettledPairingSheets(): Promise<void> {
    const shown = [...this.#prompts.keys(), ...this.#notifications.keys()];
    if (shown.length === 0) return;
    const pending = new Set((await this.#pending()).map(({ pairingId }) => pairingId));
    for (const id of shown.filter((id) => !pending.has(id))) {
      this.#prompts.get(id)?.abort();
      this.#closeNotification(id);
    }
  }

  async #announce(pairing: PendingPairing) {
    const { pairingId, clientName, origin, code } = pairing;
    if ((await this.showPairingSheet(pairing)) || this.#prompts.has(pairingId)) return;
    if (!(await this.#isPending(pairingId))) return;
    const notification = this.options.shell.notify({
      title: /^https?:\/\//i.test(origin) ? `Approve ${clientName} on the web?` : `Approve ${clientName}?`,
      body: `Code ${code}. Click to allow or deny.`,
      onClick: () => void this.presentPairing(pairing).catch(report),
    });
    this.#notifications.set(pairingId, notification);
  }

  /** It takes a moment until a window is really on the screen. */
  async #awaitSheet(pairing: PendingPairing): Promise<boolean> {
    // Limited by time, not by the number of tries, as a page that hangs makes each of them long.
    for (const end = Date.now() + (this.options.sheetWaitMs ?? SHEET_WAIT_MS); Date.now() < end; ) {
      await wait(TRY_PAUSE_MS);
      if (this.#prompts.has(pairing.pairingId) || (await this.showPairingSheet(pairing))) return true;
    }
    return false;
  }

  #closeNotification(pairingId: string) {
    this.#notifications.get(pairingId)?.close();
    this.#notifications.delete(pairingId);
  }

  async #isPending(id: string): Promise<boolean> {
    return (await this.#pending()).some(({ pairingId }) => pairingId === id);
  }

  async #pending(): Promise<PendingPairing[]> {
    return (await this.options.relayHost.relay?.snapshot())?.pairings ?? [];
  }
}

function report(error: unknown) {
  console.error("[pairing]", errorMessage(error));
}
