// A second look at the ends of a deck, where a cover or a closing page is likely even if it looks like content.

import { maxBy } from "../../base/lists";
import type { JudgeAnswer, JudgeQuestion } from "../judge/judgeTypes";
import { type SlideDescription, slideContent } from "./describeSlide";
import { CLOSING_KINDS, CLOSING_QUESTION, COVER_QUESTION } from "./kindQuestions";
import { hasChartOrTable, type KindReading, kindPlausible } from "./ruleKind";

const COVER_YES_AT_LEAST = 0.35;
/** The least probability of all closing kinds together. */
const CLOSING_AT_LEAST = 0.5;

type Ask = (record: SlideDescription, question: JudgeQuestion) => Promise<JudgeAnswer | undefined>;

/**
 * Corrects the kinds of one deck's records, which must be in deck order. Rejects when a question fails. All questions
 * are asked at once, because an agent answers them together.
 */
export async function checkPositions(
  records: readonly SlideDescription[],
  ask: Ask,
  log: (line: string) => void,
): Promise<void> {
  function correct(record: SlideDescription, place: string, { kind, confidence }: KindReading) {
    const percent = Math.round(confidence * 100);
    log(
      `classify: ${record.source} slide ${record.index + 1} is ${place}, read as ${kind} (was ${record.kind}, ${percent}%)`,
    );
    record.kind = kind;
    record.kindConfidence = confidence;
  }

  const [first, ...others] = records;
  const last = others.slice(-2);
  const [cover, ...closings] = await Promise.all([
    first && coverReading(first, ask),
    ...last.map((record) => closingReading(record, ask)),
  ]);
  if (cover) correct(first, "the first slide", cover);
  for (const [i, record] of last.entries()) {
    const closing = closings[i];
    if (closing) correct(record, "among the last two", closing);
  }
}

async function coverReading(record: SlideDescription, ask: Ask): Promise<KindReading | undefined> {
  if (!mayBecome(record, ["cover"])) return undefined;
  const answer = await ask(record, COVER_QUESTION);
  return answer?.type === "noul" && answer.noul >= COVER_YES_AT_LEAST
    ? { kind: "cover", confidence: answer.noul }
    : undefined;
}

async function closingReading(record: SlideDescription, ask: Ask): Promise<KindReading | undefined> {
  if (!mayBecome(record, CLOSING_KINDS)) return undefined;
  const answer = await ask(record, CLOSING_QUESTION);
  if (answer?.type !== "choice") return undefined;
  const probabilityOf = (kind: string) => Math.max(0, answer.probabilities[kind] ?? 0);
  const sum = CLOSING_KINDS.reduce((total, kind) => total + probabilityOf(kind), 0);
  const kind = maxBy(CLOSING_KINDS, probabilityOf);
  // Rounded probabilities may add up to more than 1, which a style refuses to store.
  return kind && sum >= CLOSING_AT_LEAST ? { kind, confidence: Math.min(1, sum) } : undefined;
}

function mayBecome(record: SlideDescription, kinds: readonly string[]): boolean {
  const content = slideContent(record.slide);
  if (kinds.includes(record.kind ?? "") || hasChartOrTable(content)) return false;
  return kinds.some((kind) => kindPlausible(record, kind, content));
}
