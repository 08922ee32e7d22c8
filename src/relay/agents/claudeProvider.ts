/*
 * Runs Claude Code for one request and turns its JSON lines into events and a result. A text-only
 * run takes a process from `takeClaude`, any other starts its own with a configuration file in a
 * private folder. Both paths meet in `converse`, which builds the input and leaves the reading to
 * `readAgent`. The reader keeps its state per run: the calls it has announced, whether text has
 * been sent, and the final result.
 */
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import { userPrompt } from "../../agent/prompts/systemPrompt";
import { userContent } from "../../agent/team/messages";
import { fieldsOf } from "../../base/fieldsOf";
import { asText, type Fields, recordsOf, textOf } from "../outsideData";
import { MCP_SERVER_NAME } from "../runs/mcpEndpoint";
import type { AgentProvider, ProviderContext, ProviderEmit, ProviderResult } from "../runs/providerContract";
import { type OutputReader, readAgent } from "./agentOutput";
import { mcpConfig, textOnlyCli, toolRunCli } from "./claudeCommand";
import { type CliProcess, spawnCli } from "./cliProcess";
import { withPrivateFolder } from "./privateFolder";
import { takeClaude, warmClaude } from "./warmClaude";

const SUMMARY_LENGTH = 200;

export const claudeProvider: AgentProvider = async (ctx, emit) => {
  if (ctx.textOnly) return converse(startTextOnly(ctx), ctx, emit);
  // Every user of the machine can read a command line, so the token travels in a file.
  return withPrivateFolder("plovinta-run-", async (folder) => {
    const configFile = join(folder, "mcp.json");
    // The file must be complete before the process starts, and readable by its owner only. The
    // callback returns the promise of the whole run, so the folder is needed until that settles.
    await writeFile(configFile, mcpConfig(ctx), { mode: 0o600 });
    const launch = toolRunCli(ctx, configFile);
    return converse(launch && spawnCli(launch), ctx, emit);
  });
};

function converse(process: CliProcess | undefined, ctx: ProviderContext, emit: ProviderEmit) {
  if (!process) throw new Error("Claude Code is not installed");
  const prompt = userPrompt(ctx.prompt, ctx.context);
  const message = { role: "user", content: userContent(prompt, ctx.images) };
  // Must agree with the arguments in claudeCommand.ts, which select JSON input under the same
  // conditions. Otherwise Claude Code would get a format that it wasn't told to expect.
  const isStreamInput = ctx.textOnly || ctx.images.length > 0;
  const input = isStreamInput ? `${JSON.stringify({ type: "user", message })}\n` : prompt;
  return readAgent({ name: "Claude Code", process, input }, claudeReader(emit, ctx.textOnly), ctx.signal);
}

function startTextOnly(ctx: ProviderContext): CliProcess | undefined {
  const launch = textOnlyCli(ctx);
  const process = launch && takeClaude(launch);
  // Comes after the take, so the process warmed here is for a later run.
  if (ctx.keepWarm) warmClaude(ctx);
  return process;
}

/** Agents keep no session of a text-only run, so none is reported. */
function claudeReader(emit: ProviderEmit, textOnly: boolean): OutputReader {
  // Ids of the calls that were announced. A result with another id is ignored, so none is reported
  // without its call.
  const foreignCalls = new Set<string>();
  let hasText = false;
  let result: ProviderResult | undefined;

  function readStreamEvent({ type, content_block: block, delta }: Fields) {
    // Separates blocks of text by a blank line, but puts none before the first: "A" and "B" arrive
    // as "A", "\n\n", "B".
    if (type === "content_block_start" && fieldsOf(block).type === "text" && hasText) emit.text("\n\n");
    const { type: deltaType, text } = fieldsOf(delta);
    if (type !== "content_block_delta" || deltaType !== "text_delta" || !textOf(text)) return;
    hasText = true;
    emit.text(textOf(text));
  }

  function readToolUse({ type, id, name, input }: Fields) {
    if (type !== "tool_use" || typeof id !== "string" || !isForeignTool(textOf(name))) return;
    foreignCalls.add(id);
    emit.tool(id, textOf(name), input);
  }

  function readToolResult({ type, tool_use_id: id, is_error: isError, content }: Fields) {
    if (type === "tool_result" && foreignCalls.has(textOf(id)))
      emit.toolResult(textOf(id), !isError, summarize(content));
  }

  return {
    result: () => result,
    read(line) {
      const { type } = line;
      const blocks = recordsOf(fieldsOf(line.message).content);
      // Both the first and the last line name the session, so it is reported even if one of them
      // lacks the id.
      const namesSession = type === "result" || (type === "system" && line.subtype === "init");
      if (namesSession && !textOnly && textOf(line.session_id)) emit.session(textOf(line.session_id));
      // Lines with a parent come from a sub-agent.
      if (type === "stream_event" && !line.parent_tool_use_id) readStreamEvent(fieldsOf(line.event));
      else if (type === "assistant") blocks.forEach(readToolUse);
      else if (type === "user") blocks.forEach(readToolResult);
      else if (type === "result") result = resultOf(line);
      // Also true for a failed result: the turn is over either way, and `readAgent` then gives the
      // process its time to exit.
      return type === "result";
    },
  };
}

/** A tool of one of the user's other MCP servers. Built-in tools aren't reported at all. */
function isForeignTool(name: string): boolean {
  return name.startsWith("mcp__") && !name.startsWith(`mcp__${MCP_SERVER_NAME}__`);
}

/**
 * Parts without text, such as pictures, count as "[image]". A summary of 201 characters is cut to
 * 200 plus three dots.
 */
function summarize(content: unknown): string {
  const summary = Array.isArray(content)
    ? recordsOf(content)
        .map(({ text }) => asText(text ?? "[image]"))
        .join(" ")
    : asText(content);
  return summary.length > SUMMARY_LENGTH ? `${summary.slice(0, SUMMARY_LENGTH)}...` : summary;
}

/** Only "is_error" identifies a failure: a usage limit has the subtype "success" and exit code 0. */
function resultOf({
  result,
  errors,
  total_cost_usd: cost,
  is_error: isError,
  subtype,
}: Fields): ProviderResult {
  const text = asText(result);
  // Used only when a failed result has no text of its own.
  const reasons = Array.isArray(errors) ? errors.map(asText).filter(Boolean).join("\n") : "";
  return {
    text,
    ...(typeof cost === "number" && { costUsd: cost }),
    ...(isError === true && { error: text || reasons || asText(subtype) || "Claude Code failed" }),
  };
}
