import { maxBy } from "../../base/lists";
import { frameArea } from "../../deck/components/geometry";
import { fitElementText } from "../../deck/components/textFit";
import type { Slide, SlideElement } from "../../deck/model/schemas";
import { elementsOfKind, slideBullets } from "../../deck/model/slideReads";
import type { SlideTemplate, Style } from "../../deck/style/styleSchema";
import { isFrameKind } from "../slideKinds";
import { fillSlideTemplate } from "./fillSlideTemplate";
import { type OutlineContext, outlineToTemplateContent } from "./outlineContent";
import { isTitleBox, preparedTemplate } from "./preparedTemplate";
import { isComponentElement, isContentElement } from "./templateParts";

export interface WireframeResult {
  elements: SlideElement[];
  unfilled: string[];
  /** Other fields of the slide to change. */
  patch: Pick<Slide, "status" | "archetype" | "templateId" | "background" | "kind">;
}

/** An outline slide laid out in a template. What the outline doesn't say keeps the template's sample. */
export function templateWireframe(
  template: SlideTemplate,
  style: Style,
  slide: Slide,
  context: OutlineContext = {},
): WireframeResult {
  const prepared = preparedTemplate(template, style, context.label);
  const content = outlineToTemplateContent(prepared, style, slide, context);
  const filled = fillSlideTemplate(prepared, content, style, { wireframe: true });
  const kind = slide.kind ?? template.kind;
  let { elements } = filled;
  if (!content.bullets && !content.text && !isFrameKind(kind))
    elements = withBulletsInComponent(elements, slideBullets(slide));
  if (kind === "agenda") elements = withoutSpareRows(elements, filled.unfilled);
  const {
    id: templateId,
    archetype,
    slide: { background },
  } = template;
  return {
    elements,
    unfilled: filled.unfilled.filter((id) => elements.some((element) => element.id === id)),
    patch: { status: "wireframe", archetype, templateId, background, ...(kind && { kind }) },
  };
}

/** Whether the title fits the template's title box, at 70 % of its size if need be. */
export function titleFitsTemplate(template: SlideTemplate, style: Style, title: string): boolean {
  const box = preparedTemplate(template, style).slide.elements.find(isTitleBox);
  return !box || !fitElementText({ ...box, text: title }).overflow;
}

function withBulletsInComponent(elements: SlideElement[], bullets: readonly string[]): SlideElement[] {
  const lists = elementsOfKind(elements, "text").filter(
    (text) => text.role === "bullets" && isComponentElement(text),
  );
  const largest = maxBy(lists, frameArea);
  if (!largest || bullets.length === 0) return elements;
  return elements.map((element) =>
    element === largest ? fitElementText({ ...largest, text: bullets.join("\n") }).el : element,
  );
}

/** The template's agenda may have more rows than the deck has sections. Of a group that holds several rows, the written ones stay. */
function withoutSpareRows(elements: SlideElement[], unfilled: readonly string[]): SlideElement[] {
  const grouped = elementsOfKind(elements, "text").filter((text) => text.groupId && isContentElement(text));
  const spare = new Set<SlideElement>(grouped.filter(({ id }) => unfilled.includes(id)));
  const spareGroups = new Set([...spare].map(({ groupId }) => groupId));
  for (const text of grouped) if (!spare.has(text)) spareGroups.delete(text.groupId);
  return elements.filter((element) => !spare.has(element) && !spareGroups.has(element.groupId));
}
