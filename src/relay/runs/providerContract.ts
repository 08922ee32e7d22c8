import type { AgentSurface, ChatImage, RunErrorCode, RunMode } from "../../agent/protocol";
import type { ActionResult } from "../../agent/tools/toolTypes";

/** Performs one run. Errors that it throws are classified like a result's `error`. */
export type AgentProvider = (ctx: ProviderContext, emit: ProviderEmit) => Promise<ProviderResult>;

export interface ProviderContext {
  runId: string;
  surface: AgentSurface;
  mode: RunMode;
  prompt: string;
  /** A description of what the user is looking at; any JSON value. */
  context: unknown;
  images: ChatImage[];
  system: string;
  model?: string;
  /** The provider's own session, which this run continues. */
  sessionId?: string;
  port: number;
  mcpUrl: string;
  /** The bearer token for `mcpUrl`. */
  runToken: string;
  workDir: string;
  env: NodeJS.ProcessEnv;
  /** The run is cancelled or has timed out. It keeps its slot until the provider returns. */
  signal: AbortSignal;
  textOnly: boolean;
  keepWarm: boolean;
  /** For providers that run their own tool loop. The name isn't checked against the surface's tools. */
  callTool(name: string, args: unknown): Promise<ActionResult>;
  /** The user's token for the web service. */
  authToken(): Promise<string | null>;
}

export interface ProviderEmit {
  /** Reports a piece of the answer. */
  text(text: string): void;
  /** Needed only for tools of other MCP servers, as the relay reports calls of its own tools itself. */
  tool(callId: string, name: string, args: unknown): void;
  toolResult(callId: string, ok: boolean, summary: string): void;
  /** The id under which the next run of this thread continues. */
  session(id: string): void;
}

export interface ProviderResult {
  /** The final answer. */
  text: string;
  costUsd?: number;
  durationMs?: number;
  error?: string;
  /** Present with `error` if the failure is already classified. */
  code?: RunErrorCode;
}
