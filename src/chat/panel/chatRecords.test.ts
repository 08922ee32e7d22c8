/*
 * Checks how stored chats are limited, deleted, joined and parsed, then the short texts drawn
 * around them. The session tests build plain records with small helpers, let the functions change
 * a list in place and read the same list again. Tables cover unusable storage and the edges of
 * titles, times, labels and errors. Where a result shows a time, the current time is passed in, so
 * the outcome doesn't depend on when the tests run.
 */
import { expect, test } from "vitest";
import { chatToolLabel } from "../../agent/tools/toolLabels";
import { mergeEdits } from "../../base/mergeEdits";
import {
  activeSession,
  type ChatMessage,
  type ChatSession,
  deleteSession,
  newSessionList,
  parseChatSessions,
  recordMessages,
  relativeTimeText,
  sessionTitle,
  startNewChat,
  trimSessions,
} from "./chatSessions";
import { rewordAgentError, runFooterText, usageLimitText } from "./chatTexts";

const asked = (text: string): ChatMessage => ({ role: "user", text });
/**
 * The number is both id and time, so a higher one is a newer session.
 */
const session = (n: number, messages = [asked("Hi")]): ChatSession => ({
  id: `s${n}`,
  title: "Hi",
  updatedAt: n,
  messages,
});
const range = (length: number) => [...Array(length).keys()];

test("of 21 sessions the oldest goes, but never the active one, and the rest keep their order", () => {
  // `s0` is the oldest but active, so the limit of 20 leaves room for the 19 newest others, 20
  // down to 2, and `s1` is dropped.
  const { sessions } = trimSessions({ active: "s0", sessions: range(21).map((n) => session(n)) });
  expect(sessions.map(({ updatedAt }) => updatedAt)).toEqual(range(21).filter((n) => n !== 1));
});

test("deleting falls back to the newest session, then to an empty one that a new chat uses again", () => {
  const list = { active: "s2", sessions: [session(1), session(2), session(3)] };
  deleteSession(list, "s2");
  expect(list.active).toBe("s3");
  for (const id of ["s1", "s3"]) deleteSession(list, id);
  expect(list.sessions).toEqual([startNewChat(list)]);
  expect(list.sessions[0]).toMatchObject({ id: list.active, title: "New chat", messages: [] });
});

test.each([null, "{", "[]", JSON.stringify({ sessions: [{ id: "a", title: "A", messages: [] }] })])(
  "the stored text %s gives way to the older list of messages",
  (raw) => {
    // None of the raw texts holds a valid session; the last one lacks `updatedAt`. The title is
    // taken from Q0 before the 60 messages are cut to the last 50, so the list itself starts at
    // Q10.
    const [{ title, messages }] = parseChatSessions(
      raw,
      JSON.stringify(range(60).map((n) => asked(`Q${n}`))),
    ).sessions;
    expect([title, messages.length, messages[0]]).toMatchObject(["Q0", 50, asked("Q10")]);
  },
);

test("what two devices add to a chat at the same time is joined", () => {
  const before = newSessionList();
  recordMessages(activeSession(before), [asked("One")]);
  const [mine, theirs] = ["Two", "Three"].map((text) => {
    // The clones share the session's id and that of "One". Messages recorded afterwards get ids of
    // their own, by which the merge can tell "Two" from "Three" and keep both.
    const list = structuredClone(before);
    recordMessages(activeSession(list), [asked(text)]);
    return list;
  });
  const { messages } = activeSession(mergeEdits(before, mine, theirs));
  expect(messages).toMatchObject([asked("One"), asked("Two"), asked("Three")]);
});

test("a stored list survives an unknown active id and messages that can't be drawn", () => {
  const damaged = { ...session(1), messages: [null, { role: "ai" }, asked("Hi")] };
  expect(parseChatSessions(JSON.stringify({ active: "gone", sessions: [7, damaged] }), null)).toEqual({
    active: "s1",
    sessions: [session(1)],
  });
});

// The cut after 39 characters leaves a trailing space in one title and half of an emoji in
// another; both must go. Plain objects inherit "constructor", so a simple property lookup would
// find a function instead of no label. 4012 contains 401 but isn't that status.
test.each([
  [sessionTitle("  two \n  words "), "two words"],
  [sessionTitle(`${"a".repeat(38)} longer`), `${"a".repeat(38)}…`],
  [sessionTitle(`${"a".repeat(38)}😀😀`), `${"a".repeat(38)}…`],
  [sessionTitle(" "), "New chat"],
  [relativeTimeText(0, 59_999), "Just now"],
  [relativeTimeText(0, 3_599_999), "59m ago"],
  [relativeTimeText(0, 3_600_000), "1h ago"],
  [relativeTimeText(0, 6.9 * 86_400_000), "6d ago"],
  [runFooterText(undefined, 10), "1s"],
  [runFooterText(0.004, 59_600), "<$0.01 · 1m 0s"],
  [runFooterText(0, 75_000), "$0.00 · 1m 15s"],
  [chatToolLabel("mcp__plovinta__add_chart"), "Adding chart"],
  [chatToolLabel("mcp__plugin_data_big_query__get_deck"), "Querying big query"],
  [chatToolLabel("constructor"), null],
  [rewordAgentError("HTTP 401"), "The agent is signed out. Sign in, then retry."],
  [rewordAgentError("Row 4012 failed"), "Row 4012 failed"],
  [rewordAgentError("spawn codex ENOENT"), "The agent CLI is not installed."],
])("%s", (text, expected) => expect(text).toBe(expected));

test("a usage limit's reset is said once, with its day when that isn't today", () => {
  const at = (day: number, hour: number) => new Date(2026, 2, day, hour, 5).getTime();
  // The dot in `11.05` matches any separator, as locales differ. The rest of the pattern admits no
  // further sentence, so the UTC time must have been replaced.
  expect(usageLimitText("Limit reached. Resets at 09:00 UTC.", at(2, 11), at(2, 8))).toMatch(
    /^Limit reached\. Resets at 11.05[^.]*\.$/,
  );
  expect(usageLimitText("Limit reached.", at(3, 11), at(2, 8))).toMatch(
    /^Limit reached\. Resets \S+ at 11.05/,
  );
});
