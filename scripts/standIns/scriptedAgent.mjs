// Shared by the stand-ins for Claude Code and Codex, which differ in their command lines and output formats.
import { spawn } from "node:child_process";
import { randomUUID } from "node:crypto";
import { text as readAll } from "node:stream/consumers";
import { setTimeout as wait } from "node:timers/promises";
import { changeScript, log, scriptOf } from "./script.mjs";

const COMMAND_NOT_FOUND = 127;
/**
 * Separates the user's prompt from the JSON of the context; `playRun` splits at it.
 */
const CONTEXT_HEADING = "\n\nContext (what the user is looking at):\n";
/** Even a failed test leaves nothing running for longer. */
const LONGEST_STAY_MS = 120_000;

export const args = process.argv.slice(2);
/**
 * Undefined when the option is absent or is the last argument.
 */
export const optionValue = (option) => (args.includes(option) ? args[args.indexOf(option) + 1] : undefined);
export const printJson = (record) => console.log(JSON.stringify(record));

/** A stand-in always stays on the search path, ahead of any real agent. "Not installed" is its exit code. */
export function exitUnlessInstalled(agent) {
  if (scriptOf(agent).installed) return;
  console.error(`${agent} is not installed: command not found`);
  process.exit(COMMAND_NOT_FOUND);
}

/** Plays the agent's "install" or "signIn"; `effect` is what a success changes in its script. */
export async function playSetup(agent, name, usualLines, effect) {
  // What the script leaves out is filled in here, so an agent without an entry still plays the
  // usual lines.
  const { lines = usualLines, pauseMs = 100, error, hasNoEffect } = scriptOf(agent)[name] ?? {};
  log(agent, { event: "start", args: [name] });
  for (const line of lines) {
    console.log(line);
    await wait(pauseMs);
  }
  // An error leaves the script unchanged. After a success, an unlisted agent that was installed
  // has `installed` true but `signedIn` still false, so a sign-in must follow.
  if (error) {
    console.error(error);
    process.exitCode = 1;
  } else if (!hasNoEffect) changeScript(agent, effect);
}

/** Waits for the run's input, as a spare process does. */
export function awaitInput(agent) {
  // A listener replaces Node's default of ending at this signal, so the process stays.
  if (scriptOf(agent).ignoresSigterm) process.on("SIGTERM", () => console.error("SIGTERM ignored"));
  log(agent, { event: "start", args });
  // Resolves when stdin ends, with an empty text if nothing was written.
  return readAll(process.stdin);
}

/** Answers one prompt. `voice` prints the lines of the agent's own format. */
export async function playRun(agent, { system, prompt, images, resumedId, server, hasGateway }, voice) {
  // Read after the input has arrived, so a process that waited as a spare plays the script as it
  // is now.
  const script = scriptOf(agent);
  const sessionId = resumedId ?? randomUUID();
  const variables = Object.keys(process.env);
  log(agent, { event: "prompt", args, system, prompt, images, sessionId, isResumed: !!resumedId, variables });
  if (script.leavesChild) leaveChild(agent, script.leavesChild === "holdingOutput");
  // Comes before the failures below, so that they too belong to a started session.
  voice.start(sessionId);

  // With a gateway, a run needs no sign-in.
  if (!script.signedIn && !hasGateway) return voice.fail(voice.signedOutMessage);
  if (script.usageLimit) return voice.fail(voice.usageLimitMessage);
  const client = server && (await connect(agent, server));
  const { steps, match } = chooseReply(script.replies ?? [], prompt);
  // Without the heading, the split leaves the whole prompt, which then stands in as the context.
  const values = { match, context: jsonOrText(prompt.split(CONTEXT_HEADING).at(-1)) };
  await playSteps(agent, steps, values, client, voice);
  await client?.close();
  if (script.lingers) await wait(LONGEST_STAY_MS);
}

function leaveChild(agent, holdsOutput) {
  // A signal ignored by the shell stays ignored after `exec`, which also keeps the process id, so
  // the logged id is that of `sleep`. It lasts 120000 / 1000 = 120 seconds.
  const program = `trap "" TERM; exec sleep ${LONGEST_STAY_MS / 1000}`;
  // An inherited output stays open as long as the child lives, so its reader sees no end when the
  // agent exits.
  const child = spawn("/bin/sh", ["-c", program], { stdio: holdsOutput ? "inherit" : "ignore" });
  // Lets this process end without waiting for the child.
  child.unref();
  log(agent, { event: "child", childPid: child.pid });
}

async function connect(agent, { url, authorization }) {
  // Loaded here, so that commands and runs without a server don't need the package.
  const { Client } = await import("@modelcontextprotocol/sdk/client/index.js");
  const { StreamableHTTPClientTransport } = await import(
    "@modelcontextprotocol/sdk/client/streamableHttp.js"
  );
  const client = new Client({ name: agent, version: "1" });
  const requestInit = { headers: { authorization } };
  await client.connect(new StreamableHTTPClientTransport(new URL(url), { requestInit }));
  log(agent, { event: "tools", names: (await client.listTools()).tools.map(({ name }) => name) });
  return client;
}

/**
 * The order counts: a reply without `when` matches every prompt and hides those after it. The
 * match is kept for its groups.
 */
function chooseReply(replies, prompt) {
  for (const { when = "", steps } of replies) {
    const match = new RegExp(when, "i").exec(prompt);
    if (match) return { steps, match };
  }
  return { steps: [{ text: "Done." }] };
}

async function playSteps(agent, steps, values, client, voice) {
  let lastText = "";
  for (const written of steps) {
    // Filled just before it is played, so that `{{result…}}` sees the latest tool call.
    const step = fill(written, values);
    // Failing and exiting both skip the remaining steps and `finish`; `playRun` still closes the
    // client.
    if ("fail" in step) return voice.fail(step.fail);
    if ("exit" in step) {
      process.stderr.write(step.stderr ?? "");
      process.exitCode = step.exit;
      return;
    }
    if ("text" in step) {
      lastText = step.text;
      await voice.say(step.text, step.wordPauseMs);
    } else if ("tool" in step) values.result = await callTool(agent, client, step, voice);
    else if ("otherTool" in step) {
      const finishCall = voice.startCall(step.server, step.otherTool, step.args ?? {});
      finishCall([{ type: "text", text: step.result ?? "" }], step.fails === true);
    } else if ("waitMs" in step) await wait(step.waitMs);
    else console.log(typeof step.print === "string" ? step.print : JSON.stringify(step.print));
  }
  // Only the last text becomes the result; it is empty if no step had one.
  voice.finish(lastText);
}

async function callTool(agent, client, { tool, args: toolArgs = {} }, voice) {
  const finishCall = voice.startCall("plovinta", tool, toolArgs);
  const start = performance.now();
  const { content, isError } = await client.callTool({ name: tool, arguments: toolArgs });
  log(agent, { event: "toolResult", tool, isError, content, ms: performance.now() - start });
  finishCall(content, isError);
  // The text parts are joined before parsing, so {"slides":[{"id":"s1"}]} lets a later step write
  // `{{result.slides.0.id}}` for s1.
  return jsonOrText(content.map((part) => part.text ?? "").join(""));
}

function fill(value, values) {
  // Walks the path one key at a time: "match.1" reads `values.match`, then its first group. A path
  // that leads nowhere puts the word "undefined" into the text.
  const lookUp = (_, path) => path.split(".").reduce((found, key) => found?.[key], values);
  const fillText = (_, item) => (typeof item === "string" ? item.replace(/\{\{([\w.]+)\}\}/g, lookUp) : item);
  // The round trip through JSON visits strings at any depth and returns a copy, so the written
  // step keeps its placeholders.
  return JSON.parse(JSON.stringify(value), fillText);
}

function jsonOrText(text) {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}
