// A scripted model behind the Messages interface. Like a real one it cuts its stream at odd places
// and refuses a conversation that isn't well formed. Use it as `fetch`, or serve it with `messagesServer`.

import type { TeamMessage, TeamTool } from "../agent/team/messages";

export interface MessagesBody {
  purpose?: string;
  model?: string;
  stream?: boolean;
  max_tokens?: number;
  system: string;
  tools?: TeamTool[];
  messages: TeamMessage[];
}

export interface ScriptedTurn {
  text?: string;
  /** `json` is sent as it is, in place of `input`. */
  tools?: { name: string; input?: unknown; json?: string }[];
  /** By default "tool_use" with tools, else "end_turn". */
  stopReason?: string;
  /** Refuses the request with this status and JSON. */
  refuse?: { status: number; body?: object };
  /** After the blocks: an error event, a broken connection, or silence until the request is aborted. */
  ending?: { type: string; message?: string } | "break" | "hang";
}

export interface MessagesEndpoint {
  fetch: typeof fetch;
  /** All posted requests, in order. */
  requests: { body: MessagesBody; headers: Headers; signal: AbortSignal }[];
}

/** The turns in order, or a function of the request. */
export type MessagesScript = ScriptedTurn[] | ((body: MessagesBody, index: number) => ScriptedTurn);

/** Bytes per network chunk, in rotation: they cut frames, line ends and characters. */
const CHUNK_SIZES = [1, 7, 61, 2, 23, 150];

/** A GET request returns `models`, like the service's model list. */
export function messagesEndpoint(script: MessagesScript, models: object = { models: [] }): MessagesEndpoint {
  const requests: MessagesEndpoint["requests"] = [];
  return {
    requests,
    async fetch(_url, init = {}) {
      if (init.method !== "POST") return Response.json(models);
      const signal = AbortSignal.any(init.signal ? [init.signal] : []);
      signal.throwIfAborted();
      const body: MessagesBody = JSON.parse(String(init.body));
      const index = requests.push({ body, headers: new Headers(init.headers), signal }) - 1;
      const turn = typeof script === "function" ? script(body, index) : script[index];
      const fault = conversationFault(body.messages) ?? (turn ? null : "the script has no further turn");
      if (fault)
        return Response.json({ error: { type: "invalid_request_error", message: fault } }, { status: 400 });
      if (turn.refuse) return Response.json(turn.refuse.body ?? {}, { status: turn.refuse.status });
      return new Response(streamOf(turn, index, signal), {
        headers: { "content-type": "text/event-stream" },
      });
    },
  };
}

function conversationFault(messages: TeamMessage[]): string | null {
  for (const [index, message] of messages.entries()) {
    if (message.content.length === 0) return `messages.${index}: content is empty`;
    if (message.role === "user") continue;
    const next = messages[index + 1]?.content ?? "";
    const answers = typeof next === "string" ? [] : next.filter((block) => block.type === "tool_result");
    for (const block of message.content) {
      if (block.type === "text" && !block.text) return `messages.${index}: a text block is empty`;
      if (block.type === "tool_use" && !answers.some((answer) => answer.tool_use_id === block.id))
        return `messages.${index}: tool_use ${block.id} has no tool_result`;
    }
  }
  return null;
}

function streamOf(turn: ScriptedTurn, turnIndex: number, signal: AbortSignal): ReadableStream<Uint8Array> {
  const frames = eventsOf(turn, turnIndex).map((event, index) => {
    const lineEnd = index % 2 ? "\r\n" : "\n";
    return `event: ${event.type}${lineEnd}data: ${JSON.stringify(event)}${lineEnd}${lineEnd}`;
  });
  const bytes = new TextEncoder().encode(frames.join(""));
  let sent = 0;
  let chunkCount = 0;
  return new ReadableStream(
    {
      start: (controller) => signal.addEventListener("abort", () => controller.error(signal.reason)),
      pull(controller) {
        if (sent < bytes.length) {
          const size = CHUNK_SIZES[chunkCount++ % CHUNK_SIZES.length];
          controller.enqueue(bytes.slice(sent, sent + size));
          sent += size;
        } else if (turn.ending === "break") controller.error(new Error("The connection broke"));
        else if (turn.ending !== "hang") controller.close();
      },
    },
    { highWaterMark: 0 },
  );
}

type StreamEvent = { type: string } & Record<string, unknown>;

function eventsOf({ text, tools = [], stopReason, ending }: ScriptedTurn, turnIndex: number): StreamEvent[] {
  const textBlock = {
    start: { type: "text", text: "" },
    deltas: (text?.match(/\S+\s*|\s+/g) ?? []).map((word) => ({ type: "text_delta", text: word })),
  };
  const toolBlocks = tools.map(({ name, input, json = JSON.stringify(input) ?? "" }, index) => ({
    start: { type: "tool_use", id: `call-${turnIndex}-${index}`, name, input: {} },
    deltas: (json.match(/.{1,40}/gsu) ?? []).map((piece) => ({
      type: "input_json_delta",
      partial_json: piece,
    })),
  }));
  const events = [...(text === undefined ? [] : [textBlock]), ...toolBlocks].flatMap(
    ({ start, deltas }, index): StreamEvent[] => [
      { type: "content_block_start", index, content_block: start },
      ...deltas.map((delta) => ({ type: "content_block_delta", index, delta })),
      { type: "content_block_stop", index },
    ],
  );
  const opening = [{ type: "message_start" }, { type: "ping" }];
  if (typeof ending === "string") return [...opening, ...events];
  if (ending) return [...opening, ...events, { type: "error", error: ending }];
  const delta = { stop_reason: stopReason ?? (tools.length > 0 ? "tool_use" : "end_turn") };
  return [...opening, ...events, { type: "message_delta", delta }, { type: "message_stop" }];
}
