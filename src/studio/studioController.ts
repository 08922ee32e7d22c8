import { isRecord } from "../base/fieldsOf";
import { Listeners } from "../base/listeners";
import type { DeckFlowAction, SlideIssue } from "../composition/flow/flowTypes";
import { type DeckOp, DeckOpError, type EditOp, markOpEdited } from "../deck/deckOps";
import type { ApplyResult, DeckStore, LiveEdit, OpenDeck, OpOrigin } from "../deck/deckStore";
import { newSlide } from "../deck/model/factories";
import type { Deck, DeckPhase, Slide, SlideElement, Theme } from "../deck/model/schemas";
import { FLOW_SPOT_KEY } from "../deck/model/slideCards";
import { visibleSlides, withoutStorylineSlides } from "../deck/model/slideReads";
import type { ProfileBuilder } from "../deck/profile";
import { writeStored } from "../platform/storedValue";
import { showToast, type ToastAction } from "../ui/messages/toast";
import { wordColorOps } from "./elements/wordColors";
import { OpenEditors } from "./openEditors";
import type { ChatDraft, RelaySetupMount, SlidesExporter } from "./shell/studioApi";
import {
  reconcileState,
  type StateField,
  type StudioView,
  type StudioViewState,
  startState,
} from "./viewState";

interface Channels {
  deck: [deck: Deck, origin: OpOrigin];
  state: [changed: readonly StateField[]];
  store: [store: OpenDeck];
}

const TOAST_MS = 2800;
const ACTION_TOAST_MS = 5200;

/** The open deck with its history and versions, for commands on the whole deck. `afterEditing` provides it. */
export interface WholeDeck extends Pick<DeckStore, "undo" | "redo" | "snapshot" | "restore"> {
  /** Like `StudioController.apply`. `theme` has the colours that the words are in, if that isn't the deck's theme. */
  apply(ops: readonly DeckOp[], origin?: OpOrigin, theme?: Theme): ApplyResult | null;
}

export interface CopiedElement {
  element: SlideElement;
  /** The colour of what its words stood on, where that is known. */
  ground: string | undefined;
}

/**
 * One page's Studio session: the open deck, its view state, and listeners for changes. Editors write with `apply`.
 * Commands for the whole deck use `afterEditing`, so that unfinished typing is included and can't overwrite their
 * result.
 */
export class StudioController {
  state: StudioViewState;
  readonly editors = new OpenEditors();
  /** Copies of elements, for pasting within the page. */
  clipboard: CopiedElement[] = [];
  readonly flowListeners = new Listeners<[action: DeckFlowAction]>("studio");
  readonly flowStopListeners = new Listeners("studio");
  readonly chatDraftListeners = new Listeners<[draft: ChatDraft]>("studio");
  slidesExporter: SlidesExporter | null = null;
  relayOpener: (() => void) | null = null;
  relayMount: RelaySetupMount | null = null;
  profileBuilder: ProfileBuilder | null = null;
  deckFlowOpener: ((options: { brief?: string }) => void) | null = null;

  private currentStore: DeckStore;
  private readonly wholeDeck: WholeDeck = {
    apply: (ops, origin = "user", theme) => this.applyAny(ops, origin, theme),
    undo: () => this.currentStore.undo(),
    redo: () => this.currentStore.redo(),
    snapshot: (label) => this.currentStore.snapshot(label),
    restore: (versionId) => this.currentStore.restore(versionId),
  };
  private unsubscribe: () => void = () => {};
  private readonly bus: { [name in keyof Channels]: Listeners<Channels[name]> } = {
    deck: new Listeners("studio"),
    state: new Listeners("studio"),
    store: new Listeners("studio"),
  };

  constructor(
    readonly root: HTMLElement,
    store: DeckStore,
    maxPhase?: DeckPhase,
  ) {
    this.state = startState(store.deck, maxPhase);
    this.currentStore = store;
    this.attach(store);
  }

  get store(): OpenDeck {
    return this.currentStore;
  }

  get deck(): Deck {
    return this.currentStore.deck;
  }

  /** Opens another deck. The shape to draw and the chat column stay as they are. */
  setStore(store: DeckStore, maxPhase?: DeckPhase): void {
    this.editors.end(true);
    this.attach(store);
    const { shapePreset, chatCollapsed } = this.state;
    this.state = { ...startState(store.deck, maxPhase), shapePreset, chatCollapsed };
    this.bus.store.emit(store);
    this.announce([
      "slideId",
      "selection",
      "view",
      "maxPhase",
      "busy",
      "issues",
      "tool",
      "openSticker",
      "run",
    ]);
    this.bus.deck.emit(store.deck, "system");
  }

  on<Name extends keyof Channels>(channel: Name, listener: (...args: Channels[Name]) => void): () => void {
    return this.bus[channel].add(listener);
  }

  /** Listeners are called with the fields whose value has changed, and only if there are any. */
  setState(patch: Partial<StudioViewState>): void {
    const fields = Object.keys(patch) as StateField[];
    const changed = fields.filter(
      (field) => JSON.stringify(patch[field]) !== JSON.stringify(this.state[field]),
    );
    if (changed.length === 0) return;
    this.state = { ...this.state, ...patch };
    this.announce(changed);
  }

  /** The current slide; none when the deck shows no slide. */
  slide(): Slide | undefined {
    const slides = this.slides();
    return slides.find(({ id }) => id === this.state.slideId) ?? slides[0];
  }

  slides(): Slide[] {
    return visibleSlides(this.deck);
  }

  slideIndex(): number {
    return Math.max(
      0,
      this.slides().findIndex(({ id }) => id === this.state.slideId),
    );
  }

  elements(ids: readonly string[] = this.state.selection): SlideElement[] {
    const elements = this.slide()?.elements ?? [];
    return ids.flatMap((id) => elements.find((element) => element.id === id) ?? []);
  }

  select(ids: readonly string[]): void {
    this.setState({ selection: ids, openSticker: null });
  }

  go(slideId: string): void {
    if (slideId !== this.state.slideId) this.setState({ slideId, selection: [], openSticker: null });
  }

  /** Returns null if there was nothing to do or the edit was refused, after telling the user why. */
  apply(ops: readonly EditOp[], origin: OpOrigin = "user"): ApplyResult | null {
    return this.applyAny(ops, origin);
  }

  /** For an edit that is written repeatedly while it continues. */
  liveEdit(): LiveEdit {
    return this.currentStore.liveEdit();
  }

  /**
   * Writes everything that is being edited into the deck, then runs the command: at once, unless pictures have to be
   * drawn first. If the deck refuses the edits, the user is told and the command isn't run.
   */
  async afterEditing<Result>(command: (deck: WholeDeck) => Result): Promise<Result | undefined> {
    const isEnded = this.editors.end();
    return isEnded === true || (await isEnded) ? command(this.wholeDeck) : undefined;
  }

  undo(): void {
    void this.afterEditing((deck) => this.showStep(() => deck.undo()));
  }

  redo(): void {
    void this.afterEditing((deck) => this.showStep(() => deck.redo()));
  }

  /** Nothing may change behind the user's back: a step that only changes other slides shows the first of them. */
  private showStep(step: () => void): void {
    const before = this.deck.slides;
    step();
    const changed = this.slides().filter((slide) => !before.includes(slide));
    if (changed[0] && !changed.some(({ id }) => id === this.state.slideId)) this.go(changed[0].id);
  }

  /** Saves a version on the program's own behalf, while the user continues editing. It includes unfinished typing. */
  noteVersion(label: string): void {
    this.currentStore.snapshot(label, this.editors.withTyping(this.deck));
  }

  /** An editor has replaced what was changed elsewhere while it was open: that state of the deck becomes a version. */
  keepReplaced(deck: Deck): void {
    this.currentStore.snapshot("Changed elsewhere", deck);
    this.toast("This was also changed elsewhere. You find the other version under “Versions”");
  }

  applyQuiet(ops: readonly DeckOp[]): void {
    try {
      this.store.applyQuiet(ops);
    } catch (error) {
      console.error("[studio] quiet ops failed", error);
    }
  }

  toast(message: string, action?: ToastAction): void {
    const durationMs = action ? ACTION_TOAST_MS : TOAST_MS;
    showToast({ look: "snackbar", host: this.root, message, action, durationMs });
  }

  /** Tells what the last step has done, and offers to undo it. */
  toastLastStep(message: string): void {
    const undoStep = this.currentStore.undoForLater();
    const undo = () => {
      if (!undoStep()) this.toast("The deck has changed since. Undo step by step instead.");
    };
    this.toast(message, { label: "Undo", run: () => void this.afterEditing(undo) });
  }

  runFlow(action: DeckFlowAction): void {
    if (this.flowListeners.size === 0) {
      this.toast("No agent connected", { label: "Set up", run: () => this.openRelaySetup() });
      return;
    }
    void this.afterEditing(() => this.flowListeners.emit(action));
  }

  openDeckFlow(options: { brief?: string } = {}): void {
    this.deckFlowOpener?.(options);
  }

  /** Leaves the guided flow for free editing, remembering where the user was. */
  closeDeckFlow(): void {
    if (this.deck.mode !== "flow") return;
    this.rememberFlowSpot();
    void this.afterEditing((deck) => {
      const showsNothing = withoutStorylineSlides(this.deck).slides.length === 0;
      const ops: DeckOp[] = [{ op: "setDeck", patch: { mode: "playground" } }];
      if (showsNothing) ops.unshift({ op: "addSlide", slide: newSlide() });
      deck.apply(ops, "system");
    });
  }

  resumeDeckFlow(): void {
    void this.afterEditing((deck) => {
      deck.apply([{ op: "setDeck", patch: { mode: "flow" } }], "system");
      const spot = this.flowSpot();
      if (!spot || !this.deck.slides.some(({ id }) => id === spot.slideId)) return;
      this.go(spot.slideId);
      this.setState({ view: spot.view });
    });
  }

  stopFlow(): void {
    this.flowStopListeners.emit();
  }

  openRelaySetup(): void {
    if (this.relayOpener) this.relayOpener();
    else this.toast("Relay setup is not available in this build");
  }

  setIssue(slideId: string, issue: SlideIssue | null): void {
    this.setState({ issues: withEntry(this.state.issues, slideId, issue) });
  }

  setBusy(slideId: string, on: boolean, label = "Working"): void {
    this.setState({ busy: withEntry(this.state.busy, slideId, on ? label : null) });
  }

  private applyAny(ops: readonly DeckOp[], origin: OpOrigin, theme = this.deck.theme): ApplyResult | null {
    if (ops.length === 0) return null;
    const all = origin === "user" ? [...ops.map(markOpEdited), ...this.markEdited(ops)] : ops;
    try {
      // Agents choose the colours of words by themselves.
      const words = origin === "agent" ? [] : wordColorOps({ ...this.deck, theme }, all);
      return this.store.apply([...all, ...words], origin);
    } catch (error) {
      console.error("[studio] ops failed", error);
      this.toast(error instanceof DeckOpError ? error.message : "That edit could not be applied");
      return null;
    }
  }

  private attach(store: DeckStore): void {
    this.unsubscribe();
    this.currentStore = store;
    this.unsubscribe = store.subscribe((deck, origin) => {
      this.reconcile(deck);
      this.bus.deck.emit(deck, origin);
    });
  }

  private reconcile(deck: Deck): void {
    const repair = reconcileState(this.state, deck);
    const changed = Object.keys(repair) as StateField[];
    if (changed.length === 0) return;
    this.state = { ...this.state, ...repair };
    this.announce(changed);
  }

  private announce(changed: readonly StateField[]): void {
    this.bus.state.emit(changed);
  }

  /** A slide that an agent built counts as edited once the user changes its elements. */
  private markEdited(ops: readonly DeckOp[]): DeckOp[] {
    const touched = new Set(ops.flatMap((op) => (changesElements(op) ? [op.slideId] : [])));
    const built = [...touched].filter(
      (id) => this.deck.slides.find((slide) => slide.id === id)?.status === "built",
    );
    return built.map((slideId) => ({ op: "updateSlide", slideId, patch: { status: "edited" } }));
  }

  private rememberFlowSpot(): void {
    const { slideId, view } = this.state;
    writeStored(FLOW_SPOT_KEY + this.deck.id, JSON.stringify({ slideId, view }));
  }

  private flowSpot(): { slideId: string; view: StudioView } | null {
    try {
      const spot: unknown = JSON.parse(localStorage.getItem(FLOW_SPOT_KEY + this.deck.id) ?? "null");
      if (!isRecord(spot) || typeof spot.slideId !== "string") return null;
      return { slideId: spot.slideId, view: spot.view === "grid" ? "grid" : "slide" };
    } catch {
      return null;
    }
  }
}

type ElementOp = Extract<
  DeckOp,
  { op: "addElement" | "updateElement" | "removeElement" | "reorderElement" | "setElements" }
>;

function changesElements(op: DeckOp): op is ElementOp {
  return ["addElement", "updateElement", "removeElement", "reorderElement", "setElements"].includes(op.op);
}

function withEntry<Value>(map: Readonly<Record<string, Value>>, key: string, value: Value | null) {
  const { [key]: _, ...rest } = map;
  return value === null ? rest : { ...rest, [key]: value };
}
