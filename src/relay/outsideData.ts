// Lenient readers for JSON from agents and clients: what is missing or of another type reads as empty.
import { fieldsOf, listOf } from "../base/fieldsOf";
import { parseJson } from "../base/parseJson";

export type Fields = Record<string, unknown>;

/** The fields of a JSON object; none when the text is anything else. */
export function jsonFields(text: string): Fields {
  return fieldsOf(parseJson(text));
}

export function recordsOf(value: unknown): Fields[] {
  return listOf(value).map(fieldsOf);
}

export function textOf(value: unknown): string {
  return typeof value === "string" ? value : "";
}

/** Any JSON value as text; empty for none. */
export function asText(value: unknown): string {
  if (value === undefined || value === null) return "";
  return typeof value === "object" ? JSON.stringify(value) : String(value);
}

export function oneOf<T>(choices: readonly T[], value: unknown): T | undefined {
  return choices.find((choice) => choice === value);
}
