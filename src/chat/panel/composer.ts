// The chat's input with its attached images, and the Send and Stop buttons.

import { MAX_CHAT_IMAGES } from "../../agent/protocol";
import type { UnsentText } from "../../platform/unsentText";
import { element } from "../../ui/element";
import { iconButton, thumbnail } from "./chatControls";
import { type ChatAttachment, prepareChatImage } from "./chatImages";
import type { SentMessage } from "./chatPanelTypes";
import { IMAGE_ONLY_PROMPT } from "./chatTexts";

export interface ComposerOptions {
  placeholder: string;
  picker: HTMLElement;
  /** Takes the images that are dropped on it. */
  dropZone: HTMLElement;
  onSubmit(): void;
  onStop(): void;
}

export class Composer {
  readonly el: HTMLElement;

  #unsent: UnsentText | undefined;
  readonly #input = element("textarea", "pv-chat-input");
  readonly #strip = element("div", "pv-chat-attach");
  readonly #attachButton: HTMLButtonElement;
  readonly #sendButton: HTMLButtonElement;
  readonly #stopButton: HTMLButtonElement;
  #attachments: readonly ChatAttachment[] = [];

  constructor({ placeholder, picker, dropZone, onSubmit, onStop }: ComposerOptions) {
    const fileInput = Object.assign(element("input"), {
      type: "file",
      accept: "image/*",
      multiple: true,
      hidden: true,
    });
    const submit = () => {
      // Send is about to be hidden, and would take the focus out of the panel with it.
      this.focus();
      onSubmit();
    };
    this.#attachButton = iconButton("attach", "Attach image", () => fileInput.click());
    this.#sendButton = iconButton("arrowUp", "Send", submit, "pv-chat-send");
    this.#stopButton = iconButton("stop", "Stop", onStop, "pv-chat-send pv-chat-send--stop");
    this.#stopButton.hidden = true;
    Object.assign(this.#input, { rows: 1, placeholder, ariaLabel: placeholder });
    this.#input.addEventListener("input", () => this.#unsent?.write(this.text));
    const row = element(
      "div",
      "pv-chat-composer-row",
      picker,
      element("span", "pv-chat-spacer"),
      this.#attachButton,
      this.#sendButton,
      this.#stopButton,
    );
    this.el = element("div", "pv-chat-composer", this.#strip, this.#input, row, fileInput);
    this.#setAttachments([]);

    this.#input.addEventListener("keydown", (event) => {
      if (event.key !== "Enter" || event.shiftKey || event.isComposing) return;
      event.preventDefault();
      onSubmit();
    });
    this.#input.addEventListener("paste", (event) => {
      if (imageFiles(event.clipboardData).length > 0) this.#takeFiles(event, event.clipboardData);
    });
    fileInput.addEventListener("change", () => {
      void this.#attach([...(fileInput.files ?? [])]);
      fileInput.value = "";
    });
    this.#acceptDrops(dropZone);
  }

  get text(): string {
    return this.#input.value;
  }

  set text(text: string) {
    this.#input.value = text;
    this.#unsent?.write(this.text);
  }

  /** Shows a message that was begun earlier, and keeps it there until it is sent. */
  resume(unsent: UnsentText): void {
    this.#unsent = unsent;
    this.#input.value = unsent.read();
  }

  get attachments(): readonly ChatAttachment[] {
    return this.#attachments;
  }

  clear(): void {
    this.text = "";
    this.#setAttachments([]);
  }

  /** Puts a message back, without replacing what the user has typed or attached since. */
  putBack({ prompt, attachments }: Omit<SentMessage, "mode">): void {
    if (this.text.trim() === "") this.text = prompt === IMAGE_ONLY_PROMPT ? "" : prompt;
    if (this.#attachments.length === 0) this.#setAttachments(attachments);
  }

  /** Puts a message back and focuses the field, so that the user can continue it. */
  restore(sent: Omit<SentMessage, "mode">): void {
    this.putBack(sent);
    this.focus();
  }

  focus(): void {
    this.#input.focus({ preventScroll: true });
  }

  setBusy(isBusy: boolean, canStop: boolean): void {
    this.#sendButton.hidden = isBusy;
    this.#stopButton.hidden = !(isBusy && canStop);
  }

  /** If only the provider is blocked, the picker stays usable, so that another one can be chosen. */
  setBlocked(isGated: boolean, isProviderBlocked: boolean): void {
    this.el.inert = isGated;
    this.#input.inert = isProviderBlocked;
    this.#sendButton.inert = isProviderBlocked;
  }

  /** The events are stopped here, as the page around the chat may refuse dragged files. */
  #acceptDrops(zone: HTMLElement): void {
    for (const type of ["dragenter", "dragover", "drop"] as const)
      zone.addEventListener(type, (event) => {
        const transfer = event.dataTransfer;
        if (!transfer?.types.includes("Files")) return;
        transfer.dropEffect = "copy";
        this.#takeFiles(event, type === "drop" ? transfer : null);
      });
  }

  #takeFiles(event: Event, transfer: DataTransfer | null): void {
    event.preventDefault();
    event.stopPropagation();
    void this.#attach(imageFiles(transfer));
  }

  async #attach(files: readonly File[]): Promise<void> {
    const hasRoom = () => this.#attachments.length < MAX_CHAT_IMAGES;
    for (const file of files) {
      const attachment = hasRoom() && (await prepareChatImage(file));
      if (attachment && hasRoom()) this.#setAttachments([...this.#attachments, attachment]);
    }
  }

  #setAttachments(attachments: readonly ChatAttachment[]): void {
    this.#attachments = attachments;
    const items = attachments.map(({ thumb }, index) => {
      const remove = () => {
        this.#setAttachments(attachments.toSpliced(index, 1));
        this.focus();
      };
      return element(
        "div",
        "pv-chat-attach-item",
        thumbnail(thumb, `Attached image ${index + 1}`),
        iconButton("close", "Remove image", remove, "pv-chat-attach-x"),
      );
    });
    this.#strip.replaceChildren(...items);
    this.#strip.hidden = items.length === 0;
    this.#attachButton.disabled = items.length >= MAX_CHAT_IMAGES;
  }
}

function imageFiles(transfer: DataTransfer | null): File[] {
  return [...(transfer?.files ?? [])].filter(({ type }) => type.startsWith("image/"));
}
