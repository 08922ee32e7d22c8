export function fileFeedbackIssue(issue: {
  feedback: string;
  model?: unknown;
  /** The chart element that the note points at. */
  target?: string;
  source?: string;
  /** Owner and name, separated by a slash. */
  repo: string | null;
}): Promise<{ url: string }>;
