import { type DeckStore, hasSameContent } from "../../deck/deckStore";
import type { Deck, DeckPhase } from "../../deck/model/schemas";
import { type DeckBasis, isStoredLate, saveDeckRecord } from "../../deck/storage/deckStorage";
import { forgetUnsavedEdits, noteUnsavedEdits } from "../../deck/storage/unsavedEdits";

/** "not-kept": this device has no room for the deck. "too-large", "offline": the deck stays on this device alone. */
export type SaveTrouble = "not-kept" | "too-large" | "offline";

interface AutosaveOptions {
  store: DeckStore;
  maxPhase: () => DeckPhase;
  /** As stored; null for a deck that is new. */
  saved: Deck | null;
  /** The deck with what is being typed and isn't in it yet; the same one when there is nothing. */
  withTyping(deck: Deck): Deck;
  onTrouble(): void;
  onLostVersions(count: number): void;
}

const PAUSE_MS = 400;
/** Someone who never pauses is saved as well. */
const LONGEST_WAIT_MS = 2000;
const RETRY_MS = 5000;

/** Keeps one deck stored while it's open, and after that until its last state is. */
export class Autosave {
  trouble: SaveTrouble | null = null;
  private readonly basis: DeckBasis;
  private saved: Deck | null;
  /** A new deck isn't stored before somebody changes it. */
  private untouched: Deck | null;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private latestAt = Number.POSITIVE_INFINITY;
  /** The state that `unsavedEdits` has. After an undo, that is another one than the deck's. */
  private noted: { deck: Deck; saved: Deck | null; holdsTyping: boolean } | undefined;
  private readonly saving: Deck[] = [];
  private isChanging = false;
  private isDiscarded = false;

  constructor(private readonly options: AutosaveOptions) {
    this.saved = options.saved;
    this.untouched = options.saved ? null : options.store.deck;
    this.basis = new Set(options.saved ? [options.saved.updatedAt] : []);
  }

  get deck(): Deck {
    return this.options.store.deck;
  }

  get hasUnsavedEdits(): boolean {
    return !this.isUntouched() && this.deck !== this.saved && this.deck.updatedAt !== this.saved?.updatedAt;
  }

  /** A new deck that the program changes by itself is as new as before. */
  keepUntouched(change: () => void): void {
    const isUntouched = this.isUntouched();
    this.isChanging = isUntouched;
    change();
    this.isChanging = false;
    if (isUntouched) this.untouched = this.deck;
  }

  /** A new deck that comes with content is stored as it is. */
  markEdited(): void {
    this.untouched = null;
  }

  schedule(): void {
    if (this.isDiscarded || this.isChanging || this.isUntouched()) return;
    if (this.hasUnsavedEdits) this.note(this.options.withTyping(this.deck));
    const now = Date.now();
    this.latestAt = Math.min(this.latestAt, now + LONGEST_WAIT_MS);
    this.saveAfter(Math.min(PAUSE_MS, this.latestAt - now));
  }

  /** Notes what is being typed into editors that write the deck only when they close. To be called again and again. */
  noteTyping(): void {
    if (this.isDiscarded) return;
    const { deck, noted, saved } = this;
    const typed = this.options.withTyping(deck);
    if (typed !== deck) {
      if (!noted || saved !== noted.saved || !hasSameContent(typed, noted.deck)) this.note(typed);
    } else if (noted?.holdsTyping) {
      if (this.hasUnsavedEdits) this.note(deck);
      else this.forget(noted.deck);
    }
  }

  async save({ isLeaving = false } = {}): Promise<void> {
    clearTimeout(this.timer);
    this.timer = undefined;
    this.latestAt = Number.POSITIVE_INFINITY;
    if (this.isDiscarded || this.isUntouched()) return;
    const { store, maxPhase, onLostVersions: lostVersions } = this.options;
    const { deck, versions } = store;
    const { basis, saved, noted } = this;
    this.saving.push(deck);
    const isKept = await saveDeckRecord(
      { deck, versions, maxPhase: maxPhase() },
      { basis, isLeaving, lostVersions },
    ).finally(() => this.saving.splice(this.saving.indexOf(deck), 1));
    if (this.isDiscarded) return;
    if (isKept) {
      if (this.saved === saved) this.saved = deck;
      const typed = this.options.withTyping(this.deck);
      if (isStoredLate(deck.id) || typed !== this.deck) this.note(typed);
      else if (noted) this.forget(noted.deck);
    } else if (this.timer === undefined) this.saveAfter(RETRY_MS);
    this.setTrouble(isKept ? null : "not-kept");
  }

  /** Another device's version has taken the open deck's place, or is about to. */
  follow(deck: Deck): void {
    this.basis.add(deck.updatedAt);
    this.saved = deck;
  }

  /** The deck was deleted: it isn't stored again, even by a save in progress. */
  discard(): void {
    this.isDiscarded = true;
    clearTimeout(this.timer);
    void forgetUnsavedEdits(this.deck.id);
    this.setTrouble(null);
  }

  setTrouble(trouble: SaveTrouble | null): void {
    if (trouble === this.trouble) return;
    this.trouble = trouble;
    this.options.onTrouble();
  }

  private note(deck: Deck): void {
    const { saved } = this;
    // Storage may come to hold the state of any save that is under way, so the note builds on each of them.
    const isStoredKnown = this.saving.length === 0 && !isStoredLate(deck.id);
    // After an undo, the state that was saved last is an early one of the basis.
    const last = [...(saved ? [saved] : []), ...this.saving].map(({ updatedAt }) => updatedAt);
    noteUnsavedEdits(deck, isStoredKnown ? saved : null, [...this.basis, ...last]);
    this.noted = { deck, saved, holdsTyping: deck !== this.deck };
  }

  private forget({ id, updatedAt }: Deck): void {
    if (this.noted?.deck.updatedAt === updatedAt) this.noted = undefined;
    void forgetUnsavedEdits(id, updatedAt);
  }

  private isUntouched(): boolean {
    if (this.untouched !== this.deck) this.untouched = null;
    return this.untouched !== null;
  }

  private saveAfter(delayMs: number): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => void this.save(), delayMs);
  }
}
