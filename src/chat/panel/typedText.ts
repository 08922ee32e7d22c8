import { aiMessage, type ChatLog } from "./chatLog";
import { renderChatMarkdown } from "./chatMarkdown";

/** Just under a frame at 60 Hz: a faster display types no faster. */
const MIN_STEP_MS = 15;
const MIN_STEP_LENGTH = 3;

/**
 * One piece of an answer in the log. Text arrives in bursts and is typed at an even pace, which rises with the amount
 * of waiting text.
 */
export class TypedText {
  readonly #el = aiMessage("");
  readonly #log: ChatLog;
  readonly #onCaughtUp: () => void;
  #text = "";
  #shownLength = 0;
  #frame: number | null = null;
  #lastStepAt = 0;

  constructor(log: ChatLog, onCaughtUp: () => void) {
    this.#log = log;
    this.#onCaughtUp = onCaughtUp;
    log.append(this.#el);
  }

  get hasPending(): boolean {
    return this.#shownLength < this.#text.length;
  }

  add(text: string): void {
    this.#text += text;
    this.#frame ??= requestAnimationFrame((time) => this.#step(time));
  }

  /** Shows the remaining text at once, and returns the whole text. */
  close(): string {
    if (this.#frame !== null) cancelAnimationFrame(this.#frame);
    if (this.hasPending) this.#show(this.#text.length);
    return this.#text;
  }

  #step(time: number): void {
    if (time - this.#lastStepAt >= MIN_STEP_MS) {
      this.#lastStepAt = time;
      const length =
        this.#shownLength +
        Math.max(MIN_STEP_LENGTH, Math.ceil((this.#text.length - this.#shownLength) / 10));
      const wouldSplitCharacter = (this.#text.codePointAt(length - 1) ?? 0) > 0xffff;
      this.#show(Math.min(this.#text.length, wouldSplitCharacter ? length + 1 : length));
    }
    this.#frame = this.hasPending ? requestAnimationFrame((next) => this.#step(next)) : null;
    if (!this.hasPending) this.#onCaughtUp();
  }

  #show(length: number): void {
    this.#shownLength = length;
    this.#log.follow(() => renderChatMarkdown(this.#el, this.#text.slice(0, length)));
  }
}
