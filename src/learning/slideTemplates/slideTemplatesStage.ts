// A slide template is a layout that a company uses again and again. Slides that look alike (`similarity`) form
// `clusters`; each kept cluster gets a canonical slide (`templateSlide`), which an agent may name and correct
// (`learnSlideTemplate`).

import { countNoun } from "../../base/words";
import type { ChromeResult } from "../chrome/recurringGroups";
import type { LearningRun } from "../pipeline/learningRun";
import { stageProgress } from "../pipeline/pipelineState";
import {
  type ComponentInstance,
  DEFAULT_MAX_TEMPLATES,
  type ReferenceSlide,
} from "../pipeline/pipelineTypes";
import { writeMapping } from "../pipeline/slideMapping";
import {
  absorbOneOffSlides,
  clusterSlideTemplates,
  mergeClustersAcrossDecks,
  pickTemplateClusters,
  type TemplateCluster,
} from "./clusters";
import { learnSlideTemplate } from "./learnSlideTemplate";

/** A stage at 1 counts as done, so it stays below that until the mapping is written. */
const LAST_PROGRESS = 0.99;

/** Each template is reported as soon as it is built; a resumed run builds only those that are missing. */
export async function slideTemplatesStage(
  run: LearningRun,
  slides: readonly ReferenceSlide[],
  chrome: ChromeResult,
  instances: readonly ComponentInstance[],
): Promise<void> {
  if (run.isDone("slideTemplates")) return;
  const { style } = run;
  const clusters = await keptClusters(run, slides);
  // Until this stage has begun, also in a resumed run, the style's templates are those of the analysis before.
  if (stageProgress(style.pipeline, "slideTemplates") === 0) style.slideTemplates = [];
  const covered = new Set(style.slideTemplates.map(({ referenceIds }) => referenceKey(referenceIds)));
  const takenNames = new Set(style.slideTemplates.map(({ name }) => name));
  const context = { run, takenNames, chrome, instances, layouts: style.layouts };

  for (const [i, cluster] of clusters.entries()) {
    await run.gate();
    if (!covered.has(referenceKey(cluster.members.map(({ libraryId }) => libraryId)))) {
      style.slideTemplates.push(await learnSlideTemplate(cluster, i + 1, clusters.length, context));
    }
    run.setProgress("slideTemplates", Math.min((i + 1) / clusters.length, LAST_PROGRESS));
  }
  await run.yieldToPage();
  writeMapping(style, slides, instances);
  const result = countNoun(style.slideTemplates.length, "template");
  run.setProgress("slideTemplates", 1, run.agent.wasGiven ? result : `${result} (derived)`);
}

async function keptClusters(run: LearningRun, slides: readonly ReferenceSlide[]): Promise<TemplateCluster[]> {
  const found = await clusterSlideTemplates(slides);
  const { clusters, absorbed, layoutLevel } = await absorbOneOffSlides(
    await mergeClustersAcrossDecks(found),
    run.style.layouts,
  );
  const kept = pickTemplateClusters(clusters, run.options.maxTemplates ?? DEFAULT_MAX_TEMPLATES);
  const counts = [
    `${countNoun(found.length, "layout cluster")} found`,
    `${countNoun(absorbed, "one-off slide")} joined a pattern`,
    layoutLevel > 0 && `${countNoun(layoutLevel, "layout-level cluster")} made`,
    `${clusters.length} left`,
    kept.length < clusters.length && `${kept.length} kept`,
  ];
  run.log(`slideTemplates: ${counts.filter(Boolean).join(", ")}`);
  return kept;
}

function referenceKey(libraryIds: readonly string[]): string {
  return JSON.stringify([...libraryIds].sort());
}
