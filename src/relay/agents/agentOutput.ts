import { type Fields, jsonFields } from "../outsideData";
import type { ProviderResult } from "../runs/providerContract";
import { type CliProcess, lingerGuard } from "./cliProcess";

/** Follows one run through an agent's output format. */
export interface OutputReader {
  /** Returns true for the line with which the agent ends its turn. */
  read(line: Fields): boolean;
  /** Undefined if the agent has reported neither an answer nor a failure. */
  result(): ProviderResult | undefined;
}

/** Gives a process its input, and its JSON lines to the reader. The exit code counts only when there is no result. */
export async function readAgent(
  agent: { name: string; process: CliProcess; input: string },
  reader: OutputReader,
  signal: AbortSignal,
): Promise<ProviderResult> {
  const guard = lingerGuard(signal);
  const startedAt = Date.now();
  let durationMs: number | undefined;
  const onLine = (line: string) => {
    if (!reader.read(jsonFields(line))) return;
    durationMs = Date.now() - startedAt;
    guard.finished();
  };
  const { code, stderrTail } = await agent.process.run(onLine, guard.signal, agent.input);
  guard.release();
  const result = reader.result();
  if (!result) throw new Error(stderrTail || `${agent.name} exited with code ${code}`);
  return { ...result, durationMs };
}
