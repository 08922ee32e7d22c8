// A learned template keeps placeholders where its slide had pictures, and may have lost thin rules. Where these
// belong to a component, the component's drawing still has them.

import { plainCopy } from "../../base/plainCopy";
import { picturesAsIcons } from "../../deck/components/fromElements";
import { boundingBox, byTopThenLeft, center, frameOf, isHairline } from "../../deck/components/geometry";
import { getKind, SAMPLE_ICON } from "../../deck/components/kinds";
import type { Component } from "../../deck/components/model";
import { type Frame, newId, type PlaceholderElement, type SlideElement } from "../../deck/model/schemas";
import { elementsOfKind } from "../../deck/model/slideReads";
import { type ComponentInstance, componentGroupId, componentInstances } from "./templateParts";

/**
 * An instance on the slide paired with the component it was drawn from. Both restoring functions
 * work from these pairs, which singlePlacings makes.
 */
interface SinglePlacing {
  instance: ComponentInstance;
  component: Component;
  /** The fields that make an element a member of the instance. */
  membership: { groupId: string; groupName: string };
}

/**
 * Works in two passes: placeholders within a component's bounds first take that component's own
 * pictures, then those left over may become icons through iconOnDisc. The result has the same
 * length and order as the given elements.
 */
export function restoreComponentPictures(
  elements: readonly SlideElement[],
  components: readonly Component[],
): SlideElement[] {
  // Sorted like the pictures of picturesOf, so that the two lists can be paired by index. A
  // placeholder leaves the set once it is filled, so a later instance whose bounds also enclose it
  // can't claim it again.
  const open = new Set(
    elementsOfKind(elements, "placeholder")
      .filter(({ intent }) => intent === "image")
      .sort(byTopThenLeft),
  );
  const restored = new Map<SlideElement, SlideElement>();
  for (const { instance, component, membership } of singlePlacings(elements, components)) {
    const bounds = boundingBox(instance.elements);
    const inside = [...open].filter((placeholder) => isInside(placeholder, bounds));
    const pictures = picturesOf(component);
    for (const [i, picture] of pictures.entries()) {
      // With equal counts the order alone decides, whatever the sizes. Otherwise size decides:
      // with two pictures and three placeholders, each picture takes the first one still open
      // whose width and height both differ by less than 1.5. The check of the open set is needed
      // because the inside list was made before this loop began to fill placeholders.
      const placeholder =
        pictures.length === inside.length
          ? inside[i]
          : inside.find((other) => open.has(other) && isSameSize(other, picture, 1.5));
      if (!placeholder) continue;
      open.delete(placeholder);
      // An icon keeps its drawn size, an image fills the placeholder. A 20 by 20 icon for a 30 by
      // 40 placeholder at (100, 50) lands at (105, 60).
      const frame =
        picture.kind === "icon" ? centredOn(placeholder, picture.w, picture.h) : frameOf(placeholder);
      // The order of the spreads matters: the placeholder's id, the instance's group fields and
      // the new frame must override those copied from the component's drawing, whose coordinates
      // aren't the slide's.
      restored.set(placeholder, { ...plainCopy(picture), id: placeholder.id, ...membership, ...frame });
    }
  }
  const shapes = elementsOfKind(elements, "shape");
  for (const placeholder of open) restored.set(placeholder, iconOnDisc(placeholder, shapes) ?? placeholder);
  return elements.map((element) => withLineAlongWidth(restored.get(element) ?? element));
}

/**
 * Puts the lost rules of each instance directly ahead of its first member in the list. Existing
 * elements keep their order, and only sample icons are changed.
 */
export function restoreComponentRules(
  elements: readonly SlideElement[],
  components: readonly Component[],
): SlideElement[] {
  // Keyed by the element object itself, so the lookup below must run over the same array that the
  // instances were found in.
  const rulesBefore = new Map(
    singlePlacings(elements, components).map((placing) => [
      placing.instance.elements[0],
      missingRules(placing),
    ]),
  );
  return elements.flatMap((element) => [...(rulesBefore.get(element) ?? []), withUprightSampleIcon(element)]);
}

/** The instances whose component is known and has no repeated item. */
function singlePlacings(
  elements: readonly SlideElement[],
  components: readonly Component[],
): SinglePlacing[] {
  // An instance with an unknown component is dropped, as there is no drawing to restore from.
  return componentInstances(elements).flatMap((instance) => {
    const component = components.find(({ id }) => id === instance.id);
    const membership = { groupId: componentGroupId(instance.id), groupName: instance.kind };
    return component && !component.item ? { instance, component, membership } : [];
  });
}

/** Pictures in other components were the content of the slide that they were learned from. */
function picturesOf({ kind, fixed }: Component): SlideElement[] {
  // Three cases: a kind with an icon slot yields its pictures as icons, a kind without any slots
  // yields its drawing as it is, and a kind with other slots or an unknown kind yields nothing.
  const slots = getKind(kind)?.slots;
  const drawing = slots?.includes("icon") ? picturesAsIcons(fixed) : slots?.length === 0 ? fixed : [];
  return drawing.filter((element) => element.kind === "image" || element.kind === "icon").sort(byTopThenLeft);
}

function iconOnDisc(
  placeholder: PlaceholderElement,
  shapes: readonly SlideElement[],
): SlideElement | undefined {
  const { id, groupId, groupName } = placeholder;
  const picture: SlideElement = plainCopy({
    kind: "image",
    id,
    groupId,
    groupName,
    ...frameOf(placeholder),
    src: "",
    fit: "contain",
  });
  // The picture goes first in the list, as only the first result is read. If it doesn't come back
  // as an icon, the caller keeps the placeholder.
  const [icon] = picturesAsIcons([picture, ...shapes], true);
  return icon.kind === "icon" ? icon : undefined;
}

/** A line is drawn along its frame's width and then rotated, so one that is stored by its upright bounds would be a dot. */
function withLineAlongWidth(element: SlideElement): SlideElement {
  // A line of 2 by 100 at (50, 10) becomes 100 by 2 at (1, 59), around the same centre. Its
  // rotation stays untouched, and lines with a path are left alone.
  const isUpright =
    element.kind === "shape" && element.shape === "line" && !element.path && element.h > element.w;
  return isUpright ? { ...element, ...centredOn(element, element.h, 2) } : element;
}

/**
 * The rules are moved to slide coordinates before they are compared with those present; the other
 * way round, hardly any would match. Each copy gets a new id, since one component may be placed
 * more than once.
 */
function missingRules({ instance, component, membership }: SinglePlacing): SlideElement[] {
  const offset = drawingOffset(component, instance.elements);
  if (!offset) return [];
  const present = instance.elements.filter(isRule);
  return component.fixed
    .filter(isRule)
    .map((rule) => ({
      ...plainCopy(rule),
      id: newId("sh"),
      ...membership,
      x: rule.x + offset.x,
      y: rule.y + offset.y,
    }))
    .filter((rule) => !present.some((other) => isSameRule(rule, other)));
}

/** The offset of the component's drawing on the slide, found by the first element that both have. */
function drawingOffset(
  { fixed }: Component,
  members: readonly SlideElement[],
): { x: number; y: number } | undefined {
  const sortOf = (element: SlideElement) => (element.kind === "shape" ? element.shape : element.kind);
  // Rules can't serve as the anchor, since they are what may be missing. A twin has the same shape
  // or kind and nearly the same size: if it stands at x 320 and the drawing has it at x 20, the
  // offset is 300.
  for (const element of fixed) {
    if (isRule(element)) continue;
    const twin = members.find(
      (member) => sortOf(member) === sortOf(element) && isSameSize(member, element, 2),
    );
    if (twin) return { x: twin.x - element.x, y: twin.y - element.y };
  }
  return undefined;
}

function isRule(element: SlideElement): boolean {
  return isHairline(element) && element.kind === "shape" && !element.text;
}

function isSameRule(a: Frame, b: Frame): boolean {
  // The differences in width and height are added up: 3 and 2 still count as the same rule, 4 and
  // 2 don't.
  return Math.abs(a.x - b.x) < 4 && Math.abs(a.y - b.y) < 4 && Math.abs(a.w - b.w) + Math.abs(a.h - b.h) < 6;
}

/**
 * Only the sample icon loses its rotation; an icon with any other id passes unchanged.
 */
function withUprightSampleIcon(element: SlideElement): SlideElement {
  if (element.kind !== "icon" || element.iconId !== SAMPLE_ICON) return element;
  const { rotation: _, ...icon } = element;
  return element.groupName === "so-what-arrow" ? { ...icon, iconId: "tb:chevron-right" } : icon;
}

/**
 * The whole frame must lie within the bounds, with 2 units of slack on each side; a partial
 * overlap isn't enough.
 */
function isInside({ x, y, w, h }: Frame, bounds: Frame): boolean {
  return (
    x >= bounds.x - 2 &&
    y >= bounds.y - 2 &&
    x + w <= bounds.x + bounds.w + 2 &&
    y + h <= bounds.y + bounds.h + 2
  );
}

function isSameSize(a: Frame, b: Frame, tolerance: number): boolean {
  return Math.abs(a.w - b.w) < tolerance && Math.abs(a.h - b.h) < tolerance;
}

function centredOn(frame: Frame, w: number, h: number): Frame {
  const { x, y } = center(frame);
  return { x: x - w / 2, y: y - h / 2, w, h };
}
