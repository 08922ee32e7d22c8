import { type Judge, JudgeError, type JudgeErrorCode } from "./judgeTypes";

/** Network failures in a row after which the primary judge is given up. */
const NETWORK_SWITCH_AFTER = 3;

const REASONS: Record<JudgeErrorCode, string> = {
  billing: "out of credits",
  auth: "not signed in",
  unavailable: "not reachable",
  network: "not reachable",
};

/** Asks the primary judge until it runs out of credits, loses its sign-in or can't be reached; then the fallback for good. */
export function withJudgeFallback(
  primary: Judge,
  fallback: Judge,
  onSwitch?: (reason: JudgeErrorCode) => void,
): Judge {
  let switched: JudgeErrorCode | null = null;
  let networkFailures = 0;
  const isPrimaryInUse = () => switched === null && primary.available;

  function noteFailure(error: unknown): void {
    const code = error instanceof JudgeError ? error.code : undefined;
    if (code === "network") networkFailures++;
    if (switched || !code || (code === "network" && networkFailures < NETWORK_SWITCH_AFTER)) return;
    switched = code;
    onSwitch?.(code);
  }

  return {
    get name() {
      return isPrimaryInUse() ? primary.name : fallback.name;
    },
    get available() {
      return isPrimaryInUse() || fallback.available;
    },
    get switched() {
      return switched;
    },
    async ask(state, questions) {
      if (isPrimaryInUse()) {
        try {
          const answers = await primary.ask(state, questions);
          networkFailures = 0;
          return answers;
        } catch (error) {
          noteFailure(error);
          if (!switched) throw error;
        }
      }
      return fallback.ask(state, questions);
    },
  };
}

export function judgeFallbackMessage(reason: JudgeErrorCode): string {
  return `Ruk unavailable (${REASONS[reason]}) — using Claude for judgments`;
}
