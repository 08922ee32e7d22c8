/*
 * Tells connected pages over WebSockets which documents changed. A page joins a topic with an
 * access token, and `answer` keeps the subscription under its socket and topic. For a change in
 * the database, `announce` goes through the subscriptions, reads the row with each subscriber's
 * rights and sends it if one is found. The claims kept at joining are therefore what decides,
 * until the page sends a newer token or they expire.
 */
import type { WebSocket } from "ws";
import { z } from "zod";
import type { Claims } from "../accounts";
import type { Database, DocumentChange } from "./database";

/** Rows with more text than this are announced without their long fields, as a hosted project does. */
const ROW_LIMIT = 1024 * 1024;
const COLUMNS = [
  { name: "owner_id", type: "text" },
  { name: "kind", type: "text" },
  { name: "id", type: "text" },
  { name: "team_id", type: "text" },
  { name: "data", type: "json" },
  { name: "rev", type: "int4" },
  { name: "updated_at", type: "timestamptz" },
  { name: "deleted_at", type: "timestamptz" },
];

const messageSchema = z.tuple([
  z.string().nullable(),
  z.string().nullable(),
  z.string(),
  z.string(),
  z.looseObject({ access_token: z.string().optional() }).nullable(),
]);
/**
 * The loose objects keep fields that aren't named here. `answer` needs that to notice a `filter`
 * and to send each binding back as it came.
 */
const joinSchema = z.object({
  config: z.object({
    postgres_changes: z.array(
      z.looseObject({ event: z.string(), schema: z.string(), table: z.string().optional() }),
    ),
  }),
});

interface Subscription {
  topic: string;
  joinReference: string | null;
  bindings: number[];
  claims: Claims;
}

/**
 * The change feed that the database client subscribes to. Messages are lists [join reference, reference, topic, event,
 * payload]. Each client only gets the rows that it may read.
 */
export function changeFeed(database: Database, readToken: (token: string) => Claims | null) {
  // By socket, then by topic: joining a topic again replaces its subscription.
  const connections = new Map<WebSocket, Map<string, Subscription>>();
  database.onChange((change) => void announce(change));

  async function announce(change: DocumentChange) {
    // Holds the pending read for each account, so a user with three open pages costs one query per
    // change.
    const rows = new Map<string, Promise<string | null>>();
    for (const [peer, subscriptions] of connections) {
      for (const subscription of subscriptions.values()) {
        const { topic, joinReference, claims, bindings } = subscription;
        if (claims.exp * 1000 < Date.now()) {
          // The client joins again with a token that's still good.
          subscriptions.delete(topic);
          peer.send(JSON.stringify([joinReference, joinReference, topic, "phx_error", {}]));
          continue;
        }
        if (!rows.has(claims.sub)) rows.set(claims.sub, readRow(claims, change));
        // A failed read counts as a row that the subscriber may not see: nothing is sent, and the
        // loop goes on to the others.
        const record = await rows.get(claims.sub)!.catch(() => null);
        if (record) peer.send(changeMessage(topic, bindings, change.type, record));
      }
    }
  }

  // Gives the row as it is at the time of reading, which may already include a later change. Null
  // when it's gone or the policies hide it.
  async function readRow(claims: Claims, { key }: DocumentChange): Promise<string | null> {
    const sql =
      "select row_to_json(doc)::text as body from public.studio_docs doc where (owner_id, kind, id) = ($1, $2, $3)";
    const [row] = await database.run(claims, sql, key);
    return row ? String(row.body) : null;
  }

  // Throws on a message of the wrong shape, upon which `connect` closes the socket. A refused join
  // gets an error reply instead and leaves the socket open.
  function answer(peer: WebSocket, text: string) {
    const [joinReference, reference, topic, event, payload] = messageSchema.parse(JSON.parse(text));
    const subscriptions = connections.get(peer);
    const reply = (status: "ok" | "error", response: object) =>
      peer.send(JSON.stringify([joinReference, reference, topic, "phx_reply", { status, response }]));

    if (event === "phx_join") {
      const claims = readToken(payload?.access_token ?? "");
      if (!claims)
        return reply("error", { reason: "InvalidJWTToken: the access token is missing or has expired" });
      const wanted = joinSchema.parse(payload).config.postgres_changes;
      if (
        wanted.some(({ schema, table, filter }) => schema !== "public" || table !== "studio_docs" || filter)
      )
        return reply("error", { reason: "Only all changes of public.studio_docs are announced here" });
      // Numbered from 1 in the order asked for: two bindings get [1, 2]. The reply tells the
      // client these ids, and `changeMessage` repeats them with each change.
      const bindings = wanted.map((_, index) => index + 1);
      subscriptions?.set(topic, { topic, joinReference, bindings, claims });
      reply("ok", {
        postgres_changes: wanted.map((binding, index) => ({ ...binding, id: bindings[index] })),
      });
      const ready = {
        status: "ok",
        extension: "postgres_changes",
        message: "Subscribed to PostgreSQL",
        channel: topic,
      };
      return peer.send(JSON.stringify([joinReference, null, topic, "system", ready]));
    }
    if (event === "access_token") {
      const subscription = subscriptions?.get(topic);
      const claims = readToken(payload?.access_token ?? "");
      // A token that can't be read leaves the old claims in place, and the subscription then lasts
      // until those expire. No reply is sent either way.
      if (subscription && claims) subscription.claims = claims;
      return undefined;
    }
    if (event === "phx_leave") subscriptions?.delete(topic);
    // Events without a case of their own, such as heartbeats, are answered with ok as well.
    return reply("ok", {});
  }

  return {
    connect(peer: WebSocket): void {
      connections.set(peer, new Map());
      peer.on("message", (data) => {
        try {
          answer(peer, String(data));
        } catch (error) {
          console.warn("[service] a change feed sent something unreadable:", error);
          peer.close();
        }
      });
      // Node throws an `error` event that has no listener, which would end the whole service for
      // one broken connection.
      peer.on("error", (error) => console.warn("[service] a change feed broke:", error.message));
      peer.on("close", () => connections.delete(peer));
    },
  };
}

/**
 * Puts the message together as text, so that a row within the limit goes out as Postgres wrote it,
 * without being parsed.
 */
function changeMessage(topic: string, ids: number[], type: string, row: string): string {
  const isShort = row.length <= ROW_LIMIT;
  // `JSON.stringify` leaves out a field that is undefined, so the long `data` disappears from the
  // record while its key and revision stay.
  const record = isShort ? row : JSON.stringify({ ...JSON.parse(row), data: undefined });
  const errors = isShort ? null : ["Error 413: Payload Too Large"];
  const data = { schema: "public", table: "studio_docs", type, columns: COLUMNS, errors };
  // The closing brace is cut off so that `record` can be added as the last field. The two braces
  // after it in the template close `data` and the payload.
  const rest = JSON.stringify({ ...data, commit_timestamp: new Date().toISOString() }).slice(0, -1);
  return `[null,null,${JSON.stringify(topic)},"postgres_changes",{"ids":${JSON.stringify(ids)},"data":${rest},"record":${record}}}]`;
}
