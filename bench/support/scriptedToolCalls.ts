import { setTimeout as wait } from "node:timers/promises";
import { type Reply, readLog } from "../../scripts/standIns/script.mjs";

const CALLS = 200;
const PATIENCE_SECONDS = 120;

/** A scripted agent's reply to the prompt "many calls". Like a model, it thinks between them. */
export const MANY_CALLS: Reply = {
  when: "many calls",
  steps: Array.from({ length: CALLS }, () => [{ tool: "get_deck" }, { waitMs: 50 }]).flat(),
};

/** Waits for those calls, and returns their median time as the agent has measured it. */
export async function medianCallMs(home: string): Promise<number> {
  for (let second = 0; second < PATIENCE_SECONDS; second++) {
    const times = readLog(home).flatMap((entry) => (entry.event === "toolResult" ? [entry.ms] : []));
    if (times.length >= CALLS) return times.sort((a, b) => a - b)[CALLS / 2];
    await wait(1000);
  }
  throw new Error("The agent's tool calls weren't all answered");
}
