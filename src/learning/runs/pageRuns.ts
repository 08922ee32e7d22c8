// Shared by all runs that this page starts, from the queue or from a style's own tab.

import type { AgentAsker } from "../../composition/agents/agentAsker";
import { agentConnection, agentForJudging, hasReadyProvider } from "../../composition/agents/agentRegistry";
import { selectJudge } from "../../composition/agents/selectJudge";
import type { LearnStyleOptions } from "../pipeline/pipelineTypes";
import { slideThumbnail } from "./slideThumbnails";

export type AgentGetter = () => { agent: AgentAsker; label: string } | null | undefined;

/** By style id: a promise that settles when the last work on the style has ended. */
const locks = new Map<string, Promise<void>>();

/** The user's agent. The relay is ready on a machine without any agent too; that counts as none. */
export const learningAgent: AgentGetter = () =>
  hasReadyProvider(agentConnection()?.status ?? null) ? agentForJudging() : null;

/** The judge of this moment, and small pictures of slides for the agent. */
export function pageRunOptions(): Pick<LearnStyleOptions, "judge" | "renderPng"> {
  return { judge: selectJudge(), renderPng: slideThumbnail };
}

/** Whether a run holds the style or waits for it. */
export function isStyleLocked(styleId: string): boolean {
  return locks.has(styleId);
}

/** Runs `work` once no other run holds the style, so that it is never learned twice at once. */
export async function withStyleLock<T>(styleId: string, work: () => Promise<T>): Promise<T> {
  const earlier = locks.get(styleId);
  let release = () => {};
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  locks.set(styleId, released);
  try {
    if (earlier) await earlier;
    return await work();
  } finally {
    if (locks.get(styleId) === released) locks.delete(styleId);
    release();
  }
}
