import { errorMessage } from "../../base/errorMessage";
import { extractJson } from "../pipeline/agentQuestions";

/** Takes a prompt and resolves to the agent's reply. */
export type AskAgent = (prompt: string) => Promise<string>;

/** The JSON in the reply to a prompt of several paragraphs; undefined when there is none, or the agent fails. */
export async function askAgentForJson(ask: AskAgent, paragraphs: readonly string[]): Promise<unknown> {
  try {
    return extractJson(await ask(paragraphs.join("\n\n")));
  } catch (error) {
    console.warn("[style learning] the agent gave no answer:", errorMessage(error));
    return undefined;
  }
}
