/*
 * Runs style stores against a simulated cloud server and the page's own localStorage. Each
 * storeFor call makes a new device and a new store, but the server and the local storage are
 * shared within a test. So what a store without a user leaves behind is what the next signed-in
 * store finds and moves.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { storedCollection } from "../../platform/cloud/localCollection";
import { CloudServer } from "../../testing/cloudServer";
import { newStyle } from "../style/newStyle";
import type { Style } from "../style/styleSchema";
import { createStyleStore, ensureActiveStyle } from "./styleStore";

const storedStyles = () => storedCollection<Style>("pvs:styles:v1");

const PICTURE = `data:image/png;base64,${btoa("p".repeat(3000))}`;
/**
 * Asterisks aren't base64, so this picture can't be decoded. Its style must reach the account all
 * the same.
 */
const DAMAGED_PICTURE = `data:image/png;base64,${"*".repeat(3000)}`;

let server: CloudServer;

const storeFor = (userId: string | null) => {
  const cloud = server.device(userId);
  return { cloud, store: createStyleStore({ local: storedStyles(), getCloud: async () => cloud }) };
};
const style = (name: string, fields: Partial<Style> = {}) =>
  newStyle({ id: name, name, updatedAt: "1", ...fields });
/**
 * Sorted, because the order in which local and cloud styles are listed isn't under test.
 */
const names = async (store: { all(): Promise<Style[]> }) =>
  (await store.all()).map(({ name }) => name).sort();

beforeEach(() => {
  localStorage.clear();
  server = new CloudServer();
  server.put("other", "x", {}); // an account that isn't new
});

test("local styles move to the cloud with their pictures and the choice of the active one", async () => {
  const local = storeFor(null).store;
  await local.put(style("Ours", { description: PICTURE }));
  await local.put(style("Changed here", { updatedAt: "3", description: DAMAGED_PICTURE }));
  local.setActive("Ours");

  // The cloud's version is dated 2 and the local one 3. Neither may be lost, so the local one
  // appears as a conflicted copy.
  server.put("style", "Changed here", style("Changed there", { id: "Changed here", updatedAt: "2" }));
  // A colleague's style has the same id as the local "Ours". The user's own must be the one that
  // is listed.
  server.put("style", "Ours", style("Theirs", { id: "Ours" }), { owner_id: "colleague" });
  server.put("style", "Team", style("Team"), { owner_id: "colleague" });
  const { cloud, store } = storeFor("me");
  expect(await names(store)).toEqual(["Changed here (conflicted copy)", "Changed there", "Ours", "Team"]);
  expect(store.peekActive()?.description).toBe(PICTURE);
  expect(JSON.stringify(cloud.get("style", "Ours")?.data)).toMatch(/"pv-blob:[0-9a-f]{64}"/);
  // The local copies go only after the move, which `all` doesn't wait for, hence the polling.
  await expect.poll(() => storedStyles().all()).toEqual([]);
  expect(localStorage.getItem("pvs:styles:active")).toBeNull();
});

test("changes from another device reach listeners with the styles already read", async () => {
  const { store } = storeFor("me");
  await store.all();
  const seen: unknown[] = [];
  // `peekActive` looks only among styles already read, so "New" shows up here only if the store
  // reads them again before it calls its listeners.
  store.subscribe(() => seen.push(store.peekActive()?.name));
  server.put("style", "New", style("New"));
  server.put("state", "activeStyle", { id: "New" });
  await expect.poll(() => seen.at(-1)).toBe("New");
});

test("a first style comes from the company profile, once for all who ask", async () => {
  localStorage.setItem("pvs:profile:v1", JSON.stringify({ name: "Acme" }));
  const { store } = storeFor(null);
  // The second call starts before the first has stored anything and must get the same promise.
  // Otherwise both could find no style and each store a "Default".
  const [one, other] = await Promise.all([ensureActiveStyle(store), ensureActiveStyle(store)]);
  expect(one).toBe(other);
  expect(one).toMatchObject({ name: "Default", company: { name: "Acme" } });
  expect([store.activeId(), (await store.all()).length]).toEqual([one.id, 1]);
});

test("styles stay here while it isn't known what the cloud has", async () => {
  const { cloud, store } = storeFor("me");
  vi.spyOn(cloud, "synced").mockReturnValue(false);
  await store.put(style("Ours"));
  expect((await storedStyles().all()).length).toBe(1);
});
