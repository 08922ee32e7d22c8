// Short judgments about content: which option fits, how likely a statement is, where something sits on a scale.
// A `Judge` is the judgment service (`remoteJudge`), the user's agent (`agentJudge`), one of them with the other
// behind it (`fallbackJudge`) or a stand-in (`fixedJudges`); `agents/selectJudge` picks the one to use.

/** Passed on unchanged. */
export type JudgeInstructions = string | Readonly<Record<string, unknown>>;

export interface ChoiceQuestion {
  type: "choice";
  instructions: JudgeInstructions;
  /** The description of each option, by its name. */
  criteria: Readonly<Record<string, unknown>>;
}

/** Yes or no: how likely is the statement in the instructions? */
export interface NoulQuestion {
  type: "noul";
  instructions: JudgeInstructions;
  criteria?: unknown;
}

export interface ScoreQuestion {
  type: "score";
  instructions: JudgeInstructions;
  /** The description of each level, from level 0. */
  criteria: readonly unknown[];
}

export interface ChoiceAnswer {
  type: "choice";
  choice: string;
  probabilities: Record<string, number>;
  confidence: number;
}

export interface NoulAnswer {
  type: "noul";
  /** The probability of yes. */
  noul: number;
}

export interface ScoreAnswer {
  type: "score";
  /** May lie between two levels. */
  score: number;
  legend: Record<string, string>;
  probabilities: Record<string, number>;
  confidence: number;
}

export type JudgeQuestion = ChoiceQuestion | NoulQuestion | ScoreQuestion;
export type JudgeAnswer = ChoiceAnswer | NoulAnswer | ScoreAnswer;
/** By question id. */
export type JudgeQuestions = Readonly<Record<string, JudgeQuestion>>;
/** Keyed by question id. If an answer is missing, the caller uses its own default. */
export type JudgeAnswers = Partial<Record<string, JudgeAnswer>>;

export type JudgeErrorCode = "billing" | "auth" | "unavailable" | "network";

/** `name`, `available` and `switched` may change with any answer: read them at every use. */
export interface Judge {
  readonly name: "ruk" | "agent" | "none";
  readonly available: boolean;
  /** Why a judge with a fallback has left its primary for good. */
  readonly switched?: JudgeErrorCode | null;
  /** The state is anything that can be written as JSON. */
  ask(state: unknown, questions: JudgeQuestions): Promise<JudgeAnswers>;
}

export class JudgeError extends Error {
  override readonly name = "JudgeError";

  constructor(
    message: string,
    /** The HTTP status, when one was received. */
    readonly status?: number,
    readonly code?: JudgeErrorCode,
  ) {
    super(message);
  }
}

/** The service's marker, and the failure of `noJudge`. */
export const JUDGE_UNAVAILABLE = "judge_unavailable";

/** Whether a failure only means that there is no judge. Don't report it, and continue without one. */
export function isJudgeUnavailable(error: unknown): boolean {
  return error instanceof JudgeError && (error.code === "unavailable" || error.message === JUDGE_UNAVAILABLE);
}

/** A text as it is, anything else as its JSON. */
export function judgeText(value: unknown): string {
  return typeof value === "string" ? value : (JSON.stringify(value) ?? "");
}

/** The question for a state of the form { items }, of which it concerns only one. */
export function questionAboutItem(question: JudgeQuestion, item: string): JudgeQuestion {
  const about = "judge only this item under the state's items";
  return { ...question, instructions: { item, about, instructions: question.instructions } };
}
