// One Claude Code process is kept waiting for its input, so that a rewrite doesn't wait for the agent to boot.
import { type TextOnlyLaunch, type TextOnlyOptions, textOnlyCli } from "./claudeCommand";
import { type CliProcess, spawnCli } from "./cliProcess";

let spare: { key: string; process: CliProcess } | undefined;

export function warmClaude(options: TextOnlyOptions): void {
  const launch = textOnlyCli(options);
  if (!launch || spareFor(launch)) return;
  coolClaude();
  spare = { key: launch.key, process: spawnCli(launch) };
}

export function coolClaude(): void {
  spare?.process.kill();
  spare = undefined;
}

/** The spare when it was started the same way, else a new process. */
export function takeClaude(launch: TextOnlyLaunch): CliProcess {
  const waiting = spareFor(launch);
  if (waiting) spare = undefined;
  return waiting ?? spawnCli(launch);
}

function spareFor({ key }: TextOnlyLaunch): CliProcess | undefined {
  return spare?.key === key && spare.process.alive ? spare.process : undefined;
}
