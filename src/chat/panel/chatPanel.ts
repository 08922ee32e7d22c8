// The chat. This file joins its parts: `ChatHistory` holds the sessions, `ChatGate` decides whether and with whom the
// user can chat, the `Composer` takes a message, and a `ChatRun` draws its run into the `ChatLog`.

import type { RunMode, RunRequest } from "../../agent/protocol";
import { isRecord } from "../../base/fieldsOf";
import { samePlain } from "../../base/plainCopy";
import { element } from "../../ui/element";
import { createApproval } from "./approvalCard";
import { createEmptyState, createHead, createScopeGroup } from "./chatFrame";
import { ChatGate } from "./chatGate";
import { ChatHistory, documentIdFromPath, localChatStorage } from "./chatHistory";
import type { ChatAttachment } from "./chatImages";
import { ChatLog, errorEntry, storedEntry } from "./chatLog";
import { ChatNotices } from "./chatNotices";
import type {
  ApprovalRequest,
  ChatLock,
  ChatPanelHandle,
  ChatPanelOptions,
  SendOutcome,
  SentMessage,
} from "./chatPanelTypes";
import { ChatRun } from "./chatRun";
import {
  type ChatMessage,
  deleteSession,
  recordMessages,
  startNewChat,
  type UserMessage,
} from "./chatSessions";
import { injectChatStyles } from "./chatStyles";
import { IMAGE_ONLY_PROMPT, imageRefusal } from "./chatTexts";
import { Composer } from "./composer";
import { FloatingPanel } from "./floatingPanel";
import { SessionsMenu } from "./sessionsMenu";

/**
 * The outcome for a message that was refused, or stopped while it waited for the sessions. Nothing
 * is recorded for it.
 */
const UNSENT: SendOutcome = { status: "unsent" };

/**
 * A run records its messages into whichever chat is active when it ends. Methods that change the
 * active chat therefore stop the run first, refuse while it lasts, or put the change off.
 */
export class ChatPanel implements ChatPanelHandle {
  readonly el = element("section", "pv-chat");

  readonly #options: ChatPanelOptions;
  /**
   * Aborted once, by `dispose`. From then on messages are refused, open approvals are declined and
   * the end of a run no longer touches the panel.
   */
  readonly #life = new AbortController();
  readonly #log = new ChatLog();
  readonly #history: ChatHistory;
  readonly #gate: ChatGate;
  readonly #menu: SessionsMenu;
  readonly #composer: Composer;
  readonly #notices: ChatNotices;
  readonly #head: ReturnType<typeof createHead>;
  readonly #emptyState: ReturnType<typeof createEmptyState>;
  readonly #floating: FloatingPanel | null = null;
  /**
   * The cards still waiting for an answer. They aren't messages of a session, so `#drawMessages`
   * has to add them again after each reset.
   */
  readonly #approvalCards = new Set<HTMLElement>();
  #scopeId: string;
  /**
   * The document whose chats the log shows; null until the first `refresh`, which therefore loads
   * in any case.
   */
  #documentId: string | null = null;
  /** The document that the message in the composer is about. During a run, it may be another one than the log's. */
  #draftDocumentId: string | null = null;
  #run: ChatRun | null = null;
  /** Another device has added to the active chat during the run. */
  #isLogBehind = false;
  /** Set while a message waits for the sessions to load; `stop` aborts it. */
  #waitingSend: AbortController | null = null;
  /** Goes out as soon as it can. */
  #pendingDraft: string | null = null;

  /**
   * The callbacks given to the parts use fields that are set further down, so none of them may run
   * before those are assigned.
   */
  constructor(container: HTMLElement, options: ChatPanelOptions) {
    const { variant = "column", placeholder = "Ask Plovinta", scopes = [], quickActions = [] } = options;
    const isFloating = variant === "floating";
    injectChatStyles(container.ownerDocument);
    this.#options = options;
    this.#scopeId = scopes[0]?.id ?? "all";
    this.#history = new ChatHistory(options.storage ?? localChatStorage, (isActiveChanged) => {
      this.#menu.draw();
      if (isActiveChanged) this.#drawMerged();
    });
    this.#gate = new ChatGate(options, {
      onDraw: () => this.#followGate(),
      onRefreshed: () => this.#tryPendingDraft(),
      onDisconnect: () => this.#run?.dropConnection(),
      onFocusLost: () => this.#composer.focus(),
    });
    this.#menu = new SessionsMenu({
      list: () => this.#history.list,
      onSwitch: (id) => this.#switchSession(id),
      onRename: (id, title) => this.#renameSession(id, title),
      onDelete: (id) => this.#deleteSession(id),
    });
    // Has to come after the gate, from which the `picker` getter takes its element.
    this.#composer = new Composer({
      placeholder,
      picker: this.picker,
      dropZone: this.el,
      onSubmit: () => void this.#submit(),
      onStop: () => this.stop(),
    });
    this.#notices = new ChatNotices({
      gate: this.#gate,
      history: this.#history,
      log: this.#log,
      composer: this.#composer,
      resend: (message) => this.#resend(message),
    });
    this.#head = createHead(
      this.#menu.button,
      () => this.newChat(),
      isFloating || options.onMinimise ? () => this.minimise() : undefined,
    );
    this.#emptyState = createEmptyState(
      placeholder,
      quickActions,
      ({ prompt, mode }) => void this.send(prompt, mode),
    );
    const scopeGroup = createScopeGroup(scopes, (id) => this.#trySelectScope(id));

    this.el.classList.add(`pv-chat--${variant}`);
    this.el.classList.toggle("pv-chat--embedded", options.embedded === true);
    this.el.ariaLabel = "Plovinta assistant";
    this.el.append(
      this.#head.el,
      this.#log.el,
      scopeGroup,
      this.#gate.strip,
      this.#composer.el,
      this.#menu.el,
      this.#gate.el,
    );
    // An Escape that only ends the composition of a character, as in Japanese input, must not stop
    // the run.
    this.el.addEventListener(
      "keydown",
      (event) => event.key === "Escape" && !event.isComposing && this.#handleEscape(event),
    );
    container.append(this.el);
    if (isFloating) {
      this.#floating = new FloatingPanel({
        panel: this.el,
        head: this.#head.el,
        pillText: placeholder,
        anchorRect: options.anchorRect,
        onPillPress: () => this.focus(),
      });
      container.append(this.#floating.pill);
    }
    // Comes after all parts are assigned, as drawing the gate reaches the composer and the empty
    // state through `#followGate`.
    this.#gate.start(container.ownerDocument.defaultView);
    this.refresh();
  }

  get picker(): HTMLElement {
    return this.#gate.picker.el;
  }

  get #isBusy(): boolean {
    // A message waiting for the sessions counts too. `send` goes from waiting to running without
    // an `await` in between, so no second message can slip in.
    return this.#run !== null || this.#waitingSend !== null;
  }

  /**
   * Asks only about the panel and the agent; the message itself is checked by `#accepts`.
   */
  canSend(): boolean {
    return !this.#isBusy && !this.#gate.isGated && this.#gate.isAgentReady;
  }

  /**
   * Resolves when the run has ended, not when the message is out.
   */
  async send(
    prompt: string,
    mode: RunMode = "chat",
    displayText?: string,
    attachments: readonly ChatAttachment[] = [],
  ): Promise<SendOutcome> {
    const text = prompt.trim();
    if (!this.#accepts(text, attachments)) return UNSENT;
    // The page may have moved to another document since the last refresh, and the message belongs
    // to the current one.
    this.refresh();
    const waiting = new AbortController();
    // Set before the first `await`, so that a second call in the same moment is refused.
    this.#waitingSend = waiting;
    await this.#history.loaded();
    // `stop` has cleared the field already and a newer message may have set its own, so an aborted
    // one leaves it alone.
    if (waiting.signal.aborted) return UNSENT;
    this.#waitingSend = null;

    const images = attachments.map(({ thumb }) => thumb);
    const message: UserMessage = {
      role: "user",
      text: displayText ?? text,
      ...(displayText !== undefined && { isStep: true }),
      ...(images.length > 0 && { images }),
    };
    this.#log.append(storedEntry(message));
    // `append` follows only near the end, but one's own message should be seen even after
    // scrolling up.
    this.#log.scrollToEnd();
    // Recorded before the run starts, so the message is kept if the run fails or the page is
    // closed.
    this.#record([message]);
    return this.#startRun({ prompt: text || IMAGE_ONLY_PROMPT, mode, attachments });
  }

  setDraft(text: string, send = false): void {
    // Comes first, because with another document it may put that one's unsent text into the
    // composer.
    this.refresh();
    this.#composer.text = text;
    // Read back from the composer, since `#tryPendingDraft` compares it with the text there.
    this.#pendingDraft = send ? this.#composer.text : null;
    this.focus();
    this.#tryPendingDraft();
  }

  stop(): void {
    this.#waitingSend?.abort();
    this.#waitingSend = null;
    this.#run?.stop();
  }

  newChat(): void {
    // The run has to end while the old chat is still active, or its last messages would go into
    // the new one.
    this.stop();
    this.#menu.close();
    startNewChat(this.#history.list);
    this.#saveAndDraw();
    this.#composer.focus();
  }

  refresh(): void {
    const id =
      this.#options.documentId?.() || documentIdFromPath(this.el.ownerDocument.location.pathname) || "-";
    // The composer changes documents even during a run, the log only after it.
    if (id !== this.#draftDocumentId) {
      this.#draftDocumentId = id;
      const unsent = this.#options.unsent?.(id);
      if (unsent) this.#composer.resume(unsent);
    }
    // `#documentId` stays as it is during a run, so the first refresh afterwards sees the
    // difference and loads.
    if (this.#run || id === this.#documentId) return;
    this.#documentId = id;
    this.#load();
  }

  focus(): void {
    this.refresh();
    if (this.#floating?.isMinimised) this.#floating.restore();
    this.#composer.focus();
  }

  minimise(): void {
    // Keeps `onMinimise` from being called for a panel that is minimised already.
    if (this.#floating?.isMinimised) return;
    if (this.#floating) this.#menu.close();
    this.#options.onMinimise?.();
    this.#floating?.minimise();
  }

  connect(): Promise<void> {
    return this.#gate.connect();
  }

  setLock(lock: ChatLock | null): void {
    this.#gate.setLock(lock);
    // Lifting the lock may be what a pending draft was waiting for.
    this.#tryPendingDraft();
  }

  requestApproval<Result>(request: ApprovalRequest<Result>): Promise<Result | false> {
    const { card, outcome } = createApproval(request, this.#life.signal);
    this.#approvalCards.add(card);
    // Loading draws the log anew, so the card waits for it. By then it may have been answered or
    // timed out, and is left out.
    void this.#history.loaded().then(() => this.#approvalCards.has(card) && this.#log.append(card));
    return outcome.finally(() => this.#approvalCards.delete(card));
  }

  dispose(): void {
    // Comes before the run is abandoned, so that `onEnd` finds the panel closed and doesn't draw
    // or take the focus.
    this.#life.abort();
    this.#waitingSend?.abort();
    this.#run?.abandon();
    this.#menu.close();
    for (const part of [this.#gate, this.#history, this.#log, this.#floating]) part?.dispose();
    this.el.remove();
  }

  /** Whether the message can be sent now. If its images can't, the log explains why. */
  #accepts(text: string, attachments: readonly ChatAttachment[]): boolean {
    const isEmpty = text === "" && attachments.length === 0;
    if (isEmpty || this.#isBusy || !this.#gate.isAgentReady || this.#life.signal.aborted) return false;
    const refusal =
      attachments.length > 0 &&
      imageRefusal(this.#gate.provider?.id, this.#options.connection.status?.protocol);
    // The refusal is only shown and not recorded, so it is gone when the log is next drawn.
    if (refusal) this.#log.append(errorEntry(refusal));
    return !refusal;
  }

  async #submit(): Promise<void> {
    const { text: prompt, attachments } = this.#composer;
    // Checked before the composer is cleared, so a refused message stays there with its images.
    if (!this.#accepts(prompt.trim(), attachments)) return;
    this.#composer.clear();
    const { status } = await this.send(prompt, "chat", undefined, attachments);
    // A message that the user stopped once it was running isn't put back.
    if (status === "unsent" || status === "failed") this.#composer.putBack({ prompt, attachments });
  }

  #tryPendingDraft(): void {
    // Any edit cancels the draft for good, even if the user types the same words again later.
    if (this.#pendingDraft !== this.#composer.text) this.#pendingDraft = null;
    if (this.#pendingDraft === null || !this.canSend()) return;
    // Cleared first, so that the draft goes out only once.
    this.#pendingDraft = null;
    void this.#submit();
  }

  #resend(message: UserMessage): void {
    const { messages } = this.#history.active;
    // Compared by content, because a merge with another device may have replaced the objects. If
    // anything was said since, the old card does nothing.
    if (this.#isBusy || !samePlain(messages.at(-1), message)) return;
    if (!this.canSend()) return void this.#gate.forceRefresh();
    // `send` adds the message again, so it would otherwise stand there twice.
    messages.pop();
    this.#drawMessages();
    void this.send(message.text);
  }

  #startRun(sent: SentMessage): Promise<SendOutcome> {
    return new Promise((resolve) => {
      this.#run = new ChatRun(sent, {
        connection: this.#options.connection,
        log: this.#log,
        notices: this.#notices,
        onThread: (threadId) => {
          this.#history.active.threadId = threadId;
          this.#history.save();
        },
        onStaleStatus: () => void this.#gate.forceRefresh(),
        onEnd: (messages, outcome) => {
          // The messages are recorded while `#run` is still set; it is cleared before the outcome
          // is given, so that whoever waits for it can send again.
          this.#record(messages);
          this.#run = null;
          resolve(outcome);
          // After `dispose` the messages are still recorded and the caller gets its outcome, but
          // nothing is drawn.
          if (this.#life.signal.aborted) return;
          this.#showBusy(null);
          if (this.#isLogBehind) this.#drawMerged();
          this.#options.onRunEnd?.(sent.mode, sent.prompt, outcome);
          // Later, because whoever stopped the run may be about to change the chat.
          queueMicrotask(() => this.#tryPendingDraft());
        },
      });
      this.#showBusy(sent.mode);
      void this.#run.start(() => this.#runRequest(sent));
    });
  }

  async #runRequest({ prompt, mode, attachments }: SentMessage): Promise<RunRequest> {
    // Taken before the context is awaited, so a choice made meanwhile doesn't change this request.
    const { provider, model } = this.#gate;
    const context = await this.#options.getContext?.();
    // A context that is a record is spread, any other value goes under `context`: `{ deckTitle:
    // "Q3" }` becomes `{ deckTitle: "Q3", scope: "slide" }`. The scope comes last and so wins over
    // a field of that name.
    return {
      provider: provider?.id,
      model,
      mode,
      prompt,
      images: attachments.length > 0 ? attachments.map(({ image }) => image) : undefined,
      context: { ...(isRecord(context) ? context : { context }), scope: this.#scopeId },
      threadId: this.#history.active.threadId,
    };
  }

  #record(messages: readonly ChatMessage[]): void {
    recordMessages(this.#history.active, messages);
    this.#history.save();
    this.#menu.drawTitle();
  }

  /** `mode` is that of the run in flight, null when there is none. */
  #showBusy(mode: RunMode | null): void {
    const isBusy = mode !== null;
    const { activeElement, body } = this.el.ownerDocument;
    // Found out before the parts change, as a focused Stop button may be gone afterwards. Focus
    // elsewhere, for example in the page's own editor, isn't taken away.
    const isFocusFree =
      !activeElement ||
      activeElement === body ||
      activeElement.matches(".pv-chat-send--stop, .pv-chat-quick *");
    this.el.ariaBusy = isBusy ? "true" : null;
    // Without `stopModes` each run can be stopped by button; with `["chat"]`, a "build" run gets
    // none.
    this.#composer.setBusy(isBusy, isBusy && (this.#options.stopModes?.includes(mode) ?? true));
    for (const part of [this.#head, this.#emptyState, this.#floating]) part?.setBusy(isBusy);
    if (!isBusy && isFocusFree) this.#composer.focus();
  }

  #followGate(): void {
    const { isGated, isProviderBlocked } = this.#gate;
    this.el.classList.toggle("pv-chat--gated", isGated);
    this.#composer.setBlocked(isGated, isProviderBlocked);
    this.#emptyState.setBlocked(isGated || isProviderBlocked);
  }

  #trySelectScope(id: string): boolean {
    // False tells the caller that the scope has not changed, because of a run, a waiting message
    // or the same id.
    if (this.#isBusy || id === this.#scopeId) return false;
    this.#scopeId = id;
    this.#load();
    return true;
  }

  #load(): void {
    this.#menu.close();
    // The chats may come later; `#draw` is called once they are there.
    this.#history.load(this.#options.surface, this.#documentId ?? "-", this.#scopeId, () => this.#draw());
  }

  #switchSession(id: string): void {
    this.#menu.close();
    if (id !== this.#history.active.id) {
      // As in `newChat`, the run must end before another chat becomes active.
      this.stop();
      this.#history.list.active = id;
      this.#saveAndDraw();
    }
    this.#composer.focus();
  }

  #renameSession(id: string, title: string): void {
    const session = this.#history.list.sessions.find((each) => each.id === id);
    if (session) Object.assign(session, { title, renamed: true });
    this.#history.save();
    this.#menu.drawTitle();
  }

  #deleteSession(id: string): void {
    // Asked before the deletion, which changes the active chat if it is this one.
    const wasActive = id === this.#history.active.id;
    if (wasActive) this.stop();
    deleteSession(this.#history.list, id);
    // Drawing the log again would take away what a run in flight has shown so far.
    if (wasActive) this.#saveAndDraw();
    else this.#history.save();
  }

  #saveAndDraw(): void {
    this.#history.save();
    this.#draw();
  }

  #draw(): void {
    this.#drawMessages();
    // While busy, a message of the user at the end is just waiting for its answer.
    if (!this.#isBusy) this.#notices.showNoAnswer();
    this.#menu.drawTitle();
  }

  /** Waits for the end of a run in flight: drawing would take away what it has shown so far. */
  #drawMerged(): void {
    // Noted here and made good by `onEnd`, which calls this again when `#run` is null.
    this.#isLogBehind = this.#run !== null;
    if (this.#isLogBehind) return;
    this.#drawMessages();
    this.#menu.drawTitle();
  }

  #drawMessages(): void {
    // A usage limit becomes a card with a button to switch, which needs the gate; `storedEntry`
    // handles the other roles from the message alone.
    const entries = this.#history.active.messages.map((message) =>
      message.role === "limit" ? this.#notices.usageLimit(message.text) : storedEntry(message),
    );
    this.#log.reset(entries, this.#emptyState.el);
    for (const card of this.#approvalCards) this.#log.append(card);
  }

  #handleEscape(event: KeyboardEvent): void {
    // The key has done its work here, so a dialog or page around the panel shouldn't react to it
    // too. In a column without an open menu it is passed on.
    if (this.#menu.isOpen || this.#floating) event.stopPropagation();
    // One press does one thing: it closes the menu, or else minimises a floating panel, or else
    // stops the run.
    if (this.#menu.isOpen) {
      this.#menu.close();
      this.#menu.button.focus();
    } else if (this.#floating) this.minimise();
    else this.stop();
  }
}
