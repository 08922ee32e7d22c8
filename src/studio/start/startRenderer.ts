// The Studio page: signs in, brings the decks up to date and shows Home over the last one.

import { recoverUnsavedEdits } from "../../deck/storage/unsavedEdits";
import { desktopBridge } from "../../platform/desktopBridge";
import { installChromeStub } from "../../platform/extension/chromeStub";
import { HostMessageBridge } from "../../platform/extension/hostBridge";
import { currentSession } from "../../platform/session/storedSession";
import { injectTokens } from "../../ui/style/tokens";
import { mountStudio } from "../shell/mountStudio";
import { startDeckSync } from "./deckSync";
import { desktopSignIn, signOutAndReload } from "./desktopSignIn";
import { startTeamEndpointPush } from "./teamEndpoint";

export async function startRenderer(): Promise<void> {
  const bridge = desktopBridge();
  HostMessageBridge();
  await desktopSignIn();
  startTeamEndpointPush();
  bridge?.editorReady();
  if (bridge) await startDeckSync();
  else await recoverUnsavedEdits();
  const root = document.getElementById("app") ?? document.body;
  const studio = mountStudio(root, {
    overflowItems: [
      { label: "Agent setup", onClick: () => studio.openRelaySetup() },
      ...(currentSession() ? [{ label: "Sign out", onClick: signOutAndReload }] : []),
    ],
  });
  // Once it's on the screen.
  requestAnimationFrame(() => setTimeout(() => performance.mark("studio ready")));
}

/** Usage events of the page go to the desktop process, which counts them. */
export function forwardTrackMessages(): void {
  const bridge = desktopBridge();
  if (!bridge?.track) return;
  globalThis.chrome?.runtime.onMessage.addListener(({ type, name, params }) => {
    if (type !== "QD_TRACK" || typeof name !== "string") return;
    bridge.track?.(name, typeof params === "object" && params !== null ? { ...params } : {});
  });
}

installChromeStub();
injectTokens();
forwardTrackMessages();
if (document.readyState === "loading")
  document.addEventListener("DOMContentLoaded", () => void startRenderer(), { once: true });
else void startRenderer();
