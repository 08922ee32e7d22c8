// Outline and storyline slides in the look of a company's templates.

import { maxBy } from "../../base/lists";
import { plainCopy } from "../../base/plainCopy";
import { frameArea } from "../../deck/components/geometry";
import { newStorylineSlide, type PlanningFrames, titleBodyFrames } from "../../deck/model/planningSlides";
import type { Slide, TextBoxStyle, TextElement, Theme } from "../../deck/model/schemas";
import type { SlideTemplate, Style } from "../../deck/style/styleSchema";
import { isFrameKind } from "../slideKinds";
import { preparedTemplate } from "./preparedTemplate";
import { findRunningLabels, isRunningLabel } from "./runningLabels";
import { contentElements, contentTexts } from "./templateParts";

const LARGEST_BULLETS_SIZE = 16;
/** A plan has more words than the slide that is made from it. */
const SHRINKING = { autofit: "shrink" } as const;

export function outlineFramesOf(template: SlideTemplate): PlanningFrames {
  const texts = contentTexts(template);
  const title = texts.find(({ role }) => role === "title");
  const body = isFrameKind(template.kind) ? undefined : bodyBox(texts);
  const { elements, background } = template.slide;
  const chrome = elements.filter(({ layer }) => layer === "master");
  const surroundings = { ...(chrome.length > 0 && { chrome }), ...(background && { background }) };
  const bodyStyle = body?.style ?? (title && bulletsLikeTitle(title.style));
  if (!bodyStyle) return surroundings;
  const frames = titleBodyFrames(title, chrome);
  return {
    ...surroundings,
    ...(title && { title: { ...frames.title, style: { ...title.style, ...SHRINKING } } }),
    bullets: { ...frames.body, style: { ...bodyStyle, ...SHRINKING, bullets: true } },
  };
}

/** The template for a title and text that has the fewest boxes, and of those the most used. */
export function plainestTextTemplate({ slideTemplates }: Style): SlideTemplate | undefined {
  const forText = slideTemplates.filter((template) => {
    const roles = contentTexts(template).map(({ role }) => role);
    return (
      !isFrameKind(template.kind) &&
      roles.includes("title") &&
      (roles.includes("bullets") || roles.includes("body"))
    );
  });
  return maxBy(forText, (template) => template.referenceIds.length - 100 * contentElements(template).length);
}

/** The slide that holds the brief of a new deck flow. */
export function styledStorylineSlide(style: Style | undefined, theme: Theme, brief = ""): Slide {
  const template = style && plainestTextTemplate(style);
  const frames = template && outlineFramesOf(preparedTemplate(template, style));
  const labels = style && findRunningLabels(style);
  // The deck has no label of its own yet, and the templates still say those of the decks they come from.
  const chrome = labels && frames?.chrome?.filter((element) => !isRunningLabel(labels, element));
  const slide = newStorylineSlide(theme, frames && { ...frames, chrome }, brief);
  if (!style) return slide;
  const elements = slide.elements.map((element) => {
    if (element.kind !== "text" || element.layer === "master") return element;
    const look = { ...element.style, ...(!template && plainCopy(style.elements.text[element.role])) };
    return { ...element, style: element.role === "body" ? forRunningText(look) : look };
  });
  return { ...slide, elements };
}

/** The slide's own elements on the frames' chrome, with its title and bullets in their places. */
export function applyOutlineFrames(
  slide: Slide,
  { chrome = [], background, title, bullets }: PlanningFrames,
): Pick<Slide, "elements" | "background"> {
  const own = slide.elements
    .filter(({ layer }) => layer !== "master")
    .map((element) => {
      if (element.kind !== "text") return element;
      const box = element.role === "title" ? title : element.role === "bullets" ? bullets : undefined;
      return box ? { ...element, ...plainCopy(box) } : element;
    });
  return { elements: [...plainCopy(chrome), ...own], ...(background && { background }) };
}

/** A storyline is a page of prose, which doesn't fit at the size of a lecture's bullets. */
function forRunningText(look: TextBoxStyle): TextBoxStyle {
  if ((look.fontSize ?? 0) <= LARGEST_BULLETS_SIZE) return look;
  const { levels: _levels, ...plain } = look;
  return { ...plain, ...SHRINKING, fontSize: LARGEST_BULLETS_SIZE, align: "left", wrap: true };
}

function bodyBox(texts: readonly TextElement[]): TextElement | undefined {
  const paragraphs = texts.filter(({ role }) => role === "body" || role === "callout");
  return texts.find(({ role }) => role === "bullets") ?? maxBy(paragraphs, frameArea);
}

function bulletsLikeTitle(style: TextBoxStyle): TextBoxStyle {
  return {
    ...style,
    fontSize: Math.min(style.fontSize ?? LARGEST_BULLETS_SIZE, LARGEST_BULLETS_SIZE),
    fontWeight: 400,
  };
}
