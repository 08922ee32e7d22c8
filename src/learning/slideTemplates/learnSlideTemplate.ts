// Makes the template of one cluster. An agent, where there is one, names it, corrects it and reads its pictures.

import { errorMessage } from "../../base/errorMessage";
import { fieldsOf } from "../../base/fieldsOf";
import { countNoun } from "../../base/words";
import type { Slide } from "../../deck/model/schemas";
import type { SlideTemplate } from "../../deck/style/styleSchema";
import { replyText } from "../pipeline/agentQuestions";
import type { LearningRun } from "../pipeline/learningRun";
import type { ReferenceSlide } from "../pipeline/pipelineTypes";
import { sampleEvenly } from "../statistics";
import type { TemplateCluster } from "./clusters";
import { contactSheet } from "./contactSheet";
import { buildLayoutTemplateSlide } from "./layoutTemplateSlide";
import {
  applyPictureReadings,
  parsePictureReadings,
  picturesQuestion,
  picturesToRead,
} from "./pictureReadings";
import { representativeSlide } from "./similarity";
import { applyTemplateFixes } from "./templateFixes";
import { layoutQuestion, templateQuestion } from "./templateQuestion";
import { defaultTemplateName, makeSlideTemplate, type TemplateNaming } from "./templateRecord";
import { buildTemplateSlide, layoutOf, type TemplateSlideOptions } from "./templateSlide";

export interface TemplateContext extends TemplateSlideOptions {
  run: LearningRun;
  /** The names of the style's templates. The new template's name is added. */
  takenNames: Set<string>;
}

interface Draft extends TemplateNaming {
  slide: Slide;
  /** For a template that only shows a PowerPoint layout. */
  layoutName?: string | undefined;
}

const MOST_THUMBNAILS = 9;
const LONGEST_NAME = 60;

/** `position` counts from 1 to `count`. */
export async function learnSlideTemplate(
  cluster: TemplateCluster,
  position: number,
  count: number,
  context: TemplateContext,
): Promise<SlideTemplate> {
  const { run, takenNames } = context;
  let draft = derivedDraft(cluster, context);
  if (run.agent.isLive) {
    const step = `${position}/${count}`;
    draft = await reviewedDraft(draft, cluster, step, context);
    draft.slide = await withPicturesRead(draft.slide, cluster, step, run);
  } else {
    run.log(learnedLine(draft.name, cluster));
  }
  let { name } = draft;
  for (let n = 2; takenNames.has(name); n++) name = `${draft.name} ${n}`;
  takenNames.add(name);
  return makeSlideTemplate(cluster, { name, usage: draft.usage }, draft.slide);
}

function derivedDraft(cluster: TemplateCluster, options: TemplateSlideOptions): Draft {
  const { name, usage } = defaultTemplateName(cluster);
  if (!cluster.layoutLevel) return { name, usage, slide: buildTemplateSlide(cluster, options) };
  const layout = layoutOf(representativeSlide(cluster.members), options);
  return {
    name: layout ? `${name} (${layout.name})` : name,
    usage,
    slide: buildLayoutTemplateSlide(cluster, options),
    layoutName: layout?.name,
  };
}

async function reviewedDraft(
  draft: Draft,
  cluster: TemplateCluster,
  step: string,
  { run, takenNames }: TemplateContext,
): Promise<Draft> {
  const label = `slideTemplates ${step}`;
  const names = [...takenNames];
  async function askWithPictures() {
    const thumbnails = await renderThumbnails(sampleEvenly(cluster.members, MOST_THUMBNAILS), run);
    const sheet = await contactSheet(thumbnails).catch(warnOfMissingPicture);
    const question = templateQuestion(cluster, draft.slide, sheet ? thumbnails.length : 0, names);
    return run.agent.askJson(label, question, sheet ? [sheet] : []);
  }
  const reply = await (draft.layoutName === undefined
    ? askWithPictures()
    : run.agent.askJson(label, layoutQuestion(draft.slide, draft.layoutName, names)));
  if (reply === undefined) {
    run.log(`${learnedLine(draft.name, cluster)}, derived`);
    return draft;
  }
  const fields = fieldsOf(reply);
  const givenName = replyText(fields.name).slice(0, LONGEST_NAME);
  const name = givenName || draft.name;
  const fixes = draft.layoutName === undefined ? fields.fixes : [];
  const { slide, applied } = applyTemplateFixes(draft.slide, fixes);
  run.log(learnedLine(name, cluster) + (applied > 0 ? `, ${countNoun(applied, "fix")}` : ""));
  return { name, usage: (givenName && replyText(fields.usage)) || draft.usage, slide };
}

async function renderThumbnails(slides: readonly ReferenceSlide[], run: LearningRun): Promise<string[]> {
  const thumbnails: string[] = [];
  for (const { slide, theme } of slides) {
    await run.gate();
    const thumbnail = await run.options.renderPng?.(slide, theme).catch(warnOfMissingPicture);
    if (thumbnail) thumbnails.push(thumbnail);
  }
  return thumbnails;
}

function warnOfMissingPicture(error: unknown): undefined {
  console.warn("[style learning] the agent is asked without a picture:", errorMessage(error));
}

async function withPicturesRead(
  slide: Slide,
  { members }: TemplateCluster,
  step: string,
  run: LearningRun,
): Promise<Slide> {
  const pictures = picturesToRead(slide, representativeSlide(members).slide);
  if (pictures.length === 0) return slide;
  await run.gate();
  const images = pictures.map(({ src }) => src);
  const reply = await run.agent.askJson(`pictures ${step}`, picturesQuestion(images.length), images);
  const read = applyPictureReadings(slide, pictures, parsePictureReadings(reply, images.length));
  if (read.charts > 0) {
    run.log(
      `slideTemplates: ${countNoun(read.charts, "picture")} read as ${read.charts > 1 ? "charts" : "a chart"}`,
    );
  }
  return read.slide;
}

function learnedLine(name: string, { members }: TemplateCluster): string {
  return `slideTemplates: "${name}" from ${countNoun(members.length, "slide")}`;
}
