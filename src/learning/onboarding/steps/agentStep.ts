import {
  agentConnection,
  hasReadyProvider,
  onAgentConnectionChange,
} from "../../../composition/agents/agentRegistry";
import { element } from "../../../ui/element";
import { onboardingButton, stepBody, stepFooter } from "../stepParts";
import type { OnboardingScreen, WizardApi } from "../wizardApi";

const STATUS_POLL_MS = 3000;

export function agentStep(api: WizardApi): OnboardingScreen {
  const container = element("div", "pvs-ob-setup");
  const withoutAgent = onboardingButton("Continue without an agent", "ghost", () => api.go("company"));
  withoutAgent.dataset.act = "no-agent";
  const next = onboardingButton("Continue", "primary", () => api.go("company"));
  let panel: { dispose(): void } | undefined;
  let shown: { connection: ReturnType<typeof agentConnection>; key: string } | undefined;
  let isDisposed = false;

  function refresh() {
    if (isDisposed) return;
    const connection = agentConnection();
    const providers = connection?.status?.providers.map(({ id, installed, loggedIn }) => [
      id,
      installed,
      loggedIn,
    ]);
    const key = JSON.stringify([connection?.state, providers]);
    if (!panel || shown?.connection !== connection || shown.key !== key) {
      panel?.dispose();
      panel = api.deps.mountAgentSetup(container);
      shown = { connection, key };
    }
    const isReady = connection?.state === "ready" && hasReadyProvider(connection.status);
    next.disabled = !isReady;
    withoutAgent.hidden = isReady;
  }

  async function poll() {
    const connection = agentConnection();
    if (connection && connection.state !== "offline") await connection.refreshStatus();
    refresh();
  }

  // The Studio registers its connection a moment before it offers the panel.
  const unsubscribe = onAgentConnectionChange(() => queueMicrotask(refresh));
  const timer = setInterval(() => void poll(), STATUS_POLL_MS);
  refresh();
  return {
    el: stepBody(
      "Connect your agent",
      [container],
      stepFooter(() => api.go("welcome"), withoutAgent, next),
    ),
    dispose() {
      isDisposed = true;
      unsubscribe();
      clearInterval(timer);
      panel?.dispose();
    },
  };
}
