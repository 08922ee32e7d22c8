/*
 * Mounts the chat in a real browser over a scripted connection and uses it as a person would, by
 * typing, pressing and dropping. A test emits the events of a run itself, then compares the log,
 * composer, stored chats and requests with what it expects. A run begun with `ask` stays open
 * until such an event ends it, unless the test passes the answer along. Mounting again over the
 * same `stored` value shows what survives a reload. Order matters throughout, as many steps check
 * what happens while a run or a load is still under way.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { mountChat, settle } from "../../testing/mountChat";
import { providerRow } from "../../testing/scriptedConnection";
import { activeSession, newChatSession, parseChatSessions, recordMessages } from "./chatSessions";

/**
 * `image` is what a request must carry, `thumb` what the message in the log shows.
 */
const ATTACHMENT = {
  image: { mimeType: "image/png", data: "AAAA" },
  thumb: "data:image/jpeg;base64,AAAA",
} as const;
/**
 * The first one is selected at the start, so a request carries the scope "slide" until the test
 * presses another.
 */
const SCOPES = [
  { id: "slide", label: "Slide" },
  { id: "deck", label: "Whole deck" },
];

/**
 * Gives a promise that stays open until the test calls `release`. The executor runs at once, so
 * `release` is already the real resolver when the object is returned.
 */
function held() {
  let release = () => {};
  const promise = new Promise<void>((resolve) => {
    release = resolve;
  });
  return { promise, release };
}

test("a typed message streams its answer, continues its thread and is found again", async () => {
  const options = { scopes: SCOPES, getContext: async () => ({ deckTitle: "Q3" }) };
  const { connection, input, log, button, stored, ask } = await mountChat(options);
  // These events come before the start has answered with the run's id. Those of the run "other"
  // must be dropped, those of the panel's own run kept until the id is known.
  connection.beforeStart = () => {
    connection.emit({ type: "run.text", text: "Someone else's" }, "other");
    connection.emit({ type: "run.tool", callId: "a", name: "mcp__plovinta__add_chart", args: {} });
  };
  // Shift+Enter breaks the line and Enter alone sends, hence the prompt "Chart\nit".
  await userEvent.type(input, "Chart{Shift>}{Enter}{/Shift}it{Enter}");
  expect(connection.requests).toEqual([
    { provider: "claude", mode: "chat", prompt: "Chart\nit", context: { deckTitle: "Q3", scope: "slide" } },
  ]);
  expect([log(), input.value, button("Send")]).toEqual([["Chart\nit", "Adding chart run"], "", undefined]);

  // The bare tool name must give the same label as the prefixed one above.
  connection.emit({ type: "run.tool", callId: "b", name: "add_chart", args: {} });
  // This call must leave no row: the log below has three entries, the message and two charts.
  connection.emit({ type: "run.tool", callId: "c", name: "ToolSearch", args: {} });
  // The results come in the opposite order of the calls, so they have to be matched by `callId`.
  connection.emit({ type: "run.tool_result", callId: "b", ok: false, summary: "No table" });
  connection.emit({ type: "run.tool_result", callId: "a", ok: true, summary: "" });
  connection.emit({ type: "run.text", text: "Added 😀😀 **it**." });
  // Text isn't drawn in the same moment as it arrives, so the log still has no answer here and the
  // next line has to poll.
  expect(log()).toHaveLength(3);
  await expect.poll(() => log().slice(3)).toEqual(["Added 😀😀 it.", "Working"]);
  // The answer was streamed already, so the text of `run.done` must not be added. The footer comes
  // from the other two fields: 0.05 and 2000 ms give "$0.05 · 2s".
  connection.emit({ type: "run.done", text: "Not shown twice", durationMs: 2000, costUsd: 0.05 });
  const shown = ["Chart\nit", "Adding chart ok", "Adding chart err", "Added 😀😀 it.", "$0.05 · 2s"];
  expect(log()).toEqual(shown);

  // The second panel knows only the stored value. The line break of the message has become a space
  // in its title.
  const again = await mountChat(options, undefined, stored);
  expect([again.log(), again.texts(".pv-chat-title")]).toEqual([shown, ["Chart it"]]);
  // `ask` belongs to the first panel, whose active chat has kept the thread id of its first run.
  await ask("More");
  expect(connection.requests[1].threadId).toBe("thread-1");
});

test("a half-typed message stays with its deck, also during a run", async () => {
  const drafts = new Map<string, string>();
  let deck = "a";
  const { panel, input, ask } = await mountChat({
    documentId: () => deck,
    unsent: (id) => ({ read: () => drafts.get(id) ?? "", write: (text) => drafts.set(id, text) }),
  });
  // The panel isn't told of the new id; it asks `documentId` for it on each `refresh`.
  const open = (id: string) => {
    deck = id;
    panel.refresh();
    return input.value;
  };
  // This run is never ended, so the log stays with deck "a" while the composer goes from deck to
  // deck.
  await ask("Add a chart");
  await userEvent.type(input, "Now in");
  expect([open("b"), open("a"), open("c")]).toEqual(["", "Now in", ""]);
  // Deck "c" is open now, so the draft has to be stored under it and leave that of "a" alone.
  panel.setDraft("From Home");
  expect([open("a"), open("c")]).toEqual(["Now in", "From Home"]);
});

test("Escape stops a run even without a Stop button; its open call fails and late text is ignored", async () => {
  const onRunEnd = vi.fn();
  const { panel, connection, input, log, button } = await mountChat({ stopModes: ["chat"], onRunEnd });
  // The mode "build" isn't among `stopModes`, so its run has no Stop button. The third argument is
  // shown in the log in place of the prompt.
  const outcome = panel.send("Long prompt", "build", "Build the outline");
  // The first message is still waiting for the sessions to load, which must count as busy already.
  expect(await panel.send("At the same moment")).toEqual({ status: "unsent" });
  await settle();
  connection.emit({ type: "run.tool", callId: "a", name: "get_deck", args: {} });
  expect(button("Stop")).toBeUndefined();
  await userEvent.type(input, "{Escape}");
  connection.emit({ type: "run.text", text: "Late" });
  expect([await outcome, connection.cancelled]).toEqual([{ status: "stopped" }, ["run-1"]]);
  expect(log()).toEqual(["Build the outline", "Reading deck err", "Stopped"]);
  // The host gets the prompt that was sent, not the text shown for it.
  expect(onRunEnd.mock.calls).toEqual([["build", "Long prompt", { status: "stopped" }]]);
});

test("a run stopped before its id is known is cancelled when the id comes, and leaves the next one alone", async () => {
  const { panel, connection, log, ask } = await mountChat();
  const start = held();
  // Only the first start is held; for later runs the expression is false and they go on at once.
  connection.beforeStart = (_request, runId) => runId === "run-1" && start.promise;
  await ask("First");
  // Beginning a new chat stops the first run, but without an id there is nothing to cancel yet.
  panel.newChat();
  await ask("Second");
  // Now the id comes, and "run-1" must be cancelled although the panel already shows the second
  // run.
  start.release();
  await settle();
  connection.emit({ type: "run.done", text: "Answer", durationMs: 1 });
  await ask("Third");
  // The third message continues the thread of the second, which shows that the late id of the
  // first run didn't get into this chat.
  expect([connection.cancelled, connection.requests[2].threadId]).toEqual([["run-1"], "thread-2"]);
  expect(log()).toEqual(["Second", "Answer", "1s", "Third", "Working"]);
});

test("a start that fails and a connection that drops each say so, and keep what is being typed", async () => {
  const { connection, input, log, ask } = await mountChat();
  connection.beforeStart = () => Promise.reject(new Error("spawn claude ENOENT"));
  // The raw error of the failed start must be turned into a sentence for the user.
  expect(await (await ask("One")).outcome).toEqual({
    status: "failed",
    error: "The agent CLI is not installed.",
  });
  connection.beforeStart = undefined;
  await ask("Two");
  input.value = "Half typed";
  connection.emit({ type: "run.text", text: "Half an answer" });
  // Going offline ends the run at once; being ready again afterwards must not revive it.
  connection.setState("offline");
  connection.setState("ready");
  expect(log().slice(1)).toEqual([
    "The agent CLI is not installed.",
    "Two",
    "Half an answer",
    "The connection dropped before the answer finished. Try again.",
  ]);
  // The dropped run is still cancelled. It is "run-2" because the start that failed has used up
  // the first id.
  expect([input.value, connection.cancelled]).toEqual(["Half typed", ["run-2"]]);
});

test.each([
  ["usage_limit", "Limit reached.", "Switch to Codex", "codex"],
  ["auth", "Please run /login", "Retry", "claude"],
] as const)(
  "after %s, the card's button puts prompt and images back",
  async (code, message, action, nextProvider) => {
    // The second row is ready as well, yet the usage limit card must pass over `mock` and offer
    // the third.
    const providers = [providerRow("claude"), providerRow("mock"), providerRow("codex")];
    const { panel, connection, input, press } = await mountChat({}, providers);
    // `send` bypasses the composer, so the text found in the input later can only have come from
    // the card.
    const outcome = panel.send("Like this", "chat", undefined, [ATTACHMENT]);
    await settle();
    connection.emit({ type: "run.error", code, message });
    expect(await outcome).toMatchObject({ status: "failed", code });
    await press(action);
    expect(input.value).toBe("Like this");
    await press("Send");
    // After a usage limit the request goes to the other provider, after a sign-in error to the
    // same one.
    expect(connection.requests[1]).toMatchObject({
      provider: nextProvider,
      prompt: "Like this",
      images: [ATTACHMENT.image],
    });
  },
);

test("an error still looks like one when its chat is read again", async () => {
  const { panel, connection, stored } = await mountChat();
  const outcome = panel.send("Hello?");
  await settle();
  connection.emit({ type: "run.error", message: "Out of memory" });
  await outcome;
  // The first panel is closed, so the second has to recognise the error from the stored message
  // alone.
  panel.dispose();
  const { texts } = await mountChat({}, undefined, stored);
  expect(texts(".pv-chat-error")).toEqual(["Out of memory"]);
});

test("a run without an answer offers Retry, which sends the message again in its place", async () => {
  const { connection, log, ask, press } = await mountChat();
  // An empty answer ends the run without any text to show.
  await ask("Hello?", "");
  // The text of the button directly follows that of the card, as the strings are joined without a
  // space.
  expect(log()).toEqual(["Hello?", "No answer came back.Retry"]);
  await press("Retry");
  // The old message is taken out before it is sent again, so two requests leave just one "Hello?"
  // in the log.
  expect([log(), connection.requests.length]).toEqual([["Hello?", "Working"], 2]);
});

test("a step without an answer is left to its host, also when the chat is read again", async () => {
  const { panel, connection, log, stored } = await mountChat();
  // A display text marks the message as a step, and the card then has no Retry.
  const outcome = panel.send("Plan the deck, slide by slide", "build", "Build the outline");
  await settle();
  connection.emit({ type: "run.done", text: "", durationMs: 1 });
  await outcome;
  expect(log()).toEqual(["Build the outline", "No answer came back."]);
  panel.dispose();
  // The mark must be stored too, or the button would appear after a reload.
  const again = await mountChat({}, undefined, stored);
  expect(again.log()).toEqual(["Build the outline", "No answer came back."]);
});

test("dropped images stay with the chat, four at most, and can go without words", async () => {
  const { panel, connection, host, visible, texts, button, press } = await mountChat({}, [
    providerRow("plovinta"),
    providerRow("claude"),
  ]);
  const canvas = new OffscreenCanvas(8, 8);
  // Some browsers refuse to make a blob of a canvas that never had a context.
  canvas.getContext("2d");
  const png = await canvas.convertToBlob();
  const dataTransfer = new DataTransfer();
  // One more than fit: the fifth must be left out, and the attach button is disabled at four.
  for (let n = 0; n < 5; n++) dataTransfer.items.add(new File([png], "a.png", { type: "image/png" }));
  const outside = vi.fn();
  // The panel has to keep the drop to itself, or a page around it would take the files as well.
  host.addEventListener("drop", outside);
  panel.el.dispatchEvent(new DragEvent("drop", { dataTransfer, bubbles: true, cancelable: true }));
  await expect.poll(() => button("Attach image")).toBeDisabled();
  await press("Remove image");
  await press("Send");
  // The refused message isn't sent and its three images stay attached, so they can go to another
  // provider below.
  expect(texts(".pv-chat-error")).toEqual([
    "Plovinta AI reads text only. Choose another model to send images.",
  ]);
  expect([visible(".pv-chat-attach img").length, outside.mock.calls]).toEqual([3, []]);

  await press("Provider: Plovinta AI");
  await press("Claude Code");
  await press("Send");
  // Without words, a standard sentence serves as the prompt and "Image" as the title.
  expect(connection.requests).toMatchObject([{ prompt: "See the attached image.", images: [{}, {}, {}] }]);
  expect([texts(".pv-chat-title"), visible(".pv-chat-thumbs img").length]).toEqual([["Image"], 3]);
});

test("a draft goes out when an agent is ready, unless the user has changed it", async () => {
  const { panel, connection, input } = await mountChat();
  // The changed draft comes first, because both rounds count the requests of the same connection:
  // none after the first round, one after the second.
  for (const isChanged of [true, false]) {
    connection.setState("offline");
    panel.setDraft("A revenue chart", true);
    // The draft is given up for good as soon as the composer holds something else.
    if (isChanged) input.value = "Something else";
    connection.setState("ready");
    await settle();
    expect(connection.requests).toHaveLength(isChanged ? 0 : 1);
  }
});

test("chats are renamed, switched and deleted from their menu", async () => {
  const { connection, log, ask, press, texts, visible, button } = await mountChat();
  await ask("First", "One");
  await press("New chat");
  // This run goes on through the renaming and deleting below, which must not stop it.
  await ask("Second");
  await press("Chats: Second");
  await press("Rename");
  await userEvent.keyboard("Kept{Enter}");
  await press("Rename");
  // Escape drops the new title and keeps the menu open.
  await userEvent.keyboard("Dropped{Escape}");
  expect(texts(".pv-chat-session-main")).toEqual(["Kept1 message · Just now", "First1 message · Just now"]);

  // The second row is the chat "First". One press only asks for confirmation, so both titles are
  // still there.
  visible('[aria-label="Delete"]')[1].click();
  expect(texts(".pv-chat-session-title")).toHaveLength(2);
  await press("Confirm delete");
  expect([texts(".pv-chat-session-title"), log()]).toEqual([["Kept"], ["Second", "Working"]]);
  // With the menu open, Escape closes it and returns the focus to its button, but doesn't stop the
  // run.
  await userEvent.keyboard("{Escape}");
  expect([document.activeElement, connection.cancelled]).toEqual([button("Chats: Kept"), []]);

  // Leaving the chat is what stops its run, and "Stopped" is found in it on the way back.
  await press("New chat");
  await press("Chats: New chat");
  await press("Kept1 message · Just now");
  expect([log(), connection.cancelled]).toEqual([["Second", "Stopped"], ["run-2"]]);
});

test("each document and scope keeps its own chats, however slowly they load", async () => {
  const stored = new Map<string, string>();
  const slow = held();
  let documentId = "a";
  const storage = {
    async get(key: string) {
      // Only the chats of document "b" are slow to load.
      if (key.includes(":b:")) await slow.promise;
      return { raw: stored.get(key) ?? null, legacy: null };
    },
    set: async (key: string, value: string) => void stored.set(key, value),
  };
  const { panel, log, ask, press } = await mountChat({
    storage,
    scopes: SCOPES,
    documentId: () => documentId,
  });
  await ask("About a", "A");
  documentId = "b";
  panel.refresh();
  // A new chat is begun in "b" before its stored ones have come. It must not be written, as it
  // could replace them.
  panel.newChat();
  documentId = "c";
  const sending = ask("About c", "C");
  // The chats of "b" arrive when "c" is already open, and must not take its place in the log.
  slow.release();
  await sending;
  expect(log()).toEqual(["About c", "C", "1s"]);
  await press("Whole deck");
  // The other scope has no chats, so only the empty state is left.
  expect(log()).toEqual(["Ask Plovinta"]);
  expect(
    [...stored].map(([key, value]) => [key.split(":sessions:")[1], value.match(/About \w/)?.[0]]),
  ).toEqual([
    ["studio:a:slide", "About a"],
    ["studio:c:slide", "About c"],
  ]);
});

test("another device's chats arrive, and what it adds to the open one stays with what is said here", async () => {
  const stored = new Map<string, string>();
  // Replaced by the panel's own callback once it subscribes; calling it plays the part of another
  // device.
  let deliver = (_key: string, _value: string) => {};
  const { connection, log, ask, press, texts } = await mountChat({
    storage: {
      get: () => Promise.resolve({ raw: null, legacy: null }),
      set: async (key, value) => void stored.set(key, value),
      subscribe(callback) {
        deliver = callback;
        return () => undefined;
      },
    },
  });
  /** Without words, only another chat is begun there. */
  const sayElsewhere = (text?: string) => {
    // Only one document and scope is in use, so the map has a single entry.
    const [[key, value]] = stored;
    const list = parseChatSessions(value, null);
    if (text) recordMessages(activeSession(list), [{ role: "user", text }]);
    const other = newChatSession(0);
    // The other device has its new chat open, but that must not switch the chat that is open here.
    deliver(key, JSON.stringify({ active: other.id, sessions: [other, ...list.sessions] }));
  };
  await ask("One", "Yes");
  await press("Chats: One");
  sayElsewhere("Two");
  expect(texts(".pv-chat-session-title")).toEqual(["One", "New chat"]);
  expect(log()).toEqual(["One", "Yes", "1s", "Two"]);
  await ask("Three");
  sayElsewhere("Four");
  // "Four" has arrived but isn't shown, since drawing the log again would take away what the run
  // has shown.
  expect(log()).toEqual(["One", "Yes", "1s", "Two", "Three", "Working"]);
  connection.emit({ type: "run.done", text: "Done", durationMs: 1000 });
  // "Four" stands before "Done", because an answer is recorded only when its run ends.
  const all = ["One", "Yes", "1s", "Two", "Three", "Four", "Done", "1s"];
  expect(log()).toEqual(all);
  expect(activeSession(parseChatSessions([...stored.values()][0], null)).messages).toMatchObject(
    all.map((text) => ({ text })),
  );
  await ask("Five", "");
  // The list is replaced by a parsed copy while the card is open. Retry must still know its
  // message, by content rather than as the same object.
  sayElsewhere();
  await press("Retry");
  expect(log()).toEqual([...all, "Five", "Working"]);
});

test("the log follows a long answer until the user scrolls up", async () => {
  const { connection, visible, ask } = await mountChat();
  const [log] = visible(".pv-chat-log");
  const stream = async () => {
    connection.emit({ type: "run.text", text: "Line\n\n".repeat(40) });
    // Text takes a while to be drawn, so the sizes are measured only once the working dots are
    // there.
    await expect.poll(() => visible(".pv-chat-dots"), { timeout: 5000 }).toHaveLength(1);
  };
  await ask("Go");
  await stream();
  // Scroll positions can be fractions of a pixel, so the distance to the end needn't be exactly 0.
  expect(log.scrollHeight - log.scrollTop - log.clientHeight).toBeLessThan(2);
  // That is far more than 80 px from the end, so the log must stop following.
  log.scrollTop = 100;
  await stream();
  expect(log.scrollTop).toBe(100);
});

test("an approval can be tried again, outlasts its time-out while it is carried out, and is declined otherwise", async () => {
  const { panel, log, press } = await mountChat();
  const work = held();
  // Silences the one warning that the failing first attempt gives.
  vi.spyOn(console, "warn").mockImplementationOnce(() => undefined);
  // The first press fails with "Busy"; later ones wait until `work` is released.
  const onAllow = vi.fn(() => work.promise.then(() => "applied")).mockRejectedValueOnce(new Error("Busy"));
  const request = { text: "Apply?", allow: "Apply", decline: "No", onAllow };
  const allowed = panel.requestApproval({ ...request, timeoutMs: 400 });
  await settle();
  await press("Apply");
  expect(log()).toEqual(["Apply? That didn't go through. Try again.ApplyNo"]);
  await press("Apply");
  // This second request is left to time out. It began later and waits longer, so once it is
  // declined the 400 ms of the first have passed too, while that one is still being carried out.
  expect(await panel.requestApproval({ ...request, timeoutMs: 450 })).toBe(false);
  work.release();
  const open = panel.requestApproval(request);
  expect(await allowed).toBe("applied");
  // The last request has no answer yet, and closing the panel must decline it rather than leave
  // its promise open.
  panel.dispose();
  expect(await open).toBe(false);
});

test("the floating panel minimises to its pill while its run goes on, and comes back", async () => {
  const { panel, connection, input, ask, press, visible } = await mountChat({ variant: "floating" });
  await ask("Go");
  // In this variant Escape minimises the panel and doesn't cancel the run.
  await userEvent.type(input, "{Escape}");
  await expect.poll(() => document.activeElement?.ariaLabel).toBe("Open Plovinta assistant");
  expect([panel.el.hidden, visible(".pv-chat-pill-busy").length, connection.cancelled]).toEqual([
    true,
    1,
    [],
  ]);
  await press("Open Plovinta assistant");
  expect([visible(".pv-chat-pill"), document.activeElement]).toEqual([[], input]);
});

test("a message whose run fails is back in the composer", async () => {
  const { connection, input, press } = await mountChat();
  input.value = "A long request";
  // Sent from the composer, which is emptied at once. Only this way is a failed message put back;
  // one passed to `send` is left to its caller.
  await press("Send");
  connection.emit({ type: "run.error", code: "not_installed", message: "spawn ENOENT" });
  await settle();
  expect(input.value).toBe("A long request");
});
