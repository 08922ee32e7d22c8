// How Claude Code is started: for a run with tools, and for one that only writes text.
import { applyClaudeGateway, gatewayModel } from "../gateway/claudeGateway";
import { MCP_SERVER_NAME } from "../runs/mcpEndpoint";
import type { ProviderContext } from "../runs/providerContract";
import { findBinary } from "../setup/agentEnvironment";
import type { CliOptions } from "./cliProcess";

const STREAM_INPUT = ["--input-format", "stream-json"];
const STREAM_OUTPUT = ["--output-format", "stream-json", "--verbose", "--include-partial-messages"];
/** Leaves out the user's own MCP servers and settings. */
const ISOLATED = ["--strict-mcp-config", "--setting-sources", "project"];

export type TextOnlyOptions = Pick<ProviderContext, "system" | "model" | "workDir" | "env">;

export interface TextOnlyLaunch extends CliOptions {
  /** Processes with the same key can stand in for each other. */
  key: string;
}

/** The configuration with which Claude Code reaches the run's tools. It contains the run's token. */
export function mcpConfig({ mcpUrl, runToken }: ProviderContext): string {
  const server = { type: "http", url: mcpUrl, headers: { Authorization: `Bearer ${runToken}` } };
  return JSON.stringify({ mcpServers: { [MCP_SERVER_NAME]: server } });
}

/** `configFile` holds the `mcpConfig`. None when Claude Code is not installed. */
export function toolRunCli(ctx: ProviderContext, configFile: string): CliOptions | undefined {
  const cmd = findBinary("claude", ctx.env);
  if (!cmd) return undefined;
  const { env, gateway } = applyClaudeGateway(ctx.env);
  return {
    cmd,
    args: cliArgs(ctx, gatewayModel(ctx.model, gateway, false), configFile),
    cwd: ctx.workDir,
    env,
  };
}

/** None when Claude Code is not installed. */
export function textOnlyCli({
  system,
  model,
  workDir,
  env: baseEnv,
}: TextOnlyOptions): TextOnlyLaunch | undefined {
  const cmd = findBinary("claude", baseEnv);
  if (!cmd) return undefined;
  const { env, gateway } = applyClaudeGateway(baseEnv);
  const args = textOnlyArgs(system, gatewayModel(model, gateway, true));
  return { cmd, args, cwd: workDir, env, key: JSON.stringify([cmd, args, workDir, gateway?.vars ?? null]) };
}

function cliArgs(ctx: ProviderContext, model: string | undefined, configFile: string): string[] {
  return [
    ["-p"],
    ctx.images.length > 0 ? STREAM_INPUT : [],
    STREAM_OUTPUT,
    ["--mcp-config", configFile],
    ["--permission-mode", "bypassPermissions"],
    ["--disallowedTools", "Bash", "Edit", "Write", "NotebookEdit", "MultiEdit"],
    ["--append-system-prompt", ctx.system],
    ctx.mode === "write" ? ISOLATED : [],
    model ? ["--model", model] : [],
    ctx.sessionId ? ["--resume", ctx.sessionId] : [],
  ].flat();
}

function textOnlyArgs(system: string, model: string | undefined): string[] {
  return [
    ["-p"],
    STREAM_INPUT,
    STREAM_OUTPUT,
    ["--tools", ""],
    ISOLATED,
    ["--no-session-persistence", "--disable-slash-commands"],
    ["--settings", JSON.stringify({ alwaysThinkingEnabled: false })],
    ["--append-system-prompt", system],
    model ? ["--model", model] : [],
  ].flat();
}
