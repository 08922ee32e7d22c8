import type { IncomingMessage, ServerResponse } from "node:http";

/** An answer that isn't a success, with a sentence for whoever reads it. */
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
  /** An object is sent as JSON. */
  body?: string | Uint8Array | object;
}

export interface Call {
  method: string;
  url: URL;
  headers: IncomingMessage["headers"];
  /** The parts of the path that the route's pattern captured, decoded. */
  path: string[];
  bytes(): Promise<Buffer>;
  json(): Promise<unknown>;
}

export type Route = [method: string, pattern: RegExp, answer: (call: Call) => Reply | Promise<Reply>];

const BODY_LIMIT = 64 * 1024 * 1024;

/** Runs the first route that fits. */
export async function answerCall(request: IncomingMessage, url: URL, routes: Route[]): Promise<Reply> {
  const method = request.method === "HEAD" ? "GET" : (request.method ?? "GET");
  const fitting = routes.filter(([, pattern]) => pattern.test(url.pathname));
  const route = fitting.find(([wanted]) => wanted === method);
  if (!route) throw fitting.length ? new Refusal(405, "Method not allowed") : new Refusal(404, "Not found");
  const bytes = () => readBody(request);
  return route[2]({
    method,
    url,
    headers: request.headers,
    path: (route[1].exec(url.pathname) ?? []).slice(1).map(decodePart),
    bytes,
    json: async () => parseJson((await bytes()).toString("utf8")),
  });
}

export function sendReply(response: ServerResponse, { status = 200, headers = {}, body }: Reply): void {
  const isJson = typeof body === "object" && !(body instanceof Uint8Array);
  const content = isJson ? JSON.stringify(body) : (body ?? "");
  response.writeHead(status, {
    "Cache-Control": "no-store",
    "X-Content-Type-Options": "nosniff",
    ...(isJson && { "Content-Type": "application/json; charset=utf-8" }),
    ...(status !== 204 && { "Content-Length": String(Buffer.byteLength(content)) }),
    ...headers,
  });
  response.end(content);
}

/** What is too large is read to its end as well: a sender that is cut off takes it for a lost connection. */
async function readBody(request: IncomingMessage): Promise<Buffer> {
  const pieces: Buffer[] = [];
  let size = 0;
  for await (const piece of request) {
    size += piece.length;
    if (size <= BODY_LIMIT) pieces.push(piece);
  }
  if (size > BODY_LIMIT) throw new Refusal(413, "This is larger than the 64 MB that can be sent at once.");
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
