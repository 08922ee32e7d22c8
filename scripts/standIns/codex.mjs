// Stands in for `codex` in a sealed environment (see script.mjs).
import { existsSync, readFileSync } from "node:fs";
import { extname, join } from "node:path";
import { scriptOf } from "./script.mjs";
import { args, awaitInput, exitUnlessInstalled, playRun, playSetup, printJson } from "./scriptedAgent.mjs";

exitUnlessInstalled("codex");
const command = args.join(" ");
if (command === "--version") console.log("codex-cli 0.46.0");
else if (command === "login status") {
  // The words go to stderr; the exit code carries the same answer.
  const { signedIn } = scriptOf("codex");
  console.error(signedIn ? "Logged in" : "Not logged in");
  process.exitCode = signedIn ? 0 : 1;
} else if (command === "login")
  await playSetup("codex", "signIn", ["Opening the browser"], { signedIn: true });
else if (args[0] === "exec" && args.at(-1) === "-") await answer(await awaitInput("codex"));
else {
  console.error(`error: unrecognized subcommand '${args[0]}'`);
  process.exitCode = 2;
}

function answer(prompt) {
  const configFile = join(process.env.HOME, ".codex", "config.toml");
  // The override holds the name of a variable, and the token is that variable's value in the
  // environment.
  const token = process.env[override("mcp_servers.plovinta.bearer_token_env_var")];
  // Images are the arguments that directly follow an `--image`, so the option may be repeated. The
  // last argument is the "-" for stdin, which puts the id of a resumed session second to last.
  const run = {
    prompt,
    images: args.filter((_, index) => args[index - 1] === "--image").map(readImage),
    resumedId: args[1] === "resume" ? args.at(-2) : undefined,
    server: { url: override("mcp_servers.plovinta.url"), authorization: `Bearer ${token}` },
    hasGateway: existsSync(configFile) && readFileSync(configFile, "utf8").includes("bearer_token"),
  };
  return playRun("codex", run, createVoice());
}

/**
 * Reads an argument of the form `key="value"`. What follows the equals sign is parsed as JSON, so
 * a string needs its quotes. The key must be among the arguments: without it this throws.
 */
function override(key) {
  return JSON.parse(args.find((arg) => arg.startsWith(`${key}=`)).slice(key.length + 1));
}

function readImage(file) {
  // The type comes from the file's ending: a.png gives image/png, and a.jpg gives image/jpeg.
  const mimeType = `image/${extname(file).slice(1).replace("jpg", "jpeg")}`;
  return { mimeType, data: readFileSync(file, "base64") };
}

function createVoice() {
  // Items are numbered through the run: item_0, item_1 and so on.
  let itemCount = 0;
  const newItem = (fields) => ({ id: `item_${itemCount++}`, ...fields });
  return {
    signedOutMessage: "unexpected status 401 Unauthorized",
    usageLimitMessage: 'usage_limit_reached {"resets_in_seconds": 3600}',
    start(id) {
      printJson({ type: "thread.started", thread_id: id });
      printJson({ type: "turn.started" });
    },
    say: (text) => printJson({ type: "item.completed", item: newItem({ type: "agent_message", text }) }),
    startCall(server, tool, toolArgs) {
      // Created once and spread into both records, so that the start and the end of a call share
      // an id.
      const item = newItem({ type: "mcp_tool_call", server, tool, arguments: toolArgs });
      printJson({ type: "item.started", item: { ...item, status: "in_progress" } });
      return (content, isError) => {
        const status = isError ? "failed" : "completed";
        printJson({ type: "item.completed", item: { ...item, status, result: { content }, error: null } });
      };
    },
    finish: () => printJson({ type: "turn.completed", usage: { input_tokens: 1, output_tokens: 1 } }),
    // A failure takes two records, and also the exit code, which `playRun` leaves to the voice.
    fail(message) {
      printJson({ type: "error", message });
      printJson({ type: "turn.failed", error: { message } });
      process.exitCode = 1;
    },
  };
}
