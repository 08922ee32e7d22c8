// Reading the arguments that several tools share.

import { fieldsOf, isRecord } from "../../base/fieldsOf";
import { type Fields, fail, isFiniteNumber } from "../../chartInput/inputChecks";
import type { Frame } from "../../deck/model/schemas";

export function requireText(value: unknown, name: string): string {
  return givenText(value) ?? fail(`${name} is required`);
}

/** Undefined for an empty text and for anything else. */
export function givenText(value: unknown): string | undefined {
  return typeof value === "string" && value !== "" ? value : undefined;
}

export function parseFrame(frame: unknown): Frame | undefined {
  if (frame === undefined || frame === null) return undefined;
  const { x, y, w, h } = fieldsOf(frame);
  if (!isFiniteNumber(x) || !isFiniteNumber(y) || !isFiniteNumber(w) || !isFiniteNumber(h)) {
    fail("frame needs numeric x, y, w, h");
  }
  return { x, y, w: Math.max(1, w), h: Math.max(1, h) };
}

/** Content of another form is refused: taken as empty, it would wipe the slide that it was meant to fill. */
export function parseContent(content: unknown): Record<string, unknown> {
  if (content === undefined || content === null) return {};
  return isRecord(content)
    ? content
    : fail('content must be an object, for example {"title":"Sales doubled"}');
}

export function withoutFields(fields: Fields, ...names: string[]): Fields {
  return Object.fromEntries(Object.entries(fields).filter(([name]) => !names.includes(name)));
}
