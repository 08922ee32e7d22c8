// Stands in for `claude` in a sealed environment (see script.mjs).
import { randomUUID } from "node:crypto";
import { readFileSync } from "node:fs";
import { setTimeout as wait } from "node:timers/promises";
import { scriptOf } from "./script.mjs";
import {
  args,
  awaitInput,
  exitUnlessInstalled,
  optionValue,
  playRun,
  playSetup,
  printJson,
} from "./scriptedAgent.mjs";

// Has to come first: for an agent that isn't installed, even `--version` must fail.
exitUnlessInstalled("claude");
/**
 * Joined, so that the fixed commands match only as a whole. A run carries further options and is
 * therefore recognised by its first argument.
 */
const command = args.join(" ");
if (command === "--version") console.log("2.0.14 (Claude Code)");
else if (command === "auth status") {
  // The answer is given twice, as JSON and as the exit code: 0 when signed in, otherwise 1.
  const { signedIn } = scriptOf("claude");
  console.log(JSON.stringify({ loggedIn: signedIn }, null, 2));
  process.exitCode = signedIn ? 0 : 1;
} else if (command === "auth login --claudeai")
  await playSetup("claude", "signIn", ["Opening the browser"], { signedIn: true });
else if (args[0] === "-p") await answer(await awaitInput("claude"));
else {
  console.error(`error: unknown command '${args[0]}'`);
  process.exitCode = 1;
}

async function answer(input) {
  if (!input) return; // a spare that was never needed
  // With stream-json the input must be a single JSON record; otherwise it is the prompt itself.
  const content = optionValue("--input-format") === "stream-json" ? JSON.parse(input).message.content : input;
  // A plain string becomes one text block, so that the code below handles one shape.
  const blocks = typeof content === "string" ? [{ type: "text", text: content }] : content;
  const configFile = optionValue("--mcp-config");
  const server = configFile && JSON.parse(readFileSync(configFile, "utf8")).mcpServers.plovinta;
  // The last block is the prompt and those before it are images: [image, image, text] gives two
  // images and the text.
  const run = {
    system: optionValue("--append-system-prompt"),
    prompt: blocks.at(-1).text,
    images: blocks.slice(0, -1).map(({ source }) => ({ mimeType: source.media_type, data: source.data })),
    resumedId: optionValue("--resume"),
    server: server && { url: server.url, authorization: server.headers.Authorization },
    hasGateway: Boolean(process.env.ANTHROPIC_BASE_URL),
  };
  await playRun("claude", run, createVoice());
}

/**
 * `start` has to be called first, because it sets the session id that every record carries.
 */
function createVoice() {
  let sessionId;
  const print = (record) => printJson({ ...record, session_id: sessionId });
  const stream = (event) => print({ type: "stream_event", event, parent_tool_use_id: null });
  const message = (role, block) => print({ type: role, message: { role, content: [block] } });
  // A failed run keeps the subtype "success"; only `is_error` tells it apart.
  const result = (text, isError) =>
    print({ type: "result", subtype: "success", is_error: isError, result: text, total_cost_usd: 0.01 });
  // The limit message ends with a Unix time in seconds, one hour (3600 s) from now.
  return {
    signedOutMessage: "Not logged in · Please run /login",
    usageLimitMessage: `Claude AI usage limit reached|${Math.floor(Date.now() / 1000) + 3600}`,
    start(id) {
      sessionId = id;
      print({ type: "system", subtype: "init" });
    },
    async say(text, wordPauseMs) {
      stream({ type: "content_block_start", index: 0, content_block: { type: "text", text: "" } });
      // Splits after each white space and keeps it, so "Two words" is sent as "Two " and "words",
      // and the pieces add up to the text.
      for (const word of text.split(/(?<=\s)/)) {
        stream({ type: "content_block_delta", index: 0, delta: { type: "text_delta", text: word } });
        if (wordPauseMs) await wait(wordPauseMs);
      }
      stream({ type: "content_block_stop", index: 0 });
      // The whole text follows once more as a message, after its pieces.
      message("assistant", { type: "text", text });
    },
    startCall(server, tool, input) {
      // Ties the result to its call. The caller gets a function that reports the result under this
      // id.
      const id = `toolu_${randomUUID()}`;
      message("assistant", { type: "tool_use", id, name: `mcp__${server}__${tool}`, input });
      return (content, isError) =>
        message("user", { type: "tool_result", tool_use_id: id, content, is_error: isError });
    },
    finish: (text) => result(text, false),
    fail: (text) => result(text, true),
  };
}
