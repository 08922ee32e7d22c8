import { type Reply, readLog } from "../../scripts/standIns/script.mjs";

const CALLS = 200;

/** A scripted agent's reply to the prompt "many calls". Like a model, it thinks between them. */
export const MANY_CALLS: Reply = {
  when: "many calls",
  steps: Array.from({ length: CALLS }, () => [{ tool: "get_deck" }, { waitMs: 50 }]).flat(),
};

/** The median time of those calls, as the agent has measured them. */
export function medianCallMs(home: string): number {
  const times = readLog(home).flatMap((entry) => (entry.event === "toolResult" ? [entry.ms] : []));
  if (times.length < CALLS) throw new Error(`Only ${times.length} of ${CALLS} tool calls were answered`);
  return times.slice(-CALLS).sort((a, b) => a - b)[CALLS / 2];
}
