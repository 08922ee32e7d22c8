import type { IncomingMessage, ServerResponse } from "node:http";
import { Writable } from "node:stream";

/** Thrown for a reply with an error status; the message is for the reader of that reply. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly body: object = { error: message },
  ) {
    super(message);
  }
}

export interface Reply {
  status?: number;
  headers?: Record<string, string>;
  /** A stream is sent as it comes; any other object as JSON. */
  body?: string | Uint8Array | ReadableStream<Uint8Array> | object;
}

export interface Call {
  method: string;
  url: URL;
  headers: IncomingMessage["headers"];
  /** The parts of the path that the route's pattern captured, decoded. */
  path: string[];
  /** Aborted when the caller has disconnected, or the reply is sent. */
  signal: AbortSignal;
  /** Allow more than the usual limit only to callers who are known to be signed in. */
  bytes(limitBytes?: number): Promise<Buffer>;
  json(limitBytes?: number): Promise<unknown>;
}

export type Route = [method: string, pattern: RegExp, answer: (call: Call) => Reply | Promise<Reply>];

/** The limit for documents, pictures and conversations. */
export const LARGE_BODY_BYTES = 64 * 1024 * 1024;
const USUAL_BODY_BYTES = 256 * 1024;
const COMMON_HEADERS = { "Cache-Control": "no-store", "X-Content-Type-Options": "nosniff" };

/** Runs the first route that fits. */
export async function answerCall(
  request: IncomingMessage,
  url: URL,
  routes: Route[],
  signal: AbortSignal,
): Promise<Reply> {
  const method = request.method === "HEAD" ? "GET" : (request.method ?? "GET");
  const fitting = routes.filter(([, pattern]) => pattern.test(url.pathname));
  const route = fitting.find(([wanted]) => wanted === method);
  if (!route) throw fitting.length ? new Refusal(405, "Method not allowed") : new Refusal(404, "Not found");
  const bytes = (limitBytes = USUAL_BODY_BYTES) => readBody(request, limitBytes);
  return route[2]({
    method,
    url,
    headers: request.headers,
    path: (route[1].exec(url.pathname) ?? []).slice(1).map(decodePart),
    signal,
    bytes,
    json: async (limitBytes) => parseJson((await bytes(limitBytes)).toString("utf8")),
  });
}

export function sendReply(response: ServerResponse, { status = 200, headers = {}, body }: Reply): void {
  if (body instanceof ReadableStream) {
    response.writeHead(status, { ...COMMON_HEADERS, ...headers });
    // If the source fails, the response is destroyed, which shows the caller that the reply is incomplete. If the caller
    // leaves, the source is cancelled, even while it waits for more.
    body.pipeTo(Writable.toWeb(response)).catch(() => response.destroy());
    return;
  }
  const isJson = typeof body === "object" && !(body instanceof Uint8Array);
  const content = isJson ? JSON.stringify(body) : (body ?? "");
  response.writeHead(status, {
    ...COMMON_HEADERS,
    ...(isJson && { "Content-Type": "application/json; charset=utf-8" }),
    ...(status !== 204 && { "Content-Length": String(Buffer.byteLength(content)) }),
    ...headers,
  });
  response.end(content);
}

/**
 * A body that is too large is read to its end as well, since a sender that is cut off would report a lost connection.
 */
async function readBody(request: IncomingMessage, limitBytes: number): Promise<Buffer> {
  const pieces: Buffer[] = [];
  let size = 0;
  for await (const piece of request) {
    size += piece.length;
    if (size <= limitBytes) pieces.push(piece);
  }
  if (size > limitBytes) throw new Refusal(413, "This is larger than what can be sent here at once.");
  return Buffer.concat(pieces);
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new Refusal(400, "The request's body isn't JSON.");
  }
}

function decodePart(part: string): string {
  try {
    return decodeURIComponent(part);
  } catch {
    throw new Refusal(400, "The address isn't well formed.");
  }
}
