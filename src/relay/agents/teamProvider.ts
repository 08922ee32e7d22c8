/*
 * Answers a prompt by adding it to the session's messages, passing these to `runTeamLoop` with the
 * run's tools and callbacks, and storing them under the session id afterwards. The runs of one
 * created provider share a `TeamThreads`, so a later run with the same session id builds on what
 * was stored. A `RunFailure` comes back as a result with an error text; other failures are thrown
 * to the caller.
 */
import { randomUUID } from "node:crypto";
import { userPrompt } from "../../agent/prompts/systemPrompt";
import { TeamThreads, teamTools, userContent } from "../../agent/team/messages";
import { RunFailure, TEAM_SIGN_IN_MESSAGE } from "../../agent/team/runFailure";
import { runTeamLoop } from "../../agent/team/teamLoop";
import { toolsForSurface } from "../../agent/tools/catalogue";
import type { AgentProvider } from "../runs/providerContract";

export interface TeamProviderOptions {
  /** The web service's messages endpoint; empty when there is none. */
  url: string;
  /**
   * Called only when the sign-in message is built, so it gives the name as it is at that moment.
   */
  label(): string;
  fetch?: typeof fetch;
}

/** Runs the tool loop in this process. Only a run that succeeds changes its session's conversation. */
export function createTeamProvider({ url, label, fetch }: TeamProviderOptions): AgentProvider {
  const conversations = new TeamThreads();
  return async (ctx, emit) => {
    if (!url) return { text: "", error: "The team model is not available on this relay." };
    // A new id is announced only after the conversation was kept, so a failed first run leaves the
    // caller without a session to resume.
    const sessionId = ctx.sessionId ?? randomUUID();
    const messages = conversations.read(sessionId);
    messages.push({ role: "user", content: userContent(userPrompt(ctx.prompt, ctx.context), ctx.images) });
    try {
      const text = await runTeamLoop({
        url,
        fetch,
        getToken: ctx.authToken,
        signal: ctx.signal,
        purpose: ctx.textOnly ? "text" : "chat",
        model: ctx.model,
        system: ctx.system,
        tools: ctx.textOnly ? [] : teamTools(toolsForSurface(ctx.surface)),
        messages,
        onText: emit.text,
        runTool: (_callId, name, input) => ctx.callTool(name, input),
      });
      conversations.keep(sessionId, messages);
      emit.session(sessionId);
      return { text };
    } catch (failure) {
      if (!(failure instanceof RunFailure)) throw failure;
      const { message, code } = failure;
      const error =
        message === TEAM_SIGN_IN_MESSAGE
          ? `Sign in to Plovinta in the desktop app to use ${label()}.`
          : message;
      return { text: "", error, code };
    }
  };
}
