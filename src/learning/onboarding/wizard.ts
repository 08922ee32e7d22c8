// The setup that a new user is led through. This is its frame: the rail, the progress and the card that shows one of
// `steps/` at a time. A step is built anew whenever it is shown, from the stored styles, decks and `onboardingState`.

import { element } from "../../ui/element";
import type { IconName } from "../../ui/icons";
import { studioIcon } from "../../ui/icons/studioIcon";
import { plainButton, progressBar } from "../widgets/controls";
import {
  defaultOnboardingState,
  isOnboardingOpen,
  type OnboardingStep,
  readOnboardingState,
  stepIndex,
  writeOnboardingState,
} from "./onboardingState";
import { injectOnboardingStyles } from "./onboardingStyles";
import { onboardingButton } from "./stepParts";
import { agentStep } from "./steps/agentStep";
import { analyseStep } from "./steps/analyseStep";
import { companyStep } from "./steps/companyStep";
import { decksStep } from "./steps/decksStep";
import { finishStep } from "./steps/finishStep";
import { reviewStep } from "./steps/reviewStep";
import { welcomeStep } from "./steps/welcomeStep";
import type { OnboardingHost, OnboardingScreen, WizardApi } from "./wizardApi";

/**
 * Typed by OnboardingStep, so a step added to that type without a screen here fails to compile.
 */
const ONBOARDING_SCREENS: Readonly<Record<OnboardingStep, (api: WizardApi) => OnboardingScreen>> = {
  welcome: welcomeStep,
  agent: agentStep,
  company: companyStep,
  decks: decksStep,
  analyse: analyseStep,
  review: reviewStep,
  finish: finishStep,
};

/**
 * Keep this in the order that stepIndex follows: draw counts positions in this list, while
 * railButton compares step indexes. Welcome has no entry, as the rail is hidden there.
 */
const ONBOARDING_RAIL: readonly { id: OnboardingStep; label: string; icon: IconName }[] = [
  { id: "agent", label: "Agent", icon: "agent" },
  { id: "company", label: "Company", icon: "building" },
  { id: "decks", label: "Decks", icon: "layers" },
  { id: "analyse", label: "Analyse", icon: "chart" },
  { id: "review", label: "Review", icon: "palette" },
  { id: "finish", label: "Finish", icon: "spark" },
];

const STATE_LABELS = { done: "Done", current: "In progress", todo: "To do" } as const;

/**
 * Mounts the frame and shows the stored step, or starts from the default state when the stored
 * setup isn't open. From then on the local state leads: it is read from storage once, and each
 * patch writes it back whole. A control calls api.go, which patches the state and then redraws
 * from it.
 */
export function mountOnboarding(container: HTMLElement, host: OnboardingHost): { dispose(): void } {
  injectOnboardingStyles();
  const stored = readOnboardingState();
  let state = isOnboardingOpen(stored) ? stored : defaultOnboardingState;
  let screen: OnboardingScreen | undefined;
  let isDisposed = false;

  const api: WizardApi = {
    deps: host,
    // A function, because patch replaces the state object. A step that held on to an earlier
    // object would go on seeing old values.
    state: () => state,
    patch(changes) {
      const changed = { ...state, ...changes };
      // Going back doesn't lower reached. With reached at 5, a move to decks compares 5 with index
      // 3 and keeps 5, so the later rail entries stay open.
      state = { ...changed, reached: Math.max(changed.reached, stepIndex(changed.step)) };
      writeOnboardingState(state);
    },
    go(step) {
      // Only the first move away from welcome turns "new" into "active"; another status stays as
      // it is. The patch has to come before draw, which picks the screen from the state.
      api.patch({ step, status: state.status === "new" && step !== "welcome" ? "active" : state.status });
      // A step that stores something first may get here after the user has left.
      if (!isDisposed) draw();
    },
    skip() {
      // Stored before the host is told, so whatever reads the state on exit finds the setup
      // skipped.
      api.patch({ status: "skipped" });
      host.exit();
    },
  };

  const count = element("span");
  const bar = progressBar("Setup");
  const header = element("header", "pvs-ob-top", element("h1", "", "Setup"), count, bar.el);
  const rail = element("nav", "pvs-ob-rail");
  const skip = onboardingButton("Skip setup", "ghost", api.skip);
  skip.classList.add("pvs-ob-skip");
  skip.dataset.act = "skip";
  const card = element("section", "pvs-ob-card");
  const root = container.appendChild(element("div", "pvs-ob", header, rail, card));

  function draw() {
    // The old screen gets to release what it holds before its successor is built. On the first
    // draw there is none.
    screen?.dispose?.();
    const isWelcome = state.step === "welcome";
    // Welcome isn't in the rail, so findIndex gives -1, which is raised to 0. For review the
    // position is 4: the text reads "4 of 6 done" and the bar fills to 4/6.
    const position = Math.max(
      0,
      ONBOARDING_RAIL.findIndex(({ id }) => id === state.step),
    );
    root.classList.toggle("is-welcome", isWelcome);
    header.hidden = isWelcome;
    rail.hidden = isWelcome;
    count.textContent = `${position} of ${ONBOARDING_RAIL.length} done`;
    bar.fill(position / ONBOARDING_RAIL.length);
    rail.replaceChildren(...ONBOARDING_RAIL.map((entry) => railButton(api, entry)));
    screen = ONBOARDING_SCREENS[state.step](api);
    screen.el.dataset.step = state.step;
    // The one skip button is used again for each step; replaceChildren puts it back in front of
    // the new screen.
    card.replaceChildren(skip, screen.el);
    container.scrollTo(0, 0);
    // The button that was pressed has been removed, so the focus moves to the top of the step.
    (screen.el.querySelector<HTMLElement>("[autofocus]") ?? screen.el).focus({ preventScroll: true });
  }

  draw();
  return {
    dispose() {
      // A step that is still storing something may call go after this. The new step is then stored
      // for the next mount, but nothing is drawn.
      isDisposed = true;
      screen?.dispose?.();
      root.remove();
    },
  };
}

/** An entry is done when it comes before the shown step, whatever the user did there. */
function railButton(api: WizardApi, { id, label, icon }: (typeof ONBOARDING_RAIL)[number]): HTMLElement {
  const { step, reached } = api.state();
  const state = id === step ? "current" : stepIndex(id) < stepIndex(step) ? "done" : "todo";
  const chip = element("span", "pvs-ob-step-chip", studioIcon(icon, 18));
  if (state === "done") chip.append(element("span", "pvs-ob-tick", studioIcon("check", 12)));
  const texts = element(
    "span",
    "pvs-ob-step-texts",
    element("b", "", label),
    element("small", "", STATE_LABELS[state]),
  );
  const button = plainButton(`pvs-ob-step is-${state}`, () => api.go(id), chip, texts);
  button.dataset.step = id;
  button.disabled = stepIndex(id) > reached;
  button.title = label;
  if (state === "current") button.ariaCurrent = "step";
  return button;
}
