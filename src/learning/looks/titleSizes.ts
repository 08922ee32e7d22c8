import { isFrameKind } from "../../composition/slideKinds";
import { withFontSize } from "../../deck/components/elementWords";
import { SLIDE_WIDTH } from "../../deck/model/schemas";
import type { SlideTemplate } from "../../deck/style/styleSchema";

/**
 * The titles of a deck's content slides have one size, though their templates were measured on different slides. A
 * narrow title stands beside the content and keeps its own.
 */
export function withTitleSize(template: SlideTemplate, fontSize: number): SlideTemplate {
  if (isFrameKind(template.kind)) return template;
  const elements = template.slide.elements.map((element) => {
    const isHeading = element.kind === "text" && element.role === "title" && element.w >= SLIDE_WIDTH / 2;
    return isHeading ? withFontSize(element, fontSize) : element;
  });
  return { ...template, slide: { ...template.slide, elements } };
}
