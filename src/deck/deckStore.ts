import { Listeners } from "../base/listeners";
import { samePlain } from "../base/plainCopy";
import { applyOps, type DeckOp } from "./deckOps";
import { parseDeck } from "./model/parseDeck";
import type { Deck } from "./model/schemas";
import type { DeckVersion } from "./storage/deckRecord";

/**
 * Who changed the deck: the user (undo, redo and restored versions included), the program by itself,
 * or an agent's tool.
 */
export type OpOrigin = "user" | "system" | "agent";

export type { DeckVersion };

export type DeckListener = (deck: Deck, origin: OpOrigin) => void;

export interface ApplyResult {
  deck: Deck;
  /** Ids of the slides, elements, stickers and replies that were created, in order. */
  created: string[];
}

const DECK_UNDO_LIMIT = 60;
const DECK_VERSION_LIMIT = 30;

/** The open deck, for reading and changing. Undo and versions need the store itself. */
export type OpenDeck = Readonly<
  Pick<
    DeckStore,
    "deck" | "versions" | "canUndo" | "canRedo" | "subscribe" | "onVersions" | "apply" | "applyQuiet"
  >
>;

/** An edit that follows the pointer or the keys: however often it is written, it leaves one step. */
export interface LiveEdit {
  /** `edit` finds the deck as it was before the previous one, unless something else has changed it since. */
  run(edit: () => void): void;
  /** The next edit is a step of its own. */
  end(): void;
  /** Leaves no trace of what was written. False when something else has changed the deck since, and nothing is undone. */
  cancel(): boolean;
}

/** The open deck with its undo history and named versions. Deck states are never changed in place. */
export class DeckStore {
  private currentVersions: readonly DeckVersion[] = [];
  private current: Deck;
  private undoStack: Deck[] = [];
  private redoStack: Deck[] = [];
  /** The redo stack as it was before the last step cleared it. */
  private lostRedoStack: Deck[] = [];
  /** Changes with each step, undo and redo. */
  private stepCount = 0;
  private versionCount = 0;
  private readonly listeners = new Listeners<Parameters<DeckListener>>("deck");
  private readonly versionListeners = new Listeners("deck");

  constructor(deck: unknown) {
    this.current = parseDeck(deck);
  }

  get deck(): Deck {
    return this.current;
  }

  /** Oldest first. Replaced as a whole when stored versions are loaded. */
  get versions(): readonly DeckVersion[] {
    return this.currentVersions;
  }

  set versions(versions: readonly DeckVersion[]) {
    this.currentVersions = versions;
    this.versionListeners.emit();
  }

  get canUndo(): boolean {
    return this.undoStack.length > 0;
  }

  get canRedo(): boolean {
    return this.redoStack.length > 0;
  }

  subscribe(listener: DeckListener): () => void {
    return this.listeners.add(listener);
  }

  onVersions(listener: () => void): () => void {
    return this.versionListeners.add(listener);
  }

  /** All or nothing: a `DeckOpError` leaves the deck and its history as they were. */
  apply(ops: readonly DeckOp[], origin: OpOrigin = "user"): ApplyResult {
    const result = applyOps(this.current, ops);
    this.commit(result.deck, origin);
    return result;
  }

  /** Changes every state of the history and adds no step: for bookkeeping that must survive undo and redo. */
  applyQuiet(ops: readonly DeckOp[]): void {
    this.amend((state) => {
      try {
        return applyOps(state, ops).deck;
      } catch {
        return state; // an older state may lack the slide or element that the operation is about
      }
    });
  }

  /** Gives every state of the history through `change`, and records no step. */
  amend(change: (state: Deck) => Deck): void {
    this.undoStack = this.undoStack.map(change);
    this.redoStack = this.redoStack.map(change);
    this.lostRedoStack = this.lostRedoStack.map(change);
    this.current = change(this.current);
    this.emit("system");
  }

  /** Other content for the same deck: its id stays, whatever the given one's is. */
  replace(deck: unknown, origin: OpOrigin = "system"): void {
    this.commit({ ...parseDeck(deck), id: this.current.id }, origin);
  }

  undo(): boolean {
    return this.step(this.undoStack, this.redoStack);
  }

  /** For an "Undo" beside a message: undoes the last step when called, or returns false if others have come since. */
  undoForLater(): () => boolean {
    const step = this.stepCount;
    return () => step === this.stepCount && this.undo();
  }

  redo(): boolean {
    return this.step(this.redoStack, this.undoStack);
  }

  liveEdit(): LiveEdit {
    /** The step count after its last write. */
    let written: number | undefined;
    /** Others have changed the deck after a write, which is still in it when the last one is taken back. */
    let isBuried = false;
    const isLast = () => written === this.stepCount;
    const lookForOthers = () => {
      isBuried ||= written !== undefined && !isLast();
    };
    return {
      run: (edit) => {
        lookForOthers();
        const draft = isLast() ? this.current : undefined;
        if (draft) this.dropStep();
        const before = this.current;
        edit();
        if (this.current !== before) written = this.stepCount;
        else if (draft) this.pushStep(draft); // nothing took its place
      },
      end: () => {
        written = undefined;
        isBuried = false;
      },
      cancel: () => {
        lookForOthers();
        if (isLast()) {
          this.dropStep();
          this.stepCount++;
          this.emit("user");
        }
        written = undefined;
        return !isBuried;
      },
    };
  }

  /** A version of the open deck, or of the given state of it. */
  snapshot(label: string, deck = this.current): DeckVersion {
    const numbers = this.versions.map(({ id }) => Number(id.slice(1)) || 0);
    this.versionCount = Math.max(this.versionCount, ...numbers) + 1;
    const version: DeckVersion = {
      id: `v${this.versionCount}`,
      label,
      at: new Date().toISOString(),
      deck: structuredClone(deck),
    };
    this.versions = [...this.versions, version].slice(-DECK_VERSION_LIMIT);
    return version;
  }

  /**
   * Makes a version the open deck again, as one step that can be undone. The present state becomes a version first,
   * unless there is one of it: undo ends with the session.
   */
  restore(versionId: string): boolean {
    const version = this.versions.find(({ id }) => id === versionId);
    if (!version) return false;
    if (!this.versions.some(({ deck }) => hasSameContent(deck, this.current)))
      this.snapshot(`Before restoring ${versionId}`);
    this.replace({ ...structuredClone(version.deck), updatedAt: new Date().toISOString() }, "user");
    return true;
  }

  private commit(deck: Deck, origin: OpOrigin): void {
    this.pushStep(deck);
    this.stepCount++;
    this.emit(origin);
  }

  private pushStep(deck: Deck): void {
    this.undoStack = [...this.undoStack, this.current].slice(-DECK_UNDO_LIMIT);
    this.lostRedoStack = this.redoStack;
    this.redoStack = [];
    this.current = deck;
  }

  /** The deck and its history as they were before the last step, which can't be redone. */
  private dropStep(): void {
    this.current = this.undoStack.pop() ?? this.current;
    this.redoStack = this.lostRedoStack;
  }

  private step(from: Deck[], to: Deck[]): boolean {
    const state = from.pop();
    if (!state) return false;
    to.push(this.current);
    this.current = state;
    this.stepCount++;
    this.emit("user");
    return true;
  }

  private emit(origin: OpOrigin): void {
    this.listeners.emit(this.current, origin);
  }
}

/** Whether two decks differ in nothing but the time of their last change. */
export function hasSameContent(a: Deck, b: Deck): boolean {
  return samePlain({ ...a, updatedAt: "" }, { ...b, updatedAt: "" });
}
