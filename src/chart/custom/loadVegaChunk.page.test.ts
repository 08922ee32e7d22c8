/*
 * Checks the address rule and the retry of the loader in one sequence: the refusals have to
 * precede the success, because a chunk that has loaded is kept and later addresses are no longer
 * read.
 */
import { expect, test } from "vitest";
import { loadCustomChartChunk } from "./loadVegaChunk";

test("the compiler comes from the page's own address alone, and a failed load is tried again", async () => {
  globalThis.__plovintaVegaChunkUrl = "https://example.com/vegaChunk.js";
  await expect(loadCustomChartChunk()).rejects.toThrow("own address");
  globalThis.__plovintaVegaChunkUrl = "data:text/javascript,export default {}";
  await expect(loadCustomChartChunk()).rejects.toThrow("own address");
  globalThis.__plovintaVegaChunkUrl = "/src/chart/custom/vegaChunk.ts";
  const chunk = await loadCustomChartChunk();
  expect(await loadCustomChartChunk()).toBe(chunk);
});
