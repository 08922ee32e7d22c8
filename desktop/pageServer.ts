/*
 * Runs a small HTTP server on the loopback address that passes each request's URL to the given
 * callback and writes out the status, headers and body that come back.
 */
import { createServer } from "node:http";
import type { PageReply } from "./shell/shell";

/** Serves the pages to any browser on this machine. */
export async function servePages(port: number, answer: (url: URL) => Promise<PageReply>): Promise<void> {
  const server = createServer(async (request, response) => {
    try {
      const url = new URL(request.url ?? "/", `http://127.0.0.1:${port}`);
      if (url.pathname === "/") {
        response.writeHead(302, { Location: "/desktop/index.html" }).end();
        return;
      }
      const { status, headers, body } = await answer(url);
      response.writeHead(status, Object.fromEntries(headers.map(({ name, value }) => [name, value])));
      response.end(body);
    } catch (error) {
      console.error("[pages]", request.url, error);
      response.writeHead(500).end();
    }
  });
  // Resolves once the port is bound; a port already in use rejects the call instead.
  await new Promise<void>((resolve, reject) => {
    server.on("error", reject);
    server.listen(port, "127.0.0.1", resolve);
  });
}
