/** One fault that a schema found. */
export interface Issue {
  path: readonly PropertyKey[];
  message: string;
}

/** The first six faults as one text: "slides.0.elements.1.w: Too small …; …". */
export function formatIssues(issues: readonly Issue[]): string {
  return issues
    .slice(0, 6)
    .map(({ path, message }) => `${path.map(String).join(".") || "(root)"}: ${message}`)
    .join("; ");
}
