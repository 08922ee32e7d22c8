// The Studio's ways to an agent: the relay on this machine, and the model that the account's team pays for.

import { RELAY_PORTS, type RunConnection, type TeamEndpoint } from "../../agent/protocol";
import type { ToolExecutor } from "../../agent/tools/toolTypes";
import { AgentConnection } from "../../chat/connection/agentConnection";
import { RelayClient } from "../../chat/connection/relayClient";
import { relayTokenStore } from "../../chat/connection/relayTokenStore";
import { TeamConnection } from "../../chat/connection/teamConnection";
import { buildAppProfile } from "../../deck/profile";
import type { Style } from "../../deck/style/styleSchema";
import { desktopBridge } from "../../platform/desktopBridge";
import { endpoints } from "../../platform/session/endpoints";
import { getAccessToken } from "../../platform/session/session";
import { agentPrefs } from "../../platform/userState";

export interface StudioAgentOptions {
  /** Null when the account has no team model; absent when that isn't known. */
  teamLabel?: string | null;
  /** The team model can be used after the user has added a personal key. */
  teamNeedsKey?: boolean;
  /** The relay isn't looked for until the user connects, unless it was paired before. */
  lazyRelay?: boolean;
}

/** The client starts by itself, once its caller has had the time to subscribe. */
export function createRelayClient(
  executor: ToolExecutor,
  options: StudioAgentOptions,
  signal: AbortSignal,
): RelayClient {
  const query = new URLSearchParams(location.search);
  const hosted = desktopBridge()?.relay;
  let heldToken = query.get("token");

  /** The hosted relay may have another port after each pause. */
  async function ports(): Promise<readonly number[]> {
    if (!hosted) return Number(query.get("relay")) ? [Number(query.get("relay"))] : RELAY_PORTS;
    try {
      const { port, token } = await hosted.info();
      heldToken = token;
      return [port];
    } catch {
      // Another program listens at the usual ports now, and must not get this application's owner token.
      heldToken = null;
      return RELAY_PORTS;
    }
  }

  const tokens = () => relayTokenStore(heldToken);
  const relay = new RelayClient({
    surface: "studio",
    label: hosted ? "Plovinta Desktop" : "Plovinta Studio",
    tokenStore: { get: () => tokens().get(), set: (token) => tokens().set(token) },
    executor,
    ports,
    answerAction: hosted?.answerAction,
    lazy: options.lazyRelay,
    team: reportedTeam(options),
  });
  void Promise.resolve(tokens().get()).then((token) => {
    if (!signal.aborted && (hosted || token || !options.lazyRelay)) void relay.start();
  });
  return relay;
}

/** The relay itself when the account has no team model. */
export function createChatConnection(
  relay: RelayClient,
  executor: ToolExecutor,
  deckStyle: () => Style | undefined,
  { teamLabel, teamNeedsKey }: StudioAgentOptions,
): RunConnection {
  if (!teamLabel) return relay;
  const team = new TeamConnection({
    surface: "studio",
    label: teamLabel,
    needsKey: teamNeedsKey,
    keyUrl: endpoints.personalKeys,
    url: `${endpoints.apiBase}/api/relay/messages`,
    getToken: getAccessToken,
    executor,
    profile() {
      const style = deckStyle();
      return style ? buildAppProfile(style) : null;
    },
  });
  return new AgentConnection({ relay, clouds: [team], choice: () => agentPrefs.get("provider") });
}

function reportedTeam({ teamLabel, teamNeedsKey }: StudioAgentOptions): TeamEndpoint | null | undefined {
  if (teamLabel === undefined) return undefined;
  if (!teamLabel) return null;
  return { label: teamLabel, ...(teamNeedsKey && { needsKey: true, keyUrl: endpoints.personalKeys }) };
}
