// The scrolling conversation. It follows what is added for as long as the user stays at its end.

import { element, withAttributes } from "../../ui/element";
import { iconHolder, lineIcon, thumbnail, workingDots } from "./chatControls";
import { renderChatMarkdown } from "./chatMarkdown";
import type { ChatMessage, UserMessage } from "./chatSessions";

export type ToolState = "run" | "ok" | "err";

const AT_BOTTOM_PX = 80;
const TOOL_ICONS = { run: "spinner", ok: "check", err: "close" } as const;

export class ChatLog {
  readonly el = withAttributes(element("div", "pv-chat-log"), {
    role: "log",
    "aria-live": "polite",
    "aria-label": "Conversation",
  });

  readonly #dots = workingDots("Working");
  readonly #resizes = new ResizeObserver(() => this.#followResize());
  #emptyState: HTMLElement | null = null;
  #heightPx = 0;
  #lastScrollTop = 0;

  constructor() {
    this.#resizes.observe(this.el);
  }

  /** Replaces all entries; without any, `emptyState` shows until the first one comes. */
  reset(entries: readonly HTMLElement[], emptyState: HTMLElement): void {
    this.#emptyState = entries.length > 0 ? null : emptyState;
    this.el.replaceChildren(...(this.#emptyState ? [emptyState] : entries));
    this.scrollToEnd();
  }

  append(entry: HTMLElement): void {
    this.follow(() => {
      this.#emptyState?.remove();
      this.#emptyState = null;
      this.el.insertBefore(entry, this.#dots.parentNode ? this.#dots : null);
    });
  }

  setWorking(isWorking: boolean): void {
    if (!isWorking) this.#dots.remove();
    else if (!this.#dots.parentNode) this.follow(() => this.el.append(this.#dots));
  }

  /** Makes a change that may lengthen the log, and keeps its end in view if it was. */
  follow(change: () => void): void {
    const { scrollTop } = this.el;
    const unseenPx = this.#unseenPx();
    // Setting the position would break off a scroll upward that the user has only just begun.
    const isLeaving = scrollTop < this.#lastScrollTop && unseenPx > 1;
    this.#lastScrollTop = scrollTop;
    change();
    if (unseenPx < AT_BOTTOM_PX && !isLeaving) this.scrollToEnd();
  }

  scrollToEnd(): void {
    this.el.scrollTop = this.el.scrollHeight;
    this.#lastScrollTop = this.el.scrollTop;
  }

  dispose(): void {
    this.#resizes.disconnect();
  }

  #unseenPx(): number {
    return this.el.scrollHeight - this.el.scrollTop - this.el.clientHeight;
  }

  /** Keeps the end of the log visible when its height changes, for example because the composer grows. */
  #followResize(): void {
    const lostPx = this.#heightPx - this.el.clientHeight;
    if (this.#heightPx === 0 || this.#unseenPx() - lostPx < AT_BOTTOM_PX) this.scrollToEnd();
    this.#heightPx = this.el.clientHeight;
  }
}

export function storedEntry(message: ChatMessage): HTMLElement {
  if (message.role === "user") return userBubble(message);
  if (message.role === "tool") return toolRow(message.label, message.ok ? "ok" : "err");
  if (message.role === "foot") return footerLine(message.text);
  return message.isError ? errorEntry(message.text) : aiMessage(message.text);
}

function userBubble({ text, images = [] }: UserMessage): HTMLElement {
  const thumbs = element("div", "pv-chat-thumbs", ...images.map((src) => thumbnail(src, "Attached image")));
  return element("div", "pv-chat-msg pv-chat-msg--user", images.length > 0 ? thumbs : "", text);
}

export function aiMessage(text: string): HTMLElement {
  const message = element("div", "pv-chat-msg pv-chat-msg--ai");
  renderChatMarkdown(message, text);
  return message;
}

export function errorEntry(text: string): HTMLElement {
  const message = aiMessage(text);
  message.classList.add("pv-chat-error");
  return message;
}

export function footerLine(text: string): HTMLElement {
  return element("div", "pv-chat-foot", text);
}

export function toolRow(label: string, state: ToolState): HTMLElement {
  const row = element("div", "pv-chat-tool", element("span"), element("span", "", label));
  setToolState(row, state);
  return row;
}

export function setToolState(row: HTMLElement, state: ToolState): void {
  row.dataset.state = state;
  row.firstChild?.replaceWith(iconHolder("pv-chat-tool-icon", lineIcon(TOOL_ICONS[state], 14)));
}
