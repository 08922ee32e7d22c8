/*
 * Writes, removes and tries out the gateway settings of the local agents. A request body passes
 * parseGatewaySettings first, so a bad one ends with status 400 before anything is written or
 * fetched. Writing and removing both end in reportGateway, which answers with what a new detection
 * finds, not with what was sent.
 */
import type { GatewaySettings, LocalProviderId } from "../../agent/protocol";
import { errorMessage } from "../../base/errorMessage";
import { fieldsOf } from "../../base/fieldsOf";
import { removeClaudeGateway, writeClaudeGateway } from "../gateway/claudeGateway";
import { removeCodexGateway, writeCodexGateway } from "../gateway/codexGateway";
import { isSafeForKeys, withoutTrailingSlashes } from "../gateway/gatewayAddress";
import { fetchGatewayModels } from "../gateway/gatewayModels";
import { HttpError } from "../httpError";
import { textOf } from "../outsideData";
import { cliEnv } from "../setup/agentEnvironment";
import type { Relay } from "./relay";

/**
 * This table and the next need an entry for each LocalProviderId, since the routes index them
 * without a check.
 */
const WRITERS = { claude: writeClaudeGateway, codex: writeCodexGateway };
const REMOVERS = { claude: removeClaudeGateway, codex: removeCodexGateway };

export async function putGateway(relay: Relay, provider: LocalProviderId, body: unknown) {
  await WRITERS[provider](cliEnv(), parseGatewaySettings(body));
  return reportGateway(relay, provider);
}

export async function removeGateway(relay: Relay, provider: LocalProviderId) {
  await REMOVERS[provider](cliEnv());
  return reportGateway(relay, provider);
}

/**
 * Works on the settings in the body and writes nothing, so they can be tried before they are
 * stored.
 */
export async function listGatewayModels(body: unknown) {
  const { baseUrl, apiKey } = parseGatewaySettings(body);
  try {
    return { models: await fetchGatewayModels(baseUrl, apiKey) };
  } catch (error) {
    // A key that can't stand in a header is quoted by the message.
    throw new HttpError(502, errorMessage(error).replace(`Bearer ${apiKey}`, "Bearer …"));
  }
}

/**
 * Trims each field. A key of spaces is refused as missing, while a blank model becomes undefined.
 */
function parseGatewaySettings(body: unknown): GatewaySettings {
  const fields = fieldsOf(body);
  const apiKey = textOf(fields.apiKey).trim();
  if (typeof fields.baseUrl !== "string" || !apiKey) throw new HttpError(400, "baseUrl and apiKey required");
  const baseUrl = fields.baseUrl.trim();
  if (!URL.canParse(baseUrl)) throw new HttpError(400, "baseUrl must be a URL");
  if (!isSafeForKeys(baseUrl)) throw new HttpError(400, "baseUrl must be https");
  return {
    baseUrl: withoutTrailingSlashes(baseUrl),
    apiKey,
    model: textOf(fields.model).trim() || undefined,
  };
}

/**
 * Must run after the change is complete. The gateway is null when the agent isn't found or has
 * none.
 */
async function reportGateway(relay: Relay, provider: LocalProviderId) {
  const agents = await relay.detect(true);
  relay.notices.onChange();
  relay.warm();
  return { ok: true, gateway: agents.find(({ id }) => id === provider)?.gateway ?? null };
}
