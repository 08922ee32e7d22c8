import { errorMessage } from "../../base/errorMessage";
import { findJson } from "../../base/findJson";
import type { AgentAsker } from "../../composition/agents/agentAsker";

const MOST_ERRORS_IN_A_ROW = 2;
const JSON_REMINDER = "Your last reply was not valid JSON. Reply with the JSON only.";

/** A run's questions to the agent. They never reject: failures are logged under the question's label. */
export class AgentQuestions {
  /** Whether the run began with an agent, even if that was dropped since. */
  readonly wasGiven: boolean;
  readonly #log: (line: string) => void;
  #agent: AgentAsker | undefined;
  #calls = 0;
  #errorsInARow = 0;

  constructor(agent: AgentAsker | undefined, log: (line: string) => void) {
    this.wasGiven = agent !== undefined;
    this.#agent = agent;
    this.#log = log;
  }

  /** False without an agent, and after one has failed twice in a row. */
  get isLive(): boolean {
    return this.#agent !== undefined;
  }

  get calls(): number {
    return this.#calls;
  }

  /** The JSON value of the reply, or undefined. A reply without one is asked for once more. */
  async askJson(label: string, prompt: string, images: readonly string[] = []): Promise<unknown> {
    for (const isFirst of [true, false]) {
      const reply = await this.#ask(label, isFirst ? prompt : `${prompt}\n\n${JSON_REMINDER}`, images);
      if (reply === undefined) return undefined;
      const value = extractJson(reply);
      if (value !== undefined) {
        this.#errorsInARow = 0;
        return value;
      }
      this.#log(`${label}: reply was not JSON${isFirst ? ", asking again" : ""}`);
    }
    return undefined;
  }

  /** The reply as it is, or the empty text. */
  async askText(label: string, prompt: string, images: readonly string[] = []): Promise<string> {
    const reply = await this.#ask(label, prompt, images);
    if (reply !== undefined) this.#errorsInARow = 0;
    return reply ?? "";
  }

  async #ask(label: string, prompt: string, images: readonly string[]): Promise<string | undefined> {
    if (!this.#agent) return undefined;
    this.#calls++;
    try {
      return await this.#agent.ask(prompt, { images, mode: "write" });
    } catch (error) {
      this.#log(`${label}: agent error: ${errorMessage(error)}`);
      if (++this.#errorsInARow >= MOST_ERRORS_IN_A_ROW && this.#agent) {
        this.#agent = undefined;
        this.#log("agent stopped after repeated errors, continuing without it");
      }
      return undefined;
    }
  }
}

/** The JSON object or list in an agent's reply; a fenced block comes before the prose around it. */
export function extractJson(text: string): unknown {
  const fenced = /```(?:json)?([\s\S]*?)```/i.exec(text)?.[1];
  return findJson(fenced ?? "") ?? findJson(text);
}

/** A field of a reply that should be a text, trimmed; empty when it is anything else. */
export function replyText(value: unknown): string {
  return typeof value === "string" ? value.trim() : "";
}
