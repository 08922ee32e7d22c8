// Groups of elements: those made by the user, and the parts of one placed component.
import { newId, type Slide, type SlideElement } from "../../deck/model/schemas";

const COMPONENT_GROUP = "cmp:";
/** The name of a component's part: its instance, then which part it is. */
const PART_NAME = /^cmp:([^:]*):(.*)$/;

/** The key that all members of a group share. A component placed twice makes two groups. */
export function groupKey({ groupId, name }: SlideElement): string | undefined {
  if (!groupId?.startsWith(COMPONENT_GROUP)) return groupId;
  const instance = PART_NAME.exec(name ?? "")?.[1];
  return instance === undefined ? groupId : COMPONENT_GROUP + instance;
}

export function isGroupable({ layer, locked }: SlideElement): boolean {
  return layer !== "master" && !locked;
}

/** The element's group in slide order, itself included; empty when it has none. */
export function groupMembers(slide: Slide, elementId: string): SlideElement[] {
  const element = slide.elements.find(({ id }) => id === elementId);
  const key = element && groupKey(element);
  return key ? slide.elements.filter((other) => isGroupable(other) && groupKey(other) === key) : [];
}

/** The ids, followed by those of all other members of their groups. */
export function expandToGroups(slide: Slide, ids: readonly string[]): string[] {
  return [...new Set([...ids, ...ids.flatMap((id) => groupMembers(slide, id).map((member) => member.id))])];
}

export function newGroupId(): string {
  return `grp:${newId("g")}`;
}

/** Copies that were grouped stay grouped with each other, and no longer with what they were copied from. */
export function regroupCopies(copies: readonly SlideElement[]): SlideElement[] {
  const renewed = new Map<string, string>();
  return copies.map((copy) => {
    const key = groupKey(copy);
    if (!key) return copy;
    const part = key.startsWith(COMPONENT_GROUP) ? PART_NAME.exec(copy.name ?? "")?.[2] : undefined;
    const id = renewed.get(key) ?? (part === undefined ? newGroupId() : newId("c"));
    renewed.set(key, id);
    return part === undefined ? { ...copy, groupId: id } : { ...copy, name: `cmp:${id}:${part}` };
  });
}
