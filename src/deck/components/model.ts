import * as z from "zod";
import { elementSchema, type SlideElement } from "../model/schemas";
import { COMPONENT_KIND_IDS, SLOT_NAMES, type SlotName } from "./kinds";

const id = z.string().min(1);
const size = z.number().min(1);
const wholeNumber = z.int().min(0);

/** Which element takes which content. */
const componentSlotSchema = z.object({
  /** Id of an element in `fixed` or `item.elements`. */
  elementId: id,
  slot: z.enum(SLOT_NAMES),
  /** Filled for each item, not once. */
  itemScoped: z.boolean(),
  /** The item, counted from 0, whose content fills a fixed element. */
  index: wholeNumber.optional(),
});

/** The part of a component that is drawn once for each item. */
const componentItemSchema = z.object({
  /** Placed relative to the item's top left corner. */
  elements: z.array(elementSchema),
  w: size,
  h: size,
  axis: z.enum(["x", "y", "grid"]),
  gap: z.number(),
  columns: z.int().min(1).optional(),
  /** The area of the items, in the component's box. */
  region: z.object({ x: z.number(), y: z.number(), w: z.number(), h: z.number() }),
  /** Lines through the items: they begin in the middle of the first one and end in the middle of the last. */
  halfBars: z.array(z.string()).optional(),
  /** Connectors to the next item, left out after the last one. */
  between: z.array(z.string()).optional(),
});

/** A reusable slide part: a drawing with slots for content, and often an item that repeats. */
export const componentSchema = z.object({
  id,
  kind: z.enum(COMPONENT_KIND_IDS),
  name: z.string(),
  /** When to use it; agents read this. */
  usage: z.string(),
  box: z.object({ w: size, h: size }),
  /** Drawn once, placed relative to the box's top left corner. */
  fixed: z.array(elementSchema),
  item: componentItemSchema.optional(),
  slots: z.array(componentSlotSchema),
  minItems: z.int().min(1).optional(),
  maxItems: z.int().min(1).optional(),
  /** The style and slides it was learned from, and how often it was seen. */
  source: z
    .object({ styleId: z.string().optional(), refs: z.array(z.string()), count: wholeNumber })
    .optional(),
  /** Built in as an example. */
  example: z.boolean().optional(),
});

export type ComponentSlot = z.infer<typeof componentSlotSchema>;
export type ComponentItem = z.infer<typeof componentItemSchema>;
export type Component = z.infer<typeof componentSchema>;

/** A text, or a list of texts that stand on lines of their own. */
export type SlotValue = string | readonly string[];
export type SlotContent = { [Slot in SlotName]?: SlotValue | null };
/** `color` is for the item's colour chip. */
export type ItemContent = SlotContent & { color?: string };
/** `current` is the number of the emphasised item, counted from 1. */
export type ComponentContent = SlotContent & { items?: readonly ItemContent[]; current?: number };

/** Whether a text opens with a bold lead on a line of its own. */
export function hasBoldLead(text: string): boolean {
  return /^\*\*[^*\n]+\*\*\n/.test(text);
}

/** Whether the items of a component are texts with a bold lead. */
export function hasBoldLeadItems({ item, slots }: Component): boolean {
  const isLead = (element: SlideElement) =>
    element.kind === "text" &&
    hasBoldLead(element.text) &&
    slots.some(({ elementId, slot }) => elementId === element.id && (slot === "title" || slot === "body"));
  return item?.elements.some(isLead) ?? false;
}
