import { type ComponentKindId, getKind, type SlotName } from "../../deck/components/kinds";
import type { Component, ComponentItem } from "../../deck/components/model";
import type { SlideElement } from "../../deck/model/schemas";
import type { ComponentPainter } from "./painter";

/** The drawing of a built-in component, relative to its own box. */
export interface Drawing {
  box: Component["box"];
  fixed?: SlideElement[];
  item?: ComponentItem;
  slots?: readonly (readonly [elementId: string, slot: SlotName, itemScoped?: boolean])[];
}

export type Drawings = { [Kind in ComponentKindId]?: (paint: ComponentPainter) => Drawing };

const BUILTIN_PREFIX = "builtin-";

export function isBuiltinComponent(componentId: string): boolean {
  return componentId.startsWith(BUILTIN_PREFIX);
}

/** Marks a slot that is filled once for each item. */
export const PER_ITEM = true;

export function makeBuiltinComponent(
  kind: ComponentKindId,
  { box, fixed = [], item, slots = [] }: Drawing,
  usage?: string,
): Component {
  const { name = kind, description = "", items } = getKind(kind) ?? {};
  return {
    id: BUILTIN_PREFIX + kind,
    kind,
    name,
    usage: usage ?? description,
    box,
    fixed,
    ...(item && { item }),
    slots: slots.map(([elementId, slot, itemScoped = false]) => ({ elementId, slot, itemScoped })),
    ...(items && { minItems: items.min, maxItems: items.max }),
    source: { refs: [], count: 0 },
  };
}

/** The width of one of `count` items that fill `total`. A negative gap makes them overlap. */
export function evenItemWidth(total: number, count: number, gap: number): number {
  return (total - (count - 1) * gap) / count;
}
