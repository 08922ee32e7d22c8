// The list of chats that drops down under the head, and the button that opens it.

import { element, withAttributes } from "../../ui/element";
import { dismissOn } from "../../ui/popups/dismiss";
import { iconButton, iconHolder, lineIcon, plainButton } from "./chatControls";
import {
  activeSession,
  type ChatSession,
  type ChatSessionList,
  MAX_SESSIONS,
  NEW_CHAT_TITLE,
  newestFirst,
  relativeTimeText,
  userMessageCount,
} from "./chatSessions";

export interface SessionsMenuHost {
  list(): ChatSessionList;
  onSwitch(id: string): void;
  onRename(id: string, title: string): void;
  onDelete(id: string): void;
}

const MAX_NAME_LENGTH = 60;
const CONFIRM_DELETE_MS = 2_500;

export class SessionsMenu {
  /**
   * Stays in the document while closed, starting out inert so that its rows can't be focused or
   * pressed.
   */
  readonly el = withAttributes(element("div", "pv-chat-sessions"), {
    role: "menu",
    "aria-label": "Chats",
    inert: "",
  });
  readonly button: HTMLButtonElement;

  readonly #host: SessionsMenuHost;
  readonly #title = element("span", "pv-chat-title", NEW_CHAT_TITLE);
  /** Aborted when the menu closes. */
  #opening: AbortController | null = null;
  /**
   * Set while a delete button shows its question. Calling it stops the timer and gives the button
   * its icon back.
   */
  #endConfirmation: (() => void) | null = null;
  /**
   * Set while a name is being typed in a row. Calling it saves the name, and its presence is what
   * makes draw() leave the list alone.
   */
  #commitRename: (() => void) | null = null;

  constructor(host: SessionsMenuHost) {
    this.#host = host;
    const chevron = iconHolder("pv-chat-chevron", lineIcon("chevronDown", 12));
    this.button = plainButton(
      "pv-chat-switch",
      () => (this.isOpen ? this.close() : this.#open()),
      this.#title,
      chevron,
    );
    withAttributes(this.button, { title: "Chats", "aria-haspopup": "menu", "aria-expanded": "false" });
  }

  get isOpen(): boolean {
    return this.#opening !== null;
  }

  drawTitle(): void {
    // The label replaces the visible text as the button's accessible name, so the title is
    // repeated in it.
    const { title } = activeSession(this.#host.list());
    this.#title.textContent = title;
    this.button.ariaLabel = `Chats: ${title}`;
  }

  /** Leaves the list alone while it is closed or a name is being typed in it. */
  draw(): void {
    if (!this.isOpen || this.#commitRename) return;
    // The rows are about to be replaced. Without this, the timer would run on for a button that is
    // no longer in the list.
    this.#endConfirmation?.();
    const { sessions } = this.#host.list();
    this.el.replaceChildren(...newestFirst(sessions).map((session) => this.#row(session)));
    if (sessions.length >= MAX_SESSIONS)
      this.el.append(element("p", "pv-chat-session-cap", `Oldest chats are removed after ${MAX_SESSIONS}`));
  }

  close(): void {
    // A name still being typed is saved on closing, not dropped. On a menu that is already closed,
    // the optional calls do nothing and the closed state is just written again.
    this.#commitRename?.();
    this.#endConfirmation?.();
    this.#opening?.abort();
    this.#opening = null;
    this.#showOpen(false);
  }

  #open(): void {
    // Must be set before draw(), which returns early while isOpen is false. The rows must then
    // stop being inert before one can take the focus.
    this.#opening = new AbortController();
    this.draw();
    this.#showOpen(true);
    dismissOn({
      panel: this.el,
      opener: this.button,
      escape: false,
      signal: this.#opening.signal,
      onDismiss: () => this.close(),
    });
    this.#focusActiveRow();
  }

  #showOpen(isOpen: boolean): void {
    this.el.inert = !isOpen;
    this.el.classList.toggle("is-open", isOpen);
    this.button.ariaExpanded = String(isOpen);
  }

  #focusActiveRow(): void {
    // Relies on the aria-current that #row sets. Finds nothing while the active row has the name
    // input in place of its main button.
    this.el.querySelector<HTMLElement>("[aria-current] .pv-chat-session-main")?.focus();
  }

  #row(session: ChatSession): HTMLElement {
    const count = userMessageCount(session);
    const meta = `${count} ${count === 1 ? "message" : "messages"} · ${relativeTimeText(session.updatedAt)}`;
    const title = element("span", "pv-chat-session-title", session.title);
    const main = plainButton(
      "pv-chat-session-main",
      () => this.#host.onSwitch(session.id),
      title,
      element("span", "pv-chat-session-meta", meta),
    );
    main.role = "menuitem";
    const rename = iconButton(
      "edit",
      "Rename",
      () => this.#rename(session.id, main, title),
      "pv-chat-session-act",
    );
    const row = element("div", "pv-chat-session", main, rename, this.#deleteButton(session.id));
    // Compares objects, not ids: the row is marked only if activeSession returns the very object
    // that is in the list.
    if (session === activeSession(this.#host.list())) row.ariaCurrent = "true";
    return row;
  }

  /** Only this row is redrawn, so that the press which ends the typing still reaches its target. */
  #rename(id: string, main: HTMLElement, title: HTMLElement): void {
    // Just one commit can be held, so typing in another row is finished first.
    this.#commitRename?.();
    const input = Object.assign(element("input", "pv-chat-session-edit"), {
      value: title.textContent,
      maxLength: MAX_NAME_LENGTH,
      ariaLabel: "Chat name",
    });
    const typing = new AbortController();
    const finish = (name: string) => {
      // Comes first because taking a focused input out of the page can fire blur, and that
      // listener would save the name that Escape has just dropped.
      typing.abort();
      // Cleared before onRename, as a draw() called from there would otherwise return early.
      this.#commitRename = null;
      input.replaceWith(main);
      // An empty name keeps the old title, which covers both Escape and a field with nothing but
      // spaces.
      if (!name) return;
      title.textContent = name;
      this.#host.onRename(id, name);
    };
    const commit = () => finish(input.value.trim());
    const onKey = (event: KeyboardEvent) => {
      event.stopPropagation();
      // While an input method is composing, Enter accepts its suggestion and must not end the
      // typing.
      if (event.isComposing || (event.key !== "Enter" && event.key !== "Escape")) return;
      event.preventDefault();
      finish(event.key === "Enter" ? input.value.trim() : "");
      main.focus();
    };
    this.#commitRename = commit;
    input.addEventListener("blur", commit, { signal: typing.signal });
    input.addEventListener("keydown", onKey, { signal: typing.signal });
    main.replaceWith(input);
    input.focus();
    input.select();
  }

  #deleteButton(id: string): HTMLElement {
    const button = iconButton(
      "trash",
      "Delete",
      () => {
        // The class on the button is the state: the first press asks, and a second one within 2.5
        // s deletes. After that the button reverts and the next press asks again.
        if (!button.classList.contains("is-confirm")) return this.#askToConfirm(button);
        this.#host.onDelete(id);
        this.draw();
        // The pressed button went away with its row, so the focus needs a new place.
        this.#focusActiveRow();
      },
      "pv-chat-session-act",
    );
    return button;
  }

  #askToConfirm(button: HTMLElement): void {
    // One button asks at a time: a question on another row is withdrawn first.
    this.#endConfirmation?.();
    // Keeps the icon's own nodes, so that the same ones can be put back afterwards.
    const icon = [...button.childNodes];
    const show = (isConfirming: boolean) => {
      button.classList.toggle("is-confirm", isConfirming);
      button.title = isConfirming ? "Confirm delete" : "Delete";
      button.ariaLabel = button.title;
      button.replaceChildren(...(isConfirming ? ["Delete?"] : icon));
    };
    const end = () => {
      // The timer is declared further down, but this runs only once it has been set: by the timer
      // itself, or through #endConfirmation.
      clearTimeout(timer);
      this.#endConfirmation = null;
      show(false);
    };
    const timer = setTimeout(end, CONFIRM_DELETE_MS);
    this.#endConfirmation = end;
    show(true);
  }
}
