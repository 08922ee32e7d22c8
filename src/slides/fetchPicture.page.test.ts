/*
 * Replaces window.fetch with a spy and checks for which addresses fetchPicture gets as far as
 * calling it; no request leaves the page.
 */
import { expect, test, vi } from "vitest";
import { fetchPicture } from "./fetchPicture";

test.each([
  ["https://example.com/logo.png", true],
  [`${location.origin}/logo.png`, true],
  ["http://127.0.0.1:47821/v1/status", false],
  ["http://2130706433:47821/", false],
  ["http://[::1]:47821/", false],
  ["http://localhost:47821/", false],
  ["http://relay.localhost.:47821/", false],
  ["http://192.168.0.1/", false],
  ["http://router/", false],
  ["file:///etc/hostname", false],
])("%s is fetched: %s", async (address, isFetched) => {
  const asked = vi.spyOn(window, "fetch").mockResolvedValue(new Response("picture"));
  // A refusal rejects before fetch is called, so only the spy's record decides.
  await fetchPicture(address).catch(() => undefined);
  expect(asked.mock.calls.length > 0).toBe(isFetched);
  asked.mockRestore();
});
