/*
 * Mounts the chat on a scripted connection and checks when the user can chat and what is shown
 * when they can't. The tests change the connection's state or provider status, press buttons by
 * their label, and then read the visible words, the focus and the requests sent. They cover the
 * gate that replaces the conversation, the setup strip for a chosen provider that isn't ready, the
 * model menu, setup links and the host's lock.
 */
import { expect, test, vi } from "vitest";
import type { ConnectionState } from "../../agent/protocol";
import { mountChat, settle } from "../../testing/mountChat";
import { providerRow, statusOf } from "../../testing/scriptedConnection";
import type { ChatPanelOptions } from "./chatPanelTypes";

const GATE_WORDS =
  ".pv-chat-gate :is(.pv-chat-gate-title, .pv-chat-code, .pv-chat-setup-pill, code, a, .pv-chat-btn)";
const OUTSIDE = { setupAppUrl: "https://a.example/setup", installGuideUrl: "https://a.example/get" };

// When ready, `setupAppUrl` decides what the gate offers: with it, a single link to the app and
// Retry; without it, a setup card for each provider.
test.each<[ConnectionState, Partial<ChatPanelOptions>, string[]]>([
  ["searching", {}, []],
  ["pairing", {}, ["Approve this code in Plovinta", "4821"]],
  ["unpaired", OUTSIDE, ["Connect Claude Code or Codex", "Connect"]],
  [
    "offline",
    OUTSIDE,
    ["Plovinta Desktop not found", "Open Plovinta", "Connect", "Download Plovinta Desktop"],
  ],
  ["ready", OUTSIDE, ["Connect an agent", "Set up in Plovinta", "Retry"]],
  [
    "ready",
    {},
    [
      "Connect an agent",
      "Not installed",
      "get claude",
      "claude auth login",
      "Signed out",
      "codex login",
      "Retry",
    ],
  ],
])("without an agent, %s (%#) says what to do", async (state, options, words) => {
  const providers = [
    providerRow("claude", { installed: false, installCommand: "get claude" }),
    providerRow("codex", { loggedIn: false }),
  ];
  const { panel, connection, texts, input } = await mountChat(options, providers);
  // The state change below redraws the gate, so the code has to be in place first.
  connection.pairCode = "4821";
  connection.setState(state);
  expect([texts(GATE_WORDS), input.checkVisibility(), await panel.send("Hi")]).toEqual([
    words,
    false,
    { status: "unsent" },
  ]);
});

test("a saved provider stays chosen while signed out, and is checked again when the window gets the focus", async () => {
  const providers = [providerRow("claude"), providerRow("codex", { loggedIn: false })];
  const { panel, connection, input, texts, press, stored } = await mountChat({}, providers);
  await press("Provider: Claude Code");
  await press("CodexSigned out");
  // Claude is still ready, so the gate stays away and only the strip and the inert input hold the
  // user back.
  expect([stored.get("provider"), input.inert, panel.canSend()]).toEqual(["codex", true, false]);
  expect(texts(".pv-chat-setup :is(code, .pv-chat-btn)")).toEqual(["codex login", "Retry"]);

  // Counts from here, so that checks made while mounting don't matter.
  connection.forcedRefreshes = 0;
  // The second event falls into the check that the first one started, so only one forced refresh
  // is expected below.
  for (const _ of [1, 2]) dispatchEvent(new Event("focus"));
  expect(texts(".pv-chat-setup .pv-chat-btn")).toEqual(["Checking"]);
  connection.status = statusOf(providerRow("claude"), providerRow("codex"));
  await settle();
  expect([connection.forcedRefreshes, input.inert, texts(".pv-chat-setup")]).toEqual([1, false, []]);
});

test("the keyboard keeps its place through a check, and goes on in the input once an agent is found", async () => {
  const { connection, button, press, input } = await mountChat({}, [
    providerRow("claude", { loggedIn: false }),
  ]);
  // The first focus in a page is also its window's, which starts a check of its own.
  button("Retry")?.focus();
  await settle();
  // Looked up again, because each drawing of the gate makes a new Retry button.
  button("Retry")?.focus();
  await press("Retry");
  // Retry is disabled during the check, so the gate itself takes the focus and hands it to the new
  // button afterwards.
  expect(document.activeElement).toBe(button("Retry"));

  connection.status = statusOf(providerRow("claude"));
  await press("Retry");
  // With the gate and the strip both hidden, nothing there can take the focus back, so it goes to
  // the input.
  expect(document.activeElement).toBe(input);

  // This focus lies outside the gate and the strip, so their redrawing must leave it alone.
  button("Model: Default")?.focus();
  connection.setState("ready");
  await settle();
  expect(document.activeElement).toBe(button("Model: Default"));
});

test("the model menu groups its models, saves a pick and sends only a model that is still offered", async () => {
  const models = [
    { id: "", label: "Default" },
    { id: "c", label: "Large", group: "Claude" },
    { id: "needs-key:g", label: "Add your key", group: "Gateway", setupUrl: "https://keys.example" },
  ];
  // Keeps the setup address from opening a real window, and records it.
  const open = vi.spyOn(window, "open").mockReturnValue(null);
  const { connection, press, texts, visible, ask } = await mountChat(
    {},
    [providerRow("team", { models })],
    new Map([
      ["model:team", "gone"],
      ["provider", "codex"],
    ]),
  );
  // Neither the stored provider `codex` nor the stored model `gone` is offered, so this request
  // goes to `team` without a model.
  await ask("One", "Yes");
  await press("Model: Default");
  expect([texts(".pv-chat-menu-title"), visible(".pv-chat-menu-icon svg").length]).toEqual([
    ["Claude", "Gateway"],
    2,
  ]);
  await press("Add your key");
  // The button still reads "Default": the entry with a setup address opened its page and wasn't
  // taken as the model.
  await press("Model: Default");
  await press("Large");
  await ask("Two");
  expect(connection.requests.map(({ provider, model }) => [provider, model])).toEqual([
    ["team", undefined],
    ["team", "c"],
  ]);
  expect(open.mock.calls.map(([address]) => address)).toEqual(["https://keys.example"]);
});

// Only the web address may become a link; the script and file addresses must give none.
test.each([
  ["https://keys.example/", 1],
  ["javascript:alert(1)", 0],
  ["file:///etc/passwd", 0],
])("the setup address %s makes %i links", async (setupUrl, count) => {
  const { visible } = await mountChat({}, [
    providerRow("team", { installed: false, note: "Add your key", setupUrl }),
  ]);
  expect(visible("a")).toHaveLength(count);
});

test("a lock replaces the conversation and Connect, until its host lifts it", async () => {
  const onConnect = vi.fn();
  // `run` uses `chat` before its declaration, which works because it is called only by the press
  // on Allow further down.
  const lock = {
    text: "Allow access first.",
    actions: [{ label: "Allow", run: () => chat.panel.setLock(null) }],
  };
  const chat = await mountChat({ onConnect, lock });
  // Must return early under the lock, which the empty list of `onConnect` calls confirms.
  await chat.panel.connect();
  expect([chat.texts(".pv-chat-lock p"), chat.panel.canSend(), onConnect.mock.calls]).toEqual([
    [lock.text],
    false,
    [],
  ]);
  await chat.press("Allow");
  expect(chat.panel.canSend()).toBe(true);
  chat.panel.dispose();
  // Disposing must also end the subscription to the connection, or the connection would go on
  // calling a panel that is gone.
  expect(chat.connection.stateListeners.size).toBe(0);
});
