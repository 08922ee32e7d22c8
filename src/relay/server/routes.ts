// The relay's HTTP API. The application itself has the owner token, each outside client a paired token, and each run a
// token that only opens its MCP endpoint. A client, its runs and its actions can be accessed only with the token that
// the client registered with.
import { fieldsOf } from "../../base/fieldsOf";
import { HttpError } from "../httpError";
import { mcpRoute } from "../runs/mcpEndpoint";
import { parseRunRequest } from "../runs/runRequest";
import { safeEqual } from "../tokens";
import type { Call } from "./call";
import { listGatewayModels, putGateway, removeGateway } from "./gatewayRoutes";
import type { Relay } from "./relay";
import { postSettings, putProfile } from "./settingsRoutes";
import { cancelSetup, localProvider, startSetup } from "./setupRoutes";

/**
 * "token" admits the owner token as well as a paired one, "owner" the owner token alone, and
 * "anyone" skips the token check in `route`.
 */
type Caller = "anyone" | "token" | "owner";
/** `id` is what stands at the path's ":id". */
type Handler = (relay: Relay, call: Call, id: string) => object | Promise<object>;

const MCP_PATH = "/mcp/";
const OK = { ok: true };

/**
 * The table is built while the module loads, before the lines below it run. `on` and the named
 * handlers can be used here because function declarations are hoisted; as `const` arrows they
 * would throw.
 */
const ROUTES = [
  // A refresh starts the agents, which no foreign page shall do in passing.
  on("GET", "/v1/status", "anyone", (relay, { url, isBlind }) =>
    relay.status(url.searchParams.has("refresh") && !isBlind),
  ),
  on("GET", "/v1/snapshot", "owner", (relay) => relay.snapshot()),
  on("POST", "/v1/settings", "token", postSettings),
  on("GET", "/v1/profile", "token", (relay) => ({ profile: relay.state.profile })),
  on("PUT", "/v1/profile", "owner", putProfile),
  on("PUT", "/v1/team", "owner", (relay, { body }) => confirm(relay.team.putAppReport(fieldsOf(body).team))),

  on("POST", "/v1/pair", "anyone", (relay, { body, origin }) => relay.startPairing(body, origin)),
  on("GET", "/v1/pair/:id", "anyone", (relay, call, id) => relay.pairings.pairState(id, call.connectionLost)),
  on("POST", "/v1/pair/:id/approve", "owner", (relay, _, id) =>
    confirm(relay.pairings.resolvePairing(id, true)),
  ),
  on("POST", "/v1/pair/:id/deny", "owner", (relay, _, id) =>
    confirm(relay.pairings.resolvePairing(id, false)),
  ),
  on("GET", "/v1/pairings", "owner", (relay) => ({ pairings: relay.pairings.pendingPairings() })),

  on("GET", "/v1/setup/:id", "owner", (relay, _, id) => relay.setup.get(localProvider(id))),
  on("POST", "/v1/setup/:id", "owner", (relay, _, id) => startSetup(relay.setup, localProvider(id))),
  on("POST", "/v1/setup/:id/cancel", "owner", (relay, _, id) => cancelSetup(relay.setup, localProvider(id))),
  on("GET", "/v1/setup/:id/cancel", "owner", (_relay, _call, id) => {
    // Called only for its error: an unknown provider gives "No such provider", a known one the
    // plain "Not found". Both are 404.
    localProvider(id);
    throw new HttpError(404, "Not found");
  }),

  on("PUT", "/v1/gateway/:id", "owner", (relay, { body }, id) => putGateway(relay, localProvider(id), body)),
  on("DELETE", "/v1/gateway/:id(?:/models)?", "owner", (relay, _, id) =>
    removeGateway(relay, localProvider(id)),
  ),
  on("POST|PUT", "/v1/gateway/:id/models", "owner", (_, { body }, id) => {
    // The result is dropped. The call rejects an unknown provider before the body is used.
    localProvider(id);
    return listGatewayModels(body);
  }),

  on("POST", "/v1/clients", "token", (relay, { body, token }) => relay.registerClient(body, token)),
  on("GET", "/v1/clients/:id/poll", "token", (relay, { url, token, connectionLost }, id) =>
    relay.clients.ownClient(id, token).poll(Number(url.searchParams.get("since")) || 0, connectionLost),
  ),
  on("DELETE", "/v1/clients/:id", "token", deleteClient),

  on("POST", "/v1/runs", "token", (relay, { body, token }) => {
    // The parser gets a lookup that is bound to the caller's token, so the run's client is found
    // through `ownClient` and not by its id alone.
    const { client, request } = parseRunRequest(body, (id) => relay.clients.ownClient(id, token));
    return relay.runs.startRun(client, request);
  }),
  on("POST", "/v1/runs/:id/cancel", "token", cancelRun),
  on("POST", "/v1/actions/:id", "token", answerAction),
  on("POST", "/v1/dispatch", "token", (relay, { body }) => relay.actions.dispatch(body, relay.clients.all())),
];

export function route(relay: Relay, call: Call): object | Promise<object> {
  const { method, token, url } = call;
  const path = url.pathname;
  // MCP calls leave before the table and its token check. All that follows the prefix is taken as
  // the run's id, and the result of the lookup goes to `mcpRoute` as it is.
  if (path.startsWith(MCP_PATH))
    return mcpRoute(relay.runs.get(path.slice(MCP_PATH.length)), call, relay.actions);

  // The first match wins. The method counts too, so a known path with a wrong method ends as 404,
  // not 405.
  const found = ROUTES.find(({ methods, pattern }) => methods.includes(method) && pattern.test(path));
  const isOwner = safeEqual(token, relay.ownerToken);
  // A stranger doesn't learn which paths exist.
  if (found?.caller !== "anyone" && !isOwner && !relay.state.paired.has(token))
    throw new HttpError(401, "Missing or invalid token");
  // Without a match `found?.caller` is undefined, which isn't "anyone", so only a holder of a
  // valid token gets this far. Others have had their 401.
  if (!found) throw new HttpError(404, "Not found");
  if (found.caller === "owner" && !isOwner) throw new HttpError(403, "Owner token required");
  // Group 1 is the id: "/v1/pair/ab-1/approve" gives "ab-1". Paths without ":id" have no group,
  // and their handlers get an empty string.
  return found.handler(relay, call, found.pattern.exec(path)?.[1] ?? "");
}

function on(methods: string, path: string, caller: Caller, handler: Handler) {
  // Only the first ":id" is replaced, and an id can't contain a slash or a dot. The rest of the
  // path is regular expression source, so an optional part must be a non-capturing group, as in
  // "/v1/gateway/:id(?:/models)?", for the id to remain group 1.
  const pattern = new RegExp(`^${path.replace(":id", "([\\w-]+)")}$`);
  return { methods: methods.split("|"), pattern, caller, handler };
}

async function confirm(work: Promise<void>) {
  // Waiting first lets a rejection reach the caller in place of the OK.
  await work;
  return OK;
}

function deleteClient({ clients, ownerToken }: Relay, { token }: Call, id: string) {
  // The owner may drop any client. For other tokens, and for an id that `get` doesn't find,
  // `ownClient` decides.
  const anyClient = safeEqual(token, ownerToken) ? clients.get(id) : undefined;
  clients.dropClient(anyClient ?? clients.ownClient(id, token));
  return OK;
}

function cancelRun({ runs, clients }: Relay, { token }: Call, id: string) {
  const run = runs.get(id);
  if (!run) throw new HttpError(404, "No such run");
  // Called for its ownership check, so it must precede `cancel`. The client comes from the run, as
  // the path names only the run. Unlike in `deleteClient`, the owner token has no branch of its
  // own here.
  clients.ownClient(run.client.id, token);
  run.cancel();
  return OK;
}

function answerAction({ actions, clients }: Relay, { token, body }: Call, id: string) {
  const action = actions.get(id);
  if (!action) throw new HttpError(404, "No such action");
  // The same check through the action's client, before the answer takes effect.
  clients.ownClient(action.clientId, token);
  action.answer(body);
  return OK;
}
