/*
 * Runs `cloudCollection` on devices that share one `CloudServer`, to check how often picture blobs
 * are stored and fetched. Records go out from `here` with `put` and `flush`, which must finish
 * before `there` can read them.
 */
import { expect, test, vi } from "vitest";
import { fieldsOf } from "../../base/fieldsOf";
import { CloudServer } from "../../testing/cloudServer";
import { cloudCollection } from "./cloudMirror";

/**
 * The encoded part has 4 × 1000 = 4000 characters, above `LONGEST_INLINE_TEXT` (2000), so the
 * picture becomes a blob reference.
 */
const LOGO = `data:image/png;base64,${"QUJD".repeat(1000)}`;
const RECORDS = Array.from({ length: 9 }, (_, i) => ({ id: `slide-${i}`, src: LOGO }));

async function collectionOn(server: CloudServer) {
  const cloud = server.device();
  await cloud.ready();
  const parse = (data: unknown) => ({ id: String(fieldsOf(data).id), src: String(fieldsOf(data).src) });
  return { cloud, slides: cloudCollection("library_slide", cloud, parse) };
}

test("a picture that many records share is stored once, and fetched once on another device", async () => {
  const server = new CloudServer();
  const here = await collectionOn(server);
  const putBlob = vi.spyOn(here.cloud, "putBlob");
  await here.slides.put(RECORDS);
  await here.cloud.flush();
  const there = await collectionOn(server);
  const getBlob = vi.spyOn(there.cloud, "getBlob");

  expect([await here.slides.all(), await there.slides.all()]).toEqual([RECORDS, RECORDS]);
  expect([putBlob.mock.calls.length, getBlob.mock.calls.length]).toEqual([1, 1]);
});

test("a picture that couldn't be had is asked for again with the next record", async () => {
  const server = new CloudServer();
  const here = await collectionOn(server);
  await here.slides.put(RECORDS.slice(0, 1));
  await here.cloud.flush();
  const there = await collectionOn(server);
  // One null answer makes `BlobPictures` forget the hash again, so the second record, with the
  // same picture, causes a new `getBlob` instead of reusing the failed one.
  vi.spyOn(there.cloud, "getBlob").mockResolvedValueOnce(null);
  await there.slides.all();
  await here.slides.put(RECORDS.slice(1, 2));
  await here.cloud.flush();
  await there.cloud.pull();

  expect((await there.slides.all()).at(-1)).toEqual(RECORDS[1]);
});
