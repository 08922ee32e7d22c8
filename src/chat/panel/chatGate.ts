// Decides whether the user can chat now and, if not, shows what to do: in the gate, which replaces the conversation, or
// in the strip above the composer if only the chosen provider isn't ready.

import { isProviderReady, type ProviderInfo } from "../../agent/protocol";
import { element, withAttributes } from "../../ui/element";
import { type AgentPrefs, agentPrefsStore, chosenModel, chosenProvider } from "./agentChoice";
import { AgentPicker } from "./agentPicker";
import { actionRow, chatButton, chatMark, linkButton, noticeCard } from "./chatControls";
import type { ChatLock, ChatPanelOptions } from "./chatPanelTypes";
import { connectionBlock, gateTitle, SETUP_LINK_LABEL, type SetupContext, setupCard } from "./setupCard";

export interface GateHost {
  /** After each drawing, for the panel to follow `isGated` and `isProviderBlocked`. */
  onDraw(): void;
  /** The status is up to date, so a waiting draft may be sent. */
  onRefreshed(): void;
  /** Before the gate is drawn for a connection that is no longer ready. */
  onDisconnect(): void;
  /** The gate or the strip was removed while it had the focus. */
  onFocusLost(): void;
}

export class ChatGate {
  readonly el = withAttributes(element("div", "pv-chat-gate"), { tabindex: "-1" });
  readonly strip = withAttributes(element("div", "pv-chat-setup"), { tabindex: "-1" });
  readonly picker: AgentPicker;

  readonly #options: ChatPanelOptions;
  readonly #prefs: AgentPrefs;
  readonly #host: GateHost;
  readonly #life = new AbortController();
  #lock: ChatLock | null;
  #isChecking = false;
  #wasConnectApproved = false;

  constructor(options: ChatPanelOptions, host: GateHost) {
    this.#options = options;
    this.#prefs = options.prefs ?? agentPrefsStore();
    this.#host = host;
    this.#lock = options.lock ?? null;
    this.picker = new AgentPicker(options.connection, this.#prefs, () => this.#draw());
  }

  get provider(): ProviderInfo | undefined {
    return chosenProvider(this.#options.connection, this.#prefs);
  }

  /** Undefined for the provider's default. */
  get model(): string | undefined {
    const { provider } = this;
    return (provider && chosenModel(provider, this.#prefs)) || undefined;
  }

  get providers(): readonly ProviderInfo[] {
    return this.#options.connection.status?.providers ?? [];
  }

  /** The connection and the chosen provider could take a run, lock or no lock. */
  get isAgentReady(): boolean {
    return this.#isConnected && isProviderReady(this.provider);
  }

  get isGated(): boolean {
    return this.#lock !== null || !this.#isConnected || !this.providers.some(isProviderReady);
  }

  get isProviderBlocked(): boolean {
    return !this.isGated && !this.isAgentReady;
  }

  get #isConnected(): boolean {
    return this.#options.connection.state === "ready";
  }

  /** Draws the gate and keeps it up to date until `dispose`. */
  start(view: Window | null): void {
    const { signal } = this.#life;
    const subscriptions = [
      this.#options.connection.onState(() => void this.#followState()),
      this.#options.connection.onStatus?.(() => this.#draw()),
      this.#prefs.onChange?.(() => this.#draw()),
    ];
    for (const unsubscribe of subscriptions) if (unsubscribe) signal.addEventListener("abort", unsubscribe);
    // The user may be back from a terminal in which they installed an agent or signed it in.
    view?.addEventListener(
      "focus",
      () => this.#isConnected && !this.isAgentReady && void this.forceRefresh(),
      { signal },
    );
    void this.#followState();
  }

  setLock(lock: ChatLock | null): void {
    this.#lock = lock;
    this.#draw();
  }

  choose(provider: ProviderInfo): void {
    this.#prefs.set("provider", provider.id);
    this.#draw();
  }

  async connect(): Promise<void> {
    if (this.#lock) return;
    const {
      connection,
      onConnect = () => (connection.state === "offline" ? connection.start() : connection.pair()),
    } = this.#options;
    this.#wasConnectApproved = false;
    try {
      this.#wasConnectApproved = (await onConnect()) === true;
    } catch (error) {
      console.error("[chat] connecting failed:", error);
    }
    this.#draw();
  }

  /** Has the agents detected again; one such check runs at a time. */
  async forceRefresh(): Promise<void> {
    if (this.#isChecking) return;
    this.#isChecking = true;
    this.#draw();
    await this.#options.connection.refreshStatus(true);
    this.#isChecking = false;
    this.#showRefreshed();
  }

  setupCard(provider: ProviderInfo): HTMLElement {
    return setupCard(provider, this.#setupContext());
  }

  dispose(): void {
    this.#life.abort();
    this.picker.clear();
  }

  async #followState(): Promise<void> {
    if (!this.#isConnected) this.#host.onDisconnect();
    this.#draw();
    if (!this.#isConnected) return;
    await this.#options.connection.refreshStatus();
    this.#showRefreshed();
  }

  #showRefreshed(): void {
    this.#draw();
    if (!this.#life.signal.aborted) this.#host.onRefreshed();
  }

  #draw(): void {
    if (this.#life.signal.aborted) return;
    const { isGated, isProviderBlocked, provider } = this;
    const hadFocus = [this.el, this.strip].some((area) => area.contains(area.ownerDocument.activeElement));
    this.el.hidden = !isGated;
    this.el.replaceChildren(...(isGated ? [this.#mark(), ...this.#gateParts()] : []));
    this.strip.hidden = !isProviderBlocked;
    this.strip.replaceChildren(...(isProviderBlocked && provider ? [this.#stripCard(provider)] : []));
    if (isGated) this.picker.clear();
    else this.picker.draw();
    this.#host.onDraw();
    if (hadFocus) this.#restoreFocus();
  }

  /** While Retry is disabled, the area itself holds the focus for it. */
  #restoreFocus(): void {
    const area = [this.el, this.strip].find(({ hidden }) => !hidden);
    if (!area) this.#host.onFocusLost();
    else (area.querySelector<HTMLElement>(".pv-chat-retry:enabled") ?? area).focus({ preventScroll: true });
  }

  #mark(): HTMLElement {
    const animated = !this.#lock && this.#options.connection.state === "searching";
    return chatMark("pv-chat-gate-mark", { size: 28, animated });
  }

  #gateParts(): HTMLElement[] {
    const { connection, setupAppUrl } = this.#options;
    if (this.#lock) return [lockCard(this.#lock)];
    if (!this.#isConnected) return [connectionBlock(connection.state, this.#setupContext())];
    const title = gateTitle("Connect an agent");
    if (setupAppUrl)
      return [title, actionRow(linkButton(SETUP_LINK_LABEL, setupAppUrl), this.#retryButton())];
    const cards = element(
      "div",
      "pv-chat-setup-cards",
      ...this.providers.map((provider) => this.setupCard(provider)),
    );
    return [title, cards, actionRow(this.#retryButton())];
  }

  /** The card of a provider with a note or a setup page brings its own way on. */
  #stripCard(provider: ProviderInfo): HTMLElement {
    const card = this.setupCard(provider);
    if (!provider.note && !card.querySelector(".pv-chat-retry")) card.append(actionRow(this.#retryButton()));
    return card;
  }

  #retryButton(): HTMLElement {
    const button = chatButton(
      this.#isChecking ? "Checking" : "Retry",
      "primary",
      () => void this.forceRefresh(),
    );
    button.classList.add("pv-chat-retry");
    button.disabled = this.#isChecking;
    return button;
  }

  #setupContext(): SetupContext {
    return {
      ...this.#options,
      wasConnectApproved: this.#wasConnectApproved,
      connect: () => void this.connect(),
      retryButton: () => this.#retryButton(),
    };
  }
}

function lockCard({ text, actions }: ChatLock): HTMLElement {
  const buttons = actions.map((action) => {
    const button = chatButton(action.label, action.primary ? "primary" : "muted", async () => {
      button.disabled = true;
      try {
        await action.run();
      } catch (error) {
        console.error(`[chat] "${action.label}" failed:`, error);
      }
      button.disabled = false;
    });
    return button;
  });
  const card = noticeCard(text, ...buttons);
  card.classList.add("pv-chat-lock");
  return card;
}
