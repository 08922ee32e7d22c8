// The boxes that the rules of geometry work on, and which of them the agent has changed.

import { groupBy } from "../../base/lists";
import { hasWords } from "../../deck/components/elementWords";
import { boundingBox, frameArea, roundedFrame, sharedArea } from "../../deck/components/geometry";
import type { Frame, Slide, SlideElement } from "../../deck/model/schemas";
import { findElement } from "../../deck/model/slideReads";
import { isLine } from "../../slides/render/shapeSvg";

/** One element, or all members of a group. */
export interface LayoutBox extends Frame {
  ids: string[];
  els: SlideElement[];
  /** "group", "shape:" and the shape's type, or the element's kind. */
  kind: string;
  /** The box's name in sentences. */
  label: string;
  words: boolean;
  line: boolean;
  /** A member is locked or edited. */
  pinned: boolean;
  changed: boolean;
}

/** A slide as the rules see it. */
export interface SlideLayout {
  slide: Slide;
  /** All but the master layer. */
  boxes: LayoutBox[];
  title: LayoutBox | undefined;
  /** The template's boxes, without lines. */
  referenceBoxes: LayoutBox[];
  isChanged: (element: SlideElement) => boolean;
}

/** Edges and frames that differ by no more count as equal. */
const ALIGNMENT_TOLERANCE = 1.5;
const SIDES = ["x", "y", "w", "h"] as const;

export function slideLayout(slide: Slide, reference?: Slide, before?: Slide): SlideLayout {
  const originals = reference ? ownElements(reference) : [];
  const changed = new Set(
    slide.elements.filter((element) => {
      if (originals.some((original) => standsFor(element, original))) return false;
      const earlier = before && findElement(before, element.id);
      return !earlier || !isSameFrame(element, earlier);
    }),
  );
  const isChanged = (element: SlideElement) => changed.has(element);
  const boxes = groupBoxes(ownElements(slide), isChanged);
  return {
    slide,
    boxes,
    title: boxes.find(({ els }) => els.length === 1 && els[0].kind === "text" && els[0].role === "title"),
    referenceBoxes: groupBoxes(originals, () => false).filter(({ line }) => !line),
    isChanged,
  };
}

/** A box for each element, whatever its group. */
export function elementBoxes(
  elements: readonly SlideElement[],
  isChanged: SlideLayout["isChanged"],
): LayoutBox[] {
  return elements.map((element) => boxOf([element], isChanged)).filter(isNoticeable);
}

export function ownElements({ elements }: Slide): SlideElement[] {
  return elements.filter(({ layer }) => layer !== "master");
}

export function isLineShape(element: SlideElement): boolean {
  return element.kind === "shape" && isLine(element);
}

export function isAligned(a: number, b: number): boolean {
  return Math.abs(a - b) <= ALIGNMENT_TOLERANCE;
}

/** How far two frames overlap in each direction; negative where they lie apart. */
export function overlapSize(a: Frame, b: Frame): { w: number; h: number } {
  return {
    w: Math.min(a.x + a.w, b.x + b.w) - Math.max(a.x, b.x),
    h: Math.min(a.y + a.h, b.y + b.h) - Math.max(a.y, b.y),
  };
}

/** True if they overlap by more than this in both directions. */
export function overlapsByMoreThan(a: Frame, b: Frame, points: number): boolean {
  const { w, h } = overlapSize(a, b);
  return w > points && h > points;
}

/** The share of the smaller frame that lies in the other. */
export function overlapShare(a: Frame, b: Frame): number {
  return sharedArea(a, b) / Math.min(frameArea(a), frameArea(b));
}

/** One lies in the other, like a text on its card. */
export function mostlyOverlap(a: Frame, b: Frame): boolean {
  return overlapShare(a, b) >= 0.9;
}

/** "[x,y,w,h]", as agents are shown frames. */
export function frameText(frame: Frame): string {
  return `[${Object.values(roundedFrame(frame)).join(",")}]`;
}

function standsFor(element: SlideElement, original: SlideElement): boolean {
  const fillsPlaceholder =
    original.kind === "placeholder" && (element.kind === "chart" || element.kind === "table");
  return (element.kind === original.kind || fillsPlaceholder) && isSameFrame(element, original);
}

function isSameFrame(a: Frame, b: Frame): boolean {
  return SIDES.every((side) => isAligned(a[side], b[side]));
}

function groupBoxes(elements: readonly SlideElement[], isChanged: SlideLayout["isChanged"]): LayoutBox[] {
  const groups = groupBy(elements, (element) => element.groupId ?? element);
  return [...groups.values()].map((members) => boxOf(members, isChanged)).filter(isNoticeable);
}

function isNoticeable(box: LayoutBox): boolean {
  return box.line || frameArea(box) >= 4;
}

function boxOf(els: SlideElement[], isChanged: SlideLayout["isChanged"]): LayoutBox {
  const [first] = els;
  const isGroup = els.length > 1;
  const line = !isGroup && isLineShape(first);
  const { x, y, w, h } = boundingBox(els);
  const margin = line ? 0.5 : 0;
  const kind = first.kind === "shape" ? `shape:${first.shape}` : first.kind;
  return {
    x: x - margin,
    y: y - margin,
    w: w + 2 * margin,
    h: h + 2 * margin,
    ids: els.map(({ id }) => id),
    els,
    kind: isGroup ? "group" : kind,
    label: isGroup ? `group ${first.groupId}` : `${first.kind === "text" ? first.role : kind} ${first.id}`,
    words: els.some((element) => element.kind === "table" || hasWords(element)),
    line,
    pinned: els.some(({ locked, edited }) => locked || edited),
    changed: els.some(isChanged),
  };
}
