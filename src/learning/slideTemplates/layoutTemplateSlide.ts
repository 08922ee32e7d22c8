// The template of slides that share only their PowerPoint layout: its chrome and placeholders, without their content.

import { plainCopy } from "../../base/plainCopy";
import { placeholderForRole } from "../../composition/templates/learnedLayouts";
import { commentLines, PLACEHOLDER_TEXTS } from "../../composition/templates/placeholderTexts";
import { frameArea, frameOverlap, sharedArea } from "../../deck/components/geometry";
import { newId, type Slide, type SlideElement, type TextElement } from "../../deck/model/schemas";
import type { StyleLayout } from "../../deck/style/styleSchema";
import { isTitleText } from "../chrome/chromeTraits";
import type { TemplateCluster } from "./clusters";
import { representativeSlide } from "./similarity";
import { buildTemplateSlide, layoutOf, type TemplateSlideOptions } from "./templateSlide";
import { isFramingText, placeholderFrame } from "./templateText";

/** The intersection over union from which a shape is a text's ground. */
const GROUND_OVERLAP = 0.5;

export function buildLayoutTemplateSlide(
  cluster: TemplateCluster,
  options: TemplateSlideOptions = {},
): Slide {
  const slide = buildTemplateSlide(cluster, { ...options, instances: [] });
  const layout = layoutOf(representativeSlide(cluster.members), options);
  if (!layout) return slide;
  const title = layoutText(layout, "title");
  const bullets = layoutText(layout, "bullets");
  // A title that a slide has moved aside for its content would stand in the layout's bullets.
  const isDisplaced = (text: SlideElement) =>
    isTitleText(text) && title && bullets && sharedArea(text, bullets) > frameArea(text) / 2;
  const texts = slide.elements.filter((element) => isFramingText(element) && !isDisplaced(element));
  // Without its band, a white title couldn't be read.
  const isGround = (element: SlideElement) =>
    element.kind === "shape" && texts.some((text) => frameOverlap(text, element) >= GROUND_OVERLAP);
  const kept = slide.elements.filter(
    (element) => element.layer === "master" || texts.includes(element) || isGround(element),
  );
  const added = [title, bullets].flatMap((text) =>
    text && !kept.some((element) => element.kind === "text" && element.role === text.role) ? text : [],
  );
  return { ...slide, elements: [...kept, ...added] };
}

function layoutText(layout: StyleLayout, role: "title" | "bullets"): TextElement | undefined {
  const placeholder = placeholderForRole(layout, role);
  if (!placeholder) return undefined;
  const { type, idx, style } = placeholder;
  return plainCopy({
    id: newId("el"),
    kind: "text",
    ...placeholderFrame(placeholder),
    role,
    text: role === "title" ? PLACEHOLDER_TEXTS.title : commentLines(),
    style: role === "title" ? style : { ...style, bullets: true },
    ph: { type, idx },
  });
}
