import type { RunErrorCode } from "../protocol";

type FailureCode = Exclude<RunErrorCode, "not_installed">;

/** A team run's failure, with a sentence for the user. */
export class RunFailure extends Error {
  constructor(
    message: string,
    readonly code?: FailureCode,
  ) {
    super(message);
  }
}

export const TEAM_SIGN_IN_MESSAGE = "Sign in to Plovinta to use your team's model.";

export function codeOfStatus(status: number): FailureCode | undefined {
  if (status === 401 || status === 403) return "auth";
  return status === 429 ? "usage_limit" : undefined;
}

/** `type` is that of an error event in the stream. */
export function codeOfType(type: unknown): FailureCode | undefined {
  if (type === "authentication_error" || type === "permission_error") return "auth";
  return type === "rate_limit_error" ? "usage_limit" : undefined;
}
