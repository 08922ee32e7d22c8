/*
 * Turns an agent connection into plain question and answer: each question is one run, raced
 * against a time limit. Pictures don't travel in the request. They are registered for the length
 * of the question, and the prompt names their ids so that the agent can fetch them.
 */
import { pipelineImageMention } from "../../agent/prompts/stepOpenings";
import type { RunConnection, RunMode } from "../../agent/protocol";
import { runAgentOnce } from "../../chat/connection/runAgentOnce";
import { preferredProvider } from "../../chat/panel/agentChoice";
import { registerPipelineImage, releasePipelineImage } from "./pipelineImages";

export interface AgentAsker {
  /** Returns the agent's answer, or rejects with a sentence. `images` are data addresses. */
  ask(prompt: string, options?: { images?: readonly string[]; mode?: RunMode }): Promise<string>;
}

const ASK_TIMEOUT_MS = 5 * 60_000;

/** Asks the user's preferred agent single questions, for the judges and for style learning. */
export function agentAsker(connection: RunConnection, timeoutMs = ASK_TIMEOUT_MS): AgentAsker {
  return {
    async ask(prompt, { images = [], mode = "write" } = {}) {
      const imageIds = images.map(registerPipelineImage);
      const request = { provider: preferredProvider(connection), mode, prompt: withImages(prompt, imageIds) };
      const cancel = new AbortController();
      let timer: ReturnType<typeof setTimeout> | undefined;
      const timedOut = new Promise<never>((_, reject) => {
        timer = setTimeout(() => {
          // The rejection comes before the abort, so the caller gets this sentence and not
          // whatever the cancelled run yields.
          reject(new Error("The agent took too long to answer"));
          cancel.abort();
        }, timeoutMs);
      });
      try {
        const result = await Promise.race([
          timedOut,
          runAgentOnce(connection, request, { signal: cancel.signal }),
        ]);
        if (!result.ok) throw new Error(result.error || "The agent run failed");
        return result.text;
      } finally {
        // Without this, the timer would still fire after an answer and abort a run that is over.
        clearTimeout(timer);
        // Reached on an answer, a failure and a timeout alike, so the ids work only while the
        // question is open.
        for (const id of imageIds) releasePipelineImage(id);
      }
    },
  };
}

function withImages(prompt: string, imageIds: readonly string[]): string {
  if (imageIds.length === 0) return prompt;
  const names = imageIds.map(pipelineImageMention).join(", ");
  return `${prompt}\n\nPrepared for this question: ${names}. Call the get_pipeline_image tool with each id and look at the picture before answering.`;
}
