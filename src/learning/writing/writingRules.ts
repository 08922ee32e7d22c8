/*
 * Turns writing measurements into style rules and a short summary, and reads the same kind of
 * result from an agent's reply. Both ways end in `learnedRule`, whose id prefix lets a later run
 * tell these rules from the user's own. Derived rules appear once a count or share reaches its
 * threshold, and those for titles and bullets take their good example from the deck's samples.
 * Parsed rules are filtered, limited in number and given ids that differ from each other.
 */
import { fieldsOf, listOf } from "../../base/fieldsOf";
import { plainCopy } from "../../base/plainCopy";
import { collapseSpaces } from "../../base/words";
import type { WritingRule } from "../../deck/style/styleSchema";
import { replyText } from "../pipeline/agentQuestions";
import { percentText } from "../statistics";
import {
  hasNumber,
  hasVerb,
  startsWithVerb,
  type WritingMeasurements,
  type WritingSamples,
  wordCount,
} from "./measureWriting";

/**
 * Holds at least one rule when it comes from `parseAgentWritingRules`; the summary and the tones
 * may still be empty.
 */
export interface AgentWriting {
  rules: WritingRule[];
  summary: string;
  tone: string[];
}

/** Prefix of the ids of learned rules, which the next analysis replaces. */
export const LEARNED_PREFIX = "learned-";
const MOST_AGENT_RULES = 12;
const MOST_TONES = 5;
/** Bullets count as having no periods below this share. */
const FEW_PERIODS = 0.3;

export function deriveWritingRules(measured: WritingMeasurements, samples: WritingSamples): WritingRule[] {
  // With two titles, a single one would move a share by half, so title rules wait for three.
  // Bullets and source lines are judged on their own, so a deck with few titles can still give
  // rules.
  const rules = measured.titles >= 3 ? titleRules(measured, samples.titles) : [];
  if (measured.bullets >= 5) rules.push(bulletRule(measured, samples.bullets));
  if (measured.sourceLine >= 0.5) {
    const examples = { good: "Source: Company data, 2025", bad: "Chart without a footnote" };
    rules.push(learnedRule("source-line", "A source line on every data slide", examples));
  }
  return rules;
}

export function writingSummary(measured: WritingMeasurements): string {
  // Without titles there is no summary, even if bullets were measured; the caller then falls back
  // to the text it already has.
  if (measured.titles === 0) return "";
  const { titleWordsMean, titleWordsP90, sentence, withNumber, titleCase } = measured;
  const { bullets, bulletWordsMean, bulletPeriod, sourceLine } = measured;
  const length = `${Math.round(titleWordsMean)} words (90% under ${Math.round(titleWordsP90)})`;
  const content = `${percentText(sentence)} with a verb and ${percentText(withNumber)} with a number`;
  // The same threshold as in `bulletRule`, so that summary and rule agree about periods.
  const ending = bulletPeriod < FEW_PERIODS ? "carry no trailing period" : "end with a period";
  // A sentence without data is false here and gets filtered out before joining, which avoids stray
  // spaces.
  return [
    `Action titles average ${length}, ${content}, in ${titleCase >= 0.5 ? "Title Case" : "sentence case"}.`,
    bullets > 0 && `Commentary bullets average ${Math.round(bulletWordsMean)} words and ${ending}.`,
    sourceLine > 0 && `${percentText(sourceLine)} of content slides carry a source line.`,
  ]
    .filter(Boolean)
    .join(" ");
}

/** Undefined for a reply without a usable rule. */
export function parseAgentWritingRules(reply: unknown): AgentWriting | undefined {
  const { rules: given, summary, tone } = fieldsOf(reply);
  const rules: WritingRule[] = [];
  for (const { rule, good, bad } of listOf(given).map(fieldsOf)) {
    // An unusable entry is skipped and doesn't spoil the rest of the reply. A rule needs six
    // characters, so "Short" with its five is left out, and such entries don't use up the limit of
    // twelve.
    if (replyText(rule).length < 6 || rules.length === MOST_AGENT_RULES) continue;
    const text = oneLine(rule);
    // A blank example becomes undefined, so that it doesn't pass for an example.
    const examples = { good: oneLine(good) || undefined, bad: oneLine(bad) || undefined };
    rules.push(learnedRule(unusedSlug(text, rules), text, examples));
  }
  if (rules.length === 0) return undefined;
  return {
    rules,
    summary: oneLine(summary),
    tone: listOf(tone).map(oneLine).filter(Boolean).slice(0, MOST_TONES),
  };
}

function titleRules(measured: WritingMeasurements, titles: readonly string[]): WritingRule[] {
  const rules: WritingRule[] = [];
  /** Each rule gets another title as its example, as long as there is one. */
  function add(slug: string, rule: string, fits: (title: string) => boolean, more: Partial<WritingRule>) {
    const fitting = titles.filter(fits);
    // A title that an earlier rule shows is used again only when no other fits, and without a
    // fitting title the example stays undefined. The order of the `add` calls therefore decides
    // which rule gets which title.
    const good = fitting.find((title) => !rules.some((other) => other.good === title)) ?? fitting[0];
    rules.push(learnedRule(slug, rule, { good, ...more }));
  }

  const mean = Math.round(measured.titleWordsMean);
  // A 90th percentile below 8 still allows 8 words, and the lower bound stays at 3 or more. A mean
  // of 7.3 and a percentile of 11 give "3-11 words", with an example of 5 to 11 words.
  const limit = Math.max(8, Math.round(measured.titleWordsP90));
  add(
    "title-length",
    `Titles run ${Math.max(3, mean - 4)}-${limit} words, never more than two lines`,
    (title) => wordCount(title) >= mean - 2 && wordCount(title) <= limit,
    { limit, bad: "A title that needs three lines of explanation before it reaches the point" },
  );
  if (measured.sentence >= 0.6) {
    const rule = "Titles are full sentences with a verb that state the message";
    add("sentence-titles", rule, hasVerb, { bad: "Market overview" });
  }
  if (measured.verbFirst >= 0.4) {
    add("verb-first", "Start the title with a verb", startsWithVerb, {
      bad: "Overview of the market situation",
    });
  }
  if (measured.withNumber >= 0.5) {
    const rule = `Put the key figure in the title (${percentText(measured.withNumber)} of titles carry one)`;
    add("number-in-title", rule, hasNumber, { bad: "Revenue developed positively" });
  }
  // Exactly one of the two case rules is added, so they can't contradict each other.
  if (measured.titleCase >= 0.5)
    add("title-case", "Titles use Title Case", (title) => /^[A-Z]/.test(title), {});
  else {
    const bad = "Revenue Grew Strongly In The Nordic Region";
    add("sentence-case", "Titles use sentence case, capitals only for names", () => true, { bad });
  }
  return rules;
}

function bulletRule(measured: WritingMeasurements, bullets: readonly string[]): WritingRule {
  // At least 6 words are allowed however short the bullets are. With a mean of 5.4 the example is
  // the first bullet of at most 7 words, or undefined if there is none.
  const limit = Math.max(6, Math.round(measured.bulletWordsP90));
  const periods = measured.bulletPeriod < FEW_PERIODS ? ", no trailing periods" : "";
  return learnedRule("bullet-length", `Bullets are fragments of at most ${limit} words${periods}`, {
    limit,
    good: bullets.find((bullet) => wordCount(bullet) <= Math.round(measured.bulletWordsMean) + 2),
    bad: "We should consider whether it makes sense to expand into the Asian market at some point.",
  });
}

function learnedRule(slug: string, rule: string, more: Partial<WritingRule>): WritingRule {
  // `on` comes last, so nothing in `more` can switch a new rule off.
  return plainCopy({ id: LEARNED_PREFIX + slug, rule, ...more, on: true });
}

/** Rules that begin alike, or are written in another script, would else share an id. */
function unusedSlug(text: string, rules: readonly WritingRule[]): string {
  // The cut may end on a hyphen, hence the second replacement. Text without a-z or digits leaves
  // an empty base, and its id is then the bare prefix.
  const base = text
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, "-")
    .slice(0, 32)
    .replace(/-$/, "");
  let slug = base;
  // Counting starts at 2 because the first rule keeps the plain base. The suffix is added after
  // the cut, so it can't be cut off again.
  for (let n = 2; rules.some(({ id }) => id === LEARNED_PREFIX + slug); n++) slug = `${base}-${n}`;
  return slug;
}

function oneLine(value: unknown): string {
  return collapseSpaces(replyText(value));
}
