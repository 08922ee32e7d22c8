// Analyses started from a style's Sources tab. They outlive the tab, and store nothing themselves: what they learn is
// handed to the style's page stage by stage.

import { Listeners } from "../../base/listeners";
import { mergeEdits } from "../../base/mergeEdits";
import { plainCopy } from "../../base/plainCopy";
import type { AgentAsker } from "../../composition/agents/agentAsker";
import { styleStore } from "../../deck/storage/styleStore";
import { PIPELINE_STAGES, type PipelineStage, type Style } from "../../deck/style/styleSchema";
import { isStageDone, stageProgress } from "../pipeline/pipelineState";
import type { OnboardingDeck } from "./droppedDecks";
import { isStyleLocked, pageRunOptions, withStyleLock } from "./pageRuns";
import { isJobActive, styleRunJob } from "./styleRunQueue";

export interface TabRun {
  paused: boolean;
  /** The style as the run reported it last. */
  last: Style;
}

export interface TabRunOptions {
  /** The page's style, which the page keeps up to date. */
  style: Style;
  agent: AgentAsker | undefined;
  onChange(style: Style): void;
}

const HAND_OVER_INTERVAL_MS = 500;

const FIELDS_BY_STAGE: Readonly<Record<PipelineStage, readonly (keyof Style)[]>> = {
  mapping: ["sources", "layouts", "textDefaults"],
  classify: ["mapping"],
  chrome: [],
  components: ["components", "mapping"],
  slideTemplates: ["slideTemplates", "mapping"],
  deckTemplates: ["deckTemplates"],
  writing: ["writing"],
  elements: ["theme", "elements", "learned"],
};

const tabRuns = new Map<string, TabRun>();
const pendingTabDecks = new Map<string, readonly OnboardingDeck[]>();
const listeners = new Listeners("tab runs");

export function tabRun(styleId: string): TabRun | undefined {
  return tabRuns.get(styleId);
}

/** The decks for the style's next run, kept until the page is closed. */
export function pendingDecks(styleId: string): readonly OnboardingDeck[] {
  return pendingTabDecks.get(styleId) ?? [];
}

export function setPendingDecks(styleId: string, decks: readonly OnboardingDeck[]): void {
  pendingTabDecks.set(styleId, decks);
  listeners.emit();
}

/** Hears every report of a run and every change of the pending decks. */
export function onTabRunsChange(listener: () => void, signal: AbortSignal): void {
  listeners.add(listener, signal);
}

/** Learns the style from its pending decks; without any it resumes or repeats the last run. Does nothing during a run. */
export async function startTabRun({ style, agent, onChange }: TabRunOptions): Promise<void> {
  const { id } = style;
  if (isStyleLocked(id) || isJobActive(styleRunJob(id))) return;
  const decks = pendingDecks(id).filter(({ error }) => !error);
  const run: TabRun = { paused: false, last: style };
  // What the user has changed meanwhile stays.
  let handedOver = plainCopy(style);
  const handOver = throttle(() => {
    const next = mergeRunResult(handedOver, run.last);
    onChange(mergeEdits(handedOver, style, next));
    handedOver = next;
  });
  const deletion = new AbortController();
  const stopWatching = styleStore().subscribe(() => {
    if (!styleStore().peek(id)) deletion.abort(new Error("The style was deleted"));
  });
  tabRuns.set(id, run);
  listeners.emit();
  try {
    await withStyleLock(id, async () => {
      const { learnStyle } = await import("../pipeline/learnStyle");
      run.last = await learnStyle(style, decks, agent, {
        ...pageRunOptions(),
        signal: deletion.signal,
        shouldPause: () => run.paused,
        onUpdate(reported) {
          run.last = reported;
          listeners.emit();
          handOver.soon();
        },
      });
      handOver.now();
    });
    pendingTabDecks.set(
      id,
      pendingDecks(id).filter((deck) => !decks.includes(deck)),
    );
  } finally {
    stopWatching();
    tabRuns.delete(id);
    listeners.emit();
  }
}

/** The style as the page has it from the run, with the run's progress and the fields of the stages that have results. */
export function mergeRunResult(page: Style, learned: Style): Style {
  const { pipeline, updatedAt, company } = learned;
  // Slide templates arrive one by one.
  const hasResults = (stage: PipelineStage) =>
    stage === "slideTemplates" ? stageProgress(pipeline, stage) > 0 : isStageDone(pipeline, stage);
  const fields = PIPELINE_STAGES.filter(hasResults).flatMap((stage) => FIELDS_BY_STAGE[stage]);
  const results = Object.fromEntries(fields.map((field) => [field, learned[field]]));
  const hasNewTone = hasResults("writing") && company.tone.join() !== page.company.tone.join();
  return {
    ...page,
    ...results,
    ...(hasNewTone && { company: { ...page.company, tone: company.tone } }),
    pipeline,
    updatedAt,
  };
}

/** `soon` runs at once, or after the interval when the last run was within it. */
function throttle(run: () => void): { soon(): void; now(): void } {
  let lastRunAt = Number.NEGATIVE_INFINITY;
  let timer: ReturnType<typeof setTimeout> | undefined;
  function now() {
    clearTimeout(timer);
    lastRunAt = performance.now();
    run();
  }
  function soon() {
    if (performance.now() - lastRunAt >= HAND_OVER_INTERVAL_MS) return now();
    clearTimeout(timer);
    timer = setTimeout(now, HAND_OVER_INTERVAL_MS);
  }
  return { soon, now };
}
