// Writes questions as a prompt for an agent, and parses its reply.

import { clamp, clamp01 } from "../../base/clamp";
import { isRecord } from "../../base/fieldsOf";
import { findJson } from "../../base/findJson";
import {
  type ChoiceAnswer,
  type JudgeAnswer,
  type JudgeAnswers,
  type JudgeQuestion,
  type JudgeQuestions,
  judgeText,
  type ScoreAnswer,
} from "./judgeTypes";

const YES_OR_NO = new Map([
  ["yes", 1],
  ["true", 1],
  ["no", 0],
  ["false", 0],
]);

export function judgePrompt(state: unknown, questions: JudgeQuestions): string {
  const firstUses = new Map<string, string>();
  const described = Object.entries(questions).map(([id, question]) => [
    id,
    onceEach(describeQuestion(question), id, firstUses),
  ]);
  return [
    "Answer these judgment questions about the state. Judge quickly from the state alone; do not use tools.",
    "Reply with one JSON object and nothing else: each question id maps to its answer in the form its `reply` field describes.",
    `State:\n${judgeText(state)}`,
    `Questions:\n${JSON.stringify(Object.fromEntries(described), null, 1)}`,
  ].join("\n\n");
}

function describeQuestion(question: JudgeQuestion): Record<string, unknown> {
  const { type, instructions, criteria } = question;
  if (type === "choice") return { type, instructions, options: criteria, reply: "exactly one option name" };
  if (type === "noul")
    return { type, instructions, criteria, reply: "probability of yes, a number from 0 to 1" };
  return { type, instructions, levels: { ...criteria }, reply: `a number from 0 to ${criteria.length - 1}` };
}

/** Shorter texts may stand there twice. */
const LONG_TEXT = 200;

/** Questions about many items share their options and instructions, which would otherwise fill most of the prompt. */
function onceEach(
  fields: Record<string, unknown>,
  id: string,
  firstUses: Map<string, string>,
): Record<string, unknown> {
  const named = Object.entries(fields).map(([name, value]) => {
    const text = judgeText(value);
    if (text.length < LONG_TEXT) return [name, value];
    const first = firstUses.get(text);
    if (first) return [name, `the same ${name} as in ${JSON.stringify(first)}`];
    firstUses.set(text, id);
    // What is asked about an item is wrapped in the item's name.
    return [name, name === "instructions" && isRecord(value) ? onceEach(value, id, firstUses) : value];
  });
  return Object.fromEntries(named);
}

/** The first JSON record in a text, whatever prose or code fences surround it. */
export function extractJsonObject(text: string): Record<string, unknown> | undefined {
  const value = findJson(text, isRecord);
  return isRecord(value) ? value : undefined;
}

/** Answers that are missing or can't be read are left out. `keyOf` gives a question's key in the reply. */
export function parseJudgeAnswers(
  reply: string,
  questions: JudgeQuestions,
  keyOf = (id: string) => id,
): JudgeAnswers {
  const record = extractJsonObject(reply) ?? {};
  const answers: JudgeAnswers = {};
  for (const [id, question] of Object.entries(questions)) {
    const answer = Object.hasOwn(record, keyOf(id)) && parseJudgeAnswer(question, record[keyOf(id)]);
    if (answer) answers[id] = answer;
  }
  return answers;
}

export function parseJudgeAnswer(question: JudgeQuestion, raw: unknown): JudgeAnswer | undefined {
  const value = isRecord(raw) ? (raw[question.type] ?? raw.answer ?? raw.value) : raw;
  if (value === undefined || value === null || typeof value === "object") return undefined;
  const text = String(value).trim().toLowerCase();
  if (question.type === "choice") {
    const options = Object.keys(question.criteria);
    const choice =
      options.find((name) => name === value) ?? options.find((name) => name.toLowerCase() === text);
    return choice === undefined ? undefined : choiceAnswer(options, choice);
  }
  const number = (question.type === "noul" ? YES_OR_NO.get(text) : undefined) ?? Number(text);
  if (text === "" || !Number.isFinite(number)) return undefined;
  return question.type === "noul"
    ? { type: "noul", noul: clamp01(number) }
    : scoreAnswer(question.criteria, number);
}

/** The answer of a judge that names an option without weighing the others. */
export function choiceAnswer(options: readonly string[], choice: string): ChoiceAnswer {
  const probabilities = Object.fromEntries(options.map((name) => [name, name === choice ? 1 : 0]));
  return { type: "choice", choice, probabilities, confidence: 1 };
}

export function scoreAnswer(levels: readonly unknown[], value: number): ScoreAnswer {
  const score = clamp(value, 0, levels.length - 1);
  return {
    type: "score",
    score,
    legend: Object.fromEntries(levels.map((level, i) => [i, judgeText(level)])),
    probabilities: Object.fromEntries(levels.map((_, i) => [i, i === Math.round(score) ? 1 : 0])),
    confidence: 1,
  };
}
