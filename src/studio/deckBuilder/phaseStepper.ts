/*
 * Builds the row of numbered phase buttons and keeps it in step with the deck. A press only
 * reports the phase through the callback; the row changes when the controller's deck or state
 * event brings a refresh. Two positions decide how a step looks: the deck's phase and the furthest
 * phase reached.
 */
import { DECK_PHASES, type DeckPhase } from "../../deck/model/schemas";
import { phaseIndex } from "../../deck/model/slideReads";
import { element } from "../../ui/element";
import { studioIcon } from "../../ui/icons/studioIcon";
import { barButton } from "../shell/barParts";
import { unresolvedStickerCount } from "../stickers/stickerPlaces";
import type { StudioController } from "../studioController";
import { PHASE_LABELS } from "./flowLabels";

/** Shows the deck's phase, and offers every phase that the deck has reached before. */
export function mountPhaseStepper(
  controller: StudioController,
  onPhase: (phase: DeckPhase) => void,
): HTMLElement {
  // One badge serves all steps: appending it to another button moves it there.
  const badge = element("span", "pvs-chev-badge");
  const steps = DECK_PHASES.map((phase, index) => {
    const name = PHASE_LABELS[phase];
    const button = barButton({ className: "pvs-chev", name, onClick: () => onPhase(phase) });
    const check = element("span", "pvs-chev-check", studioIcon("check", 14));
    button.role = "tab";
    button.dataset.step = phase;
    button.append(
      check,
      element("span", "pvs-chev-num", String(index + 1)),
      element("span", "pvs-chev-label", name),
    );
    return { button, check };
  });
  const close = barButton({
    className: "pvs-stepper-close",
    icon: "close",
    iconSize: 14,
    name: "Close deck builder",
    onClick: () => controller.closeDeckFlow(),
  });

  function refresh() {
    const current = phaseIndex(controller.deck.phase);
    const furthest = phaseIndex(controller.state.maxPhase);
    for (const [index, { button, check }] of steps.entries()) {
      const isCurrent = index === current;
      button.classList.toggle("is-current", isCurrent);
      // With current 1 and furthest 2, step 0 is done and checked, step 1 is current, step 2 is
      // done without a check but can be pressed, and step 3 is disabled.
      button.classList.toggle("is-done", !isCurrent && index <= furthest);
      button.classList.toggle("is-remaining", !isCurrent && index > furthest);
      button.ariaSelected = String(isCurrent);
      button.disabled = index > furthest;
      check.classList.toggle("is-hidden", index >= current);
    }
    const unresolved = unresolvedStickerCount(controller.deck);
    badge.textContent = String(unresolved);
    if (unresolved > 0) steps[current].button.append(badge);
    else badge.remove();
  }
  controller.on("deck", refresh);
  // The deck event covers the phase and the stickers, so of the state only the furthest phase
  // matters here.
  controller.on("state", (changed) => changed.includes("maxPhase") && refresh());
  refresh();

  const stepper = element("div", "pvs-stepper", ...steps.map(({ button }) => button), close);
  stepper.role = "tablist";
  return stepper;
}
