// The Studio page: signs in, brings the decks up to date and shows Home over the last one.

import { startTeamEndpointPush } from "../../chat/connection/teamEndpoint";
import { recoverUnsavedEdits } from "../../deck/storage/unsavedEdits";
import { forwardTrackMessages } from "../../platform/desktopAnalytics";
import { desktopBridge } from "../../platform/desktopBridge";
import { installChromeStub } from "../../platform/extension/chromeStub";
import { HostMessageBridge } from "../../platform/extension/hostBridge";
import { accountTeamLabel, accountTeamNeedsKey } from "../../platform/session/accountSummary";
import { currentSession } from "../../platform/session/storedSession";
import { offerQuestionSheets } from "../../ui/questions/questionSheets";
import { injectTokens } from "../../ui/style/tokens";
import { mountStudio } from "../shell/mountStudio";
import type { RelaySetupMount, StudioApi } from "../shell/studioApi";
import { applicationMenuItems } from "./applicationMenu";
import { startDeckSync } from "./deckSync";
import { desktopSignIn, signOutAndReload } from "./desktopSignIn";
import { lateSetupMount } from "./lateSetupMount";

/** The agent is started after this time at the latest. */
const AGENT_START_DELAY_MS = 300;

export async function startRenderer(): Promise<void> {
  const bridge = desktopBridge();
  const consent = bridge?.analyticsConsent() ?? null;
  HostMessageBridge();
  await desktopSignIn();
  offerQuestionSheets();
  bridge?.editorReady();
  if (bridge) await startDeckSync();
  else await recoverUnsavedEdits();
  const root = document.getElementById("app") ?? document.body;
  const studio = mountStudio(root, {
    loadLearning: async () => (await import("../home/styleLearning")).loadStyleLearning(),
    overflowItems: [
      { label: "Agent setup", onClick: () => studio.openRelaySetup() },
      ...(currentSession() ? [{ label: "Sign out", onClick: signOutAndReload }] : []),
      ...(bridge ? applicationMenuItems(bridge, await consent) : []),
    ],
  });
  // It starts the relay, which blocks the desktop process for a while.
  void startTeamEndpointPush();
  // Once it's on the screen.
  requestAnimationFrame(() => setTimeout(() => performance.mark("studio ready")));
  // A window that is hidden or minimised draws no frames, but it does become idle.
  const idle = new Promise((resolve) => requestIdleCallback(resolve, { timeout: AGENT_START_DELAY_MS }));
  studio.setRelaySetupMount(lateSetupMount(idle.then(() => startAgent(studio))));
}

/** Resolves with the agent's setup panel; with none when the agent couldn't be started. */
async function startAgent(studio: StudioApi): Promise<RelaySetupMount | undefined> {
  try {
    const isDesktop = Boolean(desktopBridge());
    const [{ mountStudioAgent }, teamLabel, teamNeedsKey] = await Promise.all([
      import("../agent/mountStudioAgent"),
      isDesktop ? accountTeamLabel() : undefined,
      isDesktop && accountTeamNeedsKey(),
    ]);
    return mountStudioAgent(studio, { teamLabel, teamNeedsKey }).mountSetup;
  } catch (error) {
    console.error("[studio] the agent could not be started", error);
    studio.toast("The chat could not be started. Reopen the window to try again.");
    return undefined;
  }
}

installChromeStub();
injectTokens();
forwardTrackMessages();
if (document.readyState === "loading")
  document.addEventListener("DOMContentLoaded", () => void startRenderer(), { once: true });
else void startRenderer();
