// Makes a reusable component of a group of slide elements.
import { plainCopy } from "../../base/plainCopy";
import { type Frame, type IconElement, newId, type ShapeElement, type SlideElement } from "../model/schemas";
import { richTextPlain } from "../richText";
import { isDark, isNoFill } from "./elementColors";
import { boundingBox, center, inReadingOrder, isHairline } from "./geometry";
import { getKind, SAMPLE_ICON, type SlotName } from "./kinds";
import { type Component, type ComponentItem, type ComponentSlot, hasBoldLead } from "./model";
import { detectRepeat, type Repeat } from "./repeats";

export type ComponentOptions = Partial<Pick<Component, "id" | "name" | "usage" | "source">>;

/** Throws when there is no element or no such kind. */
export function componentFromElements(
  kindId: string,
  given: readonly SlideElement[],
  options: ComponentOptions = {},
): Component {
  if (given.length === 0) throw new Error("componentFromElements needs at least one element");
  const kind = getKind(kindId);
  // Checked before the pictures become icons, because that step depends on the slots of the kind.
  if (!kind) throw new Error(`unknown component kind "${kindId}"`);
  const elements = kind.slots.includes("icon") ? picturesAsIcons(given) : given;
  // Measured after the pictures became icons, since an icon can be larger or smaller than its
  // picture. Its corner is the origin of the fixed elements and of the item's region: an element
  // at x 140 in a box from x 100 gets x 40.
  const box = boundingBox(elements);
  const repeat = kind.repeat === "none" ? null : detectRepeat(elements);
  // Without a repeat every element is fixed. The prefix f keeps these ids apart from the item's
  // i1, i2, by which the slots find their elements.
  const fixed = (repeat?.rest ?? elements).map((element, i) =>
    relativeElementCopy(element, `f${i + 1}`, box),
  );
  const item = repeat ? repeatedItem(repeat, box) : undefined;
  return {
    id: options.id ?? newId("cmp"),
    kind: kind.id,
    name: options.name ?? kind.name,
    usage: options.usage ?? kind.description,
    box: { w: Math.max(1, box.w), h: Math.max(1, box.h) },
    fixed,
    ...(item && { item }),
    slots: [...assignSlots(fixed, kind.slots, false), ...assignSlots(item?.elements ?? [], kind.slots, true)],
    ...(kind.items && { minItems: kind.items.min, maxItems: kind.items.max }),
    source: options.source ?? { refs: [], count: repeat?.count ?? 1 },
  };
}

/** Makes a component of a drawing, whose texts can be replaced; undefined when the drawing has no item. */
export function componentTemplate(
  kindId: string,
  elements: readonly SlideElement[],
  options: ComponentOptions = {},
): Component | undefined {
  // An unknown kind ends here quietly, whereas componentFromElements would throw.
  if (elements.length === 0 || !getKind(kindId)) return undefined;
  // Shapes that could hold text but are empty get a passing word, because assignSlots skips
  // elements without text and they would end up without a slot.
  const labelled = elements.map((element) =>
    element.kind === "shape" && element.textStyle && !element.text?.trim()
      ? { ...element, text: "Label" }
      : element,
  );
  const component = componentFromElements(kindId, labelled, options);
  if (!component.item) return undefined;
  // Numbers keep their drawn text. Icons are in this set too, but withSampleText returns them as
  // they are.
  const emptied = new Set(
    component.slots.filter(({ slot }) => slot !== "number").map(({ elementId }) => elementId),
  );
  const neutral = (element: SlideElement) => (emptied.has(element.id) ? withSampleText(element) : element);
  return {
    ...component,
    fixed: component.fixed.map(neutral),
    item: { ...component.item, elements: component.item.elements.map(neutral) },
  };
}

/** Small square pictures as icons, sized and coloured for the disc they lie on; without one they may stay. */
export function picturesAsIcons(elements: readonly SlideElement[], onDiscsOnly = false): SlideElement[] {
  return elements.map((element) => {
    // Sides may differ by 30%: 40 by 50 gives 0.8 and passes, 40 by 60 gives 0.67 and doesn't. A
    // height of 0 fails as well, as the quotient is then infinite or NaN.
    const isIconSized = element.w <= 96 && element.h <= 96 && Math.abs(element.w / element.h - 1) <= 0.3;
    if (element.kind !== "image" || !isIconSized) return element;
    const disc = elements.find((other): other is ShapeElement => isDiscUnder(other, element));
    if (!disc && onDiscsOnly) return element;
    const { kind, src, fit, rotation, ...rest } = element;
    // A disc 50 wide gets an icon of 30 around its own centre. Without a disc, a picture of 20 by
    // 24 becomes a square of 24 around the picture's centre.
    const side = disc ? 0.6 * disc.w : Math.max(element.w, element.h);
    const middle = center(disc ?? element);
    const icon: IconElement = {
      ...rest,
      kind: "icon",
      x: middle.x - side / 2,
      y: middle.y - side / 2,
      w: side,
      h: side,
      iconId: SAMPLE_ICON,
      color: iconColorOn(disc),
    };
    return icon;
  });
}

/** Whether a text consists of signs alone, such as an arrow. */
export function isSymbolOnly(text: string): boolean {
  // Letters and digits of every script count: "→" passes, "→ 2" and blank text don't.
  return text.trim() !== "" && !/[\p{L}\p{N}]/u.test(text);
}

/** The element in a drawing of its own: without group, layer and marks of editing. */
function relativeElementCopy(
  element: SlideElement,
  id: string,
  origin: { x: number; y: number },
): SlideElement {
  // The spread makes a new object, so the deletions below leave the given element as it was.
  const copy = { ...plainCopy(element), id, x: element.x - origin.x, y: element.y - origin.y };
  delete copy.groupId;
  delete copy.groupName;
  delete copy.layer;
  delete copy.edited;
  delete copy.locked;
  return copy;
}

/**
 * The picture's centre must lie within the frame of the ellipse, which is one to three times as
 * wide: for a picture of 20, from 20 to 60.
 */
function isDiscUnder(element: SlideElement, picture: Frame): boolean {
  const [disc, middle] = [center(element), center(picture)];
  return (
    element.kind === "shape" &&
    element.shape === "ellipse" &&
    Math.abs(disc.x - middle.x) < element.w / 2 &&
    Math.abs(disc.y - middle.y) < element.h / 2 &&
    element.w >= picture.w &&
    element.w <= 3 * picture.w
  );
}

function iconColorOn(disc: ShapeElement | undefined): string {
  // Black without a visible disc, white on a dark one. A light disc lends the icon its outline
  // colour if it has an outline.
  if (!disc || isNoFill(disc.fill)) return "#000000";
  if (isDark(disc.fill)) return "#ffffff";
  return isNoFill(disc.stroke) ? "#000000" : disc.stroke;
}

function repeatedItem(repeat: Repeat, box: Frame): ComponentItem {
  const [first] = repeat.members;
  // Hairlines don't count for the size, so a connector that reaches towards the next item doesn't
  // make this one wider.
  const own = boundingBox(first.filter((element) => !isHairline(element)));
  const elements = first.map((element, i) => relativeElementCopy(element, `i${i + 1}`, own));
  const { axis } = repeat;
  const length = axis === "x" ? own.w : own.h;
  // A hairline that starts at the item's end, give or take 2 points, belongs to the space between
  // items, and instantiateComponent leaves it out after the last one. In an item 100 wide, a line
  // at x 110 is between, one at x 0 is not.
  const between = elements.filter((element) => isHairline(element) && element[axis] >= length - 2);
  // A pitch of 120 and a length of 100 leave a gap of 20. The elements are relative to the item
  // itself, but the region is relative to the whole component.
  return {
    elements,
    ...(between.length > 0 && { between: between.map(({ id }) => id) }),
    w: Math.max(1, own.w),
    h: Math.max(1, own.h),
    axis,
    gap: repeat.pitch - length,
    region: { ...repeat.region, x: repeat.region.x - box.x, y: repeat.region.y - box.y },
  };
}

/** Recognises numbers, figures and icons by their look. All other texts fill the text slots in reading order. */
function assignSlots(
  elements: readonly SlideElement[],
  slots: readonly SlotName[],
  itemScoped: boolean,
): ComponentSlot[] {
  const fillable = inReadingOrder(
    elements.filter((element) => element.kind === "icon" || textOf(element) !== ""),
  );
  const largest = Math.max(0, ...fillable.map(fontSizeOf));
  const found = new Map<string, SlotName>();
  const waiting: SlideElement[] = [];
  for (const element of fillable) {
    // The order of the tests matters: where a kind has both slots, "42" is a number before it can
    // be a value, while "42%" can only be a value, and only in nearly the largest type.
    const text = textOf(element);
    if (element.kind === "icon") {
      if (slots.includes("icon")) found.set(element.id, "icon");
    } else if (slots.includes("number") && /^\d{1,2}[.)]?$/.test(text)) {
      found.set(element.id, "number");
    } else if (
      slots.includes("value") &&
      /\d/.test(text) &&
      text.length <= 12 &&
      fontSizeOf(element) >= 0.9 * largest
    ) {
      found.set(element.id, "value");
    } else {
      waiting.push(element);
    }
  }
  const texts = (["tag", "title", "body", "label"] as const).filter((slot) => slots.includes(slot));
  // With fewer than three texts the tag gives way, so that two texts become title and body.
  if (texts[0] === "tag" && texts.length > 1 && waiting.length < 3) texts.shift();
  for (const [i, element] of waiting.entries()) {
    // Surplus texts share the last slot: with title and body, a third text is another body. If the
    // kind has none of these slots, the index is -1 and the text stays unassigned.
    const slot = texts[Math.min(i, texts.length - 1)];
    if (slot) found.set(element.id, slot);
  }
  // The slots come out in reading order, which instantiateComponent relies on when it deals the
  // lines of one slot to several boxes.
  return fillable.flatMap(({ id }) => {
    const slot = found.get(id);
    return slot ? [{ elementId: id, slot, itemScoped }] : [];
  });
}

function withSampleText(element: SlideElement): SlideElement {
  if (element.kind === "text") {
    // The bold lead has to survive, because it is how filling recognises a box that takes title
    // and body together.
    return { ...element, text: hasBoldLead(element.text) ? "**Title**\nText" : "Text" };
  }
  return element.kind === "shape" && element.text ? { ...element, text: "Label" } : element;
}

/** The words that are read on the slide. */
function textOf(element: SlideElement): string {
  const text = element.kind === "text" || element.kind === "shape" ? element.text : undefined;
  return richTextPlain(text ?? "").trim();
}

function fontSizeOf(element: SlideElement): number {
  const style =
    element.kind === "text" ? element.style : element.kind === "shape" ? element.textStyle : undefined;
  return style?.fontSize ?? 12;
}
