import { samePlain } from "./plainCopy";

/** `target` with whatever `after` holds otherwise than `before` does, field by field. Lists are taken over whole. */
export function withChanges<T>(target: T, before: unknown, after: unknown): T;
export function withChanges(target: unknown, before: unknown, after: unknown): unknown {
  if (samePlain(before, after)) return target;
  const [old, base] = [before ?? {}, target ?? {}];
  if (!isRecord(base) || !isRecord(old) || !isRecord(after)) return after;
  const merged: Record<string, unknown> = {};
  for (const key of new Set([...Object.keys(base), ...Object.keys(after)])) {
    const value = withChanges(base[key], old[key], after[key]);
    if (value !== undefined) merged[key] = value;
  }
  return merged;
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}
