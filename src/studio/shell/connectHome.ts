/*
 * Joins the Home screen to the editor that it covers. Home's requests go to the lifecycle or to
 * the actions, which work on the open deck and get leaveHome for returning to the editor. Opening
 * ends text editing and makes the editor inert before Home appears; leaving reverses that and
 * gives the focus back to the current view. The functions refer to each other and to home, so they
 * may run only once mountHome has returned.
 */
import { isAgentReady } from "../../composition/agents/agentReadiness";
import { deckStyleOps } from "../../composition/archetypes/newSlides";
import { styleStore } from "../../deck/storage/styleStore";
import { isInStyle } from "../../deck/style/applyStyle";
import { closePopover } from "../../ui/popups/popover";
import { prefersReducedMotion } from "../../ui/popups/popupMotion";
import type { SlideCanvas } from "../canvas/slideCanvas";
import type { DeckLifecycle } from "../decks/deckLifecycle";
import { createHomeActions } from "../decks/homeActions";
import type { HomeHost, HomePage } from "../home/homeHost";
import { mountHome } from "../home/mountHome";
import { slideToPlaceholders } from "../home/slidePlaceholders";
import type { SlideSorter } from "../sorter/slideSorter";
import type { StudioController } from "../studioController";
import { focusView } from "./viewSwitch";

interface HomeConnection extends Pick<HomeHost, "loadLearning"> {
  lifecycle: DeckLifecycle;
  canvas: SlideCanvas;
  sorter: SlideSorter;
  /** All that Home covers. */
  editor: HTMLElement;
}

export interface StudioHome {
  /** Opens Home, or another of its pages. From the editor, the current slide moves to its deck's card. */
  open(page?: HomePage, styleId?: string): void;
  /**
   * Unlike open, passes no rectangle to fly from, and does nothing if Home is already open.
   */
  openAtStart(): void;
  /** Opens the active style on the Styles page. */
  openProfile(): void;
  dispose(): void;
}

/** Mounts Home over the editor, and has its actions work on the open deck. */
export function connectHome(controller: StudioController, connection: HomeConnection): StudioHome {
  const { lifecycle, canvas, sorter, editor, loadLearning } = connection;
  let isFirstLeave = true;
  const actions = createHomeActions({ controller, lifecycle, isAgentReady, leaveHome });
  const toast: HomeHost["toast"] = (message, action) => controller.toast(message, action);
  // The store's null for "no active style" becomes undefined, which open takes as no style given.
  const openProfile = () => open("styles", styleStore().activeId() ?? undefined);

  const home = mountHome({
    root: controller.root,
    newBlank: actions.newBlank,
    buildDeck: actions.buildDeck,
    fromDeckTemplate: actions.fromDeckTemplate,
    open: actions.open,
    rename: lifecycle.renameDeck,
    onDeleted: lifecycle.deckDeleted,
    flush: lifecycle.saveNow,
    openProfile,
    library: {
      flush: lifecycle.saveNow,
      toast,
      useInCurrentDeck: (entry) =>
        actions.useInCurrentDeck({
          elements: slideToPlaceholders(entry),
          archetype: entry.signature.archetype,
          background: entry.slide.background,
        }),
    },
    styles: {
      toast,
      // Reads the deck at each call, since another one may have been opened since Home was
      // mounted.
      isDeckInStyle: (style) => isInStyle(controller.deck, style, deckStyleOps),
      applyToDeck: lifecycle.applyStyle,
      newDeck: actions.newDeck,
      useTemplate: actions.useTemplate,
      // A function rather than the value, because the builder can be set on the controller after
      // Home is mounted. The same goes for relaySetup below.
      buildFromSite: () => controller.profileBuilder,
    },
    relaySetup: () => controller.relayMount,
    toast,
    loadLearning,
  });
  controller.relayOpener = () => open("agent");

  function open(page: HomePage = "home", styleId?: string) {
    closePopover();
    const shown = controller.state.view === "slide" ? canvas.stage : canvas.el;
    // Only the way from the editor is animated; between Home's pages there is no slide to move.
    // The rectangle is measured while the editor still shows, from the stage in the slide view and
    // from the whole canvas element otherwise.
    const fly = home.isOpen()
      ? undefined
      : { deckId: controller.deck.id, from: shown.getBoundingClientRect() };
    coverEditor();
    home.open(page, styleId, fly);
  }

  /** Typed text is written into the deck before Home saves it. */
  function coverEditor() {
    // Ends editing first, so that the text is in the deck by the time home.open runs.
    controller.editors.end();
    editor.inert = true;
  }

  function leaveHome(from?: DOMRect) {
    // Must come before focusView, as nothing inside an inert element can take the focus.
    editor.inert = false;
    home.close();
    if (isFirstLeave) {
      // A start on Home leaves the slide undrawn.
      isFirstLeave = false;
      // Done once, on the first leave: the canvas is activated to match the view, then fitted.
      canvas.setActive(controller.state.view === "slide");
      canvas.fit(false);
    }
    focusView(canvas, controller.state.view);
    if (!from || prefersReducedMotion()) return;
    // Waits for the next frame before the view starts from the given rectangle. Without a
    // rectangle, or with reduced motion, the function has already returned.
    requestAnimationFrame(() => (controller.state.view === "slide" ? canvas : sorter).setActive(true, from));
  }

  return {
    open,
    openAtStart() {
      if (home.isOpen()) return;
      coverEditor();
      home.open();
    },
    openProfile,
    dispose: home.dispose,
  };
}
