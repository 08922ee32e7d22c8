/*
 * Shows the agent setup panel as a wizard step and offers a way on to the company step: "Continue"
 * once a provider is ready, and going on without an agent until then. Registry events and a timer
 * both end in the same button update. Disposing has to end the subscription, the timer and the
 * panel.
 */
import { RelayClient } from "../../../chat/connection/relayClient";
import { mountAgentSetup } from "../../../chat/setup/setupPanel";
import {
  agentConnection,
  hasReadyProvider,
  onAgentConnectionChange,
} from "../../../composition/agents/agentRegistry";
import { desktopBridge } from "../../../platform/desktopBridge";
import { element } from "../../../ui/element";
import { onboardingButton, stepBody, stepFooter } from "../stepParts";
import type { OnboardingScreen, WizardApi } from "../wizardApi";

const STATUS_POLL_MS = 3000;

export function agentStep(api: WizardApi): OnboardingScreen {
  const container = element("div", "pvs-ob-setup");
  const withoutAgent = onboardingButton("Continue without an agent", "ghost", () => api.go("company"));
  withoutAgent.dataset.act = "no-agent";
  const next = onboardingButton("Continue", "primary", () => api.go("company"));
  let connection = agentConnection();
  let panel = mountPanel();

  function mountPanel() {
    // The panel gets only a RelayClient; another kind of connection reaches it as null, though
    // showButtons still judges that connection by its state.
    const relay = connection instanceof RelayClient ? connection : null;
    return mountAgentSetup(container, { connection: relay, desktop: Boolean(desktopBridge()) });
  }

  // The panel follows its connection's status by itself; mounting it anew would lose what is typed in it.
  function refresh() {
    if (connection !== agentConnection()) {
      connection = agentConnection();
      panel.dispose();
      panel = mountPanel();
    }
    showButtons();
  }

  function showButtons() {
    const isReady = connection?.state === "ready" && hasReadyProvider(connection.status);
    next.disabled = !isReady;
    withoutAgent.hidden = isReady;
  }

  function poll() {
    // Readiness may change without a registry event, so the buttons are updated after each answer.
    // An offline connection isn't asked.
    if (connection && connection.state !== "offline") void connection.refreshStatus().then(showButtons);
  }

  const unsubscribe = onAgentConnectionChange(refresh);
  const timer = setInterval(poll, STATUS_POLL_MS);
  showButtons();
  return {
    el: stepBody(
      "Connect your agent",
      [container],
      stepFooter(() => api.go("welcome"), withoutAgent, next),
    ),
    dispose() {
      unsubscribe();
      clearInterval(timer);
      panel.dispose();
    },
  };
}
