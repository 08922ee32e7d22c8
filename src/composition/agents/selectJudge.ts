// Selects the judge to use.

import { endpoints } from "../../platform/session/endpoints";
import { getAccessToken } from "../../platform/session/session";
import { currentSession } from "../../platform/session/storedSession";
import { createAgentJudge } from "../judge/agentJudge";
import { withJudgeFallback } from "../judge/fallbackJudge";
import { mockJudge, noJudge } from "../judge/fixedJudges";
import type { JudgeCache } from "../judge/judgeCache";
import { isJudgeUnavailable, type Judge } from "../judge/judgeTypes";
import { createSessionJudge } from "../judge/remoteJudge";
import {
  agentConnection,
  agentForJudging,
  agentRegistration,
  hasReadyProvider,
  notifyAgentChange,
} from "./agentRegistry";

/** The judges that remember a refusal of the base judge. A new connection gives that another try. */
interface KeptJudges {
  registration: object | null;
  base: Judge;
  alone: Judge;
  withAgent?: Judge;
}

const agentAnswers: JudgeCache = new Map();
let sessionJudge: Judge | undefined;
let kept: KeptJudges | undefined;

/**
 * Call it anew for every job. Whether the web service has a judge is known only after the first question: see
 * `isJudgeUnavailable`.
 */
export function selectJudge(): Judge {
  const base = baseJudge();
  const agent = agentJudge();
  if (!base.available) return agent ?? noJudge;
  const registration = agentRegistration();
  if (kept?.registration !== registration || kept.base !== base)
    kept = { registration, base, alone: untilUnavailable(base) };
  if (!agent) return kept.alone;
  kept.withAgent ??= withJudgeFallback(base, agent, notifyAgentChange);
  return kept.withAgent;
}

/** The label of the agent that judges since the service refused to. */
export function judgeFallbackLabel(): string | null {
  const hasSwitched = kept?.registration === agentRegistration() && kept.withAgent?.switched;
  return hasSwitched ? (agentForJudging()?.label ?? null) : null;
}

function baseJudge(): Judge {
  if (agentConnection()?.status?.providers.some(({ id }) => id === "mock")) return mockJudge;
  sessionJudge ??= createSessionJudge({
    url: endpoints.judge,
    token: getAccessToken,
    available: () => currentSession() !== null,
  });
  return sessionJudge;
}

/** The relay is ready also on a machine without any agent; it can't judge there. */
function agentJudge(): Judge | undefined {
  const agent = hasReadyProvider(agentConnection()?.status ?? null) ? agentForJudging()?.agent : undefined;
  return agent && createAgentJudge((prompt) => agent.ask(prompt, { mode: "write" }), { cache: agentAnswers });
}

/** Turns into `noJudge` once the service has said that it has none. */
function untilUnavailable(judge: Judge): Judge {
  let current = judge;
  return {
    get name() {
      return current.name;
    },
    get available() {
      return current.available;
    },
    async ask(state, questions) {
      try {
        return await current.ask(state, questions);
      } catch (error) {
        if (!isJudgeUnavailable(error)) throw error;
        current = noJudge;
        return noJudge.ask(state, questions);
      }
    },
  };
}
