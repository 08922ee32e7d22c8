import type { EditOp } from "../../deck/deckOps";
import type { Sticker, StickerReply } from "../../deck/model/schemas";
import { findSlide } from "../../deck/model/slideReads";
import { unsentText } from "../../platform/unsentText";
import { createButton } from "../../ui/controls/button";
import { element } from "../../ui/element";
import { studioIconHtml } from "../../ui/icons/studioIcon";
import { bindDeckField } from "../deckField";
import type { StudioController } from "../studioController";

/** An open sticker. Its fields stay in place while the deck changes, so that the caret and what is typed survive. */
export interface StickerNote {
  readonly el: HTMLElement;
  /** Whether the note belongs to this slide and sticker of the deck that is open now. */
  isFor(slideId: string | undefined, stickerId: string | null): boolean;
  update(sticker: Sticker): void;
  /** Writes the typed text to the deck. */
  commit(): void;
}

export function createStickerNote(
  controller: StudioController,
  slideId: string,
  stickerId: string,
): StickerNote {
  const { store } = controller;
  const target = { slideId, stickerId };
  const patch = (fields: Partial<Sticker>): EditOp => ({ op: "updateSticker", ...target, patch: fields });
  /** Undefined once the sticker is deleted or another deck is open, which may be a copy with the same ids. */
  const stored = () =>
    store === controller.store
      ? findSlide(store.deck, slideId)?.stickers.find(({ id }) => id === stickerId)
      : undefined;
  let isCommitting = false;
  let shown: Sticker | undefined;

  const byline = element("span");
  const resolve = iconButton("check", "Resolve", () =>
    controller.apply([patch({ resolved: !stored()?.resolved })]),
  );
  const remove = iconButton("trash", "Delete sticker", () =>
    controller.apply([{ op: "removeSticker", ...target }]),
  );
  const text = element("textarea", "pvs-sticker-text");
  Object.assign(text, { rows: 3, placeholder: "Leave a note", ariaLabel: "Note" });
  const resolvedText = element("p", "pvs-sticker-done");
  const thread = element("div", "pvs-sticker-thread");
  const replyBox = element("input", "pvs-sticker-replybox");
  const unsent = unsentText(`reply:${store.deck.id}:${stickerId}`);
  Object.assign(replyBox, { placeholder: "Reply", ariaLabel: "Reply", value: unsent.read() });
  const include = element("input");
  include.type = "checkbox";
  const includeRow = element("label", "pvs-sticker-include", include, "Include when applying notes");
  const header = element(
    "div",
    "pvs-sticker-who",
    byline,
    element("div", "pvs-sticker-actions", resolve, remove),
  );
  const el = element("div", "pvs-sticker-note", header, text, resolvedText, thread, replyBox, includeRow);

  function update(sticker: Sticker) {
    // The blur that commits comes between the press and the release of a click: nothing may move under the pointer.
    if (isCommitting) return;
    shown = sticker;
    const { resolved, replies = [] } = sticker;
    el.classList.toggle("is-resolved", resolved);
    byline.textContent = bylineOf(sticker) + (resolved ? " · Resolved" : "");
    resolve.title = resolve.ariaLabel = resolved ? "Reopen" : "Resolve";
    note.refresh();
    resolvedText.textContent = sticker.text;
    const hasNewReply = replies.length > thread.childElementCount;
    thread.replaceChildren(...replies.map(replyRow));
    include.checked = sticker.include;
    // A note that an agent or another device resolves stays a field while somebody types into it.
    text.hidden = includeRow.hidden = resolved && document.activeElement !== text;
    resolvedText.hidden = !text.hidden;
    thread.hidden = replies.length === 0;
    replyBox.hidden = sticker.text.trim() === "";
    if (hasNewReply) thread.scrollTop = thread.scrollHeight;
  }

  const textOps = (typed: string): EditOp[] => {
    const sticker = stored();
    if (sticker) return sticker.text === typed ? [] : [patch({ text: typed })];
    // Deleted elsewhere while the user was typing.
    const isOnSlide = store === controller.store && findSlide(store.deck, slideId) !== undefined;
    return shown && isOnSlide ? [{ op: "addSticker", slideId, sticker: { ...shown, text: typed } }] : [];
  };
  const note = bindDeckField(controller, text, {
    read: () => stored()?.text ?? text.value,
    write: (typed) => {
      isCommitting = true;
      controller.apply(textOps(typed));
      isCommitting = false;
    },
    held: textOps,
  });

  function sendReply() {
    const reply = { text: replyBox.value.trim() };
    if (!reply.text) return;
    const reopen = stored()?.resolved ? [patch({ resolved: false, include: true })] : [];
    if (!controller.apply([{ op: "addStickerReply", ...target, reply }, ...reopen])) return;
    replyBox.value = "";
    unsent.write("");
  }

  text.addEventListener("keydown", (event) => {
    event.stopPropagation();
    if (event.key === "Escape" && !event.isComposing) controller.setState({ openSticker: null });
  });
  replyBox.addEventListener("input", () => unsent.write(replyBox.value));
  replyBox.addEventListener("keydown", (event) => {
    event.stopPropagation();
    if (event.key === "Enter" && !event.isComposing) sendReply();
  });
  const scrollingParts: HTMLElement[] = [text, thread];
  for (const part of scrollingParts)
    part.addEventListener(
      "wheel",
      (event) => {
        // Otherwise the canvas takes the wheel to move the slide.
        if (!event.ctrlKey && !event.metaKey && part.scrollHeight > part.clientHeight)
          event.stopPropagation();
      },
      { passive: true },
    );
  include.addEventListener("change", () => controller.apply([patch({ include: include.checked })]));

  return {
    el,
    isFor: (slide, sticker) => store === controller.store && slide === slideId && sticker === stickerId,
    update,
    commit: note.commit,
  };
}

/** The time of day in the user's locale; empty for a text that is no time. */
function stickerTime(iso: string): string {
  const time = new Date(iso);
  return Number.isNaN(time.getTime())
    ? ""
    : time.toLocaleTimeString([], { hour: "2-digit", minute: "2-digit" });
}

function bylineOf({ author, createdAt }: Sticker | StickerReply): string {
  return [author === "ai" ? "Claude" : "You", stickerTime(createdAt)].filter(Boolean).join(" · ");
}

function replyRow(reply: StickerReply): HTMLElement {
  const className = reply.author === "ai" ? "pvs-sticker-reply is-ai" : "pvs-sticker-reply";
  return element("div", className, element("div", "pvs-sticker-reply-who", bylineOf(reply)), reply.text);
}

function iconButton(icon: "check" | "trash", label: string, onClick: () => void): HTMLButtonElement {
  const button = createButton({
    variant: "ghost",
    size: "icon",
    className: "pvs-icon-btn",
    icon: studioIconHtml(icon, 14),
    ariaLabel: label,
    onClick,
  });
  button.title = label;
  return button;
}
