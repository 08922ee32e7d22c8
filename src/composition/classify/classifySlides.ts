// Gives each slide of a company's decks its kind. A judge reads a short description of it (`judgeState`), unsure
// readings get a second one and at last the agent's opinion; without a judge, rules decide (`ruleKind`).

import { errorMessage } from "../../base/errorMessage";
import { inParallel } from "../../base/inParallel";
import { chunksOf, groupBy } from "../../base/lists";
import { askMany, ITEMS_PER_AGENT_ASK } from "../judge/askMany";
import { isJudgeUnavailable, type Judge, type JudgeAnswer } from "../judge/judgeTypes";
import { isSlideKind } from "../slideKinds";
import type { SlideDescription } from "./describeSlide";
import { judgeState } from "./judgeState";
import { agentKindPrompt, FIRST_READING, type PickedKind, pickKind, secondReading } from "./kindQuestions";
import { checkPositions } from "./positionChecks";
import { type KindReading, ruleKind } from "./ruleKind";

export interface ClassifyOptions {
  /**
   * A judge whose `available` is false at the start is ignored, and rules read all the pending
   * records.
   */
  judge?: Judge;
  /** Resolves with the JSON record of the agent's reply. */
  agent?: (prompt: string) => Promise<Record<string, unknown> | null | undefined>;
  /** Awaited before each slide and each chunk, so that the caller can pause the work. */
  gate?: () => Promise<void> | void;
  /**
   * `done` starts from the records that came with a kind: with 10 records of which 4 have one, the
   * first slide read on its own reports 5 of 10.
   */
  onProgress?: (done: number, total: number) => void;
  log?: (line: string) => void;
}

/** How many records each way of reading decided. */
export interface ClassifyCounts {
  /** First readings by the judge, whichever it was. */
  ruk: number;
  /**
   * Second readings that replaced the first. Such a record counts under `ruk` as well.
   */
  second: number;
  /**
   * Kinds taken from the `agent` option's reply. Readings by a judge named "agent" count under
   * `ruk`.
   */
  agent: number;
  rules: number;
}

const SECOND_READING_BELOW = 0.6;
const LOW_CONFIDENCE_BELOW = 0.5;
const CLASSIFY_WORKERS = 6;
const MOST_ERRORS_IN_A_ROW = 3;
/**
 * The agent's reply names a kind without a probability, so a kind taken from it gets this fixed
 * value.
 */
const AGENT_CONFIDENCE = 0.7;

/** Writes `kind` and `kindConfidence` into the records that have no kind yet. */
export function classifySlides(
  records: readonly SlideDescription[],
  options: ClassifyOptions = {},
): Promise<ClassifyCounts> {
  return new Classification(records, options).run();
}

class Classification {
  private readonly counts: ClassifyCounts = { ruk: 0, second: 0, agent: 0, rules: 0 };
  /** Each deck's records, in deck order. */
  private readonly decks: Map<string, SlideDescription[]>;
  /**
   * Fixed at construction, so that `checkDeckEnds` can still tell which records this run
   * classified once they have a kind.
   */
  private readonly pending: SlideDescription[];
  /** Answers of the agent judge, which come in chunks; null if asking again is useless. */
  private readonly stored = new Map<SlideDescription, JudgeAnswer | null>();
  /** Records that need the agent judge and have no stored answer. */
  private readonly putAside: SlideDescription[] = [];
  private readonly unsure: SlideDescription[] = [];
  /**
   * Shared by the workers. Once it is undefined, nothing sets it again and the remaining records
   * go to the rules.
   */
  private judge: Judge | undefined;
  private errorsInARow = 0;

  constructor(
    private readonly records: readonly SlideDescription[],
    private readonly options: ClassifyOptions,
  ) {
    this.decks = groupBy(records, ({ source }) => source);
    for (const deck of this.decks.values()) deck.sort((a, b) => a.index - b.index);
    this.pending = records.filter(({ kind }) => !kind);
    this.judge = options.judge?.available ? options.judge : undefined;
  }

  /**
   * The steps build on each other: stored answers must exist before the workers look for them,
   * put-aside records need kinds before the deck ends are checked, and the second opinion comes
   * last, so a valid reply overrides the position check too.
   */
  async run(): Promise<ClassifyCounts> {
    if (this.judge?.name === "agent") await this.askAgentJudgeAhead(this.judge);
    let done = this.records.length - this.pending.length;
    await inParallel(this.pending, this.judge ? CLASSIFY_WORKERS : 1, async (record) => {
      await this.options.gate?.();
      await this.classify(record);
      done++;
      // With an agent judge from the start, `askAgentJudgeAhead` has already reported these
      // records, and counting them again here would send the progress back.
      if (!this.isAgentJudging()) this.reportProgress(done);
    });
    // Must be read before `classifyPutAside`, whose failures can drop the judge and so hide that
    // the agent was at work.
    const wasAgentJudging = this.isAgentJudging() || this.putAside.length > 0;
    await this.classifyPutAside();
    if (wasAgentJudging) this.reportProgress(this.records.length);
    await this.checkDeckEnds();
    await this.askSecondOpinion();
    return this.counts;
  }

  private async askAgentJudgeAhead(judge: Judge): Promise<void> {
    let done = this.records.length - this.pending.length;
    for (const chunk of chunksOf(this.pending, ITEMS_PER_AGENT_ASK)) {
      await this.options.gate?.();
      await this.storeAnswers(judge, chunk);
      done += chunk.length;
      this.reportProgress(done);
    }
  }

  private async storeAnswers(judge: Judge, chunk: readonly SlideDescription[]): Promise<void> {
    const idOf = ({ source, index }: SlideDescription) => `${source}#${index}`;
    const items = chunk.map((record) => ({
      id: idOf(record),
      state: this.stateOf(record),
      question: FIRST_READING,
    }));
    const answers = await askMany(judge, items);
    for (const record of chunk) {
      const answer = answers.get(idOf(record));
      // A record without an answer gets no entry, which sends it to `putAside` when `classify`
      // reaches it.
      if (answer) this.stored.set(record, answer);
    }
  }

  private async classify(record: SlideDescription): Promise<void> {
    try {
      // The `await` keeps a rejection inside this `try`; a bare `return` of the promise would skip
      // the fallback below.
      if (this.judge) return await this.readByJudge(this.judge, record);
    } catch (error) {
      // The judge may have switched to the agent during this very ask, or the agent gave no answer
      // for the record. Either way it waits for a later chunk and doesn't count as an error.
      if (this.isAgentJudging() && !this.stored.has(record)) return void this.putAside.push(record);
      this.noteFailure(record, error);
    }
    setKind(record, ruleKind(record));
    this.counts.rules++;
  }

  private async readByJudge(judge: Judge, record: SlideDescription): Promise<void> {
    const answer = this.isAgentJudging()
      ? this.stored.get(record)
      : (await judge.ask(this.stateOf(record), { kind: FIRST_READING })).kind;
    if (answer?.type !== "choice") throw new Error("no kind answer");
    const first = pickKind(record, answer.probabilities);
    if (!first) throw new Error("no usable kind");
    setKind(record, first);
    this.errorsInARow = 0;
    this.counts.ruk++;
    if (judge.name === "agent" || first.confidence >= SECOND_READING_BELOW) return;

    const second = await this.readAgain(judge, record, first);
    if (second) {
      setKind(record, second);
      this.counts.second++;
    }
    // A first reading of 0.55 gets a second one but can't end up here, since a replacement is at
    // least as sure. One of 0.45 with a second of 0.48 does.
    if ((second ?? first).confidence < LOW_CONFIDENCE_BELOW) this.unsure.push(record);
  }

  /** A fuller reading among the likeliest kinds; nothing unless it is at least as sure as the first. */
  private async readAgain(
    judge: Judge,
    record: SlideDescription,
    first: PickedKind,
  ): Promise<KindReading | undefined> {
    // The two likeliest stay whatever their probability. With 0.4, 0.3, 0.2, 0.06 and 0.04 the
    // first four are asked about. There are at least two, as a lone kind has confidence 1 and gets
    // no second reading.
    const candidates = first.ranked
      .filter(({ probability }, rank) => rank < 2 || probability >= 0.05)
      .slice(0, 4)
      .map(({ kind }) => kind);
    const { kind: answer } = await judge.ask(this.stateOf(record, true), { kind: secondReading(candidates) });
    const second = answer?.type === "choice" ? pickKind(record, answer.probabilities, candidates) : undefined;
    return second && second.confidence >= first.confidence ? second : undefined;
  }

  private noteFailure({ source, index }: SlideDescription, error: unknown): void {
    if (isJudgeUnavailable(error)) {
      // A service without a judge reports that only when asked. This isn't a failure.
      this.judge = undefined;
      return;
    }
    this.log(`classify: ${source} slide ${index + 1}: ${errorMessage(error)}`);
    // The third error in a row stops the judge. The check of `judge` keeps workers whose asks were
    // still running from logging the stop again.
    if (++this.errorsInARow < MOST_ERRORS_IN_A_ROW || !this.judge) return;
    this.judge = undefined;
    this.log("classify: judge stopped after repeated errors, reading the rest by rules");
  }

  private async classifyPutAside(): Promise<void> {
    for (const chunk of chunksOf(this.putAside, ITEMS_PER_AGENT_ASK)) {
      await this.options.gate?.();
      // The null goes in first, so a record that the agent skips again fails in `classify` with an
      // entry present and falls to the rules instead of being put aside once more.
      for (const record of chunk) this.stored.set(record, null);
      if (this.judge) {
        await this.storeAnswers(this.judge, chunk).catch((error) =>
          console.warn("[classify] the agent gave no kinds:", error),
        );
      }
      for (const record of chunk) await this.classify(record);
    }
  }

  private async checkDeckEnds(): Promise<void> {
    const { judge } = this;
    if (!judge) return;
    const classified = new Set(this.pending);
    // Hidden slides and records that came with a kind are left out. A failed question is logged
    // for its deck, and the other decks go on.
    await inParallel([...this.decks.values()], CLASSIFY_WORKERS, (deck) =>
      checkPositions(
        deck.filter((record) => classified.has(record) && !record.slide.hidden),
        async (record, question) =>
          (await judge.ask(this.stateOf(record, true), { position: question })).position,
        (line) => this.log(line),
      ).catch((error) => this.log(`classify: position check: ${errorMessage(error)}`)),
    );
  }

  private async askSecondOpinion(): Promise<void> {
    const { agent } = this.options;
    if (!agent || this.unsure.length === 0) return;
    const reply = await agent(agentKindPrompt(this.unsure.map((record) => this.stateOf(record, true))));
    for (const [i, record] of this.unsure.entries()) {
      const kind = reply?.[i + 1];
      // No reply, a skipped slide or an unknown kind id leaves the earlier kind in place.
      if (!isSlideKind(kind)) continue;
      setKind(record, { kind, confidence: AGENT_CONFIDENCE });
      this.counts.agent++;
    }
  }

  /**
   * The neighbours are the nearest records on either side, so a slide without a record is passed
   * over. At either end of the deck the index is out of range and gives undefined.
   */
  private stateOf(record: SlideDescription, full = false): unknown {
    const deck = this.decks.get(record.source) ?? [];
    const position = deck.indexOf(record);
    return judgeState(record, deck[position - 1], deck[position + 1], full);
  }

  /** A judge with a fallback may switch to the agent after any answer. */
  private isAgentJudging(): boolean {
    return this.judge?.name === "agent";
  }

  private reportProgress(done: number): void {
    this.options.onProgress?.(done, this.records.length);
  }

  private log(line: string): void {
    this.options.log?.(line);
  }
}

function setKind(record: SlideDescription, { kind, confidence }: KindReading): void {
  record.kind = kind;
  record.kindConfidence = confidence;
}
