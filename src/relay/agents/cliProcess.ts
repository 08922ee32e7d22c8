// The process layer under the command-line agents: output as lines, and an end that leaves nothing running.
import { type ChildProcessWithoutNullStreams, spawn } from "node:child_process";
import { errorMessage } from "../../base/errorMessage";
import { fieldsOf } from "../../base/fieldsOf";
import { whenAborted } from "../whenAborted";
import { withoutBatchFile } from "./batchFile";
import { AS_TREE, closeAfterExit, FORCE_AFTER_MS, killTree, leaveNothingBehind } from "./processTree";

const STDERR_TAIL = 1500;
const LINGER_MS = 2000;

export interface CliOptions {
  cmd: string;
  args: readonly string[];
  cwd?: string;
  /** The whole environment: nothing of this process's own is added. */
  env: NodeJS.ProcessEnv;
}

export interface CliExit {
  /** Null when a signal ended the process. */
  code: number | null;
  stderrTail: string;
}

export interface CliProcess {
  readonly alive: boolean;
  /** Writes the input and resolves when the process has closed. Called once. */
  run(onLine: (line: string) => void, signal: AbortSignal, stdin?: string): Promise<CliExit>;
  kill(): void;
}

/** Starts the process at once; what it prints before `run` is kept for it. Never throws. */
export function spawnCli({ cmd, args, cwd, env }: CliOptions): CliProcess {
  try {
    return watch(spawn(...withoutBatchFile(cmd, args), { cwd, env, ...AS_TREE }));
  } catch (error) {
    const exit = { code: null, stderrTail: whyNotStarted(error) };
    return { alive: false, run: async () => exit, kill: () => undefined };
  }
}

export function runCli(
  options: CliOptions & { onLine(line: string): void; signal: AbortSignal; stdin?: string },
): Promise<CliExit> {
  return spawnCli(options).run(options.onLine, options.signal, options.stdin);
}

export interface LingerGuard {
  signal: AbortSignal;
  /** Call it when the agent has given its answer: it then has two seconds to exit by itself. */
  finished(): void;
  release(): void;
}

export function lingerGuard(parent: AbortSignal): LingerGuard {
  const controller = new AbortController();
  const abort = () => controller.abort();
  return {
    signal: controller.signal,
    finished: () => void setTimeout(abort, LINGER_MS).unref(),
    release: whenAborted(parent, abort),
  };
}

function watch(child: ChildProcessWithoutNullStreams): CliProcess {
  const queued: string[] = [];
  let consume = (line: string): unknown => queued.push(line);
  let stderr = "";
  let isOpen = true;

  const deliver = (line: string) => {
    try {
      consume(line);
    } catch (error) {
      console.error("[relay] a line of the agent was dropped:", errorMessage(error));
    }
  };
  const lines = splitLines(deliver);
  const kill = () => killTree(child);

  child.on("error", (error) => (stderr += `\n${error.message}`));
  child.stdout.setEncoding("utf8").on("data", lines.add);
  child.stderr.setEncoding("utf8").on("data", (text) => (stderr = (stderr + text).slice(-STDERR_TAIL)));
  // If an agent exits without reading its input, its exit code and output explain why.
  child.stdin.on("error", () => child.stdin.destroy());
  // Processes left behind by the agent would keep the output open, and with it the run and its slot.
  leaveNothingBehind(child);
  closeAfterExit(child, FORCE_AFTER_MS + 200);
  const closed = new Promise<CliExit>((resolve) =>
    child.once("close", (code) => {
      lines.flush();
      isOpen = false;
      resolve({ code, stderrTail: stderr.trim() });
    }),
  );

  return {
    get alive() {
      return isOpen;
    },
    // Once the process has closed, its id may belong to another.
    kill: () => isOpen && kill(),
    run(onLine, signal, stdin = "") {
      consume = onLine;
      for (const line of queued.splice(0)) deliver(line);
      if (!isOpen) return closed;
      const unsubscribe = whenAborted(signal, kill);
      child.stdin.end(stdin);
      return closed.finally(unsubscribe);
    },
  };
}

/** Only new text is searched for line feeds, as one line can contain a picture of several megabytes. */
function splitLines(onLine: (line: string) => void) {
  let unfinished = "";
  function flush() {
    const line = unfinished.trim();
    unfinished = "";
    if (line) onLine(line);
  }
  function add(text: string) {
    text.split("\n").forEach((piece, index) => {
      if (index > 0) flush();
      unfinished += piece;
    });
  }
  return { add, flush };
}

/** Node's own messages quote the offending argument, which may be a whole prompt or hold a key. */
function whyNotStarted(error: unknown): string {
  switch (fieldsOf(error).code) {
    case "E2BIG":
    case "ENAMETOOLONG":
      return "The agent's instructions are too long to start it. Shorten the company profile or its writing rules.";
    case "ERR_INVALID_ARG_VALUE":
      return "The agent's instructions hold a NUL character. Remove it from the company profile or the model's name.";
    default:
      return errorMessage(error);
  }
}
