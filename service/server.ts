import { mkdir } from "node:fs/promises";
import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import type { Duplex } from "node:stream";
import { WebSocketServer } from "ws";
import { accountRoutes } from "./accountApi";
import { type Claims, openAccounts } from "./accounts";
import { chartRoutes } from "./charts";
import { blobRoutes } from "./database/blobs";
import { changeFeed } from "./database/changeFeed";
import { localDatabase } from "./database/database";
import { tableRoutes } from "./database/tables";
import { readWhole, writeWhole } from "./files";
import { answerCall, type Call, Refusal, type Reply, sendReply } from "./http";
import { callbackAddress, signInPages } from "./sitePages";
import { type TeamModel, teamModelRoutes } from "./teamModel";
import { fontRoutes } from "./webFonts";

export interface ServiceOptions {
  /** The folder for accounts, documents and hosted charts; created if it's missing. */
  folder: string;
  /** When none is given, the port of the last start is taken again, else a free one. */
  port?: number;
  /** The origin of the application's pages, which alone may call the service from a page. */
  appOrigin: string;
  teamModel?: TeamModel;
}

export interface RunningService {
  /** "http://127.0.0.1:PORT", without a trailing slash. */
  address: string;
  /** Signs in to this machine's own account without a page. Returns the address with which a sign-in page ends. */
  signInLocally(): Promise<string>;
  /** Makes an address of this service one that may be opened in the user's browser; others stay as they are. */
  admit(address: string): string;
  close(): Promise<void>;
}

const KEEP_ALIVE_MS = 120_000;

/** Starts the local web service on loopback. It accepts requests at once and opens its database in the background. */
export async function startService({
  folder,
  port,
  appOrigin,
  teamModel,
}: ServiceOptions): Promise<RunningService> {
  // The database leaves its files readable for every user of this computer.
  await mkdir(folder, { recursive: true, mode: 0o700 });
  const accounts = await openAccounts(folder);
  const database = localDatabase(join(folder, "database"));
  const feed = changeFeed(database, accounts.readToken);
  // A page that computes for seconds would otherwise send its next request into a connection that has been closed.
  const server = createServer({ keepAliveTimeout: KEEP_ALIVE_MS }, (request, response) => {
    void answer(request, response);
  });
  const webSockets = new WebSocketServer({ noServer: true, maxPayload: 4 * 1024 * 1024 });
  const upgradedSockets = new Set<Duplex>();
  let address = "";

  const signedIn = (call: Call): Claims => {
    const claims = accounts.readToken(bearerToken(call));
    if (!claims) throw new Refusal(401, "Sign in to Plovinta first.");
    return claims;
  };
  /** The database client shows the public key where it has no access token. */
  const databaseUser = (call: Call): Claims | null => {
    const token = bearerToken(call);
    if (call.headers.apikey !== accounts.publicKey)
      throw databaseRefusal("The database's public key is wrong.");
    if (token === accounts.publicKey) return null;
    const claims = accounts.readToken(token);
    if (!claims) throw databaseRefusal("The access token has expired.");
    return claims;
  };
  const signIn = signInPages(accounts);
  const routes = [
    ...signIn.routes,
    ...accountRoutes(accounts, folder, () => address, signedIn, teamModel?.model),
    ...teamModelRoutes(teamModel, signedIn),
    ...chartRoutes(join(folder, "charts"), signedIn),
    ...fontRoutes(() => address),
    ...tableRoutes(database, databaseUser),
    ...blobRoutes(database, join(folder, "blobs"), databaseUser),
  ];

  async function answer(request: IncomingMessage, response: ServerResponse) {
    const origin = request.headers.origin === appOrigin ? crossOriginHeaders(request, appOrigin) : {};
    const closed = new AbortController();
    response.on("close", () => closed.abort());
    try {
      const url = requestedUrl(request);
      if (!url) throw new Refusal(400, "The address isn't well formed.");
      if (!isOwnHost(request)) throw new Refusal(403, "This service answers to this computer alone.");
      // Opening the database takes a moment, and a page that reads its address will use it soon.
      if (url.pathname === "/api/runtime-config") database.open();
      const reply: Reply =
        request.method === "OPTIONS"
          ? { status: 204 }
          : await answerCall(request, url, routes, closed.signal);
      sendReply(response, { ...reply, headers: { ...reply.headers, ...origin } });
    } catch (error) {
      if (!(error instanceof Refusal))
        console.error("[service]", request.method, request.url?.split("?")[0], error);
      const refusal =
        error instanceof Refusal ? error : new Refusal(500, "The service couldn't do this. Try again.");
      sendReply(response, { status: refusal.status, body: refusal.body, headers: origin });
    }
  }

  /** Refuses other host names: another site's name that resolves to this machine could read replies as its own. */
  function isOwnHost({ headers }: IncomingMessage): boolean {
    const { port: own } = new URL(address);
    return headers.host === `127.0.0.1:${own}` || headers.host === `localhost:${own}`;
  }

  /** Null when the request names none. */
  function requestedUrl({ url = "/" }: IncomingMessage): URL | null {
    return URL.canParse(url, address) ? new URL(url, address) : null;
  }

  function mayHearChanges(request: IncomingMessage): boolean {
    const { origin } = request.headers;
    const url = requestedUrl(request);
    return (
      isOwnHost(request) &&
      (origin === undefined || origin === appOrigin) &&
      url?.pathname === "/realtime/v1/websocket" &&
      url.searchParams.get("apikey") === accounts.publicKey
    );
  }

  // Any web page can request an upgrade, and the server doesn't handle errors of such a socket, so this is done here.
  server.on("upgrade", (request, socket, head) => {
    upgradedSockets.add(socket);
    socket.on("close", () => upgradedSockets.delete(socket));
    socket.on("error", () => socket.destroy());
    if (mayHearChanges(request)) webSockets.handleUpgrade(request, socket, head, feed.connect);
    else socket.end("HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n", () => socket.destroy());
  });

  address = `http://127.0.0.1:${await (port === undefined ? listenAgain(server, folder) : listen(server, port))}`;

  return {
    address,
    signInLocally: async () => callbackAddress(await accounts.startSession(accounts.local)),
    admit: (url) => (url.startsWith(`${address}/auth`) ? signIn.admit(url) : url),
    async close() {
      const stopped = new Promise((resolve) => server.close(resolve));
      server.closeAllConnections();
      for (const socket of upgradedSockets) socket.destroy();
      await database.close();
      await stopped;
    },
  };
}

function bearerToken({ headers }: Call): string {
  return /^Bearer (.+)$/.exec(headers.authorization ?? "")?.[1] ?? "";
}

function databaseRefusal(message: string): Refusal {
  return new Refusal(401, message, { code: "PGRST301", message, details: null, hint: null });
}

/** Pages of the application call from another origin, and from one that isn't on this machine. */
function crossOriginHeaders({ headers }: IncomingMessage, appOrigin: string): Record<string, string> {
  return {
    "Access-Control-Allow-Origin": appOrigin,
    "Access-Control-Allow-Headers": headers["access-control-request-headers"] ?? "*",
    "Access-Control-Allow-Methods": "GET, POST, PUT, DELETE",
    "Access-Control-Allow-Private-Network": "true",
    "Access-Control-Max-Age": "600",
    Vary: "Origin",
  };
}

/** Pages that show a hosted chart keep its address, so the port stays the same from start to start. */
async function listenAgain(server: Server, folder: string): Promise<number> {
  const file = join(folder, "port");
  const last = Number(await readWhole(file)) || 0;
  const port = await listen(server, last).catch(() => listen(server, 0));
  if (port !== last)
    await writeWhole(file, String(port)).catch((error) =>
      console.warn("[service] the next start may take another port, which can't be noted:", error),
    );
  return port;
}

/** Resolves to the port. */
function listen(server: Server, port: number): Promise<number> {
  return new Promise((resolve, reject) => {
    server.once("error", reject);
    server.listen(port, "127.0.0.1", () => {
      server.off("error", reject);
      resolve((server.address() as AddressInfo).port);
    });
  });
}
