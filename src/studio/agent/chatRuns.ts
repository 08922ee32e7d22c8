// Adds the window's state to each run of the chat, and shows the user its result.

import type { SendOutcome } from "../../chat/panel/chatPanelTypes";
import { runSlideSummary } from "../../composition/studioTools/deckSummary";
import type { OpenDeck } from "../../deck/deckStore";
import type { Deck, Slide } from "../../deck/model/schemas";
import { elementsOfKind, findSlide, visibleSlides } from "../../deck/model/slideReads";
import type { StyleSummary } from "../../deck/style/styleSummary";
import { customChartsFlag, slideLibraryFlag } from "../../platform/featureFlags";
import type { ChatDraft, StudioApi } from "../shell/studioApi";

export interface StudioRunContext extends Pick<Deck, "mode" | "phase"> {
  deckTitle: string;
  currentSlideId: string | null;
  selection: string[];
  slideSummary: ReturnType<typeof runSlideSummary>;
  profile?: StyleSummary;
  customCharts: boolean;
  origin?: ChatDraft["origin"];
}

export interface ChatRuns {
  /** The next run comes from there. */
  noteDraft(origin: ChatDraft["origin"]): void;
  /** Begins a run. */
  context(): Promise<StudioRunContext>;
  /**
   * Does nothing when no run is under way. A second call within the same run replaces the brief of
   * the first.
   */
  startFlowAfterRun(brief: string): void;
  /** Opens the deck flow if the agent asked for it, else shows what the run has added. */
  finish(outcome: SendOutcome): void;
}

/**
 * What a run keeps from its start to its end. `before` is the deck from then, which later tells
 * new slides and charts from those that were already there.
 */
interface Run {
  store: OpenDeck;
  before: Deck;
  origin: ChatDraft["origin"];
  flowBrief?: string;
}

export function createChatRuns(studio: StudioApi, profile: () => StyleSummary | undefined): ChatRuns {
  let draftOrigin: ChatDraft["origin"];
  let run: Run | undefined;

  return {
    noteDraft(origin) {
      draftOrigin = origin;
    },
    async context() {
      // The noted origin counts for one run only: it is taken out here, so a later run without a
      // draft of its own has none.
      const origin = draftOrigin;
      draftOrigin = undefined;
      // The run is noted before the first wait. The deck is read again below, because ending an
      // edit may still change it, and the agent should get the result of that edit.
      run = { store: studio.store, before: studio.store.deck, origin };
      await Promise.all([studio.endEditing(), refreshFlags()]);
      const { deck } = studio.store;
      const currentSlideId = studio.currentSlideId();
      const selection = studio.selectedElementIds();
      return {
        deckTitle: deck.title,
        mode: deck.mode,
        phase: deck.phase,
        currentSlideId,
        selection,
        slideSummary: runSlideSummary(deck, currentSlideId, selection),
        profile: profile(),
        customCharts: customChartsFlag.get(),
        origin,
      };
    },
    startFlowAfterRun(brief) {
      if (run) run.flowBrief = brief;
    },
    finish({ status }) {
      const ended = run;
      run = undefined;
      // Also covers a call without a run: `ended` is then undefined, which never equals the open
      // store. A run whose deck was replaced by another one shows nothing there.
      if (ended?.store !== studio.store) return;
      // A stopped run doesn't open the flow, but what it had added until then is still shown.
      if (ended.flowBrief && status !== "stopped") studio.openDeckFlow(ended.flowBrief);
      else showAdditions(studio, ended);
    },
  };
}

export async function refreshFlags(): Promise<void> {
  await Promise.all([customChartsFlag.refresh(), slideLibraryFlag.refresh()]);
}

/** Whoever edits something by now stays there: on another slide, the next letters would be shortcuts. */
function showAdditions(studio: StudioApi, { store: { deck }, before, origin }: Run): void {
  if (studio.isEditing()) return;
  // With several new slides, the first one in the list is shown.
  const newSlide = visibleSlides(deck).find(({ id }) => !findSlide(before, id));
  if (newSlide) studio.setCurrentSlide(newSlide.id);
  if (origin !== "home") return;
  // Read after the move above, so this is the new slide if there is one. The earlier deck doesn't
  // have that slide, `oldIds` is then empty, and its first chart opens.
  const slideId = studio.currentSlideId() ?? "";
  const oldIds = chartIds(findSlide(before, slideId));
  const newId = chartIds(findSlide(deck, slideId)).find((id) => !oldIds.includes(id));
  if (newId) studio.openChartEditor(newId);
}

function chartIds(slide: Slide | undefined): string[] {
  return elementsOfKind(slide?.elements ?? [], "chart").map(({ id }) => id);
}
