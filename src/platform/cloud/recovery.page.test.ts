/*
 * Tests recovery when a server has lost its content, the service changes between local and hosted,
 * a local account is replaced, or a browser database fails or closes. Devices run against a
 * CloudServer, whose rows and blobs the tests empty or inspect directly. The service in use is a
 * global of the page, so tests that depend on it set it before they start a device or read the
 * session.
 */
import { afterEach, expect, test } from "vitest";
import { CloudServer } from "../../testing/cloudServer";
import { lastingDatabase } from "../lastingDatabase";
import { adoptSession } from "../session/session";
import { currentSession } from "../session/storedSession";
import { blobReference } from "./blobRefs";
import { withLocalAccount } from "./localAccount";
import { createMemoryCache, openLocalCache } from "./localCache";

const LOCAL = { siteOrigin: "http://127.0.0.1:5000", isLocal: true };
const HOSTED = { siteOrigin: "https://decks.example" };

// The service and localStorage outlive a test, so a session left behind would reach the next one.
afterEach(() => {
  globalThis.plovintaService = undefined;
  localStorage.clear();
});

/**
 * The default cache is made anew at each call, so two devices of one user share only the server.
 * The fork rule makes a mistaken conflict visible as an extra deck ending in "-copy".
 */
async function started(server: CloudServer, user = "me", cache = createMemoryCache()) {
  const device = server.device(user, cache);
  device.onConflict("deck", { fork: ({ id, data }) => ({ id: `${id}-copy`, data }) });
  await device.ready();
  return device;
}

test.each(["pull", "edit"])(
  "a server that lost everything is refilled at the next %s, without copies",
  async (next) => {
    const server = new CloudServer();
    const [desk, laptop] = [await started(server), await started(server)];
    const { hash } = await desk.putBlob(new Blob(["logo"]));
    for (const id of ["edited", "untouched", "deleted"]) await desk.put("deck", id, blobReference(hash));
    await desk.flush();
    await laptop.pull();
    desk.remove("deck", "deleted");
    // The laptop pulled before this deletion, so it can learn of it only from the refilled server.
    await desk.flush();

    server.rows.clear();
    server.blobs.clear();
    // An edit meets the loss when its push is refused without a row, a pull when known documents
    // have no row. Lost documents are then sent from revision 0.
    if (next === "edit") await desk.put("deck", "edited", "new");
    else await desk.pull();
    // The refill continues in the background. Three rows are expected, because a deleted document
    // keeps its row.
    await expect.poll(() => desk.flush().then(() => server.rows.size + desk.pending())).toBe(3);
    expect(desk.list("deck").map(({ id }) => id)).toEqual(["edited", "untouched"]);
    await laptop.pull();
    await laptop.flush();

    expect(server.blobs.size).toBe(1);
    expect(laptop.isDeleted("deck", "deleted")).toBe(true);
    expect(laptop.get("deck", "edited")?.data).toBe(desk.get("deck", "edited")?.data);
  },
);

test("a session belongs to the service that gave it, at whichever port the local one runs", () => {
  globalThis.plovintaService = LOCAL;
  adoptSession({ accessToken: "local token" });
  globalThis.plovintaService = { ...LOCAL, siteOrigin: "http://127.0.0.1:5001" };
  expect(currentSession()).not.toBeNull();
  globalThis.plovintaService = HOSTED;
  expect(currentSession()).toBeNull();
});

test("the local account's decks and choices come along to the first hosted account, and to no other", async () => {
  const localUser = crypto.randomUUID();
  globalThis.plovintaService = LOCAL;
  const local = await started(new CloudServer(), localUser, openLocalCache(localUser));
  const { hash } = await local.putBlob(new Blob(["logo"]));
  await Promise.all([local.put("deck", "plan", blobReference(hash)), local.put("chat", "talk", "")]);
  await local.put("state", "activeStyle", { id: "ours" });
  await withLocalAccount(local).ready();

  globalThis.plovintaService = HOSTED;
  const [first, second] = [new CloudServer(), new CloudServer()];
  for (const server of [first, second]) {
    // This device starts with an empty memory cache, so what reaches the first server comes from
    // the local account's browser storage.
    const device = await started(server);
    await withLocalAccount(device).ready();
    await device.flush();
  }
  expect([...first.rows.keys()].sort()).toEqual(["deck/plan", "state/activeStyle"]);
  expect([first.blobs.size, second.rows.size]).toEqual([1, 0]);
});

test("a local service that has forgotten its account gets everything from this page", async () => {
  globalThis.plovintaService = LOCAL;
  const [before, after] = [crypto.randomUUID(), crypto.randomUUID()];
  const first = await started(new CloudServer(), before, openLocalCache(before));
  const { hash } = await first.putBlob(new Blob(["logo"]));
  await Promise.all([first.put("deck", "plan", blobReference(hash)), first.put("chat", "talk", "")]);
  await withLocalAccount(first).ready();

  const server = new CloudServer();
  const second = await started(server, after, openLocalCache(after));
  await withLocalAccount(second).ready();
  second.remove("deck", "plan");
  // Another takeover must not bring back the deck removed since the first.
  await withLocalAccount(second).ready();
  await second.flush();
  expect([[...server.rows.keys()].sort(), server.blobs.size]).toEqual([["chat/talk", "deck/plan"], 1]);
  expect(second.isDeleted("deck", "plan")).toBe(true);
});

test("a database that can't be opened yet is waited for, and one that the browser has closed is opened again", async () => {
  let failures = 2;
  // With failures at 2, the first two calls throw and the third succeeds, so a single database()
  // call has to outlast both.
  const open = async () => {
    if (failures-- > 0) throw new Error("in use");
    return new EventTarget();
  };
  const database = lastingDatabase(open);
  const first = await database();
  expect(await database()).toBe(first);
  first.dispatchEvent(new Event("close"));
  expect(await database()).not.toBe(first);
});
