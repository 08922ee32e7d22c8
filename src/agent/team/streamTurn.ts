// Sends one request to the team endpoint and assembles its streamed answer.

import { fieldsOf } from "../../base/fieldsOf";
import { parseJson } from "../../base/parseJson";
import { readEventStream } from "./eventStream";
import type { AssistantBlock } from "./messages";
import { codeOfStatus, codeOfType, RunFailure, TEAM_SIGN_IN_MESSAGE } from "./runFailure";

export interface StreamOptions {
  url: string;
  /** Null when the user is signed out. */
  getToken(): Promise<string | null | undefined>;
  signal: AbortSignal;
  fetch?: typeof fetch;
}

export interface Turn {
  content: AssistantBlock[];
  /**
   * Every text delta in order of arrival, whereas `content` is ordered by block index.
   */
  text: string;
  stopReason: string | null;
}

/** A block with the JSON of a tool's input as far as it has come. */
interface OpenBlock {
  block: AssistantBlock;
  json: string;
}

/**
 * Keeps each block under its index while its deltas come in, and hands text to `onText` at once.
 * The turn is returned only when the stream has ended; a failure midway rejects, although `onText`
 * may have had part of the reply by then.
 */
export async function stream(
  options: StreamOptions,
  body: object,
  onText: (text: string, block: number) => void,
): Promise<Turn> {
  const blocks = new Map<number, OpenBlock>();
  let text = "";
  let stopReason: string | null = null;
  for await (const value of readEventStream(await request(options, body))) {
    const event = fieldsOf(value);
    const delta = fieldsOf(event.delta);
    const open = blocks.get(Number(event.index));
    switch (event.type) {
      case "content_block_start":
        blocks.set(Number(event.index), { block: startedBlock(event.content_block), json: "" });
        break;
      case "content_block_delta":
        // Fragments such as `{"a":` and `1}` aren't valid JSON alone, so they are collected here
        // and parsed when the block stops.
        if (delta.type === "input_json_delta" && open) open.json += delta.partial_json ?? "";
        // This leaves the switch, not the loop, so a tool's input never reaches `onText`.
        if (delta.type !== "text_delta" || typeof delta.text !== "string") break;
        if (open?.block.type === "text") open.block.text += delta.text;
        text += delta.text;
        onText(delta.text, Number(event.index));
        break;
      case "content_block_stop":
        // A tool whose block brought no JSON keeps the `{}` that `startedBlock` gave it.
        if (open?.block.type === "tool_use" && open.json) open.block.input = toolInput(open.json);
        break;
      case "message_delta":
        if (typeof delta.stop_reason === "string") stopReason = delta.stop_reason;
        break;
      case "error":
        // Leaving the loop by a throw also ends the generator, whose `finally` cancels the
        // response body.
        throw streamFailure(event.error);
    }
  }
  // The Map holds blocks in the order they started, so blocks that start as 1, 0 come out as 0, 1.
  const content = [...blocks].sort(([a], [b]) => a - b).map(([, { block }]) => block);
  return { content, text, stopReason };
}

async function request(options: StreamOptions, body: object): Promise<ReadableStream<Uint8Array>> {
  const { url, signal, fetch: send = fetch } = options;
  // Asked for on each request, so a loop of several rounds can go on with a renewed token.
  const token = await options.getToken();
  if (!token) throw new RunFailure(TEAM_SIGN_IN_MESSAGE, "auth");
  const response = await send(url, {
    method: "POST",
    headers: { "content-type": "application/json", authorization: `Bearer ${token}` },
    body: JSON.stringify(body),
    signal,
  });
  if (response.ok && response.body) return response.body;
  const { status } = response;
  const { error, code } = fieldsOf(await response.json().catch(() => null));
  // A 409 counts as "auth" only with the code "needs_personal_key"; for other refusals
  // `codeOfStatus` maps 401, 403 and 429 and leaves the rest without a code.
  throw new RunFailure(
    typeof error === "string" ? error : `Request failed (${status})`,
    status === 409 && code === "needs_personal_key" ? "auth" : codeOfStatus(status),
  );
}

function startedBlock(value: unknown): AssistantBlock {
  const { type, id, name } = fieldsOf(value);
  return type === "tool_use"
    ? { type, id: String(id), name: String(name), input: {} }
    : { type: "text", text: "" };
}

function toolInput(json: string): unknown {
  const input = parseJson(json);
  // JSON can't express undefined, so that value is free to mean that parsing failed.
  if (input === undefined) throw new RunFailure("The model sent malformed tool arguments");
  return input;
}

function streamFailure(error: unknown): RunFailure {
  const { message, type } = fieldsOf(error);
  return new RunFailure(
    typeof message === "string" ? message : "The model endpoint failed",
    codeOfType(type),
  );
}
