// The small window for those who don't use the Studio: an optional sign-in, then the agent setup.

import { desktopBridge } from "../../platform/desktopBridge";
import { HostMessageBridge } from "../../platform/extension/hostBridge";
import { getAccessToken, signOut } from "../../platform/session/session";
import { currentSession } from "../../platform/session/storedSession";
import { PRODUCT_MARK } from "../../ui/icons/productMark";
import { detectPlatform } from "../../ui/platform";
import { RelayClient } from "../connection/relayClient";
import { pushTeamEndpoint, startTeamEndpointPush } from "../connection/teamEndpoint";
import { mountAgentSetup } from "../setup/setupPanel";
import { type BrowserSignIn, startBrowserSignIn } from "./browserSignIn";
import { renderSignInGate } from "./signInGate";

export async function bootRelaySetupWindow(): Promise<void> {
  HostMessageBridge();
  const desktop = desktopBridge()?.relay;
  const connection = statusConnection();
  document.body.classList.toggle("pv-rs-inset", detectPlatform() === "mac");
  const container = document.getElementById("app") ?? document.body;
  // A session that can't be renewed ends here, before anything is shown.
  if (currentSession()) await getAccessToken();
  let isSkipped = (await desktop?.shellSettings().catch(() => null))?.signInSkipped === true;
  let view: { dispose(): void } | undefined;
  let browserSignIn: BrowserSignIn | null = null;

  function render() {
    view?.dispose();
    const email = currentSession()?.email || null;
    const pending = browserSignIn !== null;
    const cancel = () => browserSignIn?.cancel();
    if (email || isSkipped) {
      const account = { email, pending, signIn, cancel, signOut: leaveAccount };
      view = mountAgentSetup(container, { connection, desktop: true, brandMarkUrl: PRODUCT_MARK, account });
      return;
    }
    const gate = renderSignInGate(container, { brandMarkUrl: PRODUCT_MARK, signIn, cancel, skip });
    gate.setWaiting(pending);
    view = gate;
  }

  async function signIn() {
    if (browserSignIn) return;
    browserSignIn = startBrowserSignIn();
    render();
    const session = await browserSignIn.done;
    browserSignIn = null;
    render();
    if (session) await tellRelayOfTeam();
  }

  function skip() {
    isSkipped = true;
    desktop?.setShellPref("signInSkipped", true).catch((error) => {
      console.warn("[agent setup] skipping the sign-in wasn't remembered:", error);
    });
    render();
  }

  function leaveAccount() {
    signOut();
    skip();
    void tellRelayOfTeam();
  }

  /** The panel shows the team's tile only after this report. */
  async function tellRelayOfTeam() {
    await pushTeamEndpoint();
    await connection.refreshStatus();
  }

  render();
  await startTeamEndpointPush();
  await connection.refreshStatus();
}

/** Only reads the relay's status: without a token it never registers. */
function statusConnection(): RelayClient {
  const connection = new RelayClient({
    surface: "studio",
    label: "Plovinta Desktop",
    tokenStore: { get: () => null, set: () => undefined },
    executor: async () => ({ ok: false, error: "Not available here" }),
    // The desktop process replies once its relay has started. The window doesn't wait for that.
    async ports() {
      const info = await desktopBridge()
        ?.relay.info()
        .catch(() => null);
      return info ? [info.port] : [];
    },
    lazy: true,
  });
  void connection.start();
  return connection;
}
