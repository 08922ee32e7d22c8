import type { Slide, SlideElement } from "../../deck/model/schemas";
import type { DeckTemplate, SlideTemplate, Style } from "../../deck/style/styleSchema";
import type { StudioController } from "../studioController";
import type { DeckLifecycle } from "./deckLifecycle";
import { cloneTemplateElements, laidOutStatus } from "./newDecks";

/** The actions on decks that Home and its pages offer. */
export interface HomeActions {
  newBlank(): void;
  /** A new deck in this style. */
  newDeck(style: Style): void;
  /** Hands the brief to the agent when one is ready, else starts the deck flow with it. */
  buildDeck(brief?: string): void;
  fromDeckTemplate(style: Style, template: DeckTemplate): void;
  /** `rect` is where the chosen card stands on the screen. */
  open(id: string, rect?: DOMRect): void;
  useTemplate(template: SlideTemplate): void;
  /** Puts a library slide's placeholders onto the current slide. */
  useInCurrentDeck(layout: Pick<Slide, "elements" | "background"> & { archetype: string }): void;
}

interface HomeActionsOptions {
  controller: StudioController;
  lifecycle: DeckLifecycle;
  isAgentReady(): boolean;
  /** Shows the open deck, which grows out of `rect`. */
  leaveHome(rect?: DOMRect): void;
}

export function createHomeActions({
  controller,
  lifecycle,
  isAgentReady,
  leaveHome,
}: HomeActionsOptions): HomeActions {
  function newDeck(style?: Style) {
    lifecycle.newDeck(style);
    leaveHome();
  }

  function fillSlide(elements: SlideElement[], archetype: string, more: Partial<Slide> = {}): boolean {
    const slide = controller.slide();
    if (!slide) return false;
    const patch = {
      status: laidOutStatus(controller.deck),
      archetype: archetype === "custom" ? undefined : archetype,
    };
    void controller.afterEditing((deck) =>
      deck.apply([
        { op: "setElements", slideId: slide.id, elements },
        { op: "updateSlide", slideId: slide.id, patch: { ...patch, ...more } },
      ]),
    );
    leaveHome();
    return true;
  }

  return {
    newBlank: () => newDeck(),
    newDeck,
    buildDeck(brief = "") {
      newDeck();
      const tell = (draft: { draft: string; send?: true; origin?: "home" }) => {
        controller.chatDraftListeners.emit(draft);
      };
      if (brief && isAgentReady() && controller.chatDraftListeners.size > 0) {
        tell({ draft: brief, send: true, origin: "home" });
        return;
      }
      controller.openDeckFlow({ brief });
      if (brief) tell({ draft: brief });
    },
    fromDeckTemplate(style, template) {
      lifecycle.newDeckFromTemplate(style, template);
      leaveHome();
    },
    open(id, rect) {
      if (id === controller.deck.id || lifecycle.openStoredDeck(id)) leaveHome(rect);
    },
    useTemplate(template) {
      const { background } = template.slide;
      const isUsed = fillSlide(cloneTemplateElements(template), template.archetype, { background });
      controller.toast(isUsed ? "Template applied to this slide" : "Open a slide first");
    },
    useInCurrentDeck({ elements, archetype, background }) {
      // The titles keep their colours, which were chosen for that background.
      const isUsed = fillSlide(elements, archetype, background ? { background } : {});
      controller.toast(isUsed ? "Layout applied to this slide" : "Open a deck first");
    },
  };
}
