/*
 * Puts a real HTTP server in front of an endpoint's `fetch`, passing each request on and streaming
 * the reply back.
 */
import { once } from "node:events";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { text } from "node:stream/consumers";
import type { MessagesEndpoint } from "./messagesEndpoint";

/** Serves a scripted endpoint on loopback, at any path. */
export async function messagesServer(endpoint: MessagesEndpoint): Promise<{ url: string; close(): void }> {
  const server = createServer((request, response) => {
    // A reply stream that fails midway rejects `answer`; destroying the response lets the client
    // see a broken connection too.
    answer(endpoint, request, response).catch(() => response.destroy());
  });
  // Port 0 lets the system pick a free one, which is known only once the server listens.
  await once(server.listen(0, "127.0.0.1"), "listening");
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/v1/messages`,
    close() {
      server.close();
      // Replies still open, such as one that hangs by script, would otherwise keep the server from
      // closing.
      server.closeAllConnections();
    },
  };
}

async function answer(endpoint: MessagesEndpoint, request: IncomingMessage, response: ServerResponse) {
  const closed = new AbortController();
  response.on("close", () => closed.abort());
  const reply = await endpoint.fetch(request.url ?? "", {
    method: request.method,
    headers: Object.entries(request.headers).map(([name, value]): [string, string] => [name, String(value)]),
    body: await text(request),
    signal: closed.signal,
  });
  response.writeHead(reply.status, { "content-type": reply.headers.get("content-type") ?? "" });
  await reply.body?.pipeTo(
    new WritableStream({
      // Waits until the chunk is flushed before taking the next.
      write: (chunk) => new Promise((written) => response.write(chunk, () => written())),
    }),
  );
  response.end();
}
