// The template of slides that share only their PowerPoint layout: its chrome and placeholders, without their content.

import { contrastRatio } from "../../base/color";
import { plainCopy } from "../../base/plainCopy";
import { matchLayoutPlaceholder, placeholderForRole } from "../../composition/templates/learnedLayouts";
import { commentLines, PLACEHOLDER_TEXTS } from "../../composition/templates/placeholderTexts";
import { withFontSize } from "../../deck/components/elementWords";
import { frameArea, frameOverlap, sharedArea } from "../../deck/components/geometry";
import {
  type LayoutPlaceholder,
  newId,
  type Slide,
  type SlideElement,
  type TextElement,
  type TextRole,
} from "../../deck/model/schemas";
import { elementsOfKind } from "../../deck/model/slideReads";
import type { StyleLayout } from "../../deck/style/styleSchema";
import { isTitleText } from "../chrome/chromeTraits";
import { mostCommon, shareWhere } from "../statistics";
import type { TemplateCluster } from "./clusters";
import { contentPlaceholders } from "./layoutContent";
import { LEAST_BOX_MATCH, representativeSlide } from "./similarity";
import { buildTemplateSlide, layoutOf, type TemplateSlideOptions } from "./templateSlide";
import { aboveRule, isFramingText, placeholderFrame } from "./templateText";

/** The intersection over union from which a shape is a text's ground. */
const GROUND_OVERLAP = 0.5;
/** Yellow on white has less. */
const LEAST_TITLE_CONTRAST = 1.5;

export function buildLayoutTemplateSlide(
  cluster: TemplateCluster,
  options: TemplateSlideOptions = {},
): Slide {
  const slide = buildTemplateSlide(cluster, { ...options, instances: [] });
  const representative = representativeSlide(cluster.members);
  const layout = layoutOf(representative, options);
  if (!layout) return slide;
  const title = layoutTitle(layout);
  const written = writtenPlaceholders(cluster, layout);
  const boxes = contentPlaceholders(layout).map((placeholder) => asWritten(layoutBox(placeholder), written));
  const ground = slide.background ?? representative.theme.colors.background;
  // A title elsewhere was moved aside for the slide's content, or is a label that was taken for a title.
  const isMisplaced = (element: SlideElement) =>
    isTitleText(element) &&
    title &&
    !isLostOn(ground, title, slide.elements) &&
    frameOverlap(element, title) < LEAST_BOX_MATCH;
  const texts = slide.elements.filter((element) => isFramingText(element) && !isMisplaced(element));
  // Without its band, a white title couldn't be read.
  const isGround = (element: SlideElement, i: number) =>
    element.kind === "shape" &&
    texts.some((text) => slide.elements.indexOf(text) > i && frameOverlap(text, element) >= GROUND_OVERLAP);
  const kept = slide.elements.filter(
    (element, i) => element.layer === "master" || texts.includes(element) || isGround(element, i),
  );
  const hasTitle = kept.some(isTitleText);
  return { ...slide, elements: [...kept, ...(title && !hasTitle ? [aboveRule(title, kept)] : []), ...boxes] };
}

/** Whether a layout's title can't be read: its slides then bring one of their own, often with a band under it. */
function isLostOn(ground: string, title: TextElement, elements: readonly SlideElement[]): boolean {
  const hasMasterGround = elements.some(
    (element) => element.layer === "master" && sharedArea(element, title) > frameArea(title) / 2,
  );
  const { color } = title.style;
  return !hasMasterGround && color !== undefined && contrastRatio(color, ground) < LEAST_TITLE_CONTRAST;
}

function layoutTitle(layout: StyleLayout): TextElement | undefined {
  const placeholder = placeholderForRole(layout, "title");
  return placeholder && layoutText(placeholder, "title", PLACEHOLDER_TEXTS.title);
}

function layoutBox(placeholder: LayoutPlaceholder): TextElement {
  return placeholder.style.bullets
    ? layoutText(placeholder, "bullets", commentLines())
    : layoutText(placeholder, "body", PLACEHOLDER_TEXTS.body);
}

type Written = [text: TextElement, placeholder: LayoutPlaceholder];

/** The texts of a layout's slides, each with the placeholder that it stands in. */
function writtenPlaceholders({ members }: TemplateCluster, layout: StyleLayout): Written[] {
  const texts = members.flatMap(({ slide }) => elementsOfKind(slide.elements, "text"));
  return texts.flatMap((text): Written[] => {
    const placeholder = text.ph && matchLayoutPlaceholder(layout, text);
    return placeholder?.role === "body" ? [[text, placeholder]] : [];
  });
}

/** Some companies leave their layouts as they came, and give every text its look by hand. */
function asWritten(box: TextElement, written: readonly Written[]): TextElement {
  const ownLook = <Field extends "fontFamily" | "fontSize" | "color">(field: Field) => {
    const isOverridden = ([{ style }, placeholder]: Written) => style[field] !== placeholder.style[field];
    return shareWhere(written, isOverridden) > 0.5
      ? mostCommon(written.map(([{ style }]) => style[field]))
      : undefined;
  };
  const fontSize = ownLook("fontSize");
  const sized = fontSize ? withFontSize(box, fontSize) : box;
  const look = plainCopy({ fontFamily: ownLook("fontFamily"), color: ownLook("color") });
  return { ...sized, style: { ...sized.style, ...look } };
}

function layoutText(placeholder: LayoutPlaceholder, role: TextRole, text: string): TextElement {
  const { type, idx, style } = placeholder;
  const frame = placeholderFrame(placeholder);
  return plainCopy({ id: newId("el"), kind: "text", ...frame, role, text, style, ph: { type, idx } });
}
