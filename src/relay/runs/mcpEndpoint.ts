// A run's tools over the Model Context Protocol: one JSON-RPC message for each POST, without sessions or streams.
import { toolsForSurface } from "../../agent/tools/catalogue";
import type { ActionResult } from "../../agent/tools/toolTypes";
import { fieldsOf, isRecord } from "../../base/fieldsOf";
import { HttpError } from "../httpError";
import { asText, type Fields } from "../outsideData";
import { type Call, Reply } from "../server/call";
import { safeEqual } from "../tokens";
import type { Actions } from "./actions";
import type { Run } from "./run";

export const MCP_VERSION = "2025-06-18";
/** Agents see the product's tools under this name. */
export const MCP_SERVER_NAME = "plovinta";

const INVALID_REQUEST = -32600;
const METHOD_NOT_FOUND = -32601;

/**
 * A missing run and a wrong token get the same 401, before the method is looked at. A DELETE then
 * succeeds without doing anything, as there is no session to end.
 */
export async function mcpRoute(run: Run | undefined, { method, token, body }: Call, actions: Actions) {
  if (!run || !safeEqual(token, run.token)) throw new HttpError(401, "Invalid run token");
  if (method === "DELETE") return {};
  if (method !== "POST") throw new HttpError(405, "POST only");
  // A batch is an array and no record, so it turns into an empty message, which `handleMcp`
  // refuses as an invalid request.
  return handleMcp(isRecord(body) ? body : {}, run, actions);
}

async function handleMcp({ id, method, params }: Fields, run: Run, actions: Actions): Promise<object> {
  const answer = (result: object) => ({ jsonrpc: "2.0", id, result });
  const refuse = (code: number, message: string) => ({ jsonrpc: "2.0", id, error: { code, message } });
  if (typeof method !== "string") return refuse(INVALID_REQUEST, "Invalid request");
  // Comes before the switch, whose default would refuse it as an unknown method. A notification
  // expects no JSON-RPC answer, just the status 202.
  if (method.startsWith("notifications/")) return new Reply(202, {});

  const { protocolVersion, name, arguments: args } = fieldsOf(params);
  // The list and the calls share this selection, so a tool that isn't listed for the surface can't
  // be called either.
  const tools = toolsForSurface(run.client.surface);
  switch (method) {
    case "initialize":
      // A version that the agent names is sent back unchecked; `MCP_VERSION` is the answer when it
      // names none.
      return answer({
        protocolVersion: typeof protocolVersion === "string" ? protocolVersion : MCP_VERSION,
        capabilities: { tools: {} },
        serverInfo: { name: MCP_SERVER_NAME, version: "1" },
      });
    case "ping":
      return answer({});
    case "tools/list":
      return answer({ tools });
    case "tools/call": {
      const tool = tools.find((candidate) => candidate.name === name);
      if (!tool) return answer(toolResult({ ok: false, error: `Unknown tool "${asText(name)}"` }));
      // Holds the response open until the client answers, the wait times out or the run ends.
      return answer(toolResult(await actions.callTool(run, tool.name, args ?? {})));
    }
    default:
      return refuse(METHOD_NOT_FOUND, `Method not found: ${method}`);
  }
}

/** A tool's failure is a result that the agent reads, never an error of the protocol. */
function toolResult(result: ActionResult) {
  return {
    content: result.ok ? result.content : [{ type: "text", text: result.error }],
    isError: !result.ok,
  };
}
