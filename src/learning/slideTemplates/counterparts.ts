// Chooses the elements of a template's representative slide to keep, and finds their counterparts on the other slides.

import { groupBy } from "../../base/lists";
import { roundToStep } from "../../base/roundToStep";
import { picturesAsIcons } from "../../deck/components/fromElements";
import {
  byTopThenLeft,
  frameArea,
  frameOverlap,
  SLIDE_AREA,
  sharedArea,
} from "../../deck/components/geometry";
import { getKind } from "../../deck/components/kinds";
import type { Frame, Slide, SlideElement, TextRole } from "../../deck/model/schemas";
import { isTitleText, plainText } from "../chrome/chromeTraits";
import type { MasterChrome } from "../chrome/masterChrome";
import { withUprightFrame } from "../components/uprightRules";
import type { ComponentInstance } from "../pipeline/pipelineTypes";
import { median } from "../statistics";
import { isRuleLine, LEAST_BOX_AREA, LEAST_BOX_MATCH } from "./similarity";

/** An element of the representative that goes into the template. */
export interface TemplatePart {
  /** The element; a picture that was recognised as an icon is replaced by one. */
  element: SlideElement;
  /** Its frame on the template. */
  frame: Frame;
  /** The elements in the same place on the slides of the representative's deck, including its own. */
  counterparts: SlideElement[];
  /** The component that it belongs to. */
  owner: ComponentInstance | undefined;
}

/** Texts and drawings this close to a chart or table explain its figures, and are removed with it. */
const ZONE_MARGIN = 28;
const ZONE_SHARE = 0.7;
const LEAST_PICTURE_AREA = 0.15 * SLIDE_AREA;
/** In a deck with at least this many slides, a mark on only one of them belongs to its content. */
const LEAST_DECK_FOR_MARKS = 3;
/** Frames that share less of their area only touch. */
const COLLISION_SHARE = 0.02;

/**
 * The parts in stacking order. `deckSlides` include the representative; `instances` are the representative's. On
 * slides about a picture, drawings on the picture explain it, as on a chart.
 */
export function templateParts(
  representative: Slide,
  deckSlides: readonly Slide[],
  instances: readonly ComponentInstance[],
  { skip, roleOf }: Pick<MasterChrome, "skip" | "roleOf">,
  { arePicturesExplained = false } = {},
): TemplatePart[] {
  const owners = instanceOwners(instances);
  const keptOn = (slide: Slide) => {
    const inZones = explainedZoneElements(slide, skip, arePicturesExplained);
    const isOwned = ({ id }: SlideElement) => slide === representative && owners.has(id);
    return slide.elements.filter((element) => !skip(element) && (!inZones.has(element) || isOwned(element)));
  };
  const keyOf = (element: SlideElement) => slotKey(element, roleOf(element)?.role);
  const slotLists = deckSlides.map((slide) => groupBy(keptOn(slide).sort(byTopThenLeft), keyOf));
  const ownLists = slotLists[deckSlides.indexOf(representative)];
  const icons = iconForms(representative, new Set(owners.values()));

  const parts = keptOn(representative).flatMap((original) => {
    const key = keyOf(original);
    const index = ownLists.get(key)?.indexOf(original) ?? -1;
    const owner = owners.get(original.id);
    const element = icons.get(original.id) ?? (owner ? withUprightFrame(original) : original);
    const counterparts = slotLists
      .flatMap((lists) => lists.get(key)?.[index] ?? [])
      .filter((other) => frameOverlap(other, element) >= LEAST_BOX_MATCH);
    const isSingleMark =
      deckSlides.length >= LEAST_DECK_FOR_MARKS && counterparts.length === 1 && isMark(element);
    if ((counterparts.length === 0 || isSingleMark) && !owner) return [];
    // A component's parts only fit together as they are.
    return { element, frame: medianFrame(owner ? [element] : counterparts), counterparts, owner };
  });
  // Slides with different numbers of cards have no median layout.
  return drawingsCollide(parts)
    ? parts.map((part) => ({ ...part, frame: medianFrame([part.element]) }))
    : parts;
}

/** Whether a shape, chart or table at its new frame overlaps something that it stands apart from on the representative. */
function drawingsCollide(parts: readonly TemplatePart[]): boolean {
  const overlap = (a: Frame, b: Frame) =>
    sharedArea(a, b) > COLLISION_SHARE * Math.min(frameArea(a), frameArea(b));
  const boxes = parts.filter(({ element }) => !isRuleLine(element));
  return boxes
    .filter(
      ({ element, frame }) => element.kind !== "text" && frameOverlap(element, frame) < 1 - COLLISION_SHARE,
    )
    .some((moved) =>
      boxes.some(
        (other) => overlap(moved.frame, other.frame) && sharedArea(moved.element, other.element) === 0,
      ),
    );
}

function medianFrame(frames: readonly Frame[]): Frame {
  const middle = (side: keyof Frame) => roundToStep(median(frames.map((frame) => frame[side])), 0.1);
  return { x: middle("x"), y: middle("y"), w: Math.max(1, middle("w")), h: Math.max(1, middle("h")) };
}

/**
 * By element id: the smallest instance that contains it. An instance that mostly consists of smaller ones is skipped.
 */
function instanceOwners(instances: readonly ComponentInstance[]): Map<string, ComponentInstance> {
  const isComposite = ({ kind, elementIds }: ComponentInstance) => {
    const smaller = instances.filter(
      (other) => other.kind !== kind && other.elementIds.length < elementIds.length,
    );
    const taken = new Set(smaller.flatMap((other) => other.elementIds));
    return elementIds.filter((id) => taken.has(id)).length >= elementIds.length / 2;
  };
  const owners = new Map<string, ComponentInstance>();
  const remaining = instances.filter((instance) => !isComposite(instance));
  for (const instance of remaining.sort((a, b) => a.elementIds.length - b.elementIds.length)) {
    for (const id of instance.elementIds) if (!owners.has(id)) owners.set(id, instance);
  }
  return owners;
}

/** A small shape without words. */
function isMark(element: SlideElement): boolean {
  return element.kind === "shape" && frameArea(element) < LEAST_BOX_AREA && plainText(element) === "";
}

function explainedZoneElements(
  { elements }: Slide,
  skip: MasterChrome["skip"],
  arePicturesExplained: boolean,
): Set<SlideElement> {
  const content = elements.filter((element) => !skip(element));
  const isExplained = (element: SlideElement) =>
    element.kind === "chart" ||
    element.kind === "table" ||
    (arePicturesExplained && element.kind === "image" && frameArea(element) >= LEAST_PICTURE_AREA);
  const zones = content.filter(isExplained).map(({ x, y, w, h }) => ({
    x: x - ZONE_MARGIN,
    y: y - ZONE_MARGIN,
    w: w + 2 * ZONE_MARGIN,
    h: h + 2 * ZONE_MARGIN,
  }));
  return new Set(
    content.filter(
      (element) =>
        (element.kind === "text" || element.kind === "shape" || element.kind === "icon") &&
        !isTitleText(element) &&
        !isSource(element) &&
        zones.some((zone) => sharedArea(element, zone) >= ZONE_SHARE * frameArea(element)),
    ),
  );
}

/** It stands right below the chart, and the next chart needs one too. */
function isSource(element: SlideElement): boolean {
  return element.kind === "text" && element.role === "source";
}

/** Elements are compared only with those of the same key. */
function slotKey(element: SlideElement, chromeRole: TextRole | undefined): string {
  switch (element.kind) {
    case "text":
      return `text:${chromeRole ?? element.role}`;
    case "shape":
      return `shape:${element.shape}`;
    case "placeholder":
      return `placeholder:${element.intent}`;
    case "chart":
    case "image":
      return "visual";
    default:
      return element.kind;
  }
}

/** By element id: the icons that replace pictures in an icon slot or on a disc. */
function iconForms(
  { elements }: Slide,
  instances: ReadonlySet<ComponentInstance>,
): Map<string, SlideElement> {
  const inSlots = [...instances]
    .filter(({ kind }) => getKind(kind)?.slots.includes("icon"))
    .flatMap(({ elementIds }) => picturesAsIcons(elements.filter(({ id }) => elementIds.includes(id))));
  const icons = [...picturesAsIcons(elements, true), ...inSlots].filter(({ kind }) => kind === "icon");
  const pictureIds = new Set(elements.flatMap(({ id, kind }) => (kind === "image" ? id : [])));
  return new Map(icons.filter(({ id }) => pictureIds.has(id)).map((icon) => [icon.id, icon]));
}
