import type { ProfileBuilder } from "../../deck/profile";
import type { Style } from "../../deck/style/styleSchema";
import type { OnboardingState, OnboardingStep } from "./onboardingState";

/** The functions that the wizard needs from Home. */
export interface OnboardingHost {
  toast(message: string): void;
  buildFromSite(): ProfileBuilder | null;
  buildDeck(): void;
  newDeckInStyle(style: Style): void;
  exit(): void;
}

/** The functions that the wizard provides to each of its steps. */
export interface WizardApi {
  deps: OnboardingHost;
  state(): OnboardingState;
  /** Stores the changes without redrawing. */
  patch(changes: Partial<OnboardingState>): void;
  go(step: OnboardingStep): void;
  skip(): void;
}

export interface OnboardingScreen {
  el: HTMLElement;
  dispose?(): void;
}
