// Describes a slide template to an agent.

import { cutText } from "../../base/words";
import { boundingBox, inReadingOrder, roundedFrame } from "../../deck/components/geometry";
import type { Frame, SlideElement, TextRole } from "../../deck/model/schemas";
import type { SlideTemplate } from "../../deck/style/styleSchema";
import { componentInstances, contentElements, dataSlotOf, isFreeText } from "./templateParts";

export interface TemplateBrief extends Pick<SlideTemplate, "id" | "name" | "usage" | "archetype" | "kind"> {
  slots: TemplateSlot[];
  contentFormat: string;
}

export interface TemplateSlot extends Frame {
  /** The key of the content that fills it. */
  fill: string;
  role?: TextRole;
  sample?: string;
  /** A chart's type. */
  kind?: string;
  label?: string;
  /** A component's kind. */
  component?: string;
  componentId?: string;
}

const CONTENT_FORMAT =
  "title, subtitle, tracker (the section), topic (one or two words, the slide's subject: fills the second tracker label), source: string. bullets (or comments): string[] split over the bullets boxes in reading order, or string[][] one list per box. text: string | string[] for body, callout and label boxes in reading order. chart / charts: add_chart input without slideId/frame, one per chart in reading order. table: { rows: string[][] }. components: one ComponentContent per component slot in reading order ({ title, body, value, label, tag, current, items: [{ title, body, value, label, tag }] }); the item count may differ from the sample, the layout re-spaces.";

export function templateBrief(template: SlideTemplate): TemplateBrief {
  const { id, name, usage, archetype, kind } = template;
  const boxes = inReadingOrder(contentElements(template)).flatMap(slotsOf);
  const components = componentInstances(template.slide.elements).map((instance, i) => ({
    fill: `components[${i}]`,
    component: instance.kind,
    componentId: instance.id,
    ...roundedFrame(boundingBox(instance.elements)),
  }));
  return {
    id,
    name,
    usage,
    archetype,
    ...(kind && { kind }),
    slots: [...boxes, ...components],
    contentFormat: CONTENT_FORMAT,
  };
}

function slotsOf(element: SlideElement): TemplateSlot[] {
  const frame = roundedFrame(element);
  if (element.kind === "text") {
    const { role, text } = element;
    return [{ fill: isFreeText(element) ? "text" : role, role, ...frame, sample: cutText(text, 60) }];
  }
  const fill = dataSlotOf(element);
  if (!fill) return [];
  if (element.kind === "chart") return [{ fill, kind: element.spec.type, ...frame }];
  return [{ fill, ...frame, ...(element.kind === "placeholder" && { label: element.label }) }];
}
