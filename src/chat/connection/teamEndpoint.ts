// Reports the model that the account's team pays for to the agent relay.

import type { TeamEndpoint } from "../../agent/protocol";
import { desktopBridge } from "../../platform/desktopBridge";
import { type AccountSummary, accountSummary } from "../../platform/session/accountSummary";
import { endpoints } from "../../platform/session/endpoints";
import { getAccessToken } from "../../platform/session/session";
import { currentSession } from "../../platform/session/storedSession";
import { relayRequest } from "./relayRequest";

declare global {
  /** Called by the desktop process to get the user's token. */
  var __pvGetAccessToken: (() => Promise<string | null>) | undefined;
}

const TEAM_PUSH_INTERVAL_MS = 600_000;
const RELAY_TIMEOUT_MS = 8_000;

let timer: ReturnType<typeof setInterval> | undefined;
let isKnownToRelay = false;

/** Reports now and every ten minutes until the page is closed. Settles after the first time. */
export async function startTeamEndpointPush(): Promise<void> {
  if (timer !== undefined) return;
  globalThis.__pvGetAccessToken = getAccessToken;
  timer = setInterval(() => void pushTeamEndpoint(), TEAM_PUSH_INTERVAL_MS);
  await pushTeamEndpoint();
}

/** Never rejects: after a failure, the relay keeps the former report until the next time. */
export async function pushTeamEndpoint(): Promise<void> {
  const relay = desktopBridge()?.relay;
  if (!relay) return;
  try {
    let team: TeamEndpoint | null = null;
    if (currentSession()) {
      const summary = await accountSummary({ forceRefresh: true });
      if (summary.authState !== "authenticated") return;
      team = teamEndpoint(summary);
    } else if (!isKnownToRelay) return;
    const { port, token } = await relay.info();
    const timeoutMs = RELAY_TIMEOUT_MS;
    await relayRequest({ method: "PUT", path: "/v1/team", body: { team }, port, token, timeoutMs });
    isKnownToRelay = team !== null;
  } catch {
    // No relay runs, or the account can't be asked at the moment.
  }
}

function teamEndpoint({ aiEndpoint }: AccountSummary): TeamEndpoint | null {
  if (!aiEndpoint) return null;
  const { label, needsKey } = aiEndpoint;
  return { label, ...(needsKey && { needsKey: true, keyUrl: endpoints.personalKeys }) };
}
