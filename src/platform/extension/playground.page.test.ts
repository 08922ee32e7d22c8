/*
 * Follows messages from `sendToExtensionWorker` through the bridge to the service handlers or the
 * page's listeners, and checks the storage areas of the stub. The network is a mock whose answers
 * each test sets. Before each test the stub is built anew with the bridge on top, after the
 * globals it reads have been set.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { adoptSession } from "../session/session";
import { installChromeStub } from "./chromeStub";
import { type ExtensionMessage, sendToExtensionWorker } from "./extensionRuntime";
import { HostMessageBridge } from "./hostBridge";

const fetched = vi.fn<(address: string, request?: RequestInit) => Promise<Response>>();
const send = (message: ExtensionMessage) => sendToExtensionWorker(message, { timeoutMessage: "too late" });

beforeEach(() => {
  localStorage.clear();
  fetched.mockReset();
  vi.stubGlobal("fetch", fetched);
  vi.stubGlobal("plovintaService", { siteOrigin: "https://site.example", apiBase: "https://api.example/" });
  vi.stubGlobal("__pvPersistChromeStorage", false);
  // Without this the stub of the previous test would stay, because installation stops at an object
  // that carries its mark.
  globalThis.chrome = undefined;
  installChromeStub();
  HostMessageBridge();
  // The second call finds the runtime already bridged and returns early.
  HostMessageBridge();
});

const signIn = () => adoptSession({ accessToken: "t", email: "a@example.com" });
/**
 * The body stays undefined when none is given, because a Response with status 204 may not have
 * one.
 */
const json = (status: number, body?: object) => new Response(body && JSON.stringify(body), { status });

// Each row holds a name, the message, the network's answers in order and the expected reply. The
// number of answers is also the number of requests expected, so an empty list means that the
// window replies without any request.
test.each<[string, ExtensionMessage, Response[], object]>([
  [
    "templates",
    { type: "QD_TEMPLATES_FETCH", path: "/api/templates?tab=mine" },
    [json(200, { templates: [] })],
    { ok: true, status: 200, data: { templates: [] } },
  ],
  [
    "an empty answer",
    { type: "QD_TEMPLATES_FETCH", path: "/api/templates/7", method: "DELETE" },
    [json(204)],
    { ok: true, status: 204 },
  ],
  [
    "a path that climbs out",
    { type: "QD_TEMPLATES_FETCH", path: "/api/templates/%2e%2e/account" },
    [],
    { ok: false, status: 400, error: "Templates request failed (400)." },
  ],
  [
    "a path to another host",
    { type: "QD_TEMPLATES_FETCH", path: ".evil.example/api/templates" },
    [],
    { ok: false, status: 400, error: "Templates request failed (400)." },
  ],
  [
    "colours refused twice",
    { type: "QD_SYNC_THEME_COLORS", themeColors: {} },
    [json(401), json(401)],
    { ok: false, error: "Theme sync failed (401)." },
  ],
  [
    "a referral error",
    { type: "QD_REFERRAL_SUMMARY" },
    [json(403, { error: " Not for guests. " })],
    { ok: false, error: "Not for guests." },
  ],
  ["the account", { type: "QD_GET_ACCOUNT_EMAIL" }, [], { ok: true, email: "a@example.com", name: null }],
])("the window answers %s itself", async (_case, message, answers, expected) => {
  signIn();
  for (const answer of answers) fetched.mockResolvedValueOnce(answer);
  // `toEqual` ignores undefined fields, so the reply to the 204 answer matches although it has a
  // `data` field.
  expect(await send(message)).toEqual(expected);
  expect(fetched).toHaveBeenCalledTimes(answers.length);
  for (const [address, request] of fetched.mock.calls) {
    expect(address).toMatch(/^https:\/\/api\.example\/api\//);
    expect(request?.headers).toMatchObject({ Authorization: "Bearer t" });
  }
});

test("signed out, templates are asked for without a token and the rest isn't sent", async () => {
  // A rejected fetch stands for a network that can't be reached, which the templates report as
  // status 0.
  fetched.mockRejectedValue(new TypeError("offline"));
  const templates = await send({ type: "QD_TEMPLATES_FETCH", path: "/api/templates" });
  expect(templates).toEqual({ ok: false, status: 0, error: "Unable to reach the template server." });
  // Empty headers show that there is neither a token nor a content type, the latter because the
  // message has no body.
  expect(fetched.mock.calls[0]?.[1]?.headers).toEqual({});
  expect(await send({ type: "QD_REFERRAL_SUMMARY" })).toEqual({ ok: false, error: "Not signed in" });
  // The count is still one, so the referral message ended before any fetch.
  expect(fetched).toHaveBeenCalledTimes(1);
});

test("other messages reach the page's listeners after their sender got no reply", async () => {
  const order: unknown[] = [];
  const warned = vi.spyOn(console, "warn").mockImplementation(() => undefined);
  // The broken listener is added first, so the next one is heard only if the round goes on after
  // an error.
  chrome?.runtime.onMessage.addListener(() => {
    throw new Error("broken listener");
  });
  const heard = new Promise<void>((resolve) => {
    chrome?.runtime.onMessage.addListener((message) => {
      order.push(message.type);
      resolve();
    });
  });
  // The empty reply is noted before the type that the listener adds in a later task; the expected
  // order below rests on this.
  order.push(await send({ type: "QD_TRACK" }));
  await heard;
  expect(order).toEqual([undefined, "QD_TRACK"]);
  expect(warned).toHaveBeenCalledOnce();
});

test("a request that nobody answers ends with its own message", async () => {
  const runtime = globalThis.chrome!.runtime;
  // Neither calls back nor settles, so only the timer of 20 ms can end the request.
  runtime.sendMessage = () => new Promise(() => undefined);
  const sent = sendToExtensionWorker({ type: "QD_X" }, { timeoutMs: 20, timeoutMessage: "too late" });
  await expect(sent).rejects.toThrow("too late");
});

test("storage areas share one memory, unless they are kept, with changes told", async () => {
  await chrome?.storage.local.set({ a: 1 });
  // The value was set in `local` and is found in `sync`; `b` was not stored and takes its default.
  expect(await chrome?.storage.sync.get({ a: 0, b: 2 })).toEqual({ a: 1, b: 2 });

  // Acts like loading the page again: the new stub has only what localStorage holds. The value set
  // above was in memory alone, so `a` counts as new in the first change below.
  const reopen = () => {
    vi.stubGlobal("__pvPersistChromeStorage", true);
    globalThis.chrome = undefined;
    installChromeStub();
  };
  reopen();
  const changes: unknown[] = [];
  chrome?.storage.onChanged.addListener((...change) => changes.push(change));
  await chrome?.storage.local.set({ a: 1 });
  await chrome?.storage.local.set({ a: 1, b: [2] });
  await chrome?.storage.local.remove("a");
  await Promise.resolve();
  // The second write repeats a = 1, so only `b` is reported for it.
  expect(changes).toEqual([
    [{ a: { newValue: 1 } }, "local"],
    [{ b: { newValue: [2] } }, "local"],
    [{ a: { oldValue: 1 } }, "local"],
  ]);
  reopen();
  // Each kept area has its own key in localStorage, so `sync` is empty while `local` still holds
  // `b`.
  expect([await chrome?.storage.local.get(), await chrome?.storage.sync.get()]).toEqual([{ b: [2] }, {}]);
});
