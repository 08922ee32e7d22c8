// The question to the agent about a template.

import { CLOSEST_ARCHETYPE_LABEL, LEARNING_OPENINGS } from "../../agent/prompts/stepOpenings";
import { countNoun } from "../../base/words";
import { roundedFrame } from "../../deck/components/geometry";
import type { Slide, SlideElement } from "../../deck/model/schemas";
import { sampleEvenly } from "../statistics";
import type { TemplateCluster } from "./clusters";
import { chartTypesOf, distinctTitles, MOST_EXAMPLE_TITLES, templateArchetype } from "./templateRecord";

/**
 * Shared by both questions, so that templates from slides and from layouts are named in one style.
 */
const NAME_FORMAT =
  'name: 2-4 words naming the layout (for example "Chart with comments", "Market sizing", "Three takeaways").';
const USAGE_FORMAT = "usage: one line on when to use it and what goes where.";
/**
 * These are the forms that applyTemplateFixes reads. A field or block type changed here has to
 * change there as well, or the agent's fixes are skipped.
 */
const FIXES_FORMAT =
  'fixes: only where the numbered layout disagrees with the image. Each {"element": n, "x": number, "y": number, "w": number, "h": number}, {"element": n, "remove": true}, or {"add": "chart" | "table" | "bullets" | "text", "x": number, "y": number, "w": number, "h": number} for a block the image shows and the list lacks. Use [] when it matches.';

/** `pictured` is the number of slides on the contact sheet, 0 without one. */
export function templateQuestion(
  cluster: TemplateCluster,
  slide: Slide,
  pictured: number,
  takenNames: readonly string[],
): string {
  const { members } = cluster;
  const chartTypes = chartTypesOf(members);
  // A sample spread over the distinct titles keeps the prompt short for a large cluster without
  // showing only its first slides.
  const titles = sampleEvenly(distinctTitles(members), MOST_EXAMPLE_TITLES);
  // The image is mentioned only if there is one: with 4 members and 4 pictured, the second line
  // reads "4 slides share one layout. The image is a contact sheet of 4 of them."
  const lines = [
    LEARNING_OPENINGS.slideTemplates,
    `${countNoun(members.length, "slide")} share one layout.` +
      (pictured > 0 ? ` The image is a contact sheet of ${pictured} of them.` : ""),
    "Canonical layout, rebuilt from the median of all members (points on a 960x540 slide):",
    ...describeTemplateLayout(slide),
    `${CLOSEST_ARCHETYPE_LABEL}${templateArchetype(cluster)}.${chartTypes.length > 0 ? ` Chart types: ${chartTypes.join(", ")}.` : ""}`,
    titles.length > 0 && "Example titles:",
    ...titles.map((title) => `- ${title}`),
    'Reply with one JSON object and nothing else: {"name": string, "usage": string, "fixes": array}',
    NAME_FORMAT,
    USAGE_FORMAT,
    FIXES_FORMAT,
    takenNamesLine(takenNames),
  ];
  // Parts that don't apply are false or empty and drop out here, so they leave no blank lines.
  return lines.filter(Boolean).join("\n");
}

/** Says nothing of the layout's slides: what they show isn't on the template. */
export function layoutQuestion(slide: Slide, layoutName: string, takenNames: readonly string[]): string {
  // No fixes are asked for, as there is no image to compare the list with.
  const lines = [
    LEARNING_OPENINGS.slideTemplates,
    `This is their PowerPoint layout "${layoutName}", without any slide's content (points on a 960x540 slide):`,
    ...describeTemplateLayout(slide),
    'Reply with one JSON object and nothing else: {"name": string, "usage": string}',
    `${NAME_FORMAT} Name it after the boxes listed here.`,
    USAGE_FORMAT,
    takenNamesLine(takenNames),
  ];
  return lines.filter(Boolean).join("\n");
}

function takenNamesLine(names: readonly string[]): string {
  // Empty for the first template, when no name is taken yet; the callers filter the line out.
  return names.length > 0 ? `Names already taken, pick a different one: ${names.join(", ")}.` : "";
}

/** One numbered line for each element. The agent's fixes name elements by these numbers. */
function describeTemplateLayout({ elements }: Slide): string[] {
  // applyTemplateFixes subtracts 1 from these numbers to find the element, so the list must keep
  // the order of slide.elements and leave none out. A bar across the top reads "1. shape rect
  // (layout chrome) x0 y0 w960 h12".
  return elements.map((element, i) => {
    const { x, y, w, h } = roundedFrame(element);
    // Marks the elements whose fixes would be skipped; they are still listed to keep the numbering
    // whole.
    const chrome = element.layer === "master" ? " (layout chrome)" : "";
    return `${i + 1}. ${elementSort(element)}${chrome} x${x} y${y} w${w} h${h}`;
  });
}

function elementSort(element: SlideElement): string {
  // Role, intent or shape is added where the kind alone says too little: "text title", "chart
  // placeholder", "shape rect". Other kinds go by their plain name.
  if (element.kind === "text") return `text ${element.role}`;
  if (element.kind === "placeholder") return `${element.intent} placeholder`;
  return element.kind === "shape" ? `shape ${element.shape}` : element.kind;
}
