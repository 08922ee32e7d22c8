/** Arguments of any kind whose members may be read. Lists pass too. */
export type Fields = Readonly<Record<string, unknown>>;

/** Ends the reading of an input. The sentence is all that its sender gets to see. */
export function fail(sentence: string): never {
  throw new Error(sentence);
}

export function isObjectLike(value: unknown): value is Fields {
  return typeof value === "object" && value !== null;
}

export function isFilledText(value: unknown): value is string {
  return typeof value === "string" && value.trim() !== "";
}

export function isTextList(value: unknown): value is string[] {
  return Array.isArray(value) && value.every((entry) => typeof entry === "string");
}

export function isFiniteNumber(value: unknown): value is number {
  return typeof value === "number" && Number.isFinite(value);
}

export function optionalText(value: unknown, path: string): string | undefined {
  if (value !== undefined && typeof value !== "string") fail(`${path} must be a string`);
  return value;
}

export function optionalBoolean(value: unknown, path: string): boolean | undefined {
  if (value !== undefined && typeof value !== "boolean") fail(`${path} must be a boolean`);
  return value;
}
