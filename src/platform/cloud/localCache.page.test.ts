/*
 * Runs the same steps against the database cache and the memory cache, which have to behave alike.
 */
import { expect, test } from "vitest";
import { createMemoryCache, openLocalCache } from "./localCache";
import type { CloudDoc } from "./syncTypes";

const doc: CloudDoc = {
  kind: "deck",
  id: "a",
  ownerId: null,
  data: { title: "Plan" },
  rev: 2,
  updatedAt: "2026-01-01",
  deletedAt: null,
  teamId: null,
  dirty: true,
};

test.each([
  ["the browser's database", () => openLocalCache(`test-${crypto.randomUUID()}`)],
  ["memory", createMemoryCache],
])("a cache in %s keeps local changes and newer documents when the server's arrive", async (_case, open) => {
  const cache = open();
  const shared = { ...doc, ownerId: "colleague", dirty: false };
  await cache.putDoc(doc);
  await cache.putServerDoc(shared);
  // Refused although rev 3 is newer than 2, because the stored document is dirty.
  await cache.putServerDoc({ ...doc, rev: 3, dirty: false, data: "theirs" });
  // Refused because the stored copy, though clean, has rev 2, above 1.
  await cache.putServerDoc({ ...shared, rev: 1, data: "older" });
  await cache.changeMeta("list", (value) => `${value}+1`);
  await cache.changeMeta("list", (value) => `${value}+2`);
  const { docs, meta } = await cache.loadAll();
  expect(docs).toHaveLength(2);
  expect(docs).toEqual(expect.arrayContaining([doc, shared]));
  // The first change receives undefined for the missing entry, the second the result of the first:
  // "undefined+1", then "undefined+1+2".
  expect(meta).toEqual({ list: "undefined+1+2" });

  await cache.putBlob("f00d", new Blob(["picture"], { type: "image/png" }));
  const blob = await cache.getBlob("f00d");
  expect([blob?.type, await blob?.text(), await cache.getBlob("beef")]).toEqual([
    "image/png",
    "picture",
    null,
  ]);
});
