// The cards in the log that offer a way on after a failure.

import { isProviderReady, providerLabel } from "../../agent/protocol";
import { element } from "../../ui/element";
import { actionRow, chatButton, noticeCard } from "./chatControls";
import type { ChatGate } from "./chatGate";
import type { ChatHistory } from "./chatHistory";
import { type ChatLog, errorEntry } from "./chatLog";
import type { SentMessage } from "./chatPanelTypes";
import type { UserMessage } from "./chatSessions";
import type { Composer } from "./composer";

export interface NoticeHost {
  gate: ChatGate;
  history: ChatHistory;
  log: ChatLog;
  composer: Composer;
  /** Sends a message without an answer again. */
  resend(message: UserMessage): void;
}

export class ChatNotices {
  readonly #host: NoticeHost;

  constructor(host: NoticeHost) {
    this.#host = host;
  }

  /** For an agent on this machine, shows how to sign it in; for any other, only the sentence. */
  signIn(text: string, sent: SentMessage): HTMLElement {
    const { gate, composer } = this.#host;
    const { provider } = gate;
    if (!provider || provider.id === "team" || provider.id === "plovinta" || !isProviderReady(provider))
      return errorEntry(text);
    const retry = chatButton("Retry", "primary", () => {
      void gate.forceRefresh();
      composer.restore(sent);
    });
    const card = gate.setupCard(provider);
    card.classList.add("pv-chat-notice");
    card.firstElementChild?.after(element("p", "pv-chat-notice-text", text));
    card.append(actionRow(retry));
    return card;
  }

  /** A stored notice has no message to put back. */
  usageLimit(text: string, sent?: SentMessage): HTMLElement {
    const { gate, composer } = this.#host;
    const other = gate.providers.find(
      (each) => each.id !== gate.provider?.id && each.id !== "mock" && isProviderReady(each),
    );
    if (!other) return noticeCard(text);
    const button = chatButton(`Switch to ${providerLabel(other)}`, "muted", () => {
      gate.choose(other);
      button.disabled = true;
      button.textContent = `Using ${providerLabel(other)}`;
      if (sent) composer.restore(sent);
      else composer.focus();
    });
    return noticeCard(text, button);
  }

  /** Shown only if the active chat ends with a message of the user. */
  showNoAnswer(): void {
    const { history, log, resend } = this.#host;
    const last = history.active.messages.at(-1);
    if (last?.role !== "user") return;
    // A message with images can't be sent again, as only their thumbnails are stored. A step is started again by its host.
    const actions =
      last.images?.length || last.isStep ? [] : [chatButton("Retry", "primary", () => resend(last))];
    log.append(noticeCard("No answer came back.", ...actions));
  }
}
