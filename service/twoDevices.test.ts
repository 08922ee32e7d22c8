/*
 * Lets two simulated browser profiles of one user edit the same three decks through the cloud sync
 * and a running service, while connections drop, answers get lost and pages are killed. A seeded
 * generator chooses the steps, and the test records the number of each edit whose save was
 * confirmed. At the end both devices are connected again and synchronised until they hold the same
 * decks, and each recorded edit must be found in one of them. Conflicts fork a deck into a copy,
 * so an edit may turn up there instead of in its first deck.
 */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { createClient, type SupabaseClient } from "@supabase/supabase-js";
import { afterAll, beforeAll, expect, test } from "vitest";
import { createCloudSync } from "../src/platform/cloud/cloudSync";
import { createCloudTransport } from "../src/platform/cloud/cloudTransport";
import { createMemoryCache } from "../src/platform/cloud/localCache";
import {
  type CloudStore,
  type LocalCache,
  type RemoteTransport,
  SyncError,
} from "../src/platform/cloud/syncTypes";
import { openAccounts } from "./accounts";
import { type RunningService, startService } from "./server";

/** A deck is the list of the edits made in it; every edit has a number of its own. */
type Edits = number[];

let folder: string;
let service: RunningService;

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), "plovinta-devices-"));
  service = await startService({ folder, appOrigin: "https://app.example" });
  await (await signedInClient("warm-up")).rpc("warm_up"); // answers once the database is made
});

afterAll(async () => {
  await service.close();
  await rm(folder, { recursive: true, force: true });
});

/**
 * Opens the accounts in the service's own folder, so a session can be started for any user id
 * without the sign-in page.
 */
async function signedInClient(userId: string): Promise<SupabaseClient> {
  const accounts = await openAccounts(folder);
  const { accessToken } = await accounts.startSession({ id: userId, email: `${userId}@example.com` });
  return createClient(service.address, accounts.publicKey, { accessToken: async () => accessToken });
}

/** One browser profile: what it has stored outlives its page, which can be killed and opened again. */
class Device {
  store!: CloudStore;
  isConnected = true;
  /**
   * Belongs to the device and not to a page, so it is still there when a killed page is opened
   * again.
   */
  private readonly kept = createMemoryCache();
  private readonly remote: RemoteTransport;
  private page = { isAlive: false };
  private copies = 0;

  constructor(
    readonly name: string,
    readonly userId: string,
    readonly client: SupabaseClient,
    readonly random: () => number,
  ) {
    this.remote = createCloudTransport(
      async () => client,
      async () => null,
    );
  }

  open() {
    const page = { isAlive: true };
    // A new object for each page, not a flag set back to true: writes begun by the old page still
    // hold the old object and keep failing.
    this.page = page;
    this.store = createCloudSync({
      userId: async () => this.userId,
      makeCache: () => this.cacheOf(page),
      transport: this.unsteadyTransport(),
      // A short delay, so that retries fit into the time of a test.
      backoffMs: () => 10,
    });
    this.store.onConflict("deck", {
      // The counter belongs to the device and runs on when the page is reopened, and the name
      // tells the devices apart, so ids such as copy-phone-1 don't repeat.
      fork: ({ data }) => ({ id: `copy-${this.name}-${++this.copies}`, data }),
    });
    void this.store.ready();
  }

  kill() {
    // The flag falls first, so a write still waiting, or one that dispose might start, is refused.
    this.page.isAlive = false;
    this.store.dispose();
  }

  /** A dead page stores nothing more, not even what it had begun to. */
  private cacheOf(page: { isAlive: boolean }): LocalCache {
    const unlessDead = async (work: () => Promise<void>) => {
      // The pause of up to 3 ms leaves a gap in which the page can be killed after a write has
      // begun. The check must therefore come after it.
      await wait(this.random() * 3);
      if (!page.isAlive) throw new Error("the page is gone");
      await work();
    };
    let writing = Promise.resolve();
    const inOrder = (work: () => Promise<void>) => {
      const done = writing.then(() => unlessDead(work));
      // The queue swallows the error so that later writes still get their turn, while the caller
      // sees it through the returned promise.
      writing = done.catch(() => undefined);
      return done;
    };
    return {
      ...this.kept,
      putDoc: (doc) => inOrder(() => this.kept.putDoc(doc)),
      putServerDoc: (doc) => inOrder(() => this.kept.putServerDoc(doc)),
      changeMeta: (name, change) => inOrder(() => this.kept.changeMeta(name, change)),
    };
  }

  /** Calls fail before they reach the server, or their answer gets lost on the way back. */
  private unsteadyTransport(): RemoteTransport {
    // An error before the call means that the server saw nothing. An error after it means that the
    // server did the work and the device doesn't know, so the sync has to cope with repeating a
    // change that was already made.
    const unsteady = async <T>(call: () => Promise<T>): Promise<T> => {
      if (!this.isConnected) throw new SyncError("network");
      const answer = await call();
      if (!this.isConnected || this.random() < 0.05) throw new SyncError("network");
      return answer;
    };
    return {
      ...this.remote,
      put: (...parameters) => unsteady(() => this.remote.put(...parameters)),
      pull: (cursor) => unsteady(() => this.remote.pull(cursor)),
      // Rows that arrive while the device is disconnected are dropped and not kept for later, so
      // it has to catch up by pulling.
      subscribe: (onRow, onSubscribed) =>
        this.remote.subscribe((row) => this.isConnected && onRow(row), onSubscribed),
    };
  }

  /**
   * Sorted by id, because the test compares the decks as JSON text, where the order of the keys
   * counts.
   */
  decks() {
    return Object.fromEntries(
      this.store
        .list("deck")
        .map(({ id, data }) => [id, data as Edits] as const)
        .sort(([a], [b]) => (a < b ? -1 : 1)),
    );
  }
}

/**
 * Seed 1 tries the same choices in every run, the other one new ones. The title names the seed,
 * but the timers are real, so repeating a seed doesn't guarantee the same interleaving.
 */
const SEEDS = [1, Math.floor(Math.random() * 1e9)];

test.each(SEEDS)(
  "two devices that fail in every way end with the same decks and every edit (seed %i)",
  async (seed) => {
    const random = seededRandom(seed);
    // The user's name contains the seed, so the second run doesn't meet the decks of the first on
    // the shared service.
    const client = () => signedInClient(`user-${seed}`);
    const devices = [
      new Device("phone", `user-${seed}`, await client(), random),
      new Device("desk", `user-${seed}`, await client(), random),
    ];
    for (const device of devices) device.open();

    const edits = new Set<number>();
    const saving: Promise<void>[] = [];
    let count = 0;
    for (let step = 0; step < 250; step++) {
      const device = devices[Math.floor(random() * 2)]!;
      // Of the steps, about 70 % edit, 4 % delete, 10 % switch the connection, 5 % kill and reopen
      // the page, and 11 % wait.
      const chance = random();
      if (chance < 0.7) {
        const id = `deck-${Math.floor(random() * 3)}`;
        const edit = ++count;
        const before = (device.store.get("deck", id)?.data ?? []) as Edits;
        // Not awaited, so later steps can disconnect or kill the device in the middle of a save.
        const saved = device.store.put("deck", id, [...before, edit]);
        // An edit has to survive only if its save was confirmed. One that was lost with a killed
        // page isn't recorded, and its number isn't used again.
        saving.push(saved.then((isKept) => void (isKept && edits.add(edit))));
      } else if (chance < 0.74) {
        const [id, deleted] = Object.entries(device.decks())[0] ?? [];
        // Whoever deletes a deck means the edits that they see in it.
        if (id) device.store.remove("deck", id);
        // A save still under way could otherwise record its edit after the loop below has
        // forgotten it, and the test would then miss an edit that was deleted on purpose.
        await Promise.all(saving);
        for (const edit of deleted ?? []) edits.delete(edit);
      } else if (chance < 0.84) device.isConnected = !device.isConnected;
      else if (chance < 0.89) {
        device.kill();
        device.open();
        await device.store.ready();
      } else await wait(random() * 15);
    }

    for (const device of devices) device.isConnected = true;
    await Promise.all(saving);
    await expect
      .poll(
        async () => {
          // What the second device sends may reach the first only in the next round, so the poll
          // repeats this until nothing is pending and both agree.
          for (const { store } of devices) {
            await store.pull();
            await store.flush();
          }
          const isSettled = devices.every(
            ({ store }) => store.status() === "active" && store.pending() === 0,
          );
          return isSettled && JSON.stringify(devices[0]!.decks()) === JSON.stringify(devices[1]!.decks());
        },
        { interval: 20 },
      )
      .toBe(true);

    // Searches all decks, copies included. One device is enough, as both were just found equal.
    const found = new Set(Object.values(devices[0]!.decks()).flat());
    expect([...edits].filter((edit) => !found.has(edit))).toEqual([]);
    for (const { store, client } of devices) {
      store.dispose();
      await client.removeAllChannels();
    }
  },
);

/**
 * The same seed gives the same sequence. The state is kept to 32 bits by "| 0", and ">>> 0" makes
 * the mixed value unsigned, so the result is at least 0 and below 1. That is why
 * Math.floor(random() * 2) is a valid index into the two devices.
 */
function seededRandom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}
