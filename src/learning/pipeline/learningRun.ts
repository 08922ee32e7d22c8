import { clamp } from "../../base/clamp";
import { createPause } from "../../base/pause";
import { plainCopy } from "../../base/plainCopy";
import type { AgentAsker } from "../../composition/agents/agentAsker";
import { judgeFallbackMessage } from "../../composition/judge/fallbackJudge";
import { noJudge } from "../../composition/judge/fixedJudges";
import type { Judge } from "../../composition/judge/judgeTypes";
import type { PipelineStage, PipelineState, Style } from "../../deck/style/styleSchema";
import { AgentQuestions } from "./agentQuestions";
import {
  isStageDone,
  isUnfinished,
  newPipelineState,
  PIPELINE_LOG_LIMIT,
  resumedPipelineState,
} from "./pipelineState";
import type { LearnStyleOptions, SourceDeck } from "./pipelineTypes";

const PAUSE_POLL_MS = 120;

/** The tools of every stage: the style being built, the log and progress, the gate, the agent and the judge. */
export class LearningRun {
  /** The run's own copy. Stages write what they learn into it. */
  readonly style: Style;
  readonly options: LearnStyleOptions;
  readonly agent: AgentQuestions;
  /** `noJudge` when none was given. */
  readonly judge: Judge;
  /** Lets the page draw when it hasn't for a while. Await it in long loops; unlike `gate` it never holds the run. */
  readonly yieldToPage = createPause();
  readonly #pipeline: PipelineState;
  #judgeAnswers = 0;
  #hasLoggedJudgeSwitch = false;
  #holding: Promise<void> | undefined;

  constructor(
    style: Style,
    sources: readonly SourceDeck[],
    agent: AgentAsker | undefined,
    options: LearnStyleOptions,
  ) {
    this.style = plainCopy(style);
    this.options = options;
    const { pipeline } = this.style;
    const isResumed = sources.length === 0 && isUnfinished(pipeline);
    this.#pipeline = pipeline && isResumed ? resumedPipelineState(pipeline) : newPipelineState();
    this.style.pipeline = this.#pipeline;
    if (!isResumed) delete this.style.mapping;
    this.agent = new AgentQuestions(agent, this.log);
    this.judge = countingJudge(options.judge ?? noJudge, (count) => {
      this.#judgeAnswers += count;
    });
  }

  /** Number of questions that the judge has answered. A judge may call itself available and answer none. */
  get judgeAnswers(): number {
    return this.#judgeAnswers;
  }

  /** The line reaches the caller with the next report. */
  readonly log = (line: string): void => {
    const { log } = this.#pipeline;
    log.push(line);
    log.splice(0, log.length - PIPELINE_LOG_LIMIT);
  };

  /** Resolves when the run isn't paused. Workers that arrive during a pause wait together. */
  readonly gate = async (): Promise<void> => {
    await this.yieldToPage();
    if (this.options.shouldPause()) this.#holding ??= this.#hold();
    await this.#holding;
    this.options.signal?.throwIfAborted();
  };

  isDone(stage: PipelineStage): boolean {
    return isStageDone(this.#pipeline, stage);
  }

  /** Reports. A stage at 1 is done, and a resumed run skips it: write its results first. */
  setProgress(stage: PipelineStage, progress: number, result?: string): void {
    for (const record of this.#pipeline.stages.filter(({ id }) => id === stage)) {
      record.progress = clamp(progress, 0, 1);
      if (result !== undefined) record.result = result;
    }
    this.report();
  }

  /** Call it after a stage has asked the judge. */
  checkJudgeSwitch(): void {
    const reason = this.judge.switched;
    if (!reason || this.#hasLoggedJudgeSwitch) return;
    this.#hasLoggedJudgeSwitch = true;
    this.log(judgeFallbackMessage(reason));
  }

  setStatus(status: PipelineState["status"], line: string): void {
    this.#pipeline.status = status;
    this.log(line);
    this.report();
  }

  fail(message: string): void {
    this.#pipeline.error = message;
    this.setStatus("error", `error: ${message}`);
  }

  report(): void {
    const now = new Date().toISOString();
    this.#pipeline.updatedAt = now;
    this.style.updatedAt = now;
    this.options.onUpdate(plainCopy(this.style));
  }

  async #hold(): Promise<void> {
    const { options } = this;
    this.setStatus("paused", "paused");
    do await new Promise((resume) => setTimeout(resume, PAUSE_POLL_MS));
    while (options.shouldPause() && !options.signal?.aborted);
    this.#holding = undefined;
    this.setStatus("running", "resumed");
  }
}

function countingJudge(judge: Judge, onAnswers: (count: number) => void): Judge {
  return {
    get name() {
      return judge.name;
    },
    get available() {
      return judge.available;
    },
    get switched() {
      return judge.switched ?? null;
    },
    async ask(state, questions) {
      const answers = await judge.ask(state, questions);
      onAnswers(Object.values(answers).filter(Boolean).length);
      return answers;
    },
  };
}
