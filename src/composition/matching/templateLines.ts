// A slide template in a line of text, for judges and agents who choose among many.

import { countNoun } from "../../base/words";
import type { Component } from "../../deck/components/model";
import { textCapacity } from "../../deck/components/textFit";
import type { TextRole } from "../../deck/model/schemas";
import type { SlideTemplate, Style } from "../../deck/style/styleSchema";
import { styleComponents } from "../components/styleComponents";
import { slideKindName } from "../slideKinds";
import { drawnItemCount } from "../templates/outlineContent";
import { preparedTemplate } from "../templates/preparedTemplate";
import {
  type ComponentInstance,
  componentInstances,
  contentElements,
  contentTexts,
  dataSlotOf,
} from "../templates/templateParts";

/** Fewer are labels, of which a slide needs as many as it has things to name. */
const FEWEST_TELLING_WORDS = 8;

export function templateLine({ name, kind, usage, strength }: SlideTemplate): string {
  const line = `${name}${kind ? ` (${slideKindName(kind)})` : ""}: ${withoutFullStop(usage)}`;
  if (!strength) return line;
  return `${line}. Seen in ${countNoun(strength.decks, "deck")}, ${countNoun(strength.slides, "slide")}`;
}

/** Describes how much content fits on a slide of the template. */
export function templateCapacity(learned: SlideTemplate, style: Style): string {
  const template = preparedTemplate(learned, style);
  const texts = contentTexts(template);
  const title = texts.find(({ role }) => role === "title");
  const room = title && textCapacity(title);
  const boxCount = (...roles: TextRole[]) => texts.filter(({ role }) => roles.includes(role)).length;
  const [bulletBoxes, textBoxes] = [boxCount("bullets"), boxCount("body", "callout")];
  const slots = contentElements(template).map(dataSlotOf);
  const instances = componentInstances(template.slide.elements);
  const components = instances.length > 0 ? styleComponents(style) : [];
  const parts = [
    room && `title <= ${room.lines} line(s), ~${room.chars} chars`,
    bulletBoxes > 0 && `${bulletBoxes} bullet box(es)`,
    textBoxes > 0 && `${textBoxes} text box(es)`,
    slots.includes("chart") && "chart",
    slots.includes("table") && "table",
    ...instances.map((instance) => componentCapacity(instance, components)),
    usualWords(template) && `${usualWords(template)} on the company's own slides`,
  ];
  return parts.filter(Boolean).join(", ") || "title only";
}

/** How much the company writes on such a slide; undefined where its template has no place for sentences. */
export function usualWords(template: SlideTemplate): string | undefined {
  const { contentWords = 0 } = template;
  const boxes = contentTexts(template).filter(({ role }) => role === "bullets" || role === "body");
  if (boxes.length === 0 || contentWords < FEWEST_TELLING_WORDS) return undefined;
  const hasLevels = boxes.some(({ style }) => style.levels && style.levels.length > 0);
  return `about ${contentWords} words${hasLevels ? " in points and sub-points" : ""}`;
}

/** For a sentence that continues after the text. */
export function withoutFullStop(text: string): string {
  return text.trim().replace(/(?<!\.)\.$/, "");
}

function componentCapacity(instance: ComponentInstance, components: readonly Component[]): string {
  const component = components.find(({ id }) => id === instance.id);
  const kind = instance.kind || component?.kind || "component";
  if (!component?.item) return kind;
  const { minItems = 2, maxItems = 8 } = component;
  return `${kind} drawn with ${drawnItemCount(instance) || minItems} items (${minItems}-${maxItems} fit)`;
}
