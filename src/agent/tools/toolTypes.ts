export interface ToolDescriptor {
  readonly name: string;
  /** The agent's only manual for the tool. */
  readonly description: string;
  readonly inputSchema: {
    readonly type: "object";
    readonly properties: Readonly<Record<string, object>>;
    readonly required?: readonly string[];
  };
}

export type ContentPart =
  | { type: "text"; text: string }
  /** `data` is base64 without the "data:" prefix. */
  | { type: "image"; data: string; mimeType: "image/png" | "image/jpeg" };

/** The answer to one tool call. `error` is a sentence addressed to the agent. */
export type ActionResult = { ok: true; content: ContentPart[] } | { ok: false; error: string };

/** Performs a surface's tool calls. Never throws: every failure, an unknown name included, is a result. */
export type ToolExecutor = (name: string, args: unknown) => Promise<ActionResult>;

/** The exact error text of a tool on the Google side whose user must sign in to Google first. */
export const GOOGLE_AUTH_REQUIRED = "google_auth_required";

const SUMMARY_LENGTH = 200;

/** A text as it is, anything else as JSON. */
export function textResult(value: unknown): ActionResult {
  return {
    ok: true,
    content: [{ type: "text", text: typeof value === "string" ? value : JSON.stringify(value) }],
  };
}

/** The short form of a result that "run.tool_result" carries. */
export function resultSummary(result: ActionResult): string {
  const text = result.ok
    ? (result.content.find((part) => part.type === "text")?.text ?? "[image]")
    : result.error;
  return text.slice(0, SUMMARY_LENGTH);
}

/** MCP clients put their server's name before a tool's: "mcp__plovinta__get_deck" is "get_deck". */
export function bareToolName(name: string): string {
  return name.split("__").at(-1) ?? name;
}
