// The three sorts of elements on a template's slide: the master's, the members of components, and content.

import { groupBy } from "../../base/lists";
import { boundingBox, byTopThenLeft } from "../../deck/components/geometry";
import type { SlideElement, TextElement } from "../../deck/model/schemas";
import { elementsOfKind } from "../../deck/model/slideReads";
import type { SlideTemplate } from "../../deck/style/styleSchema";
import { isBuiltinComponent } from "../components/builtinComponent";
import { isFrameKind } from "../slideKinds";
import { isPlaceholderText } from "./placeholderTexts";

/** A component as it stands on a slide. One that was placed twice is still one instance. */
export interface ComponentInstance {
  /** The component's id. */
  id: string;
  kind: string;
  elements: SlideElement[];
}

/** The parts of a placed element's name, such as "cmp:c-12ab34cd:i2.title". */
export interface MemberName {
  /** Tells apart the placings of one component. */
  instanceId: string;
  part: string;
  /** Counted from 1; undefined for what is drawn once. */
  item: number | undefined;
}

const COMPONENT_PREFIX = "cmp:";

export function isComponentElement({ groupId }: SlideElement): boolean {
  return groupId?.startsWith(COMPONENT_PREFIX) ?? false;
}

/** A member of a component that was learned from the company's slides. */
export function isLearnedMember(element: SlideElement): boolean {
  const { groupId = "" } = element;
  return isComponentElement(element) && !isBuiltinComponent(groupId.slice(COMPONENT_PREFIX.length));
}

export function componentGroupId(componentId: string): string {
  return COMPONENT_PREFIX + componentId;
}

export function isContentElement(element: SlideElement): boolean {
  return element.layer !== "master" && !isComponentElement(element);
}

export function contentElements({ slide }: SlideTemplate): SlideElement[] {
  return slide.elements.filter(isContentElement);
}

export function contentTexts(template: SlideTemplate): TextElement[] {
  return elementsOfKind(contentElements(template), "text");
}

/** On a cover, words of the company's own, like an imprint, are there to stay. */
export function staysAsWritten({ text }: TextElement, { kind }: SlideTemplate): boolean {
  return isFrameKind(kind) && !isPlaceholderText(text);
}

/** In reading order. */
export function componentInstances(elements: readonly SlideElement[]): ComponentInstance[] {
  const groups = groupBy(elements.filter(isComponentElement), ({ groupId = "" }) => groupId);
  return [...groups]
    .map(([groupId, members]) => ({
      id: groupId.slice(COMPONENT_PREFIX.length),
      kind: members[0].groupName ?? "",
      elements: members,
    }))
    .sort((a, b) => byTopThenLeft(boundingBox(a.elements), boundingBox(b.elements)));
}

/** Undefined for an element that wasn't placed from a component's drawing. */
export function parseMemberName({ name = "" }: SlideElement): MemberName | undefined {
  const match = /^cmp:([^:]+):((?:i(\d+)\.)?.*)$/.exec(name);
  if (!match) return undefined;
  const [, instanceId, part, item] = match;
  return { instanceId, part, item: item ? Number(item) : undefined };
}

/** The kind of data that may replace the element. */
export function dataSlotOf(element: SlideElement): "chart" | "table" | undefined {
  const kind = element.kind === "placeholder" ? element.intent : element.kind;
  return kind === "chart" || kind === "table" ? kind : undefined;
}

/** Whether a text box takes its words from the content's `text`. */
export function isFreeText({ role }: TextElement): boolean {
  return role === "body" || role === "callout" || role === "label";
}
