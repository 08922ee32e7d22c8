import type { ProviderId } from "../../agent/protocol";
import { errorMessage } from "../../base/errorMessage";
import { type AgentRunHooks, type AgentRunResult, runAgentOnce } from "../../chat/connection/runAgentOnce";
import { preferredProvider } from "../../chat/panel/agentChoice";
import type { DeckOp } from "../../deck/deckOps";
import type { OpenDeck, OpOrigin } from "../../deck/deckStore";
import type { Deck, Slide } from "../../deck/model/schemas";
import { findSlide, withoutStorylineSlides } from "../../deck/model/slideReads";
import type { Style } from "../../deck/style/styleSchema";
import type { DeckFlowAction, DeckFlowOptions, FlowSummary, SlideIssue } from "./flowTypes";

/** State that is kept between jobs, as long as the deck is open. */
export interface FlowControl {
  /** The slides whose last generation failed. */
  readonly failedSlideIds: Set<string>;
  /** Starts a job, unless one is running. */
  start(action: DeckFlowAction, work: (job: FlowJob) => Promise<void>): void;
  /** Starts one of the user's steps. */
  handle(action: DeckFlowAction): void;
}

export const NO_AGENT_MESSAGE = "Connect Claude Code or Codex first";

/**
 * One action of the flow, on the deck that was open when it began. After another deck is opened, all changes and
 * messages of the job through this class are dropped, so that steps only have to check `isStopped`.
 */
export class FlowJob {
  readonly #store: OpenDeck;
  readonly #stopping = new AbortController();

  constructor(
    readonly action: DeckFlowAction,
    readonly options: DeckFlowOptions,
    readonly control: FlowControl,
  ) {
    this.#store = options.host.store;
  }

  get deck(): Deck {
    return this.#store.deck;
  }

  /** All but the storyline slide. */
  get contentSlides(): Slide[] {
    return withoutStorylineSlides(this.deck).slides;
  }

  get isStopped(): boolean {
    return this.#stopping.signal.aborted;
  }

  get provider(): ProviderId | undefined {
    return this.options.provider ?? preferredProvider(this.options.connection);
  }

  /** Cancels the job's runs, even those whose id isn't known yet. */
  stop(): void {
    this.#stopping.abort();
  }

  /** Resolves with nothing as soon as the job is stopped. For waits that can't be cancelled, like a judge's. */
  unlessStopped<T>(waiting: Promise<T>): Promise<T | undefined> {
    const { signal } = this.#stopping;
    return new Promise((resolve, reject) => {
      if (signal.aborted) resolve(undefined);
      signal.addEventListener("abort", () => resolve(undefined));
      waiting.then(resolve, reject);
    });
  }

  slide(slideId: string): Slide | undefined {
    return findSlide(this.deck, slideId);
  }

  async style(): Promise<Style | undefined> {
    return this.options.style?.();
  }

  apply(ops: readonly DeckOp[], origin: OpOrigin = "system"): void {
    if (ops.length > 0 && this.#isDeckOpen) this.#store.apply(ops, origin);
  }

  /** For optional improvements: a refusal is only logged. */
  tryApply(ops: readonly DeckOp[]): void {
    try {
      this.apply(ops);
    } catch (error) {
      console.warn("[deck flow] a fix was refused:", error);
    }
  }

  snapshot(label: string): void {
    this.#window?.host.noteVersion(label);
  }

  /** Returns what unsubscribes. */
  onDeckChange(listener: () => void): () => void {
    return this.#store.subscribe(listener);
  }

  toast(message: string): void {
    this.#window?.host.toast(message);
  }

  /** Without a label the slide is idle again. */
  setBusy(slideId: string, label: string | null): void {
    this.#window?.host.setSlideBusy(slideId, label !== null, label ?? undefined);
  }

  setIssue(slideId: string, issue: SlideIssue | null): void {
    this.#window?.host.setSlideIssue(slideId, issue);
  }

  /** Without a count, the bar only shows that work is in progress. */
  showProgress(label: string, count?: { done: number; total: number }): void {
    this.#window?.host.setFlowRun({ action: this.action, label, ...count });
    this.#window?.ui.progress({ done: 0, total: 0, ...count, label });
  }

  hideProgress(): void {
    this.#window?.host.setFlowRun(null);
    this.#window?.ui.progress(null);
  }

  showSummary(summary: FlowSummary | null): void {
    this.#window?.ui.summary?.(summary);
  }

  /**
   * Runs a step's work under its label. `markBusy` marks the slides concerned and returns the function that clears the
   * marks. Returns false when the work failed or was stopped, after telling the user.
   */
  async step(label: string, work: () => Promise<void>, markBusy?: () => () => void): Promise<boolean> {
    this.#window?.ui.failure?.(null);
    this.showProgress(label);
    const clearMarks = markBusy?.();
    const failure = await work().then(() => undefined, errorMessage);
    clearMarks?.();
    this.hideProgress();
    if (failure === undefined && !this.isStopped) return true;
    this.reportFailure(failure ?? "");
    return false;
  }

  reportFailure(message: string): void {
    const ui = this.#window?.ui;
    if (this.isStopped) this.toast("Stopped");
    else if (ui?.failure) ui.failure({ message, retry: () => this.control.handle(this.action) });
    else this.toast(message);
  }

  /** A run about the whole deck; the chat shows `label` in place of the prompt. Throws when the run fails. */
  async runPrompt(prompt: string, label: string, slideId?: string): Promise<void> {
    const { chat } = this.options;
    if (this.isStopped) return;
    if (!chat) {
      const { ok, error } = await this.runAgent(prompt, slideId);
      if (!ok) throw new Error(error || "Run failed");
      return;
    }
    const outcome = await chat.send(this.#withSuffix(prompt, slideId), "build", label);
    if (outcome.status === "stopped") this.stop();
    if (outcome.status === "failed") throw new Error(outcome.error || "Run failed");
    if (outcome.status === "unsent") {
      throw new Error(
        this.provider ? "The chat's agent is busy or not ready, so nothing was started" : NO_AGENT_MESSAGE,
      );
    }
  }

  /** A run beside the chat. */
  runAgent(prompt: string, slideId?: string, hooks?: AgentRunHooks): Promise<AgentRunResult> {
    const { host, connection, profile } = this.options;
    const { title: deckTitle, mode, phase } = this.deck;
    const context = {
      deckTitle,
      mode,
      phase,
      currentSlideId: host.currentSlideId(),
      profile: profile?.(),
      slideId,
    };
    return runAgentOnce(
      connection,
      { provider: this.provider, mode: "build", prompt: this.#withSuffix(prompt, slideId), context },
      { ...hooks, signal: this.#stopping.signal },
    );
  }

  /** Decks are identified by their store, as a conflict copy changes the id of the open deck. */
  get #isDeckOpen(): boolean {
    return this.options.host.store === this.#store;
  }

  get #window(): Pick<DeckFlowOptions, "host" | "ui"> | undefined {
    return this.#isDeckOpen ? this.options : undefined;
  }

  #withSuffix(prompt: string, slideId: string | undefined): string {
    const suffix = this.options.promptSuffix?.(this.action, slideId);
    return suffix ? `${prompt}\n${suffix}` : prompt;
  }
}
