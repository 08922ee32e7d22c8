import { fieldsOf } from "../../base/fieldsOf";
import { asText, type Fields, recordsOf, textOf } from "../outsideData";
import { MCP_VERSION } from "../runs/mcpEndpoint";
import type { ProviderContext } from "../runs/providerContract";

/** The mock agent's way to the run's tools. A tool's failure is thrown as "<tool>: <its text>". */
export interface MockTools {
  call(tool: string, args?: unknown): Promise<string>;
  /** Calls a tool that returns JSON. */
  read(tool: string, args?: unknown): Promise<unknown>;
}

/** Goes through the run's MCP endpoint, as a command-line agent does. */
export async function connectTools({ mcpUrl, runToken, signal }: ProviderContext): Promise<MockTools> {
  let lastId = 0;

  async function request(method: string, params: object): Promise<Fields> {
    const response = await fetch(mcpUrl, {
      method: "POST",
      headers: { "content-type": "application/json", authorization: `Bearer ${runToken}` },
      body: JSON.stringify({ jsonrpc: "2.0", id: ++lastId, method, params }),
      signal,
    });
    const { result, error } = fieldsOf(await response.json());
    if (error) throw new Error(asText(fieldsOf(error).message ?? error));
    return fieldsOf(result);
  }

  async function call(name: string, args?: unknown): Promise<string> {
    const { content, isError } = await request("tools/call", { name, arguments: args ?? {} });
    const text = recordsOf(content)
      .map((part) => textOf(part.text))
      .join("");
    if (isError) throw new Error(`${name}: ${text}`);
    return text;
  }

  const clientInfo = { name: "mock", version: "1" };
  await request("initialize", { protocolVersion: MCP_VERSION, capabilities: {}, clientInfo });
  await request("tools/list", {});
  return { call, read: async (tool, args) => JSON.parse(await call(tool, args)) };
}
