import { styledStorylineSlide } from "../../composition/templates/outlineFrames";
import { isStorylineSlide } from "../../deck/model/slideReads";
import { styleStore } from "../../deck/storage/styleStore";
import { presentStyle } from "../../deck/style/presentStyle";
import { readStored, writeStored } from "../../platform/storedValue";
import type { StudioController, WholeDeck } from "../studioController";

const NUDGED_KEY = "pvs:profile:nudged";
/** The slide has to be on the canvas before a text of it can be edited. */
const UNTIL_SHOWN_MS = 80;

export interface FlowStartHooks {
  /** Puts the caret into a text of the current slide. */
  startTextEdit(elementId: string): void;
  /** Absent where there is no Styles page; a first flow then starts at once. */
  openProfile?: () => void;
}

interface FlowStart extends FlowStartHooks {
  brief?: string;
}

/** Goes on with the deck's flow, or starts one from a brief. */
export function startDeckFlow(controller: StudioController, options: FlowStart): void {
  if (controller.deck.slides.some(isStorylineSlide)) controller.resumeDeckFlow();
  else if (!options.brief && options.openProfile && isFirstTime()) options.openProfile();
  else void controller.afterEditing((whole) => startFlow(controller, whole, options));
}

function startFlow(
  controller: StudioController,
  whole: WholeDeck,
  { brief = "", startTextEdit }: FlowStart,
): void {
  whole.snapshot("Playground");
  controller.setState({ maxPhase: "storyline" });
  const { styleId, theme } = controller.deck;
  const style = styleStore().peek(styleId) ?? styleStore().peekActive();
  const slide = styledStorylineSlide(style && presentStyle(style), theme, brief);
  const empty = controller.deck.slides.filter(({ elements }) => elements.length === 0);
  whole.apply([
    { op: "addSlide", slide, index: 0 },
    ...empty.map(({ id }) => ({ op: "removeSlide" as const, slideId: id })),
    { op: "setDeck", patch: { mode: "flow", phase: "storyline" } },
  ]);
  controller.go(slide.id);
  controller.setState({ view: "slide" });
  if (brief) controller.runFlow("storyline");
  else setTimeout(() => startTextEdit("notes"), UNTIL_SHOWN_MS);
}

/** The first time, the user is sent to the company profile, as its content is used in the storyline. */
function isFirstTime(): boolean {
  return readStored(NUDGED_KEY) !== "1" && writeStored(NUDGED_KEY, "1");
}
