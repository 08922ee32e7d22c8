/*
 * Drives `createCloudSync` against a scripted server and an in-memory cache, to pin down what
 * happens to documents and images through conflicts, refusals, lost answers, account changes and
 * missing networks. Each test sets `server.rows` for pulls, queues answers on `server.put` for
 * pushes, and then looks at the store. `user`, `cache` and `server` are shared by the module and
 * set anew before each test. Within one test the cache outlives a store, so opening a second store
 * stands for a restart of the page.
 */
import { setTimeout as wait } from "node:timers/promises";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { createCloudSync } from "./cloudSync";
import { storableJson } from "./cloudTransport";
import { createMemoryCache } from "./localCache";
import { type CloudSyncOptions, type PutAnswer, type StudioDocRow, SyncError } from "./syncTypes";

/** A server with nothing behind it: answers as the tests tell it. */
const server = {
  rows: [] as StudioDocRow[],
  put: vi.fn<(...sent: [string, string, unknown, number, string | null, boolean]) => Promise<PutAnswer>>(),
  // Replaced by the store's own row callback when it subscribes; calling it delivers a change as
  // if another device had made it.
  tell: (_row: StudioDocRow) => {},
};
let user: string | null;
/**
 * Belongs to the store that was opened last, since each `open` that subscribes overwrites it.
 * Changing `user` alone tells the store nothing until it asks or this is called.
 */
let sessionChanged: () => void;
let cache = createMemoryCache();

beforeEach(() => {
  user = "me";
  cache = createMemoryCache();
  server.rows = [];
  // Resetting also drops one-time answers that a test queued but didn't use, which would otherwise
  // reach the next test.
  server.put.mockReset();
  // Unless told otherwise the server accepts everything and counts up: a document sent on base 0
  // gets revision 1, the next one on base 1 gets 2.
  server.put.mockImplementation(async (_kind, _id, _data, base) => accepted(base + 1));
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
});

/**
 * The revision doubles as the seconds of the timestamp, so a later revision also has a later time.
 * This holds for a single digit only.
 */
const accepted = (rev: number): PutAnswer => ({
  ok: true,
  rev,
  updated_at: `2026-01-01T00:00:0${rev}+00:00`,
});
const row = (id: string, rev: number, data: unknown, more: Partial<StudioDocRow> = {}): StudioDocRow => ({
  owner_id: "me",
  kind: "deck",
  id,
  team_id: null,
  data,
  rev,
  updated_at: `2026-01-01T00:00:0${rev}+00:00`,
  deleted_at: null,
  ...more,
});

const transport: CloudSyncOptions["transport"] = {
  put: server.put,
  // Gives the same rows on every pull, whatever was pulled before. A test that wants a different
  // answer assigns `server.rows` first.
  pull: async () => server.rows,
  subscribe(onRow) {
    server.tell = onRow;
    return () => undefined;
  },
  upload: async () => undefined,
  download: async () => null,
};

/**
 * The wait of 5 ms between attempts lets the retries run within a poll's time. `user` and `cache`
 * are read when the store asks for them, so later assignments count.
 */
function open(options: Partial<CloudSyncOptions> = {}) {
  const store = createCloudSync({
    userId: async () => user,
    makeCache: () => cache,
    backoffMs: () => 5,
    onSession: (callback) => {
      sessionChanged = callback;
      return () => undefined;
    },
    transport,
    ...options,
  });
  // The copy's id is derived from the original's, so a test can name both documents after a
  // conflict: "a" and "a-copy".
  store.onConflict("deck", { fork: ({ id, data }) => ({ id: `${id}-copy`, data }) });
  return store;
}

test("a document written again while it's being sent goes next, on the revision just given", async () => {
  const store = open();
  await store.ready();
  // Writing inside the mock puts the second text between the sending and the answer. The answer
  // must not mark that newer text as sent: it has to go out on base 1, and gets revision 2.
  server.put.mockImplementationOnce(async () => {
    void store.put("deck", "a", "second");
    return accepted(1);
  });
  void store.put("deck", "a", "first");
  await store.flush();
  expect(server.put.mock.calls.map(([, , data, base]) => [data, base])).toEqual([
    ["first", 0],
    ["second", 1],
  ]);
  expect(store.get("deck", "a")).toMatchObject({ data: "second", rev: 2, dirty: false });
});

test("a document written again while the account is checked before its push goes next", async () => {
  let saves: string[] = [];
  const store = open({
    async userId() {
      const text = saves.shift();
      if (text) void store.put("deck", "a", text);
      return user;
    },
  });
  await store.ready();
  // Filled only after `ready`, so that the account checks at the start don't use them up. Each
  // later check takes one text and saves it just before the store learns who the user is.
  saves = ["before the pass", "before the push"];
  void store.put("deck", "a", "first");
  await store.flush();
  expect(server.put.mock.lastCall?.[2]).toBe("before the push");
});

test("a change from elsewhere that arrives during a push isn't forgotten", async () => {
  const store = open();
  await store.ready();
  // Revision 2 arrives while the answer for revision 1 is still under way. If the older answer
  // were applied last without comparing, "theirs" would be lost.
  server.put.mockImplementationOnce(async () => {
    server.tell(row("a", 2, "theirs"));
    return accepted(1);
  });
  void store.put("deck", "a", "mine");
  await store.flush();
  expect(store.get("deck", "a")).toMatchObject({ data: "theirs", rev: 2 });
});

test("two devices that change different parts of a style keep both, also after a restart", async () => {
  const company = { name: "Fleet", units: "EUR m" };
  const style = { description: "", company, templates: [{ id: "cover" }] };
  server.rows = [row("a", 1, style, { kind: "style" })];
  const first = open();
  await first.ready();
  // The first attempt fails, so the change exists only in the cache when the store is disposed of.
  // The second store has to find it there, with enough of the earlier state to tell which parts
  // were changed here.
  server.put.mockRejectedValueOnce(new SyncError("network"));
  const mine = { company: { ...company, units: "USD m" }, templates: [{ id: "cover" }, { id: "map" }] };
  void first.put("style", "a", { ...style, ...mine });
  await first.flush();
  first.dispose();

  const theirs = { ...style, description: "For the board", templates: [{ id: "cover" }, { id: "bridge" }] };
  server.rows = [row("a", 2, theirs, { kind: "style" })];
  server.put.mockResolvedValueOnce({ ok: false, row: server.rows[0]! });
  const second = open();
  const changed = vi.fn();
  second.subscribe("style", changed);
  await second.ready();
  await second.flush();
  // From here come "USD m" and the template "map", from there the description and "bridge".
  // "cover" was in both and appears once. The result is sent on base 2, the revision of the other
  // device's style.
  const both = { ...theirs, ...mine, templates: [...mine.templates, { id: "bridge" }] };
  expect(server.put.mock.lastCall?.slice(2, 4)).toEqual([both, 2]);
  expect([second.get("style", "a")?.data, changed.mock.calls.length]).toEqual([both, 1]);
});

test("what the server refuses is unsent, until it takes it", async () => {
  const store = open();
  await store.ready();
  const told = vi.fn();
  store.onStatus(told);
  server.put.mockRejectedValueOnce(new SyncError("other"));
  void store.put("deck", "a", "mine");
  await store.flush();
  // A refusal leaves the status at "active", so `unsent` is what tells that something is stuck.
  // The retry then meets the accepting default, which clears it.
  expect([store.status(), store.unsent()]).toEqual(["active", "refused"]);
  await vi.waitFor(() => expect(store.unsent()).toBeNull());
  expect(told).toHaveBeenCalledTimes(2);
});

test("what waits long for the server's answer is unsent until then", async () => {
  const store = open();
  await store.ready();
  // Switched on after `ready`, so that opening the store runs on real time. From then on the test
  // moves the clock: nothing is reported after 1 second, but "waiting" is after 11.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  let answer = (_given: PutAnswer) => {};
  server.put.mockImplementationOnce(() => new Promise((resolve) => (answer = resolve)));
  void store.put("deck", "a", "mine");
  await vi.advanceTimersByTimeAsync(1000);
  expect(store.unsent()).toBeNull();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(store.unsent()).toBe("waiting");
  answer(accepted(1));
  await store.flush();
  expect(store.unsent()).toBeNull();
});

test("an answer that got lost makes no conflict copy, even when the page was closed after it", async () => {
  const first = open();
  await first.ready();
  server.put.mockRejectedValueOnce(new SyncError("network"));
  void first.put("deck", "a", "sent");
  await first.flush();
  void first.put("deck", "a", "edited offline");
  first.dispose();

  // The server did store "sent" as revision 1 although its answer never came. A row equal to what
  // this device sent is no foreign change, so the offline edit follows on base 1 and becomes
  // revision 2, without "a-copy".
  server.put.mockResolvedValueOnce({ ok: false, row: row("a", 1, "sent") });
  const second = open();
  await second.ready();
  await second.flush();
  expect(second.list("deck")).toMatchObject([{ id: "a", data: "edited offline", rev: 2, dirty: false }]);
});

// The three outcomes of a conflict on plain texts, which can't be merged in part: a deck is
// forked, a style keeps the change made here, and a state that had no known revision gives way to
// the account's.
test.each([
  [
    "a deck",
    "deck",
    3,
    [
      ["a", "theirs"],
      ["a-copy", "mine"],
    ],
  ],
  ["a style", "style", 3, [["a", "mine"]]],
  ["a default set up here before the account's was known", "state", 0, [["a", "theirs"]]],
])("%s that was changed here and elsewhere", async (_case, kind, rev, expected) => {
  // Revision 0 stands for a document that the server didn't have at the start, so the push goes
  // out with no earlier version to compare with.
  server.rows = rev ? [row("a", rev, "before", { kind })] : [];
  const store = open();
  await store.ready();
  server.put.mockResolvedValueOnce({ ok: false, row: row("a", 4, "theirs", { kind }) });
  void store.put(kind, "a", "mine");
  await store.flush();
  expect(store.list(kind).map(({ id, data }) => [id, data])).toEqual(expected);
  expect(store.pending()).toBe(0);
});

test("the first chats about a deck are both kept when two devices begin them at the same time", async () => {
  const store = open();
  await store.ready();
  const theirs = { active: "b", sessions: [{ id: "b" }] };
  server.put.mockResolvedValueOnce({ ok: false, row: row("a", 4, theirs, { kind: "chat" }) });
  void store.put("chat", "a", { active: "a", sessions: [{ id: "a" }] });
  await store.flush();
  // Without a common earlier version the sessions are joined, theirs first, and their active one
  // stays. The result goes out on revision 4 and so comes back as 5.
  const both = { active: "b", sessions: [{ id: "b" }, { id: "a" }] };
  expect(store.get("chat", "a")).toMatchObject({ data: both, rev: 5, dirty: false });
});

test("refused and failed pushes go on by themselves; a document that is too large waits for its next change", async () => {
  const store = open();
  await store.ready();
  const failures: unknown[] = [];
  store.onFailure((...failure) => failures.push(failure));
  for (const code of ["signed-out", "other", "network"] as const)
    server.put.mockRejectedValueOnce(new SyncError(code));
  void store.put("deck", "a", 1);
  await expect.poll(() => store.pending()).toBe(0);
  expect(store.status()).toBe("active");

  server.put.mockRejectedValueOnce(new SyncError("too-large"));
  void store.put("deck", "b", 1);
  await store.flush();
  await store.flush();
  expect(failures).toEqual([["deck", "b", "too-large"]]);
  // Three failures and one success for "a", then one refusal for "b", make five. The second
  // `flush` adds none, since the same content would be too large again; only the new content makes
  // a sixth.
  expect(server.put).toHaveBeenCalledTimes(5);
  void store.put("deck", "b", 2);
  await store.flush();
  expect(store.pending()).toBe(0);
});

test("documents stay with their account when another one signs in, and go on when it's back", async () => {
  const store = open();
  await store.ready();
  user = "someone else";
  // The store hasn't been told of the new account. It has to notice by asking for the user before
  // it sends, or "private" would end up with someone else.
  void store.put("deck", "a", "private");
  await store.flush();
  expect([store.status(), server.put.mock.calls.length]).toEqual(["signed-out", 0]);
  user = "me";
  sessionChanged();
  await expect.poll(() => store.pending()).toBe(0);
  expect(store.status()).toBe("active");
});

test("signed out, the last user's documents are shown, and signing in again needs no new page", async () => {
  // Put straight into the cache, as an earlier session would have left it; the server has no such
  // row, so it can only come from this device.
  await cache.putDoc({ ...viewlessDoc, id: "old", data: "kept" });
  user = null;
  const store = open({ lastUser: { get: () => "me", set: () => undefined } });
  expect(await store.ready()).toBe("signed-out");
  expect(store.get("deck", "old")?.data).toBe("kept");
  user = "me";
  server.rows = [row("new", 1, "pulled")];
  sessionChanged();
  await expect.poll(() => store.get("deck", "new")?.data).toBe("pulled");
});

test("without a network the status says so, at the start and later, until everything is sent", async () => {
  let isOnline = false;
  const store = open({ isOnline: () => isOnline });
  const statuses: string[] = [await store.ready()];
  store.onStatus((status) => statuses.push(status));
  void store.put("deck", "a", 1);
  isOnline = true;
  await expect.poll(() => store.pending()).toBe(0);
  isOnline = false;
  void store.put("deck", "a", 2);
  // "offline" is the answer of `ready`, the other two come from the listener. No event announces
  // the network's return here: the store finds out with its next attempt.
  await expect.poll(() => statuses).toEqual(["offline", "active", "offline"]);
  expect(store.pending()).toBe(1);
  isOnline = true;
  await expect.poll(() => store.pending()).toBe(0);
  expect(store.status()).toBe("active");
});

test("an empty server is no proof of an empty account while this device's copy can't be read", async () => {
  // With the cache unreadable and no rows pulled, the store can't tell a new account from one
  // whose documents it failed to load. A pull that brings a row settles it.
  const store = open({ makeCache: () => ({ ...cache, loadAll: () => Promise.reject(new Error("in use")) }) });
  await store.ready();
  expect(store.synced()).toBe(false);
  server.rows = [row("a", 1, 1)];
  await store.pull();
  expect([store.synced(), store.get("deck", "a")?.data]).toEqual([true, 1]);
});

test("an image that the server refuses doesn't hold up the others", async () => {
  const uploaded: number[] = [];
  const upload = async (_path: string, blob: Blob) => {
    if (blob.size === 3) throw new SyncError("other");
    uploaded.push(blob.size);
  };
  const store = open({ transport: { ...transport, upload } });
  await store.ready();
  // The refused image is put first, so the upload of the second shows that the loop went past it.
  // It stays pending, which is why the store is disposed of at the end.
  for (const size of [3, 5]) await store.putBlob(new Uint8Array(size));
  await expect.poll(() => uploaded).toEqual([5]);
  store.dispose();
});

test("an image that is put again isn't uploaded again", async () => {
  const uploaded: number[] = [];
  const upload = async (_path: string, blob: Blob) => void uploaded.push(blob.size);
  const store = open({ transport: { ...transport, upload } });
  await store.ready();
  // Arrays of equal length hold the same zeros and so have the same hash. The second one becomes
  // pending again, but its path is already among the uploaded ones and `flush` just takes it off
  // the list.
  for (const size of [3, 3, 5]) {
    await store.putBlob(new Uint8Array(size));
    await store.flush();
  }
  await expect.poll(() => uploaded).toEqual([3, 5]);
  store.dispose();
});

test("what can't be stored on this device is told, and still sent", async () => {
  const store = open({ makeCache: () => ({ ...cache, putDoc: () => Promise.reject(new Error("full")) }) });
  await store.ready();
  const failures: unknown[] = [];
  store.onFailure((...failure) => failures.push(failure));
  // The false result concerns this device alone: the document stays in memory and is still pushed,
  // so `pending` falls to 0.
  expect(await store.put("deck", "a", 1)).toBe(false);
  expect(failures).toContainEqual(["deck", "a", "not-kept"]);
  await expect.poll(() => store.pending()).toBe(0);
});

test("local documents are imported once the server's are known, and only unknown ones", async () => {
  server.rows = [row("live", 1, 1), row("gone", 1, 1, { deleted_at: "2026-01-01" })];
  let isOnline = false;
  const store = open({ isOnline: () => isOnline });
  await store.ready();
  const items = ["live", "gone", "new"].map((id) => ({ id, data: 2 }));
  // Null means that it's too early to decide: offline, the store can't know which ids the account
  // already has. After the pull only "new" is unknown, hence 1; "gone" counts as known, so an old
  // local copy doesn't revive a deleted deck.
  expect(store.importLocal("deck", items)).toBeNull();
  isOnline = true;
  await store.pull();
  expect(store.importLocal("deck", items)).toBe(1);
  await wait(0);
  expect(store.isDeleted("deck", "gone")).toBe(true);
});

test("texts that the database would refuse are sent without the characters it refuses", () => {
  // The null characters go from keys and values alike, and the lone half of a surrogate pair
  // becomes U+FFFD, while the complete pair of the emoji stays. The path holds a real backslash
  // before "u0000", which only looks like an escape in the JSON text and must survive.
  const deck = { "a\0b": "c\0d", half: "x\ud800y", whole: "😀", path: "C:\\u0000" };
  expect(storableJson(deck)).toEqual({ ab: "cd", half: "x\ufffdy", whole: "😀", path: "C:\\u0000" });
});

/**
 * Lacks the id and data that a test adds. It isn't dirty, so a store that loads it has nothing to
 * send.
 */
const viewlessDoc = {
  kind: "deck",
  ownerId: null,
  rev: 1,
  updatedAt: "2026-01-01",
  deletedAt: null,
  teamId: null,
  dirty: false,
};
