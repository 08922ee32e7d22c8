import { spawn } from "node:child_process";
import type { LocalProviderId } from "../../agent/protocol";
import { errorMessage } from "../../base/errorMessage";
import { AS_TREE, closeAfterExit, killTree } from "../agents/processTree";
import { whenAborted } from "../whenAborted";
import { cliEnv, findBinary } from "./agentEnvironment";
import { INSTALL_COMMAND, type ProviderSpec, SPECS } from "./agentSpecs";

export const COMMAND_MISSING = "Installed, but the command was not found";

const INSTALL_TIMEOUT_MS = 5 * 60_000;
const SIGN_IN_TIMEOUT_MS = 10 * 60_000;
const TAIL_LENGTH = 600;
const SHOWN_LINE_LENGTH = 140;
/** A sign-in opens the user's browser, which inherits the output and rightly stays open. */
const OUTPUT_GRACE_MS = 500;

const ESCAPE = "\u001b";
const BELL = "\u0007";
const TERMINAL_CODES = new RegExp(
  `${ESCAPE}\\[[\\d;?]*[A-Za-z]|${ESCAPE}\\].*?(?:${BELL}|${ESCAPE}\\\\)`,
  "gs",
);

export interface StepContext {
  onLine(line: string): void;
  signal: AbortSignal;
}

/** Resolves with the reason of its failure, or with nothing. */
export type SetupStep = (context: StepContext) => Promise<string | undefined>;

export interface SetupSteps {
  install: SetupStep;
  signIn: SetupStep;
}

export function realSteps(provider: LocalProviderId): SetupSteps {
  const env = cliEnv();
  const installEnv = provider === "codex" ? { ...env, CODEX_NON_INTERACTIVE: "1" } : env;
  const [shell, ...shellArgs] =
    process.platform === "win32"
      ? ["powershell.exe", "-NoProfile", "-ExecutionPolicy", "Bypass", "-Command", INSTALL_COMMAND[provider]]
      : ["bash", "-c", downloadThenRun(SPECS[provider])];
  return {
    install: runStep(shell, shellArgs, installEnv, INSTALL_TIMEOUT_MS, "The install took too long"),
    async signIn(context) {
      const program = findBinary(provider, env);
      if (!program) return COMMAND_MISSING;
      return runStep(
        program,
        SPECS[provider].signInArgs,
        env,
        SIGN_IN_TIMEOUT_MS,
        "Sign-in timed out",
      )(context);
    },
  };
}

/**
 * The script has no checksum to hold it against. It is run only when it has arrived whole, and over HTTPS at every
 * redirect: through a pipe, a shell would also carry out the first half of one.
 */
function downloadThenRun({ installer }: ProviderSpec): string {
  return `script=$(curl -fsSL --proto =https ${installer.url}) && printf '%s\\n' "$script" | ${installer.shell}`;
}

export function runStep(
  cmd: string,
  args: readonly string[],
  env: NodeJS.ProcessEnv,
  timeoutMs: number,
  timeoutMsg: string,
): SetupStep {
  return ({ onLine, signal }) =>
    new Promise<string | undefined>((resolve) => {
      const child = spawn(cmd, args, { env, stdio: ["ignore", "pipe", "pipe"], ...AS_TREE });
      let lastLine = "";
      let hasTimedOut = false;

      const read = (text: string) => {
        for (const line of cleanLines(text)) {
          lastLine = line.slice(-TAIL_LENGTH);
          // An address may carry a one-time code, and is of no use where it can't be clicked.
          if (!/https?:\/\//.test(line)) onLine(line.slice(0, SHOWN_LINE_LENGTH));
        }
      };
      child.stdout.setEncoding("utf8").on("data", read);
      child.stderr.setEncoding("utf8").on("data", read);
      child.on("error", (error) => (lastLine = error.message));

      const timer = setTimeout(() => {
        hasTimedOut = true;
        killTree(child);
      }, timeoutMs);
      const unsubscribe = whenAborted(signal, () => killTree(child));
      closeAfterExit(child, OUTPUT_GRACE_MS);
      child.once("close", (code) => {
        clearTimeout(timer);
        unsubscribe();
        if (hasTimedOut) resolve(timeoutMsg);
        else resolve(code === 0 ? undefined : lastLine || `Exited with code ${code}`);
      });
    }).catch(errorMessage);
}

/** Installers draw for a terminal: in colours, and with progress bars that a carriage return redraws. */
function cleanLines(text: string): string[] {
  return text
    .replace(TERMINAL_CODES, "")
    .split(/[\r\n]+/)
    .map((line) => line.trim())
    .filter(Boolean);
}
