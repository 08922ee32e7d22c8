// The team model of the local service. Requests are passed on to one endpoint that speaks the Messages interface;
// without it, no team model is offered. The key is used only for these requests.

import { fieldsOf, isRecord } from "../src/base/fieldsOf";
import { type Call, LARGE_BODY_BYTES, Refusal, type Reply, type Route } from "./http";

export interface TeamModel {
  /** The endpoint's full address. */
  url: string;
  key: string;
  model: string;
}

const MESSAGES_VERSION = "2023-06-01";
const DEFAULT_MAX_TOKENS = 8192;

/** Reads the setting, and removes its key from `env` so that no child process inherits it. */
export function takeTeamModel(env: NodeJS.ProcessEnv): TeamModel | undefined {
  const { PLOVINTA_TEAM_URL: url = "", PLOVINTA_TEAM_KEY: key = "", PLOVINTA_TEAM_MODEL: model = "" } = env;
  delete env.PLOVINTA_TEAM_KEY;
  if (key && model && isPrivateChannel(url)) return { url, key, model };
  if (url || key || model)
    console.error(
      "[service] no team model: set PLOVINTA_TEAM_URL (https, or http on this machine), PLOVINTA_TEAM_KEY and PLOVINTA_TEAM_MODEL.",
    );
  return undefined;
}

/** `requireUser` throws unless the caller is signed in. */
export function teamModelRoutes(team: TeamModel | undefined, requireUser: (call: Call) => unknown): Route[] {
  return [
    [
      "GET",
      /^\/api\/relay\/models$/,
      (call) => {
        requireUser(call);
        return { body: { models: team ? [{ id: team.model }] : [], connections: [] } };
      },
    ],
    [
      "POST",
      /^\/api\/relay\/messages$/,
      (call) => {
        requireUser(call);
        if (team) return passOn(team, call);
        throw new Refusal(404, "This account has no team model. Connect an agent of your own in Plovinta.");
      },
    ],
  ];
}

function isPrivateChannel(url: string): boolean {
  if (!URL.canParse(url)) return false;
  const { protocol, hostname } = new URL(url);
  return (
    protocol === "https:" || (protocol === "http:" && ["127.0.0.1", "localhost", "[::1]"].includes(hostname))
  );
}

async function passOn(team: TeamModel, call: Call): Promise<Reply> {
  const asked = await call.json(LARGE_BODY_BYTES);
  if (!isRecord(asked) || !Array.isArray(asked.messages))
    throw new Refusal(400, "The request has no messages.");
  const { system, messages, tools, max_tokens = DEFAULT_MAX_TOKENS } = asked;
  const hasTools = Array.isArray(tools) && tools.length > 0;
  const response = await fetch(team.url, {
    method: "POST",
    headers: {
      "content-type": "application/json",
      "x-api-key": team.key,
      "anthropic-version": MESSAGES_VERSION,
    },
    body: JSON.stringify({
      model: team.model,
      stream: true,
      max_tokens,
      system,
      messages,
      ...(hasTools && { tools }),
    }),
    // A redirect would carry the key to another host.
    redirect: "error",
    signal: call.signal,
  }).catch(() => {
    throw new Refusal(502, "The team model can't be reached. Check the connection and try again.");
  });
  if (!response.ok) throw await refusalOf(response, team);
  if (!response.body || !response.headers.get("content-type")?.startsWith("text/event-stream")) {
    await response.body?.cancel();
    throw new Refusal(502, "The team model didn't answer with a stream. Check PLOVINTA_TEAM_URL.");
  }
  return { headers: { "Content-Type": "text/event-stream" }, body: response.body };
}

/** The endpoint's 401 isn't passed on: the page would take it for the end of the user's own session. */
async function refusalOf(response: Response, team: TeamModel): Promise<Refusal> {
  const { status } = response;
  const { error } = fieldsOf(await response.json().catch(() => null));
  if (status === 401 || status === 403)
    return new Refusal(502, "The team model refused its key. Check PLOVINTA_TEAM_KEY.");
  const given = isRecord(error) ? error.message : error;
  const message = typeof given === "string" ? given.replaceAll(team.key, "[key]") : null;
  if (status === 429)
    return new Refusal(429, message ?? "The team model's usage limit is reached. Try again later.");
  return new Refusal(502, message ?? `The team model failed (${status}). Try again.`);
}
