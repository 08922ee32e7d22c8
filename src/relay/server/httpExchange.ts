/*
 * Carries one HTTP request from its raw form to a JSON reply. The host and origin are checked
 * before the body is read, then route gets a Call and its answer goes out through send. Errors
 * thrown on the way end in the same catch: an HttpError keeps its status, others become 500.
 */
import type { IncomingMessage, ServerResponse } from "node:http";
import { errorMessage } from "../../base/errorMessage";
import { parseJson } from "../../base/parseJson";
import { HttpError } from "../httpError";
import { bearer, corsHeaders, isOwnHost, originAllowed } from "./access";
import { Reply } from "./call";
import type { Relay } from "./relay";
import { route } from "./routes";

const MAX_BODY = 64 * 1024 * 1024;
const BASE = "http://127.0.0.1";

/** Checks and reads a request, calls its route, and writes the result or the error. */
export async function handleRequest(relay: Relay, request: IncomingMessage, response: ServerResponse) {
  const { method = "GET", url = "/", headers } = request;
  const { origin } = headers;
  const connection = new AbortController();
  // The close event also follows a complete reply, so only an unfinished one counts as a lost
  // connection.
  response.once("close", () => response.writableFinished || connection.abort());
  try {
    if (!isOwnHost(headers.host, relay.port)) throw new HttpError(403, "Host not allowed");
    if (!originAllowed(origin, relay.options)) throw new HttpError(403, "Origin not allowed");
    // Set before routing, so that error replies carry these headers too and the page can read
    // them.
    if (origin !== undefined) response.setHeaders(corsHeaders(origin));
    // A browser's preflight carries no token, so it is answered before the routes.
    if (method === "OPTIONS") {
      response.writeHead(204).end();
      return;
    }
    if (!URL.canParse(url, BASE)) throw new HttpError(400, "Malformed address");
    const answer = await route(relay, {
      method,
      url: new URL(url, BASE),
      origin,
      isBlind: origin === undefined && headers["sec-fetch-site"] === "cross-site",
      token: bearer(headers.authorization),
      body: method === "POST" || method === "PUT" ? await readBody(request) : {},
      connectionLost: connection.signal,
    });
    send(response, answer instanceof Reply ? answer : new Reply(200, answer));
  } catch (error) {
    // Once the headers are out, the status can't change; the reply can only be ended.
    if (response.headersSent) response.end();
    else
      send(
        response,
        new Reply(error instanceof HttpError ? error.status : 500, { error: errorMessage(error) }),
      );
  }
}

/** A body that is too large is refused at once and drained: its sender would take a cut for a lost connection. */
async function readBody(request: IncomingMessage): Promise<unknown> {
  const bytes = await new Promise<Buffer>((resolve, reject) => {
    const pieces: Buffer[] = [];
    let size = 0;
    request.on("data", (piece: Buffer) => {
      // Counting goes on after the refusal. The splice frees what was collected, and later pieces
      // are dropped as they arrive.
      size += piece.length;
      if (size <= MAX_BODY) pieces.push(piece);
      else if (pieces.splice(0).length > 0) reject(new HttpError(413, "Body too large"));
    });
    request.once("end", () => resolve(Buffer.concat(pieces.splice(0))));
    request.on("error", reject);
  });
  const body = bytes.length === 0 ? {} : parseJson(bytes.toString("utf8"));
  if (body === undefined) throw new HttpError(400, "Body must be JSON");
  return body;
}

function send(response: ServerResponse, { status, body }: Reply) {
  const text = JSON.stringify(body);
  // A browser holds back a second request for the same address while the first might still fill its cache.
  const headers = { "content-type": "application/json", "cache-control": "no-store" };
  // The length is in bytes, not characters: "é" is one character but two bytes.
  response.writeHead(status, { ...headers, "content-length": Buffer.byteLength(text) }).end(text);
}
