import type { DeckPhase } from "../../deck/model/schemas";
import { element } from "../../ui/element";
import { studioIcon } from "../../ui/icons/studioIcon";
import { barButton } from "../shell/barParts";
import type { StudioController } from "../studioController";
import { applyNotesLabel, continueLabel, flowRunLabel, NO_NOTES_HINT, nextFlowAction } from "./flowLabels";
import { mountPhaseStepper } from "./phaseStepper";

/** For the middle of the top bar: the stepper while the deck builder is open, else the button that opens it. */
export function createFlowEntry(
  controller: StudioController,
  onPhase: (phase: DeckPhase) => void,
): HTMLElement[] {
  const stepper = element(
    "div",
    "pvs-pill pvs-stepper-pill pvs-float",
    mountPhaseStepper(controller, onPhase),
  );
  const label = element("span");
  const spinner = element("span", "pvs-spin");
  const mark = studioIcon("aiMark", 16, "pvs-aimark");
  const build = barButton({
    className: "pvs-pill pvs-build pvs-float",
    onClick: () => controller.openDeckFlow(),
  });
  build.append(spinner, mark, label);

  follow(controller, () => {
    const { run } = controller.state;
    build.hidden = controller.deck.mode === "flow";
    stepper.hidden = !build.hidden;
    spinner.hidden = !run;
    mark.hidden = !spinner.hidden;
    setText(label, run ? flowRunLabel(run) : "Build a deck");
  });
  return [stepper, build];
}

/**
 * For the end of the bottom bar: apply the notes, stop the running step, run the next one. `onCrowded` is called with
 * whether one of the first two is shown.
 */
export function createFlowButtons(
  controller: StudioController,
  onCrowded: (isCrowded: boolean) => void,
): HTMLElement[] {
  const apply = barButton({
    className: "pvs-pill pvs-apply pvs-float",
    onClick: () => controller.runFlow("iterate"),
  });
  const stop = barButton({
    className: "pvs-pill pvs-stop pvs-float",
    label: "Stop",
    onClick: () => controller.stopFlow(),
  });
  const label = element("span");
  const spinner = element("span", "pvs-spin");
  const chevron = studioIcon("chevronRight", 14);
  const next = barButton({
    className: "pvs-pill pvs-continue pvs-float",
    onClick: () => controller.runFlow(nextFlowAction(controller.deck)),
  });
  next.append(spinner, label, chevron);
  stop.hidden = true;

  follow(controller, () => {
    const { deck, state } = controller;
    const isFlow = deck.mode === "flow";
    const isRunning = state.run !== null;
    const isSlideBusy = Object.keys(state.busy).length > 0;
    const notesLabel = applyNotesLabel(deck);
    const lacksNotes = deck.phase === "deck" && !notesLabel;

    next.hidden = !isFlow;
    next.disabled = isRunning || isSlideBusy || lacksNotes;
    next.title = lacksNotes && !isRunning ? NO_NOTES_HINT : "";
    next.classList.toggle("is-busy", isRunning);
    spinner.hidden = !isRunning;
    chevron.hidden = isRunning;
    setText(label, state.run ? flowRunLabel(state.run) : continueLabel(deck));

    // A step that runs on after the deck builder was closed can still be stopped.
    stop.hidden = !isRunning || (!isFlow && stop.hidden);
    apply.hidden = !isFlow || deck.phase === "deck" || !notesLabel || isRunning;
    apply.disabled = isSlideBusy;
    setText(apply, notesLabel ?? "");
    onCrowded(!apply.hidden || !stop.hidden);
  });
  return [apply, stop, next];
}

function follow(controller: StudioController, refresh: () => void): void {
  controller.on("deck", refresh);
  controller.on("state", refresh);
  refresh();
}

/** Replacing the text node under a pressed pointer would lose the click. */
function setText(node: HTMLElement, text: string): void {
  if (node.textContent !== text) node.textContent = text;
}
