// One message's run, from its start to its last line: draws its events and collects what is to be stored.

import type { RunConnection, RunErrorCode, RunEvent, RunRequest } from "../../agent/protocol";
import { chatToolLabel } from "../../agent/tools/toolLabels";
import { errorMessage } from "../../base/errorMessage";
import { followRun } from "../connection/followRun";
import { type ChatLog, errorEntry, footerLine, setToolState, toolRow } from "./chatLog";
import type { ChatNotices } from "./chatNotices";
import type { SendOutcome, SentMessage } from "./chatPanelTypes";
import type { ChatMessage, ToolMessage } from "./chatSessions";
import { rewordAgentError, runFooterText, usageLimitText } from "./chatTexts";
import { TypedText } from "./typedText";

export interface ChatRunHost {
  connection: RunConnection;
  log: ChatLog;
  notices: ChatNotices;
  onThread(threadId: string): void;
  /** A failure suggests that the agent's status has changed. */
  onStaleStatus(): void;
  /** Called once. */
  onEnd(messages: ChatMessage[], outcome: SendOutcome): void;
}

/**
 * Goes one way, from working to ended. Events, failures and the public methods all reach `#end`,
 * whose first caller decides the outcome; whatever comes later is ignored. Rows are drawn at once,
 * but the messages go to the host only at the end, in the order of the log.
 */
export class ChatRun {
  readonly #sent: SentMessage;
  readonly #host: ChatRunHost;
  readonly #cancel = new AbortController();
  readonly #messages: ChatMessage[] = [];
  /** The tool calls that have no result yet, by call id. */
  readonly #openCalls = new Map<string, { row: HTMLElement; message: ToolMessage }>();
  /**
   * The piece of the answer that is being written; null before the first text and after each tool
   * call that is drawn.
   */
  #segment: TypedText | null = null;
  /**
   * Stays true when the segment closes, so that `#finish` knows whether any of the answer has been
   * streamed.
   */
  #hasText = false;
  #hasEnded = false;

  constructor(sent: SentMessage, host: ChatRunHost) {
    this.#sent = sent;
    this.#host = host;
  }

  /** Never rejects: every failure ends the run with its message. */
  async start(buildRequest: () => Promise<RunRequest>): Promise<void> {
    this.#showWorking();
    try {
      const request = await buildRequest();
      // Stop may have been pressed while the request was being built. Without this check, the run
      // would start after the host was told that it had ended.
      if (this.#hasEnded) return;
      await followRun(this.#host.connection, request, {
        signal: this.#cancel.signal,
        onStart: ({ threadId }) => !this.#hasEnded && this.#host.onThread(threadId),
        onEvent: (event) => this.#handle(event),
      });
    } catch (error) {
      this.#fail(rewordAgentError(errorMessage(error)));
    }
  }

  stop(): void {
    // Ends before aborting: an error or event that the abort causes then finds the run ended and
    // can't turn "stopped" into "failed".
    this.#end({ status: "stopped" }, "Stopped");
    this.#cancel.abort();
  }

  dropConnection(): void {
    this.#fail("The connection dropped before the answer finished. Try again.");
    this.#cancel.abort();
  }

  /** Stops following the run, which continues. */
  abandon(): void {
    // Without an abort, events may still arrive, and `#handle` drops them. The host gets what was
    // collected so far, with no footer.
    this.#end({ status: "stopped" });
  }

  #handle(event: RunEvent): void {
    if (this.#hasEnded) return;
    if (event.type === "run.text") this.#addText(event.text);
    else if (event.type === "run.tool") this.#openCall(event.callId, event.name);
    else if (event.type === "run.tool_result") this.#closeCall(event.callId, event.ok, event.summary);
    else if (event.type === "run.done") this.#finish(event);
    else if (event.type === "run.error") this.#handleError(event);
    this.#showWorking();
  }

  #addText(text: string): void {
    // White space alone, as between two tool calls, would be an empty message.
    if (!this.#segment && text.trim() === "") return;
    this.#hasText = true;
    this.#segment ??= new TypedText(this.#host.log, () => this.#showWorking());
    this.#segment.add(text);
  }

  #closeSegment(): void {
    if (this.#segment) this.#messages.push({ role: "ai", text: this.#segment.close() });
    this.#segment = null;
  }

  #openCall(callId: string, name: string): void {
    const label = chatToolLabel(name);
    // A tool without a label leaves no trace: it doesn't split the text, and its result finds no
    // open call.
    if (!label) return;
    // Text before the call must be stored before it: "A", a tool, then "B" gives the messages ai,
    // tool, ai.
    this.#closeSegment();
    const call = {
      row: toolRow(label, "run"),
      message: { role: "tool", label, ok: true } satisfies ToolMessage,
    };
    this.#openCalls.set(callId, call);
    this.#messages.push(call.message);
    this.#host.log.append(call.row);
  }

  #closeCall(callId: string, ok: boolean, summary?: string): void {
    const call = this.#openCalls.get(callId);
    if (!call) return;
    this.#openCalls.delete(callId);
    // The same object is already in `#messages`, so this corrects the provisional `ok: true` that
    // is to be stored.
    call.message.ok = ok;
    setToolState(call.row, ok ? "ok" : "err");
    if (summary) call.row.title = summary;
  }

  #finish({ text, costUsd, durationMs }: Extract<RunEvent, { type: "run.done" }>): void {
    // The final text counts only if nothing was streamed; otherwise the answer would appear twice.
    if (!this.#hasText) this.#addText(text);
    // Tool calls alone count as an answer. `#hasText` is needed as well, because an open segment
    // isn't in `#messages` yet.
    const hasAnswer = this.#hasText || this.#messages.length > 0;
    if (!hasAnswer) this.#host.notices.showNoAnswer();
    this.#end({ status: "finished" }, hasAnswer ? runFooterText(costUsd, durationMs) : undefined);
  }

  #handleError({ message, code, resetsAt }: Extract<RunEvent, { type: "run.error" }>): void {
    if (code === "cancelled") {
      this.#end({ status: "stopped" }, "Stopped");
      return;
    }
    const reworded = rewordAgentError(message);
    const text = code === "usage_limit" ? usageLimitText(reworded, resetsAt) : reworded;
    // A changed text means that the error was recognised: "HTTP 401" is reworded and reported,
    // "Row 4012 failed" stays as it is and isn't. A reset time added to a usage limit also counts
    // as a change.
    if (code === "auth" || text !== message) this.#host.onStaleStatus();
    this.#fail(text, code);
  }

  #fail(text: string, code?: RunErrorCode): void {
    if (this.#hasEnded) return;
    const { log, notices } = this.#host;
    // Closed first, so that the part of the answer that did arrive stands before the error in the
    // stored messages.
    this.#closeSegment();
    if (code === "usage_limit") log.append(notices.usageLimit(text, this.#sent));
    else log.append(code === "auth" ? notices.signIn(text, this.#sent) : errorEntry(text));
    this.#messages.push(
      code === "usage_limit" ? { role: "limit", text } : { role: "ai", text, isError: true },
    );
    this.#end({ status: "failed", error: text, ...(code && { code }) });
  }

  #end(outcome: SendOutcome, footer?: string): void {
    if (this.#hasEnded) return;
    // Set before the clean-up, so that a callback from the closing segment can't bring the dots
    // back.
    this.#hasEnded = true;
    this.#closeSegment();
    // Calls still without a result are marked as failed. Deleting entries while iterating over a
    // Map's keys is allowed.
    for (const callId of this.#openCalls.keys()) this.#closeCall(callId, false);
    this.#host.log.setWorking(false);
    if (footer) {
      this.#messages.push({ role: "foot", text: footer });
      this.#host.log.append(footerLine(footer));
    }
    // Comes last, when the messages are complete, footer included.
    this.#host.onEnd(this.#messages, outcome);
  }

  /** The dots show while nothing else in the log moves. */
  #showWorking(): void {
    // For example, the dots are hidden while a tool runs, and return with its result if no other
    // call is open and no text is pending.
    if (!this.#hasEnded) this.#host.log.setWorking(!this.#segment?.hasPending && this.#openCalls.size === 0);
  }
}
