// The progress of a learning run, as its style keeps it.

import {
  PIPELINE_STAGES,
  type PipelineStage,
  type PipelineState,
  type Style,
} from "../../deck/style/styleSchema";
import { meanOf } from "../statistics";

export const PIPELINE_LOG_LIMIT = 200;

export const STAGE_LABELS: Readonly<Record<PipelineStage, string>> = {
  mapping: "Mapping",
  classify: "Slide types",
  chrome: "Master",
  components: "Components",
  slideTemplates: "Slide templates",
  deckTemplates: "Deck templates",
  writing: "Writing",
  elements: "Elements",
};

export function newPipelineState(): PipelineState {
  return {
    status: "running",
    stages: PIPELINE_STAGES.map((id) => ({ id, progress: 0 })),
    log: [],
    updatedAt: new Date().toISOString(),
  };
}

/** The state for resuming an interrupted run: marked as running, with all stages present. */
export function resumedPipelineState({ stages, log, updatedAt }: PipelineState): PipelineState {
  return {
    status: "running",
    stages: PIPELINE_STAGES.map((id) => stages.find((stage) => stage.id === id) ?? { id, progress: 0 }),
    log,
    updatedAt,
  };
}

/** Whether a run began and didn't end in "done". It may still be running. */
export function isUnfinished(pipeline: PipelineState | undefined): boolean {
  return pipeline !== undefined && pipeline.status !== "idle" && pipeline.status !== "done";
}

export function stageProgress(pipeline: PipelineState | undefined, stage: PipelineStage): number {
  return pipeline?.stages.find(({ id }) => id === stage)?.progress ?? 0;
}

export function isStageDone(pipeline: PipelineState | undefined, stage: PipelineStage): boolean {
  return stageProgress(pipeline, stage) >= 1;
}

/** The whole run's progress, from 0 to 1. */
export function stylePipelineProgress({ pipeline }: Pick<Style, "pipeline">): {
  status: PipelineState["status"];
  progress: number;
} {
  if (!pipeline) return { status: "idle", progress: 0 };
  return { status: pipeline.status, progress: meanOf(pipeline.stages.map(({ progress }) => progress)) };
}
