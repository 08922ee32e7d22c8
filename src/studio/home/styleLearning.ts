// Everything of style learning that Home shows. This module is loaded after Home has appeared.
import {
  bindOnboardingState,
  isOnboardingOpen,
  isOnboardingSettled,
  readOnboardingState,
  resetOnboarding,
} from "../../learning/onboarding/onboardingState";
import { mountSetupBanner } from "../../learning/onboarding/setupBanner";
import { mountOnboarding } from "../../learning/onboarding/wizard";
import { isStyleAnalysisActive } from "../../learning/runs/styleRunQueue";
import { mountStylesPage } from "../../learning/stylePage/stylesPage";
import type { StyleLearning } from "./homeHost";

/** Waits for the account's record of the setup: without it, a user who has finished would look new. */
export async function loadStyleLearning(): Promise<StyleLearning> {
  await bindOnboardingState();
  return {
    mountStylesPage,
    mountOnboarding,
    mountSetupBanner,
    reopenOnboarding() {
      if (!isOnboardingOpen(readOnboardingState())) resetOnboarding();
    },
    isOnboardingSettled: (companyNames) => isOnboardingSettled(readOnboardingState().status, companyNames),
    isStyleAnalysisActive,
  };
}
