/*
 * Checks how a run's progress and result reach the style store: how often reports are written, and
 * what happens to an invalid result or a style that is deleted meanwhile.
 */
import { afterEach, expect, test, vi } from "vitest";
import { createStyleStore } from "../../deck/storage/styleStore";
import { newStyle } from "../../deck/style/newStyle";
import { memoryCollection } from "../../platform/cloud/localCollection";
import { runSaves } from "./runSaves";

async function storedStyle() {
  const store = createStyleStore({
    local: memoryCollection(),
    // Without a cloud, the store works on the memory collection.
    getCloud: () => Promise.reject(new Error("No cloud")),
  });
  const style = newStyle();
  await store.put(style);
  // This signal is never aborted, so the deletion below has to be noticed through the store
  // itself.
  return { store, style, saves: runSaves(store, style, new AbortController().signal) };
}

afterEach(() => vi.useRealTimers());

test("reports are stored at most once a second, and the result last", async () => {
  const { store, style, saves } = await storedStyle();
  const put = vi.spyOn(store, "put");
  vi.useFakeTimers();
  // Reports come at 0, 200, up to 2200 ms. Those at 0, 1000 and 2000 are stored; the one at 2200
  // is dropped, and finish ignores the interval.
  for (let ms = 0; ms < 2400; ms += 200) {
    saves.report({ ...style, updatedAt: String(ms) });
    await vi.advanceTimersByTimeAsync(200);
  }
  await saves.finish({ ...style, updatedAt: "end" });

  expect(put.mock.calls.map(([{ updatedAt }]) => updatedAt)).toEqual(["0", "1000", "2000", "end"]);
});

test("a result that the store couldn't read back leaves the old style there", async () => {
  const { store, style, saves } = await storedStyle();
  await expect(saves.finish({ ...style, theme: { ...style.theme, titleSize: 500 } })).rejects.toThrow(
    "Invalid style",
  );
  expect(await store.get(style.id)).toEqual(style);
});

test("a style that is deleted while it is being stored stays deleted", async () => {
  const { store, style, saves } = await storedStyle();
  const { put } = store;
  let removal: Promise<void> | undefined;
  // The removal starts after the update has read the style but before it writes, which is the
  // moment when a late put could bring the style back.
  vi.spyOn(store, "put").mockImplementation(async (learned) => {
    removal = store.remove(style.id);
    await store.all();
    await put(learned);
  });
  await saves.finish(style);
  await removal;

  expect([await saves.finish(style), await store.all()]).toEqual([undefined, []]);
});
