// Which provider a run takes when it names none. The relay keeps the choice among the agents; that of the
// account's team model is a preference of the user's.

import { isProviderReady, type ProviderId } from "../../agent/protocol";
import { parseRelayStatus } from "../connection/relayReplies";
import { currentStatus, type SetupContext } from "./setupContext";

export function isDefaultProvider(context: SetupContext, id: ProviderId): boolean {
  const status = currentStatus(context);
  const preferred = context.team?.prefs.get("provider");
  if (id !== "team") return status?.defaultProvider === id && preferred !== "team";
  if (preferred) return preferred === "team";
  const isAgentReady = status?.providers.some((other) => other.id !== "team" && isProviderReady(other));
  return status?.defaultProvider === "team" || !isAgentReady;
}

export async function chooseDefaultProvider(context: SetupContext, id: ProviderId): Promise<void> {
  const { connection, owner, team, render } = context;
  if (id === "team" || team?.prefs.get("provider") === "team") team?.prefs.set("provider", id);
  if (currentStatus(context)?.providers.some((listed) => listed.id === id)) {
    const reply = await owner.request("POST", "/v1/settings", { defaultProvider: id });
    const status = reply && parseRelayStatus(reply);
    if (connection && status) connection.status = status;
  }
  render();
}
