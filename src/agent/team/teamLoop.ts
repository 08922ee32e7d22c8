// The tool loop of the team model. The page's team connection and the relay's team provider both run it.

import { errorMessage } from "../../base/errorMessage";
import type { ActionResult } from "../tools/toolTypes";
import {
  type AssistantBlock,
  type TeamMessage,
  type TeamTool,
  type ToolResultBlock,
  type ToolUseBlock,
  toolResultBlock,
} from "./messages";
import { RunFailure } from "./runFailure";
import { type StreamOptions, stream } from "./streamTurn";

export interface TeamLoopOptions extends StreamOptions {
  purpose: "chat" | "text";
  model?: string;
  system: string;
  tools: readonly TeamTool[];
  /** Extended in place with every reply and every tool result. */
  messages: TeamMessage[];
  /** Gets the replies as they come, with a blank line between them. */
  onText(text: string): void;
  runTool(callId: string, name: string, input: unknown): Promise<ActionResult>;
}

export const MAX_ROUNDS = 25;
const MAX_TOKENS = 8192;

/** Returns the last reply's text. Rejects with a `RunFailure`, or with whatever broke the request. */
export async function runTeamLoop(options: TeamLoopOptions): Promise<string> {
  const { purpose, model, system, tools, messages, signal } = options;
  const body = {
    purpose,
    ...(model && { model }),
    system,
    messages,
    tools,
    ...(purpose !== "text" && { max_tokens: MAX_TOKENS }),
  };
  let lastBlock: string | undefined;
  for (let round = 0; round < MAX_ROUNDS; round++) {
    const turn = await stream(options, body, (text, index) => {
      const block = `${round}:${index}`;
      if (lastBlock !== undefined && lastBlock !== block) options.onText("\n\n");
      lastBlock = block;
      options.onText(text);
    });
    const calls =
      turn.stopReason === "tool_use" ? turn.content.filter((block) => block.type === "tool_use") : [];
    // The endpoint refuses a conversation with an empty text, an empty turn or a tool use without its result.
    const isKept = (block: AssistantBlock) =>
      block.type === "text" ? block.text.trim() !== "" : calls.includes(block);
    const content = turn.content.filter(isKept);
    if (content.length > 0) messages.push({ role: "assistant", content });
    if (calls.length === 0) return turn.text;

    const results: ToolResultBlock[] = [];
    for (const call of calls) {
      results.push(toolResultBlock(call.id, await callTool(options, call)));
      if (signal.aborted) throw new RunFailure("Cancelled", "cancelled");
    }
    messages.push({ role: "user", content: results });
  }
  throw new RunFailure(`Stopped after ${MAX_ROUNDS} tool rounds`);
}

async function callTool(options: TeamLoopOptions, { id, name, input }: ToolUseBlock): Promise<ActionResult> {
  try {
    return await options.runTool(id, name, input);
  } catch (error) {
    return { ok: false, error: errorMessage(error) };
  }
}
