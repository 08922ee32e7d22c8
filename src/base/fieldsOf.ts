/** Whether data from outside has named fields. */
export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/** The fields of data from outside; none when it isn't an object. */
export function fieldsOf(value: unknown): Record<string, unknown> {
  return typeof value === "object" && value !== null ? { ...value } : {};
}

/** The entries of data from outside; none when it isn't a list. */
export function listOf(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}
