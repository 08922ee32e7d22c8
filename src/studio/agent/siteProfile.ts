import type { RunConnection } from "../../agent/protocol";
import { runAgentOnce } from "../../chat/connection/runAgentOnce";
import { preferredProvider } from "../../chat/panel/agentChoice";
import { type CompanyProfile, parseProfileReply, websiteProfilePrompt } from "../../deck/profile";

const UNREADABLE = "Could not read the site";

/** Lets the agent collect facts about a company from its web site. Rejects with a sentence for the user. */
export async function buildSiteProfile(
  relay: RunConnection,
  address: string,
): Promise<Partial<CompanyProfile>> {
  if (relay.state !== "ready") throw new Error("Connect Claude Code or Codex first");
  const prompt = websiteProfilePrompt(/^https?:\/\//i.test(address) ? address : `https://${address}`);
  const result = await runAgentOnce(relay, { provider: preferredProvider(relay), mode: "write", prompt });
  const profile = result.ok && parseProfileReply(result.text);
  if (!profile) throw new Error(result.error || UNREADABLE);
  return profile;
}
