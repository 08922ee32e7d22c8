// Which deck is open in the Studio, and how it stays stored.

import { samePlain } from "../../base/plainCopy";
import { deckStyleOps } from "../../composition/archetypes/newSlides";
import { DeckStore } from "../../deck/deckStore";
import type { Deck, DeckPhase } from "../../deck/model/schemas";
import {
  type DeckFork,
  deckExists,
  lastDeckId,
  loadDeckRecord,
  onDeckFailure,
  onDeckFork,
  onDecksChanged,
  rememberLastDeck,
  renameDeck,
  withArrivedImages,
} from "../../deck/storage/deckStorage";
import { ensureActiveStyle, styleStore } from "../../deck/storage/styleStore";
import { forgetUnsavedEdits } from "../../deck/storage/unsavedEdits";
import { isInStyle, shownTheme } from "../../deck/style/applyStyle";
import { deckFromStyle } from "../../deck/style/newStyle";
import type { DeckTemplate, Style } from "../../deck/style/styleSchema";
import { wordGroundsArriving } from "../../slides/render/chartColors";
import { PHASE_LABELS } from "../deckBuilder/flowLabels";
import { DRAFT_MS } from "../openEditors";
import type { StudioController } from "../studioController";
import { Autosave } from "./autosave";
import { type FlowStartHooks, startDeckFlow } from "./deckFlowStart";
import { type PresentationReader, readPresentation } from "./importPresentation";
import { deckFromDeckTemplate, newDeckFromActiveStyle, withUserDefaults } from "./newDecks";
import { watchOutOfStep } from "./outOfStep";
import { createSaveMark } from "./saveMark";

/** The deck that the page starts with. */
export interface FirstDeck {
  store: DeckStore;
  maxPhase?: DeckPhase;
  /** Neither given to the page nor stored. */
  isNew: boolean;
}

export interface LifecycleOptions extends FlowStartHooks {
  /** False keeps nothing: no deck is restored or saved, and changes from elsewhere are ignored. */
  storage?: boolean;
}

export interface DeckLifecycle {
  /** Tells that a deck isn't stored, for as long as that lasts. For the top bar. */
  readonly saveMark: HTMLElement;
  saveNow(): Promise<void>;
  scheduleSave(): void;
  /** Opens the deck of the store in place of the present one, which is saved. */
  switchTo(store: DeckStore, maxPhase?: DeckPhase): void;
  /** Uses the given style, else the active one. */
  newDeck(style?: Style): void;
  newDeckFromTemplate(style: Style, template: DeckTemplate): void;
  /** Returns false if it can't be read, after telling the user. */
  openStoredDeck(id: string): boolean;
  importPresentation(read: PresentationReader): Promise<void>;
  /** Also for decks that aren't open. */
  renameDeck(id: string, title: string): Promise<void>;
  /** Call it after the user has deleted a stored deck: if that was the open one, a new deck replaces it. */
  deckDeleted(id: string): void;
  applyStyle(style: Style): Promise<unknown>;
  moveToPhase(phase: DeckPhase): void;
  /** Saves, and releases everything. */
  dispose(): void;
}

/** The given deck, else the one that was open last, else a new one. */
export function firstDeck({ deck, storage = true }: { deck?: Deck; storage?: boolean } = {}): FirstDeck {
  if (deck) return { store: startedStore(deck), isNew: false };
  const id = storage ? lastDeckId() : undefined;
  const record = id === undefined ? null : loadDeckRecord(id);
  if (!record) return { store: startedStore(newDeckFromActiveStyle()), isNew: true };
  return { store: storeOf(record), maxPhase: record.maxPhase, isNew: false };
}

/** Call it once the controller has the first deck. */
export function startDeckLifecycle(
  controller: StudioController,
  first: FirstDeck,
  { storage = true, startTextEdit, openProfile }: LifecycleOptions,
): DeckLifecycle {
  const end = new AbortController();
  const saveMark = createSaveMark();
  /** The open deck's, and those of closed decks that aren't stored yet. */
  const autosaves = new Set<Autosave>();
  let isFullTold = false;
  let isOutOfStep = false;
  let { store } = first;
  let autosave = watch(store, first.isNew ? null : store.deck);
  let stopVersions = store.onVersions(scheduleSave);

  function watch(watched: DeckStore, saved: Deck | null): Autosave {
    let maxPhase = watched.deck.phase;
    const started = new Autosave({
      store: watched,
      saved,
      maxPhase() {
        if (watched === store) maxPhase = controller.state.maxPhase;
        return maxPhase;
      },
      withTyping: (deck) => (watched === store ? controller.editors.withTyping(deck) : deck),
      onTrouble: showTroubles,
      onLostVersions: (count) =>
        controller.toast(
          `Storage is full: ${count} old version${count === 1 ? "" : "s"} of this deck had to go`,
        ),
    });
    autosaves.add(started);
    return started;
  }

  function showTroubles() {
    const troubles = [...autosaves].flatMap(({ trouble, deck: { title } }) =>
      trouble ? [{ trouble, title }] : [],
    );
    if (isOutOfStep) troubles.push({ trouble: "offline", title: controller.deck.title });
    saveMark.show(troubles);
    if (isFullTold || !troubles.some(({ trouble }) => trouble === "not-kept")) return;
    isFullTold = true;
    controller.toast("Browser storage is full, this deck is not saved");
  }

  async function saveNow(): Promise<void> {
    if (storage) await autosave.save();
  }

  function scheduleSave() {
    if (storage) autosave.schedule();
  }

  /** The present deck is saved, with retries in the background. */
  function close(closed: Autosave) {
    const done = storage ? closed.save() : Promise.resolve();
    void done.then(() => closed.trouble === null && autosaves.delete(closed));
  }

  function open(opened: DeckStore, { saved, maxPhase }: { saved: Deck | null; maxPhase?: DeckPhase }) {
    stopVersions();
    store = opened;
    autosave = watch(store, saved);
    controller.setStore(store, maxPhase);
    stopVersions = store.onVersions(scheduleSave);
    if (storage) rememberLastDeck(store.deck.id);
  }

  function switchTo(opened: DeckStore, maxPhase?: DeckPhase) {
    controller.editors.end(true);
    close(autosave);
    open(opened, { saved: null, maxPhase });
  }

  function newDeck(style?: Style) {
    switchTo(startedStore(style ? deckFromStyle(style) : newDeckFromActiveStyle()));
    controller.setState({ view: "slide" });
  }

  /** Nothing of the present deck is stored any more. */
  function replaceDeleted() {
    autosave.discard();
    autosaves.delete(autosave);
    open(startedStore(newDeckFromActiveStyle()), { saved: null });
  }

  function openStoredDeck(id: string): boolean {
    controller.editors.end(true);
    void saveNow();
    const record = loadDeckRecord(id);
    if (!record) {
      controller.toast("That deck could not be opened");
      return false;
    }
    const opened = storeOf(record);
    close(autosave);
    open(opened, { saved: opened.deck, maxPhase: record.maxPhase });
    return true;
  }

  /**
   * Called for changes of the open deck. If it has unsaved edits, this version becomes a copy, which `followFork`
   * opens.
   */
  async function changedElsewhere(id: string) {
    const opened = autosave;
    const isOpen = () => opened === autosave && id === controller.deck.id;
    if (!isOpen()) return;
    // Unfinished edits of a deleted deck have to be written first: only a deck with unsaved edits becomes a copy.
    if (!deckExists(id)) controller.editors.end(true);
    if (opened.hasUnsavedEdits) await opened.save();
    if (!isOpen()) return;
    if (!deckExists(id)) {
      replaceDeleted();
      controller.toast("This deck was deleted on another device");
      return;
    }
    const record = loadDeckRecord(id);
    if (!record) return;
    const withPictures = withArrivedImages(store.deck);
    if (withPictures !== store.deck) store.amend(withArrivedImages);
    // Edits that were made during the save are newer than the stored deck.
    if (!opened.hasUnsavedEdits && !samePlain(record.deck, store.deck)) {
      opened.follow(record.deck);
      store.replace(record.deck, "system");
      opened.follow(store.deck);
    }
    const known = new Set(store.versions.map(({ at }) => at));
    if (record.versions.some(({ at }) => !known.has(at))) store.versions = record.versions;
  }

  /** The user continues in their own version, which has become a new deck. */
  function followFork({ id, copyId, title }: DeckFork) {
    if (id !== controller.deck.id) return;
    store.amend((state) => ({ ...state, id: copyId, title }));
    rememberLastDeck(copyId);
    void forgetUnsavedEdits(id);
    if (deckExists(id))
      controller.toast(`This deck was also changed on another device. You go on in “${title}”`, {
        label: "Open the other",
        run: () => openStoredDeck(id),
      });
    else controller.toast(`This deck was deleted on another device. You go on in “${title}”`);
  }

  function saveLeaving() {
    if (storage) void autosave.save({ isLeaving: true });
  }

  async function styleFirstDeck() {
    const started = store;
    const style = await ensureActiveStyle();
    const isUnchanged = started === store && !store.canUndo && store.deck.slides.length <= 1;
    if (!isUnchanged || store.deck.styleId) return;
    autosave.keepUntouched(() => {
      store.apply(deckStyleOps(store.deck, withUserDefaults(style)), "system");
      // The version that the deck starts with has the style as well.
      store.versions = store.versions.map((version) => ({ ...version, deck: store.deck }));
    });
  }

  // Twice as often, because writing takes a moment too: what was typed a second ago is on the disk.
  const noteTyping = () => storage && autosave.noteTyping();
  const typingTimer = setInterval(noteTyping, DRAFT_MS / 2);
  const releases = [
    () => clearInterval(typingTimer),
    // What was cancelled must not come back after a crash.
    controller.editors.onClosed(noteTyping),
    controller.on("deck", scheduleSave),
    controller.on("state", (changed) => changed.includes("maxPhase") && scheduleSave()),
  ];
  if (storage) {
    releases.push(
      onDecksChanged((id) => void changedElsewhere(id)),
      onDeckFork(followFork),
      watchOutOfStep((isOut) => {
        isOutOfStep = isOut;
        showTroubles();
      }),
      onDeckFailure((id, failure) => {
        if (id === controller.deck.id && failure === "too-large") autosave.setTrouble(failure);
      }),
    );
  }
  const { signal } = end;
  const closeWindow = () => {
    controller.editors.end(true);
    saveLeaving();
  };
  window.addEventListener("beforeunload", closeWindow, { signal });
  window.addEventListener("pagehide", closeWindow, { signal });
  document.addEventListener("visibilitychange", () => document.hidden && saveLeaving(), { signal });
  window.addEventListener("pv:open-profile", () => openProfile?.(), { signal });
  controller.deckFlowOpener = ({ brief }) => startDeckFlow(controller, { brief, startTextEdit, openProfile });
  if (first.isNew)
    styleFirstDeck().catch((error) => console.warn("[studio] the new deck has no company style:", error));

  return {
    saveMark: saveMark.el,
    saveNow,
    scheduleSave,
    switchTo,
    newDeck,
    newDeckFromTemplate(style, template) {
      switchTo(startedStore(deckFromDeckTemplate(style, template)), "deck");
      autosave.markEdited();
      void saveNow();
      controller.setState({ view: "grid" });
    },
    openStoredDeck,
    async importPresentation(read) {
      try {
        const imported = await readPresentation(read, controller.root);
        if (!imported) return;
        switchTo(startedStore(imported.deck, "Imported"), "deck");
        autosave.markEdited();
        void saveNow();
        controller.toast(imported.message);
      } catch (error) {
        console.warn("[studio] import failed", error);
        controller.toast(error instanceof Error ? error.message : "Could not import that file");
      }
    },
    async renameDeck(id, title) {
      if (id === controller.deck.id) {
        controller.apply([{ op: "setDeck", patch: { title } }]);
        await saveNow();
      } else if (!(await renameDeck(id, title))) {
        controller.toast("The new name could not be saved. Free some space and try again.");
      }
    },
    deckDeleted(id) {
      void forgetUnsavedEdits(id);
      if (id === controller.deck.id) replaceDeleted();
    },
    applyStyle(style) {
      const started = store;
      const apply = () =>
        controller.afterEditing((whole) => {
          const { deck } = store;
          if (store !== started || isInStyle(deck, style, deckStyleOps)) return;
          const ops = deckStyleOps(deck, style, styleStore().peek(deck.styleId));
          if (!whole.apply(ops, "system", shownTheme(deck, style))) return;
          void saveNow();
          controller.toastLastStep(`Style: ${style.name}`);
        });
      // Words can't be kept readable on pictures that aren't known yet.
      const arriving = wordGroundsArriving(store.deck.slides);
      return arriving ? arriving.then(apply) : apply();
    },
    moveToPhase(phase) {
      const { phase: present } = controller.deck;
      if (phase === present) return;
      void controller.afterEditing((deck) => {
        deck.snapshot(`${PHASE_LABELS[present]} step`);
        deck.apply([{ op: "setDeck", patch: { phase } }]);
      });
    },
    dispose() {
      void saveNow();
      end.abort();
      stopVersions();
      for (const release of releases) release();
    },
  };
}

function startedStore(deck: Deck, version = "Start"): DeckStore {
  const store = new DeckStore(deck);
  store.snapshot(version);
  return store;
}

function storeOf({ deck, versions }: Pick<DeckStore, "deck" | "versions">): DeckStore {
  const store = new DeckStore(deck);
  store.versions = versions;
  if (versions.length === 0) store.snapshot("Start");
  return store;
}
