/*
 * Runs the real service on a temporary folder and talks to it as its clients do: with plain
 * requests, the Supabase client and raw sockets. Two users, "mine" from the sign-in page and
 * "theirs" from the accounts directly, show what an owner sees and what others don't. The tests
 * share one service and its documents, and some rest on what was or wasn't stored before, so their
 * order matters. One test near the end restarts the service and puts the new one in the shared
 * variable.
 */
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { connect } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { createClient, type SupabaseClient } from "@supabase/supabase-js";
import { afterAll, beforeAll, expect, test } from "vitest";
import { createCloudTransport } from "../src/platform/cloud/cloudTransport";
import { type IssuedSession, openAccounts } from "./accounts";
import { type RunningService, startService } from "./server";

/**
 * The one origin whose pages may read the service's replies.
 */
const APP = "https://app.example";
const PNG =
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";
let folder: string;
/**
 * Replaced when a test restarts the service, so helpers read its address at each call.
 */
let service: RunningService;
let mine: IssuedSession;
let theirs: IssuedSession;
/**
 * Every client made is kept here, so that afterAll can close its channels.
 */
const clients: SupabaseClient[] = [];
/**
 * Measured in beforeAll, because the database is new only once.
 */
let firstList: { data: unknown; stillToWaitMs: number };

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), "plovinta-service-"));
  const accounts = await openAccounts(folder);
  // Started on the accounts themselves, before the service opens the same folder. The service
  // accepts this session's token, on which the tests with two users rest.
  theirs = await accounts.startSession({ id: "user-b", email: "b@example.com" });
  service = await startService({ folder, appOrigin: APP });
  mine = await signIn();
  const database = await client(mine);
  // Must be the first use of the database, while it is still new and the service can answer with
  // an empty list at once.
  const { data } = await database.from("studio_docs").select();
  const start = performance.now();
  await database.rpc("warm_up"); // answers once the database is made
  // The time that the procedure call took after the list had arrived. A long wait shows that the
  // list didn't wait for the database.
  firstList = { data, stillToWaitMs: performance.now() - start };
});

afterAll(async () => {
  // Channels go first, since a client with open ones would try to reconnect to a closed service.
  for (const each of clients) await each.removeAllChannels();
  await service.close();
  await rm(folder, { recursive: true, force: true });
});

/**
 * Calls the service with an optional bearer token. A json option is sent as the body in place of
 * any other; without a token the request comes from a stranger.
 */
function call(path: string, { token, ...options }: RequestInit & { token?: string; json?: unknown } = {}) {
  const headers = new Headers(options.headers);
  if (token) headers.set("Authorization", `Bearer ${token}`);
  const body = options.json === undefined ? options.body : JSON.stringify(options.json);
  return fetch(service.address + path, { ...options, headers, body });
}

/** The sign-in page as the application opens it in the user's browser. */
const openSignIn = (returnTo: string) =>
  fetch(service.admit(`${service.address}/auth?return_to=${encodeURIComponent(returnTo)}`));

async function signIn(): Promise<IssuedSession> {
  const page = await (await openSignIn("/addin/authDone.html")).text();
  // The link stands in HTML, where each "&" is written as "&#38;". Without turning these back, the
  // fields after the first would not be split correctly.
  const address = /href="(plovinta:\/\/auth#[^"]+)"/.exec(page)?.[1]?.replaceAll("&#38;", "&");
  const fields = new URLSearchParams(address?.split("#")[1]);
  // Fields of an address are text, but a session's expiry is a number.
  return { ...Object.fromEntries(fields), expiresAt: Number(fields.get("expiresAt")) } as IssuedSession;
}

/**
 * Takes the address and key from the service, as a page does. Without a session the client sends
 * the public key as its token, which the service takes as a caller without claims.
 */
async function client(session: IssuedSession | null): Promise<SupabaseClient> {
  const { supabaseUrl, supabasePublicKey } = await (await call("/api/runtime-config")).json();
  const made = createClient(supabaseUrl, supabasePublicKey, {
    accessToken: async () => session?.accessToken ?? null,
  });
  clients.push(made);
  return made;
}

/**
 * A base of 0 is for a document that isn't stored yet; later writes name the revision they build
 * on. Failures come back in the result's error and aren't thrown, so a caller has to look at it.
 */
const put = (to: SupabaseClient, id: string, data: unknown, base = 0, deleted = false) =>
  to.rpc("studio_put", {
    p_kind: "deck",
    p_id: id,
    p_data: data,
    p_base_rev: base,
    p_team_id: null,
    p_deleted: deleted,
  });

test("a new account has no documents, which is known before its database is made", () => {
  expect(firstList.data).toEqual([]);
  // A list that had waited for the database would leave next to nothing to wait for afterwards.
  expect(firstList.stillToWaitMs).toBeGreaterThan(200);
});

test("the local account is signed in without a question, and its session can be renewed", async () => {
  expect(mine.email).toContain("@");
  expect(mine.expiresAt).toBeGreaterThan(Date.now());
  const renewed = await call("/api/auth/session", {
    method: "POST",
    json: { refreshToken: mine.refreshToken },
  });
  const { accessToken, expiresAt } = await renewed.json();
  // The renewed session tells its expiry in seconds, unlike the sign-in link above, which uses
  // milliseconds. A present time in milliseconds is a hundred times this bound, while one in
  // seconds is a tenth of it.
  expect(expiresAt).toBeLessThan(Date.now() / 100);
  expect((await call("/api/account/summary", { token: accessToken })).status).toBe(200);
  const refused = await call("/api/auth/session", { method: "POST", json: { refreshToken: "guessed" } });
  expect(refused.status).toBe(401);
});

test("a pairing code hands its session over once, to whom the application has sent to sign in", async () => {
  const code = "0123456789abcdef";
  expect((await call(`/api/addin/pair/${code}`)).status).toBe(404);
  const returnTo = `/addin/authDone.html?pair=${code}`;
  // Opened without service.admit, as any web page could do it. The next line checks that this
  // refused attempt left no session under the code.
  expect((await call(`/auth?return_to=${encodeURIComponent(returnTo)}`)).status).toBe(403);
  expect((await call(`/api/addin/pair/${code}`)).status).toBe(404);
  // The same address, now admitted, stores the session for the code. The first request below takes
  // it and the second finds nothing.
  await openSignIn(returnTo);
  expect(await (await call(`/api/addin/pair/${code}`)).json()).toMatchObject({ email: mine.email });
  expect((await call(`/api/addin/pair/${code}`)).status).toBe(404);
});

test("a token that was changed, and a page of another site, get nothing", async () => {
  const [head, , signature] = mine.accessToken.split(".");
  // Another user's claims between the original head and signature. The expiry lies far ahead, so
  // that the refusal isn't due to a lapsed token.
  const claims = Buffer.from(JSON.stringify({ sub: "user-b", exp: 1e11 })).toString("base64url");
  expect((await call("/api/account/summary", { token: `${head}.${claims}.${signature}` })).status).toBe(401);
  // The request itself is answered, but without this header a browser keeps the reply from the
  // page.
  const foreign = await call("/api/feature-flags", { headers: { Origin: "https://elsewhere.example" } });
  expect(foreign.headers.get("access-control-allow-origin")).toBeNull();
  const own = await call("/api/feature-flags", { headers: { Origin: APP } });
  expect(own.headers.get("access-control-allow-origin")).toBe(APP);
});

test("a document is stored, refused on an old revision, and read by its owner alone", async () => {
  const [a, b] = [await client(mine), await client(theirs)];
  const data = { z: 1, a: ["ä", { 2: null }] };
  expect((await put(a, "d1", data)).data).toMatchObject({ ok: true, rev: 1 });
  expect((await put(a, "d1", { changed: true }, 1)).data).toMatchObject({ ok: true, rev: 2 });
  // Still builds on revision 1 while 2 is stored. The refusal brings the current row along, so the
  // caller can see what it would have overwritten.
  const late = (await put(a, "d1", data, 1)).data;
  expect(late).toMatchObject({ ok: false, row: { rev: 2, data: { changed: true } } });
  // Deleting is a write like the others: it needs the current revision, 2, and makes 3. The row
  // stays readable with deleted_at set, as checked below.
  expect((await put(a, "d1", data, 2, true)).data).toMatchObject({ ok: true, rev: 3 });

  const { data: rows } = await a.from("studio_docs").select("*").eq("id", "d1");
  // Compared as text, since toEqual would overlook a changed order of the keys z and a.
  expect(JSON.stringify(rows?.[0].data)).toBe(JSON.stringify(data));
  expect(rows?.[0].deleted_at).toBeTruthy();
  // Another user's document looks like one that doesn't exist: an empty list, not an error.
  expect((await b.from("studio_docs").select("*").eq("id", "d1")).data).toEqual([]);
  expect((await put(await client(null), "d2", {})).error?.code).toBe("28000");
  // Column names can't be parameters, so the service has to refuse this one before it reaches the
  // database.
  expect((await a.from("studio_docs").select('id"; drop table studio_docs; --')).error).toBeTruthy();
});

test("a document of any length is refused as too large, not cut off like a lost connection", async () => {
  const [database, nobody] = [await client(mine), async () => null];
  const transport = createCloudTransport(async () => database, nobody);
  // One mebibyte over LARGE_BODY_BYTES. The service reads such a body to its end before it refuses
  // it, so the sender gets the status and not a broken connection.
  const sent = transport.put("deck", "large", { text: "x".repeat(65 * 1024 * 1024) }, 0, null, false);
  await expect(sent).rejects.toMatchObject({ code: "too-large" });
});

test("changes are read on from a time and an id", async () => {
  const a = await client(theirs);
  // Stored one after another, so that p1 is the oldest. The second id contains characters that
  // separate and quote values in filters.
  for (const id of ["p1", 'p2,"(', "p3"]) await put(a, id, {});
  const all = (await a.from("studio_docs").select("*").order("updated_at").order("id")).data ?? [];
  const { updated_at: time, id } = all[0];
  // Later than the time, or at the same time with a greater id. Without the second part, a
  // document that shares its time with the last one read would be skipped.
  const later = `updated_at.gt."${time}",and(updated_at.eq."${time}",id.gt."${id}")`;
  const rest = await a.from("studio_docs").select("id").or(later).order("updated_at").order("id").limit(1);
  // After p1 with a limit of 1 comes the second document alone.
  expect(rest.data).toEqual([{ id: 'p2,"(' }]);
});

test("the change feed tells a change to its owner's devices, and a long row without its data", async () => {
  const heard: Record<string, unknown>[] = [];
  const others: unknown[] = [];
  const subscribe = async (session: IssuedSession, into: unknown[]) => {
    const listening = await client(session);
    // Hands the access token to the realtime connection before the channel is joined.
    await listening.realtime.setAuth();
    await new Promise<void>((resolve) => {
      listening
        .channel("studio_docs")
        .on("postgres_changes", { event: "*", schema: "public", table: "studio_docs" }, (change) =>
          into.push(change.new),
        )
        .subscribe((status) => status === "SUBSCRIBED" && resolve());
    });
  };
  // Both must be subscribed before the first write, or a missing change would prove nothing.
  await Promise.all([subscribe(mine, heard), subscribe(theirs, others)]);
  const a = await client(mine);
  await put(a, "heard", { title: "Plan" });
  await put(a, "long", { text: "x".repeat(2_000_000) });
  // Changes arrive some time after the write has been answered, hence the polling.
  await expect.poll(() => heard.length).toBe(2);
  expect(heard[0]).toMatchObject({ id: "heard", rev: 1, data: { title: "Plan" }, deleted_at: null });
  expect(heard[1]).toMatchObject({ id: "long", rev: 1 });
  expect(heard[1]).not.toHaveProperty("data");
  // Looked at after both changes have reached their owner, when the other user's connection had
  // its chance to receive them.
  expect(others).toEqual([]);
});

test("pages that ask for a connection of any kind do no harm", async () => {
  const failures: unknown[] = [];
  const failed = (error: unknown) => failures.push(error);
  // The service runs in this very process, so an error that it leaves unhandled on a socket would
  // surface here.
  process.on("uncaughtException", failed);
  const { host, port } = new URL(service.address);
  // "//" can't be parsed as an address and tests the refusal itself. The second caller is gone
  // before it can read its refusal, which makes the service's socket fail.
  for (const [address, leavesAtOnce] of [
    ["//", false],
    ["/elsewhere", true],
  ] as const) {
    // Resuming discards the reply; unread data would hold back the close event awaited below.
    const socket = connect(Number(port), "127.0.0.1")
      .on("error", () => undefined)
      .resume();
    const head = `GET ${address} HTTP/1.1\r\nHost: ${host}\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n`;
    await new Promise<void>((resolve) => socket.write(head, () => resolve()));
    // Sends a reset instead of an orderly end.
    if (leavesAtOnce) socket.resetAndDestroy();
    else await once(socket, "close");
  }
  expect((await call("/api/feature-flags")).status).toBe(200);
  process.off("uncaughtException", failed);
  expect(failures).toEqual([]);
});

test("images are stored once, in the owner's place, for the owner's eyes", async () => {
  const bucket = async (session: IssuedSession) => (await client(session)).storage.from("studio-blobs");
  // The middle part of the token holds the claims, and the user's id there names the folder for
  // the user's images.
  const claims = JSON.parse(Buffer.from(mine.accessToken.split(".")[1]!, "base64url").toString());
  const path = `${claims.sub}/${"a".repeat(64)}`;
  // The bytes 255 and 0 would not survive being handled as text.
  const picture = new Blob([new Uint8Array([1, 2, 255, 0])], { type: "image/png" });
  expect((await (await bucket(mine)).upload(path, picture)).error).toBeNull();
  // A second upload to the same path is refused, not taken as a replacement.
  expect((await (await bucket(mine)).upload(path, picture)).error?.message).toMatch(/already exists/);
  const stored = (await (await bucket(mine)).download(path)).data!;
  expect([stored.type, ...new Uint8Array(await stored.arrayBuffer())]).toEqual(["image/png", 1, 2, 255, 0]);
  expect((await (await bucket(theirs)).download(path)).data).toBeNull();
  // A free name in the owner's folder, so it is the place that is refused and not a duplicate.
  expect((await (await bucket(theirs)).upload(`${claims.sub}/other`, picture)).error).toBeTruthy();
});

test("a hosted chart is shown to everyone and changed by its owner", async () => {
  const json = { model: { table: [[1]], spec: { type: "bar" } }, pngBase64: PNG, embed: true };
  const { id } = await (await call("/api/charts", { method: "POST", token: mine.accessToken, json })).json();
  // Read without a token, as any visitor would.
  expect(await (await call(`/api/charts/${id}`)).json()).toMatchObject({ id, model: json.model });
  expect((await call(`/api/charts/${id}.png`)).headers.get("content-type")).toBe("image/png");
  const change = (token?: string) => call(`/api/charts/${id}`, { method: "PUT", token, json });
  // The owner may change the chart; another signed-in user gets 403, whereas a caller without a
  // token gets 401 below.
  expect([(await change(mine.accessToken)).status, (await change(theirs.accessToken)).status]).toEqual([
    200, 403,
  ]);
  expect((await change()).status).toBe(401);
});

test("installed fonts are answered as a web-font service does, others left out", async () => {
  const css = await (await call("/fonts/css2?family=Carlito:wght@400;700&family=Lost+Font:wght@400")).text();
  // One block for each of the two weights asked for.
  expect(css.match(/\/\* latin \*\/\s+@font-face/g)).toHaveLength(2);
  expect(css).not.toContain("Lost");
  // The style sheet gives full addresses, so the file is fetched without the helper.
  const file = await fetch(/url\((http[^)]+-latin-400-[^)]+)\)/.exec(css)![1]!);
  // WOFF2 files begin with these four characters.
  expect([file.headers.get("content-type"), (await file.text()).slice(0, 4)]).toEqual(["font/woff2", "wOF2"]);
  expect((await call("/fonts/files/carlito/none.woff2")).status).toBe(404);
});

test("documents and sessions outlive the service", async () => {
  await put(await client(mine), "kept", { n: 1 });
  await service.close();
  // Assigned to the shared variable, so that afterAll closes this service and the helpers reach
  // it.
  service = await startService({ folder, appOrigin: APP });
  // The session is from before the restart and is accepted without signing in again.
  const { data } = await (await client(mine)).from("studio_docs").select("data").eq("id", "kept");
  expect(data).toEqual([{ data: { n: 1 } }]);
});

test("it keeps its address from start to start, as other pages show hosted charts by it", async () => {
  // A folder of its own, since the noted port of the shared service must stay untouched.
  const own = await mkdtemp(join(tmpdir(), "plovinta-service-"));
  const start = () => startService({ folder: own, appOrigin: APP });
  const first = await start();
  // Finds the noted port in use, takes a free one and notes that instead. If the first had 50001
  // and the second 50002, the third start reads 50002.
  const second = await start(); // the port is taken
  expect(second.address).not.toBe(first.address);
  await first.close();
  await second.close();
  // Both others are closed by now, so the port noted last is free again.
  const third = await start();
  await third.close();
  expect(third.address).toBe(second.address);
  await rm(own, { recursive: true, force: true });
});
