/*
 * Builds a section with two faces: the progress of an active style analysis, or an invitation to
 * go on with a setup that is still open. One draw function rereads the onboarding state and the
 * run queue whenever either reports a change, so neither is copied here. Disposing aborts the one
 * signal that both subscriptions were given.
 */
import { styleName } from "../../deck/style/styleName";
import { element } from "../../ui/element";
import { stylePipelineProgress } from "../pipeline/pipelineState";
import { isStyleAnalysisActive, onStyleRunsChange, styleRunJob } from "../runs/styleRunQueue";
import { percentText } from "../statistics";
import { progressBar } from "../widgets/controls";
import { isOnboardingOpen, onOnboardingChange, readOnboardingState, skipOnboarding } from "./onboardingState";
import { injectOnboardingStyles } from "./onboardingStyles";
import { footerSpacer, onboardingButton } from "./stepParts";

/** The banner on Home: the progress of a running analysis, or a way back into an unfinished setup. */
export function mountSetupBanner(openSetup: () => void): { el: HTMLElement; dispose(): void } {
  injectOnboardingStyles();
  const listening = new AbortController();
  const title = element("b");
  const bar = progressBar("Analysis");
  const percent = element("span", "pvs-ln-note");
  const analysisParts = [bar.el, percent, onboardingButton("Open", "plain", openSetup)];
  const skip = onboardingButton("Skip", "ghost", () => {
    skipOnboarding();
    draw();
  });
  const invitationParts = [footerSpacer(), onboardingButton("Continue", "primary", openSetup), skip];
  const el = element("section", "pvs-ob-home", title);

  function draw() {
    const state = readOnboardingState();
    const isAnalysing = isStyleAnalysisActive();
    el.hidden = !isAnalysing && !isOnboardingOpen(state);
    const parts = isAnalysing ? analysisParts : invitationParts;
    // The buttons stay in place while the progress changes, so that they can be clicked.
    if (!el.contains(parts[0])) el.replaceChildren(title, ...parts);
    // Ids without a job drop out here, so the list may be empty. A running job goes before the
    // first one listed; with no job at all, the progress is worked out from an empty object and an
    // analysis is titled "your decks".
    const jobs = state.styleIds.flatMap((id) => styleRunJob(id) ?? []);
    const style = (jobs.find(({ status }) => status === "running") ?? jobs.at(0))?.style;
    const { progress } = stylePipelineProgress(style ?? {});
    title.textContent = isAnalysing ? `Analysing ${style ? styleName(style) : "your decks"}` : "Finish setup";
    bar.fill(progress);
    percent.textContent = percentText(progress);
  }

  onStyleRunsChange(draw, listening.signal);
  onOnboardingChange(draw, listening.signal);
  draw();
  return { el, dispose: () => listening.abort() };
}
