/*
 * Turns the state of an analysis into rows on the page and its estimated effort into a short text.
 * The rows are built once, and `show` may then be called any number of times to update them.
 * Without a pipeline, or for a stage it doesn't have, a row goes back to an empty bar and no text.
 */
import { countNoun } from "../../base/words";
import { PIPELINE_STAGES, type PipelineState } from "../../deck/style/styleSchema";
import { element } from "../../ui/element";
import { STAGE_LABELS } from "../pipeline/pipelineState";
import { estimateAnalysis } from "../runs/droppedDecks";
import { percentText } from "../statistics";
import { progressBar } from "./controls";

export interface StageRows {
  el: HTMLElement;
  show(pipeline: PipelineState | undefined): void;
}

/** A row for each stage of an analysis: its name, a bar and what it found. */
export function createStageRows(): StageRows {
  const rows = PIPELINE_STAGES.map((id) => {
    const bar = progressBar(STAGE_LABELS[id]);
    const result = element("span", "pvs-ln-result");
    return {
      id,
      bar,
      result,
      el: element("div", "pvs-ln-stage", element("b", "", STAGE_LABELS[id]), bar.el, result),
    };
  });
  return {
    el: element("div", "pvs-ln-stages", ...rows.map(({ el }) => el)),
    show(pipeline) {
      for (const { id, bar, result, el } of rows) {
        const stage = pipeline?.stages.find((candidate) => candidate.id === id);
        const progress = stage?.progress ?? 0;
        // Progress 0 gives no text, 0.4 gives a percentage, and 1 gives the stage's result, or
        // "Done" if that is missing or empty.
        const text = progress >= 1 ? stage?.result || "Done" : progress > 0 ? percentText(progress) : "";
        bar.fill(progress);
        el.classList.toggle("is-done", progress >= 1);
        result.textContent = text;
        result.title = text;
      }
    },
  };
}

/** Empty if the analysis doesn't use an agent. */
export function estimateText(slides: number, hasAgent: boolean): string {
  const { calls, minutes } = estimateAnalysis(slides, hasAgent);
  return calls > 0 ? `${countNoun(calls, "call")} · ~${minutes} min` : "";
}
