// npm installs an agent on Windows as a batch file. Only a shell can start one, and would read the agent's arguments
// as its own language, so the program that the file names is started in its place.
import { readFileSync } from "node:fs";
import { dirname, join } from "node:path";

/** The last command of the file: a script or program beside it, which gets all arguments. */
const NAMED_PROGRAM = /"%(?:~dp0|dp0%)\\([^"]+)"\s+%\*/i;

/** Commands that aren't such batch files stay as they are. */
export function withoutBatchFile(
  cmd: string,
  args: readonly string[],
): [cmd: string, args: readonly string[]] {
  if (!/\.(cmd|bat)$/i.test(cmd)) return [cmd, args];
  const named = NAMED_PROGRAM.exec(readFileSync(cmd, "utf8"))?.[1];
  if (!named) return [cmd, args];
  const program = join(dirname(cmd), ...named.split("\\"));
  return /\.[cm]?js$/i.test(program) ? [process.execPath, [program, ...args]] : [program, args];
}
