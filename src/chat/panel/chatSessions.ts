// The chats of one panel as plain records: their limits, titles and stored form.

import { fieldsOf, listOf } from "../../base/fieldsOf";
import { parseJson } from "../../base/parseJson";

export type UserMessage = {
  role: "user";
  text: string;
  /** Thumbnails, as data addresses. */
  images?: string[];
  /** The text stands for the prompt of a step that the host has started. */
  isStep?: true;
};
export type ToolMessage = { role: "tool"; label: string; ok: boolean };
/** "ai" is a piece of an answer or an error, "foot" a run's last line, "limit" a usage-limit notice. */
export type ChatMessage =
  UserMessage | ToolMessage | { role: "ai" | "foot" | "limit"; text: string; isError?: true };

export interface ChatSession {
  id: string;
  title: string;
  updatedAt: number;
  /** By their ids, the cloud joins what several devices have added at the same time. */
  messages: (ChatMessage & { id?: string })[];
  /** The agent's conversation that this chat continues. */
  threadId?: string;
  /** The user chose the title, so the first message doesn't. */
  renamed?: true;
}

export interface ChatSessionList {
  active: string;
  /** Never empty. */
  sessions: ChatSession[];
}

export const MAX_SESSIONS = 20;
export const NEW_CHAT_TITLE = "New chat";
const MAX_MESSAGES = 50;
const MAX_TITLE_LENGTH = 40;

/** For chats and their messages. */
function newChatId(): string {
  return Math.random().toString(36).slice(2, 10) + Date.now().toString(36).slice(-4);
}

export function newChatSession(now = Date.now()): ChatSession {
  return { id: newChatId(), title: NEW_CHAT_TITLE, updatedAt: now, messages: [] };
}

export function newSessionList(now = Date.now()): ChatSessionList {
  const session = newChatSession(now);
  return { active: session.id, sessions: [session] };
}

export function activeSession({ active, sessions }: ChatSessionList): ChatSession {
  return sessions.find(({ id }) => id === active) ?? sessions[0];
}

export function newestFirst(sessions: readonly ChatSession[]): ChatSession[] {
  return sessions.toSorted((a, b) => b.updatedAt - a.updatedAt);
}

/** Changes the list in place: keeps the last 50 messages of the active session and the 19 newest others. */
export function trimSessions(list: ChatSessionList): ChatSessionList {
  const active = activeSession(list);
  const others = newestFirst(list.sessions.filter((session) => session !== active));
  const dropped = new Set(others.slice(MAX_SESSIONS - 1));
  list.sessions = list.sessions.filter((session) => !dropped.has(session));
  for (const session of list.sessions) session.messages = session.messages.slice(-MAX_MESSAGES);
  return list;
}

/** Returns the session that is active now; an empty one is used again. */
export function startNewChat(list: ChatSessionList, now = Date.now()): ChatSession {
  if (activeSession(list).messages.length > 0) {
    list.sessions.unshift(newChatSession(now));
    list.active = list.sessions[0].id;
    trimSessions(list);
  }
  return activeSession(list);
}

export function deleteSession(list: ChatSessionList, id: string, now = Date.now()): void {
  list.sessions = list.sessions.filter((session) => session.id !== id);
  if (list.sessions.length === 0) Object.assign(list, newSessionList(now));
  else if (list.active === id) list.active = newestFirst(list.sessions)[0].id;
}

/** The first user message titles a session that the user hasn't named. */
export function recordMessages(
  session: ChatSession,
  messages: readonly ChatMessage[],
  now = Date.now(),
): void {
  const first = messages.find((message) => message.role === "user");
  if (first && !session.renamed && userMessageCount(session) === 0)
    session.title = sessionTitle(first.text || "Image");
  session.messages.push(...messages.map((message) => ({ ...message, id: newChatId() })));
  session.updatedAt = now;
}

export function userMessageCount({ messages }: ChatSession): number {
  return messages.filter(({ role }) => role === "user").length;
}

export function sessionTitle(text: string): string {
  const line = text.replace(/\s+/g, " ").trim();
  if (line.length <= MAX_TITLE_LENGTH) return line || NEW_CHAT_TITLE;
  // The cut must not leave half an emoji.
  return `${line
    .slice(0, MAX_TITLE_LENGTH - 1)
    .replace(/\p{Surrogate}$/u, "")
    .trimEnd()}…`;
}

export function relativeTimeText(time: number, now = Date.now()): string {
  const minutes = Math.floor((now - time) / 60_000);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  if (minutes < 1) return "Just now";
  if (hours < 1) return `${minutes}m ago`;
  if (days < 1) return `${hours}h ago`;
  return days < 7
    ? `${days}d ago`
    : new Date(time).toLocaleDateString(undefined, { month: "short", day: "numeric" });
}

/** Always returns a valid list. `legacy` is the older form, one list of messages, and counts only without sessions. */
export function parseChatSessions(
  raw: string | null,
  legacy: string | null,
  now = Date.now(),
): ChatSessionList {
  const stored = fieldsOf(parseJson(raw));
  const sessions = listOf(stored.sessions)
    .filter(isChatSession)
    .map((session) => ({ ...session, messages: session.messages.filter(isChatMessage) }));
  if (sessions.length > 0) {
    const active = sessions.find(({ id }) => id === stored.active) ?? sessions[0];
    return trimSessions({ active: active.id, sessions });
  }
  const list = newSessionList(now);
  recordMessages(list.sessions[0], listOf(parseJson(legacy)).filter(isChatMessage), now);
  return trimSessions(list);
}

function isChatSession(value: unknown): value is ChatSession {
  const { id, title, messages, updatedAt } = fieldsOf(value);
  return (
    typeof id === "string" &&
    typeof title === "string" &&
    Array.isArray(messages) &&
    typeof updatedAt === "number"
  );
}

/** Whether the log can draw it. */
function isChatMessage(value: unknown): value is ChatMessage {
  const { role, text, label, images = [] } = fieldsOf(value);
  return typeof (role === "tool" ? label : text) === "string" && Array.isArray(images);
}
