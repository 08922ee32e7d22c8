/*
 * Puts a cache in front of a judge, so that a question already answered for the same state and
 * model costs no request. Each question's key is built from the model, a hash of the state and a
 * hash of the question, while its id stays out, so the same question under another id still hits.
 * Misses go out in one call, and their answers are stored on return.
 */
import { isRecord } from "../../base/fieldsOf";
import type { JudgeAnswer, JudgeAnswers, JudgeQuestion, JudgeQuestions } from "./judgeTypes";

export const JUDGE_CACHE_SIZE = 4000;

/** Answers by the content of their state and question, oldest first. */
export type JudgeCache = Map<string, JudgeAnswer>;

/** Asks only questions whose answers aren't cached. */
export async function cachedAsk(
  cache: JudgeCache,
  modelKey: string,
  state: unknown,
  questions: JudgeQuestions,
  askMissing: (questions: JudgeQuestions) => Promise<JudgeAnswers>,
): Promise<JudgeAnswers> {
  const stateHash = stableHash(state);
  const known: JudgeAnswers = {};
  const missing: Record<string, JudgeQuestion> = {};
  const missingKeys = new Map<string, string>();
  for (const [id, question] of Object.entries(questions)) {
    const key = `${modelKey}|${stateHash}|${stableHash(question)}`;
    const answer = cache.get(key);
    if (answer) known[id] = answer;
    else {
      missing[id] = question;
      missingKeys.set(id, key);
    }
  }
  if (missingKeys.size === 0) return known;
  // A rejection passes straight to the caller, so nothing is stored and the known answers aren't
  // returned either.
  const fresh = await askMissing(missing);
  for (const [id, key] of missingKeys) {
    const answer = fresh[id];
    if (answer) remember(cache, key, answer);
  }
  return { ...known, ...fresh };
}

/** The same for equal data, whatever the order of its fields. Not for security. */
export function stableHash(value: unknown): string {
  const text = canonicalJson(value);
  let first = 0x811c9dc5;
  let second = 0x9747b28c;
  for (let i = 0; i < text.length; i++) {
    const unit = text.charCodeAt(i);
    first = Math.imul(first ^ unit, 0x01000193);
    second = Math.imul(second ^ unit, 0x5bd1e995);
    // Multiplying only carries bits upwards, so this shift brings high bits back into the low
    // ones.
    second ^= second >>> 15;
  }
  return [first >>> 0, second >>> 0, text.length].map((part) => part.toString(36)).join("");
}

function remember(cache: JudgeCache, key: string, answer: JudgeAnswer): void {
  // Replacing a stored key doesn't grow the map, so nothing has to go. A Map lists its keys in
  // insertion order, so the first one is the oldest.
  if (cache.size >= JUDGE_CACHE_SIZE && !cache.has(key)) {
    const [oldest] = cache.keys();
    cache.delete(oldest);
  }
  cache.set(key, answer);
}

function canonicalJson(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(canonicalJson).join(",")}]`;
  if (!isRecord(value)) return JSON.stringify(value) ?? "null";
  const keys = Object.keys(value)
    .filter((key) => value[key] !== undefined)
    .sort();
  return `{${keys.map((key) => `${JSON.stringify(key)}:${canonicalJson(value[key])}`).join(",")}}`;
}
