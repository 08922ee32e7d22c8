/*
 * Runs one prompt through the `codex` command and turns its output lines into emitted events and a
 * final result. Images become files in a temporary folder that exists until the run's promise
 * settles; then the arguments are built, the process is spawned, and the system and user prompts
 * go in together as its input. The reader is made anew for each run and holds the last message,
 * the error and the completion flag, from which the result is formed.
 */
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import { userPrompt } from "../../agent/prompts/systemPrompt";
import type { ChatImage } from "../../agent/protocol";
import { fieldsOf } from "../../base/fieldsOf";
import { asText, type Fields, textOf } from "../outsideData";
import { MCP_SERVER_NAME } from "../runs/mcpEndpoint";
import type { AgentProvider, ProviderContext, ProviderEmit, ProviderResult } from "../runs/providerContract";
import { findBinary } from "../setup/agentEnvironment";
import { type OutputReader, readAgent } from "./agentOutput";
import { spawnCli } from "./cliProcess";
import { withPrivateFolder } from "./privateFolder";

/**
 * The token travels in the environment under this name, and the arguments carry only the name, so
 * the token itself doesn't stand on the command line.
 */
const TOKEN_VARIABLE = "PLOVINTA_RUN_TOKEN";

export const codexProvider: AgentProvider = async (ctx, emit) => {
  const cmd = findBinary("codex", ctx.env);
  if (!cmd) throw new Error("Codex is not installed");
  return withImageFiles(ctx.images, (imageFiles) => {
    const env = { ...ctx.env, [TOKEN_VARIABLE]: ctx.runToken };
    const process = spawnCli({ cmd, args: codexArgs(ctx, imageFiles), cwd: ctx.workDir, env });
    // Codex has no option for a system prompt.
    const input = `${ctx.system}\n\n${userPrompt(ctx.prompt, ctx.context)}`;
    return readAgent({ name: "Codex", process, input }, codexReader(emit), ctx.signal);
  });
};

function withImageFiles(images: ChatImage[], work: (files: string[]) => Promise<ProviderResult>) {
  if (images.length === 0) return work([]);
  return withPrivateFolder("plovinta-images-", async (folder) => {
    // The number keeps names apart when two images have the same type: a second image of type
    // image/jpeg becomes "image-2.jpg".
    const files = images.map(async ({ mimeType, data }, index) => {
      const file = join(
        folder,
        `image-${index + 1}.${mimeType.replace("image/", "").replace("jpeg", "jpg")}`,
      );
      await writeFile(file, data, "base64");
      return file;
    });
    // `Promise.all` keeps the order of the images, whichever write ends first, and Codex starts
    // only once all files are complete.
    return work(await Promise.all(files));
  });
}

function codexArgs({ mcpUrl, model, sessionId }: ProviderContext, imageFiles: string[]): string[] {
  // The JSON quotes make the value a string in Codex's configuration syntax, as in
  // `sandbox_mode="read-only"`.
  const override = (key: string, value: string) => ["-c", `${key}=${JSON.stringify(value)}`];
  const options = [
    ["--json", "--skip-git-repo-check"],
    override("sandbox_mode", "read-only"),
    override("approval_policy", "never"),
    override(`mcp_servers.${MCP_SERVER_NAME}.url`, mcpUrl),
    override(`mcp_servers.${MCP_SERVER_NAME}.bearer_token_env_var`, TOKEN_VARIABLE),
    model ? ["-m", model] : [],
    ...imageFiles.map((file) => ["--image", file]),
  ].flat();
  // The final "-" makes Codex read the prompt from its standard input. When resuming, the session
  // id has to come before it.
  return sessionId ? ["exec", "resume", ...options, sessionId, "-"] : ["exec", ...options, "-"];
}

function codexReader(emit: ProviderEmit): OutputReader {
  const announcedCalls = new Set<string>();
  let text = "";
  let error: string | undefined;
  let isComplete = false;

  function readMessage(message: string) {
    if (!message) return;
    emit.text(text ? `\n\n${message}` : message);
    // Replaced, not appended: after the messages "A" and "B", the emitted text is "A\n\nB" but the
    // result's text is "B".
    text = message;
  }

  function readForeignCall(item: Fields, isCompleted: boolean) {
    const id = asText(item.id);
    // A call is normally seen twice, started and completed. The set announces it once, and also
    // when only its completion is seen, so a result never precedes its call.
    if (!announcedCalls.has(id)) emit.tool(id, `${asText(item.server)}.${asText(item.tool)}`, item.arguments);
    announcedCalls.add(id);
    const ok = item.status !== "failed" && !item.error;
    if (isCompleted) emit.toolResult(id, ok, asText(fieldsOf(item.error).message ?? item.status));
  }

  function readItem(item: Fields, isCompleted: boolean) {
    // Messages count only when completed, so that a started item doesn't emit its text a second
    // time.
    if (item.type === "agent_message" && isCompleted) readMessage(textOf(item.text));
    else if (item.type === "mcp_tool_call" && item.server !== MCP_SERVER_NAME)
      readForeignCall(item, isCompleted);
  }

  return {
    // Undefined until a turn has completed or an error was read, which tells an output that broke
    // off from a finished one.
    result: () => (isComplete || error !== undefined ? { text, error } : undefined),
    read(line) {
      const { type } = line;
      const message = textOf(line.message);
      if (type === "thread.started" && textOf(line.thread_id)) emit.session(textOf(line.thread_id));
      else if (type === "item.started" || type === "item.completed")
        readItem(fieldsOf(line.item), type === "item.completed");
      else if (type === "turn.completed") isComplete = true;
      else if (type === "turn.failed") error = textOf(fieldsOf(line.error).message) || "Codex failed";
      else if (type === "error" && !message.startsWith("Reconnecting")) error = message || "Codex failed";
      // An "error" line is recorded but doesn't count as the end of the turn, so a later line can
      // still complete it or replace the error.
      return type === "turn.completed" || type === "turn.failed";
    },
  };
}
