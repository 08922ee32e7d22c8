import { mkdtemp, readdir, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { type AnalyticsOptions, initAnalytics } from "./analytics";

let userFolder: string;
let status: number;
let batches: { events: { name: string; params: object }[] }[];

beforeEach(async () => {
  userFolder = await mkdtemp(join(tmpdir(), "plovinta-analytics-"));
  status = 204;
  batches = [];
  vi.stubGlobal("fetch", async (_address: string, { body }: { body: string }) => {
    batches.push(JSON.parse(body));
    return new Response(null, { status });
  });
});
afterEach(async () => {
  vi.unstubAllGlobals();
  await rm(userFolder, { recursive: true });
});

const launch = (options: Partial<AnalyticsOptions> = {}) =>
  initAnalytics({ isActive: true, userFolder, appVersion: "2.0.0", apiBaseUrl: async () => "", ...options });
const names = () => batches.map(({ events }) => events.map(({ name }) => name));

test("launches tell of the installation and of an update, under one id", async () => {
  for (const appVersion of ["2.0.0", "2.0.0", "2.1.0"]) await (await launch({ appVersion })).flushAnalytics();
  expect(names()).toEqual([
    ["desktop_installed", "desktop_launched"],
    ["desktop_launched"],
    ["desktop_updated", "desktop_launched"],
  ]);
  expect(batches[2]).toMatchObject({
    ...batches[0],
    app_version: "2.1.0",
    plan: "unknown",
    events: [{ params: { from: "2.0.0", host: "desktop" } }, {}],
  });
});

test("nothing leaves without consent: not what was queued, not a failed batch, not after a restart", async () => {
  const analytics = await launch();
  status = 503;
  const failing = analytics.flushAnalytics();
  await vi.waitFor(() => expect(batches).toHaveLength(1));
  analytics.track("queued");
  await Promise.all([failing, analytics.setAnalyticsEnabled(false)]);
  analytics.track("later");
  await analytics.flushAnalytics();
  await (await launch()).flushAnalytics();
  expect(batches).toHaveLength(1);
});

test("a failed batch goes again, within its bound", async () => {
  const analytics = await launch();
  status = 503;
  for (let i = 0; i < 130; i++) {
    analytics.track(`event ${i}`);
    await analytics.flushAnalytics();
    await new Promise(setImmediate);
  }
  status = 204;
  await analytics.flushAnalytics();
  expect(names().at(-1)).toEqual(Array.from({ length: 100 }, (_, i) => `event ${i + 30}`));
});

test("an inactive run stores and sends nothing, and can't be switched on", async () => {
  const analytics = await launch({ isActive: false });
  await analytics.setAnalyticsEnabled(true);
  analytics.track("event");
  await analytics.flushAnalytics();
  expect([analytics.isAnalyticsEnabled(), batches, await readdir(userFolder)]).toEqual([false, [], []]);
});
