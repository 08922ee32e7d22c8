// The Studio's view of a deck: the current slide, the selection, the tool. Pure.

import type { FlowRun, SlideIssue } from "../composition/flow/flowTypes";
import type { Deck, DeckPhase } from "../deck/model/schemas";
import { phaseIndex, visibleSlides } from "../deck/model/slideReads";

export type StudioView = "slide" | "grid";
export type StudioTool =
  "select" | "text" | "rect" | "ellipse" | "line" | "shape" | "chevron" | "table" | "sticker";

export interface StudioViewState {
  view: StudioView;
  /** Empty when the deck shows no slide. */
  slideId: string;
  /** Elements of the current slide, in the order in which they were selected. */
  selection: readonly string[];
  tool: StudioTool;
  /** The preset shape that the "shape" tool draws. */
  shapePreset: string;
  /** How far the deck flow has ever come. */
  maxPhase: DeckPhase;
  /** By slide id: a description of what an agent is doing there. */
  busy: Readonly<Record<string, string>>;
  /** By slide id. */
  issues: Readonly<Record<string, SlideIssue>>;
  openSticker: string | null;
  chatCollapsed: boolean;
  run: FlowRun | null;
}

export type StateField = keyof StudioViewState;

export function startState(deck: Deck, maxPhase: DeckPhase = deck.phase): StudioViewState {
  return {
    view: "slide",
    slideId: visibleSlides(deck)[0]?.id ?? "",
    selection: [],
    tool: "select",
    shapePreset: "rect",
    maxPhase,
    busy: {},
    issues: {},
    openSticker: null,
    chatCollapsed: false,
    run: null,
  };
}

/** The fields that no longer fit the deck, with the values that do. */
export function reconcileState(state: StudioViewState, deck: Deck): Partial<StudioViewState> {
  const repair: Partial<StudioViewState> = {};
  const visible = visibleSlides(deck);
  const slide = visible.find(({ id }) => id === state.slideId) ?? visible[0];
  if ((slide?.id ?? "") !== state.slideId) repair.slideId = slide?.id ?? "";
  const selection = state.selection.filter((id) => slide?.elements.some((element) => element.id === id));
  if (selection.length < state.selection.length) repair.selection = selection;
  if (state.openSticker && !slide?.stickers.some(({ id }) => id === state.openSticker))
    repair.openSticker = null;
  if (phaseIndex(deck.phase) > phaseIndex(state.maxPhase)) repair.maxPhase = deck.phase;
  return repair;
}
